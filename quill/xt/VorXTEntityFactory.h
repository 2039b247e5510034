/*
 * Builds the pieces of XT bodies from plain numbers, through static functions that share one
 * setting, the units. Creators of geometry with lengths come in pairs: one is told its units, the
 * other takes those of setUnits, so a change of that setting alters what the same numbers make.
 * The pieces start apart. Topology is joined by methods of the pieces, such as
 * VorXTBody::addChild, and geometry is attached by calls like VorXTEdge::setCurve. A mesh takes
 * another way, through createXTBodies, which forms the bodies itself.
 */
#pragma once

#include <quill/core/VorString.h>
#include <quill/core/VorUnits.h>

// Declarations are enough here because only pointers are passed. A caller needs the class's own
// header to use a result, or to pass a VorXTPlane as a VorXTSurface.
class VorEntityList;
class VorXTBCurve;
class VorXTBSurf;
class VorXTBody;
class VorXTBodyMoniker;
class VorXTCircle;
class VorXTCone;
class VorXTCurve;
class VorXTCylinder;
class VorXTEdge;
class VorXTEllipse;
class VorXTEntityMoniker;
class VorXTFacade;
class VorXTFace;
class VorXTFin;
class VorXTLine;
class VorXTLoop;
class VorXTMaterial;
class VorXTMesh;
class VorXTMonikerGuid;
class VorXTOffset;
class VorXTPlane;
class VorXTPoint;
class VorXTPolyline;
class VorXTRegion;
class VorXTSPCurve;
class VorXTSharingManager;
class VorXTShell;
class VorXTSphere;
class VorXTSpoke;
class VorXTSpun;
class VorXTSurface;
class VorXTSwept;
class VorXTTorus;
class VorXTVertex;

/// Makes the entities of XT bodies; see VorXTEntity for errors and units. A creator answers an object that
/// nobody references yet, or null. Places and directions are three doubles; a direction may have any length
/// but 0.
class QUILL_API VorXTEntityFactory {
  public:
    static constexpr const char* className = "VorXTEntityFactory";

    /// The units of all calls that name none: metres at first, and after a value that is no unit.
    static int setUnits(VorUnits units, int& error);
    // The setting is shared by all callers, so code that changes it for a while should read it
    // here first and put it back afterwards.
    static int getUnits(VorUnits& units, int& error);
    static VorXTSharingManager* getXTSharingManager();

    /// Only bodies, faces and edges keep their id; -1 is none.
    static VorXTBody* createXTBody(int& error, int bodyId = -1);
    static VorXTRegion* createXTRegion(int& error, int entityId = -1);
    static VorXTShell* createXTShell(int& error, int entityId = -1);
    static VorXTFacade* createXTFacade(int& error, int entityId = -1);
    static VorXTFace* createXTFace(int& error, int entityId = -1);
    static VorXTLoop* createXTLoop(int& error, int entityId = -1);
    static VorXTFin* createXTFin(int& error, int entityId = -1);
    // The new edge has no spokes and no curve yet. They come through setStartSpoke, setEndSpoke
    // and setCurve; an edge that is a full ring keeps no spokes.
    static VorXTEdge* createXTEdge(int& error, int entityId = -1);
    static VorXTSpoke* createXTSpoke(int& error, int entityId = -1);
    static VorXTVertex* createXTVertex(int& error, int entityId = -1);

    static VorXTPoint* createXTPoint(VorUnits units, const double* xyz, int& error);
    static VorXTPoint* createXTPoint(const double* xyz, int& error);
    // Only `location` is a length. With millimetres, (1000, 0, 0) lies one metre from the origin,
    // while `direction` is not converted.
    static VorXTLine* createXTLine(VorUnits units, const double* location, const double* direction,
                                   int& error);
    static VorXTLine* createXTLine(const double* location, const double* direction, int& error);
    // `reference` fixes where the parameter starts, so it must not run along `axis`: such a
    // direction would point to no place on the circle.
    static VorXTCircle* createXTCircle(VorUnits units, const double* location, const double* reference,
                                       const double* axis, double radius, int& error);
    static VorXTCircle* createXTCircle(const double* location, const double* reference, const double* axis,
                                       double radius, int& error);
    static VorXTEllipse* createXTEllipse(VorUnits units, const double* location, const double* reference,
                                         const double* axis, double radius1, double radius2, int& error);
    static VorXTEllipse* createXTEllipse(const double* location, const double* reference, const double* axis,
                                         double radius1, double radius2, int& error);
    // `numKnots` counts distinct knots and is the length of both `knotMult` and `knots`. A cubic
    // with 4 points that isn't periodic may have 2 knots of multiplicity 4 each, which makes 8 = 4
    // + 3 + 1. `ctlPts` holds numCtlPts * dimension doubles, and the dimension includes the
    // weight. Dimension 3 is therefore a point in space when `isRational` is false, but a weighted
    // point of a parameter plane when it is true.
    static VorXTBCurve* createXTBCurve(VorUnits units, int degree, int numCtlPts, int dimension,
                                       bool isRational, const double* ctlPts, int numKnots,
                                       const int* knotMult, const double* knots, bool isPeriodic,
                                       bool isClosed, int& error);
    static VorXTBCurve* createXTBCurve(int degree, int numCtlPts, int dimension, bool isRational,
                                       const double* ctlPts, int numKnots, const int* knotMult,
                                       const double* knots, bool isPeriodic, bool isClosed, int& error);
    // `baseParameter` is a curve parameter, so `units` applies to the points but not to it.
    static VorXTPolyline* createXTPolyline(VorUnits units, int numSegments, const double* segments,
                                           int isClosed, double baseParameter, int& error);
    static VorXTPolyline* createXTPolyline(int numSegments, const double* segments, int isClosed,
                                           double baseParameter, int& error);
    // There is no form with units, since `curve` lies in the parameter plane of `surface` and its
    // points are not lengths.
    static VorXTSPCurve* createXTSPCurve(VorXTSurface* surface, VorXTCurve* curve, int& error);

