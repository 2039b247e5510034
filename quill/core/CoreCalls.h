#pragma once

#include <quill/core/VorFault.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

class JtPartition;
class JtStorageLocation;

// Calls into the core layer that may raise or leave an error behind, and reports on what they raised.

namespace quill {

/// Runs `call(out)`. True when it left an object in `out` and no error anywhere; otherwise `out` is null. The
/// error state has the reason.
template <class T, class F> bool callCore(Jt::SharedPtr<T>& out, F&& call) {
    out.reset();
    JtErrorState::clearError();
    try {
        call(out);
    } catch (const Jt::StdException& e) {
        Jt::throwStdError(e.code(), e.where());
    }
    if (JtErrorState::error()) out.reset();
    return bool(out);
}

/// The root of a file. `parent` gives the directory that relative names start from, and may be null.
bool openPartitionFile(const JtString& path, const JtString& name, JtPartition* parent,
                       Jt::SharedPtr<JtPartition>& out);
bool openPartitionFromStorage(const Jt::SharedPtr<JtStorageLocation>& storage, JtPartition* parent,
                              Jt::SharedPtr<JtPartition>& out);

/// Report an exception that reached a public operation: an error message, and a fault when there is a list.
void reportException(const VorString& context, VorEntityList* faults, VorFault::FaultCategory category,
                     VorEntity* entity, const Jt::StdException& exception);
void reportUnknownException(const VorString& context, VorEntityList* faults, VorFault::FaultCategory category,
                            VorEntity* entity);

} // namespace quill
