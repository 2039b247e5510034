/*
 * Builds the range LOD below a part's core node for an export and takes it away again.
 * _generatePolyLODs gathers three sources level by level: imported nodes, the part's own shapes
 * and the temporary ones. applyPendingProperties writes to the finest of the groups made there, so
 * it has to come later. cleanupGeom removes what was attached to the core node and empties the
 * lists of temporary shapes and replaced meshes. The latter decides which own shapes are left out
 * and whether the pending properties still fit.
 */
#include <quill/core/Faults.h>
#include <quill/core/LateLoad.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorPolygonSet.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/_VorPFGAConverter.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/sets/_VorPrim.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/JtBrep.h>
#include <quill/tarn/precise/JtXTBrep.h>

#include <algorithm>

// A part's shapes below its core node: one group a level of detail, the finest first. Import fills groups of
// the same form.

namespace {

constexpr quill::FaultKind lodFault{VorFault::VorLOD_FAULT, VorFault::VorWARNING_SEVERITY,
                                    VorFault::VorEXPORT_CATEGORY};

// The shape as a file takes it: polygons become strips, for the file only.
VorEntityPtr<VorShape> writable(VorEntity* shape) {
    if (!shape->isOfType(VorEntity::VorPOLYGONSET)) return static_cast<VorShape*>(shape);
    return VorEntityFactory::createTriStripSet(static_cast<VorPolygonSet*>(shape));
}

// Expects rangeLOD to have a group for each level from which a shape is really appended. Temporary
// shapes go in as they are; own ones are skipped if replaced and pass through writable. A shape
// that has no core shape is reported as a fault, and the loop goes on with the next.
void appendShapes(JtRangeLOD& rangeLOD, const _VorPart::Levels& levels, bool isTemporary, _VorPart& context,
                  VorEntityList* faults) {
    for (std::size_t i = 0; i < levels.size(); ++i)
        for (const VorEntityPtr<VorEntity>& entity : levels[i]) {
            if (!isTemporary && context.isReplaced(*entity)) continue;
            const VorEntityPtr<VorShape> shape =
                isTemporary ? VorEntityPtr<VorShape>(static_cast<VorShape*>(entity.get())) : writable(entity);
            _VorShape* part = _VorShape::cast(shape);
            if (!part || !part->getJtShape()) {
                quill::addFault(faults, lodFault, "Could not make a shape for LOD.", &context, int(i),
                                entity.get());
                continue;
            }
            part->applyAttributes();
            if (!isTemporary) { // a mesh may be another part's own shape too
                const bool isOwn = part->meshLevel(context) < 0 && context.hasPreciseGeometry();
                quill::mark(*part->getJtShape(), isOwn ? std::optional(quill::Shown::own) : std::nullopt);
            }
            rangeLOD.child(int(i))->appendChild(Jt::SharedPtr<JtNode>(part->getJtShape()));
        }
}

} // namespace

// Levels may arrive in any order. If level 2 comes first, the list grows to three entries and 0
// and 1 stay null, so whoever reads the list has to check for null.
int _VorPart::lodGroup(JtNode* node, int lod) {
    if (lod < 0) return 0;
    if (std::size_t(lod) >= _importedLODs.size()) _importedLODs.resize(std::size_t(lod) + 1);
    if (!_importedLODs[lod]) _importedLODs[lod] = Jt::make<JtGroup>();
    _importedLODs[lod]->appendChild(Jt::SharedPtr<JtNode>(node));
    return 1;
}

// Both must hold: the shape is a mesh level of this very part, and what it shows here is among the
// replaced meshes.
bool _VorPart::isReplaced(const VorEntity& shape) const {
    const _VorShape* const part = _VorShape::cast(static_cast<const VorShape*>(&shape));
    return part && part->meshLevel(*this) >= 0 && std::ranges::count(_replacedMeshes, part->shown(*this));
}

int _VorPart::_generatePolyLODs(VorEntityList* faults, bool convertToPFGA) {
    // Only levels at the end are cut off. Of three levels where the last is wholly replaced, own
    // becomes 2; a replaced level 0 before a kept level 1 stays, so that level 1 keeps its number.
    // An empty level at the end goes too, since all_of is true for it.
    std::size_t own = _polyShapes.size(); // without levels of which every shape is replaced or deleted
    while (own > 0 && std::ranges::all_of(_polyShapes[own - 1],
                                          [this](const VorEntity* shape) { return isReplaced(*shape); }))
        --own;
    const std::size_t levels = std::max({_importedLODs.size(), own, _tempShapes.size()});
    if (levels) {
        // Starting anew keeps a second call from adding the same shapes twice. The groups are all
        // made before anything is filled in, because the shapes are put in by level number. With 1
        // imported, 2 own and 3 temporary levels there are 3 groups.
        removeRangeLOD();
        ensureRangeLOD();
        for (std::size_t i = 0; i < levels; ++i) _rangeLOD->appendChild(Jt::make<JtGroup>());
        for (std::size_t i = 0; i < _importedLODs.size(); ++i)
            if (_importedLODs[i])
                for (const Jt::SharedPtr<JtNode>& node : _importedLODs[i]->children())
                    _rangeLOD->child(int(i))->appendChild(node);
        // _polyShapes may have more levels than there are groups. Those beyond own hold nothing
        // but replaced shapes, which appendShapes skips before it asks for a group.
        appendShapes(*_rangeLOD, _polyShapes, false, *this, faults);
        appendShapes(*_rangeLOD, _tempShapes, true, *this, faults);
    }
    if (convertToPFGA && _rangeLOD) _VorPFGAConverter(this).convertToPFGA(_rangeLOD.get(), faults);
    return 1;
}

