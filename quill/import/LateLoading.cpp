#include <quill/import/LateLoading.h>

#include <quill/core/CoreCalls.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/ImportRun.h>
#include <quill/import/LateReferences.h>
#include <quill/import/content/PMIContent.h>
#include <quill/import/precise/XTImport.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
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

/// False when the file is away or has changed since the import.
bool loadLevels(_VorUnitHierarchy& unit) {
    _VorPart& part = *_VorPart::cast(&unit.unitNode());
    LoadState& state = part.makeLoadState();
    const Jt::SharedPtr<OpenFile> file = open(state.file()->place());
    if (!file) {
        state.setAway(true);
        return false;
    }
    if (!state.file()->isSame(file->partition())) {
        post(VorInfo::VorERROR, "The file has changed since the import.\n");
        return false;
    }
    JtNode* const levels = file->content().at(state.levels);
    if (!levels) return false;
    ImportOptions options = ImportedFile::optionsOf(state);
    options.brep = I::VorBREP_AND_TESS; // the import wanted them, whatever else the part has
    options.lateLoad = I::VorLATE_LOAD_OFF;
    options.besideGeometry = state.areLevelsOwn();
    const VorEntityPtr<_VorCADImporter> importer = new _VorCADImporter;
    ImportRun(*importer, options, file->texturesFor(part.getRoot()), nullptr).loadLevels(levels, part);
    return true;
}

// One row a kind of content, in the order in which they are loaded
constexpr struct Loader {
    VorLateLoad::Content content;
    const char* what;
    bool (*load)(_VorUnitHierarchy& unit);          // false when the content can't be had
    std::optional<VorLateLoad::Content> needs = {}; // it has to be there first
} loaders[] = {
    {VorLateLoad::SHAPES, "shapes", loadLevels},
    {VorLateLoad::XT_BREP, "XT bodies", loadPendingXT, VorLateLoad::SHAPES},
    {VorLateLoad::PMI, "PMI", loadPendingPMI},
};

void run(const Loader& loader, _VorUnitHierarchy& unit) {
    VorUnitHierarchy& node = unit.unitNode();
    LoadState& state = unit.makeLoadState();
    const JtString file = state.file() ? state.file()->place()->name() : JtString();
    const VorString context("VorCADImporter::import()");
    state.setLoading(true);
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
    state.setLoading(false);
    if (state.isAway()) return;
    state.finish(loader.content);
    if (!loaded) state.setLost();
}

void load(VorHierarchy& node, int content) {
    _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&node);
    if (!unit) return;
    if (content == VorLateLoad::UNREAD && unit->loadState().isUnread() && !unit->loadState().isChanged() &&
        !readFileOf(*unit))
        unit->makeLoadState().setChanged();
    if (!unit->loadState().isWaiting() || unit->loadState().isLoading()) return;
    if (!VorEntityFactory::initCount()) return; // it can still be had when the library runs again
    if (unit->loadState().isAway()) {
        if (content != VorLateLoad::EVERYTHING) return; // that has been said
        unit->makeLoadState().setAway(false);
    }
    node.ref(); // a fault that names the node must not be its last holder
    for (const Loader& loader : loaders) {
        if (content != loader.content && content != VorLateLoad::EVERYTHING) continue;
        if (!unit->loadState().waitsFor(loader.content)) continue;
        if (loader.needs) load(node, *loader.needs);
        if (!unit->loadState().isAway()) run(loader, *unit);
    }
    node.unrefNoDelete();
}

} // namespace

