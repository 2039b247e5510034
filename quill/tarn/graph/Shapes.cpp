/*
 * Keeps the mesh of a shape in one of four states: due, which is an empty mesh not made yet,
 * packed, loaded, or none. topoMesh turns a due or packed one into a loaded one, while counts,
 * bindings and bounds answer without reading it. The setters and clear change the state and keep
 * _due in step. Triangles are walked in one place, for callers and for the area alike.
 */
#include <quill/tarn/graph/Shapes.h>

#include <quill/tarn/mesh/strips/StripTriangles.h>

#include <cmath>
#include <limits>

Jt::SharedPtr<JtTopoMesh> JtShape::topoMesh() const { return nullptr; }

void JtVertexShape::_makeDeep() {
    // topoMesh reads a packed mesh or makes a due one first, so a deep copy ends up with a loaded
    // mesh of its own.
    if (const auto mesh = topoMesh()) _mesh.set(Jt::clone(mesh, true));
    JtShape::_makeDeep();
}

Jt::SharedPtr<JtTopoMesh> JtVertexShape::topoMesh() const {
    if (_due) {
        const auto mesh = primType() == JtTopoMesh::tTriStrips
                              ? Jt::SharedPtr<JtTopoMesh>(new JtTriStripTopoMesh(_bindings))
                              : Jt::make<JtTopoMesh>(_bindings, primType());
        _mesh.set(mesh);
        _due = false;
    }
    if (!_mesh.ensure()) return nullptr;
    const auto mesh = Jt::SharedPtr<JtTopoMesh>(static_cast<JtTopoMesh*>(_mesh.value().get()));
    if (_mesh.packed()) { // it was just read
        if (mesh->primType() != primType()) {
            // Unloading comes before the error, so that no mesh of the wrong kind stays loaded.
            // The packed form remains, and the next call fails in the same way.
            _mesh.unload();
            Jt::throwStdError(JtCORRUPT_FILE);
            return nullptr;
        }
        _mesh.set(mesh); // the packed form isn't needed any more
    }
    return mesh;
}

bool JtVertexShape::setTopoMesh(const Jt::SharedPtr<JtTopoMesh>& mesh) {
    if (mesh && mesh->primType() != primType()) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    // This has to come before the slot changes: for null, bindings() may still ask the old mesh,
    // whose word would be lost afterwards.
    _bindings = mesh ? mesh->bindings() : bindings();
    _mesh.set(mesh);
    _due = false;
    return true;
}

void JtVertexShape::setPackedMesh(const Jt::SharedPtr<const Jt::PackedData>& packed, std::uint64_t bindings,
                                  Counts counts) {
    _mesh.setPacked(packed);
    _bindings = bindings;
    _packedCounts = counts;
    _due = false;
}

std::uint64_t JtVertexShape::bindings() const {
    // A loaded mesh is asked itself, since setBindings changes the mesh and leaves _bindings as it
    // was.
    return _mesh.loaded() ? static_cast<const JtTopoMesh*>(_mesh.value().get())->bindings() : _bindings;
}

bool JtVertexShape::setBindings(std::uint64_t bindings) {
    // No mesh is needed yet: the word is kept and the mesh is made with it later.
    if (_due) {
        _bindings = bindings;
        return true;
    }
    const auto mesh = topoMesh();
    return mesh && mesh->setBindings(bindings);
}

bool JtVertexShape::clear() {
    // Taken from the old mesh while it is still there; the empty one will be made with it.
    _bindings = bindings();
    _mesh.set(nullptr);
    _due = true;
    return true;
}

bool JtVertexShape::isEmpty() const {
    if (_due) return true;
    const auto* mesh = static_cast<const JtTopoMesh*>(_mesh.value().get());
    return mesh && mesh->numVtxRecs() == 0 && mesh->numPrims() == 0 && mesh->numFaceGroups() == 0 &&
           mesh->vtxRecPool()->auxFields().empty();
}

