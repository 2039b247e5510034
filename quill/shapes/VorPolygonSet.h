#pragma once

#include <quill/shapes/VorShape.h>

/// Planar polygons, each with any number of holes. VorEntityFactory::createTriStripSet makes triangles of
/// them.
class QUILL_API VorPolygonSet : public VorShape {
    VOR_CLASS(VorPolygonSet, VorPOLYGONSET)

    /// A hole lies in the plane of its polygon, inside it and apart from the other holes; anything else is
    /// refused. It should run the other way round than the polygon: one that doesn't is turned, with a
    /// warning. Holes give the same data per vertex as the polygons do.
    virtual int addHole(int nPolygonNum, float* pVertices, int nNumVertices, float* pNormalCoords,
                        int nNumNormals, float* pColorValues, int nNumColors, float* pTextureCoords,
                        int nNumTextures) = 0;
    /// Arrays that the hole doesn't have leave the caller's pointers alone.
    virtual int getHoleInternal(int nPolygonNum, int nHoleNum, float*& pVertices, int& nNumVertices,
                                float*& pNormalCoords, int& nNumNormals, float*& pColorValues,
                                int& nNumColors, float*& pTextureCoords, int& nTextureCount) const = 0;
    virtual int numHoles(int nPolygonNum, int& nNumHolesInCurrPoly) const = 0;

    virtual int print(const VorString& file, int indent) const = 0; ///< a text dump; up to 1000 levels
};
