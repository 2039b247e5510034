/*
 * Looks up the children of one assembly by their identifiers, in one sorted table per kind that is
 * built when first asked for and then kept up by add and remove. Links go through find, which
 * tries the ids of the place, then the name, then the ids of the item, and takes a child only
 * where the answer is unambiguous. Children without a number wait in `_withoutId` until a search
 * by name makes nameAll number them. Free numbers come from `_taken`, which is also filled on
 * first use.
 */
#include <quill/hierarchy/references/ChildIndex.h>

#include <quill/core/text/Numbers.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>

#include <algorithm>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;
bool isUnread(const VorHierarchy& node) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(placedAt(&node));
    return unit && unit->loadState().isUnread();
}
bool isOfItem(ChildIndex::Type type) { // which stands in the item's own file
    return type == VorHierarchy::VorITEM_REFID_PDM || type == VorHierarchy::VorITEM_REFID_CAD;
}

} // namespace

const JtString& idInPath(VorHierarchy& node, ChildIndex::Type type) {
    return _VorHierarchy::cast(isOfItem(type) ? placedAt(&node) : &node)->_getReferenceId(type);
}

// Only the item's own file can add such an identifier, so for the kinds that belong to the place
// the answer is false even if the node is unread.
bool isIdUnread(VorHierarchy& node, ChildIndex::Type type) {
    return isOfItem(type) && isUnread(node) && idInPath(node, type).empty();
}

bool isMereNumber(const JtString& id) {
    int number = 0;
    return parseInt(id, number);
}

bool mayHaveName(const _VorReferenceLink& link, const VorHierarchy& node) {
    const JtString& said = link.referenceId(name);
    return said.empty() || _DecomposeCADID(said).name == _VorHierarchy::cast(&node)->nameText();
}

/// A part stays the same in its next version.
static JtString keyOf(ChildIndex::Type type, const JtString& id) {
    return type == name ? withoutVersion(id) : id;
}

/// Whether it is the number of a place in its assembly. It counts together with the name.
static bool isCounted(ChildIndex::Type type, const JtString& id) {
    return !isOfItem(type) && isMereNumber(id);
}

// The rank comes last, so that children with equal identifiers have keys of their own and follow
// each other in order. The name is filled in only beside a mere number: "7" under "bolt" and "7"
// under "nut" are different keys, but they stay next to each other.
ChildIndex::Key ChildIndex::keyOf(Type type, const _VorHierarchy& child, const JtString& id) {
    return {quill::keyOf(type, id), isCounted(type, id) ? child.sharedName().text() : JtString(),
            child.rank()};
}

ChildIndex::Table& ChildIndex::table(Type type) {
    // Types count from 1, the array from 0.
    std::unique_ptr<Table>& table = _tables[type - 1];
    if (!table) {
        table = std::make_unique<Table>();
        for (VorEntity* entity : _parent.children()) {
            _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
            if (child.parentNode() != &_parent) continue; // one that is leaving
            // Asking such a child for its name here would number it in the midst of the loop; it
            // is only noted, and nameAll does it later by rank.
            if (type == name && !child.knownNumber())
                _withoutId.emplace(child.rank(), &child);
            else if (const JtString& id = child._getReferenceId(type); !id.empty())
                table->emplace_hint(table->end(), keyOf(type, child, id), &child.node());
        }
    }
    return *table;
}

// The table has to exist first, since building it is what collects the children without a number.
// The loop takes the lowest rank anew each time rather than keep an iterator, as issuing an id
// changes the tables.
void ChildIndex::nameAll() {
    table(name);
    while (!_withoutId.empty()) {
        _VorHierarchy& child = *_withoutId.begin()->second;
        child.issueIdAlone(); // which enters it in the table
        _withoutId.erase(child.rank());
    }
}

// Numbers below `next` need no entry, because takeFreeNumber never goes back there. Before
// `_taken` exists nothing is noted; its first use reads all children.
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
    // With 0, 1 and 3 noted, `next` moves from 0 to 2, which is given out, and the following call
    // skips 3 and gives 4. A number stays taken when its child is removed.
    Taken& taken = (*_taken)[name];
    while (taken.above && taken.above->contains(taken.next)) ++taken.next;
    return taken.next++;
}

// Equal identifiers stand together in the table, so the search starts at the first possible key
// and stops at the first that differs. An empty `called` sorts before all names and so lets each
// of them pass. An empty id finds nothing.
std::vector<VorHierarchy*> ChildIndex::having(Type type, const JtString& id, std::size_t most,
                                              const JtString& called) {
    std::vector<VorHierarchy*> found;
    if (id.empty()) return found;
    if (type == name) nameAll();
    const JtString key = quill::keyOf(type, id);
    const Table& children = table(type);
    for (auto at = children.lower_bound({key, called, 0}); found.size() < most && at != children.end();
         ++at) {
        const auto& [itsId, itsName, rank] = at->first;
        if (!(itsId == key) || !(called.empty() || itsName == called)) break;
        found.push_back(at->second);
    }
    return found;
}

