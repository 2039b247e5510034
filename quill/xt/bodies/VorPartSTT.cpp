/*
 * Generates the STT of a part from its XT bodies, keeps it in _stt and checks whether its
 * checksums are complete. Each problem goes both into the fault list and to the log through warn.
 */
#include <quill/core/Faults.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>
#include <quill/marbel/Bridge.h>

using namespace quill;

namespace {

void warn(_VorPart& part, VorEntityList* faults, const char* heading, const char* text) {
    addFault(faults, {VorFault::VorSTT_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
             text, &part, part.name());
    post(VorInfo::VorWARN, heading, text, "\n");
}

} // namespace

int VorPart::hasSTT() const {
    Call call(this, className, "hasSTT");
    return call.status(bool(_VorPart::cast(this)->_stt));
}

// A failed generation also drops the STT that was there before. A lacking checksum only warns and
// doesn't change the answer.
int _VorPart::generateSTT(VorEntityList* faults) {
    const char* const heading = "VorPart::generateSTT. ";
    if (!_xtBrep)
        return warn(*this, faults, heading, "Failed to generate STT. VorPart does not have XTBrep body."), 0;
    JtVec<int> brepFaults;
    _stt = Jt::FeritXtUtil::GenerateFeritFromXTBrep(_xtBrep.get(), {1, 1}, brepFaults, true);
    if (!_stt) return warn(*this, faults, heading, "STT generation from XTBrep produced NULL pointer."), 0;
    checkSTTChecksums(faults, true);
    return 1;
}

// Four entries need three checksums, one entry or none needs zero; the max keeps the subtraction
// from going below that.
bool _VorPart::checkSTTChecksums(VorEntityList* faults, bool report) {
    // The last entry needs none.
    const std::size_t needed = _stt ? std::max(_stt->numEntries(), 1) - 1 : 0;
    // The size is tested first, so that the search stays within the set.
    const auto hasAll = [&](const std::optional<std::vector<bool>>& set) {
        return set && set->size() >= needed &&
               std::find(set->begin(), set->begin() + needed, false) == set->begin() + needed;
    };
    // Without an _stt needed is 0, and _stt isn't touched.
    if (!needed || std::ranges::all_of(_stt->checksums, hasAll)) return true;
    if (report)
        warn(*this, faults, "VorCADExporter::exportJt(). ", "STT generation is missing expected checksum.");
    return false;
}
