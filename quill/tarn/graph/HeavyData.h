#pragma once

#include <quill/tarn/base/JtBase.h>

namespace Jt {

/// Data that still lie packed in the file they came from, or in memory since that file was closed.
class PackedData : public RefCounted {
  public:
    /// The data, read and checked; raises when they can't be had.
    virtual SharedPtr<JtBase> load() const = 0;
};

/// Something heavy that a node carries: given by a caller, or read when it is asked for.
class HeavyData {
  public:
    HeavyData();
    HeavyData(const HeavyData&);
    HeavyData& operator=(const HeavyData&);
    ~HeavyData();

    bool have() const { return _value || _packed; }
    bool loaded() const { return bool(_value); }
    /// Reads it now, if need be. False, with the error state set, when it can't be had.
    bool ensure() const;
    const SharedPtr<JtBase>& value() const { return _value; } ///< null until it was read
    void set(const SharedPtr<JtBase>& value);
    void setPacked(const SharedPtr<const PackedData>& packed);
    const SharedPtr<const PackedData>& packed() const { return _packed; }
    /// Drops the unpacked form; what a caller gave is gone for good.
    void unload() { _value.reset(); }

  private:
    mutable SharedPtr<JtBase> _value;
    SharedPtr<const PackedData> _packed;
};

} // namespace Jt
