/*
 * Takes the calls that export a model, turns away what can't be exported and runs the rest. The
 * exportJt() forms note their arguments in the journal and end in exportTree(), those with a
 * buffer by way of exportToBuffer(). exportTree() leaves the work to an ExportRun, which may ask
 * to begin again. Callbacks are only stored here: the two around the solid-modelling kernel are
 * static and so shared by all exporters, while the others belong to one.
 */
#include <quill/export/_VorCADExporter.h>

#include <quill/core/Borrowed.h>
#include <quill/core/CoreCalls.h>
#include <quill/core/Services.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/UnreadFiles.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/import/ImportRun.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/xt/session/XTSession.h>

#include <climits>
#include <cstdlib>
#include <cstring>
#include <memory>

using namespace quill;

namespace {

constexpr auto severe = VorFault::VorERROR_SEVERITY;
const char* const exportHeading = "VorCADExporter::exportJt()\n";

// `exporter` is null for the static setters, which have no object to name. The slot is set whether
// or not the call is journalled, and a null callback empties it.
template <class Callback>
void store(VorCADExporter* exporter, const char* method, Callback callback, Callback& slot) {
    Call call(exporter, VorCADExporter::className, method);
    if (call) call.in("cb", callback);
    slot = callback;
}

} // namespace

VorCADExporter::XTWriteCB VorCADExporter::_xtPreWriteCB = nullptr;
VorCADExporter::XTWriteCB VorCADExporter::_xtPostWriteCB = nullptr;

void VorCADExporter::setXTPreWriteCallback(XTWriteCB callback) {
    store(nullptr, "setXTPreWriteCallback", callback, _xtPreWriteCB);
}
void VorCADExporter::setXTPostWriteCallback(XTWriteCB callback) {
    store(nullptr, "setXTPostWriteCallback", callback, _xtPostWriteCB);
}

void VorCADExporter::setPartExportPreCallback(PartExportCB callback) {
    store(this, "setPartExportPreCallback", callback, _partPreCB);
}
void VorCADExporter::setPartExportPostCallback(PartExportCB callback) {
    store(this, "setPartExportPostCallback", callback, _partPostCB);
}
void VorCADExporter::setJtFileRootNodeCallback(JtFileCB callback) {
    store(this, "setJtFileRootNodeCallback", callback, _rootNodeCB);
}
void VorCADExporter::setJtFileWriteCallback(JtFileCB callback) {
    store(this, "setJtFileWriteCallback", callback, _writeCB);
}
void VorCADExporter::setJtFileSkipCallback(JtFileCB callback) {
    store(this, "setJtFileSkipCallback", callback, _skipCB);
}

// Doesn't go through store(), as two values belong together here. The pointer is kept as it is, so
// what it points to must last as long as the callback is set.
void VorCADExporter::setStatusCallback(StatusCB callback, void* clientData) {
    Call call(this, className, "setStatusCallback");
    if (call) {
        call.in("cb", callback);
        call.in("clientData", clientData);
    }
    _statusCB = callback;
    _statusData = clientData;
}

_VorCADExporter::_VorCADExporter() = default;
_VorCADExporter::~_VorCADExporter() = default;

// With `bytes` into memory
int _VorCADExporter::exportTree(VorHierarchy* root, Jt::SharedPtr<Jt::MemoryByteStream>* bytes,
                                VorEntityList* faults) {
    const Borrowed kept(this, faults), held(root, faults); // a callback may let go of either
    // Unlike the refusals below, this one posts no message and only adds a fault.
    if (!root) {
        addFault(faults, {VorFault::VorINVALID_ROOT, severe, VorFault::VorEXPORT_CATEGORY}, "NULL root",
                 this);
        return 0;
    }
    if (!_VorUnitHierarchy::cast(root)) {
        const char* const why = "The root must be an assembly or a part.";
        addFault(faults, {VorFault::VorINVALID_ROOT, severe, VorFault::VorEXPORT_CATEGORY}, why, this);
        post(VorInfo::VorERROR, exportHeading, why, "\n");
        return 0;
    }
    if (!VorEntityFactory::initCount()) { // the managers are gone, and with them some of the content
        const char* const why = "The library is not started.";
        addFault(faults, {VorFault::VorUNKNOWN_FAULT, severe, VorFault::VorEXPORT_CATEGORY}, why, this);
        post(VorInfo::VorERROR, exportHeading, why, "\n");
        return 0;
    }
    const RunningCall started;
    // One flag for each thread: it is set when a callback of a running export calls back into this
    // method.
    thread_local bool isRunning = false;
    if (isRunning) { // it would take content off the nodes that the other one is about to write
        const char* const why = "Another export runs. A callback can't begin one.";
        addFault(faults, {VorFault::VorEXPORT_CB_FAULT, severe, VorFault::VorEXPORT_CATEGORY}, why, this);
        post(VorInfo::VorERROR, exportHeading, why, "\n");
        return 0;
    }
    if (ImportRun::isFilling(*root)) { // files would get the half that is there
        const char* const why =
            "The node is still being read. A callback of the import can save it once all of it is there.";
        addFault(faults, {VorFault::VorEXPORT_CB_FAULT, severe, VorFault::VorEXPORT_CATEGORY}, why, root);
        post(VorInfo::VorERROR, exportHeading, why, "\n");
        return 0;
    }
    // Serves as a guard that clears the flag on every way out, exceptions included. It comes after
    // the refusals on purpose: a nested call that is turned away must not clear the flag of the
    // export around it.
    const auto end = [](bool* running) { *running = false; };
    const std::unique_ptr<bool, decltype(end)> running(&(isRunning = true), end);
    const VorString context("VorCADExporter::exportJt()");
    try {
        // Each round has a run of its own, and the one before is destroyed first. Faults of a
        // round that is given up are dropped, so the list tells only of the last one.
        for (;;) {
            // An export into memory has no path to pass on.
            readUnreachableFiles(*root, bytes ? std::nullopt : std::optional(_paths.exportPath));
            ExportRun run(*this, *root, bytes != nullptr, faults);
            const bool written = run.run();
            if (run.beginsAgain()) {
                if (faults) faults->clear();
                continue;
            }
            // Handed over whatever `written` says. After a refusal or an exception the stream
            // stays null, by which exportToBuffer() knows that there is nothing to copy.
            if (bytes) *bytes = run.buffer();
            return written;
        }
    } catch (const Jt::StdException& e) {
        // An exception ends here as a fault and the answer 0, since callers are promised that
        // nothing is thrown.
        reportException(context, faults, VorFault::VorEXPORT_CATEGORY, this, e);
    } catch (...) {
        reportUnknownException(context, faults, VorFault::VorEXPORT_CATEGORY, this);
    }
    return 0;
}

