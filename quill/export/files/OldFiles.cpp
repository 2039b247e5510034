#include <quill/export/files/OldFiles.h>

#include <quill/core/text/VorStringImpl.h>
#include <quill/export/files/FileOwners.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/export/files/UnreadFiles.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/tarn/storage/JtStorageManager.h>

namespace quill {

std::unordered_set<std::string> OldFiles::pathsDue() const {
    std::unordered_set<std::string> paths;
    for (int number : _due) paths.insert(_run.pathOf(_files[std::size_t(number)]));
    return paths;
}

// What has left its file isn't written, and that file goes, or the new ones lead to an older one.
bool OldFiles::mayGo() const {
    if (_due.size() == _files.size() || _owners->save() != FileOwners::inPlace) return true;
    const std::unordered_set<int> due(_due.begin(), _due.end());
    const std::unordered_set<std::string> replaced = pathsDue();
    for (int i = 0; i < _tree.size(); ++i) {
        const ExportRun::File& file = _files[std::size_t(_tree[i].file)];
        const std::string& before = _owners->pathBefore(i);
        if (before.empty() || due.contains(_tree[i].file) || _run.isUnread(i) || before == _run.pathOf(file))
            continue;
        if (!file.isOld && !replaced.contains(before)) continue;
        const char* const why =
            "An old file holds the node as it was saved last, and the new ones would not lead "
            "there. Nothing is replaced.";
        _run.fault(VorFault::VorEXPORT_DEGENERATE_FAULT, VorFault::VorERROR_SEVERITY, why, &_run.node(i),
                   toVorString(file.name));
        post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", "'", file.name, "': ", why, "\n");
        return false;
    }
    return true;
}

void OldFiles::tellWhatIsGone() const {
    warnOfOtherRoot();
    warnOfPartsFromElsewhere();
    warnOfMeshesAlone();
    tellOfLess();
    for (const auto& each : movedOut())
        _run.fault(VorFault::VorLATE_LOAD_FAULT, VorFault::VorWARNING_SEVERITY,
                   "Only the old file held the node, which stands elsewhere in the model now. Save that too.",
                   each, each->name());
}

/// Which product a mark names. Where the host names files, it has the name of the root's.
static JtString productIn(const JtString& mark) {
    return mark.utf8().ends_with(".jt") ? mark.part(0, mark.size() - 3) : mark;
}

// A part, or a sub-assembly with a file, leaves that to its product when it is saved alone. What takes the
// file of a product's root is another product.
JtString ExportRun::chooseMark() const {
    const JtString& own = _owners->mark();
    const bool isNewPart = _owners->save() == FileOwners::ofNewModel && node(0).isOfType(VorEntity::VorPART);
    if (_toBuffer || !(isNewPart || _owners->save() == FileOwners::inPlace)) return own;
    const File& root = _files.front();
    const JtString old = textIn(infoSegmentOf(locationOf(root)), savedForKey), product = productIn(old);
    if (old.empty() || product == productIn(own)) return own;
    JtString name = product.part(product.find(' ') + 1);
    _exporter.paths().cleanse(name, _options.is(X::VorCLEANSE_FILENAMES_ON));
    return root.name == name + ".jt" ? own : old;
}

// Standard parts are shared on purpose, by names that the host has given. Other systems leave no mark.
void OldFiles::warnOfOtherRoot() const {
    const bool isInPlace = _owners->save() == FileOwners::inPlace;
    for (int number : _due) {
        const ExportRun::File& file = _files[std::size_t(number)];
        const JtString old = textIn(file.old, savedForKey);
        const bool isOwn =
            old == _run._mark || (isInPlace && (old.empty() || productIn(old) == productIn(_run._mark)));
        if (file.replaces && !isOwn && !_run.isNamedByHost(file))
            return _run.warn(
                VorFault::VorLATE_LOAD_FAULT, file.head, file.name,
                "The file was written last for another product. What leads there shows this one now.");
    }
}

// A product that is written back leaves files elsewhere to others. And what it has found among the common
// parts is found there again, whatever its new file holds.
void OldFiles::warnOfPartsFromElsewhere() const {
    const std::vector<JtString> searched = JtFSStorageManager::searchPaths();
    const bool areAnyCommon =
        !searched.empty() && !(searched.front() == JtString(JtFSStorageManager::relativeToParent));
    const bool isBack = goesBack(_run.node(0), _run._directory.utf8());
    if (!areAnyCommon && !isBack) return;
    const auto root = _run.locationOf(_files.front());
    for (int number : _due) {
        const ExportRun::File& file = _files[std::size_t(number)];
        const auto& source = _tree[file.head].block->source();
        if (file.head == 0 || !source) continue;
        const std::string old = _run.pathOf(*source);
        if (old == _run.pathOf(file)) continue;
        const auto isFoundAgain = [&] {
            const JtString name = JtFSStorageManager::reference(_run.locationOf(file).get(), root.get());
            return _run.pathOf(*JtFSStorageManager::resolve(name, root.get())) == old;
        };
        if (areAnyCommon && isFoundAgain())
            _run.warn(
                VorFault::VorEXPORT_DUPLICATE_FILENAME, file.head, file.name,
                "The node came from the common parts, where it is looked for first. An import finds the old "
                "file there, and not the new one.");
        else if (isBack && !old.starts_with(_owners->directory()) &&
                 importOf(*_tree[file.head].block) == importOf(*_tree[0].block))
            _run.warn(
                VorFault::VorEXPORT_DUPLICATE_FILENAME, file.head, JtString(old),
                "The file that the node came from lies outside of the export path and stays as it is. The "
                "product has one of its own now.");
    }
}

// A host may save one assembly of a product after it has moved nodes from there to another one.
std::vector<VorEntityPtr<VorHierarchy>> OldFiles::movedOut() const {
    std::vector<VorEntityPtr<VorHierarchy>> left;
    const std::size_t asOf = _run.lastChangeInFiles();
    if (_owners->save() == FileOwners::ofNewModel || _VorHierarchy::lastMoveOfAny <= asOf) return left;
    const std::unordered_set<std::string> replaced = pathsDue();
    std::unordered_set<const VorHierarchy*> seen, moved; // themselves, or with what they stand in
    for (int i = 0; i < _tree.size(); ++i) seen.insert(&_run.node(i));
    for (std::vector<const VorHierarchy*> open = rootsAbove(_run.node(0)); !open.empty();) {
        const VorHierarchy* const at = open.back();
        open.pop_back();
        if (!seen.insert(at).second) continue;
        const _VorHierarchy& node = *_VorHierarchy::cast(at);
        if (node.lastMove() > asOf || moved.contains(node.parentNode())) moved.insert(at);
        const _VorUnitHierarchy* const units = moved.contains(at) ? node.units() : nullptr;
        if (units && !units->loadState().isUnread() && replaced.contains(_owners->pathBefore(node)))
            left.emplace_back(const_cast<VorHierarchy*>(at));
        if (const _VorAssembly* assembly = _VorAssembly::cast(at))
            for (const VorEntity* child : assembly->children())
                open.push_back(static_cast<const VorHierarchy*>(child));
    }
    return left;
}

} // namespace quill
