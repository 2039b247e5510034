/*
 * Adds two values to the thickness and volume of the base: which of four surfacings, numbered 0 to
 * 3, and the process as text.
 */
#pragma once

#include <quill/features/VorSurfaceAddFeature.h>

/// A layer that is welded on.
class QUILL_API VorSurfaceWeldFeature : public VorSurfaceAddFeature {
    VOR_CLASS(VorSurfaceWeldFeature, VorSURFACEWELDFEATURE)

    VOR_ENUM(VorSurfacing, VorSURFACING_UNSET = -1, VorSURFACING_BUILDUP, VorSURFACING_BUTTERING,
             VorSURFACING_CLADDING, VorSURFACING_HARDFACING)

    VOR_FEATURE_VALUE(SurfacingType, VorSurfacing) ///< not VorSURFACING_UNSET
    VOR_FEATURE_TEXT(WeldProcess)
};
