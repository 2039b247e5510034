#include <quill/tarn/mesh/PairEdges.h>

#include <bit>
#include <cstdint>
#include <utility>

namespace Jt {
namespace {

// Two corners with an edge between them, told by its first half-edge, and those that wait for their opposite
// there. All of these run the same way; each leads to the next through `opposite`.
struct Slot {
    unsigned first = none, waiting = none;
};

Slot& find(Array<Slot>& table, std::span<const unsigned> corners, unsigned edge) {
    const unsigned a = corners[edge], b = corners[nextEdge(edge)], low = std::min(a, b),
                   high = std::max(a, b);
    const std::size_t mask = table.size() - 1;
    // Neighbouring corners have near numbers as a rule: their slots lie near each other too.
    const std::uint64_t spread = (high - low) * 0x9E3779B97F4A7C15u;
    for (std::size_t i = (std::size_t(low) * 8 + (spread >> 32)) & mask;; i = (i + 1) & mask) {
        Slot& slot = table[i];
        if (slot.first == none) slot.first = edge;
        const unsigned c = corners[slot.first], d = corners[nextEdge(slot.first)];
        if (std::min(c, d) == low && std::max(c, d) == high) return slot;
    }
}

} // namespace

Array<unsigned> pairEdges(std::span<const unsigned> corners) {
    if (corners.size() >= none) throwStdException(JtINDEX);
    Array<unsigned> opposite;
    opposite.resize(corners.size(), none);
    Array<Slot> table;
    table.resize(std::bit_ceil(corners.size() + corners.size() / 4 + 1), Slot());
    for (unsigned edge = 0; edge < corners.size(); ++edge) {
        if (!isProperTriangle(corners.data() + edge / 3 * 3)) continue;
        Slot& slot = find(table, corners, edge);
        const unsigned other = slot.waiting;
        if (other == none || corners[other] == corners[edge]) {
            opposite[edge] = other;
            slot.waiting = edge;
        } else {
            slot.waiting = opposite[other];
            opposite[edge] = other;
            opposite[other] = edge;
        }
    }
    for (const Slot& slot : table)
        for (unsigned edge = slot.waiting; edge != none;) edge = std::exchange(opposite[edge], none);
    return opposite;
}

} // namespace Jt
