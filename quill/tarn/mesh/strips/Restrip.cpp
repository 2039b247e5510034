#include <quill/tarn/mesh/strips/Restrip.h>

#include <quill/tarn/base/FirstEqual.h>
#include <quill/tarn/mesh/records/RecordValues.h>
#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>

namespace Jt {
namespace {

/// The mesh over the same pool, but with the first of equal records in place of each.
SharedPtr<JtTopoMesh> joined(const JtTopoMesh& mesh) {
    TopoMeshConstInternals view;
    mesh._acquireInternals(view);
    constexpr int most = 3 + 3 + 1 + 4 + 4 * Bindings::numChannels;
    FirstEqual firstEqual(
        [&](unsigned record) {
            std::uint64_t hash = 0; // both zeros are the same
            eachValue(view, record,
                      [&](float v) { hash = mixBits(hash) + std::bit_cast<std::uint32_t>(v + 0.0f); });
            return hash;
        },
        [&](unsigned a, unsigned b) {
            float values[most];
            int count = 0, same = 0;
            eachValue(view, a, [&](float value) { values[count++] = value; });
            eachValue(view, b, [&](float value) { same += value == values[same]; });
            return same == count;
        });
    constexpr unsigned none = ~0u;
    Array<unsigned> firsts;
    firsts.resize(mesh.numVtxRecs(), none);
    PrimArrays prims = mesh.prims();
    for (unsigned& record : prims.indices) {
        if (firsts[record] == none) firsts[record] = firstEqual(record);
        record = firsts[record];
    }
    const auto result = make<JtTopoMesh>(mesh.bindings());
    return result->setVtxRecPool(mesh.vtxRecPool()) && result->adopt(std::move(prims)) ? result : nullptr;
}

} // namespace

SharedPtr<JtTopoMesh> restripped(const JtTopoMesh& mesh) {
    if (mesh.primType() != JtTopoMesh::tTriStrips) return nullptr;
    const SharedPtr<JtTopoMesh> source = joined(*mesh.compacted());
    const auto strips = make<JtTopoMesh>();
    if (!source || !JtTriStripperEngine().apply(*strips, *source) || strips->numPrims() == 0) return nullptr;
    const SharedPtr<JtTopoMesh> result = make<JtTriStripTopoMesh>(mesh.bindings());
    result->lockWrite(true); // groups go on sharing their records
    bool done = true;
    for (const FaceGroup& group : strips->faceGroups())
        done = done &&
               result->addPrimitives(group.number, *strips, group.firstPrim, strips->numPrims(group.number));
    result->lockWrite(false);
    result->setNumFaceGroups(mesh.numFaceGroups());
    return done ? result : nullptr;
}

} // namespace Jt
