#pragma once

#include <quill/pmi/VorPMIFitDesignation.h>

class VorPMIParameterFitDesignation;

/// A fit designation made of parameter fit designations.
class QUILL_API VorPMICalloutFitDesignation : public VorPMIFitDesignation {
  public:
    VOR_PMI_HANDLE(VorPMICalloutFitDesignation, VorPMICALLOUTFITDESIGNATION)

    VOR_PROPERTY(ParameterLineFactor, double)
    VOR_PROPERTY(ParameterSpaceFactor, double)

    /// The entities belong to this one, and live until they are unset.
    int addParameterFitDesignation(VorPMIParameterFitDesignation*& parameterFitDesignation);
    int numParameterFitDesignation(int& number) const;
    int getParameterFitDesignation(int index, VorPMIParameterFitDesignation*& parameterFitDesignation) const;
    int unsetParameterFitDesignation(int index);
};
