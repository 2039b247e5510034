#pragma once

#include <quill/hierarchy/nodes/LoadState.h>

class _VorUnitHierarchy;

namespace quill {

/// Reads the PMI and the features that an import left for later. False when they can't be had.
bool loadPendingPMI(_VorUnitHierarchy& unit);
/// Which of both an import has left out: LoadState::PMI, LoadState::FEATURES. It may look into the file.
unsigned annotationsLeftOut(const LoadState::LeftOut& leftOut);

} // namespace quill
