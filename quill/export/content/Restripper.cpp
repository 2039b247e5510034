/*
 * Finds strip and polygon sets below nodes and puts sets with longer strips in their places.
 * collect notes each set as a parent and an index, prepare strips the meshes on several threads,
 * and replace swaps the children. _done ties a mesh to its strips between calls, until forget
 * clears it.
 */
#include <quill/export/content/Restripper.h>

#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>
#include <quill/tarn/mesh/strips/Restrip.h>

namespace quill {

void Restripper::restrip(const std::vector<Jt::SharedPtr<JtNode>>& nodes) {
    std::vector<Place> places;
    for (const Jt::SharedPtr<JtNode>& node : nodes) collect(*node, places);
    replace(places);
}

// Takes sets with as many strips as triangles: 10 strips of 10 triangles qualify, 9 strips don't.
// An empty set ends the search, but those found before it are still joined.
bool Restripper::joinSingleTriangles(JtNode& node) {
    std::vector<Place> all, single;
    collect(node, all);
    bool noneEmpty = true;
    for (const Place& place : all)
        if (const auto* set = Jt::as<JtTriStripSet>(place.parent->child(place.index))) {
            noneEmpty = set->numPrims() > 0;
            if (!noneEmpty) break;
            if (set->numPrims() == set->numTriangles()) single.push_back(place);
        }
    return replace(single) && noneEmpty;
}

void Restripper::prepare(const std::vector<Mesh>& meshes) {
    std::vector<Mesh> due;
    std::size_t corners = 0;
    for (const Mesh& mesh : meshes)
        if (mesh && _done.try_emplace(mesh).second) {
            // The entry is made before the work, so a mesh that comes twice in the list is due
            // once. Null meshes are passed over.
            due.push_back(mesh);
            corners += mesh->prims().indices.size();
        }
    std::vector<Mesh> strips(due.size());
    constexpr std::size_t worthAThread = 4096;
    Jt::guarded([&] {
        // 10000 corners ask for 3 threads, few corners for one. Threads write to their own slots,
        // and _done is touched after they have ended.
        Jt::parallel(due.size(), corners / worthAThread + 1,
                     [&](std::size_t i) { strips[i] = Jt::restripped(*due[i]); });
    });
    for (std::size_t i = 0; i < due.size(); ++i) {
        _done[due[i]] = strips[i];
        // Strips stand for themselves, so a set that has them already is recognised in replace and
        // left alone.
        if (strips[i]) _done[strips[i]] = strips[i];
    }
}

void Restripper::collect(JtNode& node, std::vector<Place>& places) {
    for (int i = 0; i < node.numChildren(); ++i) {
        JtNode& child = *node.child(i);
        if (child.isA(JtTriStripSet::classTypeID()) || child.isA(JtPolygonSet::classTypeID()))
            places.push_back({&node, i});
        else
            collect(child, places);
    }
}

// False when a set has no triangles; that one stays.
bool Restripper::replace(const std::vector<Place>& places) {
    std::vector<Mesh> meshes;
    for (const auto& [parent, index] : places) {
        const auto* set = Jt::as<JtTriStripSet>(parent->child(index));
        meshes.push_back(set ? set->topoMesh() : nullptr);
    }
    prepare(meshes);
    bool all = true;
    for (std::size_t i = 0; i < places.size(); ++i) {
        const auto& [parent, index] = places[i];
        const Jt::SharedPtr<JtNode> shape = parent->child(index);
        Jt::SharedPtr<JtNode> strips;
        // Polygon sets and sets without a mesh are stripped by themselves, and nothing is
        // remembered of them.
        if (!meshes[i])
            JtTriStripper().simplify(shape, strips);
        else if (const Mesh& mesh = _done[meshes[i]]; mesh == meshes[i])
            continue;
        else
            strips = Jt::withMesh(static_cast<const JtTriStripSet&>(*shape), mesh);
        all &= strips && parent->replaceChild_(index, strips);
    }
    return all;
}

} // namespace quill
