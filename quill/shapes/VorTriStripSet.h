#pragma once

#include <quill/shapes/VorShape.h>

/// Triangle strips. Each belongs to a face group, which ties it to the precise face that it was made from,
/// and its vertices may carry a flag, which marks the end points of precise edges.
class QUILL_API VorTriStripSet : public VorShape {
    VOR_CLASS(VorTriStripSet, VorTRISTRIPSET)

    using VorShape::addPrim;
    using VorShape::getBindings;
    using VorShape::getInternal;

    /// Flags are 0 or not 0, one a vertex, and only for sets that were created with them.
    virtual int addPrim(float* verts, int vertCount, int* VertFlags, int VertFlagsCount, float* norms,
                        int normCount, float* colors, int colorCount, float* textureCoords[8],
                        int textureCoordsCount[8], unsigned int tessGrpId) = 0;
    virtual int addPrim(float* verts, int vertCount, int* vertFlags, int vertFlagCount, float* norms,
                        int normCount, float* colors, int colorCount, float* textures, int TextureCount,
                        unsigned int tessGrpId) = 0;
    virtual int getInternal(float*& verts, int& vertCount, int*& vertFlags, int& vertFlagCount, float*& norms,
                            int& normCount, float*& colors, int& colorCount, float* textureCoords[8],
                            int textureCoordsCount[8], int setNum) const = 0;
    virtual int getInternal(float*& verts, int& vertCount, int*& vertFlags, int& vertFlagCount, float*& norms,
                            int& normCount, float*& colors, int& colorCount, float*& textures,
                            int& textureCount, int setNum) const = 0;
    virtual int getBindings(Binding& vtxFlagBind, Binding& nbind, Binding& cbind,
                            TextureChannelBindings textureCoordinateDimensions[8]) const = 0;
    virtual int getBindings(Binding& vtxFlagBind, Binding& nbind, Binding& cbind, Binding& tbind) const = 0;

    /// A new set with fewer triangles, without attributes; null when nothing came of it.
    virtual void simplify(VorTriStripSet*& outTSS, float epsilon, float creaseAngle,
                          float lodselectionratio) = 0;
    /// Gives the set smooth normals, with sharp edges kept. Its vertex records are new ones afterwards.
    virtual int createVertexNormals() = 0;
    virtual int getTessGrpId(unsigned int iPrim, unsigned int& tessGrpId) const = 0;
};
