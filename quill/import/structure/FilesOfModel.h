#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <cstddef>
#include <string>
#include <unordered_map>
#include <vector>

class JtNode;
class VorHierarchy;

namespace quill {

/// The assemblies and parts of a model by the files that they came from. Each file that is read by itself may
/// name some of those again, or hold copies of them.
class FilesOfModel {
  public:
    /// Those of one model, kept for as long as no file of any model goes or moves.
    static FilesOfModel& of(VorHierarchy& root);

    /// What a reference to a file stands for in an import, or a marked copy; null when it is new there, or
    /// neither of them.
    VorHierarchy* find(const JtNode& reference, bool isPart, std::size_t import) const;
    /// Goes on with what was read below a node, its children from that one on. Nothing else has changed.
    void addBelow(VorHierarchy& node, int firstNew);

  private:
    void add(VorHierarchy& top);

    const VorHierarchy* _root = nullptr;
    std::size_t _numMoves = 0;                                          // when all this was right
    std::unordered_map<std::string, std::vector<VorHierarchy*>> _nodes; // by the place of the file
    std::unordered_map<JtString, std::vector<VorHierarchy*>> _copies;   // by their marks
};

} // namespace quill
