#pragma once

#include <quill/JtBrep/primitives/AecPrimitive.h>

namespace Jt {

/// Faces without geometry. It stands for a primitive that couldn't be read, so that the others keep their
/// handles and their materials.
template <class T> class NullPrimitive;
template <> class NullPrimitive<double> final : public AecPrimitive<double> {
  public:
    /// The number comes from a file, and each face costs memory.
    static constexpr unsigned mostFaces = 1 << 20;
    explicit NullPrimitive(unsigned nFaces) : _nFaces(nFaces) { require(nFaces > 0 && nFaces <= mostFaces); }

    PrimKind kind() const override { return PrimKind::null; }
    bool isEqual(const AecPrimitive& other) const override;
    JtBox3d boundingBox() const override { return {}; }
    double area() const override { return 0; }
    void tessellate(double, double, PrimTessWorkspace&, PrimTessMesh& mesh) const override;

    unsigned numFaces() const override { return _nFaces; }
    unsigned numLoops() const override { return 0; }
    unsigned numCoedges() const override { return 0; }
    unsigned numEdges() const override { return 0; }
    unsigned numFaceLoops(unsigned) const override { return 0; }
    unsigned numLoopCoedges(unsigned, unsigned) const override { return 0; }
    unsigned coedgeIndex(unsigned, unsigned, unsigned) const override { return 0; }
    unsigned coedgeEdge(unsigned, unsigned, unsigned) const override { return 0; }
    bool isCoedgeReversed(unsigned, unsigned, unsigned) const override { return false; }
    SharedPtr<Surface<double>> faceSurface(unsigned) const override;
    SharedPtr<XYZCurve<double>> edgeCurve(unsigned) const override;
    SharedPtr<UVCurve<double>> coedgeUVCurve(unsigned, unsigned, unsigned) const override;

    void write(JtBaseDataStream& stream) const override;

  private:
    unsigned _nFaces;
};

} // namespace Jt
