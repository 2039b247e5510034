#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/base/threads/JtMutex.h>
#include <quill/tarn/mesh/records/AuxVertexField.h>
#include <quill/tarn/mesh/records/VertexArrays.h>

#include <mutex>
#include <unordered_set>
#include <vector>

class JtTopoMesh;

/// Vertex records that one or more meshes index. Records are only appended: an index stays good.
///
/// Whoever shares a pool between threads locks it, the pool before the mesh. Nothing here locks by itself.
class JtVertexRecordPool : public JtBase {
  public:
    JT_TYPE(JtVertexRecordPool, JtBase)

    static constexpr unsigned maxRecords = 0x7FFFFFFF; ///< rings hold signed indices

    explicit JtVertexRecordPool(std::uint64_t bindings = Jt::Bindings::tCoords);
    JtVertexRecordPool(const JtVertexRecordPool& other); ///< the records and their fields, not the meshes
    JtVertexRecordPool& operator=(const JtVertexRecordPool&) = delete;
    ~JtVertexRecordPool() override;

    void lockRead(bool lock) const { _lock.lockRead(lock); }
    void lockWrite(bool lock) const { _lock.lockWrite(lock); }
    int lockCount() const { return _lock.lockCount(); }

    unsigned numVtxRecs() const { return _count; }
    std::uint64_t bindings() const { return _bindings; }
    /// False when records that are there would lose something. What they gain is 0.
    bool setBindings(std::uint64_t bindings);

    bool isShared() const; ///< by several meshes
    bool refusesChanges() const { return false; }
    bool isCollocated() const { return _collocated; }
    void setCollocated(bool collocated) { _collocated = collocated; }
    /// Links the records of one position into rings, whatever else they hold.
    bool collocate(bool again = false, int dimensions = 2);

    /// Appends n records. Colours have 3 numbers each, a channel as many as it binds; a null array gives
    /// zeros, an array that isn't bound is ignored. `first` is the index of the first new record.
    bool addVtxRecords(unsigned n, unsigned& first, const float* coords, const float* normals = nullptr,
                       const float* colors = nullptr, const float* const* channels = nullptr,
                       const bool* flags = nullptr, bool = false);
    /// Appends copies of another pool's records, moved by the matrix, with the auxiliary fields that both
    /// have.
    bool addVtxRecords(unsigned& first, const JtVertexRecordPool& other, const JtMatrix4f& matrix);
    /// Appends the points that the indices use, in their order. `map` tells the record of each point up to
    /// the highest index, 0xFFFFFFFF for those left out. `first` comes in as the old record count and stays.
    bool addVtxRecords(const unsigned* indices, unsigned count, unsigned& first, JtVec<unsigned>& map,
                       const float* coords, const float* normals = nullptr, const float* colors = nullptr,
                       const float* const* channels = nullptr, const bool* flags = nullptr, bool = false);

    /// One record, or a choice of them in the order of the indices. An index past the end raises.
    Jt::VertexRecordPoolConstInternals getVtxRecord(unsigned record) const;
    void _getVtxRecords(std::span<const unsigned> indices, Jt::VertexArrays& records) const;

    void _acquireInternals(Jt::VertexRecordPoolConstInternals& view) const;
    void _acquireInternals(Jt::VertexRecordPoolInternals& view); ///< for changing values in place
    void _releaseInternals(Jt::VertexRecordPoolConstInternals& view) const { view = {}; }
    void _releaseInternals(Jt::VertexRecordPoolInternals& view);

    /// Whole arrays, for who reads and writes files. adopt() replaces all records; false, and nothing
    /// changed, when the arrays don't fit the bindings or each other.
    const Jt::VertexArrays& arrays() const { return _arrays; }
    bool adopt(Jt::VertexArrays&& arrays);

    /// Appends copies of another pool's records with all they hold here and all their auxiliary fields.
    bool addVtxRecords(unsigned& first, const JtVertexRecordPool& other, std::span<const unsigned> records);
    /// Appends the other pool with all it holds, and moves its meshes over to this one. Each of them goes on
    /// showing what it showed before.
    bool merge(Jt::SharedPtr<JtVertexRecordPool> other, bool = true);

    const std::vector<Jt::SharedPtr<Jt::AuxVertexField>>& auxFields() const { return _fields; }
    void bindAuxField(const Jt::SharedPtr<Jt::AuxVertexField>& field); ///< raises when it is bound already
    bool unbindAuxField(const JtGUID& guid);                           ///< false when there is none
    Jt::SharedPtr<Jt::AuxVertexField> auxField(const JtGUID& guid) const;

    void setDynamic(bool) {}
    std::uint64_t version() const { return _version; } ///< no two pools or states of a pool have the same

  private:
    friend class JtTopoMesh;
    bool addRecords(Jt::Bindings bindings, unsigned n, unsigned& first, const float* coords,
                    const float* normals, const float* colors, const float* const* channels,
                    const bool* flags);
    bool makeRoom(std::size_t more);
    void grown(std::size_t more);
    void changed();
    void copyFields(const JtVertexRecordPool& other, std::span<const unsigned> records, unsigned first);
    bool appendPool(const JtVertexRecordPool& other, unsigned& first); // everything that it holds

    std::uint64_t _bindings;
    unsigned _count = 0;
    std::uint64_t _version;
    bool _collocated = false;
    bool _ringHolds = false; // no record came or moved since
    Jt::VertexArrays _arrays;
    Jt::Array<int> _ring;
    std::vector<Jt::SharedPtr<Jt::AuxVertexField>> _fields;
    std::unordered_set<JtTopoMesh*> _meshes;
    mutable std::mutex _meshesMutex; // meshes of one pool may end on several threads
    mutable JtMutex _lock;
};
