/*
 * Writes points, curves and surfaces as readable text. The dumps fetch the plain numbers behind an
 * entity, and shared helpers print knots and control points, so curves and surfaces come out in
 * the same form. dumpToFile opens the stream, lets a callback fill it, and turns the outcome into
 * 1 or 0.
 */
#include <quill/brep/Dump.h>

#include <quill/brep/geometry/Nurbs.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>

#include <locale>

namespace quill {
namespace {

// With direction "U" and knots 0 0 1 1 this gives "NumUKnots: 4" and "UKnotVector: { 0 0 1 1 }". A
// null array prints NULL in the braces, while the count still shows.
void dumpKnots(std::ostream& out, const char* direction, int count, const double* knots) {
    out << "Num" << direction << "Knots: " << count << "\n"
        << direction << "KnotVector: { " << (knots ? "" : "NULL");
    for (int i = 0; i < count && knots; ++i) out << knots[i] << " ";
    out << "}\n";
}

void dumpPoints(std::ostream& out, std::size_t count, int dimension, const double* values) {
    out << "NumCoordsPerPt: " << dimension << "\nControlPoints: {\n" << (values ? "" : "NULL\n");
    // The pointer moves on through the rows, so count 2 with dimension 3 reads six numbers and
    // prints two lines of three.
    for (std::size_t i = 0; i < count && values; ++i) {
        for (int c = 0; c < dimension; ++c) out << *values++ << " ";
        out << "\n";
    }
    out << "}\n";
}

void dumpCurve(std::ostream& out, const CurveData& data) {
    out << "Degree: " << data.degree << "\n";
    dumpKnots(out, "", data.numKnots(), data.knots);
    out << "NumCtrlPts: " << data.count << "\n";
    dumpPoints(out, data.count, data.dimension, data.points);
}

} // namespace

void dump(std::ostream& out, const VorPoint& point) {
    const JtVec3d p = positionOf(point);
    out << "VorPoint {\n\txyz coordinates: "
        << " " << p[0] << " " << p[1] << " " << p[2] << "} VorPoint\n";
}

void dump(std::ostream& out, const VorUVCurve& curve) {
    out << "VorUVCurve {\n";
    dumpCurve(out, dataOf(impl(curve).core));
    out << "} #end VorUVCurve\n";
}

void dump(std::ostream& out, const VorXYZCurve& curve) {
    out << "VorXYZCurve { " << curve.index() << "\nCurve Type " << JtBrepNURBSXYZCurve::classTypeID().name()
        << "\n";
    dumpCurve(out, dataOf(impl(curve).core));
    out << "} #end VorXYZCurve\n";
}

void dump(std::ostream& out, const VorSurface& surface) {
    // The cast is unchecked: the surface must be a _VorNURBSSurface.
    const SurfaceData data = dataOf(static_cast<const _VorNURBSSurface&>(surface).core);
    out << "VorNURBSSurface { " << surface.index()
        << "\nSurface Type: " << JtBrepNURBSSurface::classTypeID().name() << "\nUDegree: " << data.degree[0]
        << "\nVDegree: " << data.degree[1] << "\n";
    for (int d = 0; d < 2; ++d) dumpKnots(out, d ? "V" : "U", data.numKnots(d), data.knots[d]);
    out << "NumUCtrlPts: " << data.count[0] << "\nNumVCtrlPts: " << data.count[1] << "\n";
    dumpPoints(out, data.numPoints(), data.dimension, data.points);
    out << "} #end VorNURBSSurface\n";
}

int dumpToFile(const char* heading, const VorString& name, const std::function<void(std::ostream&)>& write) {
    std::ofstream out;
    // Keeps the decimal point a dot whatever the program's global locale is.
    out.imbue(std::locale::classic());
    if (openFileStream(out, core(name))) {
        write(out);
        out.close();
        // Tested after close, because buffered text may fail to reach the disk only then. A failed
        // open ends at the same warning.
        if (out) return 1;
    }
    post(VorInfo::VorWARN, heading, "Unable to write '", name, "'.\n");
    return 0;
}

} // namespace quill
