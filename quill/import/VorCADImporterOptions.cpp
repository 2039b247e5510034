/*
 * Keeps what a host chooses on an importer and tells it again; nothing here reads a file. Most
 * setters and getters go through `store` and `tell`, which journal the call and then write or
 * answer one field. The values land in `_options`, which an import copies at its start, in
 * `_callbacks`, or in two static pointers that all importers share. Several setters bring unknown
 * values back to known ones first, so a getter may answer something else than what was set. Layer
 * filters stand apart: they are accepted only while the layer manager is enabled, and live in
 * `_layerData`.
 */
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/Message.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/import/_VorCADImporter.h>
#include <quill/journal/Call.h>

using quill::Call;

// What a host sets on an importer, and asks it for.

namespace {

// Journals `value` as the host gave it, but puts `stored` into the field, so a setter can
// normalise without hiding the original from the journal. The two types may differ:
// setDeleteDegenAssem(5) journals the int 5 and stores true. `importer` is null for the static
// setters, which belong to no object.
template <class T, class V>
void store(VorCADImporter* importer, const char* method, const char* parameter, T value, V& slot, V stored) {
    Call call(importer, VorCADImporter::className, method);
    if (call) call.in(parameter, value);
    slot = stored;
}

// The caller works out `value` before the call is journaled, so it must be cheap and free of side
// effects. The answer goes through call.result, which hands it back to the host.
template <class T> T tell(const VorCADImporter* importer, const char* method, T value) {
    Call call(importer, VorCADImporter::className, method);
    return call.result(value);
}

// Switches know two values; every other one counts as the first or as the second.
template <class Option> Option onlyOne(Option value) { return Option(value == 1); }
// The two differ for values above 1 and below 0: for 2, onlyOne gives 0 and notZero gives 1. Late
// loading, retristripping and STT use onlyOne, so an unknown value leaves them at their first
// choice. Features and path resolving use notZero, so an unknown value turns them on.
template <class Option> Option notZero(Option value) { return Option(value != 0); }

} // namespace

// One pair for the whole process, not one for each importer: setting a callback changes what the
// next import of every importer calls. Null means that no callback is set, and the import tests
// for it.
VorCADImporter::XTReadCB VorCADImporter::_xtPreReadCB = nullptr;
VorCADImporter::XTReadCB VorCADImporter::_xtPostReadCB = nullptr;

void VorCADImporter::setXTPreReadCallback(XTReadCB callback) {
    store(nullptr, "setXTPreReadCallback", "callback", callback, _xtPreReadCB, callback);
}
void VorCADImporter::setXTPostReadCallback(XTReadCB callback) {
    store(nullptr, "setXTPostReadCallback", "callback", callback, _xtPostReadCB, callback);
}

// Goes through the public setter, so the text from the environment meets the same checks as one
// from a host. If it isn't empty while the layer manager is off, making an importer posts an error
// and the importer starts without filters. With an empty text nothing is posted.
_VorCADImporter::_VorCADImporter() {
    VorString layerFilters;
    VorEnvironment::getOption(VorEnvironment::VorLAYER_FILTERS, layerFilters);
    setLayerFilterOption(layerFilters);
}

_VorCADImporter::~_VorCADImporter() = default;

void _VorCADImporter::setDeleteDegenAssem(int on) {
    store(this, "setDeleteDegenAssem", "deleteDegenAssem", on, _deleteDegenAssem, on != 0);
}
// Answers 0 or 1, whatever number was set: after 5 it answers 1.
int _VorCADImporter::getDeleteDegenAssem() {
    return tell(this, "getDeleteDegenAssem", int(_deleteDegenAssem));
}

