/*
 * Opens a file when the walk comes to it, notes on the node made from it where it came from, and
 * closes it when the walk leaves. openFile and closeFile work as a pair around a visit: the first
 * pushes the file on _openFiles and marks both node tables, the second pops it and rolls the
 * tables back. In between, noteFile names the file relative to the one below it on that stack.
 * Stamps gathered while reading are compared at the end, to tell whether the files were replaced
 * meanwhile. Names for nodes without one come from the file's place, the node above or a counter.
 */
#include <quill/import/ImportRun.h>

#include <quill/core/system/DirectoryLock.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Cleansing.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/LateLoading.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/JtStorageManager.h>

#include <algorithm>
#include <filesystem>
#include <optional>
#include <utility>

using namespace quill;

// What a walk does where a file begins: it opens it, closes it, and finds names for nodes that have none.

const JtString& quill::placeOf(const JtPartition& file) {
    static const JtString none;
    return file.storageLocation() ? file.storageLocation()->name() : none;
}

// Leaves visit.opened true when this visit did the opening, since closeFile closes a file on that
// sign alone. The file is pushed on _openFiles even if it could not be opened, because noteFile
// and noteUnread take the last entry for the visit's own file and the one before it for its
// parent.
void ImportRun::openFile(Visit& visit) {
    auto* file = visit.as<JtPartition>();
    if (!file) return;
    if (_options.files == VorCADImporter::VorLOAD_FIRST && visit.above) file->setNoOpen(true);
    visit.fileName = placeOf(*file);
    if (!file->isOpen() && file->numChildren() == 0) {
        // The box that the file above gives for this one is kept before opening, as children may
        // bring another. If they do, the file takes the bounds of its first child, and isResized
        // on the visit above makes followSize carry the change upwards when the walk leaves it.
        const JtBox3f known = file->bounds().box;
        file->ensurePartition(false);
        visit.opened = file->isOpen();
        if (visit.opened) reportSubstitute(*file);
        if (visit.opened && visit.above && file->numChildren() && !(file->bounds().box == known)) {
            file->setBounds(file->firstChild()->bounds()); // whose place holds for the file alone
            visit.above->isResized |= !(file->bounds().box == known);
        }
    }
    file->datastoreVersion(visit.major, visit.minor);
    // Taken before any node of this file enters the tables, so that closeFile can forget just
    // those that came since.
    visit.partMark = _parts.mark();
    visit.assemblyMark = _assemblies.mark();
    _openFiles.push_back(file);
    _openPlaces.insert(visit.fileName);
    if (!_options.lateLoad || visit.major < 0 || isAtLeast95(visit.major, visit.minor) || !visit.above)
        return;
    warnOfImport("Late-load not supported for: '", visit.fileName,
                 "' as file version is earlier than JT v9.5", lineEnd,
                 "File will be loaded without late-load support");
    fault(VorFault::VorLATE_LOAD_FILE_VERSION_FAULT,
          "Late-load not supported. File version is earlier than JT v9.5. File will be loaded without "
          "late-load support",
          nullptr, toVorString(visit.fileName));
}

void ImportRun::reportSubstitute(const JtPartition& file) {
    const auto* place = Jt::as<JtFSStorageLocation>(file.storageLocation().get());
    // The exchange comes last, so the flag is set when the first such file is met and not by
    // ordinary ones before it. Later ones in the same run are not reported.
    if (!place || !place->isFoundByChance() || std::exchange(_isSubstituteTold, true)) return;
    const JtString why =
        "A file is missing. '" + placeOf(file) + "', in the current directory, was read instead.";
    warnOfImport(why);
    fault(VorFault::VorFILE_OPEN_FAULT, why.utf8(), nullptr, toVorString(placeOf(file)));
}

std::optional<FileStamp> quill::stampOf(const JtPartition& file) {
    const auto* place = file.isOpen() ? Jt::as<JtFSStorageLocation>(file.storageLocation().get()) : nullptr;
    auto stamp = place ? stampOf(place->path()) : std::nullopt;
    if (stamp) stamp->number = file.fileNumber(); // another process may have replaced the file since
    return stamp;
}

// The cast relies on stampOf, which gives a stamp for nothing but an open file with a
// JtFSStorageLocation. What came from elsewhere is not listed.
void ImportRun::noteReading(const JtPartition& file) {
    if (const auto stamp = stampOf(file))
        _filesRead.push_back(
            {static_cast<const JtFSStorageLocation&>(*file.storageLocation()).path(), *stamp});
}

void ImportRun::noteAllRead(VorHierarchy* node) {
    _VorUnitHierarchy* const units = _VorUnitHierarchy::cast(node);
    if (!units) return;
    reportSavedMeanwhile(*units);
    units->makeFiles().asOf = _VorHierarchy::numChanges;
}

