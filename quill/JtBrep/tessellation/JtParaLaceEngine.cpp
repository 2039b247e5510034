/*
 * Fills one region of a face with triangles that use only the vertices of its polygons. lace()
 * starts with a sweep or the triangulator, whichever suits the kind of surface that
 * classifySurface() found, and falls back step by step to attempts that merely close the region.
 * The sweep and the zip build their triangles in context.strips and either flush them or clear
 * them on failure. uncross() moves samples of the region itself in the parameter plane, so
 * attempts after it work on the moved ones.
 */
#include <quill/JtBrep/tessellation/JtParaLaceEngine.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/JtBrep/polygons/PVMonotone.h>
#include <quill/JtBrep/polygons/PVTriangulate.h>
#include <quill/JtBrep/polygons/PlaneTests.h>
#include <quill/JtBrep/tessellation/StripWriter.h>
#include <quill/tarn/base/BoxIndex.h>

// Rates the diagonal from i to j so that 1 is just on the limit: with a chordal tolerance of 0.1,
// a surface point 0.05 off the diagonal gives 0.5. Without that tolerance the distance is taken
// relative to the diagonal's own length.
template <class T>
void PVPTessEdgeErrFtor<T>::operator()(std::pair<T, T>& result, const PVPolygon<T>& polygon, int i,
                                       int j) const {
    const PVVertex<T>&a = polygon.vertices[i], &b = polygon.vertices[j];
    const JtVec3<T> d = b.position - a.position;
    const T span = std::max(length(d), T(1e-38)); // coincident points stay comparable
    const auto strayAt = [&](T share) {
        const JtVec2<T> place = a.param + (b.param - a.param) * share;
        JtVec3<T> p;
        _surface.evaluate(_range.clamp({(1 - place[0]) * _range.min[0] + place[0] * _range.max[0],
                                        (1 - place[1]) * _range.min[1] + place[1] * _range.max[1]}),
                          p);
        const JtVec3<T> e = p - a.position;
        const T along = dot(e, d * (1 / span));
        // Pythagoras gives the distance from the line through both ends; rounding can turn the
        // difference slightly negative, hence the floor at 0 before the root.
        return std::sqrt(std::max(dot(e, e) - along * along, T(0))) / (_chordal > 0 ? _chordal : span);
    };
    result.first = strayAt(_creases.crossing(JtVec2f(a.param), JtVec2f(b.param)).value_or(0.5f));
    if (result.first <= 1) // a wave as long as the diagonal crosses it in the middle
        result.first = std::max({result.first, strayAt(T(0.25)), strayAt(T(0.75))});
    result.second = _length > 0 ? span / _length : T(0);
}
template class PVPTessEdgeErrFtor<float>;
template class PVPTessEdgeErrFtor<double>;

JtParaLaceEngine::LaceMode JtParaLaceEngine::classifySurface(const Jt::Surface<float>& surface) {
    if (const auto* nurbs = Jt::as<Jt::NURBSSurface<float>>(&surface)) {
        int uDegree, vDegree, uCount, vCount;
        nurbs->getDegreeAndNumVertices(uDegree, vDegree, uCount, vCount);
        // Comes before the degree test, which would call such a patch Curved. Past both tests, 2
        // by 5 points with degrees 1 and 3 are RuledAlongU.
        if (uCount == 2 && vCount == 2) return Bilinear;
        // Several flat patches side by side meet in creases, which a sweep would lay triangles across.
        if (std::max(uDegree, vDegree) == 1) return Curved;
        return vCount == 2 ? RuledAlongV : uCount == 2 ? RuledAlongU : Curved;
    }
    if (surface.isA(Jt::Plane<float>::classTypeID())) return Flat;
    if (surface.isA(Jt::StraightRevolvedSurface<float>::classTypeID()) ||
        surface.isA(Jt::SweptSurface<float>::classTypeID()))
        return RuledAlongV;
    const auto* spun = Jt::as<Jt::SpunSurface<float>>(&surface);
    return spun && Jt::as<Jt::XYZLine<float>>(spun->profile()) ? RuledAlongU : Curved;
}

