#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMIAnnotationOutlineStyle;

/// The frame around an annotation, a text or a part of a table.
class QUILL_API VorPMIAnnotationOutline : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIAnnotationOutline, VorPMIANNOTATIONOUTLINE)

    VOR_PROPERTY(Type, VorPMITextOutlineType)
    VOR_PROPERTY(Colour, VorString)
    VOR_PROPERTY(Style, VorPMILineStyle)
    VOR_PROPERTY(Thickness, VorPMITextLineThickness)
    VOR_WIDTH(Width)
    VOR_PROPERTY(DoubleOffset, double)
    VOR_PROPERTY(Visible, int)
    VOR_PROPERTY(FillColour, VorString)
    VOR_PROPERTY(Filled, int)
    VOR_POINT(Origin)
    VOR_POINT(Direction)
    VOR_PROPERTY(OutlineHeight, double)
    VOR_PROPERTY(OutlineWidth, double)

    // Sides that look otherwise
    VOR_MEMBER(Top, VorPMIAnnotationOutlineStyle)
    VOR_MEMBER(Bottom, VorPMIAnnotationOutlineStyle)
    VOR_MEMBER(Left, VorPMIAnnotationOutlineStyle)
    VOR_MEMBER(Right, VorPMIAnnotationOutlineStyle)
};
