#pragma once

#include <quill/shapes/VorVertexPool.h>
#include <quill/tarn/base/SharedPtr.h>

class JtVertexRecordPool;

class _VorVertexPool : public VorVertexPool {
  public:
    _VorVertexPool(Binding normBinding, Binding colBinding,
                   const TextureChannelBindings* textureCoordinateDimensions);
    explicit _VorVertexPool(JtVertexRecordPool* core); ///< over records that are there already
    ~_VorVertexPool() override;

    int addVertices(float* verts, int vertCount, float* norms, int normCount, float* colors, int colorCount,
                    float* textures[8], int texCount[8], int& startIndex, int& finalIndex) override;
    int addVertices(VorVertexPool* pool, int& startIndex, int& indexLength) override;
    int getInternals(int* vertexPoolIndices, int indexCount, float*& verts, int& vertCount, float*& norms,
                     int& normCount, float*& colors, int& colorCount, float* textures[8],
                     int texCount[8]) const override;
    int getInternals(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                     int& colorCount, float* textures[8], int texCount[8]) const override;
    int getBindings(Binding& nBind, Binding& cBind, TextureChannelBindings tBind[8]) const override;
    int collocation(); ///< lets records of one position find each other

    JtVertexRecordPool* getCorePool() const;
    bool getVertexPosition(int index, float position[3]) const;
    /// Gives the last `count` records an identifier each, so that equal ones stay apart while the model is
    /// edited.
    int preventCollocation(int count);

    /// A host made shapes on this pool and counts on the numbers of its records.
    void share() { _shared = true; }
    bool isShared() const { return _shared; }

  private:
    Jt::SharedPtr<JtVertexRecordPool> _core;
    bool _shared = false;
    int _numbered = 0; // so many of the first records have their identifiers
};
