#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/Owners.h>

namespace quill::features {
namespace {

void follow(Faces& faces, PathFinder& paths) {
    for (Face& face : faces) face.path.follow(paths);
}

std::span<const VorEntityPtr<VorFeature>> childrenOf(const VorFeature& feature) {
    const auto* group = dynamic_cast<const VorFeatureGroupImpl*>(feature.getImpl());
    return group ? std::span(group->children) : std::span<const VorEntityPtr<VorFeature>>();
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
    if (node.isOfType(VorEntity::VorPART)) return;
    for (const VorFeature* child : childrenOf(feature)) settle(*child, node, paths);
    Home& home = *feature.getImpl()->home;
    if (home.node) return;
    home.node = &node;
    follow(feature, paths);
}

void follow(const VorFeature& feature, PathFinder& paths) {
    for (const VorFeature* child : childrenOf(feature)) follow(*child, paths);
    VorFeatureImpl& state = *feature.getImpl();
    for (AssociatedGeometryRecord& geometry : state.associatedGeometry) geometry.path.follow(paths);
    if (auto* hole = dynamic_cast<VorHoleFeatureImpl*>(&state))
        for (const VorHoleElement* element : hole->holeElements) follow(element->getImpl()->faces, paths);
    if (auto* threaded = dynamic_cast<VorThreadedFeatureImpl*>(&state)) {
        follow(threaded->faces, paths);
        if (threaded->start) threaded->start->path.follow(paths);
    }
}

} // namespace quill::features

void quill::leaveNode(const VorFeature& feature, const VorUnitHierarchy& node) {
    for (const VorFeature* child : features::childrenOf(feature)) leaveNode(*child, node);
    features::Home& home = *feature.getImpl()->home;
    if (home.node == &node) home.node = nullptr;
}
