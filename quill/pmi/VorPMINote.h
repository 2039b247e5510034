#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// Free text.
class QUILL_API VorPMINote : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMINote, VorPMINOTE)

    VOR_PROPERTY(AllAround, int)
    VOR_PROPERTY(AllOver, int)
    VOR_PROPERTY(Category, VorString)
    VOR_PROPERTY(DatumOnLeader, VorPMIDatumOnLeader)
    VOR_PROPERTY(DisplayType, VorPMIDisplayType)
    VOR_PROPERTY(Identifier, VorString)
    VOR_PROPERTY(Revision, VorString)
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
    VOR_MEMBERS(Text, VorPMIText, int)
    VOR_MEMBERS(AltText, VorPMIText, int)

    // Texts with a place of their own
    VOR_ITEMS(NoteText, NoteText)
    VOR_ITEM_POINT(NoteTextOrigin)
    VOR_ITEM_POINT(NoteTextDirection)
    VOR_ITEM_MEMBER(NoteTextText, VorPMIText)

    /// Which kind of the file format the annotation is saved as: 256, 257, 258 or 777.
    int setPMIType(int type, const VorString& name);
};
