#pragma once

#include <quill/tarn/mesh/Handles.h>
#include <quill/tarn/mesh/PrimArrays.h>
#include <quill/tarn/mesh/records/JtVertexRecordPool.h>
#include <quill/tarn/mesh/records/RecordMap.h>

#include <functional>
#include <memory>

namespace Jt {
class BoxTree;
struct HalfEdges;
} // namespace Jt

/// Primitives over the records of a vertex pool, sorted by face group. A copy has primitives of its own and
/// shares the pool; assignment copies the records too.
///
/// Everything that takes indices checks them once and answers false, with the error state set and nothing
/// added.
class JtTopoMesh : public JtBase {
  public:
    JT_TYPE(JtTopoMesh, JtBase)
    enum PrimType { tTriStrips, tPolygons, tPolylines, tPoints };

    explicit JtTopoMesh(std::uint64_t bindings = Jt::Bindings::tCoords, PrimType type = tTriStrips);
    JtTopoMesh(const JtTopoMesh& other);
    JtTopoMesh& operator=(const JtTopoMesh& other);
    ~JtTopoMesh() override;
    void _makeDeep() override;

    PrimType primType() const { return _primType; }
    void lockRead(bool lock) const { _lock.lockRead(lock); }
    void lockWrite(bool lock) const;
    int lockCount() const { return _lock.lockCount(); }

    // Vertex records. Meshes of a merged pool may show less than the pool holds.
    const Jt::SharedPtr<JtVertexRecordPool>& vtxRecPool() const { return _pool; }
    /// The mesh holds what the pool holds from then on. False when an index would lie past its end.
    bool setVtxRecPool(const Jt::SharedPtr<JtVertexRecordPool>& pool);
    bool _replaceVtxRecPool(const Jt::SharedPtr<JtVertexRecordPool>& pool) { return setVtxRecPool(pool); }
    unsigned numVtxRecs() const { return _pool->numVtxRecs(); }
    std::uint64_t bindings() const { return _bindings; }
    bool setBindings(std::uint64_t bindings); ///< false when records would lose something

    // Primitives
    /// n records and one primitive over them.
    bool addPrimitive(unsigned group, unsigned n, const float* coords, const float* normals = nullptr,
                      const float* colors = nullptr, const float* const* channels = nullptr,
                      const bool* flags = nullptr, bool = false);
    /// n primitives over records that are there: starts has n + 1 entries.
    bool addPrimitives(unsigned group, unsigned n, const unsigned* starts, const unsigned* indices);
    /// Copies primitives of another mesh, and their records too unless both share a pool.
    bool addPrimitives(unsigned group, const JtTopoMesh& source, unsigned first, unsigned count);
    void removeAllPrimitives();

    unsigned numPrims() const { return unsigned(_prims.primEnds.size()) - 1; }
    unsigned numPrims(unsigned group) const;
    unsigned numFaceGroups() const { return _prims.numFaceGroups; } ///< may be huge: loop over faceGroups()
    void setNumFaceGroups(unsigned count);         ///< for groups at the end that have no primitive
    unsigned faceGroupStart(unsigned group) const; ///< its first primitive, or where that would stand
    std::span<const Jt::FaceGroup> faceGroups() const { return prims().groups; } ///< those with primitives
    unsigned faceGroupOfPrim(unsigned prim) const;              ///< 0xFFFFFFFF past the last primitive
    std::span<const unsigned> primIndices(unsigned prim) const; ///< empty past the last primitive
    /// Hands the same to `use`, which must not ask the mesh for more. A host may add primitive by primitive
    /// and look at each: the mesh isn't sorted for that.
    void lookAtPrim(unsigned prim, const std::function<void(std::span<const unsigned>)>& use) const;
    std::size_t numAtoms() const; ///< triangles, polygons, segments or points
    std::size_t numAtoms(unsigned prim) const;
    /// The triangles of strips, three indices each, without those that have a record twice.
    void appendTriangles(unsigned firstPrim, unsigned count, Jt::Array<unsigned>& triangles) const;

    /// Whole arrays, for who reads and writes files; adopt() checks them.
    const Jt::PrimArrays& prims() const;
    bool adopt(Jt::PrimArrays&& prims);
    /// The mesh over a pool of its own, which holds the records that it uses and nothing else; itself when it
    /// has such a pool already.
    Jt::SharedPtr<const JtTopoMesh> compacted() const;

    void _acquireInternals(Jt::TopoMeshConstInternals& view) const;
    void _acquireRecords(Jt::VertexRecordPoolConstInternals& view) const; ///< without the primitives
    void _acquireInternals(Jt::TopoMeshInternals& view); ///< for changing the vertex records in place
    void _releaseInternals(Jt::TopoMeshConstInternals& view) const { view = {}; }
    void _releaseInternals(Jt::TopoMeshInternals& view);

