#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <string>

class VorEntityList;

// What the exporter and the folders below it share during a run.

namespace quill {

/// Whether PMI texts are cleaned on their way in and out of files.
struct PmiStringConverters {
    bool onImport = false;
    bool onExport = false;
};
extern PmiStringConverters pmiStringConverters;

/// Where an export wants faults of PMI texts that its files can hold only in a reduced form; else null.
extern VorEntityList* pmiStringConversionErrors;
/// Reports such a text, as it is in the model and as it is written.
void registerPMIStringFault(const JtString& original, const std::string& persisted);

} // namespace quill
