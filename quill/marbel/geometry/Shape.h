#pragma once

#include <quill/marbel/GeometryRecords.h>
#include <quill/marbel/geometry/OnFirstUse.h>
#include <quill/marbel/geometry/Spline.h>

#include <memory>
#include <variant>

namespace marbel {

class Curve;
class Surface;

/// Triangles as a surface.
struct Mesh {
    std::vector<double> points, normals;     ///< three numbers each
    std::vector<int> corners, cornerNormals; ///< three a facet; the second is empty without normals
    bool complete = false;

    int numFacets() const { return int(corners.size() / 3); }
    Point point(int index) const { return Point::from(&points[std::size_t(index) * 3]); }
    /// Of a corner: the one that was given, else that of its facet.
    Point normal(std::size_t corner) const {
        if (!cornerNormals.empty()) return Point::from(&normals[std::size_t(cornerNormals[corner]) * 3]);
        const int* facet = &corners[corner - corner % 3];
        return unit(cross(point(facet[1]) - point(facet[0]), point(facet[2]) - point(facet[0])));
    }
};

/// The place of each kind in this list goes into files.
using Record =
    std::variant<MBL_point, MBL_line, MBL_circle, MBL_ellipse, MBL_bcurve, MBL_pline, MBL_spcurve, MBL_plane,
                 MBL_cyl, MBL_cone, MBL_sphere, MBL_torus, MBL_bsurf, MBL_offset, MBL_spun, MBL_swept, Mesh>;

/// Finite, and so far from the limits that products of it are too.
inline bool isModest(double value) { return std::abs(value) < 1e100; }

inline Point pointOf(const MBL_vector& v) { return Point::from(v.data()); }
inline MBL_vector vectorOf(const Point& p) { return {p[0], p[1], p[2]}; }

/// A piece of geometry as it was given, with an evaluator that is made on first use. It never changes (a
/// mesh: once it is complete), so store and kernel share it, and several threads may ask it.
class Shape {
  public:
    /// Refuses unless the record is sound and the shapes that it refers to are there and of the right kind.
    explicit Shape(Record record, std::shared_ptr<Shape> surface = {}, std::shared_ptr<Shape> curve = {});
    ~Shape();

    int cls() const;
    bool isCurve() const;
    bool isSurface() const; ///< a mesh is one, but has no evaluator
    template <class R> const R* as() const { return std::get_if<R>(&record); }

    const Curve& curve() const;
    const Surface& surface() const;

    Record record;
    const std::shared_ptr<Shape> baseSurface, baseCurve;

  private:
    int _depth = 0;
    OnFirstUse<Curve> _curve;
    OnFirstUse<Surface> _surface;
};

/// The tags in a record, null where its kind has none.
struct References {
    int *surface = nullptr, *curve = nullptr;
};
References referencesOf(Record& record);

// Records in the form of Spline.h, clamped, and back
Spline splineOf(const MBL_bcurve& record);
Patch patchOf(const MBL_bsurf& record);
MBL_bcurve recordOf(const Spline& spline, int coordinates = 3);
MBL_bsurf recordOf(const Patch& patch);

} // namespace marbel