void _VorCADImporter::setShapeLoadOption(ShapeLoadOption option, int lod) {
    Call call(this, className, "setShapeLoadOption");
    if (call) {
        call.in("option", option);
        call.in("lod", lod);
    }
    _options.shapes = option;
    // The index is taken only together with VorLOD_BY_INDEX. After (VorLOD_BY_INDEX, 2) and then
    // (VorHIGH_LOD, 7), the 7 is dropped and the field still holds 2.
    if (option == VorLOD_BY_INDEX) _options.lod = lod;
}
VorCADImporter::ShapeLoadOption _VorCADImporter::shapeLoadOption(int& lod) {
    Call call(this, className, "shapeLoadOption");
    if (call) call.out("lod", lod);
    // An index kept from an earlier VorLOD_BY_INDEX isn't shown while another option holds; the
    // caller gets 0 instead.
    lod = _options.shapes == VorLOD_BY_INDEX ? _options.lod : 0;
    return call.result(_options.shapes);
}
VorCADImporter::ShapeLoadOption _VorCADImporter::shapeLoadOption() {
    return tell(this, "shapeLoadOption", _options.shapes);
}

void _VorCADImporter::setBrepLoadOption(BrepLoadOption option) {
    store(this, "setBrepLoadOption", "option", option, _options.brep, option);
}
VorCADImporter::BrepLoadOption _VorCADImporter::brepLoadOption() {
    return tell(this, "brepLoadOption", _options.brep);
}

void _VorCADImporter::setAssemblyOption(AssemblyOption option) {
    store(this, "setAssemblyOption", "option", option, _options.assembly, option);
}
VorCADImporter::AssemblyOption _VorCADImporter::assemblyOption() {
    return tell(this, "assemblyOption", _options.assembly);
}

void _VorCADImporter::setPMILoadOption(PmiLoadOption option) {
    // The cast turns negative values into very large ones, so one comparison catches both ends: -1
    // and 7 both become VorPART_AND_ASM. The three options up to VorASM_ONLY are stored as they
    // are.
    store(this, "setPMILoadOption", "option", option, _options.pmi,
          unsigned(option) > VorASM_ONLY ? VorPART_AND_ASM : option);
}
VorCADImporter::PmiLoadOption _VorCADImporter::pmiLoadOption() {
    return tell(this, "pmiLoadOption", _options.pmi);
}

void _VorCADImporter::setXTBrepEditOption(XTBrepEditOption option) {
    store(this, "setXTBrepEditOption", "option", option, _options.xtEdit, option);
}
VorCADImporter::XTBrepEditOption _VorCADImporter::getXTBrepEditOption() {
    return tell(this, "getXTBrepEditOption", _options.xtEdit);
}

// Spreads one option over two flags: off is false and false, on is true and false, tessellate is
// true and true. Meshing therefore never stands without reading. An unknown value clears both and
// counts as off.
void _VorCADImporter::setULPLoadOption(UlpLoadOption option) {
    Call call(this, className, "setULPLoadOption");
    if (call) call.in("option", option);
    _options.ulp = option == VorULP_LOAD_ON || option == VorULP_LOAD_TESSELLATE;
    _options.ulpTessellate = option == VorULP_LOAD_TESSELLATE;
}
// Puts the two flags together again. `ulp` is asked first, because `ulpTessellate` says nothing
// while reading is off.
VorCADImporter::UlpLoadOption _VorCADImporter::ulpLoadOption() {
    return tell(this, "ulpLoadOption",
                !_options.ulp            ? VorULP_LOAD_OFF
                : _options.ulpTessellate ? VorULP_LOAD_TESSELLATE
                                         : VorULP_LOAD_ON);
}

void _VorCADImporter::setPartStorageOption(PartStorageOption option) {
    store(this, "setPartStorageOption", "option", option, _partStorage, option);
}
VorCADImporter::PartStorageOption _VorCADImporter::partStorageOption() {
    return tell(this, "partStorageOption", _partStorage);
}

void _VorCADImporter::setPropertiesCB(PropertiesCB callback) {
    store(this, "setPropertiesCB", "callback", callback, _callbacks.property, callback);
}

void _VorCADImporter::setFileImportOption(FileImportOption option) {
    store(this, "setFileImportOption", "option", option, _options.files, option);
}
VorCADImporter::FileImportOption _VorCADImporter::fileImportOption() {
    return tell(this, "fileImportOption", _options.files);
}

