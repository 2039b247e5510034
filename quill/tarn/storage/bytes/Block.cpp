/*
 * Packs arrays of fixed-size records, or plain bytes, into blocks and unpacks them again. The
 * first byte of a block names its form. packBlock() writes separate series, or the different
 * records with an index for every place, and packBytes() deflates the whole; both fall back to a
 * plain copy when packing doesn't pay. unpackBlock() reads that byte and runs the matching way
 * back. The number of records and their shape aren't in the block, so the caller must pass the
 * same ones to both sides. Both sides also walk the sections of a series in the same order, so a
 * change to one needs the same change to the other.
 */
#include <quill/tarn/storage/bytes/Block.h>

#include <quill/tarn/storage/bytes/Zigzag.h>

#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <vector>

// How a block is packed:
//
// 1. Where many records are equal, each is stored once, with an index for every place.
// 2. Each component is a series of its own. A number is predicted from those before it, and what is left is
// stored.
// 3. The bytes of these numbers are sorted: all lowest ones, all second ones and so on. Such a plane holds
// equal
//    bytes only, or incompressible ones, or something between; that alone is deflated.
//
// All of it is integer arithmetic on the bits of the numbers, so nothing is rounded and no machine gives
// another result.

namespace Jt {
namespace {

// The first byte of every block. The values are stored, so new forms may only be added at the end.
enum Form : std::uint8_t { PLAIN, SERIES, DISTINCT, DEFLATED_WHOLE };
// Stored as one byte for each plane. DEFLATED has to stay the last: unpackSeries() sizes its
// counters by it and refuses anything greater.
enum Plane : std::uint8_t { EQUAL, INCOMPRESSIBLE, DEFLATED };

// What a number is predicted to be. The values go into files.
enum Prediction : std::uint8_t {
    ZERO,          // nothing is known
    LAST,          // as the one before
    LAST_BUT_ONE,  // a strip runs along two sides in turn
    PARALLELOGRAM, // the next corner of a strip
    NEXT_INDEX,    // the lowest index that didn't occur yet
    PALETTE,       // one of a few: what is left is its place in that palette
    ORDERED = 0x80 // with the bits of floats turned so that they grow as the numbers do
};

// For 32-bit numbers this is 0x80000000, the sign bit of a float.
template <class T> constexpr T highBit = T(T(1) << (std::numeric_limits<T>::digits - 1));
// Negative floats get all bits flipped, the others only the sign bit set. So -1.0f, 0xBF800000,
// becomes 0x407FFFFF and 1.0f, 0x3F800000, becomes 0xBF800000: as unsigned integers they now
// compare as the floats do, and neighbours differ by little.
template <class T> T ordered(T bits) { return bits & highBit<T> ? T(~bits) : T(bits | highBit<T>); }
// Undoes ordered(): a set high bit means that the float wasn't negative.
template <class T> T disordered(T bits) { return bits & highBit<T> ? T(bits ^ highBit<T>) : T(~bits); }

// Writes to `left` what remains of each number after the prediction. The two arrays must not
// overlap, since NEXT_INDEX reads a number again after writing its remainder. All differences wrap
// around in T, and Recall wraps them back.
template <class T> void predict(const T* numbers, std::size_t count, int prediction, T* left) {
    T a = 0, b = 0, c = 0; // the ones before, the last one first
    // Here `a` is the lowest index above all seen so far. The indices 0, 1, 2, 1, 3 leave 0, 0, 0,
    // 2, 0: new vertices cost nothing, and old ones tell how far back they lie.
    if (prediction == NEXT_INDEX) {
        for (std::size_t i = 0; i < count; ++i) {
            left[i] = T(a - numbers[i]);
            if (numbers[i] >= a) a = T(numbers[i] + 1);
        }
        return;
    }
    // The history holds the turned numbers, not the original bits, so that the differences are
    // taken between values in the same order. It starts with zeros, so the first number is stored
    // whole.
    const auto run = [&](auto turned, auto next) {
        for (std::size_t i = 0; i < count; ++i) {
            const T number = turned(numbers[i]);
            left[i] = zigzag(T(number - next()));
            c = b;
            b = a;
            a = number;
        }
    };
    // The turn is chosen once here, outside the loop over the numbers.
    const auto withOrder = [&](auto next) {
        if (prediction & ORDERED)
            run(ordered<T>, next);
        else
            run([](T n) { return n; }, next);
    };
    switch (prediction & ~ORDERED) {
    case LAST:
        return withOrder([&] { return a; });
    case LAST_BUT_ONE:
        return withOrder([&] { return b; });
    // A steady slope vanishes after two numbers: 10, 20, 30, 40 leave 10, 10, 0, 0 before the
    // zigzag.
    case PARALLELOGRAM:
        return withOrder([&] { return T(a + b - c); });
    default:
        std::memcpy(left, numbers, count * sizeof(T));
    }
}

/// Undoes predict() for one stretch of a series after the other.
template <class T> class Recall {
  public:
    // Palette series keep this one: unpack() looks their numbers up in the list and never calls
    // it.
    Recall() = default;
    // The value comes from a packed block, so whatever the switch below couldn't undo is refused
    // here. That includes PALETTE, which unpackSeries() must sort out first, and ORDERED without a
    // prediction to go with it.
    explicit Recall(int prediction) : _prediction(prediction) {
        const int plain = prediction & ~ORDERED;
        if (prediction != ZERO && prediction != NEXT_INDEX && (plain < LAST || plain > PARALLELOGRAM))
            corrupt();
    }

    // Works in place. The stretches must come in order and each just once, because every one
    // starts from the history that the last one left; then the result is the same as for the whole
    // series in one go.
    void operator()(T* numbers, std::size_t count) {
        T a = _before[0], b = _before[1], c = _before[2];
        const auto run = [&](auto turned, auto next) {
            for (std::size_t i = 0; i < count; ++i) {
                // The prediction must be asked for before the history moves on, as in predict().
                const T number = T(unzigzag(numbers[i]) + next());
                numbers[i] = turned(number);
                c = b;
                b = a;
                // The history keeps the number still turned, since predict() took its differences
                // between turned ones. Only the output is turned back.
                a = number;
            }
        };
        const auto withOrder = [&](auto next) {
            if (_prediction & ORDERED)
                run([](T n) { return disordered(n); }, next);
            else
                run([](T n) { return n; }, next);
        };
        switch (_prediction & ~ORDERED) {
        case LAST:
            withOrder([&] { return a; });
            break;
        case LAST_BUT_ONE:
            withOrder([&] { return b; });
            break;
        case PARALLELOGRAM:
            withOrder([&] { return T(a + b - c); });
            break;
        case NEXT_INDEX:
            for (std::size_t i = 0; i < count; ++i) {
                numbers[i] = T(a - numbers[i]);
                if (numbers[i] >= a) a = T(numbers[i] + 1);
            }
        }
        _before = {a, b, c};
    }

  private:
    int _prediction = ZERO;
    // Zeros at first, like the history in predict().
    std::array<T, 3> _before{};
};

// A bit is set where some number differs from the first. For 0x0102 and 0x0103 the result is
// 0x0001: its upper byte is zero, so that plane holds one value and needs a single byte.
template <class T> T differingBits(std::span<const T> numbers) {
    T bits = 0;
    for (T number : numbers) bits |= T(number ^ numbers[0]);
    return bits;
}

/// So many bytes are enough to know how well all of them can be packed.
constexpr std::size_t sampleSize = 2048;

/// Bits that a perfect packer would need for a sample of bytes, if their order told nothing.
template <class F> float bitsFor(std::size_t count, F&& byteAt) {
    // The logarithms are scaled to integers, so the sums are exact. The greatest, 2048 * 11 *
    // 4096, still fits an int.
    constexpr int unit = 4096; // of a bit
    static const auto logarithms = [] {
        std::array<int, sampleSize + 1> table{};
        for (std::size_t n = 2; n < table.size(); ++n) table[n] = int(unit * std::log2(double(n)));
        return table;
    }();
    // `count` may be sampleSize at most: the table of logarithms ends there.
    std::array<std::uint16_t, 256> counts{};
    for (std::size_t i = 0; i < count; ++i) ++counts[byteAt(i)];
    // The result is count * log2(count) less times * log2(times) for each value. Four bytes with
    // two values, twice each, give 4 * 2 - (2 + 2) = 4 bits.
    int saved = 0;
    // Both ways give the same sum. For few bytes it's shorter to go over these than over all 256
    // counters.
    if (count < counts.size())
        for (std::size_t i = 0; i < count; ++i) saved += logarithms[counts[byteAt(i)]];
    else
        for (const int times : counts) saved += times * logarithms[times];
    return float(int(count) * logarithms[count] - saved) / unit;
}

// Adds up the planes one by one, because they are also stored one by one. Planes with a single
// value count as free.
template <class T> float packedBits(const T* numbers, std::size_t count) {
    const T differing = differingBits<T>({numbers, count});
    float bits = 0;
    for (std::size_t shift = 0; shift < 8 * sizeof(T); shift += 8)
        if (std::uint8_t(differing >> shift))
            bits += bitsFor(count, [&](std::size_t i) { return std::uint8_t(numbers[i] >> shift); });
    return bits;
}

/// The prediction that leaves least, tried on a few stretches of the series. Where there are few different
/// numbers, `places` has their places in a list, which is one way more.
template <class T> int bestPrediction(const T* numbers, std::size_t count, Content content, const T* places) {
    // Text and numbers narrower than four bytes are stored as they are.
    if (content == Content::TEXT || sizeof(T) < 4) return ZERO;
    static constexpr int forIndices[] = {ZERO, LAST, NEXT_INDEX, PALETTE};
    static constexpr int forReals[] = {ZERO, LAST | ORDERED, LAST_BUT_ONE | ORDERED, PARALLELOGRAM | ORDERED,
                                       PALETTE};
    const std::span<const int> candidates =
        content == Content::INDICES ? std::span<const int>(forIndices) : std::span<const int>(forReals);

    constexpr std::size_t stretches = 4, stretch = 256;
    // Up to 1024 numbers are tried whole, longer series by four stretches spread from the
    // beginning to the end.
    const std::size_t length = std::min(count, stretches * stretch);
    std::array<T, stretches * stretch> sample;
    int best = ZERO;
    float bestBits = std::numeric_limits<float>::infinity();
    for (int prediction : candidates) {
        if (prediction == PALETTE && !places) continue;
        for (std::size_t at = 0; at < length; at += stretch) {
            // With 10000 numbers the stretches start at 0, 3248, 6496 and 9744, and the last one
            // ends exactly with the series.
            const std::size_t from =
                length < count ? (count - stretch) / (stretches - 1) * (at / stretch) : at;
            // The places are made already, so they are only copied into the sample. Every stretch
            // starts with an empty history, for all candidates alike.
            const bool fromPalette = prediction == PALETTE;
            predict((fromPalette ? places : numbers) + from, std::min(stretch, length - at),
                    fromPalette ? ZERO : prediction, sample.data() + at);
        }
        const float bits = packedBits(sample.data(), length);
        // With equal results the earlier candidate stays, so ZERO wins unless another one is
        // really better.
        if (bits < bestBits) {
            bestBits = bits;
            best = prediction;
        }
    }
    return best;
}

/// Turns numbers into their places in a list of the different ones, when these are few.
template <class T> class NumberList {
  public:
    // A place then fits one byte, and so does the size less one in appendTo().
    static constexpr std::size_t most = 256;

    // `places` must be as long as `numbers`. After false it's only partly filled and neither it
    // nor the list may be used.
    bool build(const std::vector<T>& numbers, std::vector<T>& places) {
        _size = 0;
        _slots.fill(0);
        // A list must serve at least eight numbers per entry: 800 numbers may have 100 different
        // ones, and from 2048 on the limit is 256.
        const std::size_t few = std::min(most, numbers.size() / 8);
        for (std::size_t i = 0; i < numbers.size(); ++i) {
            // The shift leaves the upper 10 bits of the product, which is a slot from 0 to 1023.
            std::size_t slot = std::size_t(std::uint64_t(numbers[i]) * 0x9E3779B97F4A7C15 >> 54);
            // At most 256 of the 1024 slots are ever taken, so the search always meets a free one.
            while (_slots[slot] && _numbers[_slots[slot] - 1u] != numbers[i])
                slot = (slot + 1) % _slots.size();
            if (!_slots[slot]) {
                if (_size == few) return false;
                _numbers[_size] = numbers[i];
                _slots[slot] = std::uint16_t(++_size);
            }
            places[i] = T(_slots[slot] - 1u);
        }
        return true;
    }
    // Needs a build() that succeeded with at least one number, as the size is stored less one to
    // let 256 fit a byte.
    void appendTo(Bytes& out) const {
        out.push_back(std::uint8_t(_size - 1));
        out.append(reinterpret_cast<const std::uint8_t*>(_numbers.data()), _size * sizeof(T));
    }

  private:
    std::array<T, most> _numbers;
    std::array<std::uint16_t, 1024> _slots; // place + 1
    std::size_t _size = 0;
};

/// Whether no packer makes these bytes smaller: all values come about as often, and no stretch comes twice.
bool isIncompressible(const std::vector<std::uint8_t>& bytes) {
    const std::size_t count = bytes.size();
    if (count < 512) return false;
    // Of 10000 bytes every fourth is looked at, until there are 2048.
    const std::size_t step = std::max<std::size_t>(1, count / sampleSize), size = std::min(count, sampleSize);
    if (bitsFor(size, [&](std::size_t i) { return bytes[i * step]; }) < 7.6f * float(size)) return false;

    // Evenly spread values can still repeat as sequences, which the count above doesn't see. Each
    // slot remembers the last four bytes that fell into it, and meeting the same four again counts
    // as a repetition.
    std::array<std::uint32_t, 4096> seen{};
    std::size_t again = 0;
    for (std::size_t i = 0; i + 4 <= count; ++i) {
        std::uint32_t four;
        std::memcpy(&four, &bytes[i], 4);
        std::uint32_t& last = seen[(four * 0x9E3779B1u) >> 20];
        again += last == four;
        last = four;
    }
    return again < count / 32;
}

// Writes, in this order: a prediction for each component, a kind for each plane, the palettes, the
// single bytes of the equal planes, the incompressible planes, and one deflated stream of all the
// rest.
template <class T>
void packSeries(const std::uint8_t* records, std::size_t count, RecordShape shape, Content content,
                Bytes& out) {
    const std::size_t planes = shape.bytes(), head = out.size();
    // For three components of four bytes this is 3 + 12 = 15 bytes, filled in below. They are
    // reached by their offset from `head`, since `out` may move when palettes are appended.
    out.grow(head + shape.components + planes); // predictions, then what each plane is
    Bytes equal, incompressible, rest;
    std::vector<T> numbers(count), left(count);
    std::vector<std::uint8_t> bytes(count);
    NumberList<T> list;
    for (std::size_t c = 0; c < shape.components; ++c) {
        for (std::size_t i = 0; i < count; ++i)
            std::memcpy(&numbers[i], records + i * planes + c * sizeof(T), sizeof(T));
        T differing = differingBits<T>(numbers);
        int prediction = ZERO;
        if (differing) {
            // If only the lowest byte differs, a place would take as much room as the number
            // itself. The places go to `left`, where predict() overwrites them if another
            // prediction wins.
            const bool few = sizeof(T) >= 4 && differing > 0xFF && list.build(numbers, left);
            prediction = bestPrediction(numbers.data(), count, content, few ? left.data() : nullptr);
            if (prediction == PALETTE)
                list.appendTo(out);
            else if (prediction != ZERO)
                predict(numbers.data(), count, prediction, left.data());
        }
        // From here on `numbers` is what gets stored, so its equal planes have to be found anew.
        if (prediction != ZERO) {
            numbers.swap(left);
            differing = differingBits<T>(numbers);
        }
        out[head + c] = std::uint8_t(prediction);
        for (std::size_t p = 0; p < sizeof(T); ++p) {
            std::uint8_t& plane = out[head + shape.components + c * sizeof(T) + p];
            if (std::uint8_t(differing >> (8 * p)) == 0) {
                plane = EQUAL;
                equal.push_back(std::uint8_t(numbers[0] >> (8 * p)));
                continue;
            }
            for (std::size_t i = 0; i < count; ++i) bytes[i] = std::uint8_t(numbers[i] >> (8 * p));
            plane = isIncompressible(bytes) ? INCOMPRESSIBLE : DEFLATED;
            (plane == INCOMPRESSIBLE ? incompressible : rest).append(bytes.data(), count);
        }
    }
    out.append(equal.data(), equal.size());
    out.append(incompressible.data(), incompressible.size());
    // Without such planes nothing is written, and unpackSeries() then expects nothing.
    if (!rest.empty()) Deflate::pack(rest, out);
}

/// Takes bytes from the front of what is left.
ByteSpan take(ByteSpan& left, std::size_t count) {
    // The check that keeps every read of packed data within the block.
    if (count > left.size()) corrupt();
    const ByteSpan taken = left.first(count);
    left = left.subspan(count);
    return taken;
}

/// A block is unpacked in stretches of so many bytes, which stay in the nearest cache until they are whole.
constexpr std::size_t stretchBytes = 8192, longestStretch = 1024;

/// One component of the records of a block, while they are unpacked.
template <class T> struct Series {
    std::size_t offset = 0;                              ///< in a record
    T equalBytes = 0;                                    ///< of the planes that hold one value
    std::array<const std::uint8_t*, sizeof(T)> planes{}; ///< the others; null for these
    // Empty unless the prediction is PALETTE.
    ByteSpan list;
    Recall<T> recall;

    // `count` may be longestStretch at most, the length of `zeros`. The calls must go through the
    // series from front to back, for the sake of `recall`.
    void unpack(std::size_t from, std::size_t count, T* __restrict numbers) {
        static constexpr std::uint8_t zeros[longestStretch] = {};
        const std::uint8_t* bytes[sizeof(T)];
        // Equal planes read zeros here, so that the loop below needs no branch; their bytes are
        // added afterwards.
        for (std::size_t p = 0; p < sizeof(T); ++p) bytes[p] = planes[p] ? planes[p] + from : zeros;
        // Plane p becomes byte p of each number, the lowest first, as a little-endian machine
        // keeps it.
        auto* __restrict const woven = reinterpret_cast<std::uint8_t*>(numbers);
        for (std::size_t i = 0; i < count; ++i)
            for (std::size_t p = 0; p < sizeof(T); ++p) woven[i * sizeof(T) + p] = bytes[p][i];
        if (equalBytes)
            for (std::size_t i = 0; i < count; ++i) numbers[i] |= equalBytes;

        if (list.empty()) return recall(numbers, count);
        for (std::size_t i = 0; i < count; ++i) {
            // A stored place can have any value, but the list may be shorter.
            if (numbers[i] >= list.size() / sizeof(T)) corrupt();
            std::memcpy(&numbers[i], list.data() + std::size_t(numbers[i]) * sizeof(T), sizeof(T));
        }
    }
};

/// Repeats the first record.
void fillRecords(std::uint8_t* records, std::size_t count, std::size_t bytes) {
    // What is done doubles each time. For 10 records it copies 1, 2, 4 and at last the remaining
    // 2, and source and destination never overlap.
    for (std::size_t done = 1; done < count; done *= 2)
        std::memcpy(records + done * bytes, records, std::min(done, count - done) * bytes);
}

// Reads the sections in the order in which packSeries() wrote them. `records` needs room for
// `count` whole records.
template <class T>
void unpackSeries(ByteSpan packed, std::size_t count, RecordShape shape, std::uint8_t* records) {
    const ByteSpan predictions = take(packed, shape.components), planes = take(packed, shape.bytes());
    std::size_t numbersOf[DEFLATED + 1] = {};
    for (std::uint8_t plane : planes) {
        if (plane > DEFLATED) corrupt();
        ++numbersOf[plane];
    }
    // The palettes are passed over twice: now only to find where the equal bytes begin, and
    // through `lists` when each component takes its own.
    ByteSpan lists = packed;
    for (std::uint8_t prediction : predictions)
        if (prediction == PALETTE) take(packed, (take(packed, 1)[0] + 1u) * sizeof(T));
    ByteSpan equal = take(packed, numbersOf[EQUAL]),
             incompressible = take(packed, numbersOf[INCOMPRESSIBLE] * count);
    Bytes plain(numbersOf[DEFLATED] * count);
    // The deflated stream must fill its planes exactly, and where there are none, no byte may be
    // left over.
    if (plain.empty() ? !packed.empty() : !Deflate::unpack(packed, {plain.data(), plain.size()})) corrupt();
    ByteSpan rest = plain;

    std::vector<T> common(shape.components); // what all records have
    std::vector<Series<T>> differing;
    for (std::size_t c = 0; c < shape.components; ++c) {
        Series<T> series{c * sizeof(T)};
        // Equal planes alone don't make equal numbers: the indices 0, 1, 2, 3 leave only zeros
        // under NEXT_INDEX, and the prediction has to bring them back.
        bool differs = predictions[c] != ZERO;
        for (std::size_t p = 0; p < sizeof(T); ++p) {
            const std::uint8_t plane = planes[c * sizeof(T) + p];
            if (plane == EQUAL)
                series.equalBytes |= T(T(take(equal, 1)[0]) << (8 * p));
            else
                series.planes[p] = take(plane == INCOMPRESSIBLE ? incompressible : rest, count).data();
            differs |= plane != EQUAL;
        }
        if (predictions[c] == PALETTE)
            series.list = take(lists, (take(lists, 1)[0] + 1u) * sizeof(T));
        else
            series.recall = Recall<T>(predictions[c]);
        common[c] = series.equalBytes;
        if (differs) differing.push_back(series);
    }

    // Records of 12 bytes go in stretches of 682, those of 4 bytes in stretches of 1024.
    const std::size_t bytes = shape.bytes(), stretch = std::min(stretchBytes / bytes, longestStretch);
    std::array<T, longestStretch> numbers;
    for (std::size_t from = 0; from < count; from += stretch) {
        const std::size_t length = std::min(stretch, count - from);
        std::uint8_t* const first = records + from * bytes;
        // The components that never change are written with whole copies of one record, and the
        // loop below then overwrites the others. That must come first, or it would erase them.
        if (differing.size() < common.size()) {
            std::memcpy(first, common.data(), bytes);
            fillRecords(first, length, bytes);
        }
        // By reference, because the history in `recall` must last until the next stretch.
        for (Series<T>& series : differing) {
            series.unpack(from, length, numbers.data());
            std::uint8_t* const to = first + series.offset;
            // With one component the numbers lie side by side, so a single copy does.
            if (shape.components == 1)
                std::memcpy(to, numbers.data(), length * sizeof(T));
            else
                for (std::size_t i = 0; i < length; ++i) std::memcpy(to + i * bytes, &numbers[i], sizeof(T));
        }
    }
}

void packNumbers(const std::uint8_t* records, std::size_t count, RecordShape shape, Content content,
                 Bytes& out) {
    switch (shape.width) {
    case 1:
        return packSeries<std::uint8_t>(records, count, shape, content, out);
    case 2:
        return packSeries<std::uint16_t>(records, count, shape, content, out);
    case 4:
        return packSeries<std::uint32_t>(records, count, shape, content, out);
    default:
        return packSeries<std::uint64_t>(records, count, shape, content, out);
    }
}

// Has to choose the same type for a width as packNumbers() does.
void unpackNumbers(ByteSpan packed, std::size_t count, RecordShape shape, std::uint8_t* records) {
    switch (shape.width) {
    case 1:
        return unpackSeries<std::uint8_t>(packed, count, shape, records);
    case 2:
        return unpackSeries<std::uint16_t>(packed, count, shape, records);
    case 4:
        return unpackSeries<std::uint32_t>(packed, count, shape, records);
    default:
        return unpackSeries<std::uint64_t>(packed, count, shape, records);
    }
}

/// Each different record once, in the order of its first place, and the index of its record for every place.
/// False when that wouldn't help.
bool findDistinct(const std::uint8_t* records, std::size_t count, std::size_t bytes, Bytes& distinct,
                  std::vector<std::uint32_t>& indices) {
    // At least a quarter must be repetitions: of 100 records 75 may be different, and the 76th
    // ends the search.
    const std::size_t most = count - count / 4;
    // At least twice as many slots as records, so there's always a free one, and a power of two,
    // so a mask replaces the division.
    std::vector<std::uint32_t> table(std::bit_ceil(count * 2), 0); // index + 1
    indices.resize(count);
    distinct.reserve(most * bytes);
    std::uint32_t found = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const std::uint8_t* record = records + i * bytes;
        std::uint64_t hash = 0;
        for (std::size_t at = 0; at < bytes; at += 8) {
            // The last word of a record is filled up with zeros: 12 bytes are hashed as 8 and 4.
            std::uint64_t word = 0;
            std::memcpy(&word, record + at, std::min<std::size_t>(8, bytes - at));
            hash = (hash ^ word) * 0x9E3779B97F4A7C15;
            // The slot is taken from the low bits, so the high ones are mixed into them.
            hash ^= hash >> 32;
        }
        std::size_t slot = hash & (table.size() - 1);
        // Records are compared by their bytes, so 0.0 and -0.0 stay different and both come back
        // exactly.
        while (table[slot] && std::memcmp(distinct.data() + (table[slot] - 1) * bytes, record, bytes) != 0)
            slot = (slot + 1) & (table.size() - 1);
        if (!table[slot]) {
            if (found == most) return false;
            distinct.append(record, bytes);
            table[slot] = ++found;
        }
        indices[i] = table[slot] - 1;
    }
    return true;
}

// Matches the std::uint32_t indices of findDistinct().
constexpr RecordShape indexShape{4, 1};

} // namespace

