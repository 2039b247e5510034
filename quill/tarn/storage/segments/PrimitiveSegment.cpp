#include <quill/JtBrep/primitives/NullPrimitive.h>
#include <quill/JtBrep/primitives/PrimRecords.h>
#include <quill/tarn/base/streams/JtBaseDataStream.h>
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/storage/HeavyKinds.h>

namespace Jt {
namespace {

/// Columns of the primitives of a shape. The values go into files.
enum : int {
    PRIMITIVES, ///< of each: its kind, its faces, the length of its record
    RECORDS,    ///< one after the other
};
constexpr int primitiveWords = 3;

/// For the primitive, and for the entries that its faces get in a palette map
std::uint64_t memoryFor(std::uint32_t faces, std::uint32_t recordBytes) {
    return 64 + 4 * std::uint64_t(faces) + 4 * std::uint64_t(recordBytes);
}

// One bad record doesn't cost the others their handles or their materials.
PrimitivePtr primitiveOrNull(std::uint32_t kind, std::uint32_t faces, std::span<const std::uint8_t> bytes) {
    try {
        require(kind <= 0xFF);
        JtBaseDataReader record(bytes);
        const PrimitivePtr primitive = readPrimitive(PrimKind(kind), record);
        if (record.left() == 0 && primitive->numFaces() == faces) return primitive;
    } catch (const StdException&) {
    }
    return make<NullPrimitive<double>>(faces);
}

} // namespace

void writePrimitives(const JtBase& value, SegmentDraft& draft) {
    const auto records = std::make_shared<JtBaseDataStream>();
    Array<std::uint32_t> heads;
    for (const PrimitivePtr& primitive : static_cast<const AecPrimitiveList&>(value).primitives) {
        const std::size_t before = records->bytes().size();
        primitive->write(*records);
        const std::size_t length = records->bytes().size() - before;
        require(length <= 0xFFFFFFFF, JtINDEX);
        const std::uint32_t head[primitiveWords] = {std::uint32_t(primitive->kind()), primitive->numFaces(),
                                                    std::uint32_t(length)};
        heads.append(head, primitiveWords);
        draft.memory += memoryFor(head[1], head[2]);
    }
    draft.give(PRIMITIVES, std::move(heads), primitiveWords, Content::INDICES);
    draft.add(RECORDS, std::span<const std::uint8_t>(records->bytes()), 1, Content::TEXT);
    draft.keep(records);
}

SharedPtr<JtBase> readPrimitives(SegmentReader& segment) {
    const Array<std::uint32_t> heads = segment.get<std::uint32_t>(PRIMITIVES, primitiveWords);
    const Bytes records = segment.get<std::uint8_t>(RECORDS);
    std::span<const std::uint8_t> rest(records.data(), records.size());
    const auto list = make<AecPrimitiveList>();
    for (const std::uint32_t* head = heads.begin(); head != heads.end(); head += primitiveWords) {
        const std::uint32_t kind = head[0], faces = head[1], length = head[2];
        if (length > rest.size()) corrupt();
        segment.allow(memoryFor(faces, length));
        list->primitives.push_back(primitiveOrNull(kind, faces, rest.first(length)));
        rest = rest.subspan(length);
    }
    if (!rest.empty()) corrupt();
    return list;
}

} // namespace Jt
