#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/environment/ExportState.h>
#include <quill/export/files/FileExport.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <algorithm>

// The file of the root as it is while the others are replaced.

namespace quill {

std::size_t ExportRun::lastChangeInFiles() const {
    std::size_t last = 0;
    for (const VorHierarchy* at = &node(0); at; at = at->parent())
        if (const _VorUnitHierarchy* units = _VorUnitHierarchy::cast(at))
            last = std::max(last, units->files().asOf);
    return last;
}

bool ExportRun::hasMoved() const {
    const std::size_t asOf = lastChangeInFiles();
    for (int i = 0; i < _tree.size(); ++i)
        if (_tree[i].block->lastMove() > asOf) return true;
    return false;
}

// In the new files, or in those that were imported
bool ExportRun::hasCopies() const {
    if (!_copyMarks.empty()) return true;
    for (int i = 0; i < _tree.size(); ++i)
        if (const _VorUnitHierarchy* unit = _tree[i].block->units();
            unit && !unit->loadState().copyMark().empty())
            return true;
    return false;
}

// Files are replaced one after the other. A node that goes from one to another is in neither for a moment,
// when the first is new and the second old; and if the process is killed then, nobody finds it any more. So
// the root's file holds all that changes its file, until that is done. So it does with parts that have copies
// in several files: old and new ones would come back as two parts.
bool ExportRun::writePassingRoot() {
    File& root = _files.front();
    if (_owners->save() == FileOwners::ofNewModel || _due.size() < 2 || !root.replaces || !root.partition)
        return true;
    const bool mayTear = hasMoved() || hasCopies();
    if (!mayTear && !_options.is(X::VorCUSTOM)) return true; // then only hosts exchange files
    std::vector<bool> joins(_files.size());
    bool isNeeded = false, replacesAssembly = false;
    for (int number : _due) {
        const File& file = _files[std::size_t(number)];
        if (!file.partition) continue;
        const bool isAssembly = _tree[file.head].type == VorEntity::VorASSEMBLY;
        const int before = file.replaces ? _owners->firstNodeIn(pathOf(file)) : file.head;
        joins[std::size_t(number)] = isAssembly || before != file.head;
        isNeeded |= before >= 0 && before != file.head;
        replacesAssembly |= isAssembly && number != 0 && file.replaces;
    }
    if (!joins.front() || !(isNeeded || (replacesAssembly && mayTear))) return true;

    std::vector<int> files;
    for (int i = 0; i < _tree.size(); ++i) { // parents come first
        ExportTree::Node& node = _tree[i];
        files.push_back(node.file);
        if (joins[std::size_t(node.file)] && (node.parent < 0 || _tree[node.parent].file == 0)) node.file = 0;
    }
    const VorEntityPtr<VorEntityList> faults = new _VorEntityList(0);
    VorEntityList* const hostsFaults = std::exchange(_faults, faults.get()); // it has heard them all
    pmiStringConversionErrors = _faults;
    const int partsDone = std::exchange(_partsDone, 0);
    _isRootPassing = true;
    const bool isWritten = FileExport(*this, 0).write();
    _isRootPassing = false;
    _partsDone = partsDone;
    pmiStringConversionErrors = _faults = hostsFaults;
    for (int i = 0; i < _tree.size(); ++i) _tree[i].file = files[std::size_t(i)];
    if (isWritten) {
        _saved.putLastFirst();
        return true;
    }
    // Without room for it, or with too many levels for one file, the others are good all the same.
    bool isBrokenOff = false;
    for (int i = 0; i < faults->length(); ++i)
        if (auto* const fault = static_cast<VorFault*>((*faults)[i]);
            fault->getCode() == VorFault::VorEXPORT_CB_FAULT) {
            isBrokenOff = true;
            if (_faults) _faults->append(fault);
        }
    return !isBrokenOff;
}

} // namespace quill
