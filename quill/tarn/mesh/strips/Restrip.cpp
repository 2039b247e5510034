#include <quill/tarn/mesh/strips/Restrip.h>

#include <quill/tarn/base/FirstEqual.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/mesh/PairEdges.h>
#include <quill/tarn/mesh/records/RecordValues.h>
#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>

namespace Jt {
namespace {

/// Numbers for each record, and a list of records. They serve twice: fresh memory takes longer than what is
/// done in it.
struct Lists {
    explicit Lists(std::size_t records) { places.resize(records, none), order.reserve(records); }
    Array<unsigned> places, order;
};

/// Gives each record that is used the first one, in the order of their use, that holds the same.
void findFirstEquals(const TopoMeshConstInternals& view, Lists& lists) {
    auto& [firsts, used] = lists;
    for (const unsigned record : std::span(view.indices, view.numIndices))
        if (firsts[record] == none) firsts[record] = record, used.push_back(record);

    constexpr std::size_t worthAThread = 8192;
    const std::size_t parts = usableThreads(used.size() / worthAThread + 1);
    Array<std::uint64_t> hashes(used.size());
    parallel(parts, parts, [&](std::size_t part) {
        for (std::size_t i = part * used.size() / parts; i < (part + 1) * used.size() / parts; ++i) {
            std::uint64_t hash = 0; // both zeros are the same
            eachValue(view, used[i],
                      [&](float v) { hash = mixBits(hash) + std::bit_cast<std::uint32_t>(v + 0.0f); });
            hashes[i] = mixBits(hash);
        }
    });
    // Equal records have equal hashes, so each thread looks for those among its own.
    parallel(parts, parts, [&](std::size_t part) {
        constexpr int most = 3 + 3 + 1 + 4 + 4 * Bindings::numChannels;
        FirstEqual firstEqual([&](unsigned i) { return hashes[i]; },
                              [&](unsigned a, unsigned b) {
                                  float values[most];
                                  int count = 0, same = 0;
                                  eachValue(view, used[a], [&](float value) { values[count++] = value; });
                                  eachValue(view, used[b],
                                            [&](float value) { same += value == values[same]; });
                                  return same == count;
                              });
        for (unsigned i = 0; i < used.size(); ++i)
            if ((hashes[i] >> 32) * parts >> 32 == part) firsts[used[i]] = used[firstEqual(i)];
    });
}

/// The mesh over the same pool, but with the first of equal records in place of each.
SharedPtr<JtTopoMesh> joined(const JtTopoMesh& mesh, Lists& lists) {
    TopoMeshConstInternals view;
    mesh._acquireInternals(view);
    findFirstEquals(view, lists);
    PrimArrays prims = mesh.prims();
    for (unsigned& record : prims.indices) record = lists.places[record];
    const auto result = make<JtTopoMesh>(mesh.bindings());
    return result->setVtxRecPool(mesh.vtxRecPool()) && result->adopt(std::move(prims)) ? result : nullptr;
}

} // namespace

SharedPtr<JtTopoMesh> restripped(const JtTopoMesh& mesh) {
    if (mesh.primType() != JtTopoMesh::tTriStrips) return nullptr;
    const SharedPtr<const JtTopoMesh> whole = mesh.compacted();
    Lists lists(whole->numVtxRecs());
    const SharedPtr<JtTopoMesh> source = joined(*whole, lists);
    const auto strips = make<JtTopoMesh>();
    if (!source || !JtTriStripperEngine().apply(*strips, *source) || strips->numPrims() == 0) return nullptr;
    // Their records follow the face groups, and keep their order within each.
    PrimArrays prims = strips->prims();
    auto& [places, order] = lists;
    std::ranges::fill(places, none);
    order.clear();
    for (std::size_t g = 0; g < prims.groups.size(); ++g) {
        const bool isLast = g + 1 == prims.groups.size();
        const std::span<unsigned> indices(
            &prims.indices[prims.primEnds[prims.groups[g].firstPrim]],
            &prims.indices[0] + prims.primEnds[isLast ? strips->numPrims() : prims.groups[g + 1].firstPrim]);
        const std::size_t first = order.size();
        for (const unsigned record : indices)
            if (places[record] == none) places[record] = 0, order.push_back(record);
        std::sort(order.begin() + first, order.end());
        for (std::size_t i = first; i < order.size(); ++i) places[order[i]] = unsigned(i);
        for (unsigned& record : indices) record = places[record];
    }
    const SharedPtr<JtTopoMesh> result = make<JtTriStripTopoMesh>(mesh.bindings());
    unsigned first;
    if (!result->vtxRecPool()->addVtxRecords(first, *strips->vtxRecPool(), order) ||
        !result->adopt(std::move(prims)))
        return nullptr;
    result->setNumFaceGroups(mesh.numFaceGroups());
    return result;
}

} // namespace Jt
