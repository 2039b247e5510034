#pragma once

#include <bit>
#include <cstdint>
#include <utility>
#include <vector>

namespace Jt {

/// Remembers a value for each of many objects, in one open table.
template <class Value> class PointerMap {
  public:
    /// The value of an object, and whether it got it just now. It stays in its place until the next is added.
    std::pair<Value&, bool> add(const void* object, Value value = {}) {
        if (2 * _size >= _slots.size()) grow();
        Slot& slot = _slots[placeOf(object)];
        if (slot.object) return {slot.value, false};
        slot = {object, std::move(value)};
        ++_size;
        return {slot.value, true};
    }
    Value* find(const void* object) { ///< null when it has none
        if (_slots.empty()) return nullptr;
        Slot& slot = _slots[placeOf(object)];
        return slot.object ? &slot.value : nullptr;
    }
    const Value* find(const void* object) const { return const_cast<PointerMap*>(this)->find(object); }
    std::size_t size() const { return _size; }

    void erase(const void* object) {
        if (!find(object)) return;
        --_size;
        // Those behind it may have come there because its place was taken.
        std::size_t place = placeOf(object);
        [[maybe_unused]] const Slot gone = std::exchange(_slots[place], {});
        while (_slots[place = (place + 1) & (_slots.size() - 1)].object) {
            Slot moved = std::exchange(_slots[place], {});
            _slots[placeOf(moved.object)] = std::move(moved);
        }
    }

  private:
    struct Slot {
        const void* object = nullptr;
        Value value{};
    };

    std::size_t placeOf(const void* object) const {
        const std::uint64_t mixed = reinterpret_cast<std::uintptr_t>(object) * 0x9E3779B97F4A7C15u;
        const std::size_t mask = _slots.size() - 1;
        std::size_t place = mixed >> std::countl_zero(std::uint64_t(mask));
        while (_slots[place].object && _slots[place].object != object) place = (place + 1) & mask;
        return place;
    }
    void grow() {
        auto before = std::exchange(_slots, std::vector<Slot>(_slots.empty() ? 16 : 4 * _slots.size()));
        for (Slot& slot : before)
            if (slot.object) _slots[placeOf(slot.object)] = std::move(slot);
    }

    std::vector<Slot> _slots;
    std::size_t _size = 0;
};

/// The same without values.
class PointerSet {
  public:
    bool insert(const void* object) { return _map.add(object).second; } ///< false when it is there already
    void erase(const void* object) { _map.erase(object); }
    bool contains(const void* object) const { return _map.find(object); }
    std::size_t size() const { return _map.size(); }

  private:
    PointerMap<bool> _map;
};

} // namespace Jt
