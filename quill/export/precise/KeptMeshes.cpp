#include <quill/export/precise/KeptMeshes.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

namespace quill {

KeptMeshes::KeptMeshes(_VorPart& part, VorEntity::TypeID kind, Numbering numbering) {
    const _VorPart::Levels& shapes = part.polyShapes();
    for (int lod = 0; lod < std::ssize(shapes); ++lod)
        for (const VorEntityPtr<VorEntity>& entity : shapes[std::size_t(lod)]) {
            if (entity->typeID() != kind) continue;
            auto* const shape = static_cast<VorShape*>(entity.get());
            const int level = _VorShape::cast(shape)->meshLevel(part);
            if (level >= 0) _levels[numbering == asInFile ? level : lod].emplace_back(shape);
        }
}

const KeptMeshes::Shapes& KeptMeshes::ofLevel(int level) const {
    static const Shapes none;
    const auto found = _levels.find(level);
    return found == _levels.end() ? none : found->second;
}

KeptMeshes::Shapes KeptMeshes::painted(const Shapes& meshes, std::size_t numFaces,
                                       const VorEntityList& buckets) {
    const _VorEntityList& looks = items(buckets);
    std::vector<int> lookOfFace(numFaces, -1);
    for (int b = 0; b < looks.size(); ++b)
        for (unsigned face : static_cast<const AttributeBucket*>(looks[b])->faceIds())
            if (face < numFaces) lookOfFace[face] = b;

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
            if (group.number >= numFaces || seen[group.number]) return {};
            seen[group.number] = true;
            ++numSeen;
            const int look = lookOfFace[group.number];
            Jt::SharedPtr<JtTopoMesh>& target = ofLooks[look];
            if (!target) {
                const auto set = Jt::make<JtTriStripSet>(core->bindings());
                (target = set->topoMesh())->setVtxRecPool(from->vtxRecPool());
                const VorEntityPtr<VorTriStripSet> shape = VorEntityFactory::createTriStripSet();
                if (!_VorShape::cast(shape)->init(set.get())) return {};
                if (look >= 0)
                    for (VorEntity* attrib : static_cast<const AttributeBucket*>(looks[look])->attribs()) {
                        const bool isTexture = attrib->isOfType(VorEntity::VorTEXIMAGE);
                        if (isTexture && !Jt::Bindings(core->bindings()).channel(0)) return {};
                        shape->addAttrib(static_cast<VorAttrib*>(attrib));
                    }
                painted.emplace_back(shape.get());
            }
            const ScopedTopoMeshWrite lock(target);
            if (!target->addPrimitives(group.number, *from, group.firstPrim, from->numPrims(group.number)))
                return {};
        }
    }
    return numSeen == numFaces ? painted : Shapes();
}

} // namespace quill
