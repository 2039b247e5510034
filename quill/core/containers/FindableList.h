#pragma once

#include <quill/tarn/base/memory/Few.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <type_traits>
#include <unordered_set>
#include <utility>
#include <vector>

class VorEntity;

namespace quill {

struct ByAddress { ///< of what a pointer, plain or owning, points to
    template <class Pointer> const auto* operator()(const Pointer& item) const {
        return item ? std::addressof(std::as_const(*item)) : nullptr;
    }
};

struct ByEntity { ///< the same for pointers that come from hosts, and may be those of things that are gone
    template <class Pointer> const VorEntity* operator()(const Pointer& item) const {
        return ByAddress()(item);
    }
};

/// Items in order; one may be there several times. `KeyOf` tells what it is found by, which never changes. A
/// long list answers at once that it lacks something, so that thousands can be added once each.
template <class T, class KeyOf = ByAddress> class FindableList {
  public:
    using Key = std::remove_cvref_t<std::invoke_result_t<KeyOf, const T&>>;
    using value_type = T;
    using const_iterator = const T*;

    FindableList() = default;
    FindableList(FindableList&&) noexcept = default;
    FindableList(const FindableList& other)
        requires std::copy_constructible<T>
        : _items(other._items) {}
    FindableList& operator=(FindableList other) noexcept {
        std::swap(_items, other._items);
        std::swap(_keys, other._keys);
        return *this;
    }

    std::size_t size() const { return _items.size(); }
    bool empty() const { return _items.empty(); }
    const T& operator[](std::size_t place) const { return _items[place]; }
    const T& front() const { return _items.front(); }
    const T& back() const { return _items.back(); }
    const T* begin() const { return _items.begin(); }
    const T* end() const { return _items.end(); }

    /// The first place from `startAt` on; -1 when there is none.
    int find(const Key& key, int startAt = 0) const {
        if (!contains(key)) return -1;
        const T* const first = begin() + std::clamp(startAt, 0, int(size()));
        const T* const found = std::ranges::find(first, end(), key, KeyOf());
        return found == end() ? -1 : int(found - begin());
    }
    int findLast(const Key& key) const {
        int place = contains(key) ? int(size()) : 0;
        while (--place >= 0 && !(KeyOf()(_items[std::size_t(place)]) == key)) {
        }
        return place;
    }
    bool contains(const Key& key) const {
        constexpr std::size_t few = 64;
        if (!_keys && size() <= few) return std::ranges::find(_items, key, KeyOf()) != end();
        if (!_keys) {
            _keys = std::make_unique<std::unordered_multiset<Key>>();
            for (const T& item : _items) _keys->insert(KeyOf()(item));
        }
        return _keys->contains(key);
    }

    const T& push_back(T item) {
        _items.push_back(std::move(item));
        if (_keys) _keys->insert(KeyOf()(_items.back()));
        return _items.back();
    }
    /// Hands the item on: whatever its end sets off finds this list whole.
    T take(std::size_t place) {
        if (_keys) _keys->erase(_keys->find(KeyOf()(_items[place])));
        return _items.remove(place);
    }
    void remove(std::size_t place, std::size_t count = 1) {
        std::vector<T> gone;
        while (count-- > 0) gone.push_back(take(place));
    }
    void clear() { const FindableList gone = std::move(*this); }
    void shrink() { *this = FindableList(*this); }

  private:
    Jt::Few<T> _items;
    mutable std::unique_ptr<std::unordered_multiset<Key>> _keys; // of a long list, once somebody looks
};

} // namespace quill
