#pragma once

#include <vector>

class VorHierarchy;

namespace quill {

/// Gives nodes that a host kept beyond a stop of the library what has ended with it.
void bringBackWhatEnded(const std::vector<VorHierarchy*>& nodes);
/// Whether any node has something to come back.
bool hasAnythingEnded();

} // namespace quill
