#pragma once

#include <quill/xt/VorXTTopology.h>

class VorXTFace;

/// One side of a face: with sense 1 its front, where the normal points.
class QUILL_API VorXTFacade : public VorXTTopology {
    VOR_CLASS(VorXTFacade, VorXTFACADE)
    VOR_XT_EQUALITY(VorXTFacade)

    int addChild(VorXTFace* face, int& error);
    int getChild(VorXTFace*& face, int& error) const;
    int deleteChild(int& error); ///< 0 when there is none

    int setSense(int sense, int& error);
    int getSense(int& sense, int& error) const;
};
