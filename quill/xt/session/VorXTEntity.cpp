/*
 * Gives the kernel entity wrappers their name and print accessors and their equality tests. A test
 * compares fields its class holds and, except in VorXTFacade and VorXTLoop, also asks a base, up
 * through VorXTEntity to VorRefCounted. The first mismatch usually ends the chain. Regions,
 * shells, facades, edges, loops and fins held in lists are compared by number only.
 */
#include <quill/xt/VorXTEntity.h>

#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/geometry/GeometryClasses.h>
#include <quill/xt/session/XTCall.h>

#include <algorithm>

using namespace quill;

void VorXTEntity::setNameId(int nameId) {
    XTCall call(*this, "setNameId", given("nameId", nameId));
    part()->name = nameId;
}

int VorXTEntity::nameId() const { return XTCall(*this, "nameId").result(part()->name); }
int VorXTEntity::isPrinted() const { return XTCall(*this, "isPrinted").result<int>(part()->printed); }

// Equality. Each class compares what it holds itself, and then asks its base.

namespace {

// The qualified call picks Base's operator by name; a plain a == b would come back to T's own
// operator and could recurse without end.
template <class Base, class T> bool equalAs(const T& a, const T& b) { return a.Base::operator==(b); }

/// With the journal's entry, inside which the base is asked.
template <class Base, class T> int compare(const T& a, const char* parameter, const T& b, bool same = true) {
    // Opened before the base is asked, so the base's entry falls inside this one. The caller has
    // already worked out same by then, and if it is false the base is not asked at all.
    XTCall call(a, "operator==", given(parameter, b));
    return call.result<int>(same && equalAs<Base>(a, b));
}

template <class T> int compareTopology(const T& a, const T& b, bool same) {
    return compare<VorXTTopology>(a, "rhs", b, same);
}

template <class T> bool sameChildren(const T& a, const T& b) {
    return geometryOf(a).curve == geometryOf(b).curve && geometryOf(a).surface == geometryOf(b).surface;
}

template <class T> bool sameKind(const T& a, const T& b) {
    return geometryOf(a).xtType == geometryOf(b).xtType;
}

} // namespace

// The tag, name and print flag all have to match, so two wrappers with the same tag still differ
// if only one has been renamed.
int VorXTEntity::operator==(const VorXTEntity& other) const {
    const _VorXTEntity &a = *part(), &b = *other.part();
    return compare<VorRefCounted>(*this, "otherEntity", other,
                                  a.tag() == b.tag() && a.name == b.name && a.printed == b.printed);
}

int VorXTTopology::operator==(const VorXTTopology& other) const {
    XTCall call(*this, "operator==", given("otherTopology", other));
    return call.status(equalAs<VorXTEntity>(*this, other));
}

// Two bodies with two regions each pass the first step whatever the regions hold; flags, tolerance
// and the base then decide.
int VorXTBody::operator==(const VorXTBody& other) const {
    const _VorXTBody &a = impl(*this), &b = impl(other);
    return compareTopology(*this, other,
                           a.regions.size() == b.regions.size() && a.flags == b.flags &&
                               a.tolerance == b.tolerance);
}

int VorXTRegion::operator==(const VorXTRegion& other) const {
    return compareTopology(*this, other, impl(*this).shells.size() == impl(other).shells.size());
}

// No entry of its own is opened here; the first one comes from VorXTTopology, and only if the
// sizes and the vertex match.
int VorXTShell::operator==(const VorXTShell& other) const {
    const _VorXTShell &a = impl(*this), &b = impl(other);
    return a.facades.size() == b.facades.size() && a.edges.size() == b.edges.size() && a.vertex == b.vertex &&
           equalAs<VorXTTopology>(*this, other);
}

// Only the face is compared. The base is not asked, so tag, name and print flag play no part.
int VorXTFacade::operator==(const VorXTFacade& other) const {
    return XTCall(*this, "operator==", given("rhs", other)).result<int>(impl(*this).face == impl(other).face);
}

