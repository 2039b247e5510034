/*
 * Opens partitions by way of callCore, and turns exceptions that reached a public operation into
 * an error message plus a fault. Both reporters settle code and text first and then share
 * report(), which posts before it adds the fault.
 */
#include <quill/core/CoreCalls.h>

#include <quill/core/Faults.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/JtStorageManager.h>

namespace quill {
namespace {

// The context serves twice: as the first line of the posted message and as the locator of the
// fault. With a null list the message is still posted.
void report(const char* heading, const char* message, const VorString& context, VorEntityList* faults,
            FaultKind kind, VorEntity* entity) {
    post(VorInfo::VorERROR, context, lineEnd, heading, message, lineEnd);
    addFault(faults, kind, message, entity, context);
}

} // namespace

bool openPartitionFile(const JtString& path, const JtString& name, JtPartition* parent,
                       Jt::SharedPtr<JtPartition>& out) {
    return openPartitionFromStorage(JtFSStorageManager::find(JtFSStorageLocation(path, name).name()), parent,
                                    out);
}

bool openPartitionFromStorage(const Jt::SharedPtr<JtStorageLocation>& storage, JtPartition* parent,
                              Jt::SharedPtr<JtPartition>& out) {
    // callCore resets `out` before it opens anything, so the caller loses what it held there even
    // when opening fails.
    return callCore(out, [&](auto& root) { JtPartition::openPartition(storage, parent, root); });
}

void reportException(const VorString& context, VorEntityList* faults, VorFault::FaultCategory category,
                     VorEntity* entity, const Jt::StdException& exception) {
    VorString message;
    // Needs a statement of its own: it fills `message`, and arguments within one call are
    // evaluated in no fixed order.
    const VorFault::FaultCode code = coreErrorToFault(exception, message);
    report("Exception occurred in call hierachy: ", utf8(message).c_str(), context, faults,
           {code, VorFault::VorEXCEPTION_SEVERITY, category}, entity);
}

void reportUnknownException(const VorString& context, VorEntityList* faults, VorFault::FaultCategory category,
                            VorEntity* entity) {
    // There is no exception object to ask here, so text and code are fixed and the heading stays
    // empty.
    report("", "Unknown exception occurred in call hierachy.", context, faults,
           {VorFault::VorUNKNOWN_FAULT, VorFault::VorEXCEPTION_SEVERITY, category}, entity);
}

} // namespace quill
