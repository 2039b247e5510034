#pragma once

#include <quill/xt/VorXTEntityFault.h>

/// A problem between entities, as of a vertex that lies off its edge. The lists stay the fault's.
class QUILL_API VorXTMultipleEntityFault : public VorXTEntityFault {
  public:
    VOR_CLASS_TYPE(VorXTMultipleEntityFault, VorXTMULTIPLEENTITYFAULT)

    VorXTMultipleEntityFault(const VorXTMultipleEntityFault& other)
        : VorXTEntityFault(other) {} ///< an empty fault
    VorXTMultipleEntityFault& operator=(const VorXTMultipleEntityFault&) { return *this; }

    int getPrimaryEntities(VorEntityList*& entities) const;
    int getSecondaryEntities(VorEntityList*& entities) const;

  private:
    friend class _VorXTFault;
    VorXTMultipleEntityFault() = default;
    ~VorXTMultipleEntityFault() override = default;
};
