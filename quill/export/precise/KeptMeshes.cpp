/*
 * Gathers the meshes of one kind that a part has from its file, sorted by level, and derives new
 * shapes from such meshes. The constructor fills the map that ofLevel and withResults read. The
 * static methods work on whatever shapes they are given: painted splits them by look, scaled
 * resizes copies, and areTextured looks for texture coordinates.
 */
#include <quill/export/precise/KeptMeshes.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/content/ShownGeometry.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>
#include <set>

namespace quill {

KeptMeshes::KeptMeshes(_VorPart& part, Shown ofWhat) : _ofWhat(ofWhat) {
    for (const _VorPart::Level& level : part.polyShapes())
        for (const VorEntityPtr<VorEntity>& entity : level) {
            auto* const shape = static_cast<VorShape*>(entity.get());
            const _VorShape* const mesh = _VorShape::cast(shape);
            // The key is the level number in the file, not the place in polyShapes, so the map may
            // have gaps.
            if (mesh && mesh->shown(part) == ofWhat) _levels[mesh->levelInFile(part)].emplace_back(shape);
        }
}

const Shapes& KeptMeshes::ofLevel(int level) const {
    // The shared empty list lets a missing level be returned by reference without adding an entry
    // to the map.
    static const Shapes none;
    const auto found = _levels.find(level);
    return found == _levels.end() ? none : found->second;
}

// Builds one set per look and source mesh. With looks 0, 0, 1, -1 for faces 0 to 3, one mesh gives
// three shapes: faces 0 and 1, face 2, and face 3 without a look. One failure discards the whole
// result, so no level comes out half painted.
Shapes KeptMeshes::painted(const Shapes& meshes, const std::vector<int>& lookOfFace, const Paint& paint) {
    const std::size_t numFaces = lookOfFace.size();
    std::vector<bool> seen(numFaces);
    std::size_t numSeen = 0;
    Shapes painted;
    for (const VorEntityPtr<VorShape>& mesh : meshes) {
        const JtVertexShape* const core = _VorShape::cast(mesh)->getJtShape();
        const Jt::SharedPtr<JtTopoMesh> from = core ? core->topoMesh() : nullptr;
        if (!from) return {};
        std::map<int, Jt::SharedPtr<JtTopoMesh>> ofLooks;
        for (const Jt::FaceGroup& group : from->faceGroups()) {
            if (from->numPrims(group.number) == 0) continue;
            // seen spans all the meshes. A number out of range or met twice shows that the groups
            // don't stand for single faces.
            if (group.number >= numFaces || seen[group.number]) return {};
            seen[group.number] = true;
            ++numSeen;
            Jt::SharedPtr<JtTopoMesh>& target = ofLooks[lookOfFace[group.number]];
            if (!target) {
                const auto set = Jt::make<JtTriStripSet>(core->bindings());
                (target = set->topoMesh())->setVtxRecPool(from->vtxRecPool());
                // The shape is made while its set has no strips yet; they are added below. paint
                // must therefore tie the shape to this very set.
                const VorEntityPtr<VorShape> shape = paint(*set, lookOfFace[group.number]);
                if (!shape) return {};
                painted.push_back(shape);
            }
            const ScopedTopoMeshWrite lock(target);
            if (!target->addPrimitives(group.number, *from, group.firstPrim, from->numPrims(group.number)))
                return {};
        }
    }
    // A face may have no triangle. Where most have none, the groups are something else.
    return 2 * numSeen > numFaces ? painted : Shapes();
}

Shapes KeptMeshes::scaled(const Shapes& meshes, double factor) {
    JtMatrix4d matrix;
    for (int i = 0; i < 3; ++i) matrix[i][i] = factor;
    Shapes scaled;
    for (const VorEntityPtr<VorShape>& mesh : meshes) {
        const JtVertexShape* const core = _VorShape::cast(mesh)->getJtShape();
        const Jt::SharedPtr<JtTopoMesh> strips = core ? Jt::clone(core->topoMesh(), true) : nullptr;
        // Unlike in painted, a mesh that fails is skipped and the others are still returned, so
        // the result can be shorter than the input.
        if (!strips || !strips->transform(matrix)) continue;
        const auto set = Jt::make<JtTriStripSet>(core->bindings());
        const VorEntityPtr<VorTriStripSet> shape = VorEntityFactory::createTriStripSet();
        if (!set->setTopoMesh(strips) || !_VorShape::cast(shape)->init(set.get())) continue;
        for (VorAttrib* attrib : looksOf(*mesh)) shape->addAttrib(attrib);
        scaled.emplace_back(shape.get());
    }
    return scaled;
}

bool KeptMeshes::areTextured(const Shapes& meshes) {
    return std::ranges::any_of(meshes, [](const VorShape* mesh) {
        const JtVertexShape* const core = _VorShape::cast(mesh)->getJtShape();
        return core && Jt::Bindings(core->bindings()).channel(0);
    });
}

// Prefers the level 0 that was read, if a shape there has CAE ids or its vertex pool has auxiliary
// fields while the part has pending properties. The file is asked only when no level 0 was read
// and the manager knows no ids for the part.
Shapes KeptMeshes::withResults(_VorPart& part, const LevelsOfFile& file) const {
    _VorCaeManager* const manager = _VorCaeManager::enabled();
    const Shapes& read = ofLevel(0);
    if (std::ranges::any_of(read, [&](const VorShape* shape) {
            const Jt::SharedPtr<JtTopoMesh> mesh = _VorShape::cast(shape)->topoMesh();
            return (manager && !manager->ids.onShape(shape).empty()) ||
                   (mesh && !part.pendingProperties().empty() && !mesh->vtxRecPool()->auxFields().empty());
        }))
        return read;
    // Results that the manager has read in part can't stand beside the whole of them.
    if (!read.empty() || (manager && manager->_partHasCaeIds(part))) return {};
    const Shapes inFile = file.results().empty() ? Shapes() : file.shapes(_ofWhat, 0);
    // Shapes from the file count only if they carry CAE numbers; otherwise the result is empty.
    return caeNumbersOn(inFile).empty() ? Shapes() : inFile;
}

} // namespace quill
