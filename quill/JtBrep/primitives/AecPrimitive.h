#pragma once

#include <quill/JtBrep/primitives/PrimFrame.h>
#include <quill/tarn/base/SharedPtr.h>

#include <cstdint>
#include <limits>

class JtBaseDataStream;

namespace Jt {

template <class T> class Surface;
template <class T> class UVCurve;
template <class T> class XYZCurve;
struct PrimTessMesh;
struct PrimTessWorkspace;

/// The values go into files.
enum class PrimKind : std::uint8_t {
    box = 0,
    cylinder = 1,
    cone = 2,
    sphere = 3,
    torus = 4,
    disk = 5,
    ring = 6,
    cylinderPipe = 7,
    torusPipe = 8,
    area = 10,
    extruded = 11,
    revolved = 12,
    null = 14,
};

struct PrimRay {
    JtVec3d start;
    JtVec3d direction; ///< a unit vector within 1e-15, or the pick raises

    JtVec3d at(double t) const { return start + t * direction; }
};

struct PrimRayHit {
    double t = std::numeric_limits<double>::max(); ///< along the ray
    int face = -1;                                 ///< none
    JtVec3d point;
    JtVec3d normal;
};

/// A solid or a sheet that a few numbers describe. It never changes, so that any number of threads may ask
/// it, each with a workspace, a mesh and a hit of its own. Primitives exist in double precision only.
///
/// Each is a small B-rep too: faces have loops of coedges, which run along edges. A number outside that
/// raises, and so does a constructor whose values describe nothing.
template <class T> class AecPrimitive;
template <> class AecPrimitive<double> : public RefCounted {
  public:
    virtual PrimKind kind() const = 0;
    /// Exactly; curves only when they are the same objects. Null primitives and those made of curves raise
    /// when the other one is of another kind.
    virtual bool isEqual(const AecPrimitive& other) const = 0;
    virtual JtBox3d boundingBox() const = 0; ///< holds all of it, but isn't tight
    virtual double area() const = 0;
    /// Appends the faces in their order. A tolerance of 0 or less doesn't count; angles are radians.
    virtual void tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                            PrimTessMesh& mesh) const = 0;
    /// The nearest crossing. Boxes, null primitives and those made of curves leave `hit` as it is.
    virtual void intersectRay(const PrimRay&, PrimRayHit& /*hit*/) const {}

    virtual unsigned numFaces() const = 0;
    virtual unsigned numLoops() const = 0;
    virtual unsigned numCoedges() const = 0;
    virtual unsigned numEdges() const = 0;
    virtual bool isFaceReversed(unsigned /*face*/) const { return false; } ///< against its surface
    virtual unsigned numFaceLoops(unsigned face) const = 0;
    virtual unsigned numLoopCoedges(unsigned face, unsigned loop) const = 0;
    /// Its number among all coedges, face by face and loop by loop.
    virtual unsigned coedgeIndex(unsigned face, unsigned loop, unsigned coedge) const = 0;
    virtual unsigned coedgeEdge(unsigned face, unsigned loop, unsigned coedge) const = 0;
    virtual bool isCoedgeReversed(unsigned face, unsigned loop, unsigned coedge) const = 0;

    virtual SharedPtr<Surface<double>> faceSurface(unsigned face) const = 0;
    virtual SharedPtr<XYZCurve<double>> edgeCurve(unsigned edge) const = 0;
    /// In the parameters of the face's surface, running as the coedge does.
    virtual SharedPtr<UVCurve<double>> coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const = 0;

    virtual void write(JtBaseDataStream& stream) const = 0; ///< all but the kind; see PrimRecords.h
};

using PrimitivePtr = SharedPtr<const AecPrimitive<double>>;

/// Raises unless the condition holds.
inline void require(bool condition, JtErrorCode code = JtARGUMENT,
                    std::source_location where = std::source_location::current()) {
    if (!condition) throwStdException(code, where);
}

} // namespace Jt
