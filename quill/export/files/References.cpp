#include <quill/core/CoreCalls.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/FileOwners.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/export/files/SaveTime.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/import/LateReferences.h>
#include <quill/import/structure/NodeName.h>
#include <quill/tarn/base/Platform.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/JtStorageManager.h>
#include <quill/tarn/storage/bytes/Deflate.h>

#include <algorithm>
#include <filesystem>
#include <numeric>
#include <unordered_map>
#include <unordered_set>
#include <utility>

// The files that new ones name, though this export doesn't write them: the host left them out, or they are of
// the other type.

namespace quill {
namespace {

const JtNode& placedBy(const JtNode& node) {
    return node.isA(JtInstance::classTypeID()) && node.numChildren() ? *node.firstChild() : node;
}

bool isThere(const JtStorageLocation& file) {
    const auto* place = Jt::as<JtFSStorageLocation>(&file);
    std::error_code error;
    return place && std::filesystem::exists(place->path(), error);
}
bool isThere(const JtPartition& reference) {
    return reference.storageLocation() && isThere(*reference.storageLocation());
}

/// All that stands in a file, with the references to others
template <class F> void forEachNodeOf(JtPartition& file, F&& visit) {
    const auto visitOthers = [&](JtNode& node) {
        if (&node != &file) visit(node);
        return true;
    };
    Jt::forEachNode(file, visitOthers, [&](const JtNode& node) {
        return &node == &file || !node.isA(JtPartition::classTypeID());
    });
}

} // namespace

// Ids that the library issued vary from run to run, so they don't count where the node knows no file. And
// what has a node's new name may be an old namesake.
bool ExportRun::holds(const JtPartition& file, const _VorHierarchy& node) const {
    const std::string path = file.storageLocation()->name().utf8();
    if (_owners->isOwn(node, path)) return true;
    if (node.getJtNameProperty().empty() && _owners->isOfAnother(node, path)) return false;
    const NodeName stored(nameProperty(file));
    int id = 0;
    node.getInitialId(id);
    return !stored.known || (stored.base == node.itemName() && stored.version == node.node().version() &&
                             (id == 0 || stored.id == id) && isCalledAs(node.getJtNameProperty(), node));
}

// What the export has named and left to another one is the model's too, unless it holds something else. A new
// model whose export has failed is still new there.
void ExportRun::noteFiles(bool all) const {
    for (int number : _due) noteNewFile(locationOf(_files[std::size_t(number)]));
    if (!all && _owners->isNew()) return;
    const std::string directory = _directory.utf8();
    const std::unordered_set<int> due(_due.begin(), _due.end());
    KnownFiles::Files known;
    for (int number = 0; number < int(_files.size()); ++number) {
        const File& file = _files[std::size_t(number)];
        const bool isWritten = due.contains(number) && file.partition && !_unsaved.contains(number);
        if (isUnread(file.head) || (!all && (!isWritten || file.replaces))) continue;
        if (!isWritten && _unmet.contains(number)) continue;
        const std::string path = locationOf(file)->name().utf8();
        const auto stamp = stampOf(path);
        if (!stamp) continue;
        known.push_back(Jt::make<KnownFile>(path, *stamp,
                                            file.partition ? nameProperty(*file.partition) : JtString(),
                                            isWritten ? KnownFile::own : KnownFile::others));
        if (!isWritten) continue;
        const int head = _reducedFrom ? 0 : file.head; // the part only stands in the assembly's place
        KnownFiles::Trip& trip = _tree[head].block->makeFiles().tripTo(directory, _owners->copy());
        KnownFiles::add(trip.own, known.back());
        trip.lacksPrecise = _options.is(X::VorTESS_ONLY);
    }
    if (known.empty()) return;
    KnownFiles::Trip& trip = _tree[0].block->makeFiles().tripTo(directory, _owners->copy());
    for (const auto& file : known) // who has read or written one knows best what it holds
        if (file->contents == KnownFile::own || trip.all.find(file->path) < 0)
            KnownFiles::add(trip.all, file);
    if (all && _options.is(X::VorASSEMBLY_AND_PARTS)) trip.asOf = _VorHierarchy::numChanges;
}

// Those of the next files are read side by side.
Jt::CInfoSegment ExportRun::takeOldInfo(const File& file) {
    const int wanted = int(&file - _files.data());
    if (const auto next = std::ranges::find(_unopened, wanted); next != _unopened.end()) {
        constexpr std::ptrdiff_t atOnce = 256;
        const FileList some(next - std::min(next - _unopened.begin(), atOnce), next + 1);
        _unopened.erase(next + 1 - std::ssize(some), _unopened.end());
        std::vector<Jt::CInfoSegment> infos(some.size());
        Jt::parallel(some.size(), some.size(), [&](std::size_t i) {
            const auto place = locationOf(_files[std::size_t(some[i])]);
            if (isThere(*place)) infos[i] = infoSegmentOf(place);
        });
        _oldInfos.clear();
        for (std::size_t i = 0; i < some.size(); ++i) _oldInfos.emplace(some[i], std::move(infos[i]));
    }
    auto known = _oldInfos.extract(wanted);
    return known ? std::move(known.mapped()) : infoSegmentOf(locationOf(file));
}

// Later than the old files have it, whose clock may have been another one
void ExportRun::tellSaveTime(const File& file, const Jt::CInfoSegment& old) {
    if (!mayTellTime()) return;
    if (!_savedAt) {
        _savedAt = Jt::laterTime();
        if (!_toBuffer)
            _savedAt = std::max(_savedAt, saveTimeIn(infoSegmentOf(locationOf(_files.front()))) + 1);
    }
    _savedAt = std::max(_savedAt, saveTimeIn(old) + 1);
    Jt::CInfoSegment& info = file.partition->infoSegment();
    info.insert(saveTimeKey, JtString(std::to_string(_savedAt)));
    Jt::FileId id = idOf(file, old);
    id.savedAt = _savedAt;
    id.addTo(info);
}

// Whoever writes a file anew keeps its number, as others may name it. But a copy of a product goes its own
// way from its first save on. A new number takes an export that writes the name too: without that, a new file
// may be the successor of one that was named before.
Jt::FileId ExportRun::idOf(const File& file, const Jt::CInfoSegment& old) const {
    Jt::FileId known = Jt::FileId::ofFile(old);
    if (!file.isNamedAnew || !mayTellTime()) return known;
    const std::string path = pathOf(*locationOf(file));
    const std::string place = "-" + std::to_string(Jt::Deflate::checksum(
                                        {reinterpret_cast<const std::uint8_t*>(path.data()), path.size()}));
    if (known.number.utf8().ends_with(place)) return known;
    constexpr std::size_t mostFormer = 20;
    if (!known.number.empty()) known.former.insert(known.former.begin(), known.number);
    known.former.resize(std::min(known.former.size(), mostFormer));
    return {JtString(std::to_string(_begunAt) + place), _begunAt, std::move(known.former)};
}

// A file that this export doesn't write may still lie there from an earlier one, and tell its bounds.
JtPartition& ExportRun::referenceTo(int number) {
    File& file = _files[std::size_t(number)];
    if (!file.partition) {
        const bool isThere = openPartitionFromStorage(locationOf(file), nullptr, file.partition);
        if (isThere)
            file.partition->close();
        else
            file.partition = newPartition(file);
        markLeadingBeside(file);
        const Jt::FileId id =
            isThere || !isUnread(file.head)
                ? idOf(file, file.partition->infoSegment())
                : Jt::FileId::ofReference(*_tree[file.head].block->units()->loadState().reference());
        id.addTo(*file.partition);
        useStoredBounds(file, !isThere);
        if (!file.isComing && !isUnread(file.head)) checkReference(number, isThere);
    }
    return *file.partition;
}

// A file that isn't read may refer to nodes around it by their names, which somebody may change meanwhile. So
// the others that name it say so.
void ExportRun::findWhatLeadsBeside() {
    const auto saysSo = [](const JtPartition& unread) {
        return bool(unread.propValue(JtString(leadsBesideKey)));
    };
    for (int i = 0; i < _tree.size(); ++i)
        if (const _VorUnitHierarchy* unit = _tree[i].block->units();
            unit && (isUnread(i) ? saysSo(*unit->loadState().reference()) : leadsBeside(*unit, node(i))))
            _leadingBeside.insert(unit);
    if (_leadingBeside.empty()) return;
    std::unordered_map<int, std::vector<int>> instances;
    for (int i = 0; i < _tree.size(); ++i)
        if (_tree[i].original >= 0) instances[_tree[i].original].push_back(i);
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorUnitHierarchy* const unit = _tree[i].block->units();
        if (!_leadingBeside.contains(unit)) continue;
        std::unordered_map<int, bool> files; // around its places, and whether it leads beside them
        std::unordered_set<int> seen{i};
        std::vector<int> open{i};
        const auto goUpFrom = [&](int place) {
            const auto [known, isFirst] = files.try_emplace(_tree[place].file);
            File& around = _files[std::size_t(known->first)];
            if (isFirst) known->second = isUnread(i) || leadsBeside(*unit, node(around.head));
            around.leadsBeside |= known->second;
            const int above = _tree[place].parent;
            if (above >= 0 && (known->second || place != around.head) && seen.insert(above).second)
                open.push_back(above);
        };
        while (!open.empty()) {
            const int at = open.back();
            open.pop_back();
            goUpFrom(at);
            if (const auto others = instances.find(at); others != instances.end())
                std::ranges::for_each(others->second, goUpFrom);
        }
    }
}

