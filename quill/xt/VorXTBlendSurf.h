#pragma once

#include <quill/xt/VorXTSurface.h>

/// A rounding between two surfaces. It can't be created, and is read through its NURBS form.
class QUILL_API VorXTBlendSurf : public VorXTSurface {
    VOR_CLASS(VorXTBlendSurf, VorXTBLENDSURF)
    VOR_XT_EQUALITY(VorXTBlendSurf)
};
