#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

// Kernel bodies as bytes: attribute definitions, then entities, each after all that it holds, then the
// bodies.

namespace marbel {

std::vector<std::uint8_t> saveBodies(std::span<const int> bodies);
/// Into the current partition. Refuses or raises, with nothing made, unless all of it is sound.
std::vector<int> loadBodies(std::span<const std::uint8_t> bytes);
void saveBodies(std::span<const int> bodies, const std::string& path);

} // namespace marbel
