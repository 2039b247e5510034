#pragma once

#include <quill/tarn/graph/Shapes.h>

#include <unordered_map>

namespace Jt {

/// What takes the place of shapes; null where a shape has nothing left.
using Replacements = std::unordered_map<const JtNode*, SharedPtr<JtNode>>;

/// The tree with these shapes in it, the source as it was: groups above a replaced shape are copies, all else
/// is shared. Groups that lose everything below them go too, so that the answer may be null.
SharedPtr<JtNode> rebuild(const SharedPtr<JtNode>& tree, const Replacements& replacements);

} // namespace Jt
