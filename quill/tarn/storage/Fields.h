#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/base/memory/Scratch.h>
#include <quill/tarn/base/text/JtString.h>
#include <quill/tarn/storage/segments/Segment.h>

#include <array>
#include <string>
#include <tuple>

namespace Jt {

// The values of many objects, one after the other, sorted into columns by their kind. What is written and
// read by the same calls in the same order comes back as it was.

/// The columns of a list of fields, by their distance from the first one. The values go into files.
struct FieldColumns {
    enum : int { BYTES, INTS, LONGS, REALS, MATRICES, TEXT, NUMBER };
    static constexpr int matrixNumbers = 16;
};

/// How many records of each column come before an object.
using FieldPosition = std::array<std::uint64_t, FieldColumns::NUMBER>;

/// Objects must stay as they are until their fields are packed.
class FieldWriter {
  public:
    void operator()(bool value) { _bytes.push_back(value); }
    void operator()(std::uint8_t value) { _bytes.push_back(value); }
    void operator()(short value) { _ints.push_back(std::uint32_t(std::int32_t(value))); }
    void operator()(int value) { _ints.push_back(std::uint32_t(value)); }
    void operator()(std::uint32_t value) { _ints.push_back(value); }
    void operator()(std::uint64_t value) { _longs.push_back(value); }
    void operator()(float value) { _reals.push_back(value); }
    void operator()(const JtMatrix4d& matrix) { _matrices.push_back(matrix.data()); }
    void operator()(const JtMatrix4f& matrix) { _reals.append(matrix.data(), FieldColumns::matrixNumbers); }
    template <int n> void operator()(const JtFixedVec<float, n>& v) { _reals.append(v.data(), n); }
    void operator()(const JtString& text) {
        (*this)(count(text.size()));
        _text.append(text.data(), text.size());
    }
    void operator()(const std::string& text) {
        (*this)(count(text.size()));
        for (const char c : text) _text.push_back(static_cast<unsigned char>(c));
    }
    template <class T, std::size_t n> void operator()(const std::array<T, n>& values) {
        for (const T& value : values) (*this)(value);
    }
    template <class T> void operator()(const std::vector<T>& values) {
        (*this)(count(values.size()));
        for (const T& value : values) (*this)(value);
    }
    template <class... T> void operator()(const std::tuple<T...>& values) {
        std::apply([this](const auto&... value) { ((*this)(value), ...); }, values);
    }

    FieldPosition position() const {
        return {_bytes.size(), _ints.size(), _longs.size(), _reals.size(), _matrices.size(), _text.size()};
    }
    /// Hands the columns over.
    void giveTo(SegmentDraft& draft, int firstId) {
        draft.give(firstId + FieldColumns::BYTES, std::move(_bytes), 1, Content::TEXT);
        draft.give(firstId + FieldColumns::INTS, std::move(_ints), 1, Content::INDICES);
        draft.give(firstId + FieldColumns::LONGS, std::move(_longs), 1, Content::INDICES);
        draft.give(firstId + FieldColumns::REALS, std::move(_reals), 1, Content::REALS);
        draft.giveScattered(firstId + FieldColumns::MATRICES, std::move(_matrices),
                            FieldColumns::matrixNumbers);
        draft.give(firstId + FieldColumns::TEXT, std::move(_text), 1, Content::TEXT);
    }

  private:
    static std::uint32_t count(std::size_t size) {
        if (size > 0xFFFFFFFF) throwStdException(JtINDEX);
        return std::uint32_t(size);
    }

    Scratch<std::uint8_t> _bytes;
    Scratch<std::uint32_t> _ints;
    Scratch<std::uint64_t> _longs;
    Scratch<float> _reals;
    Scratch<const double*> _matrices;
    Scratch<JtString::Unit> _text;
};

/// The columns, read again. Several readers may look at them at once.
struct ReadFields {
    static constexpr RecordShape matrixShape{sizeof(double), FieldColumns::matrixNumbers};

    Array<std::uint8_t> bytes;
    Array<std::uint32_t> ints;
    Array<std::uint64_t> longs;
    Array<float> reals;
    SegmentReader::Blocks matrices; ///< too much to have it all unpacked beside the objects
    Array<JtString::Unit> text;

