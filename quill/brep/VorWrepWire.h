#pragma once

#include <quill/brep/VorTopology.h>

class VorMaterial;
class VorSegment;

/// A wire of a harness: a chain of segments. A file keeps neither its radius nor its colour.
class QUILL_API VorWrepWire : public VorTopology {
    VOR_CLASS(VorWrepWire, VorWREPWIRE)

    int getTag(int& tag) const;
    int setTag(int tag);
    int tag() const; ///< below 0 for none

    int setRadius(double radius);
    int getRadius(double& radius) const;
    int setMultiplicity(int multiplicity);
    int getMultiplicity(int& multiplicity) const;
    int setColor(VorMaterial* material); ///< its diffuse colour
    int setColor(const float rgba[4]);
    int getColor(float*& rgba) const; ///< the caller frees the array with VorEntityFactory::deleteMemory

    int addChild(VorSegment* segment);
    int getChild(VorSegment*& segment, int index) const;
    int deleteChild(int index);
    int numChildren() const;
};
