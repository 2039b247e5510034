#pragma once

#include <quill/features/VorSurfaceAddFeature.h>

/// An area that is filled with adhesive.
class QUILL_API VorAdhesiveFillFeature : public VorSurfaceAddFeature {
    VOR_CLASS(VorAdhesiveFillFeature, VorADHESIVEFILLFEATURE)

    VOR_FEATURE_VALUE(Length, double)
};
