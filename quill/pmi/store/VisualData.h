#pragma once

#include <cstdint>
#include <vector>

/// The lines that are drawn for an entity, as the host gave them. Neighbours with equal looks form a group.
struct PMIPolylineSet {
    enum Flags : std::uint64_t {
        hasWidths = 0x1,
        hasStyles = 0x10,
        hasRGB = 0x100,
        hasRGBA = 0x200,
        hasIdentifiers = 0x10000,
    };

    int dimension = 0;
    std::uint64_t flags = 0;
    bool opaque = false; ///< every alpha is 1, and files may do without
    std::vector<int> types;
    std::vector<int> indices; ///< polyline k has the points from indices[k] to indices[k + 1]
    std::vector<double> vertices;

    std::vector<int> groupEnds; ///< how many indices lie before the end of each group
    std::vector<int> widths, styles;
    std::vector<double> colours;
    std::vector<unsigned> identifiers;
};

/// The strokes of one visual text in the types in which the host sees them.
struct PMITextPolylines {
    std::vector<int> types, indices;
    std::vector<double> points;
};
