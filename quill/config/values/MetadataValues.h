#pragma once

#include <quill/config/VorConfigAddPropToData.h>

/// The keys of the property filter. In a file each has a line of its own.
class VorConfigMetadataKeyData : public VorConfigData {
  public:
    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;
};

namespace quill {
/// A file may end between the key and the value of a property. The next one begins with a key.
void forgetHalfProperty();
} // namespace quill
