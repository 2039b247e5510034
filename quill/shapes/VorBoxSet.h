#pragma once

#include <quill/shapes/VorPrim.h>

/// Boxes: 9 parameters each, the three edge vectors from the origin.
class QUILL_API VorBoxSet : public VorPrim {
    VOR_CLASS(VorBoxSet, VorBOXSET)
};
