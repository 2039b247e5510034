/*
 * Creates the public XT objects: topology, geometry, meshes, materials and monikers. Topology goes
 * through createTopology and geometry through the `create` that takes units; both, like
 * createMesh, end in the `create` that takes a build step. That one fetches the session's store,
 * makes the object, lets the step give it a store entity and answers null on an error. Materials
 * and monikers ask for no store and only test whether XT is on. Every creator tells a Call its
 * parameters and returns through it, and a session must run before any of them yields an object.
 */
#include <quill/xt/VorXTEntityFactory.h>

#include <quill/core/VorXTMonikerGuid.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/geometry/GeometryClasses.h>
#include <quill/xt/geometry/GeometryValues.h>
#include <quill/xt/session/XTCall.h>

#include <string>

using namespace quill;

namespace {

// The owner name for the call records and for the warnings that `enabled` posts.
constexpr const char* factory = VorXTEntityFactory::className;

// Posts `why` under the method's name when XT is off; callers then end with null or 0. The default
// text speaks of entities, so createXTMaterial, which makes an attribute, passes its own.
bool enabled(const char* method,
             const char* why = "XT support is disabled. VorXTEntity derived objects are not available.") {
    if (!isXTInitialised()) post(VorInfo::VorWARN, factory, "::", method, "( )", lineEnd, why, lineEnd);
    return isXTInitialised();
}

/// The steps of every creator that reports through `error`. `build` gives the new object its store entity.
template <class T, class Made, class Build>
T* create(Call& call, const char* method, int& error, Build&& build) {
    // Has to come before the early return below, or a refused call would end without its error
    // argument registered.
    if (call) call.out("error", error);
    int store = 0;
    // `enabled` is asked first, so a missing session gives the warning and the store isn't asked
    // for. getXTStore sets `error` to 0 when it succeeds. It also fails when a session runs but
    // its store handle is 0; the result is then null, with the code in `error`.
    if (!enabled(method) || !getXTStore(store, error)) return call.result<T*>(nullptr);
    // This pointer keeps hold of the object until the outcome of `build` is known; handOut is
    // reached only when that is 0.
    VorEntityPtr<Made> made = new Made;
    error = build(store, *made);
    return call.result<T*>(error ? nullptr : made.handOut());
}

// `T` is the public type that the caller receives, `Made` the class that is instantiated, and
// `make` the store function that creates the entity. The work is done in the lambda given to
// `create`, so a code other than 0 from it ends as a null result with that code in `error`.
template <class T, class Made>
T* createTopology(const char* method, int (*make)(int, int&), int& error, int id) {
    Call call(factory, method);
    // Bodies take their id through setBodyId, other classes through setEntityId if they have it.
    // This flag picks the setter and the recorded parameter name at compile time.
    constexpr bool isBody = std::is_same_v<T, VorXTBody>;
    if (call) call.in(isBody ? "bodyId" : "entityId", id);
    return create<T, Made>(call, method, error, [&](int store, Made& made) {
        int tag = 0, code = make(store, tag);
        if (code) return code;
        // The object is passed a second time as a pointer because setTag files it as a VorXTEntity
        // under the tag, where findByTag looks it up. This comes after the test of `code`, so a
        // failed creation files nothing.
        made.setTag(&made, tag);
        if constexpr (isBody) {
            // -1 stands for no id: createXTBody(error, -1) calls no setter, while an id of 7 goes
            // to setBodyId. The setter shares `code`, so its failure also makes the result null.
            if (id != -1) made.setBodyId(id, code);
        } else if constexpr (requires { made.setEntityId(id, code); }) {
            // Compiled only for classes that have setEntityId. For the others the `requires` test
            // drops the branch, and an id has no effect on the object.
            if (id != -1) made.setEntityId(id, code);
        }
        return code;
    });
}

// The geometry creators all come here. The class table, asked with the type's id, gives an
// XTValues object for the class. It first takes the arguments and later, once the shared `create`
// has a store and an object, builds the geometry from them.
template <class T> T* create(XTUnits units, XTArguments arguments, int& error) {
    // Drops the first three characters of the class name, so "VorXTLine" becomes "XTLine" and the
    // method "createXTLine". The string is static, one for each T: it is put together once, and
    // the c_str pointers handed on below stay valid.
    static const std::string method = "create" + std::string(T::className).substr(3);
    Call call(factory, method.c_str());
    const std::unique_ptr<XTValues> values = xtClassOf(T::classTypeID()).values();
    // Records the units only if the caller named them. An empty value travels on as it is;
    // `resolved` is what turns it into the units of the session.
    given(units)(call);
    // Runs before the test for a session, so arguments are taken even for a call that is then
    // refused.
    values->take(arguments, call);
    // XTObject supplies the concrete class, which the lambda sees as a T. Capturing by reference
    // is enough, because `create` runs the lambda before it returns.
    return create<T, XTObject<T, XTGeometry>>(call, method.c_str(), error, [&](int store, T& made) {
        return values->build(store, made, units, arguments);
    });
}

} // namespace

