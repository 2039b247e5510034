/*
 * Puts the PMI, wire looks and features of one node into a PMIDataManager, sets that on the node's
 * core, and writes down the default model view. FileExport::handOverPMIData does the first;
 * addDefaultView does the second, after hasView has said whether a reader could find the view. The
 * path tests put one predicate to the references in PMI data, the default view, the features and
 * the material overrides. On the way version features are marked, which an automatic choice of the
 * JT version depends on.
 */
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/properties/PropertyWriter.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/export/files/FileExport.h>
#include <quill/export/files/JtVersionContent.h>
#include <quill/export/precise/WireRecords.h>
#include <quill/features/exchange/Exchange.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/Heirs.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>
#include <optional>

// PMI, the looks of wires and features all go into one segment of their node.

namespace quill {

// Features count as well, since they are exported into the same core data; a manager without data
// does not.
bool holdsPMI(const _VorUnitHierarchy& unit) {
    const _VorPMIDataManager* manager = unit.get_VorPMIDataManager();
    return (manager && manager->hasData()) || !unit.features().empty();
}

template <class F> static bool anyOverride(const _VorAttribList& attributes, const F& test) {
    for (int i = 0; i < attributes.num(VorEntity::VorMATERIAL); ++i) {
        const auto* material = static_cast<const VorMaterial*>(attributes.get(i, VorEntity::VorMATERIAL));
        if (const VorReference* const path = impl(*material).overridePath(); path && test(*path->impl()))
            return true;
    }
    return false;
}

// Stops at the first path that passes, in the order PMI data, default view, features, materials,
// so a test that gathers something may not see them all. The view and the material overrides are
// tested with the unit's own node as owner.
bool anyPath(const _VorUnitHierarchy& unit, const PathTest& test) {
    const _VorPMIDataManager* const manager = unit.get_VorPMIDataManager();
    const VorPMIReference* const view = unit.defaultModelView();
    VorUnitHierarchy& node = unit.unitNode();
    return (manager && pmi::anyPath(*manager, test)) || (view && test(*view->impl(), node)) ||
           std::ranges::any_of(
               unit.features(),
               [&](const VorFeature* feature) { return features::anyPath(*feature, test); }) ||
           anyOverride(_VorHierarchy::cast(&node)->attributes(),
                       [&](const _VorReference& path) { return test(path, node); });
}

bool leadsBeside(const _VorUnitHierarchy& unit, const VorHierarchy& node) {
    return anyPath(
        unit, [&](const _VorReference& path, VorHierarchy& owner) { return leadsBeside(path, owner, node); });
}

void FileExport::handOverPMIData(_VorUnitHierarchy& unit) {
    VorUnitHierarchy& node = unit.unitNode();
    std::vector<pmi::WireRecord> wires;
    if (_VorPart* part = _VorPart::cast(&node); part && part->corePart() && part->corePart()->haveWFRep())
        wires = wireRecordsOf(*part, _run._faults);
    const _VorPMIDataManager* manager = unit.get_VorPMIDataManager();
    // Wires are exported together with a manager, so a unit without one gets an empty one for this
    // call. It is declared outside the condition because the pointer to it is used down to the
    // export.
    std::optional<_VorPMIDataManager> none;
    if (!manager && !wires.empty()) manager = &none.emplace(node);
    // Has to stay before the return below: a unit with nothing to write gets its hint set too, to
    // an empty text if there is no manager.
    unit.applyPMIContentHint(manager ? pmi::buildPMIContentHint(*manager, !wires.empty(), node.numFeatures())
                                     : JtString());
    if (!holdsPMI(unit) && wires.empty()) return;

    // What a container becomes depends on the version, so it has its say in that first.
    if (manager && pmi::usesContainers(*manager)) {
        markFeatures(pmiContainer);
        if (_run._options.is(X::VorJT_VERSION_AUTO)) setJtPartitionVersion(_run._options, nullptr, false);
    }
    const auto core = Jt::make<PMIDataManager>();
    // The flag is static, not part of this core, and has to be set before the export starts.
    PMIDataManager::writeNewMasterNotationFormat = true;
    if (manager) pmi::exportPMIData(*manager, wires, *core, _run._containers, _run._faults);
    features::exportFeaturesToPMI(node, unit.features(), *core, _run._faults);
    // PMI with wires goes in first, then the features; the node gets the core once both are in.
    core->BuildPhaseDone();
    unit.Jtmember()->setPMI(core);
    if (_run._leadingBeside.contains(&unit))
        PropertyWriter(*unit.Jtmember())
            .put({Jt::make<JtStringPropAtom>(leadsBesideKey), Jt::make<JtStringPropAtom>("1")});
    markFeatures(masterNotation | cadTags);
}

/// Whether a reader will find it: it is there, or lies in a file that stays as it is.
bool FileExport::hasView(const VorPMIReference& view, VorUnitHierarchy& owner) const {
    const _VorReference& path = *view.impl();
    if (lastKnown(path) >= 0 && wayNow(owner, path).empty()) return false;
    const pmi::End end(view);
    VorUnitHierarchy* const node = end.unitFrom(owner);
    if (!node) return true; // nobody knows yet
    const _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(node);
    const _VorPMIDataManager* const manager = unit.get_VorPMIDataManager();
    if ((manager && manager->isIdTaken(end.id())) || unit.loadState().isUnread()) return true;
    if (node == &owner) return false; // which is being written
    // The unit has no such id. If it is in this export's tree and its file is coming but not
    // current, that file will be written without the view: false. A file that is not coming, or is
    // current, keeps what it has: true. So does a unit that is not in the tree.
    for (int i = 0; i < _run._tree.size(); ++i)
        if (_run._tree[i].block->units() == &unit) {
            const ExportRun::File& file = _run.file(_run._tree[i].file);
            return !file.isComing || file.isCurrent;
        }
    return true;
}

// Writes neither property when there is no default view or hasView denies it, so no reader is sent
// after a view that is gone.
void FileExport::addDefaultView(const _VorUnitHierarchy& unit) {
    const VorPMIReference* const view = unit.defaultModelView();
    if (!view || !hasView(*view, unit.unitNode())) return;
    int id = 0;
    view->getEntityId(id);
    const JtString path = textFrom(&unit.unitNode(), *view->impl());
    KivMetaDataNode& core = *unit.Jtmember();
    core.addProp(Jt::make<JtStringPropAtom>("DefaultModelViewCADTag"), Jt::make<JtInt32PropAtom>(id));
    core.addProp(Jt::make<JtStringPropAtom>("DefaultModelViewNGID"),
                 Jt::make<JtStringPropAtom>(path.empty() ? noPath : path));
}

} // namespace quill
