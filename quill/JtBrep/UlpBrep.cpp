/*
 * Completes the tables of a body and answers questions about its topology and geometry from them.
 * complete() checks the filled tables against one another and derives the way back, from loops to
 * faces, coedges to loops and edges to coedges; lookups in that direction depend on it, so it
 * comes first. Curves absent from their table are built on first request and published there, an
 * edge curve from the surface and parameter curve of its first coedge.
 */
#include <quill/JtBrep/UlpBrep.h>

#include <quill/JtBrep/geometry/SPXYZCurve.h>
#include <quill/JtBrep/geometry/UlpGeometry.h>

namespace Jt {

namespace {

void check(bool sound, int code) {
    if (!sound) throwStdException(code);
}

/// Offsets into a table of `count` entries, and for each entry the owner of its stretch.
std::vector<std::uint32_t> ownersOf(const std::vector<std::uint32_t>& offsets, std::size_t count) {
    check(!offsets.empty() && offsets.front() == 0 && offsets.back() == count &&
              std::is_sorted(offsets.begin(), offsets.end()),
          JtSTATE);
    std::vector<std::uint32_t> owners;
    owners.reserve(count);
    // Grows the table to the end of each stretch: offsets 0, 2, 5 give the owners 0, 0, 1, 1, 1.
    // An empty stretch adds nothing.
    for (std::size_t i = 0; i + 1 < offsets.size(); ++i) owners.resize(offsets[i + 1], std::uint32_t(i));
    return owners;
}

/// A table that has an entry for everything, or may be shorter because the rest is empty.
template <class V> void complete(V& table, std::size_t count) {
    check(table.size() <= count, JtSTATE);
    table.resize(count);
}

} // namespace

template <class T> void UlpBrep<T>::complete() {
    // Comes before the subtraction below, which would wrap round for an empty table.
    check(!loopCoedges.empty(), JtSTATE);
    _loopFaces = ownersOf(faceLoops, loopCoedges.size() - 1);
    _coedgeLoops = ownersOf(loopCoedges, coedgeEdges.size());
    _edgeCoedges.assign(edgeVertices.size(), {none, none});
    for (Index c = 0; c < numCoedges(); ++c) {
        if (coedgeEdges[c] == none) continue;
        check(coedgeEdges[c] < numEdges(), JtSTATE);
        // The lower coedge index comes first, as c rises; a third coedge on the same edge isn't
        // listed.
        auto& [first, second] = _edgeCoedges[coedgeEdges[c]];
        if (first == none)
            first = c;
        else if (second == none)
            second = c;
    }
    // Named with Jt::, as the member complete() hides the free function here. Flags that were left
    // out become false.
    Jt::complete(reversedFaces, numFaces());
    Jt::complete(reversedCoedges, numCoedges());
    Jt::complete(surfaces, numFaces());
    Jt::complete(uvCurves, numCoedges());
    Jt::complete(xyzCurves, numEdges());
    check(storedUVCurves.empty() || storedUVCurves.size() == coedgeEdges.size(), JtSTATE);
    // An emptied box makes bbox() measure anew.
    _box.makeEmpty();
}

template <class T> std::vector<std::uint32_t> UlpBrep<T>::facesLeftOut() const {
    std::vector<Index> faces;
    // The binary search needs sourceFaces in rising order: with 0 and 2 taken out of 4 faces, 1
    // and 3 are left out.
    for (Index f = 0; f < numSourceFaces; ++f)
        if (!std::ranges::binary_search(sourceFaces, f)) faces.push_back(f);
    return faces;
}

template <class T> void UlpBrep<T>::nextFace(Index& face) const {
    if (face >= numFaces()) makeStdException(JtREPORT);
    // The first comparison matters for none: adding 1 wraps it to 0, which would start the walk
    // over.
    face = face < numFaces() && face + 1 < numFaces() ? face + 1 : none;
}

template <class T> std::uint32_t UlpBrep<T>::numLoopsOnFace(Index face) const {
    check(isValidFace(face), JtARGUMENT);
    return faceLoops[face + 1] - faceLoops[face];
}

template <class T> std::uint32_t UlpBrep<T>::loopOnFace(Index face, Index i) const {
    // numLoopsOnFace checks the face first, so faceLoops is not read past its end. With faceLoops
    // 0, 2, 3, face 1 has loop 2 alone.
    check(i < numLoopsOnFace(face), JtARGUMENT);
    return faceLoops[face] + i;
}

template <class T> std::uint32_t UlpBrep<T>::numCoedgesOnLoop(Index loop) const {
    check(loop < numLoops(), JtARGUMENT);
    return loopCoedges[loop + 1] - loopCoedges[loop];
}

template <class T> std::uint32_t UlpBrep<T>::coedgeOnLoop(Index loop, Index i) const {
    check(i < numCoedgesOnLoop(loop), JtARGUMENT);
    return loopCoedges[loop] + i;
}

template <class T> std::uint32_t UlpBrep<T>::faceOfLoop(Index loop) const {
    check(loop < _loopFaces.size(), JtARGUMENT);
    return _loopFaces[loop];
}

template <class T> bool UlpBrep<T>::isOuterLoop(Index loop) const {
    return faceLoops[faceOfLoop(loop)] == loop ||
           (loop < furtherOuterLoops.size() && furtherOuterLoops[loop]);
}

template <class T> std::uint32_t UlpBrep<T>::loopOfCoedge(Index coedge) const {
    check(coedge < _coedgeLoops.size(), JtARGUMENT);
    return _coedgeLoops[coedge];
}

template <class T> std::uint32_t UlpBrep<T>::edgeOfCoedge(Index coedge) const {
    check(coedge < numCoedges(), JtARGUMENT);
    return coedgeEdges[coedge];
}

template <class T> const std::array<std::uint32_t, 2>& UlpBrep<T>::coedgesOfEdge(Index edge) const {
    check(edge < _edgeCoedges.size(), JtARGUMENT);
    return _edgeCoedges[edge];
}

template <class T> std::uint32_t UlpBrep<T>::partnerCoedge(Index coedge) const {
    const auto& [first, second] = coedgesOfEdge(edgeOfCoedge(coedge));
    // An edge with a single coedge gives none. A coedge without an edge doesn't get this far, as
    // coedgesOfEdge raises for none.
    return first == coedge ? second : first;
}

template <class T> bool UlpBrep<T>::isCoedgeReversed(Index coedge) const {
    check(coedge < numCoedges(), JtARGUMENT);
    return coedge < reversedCoedges.size() && reversedCoedges[coedge];
}

template <class T> std::uint32_t UlpBrep<T>::startVertex(Index edge) const {
    check(edge < numEdges(), JtARGUMENT);
    return edgeVertices[edge][0];
}

template <class T> std::uint32_t UlpBrep<T>::endVertex(Index edge) const {
    check(edge < numEdges(), JtARGUMENT);
    return edgeVertices[edge][1];
}

template <class T> bool UlpBrep<T>::isEdgeDegenerate(Index edge, T squaredTolerance) const {
    const XYZCurve<T>* curve = edgeXYZCurve(edge);
    // Raises when the edge has no curve and none can be made, as for one without coedges.
    check(bool(curve), JtSTATE);
    return curve->isDegenerate(squaredTolerance);
}

template <class T> Surface<T>* UlpBrep<T>::faceSurface(Index face) const {
    check(face < surfaces.size(), JtARGUMENT);
    return surfaces[face].get();
}

template <class T> UVCurve<T>* UlpBrep<T>::coedgeUVCurve(Index coedge) const {
    check(coedge < uvCurves.size(), JtARGUMENT);
    if (UVCurve<T>* curve = uvCurves[coedge].published()) return curve;
    return setCoedgeUVCurve(coedge, makeUVCurve(coedge));
}

template <class T> SharedPtr<UVCurve<T>> UlpBrep<T>::makeUVCurve(Index coedge) const {
    if (storedUVCurves.empty()) return {};
    const StoredUVCurve& stored = storedUVCurves[coedge];
    SharedPtr<AnalyticUVCurve<T>> curve;
    if (stored.kind == 1 && stored.index < storedUVLines.size()) {
        const auto line = make<UVLine<T>>();
        line->setStart(storedUVLines[stored.index].point);
        line->setDirection(storedUVLines[stored.index].direction);
        curve = line;
    } else if (stored.kind == 2 && stored.index < storedUVCircles.size()) {
        // Copied, because the range set below belongs to this coedge alone, and others may name
        // the same circle.
        curve = storedUVCircles[stored.index].clone();
    } else if (stored.kind == 1 || stored.kind == 2) {
        // Only an index beyond its table is reported; other kinds, 0 among them, quietly mean no
        // curve.
        makeStdException(JtREPORT);
    }
    if (curve) curve->setParamRange(stored.range);
    return curve;
}

template <class T> XYZCurve<T>* UlpBrep<T>::edgeXYZCurve(Index edge) const {
    check(edge < xyzCurves.size(), JtARGUMENT);
    if (XYZCurve<T>* curve = xyzCurves[edge].published()) return curve;
    const Index coedge = coedgesOfEdge(edge)[0];
    if (coedge == none) return {};
    const SharedPtr<Surface<T>> surface = faceSurface(faceOfLoop(loopOfCoedge(coedge)));
    SharedPtr<UVCurve<T>> uvCurve = coedgeUVCurve(coedge);
    if (!surface || !uvCurve) return {};
    if (isCoedgeReversed(coedge)) {
        // Works on a copy: the curve in the table still has to run along the coedge, while this
        // one has to run along the edge.
        uvCurve = uvCurve.clone();
        uvCurve->reverse();
    }
    return setEdgeXYZCurve(edge, make<SPXYZCurve<T>>(surface, uvCurve));
}

// Two threads may make the same curve at once. The first one stays, and both go on with it.
template <class T>
UVCurve<T>* UlpBrep<T>::setCoedgeUVCurve(Index coedge, const SharedPtr<UVCurve<T>>& curve) const {
    check(coedge < uvCurves.size(), JtARGUMENT);
    return uvCurves[coedge].publish(curve);
}
template <class T>
XYZCurve<T>* UlpBrep<T>::setEdgeXYZCurve(Index edge, const SharedPtr<XYZCurve<T>>& curve) const {
    check(edge < xyzCurves.size(), JtARGUMENT);
    return xyzCurves[edge].publish(curve);
}

template <class T> const JtBox3<T>& UlpBrep<T>::bbox() const {
    // An invalid box stands for one not measured yet. It is written without a lock, so the first
    // call has to be over before other threads ask.
    if (!_box.valid()) _box = ulpBrepBox(this);
    return _box;
}

template class UlpBrep<float>;

} // namespace Jt
