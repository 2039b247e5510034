#pragma once

#include <quill/cae/model/_VorCaeId.h>
#include <quill/core/Faults.h>

#include <string>

// What the calls and the readers of CAE data pass by: a warning, and with the same text a fault for a caller
// who has a list.

namespace quill {

struct CaeReport {
    const char* heading;
    VorFault::FaultCode code;
};

void report(VorEntityList* faults, const CaeReport& kind, const std::string& text,
            const FaultContext& context = {}, VorEntity* first = nullptr, VorEntity* second = nullptr);

/// The numbers that the key has, each between its two texts
std::string numbersOf(CaeKey key, const char* beforeElement, const char* beforeNode, const char* after = "");

/// The faults of one call, for a caller who may want them. They are handed out when this goes: a new list, or
/// null when there are none.
class CallFaults {
  public:
    explicit CallFaults(VorEntityList** out) : _out(out), _list(out ? new _VorEntityList : nullptr) {}
    CallFaults(const CallFaults&) = delete;
    ~CallFaults() {
        if (_out) *_out = _list->size() ? _list.handOut() : nullptr;
    }
    operator VorEntityList*() const { return _list; }

  private:
    VorEntityList** const _out;
    VorEntityPtr<_VorEntityList> _list;
};

/// Null, with a report, when the key is taken.
_VorCaeId* registerCaeId(CaeKey key, const float* location, CaeSource source, VorEntityList* faults);

} // namespace quill
