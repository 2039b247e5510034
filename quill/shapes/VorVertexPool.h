#pragma once

#include <quill/core/VorRefCounted.h>

class VorEntityList;

/// Vertex records that shapes index and may share: positions, and normals, colours and texture coordinates as
/// the pool was created with. Records are only added, never removed or moved; their numbers stay valid.
class QUILL_API VorVertexPool : public VorRefCounted {
    VOR_CLASS(VorVertexPool, VorVERTEXPOOL)

    VOR_ENUM(Binding, VorNONE, VorVERTEX)
    VOR_ENUM(TextureChannelBindings, VorNO_CHANNEL_BINDINGS, Vor1D_CHANNEL_BINDINGS, Vor2D_CHANNEL_BINDINGS,
             Vor3D_CHANNEL_BINDINGS, Vor4D_CHANNEL_BINDINGS)

    /// Adds vertCount records. Each array that the pool asks for holds as many entries. The new records have
    /// the numbers from startIndex up to, without, finalIndex; both are -1 when nothing was added.
    virtual int addVertices(float* verts, int vertCount, float* norms, int normCount, float* colors,
                            int colorCount, float* textures[8], int texCount[8], int& startIndex,
                            int& finalIndex) = 0;
    /// Adds copies of all records of a pool that stores at least what this one does.
    virtual int addVertices(VorVertexPool* pool, int& startIndex, int& indexLength) = 0;

    /// Records by number, or all. The arrays belong to the caller: VorEntityFactory::deleteMemory. The first
    /// bad number ends the reading with 0; what came before it is handed out.
    virtual int getInternals(int* vertexPoolIndices, int indexCount, float*& verts, int& vertCount,
                             float*& norms, int& normCount, float*& colors, int& colorCount,
                             float* textures[8], int texCount[8]) const = 0;
    virtual int getInternals(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                             int& colorCount, float* textures[8], int texCount[8]) const = 0;
    virtual int getBindings(Binding& nBind, Binding& cBind, TextureChannelBindings tBind[8]) const = 0;

    /// Puts the records of all these shapes, which must store the same, into one pool that they share from
    /// then on. Null when that failed; the faults are then in a new list that the caller owns. The shapes
    /// hold the pool.
    static VorVertexPool* mergeShapeVertexPools(VorEntityList* shapes, VorEntityList*& faultsList);
};
