/*
 * Keeps what a unit knows about its files, creating the record on first need, passes the saved
 * file from one edition of a node to the next, and finds the import that a node belongs to.
 */
#include <quill/hierarchy/nodes/KnownFiles.h>

#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

const quill::KnownFiles& _VorUnitHierarchy::files() const {
    // One empty record serves all units without their own, so asking creates nothing.
    static const quill::KnownFiles none;
    return _files ? *_files : none;
}

quill::KnownFiles& _VorUnitHierarchy::makeFiles() {
    if (!_files) _files = std::make_unique<quill::KnownFiles>();
    return *_files;
}

namespace quill {

void handFileOn(const VorHierarchy& old, const VorHierarchy& next) {
    const _VorUnitHierarchy* const before = _VorUnitHierarchy::cast(placedAt(&old));
    _VorUnitHierarchy* const now = _VorUnitHierarchy::cast(placedAt(&next));
    // A file that the next edition already has, saved or read, stays.
    if (!before || !now || now->files().saved || _VorHierarchy::cast(&now->unitNode())->source()) return;
    const auto& source = _VorHierarchy::cast(&before->unitNode())->source();
    if (!before->files().saved && !source) return;
    const LastSave* const save = before->files().save.get();
    if (save && save->product != _VorHierarchy::cast(&next)->getRoot()->allocIndex()) return;
    KnownFiles& files = now->makeFiles();
    files.saved = before->files().saved ? before->files().saved : source;
    // The flag is copied along with a saved file; a file taken from the source counts as begun by
    // this node.
    files.beginsSaved = !before->files().saved || before->files().beginsSaved;
}

std::size_t importOf(const _VorHierarchy& node) {
    // The nearest import other than 0 wins, from the node itself upwards.
    for (const _VorHierarchy* from = &node; from; from = _VorHierarchy::cast(from->parentNode()))
        if (const _VorUnitHierarchy* units = from->units(); units && units->files().import)
            return units->files().import;
    return 0;
}

} // namespace quill
