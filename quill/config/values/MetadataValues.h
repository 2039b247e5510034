#pragma once

#include <quill/config/VorConfigAddPropToData.h>
#include <quill/tarn/base/text/JtString.h>

#include <vector>

/// Keys for the property filter, as that has them. In a file each has a line of its own.
class VorConfigMetadataKeyData : public VorConfigData {
  public:
    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    std::vector<JtString> keys;
};

namespace quill {
/// A file may end between the key and the value of a property. The next one begins with a key.
void forgetHalfProperty();
} // namespace quill
