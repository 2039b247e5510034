/*
 * Tests which kinds of auxiliary vertex field a packed mesh may carry. A small mesh is drafted as
 * a segment, two words that describe its field are overwritten, and the segment is packed and
 * loaded again, so that the loader meets values the writer was not asked for.
 */
#include "Samples.h"

#include <quill/tarn/storage/HeavyKinds.h>

#include <gtest/gtest.h>

using namespace Jt;

namespace {

/// A mesh whose vertex field says that it is of that kind and mode
SharedPtr<JtBase> meshWithField(std::uint32_t kind, std::uint32_t mode) {
    const auto strips = samples::surface(4, 4);
    const auto field = make<AuxVertexField>();
    field->setGUID(JtGUID({1}));
    field->setSteps(1);
    strips->topoMesh()->vtxRecPool()->bindAuxField(field);
    field->activateStep(0);
    SegmentDraft draft = draftOf(*strips->topoMesh(), SegmentKind::MESH);
    std::uint32_t head[8];
    for (auto& column : draft.columns)
        if (column.shape.bytes() == sizeof head) {
            std::memcpy(head, column.data, sizeof head);
            head[4] = kind;
            head[6] = mode;
            // The column now points into this function's own array, so the draft has to be packed
            // before the function returns.
            column.data = reinterpret_cast<const std::uint8_t*>(head);
        }
    Bytes bytes = std::move(packSegments({&draft, 1})[0]);
    const std::size_t length = bytes.size();
    return make<PackedSegment>(ByteSource::ofBytes(std::move(bytes)), 0, length, SegmentKind::MESH)->load();
}

TEST(MeshSegment, isRefusedWithAFieldOfUnknownKind) {
    const auto mesh = as<JtTopoMesh>(meshWithField(AuxVertexField::tOther, 255));
    ASSERT_TRUE(mesh);
    JtVertexRecordPool copy(mesh->bindings()); // of values that take no room
    const unsigned records[] = {0, 1};
    unsigned first = 0;
    EXPECT_TRUE(copy.addVtxRecords(first, *mesh->vtxRecPool(), records));
    EXPECT_TRUE(copy.auxFields().at(0)->isStepActive(0));
    // Mode 255 passed above with tOther; 256 is refused here.
    for (const auto& [kind, mode] : {std::pair{0u, 0u}, {42u, 0u}, {0x10029u, 0u}, {49u, 256u}})
        EXPECT_THROW(meshWithField(kind, mode), StdException) << kind;
}

} // namespace
