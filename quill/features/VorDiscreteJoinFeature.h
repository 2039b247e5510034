#pragma once

#include <quill/features/VorFeature.h>

/// A join at one spot: a rivet, a clinch, a stud, a dollop of adhesive.
class QUILL_API VorDiscreteJoinFeature : public VorFeature {
    VOR_CLASS(VorDiscreteJoinFeature, VorDISCRETEJOINFEATURE)

    VOR_ENUM(VorSymbolType, VorSYMBOLTYPE_UNSET = -1, VorSYMBOLTYPE_SPHERE, VorSYMBOLTYPE_CYLINDER,
             VorSYMBOLTYPE_CONE, VorSYMBOLTYPE_PRISM)

    VOR_FEATURE_TEXT(GroupId)
    VOR_FEATURE_VALUE(NumberOfSheetsJoined, unsigned int)
    VOR_FEATURE_VALUE(NumberOfJoinsInGroup, unsigned int)
    VOR_FEATURE_VALUE(Associative, int)
    VOR_FEATURE_VALUE(Checked, int)
    VOR_FEATURE_MATRIX(Transform)

    /// The solid that a viewer draws, standing on the transform's origin along its third axis. Without a
    /// transform none is drawn. A sphere needs no height, and only a prism has sides.
    int setWeldSymbol(VorSymbolType type, double radius, double height, unsigned int numberPrismSides = 3);
    int getWeldSymbol(VorSymbolType& type, double& radius, double& height) const;
    int getWeldSymbol(VorSymbolType& type, double& radius, double& height,
                      unsigned int& numberPrismSides) const;
};
