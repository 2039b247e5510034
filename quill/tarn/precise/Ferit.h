#pragma once

#include <quill/tarn/base/JtBase.h>

#include <cstdint>
#include <optional>
#include <vector>

namespace Jt {

/// STT data: a packed form of exact geometry that is handed on as it came.
class Ferit : public JtBase {
  public:
    JT_TYPE(Ferit, JtBase)
    int numEntries() const { return entries; }

    std::vector<std::uint8_t> bytes;
    int entries = 0;
    /// Two sets of flags, one flag an entry, that tell which checksums are there. A set may be absent or
    /// short.
    std::optional<std::vector<bool>> checksums[2];
};

} // namespace Jt
