#include <quill/hierarchy/references/ChildIndex.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>

#include <algorithm>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;

/// How many of the link's identifiers the node has. Those that the link doesn't know count as well.
int numAgreeing(const _VorReferenceLink& link, VorHierarchy& node) {
    return int(std::ranges::count_if(searchOrder, [&](ChildIndex::Type type) {
        const JtString& id = link.referenceId(type);
        return id.empty() || id == _VorHierarchy::cast(&node)->_getReferenceId(type);
    }));
}

} // namespace

ChildIndex::Table& ChildIndex::table(Type type) {
    std::unique_ptr<Table>& table = _tables[type - 1];
    if (!table) {
        table = std::make_unique<Table>();
        for (VorEntity* entity : _parent.children()) {
            _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
            if (type == name && !child.knownId())
                _withoutId.emplace(child.rank(), &child);
            else if (const JtString& id = child._getReferenceId(type); !id.empty())
                table->emplace_hint(table->end(), std::pair(id, child.rank()), &child.node());
        }
    }
    if (type == name)
        for (int id = 0; !_withoutId.empty();) {
            _VorHierarchy& child = *_withoutId.begin()->second;
            child.node().getId(id); // which enters it in the table
            _withoutId.erase(child.rank());
        }
    return *table;
}

VorHierarchy* ChildIndex::find(const _VorReferenceLink& link) {
    constexpr int all = int(std::size(searchOrder));
    const auto search = [&](Type type) {
        VorHierarchy* best = nullptr;
        const JtString& id = link.referenceId(type);
        if (id.empty()) return best;
        const Table& children = table(type);
        int most = 0;
        for (auto at = children.lower_bound({id, 0}); at != children.end() && at->first.first == id; ++at) {
            const int agreeing = numAgreeing(link, *at->second);
            if (agreeing > most) most = agreeing, best = at->second;
            if (agreeing == all) break;
        }
        return best;
    };
    // Many copies of one item may stand side by side, and only their names differ.
    if (VorHierarchy* named = search(name); named && numAgreeing(link, *named) == all) return named;
    const auto surest =
        std::ranges::find_if(searchOrder, [&](Type t) { return !link.referenceId(t).empty(); });
    return surest == std::end(searchOrder) ? nullptr : search(*surest);
}

VorHierarchy* ChildIndex::find(Type type, const JtString& id) {
    const Table& children = table(type);
    const auto found = children.lower_bound({id, 0});
    return found != children.end() && found->first.first == id ? found->second : nullptr;
}

const std::map<unsigned, VorHierarchy*>& ChildIndex::childrenWithChildren() {
    if (!_holders) {
        _holders = std::make_unique<std::map<unsigned, VorHierarchy*>>();
        for (VorEntity* child : _parent.children())
            noteHolder(*_VorHierarchy::cast(static_cast<VorHierarchy*>(child)));
    }
    return *_holders;
}

void ChildIndex::noteHolder(_VorHierarchy& child) {
    if (_VorAssembly::cast(placedAt(&child.node()))) _holders->emplace(child.rank(), &child.node());
}

bool ChildIndex::hasNamesake(_VorHierarchy& child) {
    const Table& children = table(name);
    const JtString& own = child._getJtFullName();
    const auto first = children.lower_bound({own, 0});
    const auto isNamesake = [&](auto at) { return at != children.end() && at->first.first == own; };
    return isNamesake(first) && (first->second != &child.node() || isNamesake(std::next(first)));
}

void ChildIndex::add(_VorHierarchy& child) {
    if (_holders) noteHolder(child);
    for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type) {
        if (!_tables[type - 1]) continue;
        if (type == name && !child.knownId())
            _withoutId.emplace(child.rank(), &child);
        else if (const JtString& id = child._getReferenceId(Type(type)); !id.empty())
            _tables[type - 1]->emplace(std::pair(id, child.rank()), &child.node());
    }
}

void ChildIndex::remove(_VorHierarchy& child) {
    if (_holders) _holders->erase(child.rank());
    for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type) {
        if (!_tables[type - 1]) continue;
        if (type == name && !child.knownId())
            _withoutId.erase(child.rank());
        else if (const JtString& id = child._getReferenceId(Type(type)); !id.empty())
            _tables[type - 1]->erase({id, child.rank()});
    }
}

} // namespace quill
