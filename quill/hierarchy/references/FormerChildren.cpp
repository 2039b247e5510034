/*
 * Remembers what the children of an assembly were called before, so that a newcomer doesn't get a
 * name or id that still means another one. `holders` tells for each identifier who owns it and who
 * left with it last, `children` whether that one is still gone, and `spentIds` keeps one bound per
 * name where the names themselves are forgotten. isOthers, hasLeft and takeFreeId decide by these
 * tables. They are filled as children are renamed or leave, from an earlier assembly by inherit,
 * or from text that the methods for files have written.
 */
#include <quill/hierarchy/references/FormerChildren.h>

#include <quill/core/text/Numbers.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/references/AwaitedNames.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>

#include <algorithm>
#include <atomic>
#include <limits>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;
constexpr long noNode = _VorReferenceLink::noNode;
constexpr JtString::Unit comma = ',', equals = '=';

/// By the names that they go with: behind those that are spent
using NextIds = std::unordered_map<JtString, int>;

void raise(NextIds& ids, const JtString& name, int next) {
    int& known = ids[name];
    known = std::max(known, next);
}

// The bound is the first number behind the id: 4 gives 5. The highest int stays as it is instead
// of overflowing.
void raiseBehind(NextIds& ids, const JtString& fullName) {
    const _DecomposeCADID address(fullName);
    raise(ids, address.name, std::min(address.id, std::numeric_limits<int>::max() - 1) + 1);
}

/// For a child of earlier sessions: no other one has it, in any assembly.
long numberOfUnknown() {
    static std::atomic<long> last = noNode;
    return --last;
}

} // namespace

struct FormerChildren::Tables {
    struct Child {
        std::vector<PathIds> called; // when it left
        bool isGone = false;
        bool hasName = false; // that was given to it
    };
    struct Holders {
        // Without a value nobody keeps the name. Only entries for names get an owner.
        std::optional<long> owner; // no node where a path names one that was never there
        long lastGone = noNode;
    };
    std::unordered_map<long, Child> children;
    std::map<std::pair<int, JtString>, Holders> holders; // by the identifier and its type
    NextIds nextIds;                                     // behind all names that are kept
    NextIds spentIds;                                    // of those that nobody remembers any more
    std::vector<AwaitedNames> awaited;

    // A child that came back is still in the table with its old names, but isn't found here. So
    // `lastGone` needs no cleaning when somebody returns.
    const Child* findGone(long number) const {
        const auto child = children.find(number);
        return child != children.end() && child->second.isGone ? &child->second : nullptr;
    }
    Holders find(int type, const JtString& id) const {
        const auto found = holders.find({type, id});
        return found == holders.end() ? Holders() : found->second;
    }
    // The entry under the empty name holds for all names. With 5 for "bolt" and 3 for the empty
    // name, "bolt" gets 5 and any name without an entry 3; 0 means that nothing is spent.
    int nextSpent(const JtString& name) const {
        int next = 0;
        for (const JtString& each : {name, JtString()})
            if (const auto at = spentIds.find(each); at != spentIds.end()) next = std::max(next, at->second);
        return next;
    }
    // Adds the names of children that are gone, which `spentIds` doesn't hold while they are
    // remembered one by one.
    NextIds allSpent() const {
        NextIds ids = spentIds;
        for (const auto& [number, child] : children)
            if (child.isGone)
                for (const PathIds& each : child.called) raiseBehind(ids, each[name]);
        return ids;
    }
};

FormerChildren::FormerChildren() = default;
FormerChildren::~FormerChildren() = default;

FormerChildren::Tables& FormerChildren::make() {
    if (!_tables) _tables = std::make_unique<Tables>();
    return *_tables;
}

// Readers get a shared empty set while there is nothing to remember, so they neither check for
// null nor create tables.
const FormerChildren::Tables& FormerChildren::tables() const {
    static const Tables none;
    return _tables ? *_tables : none;
}

// The first owner stays. Only giveName replaces it.
void FormerChildren::keepName(const JtString& fullName, long child) {
    std::optional<long>& owner = make().holders[{name, fullName}].owner;
    if (!owner) owner = child;
    raiseBehind(_tables->nextIds, fullName);
}

void FormerChildren::giveName(const JtString& fullName, long child) {
    keepName(fullName, child);
    _tables->holders[{name, fullName}].owner = child;
    _tables->children[child].hasName = true;
}

// Only the number stays spent; whose it was is no longer known.
void FormerChildren::forgetName(const JtString& fullName) { raiseBehind(make().spentIds, fullName); }

