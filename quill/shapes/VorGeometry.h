#pragma once

#include <quill/core/VorRefCounted.h>

/// Root of everything with a form of its own: tessellated shapes, primitive sets, points, curves, surfaces.
class QUILL_API VorGeometry : public VorRefCounted {
    VOR_CLASS(VorGeometry, VorGEOMETRY)

    int index() const; ///< the place in the lists of the B-rep that numbered it last; -1 before that
    void setIndex(int index);
    int alreadySaved() const;

    int operator==(const VorGeometry& otherGeometry) const; ///< 1 when both are of one class
    int operator!=(const VorGeometry& other) const { return !(*this == other); }

  private:
    int _index = -1;
    int _alreadySaved = 0;
};
