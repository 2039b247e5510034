#pragma once

#include <quill/attributes/VorLight.h>

/// A light from far away: all its rays run in one direction.
class QUILL_API VorInfiniteLight : public VorLight {
    VOR_CLASS(VorInfiniteLight, VorINFINITELIGHT)

    int setDirection(const float* direction); ///< three floats
    int getDirection(float*& direction) const;

    int operator==(const VorInfiniteLight& otherLight) const;
    int operator!=(const VorInfiniteLight& otherLight) const { return !(*this == otherLight); }
};
