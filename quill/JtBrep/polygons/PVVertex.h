#pragma once

#include <quill/tarn/base/Vectors.h>

#include <bit>

/// Where a vertex of a mesh came from. It travels through the triangulators unchanged and ends up beside the
/// vertex record: a negative id stands for the inside of a face, the rest for a place on one of its loops.
struct PVSourceRef {
    std::int32_t id = 0;
    std::uint32_t first = 0;
    std::uint32_t second = 0;

    static constexpr std::int32_t secondCoedge =
        1 << 30; ///< set in the id when the coedge is its edge's second

    static PVSourceRef inside(float u, float v) {
        return {-1, std::bit_cast<std::uint32_t>(u), std::bit_cast<std::uint32_t>(v)};
    }
    static PVSourceRef onLoop(std::uint32_t coedge, bool second, float t, std::uint32_t loop) {
        return {std::int32_t(coedge) | (second ? secondCoedge : 0), std::bit_cast<std::uint32_t>(t), loop};
    }
    /// The coedge of a place on a loop, -1 for the inside of a face.
    std::uint32_t coedge() const { return id < 0 ? ~0u : std::uint32_t(id) & (secondCoedge - 1); }
    bool operator==(const PVSourceRef&) const = default;
};

/// A point of a surface with its place in the parameter plane: what grids and loop polygons are made of.
template <class T> struct PVVertex {
    JtVec3<T> position;
    JtVec3<T> normal;
    JtVec3<T> derivU;
    JtVec3<T> derivV;
    JtVec2<T> param; ///< where the triangulation happens
    JtVec2<T> texCoord;
    std::uint8_t flags = 0; ///< 1 marks the corner of a loop
    PVSourceRef sourceRef;
};