    static VorXTPlane* createXTPlane(VorUnits units, const double* location, const double* reference,
                                     const double* axis, int& error);
    static VorXTPlane* createXTPlane(const double* location, const double* reference, const double* axis,
                                     int& error);
    static VorXTCylinder* createXTCylinder(VorUnits units, const double* location, const double* reference,
                                           const double* axis, double radius, int& error);
    static VorXTCylinder* createXTCylinder(const double* location, const double* reference,
                                           const double* axis, double radius, int& error);
    // `halfAngle` is no length and stays in radians whatever the units. With radius 10 and half
    // angle 0.7854 (45 degrees), the radius is about 15 at a distance of 5 along `axis`.
    static VorXTCone* createXTCone(VorUnits units, const double* location, const double* reference,
                                   const double* axis, double radius, double halfAngle, int& error);
    static VorXTCone* createXTCone(const double* location, const double* reference, const double* axis,
                                   double radius, double halfAngle, int& error);
    static VorXTSphere* createXTSphere(VorUnits units, const double* location, const double* reference,
                                       const double* axis, double radius, int& error);
    static VorXTSphere* createXTSphere(const double* location, const double* reference, const double* axis,
                                       double radius, int& error);
    // Both radii are lengths: `majorRadius` runs from the centre to the middle of the tube,
    // `minorRadius` is that of the tube. With 10 and 3 the torus reaches out to 13 and leaves a
    // hole of radius 7.
    static VorXTTorus* createXTTorus(VorUnits units, const double* location, const double* reference,
                                     const double* axis, double majorRadius, double minorRadius, int& error);
    static VorXTTorus* createXTTorus(const double* location, const double* reference, const double* axis,
                                     double majorRadius, double minorRadius, int& error);
    // `ctlPts` holds uNumCtlPts * vNumCtlPts * dimension doubles with v running fastest; a
    // rational net of 2 by 3 points in space takes 24. Swapping the two directions gives another
    // surface without changing the array's size.
    static VorXTBSurf* createXTBSurf(VorUnits units, int uDegree, int vDegree, int uNumCtlPts, int vNumCtlPts,
                                     int dimension, bool isRational, const double* ctlPts, int uNumKnots,
                                     int vNumKnots, const int* uKnotMult, const int* vKnotMult,
                                     const double* uKnots, const double* vKnots, bool uIsPeriodic,
                                     bool vIsPeriodic, bool uIsClosed, bool vIsClosed, int& error);
    static VorXTBSurf* createXTBSurf(int uDegree, int vDegree, int uNumCtlPts, int vNumCtlPts, int dimension,
                                     bool isRational, const double* ctlPts, int uNumKnots, int vNumKnots,
                                     const int* uKnotMult, const int* vKnotMult, const double* uKnots,
                                     const double* vKnots, bool uIsPeriodic, bool vIsPeriodic, bool uIsClosed,
                                     bool vIsClosed, int& error);
    // The units apply to `offsetDistance` alone; the surface beneath already has its size.
    static VorXTOffset* createXTOffset(VorUnits units, VorXTSurface* underlyingSurface, double offsetDistance,
                                       int& error);
    static VorXTOffset* createXTOffset(VorXTSurface* underlyingSurface, double offsetDistance, int& error);
    // The units apply to `location`, a point on the axis of rotation. The curve was sized when it
    // was made.
    static VorXTSpun* createXTSpun(VorUnits units, VorXTCurve* curve, const double* location,
                                   const double* axis, int& error);
    static VorXTSpun* createXTSpun(VorXTCurve* curve, const double* location, const double* axis, int& error);
    // No units are needed, because `direction` gives no distance.
    static VorXTSwept* createXTSwept(VorXTCurve* curve, const double* direction, int& error);

    // The mesh is only input for createXTBodies, so fill it before that call completes it.
    static VorXTMesh* createXTMesh(int sizeEstimate, int& error);
    static VorXTMesh* createXTMesh(int& error);
    /// Completes the mesh and appends the bodies that it forms to `bodies`, or to a new list. `faults`
    /// becomes a new list, or null when there are none. The precision is in metres, 1e-5 unless given.
    static int createXTBodies(VorXTMesh* mesh, double precision, VorEntityList*& bodies,
                              VorEntityList*& faults, int& error);
    // Uses the precision of 1e-5 metres, which is 0.01 mm, whatever setUnits says. `bodies` is
    // read on entry, so it must be null or point to a list.
    static int createXTBodies(VorXTMesh* mesh, VorEntityList*& bodies, VorEntityList*& faults, int& error);

    // Without an `error` argument, null is the only sign of failure here and in the two creators
    // below.
    static VorXTMaterial* createXTMaterial();
    // Give a name that isn't empty: without an application, VorXTBodyMoniker::getInternals answers
    // 0 and the moniker is not kept in files. VorXTBody::addBodyMoniker ties it to a body.
    static VorXTBodyMoniker* createXTBodyMoniker(int bodyId, const VorString& appName);
    static VorXTEntityMoniker* createXTEntityMoniker(int entityId, VorXTMonikerGuid* guid);
};
