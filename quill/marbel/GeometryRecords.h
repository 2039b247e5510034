#pragma once

#include <array>
#include <vector>

// Geometry as the store takes it and gives it back. Lengths are metres, angles radians, directions of
// length 1. Knots are distinct and have multiplicities; they may be unclamped. Rational points are (wx, wy,
// wz, w), and `dimension` counts the weight. The control points of a surface run through v first.

using MBL_vector = std::array<double, 3>;

struct MBL_point {
    MBL_vector position{};
};

struct MBL_line {
    MBL_vector location{}, direction{};
};
struct MBL_circle {
    MBL_vector location{}, axis{}, reference{};
    double radius = 0;
};
struct MBL_ellipse {
    MBL_vector location{}, axis{}, reference{};
    double radius1 = 0, radius2 = 0;
};
struct MBL_bcurve {
    int degree = 0, numCtlPts = 0, dimension = 0;
    bool rational = false;
    std::vector<double> ctlPts;
    int code1 = 8650;
    int numKnots = 0;
    std::vector<int> knotMult;
    std::vector<double> knots;
    int code2 = 8500;
    bool periodic = false, closed = false;
    int code3 = 8550;
};
struct MBL_pline {
    int numPoints = 0;
    std::vector<double> points;
    bool closed = false;
    double baseParameter = 0;
};
/// `curve` runs in the parameters of `surface`: x and y of a line, circle or ellipse are u and v.
struct MBL_spcurve {
    int surface = 0, curve = 0;
};

struct MBL_plane {
    MBL_vector location{}, axis{}, reference{};
};
struct MBL_cyl {
    MBL_vector location{}, axis{}, reference{};
    double radius = 0;
};
struct MBL_cone {
    MBL_vector location{}, axis{}, reference{};
    double radius = 0, halfAngle = 0;
};
struct MBL_sphere {
    MBL_vector location{}, axis{}, reference{};
    double radius = 0;
};
struct MBL_torus {
    MBL_vector location{}, axis{}, reference{};
    double majorRadius = 0, minorRadius = 0;
};
struct MBL_bsurf {
    int uDegree = 0, vDegree = 0, uNumCtlPts = 0, vNumCtlPts = 0, dimension = 0;
    bool rational = false;
    std::vector<double> ctlPts;
    int code1 = 8700;
    int uNumKnots = 0, vNumKnots = 0;
    std::vector<int> uKnotMult, vKnotMult;
    std::vector<double> uKnots, vKnots;
    int code2 = 8500, code3 = 8500;
    bool uPeriodic = false, vPeriodic = false, uClosed = false, vClosed = false;
    int code4 = 8550, code5 = 8600;
};
struct MBL_offset {
    int surface = 0;
    double distance = 0;
};
struct MBL_spun {
    int curve = 0;
    MBL_vector location{}, axis{};
};
struct MBL_swept {
    int curve = 0;
    MBL_vector direction{};
};
