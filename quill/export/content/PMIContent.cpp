#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/export/files/FileExport.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <optional>

// PMI, the looks of wires and features all go into one segment of their node.

namespace quill {

bool holdsPMI(const _VorUnitHierarchy& unit) {
    const _VorPMIDataManager* manager = unit.get_VorPMIDataManager();
    return manager && manager->hasData();
}

// What a container becomes depends on the version, so it has its say before that is first chosen.
void FileExport::markContainers() const {
    for (int number : _content.nodes) {
        const _VorUnitHierarchy* unit =
            _run._tree[number].type == VorEntity::VorINSTANCE ? nullptr : _run._tree[number].block->units();
        if (unit && holdsPMI(*unit) && _run._tree.holds(_content, number))
            pmi::markContainerFeatures(*unit->get_VorPMIDataManager());
    }
}

void FileExport::handOverPMIData(_VorUnitHierarchy& unit) {
    VorUnitHierarchy& node = unit.unitNode();
    const std::vector<pmi::WireRecord> wires;
    const _VorPMIDataManager* manager = unit.get_VorPMIDataManager();
    std::optional<_VorPMIDataManager> none;
    if (!manager && !wires.empty()) manager = &none.emplace(node);
    unit.applyPMIContentHint(manager ? pmi::buildPMIContentHint(*manager, !wires.empty(), node.numFeatures())
                                     : JtString());
    if (!holdsPMI(unit) && wires.empty()) return;

    const auto core = Jt::make<PMIDataManager>();
    PMIDataManager::writeNewMasterNotationFormat = true;
    pmi::exportPMIData(*manager, wires, *core, _run._containers, _run._faults);
    core->BuildPhaseDone();
    unit.Jtmember()->setPMI(core);
    markFeatures(masterNotation | cadTags);
}

} // namespace quill
