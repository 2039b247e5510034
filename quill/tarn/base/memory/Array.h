#pragma once

#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/memory/LargePages.h>

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <span>
#include <type_traits>
#include <utility>

namespace Jt {

/// A flat array of plain values for bulk data. Growing leaves new values unset and lets the system move pages
/// instead of copying them. Indices are not checked: check them where they come in.
template <class T> class Array {
    static_assert(std::is_trivially_copyable_v<T>);

  public:
    Array() = default;
    explicit Array(std::size_t size) { resize(size); }
    explicit Array(std::span<const T> values) { append(values.data(), values.size()); }
    Array(const Array& other) : Array(std::span<const T>(other)) {}
    Array(Array&& other) noexcept { swap(other); }
    Array& operator=(Array other) noexcept {
        swap(other);
        return *this;
    }
    ~Array() {
        if (_pages)
            LargePages::giveBack(_pages, std::size_t(reinterpret_cast<char*>(_data + _room) - _pages));
        else
            std::free(_data);
    }
    void swap(Array& other) noexcept {
        std::swap(_data, other._data);
        std::swap(_size, other._size);
        std::swap(_room, other._room);
        std::swap(_pages, other._pages);
    }

    std::size_t size() const { return _size; }
    std::size_t capacity() const { return _room; }
    bool empty() const { return _size == 0; }
    T* data() { return _data; }
    const T* data() const { return _data; }
    T& operator[](std::size_t i) { return _data[i]; }
    const T& operator[](std::size_t i) const { return _data[i]; }
    T* begin() { return _data; }
    T* end() { return _data + _size; }
    const T* begin() const { return _data; }
    const T* end() const { return _data + _size; }
    T& back() { return _data[_size - 1]; }
    const T& back() const { return _data[_size - 1]; }
    operator std::span<const T>() const { return {_data, _size}; }

    /// Room for exactly that many; never less than there was.
    void reserve(std::size_t room) {
        if (room > _room) enlarge(room, _pages != nullptr);
    }
    void resize(std::size_t size) {
        reserve(size);
        _size = size;
    }
    void resize(std::size_t size, T value) {
        const std::size_t before = _size;
        grow(size);
        std::fill(_data + std::min(before, size), _data + size, value);
    }
    /// Like reserve() and resize(), for who is about to write all the new values: many get large pages.
    void reserveToFill(std::size_t room) {
        if (room > _room) enlarge(room, room >= LargePages::pageBytes * 7 / 8 / sizeof(T));
    }
    void resizeToFill(std::size_t size) {
        reserveToFill(size);
        _size = size;
    }
    /// Room for that many, and some to spare when it has to grow.
    void makeRoom(std::size_t size) {
        if (size > _room) reserve(std::max(size, 2 * _room));
    }
    void grow(std::size_t size) { ///< like resize(), with spare room for the next time
        makeRoom(size);
        _size = size;
    }
    void append(const T* values, std::size_t count) { ///< also a part of this very array
        if (count == 0) return;
        const std::size_t before = _size;
        if (std::less<const T*>()(values, _data) || !std::less<const T*>()(values, end())) {
            grow(before + count);
            std::memcpy(_data + before, values, count * sizeof(T));
        } else {
            const std::size_t own = std::size_t(values - _data); // growing moves them
            grow(before + count);
            std::memcpy(_data + before, _data + own, count * sizeof(T));
        }
    }
    void push_back(T value) {
        grow(_size + 1);
        _data[_size - 1] = value;
    }
    void pop_back() { --_size; }
    void clear() { _size = 0; }
    void reset() { Array().swap(*this); } ///< gives the memory back too

    bool operator==(const Array& other) const {
        return _size == other._size && std::equal(begin(), end(), other.begin());
    }

  private:
    [[gnu::noinline]] void enlarge(std::size_t room, bool inLargePages) {
        if (room > std::size_t(-1) / 2 / sizeof(T)) throwStdException(JtALLOCATION);
        if (!inLargePages) {
            void* const moved = std::realloc(_data, room * sizeof(T));
            if (!moved) throwStdException(JtALLOCATION);
            _data = static_cast<T*>(moved);
            _room = room;
            return;
        }
        Array large;
        const std::size_t offset = LargePages::nextOffset();
        large._pages = static_cast<char*>(LargePages::take(offset + room * sizeof(T)));
        large._data = reinterpret_cast<T*>(large._pages + offset);
        large._room = room;
        large._size = _size;
        std::copy_n(_data, _size, large._data);
        swap(large);
    }

    T* _data = nullptr;
    std::size_t _size = 0;
    std::size_t _room = 0;
    char* _pages = nullptr; // when it lies in large ones
};

} // namespace Jt
