#include <quill/hierarchy/references/PathNodes.h>

#include <quill/core/text/Numbers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/FormerNames.h>
#include <quill/hierarchy/references/GuessedPaths.h>
#include <quill/hierarchy/references/NodeWay.h>
#include <quill/hierarchy/references/PathStarts.h>
#include <quill/tarn/storage/bytes/Deflate.h>

#include <algorithm>
#include <tuple>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;

/// What a node of a path had, when the file with the path was written
struct Had {
    int link;
    std::int64_t origin;      ///< of the children of its assembly
    std::size_t numNamesakes; ///< with itself. Among as many, what has its name may be its next edition.
    bool sharesItem;          ///< with siblings, so that this doesn't tell it
    std::int64_t firstChange; ///< of these children
    PathIds ids;
};

std::vector<Had> parseNodes(const JtString& text, int numLinks) {
    std::vector<Had> nodes;
    for (PathIds& ids : namesFromText(text)) {
        std::vector<std::int64_t> numbers; // in the text that has no type of its own
        if (!parseInt64List(std::exchange(ids.front(), {}), " ", numbers) || numbers.size() != 5 ||
            numbers[0] < 0 || numbers[0] >= numLinks)
            continue;
        nodes.push_back({int(numbers[0]), numbers[1], std::size_t(numbers[2]), numbers[3] != 0, numbers[4],
                         std::move(ids)});
    }
    return nodes;
}

/// The assembly of a node where another file than that of the path holds its children, and other systems know
/// any of them
const _VorAssembly* assemblyElsewhere(VorHierarchy* node, const IsInFile& isInFile) {
    const _VorAssembly* const assembly = node ? _VorAssembly::cast(parentOf(node)) : nullptr;
    const auto isKnown = [&](auto type) { return type != name && !idInPath(*node, type).empty(); };
    return assembly && !isInFile(assembly->node()) &&
                   (std::ranges::any_of(searchOrder, isKnown) || assembly->childIndex().hasKnown())
               ? assembly
               : nullptr;
}

constexpr std::size_t mostNamesakes = 256;
/// 0 when there are more
std::size_t numNamesakes(const _VorAssembly& parent, const JtString& fullName) {
    const std::size_t num = parent.childIndex().findNamesakes(fullName, mostNamesakes + 1).size();
    return num <= mostNamesakes ? num : 0;
}

bool isItemShared(VorHierarchy& node, const _VorAssembly& parent) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(&node);
    if (!unit || !unit->instances().empty()) return true;
    if (const LoadState& state = unit->loadState(); state.isUnread() && !state.item.ids.empty())
        return state.item.isShared;
    return std::ranges::any_of(idsOfItem, [&](auto type) {
        return !idInPath(node, type).empty() &&
               !parent.childIndex().tells(*_VorHierarchy::cast(&node), bitOf(type));
    });
}

} // namespace

/// A number that stands for the children as they are now
static std::int64_t numberOf(const _VorAssembly& assembly) {
    std::vector<PathIds> children;
    for (VorEntity* child : assembly.children())
        children.push_back(idsNow(*_VorHierarchy::cast(static_cast<VorHierarchy*>(child))));
    const std::string text = namesAsText(children).utf8();
    return 1 + std::int64_t(
                   Jt::Deflate::checksum({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}));
}

std::int64_t originOf(const _VorAssembly& assembly) {
    FormerChildren& former = assembly.formerChildren();
    if (!former.origin()) former.setOrigin(numberOf(assembly));
    return former.origin();
}

std::int64_t firstChangeOf(const _VorAssembly& assembly) {
    FormerChildren& former = assembly.formerChildren();
    if (!former.firstChange() && (former.haveAnyLeft() || assembly.childIndex().hasFormerNames()))
        former.setFirstChange(numberOf(assembly));
    return former.firstChange();
}

bool isAnyUnread(const _VorReference& path) {
    for (int i = path.numLinks(); i-- > 0;)
        if (VorHierarchy* const node = path.link(i).node();
            !node || std::ranges::any_of(idsOfItem, [&](auto type) { return isIdUnread(*node, type); }))
            return true;
    return false;
}

