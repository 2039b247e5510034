#pragma once

#include <cstdint>

namespace Jt {

/// What each vertex record of a shape holds, as one word: positions always, the rest by its bits.
class Bindings {
  public:
    static constexpr std::uint64_t tCoords = 0x2, tNormals = 0x8, tColors = 0x10, tColors4 = 0x20,
                                   tFlags = 0x40;
    static constexpr int numChannels = 8;

    constexpr Bindings(std::uint64_t word) : _word(word) {}
    constexpr std::uint64_t word() const { return _word; }

    constexpr bool normals() const { return _word & tNormals; }
    constexpr bool flags() const { return _word & tFlags; }
    constexpr int colors() const {
        return _word & tColors4 ? 4 : _word & tColors ? 3 : 0;
    } ///< numbers a colour
    /// Coordinates a record has in one texture channel, 0 to 4.
    constexpr int channel(int channel) const {
        if (channel < 0 || channel >= numChannels) return 0;
        const int bits = int(_word >> (8 + 4 * channel)) & 0xF;
        return bits & 8 ? 4 : bits & 4 ? 3 : bits & 2 ? 2 : bits;
    }
    /// Records of this word have room for everything that those of the other hold.
    constexpr bool holds(Bindings other) const {
        bool all = normals() >= other.normals() && colors() >= other.colors() && flags() >= other.flags();
        for (int c = 0; c < numChannels; ++c) all = all && channel(c) >= other.channel(c);
        return all;
    }
    /// The word of one channel with that many coordinates; 0 when there is no such thing.
    static constexpr std::uint64_t channelWord(int channel, int dimension) {
        if (channel < 0 || channel >= numChannels || dimension < 1 || dimension > 4) return 0;
        return std::uint64_t(1) << (8 + 4 * channel + dimension - 1);
    }

  private:
    std::uint64_t _word;
};

} // namespace Jt
