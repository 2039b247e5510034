/*
 * Answers for faces that have no geometry: two such primitives are equal when their face counts
 * are, and every surface or curve asked for is null, so callers have to test for that.
 */
#include <quill/JtBrep/primitives/NullPrimitive.h>

#include <quill/JtBrep/primitives/MeshBuilders.h>
#include <quill/JtBrep/primitives/PrimGeometry.h>

namespace Jt {

using Null = NullPrimitive<double>;

bool Null::isEqual(const AecPrimitive& other) const {
    require(other.kind() == kind(), JtSTATE);
    return other.numFaces() == _nFaces;
}

void Null::tessellate(double, double, PrimTessWorkspace&, PrimTessMesh& mesh) const {
    // A face without strips still takes its place in the mesh, so the faces of later primitives
    // keep their numbers.
    for (unsigned face = 0; face < _nFaces; ++face) mesh.endFace(0);
}

SharedPtr<Surface<double>> Null::faceSurface(unsigned) const { return nullptr; }
SharedPtr<XYZCurve<double>> Null::edgeCurve(unsigned) const { return nullptr; }
SharedPtr<UVCurve<double>> Null::coedgeUVCurve(unsigned, unsigned, unsigned) const { return nullptr; }

} // namespace Jt
