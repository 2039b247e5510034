/*
 * Codes each corner of triangle strips as a one-byte sign that says which of several guesses gives
 * its record. Guesses holds the state behind them: open edges, recent records and the next new
 * one. forEachCorner() drives coding and decoding alike, asking for a record and then feeding it
 * to take(), so both sides hold the same state at every corner. A change to Guesses therefore
 * changes what stored signs mean.
 */
#include <quill/tarn/storage/segments/StripCode.h>

#include <quill/tarn/storage/Corrupt.h>
#include <quill/tarn/storage/bytes/Zigzag.h>

#include <algorithm>
#include <array>

namespace Jt {
namespace {

constexpr unsigned none = ~0u;

/// What writer and reader both know at a corner. The signs go into files.
class Guesses {
  public:
    // Signs 2 to 9 follow open edges, 10 to 73 name one of the last 64 records, the latest first,
    // and 74 is past the end.
    enum Sign : unsigned { NEW, JUMP, ALONG, RECENT = ALONG + 8, END = RECENT + 64 };

    explicit Guesses(unsigned records) { _open.resize(records, Edges()); }

    // Before the first corner the index wraps round to the last place, which still holds 0.
    unsigned last() const { return _recent[(_count - 1) % _recent.size()]; }

    /// The record that a sign stands for; none when there is no such.
    unsigned operator[](unsigned sign) const {
        if (sign == NEW) return _new;
        if (sign >= RECENT) return _recent[(_count - 1 - (sign - RECENT)) % _recent.size()];
        // The next triangle runs from, to, corner. Open edges that meet those run the other way round.
        const unsigned way = sign - ALONG, start = way % 2 ? _to : _from;
        // Even ways follow outgoing edges from _from, odd ones incoming edges to _to; a `none` on
        // the way stays `none`.
        const auto step = [&](unsigned record, unsigned which) {
            return record == none ? none : (way % 2 ? _open[record].in : _open[record].out)[which];
        };
        switch (way / 2) {
        case 0:
            return step(start, 0);
        case 1:
            return step(start, 1);
        case 2:
            return step(step(start, 0), 0);
        default:
            return step(step(step(start, 0), 0), 0);
        }
    }

    void beginStrip() {
        _place = 0;
        _from = _to = _count ? last() : none;
    }

    void take(unsigned record) {
        if (_place == 0) {
            _from = _to = record;
        } else if (_place == 1) {
            _to = record;
        } else {
            // Strip 0 1 2 3 gives the triangles 0 1 2 and 2 1 3: replacing _from and _to by turns
            // keeps the winding. Triangles with a repeated record add no edges.
            if (_from != _to && _to != record && record != _from) {
                addEdge(_from, _to);
                addEdge(_to, record);
                addEdge(record, _from);
            }
            (_place % 2 ? _to : _from) = record;
        }
        ++_place;
        _new = std::max(_new, record + 1);
        _recent[_count++ % _recent.size()] = record;
    }

  private:
    using Two = std::array<unsigned, 2>; // the latest first; older ones are forgotten
    struct Edges {
        Two out{none, none}, in{none, none};
    };

    static bool remove(Two& ends, unsigned record) {
        if (ends[0] != record && ends[1] != record) return false;
        ends = {ends[0] == record ? ends[1] : ends[0], none};
        return true;
    }
    // An edge that meets its reverse closes it, and neither stays open: after triangle 0 1 2, the
    // edge 2 to 1 of triangle 2 1 3 removes 1 to 2. Both lists are searched, since each forgets on
    // its own.
    void addEdge(unsigned from, unsigned to) {
        const bool wasOut = remove(_open[to].out, from), wasIn = remove(_open[from].in, to);
        if (wasOut || wasIn) return;
        _open[from].out = {to, _open[from].out[0]};
        _open[to].in = {from, _open[to].in[0]};
    }

    Array<Edges> _open;
    std::array<unsigned, END - RECENT> _recent{};
    std::size_t _count = 0;
    unsigned _new = 0, _place = 0, _from = none, _to = none;
};

template <class F> void forEachCorner(const PrimArrays& strips, unsigned records, F&& recordAt) {
    Guesses guesses(records);
    for (std::size_t strip = 1; strip < strips.primEnds.size(); ++strip) {
        guesses.beginStrip();
        for (unsigned i = strips.primEnds[strip - 1]; i < strips.primEnds[strip]; ++i)
            guesses.take(recordAt(i, guesses));
    }
}

} // namespace

StripCode StripCode::of(const PrimArrays& strips, unsigned records) {
    StripCode code;
    code.signs.resize(strips.indices.size());
    forEachCorner(strips, records, [&](unsigned i, const Guesses& guesses) {
        const unsigned record = strips.indices[i];
        // The lowest sign that fits wins, NEW before all others; JUMP is left for when none does.
        unsigned sign = guesses[Guesses::NEW] == record ? Guesses::NEW : Guesses::ALONG;
        while (sign != Guesses::NEW && sign < Guesses::END && guesses[sign] != record) ++sign;
        if (sign == Guesses::END) {
            sign = Guesses::JUMP;
            code.jumps.push_back(zigzag<std::uint32_t>(record - guesses.last()));
        }
        code.signs[i] = std::uint8_t(sign);
        return record;
    });
    return code;
}

void StripCode::unpack(PrimArrays& strips, unsigned records) const {
    if (signs.size() != strips.primEnds.back()) corrupt();
    strips.indices.resize(signs.size());
    const std::uint32_t* jump = jumps.begin();
    forEachCorner(strips, records, [&](unsigned i, const Guesses& guesses) {
        const unsigned sign = signs[i];
        if (sign >= Guesses::END || (sign == Guesses::JUMP && jump == jumps.end())) corrupt();
        const unsigned record =
            sign == Guesses::JUMP ? guesses.last() + unzigzag<std::uint32_t>(*jump++) : guesses[sign];
        // Also catches a guess of `none`. It has to come before the return, as take() uses the
        // record as an index.
        if (record >= records) corrupt();
        return strips.indices[i] = record;
    });
    if (jump != jumps.end()) corrupt();
}

} // namespace Jt
