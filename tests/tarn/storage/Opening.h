/*
 * Makes storage locations from paths and opens partitions there; the result stays null unless
 * openPartition sets it.
 */
#pragma once

#include "Samples.h"

#include <Folder.h>

namespace samples {

inline SharedPtr<JtFSStorageLocation> at(const fs::path& path) {
    return make<JtFSStorageLocation>(JtString(path.c_str()));
}
inline SharedPtr<JtPartition> open(const fs::path& path) {
    SharedPtr<JtPartition> partition;
    JtErrorState::clearError();
    JtPartition::openPartition(at(path), nullptr, partition);
    return partition;
}

} // namespace samples