// Several children may have left with the same identifier; the last one counts. One without any
// names leaves no trace, as nothing could refer to it.
void FormerChildren::leave(long child, const std::vector<PathIds>& called) {
    if (called.empty()) return;
    Tables::Child& gone = make().children[child];
    gone.called = called;
    gone.isGone = true;
    for (const PathIds& ids : called)
        for (const auto type : idsOfPlace)
            if (!ids[type].empty()) _tables->holders[{type, ids[type]}].lastGone = child;
}

void FormerChildren::comeBack(long child) {
    if (tables().findGone(child)) make().children[child].isGone = false;
}

// Names that were given pass on only if their owner isn't among the children of `before` and
// nobody keeps them here already. Children that are still gone leave here once more under their
// old numbers. What was spent there, with the names of those gone, becomes a bound here, so that
// these numbers stay closed even if the names are lost later.
void FormerChildren::inherit(const _VorAssembly& before) {
    const FormerChildren& others = before.formerChildren();
    _origin = others._origin;
    _firstChange = others._firstChange;
    std::unordered_set<long> there; // some have come back, or never left but had other names
    for (VorEntity* child : before.children())
        there.insert(_VorReferenceLink::numberOf(static_cast<VorHierarchy*>(child)));
    for (const auto& [id, holders] : others.tables().holders)
        if (const long owner = holders.owner.value_or(noNode);
            others.hasName(owner) && !there.contains(owner) && !tables().find(name, id.second).owner)
            giveName(id.second, owner);
    for (const auto& [number, child] : others.tables().children)
        if (child.isGone) leave(number, child.called);
    for (const auto& [name, next] : others.tables().allSpent()) raise(make().spentIds, name, next);
}

bool FormerChildren::haveAnyLeft() const {
    return !tables().spentIds.empty() ||
           std::ranges::any_of(tables().children, [](const auto& child) { return child.second.isGone; });
}

bool FormerChildren::hasName(long number) const {
    const auto child = tables().children.find(number);
    return child != tables().children.end() && child->second.hasName;
}

bool FormerChildren::isKept(const JtString& fullName) const {
    return tables().find(name, fullName).owner || hasLeft(fullName);
}

// Without an owner only the bound decides, and it doesn't apply to a newcomer that is in the file.
// A new id must also avoid names that are merely reserved, while an id that the newcomer brought
// along may claim one.
bool FormerChildren::isOthers(_VorHierarchy& newcomer, bool isIdNew) {
    if (!_tables) return false;
    const JtString& fullName = newcomer._getJtFullName();
    const std::optional<long> owner = _tables->find(name, fullName).owner;
    const bool isSpent = !newcomer.isInFile() && newcomer.knownId() < _tables->nextSpent(newcomer.nameText());
    if (!owner) return isSpent;
    if (*owner == noNode) { // who comes with it may be meant
        // The reservation ends with the first who claims it, so asking again gives another answer
        // for the next one.
        if (!isIdNew && !isSpent) _tables->holders[{name, fullName}].owner.reset();
        return isIdNew || isSpent;
    }
    // Beside a child that went by a name before, their file may have another one that does now.
    return *owner != _VorReferenceLink::numberOf(&newcomer.node()) &&
           !(newcomer.isInFile() && !hasName(*owner));
}

bool FormerChildren::hasLeft(const JtString& fullName) const {
    const Tables::Holders holders = tables().find(name, fullName);
    const _DecomposeCADID address(fullName);
    const int next = tables().nextSpent(address.name);
    // With a bound of 5, id 3 counts as left and id 5 doesn't.
    return tables().findGone(holders.owner.value_or(noNode)) || tables().findGone(holders.lastGone) ||
           (next > 0 && address.id < next);
}

bool FormerChildren::hasLeft(VorHierarchy::VorRefIdType type, const JtString& id,
                             const _VorHierarchy& newcomer) const {
    const Tables::Child* const gone = tables().findGone(tables().find(type, id).lastGone);
    // A newcomer without former names that isn't in the file may be the successor of the one that
    // left. If that one had the same name beside this identifier, the identifier isn't held
    // against it; type, version and id in the name don't matter.
    const bool isNext = formerNames(newcomer).empty() && !newcomer.isInFile();
    return gone && !(isNext && std::ranges::any_of(gone->called, [&](const PathIds& ids) {
                         return ids[type] == id && _DecomposeCADID(ids[name]).name == newcomer.nameText();
                     }));
}

