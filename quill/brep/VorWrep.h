#pragma once

#include <quill/brep/VorTopology.h>
#include <quill/core/VorString.h>

class VorHarness;

/// The wire harnesses of a part.
class QUILL_API VorWrep : public VorTopology {
    VOR_CLASS(VorWrep, VorWREP)

    int getTag(int& tag) const;
    int setTag(int tag);
    int tag() const; ///< below 0 for none

    int addChild(VorHarness* harness);
    int getChild(VorHarness*& harness, int index) const;
    int deleteChild(int index);
    int numChildren() const;

    int print(const VorString& outFile) const; ///< as text; an empty name stands for the standard output
};
