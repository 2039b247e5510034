#pragma once

#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

namespace Jt {

/// Converts text between UTF-16 and bytes. Without a destination (both ends null) it only measures. A closing
/// zero in the source is converted but not counted in the length. Text that can't be converted, and a
/// destination that is too short, answer false and set the error state.
class UCS2Converter : public RefCounted {
  public:
    virtual bool MBStoUCS2(JtString::Unit* dstBegin, JtString::Unit* dstEnd, const char* srcBegin,
                           const char* srcEnd, int& length) = 0;
    virtual bool UCS2toMBS(char* dstBegin, char* dstEnd, const JtString::Unit* srcBegin,
                           const JtString::Unit* srcEnd, int& length) = 0;
};

class UCS2ConvUTF8 : public UCS2Converter {
  public:
    bool MBStoUCS2(JtString::Unit* dstBegin, JtString::Unit* dstEnd, const char* srcBegin, const char* srcEnd,
                   int& length) override;
    bool UCS2toMBS(char* dstBegin, char* dstEnd, const JtString::Unit* srcBegin, const JtString::Unit* srcEnd,
                   int& length) override;
};

/// The text form of the system, which is UTF-8.
class UCS2ConvLOCALE : public UCS2ConvUTF8 {};

} // namespace Jt
