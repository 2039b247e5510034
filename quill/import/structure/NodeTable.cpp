#include <quill/import/structure/NodeTable.h>

#include <quill/core/VorProfiler.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

JtString quill::copyMarkOf(const JtNode& node) {
    static const JtString key = copyKey;
    const auto mark = Jt::as<JtStringPropAtom>(node.propValue(key));
    return mark ? mark->value() : JtString();
}

void NodeTable::add(JtNode* node, VorHierarchy* made) {
    if (!node || !made) return;
    const auto [entry, isNew] = _nodes.add(node);
    entry = {node, made};
    if (!isNew) return;
    if (const JtString mark = copyMarkOf(*node); !mark.empty()) _copies.try_emplace(mark, made);
    const auto* file = Jt::as<const JtPartition>(node);
    if (!file)
        _order.push_back(node);
    else if (file->storageLocation())
        _files[file->storageLocation()->name()].push_back(node);
}

VorHierarchy* NodeTable::find(const JtNode* node) const {
    const _VorProfiler::Timer timer(_VorProfiler::nodeTableSearch);
    if (const Entry* found = _nodes.find(node)) return found->made;
    if (!_copies.empty() && node)
        if (const auto copy = _copies.find(copyMarkOf(*node)); copy != _copies.end()) return copy->second;
    const auto* file = Jt::as<const JtPartition>(node);
    if (!file || !file->storageLocation()) return nullptr;
    const auto sameName = _files.find(file->storageLocation()->name());
    if (sameName == _files.end()) return nullptr;
    for (const JtNode* other : sameName->second)
        if (static_cast<const JtPartition*>(other)->storageLocation()->isEqual(file->storageLocation().get()))
            return _nodes.find(other)->made;
    return nullptr;
}

void NodeTable::forgetSince(std::size_t mark) {
    for (; _order.size() > mark; _order.pop_back()) _nodes.erase(_order.back());
}
