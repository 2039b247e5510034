/*
 * Adds texts, numbers and flags to those of a discrete join. A getter's answer of 0 tells a force
 * or flag that was never set from one that was set to 0.
 */
#pragma once

#include <quill/features/VorDiscreteJoinFeature.h>

/// A spot weld.
class QUILL_API VorResistanceWeldFeature : public VorDiscreteJoinFeature {
    VOR_CLASS(VorResistanceWeldFeature, VorRESISTANCEWELDFEATURE)

    VOR_FEATURE_TEXT(GoverningMetalThickness)
    VOR_FEATURE_TEXT(MetalCombination)
    VOR_FEATURE_TEXT(SpotKPCJustification)
    VOR_FEATURE_TEXT(Stackup)
    VOR_FEATURE_TEXT(SymbolName)
    VOR_FEATURE_TEXT(WeldClass)
    VOR_FEATURE_VALUE(WeldForce, double)
    VOR_FEATURE_VALUE(Resistance, double)
    VOR_FEATURE_VALUE(Tolerance, unsigned int)
    VOR_FEATURE_VALUE(SpotDimensionalControl, int)
    VOR_FEATURE_VALUE(SpotKeyProductCharacteristic, int)
    VOR_FEATURE_VALUE(SpotProcessControl, int)
};
