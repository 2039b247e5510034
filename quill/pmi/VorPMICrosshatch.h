#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMICrosshatchPattern;

/// A hatched area.
class QUILL_API VorPMICrosshatch : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICrosshatch, VorPMICROSSHATCH)

    /// The pattern belongs to this entity, and lives until it is unset.
    int addPattern(VorPMICrosshatchPattern*& createdPattern);
    int getPattern(VorPMICrosshatchPattern*& existingPattern) const;
    int unsetPattern(); ///< 0 when there is none
};
