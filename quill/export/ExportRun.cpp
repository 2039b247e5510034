/*
 * Carries an export from the tree of nodes to files or a buffer. run() keeps a fixed order: it
 * settles the options, loads content, divides the nodes into files, lets the host choose among
 * them and writes them. The steps share the options, the tree and the file entries as members, and
 * pass on lists of file numbers with the root's first. New files are held in _saved and replace
 * the old ones only when every write has succeeded; after that the nodes note where they lie. What
 * holds only during the export sits in scope objects, so that an early return ends it too.
 */
#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/brep/ulp/DisplacedGeometry.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Services.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/environment/ExportState.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/system/DirectoryLock.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/system/Programs.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/files/Directories.h>
#include <quill/export/files/FileExport.h>
#include <quill/export/files/FileOwners.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/export/files/OldFiles.h>
#include <quill/export/files/UnreadFiles.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/pmi/exchange/StringConverter.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>
#include <chrono>
#include <filesystem>

// From the root of a tree to files or a buffer.

namespace quill {
namespace {

constexpr auto error = VorFault::VorERROR_SEVERITY, warning = VorFault::VorWARNING_SEVERITY;
const char* const heading = "VorCADExporter::exportJt()\n";

/// Properties that nodes have only while they are written.
class PassingProperties {
  public:
    PassingProperties() = default;
    // A copy that went first would take the properties off while the original still needs them.
    PassingProperties(const PassingProperties&) = delete;
    // Compares pointers rather than keys, so a property of the same key that the node had before
    // stays. numProps() gives the count, and the loop runs down from there: with 3 properties it
    // looks at 2, 1 and 0.
    ~PassingProperties() {
        for (const auto& [node, property] : _added) {
            VorString key;
            VorProperty* found = nullptr;
            int index = 0;
            node->numProps(index);
            while (--index >= 0)
                if (node->getProp(index, key, found) && found == property) {
                    // One add is undone by one delete, and the indexes behind it no longer hold
                    // after that.
                    node->deleteProp(index);
                    break;
                }
        }
    }
    void add(VorHierarchy& node, const quill::Entities& properties) {
        for (VorEntity* entity : properties) {
            auto* property = static_cast<VorProperty*>(entity);
            // A property that the node refused is not noted, or the destructor could remove one
            // that was there before.
            if (node.addProp(property)) _added.emplace_back(&node, property);
        }
    }

  private:
    std::vector<std::pair<VorEntityPtr<VorHierarchy>, VorEntityPtr<VorProperty>>> _added;
};

/// The time in which files are written, as the host's callbacks see it.
class WritingSession {
  public:
    using Callback = VorCADExporter::XTWriteCB;
    // The host's callback runs before the kernel scope opens, and the destructor closes that scope
    // before the second callback, so that both run outside it.
    WritingSession(Callback before, Callback after, bool needsKernel) : _after(after) {
        if (before) before();
        if (needsKernel) _kernel.emplace();
    }
    // The kernel is reset by hand because members would go only after this body, and so after the
    // callback. An exception that left a destructor would end the program, so it is caught and
    // posted.
    ~WritingSession() {
        _kernel.reset();
        try {
            if (_after) _after();
        } catch (...) { // the files are written by now
            post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n",
                 "The callback after writing has thrown an exception.\n");
        }
    }
    WritingSession(const WritingSession&) = delete;

  private:
    const Callback _after;
    std::optional<MarbelScope> _kernel;
};

// An earlier export may have taken geometry off the part, and left the light form that it had made in its own
// precision.
void bringBackGeometry(_VorPart& part, const ExportOptions& options) {
    const _VorULP* const ulp = part.ulp();
    if (!ulp) return;
    // Geometry comes back in three cases: the light form was made for an export, this export wants
    // none, or it no longer fits the part.
    if (ulp->isForExport || options.is(VorCADExporter::VorINCLUDE_ULP_OFF) || part.isUlpOutdated())
        putBackGeometry(part);
    // Asked after the geometry is back, so that this counts. A part with no body, no XT data and
    // no levels keeps the light form, which is then all that it has.
    if (ulp->isForExport &&
        (part.brep() || part.hasXTBrepData() || part.numPolyLODs() > 0 || part.numPrimLODs() > 0))
        part.setUlp(nullptr);
}

} // namespace

