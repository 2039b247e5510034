#include <quill/export/precise/KeptMeshes.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/LateLoading.h>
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
namespace {

const JtTopoMesh* meshOf(const VorShape* shape) { return _VorShape::cast(shape)->topoMesh().get(); }

/// Tells new colours and textures, but not one object from another.
std::uint64_t digestOfLooks(const KeptMeshes::Shapes& shapes) {
    std::uint64_t digest = 1;
    for (const VorShape* shape : shapes)
        for (const VorAttrib* attrib : looksOf(*shape)) {
            mix(digest, attrib->typeID());
            if (attrib->isOfType(VorEntity::VorMATERIAL)) {
                const Jt::Material& core = *impl(static_cast<const VorMaterial&>(*attrib)).material();
                for (const JtVec4f* colour : {&core.ambientColor(), &core.diffuseColor(),
                                              &core.specularColor(), &core.emissionColor()})
                    for (int i = 0; i < 4; ++i) mix(digest, std::bit_cast<std::int32_t>((*colour)[i]));
                mix(digest, std::bit_cast<std::int32_t>(core.shininess()));
            } else {
                for (const double number : _VorAttrib::partOf(attrib)->tint())
                    mix(digest, std::bit_cast<std::int64_t>(number));
            }
        }
    return digest;
}

std::shared_ptr<const LevelsLeftOut> readLevelsLeftOut(_VorPart& part) {
    std::vector<int> known;
    bool withShapes = false;
    const VorEntityPtr<_VorPart> inFile = readLevelsInFile(part, known, withShapes);
    if (!inFile) return nullptr;
    const auto found = std::make_shared<LevelsLeftOut>();
    const std::size_t count = inFile->polyShapes().size();
    found->others.resize(count);
    for (std::size_t level = 0; level < count; ++level)
        for (const VorEntityPtr<VorEntity>& entity : inFile->polyShapes()[level]) {
            auto* const shape = static_cast<VorShape*>(entity.get());
            const Shown shown = shownInFile(*_VorShape::cast(shape)->getJtShape(), part);
            LevelsLeftOut::Levels& levels = shown == Shown::own ? found->others : found->meshes[shown].levels;
            levels.resize(count);
            levels[level].emplace_back(shape);
        }
    for (const _VorPart::Level& level : inFile->primShapes())
        found->solids.emplace_back(level.begin(), level.end());
    found->results = inFile->pendingProperties();
    if (count > 0 && !found->results.empty()) {
        if (!withShapes || !std::ranges::count(known, 0))
            found->withResults = caeNumbersOn(found->others.front());
        for (const auto& [kind, meshes] : found->meshes) {
            const CaeNumbers onMeshes = caeNumbersOn(meshes.levels.front());
            if (part.levelsInFile().numMeshesRead(kind, 0) || onMeshes.empty()) continue;
            found->withResults.insert(onMeshes.begin(), onMeshes.end());
            found->meshesWithResults[kind] = meshes.levels.front();
        }
    }
    for (const int level : known) {
        if (std::size_t(level) < found->solids.size()) found->solids[std::size_t(level)].clear();
        if (!withShapes || std::size_t(level) >= count) continue;
        found->others[std::size_t(level)].clear();
        for (auto& [kind, meshes] : found->meshes) {
            const KeptMeshes::Shapes ofRead = std::exchange(meshes.levels[std::size_t(level)], {});
            meshes.ofRead = digestOfMeshes(ofRead);
            meshes.looksOfRead = digestOfLooks(ofRead);
        }
    }
    return found;
}

} // namespace

std::uint64_t digestOfMeshes(const KeptMeshes::Shapes& shapes) {
    std::uint64_t digest = shapes.size() + 1;
    const auto add = [&](const Jt::Array<float>& numbers) {
        const std::string_view bytes(reinterpret_cast<const char*>(numbers.data()),
                                     numbers.size() * sizeof(float));
        mix(digest, std::int64_t(std::hash<std::string_view>()(bytes)));
    };
    const JtVertexRecordPool* last = nullptr; // shapes may share one
    for (const VorShape* shape : shapes) {
        const JtTopoMesh* const mesh = meshOf(shape);
        if (!mesh) continue;
        mix(digest, mesh->numPrims());
        const JtVertexRecordPool* const records = mesh->vtxRecPool().get();
        if (std::exchange(last, records) == records) continue;
        const Jt::VertexArrays& arrays = records->arrays();
        for (const Jt::Array<float>* numbers : {&arrays.coords, &arrays.normals, &arrays.colors})
            add(*numbers);
        for (const Jt::Array<float>& channel : arrays.channels) add(channel);
    }
    return digest;
}

std::vector<VorAttrib*> looksOf(const VorShape& shape) {
    std::vector<VorAttrib*> looks;
    for (int i = 0; i < shape.numAttribs(VorEntity::VorNONE); ++i)
        shape.getAttrib(i, looks.emplace_back(), VorEntity::VorNONE);
    return looks;
}

CaeNumbers caeNumbersOn(const KeptMeshes::Shapes& shapes) {
    CaeNumbers found;
    for (const VorShape* shape : shapes) {
        const JtTopoMesh* const mesh = meshOf(shape);
        if (!mesh) continue;
        for (const Jt::SharedPtr<Jt::AuxVertexField>& field : mesh->vtxRecPool()->auxFields())
            if (const std::int32_t* const numbers = field->ints(0))
                for (unsigned record = 0; record < field->numRecords(); ++record)
                    if (numbers[record] != noCaeNumber) found.emplace(field->guid(), numbers[record]);
    }
    return found;
}

