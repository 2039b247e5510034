/*
 * Writes the CAE data of an assembly or a part during an export and reports what can't be written.
 * Visuals are applied to each unit that comes in, while results are written only for parts and
 * only with the CAE manager on. A part whose new results would meet unread ones in its file is
 * refused. Problems are recorded as faults of the run and also posted as messages.
 */
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/export/files/FileExport.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/base/JtLib.h>

namespace quill {

// Also those that an import left in the shapes because the manager was off
bool hasCaeIds(_VorPart& part) {
    _VorCaeManager* manager = _VorCaeManager::enabled();
    return !part.pendingProperties().empty() || (manager && manager->_partHasCaeIds(part));
}

// The visuals of an assembly or a part, and the results that lie on a part's shapes
void FileExport::applyCae(_VorUnitHierarchy& unit) {
    VorUnitHierarchy& node = unit.unitNode();
    // A failure becomes a warning, and the work on the unit goes on.
    const auto check = [&](bool applied) {
        if (applied) return;
        const char* const why = "Unable to apply to apply CAE data to VorUnitHierarchy node.";
        _run.fault(VorFault::VorCAE_FAULT, VorFault::VorWARNING_SEVERITY, why, &node);
        post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, why, lineEnd);
    };
    check(unit.applyCAE(false));
    // Once one unit has CAE data, the mark stays set for the run.
    _run._caeSeen |= node.hasCAE() != 0;
    _VorPart* part = _VorPart::cast(&node);
    // For an assembly the manager isn't even asked for, and the else branch is skipped as well.
    if (_VorCaeManager* manager = part ? _VorCaeManager::enabled() : nullptr) {
        // Results are unread if properties are still pending, or if the load left results out and
        // they weren't taken from the file's levels since. This alone is no obstacle: only new
        // results in the manager on top of them lead to a refusal.
        const bool areAnyUnread =
            !part->pendingProperties().empty() ||
            (part->loadState().leftOut().kinds & LoadState::RESULTS && !part->levelsInFile().taken.results);
        if (areAnyUnread && manager->_partHasCaeIds(*part))
            refuseResults(*part);
        else
            check(manager->writeJSON(*part, _run._faults));
    } else if (part && _VorCaeManager::instance()->_partHasCaeIds(*part)) {
        const char* const why = "The CAE manager is off. The CAE results of the part are not written.";
        _run.fault(VorFault::VorCAE_FAULT, VorFault::VorWARNING_SEVERITY, why, &node, node.name());
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", "'", node.name(), "': ", why, lineEnd);
    }

    unsigned major = 0, minor = 0;
    JtLib::getVersion(major, minor);
    // The warning is for parts with CAE results and a version that was chosen outright. A major
    // version of 9 gets it, while 10 or VorJT_VERSION_AUTO doesn't.
    if (!part || major >= 10 || _run._options.is(X::VorJT_VERSION_AUTO) || !hasCaeIds(*part)) return;
    const char* const why = "The chosen JT version is below 10.0. An import of the file won't read its CAE "
                            "results.";
    _run.fault(VorFault::VorCAE_FAULT, VorFault::VorWARNING_SEVERITY, why, &node, node.name());
    post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", "'", node.name(), "': ", why, lineEnd);
}

// A file has room for one set.
void FileExport::refuseResults(_VorPart& part) {
    // Marks the refusal for this file; unlike the other faults here, this one has error severity.
    _lacksResults = true;
    const char* const why =
        "The part has new CAE results, and its file has others that were not read. The file "
        "is not written. Read the part with VorBREP_AND_TESS, or delete its results.";
    _run.fault(VorFault::VorLATE_LOAD_FAULT, VorFault::VorERROR_SEVERITY, why, &part, part.name());
    post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", "'", part.name(), "': ", why, lineEnd);
}

} // namespace quill
