/*
 * Builds small surfaces and curves with known control data for the geometry and tessellation tests
 * to run on. Frame supplies a tilted axis system, wave and hill supply the free-form shapes, and
 * the list functions at the end combine these with analytic shapes into named entries that a test
 * can loop over and print. The builders are templates on the number type, so the same shapes can
 * be had in float and in double.
 */
#pragma once

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>

#include <numbers>

// Surfaces and curves of every kind, each with a range that lies somewhere in the middle.
namespace shapes {

using std::numbers::pi;

template <class T> struct Named {
    const char* name;
    Jt::SharedPtr<T> shape;
};

/// A slanted frame away from the origin.
template <class T> struct Frame {
    JtVec3<T> x, z, at;
    // x is assigned in the body because members are initialised in the order of their declaration,
    // x before z, and the cross product needs a finished z. It comes out along (3, 0, -1), at
    // right angles to z.
    Frame() : z(unit(JtVec3<T>(1, 2, 3))), at(4, -2, 7) { x = unit(cross(JtVec3<T>(0, 1, 0), z)); }
};

template <class T> Jt::SharedPtr<Jt::NURBSXYZCurve<T>> wave(bool rational, bool flat = false) {
    auto curve = Jt::make<Jt::NURBSXYZCurve<T>>();
    const T knots[] = {2, 2, 2, 2, 3, 5, 5, 5, 5};
    std::vector<T> points;
    const T control[][4] = {{1, 0, 0, 1}, {2, 1, 0, 2}, {2, 2, 1, .5}, {3, 1, 2, 1.5}, {4, 1, 3, 1}};
    for (const auto& [x, y, height, w] : control) {
        const T z = flat ? 0 : height;
        // Rational points are stored with their weight multiplied in: (2, 1, 0) with weight 2 goes
        // in as (4, 2, 0, 2). The nine knots are five points plus degree three plus one.
        if (rational)
            points.insert(points.end(), {x * w, y * w, z * w, w});
        else
            points.insert(points.end(), {x, y, z});
    }
    curve->set(3, 5, knots, points.data(), rational ? 4 : 3);
    return curve;
}

template <class T> Jt::SharedPtr<Jt::NURBSSurface<T>> hill(bool rational) {
    auto surface = Jt::make<Jt::NURBSSurface<T>>();
    const T uKnots[] = {0, 0, 0, 1, 2, 2, 2}, vKnots[] = {-1, -1, -1, -1, 1, 1, 1, 1};
    std::vector<T> points;
    // u runs fastest: i counts along the direction of degree two, whose parameters go from 0 to 2,
    // and j along the cubic one, from -1 to 1.
    for (int j = 0; j < 4; ++j)
        for (int i = 0; i < 4; ++i) {
            const T w = rational ? T(1 + .3 * ((i + 2 * j) % 3)) : T(1);
            const T height = T((i == 1 || i == 2) && (j == 1 || j == 2) ? 1.5 : 0.2 * i);
            points.insert(points.end(), {T(i) * w, T(j) * w, height * w});
            if (rational) points.push_back(w);
        }
    surface->set(2, 3, 4, 4, uKnots, vKnots, points.data(), rational ? 4 : 3);
    return surface;
}

template <class T, class S> Named<Jt::Surface<T>> ranged(const char* name, S* surface, Jt::UVBox<T> range) {
    // S is the concrete type, whose range is set before the raw pointer passes into the shared
    // pointer of the entry.
    surface->range = range;
    return {name, surface};
}

template <class T> std::vector<Named<Jt::Surface<T>>> surfaces() {
    const auto [x, z, at] = Frame<T>();
    using Box = Jt::UVBox<T>;
    return {
        ranged<T>("plane", new Jt::Plane<T>(x, z, at), Box({-2, 1}, {3, 4})),
        ranged<T>("cylinder", new Jt::Cylinder<T>(x, z, at, 2), Box({T(-pi), -1}, {1, 3})),
        ranged<T>("widening cone", new Jt::Cone<T>(x, z, at, 2, T(.3)), Box({T(.5), -1}, {4, 3})),
        ranged<T>("narrowing cone", new Jt::Cone<T>(x, z, at, 2, T(-.4)), Box({T(.5), 1}, {6, 3})),
        ranged<T>("sphere", new Jt::Sphere<T>(x, z, at, 3), Box({1, T(-1.2)}, {5, 1})),
        ranged<T>("torus", new Jt::Torus<T>(x, z, at, 5, 2), Box({1, -2}, {4, 2})),
        {"spun surface", new Jt::SpunSurface<T>(wave<T>(false, true), {0, -1, 0}, {1, 0, 0}, T(2.5))},
        {"swept surface", new Jt::SweptSurface<T>(wave<T>(true), {0, 0, 1}, 3)},
        {"spline surface", hill<T>(false)},
        {"rational spline surface", hill<T>(true)},
    };
}

template <class T> std::vector<Named<Jt::XYZCurve<T>>> xyzCurves() {
    const auto [x, z, at] = Frame<T>();
    return {
        {"line", new Jt::XYZLine<T>(at, x, T(-1), T(2))},
        {"circle", new Jt::XYZCircle<T>(x, z, at, 2, 1, 4)},
        {"ellipse", new Jt::XYZEllipse<T>(x, z, at, 3, 2, 1, 4)},
        {"spline", wave<T>(false)},
        {"rational spline", wave<T>(true)},
    };
}

template <class T> std::vector<Named<Jt::UVCurve<T>>> uvCurves() {
    auto line = Jt::make<Jt::UVLine<T>>();
    line->setStart({1, 2});
    line->setDirection(unit(JtVec2<T>(3, -1)));
    const T range[2] = {2, 5};
    line->setParamRange(range);
    auto spline = Jt::make<Jt::NURBSUVCurve<T>>();
    const T knots[] = {0, 0, 0, 1, 3, 3, 3}, points[] = {0, 0, 1, 2, 4, 2, 3, 1, 1, 4, 0, 1};
    spline->set(2, 4, knots, points, 3);
    return {
        {"line", line},
        {"line between points", new Jt::UVLine<T>({1, 2}, {3, 5})},
        {"circle", new Jt::UVCircle<T>({1, 2}, {0, 1}, 2, false, T(.5), 3)},
        {"spline", spline},
    };
}

} // namespace shapes
