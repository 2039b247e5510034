#pragma once

#include <quill/xt/VorXTEntityFault.h>

class VorXTEntity;

/// A problem of one entity, as of a face that could not be tessellated.
class QUILL_API VorXTSingleEntityFault : public VorXTEntityFault {
  public:
    VOR_CLASS_TYPE(VorXTSingleEntityFault, VorXTSINGLEENTITYFAULT)

    VorXTSingleEntityFault(const VorXTSingleEntityFault& other)
        : VorXTEntityFault(other) {} ///< an empty fault
    VorXTSingleEntityFault& operator=(const VorXTSingleEntityFault&) { return *this; }

    VorXTEntity* getEntity() const; ///< null when no object stands for it

  private:
    friend class _VorXTFault;
    VorXTSingleEntityFault() = default;
    ~VorXTSingleEntityFault() override = default;
};
