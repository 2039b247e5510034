#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMIAnnotationOutline;

/// What the columns, rows and cells of a table have in common.
class QUILL_API VorPMITableMember : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITableMember, VorPMITABLEMEMBER)

    VOR_PROPERTY(Number, unsigned) ///< of its row or column in the table
    VOR_PROPERTY(Blanked, int)
    VOR_PROPERTY(Bold, int)
    VOR_PROPERTY(Italic, int)
    VOR_PROPERTY(CommaAsDecimal, int)
    VOR_PROPERTY(Font, VorString)
    VOR_PROPERTY(Language, VorString)
    VOR_PROPERTY(TextColour, VorString)
    VOR_PROPERTY(SymbolColour, VorString)
    VOR_PROPERTY(TextHeight, double)
    VOR_PROPERTY(TextAspect, double)
    VOR_PROPERTY(ItalicAngle, double)
    VOR_PROPERTY(SpaceFactor, double)
    VOR_PROPERTY(LineFactor, double)
    VOR_POINT(TextOrigin)
    VOR_POINT(TextDirection)
    VOR_PROPERTY(TextThickness, VorPMITextLineThickness)
    VOR_PROPERTY(Justification, VorPMIJustification)
    VOR_PROPERTY(Strikethrough, VorPMIStrikethrough)
    VOR_PROPERTY(Subscript, VorPMISubscript)
    VOR_PROPERTY(Underline, VorPMIUnderline)
    VOR_WIDTH(TextLineWidth)
    VOR_MEMBER(Outline, VorPMIAnnotationOutline)
};
