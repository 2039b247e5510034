#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

// Which content of a node still lies in its file. The node keeps a closed handle on that file as long as
// there is any.

namespace {

Jt::SharedPtr<JtPartition> closedHandle(const JtPartition& partition) {
    auto handle = Jt::make<JtPartition>(1);
    handle->setStorageLocation(partition.storageLocation());
    return handle;
}

} // namespace

void _VorUnitHierarchy::setLoadFlags(JtPartition* partition, int flags, int level) {
    _loadFlags |= flags;
    if (flags & loadShapesLevel) _loadLevel = level;
    if (flags && !_partition && partition) _partition = closedHandle(*partition);
}

int _VorUnitHierarchy::getLoadState(int& level) const {
    level = _loadLevel;
    return _loadFlags;
}

void _VorUnitHierarchy::markLoaded(int mask) {
    if (!_loadFlags) return;
    if (mask & loadXTBrep) _loadFlags &= ~loadXTBrepMore;
    if (mask & loadShapes) {
        _loadFlags &= ~(loadShapesLevel | loadShapesMore);
        _loadLevel = 0;
    }
    if (mask & loadPMI) _loadFlags &= ~loadPMIOptions;
    _loadFlags &= ~(mask | loadRunning);
    if (!_loadFlags)
        _partition.reset();
    else if (_partition)
        _partition = closedHandle(*_partition);
}

void _VorUnitHierarchy::releasePartition() { _partition.reset(); }
