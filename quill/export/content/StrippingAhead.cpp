/*
 * Fills the stripper with the meshes of a batch of parts before they are prepared. The batch is
 * read from the back of the waiting list, so that has to hold the next part last.
 */
#include <quill/export/ExportRun.h>

#include <quill/export/files/FileExport.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>

// The meshes that a host gave to the next parts are stripped together.

namespace quill {

void ExportRun::stripAheadOf(const _VorPart& current) {
    if (_stripping.done.contains(&current)) return;
    // The last batch is over once a part outside it comes, and its strips would only take memory.
    _stripper.forget();
    _stripping.done.clear();
    constexpr long long mostTriangles = 2'000'000; // they wait in memory beside their originals
    constexpr std::size_t mostParts = 1024;
    std::vector<Restripper::Mesh> meshes;
    // The limits are checked between parts, so one part with 5 million triangles is still taken
    // whole. Parts with CAE ids are marked as done and popped, but add no meshes.
    for (long long triangles = 0;
         !_stripping.waiting.empty() && triangles < mostTriangles && _stripping.done.size() < mostParts;
         _stripping.waiting.pop_back()) {
        _VorPart& part = *_stripping.waiting.back();
        _stripping.done.insert(&part);
        if (hasCaeIds(part)) continue;
        for (const auto& level : part.polyShapes())
            for (const VorEntityPtr<VorEntity>& shape : level) {
                if (!shape->isOfType(VorEntity::VorTRISTRIPSET)) continue;
                const JtVertexShape* set = _VorShape::cast(static_cast<VorShape*>(shape.get()))->getJtShape();
                if (!set) continue;
                meshes.push_back(set->topoMesh());
                triangles += set->numTriangles();
            }
    }
    _stripper.prepare(meshes);
}

} // namespace quill
