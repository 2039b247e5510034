/*
 * Holds a floating-point setting in full double precision while in memory; it is 0 until set.
 */
#pragma once

#include <quill/config/VorConfigData.h>

/// A number. Files keep six digits of it.
class QUILL_API VorConfigFPData : public VorConfigData {
  public:
    VOR_CLASS_TYPE(VorConfigFPData, VorCONFIGFPDATA)

    VorConfigFPData() = default;

    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    double getValue() const;
    void setValue(double val);

  protected:
    // Protected, so instances have to come from new.
    ~VorConfigFPData() override = default;

  private:
    double _value = 0;
};