// Unknown units don't leave the earlier setting in place: the session falls back to metres, and
// the call answers 0 with the code in `error`. With XT off the setting stays as it was.
int VorXTEntityFactory::setUnits(VorUnits units, int& error) {
    // `reported` also sets `error` to 0. The lines below rely on that, since xtScale writes
    // `error` only on failure.
    XTCall call(factory, "setUnits", given(units), reported(error));
    if (!enabled("setUnits")) return call.status(0);
    // Called for its check alone; the scale that it returns isn't used.
    xtScale(units, factory, "setUnits", error);
    setXTSessionUnits(error ? VorMETERS : units);
    return call.status(!error);
}

int VorXTEntityFactory::getUnits(VorUnits& units, int& error) {
    XTCall call(factory, "getUnits", answered("units", units), reported(error));
    if (!enabled("getUnits")) return call.status(0);
    // Answers the setting that setUnits makes, or metres if nothing has changed it. With XT off
    // this line isn't reached, and the caller's `units` keeps its value.
    units = resolved(sessionUnits);
    return call.status(1);
}

// Defines a creator by pasting the name: TOPOLOGY(Face, MBL_STORE_create_face) gives createXTFace,
// which returns a VorXTFace*, instantiates _VorXTFace and reports as "createXTFace". A new row
// therefore needs a pair of classes named in this way.
#define TOPOLOGY(Name, make)                                                                                 \
    VorXT##Name* VorXTEntityFactory::createXT##Name(int& error, int id) {                                    \
        return createTopology<VorXT##Name, _VorXT##Name>("createXT" #Name, make, error, id);                 \
    }

// The one row whose `id` is a body id, because createTopology compares T with VorXTBody.
TOPOLOGY(Body, MBL_STORE_create_body)
TOPOLOGY(Region, MBL_STORE_create_region)
TOPOLOGY(Shell, MBL_STORE_create_shell)
TOPOLOGY(Facade, MBL_STORE_create_facade)
TOPOLOGY(Face, MBL_STORE_create_face)
TOPOLOGY(Loop, MBL_STORE_create_loop)
TOPOLOGY(Fin, MBL_STORE_create_fin)
TOPOLOGY(Edge, MBL_STORE_create_edge)
TOPOLOGY(Spoke, MBL_STORE_create_spoke)
TOPOLOGY(Vertex, MBL_STORE_create_vertex)

VorXTPoint* VorXTEntityFactory::createXTPoint(VorUnits units, const double* xyz, int& error) {
    // Passes on the units that the caller names, where the overload below passes sessionUnits. The
    // later pairs of overloads differ in the same way, so a change to the values of one belongs in
    // the other too.
    return create<VorXTPoint>(units, {xyz}, error);
}
VorXTPoint* VorXTEntityFactory::createXTPoint(const double* xyz, int& error) {
    return create<VorXTPoint>(sessionUnits, {xyz}, error);
}

VorXTLine* VorXTEntityFactory::createXTLine(VorUnits units, const double* location, const double* direction,
                                            int& error) {
    return create<VorXTLine>(units, {location, direction}, error);
}
VorXTLine* VorXTEntityFactory::createXTLine(const double* location, const double* direction, int& error) {
    return create<VorXTLine>(sessionUnits, {location, direction}, error);
}

