/*
 * Builds XT bodies from the bottom up: vertices and edges, then faces with loops of fins, then
 * shells of facades, and finally regions in a body. Neighbouring faces are joined by using the
 * same edge entity, once in each sense. Factory and setter calls that report an error code get a
 * temporary Checked, which turns the code into an exception, so builders need no checks of their
 * own. The functions near the end walk a finished body back down to its faces and edges.
 */
#pragma once

#include <quill/quill.h>

#include <array>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <string>
#include <vector>

/// Small XT bodies, built entity by entity in the session's units, as a host would.
namespace xt {

using F = VorXTEntityFactory;
using Vec = std::array<double, 3>;
template <class T> using Ptr = VorEntityPtr<T>;

inline constexpr Vec origin{0, 0, 0}, alongX{1, 0, 0}, alongZ{0, 0, 1};

/// An error argument that raises when a call leaves a code in it.
class Checked {
  public:
    Checked() = default;
    // Runs at the end of the full expression, after the call has stored its code. Destructors are
    // noexcept by default, so without noexcept(false) the throw would end the program.
    ~Checked() noexcept(false) {
        if (_error) throw std::runtime_error("XT error " + std::to_string(_error));
    }
    // Lets a temporary Checked() stand where a call takes an int&, to which a temporary int
    // couldn't bind.
    operator int&() { return _error; }