// With all that it holds: the options of the import were for what the host looks at, and this goes back into
// a file. Who works on the finest levels alone goes on so, since the next export adds the others.
static bool read(_VorUnitHierarchy& unit, ImportOptions options) {
    const VorEntityPtr<_VorCADImporter> importer = new _VorCADImporter;
    TextureCache textures;
    VorUnitHierarchy& node = unit.unitNode();
    const VorString context("VorCADImporter::import()");
    const XTImportScope xt(true);
    options.brep = I::VorBREP_AND_TESS; // a host may take the precise geometry away
    if (const auto* file = dynamic_cast<const ImportedFile*>(unit.loadState().file().get())) {
        options.xtEdit = file->options.xtEdit;
        if (file->options.shapes == I::VorHIGH_LOD) options.shapes = I::VorHIGH_LOD;
    }
    options.besidePMI |= hasAnnotations(unit);
    try {
        if (ImportRun run(*importer, options, textures, nullptr); run.readFileOf(unit)) {
            followReferencesInto(node);
            return true;
        }
        post(VorInfo::VorWARN, "VorLateLoad::load()\n", "Unable to read the file of '", node.name(), "': '",
             unit.loadState().file()->place()->name(), "'.\n", openFailure());
        return false;
    } catch (const Jt::StdException& e) {
        reportException(context, nullptr, VorFault::VorIMPORT_CATEGORY, &node, e);
    } catch (...) {
        reportUnknownException(context, nullptr, VorFault::VorIMPORT_CATEGORY, &node);
    }
    unit.setContentLost(); // some of it is there
    return true;
}

bool quill::readFileOf(_VorUnitHierarchy& unit) { return read(unit, ImportOptions::everything()); }

// What else comes from the file refers to its root by the name and the ids that this has there.
bool quill::readFileBeside(_VorUnitHierarchy& unit, bool isGeometryOwn) {
    VorUnitHierarchy& node = unit.unitNode();
    ImportOptions options = ImportOptions::everything();
    const _VorPMIDataManager* const manager = unit.get_VorPMIDataManager();
    options.besidePMI = manager && manager->lastId() > 0; // references may still name PMI that is gone
    options.besideGeometry = isGeometryOwn;
    if (!read(unit, options)) return false;
    readUnreadReferrersBelow(node);
    return true;
}

/// Of a file that an export has written since the import
static LoadState::LeftOut leftOutOfNew(const LoadState::LeftOut& before, const JtPartition& file) {
    LoadState::LeftOut now = before;
    const auto* const source = dynamic_cast<const ImportedFile*>(before.file.get());
    // The options that have chosen some of the levels say nothing of another number.
    const auto hasAsMany = [&](const Jt::SharedPtr<JtNode>& levels) {
        return levels->isA(JtRangeLOD::classTypeID()) && levels->numChildren() == before.numLevels;
    };
    if (source && std::ranges::any_of(file.firstChild()->children(), hasAsMany))
        now.file = Jt::make<ImportedFile>(file, source->options);
    return now;
}

const char* quill::readLeftOut(_VorUnitHierarchy& unit, const Jt::SharedPtr<JtPartition>& file) {
    const LoadState::LeftOut &known = unit.loadState().leftOut(),
                             leftOut = known.kinds ? known : leftOutOfNew(*known.rewritten, *file);
    constexpr unsigned annotations = LoadState::PMI | LoadState::FEATURES,
                       shapes =
                           LoadState::LEVELS | LoadState::SHAPES | LoadState::SOLIDS | LoadState::RESULTS,
                       precise = LoadState::PRECISE | LoadState::LIGHT_FORM;
    _VorPart* const part = _VorPart::cast(&unit.unitNode());
    int major = -1, minor = -1;
    file->datastoreVersion(major, minor);
    const auto* const source = dynamic_cast<const ImportedFile*>(leftOut.file.get());
    if (!source || (leftOut.kinds & ~(annotations | shapes | precise)) ||
        (source->options.brep == I::VorTESS_ONLY && (leftOut.kinds & LoadState::PRECISE)) ||
        (hideCaeResults(major) && (leftOut.kinds & LoadState::RESULTS)))
        return "The import has left out content that can't join the rest. Import the file again.\n";
    if (!source->isSame(*file)) return "The file has changed since the import.\n";

    const ImportOptions past = source->options;
    ImportOptions options = ImportOptions::everything();
    options.past = &past;
    options.xtEdit = past.xtEdit;
    options.besidePMI = hasAnnotations(unit);
    options.missing = leftOut.kinds & (annotations | LoadState::LIGHT_FORM);
    if ((leftOut.kinds & LoadState::PMI) && past.features == I::VorFEATURE_OFF)
        options.missing |= LoadState::FEATURES; // nobody has looked for them
    if (leftOut.kinds & shapes) options.missing |= LoadState::LEVELS;
    if (part && past.brep == I::VorNO_GEOM) options.missing |= LoadState::LEVELS | precise;
    if (!(options.missing & LoadState::PMI)) options.pmi = I::VorNONE;
    if (!(options.missing & LoadState::FEATURES)) options.features = I::VorFEATURE_OFF;
    if ((options.missing & precise) && part->hasPreciseGeometry())
        return "The part has got other precise geometry since the import.\n";

    const VorEntityPtr<_VorCADImporter> importer = new _VorCADImporter;
    TextureCache textures;
    try {
        const XTImportScope xt(true);
        ImportRun(*importer, options, textures, nullptr)
            .readMissing(Jt::SharedPtr<JtNode>(file->firstChild()), unit);
        if (part) {
            part->loadTessParamsFromProperties([](int, int) { return true; });
            part->levelsInFile().packed.reset();
        }
        unit.makeLoadState().setLeftOut({});
        if (part && part->hasPreciseGeometry() && leftOut.numLevels) // which the next export makes
            unit.makeLoadState().leaveOut(LoadState::LEVELS,
                                          Jt::make<ImportedFile>(*file, ImportOptions::everything()),
                                          leftOut.numLevels, true);
    } catch (const Jt::StdException& e) {
        reportException(VorString("VorCADImporter::import()"), nullptr, VorFault::VorIMPORT_CATEGORY,
                        &unit.unitNode(), e);
        unit.setContentLost(); // some of it is there
    }
    return nullptr;
}

