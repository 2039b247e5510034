#include <quill/export/ExportRun.h>

#include <quill/export/files/FileExport.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>

// Parts are prepared one after the other, since the host hears of each. Their meshes don't depend on each
// other, though, so those of the next parts are stripped together.

namespace quill {

void ExportRun::planStripping(const FileList& files) {
    const bool mayChange = _exporter._partPreCB || _exporter._partPostCB || _exporter._writeCB;
    if (mayChange || !_options.is(X::VorRETRISTRIP_ON) || !_options.is(X::VorALL) ||
        _options.is(X::VorBREP_ONLY))
        return;
    for (int number : files) { // the last file is written first
        const std::vector<int> parts = _tree.contentOf(file(number).head).parts;
        for (auto part = parts.rbegin(); part != parts.rend(); ++part)
            _unstripped.push_back(_VorPart::cast(&node(*part)));
    }
}

void ExportRun::stripAheadOf(const _VorPart& current) {
    if (_strippedAhead.contains(&current)) return;
    _stripper.forget();
    _strippedAhead.clear();
    constexpr long long mostTriangles = 2'000'000; // they wait in memory beside their originals
    constexpr std::size_t mostParts = 1024;
    std::vector<Restripper::Mesh> meshes;
    for (long long triangles = 0;
         !_unstripped.empty() && triangles < mostTriangles && _strippedAhead.size() < mostParts;
         _unstripped.pop_back()) {
        _VorPart& part = *_unstripped.back();
        _strippedAhead.insert(&part);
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
