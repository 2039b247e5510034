/*
 * Decimates the children of a node, its levels of detail, to given fractions of the finest one's
 * polygons. A node with too few levels is first filled up with copies of its last one. A hull and
 * a box may be derived from that last level before it is decimated; they go behind the others at
 * the end. Simplifiers and evaluator are made at the first need and kept, while what is known of
 * closed surfaces lasts for one call. Levels are replaced as they get ready, so a false result can
 * leave some already changed.
 */
#include <quill/export/levels/LodOptimiser.h>

#include <quill/core/system/MemoryProfile.h>
#include <quill/export/content/Restripper.h>
#include <quill/hierarchy/nodes/SceneGraphTools.h>
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>

#include <algorithm>
#include <optional>
#include <string_view>

using quill::memoryProfile;

namespace {

using Node = Jt::SharedPtr<JtNode>;

constexpr int minPolygons = 40;  // a level with fewer isn't worth a coarser one
constexpr float nextStep = 0.4f; // each level has at most this part of the one before

/// How many polygons a node has; nothing when that can't be told exactly.
std::optional<int> polygonsOf(const JtNode* node) {
    // The node gives a range, and only one whose ends meet is a count to calculate with.
    int low, high;
    if (!node || !node->numPolygons(low, high) || low != high) return std::nullopt;
    return high;
}

bool replaceChild(JtNode& node, const JtNode* before, const Node& now) {
    return node.replaceChild_(node.findChild(before), now);
}

/// The level as it is, but with nothing to be seen; null for what has no mesh to lose.
Node withoutMeshes(const Node& level) {
    const bool isGroup = level->isA(JtGroup::classTypeID());
    if (!isGroup && !level->isA(JtVertexShape::classTypeID())) return nullptr;
    const Node copy = Jt::copyOfNodes(level);
    // The copy gets the null mesh, so the level that was passed in keeps its own.
    if (!isGroup) static_cast<JtVertexShape&>(*copy).setTopoMesh(nullptr);
    for (const Node& child : copy->children())
        if (auto* shape = Jt::as<JtVertexShape>(child.get())) shape->setTopoMesh(nullptr);
    return copy;
}

/// Gives each node of a tree back the children that it has now.
class ChildrenKept {
  public:
    // Has to be made before anything moves the children. The shared pointers keep nodes alive that
    // are taken out of the tree meanwhile.
    explicit ChildrenKept(const Node& tree) { note(tree); }
    ChildrenKept(const ChildrenKept&) = delete;
    ~ChildrenKept() {
        for (const auto& [node, children] : _children) {
            // A node whose children are the same, in the same order, isn't touched.
            if (std::equal(children.begin(), children.end(), node->children().begin(),
                           node->children().end()))
                continue;
            node->removeAllChildren();
            for (const Node& child : children) node->linkChild(child);
        }
    }

  private:
    void note(const Node& node) {
        if (node->numChildren() == 0) return;
        _children.emplace_back(node, std::vector<Node>(node->children().begin(), node->children().end()));
        for (const Node& child : node->children()) note(child);
    }
    std::vector<std::pair<Node, std::vector<Node>>> _children;
};

/// Tells a closed surface, which has hardly an edge with less or more than two triangles.
bool isClosed(void* memory, JtVtkDecimateProSimplifier& decimator, bool& closed) {
    const JtMappedTriSet& set = decimator.mappedTriSet();
    const auto corners = set.indexList();
    auto& known = *static_cast<std::unordered_map<std::size_t, bool>*>(memory);
    // Whether a surface is closed depends on how its triangles share corners, not on where these
    // lie, so the corner numbers do as a key. Levels that are copies come with the same numbers
    // again.
    const std::size_t hash = std::hash<std::string_view>()(
        {reinterpret_cast<const char*>(corners.data()), corners.size() * sizeof(int)});
    if (const auto found = known.find(hash); found != known.end()) {
        closed = found->second;
        return true;
    }
    JtVec<int> neighbors;
    double edges = 0, odd = 0;
    for (int t = 0; t < int(corners.size() / 3); ++t)
        for (int k = 0; k < 3; ++k) {
            const int a = corners[std::size_t(3 * t + k)], b = corners[std::size_t(3 * t + (k + 1) % 3)];
            if (!set.findNeighbors(t, a, b, neighbors)) return false;
            // An edge is met once from each of its triangles; only the one with the highest number
            // goes on. A border edge has no neighbours and passes here, too, as all_of is true for
            // none.
            if (!std::all_of(neighbors.begin(), neighbors.end(), [t](int other) { return other < t; }))
                continue;
            ++edges; // each counts at the last of its triangles
            // One neighbour makes two triangles, the regular case. A tetrahedron has 6 edges and
            // none odd, so it is closed; a single triangle has 3 edges, all odd.
            odd += neighbors.size() != 1;
        }
    // With a flag factor of 1, less than 15 percent of the edges may be odd. A set without edges
    // counts as open, and the division isn't reached.
    closed = known[hash] = edges > 0 && odd / edges * 100 < double(decimator.flagFactor()) * 15;
    return true;
}

} // namespace

