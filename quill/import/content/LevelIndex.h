#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <unordered_map>

class JtNode;
class JtPartition;

namespace quill {

/// Leads from the name that a part had in its file to the levels of detail that stand there. Only the file's
/// own nodes count, not those of files that it refers to. The index is good as long as the file is open.
class LevelIndex {
  public:
    explicit LevelIndex(const JtPartition& file);

    /// Null when the file has no such node, or none with levels. A file that holds nothing but one part
    /// answers with its levels, whatever the name.
    JtNode* find(const JtString& name) const;
    bool has(const JtString& name) const { return _nodes.contains(&name); }

  private:
    struct Hash {
        std::size_t operator()(const JtString* text) const { return std::hash<JtString>()(*text); }
    };
    struct Equal {
        bool operator()(const JtString* a, const JtString* b) const { return *a == *b; }
    };
    std::unordered_map<const JtString*, JtNode*, Hash, Equal> _nodes; // the first of each name
    JtNode* _onlyPart = nullptr;
};

} // namespace quill
