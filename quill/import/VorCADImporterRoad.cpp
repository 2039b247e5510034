/*
 * Leads from a file name or a buffer to the root of a new tree, and fixes the order of the steps
 * around the building. Each import overload journals its call, prepares the fault list if there is
 * one, and packs its input into a `Source`. `importFrom` checks the input, keeps the importer
 * alive and turns exceptions into faults. `read` opens the partition, lets an `ImportRun` build
 * the tree, closes the file or keeps it open for late loading, and then applies the layer filters.
 * Retristripping and the XT callbacks are state of the whole process, not of one importer.
 */
#include <quill/core/Borrowed.h>
#include <quill/core/CoreCalls.h>
#include <quill/core/Services.h>
#include <quill/core/VorClientData.h>
#include <quill/core/system/Files.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/import/ImportRun.h>
#include <quill/import/LateLoading.h>
#include <quill/import/precise/XTImport.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIGlyphSetTable.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/xt/session/XTSession.h>

#include <unordered_map>

using namespace quill;

// From a file or a buffer to the root of a new tree.

struct _VorCADImporter::Source {
    // Alone decides the kind of source: null means a buffer. An empty name is therefore still a
    // file, and gets the fault for files. It points at the caller's string, which outlives the
    // import.
    const VorString* filename = nullptr;
    unsigned char* buffer = nullptr;
    int length = 0;

    bool isBuffer() const { return !filename; }
    bool isEmpty() const { return filename ? filename->isEmpty() != 0 : !buffer || length < 1; }
    // Empty for a buffer, so messages about a buffer don't carry a name.
    JtString baseName() const {
        JtString name;
        if (filename) basename(core(*filename), name);
        return name;
    }
};