void _VorCADImporter::setFeatureLoadOption(FeatureLoadOption option) {
    store(this, "setFeatureLoadOption", "option", option, _options.features, notZero(option));
}
VorCADImporter::FeatureLoadOption _VorCADImporter::featureLoadOption() {
    return tell(this, "featureLoadOption", _options.features);
}

void _VorCADImporter::setLateLoadOption(LateLoadOption option) {
    store(this, "setLateLoadOption", "option", option, _options.lateLoad, onlyOne(option));
}
VorCADImporter::LateLoadOption _VorCADImporter::lateLoadOption() {
    return tell(this, "lateLoadOption", _options.lateLoad);
}

void _VorCADImporter::setPMIRetristripOption(PmiRetristripOption option) {
    store(this, "setPMIRetristripOption", "option", option, _options.retristrip, onlyOne(option));
}
VorCADImporter::PmiRetristripOption _VorCADImporter::pmiRetristripOption() {
    return tell(this, "pmiRetristripOption", _options.retristrip);
}

void _VorCADImporter::setPathResolveOption(PathResolveOption option) {
    store(this, "setPathResolveOption", "option", option, _options.resolvePaths, notZero(option));
}
VorCADImporter::PathResolveOption _VorCADImporter::pathResolveOption() {
    return tell(this, "pathResolveOption", _options.resolvePaths);
}

void _VorCADImporter::setSTTLoadOption(STTLoadOption option) {
    store(this, "setSTTLoadOption", "option", option, _options.stt, onlyOne(option));
}
VorCADImporter::STTLoadOption _VorCADImporter::sttLoadOption() {
    return tell(this, "sttLoadOption", _options.stt);
}

// Null is stored like any other callback and also answers 1.
int _VorCADImporter::setPreActionImportCallback(ActionImportCB callback) {
    Call call(this, className, "setPreActionImportCallback");
    if (call) call.in("callback", callback);
    _callbacks.before = callback;
    return call.status(1);
}
int _VorCADImporter::setPostActionImportCallback(ActionImportCB callback) {
    Call call(this, className, "setPostActionImportCallback");
    if (call) call.in("callback", callback);
    _callbacks.after = callback;
    return call.status(1);
}

int _VorCADImporter::setLayerFilterOption(const VorString& layerFilters) {
    Call call(this, className, "setLayerFilterOption");
    if (call) call.in("layerFilters", layerFilters);
    // While the layer manager is off nothing changes, and filters set earlier stay as they are.
    // The answer is 0 for an empty text too, but only a real filter text is worth an error on the
    // stream.
    if (!_VorLayerManager::isEnabled()) {
        if (!layerFilters.isEmpty())
            quill::post(VorInfo::VorERROR,
                        "Layer Filters: VorEnvironment::VorLayerManagerEnable must be turned on.",
                        quill::lineEnd);
        return call.status(0);
    }
    // Without filters there is no LayerData at all, and applyLayerFilters takes its absence as
    // nothing to do. When one exists it gets the new names and stays in use, instead of being
    // replaced.
    if (layerFilters.isEmpty())
        _layerData = nullptr;
    else if (_layerData)
        _layerData->setFilterNames(layerFilters);
    else
        _layerData = new LayerData(layerFilters);
    return call.status(1);
}
// No filters are told as an empty text, which is also what takes them away when given to
// setLayerFilterOption.
VorString _VorCADImporter::layerFilterOption() {
    return tell(this, "layerFilterOption", _layerData ? _layerData->option() : VorString());
}

// Adds to the paths that are there already; a second call doesn't replace those of the first.
void _VorCADImporter::setCommonPartsPath(const VorString& paths) {
    const JtString& text = quill::core(paths);
    // Cuts the text at each colon. For "/a:/b" the first round finds the colon at 2 and adds "/a";
    // the second starts at 3, finds none, and adds the rest, "/b", for which part gets -1 as its
    // length. The negative `colon` then ends the loop. A text without a colon gives one entry, and
    // two colons in a row give an empty one between them.
    for (int from = 0, colon = 0; colon >= 0; from = colon + 1) {
        colon = text.find(':', from);
        _commonPartsPaths.push_back(text.part(from, colon < 0 ? -1 : colon - from));
    }
}
