#pragma once

#include <quill/xt/VorXTCurve.h>

/// Where two surfaces meet. It can't be created, and is read through its NURBS form.
class QUILL_API VorXTICurve : public VorXTCurve {
    VOR_CLASS(VorXTICurve, VorXTICURVE)
    VOR_XT_EQUALITY(VorXTICurve)
};
