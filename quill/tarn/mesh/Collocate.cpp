#include <quill/tarn/base/Tables.h>
#include <quill/tarn/mesh/JtVertexRecordPool.h>

#include <array>
#include <bit>

namespace {

using Place = std::array<std::uint32_t, 3>;

// Equal for equal positions: both zeros are one place, and so is everything that isn't a number.
Place placeOf(const float* p) {
    Place place;
    for (std::size_t i = 0; i < 3; ++i)
        place[i] = p[i] == p[i] ? std::bit_cast<std::uint32_t>(p[i] + 0.0f) : ~0u;
    return place;
}

std::uint64_t mix(std::uint64_t h) {
    h = (h ^ (h >> 32)) * 0xD6E8FEB86659FD93u;
    return h ^ (h >> 32);
}

} // namespace

bool JtVertexRecordPool::collocate(bool again, int) {
    if (_collocated && !again) return true;
    _ringHolds = false;
    _ring.clear();
    _ring.resize(_count, -1);

    // An open table of the first record at each place. The fields are hashed too: where many records with
    // values of their own lie on one another, they would all be compared with each other.
    constexpr unsigned free = ~0u;
    const std::size_t size = std::bit_ceil(std::size_t(_count) * 2 + 1);
    Jt::Array<unsigned> table;
    table.resize(size, free);
    for (unsigned record = 0; record < _count; ++record) {
        const Place place = placeOf(_arrays.coords.data() + 3 * std::size_t(record));
        std::uint64_t hash = mix(place[0] | std::uint64_t(place[1]) << 32) + place[2];
        for (const auto& field : _fields) hash = mix(hash) + field->hash(record);
        for (std::size_t slot = mix(hash) & (size - 1);; slot = (slot + 1) & (size - 1)) {
            const unsigned first = table[slot];
            if (first == free) {
                table[slot] = record;
                break;
            }
            if (placeOf(_arrays.coords.data() + 3 * std::size_t(first)) != place ||
                !sameFields(first, record))
                continue;
            _ring[record] = _ring[first] < 0 ? int(first) : _ring[first];
            _ring[first] = int(record);
            break;
        }
    }
    _ringHolds = _collocated = true;
    return true;
}

bool JtVertexRecordPool::sameFields(unsigned a, unsigned b) const {
    for (const auto& field : _fields)
        if (!field->sameValues(a, b)) return false;
    return true;
}
