#pragma once

#include <quill/tarn/storage/bytes/Block.h>
#include <quill/tarn/storage/bytes/ByteSource.h>

#include <limits>
#include <memory>
#include <vector>

namespace Jt {

/// What a segment holds. The values go into files.
enum class SegmentKind : std::uint32_t {
    CONTENTS = 1, ///< where the others are
    INFO = 2,
    STRUCTURE = 3,
    MESH = 16,
    IMAGES = 17,
    PMI = 18,
    BREP = 19,
    WFREP = 20,
    XTBREP = 21,
    LIBRA = 22,
    FERIT = 23,
    WREP = 28,
    ULP = 29,
    PRIMITIVES = 30,
};

/// One array of a segment, in its plain form.
struct Column {
    std::uint16_t id;
    RecordShape shape;
    Content content;
    std::uint64_t count;
    const std::uint8_t* data;
    /// The records lie anywhere: `data` is an array of pointers to them. They are gathered when they are
    /// packed.
    bool scattered = false;
};

/// The columns of a segment that is to be written. They lie where they are until it was.
class SegmentDraft {
  public:
    explicit SegmentDraft(SegmentKind kind) : kind(kind) {}

    template <class T> void add(int id, std::span<const T> numbers, int components, Content content) {
        add(id, {sizeof(T), std::uint8_t(components)}, content,
            {reinterpret_cast<const std::uint8_t*>(numbers.data()), numbers.size_bytes()});
    }
    void add(int id, RecordShape shape, Content content, ByteSpan records) {
        if (!records.empty())
            columns.push_back(
                {std::uint16_t(id), shape, content, records.size() / shape.bytes(), records.data(), false});
    }
    /// The same for an array that was made for this segment only.
    template <class T> void give(int id, Array<T>&& numbers, int components, Content content) {
        const auto kept = std::make_shared<Array<T>>(std::move(numbers));
        add(id, std::span<const T>(*kept), components, content);
        _kept.push_back(kept);
    }
    void giveScattered(int id, Array<const double*>&& records, int components) {
        if (records.empty()) return;
        const auto kept = std::make_shared<Array<const double*>>(std::move(records));
        columns.push_back({std::uint16_t(id),
                           {sizeof(double), std::uint8_t(components)},
                           Content::REALS,
                           kept->size(),
                           reinterpret_cast<const std::uint8_t*>(kept->data()),
                           true});
        _kept.push_back(kept);
    }
    void keep(std::shared_ptr<const void> owner) { _kept.push_back(std::move(owner)); }
    /// Copies all columns: from now on what they came from may change or go.
    void takeIn();
    std::uint64_t plainBytes() const; ///< of all columns

    SegmentKind kind;
    std::vector<Column> columns;
    std::uint64_t memory = 0; ///< that a reader is going to take besides the columns

  private:
    std::vector<std::shared_ptr<const void>> _kept;
};

/// Packs segments, sharing the work among threads. Each comes out whole.
std::vector<Bytes> packSegments(std::span<const SegmentDraft> drafts);

/// A segment that is being read. Everything it says about itself is checked before memory is taken for it.
class SegmentReader {
    struct Entry;

  public:
    /// Raises when these bytes are no sound segment of that kind.
    SegmentReader(const ByteSource& source, std::uint64_t from, std::uint64_t length, SegmentKind kind);

    /// The column is read by unpack(), into an array that must stay where it is. An empty one isn't in the
    /// file. Raises when the numbers there have another form.
    template <class T> void want(int id, Array<T>& numbers, int components) {
        want(id, {sizeof(T), std::uint8_t(components)}, numbers);
    }
    template <class T> void want(int id, RecordShape shape, Array<T>& numbers) {
        if (const Entry* entry = find(id, shape)) {
            const std::size_t bytes = entry->count * shape.bytes();
            // Some columns stay as they are read, so they shouldn't leave much of a page unused.
            if (bytes >= 4 * LargePages::pageBytes) numbers.reserveToFill(bytes / sizeof(T));
            numbers.resize(bytes / sizeof(T));
            _wanted.push_back({entry, reinterpret_cast<std::uint8_t*>(numbers.data())});
        }
    }
    void unpack();
    std::uint32_t checksum() const { return _checksum; } ///< of all that the segment holds

    /// A column that is read a block at a time, by any number of threads, for as long as its segment is
    /// there.
    class Blocks {
      public:
        std::uint64_t count() const { return _entry ? _entry->count : 0; } ///< of records
        void read(std::size_t block, Bytes& records) const;

      private:
        friend class SegmentReader;
        const SegmentReader* _segment = nullptr;
        const Entry* _entry = nullptr;
    };
    Blocks blocks(int id, RecordShape shape) const;

    /// Raises unless these bytes are the whole segment, undamaged.
    void check(ByteSpan segment) const;

    /// To be called before memory is taken besides the columns. Raises when that is more than the bytes of
    /// the segment can stand for.
    void allow(std::uint64_t memory);

    /// Reads one column now.
    template <class T> Array<T> get(int id, int components = 1) {
        Array<T> numbers;
        want(id, numbers, components);
        unpack();
        return numbers;
    }

  private:
    struct Part {
        std::uint64_t from;
        std::uint32_t length, checksum;
    };
    struct Entry {
        std::uint16_t id;
        RecordShape shape;
        std::uint64_t count, plainFrom;
        std::vector<Part> parts;

        std::size_t recordsIn(std::size_t block) const {
            return std::min<std::size_t>(shape.recordsInBlock(), count - block * shape.recordsInBlock());
        }
    };
    struct Wanted {
        const Entry* entry;
        std::uint8_t* numbers;
    };
    const Entry* find(int id, RecordShape shape) const;
    ByteSpan checkedBytes(const Part& part, Bytes& room) const;
    void unpack(const Entry& entry, std::size_t block, std::uint8_t* records) const;

    const ByteSource& _source;
    std::uint64_t _from, _memoryLeft = 0;
    std::uint32_t _checksum = 0;
    Bytes _front; // what was read with the head; often that is all
    Bytes _piece; // all columns of a small segment, unpacked
    std::vector<Entry> _entries;
    std::vector<Wanted> _wanted;
};

} // namespace Jt
