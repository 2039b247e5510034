#pragma once

#include <quill/advprim/VorAdvPrimCurveList.h>

/// The boundary of an area, or a hole in it. It has to be closed by the time that it is used.
class QUILL_API VorAdvPrimLoop : public VorAdvPrimCurveList {
    VOR_CLASS(VorAdvPrimLoop, VorADVPRIMLOOP)
};
