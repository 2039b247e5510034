/*
 * Holds the shared PMI text settings and turns a text that had to be reduced into a fault and a
 * posted warning. The warning carries only the general message; the original and the persisted
 * form stand in the fault.
 */
#include <quill/core/environment/ExportState.h>

#include <quill/core/Faults.h>
#include <quill/core/Services.h>
#include <quill/core/text/VorStringImpl.h>

quill::PmiStringConverters quill::pmiStringConverters;
VorEntityList* quill::pmiStringConversionErrors = nullptr;

void quill::registerPMIStringFault(const JtString& original, const std::string& persisted) {
    const char* const message =
        "Unable to persist PMI string to target file format, ascii constrained version "
        "will be persisted instead.";
    addFault(pmiStringConversionErrors,
             {VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY}, message,
             nullptr, toVorString("original:\"" + original.utf8() + "\"   persisted:\"" + persisted + "\""));
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( ).\n", message);
}
