#include <quill/export/_VorCADExporter.h>

#include <quill/journal/Call.h>

using quill::Call;

namespace {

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
