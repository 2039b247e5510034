#pragma once

#include <quill/pmi/glyphs/Polygons.h>

#include <deque>

struct _VorPMIGlyphImpl {
    struct OutlineLoop {
        bool outer;
        std::vector<int> curveTypes, curveIndices;
        std::vector<double> vertices; ///< x, y pairs
    };

    /// The triangles for a font: the outlines filled anew, or what was added. Null, with a message that opens
    /// with `context`, when there are none.
    const Jt::PolygonData* _toPolygonData(bool optimise, const char* context);
    void _setPolygonData(Jt::PolygonData record);
    /// Positions and normals lie `stride` floats apart.
    int _addPrimitive(int type, int nVertices, int stride, const float* vertices,
                      const float* normals = nullptr, const float* colours = nullptr,
                      const float* texCoords = nullptr);
    bool _convertToPolygons(bool optimise);

    std::deque<OutlineLoop> loops;
    Jt::PolygonData polygonData;

  private:
    quill::VertexSharing _sharing; // of polygonData
};
