#pragma once

#include <quill/brep/VorAnalyticCurve.h>

/// Says that a curve is a parabola; it holds no data.
class QUILL_API VorParabolaCurve : public VorAnalyticCurve {
    VOR_CLASS(VorParabolaCurve, VorPARABOLACURVE)

    void getInternals() const;
};