namespace {

constexpr auto warning = VorFault::VorWARNING_SEVERITY, error = VorFault::VorERROR_SEVERITY;

// `faults` is null when the host called an overload without a list; it is handed on as it is.
void addImportFault(VorEntityList* faults, VorFault::FaultCode code, VorFault::FaultSeverity severity,
                    const char* message, const FaultContext& context = {}) {
    addFault(faults, {code, severity, VorFault::VorIMPORT_CATEGORY}, message, nullptr, context);
}

// To be added to the report of a file that couldn't be opened
std::string foreignLayout() {
    // Only a failure with the code JtNOT_SUPPORTED adds the hint; others add nothing. The blank in
    // front joins it to the sentence before.
    const JtError* failure = JtErrorState::error();
    return failure && failure->code() == JtNOT_SUPPORTED ? std::string(" ") + foreignLayoutText : "";
}

// Answers null after a failure, once the stream and the fault list both have the report, so `read`
// can simply return.
Jt::SharedPtr<JtPartition> openFile(const JtString& path, const JtString& baseName, VorEntityList* faults) {
    JtString directory;
    dirname(path, directory);
    Jt::SharedPtr<JtPartition> partition;
    // Directory and name are joined without a separator between them, so `directory` has to bring
    // its own.
    if (openPartitionFile({}, directory + baseName, nullptr, partition)) return partition;
    post(VorInfo::VorERROR, "VorCADImporter::import()\n", "Unable to open '", baseName, "'.\n", openFailure(),
         "Aborting import.\n");
    // The joined text is a temporary that lives until this call ends, which is long enough for
    // c_str().
    addImportFault(faults, VorFault::VorFILE_OPEN_FAULT, error,
                   ("Unable to open file. Aborting import." + foreignLayout()).c_str(),
                   toVorString(baseName));
    return nullptr;
}

// A buffer that can't be opened is reported as a warning, while a file that can't be opened is an
// error. A host that sorts faults by severity sees the two differently, though both imports answer
// null.
Jt::SharedPtr<JtPartition> openBuffer(unsigned char* buffer, int length, VorEntityList* faults) {
    const auto stream = Jt::make<Jt::MemoryByteStream>(false);
    stream->setData(buffer, length);
    Jt::SharedPtr<JtPartition> partition;
    if (openPartitionFromStorage(Jt::make<Jt::ProxyStorageLocation>(stream), nullptr, partition))
        return partition;
    post(VorInfo::VorWARN, "VorCADImporter::import()\n", "Unable to open input JT buffer. Aborting import.",
         foreignLayout());
    addImportFault(faults, VorFault::VorBUFFER_OPEN_FAULT, warning,
                   ("Unable to open input JT buffer. Aborting import" + foreignLayout()).c_str());
    return nullptr;
}

// Only files can be read later, and only when they know how.
bool canLoadLate(const JtPartition& partition, bool isBuffer, const JtString& baseName,
                 VorEntityList* faults) {
    // A buffer has to last only until the import returns, so there would be nothing left to read
    // from later. This is asked first, as the version doesn't matter then.
    if (isBuffer) {
        warnOfImport("Late-load not supported for import from buffer.", lineEnd,
                     "Buffer will be loaded without late-load support.");
        addImportFault(
            faults, VorFault::VorLATE_LOAD_BUFFER_FAULT, warning,
            "Late-load not supported for import from buffer. Buffer will be loaded without late-load "
            "support.");
        return false;
    }
    // Refusing isn't a failure: the caller turns late loading off, and the import reads everything
    // at once. A file of version 8.1, for instance, is loaded whole, with a warning.
    int major = -1, minor = -1;
    partition.datastoreVersion(major, minor);
    if (isAtLeast95(major, minor)) return true;
    warnOfImport("Late-load not supported for: '", baseName, "' as file version is earlier than JT v9.5",
                 lineEnd, "File will be loaded without late-load support");
    addImportFault(
        faults, VorFault::VorLATE_LOAD_FILE_VERSION_FAULT, warning,
        "Late-load not supported. File version is earlier than JT v9.5. File will be loaded without "
        "late-load support",
        toVorString(baseName));
    return false;
}

// A file that is read late stays open after the import, unless the import fails.
class KeptOpen {
  public:
    // A null file makes the whole object idle, so `read` can declare it whether or not it loads
    // late.
    explicit KeptOpen(const Jt::SharedPtr<OpenFile>& file) : _file(file) {
        if (_file) keepOpen(_file);
    }
    // Takes back what the constructor did, unless succeeded() has cleared `_file`. This covers an
    // exception anywhere during the build.
    ~KeptOpen() {
        if (_file) letGo(_file);
    }
    void succeeded() { _file.reset(); }

  private:
    Jt::SharedPtr<OpenFile> _file;
};

/// What layer filters have taken from the new tree is still in the files.
void noteLeftOut(const std::vector<std::pair<VorEntityPtr<VorHierarchy>, unsigned>>& filtered,
                 const JtPartition& root) {
    // Nodes from the same place share one SourceFile. The null key stands for nodes without a
    // place of their own, which belong to the partition being imported.
    std::unordered_map<const JtStorageLocation*, Jt::SharedPtr<SourceFile>> files;
    for (const auto& [node, kinds] : filtered) {
        // Climbs from the node to the nearest one that knows its source and stops there. If none
        // does up to the root, `place` stays null and the SourceFile is made from `root`.
        const JtStorageLocation* place = nullptr;
        for (VorHierarchy* above = node; above && !place; above = above->parent())
            place = _VorHierarchy::cast(above)->source().get();
        LoadState& state = _VorUnitHierarchy::cast(node)->makeLoadState();
        Jt::SharedPtr<SourceFile>& file = files[place];
        if (!file)
            file = place ? Jt::make<SourceFile>(
                               Jt::SharedPtr<JtStorageLocation>(const_cast<JtStorageLocation*>(place)))
                         : Jt::make<SourceFile>(root);
        // A node that already has a file to read from keeps it, and only the kinds are added;
        // otherwise it gets the one found above.
        state.leaveOut(kinds, state.leftOut().file ? state.leftOut().file : file);
    }
}

} // namespace

