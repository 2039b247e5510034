#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// A symbol of the host's own.
class QUILL_API VorPMIUserDefinedSymbol : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIUserDefinedSymbol, VorPMIUSERDEFINEDSYMBOL)

    VOR_PROPERTY(Filename, VorString)
    VOR_PROPERTY(LineStyle, VorPMILineStyle)
    VOR_PROPERTY(Scale, double)

    // Texts with a place of their own
    VOR_ITEMS(UserDefinedSymbolText, UserDefinedSymbolText)
    VOR_ITEM_POINT(UserDefinedSymbolTextOrigin)
    VOR_ITEM_POINT(UserDefinedSymbolTextDirection)
    VOR_ITEM_MEMBER(UserDefinedSymbolTextText, VorPMIText)

    /// Which kind of the file format the annotation is saved as; any code, of which 16 bits are kept.
    int setPMIType(int type, const VorString& name);
    int setParentPMIType(int type, const VorString& name);
};
