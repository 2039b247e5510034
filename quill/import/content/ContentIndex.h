#pragma once

#include <quill/tarn/base/memory/PointerMap.h>

#include <vector>

class JtNode;
class JtPartition;

namespace quill {

/// Numbers the levels of detail and the nodes with PMI that stand in a file, so that those of a node are
/// found when it is opened again. Names wouldn't do: a file may hold namesakes. Only the file's own nodes
/// count, not those of files that it refers to. The index is good as long as the file is open.
class ContentIndex {
  public:
    explicit ContentIndex(const JtPartition& file);

    int numberOf(const JtNode& node) const; ///< -1 when it doesn't stand there
    JtNode* at(int number) const;           ///< null when there are fewer

  private:
    std::vector<JtNode*> _nodes;
    Jt::PointerMap<int> _numbers;
};

} // namespace quill
