#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMITextItem;

/// The look of a text, without the text.
class QUILL_API VorPMITextFormat : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITextFormat, VorPMITEXTFORMAT)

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

    /// The runs of the text. An item without a string is one for a symbol.
    int addItem(VorPMITextItem*& item, const VorString& string, VorPMIPropertyVisibility visibility);
    int numItem(int& number) const;
    int getItem(int index, VorPMITextItem*& item) const;
    int unsetItem(int index);
};
