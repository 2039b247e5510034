#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

/// The look of one side of an outline.
class QUILL_API VorPMIAnnotationOutlineStyle : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIAnnotationOutlineStyle, VorPMIANNOTATIONOUTLINESTYLE)

    VOR_PROPERTY(Colour, VorString)
    VOR_PROPERTY(Style, VorPMILineStyle)
    VOR_PROPERTY(Thickness, VorPMITextLineThickness)
    VOR_WIDTH(Width)
};
