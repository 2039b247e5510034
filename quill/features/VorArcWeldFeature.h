#pragma once

#include <quill/features/VorContinuousJoinFeature.h>

class VorTriStripSet;

/// A welded seam. Setting an enumeration to its UNSET takes the value away again.
class QUILL_API VorArcWeldFeature : public VorContinuousJoinFeature {
    VOR_CLASS(VorArcWeldFeature, VorARCWELDFEATURE)

    VOR_ENUM(VorArcWeldJoint, VorARCWELDJOINT_UNSET = -1, VorARCWELDJOINT_BUTT, VorARCWELDJOINT_CORNER,
             VorARCWELDJOINT_EDGE, VorARCWELDJOINT_LAP, VorARCWELDJOINT_TEE)
    VOR_ENUM(VorContour, VorCONTOUR_UNSET = -1, VorCONTOUR_NONE, VorCONTOUR_FLUSH, VorCONTOUR_CONVEX,
             VorCONTOUR_CONCAVE)
    VOR_ENUM(VorGroove, VorGROOVE_UNSET = -1, VorGROOVE_SQUARE, VorGROOVE_V_GROOVE, VorGROOVE_BEVEL,
             VorGROOVE_U_GROOVE, VorGROOVE_J_GROOVE, VorGROOVE_FLARED_V, VorGROOVE_FLARED_BEVEL)

    VOR_FEATURE_TEXT(WeldProcess)
    VOR_FEATURE_VALUE(Contour, VorContour)
    VOR_FEATURE_VALUE(GrooveType, VorGroove)
    VOR_FEATURE_VALUE(JointType, VorArcWeldJoint)
    VOR_FEATURE_VALUE(HasFillet, int)
    VOR_FEATURE_VALUE(Continuous, int)
    VOR_FEATURE_VALUE(Staggered, int)
    VOR_FEATURE_VALUE(TangentialPropagation, int)
    VOR_FEATURE_VALUE(BeadRadius, double)
    VOR_FEATURE_VALUE(Pitch, double)

    /// The bead as a viewer draws it. The weld holds the set; files keep its strips, positions and normals.
    int setLightweightRepresentation(VorTriStripSet* triStripSet);
    int getLightweightRepresentation(VorTriStripSet*& triStripSet) const;
};
