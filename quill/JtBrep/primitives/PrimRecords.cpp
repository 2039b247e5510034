/*
 * Writes primitives to a stream and reads them back, checking the numbers on the way in. Fields
 * carry no tags, so a reader must take them in the very order and types in which its writer put
 * them. The kind isn't part of what is written here: the caller passes it to readPrimitive, which
 * chooses the reader by it. Area, extruded and revolved primitives start with the same section,
 * and the latter two add fields of their own.
 */
#include <quill/JtBrep/primitives/PrimRecords.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/NurbsCurves.h>
#include <quill/JtBrep/primitives/AnalyticPrimitive.h>
#include <quill/JtBrep/primitives/LoopPrimitives.h>
#include <quill/JtBrep/primitives/NullPrimitive.h>
#include <quill/tarn/base/streams/JtBaseDataStream.h>

// How primitives stand in a file; each writer beside its reader.

namespace Jt {
namespace {

// Directions and frames

constexpr double roughly = 1e-6; // what is further off than that was no unit vector, or no right angle

void writeUnitVector(JtBaseDataStream& out, const JtVec3d& v) {
    out.writeVec2d({v[0], v[1]});
    // The length is known to be 1, so of z only the sign is needed; a z of 0 is written as not
    // positive.
    out.write(static_cast<unsigned char>(v[2] > 0));
}

JtVec3d readUnitVector(JtBaseDataReader& in) {
    const JtVec2d flat = in.readVec2d();
    // What x and y leave over is the square of z: 0.6 and 0 leave 0.64, so z is 0.8 or -0.8.
    // Rounding can push the rest slightly below 0, which must not reach the root.
    const double rest = 1 - dot(flat, flat), z = rest < 1e-15 ? 0 : std::sqrt(rest);
    // A NaN fails this comparison as well, and so raises.
    require(rest > -roughly, JtCORRUPT_FILE);
    // Subtracting from 0 gives a plain 0 where a minus sign would give -0.
    return unit(JtVec3d(flat[0], flat[1], in.readByte() ? z : 0 - z));
}

// Only two axes are written, z before x; readFrame relies on that order.
void writeFrame(JtBaseDataStream& out, const PrimFrame& frame) {
    out.writeVec3d(frame.origin);
    writeUnitVector(out, frame.zAxis);
    writeUnitVector(out, frame.xAxis);
}

PrimFrame readFrame(JtBaseDataReader& in) {
    PrimFrame frame;
    frame.origin = in.readVec3d();
    frame.zAxis = readUnitVector(in);
    frame.xAxis = readUnitVector(in);
    require(std::abs(dot(frame.xAxis, frame.zAxis)) < roughly, JtCORRUPT_FILE);
    // The z parts come back from a root and are slightly off, so the axes are made exactly square
    // again. This comes after the check, which would otherwise find nothing to refuse.
    orthonormalizeFrame(frame);
    return frame;
}

// Curves

enum CurveKind : unsigned char { UV_NURBS, UV_LINE, UV_CIRCLE };

// The knots at each end, which are all equal, stand there once.
void writeNurbs(JtBaseDataStream& out, const NURBSUVCurve<double>& curve) {
    int degree = 0, count = 0, dimension = 0;
    const double *knots = nullptr, *values = nullptr;
    curve.getInternals(degree, count, knots, values, dimension);
    for (const int number : {degree, count, dimension}) out.write(number);
    // From knot number degree to knot number count, both included. With degree 3 and 5 points that
    // is knots 3 to 5 of 9: three are written, and readNurbs adds three at each end.
    out.writeVecd({knots + degree, knots + count + 1});
    out.writeVecd({values, values + std::ptrdiff_t(count) * dimension});
}

PrimCurve readNurbs(JtBaseDataReader& in) {
    // Separate declarations are evaluated from left to right. Arguments of one call have no fixed
    // order, so two reads must not stand in the same call.
    const int degree = in.readInt(), count = in.readInt(), dimension = in.readInt();
    JtVec<double> knots = in.readVecd();
    const JtVec<double> values = in.readVecd();
    // The order of the tests matters: count > degree comes before the subtraction, which could
    // otherwise turn negative and wrap in the cast. It also ensures at least two knots, so front()
    // and back() exist.
    require(NurbsBase::validDegree(degree) && count > degree && (dimension == 2 || dimension == 3) &&
                knots.size() == std::size_t(count - degree) + 1 &&
                values.size() == std::size_t(count) * std::size_t(dimension),
            JtCORRUPT_FILE);
    // Copies, because inserting may move the knots that references would point to.
    const double first = knots.front(), last = knots.back();
    knots.insert(knots.begin(), std::size_t(degree), first);
    knots.insert(knots.end(), std::size_t(degree), last);
    const auto curve = make<NURBSUVCurve<double>>();
    curve->set(degree, count, knots.data(), values.data(), dimension);
    return curve;
}

void writeCurve(JtBaseDataStream& out, const UVCurve<double>& curve) {
    // The kind goes ahead of the curve as one byte. Its number comes from the order in CurveKind,
    // so a new kind belongs at the end, or records already written would be misread.
    const auto begin = [&](CurveKind kind) { out.write(static_cast<unsigned char>(kind)); };
    if (const auto* line = as<UVLine<double>>(&curve)) {
        begin(UV_LINE);
        out.writeVec2d(line->start());
        out.writeVec2d(line->end());
    } else if (const auto* circle = as<UVCircle<double>>(&curve)) {
        JtVec2d range;
        circle->getParamRange(range.data());
        begin(UV_CIRCLE);
        for (const JtVec2d& pair : {circle->center, circle->refDir, range}) out.writeVec2d(pair);
        out.write(circle->radius);
        out.write(circle->winding);
    } else {
        const auto* nurbs = as<NURBSUVCurve<double>>(&curve);
        // A curve of another kind has no form in the record, so writing it raises.
        require(nurbs, JtWRITE);
        begin(UV_NURBS);
        writeNurbs(out, *nurbs);
    }
}

PrimCurve readCurve(JtBaseDataReader& in) {
    const unsigned char kind = in.readByte();
    if (kind == UV_NURBS) return readNurbs(in);
    require(kind == UV_LINE || kind == UV_CIRCLE, JtCORRUPT_FILE);
    // Both remaining kinds start with two pairs: start and end of a line, or centre and reference
    // direction of a circle.
    const JtVec2d first = in.readVec2d(), second = in.readVec2d();
    if (kind == UV_LINE) return make<UVLine<double>>(first, second);
    const JtVec2d range = in.readVec2d();
    const double radius = in.readDouble();
    // A circle of radius 0 is a point, so its direction needn't be a unit vector. The range may be
    // empty but not run backwards.
    require(radius >= 0 && range[1] >= range[0] && (radius == 0 || std::abs(length(second) - 1) < roughly),
            JtCORRUPT_FILE);
    return make<UVCircle<double>>(first, second, radius, in.readBool(), range[0], range[1]);
}

// Lists grow as they are read, so that a count takes no memory that the bytes don't stand for.
PrimLoopList readLoopList(JtBaseDataReader& in) {
    PrimLoopList loops;
    loops.isArea = in.readBool();
    for (unsigned lists = in.readUnsigned(); lists > 0; --lists) {
        PrimCurveList& list = loops.curveLists.emplace_back();
        for (unsigned curves = in.readUnsigned(); curves > 0; --curves) list.push_back(readCurve(in));
        // A list without curves has no ends to join, so it is refused here. Having no lists at all
        // passes this reader.
        require(!list.empty(), JtCORRUPT_FILE);
    }
    loops.planeFrame = readFrame(in);
    return loops;
}

PrimitivePtr readAnalytic(const AnalyticKind& kind, JtBaseDataReader& in) {
    const PrimFrame frame = readFrame(in);
    PrimValues values{};
    for (unsigned i = 0; i < kind.numValues; ++i) values[i] = in.readDouble();
    // The flag is read only for kinds with caps, as AnalyticPrimitive::write puts it there only
    // for them; reading it always would take a byte of whatever follows.
    return kind.make(frame, values, kind.hasCaps && in.readBool());
}

} // namespace

void AnalyticPrimitive::write(JtBaseDataStream& out) const {
    // The result is used without a check, so each kind of analytic primitive must be known to
    // findAnalyticKind.
    const AnalyticKind& form = *findAnalyticKind(_kind);
    const PrimValues numbers = values();
    writeFrame(out, frame);
    for (unsigned i = 0; i < form.numValues; ++i) out.write(numbers[i]);
    if (form.hasCaps) out.write(capped);
}

void NullPrimitive<double>::write(JtBaseDataStream& out) const { out.write(_nFaces); }

// The counts go ahead of what they count. readLoopList takes this back up to the plane frame, and
// readPrimitive reads the placement itself.
void LoopPrimitive::writeSection(JtBaseDataStream& out) const {
    out.write(loops.isArea);
    out.write(unsigned(loops.curveLists.size()));
    for (const PrimCurveList& list : loops.curveLists) {
        out.write(unsigned(list.size()));
        for (const PrimCurve& curve : list) writeCurve(out, *curve);
    }
    writeFrame(out, loops.planeFrame);
    writeFrame(out, placementFrame);
}

void ExtrudedPrimitive<double>::write(JtBaseDataStream& out) const {
    writeSection(out);
    out.writeVec3d(path);
    out.write(capped);
}

void RevolvedPrimitive<double>::write(JtBaseDataStream& out) const {
    writeSection(out);
    writeUnitVector(out, revDir);
    out.writeVec3d(revPoint);
    out.write(angle);
    out.write(capped);
}

PrimitivePtr readPrimitive(PrimKind kind, JtBaseDataReader& in) {
    if (const AnalyticKind* analytic = findAnalyticKind(kind)) return readAnalytic(*analytic, in);
    if (kind == PrimKind::null) return make<NullPrimitive<double>>(in.readUnsigned());
    // Tested before anything is read, so an unknown kind isn't taken for a revolved one at the
    // end.
    require(kind == PrimKind::area || kind == PrimKind::extruded || kind == PrimKind::revolved,
            JtCORRUPT_FILE);
    const PrimLoopList loops = readLoopList(in);
    const PrimFrame placement = readFrame(in);
    if (kind == PrimKind::area) return make<AreaPrimitive<double>>(loops, placement);
    if (kind == PrimKind::extruded) {
        const JtVec3d path = in.readVec3d();
        return make<ExtrudedPrimitive<double>>(loops, placement, path, in.readBool());
    }
    // The direction stands before the point in the record, while the constructor takes the point
    // first.
    const JtVec3d revDir = readUnitVector(in), revPoint = in.readVec3d();
    const double angle = in.readDouble();
    return make<RevolvedPrimitive<double>>(loops, placement, revPoint, revDir, angle, in.readBool());
}

} // namespace Jt
