/*
 * Thins out the triangle strips below a node surface by surface and rebuilds the tree around the
 * lighter ones. A walk first sorts the strip sets into surfaces. For each surface the callbacks
 * may look at its joined triangles, or end the work, before a decimation brings it down towards
 * the target. The counts of all surfaces together decide at the end whether there is a result.
 */
#include <quill/tarn/graph/Placement.h>
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/simplify/Decimation.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>

#include <cmath>
#include <unordered_set>

namespace {

using Sets = std::vector<JtTriStripSet*>;

/// Collects the strip sets below a node, those together that lie in the same coordinates and are seen at
/// once.
class Surfaces {
  public:
    explicit Surfaces(JtNode& root) : sets(1) { visit(root, 0); }
    std::vector<Sets> sets;

  private:
    // The surface goes along as a number, since emplace_back may move the lists that a reference
    // would point into.
    void visit(JtNode& node, std::size_t surface) {
        // A node reached by two ways is entered once, under the surface that got there first.
        if (!_seen.insert(&node).second) return;
        if (auto* set = Jt::as<JtTriStripSet>(&node)) sets[surface].push_back(set);
        for (const Jt::SharedPtr<JtNode>& child : node.children()) {
            JtMatrix4d room;
            const bool apart = Jt::placementOf(*child, room) || node.isA(JtRangeLOD::classTypeID());
            if (apart) sets.emplace_back();
            visit(*child, apart ? sets.size() - 1 : surface);
        }
    }
    std::unordered_set<const JtNode*> _seen;
};

} // namespace

bool JtVtkDecimateProSimplifier::setComplexityTarget(float fraction) {
    // Written as what must hold, so that NaN is turned down too.
    if (!(fraction > 0 && fraction <= 1)) return false;
    _complexityTarget = fraction;
    return true;
}

bool JtVtkDecimateProSimplifier::appendPreDecimationCB(PreDecimation callback, void* data) {
    if (!callback) return false;
    _callbacks.emplace_back(std::move(callback), data);
    return true;
}

bool JtVtkDecimateProSimplifier::simplify(const Jt::SharedPtr<JtNode>& source,
                                          Jt::SharedPtr<JtNode>& result) {
    result.reset();
    return source && Jt::guarded([&] { return decimate(source, result); });
}

bool JtVtkDecimateProSimplifier::decimate(const Jt::SharedPtr<JtNode>& source,
                                          Jt::SharedPtr<JtNode>& result) {
    std::size_t before = 0, after = 0;
    Jt::Replacements lighter;
    for (const Sets& sets : Surfaces(*source).sets) {
        Jt::Decimation surface;
        std::size_t triangles = 0;
        for (const JtTriStripSet* set : sets) {
            surface.add(*set);
            triangles += std::size_t(set->numTriangles());
        }
        if (triangles == 0) continue;

        bool isClosed = false; // what is open then are gaps: they mustn't widen
        if (!_callbacks.empty()) {
            _triangles = JtMappedTriSet(surface.places());
            for (const auto& [callback, data] : _callbacks)
                if (!callback(data, *this, isClosed)) return false;
            _triangles = {};
        }
        // 1000 triangles and a target of 0.25 ask for 250.
        surface.reduce(std::size_t(std::lround(double(triangles) * double(_complexityTarget))),
                       {_maximumError, isClosed || !_boundaryVertexDeletion}, !_preserveTopology);
        before += triangles;
        after += surface.numTriangles();
        const auto results = surface.results();
        // The results come in the order in which the sets were added.
        for (std::size_t i = 0; i < sets.size(); ++i) lighter[sets[i]] = results[i];
    }
    if (before == 0) return false;
    // A tenth too many is let pass: of 1000 triangles with a target of 0.5, 540 left give a result
    // and 560 give none, though both return true.
    if (double(after) < double(before) * double(_complexityTarget) * 1.1)
        result = Jt::rebuild(source, lighter);
    return true;
}
