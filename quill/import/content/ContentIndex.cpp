/*
 * Walks the graph of a file once and numbers the nodes in the order in which they are met, so a
 * number found in one opening fits the next only while filter and walk stay the same.
 */
#include <quill/import/content/ContentIndex.h>

#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

ContentIndex::ContentIndex(const JtPartition& file) {
    auto* const root = const_cast<JtPartition*>(&file);
    const auto take = [this](JtNode& node) {
        const auto* const unit = Jt::as<const KivMetaDataNode>(&node);
        if (!node.isA(JtRangeLOD::classTypeID()) && !(unit && unit->havePMI())) return true;
        _numbers.add(&node, int(_nodes.size()));
        _nodes.push_back(&node);
        return true;
    };
    // The root is a partition itself and needs the exception, or the test for partitions would
    // shut it out, too.
    Jt::forEachNode(*root, take, [&](const JtNode& node) {
        return &node == root || !node.isA(JtPartition::classTypeID());
    });
}

int ContentIndex::numberOf(const JtNode& node) const {
    const int* const number = _numbers.find(&node);
    return number ? *number : -1;
}

JtNode* ContentIndex::at(int number) const {
    return number >= 0 && std::size_t(number) < _nodes.size() ? _nodes[std::size_t(number)] : nullptr;
}
