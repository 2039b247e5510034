#pragma once

#include <quill/features/VorFeature.h>

/// Material that is laid onto a surface. Only its two derived classes can be made.
class QUILL_API VorSurfaceAddFeature : public VorFeature {
    VOR_CLASS(VorSurfaceAddFeature, VorSURFACEADDFEATURE)

    VOR_FEATURE_VALUE(Thickness, double)
    VOR_FEATURE_VALUE(Volume, double)
};
