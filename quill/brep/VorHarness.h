#pragma once

#include <quill/brep/VorTopology.h>

class VorBundle;
class VorWrepWire;

/// Bundles, and the wires that run through them.
class QUILL_API VorHarness : public VorTopology {
    VOR_CLASS(VorHarness, VorHARNESS)

    int getTag(int& tag) const;
    int setTag(int tag);
    int tag() const; ///< below 0 for none

    int addChild(VorWrepWire* wrepWire);
    int addChild(VorBundle* bundle);
    int getChild(VorWrepWire*& wrepWire, int index) const;
    int getChild(VorBundle*& bundle, int index) const;
    int deleteChild(VorEntity::TypeID type, int index); ///< VorBUNDLE or VorWREPWIRE
    int numChildren(VorEntity::TypeID type) const;      ///< -1 for another type
};
