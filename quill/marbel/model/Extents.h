#pragma once

#include <quill/marbel/geometry/Evaluators.h>
#include <quill/marbel/model/Entities.h>

// Where edges and faces lie on their curves and surfaces, and in space.

namespace marbel {

std::optional<Point> positionOf(const Vertex* vertex);

/// A curve from one parameter to another, which may be the smaller.
struct Stretch {
    std::shared_ptr<const Shape> shape;
    double from = 0, to = 0;

    const Curve& curve() const { return shape->curve(); }
    Point end(int which) const { return curve().at(which ? to : from); }
    std::vector<double> samples() const { return curve().samples(from, to); }
    Stretch along(bool sense) const { return sense ? *this : Stretch{shape, to, from}; }
};

/// From the start of the edge to its end: on its own curve, on that of a fin, or straight between planes.
/// Without an interval the vertices tell how far.
std::optional<Stretch> stretchOf(const Edge& edge);
std::optional<Stretch> stretchOf(const Fin& fin); ///< along the fin, on its own curve when it has one
/// The same in the parameters of the face, when the fin's curve is given that way.
std::optional<Stretch> uvStretchOf(const Fin& fin, const Face& face);

struct Outline {
    Jt::UVBox<double> box;
    Loop* outer = nullptr; ///< none where the face is cut out of a closed surface or runs around it
};
Outline outlineOf(const Face& face); ///< refuses a face without a surface, or on a mesh
/// Whether the loops run as if the face were the rest of its surface, and that has no end. On a closed
/// surface nobody can tell.
bool isInsideOut(const Face& face);
/// On such a surface a turned face is the rest of it, and runs back beneath the faces with which it should go
/// on smoothly. Only where it is the larger part and leaves a knife's edge everywhere, this is certain.
bool runsBeneathNeighbours(const Face& face);
Jt::UVBox<double>
uvBoxOf(const Face& face); ///< of the outline, in that turn of the surface which its range names
/// In the parameters: positive when the face is inside, negative for a hole, 0 when it runs around the
/// surface or through a pole, so that only its direction tells on which side the face lies.
double areaOf(Loop& loop, const Face& face);

JtBox3d boxOf(Entity& bodyFaceOrEdge);

} // namespace marbel
