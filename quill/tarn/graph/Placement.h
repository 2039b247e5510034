#pragma once

#include <quill/tarn/graph/JtNode.h>

namespace Jt {

/// All transforms of a node as one, for which there is room in `room`; null when nothing moves.
const JtMatrix4d* placementOf(const JtNode& node, JtMatrix4d& room);

} // namespace Jt
