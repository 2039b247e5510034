#pragma once

#include <vector>

class VorHierarchy;

namespace quill {

/// A host may rename nodes while an import tells it of them. What the file says of them later still calls
/// them by the names before. So these come back wherever something looks for nodes that a file names.
class NamesInFile {
  public:
    NamesInFile(); ///< of all nodes
    /// Of those that what the node holds may name: itself and what lies above and below.
    explicit NamesInFile(VorHierarchy& node);
    ~NamesInFile();
    NamesInFile(const NamesInFile&) = delete;
    NamesInFile& operator=(const NamesInFile&) = delete;

    /// Whether a running import has nodes that go by other names now.
    static bool differ();
    /// Whether that node does. Its siblings may come under the name that it has got, and keep theirs
    /// meanwhile.
    static bool differ(const VorHierarchy& node);
    /// To be called before a node gets another name or id. False when no import runs.
    static bool keep(VorHierarchy& node);

    /// An import that runs. One may begin while a callback of another does.
    class Import {
      public:
        Import();
        ~Import();
        Import(const Import&) = delete;
        Import& operator=(const Import&) = delete;
        /// Once all content is there or can be had. What waits in files finds its nodes before the names go.
        static void finish();
    };

  private:
    struct Renamed;
    struct Imports;
    static Imports& imports();
    void swap();

    std::vector<Renamed*> _nodes;
};

} // namespace quill
