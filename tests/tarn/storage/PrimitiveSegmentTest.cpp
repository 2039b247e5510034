/*
 * Changes single words of a packed primitive list and checks how AecShape reads the result. A
 * record that can't be understood becomes a null primitive and the rest of the list stays usable,
 * while counts that contradict the data make the whole list fail. The last test checks that clones
 * share a list until one of them adds to it.
 */
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/storage/HeavyKinds.h>

#include <JtBrep/Primitives.h>

#include <gtest/gtest.h>

using namespace Jt;

namespace {

/// A capped cylinder and a disk, with one word of the list in front of their records changed
SharedPtr<AecShape> shapeWith(std::size_t word, std::uint32_t value) {
    AecPrimitiveList list;
    list.primitives = {make<CylinderPrimitive<double>>(PrimFrame(), 1, 2, true),
                       make<DiskPrimitive<double>>(PrimFrame(), 3)};
    SegmentDraft draft = draftOf(list, SegmentKind::PRIMITIVES);
    std::uint32_t heads[6];
    // Words 0, 1 and 2 hold the kind, the number of faces and the length of the first record. The
    // changed copy lives in this function, so packing has to come before the return.
    std::memcpy(heads, draft.columns[0].data, sizeof heads);
    heads[word] = value;
    draft.columns[0].data = reinterpret_cast<const std::uint8_t*>(heads);
    Bytes bytes = std::move(packSegments({&draft, 1})[0]);
    const std::size_t length = bytes.size();
    const auto shape = make<AecShape>();
    shape->primitiveData().setPacked(
        make<PackedSegment>(ByteSource::ofBytes(std::move(bytes)), 0, length, SegmentKind::PRIMITIVES));
    return shape;
}

TEST(PrimitiveSegment, hasANullPrimitiveWithAsManyFacesInPlaceOfABadRecord) {
    for (const std::uint32_t kind :
         {9u, 0x101u, std::uint32_t(PrimKind::ring), std::uint32_t(PrimKind::extruded)}) {
        const auto shape = shapeWith(0, kind);
        ASSERT_EQ(shape->allPrimitives().size(), 2u);
        EXPECT_EQ(shape->getPrimitive(0)->kind(), PrimKind::null);
        // The capped cylinder had three faces, its side and two caps. Keeping that number means
        // that the faces of later primitives keep their places.
        EXPECT_EQ(shape->getPrimitive(0)->numFaces(), 3u);
        EXPECT_TRUE(shape->getPrimitive(1)->isEqual(DiskPrimitive<double>({}, 3)));
    }
}

TEST(PrimitiveSegment, isRefusedWhenItsCountsCantBeTrue) {
    constexpr std::size_t faces = 1, length = 2;
    for (const auto& [word, value] :
         {std::pair{faces, 0u}, {faces, 0xFFFFFFFF}, {faces, 1u << 20}, {length, 1000u}, {length, 1u}}) {
        EXPECT_FALSE(shapeWith(word, value)->primitiveData().ensure());
        EXPECT_EQ(JtErrorState::error()->code(), JtCORRUPT_FILE);
    }
}

TEST(PrimitiveSegment, isSharedByCopiesOfAShapeUntilOneGetsMore) {
    const auto shape = shapeWith(0, std::uint32_t(PrimKind::cylinder)), copy = shape.clone();
    const PrimitivePtr ring = make<RingPrimitive<double>>(PrimFrame(), 5, 4);
    // The list had indices 0 and 1, so the new primitive gets 2.
    EXPECT_EQ(copy->addPrimitives({ring}), JtVec<std::uint32_t>{2});
    const auto second = copy.clone();
    EXPECT_EQ(copy->addPrimitives({ring, ring}), (JtVec<std::uint32_t>{3, 4}));
    // The call with a null among its primitives must add nothing, not even the ring before it: the
    // copy still has 2 + 1 + 2 = 5 below.
    EXPECT_THROW(copy->addPrimitives({ring, nullptr}), StdException);
    EXPECT_EQ(shape->allPrimitives().size(), 2u);
    EXPECT_EQ(second->allPrimitives().size(), 3u);
    EXPECT_EQ(copy->allPrimitives().size(), 5u);
    // The ring reaches 5 in x and y, and the cylinder gives the height of 2.
    EXPECT_EQ(second->bBox(), (JtBox3f{{-5, -5, 0}, {5, 5, 2}}));
}

} // namespace
