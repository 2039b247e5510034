/*
 * Measures tessellated shapes so that tests can compare volume, area and closedness instead of
 * single triangles. The functions of and ofULP tessellate a brep or a part and pass the list to
 * Solid, which unpacks the strips and sums up triangle by triangle. If no shapes come back the
 * Solid stays empty, and an empty one does not count as closed. The remaining helpers set
 * tolerances and walk down to a face or coedge.
 */
#pragma once

#include <quill/quill.h>
#include <quill/tarn/base/Vectors.h>

#include <algorithm>
#include <array>
#include <map>

namespace meshes {

inline VorEntityPtr<VorTessParams> tolerances(double chord = 0.01, double angle = 0.5) {
    VorEntityPtr<VorTessParams> params =
        VorEntityFactory::createTessParams(float(angle), 0, 0, 0, 0, 0, 0, 0, "");
    // With the relative measure off, chord is a length in the units of the model and does not
    // scale with the shape.
    params->setParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL, 0);
    params->setParameter(VorTessParams::VorTESSELLATION_CHORDAL, chord);
    return params;
}

/// What the triangles of some shapes enclose.
struct Solid {
    Solid() = default;
    explicit Solid(const VorEntityPtr<VorEntityList>& shapes) {
        for (int i = 0; shapes && i < shapes->length(); ++i) add(*static_cast<VorShape*>((*shapes)[i]));
    }
    Solid(VorPart& part, int level) {
        VorShape* shape = nullptr;
        for (int i = 0; i < part.numPolyShapes(level) && part.getPolyShape(shape, level, i); ++i) add(*shape);
    }

    void add(const VorShape& shape) {
        // Whatever is not made of triangles adds only its number of sets to lines, and nothing to
        // volume or area.
        if (!shape.isOfType(VorEntity::VorTRISTRIPSET)) {
            lines += shape.numOfSets();
            return;
        }
        float red = -1, *color = nullptr;
        if (VorMaterial* material = nullptr;
            shape.getMaterial(material) && material && material->getDiffuseColor(color))
            red = color[0];
        if (color) VorEntityFactory::deleteMemory(color);
        for (int s = 0; s < shape.numOfSets(); ++s) {
            float *points = nullptr, *normals = nullptr, *colors = nullptr, *pairs = nullptr;
            int count = 0, unused = 0;
            shape.getInternal(points, count, normals, unused, colors, unused, pairs, unused, s);
            const auto at = [&](int i) { return JtVec3d(JtVec3f::from(points + 3 * i)); };
            // In a strip every second triangle runs the other way round, so odd ones swap their
            // first two corners: i = 0 takes 0, 1, 2 and i = 1 takes 2, 1, 3. Without the swap,
            // volumes would cancel and sides would not match.
            for (int i = 0; i + 2 < count; ++i) add({at(i + i % 2), at(i + 1 - i % 2), at(i + 2)}, red);
            for (float* array : {points, normals, colors, pairs})
                if (array) VorEntityFactory::deleteMemory(array);
        }
    }
    /// Those that no other triangle runs back along
    int openSides() const {
        // An unmatched side leaves +1 under its own direction and -1 under the reverse. Counting
        // only the positive entries counts it once.
        return int(std::ranges::count_if(_sides, [](const auto& side) { return side.second > 0; }));
    }
    bool isClosed() const { return triangles > 0 && openSides() == 0; }
    double area() const {
        double sum = 0;
        for (const auto& [red, area] : areas) sum += area;
        return sum;
    }

    int triangles = 0, lines = 0;
    double volume = 0;
    std::map<float, double> areas; ///< by the red of the material, -1 without one

  private:
    void add(const std::array<JtVec3d, 3>& t, float red) {
        // Triangles with two equal corners have no area and are not counted.
        if (t[0] == t[1] || t[1] == t[2] || t[2] == t[0]) return;
        // Volume is summed from tetrahedra that share this corner. For a closed surface any point
        // gives the same sum, and one on the shape keeps rounding small when it lies far from
        // zero. For an open surface the volume depends on this choice.
        if (triangles++ == 0) _origin = t[0];
        const JtVec3d across = cross(t[1] - t[0], t[2] - t[0]);
        volume += dot(t[0] - _origin, across) / 6;
        areas[red] += length(across) / 2;
        for (int i = 0; i < 3; ++i) {
            const JtVec3d &a = t[i], &b = t[(i + 1) % 3];
            // A neighbour that runs back along the same side brings both entries to zero. The
            // coordinates are compared exactly, so corners that differ by mere rounding leave the
            // side open.
            ++_sides[{a[0], a[1], a[2], b[0], b[1], b[2]}];
            --_sides[{b[0], b[1], b[2], a[0], a[1], a[2]}];
        }
    }

    JtVec3d _origin;
    std::map<std::array<double, 6>, int> _sides;
};

inline Solid of(VorBrep& brep, double chord = 0.01) {
    VorEntityList* shapes = nullptr;
    brep.tessellate(tolerances(chord), shapes);
    return Solid(shapes);
}

inline Solid ofULP(VorPart& part, double chord = 0.01) {
    VorEntityList* shapes = nullptr;
    part.tessellateULP(tolerances(chord), shapes);
    return Solid(shapes);
}

// Looks only in the first shell of the first region. The result is a reference, so the index must
// name an existing face.
inline VorFace& faceOf(VorBrep& brep, int index) {
    VorRegion* region = nullptr;
    VorShell* shell = nullptr;
    VorFace* face = nullptr;
    brep.getChild(region, 0), region->getChild(shell, 0), shell->getChild(face, index);
    return *face;
}

// Loop and coedge must both exist, for the same reason.
inline VorCoedge& coedgeOf(const VorFace& face, int loopIndex, int index) {
    VorLoop* loop = nullptr;
    VorCoedge* coedge = nullptr;
    face.getChild(loop, loopIndex), loop->getChild(coedge, index);
    return *coedge;
}

} // namespace meshes
