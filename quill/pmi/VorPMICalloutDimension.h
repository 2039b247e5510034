#pragma once

#include <quill/pmi/VorPMIDimension.h>

class VorPMIParameterDimension;

/// A dimension made of parameter dimensions, as for a hole.
class QUILL_API VorPMICalloutDimension : public VorPMIDimension {
  public:
    VOR_PMI_HANDLE(VorPMICalloutDimension, VorPMICALLOUTDIMENSION)

    VOR_PROPERTY(ParameterLineFactor, double)
    VOR_PROPERTY(ParameterSpaceFactor, double)

    /// The entities belong to this one, and live until they are unset.
    int addParameterDimension(VorPMIParameterDimension*& parameterDimension);
    int numParameterDimensions(int& number) const;
    int getParameterDimension(int index, VorPMIParameterDimension*& parameterDimension) const;
    int unsetParameterDimension(int index);
};
