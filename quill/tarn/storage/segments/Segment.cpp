/*
 * Turns the columns of a draft into a segment's bytes and back. A segment is a head, a directory
 * of columns and their blocks, the packed blocks, and perhaps zeros at the end. packSegments()
 * cuts columns into blocks, packs these in parallel, and then lets assemble() lay out each
 * segment. SegmentReader checks head and directory in its constructor; after that, columns are
 * registered with want() and filled together by unpack(), or read block by block. Small segments
 * are packed as one piece, which the constructor unpacks at once.
 */
#include <quill/tarn/storage/segments/Segment.h>

#include <quill/tarn/base/memory/Prefetch.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/FileForm.h>

#include <algorithm>
#include <cstring>

namespace Jt {
namespace {

// A byte of a file stands for no more than this many in memory: what reads it can rely on that before it
// takes any. A segment that packs better is filled up with zeros, which hardly ever happens.
constexpr std::uint64_t mostBytesForOne = 1024;

// Rounds up: at 1000 records a block, 2500 records would take three blocks, and none take none.
std::size_t blocksOf(std::uint64_t count, RecordShape shape) {
    return std::size_t((count + shape.recordsInBlock() - 1) / shape.recordsInBlock());
}

// Below this size, looking at each column costs more time than it saves bytes.
constexpr std::size_t mostInOnePiece = 4096;
bool goesInOnePiece(const SegmentDraft& draft) {
    if (fuzzing && draft.kind != SegmentKind::INFO) return false; // changed bytes are to reach the columns
    return draft.plainBytes() <= mostInOnePiece;
}

void gather(const Column& column, std::size_t first, std::size_t count, Bytes& out) {
    const std::size_t bytes = column.shape.bytes();
    if (!column.scattered) return out.append(column.data + first * bytes, count * bytes);
    const auto* places = reinterpret_cast<const std::uint8_t* const*>(column.data) + first;
    out.reserve(out.size() + count * bytes);
    for (std::size_t r = 0; r < count; ++r) {
        if (r + 8 < count) prefetch(places[r + 8], bytes);
        out.append(places[r], bytes);
    }
}

// One block of one column of one draft. In a segment packed as one piece, the first block carries
// the bytes of all columns and the others stay empty, with checksum 0.
struct PackedBlock {
    std::size_t segment;
    const Column* column;
    std::size_t first, count;
    Bytes packed;
    std::uint32_t checksum = 0;
};

Bytes assemble(const SegmentDraft& draft, std::span<const PackedBlock> blocks) {
    Bytes directory;
    const std::uint64_t plain = draft.memory + draft.plainBytes();
    const bool inOnePiece = goesInOnePiece(draft);
    std::uint64_t length = 0;
    // `next` runs on across the columns, since the blocks lie in the same order as the columns
    // they were cut from.
    for (std::size_t next = 0; const Column& column : draft.columns) {
        append(directory,
               ColumnHead{column.id, column.shape.width, column.shape.components, inOnePiece, column.count});
        for (std::size_t i = blocksOf(column.count, column.shape); i > 0; --i, ++next) {
            append(directory, BlockHead{std::uint32_t(blocks[next].packed.size()), blocks[next].checksum});
            length += blocks[next].packed.size();
        }
    }
    length += sizeof(SegmentHead) + directory.size();
    // The reader allows itself 1024 bytes of memory for each byte of the segment. Columns and
    // extra memory of 3,000,000 bytes thus need a segment of at least 2930 bytes, however well
    // they pack.
    length = std::max(length, (plain + mostBytesForOne - 1) / mostBytesForOne);

    SegmentHead head{std::uint32_t(draft.kind), 0, length, std::uint32_t(draft.columns.size()),
                     std::uint32_t(directory.size())};
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(&head);
    // Covers the directory and the head from checkedFrom on. As the directory holds the checksums
    // of the blocks, this one number stands for all their contents; the zeros at the end are not
    // covered.
    head.checksum = Deflate::checksum(directory, Deflate::checksum({bytes + SegmentHead::checkedFrom,
                                                                    sizeof head - SegmentHead::checkedFrom}));
    Bytes out;
    out.reserve(length);
    append(out, head);
    out.append(directory.data(), directory.size());
    for (const PackedBlock& block : blocks) out.append(block.packed.data(), block.packed.size());
    out.resize(length, 0);
    return out;
}

} // namespace

std::uint64_t SegmentDraft::plainBytes() const {
    std::uint64_t bytes = 0;
    for (const Column& column : columns) bytes += column.count * column.shape.bytes();
    return bytes;
}

void SegmentDraft::takeIn() {
    const auto piece = std::make_shared<Bytes>();
    piece->reserve(plainBytes()); // so it stays where it is
    for (Column& column : columns) {
        const std::size_t from = piece->size();
        gather(column, 0, column.count, *piece);
        column.data = piece->data() + from;
        column.scattered = false;
    }
    // Only now may the former owners go: until here the columns were still being copied out of
    // their arrays.
    _kept = {piece};
}

std::vector<Bytes> packSegments(std::span<const SegmentDraft> drafts) {
    std::vector<PackedBlock> blocks;
    std::vector<std::size_t> firstBlock{0};
    std::vector<bool> inOnePiece;
    std::uint64_t plain = 0;
    for (std::size_t s = 0; s < drafts.size(); ++s) {
        for (const Column& column : drafts[s].columns) {
            const std::size_t most = column.shape.recordsInBlock();
            for (std::size_t at = 0; at < column.count; at += most)
                blocks.push_back({s, &column, at, std::min<std::size_t>(most, column.count - at), {}, 0});
            plain += column.count * column.shape.bytes();
        }
        // One more entry than there are drafts, so that the blocks of draft s run from
        // firstBlock[s] up to firstBlock[s + 1].
        firstBlock.push_back(blocks.size());
        inOnePiece.push_back(goesInOnePiece(drafts[s]));
    }

    const std::size_t threads = std::size_t(plain / 65536) + 1;
    parallel(blocks.size(), threads, [&](std::size_t i) {
        PackedBlock& block = blocks[i];
        const Column& column = *block.column;
        const SegmentDraft& draft = drafts[block.segment];
        Bytes gathered;
        if (inOnePiece[block.segment]) {
            if (i != firstBlock[block.segment]) return;
            for (const Column& each : draft.columns) gather(each, 0, each.count, gathered);
            packBytes(gathered, block.packed);
        } else {
            if (column.scattered) gather(column, block.first, block.count, gathered);
            packBlock(column.scattered ? gathered.data() : column.data + block.first * column.shape.bytes(),
                      block.count, column.shape, column.content, block.packed);
        }
        block.checksum = Deflate::checksum(block.packed);
    });
    std::vector<Bytes> out(drafts.size());
    parallel(drafts.size(), threads, [&](std::size_t s) {
        out[s] =
            assemble(drafts[s], std::span(blocks).subspan(firstBlock[s], firstBlock[s + 1] - firstBlock[s]));
    });
    return out;
}

SegmentReader::SegmentReader(const ByteSource& source, std::uint64_t from, std::uint64_t length,
                             SegmentKind kind)
    : _source(source), _from(from) {
    constexpr std::size_t atOnce = 16384;
    // Subtracting, instead of adding `from` and `length`, keeps a huge length from wrapping round
    // past the check.
    if (length < sizeof(SegmentHead) || from > source.size() || length > source.size() - from) corrupt();
    _front.resize(std::size_t(std::min<std::uint64_t>(length, atOnce)));
    source.read(from, _front.data(), _front.size());

    SegmentHead head;
    std::memcpy(&head, _front.data(), sizeof head);
    if (head.kind != std::uint32_t(kind) || head.length != length) corrupt();
    if (head.directoryBytes > length - sizeof head) corrupt();
    const std::size_t blocksFrom = sizeof head + head.directoryBytes;
    if (const std::size_t known = _front.size(); blocksFrom > known) {
        _front.resize(blocksFrom);
        source.read(from + known, _front.data() + known, blocksFrom - known);
    }
    const ByteSpan checked =
        ByteSpan(_front).subspan(SegmentHead::checkedFrom, blocksFrom - SegmentHead::checkedFrom);
    if (!Deflate::isRight(head.checksum, Deflate::checksum(checked))) corrupt();
    _checksum = head.checksum;

    std::uint64_t left = head.directoryBytes, at = blocksFrom;
    // The budget for all memory taken on behalf of the segment: 2000 bytes allow 2,048,000. The
    // length is capped first so that the product can't overflow.
    _memoryLeft =
        std::min(length, std::numeric_limits<std::uint64_t>::max() / mostBytesForOne) * mostBytesForOne;
    const std::uint8_t* next = _front.data() + sizeof head;
    const auto take = [&](auto& value) {
        if (sizeof value > left) corrupt();
        std::memcpy(&value, next, sizeof value);
        next += sizeof value;
        left -= sizeof value;
    };
    bool inOnePiece = false;
    std::uint64_t plainBytes = 0;
    for (std::uint32_t i = 0; i < head.columns; ++i) {
        ColumnHead column;
        take(column);
        if (i == 0) inOnePiece = column.inOnePiece;
        if (column.inOnePiece != std::uint32_t(inOnePiece)) corrupt();
        const RecordShape shape{column.width, column.components};
        // Dividing the budget avoids a product that could overflow; past this check, count times
        // record size is exact.
        if (!shape.valid() || column.count > _memoryLeft / shape.bytes()) corrupt();
        allow(column.count * shape.bytes());
        const std::size_t blocks = blocksOf(column.count, shape);
        if (blocks > left / sizeof(BlockHead)) corrupt();
        Entry& entry = _entries.emplace_back(Entry{column.id, shape, column.count, plainBytes, {}});
        plainBytes += column.count * shape.bytes();
        entry.parts.reserve(blocks);
        for (std::size_t b = 0; b < blocks; ++b) {
            BlockHead block;
            take(block);
            if (block.length > length - at) corrupt();
            entry.parts.push_back({at, block.length, block.checksum});
            at += block.length;
        }
    }
    if (left != 0) corrupt();
    if (!inOnePiece) return;
    // All columns were packed together as the first block of the first column, so that part must
    // exist, and the sum must stay within the writer's limit.
    if (plainBytes > mostInOnePiece || _entries[0].parts.empty()) corrupt();
    Bytes room, piece(plainBytes);
    unpackBlock(checkedBytes(_entries[0].parts[0], room), plainBytes, {}, piece.data());
    _piece = std::move(piece);
}

void SegmentReader::allow(std::uint64_t memory) {
    if (memory > _memoryLeft) corrupt();
    _memoryLeft -= memory;
}

// Null means that the column isn't there, as drafts leave out empty ones; an id with another
// record shape raises.
const SegmentReader::Entry* SegmentReader::find(int id, RecordShape shape) const {
    for (const Entry& entry : _entries)
        if (entry.id == id) {
            if (entry.shape.width != shape.width || entry.shape.components != shape.components) corrupt();
            return &entry;
        }
    return nullptr;
}

// Fills everything wanted since the last call. Blocks go to separate ranges of the target arrays,
// so the threads need no lock.
void SegmentReader::unpack() {
    struct Job {
        const Wanted* wanted;
        std::size_t block;
    };
    std::vector<Job> jobs;
    std::uint64_t plain = 0;
    for (const Wanted& wanted : _wanted) {
        for (std::size_t b = 0; b < wanted.entry->parts.size(); ++b) jobs.push_back({&wanted, b});
        plain += wanted.entry->count * wanted.entry->shape.bytes();
    }
    parallel(jobs.size(), std::size_t(plain / 131072) + 1, [&](std::size_t i) {
        const auto& [entry, numbers] = *jobs[i].wanted;
        // Every block but the last is full, so block 2 starts at twice the records of a block
        // times the record size.
        unpack(*entry, jobs[i].block,
               numbers + jobs[i].block * entry->shape.recordsInBlock() * entry->shape.bytes());
    });
    // The arrays may move or go after this, so a later call must not write to them again.
    _wanted.clear();
}

// The result points into _front, or into `room` when the block has to be read from the source, so
// `room` must live as long as the result is used.
ByteSpan SegmentReader::checkedBytes(const Part& part, Bytes& room) const {
    ByteSpan packed;
    if (part.from + part.length <= _front.size()) {
        packed = ByteSpan(_front).subspan(part.from, part.length);
    } else {
        room.resize(part.length);
        _source.read(_from + part.from, room.data(), room.size());
        packed = room;
    }
    if (!Deflate::isRight(part.checksum, Deflate::checksum(packed))) corrupt();
    return packed;
}

// A segment in one piece is already unpacked: the column is copied from plainFrom, the sum of the
// bytes of the columns before it. After columns of 100 and 200 bytes that is 300.
void SegmentReader::unpack(const Entry& entry, std::size_t block, std::uint8_t* records) const {
    Bytes room;
    if (_piece.empty())
        unpackBlock(checkedBytes(entry.parts[block], room), entry.recordsIn(block), entry.shape, records);
    else
        std::memcpy(records, _piece.data() + entry.plainFrom, entry.count * entry.shape.bytes());
}

SegmentReader::Blocks SegmentReader::blocks(int id, RecordShape shape) const {
    Blocks column;
    column._segment = this;
    column._entry = find(id, shape);
    return column;
}

// Only for a column that exists: when count() is 0 there may be no entry to read from.
void SegmentReader::Blocks::read(std::size_t block, Bytes& records) const {
    records.resize(_entry->recordsIn(block) * _entry->shape.bytes());
    _segment->unpack(*_entry, block, records.data());
}

// Head and directory were checked by the constructor, so this compares the blocks, without
// unpacking them.
void SegmentReader::check(ByteSpan segment) const {
    for (const Entry& entry : _entries)
        for (const Part& part : entry.parts)
            if (part.from + part.length > segment.size() ||
                !Deflate::isRight(part.checksum, Deflate::checksum(segment.subspan(part.from, part.length))))
                corrupt();
}

} // namespace Jt
