#pragma once

#include <quill/core/VorRefCounted.h>

/// Root of what B-reps and wire harnesses are built of. Entities come from VorEntityFactory. Each holds a
/// reference on its children and on what is set on it, and null clears that unless a class says otherwise.
/// What a getter hands out stays the entity's.
///
/// Operations answer 1 for success and 0 for failure unless they answer a value.
class QUILL_API VorTopology : public VorRefCounted {
    VOR_CLASS(VorTopology, VorTOPOLOGY)

    VorTopology(const VorTopology&) : VorRefCounted() {} ///< nothing is copied

    int index() const; ///< the place among its kind in the B-rep that numbered it; -1 before that
    void setIndex(int index);
    int alreadySaved() const;

    int operator==(const VorTopology& otherTopology) const; ///< by class, index and saved flag
    int operator!=(const VorTopology& other) const { return !(*this == other); }

  protected:
    int _index = -1;
    int _alreadySaved = 0;
};