const LevelsLeftOut* levelsLeftOut(_VorPart& part, unsigned wanted) {
    std::shared_ptr<const LevelsLeftOut>& known = part.levelsInFile().leftOut;
    if (!known && (part.loadState().leftOut().kinds & wanted)) known = readLevelsLeftOut(part);
    return known.get();
}

KeptMeshes::KeptMeshes(_VorPart& part, Shown ofWhat, Numbering numbering) : _ofWhat(ofWhat) {
    const _VorPart::Levels& shapes = part.polyShapes();
    for (int lod = 0; lod < std::ssize(shapes); ++lod)
        for (const VorEntityPtr<VorEntity>& entity : shapes[std::size_t(lod)]) {
            auto* const shape = static_cast<VorShape*>(entity.get());
            const _VorShape* const mesh = _VorShape::cast(shape);
            if (mesh && mesh->shown(part) == ofWhat)
                _levels[numbering == asInFile ? mesh->meshLevel(part) : lod].emplace_back(shape);
        }
}

const KeptMeshes::Shapes& KeptMeshes::ofLevel(int level) const {
    static const Shapes none;
    const auto found = _levels.find(level);
    return found == _levels.end() ? none : found->second;
}

KeptMeshes::Shapes KeptMeshes::painted(const Shapes& meshes, const std::vector<int>& lookOfFace,
                                       const Paint& paint) {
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
            if (group.number >= numFaces || seen[group.number]) return {};
            seen[group.number] = true;
            ++numSeen;
            Jt::SharedPtr<JtTopoMesh>& target = ofLooks[lookOfFace[group.number]];
            if (!target) {
                const auto set = Jt::make<JtTriStripSet>(core->bindings());
                (target = set->topoMesh())->setVtxRecPool(from->vtxRecPool());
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

const LevelsLeftOut::Meshes* KeptMeshes::leftOut(_VorPart& part) const {
    // When none was read, they are only needed of bodies that no kernel can mesh.
    const bool wereRead = std::ranges::any_of(part.levelsInFile().numMeshes, [&](const auto& read) {
        return read.first.first == _ofWhat && read.second;
    });
    if (_levels.size() > 1 ||
        (_levels.empty() && (wereRead || _ofWhat != Shown::bodies || isXTInitialised())))
        return nullptr;
    const LevelsLeftOut* const all = levelsLeftOut(part, LoadState::LEVELS);
    if (!all) return nullptr;
    const std::uint64_t digest = _levels.empty() ? 0 : digestOfMeshes(_levels.begin()->second);
    const auto found = std::ranges::find_if(all->meshes, [&](const auto& each) { // a B-rep may be bodies now
        return _levels.empty() ? each.first == _ofWhat : each.second.ofRead == digest;
    });
    return found == all->meshes.end() ? nullptr : &found->second;
}

KeptMeshes::Shapes KeptMeshes::withNewLooks(const LevelsLeftOut::Meshes& leftOut, std::size_t level) const {
    const Shapes& wanted = leftOut.levels[level];
    if (_levels.empty() || _ofWhat == Shown::wires) return wanted;
    const Shapes& shapes = _levels.begin()->second;
    if (digestOfLooks(shapes) == leftOut.looksOfRead) return wanted;
    std::vector<int> lookOfFace;
    for (std::size_t s = 0; s < shapes.size(); ++s)
        if (const JtTopoMesh* const mesh = meshOf(shapes[s]))
            for (const Jt::FaceGroup& group : mesh->faceGroups()) {
                if (mesh->numPrims(group.number) == 0) continue;
                lookOfFace.resize(std::max<std::size_t>(lookOfFace.size(), group.number + 1), -1);
                lookOfFace[group.number] = int(s);
            }
    const Shapes repainted = painted(wanted, lookOfFace, [&](JtTriStripSet& set, int look) {
        const VorEntityPtr<VorTriStripSet> shape = VorEntityFactory::createTriStripSet();
        if (look < 0 || !_VorShape::cast(shape)->init(&set)) return VorEntityPtr<VorShape>();
        for (VorAttrib* attrib : looksOf(*shapes[std::size_t(look)])) shape->addAttrib(attrib);
        return VorEntityPtr<VorShape>(shape.get());
    });
    return repainted.empty() ? wanted : repainted;
}

KeptMeshes::Shapes KeptMeshes::scaled(const Shapes& meshes, double factor) {
    JtMatrix4d matrix;
    for (int i = 0; i < 3; ++i) matrix[i][i] = factor;
    Shapes scaled;
    for (const VorEntityPtr<VorShape>& mesh : meshes) {
        const JtVertexShape* const core = _VorShape::cast(mesh)->getJtShape();
        const Jt::SharedPtr<JtTopoMesh> strips = core ? Jt::clone(core->topoMesh(), true) : nullptr;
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

KeptMeshes::Shapes KeptMeshes::withResults(_VorPart& part) const {
    _VorCaeManager* const manager = _VorCaeManager::enabled();
    const Shapes& read = ofLevel(0);
    if (std::ranges::any_of(read, [&](const VorShape* shape) {
            const JtTopoMesh* const mesh = meshOf(shape);
            return (manager && !manager->ids.onShape(shape).empty()) ||
                   (mesh && !part.pendingProperties().empty() && !mesh->vtxRecPool()->auxFields().empty());
        }))
        return read;
    // Results that the manager has read in part can't stand beside the whole of them.
    if (!read.empty() || (manager && manager->_partHasCaeIds(part))) return {};
    const LevelsLeftOut* const leftOut = levelsLeftOut(part, LoadState::RESULTS);
    if (!leftOut) return {};
    const auto found = leftOut->meshesWithResults.find(_ofWhat);
    return found == leftOut->meshesWithResults.end() ? Shapes() : found->second;
}

} // namespace quill
