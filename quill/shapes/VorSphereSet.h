#pragma once

#include <quill/shapes/VorPrim.h>

/// Spheres about their origins: 1 parameter each, the radius.
class QUILL_API VorSphereSet : public VorPrim {
    VOR_CLASS(VorSphereSet, VorSPHERESET)
};
