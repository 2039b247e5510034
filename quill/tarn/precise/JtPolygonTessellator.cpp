/*
 * Triangulates polygons by laying them into a plane, cutting them there and translating the result
 * back to the vertices given. Region does this for both overloads of tessellate(): contours go in,
 * triangulate() runs flatten() and the strip cutter, and the references name the contour and point
 * of each strip vertex. One overload reuses the vertex records of a polygon set, the other appends
 * records to a mesh.
 */
#include <quill/tarn/precise/JtPolygonTessellator.h>

#include <quill/JtBrep/polygons/PVRegion.h>

namespace {

/// A polygon with holes, laid into its plane and cut into strips.
class Region {
  public:
    // Has to come before the contours of a next polygon, as flatten() appends to _loops without
    // emptying it.
    void clear() {
        _contours.clear();
        _loops.clear();
    }
    void addContour(std::vector<JtVec3d> points) { _contours.push_back(std::move(points)); }

    /// False when the region has no area.
    bool triangulate();

    // With k strips there are k + 1 entries, so the callers pass size() - 1 as the number of
    // strips.
    std::vector<std::uint32_t> ends;     ///< of the strips; a leading 0
    std::vector<PVLoopPoint> references; ///< the contour and the point of each vertex of the strips

  private:
    bool flatten();

    std::vector<std::vector<JtVec3d>> _contours;
    PVLoops<double> _loops;                                 // in the plane, without repeated points,
    std::vector<std::vector<std::uint32_t>> _pointsOfLoops; // which these are
    std::vector<std::uint32_t> _contourOfLoops;
};

bool Region::flatten() {
    // The doubled area vector, right also for polygons that aren't quite flat. In one that crosses itself the
    // sides may cancel out; its largest triangle then shows the plane.
    const std::vector<JtVec3d>& outline = _contours[0];
    // A square with sides of 2 gives two triangles of 4 each, so area becomes 8, twice the real
    // one. Triangles that turn the other way at a dent are subtracted.
    JtVec3d normal, widest;
    for (std::size_t i = 1; i + 1 < outline.size(); ++i) {
        const JtVec3d triangle = cross(outline[i] - outline[0], outline[i + 1] - outline[0]);
        normal += triangle;
        if (dot(triangle, triangle) > dot(widest, widest)) widest = triangle;
    }
    // For the corners (0,0), (1,1), (1,0), (0,1) the triangles give -1 and 1, which cancel; the
    // first one then supplies the normal.
    if (length(normal) < 1e-9 * length(widest)) normal = widest;
    const double area = length(normal);
    // Also ends here for NaN and for fewer than three points.
    if (!(area > 0)) return false;
    normal *= 1 / area;
    // An axis close to the normal would make the cross product tiny. When |x| is 0.5 or more, |y|
    // is at most 0.87, so the product with the y axis is still at least 0.5 long.
    const JtVec3d axis = std::abs(normal[0]) < 0.5 ? JtVec3d(1, 0, 0) : JtVec3d(0, 1, 0);
    // u, v and the normal are right-handed, so an outline that doesn't cross itself runs
    // counterclockwise in the plane, whichever way it faces in space.
    const JtVec3d u = unit(cross(axis, normal)), v = cross(normal, u);

    _pointsOfLoops.clear();
    _contourOfLoops.clear();
    const double size = std::sqrt(area);
    for (std::uint32_t c = 0; c < _contours.size(); ++c) {
        std::vector<JtVec2d> loop;
        std::vector<std::uint32_t> points;
        for (std::uint32_t i = 0; i < _contours[c].size(); ++i) {
            // Measured from the first point and divided by the outline's size, so that the
            // polygon's place and scale drop out.
            const JtVec3d p = (_contours[c][i] - outline[0]) * (1 / size);
            const JtVec2d flat(dot(p, u), dot(p, v));
            if (!loop.empty() && flat == loop.back()) continue;
            loop.push_back(flat);
            points.push_back(i);
        }
        // A square given as five points, the last repeating the first, keeps the indexes 0 to 3.
        while (loop.size() > 1 && loop.back() == loop.front()) {
            loop.pop_back();
            points.pop_back();
        }
        if (loop.size() < 3) {
            if (c == 0) return false;
            continue; // a hole without area
        }
        _loops.push_back(std::move(loop));
        _pointsOfLoops.push_back(std::move(points));
        // When contour 1 is dropped, loop 1 is contour 2; triangulate() needs this to translate
        // back.
        _contourOfLoops.push_back(c);
    }
    return true;
}

bool Region::triangulate() {
    ends.assign(1, 0);
    references.clear();
    if (!flatten()) return false;
    pvTriangulateRegion(_loops, ends, references);
    for (PVLoopPoint& r : references) r = {_contourOfLoops[r.loop], _pointsOfLoops[r.loop][r.point]};
    return !references.empty();
}

} // namespace

