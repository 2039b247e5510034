#pragma once

#include <quill/core/containers/LiveSlots.h>
#include <quill/tarn/base/memory/Few.h>

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <iterator>
#include <memory>
#include <unordered_map>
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

/// Items in order, of which a host may find, reach by index and remove any one after the other: each costs
/// the logarithm of their number at most. An item may be there several times. `KeyOf` tells what it is found
/// by: that never changes, and only an empty item has an empty key.
///
/// A short list is a plain one. A long one gets an index with the first search or removal; from then on an
/// item that goes leaves a gap, and gaps close once they are more than the items.
template <class T, class KeyOf = ByAddress> class FindableList {
  public:
    using Key = std::remove_cvref_t<std::invoke_result_t<KeyOf, const T&>>;

    class Iterator {
      public:
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        Iterator() = default;
        Iterator(const T* at, const T* end) : _at(at), _end(end) {}
        const T& operator*() const { return *_at; }
        const T* operator->() const { return _at; }
        Iterator& operator++() {
            while (++_at != _end && isGap(*_at)) {
            }
            return *this;
        }
        Iterator operator++(int) {
            const Iterator old = *this;
            ++*this;
            return old;
        }
        bool operator==(const Iterator& other) const { return _at == other._at; }

      private:
        const T *_at = nullptr, *_end = nullptr;
    };
    using const_iterator = Iterator;
    using value_type = T;

    FindableList() = default;
    FindableList(FindableList&&) noexcept = default;
    FindableList(const FindableList& other) requires std::copy_constructible<T> {
        _items.reserve(other.size());
        for (const T& item : other) _items.push_back(item);
    }
    FindableList& operator=(FindableList other) noexcept {
        std::swap(_items, other._items);
        std::swap(_index, other._index);
        return *this;
    }

    std::size_t size() const { return _items.size() - gaps(); }
    bool empty() const { return size() == 0; }
    const T& operator[](std::size_t place) const { return _items[slotAt(place)]; }
    const T& front() const { return (*this)[0]; }
    const T& back() const { return (*this)[size() - 1]; }
    Iterator begin() const { return {_items.data() + slotAt(0), _items.data() + _items.size()}; }
    Iterator end() const { return {_items.data() + _items.size(), _items.data() + _items.size()}; }

    /// The first place from `startAt` on; -1 when there is none.
    int find(const Key& key, int startAt = 0) const {
        const auto first = std::size_t(std::max(startAt, 0));
        if (first >= size()) return -1;
        if (const Index* index = madeIndex()) {
            const auto same = index->slots.find(key);
            if (same == index->slots.end()) return -1;
            const auto slot = std::ranges::lower_bound(same->second, slotAt(first));
            return slot == same->second.end() ? -1 : index->live.before(*slot);
        }
        const T* const found = std::ranges::find(_items.begin() + first, _items.end(), key, KeyOf());
        return found == _items.end() ? -1 : int(found - _items.begin());
    }
    int findLast(const Key& key) const {
        if (const Index* index = madeIndex()) {
            const auto same = index->slots.find(key);
            return same == index->slots.end() ? -1 : index->live.before(same->second.back());
        }
        for (int place = int(size()); --place >= 0;)
            if (KeyOf()(_items[std::size_t(place)]) == key) return place;
        return -1;
    }
    bool contains(const Key& key) const { return find(key) >= 0; }

    const T& push_back(T item) {
        _items.push_back(std::move(item));
        if (_index) _index->append(KeyOf()(_items.back()));
        return _items.back();
    }
    /// Hands the item on: whatever its end sets off finds this list whole.
    T take(std::size_t place) {
        if (!_index && place + 1 == size()) return _items.pop();
        Index* const index = madeIndex();
        if (!index) return _items.remove(place);
        const std::size_t slot = slotAt(place);
        T gone = std::exchange(_items[slot], T());
        index->drop(KeyOf()(gone), slot);
        if (index->gaps > _items.size() / 2) {
            const T* const rest = std::remove_if(_items.begin(), _items.end(), isGap);
            _items.erase(std::size_t(rest - _items.begin()), index->gaps);
            _index.reset();
        }
        return gone;
    }
    void remove(std::size_t place, std::size_t count = 1) {
        std::vector<T> gone;
        while (count-- > 0) gone.push_back(take(place));
    }
    void clear() { const FindableList gone = std::move(*this); }
    void shrink() { *this = FindableList(*this); }

  private:
    struct Index {
        explicit Index(const Jt::Few<T>& items) {
            for (const T& item : items) append(KeyOf()(item));
        }
        void append(const Key& key) {
            slots[key].push_back(std::uint32_t(live.size()));
            live.append();
        }
        void drop(const Key& key, std::size_t slot) {
            const auto same = slots.find(key);
            same->second.remove(
                std::size_t(std::ranges::lower_bound(same->second, slot) - same->second.begin()));
            if (same->second.empty()) slots.erase(same);
            live.drop(slot);
            ++gaps;
        }

        LiveSlots live;
        std::unordered_map<Key, Jt::Few<std::uint32_t>> slots; // rising
        std::size_t gaps = 0;
    };

    static bool isGap(const T& item) { return KeyOf()(item) == Key(); }
    std::size_t gaps() const { return _index ? _index->gaps : 0; }
    std::size_t slotAt(std::size_t place) const { return gaps() ? _index->live.find(int(place)) : place; }
    Index* madeIndex() const { ///< null for a short list
        constexpr std::size_t few = 64;
        if (!_index && _items.size() > few) _index = std::make_unique<Index>(_items);
        return _index.get();
    }

    Jt::Few<T> _items;
    mutable std::unique_ptr<Index> _index;
};

} // namespace quill
