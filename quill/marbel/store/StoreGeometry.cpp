/*
 * Makes geometry in the store from plain records, reads it back, and turns curves and surfaces
 * into B-splines. The create calls all go through create(), the ask calls through ask(), and their
 * record type selects the kind. The two conversions first take the exact spline form over the
 * wanted interval or box and keep it if suits() accepts it; otherwise they fit one within the
 * tolerance. Outputs are written last, so a refused call leaves them alone.
 */
#include <quill/marbel/geometry/Evaluators.h>
#include <quill/marbel/model/Session.h>

using namespace marbel;

namespace {

int create(int storeTag, Record record, int& tag) {
    return storeCall(storeTag, [&] {
        // The record names its surface and curve by tags. They are looked up before the record is
        // moved away, and a tag that is missing or of another class ends the call before anything
        // is made.
        const References tags = referencesOf(record);
        Geometry* surface = tags.surface ? &store().get<Geometry>(*tags.surface) : nullptr;
        Geometry* curve = tags.curve ? &store().get<Geometry>(*tags.curve) : nullptr;
        tag = store().makeGeometry(std::move(record), surface, curve).tag;
    });
}

/// A copy shares its record with the original, but refers to entities of its own.
template <class R> int ask(int tag, R& record) {
    return storeCall([&] {
        // A geometry with another kind of record is refused with MB_WRONG_CLASS.
        record = recordIn<R>(store(), tag);
        if constexpr (requires { record.surface; })
            record.surface = tagOf(store().get<Geometry>(tag).surface);
        if constexpr (requires { record.curve; }) record.curve = tagOf(store().get<Geometry>(tag).curve);
    });
}

void requireWithin(const Range& range, double from, double to) {
    const double slack = 1e-9 * (range.high - range.low);
    // Refuses empty and reversed intervals, and infinite ends, which an unbounded range gives when
    // the caller names no interval. NaN fails the first comparison.
    require(from < to && std::isfinite(to - from));
    // An open range has to contain the interval. On others it may start anywhere but not exceed
    // one period: with a period of 6.28, 5 to 8 passes and 0 to 7 doesn't.
    require(range.kind == Range::OPEN ? from >= range.low - slack && to <= range.high + slack
                                      : !range.period() || to - from <= range.period() + slack);
}

int orderOf(int continuity) {
    require(continuity >= MBL_C1 && continuity <= MBL_G3);
    // Counts on six codes in a row, C1 to C3 and then G1 to G3. The fourth, G1, gives 3 % 3 + 1 =
    // 1, the same order as C1.
    return (continuity - MBL_C1) % 3 + 1;
}

/// Whether any row of control points turns a corner where the knots let it.
bool hasCorner(const Spline& s) {
    // As many equal knots as the degree make the curve pass through control point i, where its
    // direction may jump. With degree 3 and the knots 0 0 0 0 1 1 1 2 2 2 2 this is point 3, as
    // knots 4 and 6 are equal.
    for (int i = 1; i + 1 < s.count(); ++i)
        for (std::size_t row = 0; s.knots[i + 1] == s.knots[i + s.degree] && row < s.width; ++row) {
            const auto at = [&](int k) { return plain(s.points[k * s.width + row]); };
            // Compares the directions to and from the point, so different speeds on the two sides
            // are no corner. Neighbours that coincide don't count either, as in a row that has
            // shrunk to one place.
            if (length(unit(at(i) - at(i - 1)) - unit(at(i + 1) - at(i))) > 1e-6 &&
                length(at(i + 1) - at(i - 1)) > 1e-12)
                return true;
        }
    return false;
}

/// `conic`: only the parameter has breaks, the shape has none.
template <class Options> bool suits(const Spline& exact, const Options& options, bool conic) {
    // Degree and weights are hard demands, which no smoothness makes up for.
    if ((options.cubic && exact.degree != 3) || (options.nonRational && exact.rational())) return false;
    const int order = orderOf(options.continuity);
    if (exact.smoothness() >= order) return true;
    // Where only the parameter has breaks, any G continuity holds, and C1 is let through as well;
    // C2 and C3 go on to the fit. A free form that isn't smooth enough in its parameter passes for
    // G1 alone, and only without corners.
    return conic ? options.continuity >= MBL_G1 || order == 1
                 : options.continuity == MBL_G1 && !hasCorner(exact);
}

template <class Form> Form orFitted(std::optional<Form> fitted, int continuity) {
    // A fit serves orders 1 and 2. C3 and G3 are answered with MB_NOT_SUPPORTED, as is a curve or
    // surface that gives no fit.
    require(fitted && orderOf(continuity) <= 2, MB_NOT_SUPPORTED);
    return std::move(*fitted);
}

} // namespace

