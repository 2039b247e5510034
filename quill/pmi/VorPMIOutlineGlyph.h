#pragma once

#include <quill/pmi/VorPMIGlyph.h>

/// A glyph given by its outlines. A glyph set fills them with triangles when it takes the glyph.
class QUILL_API VorPMIOutlineGlyph : public VorPMIGlyph {
  public:
    VOR_CLASS(VorPMIOutlineGlyph, VorPMIOUTLINEGLYPH)
    VorPMIOutlineGlyph(const VorPMIOutlineGlyph&) = default;

    /// One loop, around ink (`outer`) or around a hole; an open one is closed. `vertices` are x, y pairs.
    /// Curve i takes those from curveIndices[i] up to the next curve's, and continues from where the one
    /// before it ended. Its type is
    ///   1  straight segments,
    ///   2  quadratic pieces: control points, then the end point; the curve passes midway between two
    ///   controls, 3  cubic pieces: two control points and an end point each.
    int addOutlineLoop(int outer, int nCurves, const int* curveTypes, const int* curveIndices, int nVertices,
                       const double* vertices);
    /// The arrays stay the glyph's.
    int getOutlineLoop(int iLoop, int& outer, int& nCurves, int*& curveTypes, int*& curveIndices,
                       int& nVertices, double*& vertices) const;
    int numOutlineLoops(int& nLoops) const;

  private:
    friend class VorEntityFactory;
};