void ExportRun::markLeadingBeside(const File& file) {
    if (file.leadsBeside && !file.partition->propValue(JtString(leadsBesideKey)))
        file.partition->addProp(Jt::make<JtStringPropAtom>(leadsBesideKey), Jt::make<JtStringPropAtom>("1"));
}

// A new file there would stand for the one that is missing, unless those that lead there are written too.
void ExportRun::findAwaited() {
    const auto isNew = [&](const File& each) { return !isUnread(each.head) && !isThere(*locationOf(each)); };
    if (_toBuffer || std::ranges::none_of(_files, isNew)) return;
    FileList all(_files.size());
    std::iota(all.begin(), all.end(), 0);
    forEachOldNode(assembliesAmong(all), [&](const JtNode& node, const OldFile&) {
        const auto* reference = Jt::as<const JtPartition>(&node);
        if (reference && !isThere(*reference)) _awaited.insert(pathOf(*reference->storageLocation()));
        return true;
    });
}

bool ExportRun::isAwaited(const File& file) const {
    return !_awaited.empty() && _awaited.contains(pathOf(*locationOf(file)));
}

void ExportRun::checkReference(int number, bool isThere) {
    const File& file = _files[std::size_t(number)];
    const _VorHierarchy& head = *_tree[file.head].block;
    if (isThere && holds(*file.partition, head)) return;
    _unmet.insert(number);
    warn(VorFault::VorFILE_OPEN_FAULT, file.head, file.name,
         isThere ? "The file of the node holds another one. It has to be written too."
                 : "The file of the node isn't there. It has to be written too.");
}

