#include <quill/hierarchy/references/NodesAbove.h>

#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodePath.h>

#include <algorithm>
#include <unordered_set>

namespace quill {
namespace {

struct Step {
    VorHierarchy* node;
    std::size_t distance;
    bool hasTable = false; // which also knows what is above it
};

/// Calls for each place of a node: for itself if it has a parent, and for its instances.
template <class F> void forEachPlace(VorHierarchy& node, F&& call) {
    const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&node);
    if (!unit || unit->instances().empty() || _VorHierarchy::cast(&node)->parentNode()) call(node);
    if (unit)
        for (_VorInstance* instance : unit->instances()) call(instance->node());
}

/// Level by level, the nearest first. `most` is how many places a node may have before it gets a table.
template <class F> std::vector<Step> walkUp(VorHierarchy& start, std::size_t most, F&& atRoot) {
    std::vector<Step> steps{{&start, 0}};
    std::unordered_set<const VorHierarchy*> seen;
    bool hasForked = false;
    for (std::size_t i = 0; i < steps.size(); ++i) {
        const Step at = steps[i];
        const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(at.node);
        const std::size_t instances = unit ? unit->instances().size() : 0;
        steps[i].hasTable = instances > most;
        if (steps[i].hasTable) continue;
        hasForked = hasForked || instances > 0;
        forEachPlace(*at.node, [&](VorHierarchy& place) {
            VorHierarchy* parent = _VorHierarchy::cast(&place)->parentNode();
            if (!parent)
                atRoot(place);
            else if (!hasForked || seen.insert(parent).second)
                steps.push_back({parent, at.distance + 1});
        });
    }
    return steps;
}

constexpr std::size_t few = 8;

/// Calls for the names of a node and of its instances, in files too.
template <class F> void forEachName(const Step& step, F&& call) {
    const auto callFor = [&](VorHierarchy& place) {
        _VorHierarchy& block = *_VorHierarchy::cast(&place);
        const JtString &own = block._getJtFullName(), &inFile = block.getJtNameProperty(),
                       &inOwnFile = block.nameInOwnFile();
        const NodeByName now{step.node, &place, step.distance, false},
            before{step.node, &place, step.distance, true};
        call(withoutVersion(own), now);
        if (!inFile.empty() && !(inFile == own)) call(withoutVersion(inFile), before);
        if (!inOwnFile.empty() && !(inOwnFile == own) && !(inOwnFile == inFile))
            call(withoutVersion(inOwnFile), before);
    };
    callFor(*step.node);
    if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(step.node))
        for (_VorInstance* instance : unit->instances()) callFor(instance->node());
}

struct Roots {
    explicit Roots(VorHierarchy& node) {
        for (const Step& step : walkUp(node, few, [&](VorHierarchy& root) { own.push_back(&root); }))
            if (step.hasTable) ofTables.push_back(_VorHierarchy::cast(step.node)->nodesAbove().roots());
        std::ranges::sort(own);
    }
    bool holds(const VorHierarchy* root) const {
        return std::ranges::binary_search(own, root) || std::ranges::any_of(ofTables, [&](const auto& roots) {
                   return std::ranges::binary_search(roots, root);
               });
    }
    bool meets(const Roots& other) const {
        const auto isThere = [&](const VorHierarchy* root) { return other.holds(root); };
        return std::ranges::any_of(own, isThere) || std::ranges::any_of(ofTables, [&](const auto& roots) {
                   return std::ranges::any_of(roots, isThere);
               });
    }
    std::vector<const VorHierarchy*> own;
    std::vector<std::vector<const VorHierarchy*>> ofTables;
};

std::vector<NodesAbove*>& kept() {                    ///< the newest last
    static auto& all = *new std::vector<NodesAbove*>; // nodes may outlive main()
    return all;
}

} // namespace

std::vector<NodeByName> findAbove(VorHierarchy& node, const JtString& name) {
    std::vector<NodeByName> found;
    const JtString said = withoutVersion(name);
    for (const Step& step : walkUp(node, few, [](VorHierarchy&) {}))
        if (step.hasTable)
            _VorHierarchy::cast(step.node)->nodesAbove().find(said, step.distance, found);
        else
            forEachName(step, [&](const JtString& each, const NodeByName& entry) {
                if (each == said) found.push_back(entry);
            });
    std::ranges::stable_sort(
        found, {}, [](const NodeByName& each) { return std::pair(each.wasCalledSo, each.distance); });
    return found;
}

std::vector<const VorHierarchy*> rootsAbove(VorHierarchy& node) {
    Roots roots(node);
    roots.own.push_back(_VorHierarchy::cast(&node)->getRoot());
    for (const auto& more : roots.ofTables) roots.own.insert(roots.own.end(), more.begin(), more.end());
    return std::move(roots.own);
}

/// Up through the first place of each node: most that have a common root have that one.
static const VorHierarchy* firstRoot(const VorHierarchy& node) {
    VorHierarchy* at = &_VorHierarchy::cast(&node)->node();
    while (VorHierarchy* const above = parentOf(firstPlace(*at))) at = above;
    return at;
}

bool haveCommonRoot(const VorHierarchy& a, const VorHierarchy& b) {
    return firstRoot(a) == firstRoot(b) ||
           Roots(_VorHierarchy::cast(&a)->node()).meets(Roots(_VorHierarchy::cast(&b)->node()));
}

NodesAbove::~NodesAbove() { std::erase(kept(), this); }

void NodesAbove::follow(VorHierarchy& node) {
    constexpr std::size_t mostKept = 16;
    if (_numChanges == _VorHierarchy::numChanges) return;
    _names.clear();
    _roots.clear();
    for (const Step& step :
         walkUp(node, std::size_t(-1), [&](VorHierarchy& root) { _roots.push_back(&root); }))
        forEachName(step, [&](const JtString& name, const NodeByName& entry) {
            _names.push_back({std::hash<JtString>()(name), entry});
        });
    std::ranges::stable_sort(_names, {}, &Name::hash);
    std::ranges::sort(_roots);
    _numChanges = _VorHierarchy::numChanges; // nodes may have got their ids here
    std::erase(kept(), this);
    kept().push_back(this);
    if (kept().size() <= mostKept) return;
    NodesAbove& oldest = *kept().front();
    oldest._names = {};
    oldest._roots = {};
    oldest._numChanges = 0;
    kept().erase(kept().begin());
}

void NodesAbove::find(const JtString& name, std::size_t distance, std::vector<NodeByName>& found) const {
    const std::size_t hash = std::hash<JtString>()(name);
    for (auto at = std::ranges::lower_bound(_names, hash, {}, &Name::hash);
         at != _names.end() && at->hash == hash; ++at) {
        found.push_back(at->entry);
        found.back().distance += distance;
    }
}

} // namespace quill

const quill::NodesAbove& _VorHierarchy::nodesAbove() {
    std::unique_ptr<quill::NodesAbove>& nodes = makeRare().nodesAbove;
    if (!nodes) nodes = std::make_unique<quill::NodesAbove>();
    nodes->follow(_node);
    return *nodes;
}
