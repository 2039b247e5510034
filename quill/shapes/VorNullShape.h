#pragma once

#include <quill/shapes/VorShape.h>

/// A shape without geometry, as JT files know it. The library creates none.
class QUILL_API VorNullShape : public VorShape {
    VOR_CLASS(VorNullShape, VorNULLSHAPE)
};
