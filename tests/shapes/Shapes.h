/*
 * Gives the shape tests small geometry to put in and plain vectors to compare with what comes out.
 * Corner lists such as those of square go into a shape through addStrip, and Prim or indicesOf
 * asks the shape for its arrays and passes them through taken to get vectors. The arrays and their
 * counts come from one call, so a test sees them as a host would.
 */
#pragma once

#include "Library.h"

#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/VorTriStripSet.h>

#include <gmock/gmock.h>

#include <cstdlib>
#include <vector>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using Floats = std::vector<float>;
using Indices = std::vector<unsigned>;

constexpr auto none = VorShape::VorNONE, perVertex = VorShape::VorVERTEX, perFacet = VorShape::VorFACET,
               perPrim = VorShape::VorPRIM;

/// One primitive as a host reads it.
struct Prim {
    Floats verts, norms, colors, textures[8];

    explicit Prim(const VorShape& shape, int set = 0) {
        float *v, *n, *c, *t[8];
        int nv, nn, nc, nt[8];
        ok = shape.getInternal(v, nv, n, nn, c, nc, t, nt, set);
        VorShape::Binding normals, colours;
        VorShape::TextureChannelBindings dims[8];
        shape.getBindings(normals, colours, dims);
        verts = taken(v, 3 * nv);
        norms = taken(n, 3 * nn);
        colors = taken(c, 3 * nc);
        // The binding's number serves as the floats per record: a channel bound as 2 with 4
        // records gives 8 floats.
        for (int i = 0; i < 8; ++i) textures[i] = taken(t[i], int(dims[i]) * nt[i]);
    }
    int ok;
};

inline Indices indicesOf(const VorShape& shape, unsigned prim) {
    unsigned count = 0, *indices = nullptr;
    shape.getInternal(prim, count, indices);
    return taken(indices, int(count));
}

/// A strip of two triangles: the unit square, moved along x.
inline Floats square(float x = 0) { return {x, 0, 0, x + 1, 0, 0, x, 1, 0, x + 1, 1, 0}; }

inline int addStrip(VorShape& shape, Floats verts, unsigned group = 0) {
    return shape.addPrim(verts.data(), int(verts.size() / 3), nullptr, 0, nullptr, 0, nullptr, 0, group);
}

template <class T> VorEntityPtr<T> hold(T* entity) { return entity; }
