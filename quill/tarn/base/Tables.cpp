/*
 * Derives sines and cosines in steps of 5 degrees from the first quarter turn, and hashes bytes
 * with a seed.
 */
#include <quill/tarn/base/Tables.h>

#include <quill/tarn/base/Errors.h>

#include <cmath>
#include <numbers>
#include <string_view>

namespace Jt {
namespace {

// Each quarter turn mirrors the first one, so that all of them are equally exact.
double sine(int k) {
    if (k < 0 || k >= 72) throwStdException(JtINDEX);
    const int quarter = k / 18, rest = k % 18;
    // For k = 24, which is 120 degrees, quarter is 1 and rest 6, so step is 12: the sine of 60
    // degrees.
    const int step = quarter % 2 ? 18 - rest : rest;
    const double value = step == 18 ? 1 : step == 6 ? 0.5 : std::sin(step * (std::numbers::pi / 36));
    // The second half turn is negative, but zero is kept from becoming -0.
    return quarter < 2 ? value : value == 0 ? 0 : -value;
}

} // namespace

template <> double SinTable<double>(int k) { return sine(k); }
template <> float SinTable<float>(int k) { return float(sine(k)); }
template <> double CosTable<double>(int k) {
    // Checked before the shift, because the remainder would turn 72 into a valid 18.
    if (k < 0 || k >= 72) throwStdException(JtINDEX);
    return sine((k + 18) % 72);
}
template <> float CosTable<float>(int k) { return float(CosTable<double>(k)); }

std::uint64_t VolatileHash::hash8(const void* bytes, std::size_t count, std::uint64_t seed) {
    const std::size_t hash = std::hash<std::string_view>()({static_cast<const char*>(bytes), count});
    // A seed of 0 leaves the hash as it is.
    return hash ^ (seed * 0x9E3779B97F4A7C15u);
}

} // namespace Jt
