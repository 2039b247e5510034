#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <cstdint>
#include <vector>

// What a viewer draws of a PMI entity. All are plain values that own their arrays. Their numbers may come
// from a host or a file: ask isSound() before following an index.

namespace Jt {

/// The optional columns that texts, polylines and polygons name in their flags.
enum PMIDrawingFlag : std::uint64_t {
    PMI_WORD_COLUMN = 0x1,
    PMI_BYTE_COLUMN = 0x10,
    PMI_RGB = 0x100,
    PMI_RGBA = 0x200,
    PMI_IDENTIFIERS = 0x10000,
};

/// Filled primitives: of an annotation, of a glyph, or just the points of a piece of reference geometry.
struct PolygonData {
    enum PrimitiveType : int { STRIP = 1, FAN = 2 }; ///< every other one is separate triangles

    int dimension = 0;            ///< 2 or 3; 0 while empty
    std::vector<int> primTypes;   ///< pairs: the number of primitives at the end of a run, and their type
    std::vector<int> primIndices; ///< where each primitive starts in `vertIndices`, then their total
    std::vector<int> vertIndices;
    bool hasNormals = false, hasColours = false, hasTexCoords = false;
    std::vector<float> vertices, normals; ///< `dimension` values a vertex
    std::vector<float> colours;           ///< 3 a vertex
    std::vector<float> texCoords;         ///< 2 a vertex
    std::uint64_t flags = 0;              ///< PMI_IDENTIFIERS
    std::vector<int> identifierEnds;      ///< for each run, the entries of `primIndices` up to its end
    std::vector<std::uint32_t> identifiers;

    int numVertices() const { return dimension > 0 ? int(vertices.size() / std::size_t(dimension)) : 0; }
    int numPrimitives() const { return primIndices.empty() ? 0 : int(primIndices.size()) - 1; }
    /// There is at least one offset, they rise, and every index and bound array fits the vertices.
    bool isSound() const;
    bool operator==(const PolygonData&) const = default;
};

/// Lines. Neighbours that look alike form a group, which has one entry in each column that `flags` names.
struct PMIPolylineData {
    int dimension = 0;
    std::vector<int> indices; ///< the first point of each polyline, then the number of points
    std::vector<std::int16_t> types;
    std::vector<float> vertices;
    std::uint64_t flags = 0;
    std::vector<int> groupEnds;      ///< for each group, the entries of `indices` up to its end
    std::vector<std::int16_t> words; ///< annotations keep widths here, features styles
    std::vector<std::uint8_t> bytes; ///< and here the other way round
    std::vector<float> colours;      ///< 3 or 4 a group
    std::vector<std::uint32_t> identifiers;

    int colourComponents() const { return (flags & (PMI_RGB | PMI_RGBA)) == PMI_RGBA ? 4 : 3; }
    /// The indices rise and fit the vertices, and each column is empty or has a value for every group.
    bool isSound() const;
    bool operator==(const PMIPolylineData&) const = default;
};

} // namespace Jt

/// The strokes of one text.
struct Prim2dTextPolyline {
    int polyDim = 0;              ///< 0: there are none
    std::vector<int> primIndices; ///< the first point of each polyline, then the number of points
    std::vector<float> points;
    std::vector<std::int16_t> types;

    bool isSound() const; ///< the indices rise and fit the points
    bool operator==(const Prim2dTextPolyline&) const = default;
};

/// One text as it is laid out.
struct Prim2dTextData {
    JtString text;
    std::array<float, 6> box{0, 0, 1, 0, 0, 1}; ///< origin, bottom right, top left
    int font = 1;                               ///< below 0: a glyph set
    float slant = 0;
    int orientation = 0;
    std::uint64_t flags = 0;       ///< PMI_RGB, PMI_RGBA, PMI_IDENTIFIERS
    std::array<float, 4> colour{}; ///< as many of them as `flags` says
    std::uint32_t spare = 0;
    std::uint32_t identifier = 0;
    Prim2dTextPolyline polylines;

    bool operator==(const Prim2dTextData&) const = default;
};
