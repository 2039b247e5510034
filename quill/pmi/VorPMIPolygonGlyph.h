#pragma once

#include <quill/pmi/VorPMIGlyph.h>

/// A glyph given as triangles, in 2 or 3 dimensions. Arrays that come out belong to the caller:
/// VorEntityFactory::deleteMemory.
class QUILL_API VorPMIPolygonGlyph : public VorPMIGlyph {
  public:
    VOR_CLASS(VorPMIPolygonGlyph, VorPMIPOLYGONGLYPH)
    VorPMIPolygonGlyph(const VorPMIPolygonGlyph&) = default; ///< has no dimension, and takes no primitives

    int getDimension(int& dim) const;
    /// What every vertex has besides its position. Only before the first primitive.
    int setBindings(int normalBindings, int colourBindings, int textureBindings);
    int getBindings(int& normalBindings, int& colourBindings, int& textureBindings) const;

    /// Type 1 is a triangle strip; 0, 2 and 3 are kept, with a warning. Positions and normals have the
    /// glyph's dimension, colours 3 values and texture coordinates 2; what isn't bound must be null. Equal
    /// vertices are stored once.
    int addPrimitive(int type, int nVertices, const float* vertices, const float* normals,
                     const float* colours, const float* textureCoordinates);
    int addPrimitive(int type, int nVertices, const float* vertices);

    /// `primTypes` are pairs: the number of primitives at the end of a run, and their type. `primIndices` say
    /// where each primitive starts in `vertIndices`.
    int getInternals(int& polyDim, int& primIndexLength, int& primTypesLength, int& numVertices,
                     int*& primTypes, int*& primIndices, int*& vertIndices, float*& pgVertices,
                     float*& pgNormals, float*& pgColors, float*& pgTexcoords) const;
    /// The border of the triangles: polyline k runs from vertex indices[k] to indices[k + 1], and a closed
    /// one ends with its first vertex.
    int getOutline(int& polyDim, int& nLines, int*& indices, float*& vertices) const;

  protected:
    explicit VorPMIPolygonGlyph(int dimension);

  private:
    friend class VorEntityFactory;
    friend class VorPMIGlyphSetTable;
};
