#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIDimensionText;

/// The symbol that names a datum feature.
class QUILL_API VorPMIDatumFeatureSymbol : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIDatumFeatureSymbol, VorPMIDATUMFEATURESYMBOL)

    VOR_PROPERTY(AllAround, int)
    VOR_PROPERTY(DatumOnLeader, VorPMIDatumOnLeader)
    VOR_PROPERTY(IndividuallyApplied, int)
    VOR_PROPERTY(Label, VorString)
    VOR_PROPERTY(Standard, VorPMIDimensionStandard)
    VOR_MEMBERS(DatumFeatureSymbolText, VorPMIDimensionText, int) ///< at most 4

    /// The datum targets that establish the datum. `dstType` is that of a datum target, 35.
    int addDatumTargetReference(int dstId, int dstType, const VorString& path, int reason);
    int numDatumTargetReferences(int& number) const;
    int getDatumTargetReference(int index, int& dstId, int& dstType, VorString& path, int& reason) const;
    int getDatumTargetReference(int index, int& dstId, int& dstType, VorString& path) const;
    int unsetDatumTargetReference(int index);
};
