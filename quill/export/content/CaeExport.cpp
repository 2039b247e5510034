#include <quill/cae/model/_VorCaeManager.h>
#include <quill/export/files/FileExport.h>
#include <quill/hierarchy/part/_VorPart.h>

namespace quill {

// Also those that an import left in the shapes because the manager was off
bool hasCaeIds(_VorPart& part) {
    _VorCaeManager* manager = _VorCaeManager::enabled();
    return part.hasPendingProperties() || (manager && manager->_partHasCaeIds(part));
}

// The visuals of an assembly or a part, and the results that lie on a part's shapes
void FileExport::applyCae(_VorUnitHierarchy& unit) {
    VorUnitHierarchy& node = unit.unitNode();
    const auto check = [&](bool applied) {
        if (applied) return;
        const char* const why = "Unable to apply to apply CAE data to VorUnitHierarchy node.";
        _run.fault(VorFault::VorCAE_FAULT, VorFault::VorWARNING_SEVERITY, why, &node);
        post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, why, lineEnd);
    };
    check(unit.applyCAE(false));
    _run._caeSeen |= node.hasCAE() != 0;
    _VorPart* part = _VorPart::cast(&node);
    if (_VorCaeManager* manager = part ? _VorCaeManager::enabled() : nullptr)
        check(manager->writeJSON(*part, _run._faults));
}

} // namespace quill
