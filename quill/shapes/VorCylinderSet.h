#pragma once

#include <quill/shapes/VorPrim.h>

/// Cylinders and cones: 5 parameters each, the axis vector from the origin, base radius, top radius.
class QUILL_API VorCylinderSet : public VorPrim {
    VOR_CLASS(VorCylinderSet, VorCYLINDERSET)
};
