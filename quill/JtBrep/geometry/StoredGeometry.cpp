/*
 * Flattens curves and surfaces into two lists, one of integers and one of reals, and builds them
 * again from such lists. A kind number comes first and picks the layout of what follows, so writer
 * and reader must agree on the order of every field. The writer takes back an object it can't
 * store and puts NONE in its place, while the reader raises a corrupt file error at the first
 * value that doesn't fit. The lists pack into bytes, and the same round trip turns double geometry
 * into float geometry or tells whether an object can be stored at all.
 */
#include <quill/JtBrep/geometry/StoredGeometry.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SPXYZCurve.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>

#include <cstring>

namespace Jt {
namespace {

/// The values go into files.
enum Kind : int { NONE, NURBS, LINE, CIRCLE, ELLIPSE, ON_SURFACE, SEGMENT };
// NONE and NURBS mean the same for surfaces as for curves, but the numbers from 2 on overlap: 2 is
// a LINE or a PLANE, depending on what the reader expects there. A new kind belongs at the end,
// since one put in between would shift the numbers that files already hold.
enum SurfaceKind : int { PLANE = NURBS + 1, CYLINDER, CONE, SPHERE, TORUS, SPUN, SWEPT };

// The default argument is evaluated at the call, so the error names the check that failed and not
// this helper.
void requireSound(bool sound, std::source_location where = std::source_location::current()) {
    if (!sound) throwStdException(JtCORRUPT_FILE, where);
}

bool allFinite(std::span<const double> values) {
    return std::ranges::all_of(values, [](double x) { return std::isfinite(x); });
}

// A fold over the comma operator runs from left to right, so the order of the arguments is the
// order in the lists.
template <class IO, class... Fields> void each(IO& io, Fields&... fields) { (io(fields), ...); }

// What is stored of the classes whose fields are open. One list serves writer and reader; false for values
// that make no such thing.

template <class IO, class Line> bool lineFields(IO& io, Line& c) {
    each(io, c.range[0], c.range[1], c.location, c.dir);
    return true;
}
template <class IO, class Round, class... Radii> bool roundFields(IO& io, Round& c, Radii&... radii) {
    each(io, c.range[0], c.range[1], c.location, c.axis, c.refDir, radii...);
    // Judged after the fields have passed through: on reading these are the values just read, on
    // writing they are already in the lists and putOrNone takes them out again. NaN fails as well.
    return ((radii >= 0) && ...);
}
// Gives no verdict, as the limits differ: callers check the radius of a cylinder or sphere, just
// the minor one of a torus, and none of a cone.
template <class IO, class Analytic, class... Sizes> void frameFields(IO& io, Analytic& s, Sizes&... sizes) {
    each(io, s.range.min, s.range.max, s.location, s.axis, s.refDir, sizes...);
}

// Writing. False leaves the lists in any state.

template <class T, int n> bool put(GeometryWriter& out, const NurbsCurveData<T, n>& curve) {
    if (!curve.valid()) return false;
    int degree, count, dimension, type = curve.curveType();
    const T *knots, *points;
    curve.getInternals(degree, count, knots, points, dimension);
    out(NURBS);
    each(out, type, degree, count, dimension);
    // The lengths of both arrays aren't stored, as the reader works them out from the same
    // formulas. A cubic with 4 points of dimension 3 has 4 + 3 + 1 = 8 knots and 4 * 3 = 12 point
    // values.
    out.reals(knots, std::size_t(count) + degree + 1);
    out.reals(points, std::size_t(count) * dimension);
    return true;
}

// Declared ahead because the two overloads call each other: a curve on a surface writes its
// surface, and a spun or swept surface writes its profile curve.
template <class T> bool put(GeometryWriter& out, const Surface<T>& surface);

template <class T> bool put(GeometryWriter& out, const UVCurve<T>& curve) {
    if (const auto* nurbs = as<NURBSUVCurve<T>>(&curve)) return put<T, 2>(out, *nurbs);
    T range[2];
    if (const auto* line = as<UVLine<T>>(&curve)) {
        line->getParamRange(range);
        // Both kinds have the same layout, a range and two vectors; the kind tells whether the
        // second one is an end point or a direction.
        out(line->joinsTwoPoints() ? SEGMENT : LINE);
        each(out, range[0], range[1], line->start(), line->joinsTwoPoints() ? line->end() : line->dir());
        return true;
    }
    const auto* circle = as<UVCircle<T>>(&curve);
    if (!circle) return false;
    circle->getParamRange(range);
    out(CIRCLE);
    each(out, range[0], range[1], circle->center, circle->refDir, circle->radius, circle->winding);
    return circle->radius >= 0;
}

template <class T> bool put(GeometryWriter& out, const XYZCurve<T>& curve, bool isProfile = false) {
    if (const auto* c = as<NURBSXYZCurve<T>>(&curve)) return put<T, 3>(out, *c);
    if (const auto* c = as<XYZLine<T>>(&curve)) return out(LINE), lineFields(out, *c);
    if (const auto* c = as<XYZCircle<T>>(&curve)) return out(CIRCLE), roundFields(out, *c, c->radius);
    if (const auto* c = as<XYZEllipse<T>>(&curve))
        return out(ELLIPSE), roundFields(out, *c, c->majRadius, c->minRadius);
    const auto* c = as<SPXYZCurve<T>>(&curve);
    // Goes out before it is known whether c is such a curve; if the chain below fails, putOrNone
    // removes it. The chain stops at a null c before using it, and writes the surface first, as
    // the reader expects.
    out(ON_SURFACE);
    return c && !isProfile && c->surface() && c->uvCurve() && put(out, *c->surface()) &&
           put(out, *c->uvCurve());
}

template <class T> bool putNurbs(GeometryWriter& out, const NURBSSurface<T>& surface) {
    if (!surface.valid()) return false;
    int degree[2], count[2], dimension, type = surface.surfaceType();
    const T *knots[2], *points;
    surface.getInternals(degree[0], degree[1], count[0], count[1], knots[0], knots[1], points, dimension);
    out(NURBS);
    each(out, type, degree[0], degree[1], count[0], count[1], dimension);
    for (int d = 0; d < 2; ++d) out.reals(knots[d], std::size_t(count[d]) + degree[d] + 1);
    // Widened before multiplying, so that a large grid doesn't overflow an int.
    out.reals(points, std::size_t(count[0]) * count[1] * dimension);
    return true;
}

template <class T> bool put(GeometryWriter& out, const Surface<T>& surface) {
    if (const auto* s = as<NURBSSurface<T>>(&surface)) return putNurbs(out, *s);
    if (const auto* s = as<Plane<T>>(&surface)) return out(PLANE), frameFields(out, *s), true;
    if (const auto* s = as<Cylinder<T>>(&surface))
        return out(CYLINDER), frameFields(out, *s, s->radius), s->radius >= 0;
    // The angle goes ahead of the frame because the reader needs it to construct the cone, before
    // it can fill in the other fields.
    if (const auto* s = as<Cone<T>>(&surface))
        return out(CONE), out(s->angle()), frameFields(out, *s, s->radius), true;
    if (const auto* s = as<Sphere<T>>(&surface))
        return out(SPHERE), frameFields(out, *s, s->radius), s->radius >= 0;
    if (const auto* s = as<Torus<T>>(&surface))
        return out(TORUS), frameFields(out, *s, s->majorRadius, s->minorRadius), s->minorRadius >= 0;
    if (const auto* s = as<SpunSurface<T>>(&surface)) {
        out(SPUN), out(s->origin()), out(s->axis()), out(s->angle());
        return s->profile() && put(out, *s->profile(), true);
    }
    const auto* s = as<SweptSurface<T>>(&surface);
    if (!s || !s->profile()) return false;
    out(SWEPT), out(s->pathDir()), out(s->pathExtent());
    return put(out, *s->profile(), true);
}

// Leaves the lists well formed whatever happens. A null pointer is stored as NONE and counts as
// success; an object of another class, with a bad radius or with a value that isn't finite also
// becomes NONE, but returns false.
template <class Geometry> bool putOrNone(GeometryWriter& out, const Geometry* geometry) {
    auto& [ints, reals] = out.numbers;
    const std::size_t numInts = ints.size(), numReals = reals.size();
    // Looks just at the reals this object added, so earlier entries neither get checked again nor
    // spoil the result.
    if (geometry && put(out, *geometry) && allFinite(std::span(reals).subspan(numReals))) return true;
    ints.resize(numInts);
    reals.resize(numReals);
    out(NONE);
    return !geometry;
}

// Reading

template <class T> std::vector<T> getReals(GeometryReader& in, std::uint64_t count) {
    const std::span<const double> values = in.reals(count);
    // Converting a double beyond the range of float is undefined, so a value such as 1e39 is
    // refused first.
    if constexpr (sizeof(T) < sizeof(double))
        for (double x : values) requireSound(std::abs(x) <= std::numeric_limits<T>::max());
    return std::vector<T>(values.begin(), values.end());
}

/// The setters look at degrees, dimensions and knots.
template <class F> void setChecked(F&& set) {
    try {
        set();
    } catch (const StdException& e) {
        requireSound(false, e.where());
    }
}

// Counts below 2^30 fit an int, and the point values of a surface, fewer than 2^30 * 2^30 * 4 =
// 2^62, can't wrap a 64-bit number before they are compared with what is left in the list.
constexpr std::size_t mostPoints = 1 << 30;

template <class T, class Nurbs> SharedPtr<Nurbs> getNurbsCurve(GeometryReader& in) {
    const auto curve = make<Nurbs>();
    curve->setCurveType(in.get<int>());
    // Declarators are initialised in turn, so the numbers are taken in the order they were
    // written. As arguments of one call they could be read in any order.
    const int degree = int(in.below(NurbsBase::maxDegree + 1)), count = int(in.below(mostPoints)),
              dimension = int(in.below(5));
    const auto knots = getReals<T>(in, std::uint64_t(count) + degree + 1),
               points = getReals<T>(in, std::uint64_t(count) * dimension);
    setChecked([&] { curve->set(degree, count, knots.data(), points.data(), dimension); });
    return curve;
}

template <class T> SharedPtr<Surface<T>> getNurbsSurface(GeometryReader& in) {
    const auto surface = make<NURBSSurface<T>>();
    surface->setSurfaceType(in.get<int>());
    int degree[2], count[2];
    for (int& d : degree) d = int(in.below(NurbsBase::maxDegree + 1));
    for (int& n : count) n = int(in.below(mostPoints));
    const int dimension = int(in.below(5));
    const auto us = getReals<T>(in, std::uint64_t(count[0]) + degree[0] + 1),
               vs = getReals<T>(in, std::uint64_t(count[1]) + degree[1] + 1),
               points = getReals<T>(in, std::uint64_t(count[0]) * std::uint64_t(count[1]) * dimension);
    setChecked([&] {
        surface->set(degree[0], degree[1], count[0], count[1], us.data(), vs.data(), points.data(),
                     dimension);
    });
    return surface;
}

// Hands a fresh object to fill, which reads into its fields and returns whether they make sense;
// false raises.
template <class Class, class F> SharedPtr<Class> filled(F&& fill) {
    const auto object = make<Class>();
    requireSound(fill(*object));
    return object;
}

template <class T> SharedPtr<XYZCurve<T>> getXYZCurve(GeometryReader& in, bool isProfile) {
    const int kind = in.get<int>();
    switch (kind) {
    case NURBS:
        return getNurbsCurve<T, NURBSXYZCurve<T>>(in);
    case LINE:
        return filled<XYZLine<T>>([&](auto& c) { return lineFields(in, c); });
    case CIRCLE:
        return filled<XYZCircle<T>>([&](auto& c) { return roundFields(in, c, c.radius); });
    case ELLIPSE:
        return filled<XYZEllipse<T>>([&](auto& c) { return roundFields(in, c, c.majRadius, c.minRadius); });
    }
    // A curve on a surface may lie on a spun or swept one, whose profile comes back here with
    // isProfile set. The profile has to be one of the kinds above, so a missing one is refused
    // too.
    requireSound(!isProfile && (kind == NONE || kind == ON_SURFACE)); // so nothing nests without end
    if (kind == NONE) return {};
    // Separate statements fix the order, surface before curve. Either may come back empty, as NONE
    // is a legal entry for both, hence the check that follows.
    const SharedPtr<Surface<T>> surface = in.surface<T>();
    const SharedPtr<UVCurve<T>> curve = in.uvCurve<T>();
    requireSound(surface && curve);
    return make<SPXYZCurve<T>>(surface, curve);
}

GeometryWriter writerForOne() {
    GeometryWriter writer;
    writer.numbers.ints.reserve(8);
    writer.numbers.reals.reserve(64);
    return writer;
}

// Finds out by writing into a scratch writer and dropping the result, so it can't drift from what
// the writer accepts.
template <class Geometry> bool isStorable(const Geometry& geometry) {
    GeometryWriter out = writerForOne();
    return putOrNone(out, &geometry);
}

template <class Geometry, class Result>
Result throughStoredForm(const Geometry& geometry, Result (GeometryReader::*read)()) {
    GeometryWriter out = writerForOne();
    // The result can be ignored: an object that can't be stored is now NONE, which reads back as
    // an empty pointer. Values that don't fit the target type raise and end up empty as well.
    putOrNone(out, &geometry);
    try {
        GeometryReader in(out.numbers);
        return (in.*read)();
    } catch (const StdException&) {
        return {};
    }
}

} // namespace

// Lays out the number of integers in 8 bytes, then the integers, then the reals, all in the byte
// order of the machine. 3 integers and 2 reals take 8 + 12 + 16 = 36 bytes. The number of reals
// isn't stored, as it follows from the total size.
std::vector<std::uint8_t> StoredNumbers::toBytes() const {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(sizeof(std::uint64_t) + ints.size() * sizeof ints[0] + reals.size() * sizeof reals[0]);
    const auto append = [&](const auto* values, std::size_t count) {
        const auto* first = reinterpret_cast<const std::uint8_t*>(values);
        bytes.insert(bytes.end(), first, first + count * sizeof *values);
    };
    const std::uint64_t numInts = ints.size();
    append(&numInts, 1);
    append(ints.data(), ints.size());
    append(reals.data(), reals.size());
    return bytes;
}

StoredNumbers StoredNumbers::fromBytes(std::span<const std::uint8_t> bytes) {
    const auto take = [&](auto* values, std::size_t count) {
        // An empty vector may have a null data pointer, which memcpy doesn't allow even for zero
        // bytes. Copying also spares the input from having to be aligned.
        if (count > 0) std::memcpy(values, bytes.data(), count * sizeof *values);
        bytes = bytes.subspan(count * sizeof *values);
    };
    std::uint64_t numInts;
    requireSound(bytes.size() >= sizeof numInts);
    take(&numInts, 1);
    // Dividing avoids the overflow that numInts * 4 could have, and makes the subtraction after it
    // stay above or at zero. With 28 bytes left, 3 integers leave 16, which is two reals; 4
    // integers leave 12 and are refused.
    requireSound(numInts <= bytes.size() / 4 && (bytes.size() - numInts * 4) % 8 == 0);
    StoredNumbers numbers;
    numbers.ints.resize(numInts);
    take(numbers.ints.data(), numbers.ints.size());
    numbers.reals.resize(bytes.size() / 8);
    take(numbers.reals.data(), numbers.reals.size());
    return numbers;
}

template <class T> bool GeometryWriter::xyzCurve(const XYZCurve<T>* curve) { return putOrNone(*this, curve); }
template <class T> bool GeometryWriter::uvCurve(const UVCurve<T>* curve) { return putOrNone(*this, curve); }
template <class T> bool GeometryWriter::surface(const Surface<T>* surface) {
    return putOrNone(*this, surface);
}

std::uint32_t GeometryReader::word() {
    requireSound(!_ints.empty());
    // The exchange moves the list on by one and returns the old span, whose first element is the
    // word wanted.
    return std::exchange(_ints, _ints.subspan(1))[0];
}

std::span<const double> GeometryReader::reals(std::uint64_t count) {
    // The size is compared first, as first(count) requires that many values. NaN and infinities
    // stop here, so the readers built on this need no such check.
    requireSound(count <= _reals.size() && allFinite(_reals.first(count)));
    return std::exchange(_reals, _reals.subspan(count)).first(count);
}

void GeometryReader::operator()(float& value) {
    const double x = reals(1)[0];
    requireSound(std::abs(x) <= std::numeric_limits<float>::max());
    value = float(x);
}

std::uint32_t GeometryReader::below(std::size_t limit) {
    const std::uint32_t value = word();
    requireSound(value < limit);
    return value;
}

// Besides positions below size, 0xFFFFFFFF passes, so callers must test for it before using the
// result as an index.
std::uint32_t GeometryReader::index(std::size_t size) {
    const std::uint32_t value = word();
    requireSound(value < size || value == 0xFFFFFFFF);
    return value;
}

// The limit is worked out before the count itself is taken, so it includes that word. With 6
// numbers left, the largest count is 5, exactly what remains afterwards; this bounds what a caller
// may set aside for its entries.
std::uint32_t GeometryReader::count() { return below(std::min(_ints.size() + _reals.size(), mostPoints)); }

// Numbers left over mean that the reader and the lists disagree about the layout.
void GeometryReader::finish() const { requireSound(_ints.empty() && _reals.empty()); }

template <class T> SharedPtr<XYZCurve<T>> GeometryReader::xyzCurve() { return getXYZCurve<T>(*this, false); }

template <class T> SharedPtr<UVCurve<T>> GeometryReader::uvCurve() {
    const int kind = get<int>();
    if (kind == NONE) return {};
    if (kind == NURBS) return getNurbsCurve<T, NURBSUVCurve<T>>(*this);
    T range[2];
    JtVec2<T> a, b;
    // Circles, lines and segments all start with these fields, so they are read before the kinds
    // part ways: a and b are centre and reference direction, start and direction, or the two ends.
    each(*this, range[0], range[1], a, b);
    if (kind == CIRCLE) {
        // Taken in its own statement so that it is read before the winding; that leaves a single
        // read among the arguments below.
        const T radius = get<T>();
        requireSound(radius >= 0);
        return make<UVCircle<T>>(a, b, radius, get<bool>(), range[0], range[1]);
    }
    requireSound(kind == LINE || kind == SEGMENT);
    const auto line = kind == SEGMENT ? make<UVLine<T>>(a, b) : make<UVLine<T>>();
    if (kind == LINE)
        line->setStart(a), line->setDirection(b), line->setParamRange(range);
    else
        line->AnalyticUVCurve<T>::setParamRange(range); // its ends stay
    return line;
}

template <class T> SharedPtr<Surface<T>> GeometryReader::surface() {
    GeometryReader& in = *this;
    JtVec3<T> origin, direction;
    T size;
    switch (const int kind = get<int>()) {
    case NURBS:
        return getNurbsSurface<T>(in);
    case PLANE:
        return filled<Plane<T>>([&](auto& s) { return frameFields(in, s), true; });
    case CYLINDER:
        return filled<Cylinder<T>>([&](auto& s) { return frameFields(in, s, s.radius), s.radius >= 0; });
    case SPHERE:
        return filled<Sphere<T>>([&](auto& s) { return frameFields(in, s, s.radius), s.radius >= 0; });
    case TORUS:
        return filled<Torus<T>>(
            [&](auto& s) { return frameFields(in, s, s.majorRadius, s.minorRadius), s.minorRadius >= 0; });
    case CONE: {
        // The origins and the zero are placeholders that frameFields overwrites; the angle alone
        // has to be given at construction.
        const auto cone = make<Cone<T>>(origin, origin, origin, T(0), get<T>());
        frameFields(in, *cone, cone->radius);
        return cone;
    }
    case SPUN:
        // Read in a statement of its own, so the profile, which was written last, is read last.
        each(in, origin, direction, size);
        return make<SpunSurface<T>>(getXYZCurve<T>(in, true), origin, direction, size);
    case SWEPT:
        each(in, direction, size);
        return make<SweptSurface<T>>(getXYZCurve<T>(in, true), direction, size);
    default:
        // NONE gives an empty pointer, and a number that is no surface kind raises.
        requireSound(kind == NONE);
        return {};
    }
}

// The member templates are defined in this source, so other sources can link just to the types
// instantiated here.
#define STORED_GEOMETRY(T)                                                                                   \
    template bool GeometryWriter::xyzCurve(const XYZCurve<T>*);                                              \
    template bool GeometryWriter::uvCurve(const UVCurve<T>*);                                                \
    template bool GeometryWriter::surface(const Surface<T>*);                                                \
    template SharedPtr<XYZCurve<T>> GeometryReader::xyzCurve<T>();                                           \
    template SharedPtr<UVCurve<T>> GeometryReader::uvCurve<T>();                                             \
    template SharedPtr<Surface<T>> GeometryReader::surface<T>();
STORED_GEOMETRY(float)
STORED_GEOMETRY(double)

SharedPtr<XYZCurve<float>> toFloat(const XYZCurve<double>& curve) {
    // The lists hold doubles whatever the source type, so reading them as float is the whole
    // conversion. The result is built from numbers and shares nothing with the argument; it is
    // empty if the curve can't be stored or doesn't fit.
    return throughStoredForm(curve, &GeometryReader::xyzCurve<float>);
}
SharedPtr<UVCurve<float>> toFloat(const UVCurve<double>& curve) {
    return throughStoredForm(curve, &GeometryReader::uvCurve<float>);
}
SharedPtr<Surface<float>> toFloat(const Surface<double>& surface) {
    return throughStoredForm(surface, &GeometryReader::surface<float>);
}

bool isSound(const XYZCurve<double>& curve) { return isStorable(curve); }
bool isSound(const UVCurve<double>& curve) { return isStorable(curve); }
bool isSound(const Surface<double>& surface) { return isStorable(surface); }

} // namespace Jt
