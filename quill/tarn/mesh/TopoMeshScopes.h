#pragma once

#include <quill/tarn/mesh/JtTopoMesh.h>

#include <array>

/// The write locks of a mesh and its pool for the length of a scope.
class ScopedTopoMeshWrite {
  public:
    ScopedTopoMeshWrite() = default;
    explicit ScopedTopoMeshWrite(const Jt::SharedPtr<JtTopoMesh>& mesh) { setMesh(mesh); }
    ScopedTopoMeshWrite(const ScopedTopoMeshWrite&) = delete;
    ScopedTopoMeshWrite& operator=(const ScopedTopoMeshWrite&) = delete;
    ~ScopedTopoMeshWrite();

    void
    setMesh(const Jt::SharedPtr<JtTopoMesh>& mesh); ///< lets the mesh it held go first; null only lets go

  private:
    void unlock();

    Jt::SharedPtr<JtTopoMesh> _mesh;
    Jt::SharedPtr<JtVertexRecordPool> _pool;
    bool _locked = false;
};

/// Direct access to a mesh for the length of a scope, through a record that the user of the scope supplies.
class ScopedVertexRecordPoolAccess {
  public:
    explicit ScopedVertexRecordPoolAccess(Jt::TopoMeshInternals* internals) : _internals(internals) {}
    ScopedVertexRecordPoolAccess(const ScopedVertexRecordPoolAccess&) = delete;
    ScopedVertexRecordPoolAccess& operator=(const ScopedVertexRecordPoolAccess&) = delete;
    ~ScopedVertexRecordPoolAccess();

    void setMesh(const Jt::SharedPtr<JtTopoMesh>& mesh);

  private:
    Jt::SharedPtr<JtTopoMesh> _mesh;
    Jt::TopoMeshInternals* _internals;
    bool _acquired = false;
};

/// What a tessellator knows of each vertex record that it added: three numbers of its own.
using JtVertexInfo = std::array<std::uint32_t, 3>;
struct GuardedVertexInfoList {
    ReadWriteMutex mutex;
    Jt::Array<JtVertexInfo> items;
};

/// Appends a batch of tessellated primitives to a mesh under its write locks; several threads may do so at
/// once. The points that the indices use become vertex records, and the items of those go into the list. The
/// indices are turned into those of the records. Raises what goes wrong.
void addPrimitivesToTopoMesh(unsigned topoPrimType, const JtVec<unsigned>& primOffsets,
                             JtVec<unsigned>& vertexIndices, const JtVec<JtVec3f>& points,
                             const float* const& normals, const float* const& textureCoords,
                             const float* const& colors, const bool* const& flags,
                             const JtVec<JtVertexInfo>& vertexInfo, Jt::SharedPtr<JtTopoMesh> mesh,
                             GuardedVertexInfoList& infoList);