// Who saves a product replaces its files one after the other, the first one always, and at the end. A node
// that has changed its assembly is in none of them for a reader who has the old one of the new place and the
// new one of the old. A callback that has saved what was read here has all of it.
void ImportRun::reportSavedMeanwhile(const _VorUnitHierarchy& top) const {
    // One file alone can't disagree with another. The entries stand in the order of reading, so
    // the front is the file that the import began with.
    if (_filesRead.size() < 2) return;
    const FileRead& first = _filesRead.front();
    const auto timeOf = [](const FileRead& file) {
        return std::pair(file.stamp.seconds, file.stamp.nanoseconds);
    };
    // A file newer than the first may mean that a save is under way which has yet to replace the
    // first. Taking the reader's lock waits for it, and the stamp read after that shows whether
    // the first has changed. With the first at 100 s and another at 105 s the lock is taken; with
    // the others at 90 s it isn't, and the stamps are compared at once.
    std::optional<DirectoryLock> untilAllAreReplaced;
    if (std::ranges::any_of(_filesRead, [&](const FileRead& each) { return timeOf(each) > timeOf(first); }))
        untilAllAreReplaced.emplace(std::filesystem::path(first.path).parent_path(), DirectoryLock::reader);
    const auto stamp = stampOf(first.path);
    if (!stamp || *stamp == first.stamp || top.files().saved) return;
    const std::string why =
        "'" + first.path +
        "' has been written anew while its files were read. Nodes may be missing that were "
        "moved. Import it again.";
    warnOfImport(why);
    fault(VorFault::VorFILE_OPEN_FAULT, why, nullptr, toVorString(JtString(first.path)));
}

void ImportRun::noteFile(const Visit& visit, _VorHierarchy& block) {
    block.units()->makeFiles().import = _import;
    noteReading(*visit.as<JtPartition>());
    JtString name;
    // openFile has pushed this file already, so a size of one means that no file lies above it and
    // there is nothing to be relative to.
    if (_openFiles.size() < 2) {
        name = fileNameOf(visit.fileName);
        if (!Jt::as<JtFSStorageLocation>(visit.as<JtPartition>()->storageLocation().get())) {
            name = block.nameText(); // what came from memory has no name yet
            kivAPI_cleanseFilename(name);
            name += ".jt";
        }
    } else {
        const JtPartition& parent = *_openFiles[_openFiles.size() - 2];
        name = JtFSStorageManager::reference(visit.as<JtPartition>()->storageLocation().get(),
                                             parent.storageLocation().get());
    }
    block.setImportedFilename(visit.as<JtPartition>()->storageLocation(), keptInside(name));
    if (_VorAssembly* made = _VorAssembly::cast(&block.node()); made && visit.node->numChildren() > 0)
        made->setComplete();
}

// The node that stands for a file remembers it. A reference without a name has no such node, so the node that
// holds it isn't whole.
void ImportRun::noteUnread(const Visit& visit) const {
    const Visit* above = visit.above;
    VorHierarchy* const node = visit.made                          ? visit.made.get()
                               : above && above->isA<JtInstance>() ? above->made.get()
                                                                   : nullptr;
    if (_VorUnitHierarchy* unit = _VorUnitHierarchy::cast(node)) {
        const JtPartition* parent = _openFiles.size() < 2 ? nullptr : _openFiles[_openFiles.size() - 2];
        // Stays false for the file at the top, which has no parent to be found from.
        const bool liesSomewhere = parent && Jt::as<JtFSStorageLocation>(parent->storageLocation().get());
        const Jt::SharedPtr<JtPartition> file(visit.as<JtPartition>());
        unit->makeLoadState().setUnread(file, Jt::make<ImportedFile>(*file, _options, liesSomewhere));
        useLateLoading();
    } else if (_VorUnitHierarchy* holder = _VorUnitHierarchy::cast(visit.current)) {
        holder->setContentLost();
    }
}

// A structure may lie in more files than a process may have open. When every assembly is built for each of
// its places, the nodes of its file stay, so that its parts are found again.
void ImportRun::closeFile(const Visit& visit) {
    auto* file = visit.as<JtPartition>();
    // A visit that a callback had left out never came to openFile. Its file is then not the last
    // one open, and nothing may be popped for it.
    if (!file || _openFiles.empty() || _openFiles.back() != file) return;
    _openFiles.pop_back();
    if (const auto name = _openPlaces.find(placeOf(*file)); name != _openPlaces.end())
        _openPlaces.erase(name);
    if (!visit.opened) return;
    if (_options.assembly == VorCADImporter::VorEXPLODE_ASSEMBLY && !_VorPart::cast(visit.current)) {
        // The first 32 files are kept as they are. From the 33rd on, each newcomer is asked to let
        // its file go while its nodes remain. finish closes them all.
        constexpr std::size_t mostOpen = 32;
        _keptFiles.emplace_back(file);
        if (_keptFiles.size() > mostOpen && !file->letFileGo()) reportUnread(*file);
        return;
    }
    // The tables must drop the nodes of this file before it closes, or a later lookup could meet a
    // node whose file has gone.
    _parts.forgetSince(visit.partMark);
    _assemblies.forgetSince(visit.assemblyMark);
    close(*file);
}

