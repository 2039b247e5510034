#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMIAnnotationOutline;
class VorPMITextItem;

#define VOR_TEXT_ITEM(Stem, T)                                                                               \
    int getItem##Stem(int index, T& value) const;                                                            \
    int setItem##Stem(int index, quill::Arg<T> value);                                                       \
    int unsetItem##Stem(int index);

/// A text of an annotation: its items, and the look that they have unless they say otherwise.
class QUILL_API VorPMIText : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIText, VorPMITEXT)

    VOR_PROPERTY(Name, VorString)
    VOR_PROPERTY(Orientation, VorPMITextOrientationType)
    VOR_PROPERTY(MaxExtend, int)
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

    /// The runs of the text. An item without a string is one for a symbol.
    int addItem(VorPMITextItem*& item, const VorString& string, VorPMIPropertyVisibility visibility);
    int addItem(const VorString& string);
    int numItem(int& number) const;
    int getItem(int index, VorPMITextItem*& item) const;
    int unsetItem(int index);

    // The calls of an item, by its index. Strings and symbols are set visible, all else hidden.
    VOR_TEXT_ITEM(String, VorString)
    VOR_TEXT_ITEM(Format, VorPMIUserValueDataType)
    VOR_TEXT_ITEM(Symbol, VorPMITextSymbol)
    VOR_TEXT_ITEM(Font, VorString)
    VOR_TEXT_ITEM(TextHeight, double)
    VOR_TEXT_ITEM(TextAspect, double)
    VOR_TEXT_ITEM(TextColour, VorString)
    VOR_TEXT_ITEM(TextThickness, VorPMITextLineThickness)
    VOR_TEXT_ITEM(Bold, int)
    VOR_TEXT_ITEM(Italic, int)
    VOR_TEXT_ITEM(ItalicAngle, double)
    VOR_TEXT_ITEM(Strikethrough, VorPMIStrikethrough)
    VOR_TEXT_ITEM(Subscript, VorPMISubscript)
    VOR_TEXT_ITEM(Underline, VorPMIUnderline)
    VOR_TEXT_ITEM(Justification, VorPMIJustification)
    VOR_TEXT_ITEM(Language, VorString)
    VOR_TEXT_ITEM(LineFactor, double)
    VOR_TEXT_ITEM(SpaceFactor, double)
    VOR_TEXT_ITEM(TextLineWidth, VorString)
    int getItemTextLineWidth(int index, VorWidthMeasurementType unit, double& width) const;
    int setItemTextLineWidth(int index, VorWidthMeasurementType unit, double width);
    VOR_ITEM_MEMBER(ItemOutline, VorPMIAnnotationOutline)
};

#undef VOR_TEXT_ITEM