VorXTCircle* VorXTEntityFactory::createXTCircle(VorUnits units, const double* location,
                                                const double* reference, const double* axis, double radius,
                                                int& error) {
    // The values go in the order of the signature and without names. Location, reference and axis
    // have the same type, so a swapped pair would compile and describe another circle.
    return create<VorXTCircle>(units, {location, reference, axis, radius}, error);
}
VorXTCircle* VorXTEntityFactory::createXTCircle(const double* location, const double* reference,
                                                const double* axis, double radius, int& error) {
    return create<VorXTCircle>(sessionUnits, {location, reference, axis, radius}, error);
}

VorXTEllipse* VorXTEntityFactory::createXTEllipse(VorUnits units, const double* location,
                                                  const double* reference, const double* axis, double radius1,
                                                  double radius2, int& error) {
    return create<VorXTEllipse>(units, {location, reference, axis, radius1, radius2}, error);
}
VorXTEllipse* VorXTEntityFactory::createXTEllipse(const double* location, const double* reference,
                                                  const double* axis, double radius1, double radius2,
                                                  int& error) {
    return create<VorXTEllipse>(sessionUnits, {location, reference, axis, radius1, radius2}, error);
}

// Ten values of mixed types travel as one list. The arrays go as plain pointers without a length,
// so the counts next to them are all that tells how far they may be read.
VorXTBCurve* VorXTEntityFactory::createXTBCurve(VorUnits units, int degree, int numCtlPts, int dimension,
                                                bool isRational, const double* ctlPts, int numKnots,
                                                const int* knotMult, const double* knots, bool isPeriodic,
                                                bool isClosed, int& error) {
    return create<VorXTBCurve>(
        units,
        {degree, numCtlPts, dimension, isRational, ctlPts, numKnots, knotMult, knots, isPeriodic, isClosed},
        error);
}
VorXTBCurve* VorXTEntityFactory::createXTBCurve(int degree, int numCtlPts, int dimension, bool isRational,
                                                const double* ctlPts, int numKnots, const int* knotMult,
                                                const double* knots, bool isPeriodic, bool isClosed,
                                                int& error) {
    return create<VorXTBCurve>(
        sessionUnits,
        {degree, numCtlPts, dimension, isRational, ctlPts, numKnots, knotMult, knots, isPeriodic, isClosed},
        error);
}

// isClosed is an int here, not a bool as for the B-curve, and enters the list as an int.
VorXTPolyline* VorXTEntityFactory::createXTPolyline(VorUnits units, int numSegments, const double* segments,
                                                    int isClosed, double baseParameter, int& error) {
    return create<VorXTPolyline>(units, {numSegments, segments, isClosed, baseParameter}, error);
}
VorXTPolyline* VorXTEntityFactory::createXTPolyline(int numSegments, const double* segments, int isClosed,
                                                    double baseParameter, int& error) {
    return create<VorXTPolyline>(sessionUnits, {numSegments, segments, isClosed, baseParameter}, error);
}

// There is no form with units: both arguments are existing objects, and sessionUnits stands in for
// the units.
VorXTSPCurve* VorXTEntityFactory::createXTSPCurve(VorXTSurface* surface, VorXTCurve* curve, int& error) {
    return create<VorXTSPCurve>(sessionUnits, {surface, curve}, error);
}

VorXTPlane* VorXTEntityFactory::createXTPlane(VorUnits units, const double* location, const double* reference,
                                              const double* axis, int& error) {
    return create<VorXTPlane>(units, {location, reference, axis}, error);
}
VorXTPlane* VorXTEntityFactory::createXTPlane(const double* location, const double* reference,
                                              const double* axis, int& error) {
    return create<VorXTPlane>(sessionUnits, {location, reference, axis}, error);
}

VorXTCylinder* VorXTEntityFactory::createXTCylinder(VorUnits units, const double* location,
                                                    const double* reference, const double* axis,
                                                    double radius, int& error) {
    return create<VorXTCylinder>(units, {location, reference, axis, radius}, error);
}
VorXTCylinder* VorXTEntityFactory::createXTCylinder(const double* location, const double* reference,
                                                    const double* axis, double radius, int& error) {
    return create<VorXTCylinder>(sessionUnits, {location, reference, axis, radius}, error);
}