ExportRun::ExportRun(_VorCADExporter& exporter, VorHierarchy& root, bool toBuffer, VorEntityList* faults)
    : _exporter(exporter), _faults(faults), _toBuffer(toBuffer), _options(exporter.options()), _tree(root),
      _ahead(exporter, _options) {
    // The options are this run's own copy, so the change doesn't reach the exporter.
    if (toBuffer) _options.choose(X::VorMONOLITHIC);
    if (_VorCaeManager* manager = _VorCaeManager::instance()) manager->ids.checkIndex();
    pmiStringConversionErrors = faults;
}
// The pointer outlives this run, while the caller's list may not.
ExportRun::~ExportRun() { pmiStringConversionErrors = nullptr; }

// False stands for a failure as well as for a run that has to be repeated; beginsAgain() tells
// them apart.
bool ExportRun::run() {
    memoryProfile("VOR CAD Exporter exportJt() BEGIN");
    if (!_toBuffer && _exporter.paths().exportPath.empty()) {
        fault(VorFault::VorEXPORT_PATH_FAULT, warning, "Export path has not been set!");
        post(VorInfo::VorWARN, heading, "Export path has not been set!\n");
        return false;
    }
    // Goes through the whole tree before the steps below load content or add properties to any
    // node.
    for (int i = 0; i < _tree.size(); ++i)
        if (isOfEndedRun(node(i))) {
            fault(VorFault::VorLATE_LOAD_FAULT, error,
                  "The library was stopped since. Build or import the model again.", &node(i),
                  node(i).name());
            return false;
        }
    const _VorPropertyFilter::Scope filter(_exporter.filter);
    versionContent.reset(); // what was marked so far may be in no file; each step marks what it writes
    // Has to come before chooseLowerLevels(), which reads the option for smart levels that this
    // may switch off.
    useLabels();
    chooseLowerLevels();
    memoryProfile("VOR CAD Exporter before Marbel processing");
    // Lives until run() returns, so the properties are on the nodes during all writing and come
    // off on every way out.
    PassingProperties configured;
    for (int i = 0; i < _tree.size(); ++i)
        if (_tree[i].type != VorEntity::VorINSTANCE && !isUnread(i))
            configured.add(node(i), _tree[i].type == VorEntity::VorPART ? _exporter._partProperties
                                                                        : _exporter._assemblyProperties);
    readContent();
    if (!divideIntoFiles()) return false;

    DirectoryScope directory(_faults);
    if (!_toBuffer && !directory.enter(_exporter.paths().exportPath)) return false;
    _directory = directory.current();
    FileList files = chooseFiles();
    // The assignment is meant: the result is kept for beginsAgain(), and true ends this run before
    // any file is written.
    if ((_beginsAgain = UnreadFiles(*this).readWhatChanges())) return false;
    memoryProfile("VOR CAD Exporter after Marbel processing");

    // Declared outside the block because the session has to end first: the host's callback after
    // writing then comes before any program is started.
    bool written;
    {
        // Made before the session and so destroyed after it, which keeps the converter in place
        // for both callbacks.
        const pmi::StringConverterScope converter(pmiStringConverters.onExport);
        const WritingSession session(_exporter._xtPreWriteCB, _exporter._xtPostWriteCB,
                                     isXTInitialised() || _options.is(X::VorAUTO_XTBREP_ON));
        memoryProfile("VOR CAD Exporter before JT file write(s)");
        askAboutFiles(files);
        written = writeFiles(files);
        _prepared.clear(); // with their temporary bodies, while the kernel runs
        memoryProfile("VOR CAD Exporter after JT file write(s)");
    }
    _containers.reportMissing(_faults);
    if (written && !_toBuffer) startPrograms();
    memoryProfile("VOR CAD Exporter exportJt() END");
    return written;
}

