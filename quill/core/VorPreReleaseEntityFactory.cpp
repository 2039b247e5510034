/*
 * Turns JT 10.8 on for the process: the core layer's version limit is brought up to it first, and
 * the flag is set only if that worked.
 */
#include <quill/core/VorPreReleaseEntityFactory.h>

#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/JtLib.h>

#include <utility>

using quill::lineEnd;
using quill::post;

unsigned short _VorPreReleaseEntityFactory::_preReleaseFeatureFlag = 0;

namespace {

bool raiseJtVersion() {
    unsigned major = 0, minor = 0;
    JtLib::getMaxJtVersion(major, minor);
    // Pairs compare the major number first: 10.8 and 11.0 pass, 9.9 and 10.6 go on to be raised. A
    // higher limit is never lowered.
    if (std::pair(major, minor) >= std::pair(10u, 8u)) return true;
    try {
        JtLib::setMaxJtVersion(10, 8);
        return true;
    } catch (const Jt::StdException&) { // somebody has started the core layer by itself
        return false;
    }
}

} // namespace

void _VorPreReleaseEntityFactory::enable(PreReleaseFeature feature) {
    // A repeated call ends here, so it posts no error even after init.
    if (feature != VorJT_VERSION_108 || enabled(feature)) return;
    if (VorEntityFactory::initCount() == 0 && raiseJtVersion())
        _preReleaseFeatureFlag |= VorJT_VERSION_108;
    else
        post(VorInfo::VorERROR, "_VorPreReleaseEntityFactory::enable", lineEnd,
             "Enabling JT v10.8 support can only be done before VorEntityFactory/JtLib::init", lineEnd);
}

void _VorPreReleaseEntityFactory::enableAll() { enable(VorJT_VERSION_108); }

void _VorPreReleaseEntityFactory::disable(PreReleaseFeature feature) {
    // Only the flag goes; the core layer's limit stays raised, and enabling again still needs an
    // init count of 0.
    if (feature == VorJT_VERSION_108) _preReleaseFeatureFlag = 0;
}

void _VorPreReleaseEntityFactory::preReleaseWarningMessage(const char* method, const char* className) {
    post(VorInfo::VorWARN, "\"", className, "::", method, "\"", lineEnd,
         "This method contains PreRelease functionality.", lineEnd,
         "Please call VorPreReleaseEntityFactory::enable() at beginning of application.", lineEnd);
}
