#pragma once

class _VorUnitHierarchy;

namespace quill {

/// Reads the PMI and the features that an import left for later. False when they can't be had.
bool loadPendingPMI(_VorUnitHierarchy& unit);

} // namespace quill