VorHierarchy* ChildIndex::findNamed(const JtString& said) {
    const std::vector<VorHierarchy*> first = having(name, said, 1);
    return first.empty() ? nullptr : first.front();
}

// Two are asked for because a second one is enough to show that the id is ambiguous; then there is
// no answer rather than a guess.
VorHierarchy* ChildIndex::findOnly(Type type, const _VorReferenceLink& link, bool isNamed) {
    const JtString& id = link.referenceId(type);
    const bool needsName = isNamed && isCounted(type, id);
    const std::vector<VorHierarchy*> children =
        having(type, id, 2, needsName ? _DecomposeCADID(link.referenceId(name)).name : JtString());
    return children.size() == 1 ? children.front() : nullptr;
}

VorHierarchy* ChildIndex::findByNumber(const _VorReferenceLink& link) {
    for (const Type type : lastingIds)
        if (VorHierarchy* const child = findOnly(type, link, false)) return child;
    return nullptr;
}

/// Whether other systems call the place that the link means by other lasting ids, and by none of its own. A
/// number that a sibling has now was counted anew.
bool ChildIndex::meansAnotherPlace(const _VorReferenceLink& link, VorHierarchy& child) {
    bool isAnother = false;
    for (const auto type : lastingIds) {
        const JtString &said = link.referenceId(type), &id = idInPath(child, type);
        if (said.empty() || id.empty()) continue;
        if (said == id) return false; // a copy of the structure may have got others beside it
        // If the link says 7 and the child has 9, this speaks against the child only when no
        // sibling has 7. An id that is no mere number always does when it differs.
        isAnother |= !isMereNumber(said) || having(type, said, 1).empty();
    }
    return isAnother;
}

// Each stage runs only if the ones before gave no answer. Namesakes are collected without regard
// to the version, and those whose lasting ids contradict the link are dropped before they are
// counted, so one that remains is enough. The same check guards the item's ids, since an item may
// be placed elsewhere too.
VorHierarchy* ChildIndex::find(const _VorReferenceLink& link) {
    const auto isElsewhere = [&](VorHierarchy* child) { return meansAnotherPlace(link, *child); };
    for (const Type type : searchOrder)
        if (type != name && !isOfItem(type))
            if (VorHierarchy* const child = findOnly(type, link)) return child;
    const JtString& said = link.referenceId(name);
    std::vector<VorHierarchy*> namesakes = having(name, said);
    std::erase_if(namesakes, isElsewhere);
    if (namesakes.size() == 1) return namesakes.front();
    for (VorHierarchy* child : namesakes) // in older files only the version tells some siblings apart
        if (idInPath(*child, name) == said) return child;
    for (const Type type : searchOrder)
        if (isOfItem(type))
            if (VorHierarchy* const child = findOnly(type, link); child && !isElsewhere(child)) return child;
    return nullptr;
}

// A mere number doesn't count here, as it says something only beside a name. A child without the
// identifier isn't told by it either, because an empty id finds nobody.
bool ChildIndex::tells(_VorHierarchy& child, Types types) {
    return std::ranges::any_of(searchOrder, [&](Type type) {
        const JtString& id = child._getReferenceId(type);
        return types & bitOf(type) && !isCounted(type, id) &&
               having(type, id, 2) == std::vector{&child.node()};
    });
}

// One without an id gets one that is free.
bool ChildIndex::hasNamesake(_VorHierarchy& child, bool ofVersion) {
    const JtString& said = child._getJtFullName();
    return std::ranges::any_of(having(name, said), [&](VorHierarchy* each) {
        return each != &child.node() && !NamesInFile::differ(*each) &&
               (!ofVersion || idInPath(*each, name) == said);
    });
}

void ChildIndex::add(_VorHierarchy& child) {
    noteNumber(child);
    for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type) {
        // A table that isn't there yet needs no entry: it reads all children when it is built.
        if (!_tables[type - 1]) continue;
        if (type == name && !child.knownNumber())
            _withoutId.emplace(child.rank(), &child);
        else if (const JtString& id = child._getReferenceId(Type(type)); !id.empty())
            _tables[type - 1]->emplace(keyOf(Type(type), child, id), &child.node());
    }
}

// The keys are computed anew from the child, just as add did. If its rank, name or identifier had
// changed before, the old entry would stay behind and point to it.
void ChildIndex::remove(_VorHierarchy& child) {
    for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type) {
        if (!_tables[type - 1]) continue;
        if (type == name && !child.knownNumber())
            _withoutId.erase(child.rank());
        else if (const JtString& id = child._getReferenceId(Type(type)); !id.empty())
            _tables[type - 1]->erase(keyOf(Type(type), child, id));
    }
}

} // namespace quill
