#pragma once

#include <quill/advprim/VorAdvPrimCurveList.h>

/// An open chain that is extruded or revolved.
class QUILL_API VorAdvPrimProfile : public VorAdvPrimCurveList {
    VOR_CLASS(VorAdvPrimProfile, VorADVPRIMPROFILE)
};
