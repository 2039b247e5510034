#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <memory>
#include <type_traits>
#include <utility>

namespace Jt {

/// A list that mostly holds nothing or one thing: that one lies in the list itself, so that a million of them
/// take no memory of their own. Indices are not checked.
template <class T> class Few {
    static_assert(std::is_nothrow_move_constructible_v<T>);

  public:
    Few() noexcept {}
    Few(const Few& other) {
        reserve(other._size);
        for (const T& value : other) push_back(value);
    }
    Few(Few&& other) noexcept { take(other); }
    Few& operator=(Few other) noexcept {
        Few old(std::move(*this)); // goes when this list is whole again
        take(other);
        return *this;
    }
    ~Few() {
        std::destroy_n(data(), _size);
        if (_room > 1) std::allocator<T>().deallocate(_many, _room);
    }

    std::size_t size() const noexcept { return _size; }
    std::size_t capacity() const noexcept { return _room; }
    bool empty() const noexcept { return _size == 0; }
    T* data() noexcept { return _room > 1 ? _many : std::addressof(_one); }
    const T* data() const noexcept { return _room > 1 ? _many : std::addressof(_one); }
    T& operator[](std::size_t i) noexcept { return data()[i]; }
    const T& operator[](std::size_t i) const noexcept { return data()[i]; }
    T* begin() noexcept { return data(); }
    T* end() noexcept { return data() + _size; }
    const T* begin() const noexcept { return data(); }
    const T* end() const noexcept { return data() + _size; }
    auto rbegin() const noexcept { return std::reverse_iterator(end()); }
    auto rend() const noexcept { return std::reverse_iterator(begin()); }
    const T& front() const noexcept { return *begin(); }
    T& back() noexcept { return end()[-1]; }
    const T& back() const noexcept { return end()[-1]; }

    void reserve(std::size_t room) {
        if (room <= _room) return;
        T* const many = std::allocator<T>().allocate(room);
        std::uninitialized_move_n(data(), _size, many);
        std::destroy_n(data(), _size);
        if (_room > 1) std::allocator<T>().deallocate(_many, _room);
        _many = many;
        _room = std::uint32_t(room);
    }
    void push_back(T value) {
        if (_size == _room) reserve(_room == 1 ? 4 : std::size_t(_room) * 2);
        std::construct_at(end(), std::move(value));
        ++_size;
    }
    /// Appends what `make`, which must not raise, gives for each of the items.
    template <class Items, class F> void append(const Items& items, F&& make) {
        reserve(_size + items.size());
        T* at = end();
        for (const auto& item : items) std::construct_at(at++, make(item));
        _size += std::uint32_t(items.size());
    }
    void insert(std::size_t at, T value) {
        push_back(std::move(value));
        std::rotate(begin() + at, end() - 1, end());
    }
    /// Takes a thing out and hands it on: whatever its end sets off finds this list whole.
    T remove(std::size_t at) {
        std::rotate(begin() + at, begin() + at + 1, end());
        return pop();
    }
    void erase(std::size_t at, std::size_t count) {
        std::destroy(std::move(begin() + at + count, end(), begin() + at), end());
        _size -= std::uint32_t(count);
    }
    T pop() {
        T last = std::move(back());
        std::destroy_at(end() - 1);
        --_size;
        return last;
    }
    void clear() noexcept { Few old(std::move(*this)); }

  private:
    void take(Few& other) noexcept { // this one is empty and has no memory
        if (other._room > 1) {
            _many = other._many;
        } else if (other._size) {
            std::construct_at(std::addressof(_one), std::move(other._one));
            std::destroy_at(std::addressof(other._one));
        }
        _size = std::exchange(other._size, 0);
        _room = std::exchange(other._room, 1);
    }

    union {
        T _one;
        T* _many;
    };
    std::uint32_t _size = 0, _room = 1;
};

} // namespace Jt
