#pragma once

#include <quill/brep/VorAnalyticCurve.h>

/// Says that a curve is a hyperbola; it holds no data.
class QUILL_API VorHyperbolaCurve : public VorAnalyticCurve {
    VOR_CLASS(VorHyperbolaCurve, VorHYPERBOLACURVE)

    void getInternals() const;
};