// Smart fractions mustn't rise: 1, 0.5, 0.6 is refused with them and taken without. The condition
// is negated as a whole so that a NaN after the first place is refused, too. A refused list leaves
// the former one in force.
bool KivLODOptimizer::setFractions(const float* fractions, int count) {
    if (!fractions || count < 0) return false;
    for (int i = 1; i < count; ++i)
        if (!(fractions[i] >= 0 && fractions[i] <= (_smartFractions ? std::min(1.0f, fractions[i - 1]) : 1)))
            return false;
    _fractions = std::vector(fractions, fractions + count); // they may be its own
    return true;
}
// The pointer leads into the optimiser's own list and holds until the next setFractions(); it is
// null when there are no fractions.
bool KivLODOptimizer::getFractions(const float*& fractions, unsigned& count) const {
    fractions = _fractions.empty() ? nullptr : _fractions.data();
    count = unsigned(_fractions.size());
    return true;
}
bool KivLODOptimizer::setExtendLevels(bool on) { return _extendLevels = on, true; }
bool KivLODOptimizer::extendLevels() const { return _extendLevels; }
bool KivLODOptimizer::setAutoLowLevels(bool on) { return _autoLowLevels = on, true; }
bool KivLODOptimizer::autoLowLevels() const { return _autoLowLevels; }
bool KivLODOptimizer::setSmartFractions(bool on) { return _smartFractions = on, true; }
bool KivLODOptimizer::smartFractions() const { return _smartFractions; }

KivGESimpLODOptimizer::KivGESimpLODOptimizer() = default;
KivGESimpLODOptimizer::~KivGESimpLODOptimizer() = default;

void KivGESimpLODOptimizer::ensureSimplifiers() {
    // The decimator stands for all four, as they are made together.
    if (_decimator) return;
    _decimator = new JtVtkDecimateProSimplifier;
    // The decimator hands this address back to isClosed() at each run, which looks up and stores
    // its findings there.
    _decimator->appendPreDecimationCB(isClosed, &_closed);
    _hullSimplifier = new JtHullSimplifier;
    _hullSimplifier->AddCubeFacePlanes();
    _hullSimplifier->AddCubeEdgePlanes();
    _hullSimplifier->AddCubeVertexPlanes();
    _boxSimplifier = new JtBBoxSimplifier;
    _evaluator = new JtRaySimpEvaluator;
}

bool KivGESimpLODOptimizer::optimize(JtNode* node) {
    quill::Restripper stripper;
    return optimize(node, stripper);
}

bool KivGESimpLODOptimizer::optimize(JtNode* node, quill::Restripper& stripper) {
    // What was found for other nodes is dropped, so the map can't grow from call to call.
    _closed.clear();
    if (!node) return false;
    const int wanted = int(_fractions.size());
    // The copies have the same meshes, so that equal levels cost nothing, in memory and in the file.
    if (node->numChildren() > 0)
        while (node->numChildren() < wanted)
            node->appendChild(Jt::copyOfNodes(node->child(node->numChildren() - 1)));
    if (wanted == 0) return true;
    const std::optional<int> top = node->numChildren() ? polygonsOf(node->child(0)) : std::nullopt;
    if (!top) return false;
    // Also keeps zero from being the divisor of the ratios below. The copies added above stay.
    if (*top < (_smartFractions ? minPolygons : 1)) return true; // lines and points have nothing to lose

    ensureSimplifiers();
    std::vector<Node> extras;
    float lowRatio = 0;
    // Comes before the decimation, which may replace or drop the last level that hull and box are
    // made from.
    if (_autoLowLevels && !buildLowLevels(*node, extras)) return false;
    if (!extras.empty()) {
        const std::optional<int> low = polygonsOf(extras[0].get());
        if (!low) return false;
        // The first extra is the one with more detail, the hull if there is one. With 200 polygons
        // against 10000 at the top this gives 0.02, the floor that the decimated levels must keep
        // clear of.
        lowRatio = std::min(1.0f, float(*low) / float(*top));
    }
    if (!decimateLevels(*node, lowRatio)) return false;
    // Only when no level was dropped: a drop shows that plainer ones weren't worth having.
    if (_extendLevels && node->numChildren() == wanted && !appendLevels(*node, lowRatio)) return false;
    for (const Node& extra : extras) node->appendChild(extra);
    return stripper.joinSingleTriangles(*node);
}

