#pragma once

#include <quill/tarn/mesh/search/BoxTree.h>

namespace Jt {

/// The triangle, polygon, segment or point of a mesh that lies nearest to a point. False for an empty mesh.
bool nearestAtom(const BoxTree& tree, const JtVec3f& point, unsigned& atom);
bool nearestDistance(const BoxTree& tree, const JtVec3f& point, float& distance); ///< to that one
/// The same among those no further than the root of `distance2`, which becomes that of the one found.
bool nearestAtom(const BoxTree& tree, const JtVec3f& point, unsigned& atom, float& distance2);

} // namespace Jt
