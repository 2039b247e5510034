#pragma once

#include <quill/tarn/base/memory/Array.h>

#include <bit>
#include <cstdint>

namespace Jt {

/// Where vertex records of a pool went: a number for each, `none` at first. It takes memory for those that
/// are asked for, so that a small shape on a huge pool costs little; only for a good part of the pool it is a
/// flat table.
class RecordMap {
  public:
    static constexpr unsigned none = ~0u;

    explicit RecordMap(unsigned records) : _records(records) {}

    /// Makes room at once for that many more records.
    void expect(std::size_t more) {
        if (!_flat.empty() || more == 0) return;
        const std::size_t most = _used + more;
        if (most >= _records / 8) {
            _flat.resize(_records, none);
            for (const Slot& slot : _slots)
                if (slot.record != none) _flat[slot.record] = slot.number;
            _slots.reset();
        } else if (2 * most > _slots.size()) {
            Array<Slot> before;
            before.swap(_slots);
            _slots.resize(std::bit_ceil(4 * most), Slot());
            for (const Slot& slot : before)
                if (slot.record != none) find(slot.record) = slot;
        }
    }
    unsigned at(unsigned record) const {
        if (!_flat.empty()) return _flat[record];
        return _slots.empty() ? none : const_cast<RecordMap*>(this)->find(record).number;
    }
    unsigned& operator[](unsigned record) { ///< good until the next one
        if (_flat.empty()) expect(1);
        if (!_flat.empty()) return _flat[record];
        Slot& slot = find(record);
        if (slot.record == none) {
            slot.record = record;
            ++_used;
        }
        return slot.number;
    }

  private:
    struct Slot {
        unsigned record = none, number = none;
    };
    Slot& find(unsigned record) {
        const std::size_t mask = _slots.size() - 1;
        std::size_t at = record * 0x9E3779B97F4A7C15u >> 32 & mask;
        while (_slots[at].record != none && _slots[at].record != record) at = (at + 1) & mask;
        return _slots[at];
    }

    unsigned _records;
    std::size_t _used = 0;
    Array<Slot> _slots;
    Array<unsigned> _flat;
};

} // namespace Jt
