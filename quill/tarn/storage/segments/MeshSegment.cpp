/*
 * Turns a mesh into columns of numbers and back. The writer compacts the mesh, then stores a head,
 * the indices (plain, or as strip signs and jumps), primitive lengths, face groups, the record
 * arrays that the binding word names, and auxiliary fields if there are some. The reader needs the
 * head first, because its binding word tells which arrays to ask for. It unpacks those together,
 * lets the mesh adopt them, and reads the fields last, as the size of their values depends on the
 * number of records.
 */
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/storage/HeavyKinds.h>
#include <quill/tarn/storage/segments/FieldLimits.h>
#include <quill/tarn/storage/segments/StripCode.h>

#include <cstring>

namespace Jt {
namespace {

/// Columns of a mesh. The values go into files.
enum : int {
    HEAD, ///< kind of primitives, number of face groups, binding word in two halves
    INDICES,
    PRIM_LENGTHS,
    GROUPS, ///< number and first primitive
    COORDS,
    NORMALS,
    COLORS,
    FLAGS,
    CHANNELS,                                  ///< one for each channel
    FIELDS = CHANNELS + Bindings::numChannels, ///< GUID in four words, kind, flag, mode, number of steps
    STEPS,                                     ///< for each step of each field
    STRIP_SIGNS,                               ///< with the next one, in place of the indices
    STRIP_JUMPS,
    STEP_VALUES = 64 ///< one for each active step
};
enum Step : std::uint8_t { ACTIVE = 1, MASKED = 2 };
constexpr int headWords = 4, fieldWords = 8;
// Step values take the columns from 64 up to 64 + 0xFF00 - 1 = 65343 at most, so that their
// numbers fit into 16 bits.
static_assert(STEP_VALUES + mostFieldSteps <= 0xFFFF);

/// What the fields take in memory besides their values, generously.
constexpr std::uint64_t memoryOf(std::uint64_t fields, std::uint64_t steps) {
    return fields * 256 + steps * 64;
}

/// Calls for each array of the records that the bindings ask for.
template <class Arrays, class F> void eachArray(Arrays& arrays, Bindings bindings, F&& call) {
    // Writer and reader both come through here, so one binding word gives the same columns and
    // component counts on both sides. Coordinates are there whatever the bindings say.
    call(COORDS, arrays.coords, 3);
    if (bindings.normals()) call(NORMALS, arrays.normals, 3);
    if (bindings.colors()) call(COLORS, arrays.colors, bindings.colors());
    if (bindings.flags()) call(FLAGS, arrays.flags, 1);
    for (int c = 0; c < Bindings::numChannels; ++c)
        if (bindings.channel(c)) call(CHANNELS + c, arrays.channels[c], bindings.channel(c));
}

RecordShape shapeOf(const AuxVertexField& field) {
    return {std::uint8_t(field.kind() == AuxVertexField::tInt32 ? 4 : 8),
            std::uint8_t(field.numComponents())};
}

void writeIndices(const JtTopoMesh& mesh, SegmentDraft& draft) {
    const Array<unsigned>& indices = mesh.prims().indices;
    // Where few records are used twice, the indices just count up.
    const bool isKnit = mesh.primType() == JtTopoMesh::tTriStrips && indices.size() >= 256 &&
                        indices.size() > mesh.numVtxRecs() * std::size_t(5) / 4;
    // With 1000 records, strips are coded from 1251 indices on. With 2000 indices the code is then
    // kept up to 1000 + 2000 / 4 = 1500 jumps; beyond that the plain indices are written.
    StripCode code = isKnit ? StripCode::of(mesh.prims(), mesh.numVtxRecs()) : StripCode();
    // Records that lie in the host's order cost a jump each, where they are first used.
    if (!isKnit || code.jumps.size() > mesh.numVtxRecs() + indices.size() / 4)
        return draft.add(INDICES, std::span<const unsigned>(indices), 1, Content::INDICES);
    // INDICES stays unwritten in this form. Signs that aren't empty are what tells the reader to
    // rebuild the indices.
    draft.give(STRIP_SIGNS, std::move(code.signs), 1, Content::TEXT);
    draft.give(STRIP_JUMPS, std::move(code.jumps), 1, Content::INDICES);
}

void writeFields(const JtVertexRecordPool& pool, SegmentDraft& draft) {
    // The reader takes more fields than this for corruption, so such a mesh must fail here and not
    // when it is read.
    if (pool.auxFields().size() > mostFields) throwStdException(JtNOT_SUPPORTED);
    Array<std::uint32_t> heads;
    Bytes steps;
    int values = 0;
    for (const auto& field : pool.auxFields()) {
        std::uint32_t head[fieldWords] = {
            0, 0, 0, 0, field->kind(), field->flag(), field->mode(), field->numSteps()};
        std::memcpy(head, field->guid().bytes().data(), 16);
        heads.append(head, fieldWords);
        for (unsigned s = 0; s < field->numSteps(); ++s) {
            const bool active = field->isStepActive(s);
            steps.push_back(std::uint8_t((active ? ACTIVE : 0) | (field->stepMask()[s] ? MASKED : 0)));
            // The byte is written for every step, but a column just for active steps with
            // components. If a first field's steps are active, inactive, active, they use columns
            // 64 and 65, and the next field goes on at 66.
            if (!active || field->numComponents() == 0) continue;
            if (values == mostFieldSteps) throwStdException(JtNOT_SUPPORTED);
            draft.add(STEP_VALUES + values++, shapeOf(*field), Content::REALS, field->bytes(s));
        }
    }
    // The reader asks for the same sum through the same function. Two fields with three steps each
    // give 2 * 256 + 6 * 64 = 896.
    draft.memory = memoryOf(pool.auxFields().size(), steps.size());
    draft.give(FIELDS, std::move(heads), fieldWords, Content::INDICES);
    draft.give(STEPS, std::move(steps), 1, Content::TEXT);
}

void readFields(JtVertexRecordPool& pool, SegmentReader& segment) {
    Array<std::uint32_t> heads;
    Bytes steps;
    segment.want(FIELDS, heads, fieldWords);
    segment.want(STEPS, steps, 1);
    segment.unpack();
    if (heads.size() > mostFields * fieldWords) corrupt();
    segment.allow(memoryOf(heads.size() / fieldWords, steps.size()));
    std::size_t nextStep = 0;
    int values = 0;
    for (const std::uint32_t* head = heads.begin(); head != heads.end(); head += fieldWords) {
        std::array<std::uint8_t, 16> guid;
        std::memcpy(guid.data(), head, guid.size());
        const auto field = make<AuxVertexField>();
        field->setGUID(JtGUID(guid));
        field->setKind(head[4]);
        // A kind without components is accepted for tOther alone, and the mode has to fit the
        // unsigned char it is cast to below.
        if ((field->numComponents() == 0 && head[4] != AuxVertexField::tOther) || head[6] > 0xFF) corrupt();
        field->setFlag(head[5] != 0);
        field->setMode(static_cast<unsigned char>(head[6]));
        // Since nextStep never passes steps.size(), the difference can't wrap, and the step loop
        // stays within the array.
        if (head[7] > steps.size() - nextStep) corrupt();
        field->setSteps(head[7]);
        pool.bindAuxField(field);
        for (unsigned s = 0; s < head[7]; ++s) {
            const std::uint8_t step = steps[nextStep++];
            field->setStepMask(s, step & MASKED);
            if (!(step & ACTIVE)) continue;
            if (field->numComponents() > 0) { // memory only for values that are there
                Bytes bytes;
                segment.want(STEP_VALUES + values++, shapeOf(*field), bytes);
                // Stands between want and unpack, so that a column of the wrong length is refused
                // before it is unpacked.
                if (bytes.size() != std::size_t(pool.numVtxRecs()) * shapeOf(*field).bytes()) corrupt();
                segment.unpack();
                field->activateStep(s);
                if (!field->setBytes(s, std::move(bytes))) corrupt();
            } else {
                field->activateStep(s);
            }
        }
    }
    // Each step byte must belong to a field; some left over mean that the heads and the steps
    // disagree.
    if (nextStep != steps.size()) corrupt();
}

} // namespace

void writeMesh(const JtBase& value, SegmentDraft& draft) {
    const auto mesh = static_cast<const JtTopoMesh&>(value).compacted();
    // The draft gets spans into the arrays of the compacted mesh, which nobody else need hold.
    // This pointer's deleter does nothing, but its capture keeps a reference to the mesh for as
    // long as the draft keeps the pointer.
    draft.keep(std::shared_ptr<const void>(mesh.get(), [mesh](const void*) {}));
    const JtVertexRecordPool& pool = *mesh->vtxRecPool();
    const PrimArrays& prims = mesh->prims();

    const std::uint32_t head[headWords] = {std::uint32_t(mesh->primType()), prims.numFaceGroups,
                                           std::uint32_t(mesh->bindings()),
                                           std::uint32_t(mesh->bindings() >> 32)};
    draft.give(HEAD, Array<std::uint32_t>(std::span(head)), headWords, Content::INDICES);
    writeIndices(*mesh, draft);
    // There is one end more than there are primitives, the first being where primitive 0 starts:
    // ends 0, 5, 9 become lengths 5, 4. With no entry at all, size() - 1 would wrap.
    Array<std::uint32_t> lengths(prims.primEnds.size() - 1), groups;
    for (std::size_t i = 0; i < lengths.size(); ++i) lengths[i] = prims.primEnds[i + 1] - prims.primEnds[i];
    for (const FaceGroup& group : prims.groups) {
        groups.push_back(group.number);
        groups.push_back(group.firstPrim);
    }
    draft.give(PRIM_LENGTHS, std::move(lengths), 1, Content::INDICES);
    draft.give(GROUPS, std::move(groups), 2, Content::INDICES);
    eachArray(pool.arrays(), mesh->bindings(), [&](int id, const auto& numbers, int components) {
        draft.add(id, std::span(numbers.data(), numbers.size()), components, Content::REALS);
    });
    if (!pool.auxFields().empty()) writeFields(pool, draft);
}

SharedPtr<JtBase> readMesh(SegmentReader& segment) {
    const Array<std::uint32_t> head = segment.get<std::uint32_t>(HEAD, headWords);
    if (head.size() != headWords || head[0] > JtTopoMesh::tPoints) corrupt();
    const std::uint64_t bindings = head[2] | std::uint64_t(head[3]) << 32;

    VertexArrays records;
    PrimArrays prims;
    Array<std::uint32_t> groups;
    eachArray(records, bindings,
              [&](int id, auto& numbers, int components) { segment.want(id, numbers, components); });
    segment.want(INDICES, prims.indices, 1);
    StripCode code;
    segment.want(STRIP_SIGNS, code.signs, 1);
    segment.want(STRIP_JUMPS, code.jumps, 1);
    segment.want(GROUPS, groups, 2);
    prims.primEnds.resize(1, 0);
    Array<std::uint32_t> lengths;
    segment.want(PRIM_LENGTHS, lengths, 1);
    segment.unpack();

    // Summed in 64 bits, because the ends stored below keep just the lower 32. A sum that doesn't
    // fit is refused after the loop, before the ends are used. Lengths 5, 4 give ends 0, 5, 9.
    std::uint64_t end = 0;
    prims.primEnds.resize(lengths.size() + 1);
    for (std::size_t i = 0; i < lengths.size(); ++i) {
        end += lengths[i];
        prims.primEnds[i + 1] = std::uint32_t(end);
    }
    // In strip form the indices don't exist yet, so the lengths must add up to the number of
    // signs, one for each index.
    if (end != (code.signs.empty() ? prims.indices.size() : code.signs.size()) || end > UINT32_MAX) corrupt();
    if (!code.signs.empty()) code.unpack(prims, unsigned(records.coords.size() / 3));
    for (std::size_t i = 0; i < groups.size(); i += 2) prims.groups.push_back({groups[i], groups[i + 1]});
    prims.numFaceGroups = head[1];

    const auto type = JtTopoMesh::PrimType(head[0]);
    const auto mesh = type == JtTopoMesh::tTriStrips ? SharedPtr<JtTopoMesh>(new JtTriStripTopoMesh(bindings))
                                                     : make<JtTopoMesh>(bindings, type);
    if (!mesh->vtxRecPool()->adopt(std::move(records)) || !mesh->adopt(std::move(prims))) corrupt();
    // Has to follow adopt: the values of each step are measured against the pool's number of
    // records.
    readFields(*mesh->vtxRecPool(), segment);
    return mesh;
}

} // namespace Jt