VorEntityPtr<VorHierarchy> _VorCADImporter::read(const Source& source, VorEntityList* faults,
                                                 VorClientData* info) {
    const JtString baseName = source.baseName();
    memoryProfile("VOR CAD Importer before Tarn open");
    const Jt::SharedPtr<JtPartition> partition = source.isBuffer()
                                                     ? openBuffer(source.buffer, source.length, faults)
                                                     : openFile(core(*source.filename), baseName, faults);
    if (!partition) return nullptr;
    memoryProfile("VOR CAD Importer after Tarn open");

    // A copy, because late loading may be turned off below for this source alone. The importer
    // keeps its setting for the next import.
    ImportOptions options = _options;
    // The switch is static, so it is set anew for each import, before the build; otherwise the
    // choice of another importer would still hold.
    VorPMIGlyphSetTable::setGlyphRetristrip(options.retristrip == VorPMI_RETRISTRIP_ON);
    if (options.lateLoad && !canLoadLate(*partition, source.isBuffer(), baseName, faults))
        options.lateLoad = VorLATE_LOAD_OFF;
    const auto file = Jt::make<OpenFile>(partition);
    // Stands before the build, so that an exception from there lets go of the file. Without late
    // loading it gets null and does nothing.
    KeptOpen kept(options.lateLoad ? file : nullptr);

    NamesInFile::Import names;
    const XTImportScope xt(false);
    // The pair encloses only the making and building of the run; the file is already open. What
    // the callbacks answer isn't used.
    if (_xtPreReadCB) _xtPreReadCB();
    ImportRun run(*this, options, file->texturesFor(nullptr), faults, info);
    VorEntityPtr<VorHierarchy> root = run.build(partition);
    if (_xtPostReadCB) _xtPostReadCB();

    // With late loading the file isn't closed. It is asked for its textures again, now with the
    // root, which didn't exist yet when the run got them.
    if (options.lateLoad) {
        file->texturesFor(root);
    } else {
        memoryProfile("VOR CAD Importer before Tarn close");
        // Closing also tells whether everything could be read. A failure is reported as an error,
        // but the tree built so far is still returned.
        if (!file->close()) {
            post(VorInfo::VorERROR, "VorCADImporter::import()\n", "Unable to read all of '", baseName, "'.\n",
                 openFailure());
            addImportFault(faults, VorFault::VorFILE_OPEN_FAULT, error, "Unable to read all of the file.",
                           toVorString(baseName));
        }
        memoryProfile("VOR CAD Importer after Tarn close");
    }
    // A null root is reported in there and doesn't stop the steps below.
    applyLayerFilters(root);
    // Has to follow the filtering, which is what fills the list taken here. `partition` is still
    // held by this method, even when the file has been closed.
    if (_layerData) noteLeftOut(_layerData->takeLeftOut(), *partition);
    run._applyULPTessellation();
    // From here the file stays open for late loading. Moving this up would leave it open when one
    // of the steps before throws.
    kept.succeeded();
    names.finish();
    return root;
}

VorHierarchy* _VorCADImporter::importFrom(const Source& source, VorEntityList* faults, VorClientData* info) {
    const Borrowed kept(this, faults); // a callback may let go of it
    // Checked before anything is opened, so that the host gets a fault naming the empty input and
    // not a failure to open.
    if (source.isEmpty()) {
        if (source.isBuffer())
            addImportFault(faults, VorFault::VorBUFFER_OPEN_FAULT, error,
                           "NULL or 0 length buffer supplied.");
        else
            addImportFault(faults, VorFault::VorFILE_OPEN_FAULT, error, "NULL input filename.");
        return nullptr;
    }
    // A count of zero means that the library isn't started, and then nothing may be built.
    if (!VorEntityFactory::initCount()) {
        addImportFault(faults, VorFault::VorUNKNOWN_FAULT, error, "The library is not started.");
        return nullptr;
    }
    const RunningCall started;
    const VorString context("VorCADImporter::import()");
    try {
        // The smart pointer owns the tree until the last step. If leaveToHost throws, the tree is
        // released and the host gets null.
        VorEntityPtr<VorHierarchy> root = read(source, faults, info);
        leaveToHost(root, faults);
        // Gives up the pointer without destroying the tree, which is how the host gets a root that
        // nobody references.
        return root.handOut();
    } catch (const Jt::StdException& e) {
        reportException(context, faults, VorFault::VorIMPORT_CATEGORY, this, e);
    } catch (...) {
        // The last net: what isn't a Jt exception, such as one thrown by a host's callback, ends
        // here, so no exception from `read` reaches the host.
        reportUnknownException(context, faults, VorFault::VorIMPORT_CATEGORY, this);
    }
    return nullptr;
}

