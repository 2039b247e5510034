#include <quill/hierarchy/references/ChildIndex.h>

#include <quill/core/text/Numbers.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>

#include <algorithm>
#include <ranges>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;
bool isUnread(const VorHierarchy& node) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(placedAt(&node));
    return unit && unit->loadState().isUnread();
}

} // namespace

bool isOfItem(ChildIndex::Type type) {
    return type == VorHierarchy::VorITEM_REFID_PDM || type == VorHierarchy::VorITEM_REFID_CAD;
}

const JtString& idInPath(VorHierarchy& node, ChildIndex::Type type) {
    return _VorHierarchy::cast(isOfItem(type) ? placedAt(&node) : &node)->_getReferenceId(type);
}

bool isIdUnread(VorHierarchy& node, ChildIndex::Type type) {
    return isOfItem(type) && isUnread(node) && idInPath(node, type).empty();
}

std::optional<bool> agree(const _VorReferenceLink& link, VorHierarchy& node,
                          std::span<const ChildIndex::Type> types) {
    std::optional<bool> isSame;
    for (const auto type : types) {
        const JtString &said = link.referenceId(type), &id = idInPath(node, type);
        if (type == name || said.empty() || id.empty()) continue;
        if (said == id) return true; // a copy of the structure may have got others beside it
        isSame = false;
    }
    return isSame;
}

bool meansAnotherPlace(const _VorReferenceLink& link, VorHierarchy& node) {
    return !agree(link, node, idsOfPlace).value_or(true);
}

bool sharesOnlyNumber(const _VorReferenceLink& link, VorHierarchy& node) {
    const JtString& said = link.referenceId(name);
    if (said.empty() || _DecomposeCADID(said).name == _VorHierarchy::cast(&node)->nameText()) return false;
    return std::ranges::none_of(searchOrder, [&](ChildIndex::Type type) {
        int number = 0;
        const JtString& id = link.referenceId(type);
        const bool isOfPlace =
            type == VorHierarchy::VorINST_REFID_PDM || type == VorHierarchy::VorINST_REFID_CAD;
        return type != name && !id.empty() && id == idInPath(node, type) &&
               !(isOfPlace && parseInt(id, number));
    });
}

void Likeliest::compare(VorHierarchy& node) {
    if (meansAnotherPlace(_link, node)) return;
    const int agreeing = int(std::ranges::count_if(searchOrder, [&](ChildIndex::Type type) {
        const JtString& id = _link.referenceId(type);
        return !id.empty() && id == idInPath(node, type);
    }));
    if (agreeing >= _most) _node = std::exchange(_most, agreeing) == agreeing ? nullptr : &node;
}

ChildIndex::Table& ChildIndex::table(Type type) {
    std::unique_ptr<Table>& table = _tables[type - 1];
    if (!table) {
        table = std::make_unique<Table>();
        for (VorEntity* entity : _parent.children()) {
            _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
            if (child.parentNode() != &_parent) continue; // one that is leaving
            if (type == name && !child.knownNumber())
                _withoutId.emplace(child.rank(), &child);
            else if (const JtString& id = child._getReferenceId(type); !id.empty())
                table->emplace_hint(table->end(), std::pair(id, child.rank()), &child.node());
        }
    }
    return *table;
}

void ChildIndex::nameAll() {
    table(name);
    while (!_withoutId.empty()) {
        _VorHierarchy& child = *_withoutId.begin()->second;
        child.issueIdAlone(); // which enters it in the table
        _withoutId.erase(child.rank());
    }
}

void ChildIndex::noteNumber(const _VorHierarchy& child) {
    const auto number = child.knownNumber();
    if (!_taken || !number) return;
    Taken& taken = (*_taken)[child.nameText()];
    if (*number < taken.next) return;
    if (!taken.above) taken.above = std::make_unique<std::unordered_set<int>>();
    taken.above->insert(*number);
}

int ChildIndex::takeFreeNumber(const JtString& name) {
    if (!_taken) {
        _taken = std::make_unique<std::unordered_map<JtString, Taken>>();
        for (VorEntity* child : _parent.children())
            noteNumber(*_VorHierarchy::cast(static_cast<VorHierarchy*>(child)));
    }
    Taken& taken = (*_taken)[name];
    while (taken.above && taken.above->contains(taken.next)) ++taken.next;
    return taken.next++;
}

