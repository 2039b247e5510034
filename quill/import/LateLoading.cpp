/*
 * Loads content that an import left in its file once a node is asked for it. The entry point is
 * load(), which is installed in VorLateLoad and goes through the table of loaders; run() carries
 * out one row and settles the node's LoadState. Files are reached through open(), which shares a
 * short list of open ones, so that loads from the same file need not open it again. Each load goes
 * through readLate(), which turns exceptions into faults.
 */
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

#include <algorithm>

using namespace quill;

namespace {

using I = VorCADImporter;

// Never deleted, so no destructor closes files while the program's statics go down; finiLateLoad()
// empties it.
auto& keptFiles = *new std::vector<Jt::SharedPtr<OpenFile>>; // the last one that was read comes first
bool isUsed = false; // by nodes that a host may keep beyond the last fini

bool liesAt(const JtStorageLocation& place, const OpenFile& file) {
    return file.partition().storageLocation()->isEqual(&place);
}

// A place has one entry at most, so a newly opened edition replaces the old one. With four files
// kept, a fifth drops the last, which is the one unused for longest.
void keep(const Jt::SharedPtr<OpenFile>& file) {
    constexpr std::size_t most = 4; // of products that are compared, or put together
    std::erase_if(keptFiles, [&](const Jt::SharedPtr<OpenFile>& other) {
        return liesAt(*file->partition().storageLocation(), *other);
    });
    keptFiles.insert(keptFiles.begin(), file);
    if (keptFiles.size() > most) keptFiles.pop_back();
}

/// As it is now, which may be another edition. Null when it isn't there.
Jt::SharedPtr<OpenFile> open(const SourceFile& source) {
    // The file in front is taken without comparing stamps, which spares a row of loads from one
    // file that work. One further back must still have the stamp it was opened with, or it is
    // opened anew.
    const auto known = std::ranges::find_if(keptFiles, [&](const Jt::SharedPtr<OpenFile>& file) {
        return liesAt(*source.place(), *file) && source.isSame(file->partition()) &&
               (file == keptFiles.front() || file->stamp == stampOf(source.path()));
    });
    Jt::SharedPtr<JtPartition> partition;
    if (known != keptFiles.end())
        std::rotate(keptFiles.begin(), known, known + 1);
    else if (openPartitionFromStorage(source.place(), nullptr, partition))
        keep(Jt::make<OpenFile>(partition));
    else
        return nullptr;
    return keptFiles.front();
}

/// False when the file is away or has changed since the import.
bool loadPendingLevels(_VorUnitHierarchy& unit) {
    _VorPart& part = *_VorPart::cast(&unit.unitNode());
    LoadState& state = part.makeLoadState();
    const Jt::SharedPtr<OpenFile> file = open(*state.file());
    if (!file) {
        // Being away isn't final: run() then returns before finish(), so the levels go on waiting.
        // A changed file, below, counts as a failure and ends the wait.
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
    // Otherwise this run could leave the levels for later once more.
    options.lateLoad = I::VorLATE_LOAD_OFF;
    ImportRun(options, file->texturesFor(part.getRoot())).loadLevels(levels, part);
    return true;
}

// One row a kind of content, in the order in which they are loaded
constexpr struct Loader {
    VorLateLoad::Content content;
    const char* what;
    bool (*load)(_VorUnitHierarchy& unit);          // false when the content can't be had
    std::optional<VorLateLoad::Content> needs = {}; // it has to be there first
} loaders[] = {
    {VorLateLoad::SHAPES, "shapes", loadPendingLevels},
    {VorLateLoad::XT_BREP, "XT bodies", loadPendingXT, VorLateLoad::SHAPES},
    {VorLateLoad::PMI, "PMI", loadPendingPMI},
};

// While the loading flag is set, a load() that comes back for the same node returns at once. Since
// readLate() lets no exception out, the flag is cleared again in any case, and loaded stays false
// after a throw.
void run(const Loader& loader, _VorUnitHierarchy& unit) {
    VorUnitHierarchy& node = unit.unitNode();
    LoadState& state = unit.makeLoadState();
    const JtString file = state.file() ? state.file()->place()->name() : JtString();
    state.setLoading(true);
    bool loaded = false;
    readLate(node, [&] {
        loaded = loader.load(unit);
        if (!loaded)
            post(VorInfo::VorERROR, "VorLateLoad::load()\n", "Unable to load the ", loader.what, " of '",
                 _VorHierarchy::cast(&node)->nameText(), "' from '", file, "'.\n", openFailure());
    });
    state.setLoading(false);
    if (state.isAway()) return;
    // Settled after a failure too, so that the same content isn't tried and reported over and
    // over.
    state.finish(loader.content);
    if (!loaded) state.setLost();
}

// Takes one kind of content or EVERYTHING. Asking for XT_BREP while the shapes still wait loads
// SHAPES first, through the call to itself, and then the bodies.
void load(VorHierarchy& node, int content) {
    _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&node);
    if (!unit) return;
    // A failed read marks the node as changed, which keeps the next request for UNREAD from trying
    // again.
    if (content == VorLateLoad::UNREAD && unit->loadState().isUnread() && !unit->loadState().isChanged() &&
        !readFileOf(*unit))
        unit->makeLoadState().setChanged();
    if (!unit->loadState().isWaiting() || unit->loadState().isLoading()) return;
    if (!VorEntityFactory::initCount()) return; // it can still be had when the library runs again
    if (unit->loadState().isAway()) {
        // A request for a single kind stays silent while the file is away; EVERYTHING clears the
        // mark and tries once more.
        if (content != VorLateLoad::EVERYTHING) return; // that has been said
        unit->makeLoadState().setAway(false);
    }
    node.ref(); // a fault that names the node must not be its last holder
    for (const Loader& loader : loaders) {
        if (content != loader.content && content != VorLateLoad::EVERYTHING) continue;
        if (!unit->loadState().waitsFor(loader.content)) continue;
        if (loader.needs) load(node, *loader.needs);
        // Asked anew for each row, since the load just before may have found the file away.
        if (!unit->loadState().isAway()) run(loader, *unit);
    }
    // Gives back the reference without deleting the node, which the caller still uses.
    node.unrefNoDelete();
}

} // namespace