// Nodes that the host has moved to where this export writes nothing, and where they weren't before. What
// stands below an instance, as its first place is gone, is where that is.
std::vector<int> ExportRun::movedIntoOldFiles() const {
    std::vector<bool> isOld(_files.size(), true);
    for (int number : _due) isOld[std::size_t(number)] = false;
    std::unordered_map<int, std::vector<int>> moved; // by files
    const std::size_t asOf = lastChangeInFiles();
    for (int i = 1; i < _tree.size(); ++i)
        if (const int around = _tree[_tree[i].parent].file; _tree[_tree[i].parent].block->units() &&
                                                            _tree[i].block->lastMove() > asOf &&
                                                            isOld[std::size_t(around)])
            moved[around].push_back(i);
    std::vector<int> nodes;
    for (const auto& [number, inFile] : moved) {
        std::unordered_set<JtString> names;
        Jt::SharedPtr<JtPartition> old;
        if (openPartitionFromStorage(locationOf(_files[std::size_t(number)]), nullptr, old)) {
            forEachNodeOf(*old, [&](const JtNode& node) { names.insert(nameProperty(node)); });
            old->close();
        }
        std::ranges::copy_if(inFile, std::back_inserter(nodes), [&](int node) {
            return std::ranges::none_of(namesInOldFiles(*_tree[node].block),
                                        [&](const JtString& name) { return names.contains(name); });
        });
    }
    return nodes;
}