    void want(SegmentReader& segment, int firstId) {
        segment.want(firstId + FieldColumns::BYTES, bytes, 1);
        segment.want(firstId + FieldColumns::INTS, ints, 1);
        segment.want(firstId + FieldColumns::LONGS, longs, 1);
        segment.want(firstId + FieldColumns::REALS, reals, 1);
        matrices = segment.blocks(firstId + FieldColumns::MATRICES, matrixShape);
        segment.want(firstId + FieldColumns::TEXT, text, 1);
    }
    FieldPosition end() const {
        return {bytes.size(), ints.size(), longs.size(), reals.size(), matrices.count(), text.size()};
    }
};

/// Reads the fields of some objects. Raises when there is less than it is asked for.
class FieldReader {
  public:
    explicit FieldReader(const ReadFields& columns) : FieldReader(columns, {}, columns.end()) {}
    FieldReader(const ReadFields& columns, const FieldPosition& from, const FieldPosition& to)
        : _columns(columns), _at(from), _end(to) {
        const FieldPosition all = columns.end();
        for (std::size_t i = 0; i < all.size(); ++i)
            if (from[i] > to[i] || to[i] > all[i]) corrupt();
    }

    void operator()(bool& value) { value = *next<FieldColumns::BYTES>(_columns.bytes) != 0; }
    void operator()(std::uint8_t& value) { value = *next<FieldColumns::BYTES>(_columns.bytes); }
    void operator()(short& value) { value = short(*next<FieldColumns::INTS>(_columns.ints)); }
    void operator()(int& value) { value = int(*next<FieldColumns::INTS>(_columns.ints)); }
    void operator()(std::uint32_t& value) { value = *next<FieldColumns::INTS>(_columns.ints); }
    void operator()(std::uint64_t& value) { value = *next<FieldColumns::LONGS>(_columns.longs); }
    void operator()(float& value) { value = *next<FieldColumns::REALS>(_columns.reals); }
    void operator()(JtMatrix4d& matrix) {
        constexpr std::size_t inBlock = ReadFields::matrixShape.recordsInBlock();
        const std::uint64_t number = advance<FieldColumns::MATRICES>(1);
        if (_matrices.empty() || number % inBlock == 0) _columns.matrices.read(number / inBlock, _matrices);
        std::memcpy(matrix.data(), &_matrices[number % inBlock * sizeof matrix], sizeof matrix);
    }
    void operator()(JtMatrix4f& matrix) {
        matrix = JtMatrix4f(next<FieldColumns::REALS>(_columns.reals, FieldColumns::matrixNumbers));
    }
    template <int n> void operator()(JtFixedVec<float, n>& v) {
        v = JtFixedVec<float, n>::from(next<FieldColumns::REALS>(_columns.reals, n));
    }
    void operator()(JtString& text) {
        const std::span<const JtString::Unit> units = chars();
        text.set(units.data(), int(units.size()));
    }
    void operator()(std::string& text) {
        const std::span<const JtString::Unit> units = chars();
        text.assign(units.begin(), units.end());
    }
    template <class T, std::size_t n> void operator()(std::array<T, n>& values) {
        for (T& value : values) (*this)(value);
    }
    template <class T> void operator()(std::vector<T>& values) {
        values.clear();
        for (std::uint32_t left = get<std::uint32_t>(); left > 0; --left) (*this)(values.emplace_back());
    }
    /// Fields are listed as they are read, by const references; here they are filled for the first time.
    template <class... T> void operator()(const std::tuple<const T&...>& values) {
        std::apply([this](const T&... value) { ((*this)(const_cast<T&>(value)), ...); }, values);
    }
    template <class T> T get() {
        T value{};
        (*this)(value);
        return value;
    }

    std::span<const JtString::Unit> chars() { ///< of a text
        const auto size = get<std::uint32_t>();
        if (size >= 0x7FFFFFFF) corrupt();
        return {next<FieldColumns::TEXT>(_columns.text, size), size};
    }

    /// Raises unless everything was read.
    void finish() const {
        if (_at != _end) corrupt();
    }

  private:
    /// Passes so many records, and answers the number of the first.
    template <int column> std::uint64_t advance(std::uint64_t count) {
        if (count > _end[column] - _at[column]) [[unlikely]]
            corrupt();
        return std::exchange(_at[column], _at[column] + count);
    }
    template <int column, class T> const T* next(const Array<T>& numbers, std::uint64_t count = 1) {
        return numbers.data() + advance<column>(count);
    }

    const ReadFields& _columns;
    FieldPosition _at, _end;
    Bytes _matrices; // the block that the last one lay in
};

} // namespace Jt
