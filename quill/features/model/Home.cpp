#include <quill/features/model/Fields.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/OpenPaths.h>
#include <quill/pmi/store/ReferringNodes.h>

#include <set>
#include <unordered_map>

namespace quill::features {
namespace {

template <class F> void forEachPath(const VorFeature& feature, const F& call) {
    const auto callForAll = [&](Faces& faces) {
        for (Face& face : faces) call(face.path);
    };
    VorFeatureImpl& state = *feature.getImpl();
    for (AssociatedGeometryRecord& geometry : state.associatedGeometry) call(geometry.path);
    if (auto* hole = dynamic_cast<VorHoleFeatureImpl*>(&state))
        for (const VorHoleElement* element : hole->holeElements) callForAll(element->getImpl()->faces);
    if (auto* threaded = dynamic_cast<VorThreadedFeatureImpl*>(&state)) {
        callForAll(threaded->faces);
        if (threaded->start) call(threaded->start->path);
    }
}

/// It goes on once what it leads to is there.
void noteIfOpen(const PathText& path, VorHierarchy* node) {
    if (!node || !path.isOpen()) return;
    noteOpenPath(*node, path);
    pmi::noteReference(static_cast<VorUnitHierarchy&>(*node), path.links());
}

/// The ids that the features of a node have. References by one that several share mean the first of these.
class FeatureIds {
  public:
    explicit FeatureIds(const VorUnitHierarchy& node) : _node(&node) {
        for (const VorFeature* each : _VorUnitHierarchy::cast(&node)->features())
            forEachFeature(*each, [&](const VorFeature& feature) {
                const auto id = feature.getImpl()->values.find<int>(VorFeatureId);
                const auto [place, isNew] = _places.emplace(&feature, _places.size());
                if (isNew && id) _taken.emplace(*id, place->second);
            });
    }
    bool isOf(const VorUnitHierarchy& node) const { return &node == _node; }
    void change(const VorFeature& feature, int before, int now) {
        const std::size_t place = _places.at(&feature);
        _taken.erase({before, place});
        _taken.emplace(now, place);
    }
    bool isAnyBefore(const VorFeature& feature, int id) const {
        const auto first = _taken.lower_bound({id, 0});
        return first != _taken.end() && first->first == id && first->second < _places.at(&feature);
    }

  private:
    const VorUnitHierarchy* _node;
    std::unordered_map<const VorFeature*, std::size_t> _places;
    std::set<std::pair<int, std::size_t>> _taken; // by those in these places
};

/// Of the one whose features were renumbered last, until it gets or loses any. Never destroyed: a host's own
/// static nodes may go later.
std::unique_ptr<FeatureIds>& idsOfOneNode() {
    static auto& ids = *new std::unique_ptr<FeatureIds>;
    return ids;
}

} // namespace

PathText Home::follow(const JtString& path) const {
    PathText text(path);
    if (!node || path.empty()) return text;
    PathFinder paths(*node);
    text.follow(paths);
    noteIfOpen(text, node);
    return text;
}

void settle(const VorFeature& feature, VorUnitHierarchy& node, PathFinder& paths) {
    idsOfOneNode().reset();
    forEachFeature(feature, [&](const VorFeature& each) {
        Home& home = *each.getImpl()->home;
        if (!home.holder) home.holder = &node;
        if (home.node) return;
        if (!node.isOfType(VorEntity::VorPART)) home.node = &node;
        follow(each, paths);
    });
}

void followNewId(const VorFeature& feature, int before) {
    VorUnitHierarchy* const node = feature.getImpl()->home->holder;
    const auto now = feature.getImpl()->values.find<int>(VorFeatureId);
    if (!node || !now || *now == before) return;
    std::unique_ptr<FeatureIds>& ids = idsOfOneNode();
    if (ids && ids->isOf(*node)) ids->change(feature, before, *now);
    pmi::followFeature(*node, before, *now, [&] {
        if (!ids || !ids->isOf(*node)) ids = std::make_unique<FeatureIds>(*node);
        return !ids->isAnyBefore(feature, before);
    });
}

void follow(PathText& path, VorHierarchy* node, PathFinder& paths) {
    path.follow(paths);
    noteIfOpen(path, node);
}

void follow(const VorFeature& feature, PathFinder& paths) {
    forEachPath(feature, [&](PathText& path) { follow(path, feature.getImpl()->home->node, paths); });
}

void forEachOpenPath(const VorFeature& feature, const std::function<void(const PathText&)>& call) {
    forEachPath(feature, [&](const PathText& path) {
        if (path.isOpen()) call(path);
    });
}

bool anyPath(const VorFeature& feature, const PathTest& test) {
    VorHierarchy* const owner = feature.getImpl()->home->node;
    bool holds = false;
    forEachFeature(feature, [&](const VorFeature& each) {
        forEachPath(each, [&](const PathText& path) {
            holds = holds || (owner && path.nodes() && test(*path.nodes(), *owner));
        });
    });
    return holds;
}

} // namespace quill::features

void quill::leaveNode(const VorFeature& feature, const VorUnitHierarchy& node) {
    features::idsOfOneNode().reset();
    features::forEachFeature(feature, [&](const VorFeature& each) {
        features::Home& home = *each.getImpl()->home;
        if (home.node == &node) home.node = nullptr;
        if (home.holder == &node) home.holder = nullptr;
    });
}
