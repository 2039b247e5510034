/*
 * Opens a file made of a head, segments without gaps, a contents segment and a tail, and hands out
 * readers for its parts. The constructor checks the head, then the tail, which says where the
 * contents begin; their kinds and lengths become _places. Place 0 is the info, place 1 the
 * structure, and the rest are heavy segments, numbered from 0. heavy() keeps what it makes in
 * _heavy until takeIn() empties that.
 */
#include <quill/tarn/storage/bytes/PackedFile.h>

#include <quill/tarn/storage/Fields.h>
#include <quill/tarn/storage/FileForm.h>

#include <cstdio>
#include <cstring>

namespace Jt {
namespace {

// What a transfer as text makes of the line ends: one byte less before the mark, or one more in it.
bool damagedByLineEnds(const FileHead& head) {
    // The patterns in turn: CR LF shrunk to LF, the LF after 1A grown to CR LF, and a CR put
    // before the LF of a CR LF.
    const std::string_view seen(head.lineEnds, sizeof head.lineEnds);
    return seen.starts_with("\n\x1A\n") || seen == "\r\n\x1A\r" || seen.starts_with("\r\r\n");
}

FileHead readHead(const ByteSource& source, int& major, int& minor) {
    FileHead head{};
    const std::size_t there = std::size_t(std::min<std::uint64_t>(source.size(), sizeof head));
    // A file shorter than the head leaves zeros behind its bytes, so the version text can still be
    // judged first: a foreign file is JtBAD_FILE, a cut one corrupt.
    source.read(0, reinterpret_cast<std::uint8_t*>(&head), there);
    char end = 0;
    const std::string text(head.text, sizeof head.text);
    // Nine digits always fit an int. "Version 8.1 " gives three results and passes; "Version 8.1x"
    // fails on the last character.
    if (std::sscanf(text.c_str(), "Version %9d.%9d%c", &major, &minor, &end) != 3 || end != ' ')
        throwStdException(JtBAD_FILE);
    if (there < sizeof head) corrupt();
    if (damagedByLineEnds(head)) throwStdException(JtLINE_ENDS);
    const bool hasLineEnds = std::memcmp(head.lineEnds, FileHead::goodLineEnds, 4) == 0;
    const bool hasMark = std::memcmp(head.mark, FileHead::goodMark, 8) == 0;
    if (!hasLineEnds && !hasMark) throwStdException(JtNOT_SUPPORTED); // another writer's layout
    if (!hasLineEnds || !hasMark) throwStdException(JtBAD_FILE);
    // The form is believed only after the checksum, so a damaged number isn't reported as too new.
    if (!Deflate::isRight(head.checksum, head.rightChecksum())) corrupt();
    if (head.form > FileHead::newestForm) throwStdException(JtTOO_NEW);
    return head;
}

} // namespace

PackedFile::PackedFile(const JtStorageLocation* location) : _source(ByteSource::open(location)) {
    const FileHead head = readHead(*_source, _major, _minor);
    FileTail tail;
    const std::uint64_t size = _source->size();
    // Without this the unsigned subtractions below could wrap.
    if (size < sizeof head + sizeof tail) corrupt();
    const std::uint64_t segmentsEnd = size - sizeof tail;
    _source->read(segmentsEnd, reinterpret_cast<std::uint8_t*>(&tail), sizeof tail);
    // The tail repeats the head's checksum, so the two ends of different files don't pass as one.
    if (!Deflate::isRight(tail.checksum, tail.rightChecksum()) ||
        !Deflate::isRight(tail.headChecksum, head.checksum))
        corrupt();
    if (tail.contentsLength > segmentsEnd - sizeof head) corrupt();

    const std::uint64_t contentsFrom = segmentsEnd - tail.contentsLength;
    SegmentReader contents(*_source, contentsFrom, tail.contentsLength, SegmentKind::CONTENTS);
    Array<std::uint32_t> kinds;
    Array<std::uint64_t> lengths;
    contents.want(ContentsColumns::KINDS, kinds, 1);
    contents.want(ContentsColumns::LENGTHS, lengths, 1);
    contents.unpack();
    _contentsChecksum = contents.checksum();
    // Info and structure must be there; heavy() also relies on it when it takes 2 from the number
    // of places.
    if (kinds.size() != lengths.size() || kinds.size() < 2) corrupt();
    if (kinds.size() > (contentsFrom - sizeof head) / sizeof(SegmentHead))
        corrupt(); // more than there is room for
    _places.reserve(kinds.size());
    std::uint64_t at = sizeof head;
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        // at never passes contentsFrom, so the difference can't wrap. With contentsFrom 1000 and
        // at 900, a length of 101 is refused.
        if (lengths[i] > contentsFrom - at) corrupt();
        _places.push_back({SegmentKind(kinds[i]), at, lengths[i]});
        at += lengths[i];
    }
    // The segments must fill the space exactly. The info's length must match the head's, since the
    // static readInfo() finds the info by that alone.
    if (at != contentsFrom || lengths[0] != head.infoLength) corrupt();
}

SegmentReader PackedFile::info() const {
    return {*_source, _places[0].from, _places[0].length, SegmentKind::INFO};
}

CInfoSegment PackedFile::readInfo(SegmentReader segment) {
    ReadFields columns;
    columns.want(segment, 0);
    segment.unpack();
    FieldReader fields(columns);
    CInfoSegment info;
    std::vector<JtString> texts;
    fields(texts);
    fields.finish();
    // Keys and values alternate: four texts make two entries, and an odd count would read past the
    // end.
    if (texts.size() % 2 != 0) corrupt();
    for (std::size_t i = 0; i < texts.size(); i += 2) info.insert(texts[i], texts[i + 1]);
    return info;
}

CInfoSegment PackedFile::readInfo(const JtStorageLocation* location) {
    const SharedPtr<ByteSource> source = ByteSource::open(location);
    int major, minor;
    const FileHead head = readHead(*source, major, minor);
    // The info lies right behind the head, so neither tail nor contents are read for it.
    return readInfo(SegmentReader(*source, sizeof head, head.infoLength, SegmentKind::INFO));
}

SegmentReader PackedFile::structure() const {
    return {*_source, _places[1].from, _places[1].length, SegmentKind::STRUCTURE};
}

SharedPtr<PackedSegment> PackedFile::heavy(std::uint32_t number, SegmentKind kind) {
    // With five places the numbers 0 to 2 are valid, and number 0 means place 2.
    if (number >= _places.size() - 2 || _places[number + 2].kind != kind) corrupt();
    if (_heavy.empty()) _heavy.resize(_places.size() - 2);
    SharedPtr<PackedSegment>& segment = _heavy[number];
    const Place& place = _places[number + 2];
    if (segment)
        segment->share();
    else
        segment = make<PackedSegment>(_source, place.from, place.length, place.kind);
    return segment;
}

bool PackedFile::takeIn() {
    bool all = true;
    for (const auto& segment : _heavy) {
        // A count of one means that only _heavy still holds the segment, so nobody needs its
        // bytes.
        if (!segment || segment->refCount() == 1) continue;
        try {
            segment->takeIn();
        } catch (const StdException& e) {
            throwStdError(e.code(), e.where());
            all = false;
        }
    }
    _heavy.clear();
    return all;
}

} // namespace Jt