// A host may save one assembly of a product after it has moved nodes from there to another one. Nobody looks
// through the product for these before the old files have told that something is missing.
ExportRun::Nodes ExportRun::movedOut() const {
    Nodes left;
    const auto lastChangeIn = [&](const VorHierarchy& node, std::size_t above) { // files here that hold it
        for (const KnownFiles::Trip& trip : _VorHierarchy::cast(&node)->files().trips())
            if (trip.directory == _directory.utf8() && _owners->isOfThis(trip))
                above = std::max(above, trip.asOf);
        return above;
    };
    std::size_t lastChange = 0;
    for (const VorHierarchy* at = &node(0); at; at = at->parent()) lastChange = lastChangeIn(*at, lastChange);
    if (_toBuffer || _owners->isNew() || _VorHierarchy::lastMoveOfAny <= lastChange) return left;
    const std::vector<const VorHierarchy*> roots = rootsAbove(node(0));
    if (std::ranges::find(roots, &node(0)) != roots.end()) return left;

    std::unordered_set<JtString> missing;
    forEachOldNode(assembliesAmong(_due), [&](const JtNode& node, const OldFile& at) {
        const bool isHeld = !at.stays && !placedBy(node).isA(JtPartition::classTypeID());
        if (const JtString name = isHeld ? nameProperty(node) : JtString(); !name.empty())
            missing.insert(name);
        return true;
    });
    std::unordered_set<const VorHierarchy*> seen;
    for (int i = 0; i < _tree.size(); ++i) {
        seen.insert(&node(i));
        for (const JtString& name : namesInOldFiles(*_tree[i].block)) missing.erase(name);
    }
    struct Place {
        const VorHierarchy* node;
        std::size_t asOf; ///< the last change of any structure before it was saved
    };
    std::vector<Place> open;
    for (const VorHierarchy* root : roots) open.push_back({root, 0});
    while (!open.empty() && !missing.empty()) {
        const auto [at, asOfAbove] = open.back();
        open.pop_back();
        if (!seen.insert(at).second) continue;
        _VorHierarchy& block = *_VorHierarchy::cast(const_cast<VorHierarchy*>(at));
        const std::size_t asOf = lastChangeIn(*at, asOfAbove);
        const auto isMissing = [&](const JtString& name) { return missing.erase(name) != 0; };
        if (block.lastMove() > asOf && std::ranges::any_of(namesInOldFiles(block), isMissing))
            left.emplace_back(&block.node());
        else if (const _VorAssembly* assembly = _VorAssembly::cast(at))
            for (const VorEntity* child : assembly->children())
                open.push_back({static_cast<const VorHierarchy*>(child), asOf});
    }
    return left;
}

// As it was imported, and as the model has written it since
std::vector<JtString> ExportRun::namesInOldFiles(_VorHierarchy& node) const {
    std::vector<JtString> names;
    if (const JtString& imported = node.getJtNameProperty(); !imported.empty()) names.push_back(imported);
    int id = 0;
    if (!_owners->isNew() && node.node().getId(id))
        for (const bool ofItem : {false, true}) node.composeJtName(names.emplace_back(), id, ofItem);
    return names;
}

ExportRun::FileList ExportRun::assembliesAmong(FileList files) const {
    std::erase_if(files, [this](int number) {
        const int head = _files[std::size_t(number)].head;
        return _tree[head].type != VorEntity::VorASSEMBLY || isUnread(head);
    });
    return files;
}

