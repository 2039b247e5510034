#pragma once

#include <quill/export/ExportOptions.h>

#include <cstdint>

class JtPartition;

namespace quill {

struct JtVersion {
    int major = 0, minor = 0;
    auto operator<=>(const JtVersion&) const = default;
};

/// The lowest version that holds all these features, 9.0 at least.
JtVersion minimumVersion(std::uint64_t features);

/// Chooses the version in which the core layer writes the next file, from the options and from the features
/// marked in versionContent; warns of each feature that the chosen version can't hold. The partition may be
/// null.
void setJtPartitionVersion(const ExportOptions& options, JtPartition* partition, bool resetContent);

} // namespace quill
