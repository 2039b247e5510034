/*
 * Scales each coordinate's share of its box axis to a whole number between 0 and the highest code.
 */
#include <quill/tarn/base/JtPointQuantizer.h>

#include <cmath>

void JtPointQuantizer::setNumBitsPrecision(int bits) {
    if (bits < 1 || bits > 32) Jt::throwStdException(JtARGUMENT);
    // Shifted in 64 bits, since 32 is allowed; 8 bits give 255.
    _highest = double((std::uint64_t(1) << bits) - 1);
}

JtPointQuantizer::Code JtPointQuantizer::convertVecToCode(const JtVec3f& point) const {
    Code code{};
    for (int i = 0; i < 3; ++i) {
        const double low = _box.min[i], extent = _box.max[i] - low;
        if (!(extent > 0)) continue;
        const double share = (point[i] - low) / extent;
        // With 8 bits a share of 0.5 is 127.5 and rounds to 128.
        if (share > 0) code[std::size_t(i)] = std::uint32_t(std::llround(std::min(share, 1.0) * _highest));
    }
    return code;
}
