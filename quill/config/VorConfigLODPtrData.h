#pragma once

#include <quill/config/VorConfigLODData.h>
#include <quill/shapes/VorTessParams.h>

/// The value of an item of the levels of detail. It holds none itself: what it reads goes to the level that
/// the file is describing, and all levels are written at once. So reading it doesn't let the item be written.
class QUILL_API VorConfigLODPtrData : public VorConfigData {
  public:
    VorConfigLODPtrData(VorConfigLODData* levels, VorTessParams::TessParamOption option)
        : _levels(levels), _option(option) {}

  protected:
    ~VorConfigLODPtrData() override = default;
    template <class T> void set(const T& value);
    template <class T> int readNumber(VorParser* parser, const char* method);

    VorEntityPtr<VorConfigLODData> _levels;
    VorTessParams::TessParamOption _option;
};

/// Angles are degrees in the file.
class QUILL_API VorConfigLODFloatPtrData : public VorConfigLODPtrData {
  public:
    using VorConfigLODPtrData::VorConfigLODPtrData;
    int read(VorParser* parser) override;
};

class QUILL_API VorConfigLODIntPtrData : public VorConfigLODPtrData {
  public:
    using VorConfigLODPtrData::VorConfigLODPtrData;
    int read(VorParser* parser) override;
};

class QUILL_API VorConfigLODBoolPtrData : public VorConfigLODPtrData {
  public:
    using VorConfigLODPtrData::VorConfigLODPtrData;
    int read(VorParser* parser) override;
};

class QUILL_API VorConfigLODStringPtrData : public VorConfigLODPtrData {
  public:
    using VorConfigLODPtrData::VorConfigLODPtrData;
    int read(VorParser* parser) override;
};

/// Whether the chordal tolerance is relative. It counts only when each level says so itself.
class QUILL_API VorConfigLODChordalOptionPtrData : public VorConfigLODPtrData {
  public:
    using VorConfigLODPtrData::VorConfigLODPtrData;
    int read(VorParser* parser) override;
};
