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

#include <algorithm>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;
constexpr JtString::Unit sharing = '+', blank = ' ';

/// What a node of a path had, when the file with the path was written
struct Had {
    int link = 0;
    int numNamesakes = 0;    ///< with itself. Among as many, what has its name may be its next edition.
    bool sharesItem = false; ///< with siblings, so that this doesn't tell it
    PathIds ids;
};

std::vector<Had> parseNodes(const JtString& text, int numLinks) {
    std::vector<Had> nodes;
    for (PathIds& ids : namesFromText(text)) {
        Had had;
        JtString& numbers = ids.front(); // has no type of its own
        had.sharesItem = !numbers.empty() && numbers[numbers.size() - 1] == sharing;
        const int end = numbers.size() - had.sharesItem, space = numbers.find(blank);
        if (space < 0 || !parseInt(numbers.part(0, space), had.link) || had.link < 0 ||
            had.link >= numLinks || !parseInt(numbers.part(space + 1, end - space - 1), had.numNamesakes))
            continue;
        numbers.clear();
        had.ids = std::move(ids);
        nodes.push_back(std::move(had));
    }
    return nodes;
}

/// The assembly of the node, where another file than that of the path holds its children
const _VorAssembly* assemblyElsewhere(const VorHierarchy* node, const IsInFile& isInFile) {
    const _VorAssembly* const assembly = node ? _VorAssembly::cast(parentOf(node)) : nullptr;
    return assembly && !isInFile(assembly->node()) ? assembly : nullptr;
}

bool hasKnownPlaces(const _VorAssembly& parent) {
    return std::ranges::any_of(idsOfPlace,
                               [&](auto type) { return type != name && parent.childIndex().hasAny(type); });
}

bool isItemShared(VorHierarchy& node, const _VorAssembly& parent) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(&node);
    return !unit || !unit->instances().empty() || std::ranges::any_of(idsOfItem, [&](auto type) {
        return !idInPath(node, type).empty() &&
               !parent.childIndex().tells(*_VorHierarchy::cast(&node), bitOf(type));
    });
}

} // namespace

bool mayLeaveOutIds(const _VorReference& path, const IsInFile& isInFile) {
    for (int i = path.numLinks(); i-- > 0;) {
        VorHierarchy* const node = path.link(i).node();
        const _VorAssembly* const parent = assemblyElsewhere(node, isInFile);
        if (parent && (hasKnownPlaces(*parent) || std::ranges::any_of(idsOfItem, [&](auto type) {
                           return !idInPath(*node, type).empty();
                       })))
            return true;
    }
    return isOpen(path); // the file may have said something
}

JtString nodesInFile(VorHierarchy& owner, const JtString& text, const _VorReference& path,
                     const IsInFile& isInFile) {
    _VorReference read;
    if (!read.setPath(text, false) || read.numLinks() != path.numLinks()) return {};
    std::vector<PathIds> nodes;
    for (int i = 0; i < path.numLinks(); ++i) {
        VorHierarchy* const node = path.link(i).node();
        if (!node) return notedNodes(read, owner); // nothing else is known
        const _VorAssembly* const parent = assemblyElsewhere(node, isInFile);
        if (!parent) continue;
        PathIds ids = idsNow(*_VorHierarchy::cast(node));
        const bool isUntold = std::ranges::any_of(searchOrder, [&](auto type) {
            return !ids[type].empty() && read.link(i).idInText(type).empty();
        });
        if (!isUntold && (isPlaceKnown(*node) || !hasKnownPlaces(*parent))) continue;
        ids.front() =
            JtString(std::to_string(i) + " " + std::to_string(parent->childIndex().numNamesakes(ids[name])));
        if (isItemShared(*node, *parent)) ids.front().append(sharing);
        nodes.push_back(std::move(ids));
    }
    return namesAsText(nodes);
}

