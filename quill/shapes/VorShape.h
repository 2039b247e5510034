#pragma once

#include <quill/shapes/VorGeometry.h>

class VorAttrib;
class VorMaterial;
class VorTexImage;
class VorTransform;
class VorVertexPool;

/// Tessellated geometry of a part: a set of primitives (strips, polylines, point groups or polygons) over
/// vertex records. What a record holds is fixed when the shape is created. Primitives are only added, and
/// each call adds all it was given or nothing.
///
/// Data is stored per vertex. Normals and colours may be given per facet or per primitive; the last one given
/// then serves the remaining vertices, and the shape reports VorVERTEX.
///
/// Arrays that come out belong to the caller: VorEntityFactory::deleteMemory. All answers are 1 for success
/// and 0 for failure unless said otherwise.
class QUILL_API VorShape : public VorGeometry {
    VOR_CLASS(VorShape, VorSHAPE)

    VOR_ENUM(Binding, VorNONE, VorVERTEX, VorFACET, VorPRIM)
    /// How many coordinates a texture channel has. Arrays of them have 8 entries, one a channel.
    VOR_ENUM(TextureChannelBindings, VorNO_CHANNEL_BINDINGS, Vor1D_CHANNEL_BINDINGS, Vor2D_CHANNEL_BINDINGS,
             Vor3D_CHANNEL_BINDINGS, Vor4D_CHANNEL_BINDINGS)

    virtual int getBindings(Binding& nbind, Binding& cbind,
                            TextureChannelBindings textureCoordinateDimensions[8]) const = 0;
    virtual int getBindings(Binding& nbind, Binding& cbind, Binding& tbind) const = 0;

    /// One primitive over records that are there already. Only tri-strip sets take a group id other than 0.
    virtual int addPrim(unsigned int indexCount, unsigned int* vertexPoolIndices,
                        unsigned int tessGroupId) = 0;
    /// One primitive with records of its own: 3 floats a vertex, normal and colour.
    virtual int addPrim(float* verts, int vertCount, float* norms, int normCount, float* colors,
                        int colorCount, float* textureCoords[8], int textureCoordsCount[8],
                        unsigned int tessGrpId) = 0;
    /// The same with 2 texture coordinates a vertex, in channel 0.
    virtual int addPrim(float* verts, int vertCount, float* norms = nullptr, int normCount = 0,
                        float* colors = nullptr, int colorCount = 0, float* textures = nullptr,
                        int textureCount = 0, unsigned int tessGrpId = 0) = 0;
    /// Many primitives over records that are there already, the quickest way to fill a shape. Primitive i
    /// takes the indices from primStartingIndices[i] up to, without, primStartingIndices[i + 1]: that array
    /// has nPrims + 1 entries, and ends with numIndices.
    virtual int addPrims(unsigned int nPrims, unsigned int* primStartingIndices,
                         unsigned int* vertexPoolIndices, unsigned int numIndices,
                         unsigned int tessGrpId) = 0;

    virtual int getInternal(unsigned int iPrim, unsigned int& indexCount,
                            unsigned int*& vertexPoolIndices) const = 0;
    virtual int getInternal(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                            int& colorCount, float* textureCoords[8], int textureCoordsCount[8],
                            int setNum) const = 0;
    virtual int getInternal(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                            int& colorCount, float*& textures, int& textureCount, int setNum) const = 0;
    /// The pool that holds the shape's records; shapes that were made on one pool answer the same one.
    virtual int getVertexPool(VorVertexPool*& pool) = 0;
    /// All primitives at once, in the form that addPrims takes.
    virtual int getInternal(unsigned int& nPrims, unsigned int*& primStartingIndices,
                            unsigned int*& vertexPoolIndices, unsigned int& numIndices) const = 0;
    virtual int numOfSets() const = 0; ///< how many primitives; -1 for a shape without geometry

    /// A shape carries materials, texture images and transforms. Type 0 and VorATTRIB mean all of them.
    virtual int addAttrib(VorAttrib* attrib) = 0;
    virtual int deleteAttrib(VorAttrib* theAttrib) = 0;
    virtual int deleteAttrib(int index, VorEntity::TypeID type) = 0;
    virtual int getAttrib(int index, VorAttrib*& theAttrib, VorEntity::TypeID type) const = 0;
    virtual int numAttribs(VorEntity::TypeID type) const = 0;
    virtual int setMaterial(VorMaterial* theMaterial) = 0; ///< in place of all materials that it has
    virtual int getMaterial(VorMaterial*& theMaterial) const = 0;
    virtual int setTexImage(VorTexImage* theTexture) = 0;
    virtual int getTexImage(VorTexImage*& theTexture) const = 0;

    /// Moves the vertices themselves; the transform isn't kept.
    virtual int applyTransform(VorTransform* transform) = 0;
};
