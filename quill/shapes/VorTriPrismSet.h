#pragma once

#include <quill/shapes/VorPrim.h>

/// Prisms over a triangle: 9 parameters each, three vectors from the origin.
class QUILL_API VorTriPrismSet : public VorPrim {
    VOR_CLASS(VorTriPrismSet, VorTRIPRISMSET)
};