VorXTCone* VorXTEntityFactory::createXTCone(VorUnits units, const double* location, const double* reference,
                                            const double* axis, double radius, double halfAngle, int& error) {
    return create<VorXTCone>(units, {location, reference, axis, radius, halfAngle}, error);
}
VorXTCone* VorXTEntityFactory::createXTCone(const double* location, const double* reference,
                                            const double* axis, double radius, double halfAngle, int& error) {
    return create<VorXTCone>(sessionUnits, {location, reference, axis, radius, halfAngle}, error);
}

VorXTSphere* VorXTEntityFactory::createXTSphere(VorUnits units, const double* location,
                                                const double* reference, const double* axis, double radius,
                                                int& error) {
    return create<VorXTSphere>(units, {location, reference, axis, radius}, error);
}
VorXTSphere* VorXTEntityFactory::createXTSphere(const double* location, const double* reference,
                                                const double* axis, double radius, int& error) {
    return create<VorXTSphere>(sessionUnits, {location, reference, axis, radius}, error);
}

VorXTTorus* VorXTEntityFactory::createXTTorus(VorUnits units, const double* location, const double* reference,
                                              const double* axis, double majorRadius, double minorRadius,
                                              int& error) {
    return create<VorXTTorus>(units, {location, reference, axis, majorRadius, minorRadius}, error);
}
VorXTTorus* VorXTEntityFactory::createXTTorus(const double* location, const double* reference,
                                              const double* axis, double majorRadius, double minorRadius,
                                              int& error) {
    return create<VorXTTorus>(sessionUnits, {location, reference, axis, majorRadius, minorRadius}, error);
}

// Seventeen values, with u before v in each pair. Partners have the same type, so a swap would
// compile and mix up the two directions of the surface.
VorXTBSurf* VorXTEntityFactory::createXTBSurf(VorUnits units, int uDegree, int vDegree, int uNumCtlPts,
                                              int vNumCtlPts, int dimension, bool isRational,
                                              const double* ctlPts, int uNumKnots, int vNumKnots,
                                              const int* uKnotMult, const int* vKnotMult,
                                              const double* uKnots, const double* vKnots, bool uIsPeriodic,
                                              bool vIsPeriodic, bool uIsClosed, bool vIsClosed, int& error) {
    return create<VorXTBSurf>(units,
                              {uDegree, vDegree, uNumCtlPts, vNumCtlPts, dimension, isRational, ctlPts,
                               uNumKnots, vNumKnots, uKnotMult, vKnotMult, uKnots, vKnots, uIsPeriodic,
                               vIsPeriodic, uIsClosed, vIsClosed},
                              error);
}
VorXTBSurf* VorXTEntityFactory::createXTBSurf(int uDegree, int vDegree, int uNumCtlPts, int vNumCtlPts,
                                              int dimension, bool isRational, const double* ctlPts,
                                              int uNumKnots, int vNumKnots, const int* uKnotMult,
                                              const int* vKnotMult, const double* uKnots,
                                              const double* vKnots, bool uIsPeriodic, bool vIsPeriodic,
                                              bool uIsClosed, bool vIsClosed, int& error) {
    return create<VorXTBSurf>(sessionUnits,
                              {uDegree, vDegree, uNumCtlPts, vNumCtlPts, dimension, isRational, ctlPts,
                               uNumKnots, vNumKnots, uKnotMult, vKnotMult, uKnots, vKnots, uIsPeriodic,
                               vIsPeriodic, uIsClosed, vIsClosed},
                              error);
}

VorXTOffset* VorXTEntityFactory::createXTOffset(VorUnits units, VorXTSurface* underlyingSurface,
                                                double offsetDistance, int& error) {
    return create<VorXTOffset>(units, {underlyingSurface, offsetDistance}, error);
}
VorXTOffset* VorXTEntityFactory::createXTOffset(VorXTSurface* underlyingSurface, double offsetDistance,
                                                int& error) {
    return create<VorXTOffset>(sessionUnits, {underlyingSurface, offsetDistance}, error);
}

VorXTSpun* VorXTEntityFactory::createXTSpun(VorUnits units, VorXTCurve* curve, const double* location,
                                            const double* axis, int& error) {
    return create<VorXTSpun>(units, {curve, location, axis}, error);
}
VorXTSpun* VorXTEntityFactory::createXTSpun(VorXTCurve* curve, const double* location, const double* axis,
                                            int& error) {
    return create<VorXTSpun>(sessionUnits, {curve, location, axis}, error);
}

