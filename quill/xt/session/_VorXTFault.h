#pragma once

#include <quill/core/Faults.h>
#include <quill/xt/VorXTEntity.h>
#include <quill/xt/VorXTFault.h>

#include <array>

/// What XT faults know beyond others; each class reads the members that concern it.
class _VorXTFault : public _VorFault {
  public:
    using _VorFault::_VorFault;

    /// A new fault that takes this over.
    template <class Fault> Fault* as() {
        auto* fault = new Fault;
        fault->setImpl(this);
        return fault;
    }

    int state = 0;
    std::array<double, 3> point{};
    VorEntityPtr<VorXTEntity> entity;
    VorEntityPtr<VorEntityList> primary, secondary;
};

namespace quill {

/// The states that a preparation gives its own faults.
enum XTFaultState : int {
    xtNoBody = 1010,
    xtDisjointBody,
    xtGeneralBody,
    xtSeveralBodies,
    xtTypeNotAccepted,
    xtTypeUnknown,
};

/// What the state of a fault or the code of the kernel means, as a sentence.
const char* textOfXTState(int state);

// New faults that nobody references yet.
VorXTFault* _createXTFault(int state, VorFault::FaultSeverity severity, const VorString& message = {},
                           VorEntity* context = nullptr);
VorXTFault* _createXTFault(int state, VorFault::FaultCode code, VorFault::FaultSeverity severity,
                           const VorString& message, VorEntity* context, const VorString& contextString);
VorXTFault* _createXTSingleEntityFault(int state, const VorString& message, VorXTEntity* entity);
VorXTFault* _createXTMultipleEntityFault(int state, VorEntityList* primary, VorEntityList* secondary,
                                         const double* point);

} // namespace quill
