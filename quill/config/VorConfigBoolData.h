/*
 * Holds a yes-or-no setting as an int, which is 0 until it is set.
 */
#pragma once

#include <quill/config/VorConfigData.h>

/// "true" or "false" in a file.
class QUILL_API VorConfigBoolData : public VorConfigData {
  public:
    VOR_CLASS_TYPE(VorConfigBoolData, VorCONFIGBOOLDATA)

    VorConfigBoolData() = default;

    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    int getValue() const;
    void setValue(int val);

  protected:
    // Protected, so holders outside can't delete it or put it on the stack.
    ~VorConfigBoolData() override = default;

  private:
    int _value = 0;
};