// Appends one block to `out` and leaves what is there before it alone.
void packBlock(const std::uint8_t* records, std::size_t count, RecordShape shape, Content content,
               Bytes& out) {
    const std::size_t head = out.size(), plainBytes = count * shape.bytes();
    Bytes distinct;
    std::vector<std::uint32_t> indices;
    if (content == Content::REALS && count >= 32 &&
        findDistinct(records, count, shape.bytes(), distinct, indices)) {
        out.push_back(DISTINCT);
        // After the form come the number of different records, the length of the packed indices,
        // these indices, and the records themselves.
        append(out, std::uint32_t(distinct.size() / shape.bytes()));
        // The length is known only after packing, so its place is kept and filled in later. It's
        // an offset because `out` may move meanwhile.
        const std::size_t lengthAt = out.size();
        append(out, std::uint32_t(0));
        packNumbers(reinterpret_cast<const std::uint8_t*>(indices.data()), count, indexShape,
                    Content::INDICES, out);
        const auto length = std::uint32_t(out.size() - lengthAt - 4);
        std::memcpy(out.data() + lengthAt, &length, 4);
        packNumbers(distinct.data(), distinct.size() / shape.bytes(), shape, content, out);
    } else {
        out.push_back(SERIES);
        packNumbers(records, count, shape, content, out);
    }
    // With 1200 plain bytes a block of up to 1200 is kept. From 1201 on, the plain form is as
    // short, as it takes just one byte for the form, and it's quicker to read.
    if (out.size() - head <= plainBytes) return;
    out.resize(head);
    out.push_back(PLAIN);
    out.append(records, plainBytes);
}

