/*
 * Gathers the triangle strips of one face and hands out polygons to work with. startFace() empties
 * both stores and sets the face; a region is then built in strips, and flushPrimitives() checks
 * it, marks its vertices with the face where they have no id of their own, adds it to output and
 * leaves strips empty for the next.
 */
#include <quill/JtBrep/tessellation/JtParaTessCntxThread.h>

void PVStrips::clear() {
    indices.clear();
    // The leading 0 lets strip s run from ends[s - 1] to ends[s], with no special case for the
    // first.
    ends.assign(1, 0);
    resizeVertices(0);
}

void PVStrips::resizeVertices(std::size_t count) {
    positions.resize(count);
    normals.resize(count);
    texCoords.resize(count);
    params.resize(count);
    flags.resize(count);
    sourceRefs.resize(count);
}

template <class T> void PVStrips::setVertex(std::size_t i, const PVVertex<T>& vertex) {
    positions[i] = JtVec3f(vertex.position);
    normals[i] = JtVec3f(vertex.normal);
    texCoords[i] = JtVec2f(vertex.texCoord);
    params[i] = JtVec2f(vertex.param);
    flags[i] = vertex.flags;
    sourceRefs[i] = vertex.sourceRef;
}
template void PVStrips::setVertex(std::size_t, const PVVertex<float>&);
template void PVStrips::setVertex(std::size_t, const PVVertex<double>&);

void PVStrips::append(const PVStrips& other) {
    // Taken before anything is added: after 10 vertices and 12 indices, index 2 becomes 12 and an
    // end of 4 becomes 16. The loop over ends skips the leading 0, which would add an empty strip.
    const auto firstVertex = std::uint32_t(positions.size()), firstIndex = std::uint32_t(indices.size());
    for (std::uint32_t index : other.indices) indices.push_back(firstVertex + index);
    for (std::size_t i = 1; i < other.ends.size(); ++i) ends.push_back(firstIndex + other.ends[i]);
    const auto add = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    add(positions, other.positions);
    add(normals, other.normals);
    add(texCoords, other.texCoords);
    add(params, other.params);
    flags.append(other.flags.data(), other.flags.size());
    add(sourceRefs, other.sourceRefs);
}

void PVStrips::turnOver() {
    for (std::size_t strip = 1; strip < ends.size(); ++strip)
        for (std::uint32_t i = ends[strip - 1]; i + 1 < ends[strip]; i += 2)
            std::swap(indices[i], indices[i + 1]);
}

void JtParaTessCntxThread::startFace(std::uint32_t face, bool reversed, float rounding) {
    currentFace = face;
    currentFaceReversed = reversed;
    currentFaceRounding = rounding;
    output.clear();
    strips.clear();
}

void JtParaTessCntxThread::flushPrimitives() {
    if (strips.sourceRefs.size() != strips.positions.size() || !strips.consistent())
        Jt::throwStdException(JtSTATE);
    // Ids of 0 and more stay as they are. The others get the face number below a set top bit: face
    // 5 gives 0x80000005, which is still negative as a signed number.
    for (PVSourceRef& source : strips.sourceRefs)
        if (source.id < 0) source.id = std::int32_t(currentFace | 0x80000000u);
    output.append(strips);
    strips.clear();
}

template <class T>
Jt::SharedPtr<PVPolygon<T>> JtParaTessCntxThread::acquirePVPolygon(bool reversed,
                                                                   const PVPgonEdgeErrFtor<T>* edgeError) {
    auto& [polygons, next] = std::get<Pool<T>>(_pools);
    // Polygons come free in about the order in which they were given out, so the search goes on where it
    // ended; it is short, because a whole model's polygons can be in use at once.
    Jt::SharedPtr<PVPolygon<T>> free;
    for (std::size_t tries = std::min<std::size_t>(polygons.size(), 8); tries > 0 && !free; --tries) {
        next = (next + 1) % polygons.size();
        // A count of 1 means that only the pool holds the polygon, so a user gives it back simply
        // by dropping the last outside reference.
        if (polygons[next]->refCount() == 1) free = polygons[next];
    }
    if (!free) {
        free = Jt::make<PVPolygon<T>>();
        polygons.push_back(free);
    }
    free->clear();
    free->reversed = reversed;
    free->edgeError = edgeError;
    return free;
}
template Jt::SharedPtr<PVPolygon<float>>
JtParaTessCntxThread::acquirePVPolygon(bool, const PVPgonEdgeErrFtor<float>*);
template Jt::SharedPtr<PVPolygon<double>>
JtParaTessCntxThread::acquirePVPolygon(bool, const PVPgonEdgeErrFtor<double>*);