VorHierarchy* _VorCADImporter::import(unsigned char* buffer, int length, VorEntityList*& faults,
                                      VorClientData* info) {
    Call call(this, className, "import");
    if (call) {
        call.in("buffer", describeBytes(buffer, length));
        call.in("buffLen", length);
        // The faults are journaled even when the import answers null, which is when they matter
        // most.
        call.out("faults", faults, {.evenOnFailure = true});
        call.in("info", info);
    }
    // Must come before importFrom, which takes the list by value: a list made later wouldn't reach
    // it.
    startFaults(faults, {this, info});
    // `filename` isn't named and so stays null, which marks the source as a buffer.
    return call.result(importFrom({.buffer = buffer, .length = length}, faults, info));
}

VorHierarchy* _VorCADImporter::import(unsigned char* buffer, int length, VorEntityList*& faults) {
    Call call(this, className, "import");
    if (call) {
        call.in("buffer", describeBytes(buffer, length));
        call.in("buffLen", length);
        call.out("faults", faults, {.evenOnFailure = true});
    }
    startFaults(faults, {this});
    return call.result(importFrom({.buffer = buffer, .length = length}, faults, nullptr));
}

VorHierarchy* _VorCADImporter::import(unsigned char* buffer, int length) {
    Call call(this, className, "import");
    if (call) {
        call.in("buffer", describeBytes(buffer, length));
        call.in("buffLen", length);
    }
    // Without a list, reports go only to the streams.
    return call.result(importFrom({.buffer = buffer, .length = length}, nullptr, nullptr));
}

VorHierarchy* _VorCADImporter::import(const VorString& filename, VorEntityList*& faults,
                                      VorClientData* info) {
    Call call(this, className, "import");
    if (call) {
        call.in("filename", filename);
        call.out("faults", faults, {.evenOnFailure = true});
        call.in("info", info);
    }
    startFaults(faults, {this, info});
    // The address of the parameter is enough, since the source isn't used after importFrom
    // returns.
    return call.result(importFrom({.filename = &filename}, faults, info));
}

VorHierarchy* _VorCADImporter::import(const VorString& filename, VorEntityList*& faults) {
    Call call(this, className, "import");
    if (call) {
        call.in("filename", filename);
        call.out("faults", faults, {.evenOnFailure = true});
    }
    startFaults(faults, {this});
    return call.result(importFrom({.filename = &filename}, faults, nullptr));
}

VorHierarchy* _VorCADImporter::import(const VorString& filename) {
    Call call(this, className, "import");
    if (call) call.in("filename", filename);
    // importFrom holds the importer too, but only until it returns. `_options` is read after that,
    // so this method needs a hold of its own.
    const Borrowed kept(this); // a callback may let go of it
    noteXTEditsBeforeImport();
    VorHierarchy* const root = importFrom({.filename = &filename}, nullptr, nullptr);
    // Tracking starts only after a successful import with VorSTT_LOAD_PASSTHROUGH. Of the
    // overloads, only this one, with a file name alone, takes these two steps around the import.
    if (root && _options.stt == VorSTT_LOAD_PASSTHROUGH) startXTEditTracking();
    return call.result(root);
}

int _VorCADImporter::applyLayerFilters(VorHierarchy* root) {
    if (!root) {
        post(VorInfo::VorERROR, "NULL input node.", lineEnd);
        return 0;
    }
    // Without filters the tree stays as it is, and that counts as success.
    return _layerData ? _layerData->applyLayerFilters(root) : 1;
}