  private:
    int _error = 0;
};

// Keeps the position beside its vertex, so that straight() can work out directions without asking
// the vertex.
struct Corner {
    Vec at;
    Ptr<VorXTVertex> vertex;
};

inline Corner corner(const Vec& at) {
    Ptr<VorXTVertex> vertex = F::createXTVertex(Checked());
    vertex->setPoint(F::createXTPoint(at.data(), Checked()), Checked());
    return {at, vertex};
}

// Each edge end gets a spoke of its own, while the vertex is shared by all edges that meet there.
inline VorXTSpoke* spokeAt(const Corner& end) {
    VorXTSpoke* spoke = F::createXTSpoke(Checked());
    spoke->addChild(end.vertex, Checked());
    return spoke;
}

// The corners must differ, as the line's direction is their difference. It isn't normalized: from
// (1, 0, 0) to (1, 0, 2) it is (0, 0, 2).
inline Ptr<VorXTEdge> straight(const Corner& from, const Corner& to) {
    const Vec direction{to.at[0] - from.at[0], to.at[1] - from.at[1], to.at[2] - from.at[2]};
    Ptr<VorXTEdge> edge = F::createXTEdge(Checked());
    edge->setStartSpoke(spokeAt(from), Checked());
    edge->setEndSpoke(spokeAt(to), Checked());
    edge->setCurve(F::createXTLine(from.at.data(), direction.data(), Checked()), Checked());
    return edge;
}

// A closed edge around the z direction. It gets no spokes, and so has no vertices.
inline Ptr<VorXTEdge> ring(const Vec& centre, double radius) {
    Ptr<VorXTEdge> edge = F::createXTEdge(Checked());
    edge->setCurve(F::createXTCircle(centre.data(), alongX.data(), alongZ.data(), radius, Checked()),
                   Checked());
    return edge;
}

// One pass of a loop along an edge: sense 1 follows the edge's direction, 0 runs against it.
struct Use {
    VorXTEdge* edge;
    int sense;
};

// Each inner list becomes one loop, with its fins in the order given, so the uses must follow each
// other head to tail. Without lists the face has no loops.
inline Ptr<VorXTFace> face(VorXTSurface* surface, int sense, const std::vector<std::vector<Use>>& loops) {
    Ptr<VorXTFace> made = F::createXTFace(Checked());
    made->setSurface(surface, sense, Checked());
    for (const std::vector<Use>& uses : loops) {
        VorXTLoop* loop = F::createXTLoop(Checked());
        made->addChild(loop, Checked());
        for (const Use& use : uses) {
            VorXTFin* fin = F::createXTFin(Checked());
            loop->addChild(fin, Checked());
            fin->setEdge(use.edge, Checked());
            fin->setSense(use.sense, Checked());
        }
    }
    return made;
}

inline VorXTPlane* plane(const Vec& at, const Vec& normal = alongZ, const Vec& reference = alongX) {
    return F::createXTPlane(at.data(), reference.data(), normal.data(), Checked());
}

using Faces = std::vector<Ptr<VorXTFace>>;

// A face takes part in two shells, one for each side, through a separate facade in each. The side
// becomes the sense of the facades: 1 for the front, 0 for the back.
inline VorXTShell* shellOf(const Faces& faces, int side) {
    VorXTShell* shell = F::createXTShell(Checked());
    for (VorXTFace* one : faces) {
        VorXTFacade* facade = F::createXTFacade(Checked());
        shell->addChild(facade, Checked());
        facade->addChild(one, Checked());
        facade->setSense(side, Checked());
    }
    return shell;
}

/// A body of these lumps, whose faces look outwards: the void around them, and a solid region for each.
inline Ptr<VorXTBody> solid(const std::vector<Faces>& lumps) {
    Ptr<VorXTBody> body = F::createXTBody(Checked());
    // This region comes first and is never marked solid. Two lumps give three regions, and the
    // outer one then holds two shells.
    VorXTRegion* outside = F::createXTRegion(Checked());
    body->addChild(outside, Checked());
    for (const Faces& faces : lumps) {
        VorXTRegion* inside = F::createXTRegion(Checked());
        body->addChild(inside, Checked());
        inside->setSolid(true, Checked());
        inside->addChild(shellOf(faces, 0), Checked());
        outside->addChild(shellOf(faces, 1), Checked());
    }
    return body;
}

/// One of faces that enclose nothing: the void lies on both their sides.
inline Ptr<VorXTBody> sheet(const Faces& faces) {
    Ptr<VorXTBody> body = F::createXTBody(Checked());
    VorXTRegion* outside = F::createXTRegion(Checked());
    body->addChild(outside, Checked());
    for (const int side : {1, 0}) outside->addChild(shellOf(faces, side), Checked());
    return body;
}

/// Wall, bottom and top; the wall has two ring edges and no seam.
inline Faces cylinderFaces(double radius, double height, double x = 0) {
    // Both planes have their normal along z. That points out of the top, which gets sense 1, but
    // into the body at the bottom, which gets 0. Each ring is used twice, in opposite senses.
    const Vec foot{x, 0, 0}, head{x, 0, height};
    const Ptr<VorXTEdge> lower = ring(foot, radius), upper = ring(head, radius);
    VorXTCylinder* wall = F::createXTCylinder(foot.data(), alongX.data(), alongZ.data(), radius, Checked());
    return {face(wall, 1, {{{lower, 1}}, {{upper, 0}}}), face(plane(foot), 0, {{{lower, 0}}}),
            face(plane(head), 1, {{{upper, 1}}})};
}

/// Bottom, top, and then the sides of a regular prism.
inline Faces prismFaces(int sides, double radius, double height) {
    // The index is a double so that halves reach the middle of a side: with 4 sides, 0.5 lies at
    // 45 degrees.
    const auto at = [&](double i, double r, double z) {
        return Vec{r * std::cos(2 * std::numbers::pi * i / sides),
                   r * std::sin(2 * std::numbers::pi * i / sides), z};
    };
    std::vector<Corner> low, high;
    for (int i = 0; i < sides; ++i)
        low.push_back(corner(at(i, radius, 0))), high.push_back(corner(at(i, radius, height)));
    std::vector<Ptr<VorXTEdge>> lower, upper, upright;
    for (int i = 0; i < sides; ++i) {
        lower.push_back(straight(low[i], low[(i + 1) % sides]));
        upper.push_back(straight(high[i], high[(i + 1) % sides]));
        upright.push_back(straight(low[i], high[i]));
    }
    std::vector<Use> bottom, top;
    // The bottom is seen from below, so its loop takes the lower edges backwards and in reverse
    // order, for 4 sides 3, 2, 1, 0. The top takes its edges as they run.
    for (int i = 0; i < sides; ++i) bottom.push_back({lower[sides - 1 - i], 0}), top.push_back({upper[i], 1});
    Faces faces = {face(plane(origin), 0, {bottom}), face(plane({0, 0, height}), 1, {top})};
    // The loop goes along the lower edge, up the next upright, back along the upper edge and down
    // its own upright. The last side wraps around to upright 0. The normal points to the middle of
    // the side; z serves as reference because it is perpendicular to all these normals, which x is
    // not.
    for (int i = 0; i < sides; ++i)
        faces.push_back(
            face(plane(low[i].at, at(i + 0.5, 1, 0), alongZ), 1,
                 {{{lower[i], 1}, {upright[(i + 1) % sides], 1}, {upper[i], 0}, {upright[i], 0}}}));
    return faces;
}

inline Ptr<VorXTBody> cylinder(double radius = 1, double height = 2) {
    return solid({cylinderFaces(radius, height)});
}
inline Ptr<VorXTBody> prism(int sides = 4, double radius = 1, double height = 2) {
    return solid({prismFaces(sides, radius, height)});
}

// Only the child's type has to be named by the caller; an error from the lookup raises through
// Checked.
template <class Child, class Parent> Child* child(Parent* parent, int index) {
    Child* found = nullptr;
    parent->getChild(found, index, Checked());
    return found;
}

/// The faces of a body, in the order of their fronts.
inline std::vector<VorXTFace*> facesOf(VorXTBody* body) {
    // Each face of a solid has a front and a back facade, so counting only sense 1 lists it once.
    // The fronts lie in the outer region, so cylinder() gives wall, bottom, top.
    std::vector<VorXTFace*> faces;
    for (int r = 0; r < body->numChildren(Checked()); ++r) {
        auto* region = child<VorXTRegion>(body, r);
        for (int s = 0; s < region->numChildren(Checked()); ++s) {
            auto* shell = child<VorXTShell>(region, s);
            for (int f = 0; f < shell->numFacades(Checked()); ++f) {
                int sense = 0;
                VorXTFace* one = nullptr;
                child<VorXTFacade>(shell, f)->getSense(sense, Checked());
                child<VorXTFacade>(shell, f)->getChild(one, Checked());
                if (sense && one) faces.push_back(one);
            }
        }
    }
    return faces;
}

// Looks at the first loop only. On the bottom of a prism, fin 0 has the last lower edge, since
// that loop runs in reverse.
inline VorXTEdge* edgeOf(VorXTFace* one, int fin = 0) {
    VorXTEdge* edge = nullptr;
    child<VorXTFin>(child<VorXTLoop>(one, 0), fin)->getEdge(edge, Checked());
    return edge;
}

inline Ptr<VorXTMaterial> color(float red, float green, float blue, float alpha = 1) {
    const float rgba[] = {red, green, blue, alpha};
    Ptr<VorXTMaterial> material = F::createXTMaterial();
    material->setColor(rgba);
    return material;
}

inline VorXTMonikerGuid* guid(const char* text = "{01234567-89ab-cdef-0123-456789abcdef}") {
    return static_cast<VorXTMonikerGuid*>(
        VorEntityFactory::getGuidManager()->createGuid(VorEntity::VorXTMONIKERGUID, text));
}

} // namespace xt
