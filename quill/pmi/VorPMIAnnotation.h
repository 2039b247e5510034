#pragma once

#include <quill/pmi/VorPMIVisualEntity.h>

/// What all annotations share: the look of their text, leaders, keywords and general attributes.
class QUILL_API VorPMIAnnotation : public VorPMIVisualEntity {
  public:
    VOR_PMI_HANDLE(VorPMIAnnotation, VorPMIANNOTATION)

    VOR_ENUM(VorValidationAreaType, AttachedArea, AssociatedArea)
    VOR_ENUM(VorValidationCentroidType, PolylineCentroid)
    VOR_ENUM(VorValidationLengthType, PolylineLength, AttachedLength, AssociatedLength)
    VOR_ENUM(VorValidationOriginType, AssociatedOrigin, AttachedOrigin)
};
