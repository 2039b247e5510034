#include <quill/import/LateLoading.h>

#include <quill/core/CoreCalls.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/ImportRun.h>
#include <quill/import/content/PMIContent.h>
#include <quill/import/precise/XTImport.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

namespace {

using I = VorCADImporter;

Jt::SharedPtr<OpenFile> keptFile;
bool isUsed = false; // by nodes that a host may keep beyond the last fini

Jt::SharedPtr<OpenFile> open(const Jt::SharedPtr<JtStorageLocation>& place) {
    if (keptFile && keptFile->partition().storageLocation()->isEqual(place.get())) return keptFile;
    Jt::SharedPtr<JtPartition> partition;
    if (!openPartitionFromStorage(place, nullptr, partition)) return nullptr;
    return keptFile = Jt::make<OpenFile>(partition);
}

// As the import would have read the levels
ImportOptions optionsOf(const _VorPart& part) {
    ImportOptions options;
    const int flags = part.getLoadState(options.lod);
    options.brep = I::VorBREP_AND_TESS;
    options.shapes = flags & _VorPart::loadShapesLevel ? I::VorLOD_BY_INDEX : I::VorALL_LODS;
    options.ulpTessellate = flags & _VorPart::loadShapesMore;
    return options;
}

/// False when the file can't be opened again, or the part isn't found in it.
bool loadLevels(_VorUnitHierarchy& unit) {
    _VorPart& part = *_VorPart::cast(&unit.unitNode());
    const Jt::SharedPtr<OpenFile> file = open(part.partition()->storageLocation());
    if (!file) return false;
    JtNode* levels = file->levels().find(part.getJtNameProperty());
    if (!levels) levels = file->levels().find(part._getJtFullName()); // the file was written anew meanwhile
    if (!levels) return false;
    const VorEntityPtr<_VorCADImporter> importer = new _VorCADImporter;
    ImportRun(*importer, optionsOf(part), file->texturesFor(part.getRoot()), nullptr)
        .loadLevels(levels, part);
    return true;
}

// One row a kind of content, in the order in which they are loaded
constexpr struct Loader {
    int content;
    const char* what;
    bool (*load)(_VorUnitHierarchy& unit); // false when the content can't be had
    int needs = 0;                         // content that has to be there first
} loaders[] = {
    {VorLateLoad::SHAPES, "shapes", loadLevels},
    {VorLateLoad::XT_BREP, "XT bodies", loadPendingXT, VorLateLoad::SHAPES},
    {VorLateLoad::PMI, "PMI", loadPendingPMI},
};

void run(const Loader& loader, _VorUnitHierarchy& unit) {
    VorUnitHierarchy& node = unit.unitNode();
    const JtString file = unit.partition()->storageLocation()->name();
    const VorString context("VorCADImporter::import()");
    unit.setLoading();
    bool loaded = false;
    try {
        loaded = loader.load(unit);
        if (!loaded)
            post(VorInfo::VorERROR, "VorLateLoad::load()\n", "Unable to load the ", loader.what, " of '",
                 _VorHierarchy::cast(&node)->nameText(), "' from '", file, "'.\n", openFailure());
    } catch (const Jt::StdException& e) {
        reportException(context, nullptr, VorFault::VorIMPORT_CATEGORY, &node, e);
    } catch (...) {
        reportUnknownException(context, nullptr, VorFault::VorIMPORT_CATEGORY, &node);
    }
    unit.markLoaded(loader.content);
    if (!loaded) unit.setContentLost();
}

void load(VorHierarchy& node, int content) {
    _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&node);
    if (!unit || !unit->isLateLoadPending() || unit->isLoading()) return;
    if (!VorEntityFactory::initCount()) return; // it can still be had when the library runs again
    node.ref();                                 // a fault that names the node must not be its last holder
    for (const Loader& loader : loaders) {
        if (content != loader.content && content != VorLateLoad::EVERYTHING) continue;
        if (!unit->testLoadFlags(loader.content) || !unit->partition()) continue;
        if (loader.needs) load(node, loader.needs);
        run(loader, *unit);
    }
    node.unrefNoDelete();
}

} // namespace

OpenFile::~OpenFile() {
    try {
        close();
    } catch (...) { // nobody reads it any more
    }
}

bool OpenFile::close() {
    _levels.reset();
    _textures.clear();
    return _partition->close();
}

const LevelIndex& OpenFile::levels() {
    if (!_levels) _levels.emplace(*_partition);
    return *_levels;
}

TextureCache& OpenFile::texturesFor(const VorHierarchy* root) {
    if (std::exchange(_root, root) != root) _textures.clear();
    return _textures;
}

void quill::keepOpen(const Jt::SharedPtr<OpenFile>& file) {
    keptFile = file;
    isUsed = true;
    initLateLoad();
}

void quill::letGo(const Jt::SharedPtr<OpenFile>& file) {
    if (keptFile == file) keptFile.reset();
}

void quill::initLateLoad() {
    if (isUsed) VorLateLoad::install(load);
}

void quill::finiLateLoad() {
    VorLateLoad::install(nullptr);
    keptFile.reset();
}

const char* quill::openFailure() {
    const JtError* error = JtErrorState::error();
    switch (error ? error->code() : JtREPORT) {
    case JtREPORT:
        return "";
    case JtBAD_FILE:
        return "Bad file detected.\n";
    case JtNOT_SUPPORTED:
        return foreignLayoutText;
    case JtCORRUPT_FILE:
    case JtLINE_ENDS:
        return "Corrupt file detected.\n";
    case JtNO_FILE:
        return "Unable to locate file.\n";
    case JtFILE_EXISTS:
        return "File already exists.\n";
    case JtUNREADABLE:
        return "File is unreadable.\n";
    case JtREAD:
        return "Failed file read.\n";
    case JtSEEK:
        return "Seek failure during file read.\n";
    default:
        return "Unknown.\n";
    }
}