void packBytes(ByteSpan plain, Bytes& out) {
    const std::size_t head = out.size();
    out.push_back(DEFLATED_WHOLE);
    // Under 64 bytes deflating isn't even tried.
    if (plain.size() >= 64 && Deflate::pack(plain, out) < plain.size()) return;
    out.resize(head);
    out.push_back(PLAIN);
    out.append(plain.data(), plain.size());
}

// `records` must have room for `count` records of this shape. For a block from packBytes() these
// together must give the size of the plain bytes.
void unpackBlock(ByteSpan packed, std::size_t count, RecordShape shape, std::uint8_t* records) {
    const std::uint8_t form = take(packed, 1)[0];
    if (form == PLAIN) {
        if (packed.size() != count * shape.bytes()) corrupt();
        std::memcpy(records, packed.data(), packed.size());
    } else if (form == DEFLATED_WHOLE) {
        if (!Deflate::unpack(packed, {records, count * shape.bytes()})) corrupt();
    } else if (form == SERIES) {
        unpackNumbers(packed, count, shape, records);
    } else if (form == DISTINCT) {
        std::uint32_t lengths[2];
        std::memcpy(lengths, take(packed, 8).data(), 8);
        const std::size_t found = lengths[0], bytes = shape.bytes();
        // Checked before anything is allocated by this number.
        if (found > count) corrupt();
        std::vector<std::uint32_t> indices(count);
        // The indices get only their own part of the block, so the check for leftover bytes in
        // unpackSeries() holds for them too.
        unpackNumbers(take(packed, lengths[1]), count, indexShape,
                      reinterpret_cast<std::uint8_t*>(indices.data()));
        Bytes distinct(found * bytes);
        unpackNumbers(packed, found, shape, distinct.data());
        for (std::size_t i = 0; i < count; ++i) {
            // The indices come from the block as well, and one too great would read past the
            // different records.
            if (indices[i] >= found) corrupt();
            std::memcpy(records + i * bytes, distinct.data() + indices[i] * bytes, bytes);
        }
    } else {
        corrupt();
    }
}

} // namespace Jt
