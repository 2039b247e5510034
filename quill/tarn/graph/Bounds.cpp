/*
 * Computes boxes, areas and polygon counts for a graph of nodes. update() works upwards, since a
 * parent joins the bounds that its children already have; the transforms of a child are applied
 * only there, through placementOf(). numPolygons() walks down with a path of its own and stores
 * nothing in the nodes. Both passes can reuse results for nodes with several parents.
 */
#include <quill/tarn/graph/Placement.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/graph/attributes/Attributes.h>

#include <cmath>
#include <limits>
#include <unordered_map>

namespace {

double determinant3(const JtMatrix4d& m) {
    return m[0][0] * (m[1][1] * m[2][2] - m[1][2] * m[2][1]) -
           m[0][1] * (m[1][0] * m[2][2] - m[1][2] * m[2][0]) +
           m[0][2] * (m[1][0] * m[2][1] - m[1][1] * m[2][0]);
}

JtNode::Bounds placed(const JtNode::Bounds& bounds, const JtMatrix4d& m) {
    JtNode::Bounds out;
    // Each coordinate of the new box takes the better end of the old one for every term of the product.
    for (int j = 0; j < 3; ++j) {
        // With a factor of -2, a shift of 5 and an old range of 1 to 3, the products are -2 and
        // -6, and the new range is -1 to 3. Without min and max a negative factor would turn the
        // box inside out.
        double low = m[3][j], high = m[3][j];
        for (int i = 0; i < 3; ++i) {
            const double a = m[i][j] * bounds.box.min[i], b = m[i][j] * bounds.box.max[i];
            low += std::min(a, b);
            high += std::max(a, b);
        }
        out.box.min[j] = float(low);
        out.box.max[j] = float(high);
    }
    const double volumes = std::abs(determinant3(m)); // mostly it only turns and moves
    // Scaling by 2 in all directions gives a determinant of 8, and 8 to the power of 2/3 makes the
    // area 4 times as large.
    out.area = std::abs(volumes - 1) < 1e-9 ? bounds.area : float(bounds.area * std::pow(volumes, 2.0 / 3.0));
    return out;
}

} // namespace

// Null when no transform has an effect, otherwise a pointer to `room`, which must live as long as
// the result is used. Each later transform is multiplied from the left, so the order of the
// attributes matters.
const JtMatrix4d* Jt::placementOf(const JtNode& node, JtMatrix4d& room) {
    const JtMatrix4d* placement = nullptr;
    for (const auto& attribute : node.attributes()) {
        const auto* xform = Jt::as<JtXform>(attribute.get());
        if (!xform || xform->isIdentity() || (xform->stateFlags() & JtAttribute::s_uIgnoreFlag)) continue;
        room = placement ? xform->matrix() * room : xform->matrix();
        placement = &room;
    }
    return placement;
}

/// Computes the bounds of a node from its own extent and from what its children have.
struct JtNode::BoundsPass {
    bool withAreas;
    std::unordered_map<const JtNode*, Bounds>
        ofShared{}; // as they are placed, where that takes a while to say

    static Bounds asPlaced(const JtNode& node) {
        JtMatrix4d room;
        const JtMatrix4d* placement = Jt::placementOf(node, room);
        return placement ? placed(node._bounds, *placement) : node._bounds;
    }
    Bounds boundsOf(const JtNode& node) {
        constexpr int few = 16;
        // A node with 20 attributes below 3 parents has them read once instead of three times. The
        // stored result stays right because a node's bounds are finished before its parents read
        // them.
        if (node.numAttributes() < few || node.numParents() < 2) return asPlaced(node);
        const auto [known, isNew] = ofShared.try_emplace(&node);
        if (isNew) known->second = asPlaced(node);
        return known->second;
    }

    void operator()(JtNode& node) {
        Bounds sum;
        node.ownBounds(sum, withAreas);
        double area = sum.area;
        for (const auto& child : node._children) {
            if (!child->_bounds.known()) continue;
            const Bounds below = boundsOf(*child);
            sum.box.extend(below.box);
            if (std::isfinite(below.area)) area += below.area; // one bad shape doesn't spoil the whole
        }
        // A box from setBBox() stays, and its area with it, until setBBox() gets an invalid box.
        if (node._bounds.given || !sum.known()) return;
        // A pass for boxes alone keeps the area found earlier.
        node._bounds = {sum.box, withAreas ? float(area) : node._bounds.area, false};
    }
};

bool JtNode::update(unsigned what) {
    Jt::forEachUpwards(*this, BoundsPass{what != s_uBoxesOnly});
    return true;
}

JtBox3f JtNode::bBox() {
    update();
    return _bounds.box;
}

// Unlike bBox() this computes only when nothing is known yet, so the box may be older than the
// latest change to the graph.
JtBox3f JtNode::bBoxRaw(int) {
    if (!_bounds.known()) update();
    return _bounds.box;
}

float JtNode::area() {
    update();
    return _bounds.area;
}

void JtNode::setBBox(const JtBox3f& box) {
    update(); // for the area, which only geometry tells
    _bounds.box = box;
    _bounds.given = box.valid();
}

/// Adds polygons up, each node's own count once found however often it stands below another.
struct JtNode::PolygonPass {
    struct Count {
        long long low = 0, high = 0;
        bool known = true;
    };
    struct Open {
        const JtNode* node;
        std::size_t next;
        Count sum;

        explicit Open(const JtNode& node) : node(&node), next(0) {
            if (const auto* shape = Jt::as<JtShape>(&node)) {
                sum.known = shape->polygonCount(sum.low);
                sum.high = sum.low;
            }
        }
        void add(const Count& below) {
            const bool levels = node->isA(JtRangeLOD::classTypeID()); // one of them is seen at a time
            const bool first = next++ == 0;
            sum.known &= below.known;
            // Levels of 500 and 100 polygons give a low of 100 and a high of 500; below any other
            // node they add up to 600 for both. The first level is added, as a minimum with the
            // initial 0 would stay 0.
            sum.low = !levels || first ? sum.low + below.low : std::min(sum.low, below.low);
            sum.high = levels ? std::max(sum.high, below.high) : sum.high + below.high;
            // A sum too large for the int results of numPolygons() counts as unknown.
            sum.known &= sum.high <= std::numeric_limits<int>::max();
        }
    };

    static Count of(const JtNode& root) {
        std::unordered_map<const JtNode*, Count> done; // of those that stand at several places
        std::vector<Open> path;
        path.reserve(8);
        path.emplace_back(root);
        for (;;) {
            // Growing the path may move its entries, so this reference is good for one turn only.
            Open& top = path.back();
            // One unknown count makes the whole sum unknown, so the remaining children are
            // skipped.
            if (top.sum.known && top.next < top.node->_children.size()) {
                const JtNode& child = *top.node->_children[top.next];
                const auto known = child.numParents() > 1 ? done.find(&child) : done.end();
                if (known == done.end())
                    path.emplace_back(child);
                else
                    top.add(known->second);
                continue;
            }
            const Open whole = top;
            path.pop_back();
            if (path.empty()) return whole.sum;
            if (whole.node->numParents() > 1) done.emplace(whole.node, whole.sum);
            path.back().add(whole.sum);
        }
    }
};

bool JtNode::numPolygons(int& low, int& high) const {
    const PolygonPass::Count count = PolygonPass::of(*this);
    // Both results keep their old values here.
    if (!count.known) return false;
    low = int(count.low);
    high = int(count.high);
    return true;
}
