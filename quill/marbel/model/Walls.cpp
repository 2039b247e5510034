/*
 * Finds out which walls of a solid lie around which others. nested() fills the boxes, sorts the
 * walls and tests pairs whose boxes overlap along x; liesWithin() then asks the larger wall about
 * a place inside the smaller. That answer is the share of all directions in which a rough triangle
 * mesh is seen from the place. Meshes and middles are made when first asked for and kept, so the
 * faces must not change in between.
 */
#include <quill/marbel/model/Walls.h>

#include <quill/marbel/bridge/Tessellation.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Refusal.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace marbel {
namespace {

constexpr double chord = 2e-3; // a part of the size

bool fitsInto(const JtBox3d& inner, const JtBox3d& outer) {
    // For an outer box with a diagonal of 100, the inner one may stick out by 1 on each side.
    const double slack = 0.01 * outer.diagonal();
    for (int i = 0; i < 3; ++i)
        if (inner.min[i] < outer.min[i] - slack || inner.max[i] > outer.max[i] + slack) return false;
    return true;
}

/// They don't meet, so one place is enough. Thin ones show several of their corners.
bool liesWithin(Wall& inner, Wall& outer) {
    if (!fitsInto(inner.box, outer.box)) return false;
    if (const auto place = inner.middle()) return outer.surrounds(*place);
    const std::vector<Point>& corners = inner.corners();
    // Takes 8 corners at most: of 36 it looks at every fifth, from 0 to 35.
    for (std::size_t i = 0; i < corners.size(); i += corners.size() / 8 + 1)
        if (outer.surrounds(corners[i])) return true;
    return false;
}

} // namespace

const std::vector<Point>& Wall::corners() {
    if (_corners) return *_corners;
    _corners.emplace();
    std::vector<Face*> sides[2]; // by the side on which the solid lies
    for (Face* face : faces)
        for (Entity* holder : face->holders)
            if (const Region* region = holderOf<Region>(holderOf<Shell>(as<Facade>(holder)));
                region && region->solid) { // a host may not have finished the other side
                // A face counts once, even with solid on both of its sides.
                sides[as<Facade>(holder)->sense].push_back(face);
                break;
            }
    for (const std::vector<Face*>& some : sides) {
        std::vector<Point> triangles = some.empty() ? std::vector<Point>() : roughTriangles(some, chord);
        // Turning the whole list round turns each triangle as well: a b c d e f becomes f e d c b
        // a. All then face the solid alike, and their angles in shareOf() add up instead of
        // cancelling.
        if (&some == &sides[1]) std::ranges::reverse(triangles);
        _corners->insert(_corners->end(), triangles.begin(), triangles.end());
    }
    return *_corners;
}

/// A place outside sees each triangle twice, from both sides.
double Wall::shareOf(const Point& place) {
    double sum = 0;
    const std::vector<Point>& all = corners();
    for (const Point* p = all.data(); p != all.data() + all.size(); p += 3) {
        const Point a = p[0] - place, b = p[1] - place, c = p[2] - place;
        const double la = length(a), lb = length(b), lc = length(c);
        // Each term is half the solid angle of a triangle, with a sign for its turn. All around a
        // place they come to 2 pi, so the result is about 1 inside and 0 outside.
        sum +=
            std::atan2(dot(a, cross(b, c)), la * lb * lc + dot(a, b) * lc + dot(b, c) * la + dot(c, a) * lb);
    }
    return std::abs(sum) / (2 * std::numbers::pi);
}

bool Wall::isCertainOf(const Point& place) {
    const bool inside = surrounds(place);
    const auto agrees = [&](const Point& p) { return inside ? shareOf(p) > 0.99 : shareOf(p) < 0.01; };
    // This is 0.8 % of the diagonal, so the box must have been filled by nested(). The place and
    // six others, one each way along the axes, have to agree.
    const double room = 4 * chord * box.diagonal();
    for (int i = 0; i < 3; ++i)
        for (const double way : {-room, room}) {
            Point beside = place;
            beside[i] += way;
            if (!agrees(beside)) return false;
        }
    return agrees(place);
}

std::optional<Point> Wall::middle() {
    // A search that found nothing is remembered too.
    if (std::exchange(_searched, true)) return _middle;
    const std::vector<Point>& all = corners();
    const std::size_t numTriangles = all.size() / 3, step = numTriangles / 8 + 1;
    // Steps off the centres of up to 8 triangles, far ones first, to both sides.
    for (const double part : {0.25, 0.1, 0.04})
        for (std::size_t i = 0; i < numTriangles; i += step) {
            const Point *p = &all[3 * i],
                        off = unit(cross(p[1] - p[0], p[2] - p[0])) * (part * box.diagonal());
            for (const double side : {-1., 1.})
                if (const Point place = (p[0] + p[1] + p[2]) * (1. / 3) + off * side;
                    surrounds(place) && isCertainOf(place))
                    return _middle = place;
        }
    return {};
}

std::vector<Wall> nested(std::vector<Wall> walls) {
    if (walls.size() < 2) return walls;
    // A face whose box is refused adds nothing; a wall with no box at all is dropped below.
    for (Wall& wall : walls)
        for (Face* face : wall.faces) answerOf([&] { wall.box.extend(boxOf(*face)); });
    std::erase_if(walls, [](const Wall& wall) { return !wall.box.valid(); });
    std::ranges::sort(walls, {}, [](const Wall& wall) { return wall.box.min[0]; });
    // Sorted by where they begin, so the first wall that begins past the end of `a` ends the inner
    // loop.
    for (std::size_t a = 0; a < walls.size(); ++a)
        for (std::size_t b = a + 1; b < walls.size() && walls[b].box.min[0] < walls[a].box.max[0]; ++b) {
            const bool falling = walls[a].box.diagonal() > walls[b].box.diagonal();
            const std::size_t outer = falling ? a : b;
            // Picks the other of the two: for a = 2, b = 5 and outer = 5 it is 2.
            Wall& inner = walls[a + b - outer];
            if (!liesWithin(inner, walls[outer])) continue;
            // `next` means nothing while the depth is 0, so the first wall found is taken without
            // comparing. It is an index into the answered order, which callers must keep.
            if (!inner.depth++ || walls[inner.next].box.diagonal() > walls[outer].box.diagonal())
                inner.next = outer;
        }
    return walls;
}

bool fillTheSameSpace(const Wall& a, const Wall& b) {
    // Compares boxes only, each with the slack of fitsInto().
    return fitsInto(a.box, b.box) && fitsInto(b.box, a.box);
}

bool isDepthCertain(Wall& wall, std::vector<Wall>& walls) {
    return std::ranges::all_of(walls, [&](Wall& other) {
        // The wall is known by its address, so it must be an element of `walls`. Others count only
        // if their box could hold it; for those, a wall too thin for a middle is in doubt.
        if (&other == &wall || !fitsInto(wall.box, other.box)) return true;
        const auto place = wall.middle();
        return place && other.isCertainOf(*place);
    });
}

} // namespace marbel