Jt::SharedPtr<OpenFile> quill::openSourceOf(const LoadState::LeftOut& leftOut) {
    if (!leftOut.file || leftOut.file->path().empty()) return nullptr; // the bytes of a buffer may be gone
    const SourceFile& source = *leftOut.file;
    Jt::SharedPtr<OpenFile> file = open(source.place());
    if (file && !source.isSame(file->partition())) { // it is kept from before somebody wrote it anew
        keptFile.reset();
        file = open(source.place());
    }
    return file && source.isSame(file->partition()) ? file : nullptr;
}

LevelsInFile quill::findLevelsInFile(const _VorPart& part) {
    LevelsInFile found;
    const LoadState& state = part.loadState();
    const auto* const source = dynamic_cast<const ImportedFile*>(state.leftOut().file.get());
    if (!source) return found;
    found.node = part.levelsInFile().ofBuffer;
    if (!found.node && state.levels >= 0) found.file = openSourceOf(state.leftOut());
    if (found.file) found.node = Jt::SharedPtr<JtNode>(found.file->content().at(state.levels));
    if (!found.node) return found;
    found.withShapes = source->options.brep != I::VorBREP_ONLY;
    for (int level = 0; level < found.node->numChildren(); ++level)
        if (chooseLevel(source->options, level, found.node->numChildren()).read) found.known.push_back(level);
    return found;
}

TextureCache& LevelsInFile::textures(const _VorPart& part) {
    return file ? file->texturesFor(part.getRoot()) : _textures;
}

VorEntityPtr<_VorPart> quill::readLevels(const Jt::SharedPtr<JtNode>& levels, TextureCache& textures) {
    const VorEntityPtr<_VorPart> found = new _VorPart;
    const VorEntityPtr<_VorCADImporter> importer = new _VorCADImporter;
    ImportOptions options = ImportOptions::everything();
    options.keepsResults = true;
    try {
        ImportRun(*importer, options, textures, nullptr).loadLevels(levels, *found);
    } catch (const Jt::StdException&) {
        return nullptr;
    }
    return found;
}

OpenFile::OpenFile(const Jt::SharedPtr<JtPartition>& partition) : _partition(partition) {}
OpenFile::~OpenFile() {
    try {
        close();
    } catch (...) { // nobody reads it any more
    }
}

bool OpenFile::close() {
    _content.reset();
    _textures.clear();
    return _partition->close();
}

const ContentIndex& OpenFile::content() {
    if (!_content) _content.emplace(*_partition);
    return *_content;
}

TextureCache& OpenFile::texturesFor(const VorHierarchy* root) {
    if (std::exchange(_root, root) != root) _textures.clear();
    return _textures;
}

void quill::keepOpen(const Jt::SharedPtr<OpenFile>& file) {
    keptFile = file;
    useLateLoading();
}

void quill::useLateLoading() {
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
