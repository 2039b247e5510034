#pragma once

#include <quill/tarn/pmi/PMIDrawing.h>

#include <array>
#include <unordered_map>

// Work on the triangles of glyphs and of annotations.

namespace quill {

/// Finds the vertex of a record that equals a new one in all that is bound, or else appends it.
class VertexSharing {
  public:
    /// Arrays that the record doesn't bind aren't looked at.
    int indexOf(Jt::PolygonData& record, const float* position, const float* normal, const float* colour,
                const float* texCoord);

  private:
    using Vertex = std::array<float, 11>;
    struct Hash {
        std::size_t operator()(const Vertex& vertex) const;
    };
    std::unordered_map<Vertex, int, Hash> _indices;
    int _seen = 0; // of the record's vertices; it may have had some before
};

/// Joins a record of single triangles into strips, identifier by identifier. Any other record stays as it is.
/// `keepTrailing` keeps an empty last primitive.
void buildTriStripSetFromPolygonData(Jt::PolygonData& record, bool keepTrailing);

/// The border of the triangles, in arrays for the host. 0, with a warning that opens with `context` and with
/// empty outputs, when there is none.
int polygonDataOutline(const Jt::PolygonData& record, const char* context, int& polyDim, int& nLines,
                       int*& indices, float*& vertices);

} // namespace quill
