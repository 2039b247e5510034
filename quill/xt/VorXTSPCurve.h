#pragma once

#include <quill/xt/VorXTCurve.h>

class VorXTSurface;

/// A curve that is given in the parameters of a surface.
class QUILL_API VorXTSPCurve : public VorXTCurve {
    VOR_CLASS(VorXTSPCurve, VorXTSPCURVE)
    VOR_XT_EQUALITY(VorXTSPCurve)

    int getInternals(VorXTSurface*& surface, VorXTCurve*& curve, int& error) const;
};
