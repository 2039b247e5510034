/*
 * Extends the common shape with what strips need: a flag for each vertex, a group id for each
 * primitive, simplification and the making of normals. The flag binding has to be applied before
 * vertices arrive; after that primitives are added and read back by number.
 */
#pragma once

#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/_VorShape.h>

class _VorTriStripSet : public ShapeOf<VorTriStripSet> {
  public:
    _VorTriStripSet() : ShapeOf(VorEntity::VorTRISTRIPSET) {}

    int applyVertexFlagBinding(Binding vtxFlagBind); ///< before the first vertex

    using ShapeOf::addPrim;
    using ShapeOf::getBindings;
    using ShapeOf::getInternal;
    // The using declarations above keep the inherited overloads visible, which these overrides
    // would otherwise hide. The getBindings overrides rely on that, as they call the forms without
    // flags.
    int addPrim(float* verts, int vertCount, int* VertFlags, int VertFlagsCount, float* norms, int normCount,
                float* colors, int colorCount, float* textureCoords[8], int textureCoordsCount[8],
                unsigned int tessGrpId) override;
    int addPrim(float* verts, int vertCount, int* vertFlags, int vertFlagCount, float* norms, int normCount,
                float* colors, int colorCount, float* textures, int TextureCount,
                unsigned int tessGrpId) override;
    int getInternal(float*& verts, int& vertCount, int*& vertFlags, int& vertFlagCount, float*& norms,
                    int& normCount, float*& colors, int& colorCount, float* textureCoords[8],
                    int textureCoordsCount[8], int setNum) const override;
    int getInternal(float*& verts, int& vertCount, int*& vertFlags, int& vertFlagCount, float*& norms,
                    int& normCount, float*& colors, int& colorCount, float*& textures, int& textureCount,
                    int setNum) const override;
    int getBindings(Binding& vtxFlagBind, Binding& nbind, Binding& cbind,
                    Channels textureCoordinateDimensions[8]) const override;
    int getBindings(Binding& vtxFlagBind, Binding& nbind, Binding& cbind, Binding& tbind) const override;
    // Leaves its answer in outTSS, which is null on failure.
    void simplify(VorTriStripSet*& outTSS, float epsilon, float creaseAngle,
                  float lodselectionratio) override;
    // Works on this set itself, so its core is another one after a success.
    int createVertexNormals() override;
    int getTessGrpId(unsigned int iPrim, unsigned int& tessGrpId) const override;
};
