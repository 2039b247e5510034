#pragma once

#include <quill/attributes/VorAttrib.h>

/// An image at a fixed place of the screen, such as a watermark.
class QUILL_API VorImageStamp : public VorAttrib {
    VOR_CLASS(VorImageStamp, VorIMAGESTAMP)

    VOR_ENUM(VorScreenPosition, VorSCREENPOSITION_TOP_LEFT = 1, VorSCREENPOSITION_TOP_CENTER,
             VorSCREENPOSITION_TOP_RIGHT, VorSCREENPOSITION_MID_LEFT, VorSCREENPOSITION_MID_CENTER,
             VorSCREENPOSITION_MID_RIGHT, VorSCREENPOSITION_BOTTOM_LEFT, VorSCREENPOSITION_BOTTOM_CENTER,
             VorSCREENPOSITION_BOTTOM_RIGHT)

    int getDPI(int& nXDPI, int& nYDPI) const;
    int setDPI(int nXDPI, int nYDPI); ///< both above 0
    int getScreenPosition(VorScreenPosition& nPosition) const;
    int
    setScreenPosition(VorScreenPosition nPosition); ///< always answers 1; an unknown position changes nothing
};