/// Where curves touch or all but touch, rounding leaves some samples on the wrong side of a chord that passes
/// them. Takes these across, each one once. False when there are none.
bool JtParaLaceEngine::uncross(const Region& region) {
    // rounding bounds how far off a chord a sample may lie and still be moved; step is how far
    // past the chord it lands.
    constexpr double rounding = 1e-5, step = 2e-7; // in the unit square
    struct Sample {
        PVVertex<float>* vertex;
        std::size_t next;
        bool moved = false;
    };
    std::vector<Sample> samples;
    // All polygons go into one list, and next wraps within its own polygon: for one of 3 vertices
    // that starts at 4, the followers are 5, 6 and 4.
    for (const auto& polygon : region)
        for (const std::size_t first = samples.size(); PVVertex<float> & vertex : polygon->vertices)
            samples.push_back(
                {&vertex, first + (samples.size() - first + 1) % std::size_t(polygon->count())});
    const auto at = [&](std::size_t i) -> const JtVec2f& { return samples[i].vertex->param; };
    const auto isInside = [](const JtVec2f& p) { return std::min({p[0], p[1], 1 - p[0], 1 - p[1]}) > 0; };
    const auto takeAcross = [&](std::size_t one, std::size_t other) { // the chords that begin there
        double least = rounding;
        JtVec2f from, to;
        for (const auto& [chord, ends] : {std::pair(one, other), std::pair(other, one)})
            for (const std::size_t end : {ends, samples[ends].next}) {
                const JtVec2d start(at(chord)), way = unit(JtVec2d(at(samples[chord].next)) - start);
                const JtVec2d across(-way[1], way[0]);
                const double off = dot(JtVec2d(at(end)) - start, across);
                // Written as a negation, so an offset that is not a number is skipped too.
                if (!(std::abs(off) < least) || samples[end].moved || !isInside(at(end))) continue;
                least = std::abs(off);
                from = at(end);
                // A sample that is off by 3e-6 moves by 3.2e-6 and ends 2e-7 on the other side.
                to = JtVec2f(JtVec2d(from) - across * (off + std::copysign(step, off)));
            }
        if (least == rounding) return false;
        for (Sample& sample : samples) // loops that touch pass a place twice
            if (sample.vertex->param == from) {
                sample.vertex->param = to;
                sample.moved = true;
            }
        return true;
    };
    Jt::BoxIndex<Jt::UVBox<float>, 2> boxes;
    const auto boxOf = [&](std::size_t chord) {
        Jt::UVBox<float> box;
        box.extend(at(chord));
        box.extend(at(samples[chord].next));
        return box;
    };
    int rounds = 0;
    // rounds counts just those rounds that moved something. A move can cause a new crossing, so
    // the boxes are built afresh and the chords looked at again until nothing moves or 20 rounds
    // are over.
    for (bool again = true; again && rounds < 20; rounds += again) {
        again = false;
        boxes.clear();
        boxes.addAll(samples.size(), boxOf);
        for (std::size_t i = 0; i < samples.size(); ++i)
            boxes.find(boxOf(i), [&](std::size_t other) {
                // Takes each pair once and no chord with itself. takeAcross() stands before again
                // below, so it runs even when an earlier pair has moved.
                if (other < i &&
                    quill::segmentsCross(at(i), at(samples[i].next), at(other), at(samples[other].next)))
                    again = takeAcross(i, other) || again;
            });
    }
    return rounds > 0;
}

JtParaLaceEngine::Result JtParaLaceEngine::lace(const Region& region, JtParaTessCntxThread& context) const {
    std::size_t count = 0;
    for (const auto& polygon : region) count += polygon->vertices.size();
    const int across = _mode == RuledAlongV; // the way that a sweep goes over straight lines
    const bool structured = _mode == Flat ? count > 1000 : _mode != Curved; // on a plane that is only quicker
    const auto triangulate = [&](bool onlyGood) {
        context.onlyGood = onlyGood;
        if (pvTriangulateContours<float>(region, context, &_error)) return true;
        context.output.clear();
        return false;
    };
    const auto fill = [&] { return structured ? sweep(region, across, context) : triangulate(true); };
    // uncross() waits for a failure because it changes the polygons, and filling is repeated only
    // if it moved something. Modes that start with a sweep then try the triangulator, still bound
    // to good diagonals.
    if (fill() || (uncross(region) && fill()) || (structured && triangulate(true))) return Laced;
    // A sweep asks for no good diagonals.
    if (sweep(region, across, context) || sweep(region, !across, context)) return Swept;
    if (triangulate(false)) return Laced;
    // Zipping follows a single boundary, so a region with holes ends as Failed.
    return region.size() == 1 && zip(*region[0], context) ? Laced : Failed;
}

