#pragma once

#include <quill/features/VorHoleElement.h>

class VorThread;

/// A cylindrical widening of a hole.
class QUILL_API VorCounterBore : public VorHoleElement {
    VOR_CLASS(VorCounterBore, VorCOUNTERBORE)

    VOR_FEATURE_VALUE(Diameter, double)
    VOR_FEATURE_VALUE(Length, double)

    int addThread(VorThread*& thread); ///< at most one
    int getThread(VorThread*& thread) const;
};