// Makes the entry on first use and keeps it by the address of the partition. close erases it
// before closing, so that another partition at the same address later doesn't get the old one.
ImportRun::Source& ImportRun::sourceOf(const JtPartition& file) {
    Source& source = _sources[&file];
    if (!source.file) source.file = Jt::make<ImportedFile>(file, _options);
    return source;
}

// Gives -1 for a node that lies in no file. The index over the file is built at the first question
// and serves the later ones until close drops it.
int ImportRun::numberInFile(const JtNode& node) {
    const JtPartition* const file = node.partition();
    if (!file) return -1;
    std::optional<ContentIndex>& content = sourceOf(*file).content;
    if (!content) content.emplace(*file);
    return content->numberOf(node);
}

void ImportRun::leaveOut(VorHierarchy* node, unsigned kinds, const JtNode& core, bool hasFinest) {
    _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(node);
    if (const JtPartition* file = core.partition(); file && unit)
        unit->makeLoadState().leaveOut(kinds, sourceOf(*file).file, hasFinest);
}

void ImportRun::close(JtPartition& file) {
    _sources.erase(&file);
    if (!file.close()) reportUnread(file);
}

void ImportRun::reportUnread(const JtPartition& file) const {
    const JtString why = "Unable to read all of '" + placeOf(file) + "'";
    warnOfImport(why);
    fault(VorFault::VorFILE_OPEN_FAULT, why.utf8(), nullptr, toVorString(placeOf(file)));
}

// Takes over the string that leave put into _lastName, and gives the same one on to the new name.
// A name that stays unknown is replaced just for a file at the top, by that of its place;
// elsewhere callers have to look at name.known.
void ImportRun::readName(Visit& visit) {
    const JtString& property = nameProperty(*visit.node);
    visit.name = NodeName(property, std::move(_lastName));
    if (visit.name.known) {
        static const JtString legacy = "Larkin 1.0 part file.";
        if (property.contains(legacy)) nameLegacyPart(visit);
    } else if (const auto* file = visit.as<JtPartition>(); file && !visit.above) {
        basename(placeOf(*file), visit.name.base);
        removeExtension(visit.name.base);
        visit.name.known = true;
    }
}

// Parts of the oldest writers all have one name.
void ImportRun::nameLegacyPart(Visit& visit) {
    // Counts on over all imports of the process, so two unnamed parts don't get one name even when
    // they come from different files.
    static int unnamed = 0;
    if (visit.above) {
        if (JtString name = nameProperty(*visit.above->node); !name.empty()) {
            // What follows the last colon tells one instance from another and isn't part of the
            // part's own name, so it goes: "Wheel:2" becomes "Wheel".
            if (const int colon = name.findLast(':'); colon >= 0) name.remove(colon);
            visit.name = NodeName(name);
            return;
        }
    }
    const char* const header = "VorCADImporter::import()\n";
    // Reached when there is no node above or it has no name. A node that isn't a file gets a
    // number, a file with a place gets the name of that, and for a file without a place the name
    // stays as it was.
    const auto* file = visit.as<JtPartition>();
    if (!file) {
        const std::string name = "Unidentified Legacy Part#" + std::to_string(unnamed++);
        post(VorInfo::VorWARN, header, "Unable to determine name for legacy part\n", "Defaulting to '", name,
             "'\n");
        visit.name = NodeName(JtString(name + ".part;0;0"));
        fault(VorFault::VorHIERARCHY_NAME_FAULT,
              "Unable to determine name for legacy part. Defaulting to 'Unidentified Legacy Part#",
              visit.parent, toVorString(name + ".part;0;0"));
    } else if (const JtString& place = placeOf(*file); !place.empty()) {
        post(VorInfo::VorWARN, header, "Synthesizing part name from filename for '", place, "'\n");
        fault(VorFault::VorHIERARCHY_NAME_FAULT, "Synthesizing part name from filename.", visit.parent,
              toVorString(place));
        JtString name;
        basename(place, name);
        removeExtension(name);
        visit.name = NodeName(name + ".part;0;0");
    } else {
        post(VorInfo::VorWARN, header, "Unable to synthesizing part name from filename.\n");
        fault(VorFault::VorHIERARCHY_NAME_FAULT, "Unable to Synthesize part name from filename.",
              visit.parent);
    }
}
