#include <quill/hierarchy/references/FormerNames.h>

#include <quill/core/text/Numbers.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>

#include <algorithm>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;
constexpr int shared = 0; // where other identifiers have their type
constexpr JtString::Unit comma = ',', equals = '=', zero = '0';

/// Whoever looks for the child by them learns of the change.
template <class F> void change(_VorHierarchy& child, F&& call) {
    const _VorAssembly* const parent = _VorAssembly::cast(child.parentNode());
    ChildIndex* const siblings = parent ? parent->madeChildIndex() : nullptr;
    if (siblings) siblings->removeFormerNames(child);
    call(child.makeFormerNames());
    if (siblings) siblings->addFormerNames(child);
    ++_VorHierarchy::numChanges;
}

/// To names that hold in the assembly, which no newcomer is to get
void add(_VorHierarchy& child, const std::vector<PathIds>& more) {
    if (more.empty()) return;
    const long assembly = _VorReferenceLink::numberOf(child.parentNode());
    const _VorAssembly* const parent = _VorAssembly::cast(child.parentNode());
    if (parent)
        for (const PathIds& ids : more)
            if (ids[shared].empty()) // else a sibling has it
                parent->formerChildren().keepName(ids[name], _VorReferenceLink::numberOf(&child.node()));
    change(child, [&](FormerNames& names) {
        if (names.assembly != assembly) names = {{}, assembly};
        for (const PathIds& ids : more) {
            std::erase(names.all, ids);
            names.all.push_back(ids);
        }
        for (; names.all.size() > FormerNames::most; names.all.erase(names.all.begin()))
            if (parent) parent->formerChildren().forgetName(names.all.front()[name]);
    });
}

} // namespace

PathIds idsNow(_VorHierarchy& child) {
    PathIds ids;
    for (const auto type : searchOrder) ids[type] = idInPath(child.node(), type);
    return ids;
}

const std::vector<PathIds>& formerNames(const _VorHierarchy& child) {
    static const std::vector<PathIds> none;
    const FormerNames* const names = child.formerNames();
    return names && names->assembly == _VorReferenceLink::numberOf(child.parentNode()) ? names->all : none;
}

/// Whether the link means what went by these identifiers. By a name alone that was shared it may mean a
/// sibling.
static bool agree(const _VorHierarchy& child, const PathIds& ids, const _VorReferenceLink& link,
                  bool byNameAlone) {
    // An item may have got another identifier in its own file. A name that was one's alone tells the place.
    const bool isNamed = ids[shared].empty() && !ids[name].empty() && link.referenceId(name) == ids[name];
    bool isAny = false;
    for (const auto type : searchOrder) {
        if (isNamed && isOfItem(type)) continue;
        const JtString& id = link.referenceId(type);
        // The file of its item may have been read after it gave way.
        const bool isKnown = ids[shared].empty() || !ids[type].empty();
        const JtString& had = isKnown ? ids[type] : idInPath(child.node(), type);
        if (id.empty() || had.empty()) continue;
        if (!(id == had)) return false;
        isAny |= byNameAlone || type != name;
    }
    return isAny;
}

bool wasCalled(const _VorHierarchy& child, const _VorReferenceLink& link) {
    return std::ranges::any_of(
        formerNames(child), [&](const PathIds& ids) { return agree(child, ids, link, ids[shared].empty()); });
}

bool mayShareName(const _VorHierarchy& child, const _VorReferenceLink& link) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(placedAt(&child.node()));
    const bool isUnread = unit && unit->loadState().isUnread();
    return std::ranges::any_of(formerNames(child), [&](const PathIds& ids) {
        return !ids[shared].empty() && agree(child, ids, link, isUnread);
    });
}

void settleFormerNames(_VorHierarchy& child, const _VorAssembly& parent) {
    if (!child.formerNames() || child.formerNames()->assembly != _VorReferenceLink::noNode) return;
    child.makeFormerNames().assembly = _VorReferenceLink::numberOf(&parent.node());
    for (const PathIds& ids : child.formerNames()->all)
        parent.formerChildren().keepName(ids[name], _VorReferenceLink::numberOf(&child.node()));
}

void noteFormerName(_VorHierarchy& child) {
    // Texts that a host holds may say an issued id, which a namesake from elsewhere may have as well. What
    // files call the child comes first.
    const bool isInTexts =
        child.parentNode() && child.knownId() && !child.hasGivenId() && !child.formerNames();
    if (!child.isInFile() && !isInTexts) return;
    add(child, {idsNow(child)});
    child.setInFile(false); // which may never have the next one
}

/// With the one that siblings have as well now, if it takes the item's own file to tell them. Who doesn't
/// read that learns it beside the name.
static std::vector<PathIds> formerAndSharedNames(_VorHierarchy& child) {
    std::vector<PathIds> names = formerNames(child);
    const _VorAssembly* const parent = _VorAssembly::cast(child.parentNode());
    PathIds now = idsNow(child);
    if (!parent ||
        std::ranges::none_of(searchOrder, [&](auto type) { return isOfItem(type) && !now[type].empty(); }) ||
        !parent->childIndex().namesakeOf(child))
        return names;
    now[shared].append(zero);
    std::erase(names, now);
    names.push_back(now);
    return names;
}

void noteSharedName(_VorHierarchy& child) {
    if (!child.isInFile()) return;
    PathIds ids = idsNow(child);
    ids[shared].append(zero);
    add(child, {ids});
    child.setInFile(false);
}