namespace {

/// All that is known of the nodes
_VorReference withAllIds(const _VorReference& text, const std::vector<Had>& nodes) {
    _VorReference path = text;
    for (const Had& had : nodes)
        for (const auto type : searchOrder)
            if (!had.ids[type].empty()) path.link(had.link).setReferenceId(type, had.ids[type]);
    return path;
}

enum class Verdict { same, maybeAnother, another }; // the worst last

/// Whether the node that the text has found is the one that the path has led to.
Verdict judge(const Had& had, const _VorReferenceLink& all, _VorReferenceLink& found, bool isLast) {
    VorHierarchy& node = *found.node();
    if (wasCalled(*_VorHierarchy::cast(&node), all)) return Verdict::same;
    const _VorAssembly* const parent = _VorAssembly::cast(parentOf(&node));
    if (meansAnother(all, node)) {
        const bool isAmongAsMany = parent && had.numNamesakes &&
                                   had.numNamesakes == parent->childIndex().numNamesakes(had.ids[name]);
        return isAmongAsMany && !meansAnotherPlace(all, node) ? Verdict::maybeAnother : Verdict::another;
    }
    const auto hadPlace = [&](auto type) { return type != name && !had.ids[type].empty(); };
    if (isLast && parent && isPlaceKnown(node) && std::ranges::none_of(idsOfPlace, hadPlace)) {
        const std::vector<VorHierarchy*> plain = parent->childIndex().findPlain(had.ids[name]);
        if (plain.size() > 1) return Verdict::another;
        if (!plain.empty()) found.setNode(plain.front());
    }
    const JtString now = _VorHierarchy::cast(found.node())->_getReferenceId(name);
    return _DecomposeCADID(now).name == _DecomposeCADID(had.ids[name]).name ? Verdict::same
                                                                            : Verdict::maybeAnother;
}

/// The worst verdict, and the first node that has it
std::pair<Verdict, const Had*> judge(_VorReference& path, const _VorReference& whole,
                                     const std::vector<Had>& nodes) {
    std::pair<Verdict, const Had*> worst{Verdict::same, nullptr};
    for (const Had& had : nodes) {
        _VorReferenceLink& found = path.link(had.link);
        if (!found.node() || worst.first == Verdict::another) break;
        const Verdict next = judge(had, whole.link(had.link), found, had.link + 1 == path.numLinks());
        if (next > worst.first) worst = {next, &had};
    }
    return worst;
}

/// Leaves the items alone to be looked for. False where several share one.
bool keepItems(_VorReference& path, const std::vector<Had>& nodes) {
    return std::ranges::all_of(nodes, [&](const Had& had) {
        const auto isKnown = [&](auto type) { return !had.ids[type].empty(); };
        if (had.sharesItem || std::ranges::none_of(idsOfItem, isKnown)) return false;
        for (const auto type : searchOrder)
            path.link(had.link).setReferenceId(type, isOfItem(type) ? had.ids[type] : JtString());
        return true;
    });
}

/// Of a path that has found its items: copies of them may have come.
void tellOfCopies(const _VorReference& path, const std::vector<Had>& nodes, VorHierarchy& owner) {
    for (const Had& had : nodes) {
        VorHierarchy* const node = had.link < path.numLinks() ? path.link(had.link).node() : nullptr;
        const _VorAssembly* const parent = node ? _VorAssembly::cast(parentOf(node)) : nullptr;
        if (parent && isItemShared(*node, *parent))
            GuessedPaths::tellOther(path, had.link, had.ids[name], owner);
    }
}

/// As far as the path is sure. What comes next isn't there, and nothing else is to be taken for it.
void leadToNone(_VorReference& path, _VorReference& whole, const Had& missing) {
    for (int i = 0; i < missing.link; ++i) whole.link(i).setNode(path.link(i).node());
    if (missing.sharesItem) // which would lead to another copy
        for (const auto type : searchOrder)
            whole.link(missing.link).setReferenceId(type, type == name ? JtString(nameOfNone) : JtString());
    path = whole;
}

} // namespace

bool resolveAsNoted(_VorReference& path, VorHierarchy& owner,
                    const std::function<bool(_VorReference& path)>& resolve) {
    const bool isText = isOpen(path) && !beginsKnown(path);
    const std::vector<Had> nodes =
        isText ? parseNodes(notedNodes(path, owner), path.numLinks()) : std::vector<Had>();
    if (nodes.empty()) return resolve(path);
    _VorReference whole = withAllIds(path, nodes), items = path;
    const bool isFound = resolve(path);
    if (path.numLinks() != whole.numLinks()) return isFound;

    const auto [verdict, doubtful] = judge(path, whole, nodes);
    if (isFound && verdict == Verdict::same) return true;
    if (!isFound && verdict != Verdict::another && awaitsFile(path, owner)) return false;
    if (keepItems(items, nodes) && resolve(items)) {
        path = items;
        tellOfCopies(path, nodes, owner);
        return true;
    }
    if (verdict == Verdict::another) leadToNone(path, whole, *doubtful);
    if (!isFound || verdict == Verdict::another) return false;
    GuessedPaths::tellOther(path, doubtful->link, doubtful->ids[name], owner);
    return true;
}

} // namespace quill
