/*
 * Keeps the features in use as one bit mask that callers add to and take from.
 */
#include <quill/core/environment/_VorJtVersionContent.h>

#include <quill/core/Message.h>

_VorJtVersionContent quill::versionContent;

namespace {

constexpr std::uint64_t knownFeatures = 0x7FFFFFFCFF; // bits 0 to 38 without 8 and 9

bool areKnown(std::uint64_t features, const char* heading) {
    // One known bit is enough: 0x100 alone is refused with a warning, while 0x101 passes and the
    // caller applies both bits.
    if (features & knownFeatures) return true;
    quill::post(VorInfo::VorWARN, heading, "invalid feature(s) specified\n");
    return false;
}

} // namespace

int _VorJtVersionContent::setFeatureOptions(std::uint64_t features) {
    if (!areKnown(features, "VorJtVersionContent::setFeatureOptions\n")) return 0;
    _features |= features;
    return 1;
}

int _VorJtVersionContent::unsetFeatureFlag(std::uint64_t features) {
    if (!areKnown(features, "_VorJtVersionContent::unsetFeatureFlag\n")) return 0;
    _features &= ~features;
    return 1;
}
