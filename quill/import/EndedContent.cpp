#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/brep/VorWire.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/Services.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/pmi/VorPMIEntity.h>

using namespace quill;

// Layers, reference sets and CAE results end with the library, though a host may keep the nodes. Those of an
// import are still in its file, which must not be replaced by one without them.

namespace {

bool isOnLayer(VorEntity* entity) {
    return !_VorLayerManager::instance()->findLayersContainingEntity(entity).empty();
}

bool hasWireOnLayer(const _VorPart& part) {
    if (!part.brep() || part.brep()->areWiresInFile()) return false;
    for (VorWire& wire : part.brep()->wires())
        if (isOnLayer(&wire)) return true;
    return false;
}

bool loses(VorHierarchy& node) {
    _VorPart* const part = _VorPart::cast(&node);
    _VorAssembly* const assembly = _VorAssembly::cast(&node);
    return isOnLayer(&node) || !_VorLayerManager::instance()->findLayerFiltersForNode(&node).empty() ||
           (assembly && _VorReferenceSetManager::instance()->numReferenceSets(assembly) > 0) ||
           (part && (hasWireOnLayer(*part) || _VorCaeManager::instance()->_partHasCaeIds(*part)));
}

} // namespace

void quill::noteWhatEnds() {
    if (!_VorLayerManager::instance() || !_VorReferenceSetManager::instance() || !_VorCaeManager::instance())
        return;
    for (VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation()) {
        VorHierarchy* node = dynamic_cast<VorHierarchy*>(entity);
        if (_VorHierarchy* block = _VorHierarchy::cast(node); block && !block->units())
            node = isOnLayer(node) ? block->parentNode() : nullptr; // that has it in its file
        else if (const auto* pmi = dynamic_cast<VorPMIEntity*>(entity))
            node = isOnLayer(entity) ? pmi::pmiOwnerNode(pmi) : nullptr;
        else if (node && !loses(*node))
            node = nullptr;
        _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(node);
        if (unit && !_VorHierarchy::cast(node)->getJtNameProperty().empty()) unit->setContentLost();
    }
}
