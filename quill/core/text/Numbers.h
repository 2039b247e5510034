#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <cstdint>
#include <sstream>
#include <vector>

// Numbers in texts: read and written with "." as decimal point, whatever locale the host has set.

namespace quill {

/// The C library's functions read and write numbers in the "C" form while it lives, on this thread only.
class NumericLocaleGuard {
  public:
    NumericLocaleGuard();
    ~NumericLocaleGuard();
    NumericLocaleGuard(const NumericLocaleGuard&) = delete;
    NumericLocaleGuard& operator=(const NumericLocaleGuard&) = delete;

  private:
    void* _previous;
};

// The number must take up the whole text; only blanks before it are allowed. Base 0 reads "0x1A" as
// hexadecimal and "010" as ten. On failure the signed integers become -1 (0 for an empty text), all others 0.
bool parseInt(const JtString& text, int& out, int base = 0);
bool parseInt64(const JtString& text, std::int64_t& out, int base = 0);
bool parseUnsigned(const JtString& text, unsigned& out);
bool parseDouble(const JtString& text, double& out);
bool parseFloat(const JtString& text, float& out);

// Lists drop the pieces that are no number, and the integer lists drop negative numbers too; false when
// nothing is left.
bool parseIntList(const JtString& text, const JtString& separator, std::vector<int>& out);
bool parseInt64List(const JtString& text, const JtString& separator, std::vector<std::int64_t>& out);
bool parseDoubleList(const JtString& text, const JtString& separator, std::vector<double>& out);
bool parseFloatList(const JtString& text, const JtString& separator, std::vector<float>& out);

/// A string stream that writes and reads numbers in the "C" form.
class vorencodingstream : public std::stringstream {
  public:
    explicit vorencodingstream(std::ios_base::openmode mode = std::ios_base::in | std::ios_base::out);
    explicit vorencodingstream(const char* initialText);
};

/// Reverses the bytes of each element in place.
void byteSwapElements(unsigned char* data, std::size_t elementSize, std::size_t count);

} // namespace quill