void ExportRun::readContent() {
    // Content is loaded before bringBackGeometry() looks at what the part holds, and the part
    // loads its body and light form only after that may have dropped the old one. Skipped nodes
    // don't count in _partsTotal.
    for (int i = 0; i < _tree.size(); ++i) {
        if (_tree[i].type == VorEntity::VorINSTANCE || isUnread(i)) continue;
        VorLateLoad::load(&node(i), VorLateLoad::EVERYTHING);
        _VorPart* const part = _VorPart::cast(&node(i));
        if (!part) continue;
        ++_partsTotal;
        bringBackGeometry(*part, _options);
        part->loadBrepAndUlp();
    }
}

// Levels with a name of their own are not the library's to add or leave out.
void ExportRun::useLabels() {
    const LodParameters& lods = _exporter.lods();
    // The first label switches the option off and so ends the loop, which gives one warning
    // however many levels have labels.
    for (int i = 0; i < lods.count && _options.is(X::VorSMART_LODS_ON); ++i) {
        const VorString label = lods.label(i);
        if (label.isEmpty()) continue;
        const char* const why = "LODLabels were found, forcing smartLODs to false.";
        fault(VorFault::VorLOD_FAULT, warning, why, nullptr, label);
        post(VorInfo::VorWARN, heading, why, "\n");
        _options.choose(X::VorSMART_LODS_OFF);
    }
}

void ExportRun::chooseLowerLevels() {
    const bool smart = _options.is(X::VorSMART_LODS_ON), low = _options.is(X::VorAUTO_LOW_LODS_ON);
    const LodParameters& lods = _exporter.lods();
    std::vector<float> fractions;
    for (int i = 0; i < lods.count; ++i)
        fractions.push_back(float(lods.real(i, VorTessParams::VorSIMPLIFIER_FRACTION)));
    // Sorts from large to small: 0.2, 0.6, 0.4 becomes 0.6, 0.4, 0.2. With neither option the
    // fractions keep the order of their levels.
    if (smart || low) std::sort(fractions.rbegin(), fractions.rend());
    KivGESimpLODOptimizer& optimiser = _exporter._lodOptimiser;
    optimiser.setExtendLevels(smart);
    optimiser.setSmartFractions(smart);
    optimiser.setAutoLowLevels(low);
    optimiser.setFractions(fractions.data(), int(fractions.size()));
}

// The host may take files out of the list and change their order.
void ExportRun::askAboutFiles(FileList& files) {
    if (!_exporter._rootNodeCB) return;
    // Leads from the first node of a file back to its number, since the host sees nodes and not
    // files.
    std::unordered_map<const VorEntity*, int> known;
    std::vector<int> heads;
    for (int number : files) {
        heads.push_back(file(number).head);
        known.emplace(&node(heads.back()), number);
    }
    const auto list = nodesOf(heads);
    _exporter._rootNodeCB(&_exporter, list);

    FileList chosen;
    for (VorEntity* entity : *list) {
        const auto found = known.find(entity);
        if (found == known.end()) {
            const char* const why = "New node added during JtFileRootNodeCB... this is not supported\n";
            fault(VorFault::VorEXPORT_CB_FAULT, warning, why, entity, "JtFileRootNodeCB");
            post(VorInfo::VorWARN, why);
            post(VorInfo::VorWARN, "Ignoring all modifications made during the callback\n\n");
            // Nothing has been changed in the caller's list yet, so a single unknown node also
            // undoes what the host removed or moved.
            return;
        }
        chosen.push_back(found->second);
    }
    // When the host turns the heads of files 0, 1, 2 into those of 2 and 0, the list becomes 2, 0.
    // File 1 keeps its entry in _files but is not written.
    files = std::move(chosen);
}

