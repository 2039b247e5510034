#pragma once

#include <quill/shapes/VorPrim.h>

/// Pyramids: 9 parameters each, three vectors from the origin.
class QUILL_API VorPyramidSet : public VorPrim {
    VOR_CLASS(VorPyramidSet, VorPYRAMIDSET)
};