// The edition is compared again because open() hands out whatever lies at the place now.
Jt::SharedPtr<OpenFile> quill::openSourceOf(const LoadState::LeftOut& leftOut) {
    if (!leftOut.file || leftOut.file->path().empty()) return nullptr; // the bytes of a buffer may be gone
    const Jt::SharedPtr<OpenFile> file = open(*leftOut.file);
    return file && leftOut.file->isSame(file->partition()) ? file : nullptr;
}

// False means that something was thrown; a reader that merely fails has to say so itself, as run()
// does with its own flag.
bool quill::readLate(VorUnitHierarchy& node, const std::function<void()>& read) {
    const VorString context("VorCADImporter::import()");
    try {
        read();
        return true;
    } catch (const Jt::StdException& e) {
        reportException(context, nullptr, VorFault::VorIMPORT_CATEGORY, &node, e);
    } catch (...) {
        reportUnknownException(context, nullptr, VorFault::VorIMPORT_CATEGORY, &node);
    }
    return false;
}

OpenFile::OpenFile(const Jt::SharedPtr<JtPartition>& partition)
    : stamp(stampOf(*partition)), _partition(partition) {}
OpenFile::~OpenFile() {
    // An exception that left a destructor would end the program.
    try {
        close();
    } catch (...) { // nobody reads it any more
    }
}

bool OpenFile::close() {
    // The index and the textures go before the partition they were made from is closed.
    _content.reset();
    _textures.clear();
    return _partition->close();
}

const ContentIndex& OpenFile::content() {
    if (!_content) _content.emplace(*_partition);
    return *_content;
}

TextureCache& OpenFile::texturesFor(const VorHierarchy* root) {
    // Textures serve one root at a time: calls for A, A, B clear them at B, and going back to A
    // starts afresh.
    if (std::exchange(_root, root) != root) _textures.clear();
    return _textures;
}

void quill::keepOpen(const Jt::SharedPtr<OpenFile>& file) {
    keep(file);
    useLateLoading();
}

void quill::useLateLoading() {
    isUsed = true;
    initLateLoad();
}

void quill::letGo(const Jt::SharedPtr<OpenFile>& file) { std::erase(keptFiles, file); }

void quill::initLateLoad() {
    // After a fini, isUsed is still set, so the next init lets nodes that outlived it load again.
    if (isUsed) VorLateLoad::install(load);
}

void quill::finiLateLoad() {
    VorLateLoad::install(nullptr);
    keptFiles.clear();
}

const char* quill::openFailure() {
    const JtError* error = JtErrorState::error();
    // Without an error this takes the JtREPORT case, and the message in run() gets nothing added.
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
