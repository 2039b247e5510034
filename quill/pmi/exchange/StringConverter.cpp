/*
 * Puts a forgiving converter in the place of the global one for PMI texts for as long as a scope
 * lives. The converter checks its ranges, tries the conversion it inherits, and only when that
 * fails copies the text unit by unit as ASCII and reports it: to the list of import faults when
 * reading, as a PMI string fault when writing.
 */
#include <quill/pmi/exchange/StringConverter.h>

#include <quill/core/Faults.h>
#include <quill/core/environment/ExportState.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>
#include <string>
#include <type_traits>
#include <utility>

namespace quill::pmi {
namespace {

using Unit = JtString::Unit;

// A destination of two nulls asks only for the length. Any other must have room for at least one
// unit, because the closing zero is written even for an empty source.
template <class To, class From> bool areRanges(To* dstBegin, To* dstEnd, From* srcBegin, From* srcEnd) {
    const bool measure = !dstBegin && !dstEnd;
    if ((measure || (dstBegin && dstBegin < dstEnd)) && srcBegin <= srcEnd && (srcBegin || !srcEnd))
        return true;
    Jt::throwStdError(JtARGUMENT);
    return false;
}

/// Answers the length. The text always ends in a zero, inside the destination.
template <class To, class From>
int constrain(To* dstBegin, To* dstEnd, const From* srcBegin, const From* srcEnd) {
    JtErrorState::clearError();
    // A zero that ends the source isn't part of the length, and the destination gets its own.
    if (srcEnd > srcBegin && srcEnd[-1] == 0) --srcEnd;
    if (!dstBegin) return int(srcEnd - srcBegin);
    // One unit is kept for the zero: 10 units into a destination of 4 give 3 and the zero.
    const auto length = std::min(srcEnd - srcBegin, dstEnd - dstBegin - 1);
    *std::transform(srcBegin, srcBegin + length, dstBegin, [](From unit) {
        // Where char is signed, a byte such as 0xE9 is negative and would pass for ASCII without
        // the cast. Each unit is replaced by itself, so a character of two bytes becomes two
        // underscores.
        return std::make_unsigned_t<From>(unit) < 128 ? To(unit) : To('_');
    }) = 0;
    return int(length);
}

class _JtVorPMIStringTableConverter final : public Jt::UCS2ConvLOCALE {
  public:
    explicit _JtVorPMIStringTableConverter(VorEntityList* importFaults) : _importFaults(importFaults) {}

    bool MBStoUCS2(Unit* dstBegin, Unit* dstEnd, const char* srcBegin, const char* srcEnd,
                   int& length) override {
        if (!areRanges(dstBegin, dstEnd, srcBegin, srcEnd)) return false;
        if (UCS2ConvLOCALE::MBStoUCS2(dstBegin, dstEnd, srcBegin, srcEnd, length)) return true;
        length = constrain(dstBegin, dstEnd, srcBegin, srcEnd);
        // Measuring reports nothing, so a caller that measures and then converts causes one
        // report.
        if (!dstBegin) return true;
        addFault(
            _importFaults,
            {VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
            "Unrecognised multi-byte encoded string in file, ascii constrained version loaded into memory.");
        post(
            VorInfo::VorWARN, "VorCADImporter::import( ).\n",
            "Unrecognised multi-byte encoded content in file, ascii constrained version loaded into memory.");
        return true;
    }

    bool UCS2toMBS(char* dstBegin, char* dstEnd, const Unit* srcBegin, const Unit* srcEnd,
                   int& length) override {
        if (!areRanges(dstBegin, dstEnd, srcBegin, srcEnd)) return false;
        if (UCS2ConvLOCALE::UCS2toMBS(dstBegin, dstEnd, srcBegin, srcEnd, length)) return true;
        length = constrain(dstBegin, dstEnd, srcBegin, srcEnd);
        if (dstBegin)
            registerPMIStringFault(JtString(srcBegin, length), std::string(dstBegin, dstBegin + length));
        return true;
    }

  private:
    // A bare pointer that isn't owned: the list must live as long as conversions can happen.
    VorEntityList* const _importFaults;
};

} // namespace

StringConverterScope::StringConverterScope(bool enable, VorEntityList* importFaults) {
    if (enable)
        _before = std::exchange(PMIDataManager::s_pUCS2Converter,
                                Jt::make<_JtVorPMIStringTableConverter>(importFaults));
}

StringConverterScope::~StringConverterScope() {
    // Puts back what the constructor found, so nested scopes have to end in reverse order.
    if (_before) PMIDataManager::s_pUCS2Converter = _before;
}

} // namespace quill::pmi
