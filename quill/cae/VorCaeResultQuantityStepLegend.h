#pragma once

#include <quill/cae/VorCaeResultQuantityArray.h>

/// How values are shown. A local legend has the scale of an array in a step; the one global legend has what
/// holds for the whole simulation. Legends belong to VorCaeManager and never change. Arrays that come out are
/// the caller's (VorEntityFactory::deleteMemory); a colour ramp is red, green and blue in turn, from 0 to 1.
class QUILL_API VorCaeResultQuantityStepLegend : public VorEntity {
    VOR_CLASS(VorCaeResultQuantityStepLegend, VorCAERESULTQUANTITYSTEPLEGEND)

    VOR_ENUM(VorCaeResultQuantityStepLegendScale, VorCAE_SCALE_NONE, VorCAE_SCALE_LINEAR, VorCAE_SCALE_CUSTOM)

    int isGlobal() const;

    /// Of a local legend; 0 for the global one
    int getInternals(VorCaeResultQuantityStepLegendScale& scale, double*& colorRampArray, int& numRampVals,
                     VorString& description, double*& customInterpolArray, int& numCustomVals,
                     double& minLegendVal, double& maxLegendVal) const;
    /// Of the global legend; 0 for a local one
    int getInternals(double*& colorRampArray, int& numRampVals, double& deformScaleFactor,
                     double& arrowScaleFactor, int& pointSize) const;
    /// Of either. Legends have no result type and no location: these two stay as they come.
    int getInternals(VorCaeResultQuantityStepLegendScale& scale, double*& customInterpolArray,
                     int& numCustomVals, double& minLegendVal, double& maxLegendVal, double*& colorRampArray,
                     int& numRampVals, VorString& resultType, VorString& description,
                     VorCaeResultQuantityArray::VorCaeResultQuantityArrayLocation& resultLocation,
                     int& isGlobal, double& deformScaleFactor, double& arrowScaleFactor,
                     int& pointSize) const;
};
