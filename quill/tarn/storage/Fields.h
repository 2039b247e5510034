#pragma once

#include <quill/tarn/base/JtString.h>
#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/storage/Segment.h>

#include <array>
#include <string>
#include <tuple>

namespace Jt {

/// The values of many objects, one after the other, sorted into columns by their kind. What is written and
/// read by the same calls in the same order comes back as it was.
struct FieldColumns {
    Array<std::uint8_t> bytes;
    Array<std::uint32_t> ints;
    Array<std::uint64_t> longs;
    Array<float> reals;
    Array<double> matrices; ///< 16 each
    Array<char16_t> text;

    /// Calls for each column with its place among them, the numbers in one record, and what they are.
    template <class Columns, class F> static void forEach(Columns& columns, F&& call) {
        call(0, columns.bytes, 1, Content::TEXT);
        call(1, columns.ints, 1, Content::INDICES);
        call(2, columns.longs, 1, Content::INDICES);
        call(3, columns.reals, 1, Content::REALS);
        call(4, columns.matrices, 16, Content::REALS);
        call(5, columns.text, 1, Content::TEXT);
    }
    static constexpr int number = 6;
};

class FieldWriter {
  public:
    void operator()(bool value) { _columns.bytes.push_back(value); }
    void operator()(std::uint8_t value) { _columns.bytes.push_back(value); }
    void operator()(short value) { _columns.ints.push_back(std::uint32_t(std::int32_t(value))); }
    void operator()(int value) { _columns.ints.push_back(std::uint32_t(value)); }
    void operator()(std::uint32_t value) { _columns.ints.push_back(value); }
    void operator()(std::uint64_t value) { _columns.longs.push_back(value); }
    void operator()(float value) { _columns.reals.push_back(value); }
    void operator()(const JtMatrix4d& matrix) { _columns.matrices.append(matrix.data(), 16); }
    void operator()(const JtMatrix4f& matrix) { _columns.reals.append(matrix.data(), 16); }
    template <int n> void operator()(const JtFixedVec<float, n>& v) { _columns.reals.append(v.data(), n); }
    void operator()(const JtString& text) { chars(text.data(), text.size()); }
    void operator()(const std::string& text) { chars(text.data(), text.size()); }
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

    /// Hands the columns over.
    void giveTo(SegmentDraft& draft, int firstId) {
        FieldColumns::forEach(_columns, [&](int i, auto& numbers, int components, Content content) {
            draft.give(firstId + i, std::move(numbers), components, content);
        });
    }

  private:
    static std::uint32_t count(std::size_t size) {
        if (size > 0xFFFFFFFF) throwStdException(JtINDEX);
        return std::uint32_t(size);
    }
    template <class Unit> void chars(const Unit* units, std::size_t size) {
        (*this)(count(size));
        for (std::size_t i = 0; i < size; ++i)
            _columns.text.push_back(char16_t(std::make_unsigned_t<Unit>(units[i])));
    }

    FieldColumns _columns;
};

/// Raises when there is less than it is asked for.
class FieldReader {
  public:
    /// The columns are there after the segment was unpacked.
    void want(SegmentReader& segment, int firstId) {
        FieldColumns::forEach(_columns, [&](int i, auto& numbers, int components, Content) {
            segment.want(firstId + i, numbers, components);
        });
    }

    void operator()(bool& value) { value = *next(_columns.bytes, _at.bytes) != 0; }
    void operator()(std::uint8_t& value) { value = *next(_columns.bytes, _at.bytes); }
    void operator()(short& value) { value = short(*next(_columns.ints, _at.ints)); }
    void operator()(int& value) { value = int(*next(_columns.ints, _at.ints)); }
    void operator()(std::uint32_t& value) { value = *next(_columns.ints, _at.ints); }
    void operator()(std::uint64_t& value) { value = *next(_columns.longs, _at.longs); }
    void operator()(float& value) { value = *next(_columns.reals, _at.reals); }
    void operator()(JtMatrix4d& matrix) { matrix = JtMatrix4d(next(_columns.matrices, _at.matrices, 16)); }
    void operator()(JtMatrix4f& matrix) { matrix = JtMatrix4f(next(_columns.reals, _at.reals, 16)); }
    template <int n> void operator()(JtFixedVec<float, n>& v) {
        v = JtFixedVec<float, n>::from(next(_columns.reals, _at.reals, n));
    }
    void operator()(JtString& text) {
        const std::span<const char16_t> units = chars();
        text.set(reinterpret_cast<const JtString::Unit*>(units.data()), int(units.size()));
    }
    void operator()(std::string& text) {
        const std::span<const char16_t> units = chars();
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

    /// Raises unless everything was read.
    void finish() {
        bool all = true;
        const std::size_t at[] = {_at.bytes, _at.ints, _at.longs, _at.reals, _at.matrices, _at.text};
        FieldColumns::forEach(_columns,
                              [&](int i, auto& numbers, int, Content) { all &= at[i] == numbers.size(); });
        if (!all) corrupt();
    }

  private:
    template <class T> const T* next(const Array<T>& numbers, std::size_t& at, std::size_t count = 1) {
        if (count > numbers.size() - at) [[unlikely]]
            corrupt();
        at += count;
        return numbers.data() + at - count;
    }
    std::span<const char16_t> chars() {
        const auto size = get<std::uint32_t>();
        if (size >= 0x7FFFFFFF) corrupt();
        return {next(_columns.text, _at.text, size), size};
    }

    FieldColumns _columns;
    struct {
        std::size_t bytes = 0, ints = 0, longs = 0, reals = 0, matrices = 0, text = 0;
    } _at;
};

} // namespace Jt
