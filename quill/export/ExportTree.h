#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/base/text/JtString.h>

#include <unordered_map>
#include <vector>

class _VorHierarchy;
class _VorUnitHierarchy;

namespace quill {

/// What an export reaches from its root: every node once, parents first, the nodes below one right behind it.
///
/// An instance leads on to the node that it places. Most of those stand in the tree by themselves; one that
/// doesn't, because its first place is gone or lies outside the tree, stands below its first instance.
class ExportTree {
  public:
    struct Node {
        _VorHierarchy* block;
        VorEntity::TypeID type;
        int parent;              ///< -1 for the root
        int original = -1;       ///< what an instance places
        int end = 0;             ///< one past the nodes below it
        int depth = 0;           ///< the longest way from the root, through instances too, once measured
        int name = -1;           ///< of its file, as addFileName() numbers them; instances have none
        int file = -1;           ///< the one that it stands in: its place among the nodes that begin a file
        int inContent = 0;       ///< the last one that holds it
        bool comesLater = false; ///< than an instance of it, where a reader meets it first
    };

    explicit ExportTree(VorHierarchy& root);
    ~ExportTree();

    int size() const { return int(_nodes.size()); }
    Node& operator[](int i) { return _nodes[std::size_t(i)]; }
    const Node& operator[](int i) const { return _nodes[std::size_t(i)]; }
    /// For loops over the nodes: they lie all over the memory, and waiting for each takes longest.
    void prefetchAfter(int i) const;
    std::vector<int> all(VorEntity::TypeID type) const;

    void measureDepths(); ///< they only serve to order files

    /// The names that were given to files, each once.
    struct FileName {
        JtString name;
        JtString directory; ///< to which the name leads on
        bool operator==(const FileName&) const = default;
    };
    int addFileName(const JtString& name, const JtString& directory = {});
    const FileName& fileName(int name) const { return *_fileNames[std::size_t(name)]; }

    /// Ends each file where the name changes. Answers the nodes that begin one, the root first.
    std::vector<int> divideIntoFiles();
    bool beginsFile(int node) const {
        const int parent = (*this)[node].parent;
        return parent < 0 || (*this)[node].file != (*this)[parent].file;
    }

    struct FileContent {
        std::vector<int> nodes; ///< parents first, with the heads of the files that it refers to
        std::vector<int> parts;
        std::vector<int> heads; ///< its own, then the others
        int number = 0;
    };
    /// What goes into the file that begins with this node. Besides what stands there it holds what its
    /// instances place from within other files.
    FileContent contentOf(int head);
    /// Until the content of the next file is asked for.
    bool holds(const FileContent& content, int node) const {
        return node >= 0 && (*this)[node].inContent == content.number;
    }

  private:
    using Places = Jt::PointerMap<int>;
    Places findOriginals(_VorHierarchy& root, std::size_t& nodes, bool asInFile) const;
    void addNodes(_VorHierarchy& root, Places& originals);
    void addContent(int first, FileContent& content);

    std::vector<Node> _nodes;
    std::vector<VorEntityPtr<VorHierarchy>> _alive; // a host may take nodes out of the tree meanwhile
    int _contents = 0;                              // asked for so far
    struct Hash {
        std::size_t operator()(const FileName& file) const {
            return std::hash<JtString>()(file.name) ^ (std::hash<JtString>()(file.directory) << 1);
        }
    };
    std::unordered_map<FileName, int, Hash> _nameNumbers;
    std::vector<const FileName*> _fileNames;
};

} // namespace quill
