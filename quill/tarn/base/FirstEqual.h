#pragma once

#include <quill/tarn/base/memory/Array.h>

#include <bit>
#include <cstdint>

namespace Jt {

/// Mixes the bits of a hash, so that its low ones tell items apart.
inline std::uint64_t mixBits(std::uint64_t h) {
    constexpr std::uint64_t odd = 0xD6E8FEB86659FD93u;
    h = (h ^ (h >> 32)) * odd;
    h = (h ^ (h >> 32)) * odd;
    return h ^ (h >> 32);
}

/// Of the bits of three coordinates; still to be mixed.
inline std::uint64_t hashPlace(std::uint32_t x, std::uint32_t y, std::uint32_t z) {
    return (x | std::uint64_t(y) << 32) + z * 0x9E3779B97F4A7C15u;
}

/// Finds equal ones among numbered items as they come: an open table of the first of each kind. hash(item)
/// gives 64 bits, however badly mixed; equal(a, b) compares two items.
template <class Hash, class Equal> class FirstEqual {
  public:
    FirstEqual(Hash hash, Equal equal) : _hash(hash), _equal(equal) { _table.resize(64, free); }

    /// The earliest item that equals this one; itself when it is the first of its kind.
    unsigned operator()(unsigned item) {
        unsigned& slot = find(item);
        if (slot != free) return slot;
        slot = item;
        if (2 * ++_kinds > _table.size()) grow();
        return item;
    }

  private:
    static constexpr unsigned free = ~0u;

    unsigned& find(unsigned item) {
        const std::size_t mask = _table.size() - 1;
        std::size_t slot = mixBits(_hash(item)) & mask;
        while (_table[slot] != free && !_equal(_table[slot], item)) slot = (slot + 1) & mask;
        return _table[slot];
    }
    void grow() {
        Array<unsigned> before;
        before.swap(_table);
        _table.resize(4 * before.size(), free);
        const std::size_t mask = _table.size() - 1;
        for (const unsigned item : before) {
            if (item == free) continue;
            std::size_t slot = mixBits(_hash(item)) & mask;
            while (_table[slot] != free) slot = (slot + 1) & mask;
            _table[slot] = item;
        }
    }

    Hash _hash;
    Equal _equal;
    Array<unsigned> _table;
    std::size_t _kinds = 0;
};

} // namespace Jt
