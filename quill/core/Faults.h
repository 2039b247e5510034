#pragma once

#include <quill/core/Message.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorFault.h>
#include <quill/core/containers/WeakPlaces.h>

#include <memory>
#include <string>
#include <vector>

namespace Jt {
class StdException;
}

namespace quill {

/// An entity that a fault concerns. The fault keeps it alive, unless it was left to the host or is a
/// manager's: then it is null once that has discarded it.
class Concerned {
  public:
    explicit Concerned(VorEntity* entity)
        : _entity(std::make_unique<WeakEntity>(entity)),
          _held(entity->isRefCounted() ? static_cast<VorRefCounted*>(entity) : nullptr) {}
    VorEntity* get() const { return _entity->get(); }
    void leaveToHost(const VorEntity* entity) {
        if (_held && _held == entity) _held.handOut();
    }

  private:
    std::unique_ptr<WeakEntity> _entity;
    VorEntityPtr<VorRefCounted> _held;
};

} // namespace quill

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
    std::vector<quill::Concerned> entities;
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

/// For what may befall thousands: one fault names all the entities.
void addToFault(VorEntityList* faults, FaultKind kind, const std::string& message, VorEntity* entity,
                const FaultContext& context = {});

/// The list that an operation hands to its caller: an empty one, made when there is none.
void startFaults(VorEntityList*& faults);

/// For what the host has no reference on: the faults that name it must not be all that holds it.
void leaveToHost(const VorEntity* entity, VorEntityList* faults);

/// What a failure of the core layer means to the host, in words and as a code.
VorFault::FaultCode coreErrorToFault(const Jt::StdException& error, VorString& message);

} // namespace quill
