#pragma once

#include <quill/features/VorFeature.h>

/// Features of one class, which it holds. Add the group to a node, not its children as well. A group without
/// children is left out of a file.
class QUILL_API VorFeatureGroup : public VorFeature {
    VOR_CLASS(VorFeatureGroup, VorFEATUREGROUP)

    int addFeature(VorFeature* childFeature); ///< no group, and none twice
    int numFeatures() const;
    int getFeature(int index, VorFeature*& childFeature) const;
};
