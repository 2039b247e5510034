#pragma once

#include <quill/shapes/VorPolygonSet.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/base/BoxIndex.h>
#include <quill/tarn/base/Vectors.h>

#include <vector>

class JtTriStripSet;
namespace quill {
class PlanePolygon;
}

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
    int print(const VorString& file, int indent) const override;

  private:
    /// Arrays with one record a vertex, or none. Further records may follow.
    struct Hole {
        std::vector<float> verts, norms, colors, textures;
        int count() const { return int(verts.size() / 3); }
        void reverse();
        bool removeDuplicates(); ///< false when there were none
        template <class F> void forEachArray(F&& call);
    };
    struct Holes : std::vector<Hole> { ///< of a polygon
        Jt::BoxIndex<JtBox3d, 3> boxes;
    };
    void transformHoles(const JtMatrix4d& matrix) override;
    static quill::PlanePolygon outlineOf(const Hole& hole);
    int place(Hole& hole, int polygon, const quill::PlanePolygon& outer);
    const std::vector<Hole>* holesOf(int polygon) const; ///< null when there are none
    Jt::SharedPtr<JtTriStripSet> triangulateWithHoles() const;

    std::vector<Holes> _holes; // by polygon; may be shorter than the number of polygons
};