bool ExportRun::writeFiles(const FileList& files) {
    countFilesOfParts(files);
    markCopies(files);
    findWhatLeadsBeside();
    planMeshes(files);
    const UnreadFiles unread(*this);
    // Leaves before any old file is looked at or any new one begun.
    if (isRootEmpty() || !unread.areInReach()) return false;
    findOldFiles(files);
    describeParts();
    const auto due = filesDue(files);
    _mark = chooseMark();
    bool all = true;
    // The list has the root first and the deepest files last, so going from the back writes a file
    // before those that refer to it.
    std::for_each(files.rbegin(), files.rend(), [&](int number) {
        if (due.contains(number)) {
            memoryProfile("VOR CAD Exporter before JT write");
            // The operator doesn't short-circuit, so the remaining files are still written after
            // one has failed, and their faults are reported as well.
            all &= FileExport(*this, number).write();
            file(number).isComing = bool(file(number).partition); // else the host skips it
            if (file(number).isComing) _due.push_back(number);
            // A full batch is started here, and the call after the loop starts what is left over.
            if (_saved.isFull()) _saved.begin();
            memoryProfile("VOR CAD Exporter after JT write");
        } else if (_exporter._skipCB) {
            const auto heads = nodesOf(_tree.contentOf(file(number).head).heads);
            _exporter._skipCB(&_exporter, heads);
        }
    });
    _saved.begin();
    if (all) warnOfUnmet();
    // A buffer has nothing to replace. For files, the old ones stay untouched unless all writes
    // and the reading for others have succeeded.
    return all && (_toBuffer || (unread.readForOthers(_due) && replaceOldFiles()));
}

void ExportRun::findOldFiles(const FileList& files) {
    for (int number : files) {
        File& each = file(number);
        // Assumed for now; writeFiles() corrects it when the host skips the file.
        each.isComing = true;
        each.location = locationOf(each);
        if (_toBuffer) continue;
        // Must be set before isOverOld(), which reads it, and the location before both.
        each.mustBeNew = _owners->mustBeNew(pathOf(each));
        each.replaces = isOverOld(each);
    }
}

bool ExportRun::isOverOld(const File& file) {
    std::error_code none; // what can't be looked at is told by the write
    // A file that must be new never counts as replacing one, whatever lies at its place. A
    // directory of that name doesn't count either.
    return !file.mustBeNew && std::filesystem::is_regular_file(file.location->name().utf8(), none);
}

bool ExportRun::replaceOldFiles() {
    // Held until the function returns, so that the check, the replacing and the notes on the nodes
    // happen under one lock.
    const DirectoryLock lock(_directory.utf8(), DirectoryLock::writer);
    OldFiles old(*this);
    if (!old.mayGo() || !writePassingRoot()) return false;
    for (int number : _due) // some may have come from elsewhere since
        if (File& each = file(number); !each.replaces && isOverOld(each)) {
            each.replaces = true;
            // Files found only now missed readOldInfos(), so their old description is read here,
            // before replace() removes it.
            each.old = infoSegmentOf(each.location);
        }
    old.findLess(); // while they are there
    const std::vector<Jt::OutputBatch::Failure> failures = _saved.replace();
    for (const auto& [number, code] : failures) {
        const File& unsaved = file(number);
        reportUnsaved(unsaved, locationOf(unsaved)->name(), code);
    }
    // All failures are reported before leaving. The nodes are not told of a new place then, and
    // keep what they knew of the last save.
    if (!failures.empty()) return false;
    old.tellWhatIsGone();
    noteFiles();
    return true;
}

// Each lies somewhere else on the disk, so they are read side by side.
void ExportRun::readOldInfos(const std::unordered_set<int>& due) {
    // The numbers come from a set, so each file stands here once and each task writes only to its
    // own entry. The pointers hold as long as _files doesn't grow.
    std::vector<File*> replaced;
    for (int number : due)
        if (file(number).replaces) replaced.push_back(&file(number));
    Jt::parallel(replaced.size(), replaced.size(),
                 [&](std::size_t i) { replaced[i]->old = infoSegmentOf(replaced[i]->location); });
}

