#pragma once

#include <quill/brep/VorTopology.h>

class VorBundle;

/// The stretch of a wire that lies in one bundle of its harness.
class QUILL_API VorSegment : public VorTopology {
    VOR_CLASS(VorSegment, VorSEGMENT)

    int getTag(int& tag) const;
    int setTag(int tag);
    int tag() const; ///< below 0 for none

    int setBundle(VorBundle* bundle); ///< null is refused
    int getBundle(VorBundle*& bundle) const;
};
