/*
 * Writes a file from front to back: the constructor writes head, info and structure, add() queues
 * further segments, and finish() closes with the list of segments and the tail. Queued segments
 * wait as functions that make drafts, or as segments already packed, until a batch is full.
 * flush() then writes them in the order in which they were added, however the threads finished.
 */
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/Fields.h>
#include <quill/tarn/storage/FileForm.h>
#include <quill/tarn/storage/bytes/PackedFile.h>

#include <cstdio>
#include <cstring>

namespace Jt {
namespace {

// So many plain bytes are packed at a time: enough to keep all threads busy, and no more than fits beside the
// model.
constexpr std::uint64_t batchBytes = std::uint64_t(32) << 20;

template <class T> ByteSpan bytesOf(const T& value) {
    return {reinterpret_cast<const std::uint8_t*>(&value), sizeof value};
}

SegmentDraft draftOf(std::span<const CInfoSegment::Entry> info) {
    std::vector<JtString> texts;
    for (const auto& [key, value] : info)
        for (const JtPropAtom* atom : {key.get(), value.get()})
            texts.push_back(static_cast<const JtStringPropAtom*>(atom)->value());
    FieldWriter fields;
    fields(texts);
    SegmentDraft draft(SegmentKind::INFO);
    fields.giveTo(draft, 0);
    return draft;
}

} // namespace

FileWriter::FileWriter(Output& output, unsigned major, unsigned minor,
                       std::span<const CInfoSegment::Entry> info, const SegmentDraft& structure)
    : _output(output) {
    // Both are packed before the head is written, because the head holds the packed length of the
    // info segment.
    const SegmentDraft first[] = {draftOf(info), structure};
    const std::vector<Bytes> packed = packSegments(first);

    FileHead head{};
    std::memset(head.text, ' ', sizeof head.text);
    char text[sizeof head.text + 1];
    // snprintf() answers the length the whole text would have, so the copy is limited to the
    // field. The closing null is left out and the blanks set before stay behind the text.
    const int length = std::snprintf(text, sizeof text, "Version %u.%u ", major, minor);
    std::memcpy(head.text, text, std::min<std::size_t>(std::size_t(length), sizeof head.text));
    std::memcpy(head.lineEnds, FileHead::goodLineEnds, sizeof head.lineEnds);
    std::memcpy(head.mark, FileHead::goodMark, sizeof head.mark);
    head.form = FileHead::newestForm;
    head.infoLength = packed[0].size();
    head.checksum = head.rightChecksum();
    _headChecksum = head.checksum;
    _output.write(bytesOf(head));
    write(SegmentKind::INFO, packed[0]);
    write(SegmentKind::STRUCTURE, packed[1]);
}

void FileWriter::write(SegmentKind kind, ByteSpan segment) {
    _kinds.push_back(std::uint32_t(kind));
    _lengths.push_back(segment.size());
    _output.write(segment);
}

// `draft` is called at some later flush, so what it refers to must live until then. `plainBytes`
// steers the batches and isn't written.
void FileWriter::add(SegmentKind kind, std::uint64_t plainBytes, std::function<SegmentDraft()> draft) {
    _waiting.push_back({kind, std::move(draft), nullptr});
    if ((_waitingBytes += plainBytes) >= batchBytes) flush();
}

void FileWriter::add(const PackedSegment& packed) {
    _waiting.push_back({packed.kind(), nullptr, &packed});
    if ((_waitingBytes += packed.length()) >= batchBytes) flush();
}

void FileWriter::flush() {
    // A segment that is already packed leaves its draft empty, so that the numbers in `drafts` and
    // `_waiting` agree.
    std::vector<SegmentDraft> drafts(_waiting.size(), SegmentDraft(SegmentKind::CONTENTS));
    parallel(_waiting.size(), std::size_t(_waitingBytes >> 16) + 1, [&](std::size_t i) {
        if (_waiting[i].draft) drafts[i] = _waiting[i].draft();
    });
    const std::vector<Bytes> packed = packSegments(drafts);
    for (std::size_t i = 0; i < _waiting.size(); ++i)
        write(_waiting[i].kind, _waiting[i].packed ? _waiting[i].packed->bytes() : packed[i]);
    _waiting.clear();
    _waitingBytes = 0;
}

void FileWriter::finish() {
    // What still waits must be written and listed first. The list doesn't name itself; its length
    // goes into the tail.
    flush();
    SegmentDraft contents(SegmentKind::CONTENTS);
    contents.give(ContentsColumns::KINDS, std::move(_kinds), 1, Content::INDICES);
    contents.give(ContentsColumns::LENGTHS, std::move(_lengths), 1, Content::INDICES);
    const Bytes last = std::move(packSegments({&contents, 1})[0]);
    _output.write(last);
    FileTail tail{last.size(), _headChecksum, 0};
    tail.checksum = tail.rightChecksum();
    _output.write(bytesOf(tail));
}

} // namespace Jt
