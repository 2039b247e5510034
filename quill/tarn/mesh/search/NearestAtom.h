#pragma once

#include <quill/tarn/mesh/search/BoxTree.h>

namespace Jt {

/// The triangle, polygon, segment or point of a mesh that lies nearest to a point. False for an empty mesh.
bool nearestAtom(const BoxTree& tree, const JtVec3f& point, unsigned& atom);
bool nearestDistance(const BoxTree& tree, const JtVec3f& point, float& distance); ///< to that one

} // namespace Jt
