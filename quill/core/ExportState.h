#pragma once

#include <quill/core/IDCache.h>

#include <vector>

// What the exporter and the folders below it share during a run.

namespace quill {

/// Hierarchy ids and the names that their nodes got in the file, in the order of the ids.
extern std::vector<HiIdEntity> nodeIds;

/// Whether PMI texts are cleaned on their way in and out of files.
struct PmiStringConverters {
    bool onImport = false;
    bool onExport = false;
};
extern PmiStringConverters pmiStringConverters;

} // namespace quill
