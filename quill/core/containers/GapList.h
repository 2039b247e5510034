#pragma once

#include <quill/core/containers/FindableList.h>

#include <cstdint>
#include <unordered_map>

namespace quill {

/// Pointers in order, each there once, of which a million may go one by one: each leaves a gap. Gaps close
/// when somebody looks behind the first, and before they are most of the list.
template <class T, class KeyOf = ByAddress> class GapList {
  public:
    using Key = std::remove_cvref_t<std::invoke_result_t<KeyOf, const T&>>;
    using value_type = T;

    std::size_t size() const { return _numbers.size(); }
    bool empty() const { return _numbers.empty(); }
    const T& operator[](std::size_t place) const { return closed(place)[place]; }
    const T* begin() const { return closed(size()).data(); }
    const T* end() const { return begin() + size(); }

    bool contains(const Key& key) const { return _numbers.contains(key); }
    /// -1 when it isn't there, or comes before `startAt`.
    int find(const Key& key, int startAt = 0) const {
        if (!contains(key)) return -1;
        closed(slotOf(key));
        const int place = int(slotOf(key));
        return place < startAt ? -1 : place;
    }

    const T& push_back(T item) {
        _numbers.emplace(KeyOf()(item), ++_last);
        _numberOfSlot.push_back(_last);
        return _slots.emplace_back(std::move(item));
    }
    /// Hands on an item that is there: whatever its end sets off finds this list whole.
    T take(const Key& key) {
        const std::size_t slot = slotOf(key);
        T item = std::exchange(_slots[slot], T());
        _numbers.erase(key);
        _firstGap = std::min(_firstGap, slot);
        if (_slots.size() > 2 * size()) closed(size());
        return item;
    }

  private:
    static constexpr std::size_t none = ~std::size_t(0);

    std::size_t slotOf(const Key& key) const {
        const auto found = std::ranges::lower_bound(_numberOfSlot, _numbers.find(key)->second);
        return std::size_t(found - _numberOfSlot.begin());
    }
    /// The slots, up to that one without gaps
    const std::vector<T>& closed(std::size_t upTo) const {
        if (upTo < _firstGap) return _slots;
        std::size_t next = std::exchange(_firstGap, none);
        if (_slots.size() == size() + 1) { // the fastest way, for loops that look after each step
            _slots.erase(_slots.begin() + std::ptrdiff_t(next));
            _numberOfSlot.erase(_numberOfSlot.begin() + std::ptrdiff_t(next));
            return _slots;
        }
        for (std::size_t slot = next; slot < _slots.size(); ++slot) {
            if (!_slots[slot]) continue;
            _numberOfSlot[next] = _numberOfSlot[slot];
            _slots[next++] = std::move(_slots[slot]);
        }
        _numberOfSlot.resize(next);
        _slots.resize(next);
        return _slots;
    }

    std::unordered_map<Key, std::uint64_t> _numbers; // of the items; they rise along the list
    std::uint64_t _last = 0;
    mutable std::vector<T> _slots; // null in a gap
    mutable std::vector<std::uint64_t> _numberOfSlot;
    mutable std::size_t _firstGap = none;
};

} // namespace quill
