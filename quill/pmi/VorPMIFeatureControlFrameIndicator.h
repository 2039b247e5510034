/*
 * Joins an indicator's kind and symbol to a datum group of its own, the same type that the frame
 * uses for its datums.
 */
#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMIFeatureControlFrameDatumGroup;

/// A plane or direction indicator beside a tolerance compartment.
class QUILL_API VorPMIFeatureControlFrameIndicator : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIFeatureControlFrameIndicator, VorPMIFEATURECONTROLFRAMEINDICATOR)

    VOR_PROPERTY(Type, VorPMIFCFIndicator)
    VOR_PROPERTY(Symbol, VorPMIFCFIndicatorSymbol)
    VOR_MEMBER(DatumGroup, VorPMIFeatureControlFrameDatumGroup)
};
