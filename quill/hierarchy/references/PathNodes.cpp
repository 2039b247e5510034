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

/// The assembly of a node that other systems know, where another file than that of the path holds its
/// children
const _VorAssembly* assemblyElsewhere(VorHierarchy* node, const IsInFile& isInFile) {
    const _VorAssembly* const assembly = node ? _VorAssembly::cast(parentOf(node)) : nullptr;
    const auto isKnown = [&](auto type) { return type != name && !idInPath(*node, type).empty(); };
    return assembly && !isInFile(assembly->node()) && std::ranges::any_of(searchOrder, isKnown) ? assembly
                                                                                                : nullptr;
}

/// 0 when they are many
std::size_t numNamesakes(const _VorAssembly& parent, const JtString& fullName) {
    constexpr std::size_t most = 16;
    const std::size_t num = parent.childIndex().findNamesakes(fullName, most + 1).size();
    return num <= most ? num : 0;
}

bool isItemShared(VorHierarchy& node, const _VorAssembly& parent) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(&node);
    return !unit || !unit->instances().empty() || std::ranges::any_of(idsOfItem, [&](auto type) {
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

/// Whether the assembly where the node is looked for remembers what it was then: it knows best who is meant.
/// One that was built anew from the same source has the same origin, but another history.
static bool isRemembered(const Had& had, const _VorReference& path, const VorHierarchy& owner) {
    const VorHierarchy* const node = path.link(had.link).node();
    const VorHierarchy* const above = node       ? parentOf(node)
                                      : had.link ? path.link(had.link - 1).node()
                                                 : &owner;
    const _VorAssembly* const assembly = above ? _VorAssembly::cast(placedAt(above)) : nullptr;
    return !assembly || (assembly->formerChildren().origin() == had.origin &&
                         (!had.firstChange || firstChangeOf(*assembly) == had.firstChange));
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

/// All that is known of the nodes
_VorReference withAllIds(const _VorReference& text, const std::vector<Had>& nodes) {
    _VorReference path = text;
    for (const Had& had : nodes)
        for (const auto type : searchOrder)
            if (!had.ids[type].empty()) path.link(had.link).setReferenceId(type, had.ids[type]);
    return path;
}

enum class Verdict { same, maybeAnother, another }; // the worst last

/// Whether the node went by these identifiers. Its name alone doesn't tell: in an assembly that was built
/// anew another one may have had it.
bool hadIds(VorHierarchy& node, const _VorReferenceLink& all) {
    return std::ranges::any_of(formerNames(*_VorHierarchy::cast(&node)), [&](const PathIds& ids) {
        bool isAny = false;
        for (const auto type : searchOrder) {
            const JtString& id = all.referenceId(type);
            if (type == name || id.empty() || ids[type].empty()) continue;
            if (!(id == ids[type])) return false;
            isAny = true;
        }
        return isAny;
    });
}

/// Whether the node that the text has found is the one that the path has led to.
Verdict judge(const Had& had, const _VorReferenceLink& all, VorHierarchy& node) {
    if (hadIds(node, all)) return Verdict::same;
    const std::optional<bool> isPlace = agree(all, node, idsOfPlace);
    if (isPlace == false) return Verdict::another;
    if (!isPlace && agree(all, node, idsOfItem) == false) {
        const _VorAssembly* const parent = _VorAssembly::cast(parentOf(&node));
        const bool isAmongAsMany =
            parent && had.numNamesakes && had.numNamesakes == numNamesakes(*parent, had.ids[name]);
        return isAmongAsMany ? Verdict::maybeAnother : Verdict::another;
    }
    const JtString now = _VorHierarchy::cast(&node)->_getReferenceId(name);
    return _DecomposeCADID(now).name == _DecomposeCADID(had.ids[name]).name ? Verdict::same
                                                                            : Verdict::maybeAnother;
}

/// The worst verdict, and the first node that has it
std::pair<Verdict, const Had*> judge(const _VorReference& path, const _VorReference& whole,
                                     const std::vector<Had>& nodes) {
    std::pair<Verdict, const Had*> worst{Verdict::same, nullptr};
    for (const Had& had : nodes) {
        VorHierarchy* const node = path.link(had.link).node();
        if (!node || worst.first == Verdict::another) break;
        const Verdict next = judge(had, whole.link(had.link), *node);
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
    _VorReferenceLink& link = whole.link(missing.link);
    for (const auto type : searchOrder)
        if (type == name)
            link.setReferenceId(type, JtString(nameOfNone));
        else if (missing.sharesItem) // which would lead to another copy
            link.setReferenceId(type, {});
    path = whole;
}

} // namespace

bool resolveAsNoted(_VorReference& path, VorHierarchy& owner,
                    const std::function<bool(_VorReference& path)>& resolve) {
    const bool isText = FollowsPathsOfFiles::isAny() && isOpen(path) && !beginsKnown(path);
    std::vector<Had> nodes =
        isText ? parseNodes(notedNodes(path, owner), path.numLinks()) : std::vector<Had>();
    if (nodes.empty()) return resolve(path);
    const _VorReference text = path;
    const bool isFound = resolve(path);
    if (path.numLinks() != text.numLinks()) return isFound;
    std::erase_if(nodes, [&](const Had& had) { return isRemembered(had, path, owner); });
    if (nodes.empty()) return isFound;

    _VorReference whole = withAllIds(text, nodes), items = text;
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
