#include <quill/export/precise/PreciseJob.h>

// Kernel bodies can't be made of a B-rep or written yet.

namespace quill {

void PreciseJob::convertToXT() {
    if (_liveBrep && is(X::VorAUTO_XTBREP_ON)) {
        const std::string problem = "Problem creating XT brep for part '" + _name + "'.";
        const char* const instead = "Reverting to JT brep for this part...";
        fault(VorFault::VorXT_FAULT, problem + " " + instead, {}, nullptr, VorFault::VorERROR_SEVERITY);
        post(VorInfo::VorERROR, "VorCADExporter::export\n", problem, "\n", instead, "\n");
    }
    if (_exporter._xtBrepCheck) _exporter._xtBrepCheck(_liveBrep.get(), nullptr, _exporter._xtBrepCheckData);
}

VorCADExporter::Response PreciseJob::processXT() { return X::VorRESPONSE_CONTINUE; }

void PreciseJob::_processSTT() {}

} // namespace quill
