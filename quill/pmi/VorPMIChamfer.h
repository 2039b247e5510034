#pragma once

#include <quill/pmi/VorPMIDimension.h>

class VorPMIText;

/// The dimension of a chamfer.
class QUILL_API VorPMIChamfer : public VorPMIDimension {
  public:
    VOR_PMI_HANDLE(VorPMIChamfer, VorPMICHAMFER)

    VOR_PROPERTY(ChamferDisplayType, VorPMIChamferDisplay)
    VOR_PROPERTY(ChamferLeaderType, VorPMIChamferLeader)
    VOR_PROPERTY(ChamferSymbolType, VorPMIChamferSymbol) ///< a prefix by default
    VOR_PROPERTY(ChamferSeparatorCapital, int)           ///< on by default
    VOR_PROPERTY(ChamferSpacing, double)
    VOR_MEMBER(ChamferSymbol, VorPMIText) ///< adding again gives a second object for the same text
};
