/*
 * Adds to a feature what is measured, where, and two further values. The enum's unset value is -1,
 * so the kinds count from 0 for a surface to 5 for a hem.
 */
#pragma once

#include <quill/features/VorFeature.h>

/// A place at which a part is measured.
class QUILL_API VorMeasurementLocatorFeature : public VorFeature {
    VOR_CLASS(VorMeasurementLocatorFeature, VorMEASUREMENTLOCATORFEATURE)

    VOR_ENUM(VorMeasurementType, VorMEASUREMENTTYPE_UNSET = -1, VorMEASUREMENTTYPE_SURFACE,
             VorMEASUREMENTTYPE_TRIM, VorMEASUREMENTTYPE_HOLE, VorMEASUREMENTTYPE_SLOT,
             VorMEASUREMENTTYPE_STUD, VorMEASUREMENTTYPE_HEM)

    VOR_FEATURE_VALUE(MeasurementType, VorMeasurementType) ///< not VorMEASUREMENTTYPE_UNSET
    VOR_FEATURE_MATRIX(Transform)
    VOR_FEATURE_VALUE(Associative, int)
    VOR_FEATURE_VALUE(NumberOfSheetsJoined, unsigned int)
};