// One call a line
// clang-format off
int MBL_STORE_create_point(int store, const MBL_point& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_line(int store, const MBL_line& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_circle(int store, const MBL_circle& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_ellipse(int store, const MBL_ellipse& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_bcurve(int store, const MBL_bcurve& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_pline(int store, const MBL_pline& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_spcurve(int store, const MBL_spcurve& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_plane(int store, const MBL_plane& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_cyl(int store, const MBL_cyl& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_cone(int store, const MBL_cone& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_sphere(int store, const MBL_sphere& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_torus(int store, const MBL_torus& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_bsurf(int store, const MBL_bsurf& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_offset(int store, const MBL_offset& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_spun(int store, const MBL_spun& r, int& tag) { return create(store, r, tag); }
int MBL_STORE_create_swept(int store, const MBL_swept& r, int& tag) { return create(store, r, tag); }

int MBL_POINT_ask(int tag, MBL_point& r) { return ask(tag, r); }
int MBL_LINE_ask(int tag, MBL_line& r) { return ask(tag, r); }
int MBL_CIRCLE_ask(int tag, MBL_circle& r) { return ask(tag, r); }
int MBL_ELLIPSE_ask(int tag, MBL_ellipse& r) { return ask(tag, r); }
int MBL_BCURVE_ask(int tag, MBL_bcurve& r) { return ask(tag, r); }
int MBL_PLINE_ask(int tag, MBL_pline& r) { return ask(tag, r); }
int MBL_SPCURVE_ask(int tag, MBL_spcurve& r) { return ask(tag, r); }
int MBL_PLANE_ask(int tag, MBL_plane& r) { return ask(tag, r); }
int MBL_CYL_ask(int tag, MBL_cyl& r) { return ask(tag, r); }
int MBL_CONE_ask(int tag, MBL_cone& r) { return ask(tag, r); }
int MBL_SPHERE_ask(int tag, MBL_sphere& r) { return ask(tag, r); }
int MBL_TORUS_ask(int tag, MBL_torus& r) { return ask(tag, r); }
int MBL_BSURF_ask(int tag, MBL_bsurf& r) { return ask(tag, r); }
int MBL_OFFSET_ask(int tag, MBL_offset& r) { return ask(tag, r); }
int MBL_SPUN_ask(int tag, MBL_spun& r) { return ask(tag, r); }
int MBL_SWEPT_ask(int tag, MBL_swept& r) { return ask(tag, r); }
// clang-format on

int MBL_CURVE_ask_interval(int curve, double (&interval)[2]) {
    return storeCall([&] {
        // MBL_CURVE_ask_as_bcurve() converts this same range when its caller gives no interval.
        const Range& range = store().get<Geometry>(curve).shape->curve().range();
        interval[0] = range.low, interval[1] = range.high;
    });
}

int MBL_CURVE_ask_as_bcurve(int tag, const MBL_as_bcurve& options, MBL_bcurve& record) {
    return storeCall([&] {
        const Shape& shape = *store().get<Geometry>(tag).shape;
        const Curve& curve = shape.curve();
        // Polylines are refused before the interval or other options are looked at.
        require(!shape.as<MBL_pline>(), MB_WRONG_CLASS);
        const double from = options.haveInterval ? options.interval[0] : curve.range().low;
        const double to = options.haveInterval ? options.interval[1] : curve.range().high;
        requireWithin(curve.range(), from, to);
        const auto exact = curve.exactly(from, to);
        // A curve that is no spline itself counts as conic here: the breaks in its exact form come
        // from the parameter.
        if (exact && suits(*exact, options, !curve.isSpline())) return void(record = recordOf(*exact));
        // Needed for the fit only, so a tolerance of 0 does as long as the exact form suits.
        require(options.tolerance > 0);
        record = recordOf(orFitted(curve.fitted(from, to, options.tolerance), options.continuity));
    });
}

int MBL_SURF_ask_uvbox(int surface, double (&box)[4]) {
    return storeCall([&] { put(store().get<Geometry>(surface).shape->surface().domain(), box); });
}

int MBL_SURF_ask_as_bsurf(int tag, const MBL_as_bsurf& options, MBL_bsurf& record) {
    return storeCall([&] {
        const Shape& shape = *store().get<Geometry>(tag).shape;
        const Surface& surface = shape.surface();
        // The low corner comes first, then the high one: 0, 1, 2, 5 means u from 0 to 2 and v from
        // 1 to 5.
        const Jt::UVBox<double> box =
            options.haveBox ? Jt::UVBox<double>(UV::from(options.box), UV::from(options.box + 2))
                            : surface.domain();
        // Checks each direction by its own range, so u may be periodic while v is open.
        for (int i = 0; i < 2; ++i) requireWithin(surface.range(i), box.min[i], box.max[i]);
        // A spline as base curve can bring real corners into a surface that is otherwise smooth.
        // It matters along u only; across it, just a B-spline surface counts as free form.
        const bool freeForm = shape.as<MBL_bsurf>(),
                   freeProfile = shape.baseCurve && shape.baseCurve->curve().isSpline();
        const auto exact = surface.exactly(box);
        // Both directions have to suit. If one fails, the whole surface is fitted, and the exact
        // form of the other isn't kept.
        if (exact && suits(exact->alongU, options, !freeForm && !freeProfile) &&
            suits(exact->transposed().alongU, options, !freeForm))
            return void(record = recordOf(*exact));
        require(options.tolerance > 0);
        record = recordOf(orFitted(surface.fitted(box, options.tolerance), options.continuity));
    });
}
