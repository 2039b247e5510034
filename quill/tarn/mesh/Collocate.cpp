/*
 * Links the records of a pool that share a position into rings, found through a hash of the
 * coordinates' bits. A record that is alone keeps -1.
 */
#include <quill/tarn/base/FirstEqual.h>
#include <quill/tarn/mesh/records/JtVertexRecordPool.h>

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

} // namespace

bool JtVertexRecordPool::collocate(bool again, int) {
    if (_collocated && !again) return true;
    _ringHolds = false;
    _ring.clear();
    _ring.resize(_count, -1);

    const auto place = [&](unsigned record) {
        return placeOf(_arrays.coords.data() + 3 * std::size_t(record));
    };
    const auto hash = [&](unsigned record) {
        const Place p = place(record);
        return Jt::hashPlace(p[0], p[1], p[2]);
    };
    Jt::FirstEqual firstEqual(hash, [&](unsigned a, unsigned b) { return place(a) == place(b); });
    for (unsigned record = 0; record < _count; ++record) {
        const unsigned first = firstEqual(record);
        if (first == record) continue;
        // Puts the record right behind the first one: with 0, 3 and 5 on one place, 0 leads to 5,
        // 5 to 3 and 3 to 0.
        _ring[record] = _ring[first] < 0 ? int(first) : _ring[first];
        _ring[first] = int(record);
    }
    _ringHolds = _collocated = true;
    return true;
}