JtVertexShape::Counts JtVertexShape::counts() const {
    if (isPacked()) return _packedCounts;
    // A due mesh and a missing one both count as zeros.
    if (!_mesh.loaded()) return {};
    const auto& mesh = static_cast<const JtTopoMesh&>(*_mesh.value());
    Counts counts{0, int(mesh.numAtoms()), int(mesh.numPrims())};
    if (primType() == JtTopoMesh::tTriStrips) counts.triangles = counts.atoms;
    if (primType() == JtTopoMesh::tPolygons)
        for (unsigned p = 0; p < mesh.numPrims(); ++p)
            counts.triangles += std::max(0, int(mesh.primIndices(p).size()) - 2);
    return counts;
}

int JtVertexShape::numPrims() const { // asked for in loops over them
    if (isPacked()) return _packedCounts.prims;
    return _mesh.loaded() ? int(static_cast<const JtTopoMesh&>(*_mesh.value()).numPrims()) : 0;
}

int JtVertexShape::numVerticesOnPrim(int prim) const {
    const auto mesh = topoMesh();
    return mesh && prim >= 0 ? int(mesh->primIndices(unsigned(prim)).size()) : 0;
}

bool JtVertexShape::polygonCount(long long& count) const {
    const Counts own = counts();
    // Polygons count whole here: a pentagon and a quad are 2, not the 5 triangles they split into.
    count = primType() == JtTopoMesh::tPolygons ? own.prims : own.triangles;
    return true;
}

namespace {

/// Calls for each triangle's three records; a polygon counts as a fan.
template <class F> void forTriangles(const JtTopoMesh& mesh, F&& call) {
    if (mesh.primType() == JtTopoMesh::tTriStrips) {
        for (unsigned p = 0; p < mesh.numPrims(); ++p) Jt::forStripTriangles(mesh.primIndices(p), call);
    } else if (mesh.primType() == JtTopoMesh::tPolygons) {
        for (unsigned p = 0; p < mesh.numPrims(); ++p) {
            const auto corners = mesh.primIndices(p);
            // Corners 7, 8, 9, 10 give the triangles 7, 8, 9 and 7, 9, 10.
            for (std::size_t i = 2; i < corners.size(); ++i) {
                const unsigned triangle[] = {corners[0], corners[i - 1], corners[i]};
                call(triangle);
            }
        }
    }
}

} // namespace

void JtVertexShape::forEachTriangle(const Triangle& call) const {
    const auto mesh = topoMesh();
    if (!mesh) return;
    const Jt::VertexArrays& records = mesh->vtxRecPool()->arrays();
    forTriangles(*mesh, [&](const unsigned* corners) {
        JtVec3f positions[3], normals[3];
        for (int i = 0; i < 3; ++i) {
            // Three floats a record: record 4 starts at float 12.
            positions[i] = JtVec3f::from(records.coords.data() + std::size_t(corners[i]) * 3);
            if (!records.normals.empty())
                normals[i] = JtVec3f::from(records.normals.data() + std::size_t(corners[i]) * 3);
        }
        call(positions, normals);
    });
}

void JtVertexShape::ownBounds(Bounds& out, bool withArea) const {
    if (isPacked()) { // as it was when the file was written
        out = bounds();
        return;
    }
    if (!_mesh.loaded()) return;
    const auto& mesh = static_cast<const JtTopoMesh&>(*_mesh.value());
    const float* coords = mesh.vtxRecPool()->arrays().coords.data();
    const auto point = [&](unsigned record) { return JtVec3f::from(coords + std::size_t(record) * 3); };
    JtBox3f box;
    // Goes by the indices of the primitives, so a record that none of them uses doesn't widen the
    // box.
    for (unsigned record : mesh.prims().indices) box.extend(point(record));
    out.box = box;
    if (!withArea) return;

    double area = 0;
    forTriangles(mesh, [&](const unsigned* corners) {
        const JtVec3f a = point(corners[0]);
        // Half the length of the cross product: legs of 3 and 4 at a right angle give 12, so an
        // area of 6.
        const double own = 0.5 * double(length(cross(point(corners[1]) - a, point(corners[2]) - a)));
        if (std::isfinite(own)) area += own; // a corner that is no number spoils only its triangles
    });
    out.area = float(area);
}
