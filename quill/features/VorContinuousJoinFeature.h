#pragma once

#include <quill/features/VorFeature.h>

/// A seam along a path, such as a bead of adhesive.
class QUILL_API VorContinuousJoinFeature : public VorFeature {
    VOR_CLASS(VorContinuousJoinFeature, VorCONTINUOUSJOINFEATURE)

    VOR_FEATURE_VALUE(Length, double)
    VOR_FEATURE_VALUE(Volume, double)
};