bool hasNodesToNote(const _VorReference& path, const IsInFile& isInFile) {
    for (int i = path.numLinks(); i-- > 0;)
        if (assemblyElsewhere(path.link(i).node(), isInFile)) return true;
    return isAnyUnread(path); // the file may have said something
}

JtString nodesInFile(VorHierarchy& owner, const JtString& text, const _VorReference& path,
                     const IsInFile& isInFile) {
    _VorReference read;
    if (!read.setPath(text, false) || read.numLinks() != path.numLinks()) return {};
    if (const JtString noted = isAnyUnread(path) ? notedNodes(read, owner) : JtString(); !noted.empty())
        return noted; // it knows more than the model
    std::vector<PathIds> nodes;
    for (int i = 0; i < path.numLinks(); ++i) {
        VorHierarchy* const node = path.link(i).node();
        if (!node) return {};
        const _VorAssembly* const parent = assemblyElsewhere(node, isInFile);
        if (!parent) continue;
        PathIds ids = idsNow(*_VorHierarchy::cast(node));
        for (const std::int64_t number :
             {std::int64_t(i), originOf(*parent), std::int64_t(numNamesakes(*parent, ids[name])),
              std::int64_t(isItemShared(*node, *parent)), firstChangeOf(*parent)})
            ids.front().append(std::to_string(number) + " ");
        nodes.push_back(std::move(ids));
    }
    return namesAsText(nodes);
}

