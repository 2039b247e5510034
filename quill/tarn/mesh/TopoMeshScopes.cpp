/*
 * Holds a mesh and its record pool locked for writing, or a view of its internals acquired, for as
 * long as a scope object lives, and appends indexed primitives under such a lock. Switching to
 * another mesh gives up the old one first.
 */
#include <quill/tarn/mesh/TopoMeshScopes.h>

// Null just unlocks; the mesh already locked stays as it is.
void ScopedTopoMeshWrite::setMesh(const Jt::SharedPtr<JtTopoMesh>& mesh) {
    if (_mesh && _mesh != mesh) {
        unlock();
        _mesh.reset();
    }
    if (!mesh || _locked) return;
    _mesh = mesh;
    // Remembered so that unlock() releases the pool that was locked, even if the mesh has got
    // another since.
    _pool = mesh->vtxRecPool();
    _pool->lockWrite(true); // always before the mesh
    _mesh->lockWrite(true);
    _locked = true;
}

ScopedTopoMeshWrite::~ScopedTopoMeshWrite() { unlock(); }

void ScopedTopoMeshWrite::unlock() {
    if (!_locked) return;
    _pool->lockWrite(false);
    _mesh->lockWrite(false);
    _locked = false;
}

void ScopedVertexRecordPoolAccess::setMesh(const Jt::SharedPtr<JtTopoMesh>& mesh) {
    if (!mesh || !_internals) return Jt::makeStdException(JtREPORT);
    if (_acquired && _mesh != mesh) {
        // One view serves every mesh in turn, so it must be released before it is filled again.
        _mesh->_releaseInternals(*_internals);
        _acquired = false;
    }
    _mesh = mesh;
    if (_acquired) return;
    _mesh->_acquireInternals(*_internals);
    _acquired = true;
}

ScopedVertexRecordPoolAccess::~ScopedVertexRecordPoolAccess() {
    if (_acquired) _mesh->_releaseInternals(*_internals);
}

void addPrimitivesToTopoMesh(unsigned topoPrimType, const JtVec<unsigned>& primOffsets,
                             JtVec<unsigned>& vertexIndices, const JtVec<JtVec3f>& points,
                             const float* const& normals, const float* const& textureCoords,
                             const float* const& colors, const bool* const& flags,
                             const JtVec<JtVertexInfo>& vertexInfo, Jt::SharedPtr<JtTopoMesh> mesh,
                             GuardedVertexInfoList& infoList) {
    constexpr unsigned unused = ~0u;
    if (!mesh) Jt::throwStdException(JtARGUMENT);
    if (points.empty()) return;
    std::size_t used = 0; // points up to the last one with an index
    // Widened before adding 1, so that with a 64-bit size_t index 0xFFFFFFFF fails the check below
    // instead of wrapping to 0. Indices 4, 0, 2 give 5.
    for (const unsigned index : vertexIndices) used = std::max(used, std::size_t(index) + 1);
    if (used > points.size() || used > vertexInfo.size()) Jt::throwStdException(JtARGUMENT);
    if (primOffsets.empty() || primOffsets.back() > vertexIndices.size()) Jt::throwStdException(JtARGUMENT);

    const ScopedTopoMeshWrite lock(mesh);
    const Jt::SharedPtr<JtVertexRecordPool> pool = mesh->vtxRecPool();
    const float* const channels[Jt::Bindings::numChannels] = {textureCoords};
    unsigned first = pool->numVtxRecs();
    JtVec<unsigned> map;
    // Fills map with the record of each point, or unused for a point that got none.
    if (!pool->addVtxRecords(vertexIndices.data(), unsigned(vertexIndices.size()), first, map,
                             points.front().data(), normals, colors, channels, flags))
        Jt::throwStdExceptionFromErrorState();
    {
        const ReadWriteMutexGuard guard(infoList.mutex);
        // Infos are appended in point order, one per point that has a record.
        for (std::size_t point = 0; point < map.size(); ++point)
            if (map.data()[point] != unused) infoList.items.push_back(vertexInfo.data()[point]);
    }
    // Changes the caller's array: from here on it holds record indices, not point indices.
    for (unsigned& index : vertexIndices) index = map.data()[index];
    // Offsets 0, 3, 7 make two primitives. topoPrimType is passed as the face group.
    if (!mesh->addPrimitives(topoPrimType, unsigned(primOffsets.size()) - 1, primOffsets.data(),
                             vertexIndices.data()))
        Jt::throwStdExceptionFromErrorState();
}