    bool transform(const JtMatrix4d& matrix); ///< all records of the pool, normals too
    bool collocate() { return _pool->collocate(); }
    /// Moves the records of all meshes, which must have one binding word, into the master's pool.
    static bool mergePoolList(JtTopoMesh& master, const std::vector<Jt::SharedPtr<JtTopoMesh>>& meshes,
                              bool = false);

    // Walks. A handle that leads nowhere is invalid.
    Jt::FacetHandle firstFacetOnPrim(unsigned prim) const;
    Jt::VtxHandle firstVtxOnPrim(unsigned prim) const;
    Jt::VtxHandle firstVtxOnPrim(unsigned group, unsigned prim) const; ///< prim counts within the group
    Jt::VtxHandle nextVtxOnPrim(const Jt::VtxHandle& vtx) const;
    unsigned vtxRec(const Jt::VtxHandle& vtx) const; ///< 0xFFFFFFFF for an invalid handle
    /// The next vertex of any primitive on the same record or one of its ring; comes back to where it began.
    Jt::VtxHandle nextEquivVtx(const Jt::VtxHandle& vtx);
    /// A vertex free of its primitive, good in every mesh on the same pool.
    Jt::VtxHandle makeWeak(const Jt::VtxHandle& vtx) const;
    Jt::FacetHandle createPrimitive(unsigned group, const Jt::VtxHandle* vertices, unsigned n);

    // Half-edges run around each triangle of a strip. Records in one place count as one.
    bool ensureTopology();
    Jt::HEdgeHandle anyHalfEdge(const Jt::VtxHandle& vtx); ///< one that starts there
    Jt::HEdgeHandle nextHEdge(const Jt::HEdgeHandle& edge) const;
    Jt::HEdgeHandle prevHEdge(const Jt::HEdgeHandle& edge) const;
    Jt::HEdgeHandle oppositeHEdge(const Jt::HEdgeHandle& edge); ///< invalid at an open border
    Jt::VtxHandle sourceVtx(const Jt::HEdgeHandle& edge) const;
    Jt::VtxHandle targetVtx(const Jt::HEdgeHandle& edge) const;

    const Jt::BoxTree& boxTree(); ///< built on demand; good until the mesh or its records change

  private:
    friend class JtVertexRecordPool;
    void sortPrims() const;
    bool takes(std::size_t morePrims, std::size_t moreIndices);
    void beginGroup(unsigned group);
    bool copyRecords(const JtTopoMesh& source, unsigned first, unsigned count);
    bool usesAllRecords() const;
    void setPool(const Jt::SharedPtr<JtVertexRecordPool>& pool);
    void moveToPool(const Jt::SharedPtr<JtVertexRecordPool>& pool, unsigned first); // its records begin there
    void primsChanged();
    template <class View> void showRecords(View& view) const;
    template <class View> void show(View& view) const;
    std::span<const unsigned> unsortedPrim(unsigned prim) const;
    void joinEdges();
    bool isProper(const Jt::HEdgeHandle& edge) const;
    Jt::HEdgeHandle handle(unsigned edge) const;

    PrimType _primType;
    std::uint64_t _bindings;
    Jt::SharedPtr<JtVertexRecordPool> _pool;
    // Primitives may come in any order of their groups. They are sorted when somebody looks.
    mutable Jt::PrimArrays _prims;
    mutable std::atomic<bool> _sorted{true};
    std::size_t _inOrder = 0; // so many groups, the first ones, while the others aren't
    mutable std::mutex _sortMutex;
    // Where the records of another pool went, so that primitives copied one by one go on sharing them. It
    // goes when the mesh is unlocked, and counts only as long as neither pool was changed otherwise.
    struct Copied {
        std::uint64_t from, to; // versions of the pools
        Jt::RecordMap records;
    };
    mutable std::unique_ptr<Copied> _copied;
    std::unique_ptr<Jt::HalfEdges> _halfEdges;
    std::unique_ptr<Jt::BoxTree> _boxTree;
    std::uint64_t _boxTreeVersion = 0;
    mutable JtMutex _lock;
};

class JtTriStripTopoMesh : public JtTopoMesh {
  public:
    JT_TYPE(JtTriStripTopoMesh, JtTopoMesh)
    explicit JtTriStripTopoMesh(std::uint64_t bindings = Jt::Bindings::tCoords)
        : JtTopoMesh(bindings, tTriStrips) {}
};