// False without any record of the name, so the caller has to number by other means. Otherwise the
// id lies behind both kept and spent names: with 5 and 7 it is 7, and 8 comes next. At the highest
// int it is false as well, though `id` has been set.
bool FormerChildren::takeFreeId(const JtString& name, int& id) {
    const int spent = tables().nextSpent(name);
    if (spent == 0 && !tables().nextIds.contains(name)) return false;
    int& next = make().nextIds[name];
    id = next = std::max(next, spent);
    if (id == std::numeric_limits<int>::max()) return false; // there are no higher ones
    ++next;
    return true;
}

// Where many names are spent, most with low ids, one number stands for all of these.
JtString FormerChildren::spentIdsForFile() const {
    constexpr std::size_t most = 100;
    std::vector<std::pair<int, JtString>> ids;
    for (const auto& [name, next] : tables().allSpent()) ids.emplace_back(next, name);
    std::ranges::sort(ids, [](const auto& a, const auto& b) {
        return a.first != b.first ? a.first > b.first : a.second < b.second;
    });
    // If the entry behind the first hundred has 3, all with 3 or less are dropped and one entry
    // with an empty name says 3 for everybody. Some names lose a few free numbers by that, but no
    // spent one becomes free. An entry with an empty name that was there before is merged in the
    // same way.
    int others = ids.size() > most ? ids[most].first : 0;
    for (const auto& [next, name] : ids)
        if (name.empty()) others = std::max(others, next);
    std::erase_if(ids, [&](const auto& each) { return each.first <= others; });
    if (others > 0) ids.emplace_back(others, JtString());
    JtString text;
    for (const auto& [next, name] : ids) {
        if (!text.empty()) text.append(comma);
        text.append(std::to_string(next)).append(equals).append(escapeString(name, escapeComma));
    }
    return text;
}

// Reads pieces such as "5=bolt". The first equals sign ends the number, so a name may hold others.
// All pieces are checked before the first is entered; a bad one leaves the tables untouched.
bool FormerChildren::readSpentIds(const JtString& text) {
    std::vector<JtString> pieces;
    splitEscapedString(text, comma, pieces);
    NextIds ids;
    for (const JtString& piece : pieces) {
        const int at = piece.find(equals);
        int next = 0;
        JtString name;
        if (at < 1 || !parseInt(piece.part(0, at), next) || next < 1 ||
            !unescapeString(piece.part(at + 1), name, escapeComma))
            return false;
        raise(ids, name, next);
    }
    for (const auto& [name, next] : ids) raise(make().spentIds, name, next);
    return !ids.empty();
}

// Identifiers other than names, at most a thousand, each with the name that its last holder had
// beside it; hasLeft needs that name to recognize a successor. The numbers of the names themselves
// go into spentIdsForFile.
JtString FormerChildren::goneIdsForFile(const _VorAssembly& now) const {
    constexpr std::size_t most = 1000;
    std::vector<PathIds> all;
    for (const auto& [id, holders] : tables().holders) {
        const auto type = _VorReferenceLink::RefIdType(id.first);
        if (all.size() == most) break;
        const Tables::Child* const gone = type == name ? nullptr : tables().findGone(holders.lastGone);
        if (!gone || now.childIndex().find(type, id.second)) continue;
        PathIds& ids = all.emplace_back();
        for (const PathIds& each : gone->called)
            if (each[type] == id.second) ids[name] = each[name];
        ids[type] = id.second;
    }
    return namesAsText(all);
}

// Every entry becomes a child of its own that has left, even if several came from the same one.
void FormerChildren::readGoneIds(const JtString& text) {
    for (const PathIds& ids : namesFromText(text)) leave(numberOfUnknown(), {ids});
}

// The names are reserved for children that haven't left, so isOthers keeps other newcomers off
// them. An owner from before stays.
void FormerChildren::await(const AwaitedNames& names) {
    for (const AwaitedChild* child : names.children())
        for (const PathIds& ids : child->ids) keepName(ids[name], child->number);
    if (!names.children().empty()) make().awaited.push_back(names);
}

std::vector<AwaitedNames> FormerChildren::awaited() const { return tables().awaited; }

// Empties the list, so that the same names aren't settled twice; the reserved names stay in
// `holders`.
std::vector<AwaitedNames> FormerChildren::takeAwaited() {
    return _tables ? std::exchange(_tables->awaited, {}) : std::vector<AwaitedNames>();
}

} // namespace quill
