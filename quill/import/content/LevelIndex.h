#pragma once

#include <quill/tarn/base/memory/PointerMap.h>

#include <vector>

class JtNode;
class JtPartition;

namespace quill {

/// Numbers the levels of detail that stand in a file, so that those of a part are found when it is opened
/// again. Names wouldn't do: a file may hold namesakes. Only the file's own nodes count, not those of files
/// that it refers to. The index is good as long as the file is open.
class LevelIndex {
  public:
    explicit LevelIndex(const JtPartition& file);

    int numberOf(const JtNode& levels) const; ///< -1 when they don't stand there
    JtNode* at(int number) const;             ///< null when there are fewer

  private:
    std::vector<JtNode*> _levels;
    Jt::PointerMap<int> _numbers;
};

} // namespace quill
