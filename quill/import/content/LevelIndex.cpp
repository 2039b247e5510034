/*
 * Numbers only the range LODs of a file, from 0 in the order of the walk; _levels leads from a
 * number to its node and _numbers back, so both have to be filled together.
 */
#include <quill/import/content/LevelIndex.h>

#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

LevelIndex::LevelIndex(const JtPartition& file) {
    auto* const root = const_cast<JtPartition*>(&file);
    const auto take = [this](JtNode& node) {
        if (!node.isA(JtRangeLOD::classTypeID())) return true;
        _numbers.add(&node, int(_levels.size()));
        _levels.push_back(&node);
        return true;
    };
    // Other partitions are shut out here, and the root is excepted because it is one itself.
    Jt::forEachNode(*root, take, [&](const JtNode& node) {
        return &node == root || !node.isA(JtPartition::classTypeID());
    });
}

int LevelIndex::numberOf(const JtNode& levels) const {
    const int* const number = _numbers.find(&levels);
    return number ? *number : -1;
}

JtNode* LevelIndex::at(int number) const {
    return number >= 0 && std::size_t(number) < _levels.size() ? _levels[std::size_t(number)] : nullptr;
}
