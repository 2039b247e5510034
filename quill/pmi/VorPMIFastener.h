/*
 * Builds the fastener annotation out of macro lines: single values, points, depths and diameters
 * that come as lists of numbers, and text members. Nothing is written by hand here, so a change of
 * behaviour belongs in the macros or in VorPMIAnnotation.
 */
#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// A bolt, rivet or other fastener at a position.
class QUILL_API VorPMIFastener : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIFastener, VorPMIFASTENER)

    VOR_POINT(AxisDirection)
    VOR_PROPERTY(Counterbored, int)
    VOR_PROPERTY(DisplayType, VorPMIDisplayType)
    VOR_PROPERTY(FastenerSubType, VorString)
    VOR_POINT(IndexDirection)
    VOR_POINT(OptDirection)
    VOR_POINT(Position)
    VOR_PROPERTY(Precision, int)
    VOR_PROPERTY(SymbolType, VorString)
    VOR_PROPERTY(Threaded, int)
    VOR_PROPERTY(Type, VorString)
    VOR_VALUES(Depth, Depths, double, int)
    VOR_VALUES(Diameter, Diameters, double, int)
    VOR_MEMBER(GeneralText, VorPMIText)
    VOR_MEMBERS(CoordinatedEntity, VorPMIText, int)
};