// Like createXTSPCurve, this has no form with units and uses sessionUnits.
VorXTSwept* VorXTEntityFactory::createXTSwept(VorXTCurve* curve, const double* direction, int& error) {
    return create<VorXTSwept>(sessionUnits, {curve, direction}, error);
}

// The common end of both createXTMesh overloads. It works on their Call, so the record shows the
// parameters of the overload that was called.
static VorXTMesh* createMesh(Call& call, int sizeEstimate, int& error) {
    // Cleared here because a refused estimate returns before `create` can set it. The caller then
    // gets null with `error` at 0, so the pointer has to be tested and not just the code.
    error = 0;
    // Tested only while XT is on. With XT off a bad estimate falls through to `create`, which
    // posts the warning about that, so a call doesn't get both messages. An estimate of -1 is
    // refused here, while 0 passes.
    if (sizeEstimate < 0 && isXTInitialised()) {
        // Needed on this path only, since `create` registers `error` on the other.
        if (call) call.out("error", error);
        post(VorInfo::VorWARN, "VorXTEntityFactory::createXTMesh( )", lineEnd,
             "invalid 'SizeEstimate' param. Must be > 0", lineEnd);
        return call.result<VorXTMesh*>(nullptr);
    }
    return create<VorXTMesh, _VorXTMesh>(call, "createXTMesh", error, [&](int store, _VorXTMesh& mesh) {
        int tag = 0;
        const int code = MBL_STORE_create_mesh_empty(store, {.sizeEstimate = sizeEstimate}, tag);
        mesh.setTag(&mesh, tag);
        // A mesh has no XTValues step, so its type is copied from the class table here.
        mesh.xtType = xtClassOf(VorEntity::VorXTMESH).xtType;
        return code;
    });
}

VorXTMesh* VorXTEntityFactory::createXTMesh(int sizeEstimate, int& error) {
    XTCall call(factory, "createXTMesh", given("sizeEstimate", sizeEstimate));
    return createMesh(call, sizeEstimate, error);
}

// Gives 0 as the estimate, which passes the test in createMesh, and records a call without
// parameters.
VorXTMesh* VorXTEntityFactory::createXTMesh(int& error) {
    XTCall call(factory, "createXTMesh");
    return createMesh(call, 0, error);
}

VorXTMaterial* VorXTEntityFactory::createXTMaterial() {
    XTCall call(factory, "createXTMaterial");
    // With no error argument, the null result and this warning are the only signs that XT is off.
    const bool on =
        enabled("createXTMaterial", "XT support is disabled. VorXTAttrib derived objects are not available.");
    return call.result<VorXTMaterial*>(on ? new _VorXTMaterial : nullptr);
}

// Needs a running session but no store entity: the moniker is made from the id and the name alone,
// and the id isn't checked here.
VorXTBodyMoniker* VorXTEntityFactory::createXTBodyMoniker(int bodyId, const VorString& appName) {
    XTCall call(factory, "createXTBodyMoniker", given("bodyId", bodyId), given("appName", appName));
    return call.result<VorXTBodyMoniker*>(
        enabled("createXTBodyMoniker") ? new _VorXTBodyMoniker(bodyId, appName) : nullptr);
}

VorXTEntityMoniker* VorXTEntityFactory::createXTEntityMoniker(int entityId, VorXTMonikerGuid* guid) {
    XTCall call(factory, "createXTEntityMoniker", given("entityId", entityId), given("guid", guid));
    const bool on = enabled("createXTEntityMoniker");
    // A null guid is reported only while XT is on, so a call posts one warning at most. Either way
    // the result is null, and the constructor below gets a guid that isn't null.
    if (on && !guid)
        post(VorInfo::VorWARN, "VorXTEntityFactory::createXTEntityMoniker()", lineEnd,
             "Failed in entityMoniker creation", lineEnd, ".");
    return call.result<VorXTEntityMoniker*>(on && guid ? new _VorXTEntityMoniker(entityId, guid) : nullptr);
}