JtRangeLOD& _VorPart::ensureRangeLOD() {
    if (!_rangeLOD) {
        _rangeLOD = Jt::make<JtRangeLOD>();
        Jtmember()->appendChild(_rangeLOD);
    }
    return *_rangeLOD;
}

void _VorPart::removeRangeLOD() {
    if (_rangeLOD && Jtmember()) Jtmember()->removeChild(_rangeLOD.get());
    _rangeLOD.reset();
}

// Does nothing until there is a range LOD with at least one group. Only the first level of the
// temporary and own shapes is looked at, as the properties go to the finest group. If no mesh was
// replaced, they are written without that check.
void _VorPart::applyPendingProperties() {
    if (!_rangeLOD || _rangeLOD->numChildren() == 0) return;
    const auto hasNumbers = [](const VorEntity* entity) {
        const auto mesh = _VorShape::cast(static_cast<const VorShape*>(entity))->topoMesh();
        return mesh && !mesh->vtxRecPool()->auxFields().empty();
    };
    const auto isOwn = [&](const VorEntity* entity) { return !isReplaced(*entity) && hasNumbers(entity); };
    // Nobody would find the nodes and elements of CAE results that lay on meshes which were made anew.
    if (!_replacedMeshes.empty() &&
        (_tempShapes.empty() || std::ranges::none_of(_tempShapes.front(), hasNumbers)) &&
        (_polyShapes.empty() || std::ranges::none_of(_polyShapes.front(), isOwn)))
        return;
    JtNode& finest = *_rangeLOD->firstChild();
    for (const auto& [key, value] : _pendingProperties) {
        if (finest.propValue(key)) return; // the rest would describe what stands there now
        finest.addProp(key, value);
        quill::markFeatures(quill::extendedCae);
    }
}

// Takes -1 for all levels: with three levels, -1 visits 0 to 2 and 1 visits only 1. Shapes are
// loaded first, since the range check needs their levels. False can mean a bad level, with out
// untouched, or shapes without a core shape, with the others already appended to out.
bool _VorPart::collectLODShapeNodes(int lod, std::vector<Jt::SharedPtr<JtShape>>& out) {
    VorLateLoad::load(this, VorLateLoad::SHAPES);
    const int levels = int(_polyShapes.size());
    if (lod < -1 || lod >= levels || levels == 0) return false;
    bool all = true;
    for (int i = lod < 0 ? 0 : lod; i < (lod < 0 ? levels : lod + 1); ++i)
        for (const VorEntityPtr<VorEntity>& shape : _polyShapes[i]) {
            const _VorShape* part = _VorShape::cast(static_cast<VorShape*>(shape.get()));
            if (part && part->getJtShape())
                out.emplace_back(part->getJtShape());
            else
                all = false;
        }
    return all;
}

// A 0 from one shape makes the result 0, but the remaining shapes still have their turn.
int _VorPart::releaseShapeMeshInternals() {
    int ok = 1;
    for (const Level& level : _polyShapes)
        for (const VorEntityPtr<VorEntity>& shape : level)
            if (const _VorShape* part = _VorShape::cast(static_cast<VorShape*>(shape.get())))
                ok &= part->releaseMeshInternals();
    return ok;
}

// The part's own and imported shapes stay in their lists, so a later _generatePolyLODs can build
// the range LOD again.
int _VorPart::cleanupGeom() {
    quill::memoryProfile("VorPart::cleanupGeom before cleanup");
    if (KivPartNode* node = corePart()) {
        if (node->haveBrep()) node->setBrep(nullptr);
        if (node->haveXTBrep()) node->setXTBrep(nullptr);
    }
    if (Jtmember()) {
        Jtmember()->removeAllAttributes();
        Jtmember()->removeAllProps();
    }
    removeRangeLOD();
    // Has to run before _tempShapes is cleared, or its shapes could no longer be reached from here
    // to take their attributes back.
    for (const Levels* levels : {&_polyShapes, &_tempShapes})
        for (const Level& level : *levels)
            for (const VorEntityPtr<VorEntity>& shape : level)
                if (_VorShape* part = _VorShape::cast(static_cast<VorShape*>(shape.get())))
                    part->unapplyAttributes();
    for (const Level& level : _primShapes)
        for (const VorEntityPtr<VorEntity>& solids : level)
            if (_VorPrim* part = _VorPrim::cast(solids)) part->unapplyMaterial();
    _tempShapes.clear();
    _replacedMeshes.clear();
    keepsLevelsOfFile = false;
    quill::memoryProfile("VorPart::cleanupGeom after cleanup");
    return 1;
}