Jt::SharedPtr<JtTriStripSet> JtPolygonTessellator::tessellate(const JtPolygonSet& polygons) const {
    const auto source = polygons.topoMesh();
    if (!source) return nullptr;
    const auto result = Jt::make<JtTriStripSet>(source->bindings());
    const auto mesh = result->topoMesh();
    if (!mesh->setVtxRecPool(source->vtxRecPool())) return nullptr;

    const float* coords = source->vtxRecPool()->arrays().coords.data();
    Region region;
    std::vector<std::uint32_t> indices;
    const auto& groups = source->faceGroups();
    auto group = groups.begin();
    for (unsigned p = 0; p < source->numPrims(); ++p) {
        while (group + 1 != groups.end() && (group + 1)->firstPrim <= p) ++group;
        const auto corners = source->primIndices(p);
        std::vector<JtVec3d> points;
        for (unsigned record : corners)
            points.push_back(JtVec3d(JtVec3f::from(coords + 3 * std::size_t(record))));
        region.clear();
        region.addContour(std::move(points));
        if (!region.triangulate()) continue;
        indices.clear();
        // There is one contour here, so the point alone finds the record.
        for (const PVLoopPoint& r : region.references) indices.push_back(corners[r.point]);
        if (!mesh->addPrimitives(group->number, unsigned(region.ends.size()) - 1, region.ends.data(),
                                 indices.data()))
            return nullptr;
    }
    return mesh->numPrims() ? result : nullptr;
}

bool JtPolygonTessellator::tessellate(JtTopoMesh& mesh, unsigned faceGroup, int contours, const int* counts,
                                      const float* const* vertices, const float* const* normals,
                                      const float* const* colors, const float* const* textures, int) const {
    if (contours < 1 || !counts || !vertices) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    Region region;
    for (int c = 0; c < contours; ++c) {
        std::vector<JtVec3d> points;
        for (int i = 0; i < counts[c]; ++i)
            points.push_back(JtVec3d(JtVec3f::from(vertices[c] + 3 * std::size_t(i))));
        region.addContour(std::move(points));
    }
    // Comes before the records are added, so a polygon without area leaves the mesh as it was.
    if (!region.triangulate()) return false;

    std::vector<unsigned> firstRecords;
    for (int c = 0; c < contours; ++c) {
        const float* channels[Jt::Bindings::numChannels] = {textures ? textures[c] : nullptr};
        unsigned first = 0;
        if (!mesh.vtxRecPool()->addVtxRecords(unsigned(counts[c]), first, vertices[c],
                                              normals ? normals[c] : nullptr, colors ? colors[c] : nullptr,
                                              channels))
            return false;
        firstRecords.push_back(first);
    }
    std::vector<unsigned> indices;
    // Points dropped while flattening have records too, so r.point counts within the whole
    // contour. With first records of 10 and 14, point 2 of the second contour is record 16.
    for (const PVLoopPoint& r : region.references) indices.push_back(firstRecords[r.loop] + r.point);
    return mesh.addPrimitives(faceGroup, unsigned(region.ends.size()) - 1, region.ends.data(),
                              indices.data());
}
