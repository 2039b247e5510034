#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/core/VorString.h>

/// A text, in double quotes in a file. It can't hold double quotes itself.
class QUILL_API VorConfigStringData : public VorConfigData {
  public:
    VOR_CLASS_TYPE(VorConfigStringData, VorCONFIGSTRINGDATA)

    VorConfigStringData() = default;

    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    const VorString& getValue() const;
    void setValue(const VorString& val);

  protected:
    ~VorConfigStringData() override = default;

  private:
    VorString _value;
};