bool KivGESimpLODOptimizer::decimateLevels(JtNode& node, float lowRatio) {
    const std::optional<int> top = polygonsOf(node.child(0));
    if (!top || node.numChildren() != int(_fractions.size())) return false;
    int before = *top;
    // Starts so high that the first level isn't limited by a predecessor.
    float ratio = 100; // of the level before
    std::vector<int> dropped;
    for (int i = 0; i < int(_fractions.size()); ++i) {
        float fraction = _fractions[std::size_t(i)];
        if (_smartFractions) {
            // After a level that kept everything, a fraction of 0.8 becomes 0.4.
            fraction = std::min(fraction, ratio * nextStep);
            // A level must stay well above the hull or box that follows: with a low ratio of 0.02,
            // a fraction of 0.04 is dropped, since 0.04 * 0.4 is only 0.016.
            if (before < minPolygons || lowRatio > fraction * nextStep) {
                dropped.push_back(i);
                continue;
            }
        }
        const Node level = node.child(i);
        const std::optional<int> count = polygonsOf(level.get());
        if (!count) return false;
        // One that is to keep all may have more than the finest.
        const bool isWhole = *count == 0 || (fraction == 1 && !_smartFractions);
        // The fraction refers to the finest level, the share to this one. Of 1000 polygons at the
        // top, 0.2 means 200; a level that has 500 is decimated to 0.4 of itself, and one that has
        // 150 already stays whole.
        const float share = isWhole ? 1 : std::min(1.0f, float(*top) * fraction / float(*count));
        Node result;
        if (share != 0) {
            // A level for which no group could be made plainer ends the whole run here, whereas
            // appendLevels() just stops at it.
            if (!decimateNode(level, share, before, result) || !result) return false;
        } else if (!_smartFractions) {
            // A fraction of zero keeps an empty level in its place; with smart fractions the
            // result stays null and the level is dropped.
            result = withoutMeshes(level);
        }
        if (!result || (_smartFractions && !looksLike(result, level))) {
            dropped.push_back(i);
            continue;
        }
        if (result != level && !replaceChild(node, level.get(), result)) return false;
        const std::optional<int> left = polygonsOf(result.get());
        if (!left) return false;
        // Only levels that are kept get here, so the next one is measured against the last that
        // remains.
        before = *left;
        ratio = float(before) / float(*top);
    }
    // Removed only now, since the loop needs level and fraction to have the same index, and
    // backwards, so that the remaining indices hold.
    for (auto i = dropped.rbegin(); i != dropped.rend(); ++i) node.removeChild(*i);
    return true;
}

// Each kind of vertex records is decimated by itself; other shapes are carried over.
bool KivGESimpLODOptimizer::decimateNode(const Node& node, float fraction, int limit, Node& result) {
    // True with a null result means that nothing acceptable came out; with a fraction of 1 the
    // result is the node itself, not a copy.
    result.reset();
    if (!node || !(fraction > 0 && fraction <= 1)) return false;
    if (fraction == 1) {
        result = node;
        return true;
    }
    Node tree = node;
    if (!node->isA(JtGroup::classTypeID())) { // a shape by itself
        tree = Jt::make<JtGroup>();
        tree->appendChild(node);
    }
    // The separation below takes shapes out of the tree. This gives them back on every way out,
    // failures included, so the source level stays whole.
    const ChildrenKept kept(tree);
    std::vector<MovedShape> moved;
    Node others;
    seperateNonTSSFromTree(tree.get(), others, moved);
    std::vector<Node> groups;
    seperateTriStripSetsByBindings(tree.get(), groups, moved);

    bool anyChanged = false;
    for (Node& group : groups) {
        Node candidate;
        if (!_decimator->setComplexityTarget(fraction)) return false;
        memoryProfile("KivLODOptimizer before Decimation");
        if (!_decimator->simplify(group, candidate)) return false;
        memoryProfile("KivLODOptimizer after Decimation");
        // A group that is refused goes into the result as it was, next to those that got plainer.
        if (!isAcceptable(candidate, group, fraction, limit)) continue;
        group = candidate;
        anyChanged = true;
    }
    if (!anyChanged) return true;
    result = Jt::clone(tree, false);
    result->removeAllChildren();
    if (others) groups.push_back(others);
    for (const Node& group : groups)
        for (const Node& shape : group->children()) result->appendChild(shape);
    // Takes off a wrapper that carries nothing, such as the one put around a single shape above.
    // The type is compared exactly, since a derived kind of group may mean more than its child.
    if (result->type() == JtGroup::classTypeID() && result->numChildren() == 1 &&
        result->numAttributes() == 0 && result->numProps() == 0)
        result = result->child(0);
    return true;
}

