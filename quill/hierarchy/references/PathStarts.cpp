#include <quill/hierarchy/references/PathStarts.h>

#include <quill/core/entities/_IDCache.h>
#include <quill/core/text/Numbers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/NodeWay.h>
#include <quill/hierarchy/references/NodesAbove.h>

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace quill {
namespace {

constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;

struct Start {
    _VorReference first; // its node alone; none as long as only the file has told
    JtString places;     // what that says
    bool isToItself = false;
};
using Starts = std::unordered_map<JtString, Start>; // by the texts of the paths

std::unordered_map<const VorHierarchy*, Starts>& all() { // nodes may outlive main()
    static auto& all = *new std::unordered_map<const VorHierarchy*, Starts>;
    return all;
}

/// One text for all that say the same
JtString keyOf(const _VorReference& read) {
    JtString key;
    read.getPath(key, false);
    return key;
}

struct Candidate {
    VorHierarchy* node;
    int level; // above the owner; -1 for a child of it
};
/// What a path from there may begin with
std::vector<Candidate> nodesCalled(const _VorReferenceLink& first, VorHierarchy& owner) {
    std::vector<Candidate> nodes;
    if (const _VorAssembly* const assembly = _VorAssembly::cast(&owner))
        if (VorHierarchy* const child = assembly->childIndex().find(first)) nodes.push_back({child, -1});
    for (const NodeByName& above : findAbove(owner, first.referenceId(name)))
        if (names(first, *above.place) && !std::ranges::count(nodes, above.place, &Candidate::node))
            nodes.push_back({above.place, int(above.distance)});
    return nodes;
}

/// Whether another node may go by its name. Few do, so that most paths needn't be looked at.
bool mayHaveNamesake(const VorHierarchy& node) {
    const _VorHierarchy& block = *_VorHierarchy::cast(&node);
    _IDCache* const cache = _IDCache::instance();
    return !block.units() || !block.units()->instances().empty() || !cache || !block.knownNumber() ||
           cache->isShared(block.nameText(), *block.knownNumber());
}

/// The places of what holds a node
std::vector<VorHierarchy*> placesAbove(const VorHierarchy& node) {
    VorHierarchy* const above = _VorHierarchy::cast(&node)->parentNode();
    if (!above) return {};
    std::vector<VorHierarchy*> places;
    const auto& instances = _VorUnitHierarchy::cast(above)->instances();
    if (_VorHierarchy::cast(above)->parentNode() || instances.empty()) places.push_back(above);
    for (const _VorInstance* place : instances) places.push_back(&place->node());
    return places;
}

/// The names of the node and of those above it
_VorReference namesFrom(VorHierarchy& node) {
    _VorReference places;
    for (VorHierarchy* at = &node; at;) {
        VorReferenceLink* link = nullptr;
        places.addLink(link);
        places.link(places.numLinks() - 1)
            .setReferenceId(name, _VorHierarchy::cast(at)->_getReferenceId(name));
        const std::vector<VorHierarchy*> above = placesAbove(*at);
        at = above.empty() ? nullptr : above.front();
    }
    return places;
}

/// How many of the names agree with the node and those above it; one more where both end there.
int numAgreeing(VorHierarchy& node, const _VorReference& places) {
    std::vector<VorHierarchy*> level{&node};
    for (int i = 0; i < places.numLinks(); ++i) {
        std::erase_if(level, [&](VorHierarchy* at) { return !names(places.link(i), *at); });
        if (level.empty()) return i;
        std::unordered_set<VorHierarchy*> next;
        for (const VorHierarchy* at : level)
            for (VorHierarchy* above : placesAbove(*at)) next.insert(above);
        level.assign(next.begin(), next.end());
    }
    return places.numLinks() + level.empty();
}

/// The one that agrees with the file most. The structure may have changed since, or the file have got into
/// another product; where it can't tell, a reader finds out by the text alone.
VorHierarchy* findStart(const _VorReferenceLink& first, VorHierarchy& owner, const JtString& text) {
    const int levelEnd = text.find(JtString::Unit(' '));
    _VorReference places;
    int level = 0;
    if (levelEnd < 0 || !parseInt(text.part(0, levelEnd), level) ||
        !places.setPath(text.part(levelEnd + 1), false))
        return nullptr;
    VorHierarchy* best = nullptr;
    std::pair most(0, false);
    for (const Candidate& candidate : nodesCalled(first, owner))
        if (const std::pair agreeing(numAgreeing(*candidate.node, places), candidate.level == level);
            agreeing >= most)
            best = std::exchange(most, agreeing) == agreeing ? nullptr : candidate.node;
    return best;
}

Start* findNoted(const _VorReference& read, const VorHierarchy& owner) {
    if (all().empty()) return nullptr;
    const auto starts = all().find(&owner);
    if (starts == all().end()) return nullptr;
    const auto start = starts->second.find(keyOf(read));
    return start == starts->second.end() ? nullptr : &start->second;
}

} // namespace

void noteStart(VorHierarchy& owner, const JtString& text, const _VorReference& path) {
    VorHierarchy* const first = path.numLinks() ? path.link(0).node() : nullptr;
    if (!first || (!mayHaveNamesake(*first) && !all().contains(&owner))) return;
    _VorReference read;
    if (!read.setPath(text, false) || read.numLinks() == 0) return;
    const std::vector<Candidate> nodes = nodesCalled(read.link(0), owner);
    const auto found = std::ranges::find(nodes, first, &Candidate::node);
    if (nodes.size() > 1 && (found == nodes.end() || found->level >= 0)) { // a child comes first anyway
        Start& start = all()[&owner][keyOf(read)];
        start = {};
        setNodes(start.first, {first});
    } else if (Start* const other = findNoted(read, owner)) {
        *other = {};
    }
}

void noteStartInFile(VorHierarchy& owner, const JtString& text, const JtString& places) {
    if (_VorReference read; read.setPath(text, false)) all()[&owner][keyOf(read)].places = places;
}

void notePathToItself(VorHierarchy& owner, const JtString& text) {
    if (_VorReference read; read.setPath(text, false)) all()[&owner][keyOf(read)].isToItself = true;
}

bool isNotedToItself(const _VorReference& path, const VorHierarchy& owner) {
    const Start* const start = findNoted(path, owner);
    return start && start->isToItself;
}

void forgetStarts(const VorHierarchy& owner) {
    if (!all().empty()) all().erase(&owner);
}

/// A child comes first anyway. But when its own file alone changes, what is named alike further up may have
/// all that the path goes on with.
static JtString childInFile(const _VorReference& read, VorHierarchy& owner) {
    const _VorAssembly* const assembly = read.numLinks() > 1 ? _VorAssembly::cast(&owner) : nullptr;
    VorHierarchy* const child = assembly ? assembly->childIndex().find(read.link(0)) : nullptr;
    if (!child || !mayHaveNamesake(*placedAt(child)) || nodesCalled(read.link(0), owner).size() < 2)
        return {};
    _VorReference path = read;
    return resolveFromChild(path, owner) ? JtString("-1 ") + keyOf(namesFrom(*child)) : JtString();
}

JtString startInFile(VorHierarchy& owner, const JtString& text) {
    _VorReference read;
    if (!read.setPath(text, false) || read.numLinks() == 0) return {};
    const Start* const start = findNoted(read, owner);
    if (!start || (!start->first.numLinks() && start->places.empty())) return childInFile(read, owner);
    VorHierarchy* const first = start->first.numLinks() ? start->first.link(0).node() : nullptr;
    if (!first) return start->places;
    const std::vector<Candidate> nodes = nodesCalled(read.link(0), owner);
    const auto found = std::ranges::find(nodes, first, &Candidate::node);
    return found == nodes.end() ? JtString()
                                : JtString(std::to_string(found->level) + " ") + keyOf(namesFrom(*first));
}

bool isStartNoted(const _VorReference& path, const VorHierarchy& owner) {
    const Start* const start = findNoted(path, owner);
    return start && (start->first.numLinks() || !start->places.empty());
}

std::optional<bool> resolveFromNoted(_VorReference& path, VorHierarchy& owner) {
    if (path.numLinks() == 0 || path.link(0).node() || path.link(0).isOrphan()) return {};
    const Start* const start = findNoted(path, owner);
    if (!start) return {};
    VorHierarchy* first = start->first.numLinks() ? start->first.link(0).node() : nullptr;
    if (first ? !names(path.link(0), *first) : !(first = findStart(path.link(0), owner, start->places)))
        return {};
    _VorReference noted = path;
    noted.link(0).setNode(first);
    const std::optional<bool> isResolved = resolveFromFirst(noted);
    if (!isResolved) return {};
    if (parentOf(first) == &owner) noted.link(0).setContext(&owner);
    path = noted;
    return isResolved;
}

} // namespace quill
