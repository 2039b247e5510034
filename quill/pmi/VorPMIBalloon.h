#pragma once

#include <quill/pmi/VorPMINote.h>

/// A note drawn as a circle around an id.
class QUILL_API VorPMIBalloon : public VorPMINote {
  public:
    VOR_PMI_HANDLE(VorPMIBalloon, VorPMIBALLOON)

    VOR_PROPERTY(BalloonId, VorString)
    VOR_PROPERTY(Radius, double)
};
