/*
 * Finds what a core node became by three keys in turn: its address, its copy mark, and the place
 * of the file it refers to. Adding a node fills the maps for these, while forgetting takes back
 * only the nodes listed in _order.
 */
#include <quill/import/structure/NodeTable.h>

#include <quill/core/VorProfiler.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

JtString quill::copyMarkOf(const JtNode& node) {
    static const JtString key = copyKey;
    const auto mark = Jt::as<JtStringPropAtom>(node.propValue(key));
    return mark ? mark->value() : JtString();
}

std::string quill::placeOfReference(const JtNode& node) {
    const auto* file = Jt::as<const JtPartition>(&node);
    const auto* place = file ? Jt::as<JtFSStorageLocation>(file->storageLocation().get()) : nullptr;
    return place ? place->place() : std::string();
}

void NodeTable::add(JtNode* node, VorHierarchy* made) {
    if (!node || !made) return;
    const auto [entry, isNew] = _nodes.add(node);
    entry = {node, made};
    if (!isNew) return;
    if (const JtString mark = copyMarkOf(*node); !mark.empty()) _copies.try_emplace(mark, made);
    if (!node->isA(JtPartition::classTypeID()))
        _order.push_back(node);
    else if (const std::string place = placeOfReference(*node); !place.empty())
        _files.try_emplace(place, node);
}

VorHierarchy* NodeTable::find(const JtNode* node) const {
    const _VorProfiler::Timer timer(_VorProfiler::nodeTableSearch);
    if (const Entry* found = _nodes.find(node)) return found->made;
    if (!_copies.empty() && node)
        if (const auto copy = _copies.find(copyMarkOf(*node)); copy != _copies.end()) return copy->second;
    // An empty mark or place is never stored, so a node without one finds nothing by it. The entry
    // behind a place is sure to exist, since partitions stay out of _order and are not erased.
    const auto file = node ? _files.find(placeOfReference(*node)) : _files.end();
    return file == _files.end() ? nullptr : _nodes.find(file->second)->made.get();
}

void NodeTable::forgetSince(std::size_t mark) {
    // With a mark of 5 and seven nodes listed, the last two go.
    for (; _order.size() > mark; _order.pop_back()) _nodes.erase(_order.back());
}
