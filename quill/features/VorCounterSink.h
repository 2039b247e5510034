#pragma once

#include <quill/features/VorHoleElement.h>

/// A conical widening of a hole.
class QUILL_API VorCounterSink : public VorHoleElement {
    VOR_CLASS(VorCounterSink, VorCOUNTERSINK)

    VOR_FEATURE_VALUE(Diameter, double)
    VOR_FEATURE_VALUE(Length, double)
    VOR_FEATURE_VALUE(Angle, double) ///< 0 to pi/2
};
