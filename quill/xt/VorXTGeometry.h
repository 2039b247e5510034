#pragma once

#include <quill/xt/VorXTEntity.h>

/// Points, curves and surfaces. Their values never change: attach a new one in place of the old.
class QUILL_API VorXTGeometry : public VorXTEntity {
    VOR_CLASS(VorXTGeometry, VorXTGEOMETRY)
    VOR_XT_EQUALITY(VorXTGeometry)

    VOR_ENUM(ContinuityType, C1 = 23150, C2, C3, G1, G2, G3)
};
