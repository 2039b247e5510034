#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/store/ReferringNodes.h>

namespace quill::features {
namespace {

std::span<const VorEntityPtr<VorFeature>> childrenOf(const VorFeature& feature) {
    const auto* group = dynamic_cast<const VorFeatureGroupImpl*>(feature.getImpl());
    return group ? std::span(group->children) : std::span<const VorEntityPtr<VorFeature>>();
}

// Of the feature and those that it groups
template <class F> void forEachPath(const VorFeature& feature, const F& call) {
    for (const VorFeature* child : childrenOf(feature)) forEachPath(*child, call);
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

} // namespace

PathText Home::follow(const JtString& path) const {
    PathText text(path);
    if (!node || path.empty()) return text;
    PathFinder paths(*node);
    text.follow(paths);
    return text;
}

void settle(const VorFeature& feature, VorHierarchy& node, PathFinder& paths) {
    for (const VorFeature* child : childrenOf(feature)) settle(*child, node, paths);
    Home& home = *feature.getImpl()->home;
    if (home.node) return;
    if (!node.isOfType(VorEntity::VorPART)) home.node = &node;
    follow(feature, paths);
}

void follow(const VorFeature& feature, PathFinder& paths) {
    VorHierarchy* const node = feature.getImpl()->home->node;
    forEachPath(feature, [&](PathText& path) {
        path.follow(paths);
        if (node && path.nodes() && isOpen(*path.nodes()))
            pmi::noteReference(static_cast<VorUnitHierarchy&>(*node), *path.nodes());
    });
}

bool anyPath(const VorFeature& feature, const PathTest& test) {
    VorHierarchy* const owner = feature.getImpl()->home->node;
    bool holds = false;
    forEachPath(feature, [&](const PathText& path) {
        holds = holds || (owner && path.nodes() && test(*path.nodes(), *owner));
    });
    return holds;
}

} // namespace quill::features

void quill::leaveNode(const VorFeature& feature, const VorUnitHierarchy& node) {
    for (const VorFeature* child : features::childrenOf(feature)) leaveNode(*child, node);
    features::Home& home = *feature.getImpl()->home;
    if (home.node == &node) home.node = nullptr;
}