/// Among the children that have all these identifiers, in their order
template <class F> VorHierarchy* ChildIndex::findWith(const Ids& ids, F&& suits) {
    const Table* fewest = nullptr;
    Table::const_iterator first;
    const JtString* shared = nullptr;
    // Many copies of one item may stand side by side, and only their names differ.
    for (Type type : std::views::reverse(searchOrder)) {
        if (!ids[type] || (fewest && isOfItem(type))) continue; // instances are in no table of items
        const Table& children = table(type);
        const JtString& id = *ids[type];
        const auto at = children.lower_bound({id, 0});
        const auto has = [&](auto it) { return it != children.end() && it->first.first == id; };
        if (!has(at)) return nullptr;
        const bool isOnly = !has(std::next(at));
        if (!fewest || isOnly) fewest = &children, first = at, shared = &id;
        if (isOnly) break;
    }
    for (; fewest && first != fewest->end() && first->first.first == *shared; ++first) {
        VorHierarchy* child = first->second;
        const auto fits = [&](Type type) {
            if (!ids[type]) return true;
            return idInPath(*child, type) == *ids[type] || isIdUnread(*child, type);
        };
        if (std::ranges::all_of(searchOrder, fits) && suits(child)) return child;
    }
    return nullptr;
}

VorHierarchy* ChildIndex::find(const _VorReferenceLink& link, Types types) {
    Ids ids{};
    for (Type type : searchOrder)
        if (const JtString& id = link.referenceId(type); types & bitOf(type) && !id.empty()) ids[type] = &id;
    if (ids[name]) nameAll();
    return findWith(ids, [](VorHierarchy*) { return true; });
}

ChildIndex::Ids ChildIndex::idsOf(_VorHierarchy& child, Types types) {
    Ids ids{};
    for (Type type : searchOrder)
        if (types & bitOf(type))
            if (const JtString& id = child._getReferenceId(type); !id.empty()) ids[type] = &id;
    return ids;
}

bool ChildIndex::tells(_VorHierarchy& child, Types types) {
    const Ids ids = idsOf(child, types);
    return ids != Ids{} && !findWith(ids, [&](VorHierarchy* each) { return each != &child.node(); });
}

VorHierarchy* ChildIndex::findLikely(const _VorReferenceLink& link) {
    if (VorHierarchy* child = find(link)) return child;
    const auto surest =
        std::ranges::find_if(searchOrder, [&](Type t) { return !link.referenceId(t).empty(); });
    if (surest == std::end(searchOrder)) return nullptr;
    Likeliest likeliest(link);
    compare(likeliest, *surest);
    return likeliest.node();
}

void ChildIndex::compare(Likeliest& likeliest, Type type) {
    if (type == name) nameAll();
    const Table& children = table(type);
    const JtString& id = likeliest.link().referenceId(type);
    for (auto at = children.lower_bound({id, 0}); at != children.end() && at->first.first == id; ++at)
        likeliest.compare(*at->second);
}

VorHierarchy* ChildIndex::find(Type type, const JtString& id) {
    if (type == name) nameAll();
    const Table& children = table(type);
    const auto found = children.lower_bound({id, 0});
    return found != children.end() && found->first.first == id ? found->second : nullptr;
}

const std::map<unsigned, VorHierarchy*>& ChildIndex::childrenWithChildren() {
    if (!_holders) {
        _holders = std::make_unique<std::map<unsigned, VorHierarchy*>>();
        for (VorEntity* entity : _parent.children())
            if (_VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
                child.parentNode() == &_parent)
                noteHolder(child);
    }
    return *_holders;
}

void ChildIndex::noteHolder(_VorHierarchy& child) {
    if (_VorAssembly::cast(placedAt(&child.node()))) _holders->emplace(child.rank(), &child.node());
}

// One without an id gets one that is free.
VorHierarchy* ChildIndex::namesakeOf(_VorHierarchy& child) {
    return findWith(idsOf(child, bitOf(name)),
                    [&](VorHierarchy* each) { return each != &child.node() && !NamesInFile::differ(*each); });
}

void ChildIndex::add(_VorHierarchy& child) {
    noteNumber(child);
    if (_holders) noteHolder(child);
    for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type) {
        if (!_tables[type - 1]) continue;
        if (type == name && !child.knownNumber())
            _withoutId.emplace(child.rank(), &child);
        else if (const JtString& id = child._getReferenceId(Type(type)); !id.empty())
            _tables[type - 1]->emplace(std::pair(id, child.rank()), &child.node());
    }
}

void ChildIndex::remove(_VorHierarchy& child) {
    if (_holders) _holders->erase(child.rank());
    for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type) {
        if (!_tables[type - 1]) continue;
        if (type == name && !child.knownNumber())
            _withoutId.erase(child.rank());
        else if (const JtString& id = child._getReferenceId(Type(type)); !id.empty())
            _tables[type - 1]->erase({id, child.rank()});
    }
}

} // namespace quill
