#include <quill/JtBrep/tessellation/JtParaLaceEngine.h>

#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/JtBrep/polygons/PVMonotone.h>
#include <quill/JtBrep/polygons/PVTriangulate.h>

template <class T>
void PVPTessEdgeErrFtor<T>::operator()(std::pair<T, T>& result, const PVPolygon<T>& polygon, int i,
                                       int j) const {
    const PVVertex<T>&a = polygon.vertices[i], &b = polygon.vertices[j];
    const JtVec3<T> d = b.position - a.position;
    const T span = std::max(length(d), T(1e-38)); // coincident points stay comparable
    const JtVec2<T> middle = (a.param + b.param) * T(0.5);
    JtVec3<T> p;
    _surface.evaluate(_range.clamp({(1 - middle[0]) * _range.min[0] + middle[0] * _range.max[0],
                                    (1 - middle[1]) * _range.min[1] + middle[1] * _range.max[1]}),
                      p);
    const JtVec3<T> e = p - a.position;
    const T along = dot(e, d * (1 / span));
    const T deviation = std::sqrt(std::max(dot(e, e) - along * along, T(0)));
    result.first = deviation / (_chordal > 0 ? _chordal : span);
    result.second = _length > 0 ? span / _length : T(0);
}
template class PVPTessEdgeErrFtor<float>;
template class PVPTessEdgeErrFtor<double>;

JtParaLaceEngine::LaceMode JtParaLaceEngine::classifySurface(const Jt::Surface<float>& surface) {
    if (const auto* nurbs = Jt::as<Jt::NURBSSurface<float>>(&surface)) {
        int uDegree, vDegree, uCount, vCount;
        nurbs->getDegreeAndNumVertices(uDegree, vDegree, uCount, vCount);
        // Several patches side by side meet in creases, which a sweep would lay triangles across.
        return uCount == 2 && vCount == 2 ? Bilinear : Curved;
    }
    if (surface.isA(Jt::Plane<float>::classTypeID())) return Flat;
    if (surface.isA(Jt::StraightRevolvedSurface<float>::classTypeID()) ||
        surface.isA(Jt::SweptSurface<float>::classTypeID()))
        return Ruled;
    return Curved;
}

bool JtParaLaceEngine::lace(const Region& region, JtParaTessCntxThread& context) const {
    std::size_t count = 0;
    for (const auto& polygon : region) count += polygon->vertices.size();
    const bool sweep = _mode == Flat ? count > 1000 : _mode != Curved; // on a plane that is only quicker
    if (sweep && laceStructured(region, context)) return true;
    return pvTriangulateContours<float>(region, context, &_error);
}

bool JtParaLaceEngine::laceStructured(const Region& region, JtParaTessCntxThread& context) const {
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
    std::vector<PVLoopPoint> points;
    if (!pvMonotoneTriangulate(loops, _mode == Ruled ? 1 : 0, context.currentFaceReversed, strips.ends,
                               points)) {
        strips.clear();
        return false;
    }
    for (const PVLoopPoint& p : points) strips.indices.push_back(firsts[p.loop] + p.point);
    strips.resizeVertices(count);
    std::size_t i = 0;
    for (const auto& polygon : region)
        for (const PVVertex<float>& vertex : polygon->vertices) strips.setVertex(i++, vertex);
    context.flushPrimitives();
    return true;
}
