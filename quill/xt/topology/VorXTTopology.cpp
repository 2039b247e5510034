/*
 * Implements the regions, shells, facades, loops, fins, edges, spokes and vertices of a body.
 * Small functions bind a class's fields to the store's attach functions, and macros expand these
 * into the public methods. Children and curves are changed in the store first and then mirrored,
 * and their getters read the mirror. The senses of facades, fins and spokes, and likewise
 * intervals, precisions and the solid flag, have no mirror here, so each call goes to the store.
 * An edge's interval may also come from the kernel.
 */
#include <quill/xt/topology/Links.h>

#include <cmath>

using namespace quill;

namespace {

ListLink<VorXTRegion, VorXTShell> shells(const VorXTRegion& self) {
    return {self, impl(self).shells, "shell", MBL_REGION_attach_shell};
}
ListLink<VorXTShell, VorXTFacade> facades(const VorXTShell& self) {
    return {self, impl(self).facades, "facade", MBL_SHELL_attach_facade};
}
// A shell has a second list beside its facades. The two are ordered separately, so a position
// counts among the edges alone.
ListLink<VorXTShell, VorXTEdge> edges(const VorXTShell& self) {
    return {self, impl(self).edges, "edge", MBL_SHELL_attach_edge};
}
ListLink<VorXTLoop, VorXTFin> fins(const VorXTLoop& self) {
    return {self, impl(self).fins, "fin", MBL_LOOP_attach_fin};
}

// Shared by shell, loop and spoke, whose implementation classes each have a field called vertex.
// The store function is not part of the link, since it differs by parent and is handed to set.
template <class T> ChildLink<T, VorXTVertex> vertex(const T& self) {
    return {self, impl(self).vertex, "vertex"};
}
ChildLink<VorXTFacade, VorXTFace> face(const VorXTFacade& self) { return {self, impl(self).face, "face"}; }
ChildLink<VorXTFin, VorXTEdge> edge(const VorXTFin& self) { return {self, impl(self).edge, "edge"}; }
ChildLink<VorXTVertex, VorXTPoint> point(const VorXTVertex& self) {
    return {self, impl(self).point, "point"};
}
ChildLink<VorXTEdge, VorXTSpoke> start(const VorXTEdge& self) {
    return {self, impl(self).start, "startSpoke"};
}
ChildLink<VorXTEdge, VorXTSpoke> end(const VorXTEdge& self) { return {self, impl(self).end, "endSpoke"}; }

// Fins accept the classes in xtFinCurves, edges those in xtCurves. The two overloads are told
// apart by the parent, so the same macro argument serves both.
GeometryLink<VorXTFin, VorXTCurve> curveOf(const VorXTFin& self) {
    return {{self, impl(self).curve, "curve"}, impl(self).sense, xtFinCurves, MBL_FIN_attach_curve};
}
GeometryLink<VorXTEdge, VorXTCurve> curveOf(const VorXTEdge& self) {
    return {{self, impl(self).curve, "curve"}, impl(self).sense, xtCurves, MBL_EDGE_attach_curve};
}

// ChildLink::set expects a function of parent and child only, while the store's spoke call also
// wants a place. These two fix the place: MBL_FIRST for the start, MBL_LAST for the end.
int attachStart(int edge, int spoke) { return MBL_EDGE_attach_spoke(edge, MBL_FIRST, spoke); }
int attachEnd(int edge, int spoke) { return MBL_EDGE_attach_spoke(edge, MBL_LAST, spoke); }

// Only 1 counts as a positive sense; 0, -1 or 2 all reach the store as false. The sense field of a
// fin belongs to its curve and is not changed by this.
template <class T> int putSense(const T& self, int (*set)(int, bool), int sense, int& error) {
    XTCall call(self, "setSense", given("sense", sense), reported(error));
    return call.outcome(error, set(tagOf(&self), sense == 1));
}

// sense is handed straight to the store function, so what it holds after an error is up to that
// function.
template <class T> int askSense(const T& self, int (*ask)(int, int&), int& sense, int& error) {
    XTCall call(self, "getSense", answered("sense", sense), reported(error));
    return call.outcome(error, ask(tagOf(&self), sense));
}

// The limits go to the store in the order given, with no test here of which is larger. The braces
// make the temporary array of two that the parameter type demands.
template <class T>
int putInterval(const T& self, int (*set)(int, const double (&)[2]), double i1, double i2, int& error) {
    XTCall call(self, "setInterval", given("i1", i1), given("i2", i2), reported(error));
    return call.outcome(error, set(tagOf(&self), {i1, i2}));
}

// The store keeps precision in its own unit, so the caller's value is multiplied by the scale. If
// the scale were 0.001, a precision of 5 would be stored as 0.005. A negative value is refused
// before any scaling; 0 is passed on.
template <class T>
int putPrecision(const T& self, int (*set)(int, double), XTUnits units, double precision, int& error) {
    XTCall call(self, "setPrecision", given(units), given("precision", precision), reported(error));
    if (precision < 0) return call.outcome(error, xtNegativePrecision);
    return call.outcome(error,
                        set(tagOf(&self), precision * xtScale(units, T::className, "setPrecision", error)));
}

// The reverse of putPrecision: the stored value is divided by the same scale, so with a scale of
// 0.001 a stored 0.005 comes back as 5. On a store error the division is skipped.
template <class T>
int askPrecision(const T& self, int (*ask)(int, double&), XTUnits units, double& precision, int& error) {
    XTCall call(self, "getPrecision", given(units), answered("precision", precision), reported(error));
    if ((error = ask(tagOf(&self), precision))) return call.status(0);
    precision /= xtScale(units, T::className, "getPrecision", error);
    return call.status(1);
}

} // namespace

