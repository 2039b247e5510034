#pragma once

#include <quill/config/VorConfigData.h>

/// A whole number, or the number of an option.
class QUILL_API VorConfigIntData : public VorConfigData {
  public:
    VOR_CLASS_TYPE(VorConfigIntData, VorCONFIGINTDATA)

    VorConfigIntData() = default;

    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    int getValue() const;
    void setValue(int val);

  protected:
    ~VorConfigIntData() override = default;

  private:
    int _value = 0;
};
