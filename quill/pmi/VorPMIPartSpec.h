/*
 * Keeps five separate texts on an annotation; each is set with a visibility, and its getter fails
 * until then.
 */
#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The identification of a part.
class QUILL_API VorPMIPartSpec : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIPartSpec, VorPMIPARTSPEC)

    VOR_PROPERTY(DescriptiveModifier, VorString)
    VOR_PROPERTY(Identifier, VorString)
    VOR_PROPERTY(ItemName, VorString)
    VOR_PROPERTY(NameModifier, VorString)
    VOR_PROPERTY(Revision, VorString)
};
