#pragma once

#include <quill/core/Message.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorFault.h>

namespace Jt {
class StdException;
}

/// What a fault knows. Faults of a kind of their own derive from it.
class _VorFault {
  public:
    _VorFault(VorFault::FaultCode code, VorFault::FaultSeverity severity, VorFault::FaultCategory category);
    _VorFault(VorFault::FaultCode code, VorFault::FaultSeverity severity, VorFault::FaultCategory category,
              const VorString& message, VorEntity* first, VorEntity* second, const VorString& context);
    virtual ~_VorFault() = default;

    VorFault::FaultCode code;
    VorFault::FaultSeverity severity;
    VorFault::FaultCategory category;
    VorString message;
    VorString context;
    VorEntityPtr<VorEntityList> entities; ///< null when the fault concerns none; else it keeps them alive
};

namespace quill {

// The short locator of a fault: a text, an index, two numbers with a colon between, or a real number.
struct FaultContext {
    FaultContext() = default;
    FaultContext(const VorString& text) : text(text) {}
    FaultContext(const char* text) : text(text) {}
    FaultContext(int value);
    FaultContext(int first, int second);
    FaultContext(float value);
    VorString text;
};

/// A new fault that nobody references yet.
VorFault* createFault(VorFault::FaultCode code, VorFault::FaultSeverity severity,
                      VorFault::FaultCategory category, const VorString& message, VorEntity* first,
                      VorEntity* second, const FaultContext& context);

/// One kind of failure that an operation records: what stays the same wherever it happens.
struct FaultKind {
    VorFault::FaultCode code;
    VorFault::FaultSeverity severity;
    VorFault::FaultCategory category;
};

/// Appends a fault to the caller's list; without a list nothing is built.
void addFault(VorEntityList* faults, FaultKind kind, const char* message, VorEntity* first = nullptr,
              const FaultContext& context = {}, VorEntity* second = nullptr);

/// The list that an operation hands to its caller: an empty one, made when there is none.
void startFaults(VorEntityList*& faults);

/// What a failure of the core layer means to the host, in words and as a code.
VorFault::FaultCode coreErrorToFault(const Jt::StdException& error, VorString& message);

} // namespace quill
