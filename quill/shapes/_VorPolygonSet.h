#pragma once

#include <quill/shapes/VorPolygonSet.h>
#include <quill/shapes/_VorShape.h>

#include <vector>

class JtTriStripSet;

class _VorPolygonSet : public ShapeOf<VorPolygonSet> {
  public:
    _VorPolygonSet();
    ~_VorPolygonSet() override;

    int addHole(int nPolygonNum, float* pVertices, int nNumVertices, float* pNormalCoords, int nNumNormals,
                float* pColorValues, int nNumColors, float* pTextureCoords, int nNumTextures) override;
    int getHoleInternal(int nPolygonNum, int nHoleNum, float*& pVertices, int& nNumVertices,
                        float*& pNormalCoords, int& nNumNormals, float*& pColorValues, int& nNumColors,
                        float*& pTextureCoords, int& nTextureCount) const override;
    int numHoles(int nPolygonNum, int& nNumHolesInCurrPoly) const override;

    Jt::SharedPtr<JtTriStripSet> triangulate() const; ///< with the attributes and properties; null on failure
    int print(const VorString& file, int indent) const; ///< a text dump, for inspection

  private:
    struct Hole;
    std::vector<std::vector<Hole>> _holes; // by polygon; may be shorter than the number of polygons
};