// What old files hold that new ones replace, and others that only these lead to
void ExportRun::forEachOldNode(const FileList& written, const OldNodeVisitor& visit) const {
    std::vector<OldFile> open;
    std::unordered_set<std::string> known; // once there is anything beside them
    const auto isNew = [&](const JtStorageLocation& place) {
        if (known.empty())
            for (const File& file : _files) known.insert(pathOf(*locationOf(file)));
        return known.insert(pathOf(place)).second;
    };
    for (int number : written) open.push_back({locationOf(_files[std::size_t(number)]), number, false});
    for (bool goOn = true; goOn && !open.empty();) {
        const OldFile at = open.back();
        open.pop_back();
        Jt::SharedPtr<JtPartition> old;
        if (!openPartitionFromStorage(at.place, nullptr, old)) continue;
        forEachNodeOf(*old, [&](const JtNode& node) {
            goOn = goOn && visit(node, at);
            const auto* reference = Jt::as<const JtPartition>(&placedBy(node));
            if (goOn && reference && NodeName(nameProperty(node)).kind != NodeName::part &&
                isThere(*reference) && isNew(*reference->storageLocation()))
                open.push_back({reference->storageLocation(), at.replaced, true});
        });
        old->close();
    }
}

bool ExportRun::sparesOthers() const {
    return !_toBuffer && (_owners->isPoorerCopy() || (!_owners->isNew() && !_options.is(X::VorCUSTOM)));
}

bool ExportRun::isNamedByHost(const File& file) const {
    return _options.is(X::VorCUSTOM) && !_tree[file.head].block->isFilenameImported();
}

bool ExportRun::keepsNewcomers() const {
    bool all = true;
    for (int number : sparesOthers() ? _due : FileList()) {
        const File& file = _files[std::size_t(number)];
        if (!file.replaces || isNamedByHost(file) ||
            _owners->ownerAt(file.head, locationOf(file)->name().utf8()) != FileOwners::stranger)
            continue;
        all = false;
        refuse(file, file.head,
               "Somebody else has written the file meanwhile. It is not replaced. Save again.");
    }
    return all;
}

// An old file may be the last to hold what the new ones only name, or what they lack because the host has
// moved it into one that isn't written. Or it is the last to lead there, also through files that the new ones
// don't lead to any more.
bool ExportRun::keepsNodes(const FileList& written) const {
    struct Missing {
        int node;
        bool comesLater;
    };
    std::unordered_map<JtString, Missing> missing;
    const auto add = [&](int node, bool comesLater) {
        for (const JtString& name : namesInOldFiles(*_tree[node].block))
            missing.emplace(name, Missing{node, comesLater});
    };
    for (int number : _unmet) add(_files[std::size_t(number)].head, _files[std::size_t(number)].comesLater);
    if (!_toBuffer && !_owners->isNew())
        for (int node : movedIntoOldFiles()) add(node, false);
    if (missing.empty()) return true;
    bool all = true;
    forEachOldNode(written, [&](const JtNode& node, const OldFile& at) {
        const auto lost = missing.find(nameProperty(node));
        if (lost == missing.end()) return true;
        const auto* reference = Jt::as<const JtPartition>(&placedBy(node));
        const auto [number, comesLater] = lost->second;
        if (reference && comesLater) return true;
        if (reference && !isThere(*reference)) return true;
        const File& replaced = _files[std::size_t(at.replaced)];
        if (!at.stays && replaced.head == number) return true; // its own file
        all = false;
        refuse(replaced, number,
               reference || at.stays
                   ? "The old file is the only one that leads to the node. It is not replaced."
                   : "The old file is the only one that holds the node. It is not replaced.");
        missing.erase(lost);
        return !missing.empty();
    });
    return all;
}

