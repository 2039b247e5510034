/*
 * Unpacks a strip mesh into separate triangles, or gathers them one by one, and gives them back as
 * strips of three indices.
 */
#include <quill/tarn/mesh/strips/TriangleList.h>

namespace Jt {

TriangleList::TriangleList(const JtTopoMesh& mesh) : numFaceGroups(mesh.numFaceGroups()) {
    for (const FaceGroup& group : mesh.faceGroups()) {
        const unsigned first = unsigned(size());
        mesh.appendTriangles(group.firstPrim, mesh.numPrims(group.number), corners);
        // A group that yields no triangles gets no entry, so each entry has at least one.
        if (first < size()) groups.push_back({group.number, first});
    }
}

void TriangleList::add(unsigned group, unsigned a, unsigned b, unsigned c) {
    if (groups.empty() || groups.back().number != group) groups.push_back({group, unsigned(size())});
    const unsigned triangle[] = {a, b, c};
    corners.append(triangle, 3);
}

PrimArrays TriangleList::prims() const {
    PrimArrays prims;
    prims.groups = groups;
    prims.numFaceGroups = numFaceGroups;
    prims.indices = corners;
    prims.primEnds.resize(size() + 1);
    // Two triangles give the ends 0, 3 and 6.
    for (unsigned i = 0; i < prims.primEnds.size(); ++i) prims.primEnds[i] = 3 * i;
    return prims;
}

} // namespace Jt