bool KivGESimpLODOptimizer::isAcceptable(const Node& candidate, const Node& source, float fraction,
                                         int limit) const {
    int low, before, after;
    if (!candidate || !candidate->numPolygons(low, after) || !source->numPolygons(low, before)) return false;
    // A tenth above the target is tolerated: at a fraction of 0.5, 1000 polygons may become 540
    // but not 560. A source without polygons gives no finite ratio and is refused.
    return float(after) / float(before) - fraction < fraction * 0.1f && (!_smartFractions || after < limit);
}

/// Of a surface in pieces, a decimator leaves out some before it makes the others any plainer.
bool KivGESimpLODOptimizer::looksLike(const Node& result, const Node& source) {
    float score = 0;
    // An evaluator that fails counts as not alike.
    return result == source || (_evaluator->evaluate(source, result, score) && score > 0.65f);
}

bool KivGESimpLODOptimizer::appendLevels(JtNode& node, float lowRatio) {
    const int levels = node.numChildren();
    const std::optional<int> top = polygonsOf(node.child(0)), last = polygonsOf(node.child(levels - 1));
    if (!top || !last) return false;
    if (*last < minPolygons || lowRatio > float(*last) / float(*top)) return true;
    float factor = 5;
    if (levels > 1) {
        const std::optional<int> before = polygonsOf(node.child(levels - 2));
        if (!before) return false;
        // Goes on in the step between the last two levels; the check above has ruled out a last
        // one of zero.
        factor = float(*before) / float(*last);
    }
    // The steps double. From 2000 polygons with a factor of 5 the next level aims at 400, then at
    // 40. With a top of 10000 and a low ratio of 0.01 the second step isn't taken, as 400 * 0.4 /
    // 10 is below 100.
    for (;; factor *= 2) {
        const Node current = node.child(node.numChildren() - 1);
        const std::optional<int> count = polygonsOf(current.get());
        if (!count || *count < minPolygons || float(*count) * nextStep / factor < float(*top) * lowRatio)
            return true;
        Node result;
        if (!decimateNode(current, 1 / factor, *count, result)) return false;
        if (!result || !looksLike(result, current)) return true;
        node.appendChild(result);
    }
}

bool KivGESimpLODOptimizer::buildLowLevels(const JtNode& node, std::vector<Node>& extras) {
    constexpr float goodScore = 0.55f, clearlyBetter = 0.05f;
    constexpr int minForHull = 400, minHull = 36;
    const Node last = node.child(node.numChildren() - 1);
    const std::optional<int> count = polygonsOf(last.get());
    if (!count) return true;

    Node hull, box;
    // Below any score that could pass, so one that isn't made is never chosen.
    float hullScore = -1, boxScore = -1;
    if (*count > minForHull) {
        memoryProfile("KivLODOptimizer before HullSimplifier");
        if (!simplifyAndScore(last, *_hullSimplifier, hull, hullScore)) return false;
        memoryProfile("KivLODOptimizer after HullSimplifier");
    }
    // A hull with fewer than 36 polygons is so plain already that no box is tried; one that can't
    // be counted is treated likewise.
    if (*count > minPolygons && (!hull || polygonsOf(hull.get()).value_or(0) >= minHull)) {
        memoryProfile("KivLODOptimizer before BBoxSimplifier");
        if (!simplifyAndScore(last, *_boxSimplifier, box, boxScore)) return false;
        memoryProfile("KivLODOptimizer after BBoxSimplifier");
    }
    // Next to a good box the hull has to be clearly better: with the box at 0.6, a hull at 0.63 is
    // left out and one at 0.7 goes in. It goes in first, since optimize() takes the low ratio from
    // the first extra.
    if (hullScore > (boxScore > goodScore ? boxScore + clearlyBetter : goodScore)) extras.push_back(hull);
    if (boxScore > goodScore) extras.push_back(box);
    return true;
}

bool KivGESimpLODOptimizer::simplifyAndScore(const Node& node, JtSimplifier& simplifier, Node& result,
                                             float& score) {
    return simplifier.simplify(node, result) && _evaluator->evaluate(node, result, score);
}
