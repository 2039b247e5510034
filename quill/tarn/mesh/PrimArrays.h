#pragma once

#include <quill/tarn/base/memory/Array.h>
#include <quill/tarn/mesh/records/VertexArrays.h>

#include <algorithm>

namespace Jt {

/// The primitives of one face group begin here; they end where the next group's begin.
struct FaceGroup {
    unsigned number;
    unsigned firstPrim;
    bool operator==(const FaceGroup&) const = default;
};

/// The primitives of a mesh, sorted by face group. Groups without primitives are not listed: numbers may come
/// from elsewhere and be of any size.
struct PrimArrays {
    Array<FaceGroup> groups;
    unsigned numFaceGroups = 0; ///< above the highest number, or more when the last groups are empty
    Array<unsigned> primEnds;   ///< into the indices; a leading 0
    Array<unsigned> indices;    ///< of vertex records
};

/// Direct access to a mesh: its vertex records and its primitives.
template <class Vertices> struct TopoMeshView : Vertices {
    unsigned numFaceGroups = 0;
    unsigned numPrims = 0;
    unsigned numIndices = 0;
    std::span<const FaceGroup> groups;
    const unsigned* primEnds = nullptr; ///< numPrims + 1 of them, the first 0
    const unsigned* indices = nullptr;

    /// The end of a group among the primitives; that of the group before when it is empty.
    unsigned groupEnd(unsigned group) const {
        const auto next =
            std::upper_bound(groups.begin(), groups.end(), group,
                             [](unsigned number, const FaceGroup& g) { return number < g.number; });
        return next == groups.end() ? numPrims : next->firstPrim;
    }
};

struct TopoMeshInternals : TopoMeshView<VertexRecordPoolInternals> {};
struct TopoMeshConstInternals : TopoMeshView<VertexRecordPoolConstInternals> {};

} // namespace Jt
