#pragma once

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/geometry/Surface.h>
#include <quill/tarn/base/memory/Array.h>

#include <cstdint>
#include <span>
#include <vector>

// The one form in which curves and surfaces are stored: whole numbers and reals, in two lists. What is
// written and read by the same calls in the same order comes back bit for bit. Whoever stores a body puts its
// topology into the same lists.

namespace Jt {

struct StoredNumbers {
    Array<std::uint32_t> ints;
    Array<double> reals;

    /// Both lists as one run of bytes, for who keeps them outside a segment of their own.
    std::vector<std::uint8_t> toBytes() const;
    static StoredNumbers fromBytes(std::span<const std::uint8_t> bytes); ///< raises code 12
};

class GeometryWriter {
  public:
    void operator()(bool value) { numbers.ints.push_back(value); }
    void operator()(int value) { numbers.ints.push_back(std::uint32_t(value)); }
    void operator()(std::uint32_t value) { numbers.ints.push_back(value); }
    void operator()(double value) { numbers.reals.push_back(value); }
    template <class T, int n> void operator()(const JtFixedVec<T, n>& v) { reals(v.data(), n); }
    template <class T> void reals(const T* values, std::size_t count) {
        const std::size_t before = numbers.reals.size();
        numbers.reals.grow(before + count);
        std::copy_n(values, count, numbers.reals.begin() + before);
    }
    void count(std::size_t size) { (*this)(std::uint32_t(size)); }

    // Null is stored as null. So is what the reader would refuse, and then the answer is false: a class that
    // isn't the library's, NURBS data that aren't complete, numbers that are none, a negative radius.
    template <class T> bool xyzCurve(const XYZCurve<T>* curve);
    template <class T> bool uvCurve(const UVCurve<T>* curve);
    template <class T> bool surface(const Surface<T>* surface);

    StoredNumbers numbers;
};

/// Raises code 12 when there is less than it is asked for, or anything unsound. Reals are finite.
class GeometryReader {
  public:
    GeometryReader(std::span<const std::uint32_t> ints, std::span<const double> reals)
        : _ints(ints), _reals(reals) {}
    explicit GeometryReader(const StoredNumbers& numbers) : GeometryReader(numbers.ints, numbers.reals) {}

    void operator()(bool& value) { value = below(2); }
    void operator()(int& value) { value = int(word()); }
    void operator()(std::uint32_t& value) { value = word(); }
    void operator()(double& value) { value = reals(1)[0]; }
    void operator()(float& value);
    template <class T, int n> void operator()(JtFixedVec<T, n>& v) {
        for (int i = 0; i < n; ++i) (*this)(v[i]);
    }
    template <class T> T get() {
        T value{};
        (*this)(value);
        return value;
    }
    std::uint32_t below(std::size_t limit);
    std::uint32_t index(std::size_t size); ///< into a table of that size, or 0xFFFFFFFF for none
    std::uint32_t count();                 ///< of things that take at least one number each
    std::span<const double> reals(std::uint64_t count);

    // In either precision, whichever it was written in.
    template <class T> SharedPtr<XYZCurve<T>> xyzCurve();
    template <class T> SharedPtr<UVCurve<T>> uvCurve();
    template <class T> SharedPtr<Surface<T>> surface();

    void finish() const; ///< raises unless everything was read

  private:
    std::uint32_t word();

    std::span<const std::uint32_t> _ints;
    std::span<const double> _reals;
};

// The same geometry in single precision; null for what can't be stored, or doesn't fit a float.
SharedPtr<XYZCurve<float>> toFloat(const XYZCurve<double>& curve);
SharedPtr<UVCurve<float>> toFloat(const UVCurve<double>& curve);
SharedPtr<Surface<float>> toFloat(const Surface<double>& surface);

// Whether the writer takes it.
bool isSound(const XYZCurve<double>& curve);
bool isSound(const UVCurve<double>& curve);
bool isSound(const Surface<double>& surface);

} // namespace Jt