namespace {

/// Whether the assembly remembers what the node was: then it knows best who is meant. One that was built anew
/// from the same source has the same origin, but another history.
bool remembers(const _VorAssembly& assembly, const Had& had) {
    return assembly.formerChildren().origin() == had.origin &&
           (!had.firstChange || firstChangeOf(assembly) == had.firstChange);
}

/// While its file isn't read, nothing else tells who refers to the node next, or calls it otherwise.
void noteItem(VorHierarchy& node, const Had& had) {
    _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(placedAt(&node));
    if (!unit || !unit->loadState().isUnread()) return;
    LoadState::Item& item = unit->makeLoadState().item;
    for (const auto type : idsOfItem)
        if (!had.ids[type].empty()) item.ids[type] = had.ids[type];
    item.isShared = had.sharesItem;
}

/// Where the node of that link is to be looked for. Null while the path doesn't lead that far.
const _VorAssembly* assemblyBefore(int link, _VorReference& path, VorHierarchy& owner,
                                   const Resolve& resolve) {
    VorHierarchy* above = &owner;
    if (link > 0) {
        const std::unique_ptr<_VorReference> start = path.copyFirst(link);
        if (!path.link(link - 1).node() && resolve(*start))
            for (int i = 0; i < link; ++i) path.link(i).setNode(start->link(i).node());
        above = path.link(link - 1).node();
    } else if (VorHierarchy* const first = path.link(0).node()) {
        above = parentOf(first);
    }
    return above ? _VorAssembly::cast(placedAt(above)) : nullptr;
}

/// Who is meant, in an assembly that was built anew
struct Match {
    // The surest last
    enum By { nothing, countedPlace, itsName, itemElsewhere, itsPlace, itsItem, itemAndPlace };
    VorHierarchy* node = nullptr;
    By by = nothing;
    bool isSure = false;
    bool hasName = false; ///< tells it from others that match alike
};

/// Some CAD systems count the places of an assembly anew whenever they write it. So a number that says where
/// the node stands now doesn't say that it stood there before.
bool isCounted(VorHierarchy& node, const _VorAssembly& parent) {
    constexpr auto type = VorHierarchy::VorINST_REFID_CAD;
    const Entities& children = parent.children();
    int first = 0, number = 0;
    return parseInt(idInPath(static_cast<VorHierarchy&>(*children[0]), type), first) && first >= 0 &&
           first <= 1 && parseInt(idInPath(node, type), number) && children.holds(number - first) &&
           children[number - first] == &node;
}

/// The identifiers of places that last
constexpr VorHierarchy::VorRefIdType lastingIds[] = {VorHierarchy::VorINST_CLONE_PDM,
                                                     VorHierarchy::VorINST_REFID_PDM};

/// Whether CAD may have counted the place otherwise: among the copies of its item, or with what is hidden
bool isNumber(const Had& had) {
    int number = 0;
    return parseInt(had.ids[VorHierarchy::VorINST_REFID_CAD], number);
}

/// What a node has in common with the one that a path has led to. While as many have the name as then, it may
/// be the next edition of that.
Match match(const Had& had, VorHierarchy& node, const _VorAssembly& parent, std::size_t numNamesakes) {
    std::vector<PathIds> all = formerNames(*_VorHierarchy::cast(&node)); // since the assembly was built
    all.push_back(idsNow(*_VorHierarchy::cast(&node)));
    const bool isNumbered = isCounted(node, parent);
    const auto lasts = [&](auto type) {
        return type != name && !(isNumbered && type == VorHierarchy::VorINST_REFID_CAD);
    };
    const auto agree = [&](std::span<const VorHierarchy::VorRefIdType> types) {
        std::optional<bool> isSame; // undecided where either has none
        for (const PathIds& ids : all)
            for (const auto type : types)
                if (lasts(type) && !had.ids[type].empty() && !ids[type].empty())
                    isSame = isSame.value_or(false) || had.ids[type] == ids[type];
        return isSame;
    };
    const auto isCalled = [&](int fields) {
        const _DecomposeCADID before(had.ids[name]);
        return std::ranges::any_of(
            all, [&](const PathIds& ids) { return before.compare(_DecomposeCADID(ids[name]), fields); });
    };
    const std::optional<bool> isItem = agree(idsOfItem), isPlace = agree(idsOfPlace);
    const bool hasName = isCalled(_DecomposeCADID::ALL);
    const bool areAsMany = numNamesakes && numNamesakes == had.numNamesakes;
    const bool isOne = !had.sharesItem || areAsMany; // another may have got the name or number
    if (isItem == true && isPlace == true)
        return {&node, Match::itemAndPlace, isOne || agree(lastingIds) == true || !isNumber(had)};
    if (isItem == true && !isPlace && (!had.sharesItem || hasName))
        return {&node, Match::itsItem, isOne, hasName};
    if (isItem == true && isPlace == false && !had.sharesItem) return {&node, Match::itemElsewhere};
    if (isPlace == true)
        return {&node, Match::itsPlace, (isItem != false || areAsMany) && isCalled(_DecomposeCADID::NAME)};
    // Of one that no other system knew, as a host's own part, only the name tells.
    const bool wasKnown =
        std::ranges::any_of(searchOrder, [&](auto type) { return lasts(type) && !had.ids[type].empty(); });
    const JtString& number = had.ids[VorHierarchy::VorINST_REFID_CAD];
    if (hasName && !isPlace && (!wasKnown || areAsMany)) {
        const bool hasIds = std::ranges::any_of(searchOrder, [&](auto type) {
            return lasts(type) && (!all.back()[type].empty() || (wasKnown && isIdUnread(node, type)));
        });
        const bool isOnlyOne = wasKnown ? numNamesakes == 1 : number.empty() || areAsMany;
        return {&node, Match::itsName, !hasIds && isOnlyOne};
    }
    if (isNumbered && isItem != false && number == all.back()[VorHierarchy::VorINST_REFID_CAD])
        return {&node, Match::countedPlace};
    return {};
}

Match findMeant(const Had& had, const _VorAssembly& parent) {
    const std::size_t num = numNamesakes(parent, had.ids[name]);
    Match best;
    for (VorHierarchy* const child : parent.childIndex().findByAny(had.ids)) {
        const Match next = match(had, *child, parent, num);
        if (std::tie(next.by, next.hasName) > std::tie(best.by, best.hasName)) best = next;
    }
    const bool isKnownByName = best.hasName && num == had.numNamesakes; // else a copy may have got it
    if (best.by == Match::itsItem && !isKnownByName && isItemShared(*best.node, parent)) best.isSure = false;
    return best;
}

/// Whether it takes the files of parts that were not read to tell.
bool awaitsItem(const Had& had, const _VorAssembly& parent) {
    const auto isUnread = [&](VorHierarchy* node) {
        return std::ranges::any_of(
            idsOfItem, [&](auto type) { return !had.ids[type].empty() && isIdUnread(*node, type); });
    };
    return LoadState::anyUnread() &&
           std::ranges::any_of(parent.childIndex().findNamesakes(had.ids[name], mostNamesakes), isUnread);
}

/// As the text has it, with the nodes of the path before that link
_VorReference nodesBefore(int link, const _VorReference& path, const _VorReference& text) {
    _VorReference next = text;
    for (int i = 0; i < link; ++i) next.link(i).setNode(path.link(i).node());
    return next;
}

/// In the text as well: another node may have the name by now, and a path to that the same text.
void sayItem(_VorReference& path, const Had& had, VorHierarchy& owner, const JtString& noted) {
    for (const auto type : idsOfItem) path.link(had.link).setReferenceId(type, had.ids[type]);
    JtString text;
    if (path.getPath(text, false)) noteNodesInFile(owner, text, noted);
}

/// The item may have gone elsewhere. False when several share it.
bool findItem(const Had& had, _VorReference& path, const Resolve& resolve) {
    const auto isKnown = [&](auto type) { return !had.ids[type].empty(); };
    if (had.sharesItem || std::ranges::none_of(idsOfItem, isKnown)) return false;
    for (const auto type : searchOrder)
        path.link(had.link).setReferenceId(type, isOfItem(type) ? had.ids[type] : JtString());
    return resolve(path);
}

_VorReferenceLink linkTo(const Had& had) {
    _VorReferenceLink link;
    for (const auto type : searchOrder) link.setReferenceId(type, had.ids[type]);
    return link;
}

/// Nothing else is to be taken for what isn't there. The path says what other systems call that.
void leadToNone(_VorReferenceLink& link, const Had& missing) {
    for (const auto type : searchOrder)
        link.setReferenceId(type, type == name                           ? JtString(nameOfNone)
                                  : missing.sharesItem && isOfItem(type) ? JtString()
                                                                         : missing.ids[type]);
}

} // namespace

