#include <quill/tarn/mesh/PairEdges.h>

#include <bit>
#include <cstdint>

namespace Jt {
namespace {

constexpr unsigned none = ~0u;

// The half-edges between two corners that still wait for their opposite. All of them run the same way.
struct Slot {
    unsigned low = none, high = none, waiting = none;
};

Slot& find(Array<Slot>& table, unsigned from, unsigned to) {
    const unsigned low = std::min(from, to), high = std::max(from, to);
    const std::size_t mask = table.size() - 1;
    std::uint64_t hash = (low | std::uint64_t(high) << 32) * 0x9E3779B97F4A7C15u;
    for (std::size_t i = (hash ^ (hash >> 32)) & mask;; i = (i + 1) & mask) {
        Slot& slot = table[i];
        if (slot.low == none) slot = {low, high, none};
        if (slot.low == low && slot.high == high) return slot;
    }
}

} // namespace

Array<unsigned> pairEdges(const Array<unsigned>& corners) {
    if (corners.size() >= none) throwStdException(JtINDEX);
    Array<unsigned> opposite, next(corners.size());
    opposite.resize(corners.size(), none);
    Array<Slot> table;
    table.resize(std::bit_ceil(corners.size() + corners.size() / 4 + 1), Slot());
    for (unsigned edge = 0; edge < corners.size(); ++edge) {
        if (!isProperTriangle(corners.data() + edge / 3 * 3)) continue;
        const unsigned from = corners[edge];
        Slot& slot = find(table, from, corners[nextEdge(edge)]);
        const unsigned other = slot.waiting;
        if (other == none || corners[other] == from) {
            next[edge] = other;
            slot.waiting = edge;
        } else {
            slot.waiting = next[other];
            opposite[edge] = other;
            opposite[other] = edge;
        }
    }
    return opposite;
}

} // namespace Jt
