/*
 * Ties each kind of heavy data to the functions that write and read it, and uses that table in
 * both directions. draftOf() turns a value in memory into a segment draft, while
 * PackedSegment::load() turns stored bytes back into a value. plainBytesOf() estimates sizes
 * beforehand, from which saving decides whether to copy. The remaining methods detach a packed
 * segment from its file by taking its bytes into memory.
 */
#include <quill/tarn/graph/attributes/Image.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/pmi/PMIDataManager.h>
#include <quill/tarn/precise/AecShape.h>
#include <quill/tarn/precise/Ferit.h>
#include <quill/tarn/precise/JtLibra.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/precise/UlpShape.h>
#include <quill/tarn/precise/XtGate.h>
#include <quill/tarn/storage/HeavyKinds.h>

namespace Jt {
namespace {

struct HeavyKind {
    SegmentKind kind;
    void (*write)(const JtBase&, SegmentDraft&);
    SharedPtr<JtBase> (*read)(SegmentReader&);
};

template <class T> HeavyKind precise(SegmentKind kind) { return {kind, writePrecise<T>, readPrecise<T>}; }

// Searches a table that is built on the first call. A kind that isn't listed, such as STRUCTURE,
// raises JtNOT_SUPPORTED.
const HeavyKind& find(SegmentKind kind) {
    static const HeavyKind kinds[] = {{SegmentKind::PRIMITIVES, writePrimitives, readPrimitives},
                                      {SegmentKind::MESH, writeMesh, readMesh},
                                      {SegmentKind::IMAGES, writeImages, readImages},
                                      {SegmentKind::PMI, writePMI, readPMI},
                                      precise<JtBrep>(SegmentKind::BREP),
                                      precise<JtWrep>(SegmentKind::WREP),
                                      precise<UlpData>(SegmentKind::ULP),
                                      precise<JtWFRep>(SegmentKind::WFREP),
                                      {SegmentKind::XTBREP, writeXtBlock, readXtBlock},
                                      precise<JtLibra>(SegmentKind::LIBRA),
                                      {SegmentKind::FERIT, writeFerit, readFerit}};
    for (const HeavyKind& known : kinds)
        if (known.kind == kind) return known;
    throwStdException(JtNOT_SUPPORTED);
}

} // namespace

// The kind alone picks the writer; the type of the value isn't compared with it here.
SegmentDraft draftOf(const JtBase& value, SegmentKind kind) {
    SegmentDraft draft(kind);
    find(kind).write(value, draft);
    return draft;
}

// An estimate, not the exact size. It starts at 1024, which is also the result for a value that no
// case below recognizes.
std::uint64_t plainBytesOf(const JtBase& value) {
    std::uint64_t bytes = 1024;
    if (const auto* mesh = as<JtTopoMesh>(&value)) {
        const std::uint64_t indices = mesh->prims().indices.size(); // no more records than these are written
        // With 1000 records but 600 indices this adds 600 * 24 + 600 * 4 = 16800.
        bytes += std::min<std::uint64_t>(mesh->numVtxRecs(), indices) * 24 + indices * 4;
    }
    if (const auto* list = as<AecPrimitiveList>(&value)) bytes += list->primitives.size() * 100;
    if (const auto* images = as<JtImages>(&value))
        for (const JtImage& image : images->images)
            for (const auto& pixels : image.pixels()) bytes += pixels.size();
    if (const auto* pmi = as<PMIDataManager>(&value)) {
        bytes += pmi->pmiDataGenericArray().size() * 512 + pmi->pmiAssociationArray().size() * 64;
        for (const PMIDataGeneric& each : pmi->pmiDataGenericArray()) {
            const PMIPolylineData& lines = each.record().polylines;
            const PolygonData& polygon = each.record().polygon;
            // Four bytes per entry: 30 vertex entries and 10 indices add 160.
            bytes += 4 * (lines.vertices.size() + lines.indices.size() + polygon.vertices.size() +
                          polygon.vertIndices.size());
        }
    }
    if (const auto* brep = as<JtBrep>(&value)) bytes += brep->plainBytes();
    // Widened before multiplying, since ten million coedges already give 2560000000, more than a
    // signed 32-bit number holds.
    if (const auto* ulp = as<UlpData>(&value)) bytes += 256 * std::uint64_t(ulp->brep->numCoedges());
    if (const auto* block = as<XtBlock>(&value)) bytes += block->bytes.size();
    if (const auto* ferit = as<Ferit>(&value)) bytes += ferit->bytes.size();
    return bytes;
}

// Reads the value, or returns the one kept from before. It is kept only if the segment is shared;
// otherwise each call reads anew and gives the caller a value of its own.
SharedPtr<JtBase> PackedSegment::load() const {
    if (_value) return _value;
    try {
        SegmentReader segment(*_source, _from, _length, _kind);
        const SharedPtr<JtBase> value = guarded([&] { return find(_kind).read(segment); });
        if (_shared) _value = value;
        return value;
    } catch (const StdException& e) { // what an object refuses to take in was wrong in the file
        // Lack of memory or a failed read says nothing about the contents, so these go on
        // unchanged. Other codes, an unlisted kind among them, are reported as corruption.
        if (e.code() == JtALLOCATION || e.code() == JtREAD) throw;
        corrupt(e.where());
    }
}

// Checks the bytes against the segment before handing them out, so a failing check leaves the
// caller without any.
Bytes PackedSegment::read(const ByteSource& source, std::uint64_t from) const {
    Bytes bytes(_length);
    source.read(from, bytes.data(), bytes.size());
    SegmentReader(source, from, _length, _kind).check(bytes);
    return bytes;
}

// The copy starts at 0 because its source holds this one segment and nothing else.
SharedPtr<PackedSegment> PackedSegment::copy() const {
    return make<PackedSegment>(ByteSource::ofBytes(bytes()), 0, _length, _kind);
}

// A segment of 300 bytes at 5000 is read from there, then found at 0 in its new source. The file
// is given up before reading: should that raise, the segment is left with an empty source.
void PackedSegment::takeIn() {
    const SharedPtr<ByteSource> file =
        std::exchange(_source, ByteSource::ofBytes({})); // never looked at again
    const std::uint64_t from = std::exchange(_from, 0);
    _source = ByteSource::ofBytes(read(*file, from));
}

} // namespace Jt