bool resolveAsNoted(_VorReference& path, VorHierarchy& owner, const Resolve& resolve) {
    const JtString noted =
        FollowsPathsOfFiles::isAny() && isOpen(path) ? notedNodes(path, owner) : JtString();
    return noted.empty() ? resolve(path) : followNoted(path, owner, noted, resolve).isFound;
}

Followed followNoted(_VorReference& path, VorHierarchy& owner, const JtString& noted,
                     const Resolve& resolve) {
    const _VorReference text = path;
    GuessedPaths::Postponed guesses; // that the text leads to, until it is known better
    bool isFound = resolve(path), isAnew = false, isGuess = false;
    for (const Had& had : parseNodes(noted, text.numLinks())) {
        if (path.numLinks() != text.numLinks()) break; // it follows a next edition
        const _VorAssembly* const assembly = assemblyBefore(had.link, path, owner, resolve);
        if (!assembly || assembly->loadState().isUnread()) break;
        if (remembers(*assembly, had)) {
            VorHierarchy* const node = path.link(had.link).node();
            if (node && parentOf(node) != &assembly->node() && sharesOnlyNumber(linkTo(had), *node)) {
                path = nodesBefore(had.link, path, text);
                leadToNone(path.link(had.link), had);
                return {false, isAnew};
            }
            if (node) noteItem(*node, had);
            continue;
        }
        isAnew = true;
        const Match meant = findMeant(had, *assembly);
        const bool isThere = meant.node && meant.node == path.link(had.link).node();
        if (meant.node) guesses.settle(had.link);
        if (isThere && meant.isSure) continue;
        _VorReference next = nodesBefore(had.link, path, text);
        if (meant.by < Match::itemElsewhere && awaitsItem(had, *assembly)) {
            sayItem(next, had, owner, noted);
            path = next;
            return {false, isAnew};
        }
        if (meant.node) {
            next.link(had.link).setNode(meant.node);
            if (!meant.isSure) GuessedPaths::tellOther(next, had.link, had.ids[name], owner);
            isGuess |= !meant.isSure;
            if (!isThere) isFound = resolve(path = next);
        } else if (findItem(had, next, resolve)) {
            path = next;
            isFound = true;
        } else {
            path = nodesBefore(had.link, path, text);
            leadToNone(path.link(had.link), had);
            return {false, isAnew};
        }
    }
    if (isFound) guesses.tell(path, owner);
    return {isFound, isAnew, isGuess};
}

} // namespace quill