// After a save as a copy, the nodes still count as those of the original.
void ExportRun::noteFiles() const {
    if (_owners->save() == FileOwners::ofCopy) return;
    const std::unordered_set<int> due(_due.begin(), _due.end());
    const auto save = Jt::make<LastSave>();
    save->directory = _owners->directory();
    save->product = _owners->product();
    save->isOfMeshes = _options.is(X::VorTESS_ONLY);
    const auto named =
        Jt::make<LastSave>(*save); // of nodes that are still to come, in the files that lead there
    for (int i = 0; i < _tree.size(); ++i) {
        _VorUnitHierarchy* const units = _tree[i].block->units();
        const File& file = _files[std::size_t(_tree[i].file)];
        // A file counts as saved when this export wrote it or when an update found it current. One
        // that other files merely refer to counts as named, if no path is known for the node from
        // before.
        const bool isSaved = file.isCurrent || due.contains(_tree[i].file);
        const bool isNamed = file.partition && _owners->pathBefore(i).empty();
        if (!units || isUnread(i) || !(isSaved || isNamed)) continue;
        KnownFiles& files = units->makeFiles();
        files.save = isSaved ? save : named;
        files.saved = locationOf(file);
        // Only the node at the head begins the file. When a single part stands for the assembly,
        // no node is marked here, and the root gets the mark below.
        files.beginsSaved = file.head == i && !_reducedFrom;
    }
    KnownFiles& root = _tree[0].block->units()->makeFiles();
    if (_reducedFrom && !_due.empty()) { // the part only stands in the assembly's place
        root.save = save;
        root.saved = _files[std::size_t(_due.front())].location;
        root.beginsSaved = true;
    }
    // Remembers the count of changes only when assemblies and parts were both exported.
    if (_options.is(X::VorASSEMBLY_AND_PARTS)) root.asOf = _VorHierarchy::numChanges;
}

// Parts that stand in several files are gone through once, when memory allows to keep them that long.
void ExportRun::countFilesOfParts(const FileList& files) {
    // Without this setting the map stays empty. With it, a part that stands in three files gets
    // the count 3.
    if (!VorEnvironment::testOption(VorEnvironment::VorUSE_ALT_EXPORT, 1)) return;
    for (int number : files)
        for (int part : _tree.contentOf(file(number).head).parts)
            ++_filesOfParts[_VorPart::cast(&node(part))];
}

// A host that hears of parts may change them until their turn comes.
void ExportRun::planMeshes(const FileList& files) {
    const bool mayChange = _exporter._partPreCB || _exporter._partPostCB || _exporter._writeCB;
    if (mayChange || !_options.is(X::VorALL) || _options.is(X::VorBREP_ONLY)) return;
    std::vector<_VorPart*> parts;
    for (int number : files) { // the last file is written first
        const std::vector<int> inFile = _tree.contentOf(file(number).head).parts;
        // Parts go in backwards while files go in forwards, so that the list read from its end has
        // the order of writing. Files with the parts a, b and c, d give b, a, d, c, which reads c,
        // d, a, b from the end.
        for (auto part = inFile.rbegin(); part != inFile.rend(); ++part)
            parts.push_back(_VorPart::cast(&node(*part)));
    }
    _ahead.plan(std::move(parts));
}

// What has no file of its own goes into each that places it. An import makes one node of the copies again,
// but only of those that were written together: others may differ.
void ExportRun::markCopies(const FileList& files) {
    // True for a copy whose original lies in another file without beginning it. An original that
    // begins a file can be referred to there.
    const auto needsCopy = [this](int node) {
        const int original = _tree[node].original;
        return original >= 0 && !_tree.beginsFile(original) && _tree[original].file != _tree[node].file;
    };
    // One such node is enough to go on; without any, no marks are needed and the tree is not gone
    // through again.
    int node = 0;
    while (node < _tree.size() && !needsCopy(node)) ++node;
    const _VorPropertyFilter* const filter = _VorPropertyFilter::instance();
    const bool mayTellTime = !filter || !filter->holdsBack("Translation Date::"); // else no file tells it
    if (node == _tree.size() || !mayTellTime) return;

    std::vector<bool> isKnown(std::size_t(_tree.size()));
    // Taken once for the whole export, so that a node has the same mark in each file, while a
    // later export gives another.
    const std::string time = std::to_string(std::chrono::system_clock::now().time_since_epoch().count());
    for (int number : files) {
        const auto content = _tree.contentOf(file(number).head);
        for (int each : content.nodes)
            if (_tree.holds(content, each) && !_tree.beginsFile(each) && _tree[each].block->units()) {
                // The first meeting only sets the flag, and the second makes the mark. Node 7 in
                // two files gets the time followed by 7; a node in one file gets none, and a third
                // meeting changes nothing since emplace keeps the first.
                if (isKnown[std::size_t(each)])
                    _copyMarks.emplace(each, JtString(time + " " + std::to_string(each)));
                isKnown[std::size_t(each)] = true;
            }
    }
}