bool sharedName(_VorHierarchy& child, const _VorReferenceLink& link) {
    return std::ranges::any_of(formerNames(child), [](const PathIds& ids) { return !ids[shared].empty(); }) &&
           wasCalled(child, link);
}

void noteFormerNames(_VorHierarchy& node, _VorReferenceLink::RefIdType type, const JtString& next) {
    const JtString& before = node._getReferenceId(type);
    const auto isTaken = [&] {
        const _VorAssembly* const parent = _VorAssembly::cast(node.parentNode());
        return parent && !isOfItem(type) && node.isInFile() &&
               (parent->childIndex().find(type, next) ||
                formerHolder(node, type, next) != FormerHolder::none);
    };
    if (before.empty() ? !isTaken() : before == next) return;
    noteFormerName(node);
    if (isOfItem(type) && node.units())
        for (_VorInstance* place : node.units()->instances()) noteFormerName(*place);
}

FormerHolder formerHolder(_VorHierarchy& child, _VorReferenceLink::RefIdType type, const JtString& id) {
    const _VorAssembly* const parent = _VorAssembly::cast(child.parentNode());
    if (id.empty() || !parent || parent->formerChildren().isEmpty()) return FormerHolder::none;
    const std::vector<PathIds>& had = formerNames(child);
    if (!had.empty() && had.back()[type] == id) return FormerHolder::none; // in the last file as well
    ChildIndex& siblings = parent->childIndex();
    // What several share doesn't tell them. It leads to the first.
    VorHierarchy* const first = type == name ? nullptr : siblings.find(type, id);
    if (first && first != &child.node() && _VorHierarchy::cast(first)->isInFile()) return FormerHolder::none;
    if (siblings.hasLost(type, id, child)) return FormerHolder::sibling;
    // The next edition of a child goes by the name and id of that.
    const auto isSame = [&](const PathIds& ids) {
        constexpr int fields = _DecomposeCADID::NAME | _DecomposeCADID::ID;
        return type == name ? _DecomposeCADID(ids[name]).compare(_DecomposeCADID(id), fields)
                            : ids[type] == id;
    };
    const FormerChildren& former = parent->formerChildren();
    const bool isGone = type == name ? former.hasLeft(id) : former.hasLeft(type, id, child);
    return isGone && std::ranges::none_of(had, isSame) ? FormerHolder::gone : FormerHolder::none;
}

std::vector<PathIds> idsInFiles(_VorHierarchy& child, const VorHierarchy& assembly) {
    const FormerNames* const known = child.formerNames();
    std::vector<PathIds> names;
    if (known && known->assembly == _VorReferenceLink::numberOf(&assembly)) names = known->all;
    if (child.isInFile()) names.push_back(idsNow(child));
    return names;
}

void inheritFormerNames(_VorHierarchy& old, const VorHierarchy& assembly, _VorHierarchy& next) {
    inheritFormerNames(idsInFiles(old, assembly), next);
}

void inheritFormerNames(std::vector<PathIds> names, _VorHierarchy& next) {
    if (names.empty()) return;
    if (std::erase(names, idsNow(next))) next.setInFile(true);
    add(next, names);
}

void takeFormerNamesBack(_VorHierarchy& child) {
    ChildIndex& siblings = _VorAssembly::cast(child.parentNode())->childIndex();
    for (const PathIds& ids : formerNames(child))
        for (VorHierarchy* each :
             !ids[shared].empty() ? std::vector<VorHierarchy*>() : siblings.findFormer(ids[name]))
            if (each != &child.node())
                change(*_VorHierarchy::cast(each), [&](FormerNames& names) { std::erase(names.all, ids); });
}

// One identifier behind the other, each with its type. The names begin what belongs together.
JtString namesAsText(const std::vector<PathIds>& names) {
    JtString text;
    const auto write = [&](const PathIds& ids, int type) {
        if (ids[type].empty()) return;
        if (!text.empty()) text.append(comma);
        text.append(JtString::Unit(zero + type)).append(equals).append(escapeString(ids[type], escapeComma));
    };
    for (const PathIds& ids : names) {
        write(ids, name);
        for (const auto type : searchOrder)
            if (type != name) write(ids, type);
        write(ids, shared);
    }
    return text;
}

std::vector<PathIds> namesFromText(const JtString& text) {
    std::vector<JtString> pieces;
    splitEscapedString(text, comma, pieces);
    std::vector<PathIds> all;
    for (const JtString& piece : pieces) {
        const int type = piece.size() > 2 && piece[1] == equals ? piece[0] - zero : -1;
        JtString id;
        if (type < shared || type > _VorReferenceLink::refIdTypes ||
            !unescapeString(piece.part(2), id, escapeComma))
            continue;
        if (type == name) all.emplace_back();
        if (!all.empty()) all.back()[type] = id;
    }
    return all;
}

JtString formerNamesForFile(_VorHierarchy& child) {
    std::vector<PathIds> names = formerAndSharedNames(child);
    if (!names.empty()) std::erase(names, idsNow(child));
    return namesAsText(names);
}

void readFormerNames(_VorHierarchy& child, const JtString& text) {
    std::vector<PathIds> all = namesFromText(text);
    if (all.empty()) return;
    if (all.size() > FormerNames::most) all.erase(all.begin(), all.end() - FormerNames::most);
    child.makeFormerNames() = {std::move(all)}; // it has no assembly yet
}

} // namespace quill
