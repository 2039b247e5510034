/*
 * Follows the paths from features to geometry and ties features to the node that owns them. The
 * path walks here go through forEachPath, which knows where one feature keeps its paths. settle
 * gives a feature its node and then follows its paths, and leaveNode takes that node away again. A
 * path that is still open after following is noted with the owning node, if there is one.
 */
#include <quill/features/model/Fields.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>

namespace quill::features {
namespace {

// Covers the one feature it is given; callers that want more wrap it in forEachFeature. A feature
// that is neither hole nor threaded has just its associated geometry visited.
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
    pmi::noteReference(static_cast<VorUnitHierarchy&>(*node), path.links());
}

} // namespace

PathText Home::follow(const JtString& path) const {
    PathText text(path);
    if (!node || path.empty()) return text;
    PathFinder paths(*node, Reach::below);
    text.follow(paths);
    noteIfOpen(text, node);
    return text;
}

void settle(const VorFeature& feature, VorUnitHierarchy& node, PathFinder& paths) {
    forEachFeature(feature, [&](const VorFeature& each) {
        Home& home = *each.getImpl()->home;
        // A feature that already has a node keeps it, and its paths are not followed again.
        if (home.node) return;
        // Under a part the home stays null, so the paths are followed but open ones are not noted.
        if (!node.isOfType(VorEntity::VorPART)) home.node = &node;
        follow(each, paths);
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
            // After the first hit the test is no longer called, though the walk goes on. The owner
            // is that of the outer feature, also for the features within it.
            holds = holds || (owner && path.nodes() && test(*path.nodes(), *owner));
        });
    });
    return holds;
}

} // namespace quill::features

void quill::leaveNode(const VorFeature& feature, const VorUnitHierarchy& node) {
    features::forEachFeature(feature, [&](const VorFeature& each) {
        features::Home& home = *each.getImpl()->home;
        if (home.node == &node) home.node = nullptr;
    });
}