// Where the files were divided in another way meanwhile, one that stays may be older than the one that has
// held its nodes since, or lack them. What the host has saved in between would be gone.
std::vector<ExportRun::Outdated> ExportRun::findOutdated(const FileList& written, bool orNamesakes) {
    std::vector<Outdated> outdated;
    if (_toBuffer || _owners->isNew() || written.empty() || written.size() == _files.size()) return outdated;
    std::vector<bool> isWritten(std::size_t(_tree.size()));
    for (int number : written) {
        const auto content = _tree.contentOf(_files[std::size_t(number)].head);
        for (int node : content.nodes)
            if (_tree.holds(content, node)) isWritten[std::size_t(node)] = true;
    }
    std::unordered_map<JtString, int> staying; // nodes, but those whose files don't hold them
    for (int i = 0; i < _tree.size(); ++i)
        if (!isWritten[std::size_t(i)] && _tree[i].block->units() && !isUnread(i) &&
            !_unmet.contains(_tree[i].file))
            for (const JtString& name : namesInOldFiles(*_tree[i].block)) staying.emplace(name, i);
    for (int i = 0; i < _tree.size() && !staying.empty() && !orNamesakes; ++i)
        if (isWritten[std::size_t(i)])
            for (const JtString& name : namesInOldFiles(*_tree[i].block)) staying.erase(name);
    if (staying.empty()) return outdated;

    using Place = Jt::SharedPtr<JtStorageLocation>;
    std::unordered_map<int, std::unordered_map<JtString, Place>> found; // by files that stay
    const auto placeIn = [](const JtNode& node, const OldFile& at) {
        const auto* reference = Jt::as<const JtPartition>(&placedBy(node));
        return !reference ? at.place : isThere(*reference) ? reference->storageLocation() : nullptr;
    };
    const auto newPlaceOf = [&](int i) {
        const int number = _tree[i].file;
        if (_files[std::size_t(number)].head == i) return locationOf(_files[std::size_t(number)]);
        const auto [there, isFirst] = found.try_emplace(number);
        if (isFirst)
            forEachOldNode({number}, [&](const JtNode& node, const OldFile& at) {
                if (Place place = placeIn(node, at))
                    there->second.emplace(nameProperty(node), std::move(place));
                return true;
            });
        for (const JtString& name : namesInOldFiles(*_tree[i].block))
            if (const auto place = there->second.find(name); place != there->second.end())
                return place->second;
        return Place();
    };
    std::unordered_map<JtString, std::optional<SaveTime>> times;
    const auto timeOf = [&](const Place& place) {
        const auto [time, isFirst] = times.try_emplace(place->name());
        if (isFirst) time->second = SaveTime::of(place);
        return time->second;
    };
    forEachOldNode(written, [&](const JtNode& node, const OldFile& at) {
        const auto known = staying.find(nameProperty(node));
        const Place last = known == staying.end() ? nullptr : placeIn(node, at);
        if (!last) return true;
        if (const Place place = newPlaceOf(known->second)) {
            if (place->name() == last->name() || pathOf(*place) == pathOf(*last)) return true;
            const auto time = timeOf(place), lastTime = timeOf(last);
            if (time && lastTime && !time->isBefore(*lastTime)) return true;
        }
        outdated.push_back({known->second, at.replaced, last == at.place && !at.stays});
        staying.erase(known);
        return !staying.empty();
    });
    return outdated;
}

bool ExportRun::keepsNewest(const FileList& written) {
    const std::vector<Outdated> outdated = findOutdated(written);
    for (const auto& [node, replaced, isHeldThere] : outdated)
        refuse(_files[std::size_t(replaced)], node,
               isHeldThere ? "The old file holds the node as it was saved last. It is not replaced."
                           : "The old file leads to the node as it was saved last. It is not replaced.");
    return outdated.empty();
}

void ExportRun::refuse(const File& file, int head, const char* why) const {
    fault(VorFault::VorEXPORT_DEGENERATE_FAULT, VorFault::VorERROR_SEVERITY, why, &node(head),
          toVorString(file.name));
    post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", "'", file.name, "': ", why, "\n");
}

} // namespace quill