// Loops count by number, while attribs must match one by one in the same order.
int VorXTFace::operator==(const VorXTFace& other) const {
    const _VorXTFace &a = impl(*this), &b = impl(other);
    return compareTopology(*this, other,
                           a.id == b.id && a.loops.size() == b.loops.size() && a.surface == b.surface &&
                               std::ranges::equal(a.attribs, b.attribs));
}

int VorXTLoop::operator==(const VorXTLoop& other) const {
    return XTCall(*this, "operator==", given("rhs", other))
        .result<int>(impl(*this).fins.size() == impl(other).fins.size());
}

int VorXTFin::operator==(const VorXTFin& other) const {
    const _VorXTFin &a = impl(*this), &b = impl(other);
    return compareTopology(*this, other, a.edge == b.edge && a.curve == b.curve);
}

int VorXTEdge::operator==(const VorXTEdge& other) const {
    const _VorXTEdge &a = impl(*this), &b = impl(other);
    return compareTopology(*this, other,
                           a.id == b.id && a.start == b.start && a.end == b.end && a.curve == b.curve);
}

int VorXTSpoke::operator==(const VorXTSpoke& other) const {
    return impl(*this).vertex == impl(other).vertex && equalAs<VorXTTopology>(*this, other);
}

int VorXTVertex::operator==(const VorXTVertex& other) const {
    return compareTopology(*this, other, impl(*this).point == impl(other).point);
}

int VorXTGeometry::operator==(const VorXTGeometry& other) const { return equalAs<VorXTEntity>(*this, other); }

int VorXTCurve::operator==(const VorXTCurve& other) const {
    return compare<VorXTGeometry>(*this, "otherCurve", other, sameKind(*this, other));
}

int VorXTSurface::operator==(const VorXTSurface& other) const {
    return compare<VorXTGeometry>(*this, "otherSurface", other, sameKind(*this, other));
}

// Both macros test the curve and surface fields before the base. This one opens a journal entry
// and SILENT does not, though the base may still open its own.
#define JOURNALED(Class, Base, parameter)                                                                    \
    int Class::operator==(const Class& other) const {                                                        \
        return compare<Base>(*this, parameter, other, sameChildren(*this, other));                           \
    }
#define SILENT(Class, Base)                                                                                  \
    int Class::operator==(const Class& other) const {                                                        \
        return sameChildren(*this, other) && equalAs<Base>(*this, other);                                    \
    }

// The second argument decides what is tested next. For two circles that means the curve and
// surface fields, then the type codes in VorXTCurve, then tag, name and print flag in VorXTEntity.
// Naming VorXTGeometry goes on to the entity test without comparing type codes.
JOURNALED(VorXTPoint, VorXTGeometry, "otherPoint")
JOURNALED(VorXTBCurve, VorXTCurve, "otherCurve")
JOURNALED(VorXTCircle, VorXTCurve, "otherCurve")
JOURNALED(VorXTEllipse, VorXTCurve, "otherCurve")
JOURNALED(VorXTICurve, VorXTCurve, "otherCurve")
JOURNALED(VorXTLine, VorXTCurve, "otherCurve")
JOURNALED(VorXTPolyline, VorXTCurve, "otherCurve")
JOURNALED(VorXTBSurf, VorXTGeometry, "otherSurface")
JOURNALED(VorXTCone, VorXTGeometry, "otherSurface")
JOURNALED(VorXTCylinder, VorXTSurface, "otherSurface")
JOURNALED(VorXTOffset, VorXTSurface, "otherSurface")
JOURNALED(VorXTPlane, VorXTSurface, "otherSurface")
JOURNALED(VorXTSwept, VorXTSurface, "otherSurface")
JOURNALED(VorXTTorus, VorXTSurface, "otherSurface")
SILENT(VorXTSPCurve, VorXTCurve)
SILENT(VorXTBlendSurf, VorXTSurface)
SILENT(VorXTSphere, VorXTSurface)
SILENT(VorXTSpun, VorXTSurface)
