/*
 * Lets a datum group hold a list of datum references and a single extended text, which belongs to
 * the group and not to one datum.
 */
#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorPMIFeatureControlFrameDatumReference;
class VorPMIText;

/// Datum references that act together in a tolerance compartment.
class QUILL_API VorPMIFeatureControlFrameDatumGroup : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMIFeatureControlFrameDatumGroup, VorPMIFEATURECONTROLFRAMEDATUMGROUP)

    VOR_MEMBERS(Datum, VorPMIFeatureControlFrameDatumReference, int)
    VOR_MEMBER(ExtendedText, VorPMIText)
};
