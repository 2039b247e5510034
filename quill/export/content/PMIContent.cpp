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
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>
#include <optional>

// PMI, the looks of wires and features all go into one segment of their node.

namespace quill {

bool holdsPMI(const _VorUnitHierarchy& unit) {
    const _VorPMIDataManager* manager = unit.get_VorPMIDataManager();
    return (manager && manager->hasData()) || !unit.features().empty();
}

bool leadsBeside(const _VorUnitHierarchy& unit, const VorHierarchy& node) {
    const _VorPMIDataManager* const manager = unit.get_VorPMIDataManager();
    const VorPMIReference* const view = unit.defaultModelView();
    return (manager && pmi::leadsBeside(*manager, node)) ||
           (view && leadsBeside(*view->impl(), unit.unitNode(), node)) ||
           std::ranges::any_of(unit.features(), [&](const VorFeature* feature) {
               return features::leadsBeside(*feature, node);
           });
}

void FileExport::handOverPMIData(_VorUnitHierarchy& unit) {
    VorUnitHierarchy& node = unit.unitNode();
    std::vector<pmi::WireRecord> wires;
    if (_VorPart* part = _VorPart::cast(&node); part && part->corePart() && part->corePart()->haveWFRep())
        wires = wireRecordsOf(*part, _run._faults);
    const _VorPMIDataManager* manager = unit.get_VorPMIDataManager();
    std::optional<_VorPMIDataManager> none;
    if (!manager && !wires.empty()) manager = &none.emplace(node);
    unit.applyPMIContentHint(manager ? pmi::buildPMIContentHint(*manager, !wires.empty(), node.numFeatures())
                                     : JtString());
    if (!holdsPMI(unit) && wires.empty()) return;

    // What a container becomes depends on the version, so it has its say in that first.
    if (manager && pmi::usesContainers(*manager)) {
        markFeatures(pmiContainer);
        if (_run._options.is(X::VorJT_VERSION_AUTO)) setJtPartitionVersion(_run._options, nullptr, false);
    }
    const auto core = Jt::make<PMIDataManager>();
    PMIDataManager::writeNewMasterNotationFormat = true;
    if (manager) pmi::exportPMIData(*manager, wires, *core, _run._containers, _run._faults);
    features::exportFeaturesToPMI(node, unit.features(), *core, _run._faults);
    core->BuildPhaseDone();
    unit.Jtmember()->setPMI(core);
    if (_run._leadingBeside.contains(&unit))
        PropertyWriter(*unit.Jtmember())
            .put({Jt::make<JtStringPropAtom>(leadsBesideKey), Jt::make<JtStringPropAtom>("1")});
    markFeatures(masterNotation | cadTags);
}

} // namespace quill