// The file of the root goes to whoever waits for it.
void ExportRun::startPrograms() {
    const JtString name = locationOf(_files.front())->name();
    if (_options.is(X::VorAJT_WRITE_ON)) {
        JtString text = name;
        // A dot counts as the start of an extension only behind the last slash: out/model.jt
        // becomes out/model.ajt, while out.v2/model keeps its whole name and becomes
        // out.v2/model.ajt.
        if (const int end = text.findLast('.'); end > text.findLast('/')) text.remove(end);
        const std::vector<JtString> arguments{name, text + ".ajt"};
        const JtString program = which("plaincast").empty() ? "plaincast.exe" : "plaincast";
        // A failure here is reported but doesn't change the result of run(), as the files are
        // already in place. The script below is tried all the same.
        if (!quill::run(program, arguments)) {
            fault(VorFault::VorPLAINCAST_FAULT, error, "Write ASCII file failed. No ASCII file created.",
                  nullptr, toVorString(program + "( " + arguments[0] + " " + arguments[1] + " )"));
            post(VorInfo::VorERROR, "VorCADExporter::export\n",
                 "Write ASCII file failed.  No ASCII file created.");
        }
    }
    VorString script;
    VorEnvironment::getOption(VorEnvironment::VorPOST_EXPORT_EXE, script);
    // Without a script there is nothing to do. Otherwise it gets the name of the root's file as
    // its only argument.
    if (script.isEmpty() || quill::run(core(script), std::vector{name})) return;
    fault(VorFault::VorPOST_TRANS_SCRIPT_FAULT, error, "Unable to perform VOR_POST_TRANS_SCRIPT operation.",
          nullptr, toVorString(core(script) + "( " + name + " )"));
    post(VorInfo::VorERROR, "VorCADExporter::export\n",
         "Unable to perform VOR_POST_TRANS_SCRIPT operation.\n");
}

VorHierarchy& ExportRun::node(int number) const { return _tree[number].block->node(); }

VorEntityPtr<_VorEntityList> ExportRun::nodesOf(const std::vector<int>& numbers) const {
    VorEntityPtr<_VorEntityList> list = new _VorEntityList(int(numbers.size()));
    for (int number : numbers) list->append(&node(number));
    return list;
}

VorCADExporter::Response ExportRun::tell(X::statusType type, int done, int total, const char* message) const {
    // Without a callback, or while the passing root is written, the answer is to go on, so callers
    // needn't ask whether anyone listens.
    if (!_exporter._statusCB || _isRootPassing) return X::VorRESPONSE_CONTINUE;
    return _exporter._statusCB(_exporter._statusData, type, done, total, message);
}

void ExportRun::warn(VorFault::FaultCode code, int number, const JtString& file,
                     const std::string& why) const {
    // The fault list gathers nodes under one fault, but a message is posted at each call.
    addToFault(_faults, {code, warning, VorFault::VorEXPORT_CATEGORY}, why, &node(number), toVorString(file));
    post(VorInfo::VorWARN, heading, "'", file, "': ", why, lineEnd);
}

void ExportRun::fault(VorFault::FaultCode code, VorFault::FaultSeverity severity, const std::string& message,
                      VorEntity* entity, const FaultContext& context) const {
    // Only adds to the list; callers post their own message where they want one.
    addFault(_faults, {code, severity, VorFault::VorEXPORT_CATEGORY}, message.c_str(), entity, context);
}

} // namespace quill
