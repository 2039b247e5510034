/*
 * Builds a set of advanced primitives from fixed numbers, hangs it on a part, and turns such a set
 * back into plain text. Small helpers make curves, the curves are chained into loops and profiles,
 * and these go into the definitions that the set receives. The way back asks the part for its set,
 * reads each definition and its curves through their getters, and then lists the materials with
 * the handles they lie on. The two ways share only the part, and what ties them together is the
 * handle, which is the number of a primitive in its set.
 */
#pragma once

#include <quill/quill.h>

#include <array>
#include <cmath>
#include <numbers>
#include <sstream>
#include <string>
#include <vector>

// Advanced primitives of every kind on a part.

namespace content {
namespace advPrims {

using F = VorEntityFactory;
using Point = std::array<double, 2>;
inline constexpr double pi = std::numbers::pi, origin[] = {1, 2, 3}, xAxis[] = {1, 0, 0}, zAxis[] = {0, 0, 1};

inline VorAdvPrimLine* line(Point start, Point end) { return F::createAdvPrimLine(start.data(), end.data()); }
// The radius follows from the two points, and the sign of the angle, in radians, gives the
// direction. Around (2, 0) from (1, 0), -pi / 2 runs clockwise and ends at (2, 1).
inline VorAdvPrimCircle* arc(Point center, Point start, double angle) {
    return F::createAdvPrimCircle(center.data(), start.data(), angle);
}
inline VorAdvPrimNURBSCurve* nurbs(int degree, std::vector<double> knots, std::vector<double> points,
                                   int coordinates = 2) {
    // The points lie flat in one array, so 8 values with 2 coordinates, or 12 with 3, make 4
    // poles. The knots are handed over without a length: there must be poles + degree + 1 of them.
    VorAdvPrimNURBSCurve* curve = F::createAdvPrimNURBSCurve(degree, int(points.size()) / coordinates);
    curve->setKnots(knots.data());
    curve->setControlPoints(points.data(), coordinates);
    return curve;
}

// The initializer list holds the curves until the loop has added them all. Their order is the
// order of the chain, so each curve should begin where the one before it ends.
template <class List>
VorEntityPtr<List> chain(List* list, std::initializer_list<VorEntityPtr<VorAdvPrimCurve>> curves) {
    for (VorAdvPrimCurve* curve : curves) list->addChild(curve);
    return list;
}
// Runs counterclockwise from the low corner and closes there.
inline VorEntityPtr<VorAdvPrimLoop> square(double low, double high) {
    return chain(F::createAdvPrimLoop(), {line({low, low}, {high, low}), line({high, low}, {high, high}),
                                          line({high, high}, {low, high}), line({low, high}, {low, low})});
}

/// One of each kind that has a creator, in the order of their type ids
inline std::vector<VorEntityPtr<VorAdvPrimDef>> everyKind(const double* x = xAxis, const double* z = zAxis) {
    const double top[] = {0.5, 0, 2}, path[] = {0, 1, 4}, point[] = {-1, 0, 0}, up[] = {0, 1, 0};
    // The circle of radius 0.5 lies inside the square from 1 to 4, and its negative angle takes it
    // round the opposite way.
    const auto withLoops = [](VorAdvPrimAreaBaseDef* def) {
        def->addChild(square(1, 4));
        def->addChild(chain(F::createAdvPrimLoop(), {arc({2.5, 2.5}, {3, 2.5}, -2 * pi)}));
        return def;
    };
    // The line and the arc lead from (1, -1) through (1, 0) to (2, 1), so the last curve has to
    // start at (2, 1) to keep the profile connected.
    const auto withProfile = [](VorAdvPrimProfileBaseDef* def, VorAdvPrimCurve* last) {
        def->setProfile(
            chain(F::createAdvPrimProfile(), {line({1, -1}, {1, 0}), arc({2, 0}, {1, 0}, -pi / 2), last}));
        return def;
    };
    // Seven knots suit 4 poles of degree 2. The threefold ends make a curve start on its first
    // pole and end on its last. Both curves below have the same poles: divided by its third
    // number, 6, 2, 2 gives (3, 1).
    const std::vector<double> knots = {0, 0, 0, 0.5, 1, 1, 1};
    return {F::createAdvPrimBox(origin, x, z, top, 1, 2, 3, 4, 1),
            F::createAdvPrimCone(origin, x, z, 0, 0.3, 2, 1),
            F::createAdvPrimSphere(origin, x, z, 2, -0.5, pi / 2, 0),
            F::createAdvPrimCylinder(origin, x, z, 0.1, 5, 1),
            F::createAdvPrimCylinderPipe(origin, x, z, 2, 1, 3, 0),
            F::createAdvPrimTorus(origin, x, z, 3, 1, 2, 1),
            F::createAdvPrimTorusPipe(origin, x, z, 4, 2, 1, 3, 1),
            F::createAdvPrimDisk(origin, x, z, 7),
            F::createAdvPrimRing(origin, x, z, 7, 6),
            withLoops(F::createAdvPrimArea(origin, x, z)),
            withLoops(F::createAdvPrimExtrudedArea(origin, x, z, path, 1)),
            withLoops(F::createAdvPrimRevolvedArea(origin, x, z, point, up, 2, 1)),
            withProfile(F::createAdvPrimExtrudedProfile(origin, x, z, path),
                        nurbs(2, knots, {2, 1, 3, 1, 3, 2, 4, 2})),
            withProfile(F::createAdvPrimRevolvedProfile(origin, x, z, point, up, 2 * pi),
                        nurbs(2, knots, {2, 1, 1, 6, 2, 2, 3, 2, 1, 4, 2, 1}, 3))};
}

inline std::string numbers(const double* values, int count) {
    std::ostringstream out;
    // Rounds to five decimals, so that -pi / 2 reads -1.5708. Adding 0.0 turns a negative zero
    // into a plain one; otherwise a tiny negative value would be written as "-0".
    for (int i = 0; i < count; ++i) out << " " << std::round(values[i] * 1e5) / 1e5 + 0.0;
    return out.str();
}

inline std::string text(const VorAdvPrimCurveList& list) {
    std::string out;
    VorAdvPrimCurve* curve = nullptr;
    // Ends at the first index for which there is no child, so an empty list gives " ( )".
    for (int i = 0; list.getChild(curve, i); ++i) {
        double v[5];
        if (curve->isOfType(VorEntity::VorADVPRIMLINE)) {
            static_cast<VorAdvPrimLine*>(curve)->getInternals(v, v + 2);
            out += " line" + numbers(v, 4);
        } else if (curve->isOfType(VorEntity::VorADVPRIMCIRCLE)) {
            static_cast<VorAdvPrimCircle*>(curve)->getInternals(v, v + 2, v[4]);
            out += " arc" + numbers(v, 5);
        } else {
            // Whatever is neither line nor circle is taken for a NURBS curve, without a check.
            int degree = 0, numKnots = 0, numPoints = 0, coordinates = 0;
            double *knots = nullptr, *points = nullptr;
            static_cast<VorAdvPrimNURBSCurve*>(curve)->getInternals(degree, numKnots, numPoints, knots,
                                                                    points, coordinates);
            out += " knots" + numbers(knots, numKnots) + " points" + numbers(points, numPoints * coordinates);
            // The getter hands out arrays that the caller must release, with the toolkit's own
            // function and only after they are written.
            F::deleteMemory(knots);
            F::deleteMemory(points);
        }
    }
    return " (" + out + " )";
}

/// Its class, its placement, its values, whether it is capped, and its curves
inline std::string text(const VorAdvPrimDef& def) {
    // Everything starts at zero because each kind fills only its own share: a disk sets v[0]
    // alone, while a box needs all seven, three for its point and four single values.
    double place[9] = {}, v[7] = {}, *const o = place, *const x = place + 3, *const z = place + 6;
    int capped = 0;
    VorEntityList* loops = nullptr;
    VorAdvPrimProfile* profile = nullptr;
    if (auto* d = dynamic_cast<const VorAdvPrimBoxDef*>(&def))
        d->getInternals(o, x, z, v, v[3], v[4], v[5], v[6], capped);
    if (auto* d = dynamic_cast<const VorAdvPrimConeDef*>(&def))
        d->getInternals(o, x, z, v[0], v[1], v[2], capped);
    if (auto* d = dynamic_cast<const VorAdvPrimSphereDef*>(&def))
        d->getInternals(o, x, z, v[0], v[1], v[2], capped);
    if (auto* d = dynamic_cast<const VorAdvPrimCylinderDef*>(&def))
        d->getInternals(o, x, z, v[0], v[1], capped);
    if (auto* d = dynamic_cast<const VorAdvPrimCylinderPipeDef*>(&def))
        d->getInternals(o, x, z, v[0], v[1], v[2], capped);
    if (auto* d = dynamic_cast<const VorAdvPrimTorusDef*>(&def))
        d->getInternals(o, x, z, v[0], v[1], v[2], capped);
    if (auto* d = dynamic_cast<const VorAdvPrimTorusPipeDef*>(&def))
        d->getInternals(o, x, z, v[0], v[1], v[2], v[3], capped);
    if (auto* d = dynamic_cast<const VorAdvPrimDiskDef*>(&def)) d->getInternals(o, x, z, v[0]);
    if (auto* d = dynamic_cast<const VorAdvPrimRingDef*>(&def)) d->getInternals(o, x, z, v[0], v[1]);
    if (auto* d = dynamic_cast<const VorAdvPrimAreaDef*>(&def)) d->getInternals(o, x, z, loops);
    if (auto* d = dynamic_cast<const VorAdvPrimExtrudedAreaDef*>(&def))
        d->getInternals(o, x, z, v, capped, loops);
    if (auto* d = dynamic_cast<const VorAdvPrimRevolvedAreaDef*>(&def))
        d->getInternals(o, x, z, v, v + 3, v[6], capped, loops);
    if (auto* d = dynamic_cast<const VorAdvPrimExtrudedProfileDef*>(&def))
        d->getInternals(o, x, z, v, profile);
    if (auto* d = dynamic_cast<const VorAdvPrimRevolvedProfileDef*>(&def))
        d->getInternals(o, x, z, v, v + 3, v[6], profile);
    if (auto* d = dynamic_cast<const VorAdvPrimNullDef*>(&def)) d->getInternals(capped);

    // Cuts the zeros at the end, which are mostly slots that the kind doesn't fill. Zeros before
    // another value stay: a cone with 0, 0.3 and 2 keeps all three.
    int used = 7;
    while (used > 0 && v[used - 1] == 0) --used;
    std::ostringstream out;
    out << def.typeIDName() << numbers(place, 9) << " :" << numbers(v, used) << " / " << capped;
    // Stays null for kinds without loops, hence the test in the loop condition.
    const VorEntityPtr<VorEntityList> list = loops;
    for (int i = 0; list && i < list->length(); ++i) out << text(*static_cast<VorAdvPrimLoop*>((*list)[i]));
    if (profile) out << text(*profile);
    return out.str();
}

inline VorEntityPtr<VorMaterial> paint(const char* name, float red) {
    const VorEntityPtr<VorMaterial> material = F::createMaterial();
    const float color[] = {red, 0.5f, 0.25f, 1};
    material->setDiffuseColor(color, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE,
                              VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    material->setName(name);
    return material;
}

} // namespace advPrims

inline void addAdvPrims(VorPart& part, const double* xAxis = advPrims::xAxis,
                        const double* zAxis = advPrims::zAxis) {
    VorAdvPrimSet* set = VorEntityFactory::createAdvPrimSet();
    part.setAdvPrim(set);
    const VorEntityPtr<VorMaterial> paints[] = {advPrims::paint("primer", 0.75f),
                                                advPrims::paint("zinc", 0.125f)};
    // The vector keeps the definitions alive while the loop uses plain pointers to them.
    for (VorAdvPrimDef* def : advPrims::everyKind(xAxis, zAxis)) {
        VorAdvPrimHandle handle = 0;
        // The handle counts only once the primitive has been added, so that call comes first.
        // Handles 0, 3, 6 get the first paint, 1, 4, 7 the second, and 2, 5, 8 none.
        if (set->addPrimitive(def, handle) && handle % 3 < 2) set->addAttrib(handle, paints[handle % 3]);
    }
}

inline std::string describeAdvPrims(VorPart& part) {
    VorAdvPrimSet* set = nullptr;
    part.getAdvPrim(set);
    if (!set) return {};
    std::ostringstream out;
    VorEntityPtr<VorAdvPrimDef> def;
    // Takes handles as running from 0 without gaps. One without a definition still gets its line,
    // so the lines stay in step with the handles.
    for (int handle = 0; handle < set->numPrimitives(VorEntity::VorADVPRIMDEF); ++handle)
        out << (set->getPrimitive(VorAdvPrimHandle(handle), def) ? advPrims::text(*def) : "no definition")
            << "\n";
    for (int i = 0; i < set->numAttribs(); ++i) {
        VorEntityPtr<VorAttrib> attrib;
        float* color = nullptr;
        int count = 0;
        VorAdvPrimHandle* handles = nullptr;
        set->getAttrib(i, attrib);
        set->getAttribPrims(i, count, handles);
        // The cast is unchecked and relies on the set carrying materials only, as addAdvPrims
        // gives it.
        static_cast<VorMaterial&>(*attrib).getDiffuseColor(color);
        out << "'" << attrib->name() << "' " << color[0] << " on";
        for (int k = 0; k < count; ++k) out << " " << handles[k];
        out << "\n";
        // Both arrays are made anew for each attribute and belong to this loop, so they are
        // released in every pass.
        VorEntityFactory::deleteMemory(color);
        VorEntityFactory::deleteMemory(handles);
    }
    return out.str();
}

} // namespace content