int _VorCADExporter::exportToBuffer(VorHierarchy* root, unsigned char*& buffer, int& length,
                                    VorEntityList* faults) {
    // The stream owns the bytes during the export; the caller gets a copy from malloc(), which is
    // the caller's to give back.
    Jt::SharedPtr<Jt::MemoryByteStream> bytes;
    const int written = exportTree(root, &bytes, faults);
    // Comes after exportTree(), so that the fault for a null root is reported. In that case
    // `buffer` and `length` keep what the caller had in them; with any other failure to deliver
    // bytes they end as null and -1.
    if (!root) return 0;
    buffer = nullptr;
    length = -1;
    if (!bytes) return 0;
    // `length` is an int, so a larger stream can't be described. One of 3,000,000,000 bytes skips
    // malloc() and leaves by the same way as a failed allocation.
    if (bytes->size() <= INT_MAX) buffer = static_cast<unsigned char*>(std::malloc(bytes->size()));
    if (!buffer) {
        const char* const why = "Unable to allocate a buffer for the model.";
        addFault(faults, {VorFault::VorBUFFER_WRITE_FAULT, severe, VorFault::VorEXPORT_CATEGORY}, why, this);
        post(VorInfo::VorERROR, exportHeading, why, "\n");
        return 0;
    }
    length = int(bytes->size());
    std::memcpy(buffer, bytes->data(), bytes->size());
    return written;
}

int _VorCADExporter::exportJt(VorHierarchy* root, unsigned char*& buffer, int& length,
                              VorEntityList*& faults) {
    Call call(this, className, "exportJt");
    if (call) {
        call.in("rootNode", root);
        call.out("buff", buffer);
        call.out("buffLen", length);
        call.out("faults", faults, {.evenOnFailure = true});
    }
    // Must come before the export: exportToBuffer() takes the list as a plain pointer and couldn't
    // hand a new one back to the caller.
    startFaults(faults, {this, root});
    return call.status(exportToBuffer(root, buffer, length, faults));
}

int _VorCADExporter::exportJt(VorHierarchy* root, unsigned char*& buffer, int& length) {
    Call call(this, className, "exportJt");
    if (call) {
        call.in("rootNode", root);
        call.out("buff", buffer);
        call.out("buffLen", length);
    }
    // Without a list, faults show only in the posted messages and the answer.
    return call.status(exportToBuffer(root, buffer, length, nullptr));
}

int _VorCADExporter::exportJt(VorHierarchy* root, VorEntityList*& faults) {
    Call call(this, className, "exportJt");
    if (call) {
        call.in("rootNode", root);
        call.out("faults", faults, {.evenOnFailure = true});
    }
    startFaults(faults, {this, root});
    // The null stands for the missing stream and makes the export write files.
    return call.status(exportTree(root, nullptr, faults));
}

int _VorCADExporter::exportJt(VorHierarchy* root) {
    Call call(this, className, "exportJt");
    if (call) call.in("rootNode", root);
    // Ends the tracking before the export reads the model; only this form does so.
    finishXTEditTracking();
    // The answer is held back, as the mark below has to be set after the export, whether it
    // succeeded or not.
    const int written = exportTree(root, nullptr, nullptr);
    assumeXTDataChanged(); // for the other forms, which leave the mark alone
    return call.status(written);
}