/// Closes a sliver from one of its ends, always along the shorter diagonal. Its sides may lie on each other,
/// so the parameter plane tells nothing. False for what is wider than the tolerance and no hair.
bool JtParaLaceEngine::zip(const PVPolygon<float>& polygon, JtParaTessCntxThread& context) const {
    const auto count = std::uint32_t(polygon.vertices.size());
    const auto at = [&](std::uint32_t i) { return JtVec3d(polygon.vertices[i % count].position); };
    // The cosine between the chords into and out of a vertex: 1 where the boundary runs straight
    // on, -1 where it turns back, as at the tip of a sliver. Adding count first keeps the unsigned
    // index from wrapping.
    const auto turn = [&](std::uint32_t i) {
        return dot(unit(at(i + 1) - at(i)), unit(at(i) - at(i + count - 1)));
    };
    std::uint32_t end = 0;
    for (std::uint32_t i = 1; i < count; ++i)
        if (turn(i) < turn(end)) end = i;

    PVStrips& strips = context.strips;
    strips.clear();
    double area = 0;
    {
        quill::StripWriter writer(strips.ends, strips.indices, context.currentFaceReversed);
        const auto triangle = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c) {
            area += length(cross(at(b) - at(a), at(c) - at(a))) / 2;
            writer.triangle(a % count, b % count, c % count);
        };
        // Both are reduced by count only in triangle(). With 6 vertices and end 2, right is 3 and
        // left is 7, so the first triangle is 1, 2, 3; three more follow until the two are
        // neighbours.
        std::uint32_t right = end + 1, left = end + count - 1; // which come towards each other
        triangle(left, end, right);
        while (left > right + 1) {
            const double onRight = length(at(right + 1) - at(left)),
                         onLeft = length(at(left - 1) - at(right));
            if (onRight < onLeft) {
                triangle(left, right, right + 1);
                ++right;
            } else {
                triangle(left - 1, left, right);
                --left;
            }
        }
    }
    double around = 0;
    for (std::uint32_t i = 0; i < count; ++i) around += length(at(i + 1) - at(i));
    // Twice the area over the way around is about a sliver's width: 100 long and 0.01 wide gives 2
    // / 200 = 0.01, which passes as a hair because 1e-4 of 200 is 0.02. The negation also refuses
    // a result that is not a number.
    if (!(2 * area <= std::max(double(_chordal), 1e-4 * around) * around)) {
        strips.clear();
        return false;
    }
    strips.resizeVertices(count);
    for (std::uint32_t i = 0; i < count; ++i) strips.setVertex(i, polygon.vertices[i]);
    context.flushPrimitives();
    return true;
}

bool JtParaLaceEngine::sweep(const Region& region, int mode, JtParaTessCntxThread& context) const {
    PVLoops<float> loops;
    std::vector<std::uint32_t> firsts; // the number of each polygon's first vertex
    PVStrips& strips = context.strips;
    std::size_t count = 0;
    for (const auto& polygon : region) {
        firsts.push_back(std::uint32_t(count));
        count += polygon->vertices.size();
        loops.emplace_back();
        for (const PVVertex<float>& vertex : polygon->vertices) loops.back().push_back(vertex.param);
    }
    // The sweep writes the strips' ends in place but names corners by loop and point; these become
    // indices only once the area is found right.
    std::vector<PVLoopPoint> points;
    if (!pvMonotoneTriangulate(loops, mode, context.currentFaceReversed, strips.ends, points)) {
        strips.clear();
        return false;
    }
    double left = 0; // of the region's area, which triangles that lie on each other would take up twice
    for (const auto& polygon : region)
        left += (polygon == region.front() ? 1 : -1) * std::abs(double(polygon->signedArea()));
    const double little = 1e-3 * left + 1e-9;
    const auto at = [&](std::size_t i) -> const JtVec2f& { return loops[points[i].loop][points[i].point]; };
    for (std::size_t s = 1; s < strips.ends.size(); ++s)
        for (std::size_t i = strips.ends[s - 1]; i + 2 < strips.ends[s]; ++i)
            left -= std::abs(quill::crossOf(at(i), at(i + 1), at(i + 2))) / 2;
    // Gaps leave a positive rest and overlaps a negative one. A unit square covered by triangles
    // of 0.5 and 0.5 leaves 0; with 0.5 and 0.8 it leaves -0.3, far beyond the 0.001 allowed.
    if (std::abs(left) > little) {
        strips.clear();
        return false;
    }
    // With polygons of 4 and 3 vertices, point 2 of loop 1 becomes 6, the place at which the loop
    // below stores that vertex.
    for (const PVLoopPoint& p : points) strips.indices.push_back(firsts[p.loop] + p.point);
    strips.resizeVertices(count);
    std::size_t i = 0;
    for (const auto& polygon : region)
        for (const PVVertex<float>& vertex : polygon->vertices) strips.setVertex(i++, vertex);
    context.flushPrimitives();
    return true;
}
