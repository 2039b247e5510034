#pragma once

#include <quill/tarn/graph/Shapes.h>

#include <functional>
#include <unordered_map>

namespace Jt {

/// What takes the place of shapes; null where a shape has nothing left.
using Replacements = std::unordered_map<const JtNode*, SharedPtr<JtNode>>;

/// The tree with these shapes in it, the source as it was: groups above a replaced shape are copies, all else
/// is shared. Groups that lose everything below them go too, so that the answer may be null.
SharedPtr<JtNode> rebuild(const SharedPtr<JtNode>& tree, const Replacements& replacements);

/// A copy with nodes of its own all the way down, over the same meshes and attributes.
SharedPtr<JtNode> copyOfNodes(const SharedPtr<JtNode>& tree);

/// The set with another mesh; null without one.
SharedPtr<JtTriStripSet> withMesh(const JtTriStripSet& set, const SharedPtr<JtTopoMesh>& mesh);

/// A group that holds what is below the node, or the node itself when it is a shape, with the mesh of each
/// strip set changed. Null when there is no strip set, or nothing left of them.
using MeshChange = std::function<SharedPtr<JtTopoMesh>(const JtTopoMesh&)>;
SharedPtr<JtNode> withMeshesChanged(const SharedPtr<JtNode>& tree, const MeshChange& change);

} // namespace Jt
