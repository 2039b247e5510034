#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMIAnnotationOutline;

/// One piece of a text: a string or a symbol with its own look.
class QUILL_API VorPMITextItem : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITextItem, VorPMITEXTITEM)

    VOR_PROPERTY(String, VorString)
    VOR_PROPERTY(Format, VorPMIUserValueDataType)
    VOR_PROPERTY(Symbol, VorPMITextSymbol)
    VOR_PROPERTY(LineWeldSymbol, VorPMILineWeldSymbol)
    VOR_PROPERTY(LineWeldSupplementalSymbol, VorPMILineWeldSupplementalSymbol)
    VOR_PROPERTY(Font, VorString)
    VOR_PROPERTY(TextHeight, double)
    VOR_PROPERTY(TextAspect, double)
    VOR_PROPERTY(TextColour, VorString)
    VOR_PROPERTY(TextThickness, VorPMITextLineThickness)
    VOR_PROPERTY(Bold, int)
    VOR_PROPERTY(Italic, int)
    VOR_PROPERTY(ItalicAngle, double)
    VOR_PROPERTY(Strikethrough, VorPMIStrikethrough)
    VOR_PROPERTY(Subscript, VorPMISubscript)
    VOR_PROPERTY(Underline, VorPMIUnderline)
    VOR_PROPERTY(Justification, VorPMIJustification)
    VOR_PROPERTY(Language, VorString)
    VOR_PROPERTY(LineFactor, double)
    VOR_PROPERTY(SpaceFactor, double)
    VOR_WIDTH(TextLineWidth)
    VOR_MEMBER(Outline, VorPMIAnnotationOutline)
};
