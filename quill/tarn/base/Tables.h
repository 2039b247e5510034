#pragma once

#include <cstddef>
#include <cstdint>

namespace Jt {

/// Sine and cosine of 5k degrees, k from 0 to 71, exact where they are 0 or 1.
template <class T> T SinTable(int k);
template <class T> T CosTable(int k);
template <> double SinTable<double>(int k);
template <> float SinTable<float>(int k);
template <> double CosTable<double>(int k);
template <> float CosTable<float>(int k);

/// A hash of bytes for tables in memory. It may differ from one run of the program to the next.
struct VolatileHash {
    static std::uint64_t hash8(const void* bytes, std::size_t count, std::uint64_t seed = 0);
};

} // namespace Jt
