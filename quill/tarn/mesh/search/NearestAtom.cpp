/*
 * Finds the atom of a BoxTree nearest to a point, going down into the nearer box first and leaving
 * out boxes that are no nearer than the best atom so far. Distances are compared as squares; only
 * nearestDistance takes a root. Of atoms equally near, the one visited first stays.
 */
#include <quill/tarn/mesh/search/NearestAtom.h>

#include <cmath>

namespace Jt {
namespace {

float square(const JtVec3f& v) { return dot(v, v); }

float distance2(const JtBox3f& box, const JtVec3f& p) {
    JtVec3f off;
    // An axis on which the point is within the box adds 0: for a box from 0 to 2 on each axis, the
    // point (5, 1, -1) is off by (3, 0, 1), which gives 10.
    for (int i = 0; i < 3; ++i) off[i] = std::max({box.min[i] - p[i], p[i] - box.max[i], 0.0f});
    return square(off);
}

float distance2(const JtVec3f& a, const JtVec3f& b, const JtVec3f& p) {
    const JtVec3f ab = b - a;
    const float length2 = square(ab);
    // A segment without length counts as its point a, which avoids a division by 0. This also
    // serves a single point, which the loop below pairs with itself.
    const float t = length2 > 0 ? std::clamp(dot(p - a, ab) / length2, 0.0f, 1.0f) : 0.0f;
    return square(a + ab * t - p);
}

// The border, and the inside too where that is a triangle.
float distance2(const std::vector<JtVec3f>& points, const JtVec3f& p) {
    float best = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < points.size(); ++i)
        best = std::min(best, distance2(points[i], points[(i + 1) % points.size()], p));
    if (points.size() != 3) return best;

    const JtVec3f normal = unit(cross(points[1] - points[0], points[2] - points[0]));
    const float height = dot(p - points[0], normal);
    const JtVec3f foot = p - normal * height;
    for (int i = 0; i < 3; ++i) {
        const JtVec3f& a = points[std::size_t(i)];
        // The normal comes from the same corner order, so the product is positive inside for
        // either winding. A foot outside leaves the distance to the border.
        if (!(dot(cross(points[std::size_t(i + 1) % 3] - a, foot - a), normal) > 0)) return best;
    }
    return std::min(best, height * height);
}

class Search {
  public:
    Search(const BoxTree& tree, const JtVec3f& point) : _tree(tree), _point(point) {}

    void visit(const BoxTree::Node& node) {
        if (node.leaf()) {
            for (unsigned atom : _tree.atoms(node)) {
                _tree.polygon(atom, _points);
                const float distance = distance2(_points, _point);
                if (distance < best) {
                    best = distance;
                    nearest = atom;
                }
            }
            return;
        }
        const BoxTree::Node* children[] = {&_tree.child(node, 0), &_tree.child(node, 1)};
        float distances[] = {distance2(children[0]->box, _point), distance2(children[1]->box, _point)};
        const int first = distances[1] < distances[0];
        // The second box is compared only after the first was searched, when `best` may have
        // shrunk enough to leave it out.
        for (int i : {first, 1 - first})
            if (distances[i] < best) visit(*children[i]);
    }

    float best = std::numeric_limits<float>::max();
    unsigned nearest = ~0u;

  private:
    const BoxTree& _tree;
    const JtVec3f _point;
    std::vector<JtVec3f> _points;
};

} // namespace

bool nearestAtom(const BoxTree& tree, const JtVec3f& point, unsigned& atom) {
    float any = std::numeric_limits<float>::max();
    return nearestAtom(tree, point, atom, any);
}

bool nearestAtom(const BoxTree& tree, const JtVec3f& point, unsigned& atom, float& distance2) {
    if (tree.empty()) return false;
    Search search(tree, point);
    // The caller's distance2 is a limit, in squares. The search asks for less than `best`, so one
    // step up lets an atom at exactly that limit through. On failure atom and distance2 stay as
    // they were.
    search.best = std::nextafter(distance2, search.best);
    search.visit(tree.root());
    if (search.nearest == ~0u) return false;
    atom = search.nearest;
    distance2 = search.best;
    return true;
}

bool nearestDistance(const BoxTree& tree, const JtVec3f& point, float& distance) {
    if (tree.empty()) return false;
    Search search(tree, point);
    search.visit(tree.root());
    // Written even if no atom was found, so it means something only with a result of true.
    distance = std::sqrt(search.best);
    return search.nearest != ~0u;
}

} // namespace Jt