// Writes the set, get and delete of a single child. attach is given to set and not to the link,
// and whenNone decides whether deleting from an empty slot counts as success: it is 0 for a
// facade's face and 1 for the other uses below.
#define CHILD_CALLS(Class, Child, link, attach, setting, getting, erasing, whenNone)                         \
    int Class::setting(Child* child, int& error) { return link(*this).set(#setting, attach, child, error); } \
    int Class::getting(Child*& child, int& error) const { return link(*this).get(#getting, child, error); }  \
    int Class::erasing(int& error) { return link(*this).erase(#erasing, error, whenNone); }

// Both arguments are store functions of one class, so they must be given in the order set, ask;
// their differing signatures let the compiler catch a swap.
#define SENSE_CALLS(Class, set, ask)                                                                         \
    int Class::setSense(int sense, int& error) { return putSense(*this, set, sense, error); }                \
    int Class::getSense(int& sense, int& error) const { return askSense(*this, ask, sense, error); }

// The forms without units pass sessionUnits on to the same helpers, so the two forms differ only
// in the scale.
#define PRECISION_CALLS(Class, set, ask)                                                                     \
    int Class::setPrecision(VorUnits units, double precision, int& error) {                                  \
        return putPrecision(*this, set, units, precision, error);                                            \
    }                                                                                                        \
    int Class::setPrecision(double precision, int& error) {                                                  \
        return putPrecision(*this, set, sessionUnits, precision, error);                                     \
    }                                                                                                        \
    int Class::getPrecision(VorUnits units, double& precision, int& error) const {                           \
        return askPrecision(*this, ask, units, precision, error);                                            \
    }                                                                                                        \
    int Class::getPrecision(double& precision, int& error) const {                                           \
        return askPrecision(*this, ask, sessionUnits, precision, error);                                     \
    }

// A shell gets addChild and getChild three times, for facades, edges and its vertex; the child's
// type picks the overload. Its delete and count calls take no child, so they need names of their
// own, such as deleteFacade and deleteEdge. Deleting a missing curve fails on a fin and succeeds
// on an edge.
XT_LIST_CALLS(VorXTRegion, VorXTShell, shells, deleteChild, numChildren)
XT_LIST_CALLS(VorXTShell, VorXTFacade, facades, deleteFacade, numFacades)
XT_LIST_CALLS(VorXTShell, VorXTEdge, edges, deleteEdge, numEdges)
XT_LIST_CALLS(VorXTLoop, VorXTFin, fins, deleteChild, numChildren)

CHILD_CALLS(VorXTShell, VorXTVertex, vertex, MBL_SHELL_attach_vertex, addChild, getChild, deleteVertex, 1)
CHILD_CALLS(VorXTFacade, VorXTFace, face, MBL_FACADE_attach_face, addChild, getChild, deleteChild, 0)
CHILD_CALLS(VorXTLoop, VorXTVertex, vertex, MBL_LOOP_attach_vertex, addChild, getChild, deleteChild, 1)
CHILD_CALLS(VorXTFin, VorXTEdge, edge, MBL_FIN_attach_edge, setEdge, getEdge, deleteEdge, 1)
CHILD_CALLS(VorXTSpoke, VorXTVertex, vertex, MBL_SPOKE_attach_vertex, addChild, getChild, deleteChild, 1)
CHILD_CALLS(VorXTVertex, VorXTPoint, point, MBL_VERTEX_attach_point, setPoint, getPoint, deletePoint, 1)

XT_GEOMETRY_CALLS(VorXTFin, Curve, curveOf, 0)
XT_GEOMETRY_CALLS(VorXTEdge, Curve, curveOf, 1)

SENSE_CALLS(VorXTFacade, MBL_FACADE_set_sense, MBL_FACADE_ask_sense)
SENSE_CALLS(VorXTFin, MBL_FIN_set_sense, MBL_FIN_ask_sense)
SENSE_CALLS(VorXTSpoke, MBL_SPOKE_set_sense, MBL_SPOKE_ask_sense)

PRECISION_CALLS(VorXTEdge, MBL_EDGE_set_precision, MBL_EDGE_ask_precision)
PRECISION_CALLS(VorXTVertex, MBL_VERTEX_set_precision, MBL_VERTEX_ask_precision)

int VorXTRegion::setSolid(bool trueOrFalse, int& error) {
    XTCall call(*this, "setSolid", given("trueOrFalse", trueOrFalse), reported(error));
    // The flag exists only in the store; the region object keeps no copy that would have to
    // follow.
    return call.outcome(error, MBL_REGION_set_solid(tagOf(this), trueOrFalse));
}

int VorXTRegion::getSolid(bool& trueOrFalse, int& error) const {
    XTCall call(*this, "getSolid", answered("trueOrFalse", trueOrFalse), reported(error));
    int solid = 0;
    // Written only on success, so after an error the caller's flag keeps its value. Any answer
    // other than 1 reads as not solid.
    if (!(error = MBL_REGION_ask_solid(tagOf(this), solid))) trueOrFalse = solid == 1;
    return call.status(!error);
}

int VorXTFin::setInterval(double i1, double i2, int& error) {
    return putInterval(*this, MBL_FIN_set_interval, i1, i2, error);
}

int VorXTFin::getInterval(double& i1, double& i2, int& error) const {
    XTCall call(*this, "getInterval", answered("i1", i1), answered("i2", i2), reported(error));
    double interval[2] = {};
    // Copied out only on success; a failed call leaves i1 and i2 alone, unlike the edge's version,
    // which always writes them.
    if (!(error = MBL_FIN_ask_interval(tagOf(this), interval))) i1 = interval[0], i2 = interval[1];
    return call.status(!error);
}

// Limits closer together than 1e-8 can be set, but getInterval then treats them as no interval.
int VorXTEdge::setInterval(double i1, double i2, int& error) {
    return putInterval(*this, MBL_EDGE_set_interval, i1, i2, error);
}

int VorXTEdge::getInterval(double& i1, double& i2, int& error) const {
    XTCall call(*this, "getInterval", answered("i1", i1), answered("i2", i2), reported(error));
    // Starting from zeros makes an interval the store did not fill look empty and so unknown. ends
    // is there only for the kernel call to fill; nothing reads it.
    double interval[2] = {}, ends[2][3];
    error = MBL_EDGE_ask_interval(tagOf(this), interval);
    // An interval of almost no length counts as not set: 0 and 0 is unknown, 2 and 5 is known.
    bool known = std::abs(interval[0] - interval[1]) >= 1e-8;
    // The kernel is asked only when the store gave no error and no usable interval, and only if
    // the tag is that of a kernel edge. Otherwise the store's answer stands.
    if (const int kernelEdge = kernelTagOf(this);
        !error && !known && isKernelEntityOfClass(kernelEdge, MB_CLASS_edge)) {
        error = MB_EDGE_ask_geometry(kernelEdge, true, ends, interval);
        // Set whatever the kernel answered, since the return below tests error as well.
        known = true;
    }
    // Written in any case. An edge without an interval in store or kernel gives two nearly equal
    // limits and status 0 while error is 0, so callers must check the status and not just error.
    i1 = interval[0], i2 = interval[1];
    return call.status(known && !error);
}

// The start and end spokes are separate slots, so setting one leaves the other in the mirror as it
// was.
int VorXTEdge::setStartSpoke(VorXTSpoke* spoke, int& error) {
    return start(*this).set("setStartSpoke", attachStart, spoke, error);
}
int VorXTEdge::setEndSpoke(VorXTSpoke* spoke, int& error) {
    return end(*this).set("setEndSpoke", attachEnd, spoke, error);
}
// Gives null with status 1 when the edge has no start spoke.
int VorXTEdge::getStartSpoke(VorXTSpoke*& spoke, int& error) const {
    return start(*this).get("getStartSpoke", spoke, error);
}
int VorXTEdge::getEndSpoke(VorXTSpoke*& spoke, int& error) const {
    return end(*this).get("getEndSpoke", spoke, error);
}
int VorXTEdge::setEntityId(int entityId, int& error) { return entityIdOf(*this).set(entityId, error); }
int VorXTEdge::getEntityId(int& entityId, int& error) const { return entityIdOf(*this).get(entityId, error); }
