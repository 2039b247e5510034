#pragma once

#include <quill/core/VorApi.h>

/// Switches features on that are offered before they are final. Call it before the first
/// VorEntityFactory::init; what is on stays on for the whole process.
class QUILL_API _VorPreReleaseEntityFactory {
  public:
    enum PreReleaseFeature : int { VorJT_VERSION_108 = 1 }; ///< files of JT version 10.8

    static void enable(PreReleaseFeature feature);
    static void enableAll();
    static void disable(PreReleaseFeature feature);
    static int enabled(PreReleaseFeature feature) { return _preReleaseFeatureFlag & feature; } ///< 0 when off

    /// What a method posts that was asked for a feature that is off.
    static void preReleaseWarningMessage(const char* method, const char* className);

  private:
    static unsigned short _preReleaseFeatureFlag;
};
