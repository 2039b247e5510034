/*
 * Keeps what nodes of each type have in common: parent, client data, bounding box, and the name,
 * version and source of their file. The public methods record a Call and then work on the node's
 * _block; less common values lie in a record that makeRare() opens for writing and rare() for
 * reading. An instance has no file of its own, so questions about it go to the original by way of
 * ownerOfFile. NodesByFile lists nodes by their source, so a change of source is framed by taking
 * the node out and putting it back.
 */
#include <quill/hierarchy/nodes/_VorHierarchy.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/VorPoint.h>
#include <quill/core/LateLoad.h>
#include <quill/core/VorClientData.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/NodePatterns.h>
#include <quill/hierarchy/nodes/NodesByFile.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/NodesById.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/storage/JtStorageLocation.h>

using quill::Call;
using quill::core;

// A renaming has to count in numChanges as well as in numRenamings: readUnreadReferrers takes the
// difference to see whether the structure itself has changed.
std::size_t _VorHierarchy::numChanges = 0;
std::size_t _VorHierarchy::lastMoveOfAny = 0;
std::size_t _VorHierarchy::numRenamings = 0;

_VorHierarchy::_VorHierarchy(VorHierarchy& node, VorEntity::TypeID type, _VorUnitHierarchy* units)
    : _node(node), _units(units), _type(type) {}

_VorHierarchy::~_VorHierarchy() {
    releaseId();
    if (quill::NodesById* all = quill::NodesById::made()) all->remove(_node);
    // A material may outlive this node, and would be left with a pointer to a node that is gone.
    for (VorEntity* attrib : _attributes)
        if (attrib->isOfType(VorEntity::VorMATERIAL))
            quill::impl(*static_cast<VorMaterial*>(attrib)).releaseOwnerNode(&_node);
}

VorHierarchy* VorHierarchy::parent() const {
    Call call(this, className, "parent");
    return call.result(_block._parent);
}

// A node without a parent is its own root. The walk ends because append refuses children that
// contain their new parent.
VorHierarchy* _VorHierarchy::getRoot() const {
    VorHierarchy* root = &_node;
    while (VorHierarchy* above = cast(root)->_parent) root = above;
    return root;
}

void VorHierarchy::setClientData(VorClientData* data) {
    Call call(this, className, "setClientData");
    if (call) call.in("data", data);
    _block._clientData = data;
}

VorClientData* VorHierarchy::getClientData() const {
    Call call(this, className, "getClientData");
    return call.result(_block._clientData.get());
}

int VorHierarchy::setBBox(VorPoint* min, VorPoint* max) {
    Call call(this, className, "setBBox");
    if (call) {
        call.in("min", min);
        call.in("max", max);
    }
    _VorHierarchy::Rare& rare = _block.makeRare();
    // Without this hold the first assignment could destroy the point that the second one is to
    // store.
    const VorEntityPtr<VorPoint> oldMin = rare.bboxMin; // it may be the new maximum
    rare.bboxMin = min;
    rare.bboxMax = max;
    rare.isBBoxImported = false;
    return call.status(1);
}

void _VorHierarchy::setImportedBBox(VorPoint* min, VorPoint* max) {
    _node.setBBox(min, max);
    // Has to follow setBBox, which clears the flag: a box set by a host counts as not imported.
    makeRare().isBBoxImported = true;
}

int VorHierarchy::getBBox(VorPoint*& min, VorPoint*& max) const {
    Call call(this, className, "getBBox");
    if (call) {
        call.out("min", min);
        call.out("max", max);
    }
    min = _block.getBBoxMin();
    max = _block.getBBoxMax();
    // The status is 1 whether or not there is a box, so it is the pointers that tell.
    return call.status(1);
}

// An instance is written where its original is, and comes from there.

int VorHierarchy::setJtFilename(const VorString& jtFilename) {
    Call call(this, className, "setJtFilename");
    if (call) call.in("jtFilename", jtFilename);
    // The name is dropped, yet the call reports success.
    if (_block.type() == VorINSTANCE) return call.status(1);
    VorLateLoad::beforeChange(this); // it is to be in another file
    _block.makeRare().jtFilename = core(jtFilename);
    // customFilename prefers belowParent, so a value left from an import would hide the new name.
    _block.makeRare().belowParent.clear();
    return call.status(1);
}

void _VorHierarchy::setImportedFilename(const Jt::SharedPtr<JtStorageLocation>& file,
                                        const JtString& belowParent) {
    makeRare().jtFilename = file->name();
    makeRare().belowParent = belowParent;
    // Taken out while the old source is still set, since the node is listed under that one; after
    // the change its old entry could not be found.
    quill::NodesByFile::remove(_node);
    makeRare().source = file;
    makeRare().beginsSource = true;
    quill::NodesByFile::add(_node);
}

// Leaves beginsSource alone: a node that merely lies within a file is listed under it, while
// source() still gives none for it.
void _VorHierarchy::setSourceOfAll(const Jt::SharedPtr<JtStorageLocation>& file) {
    quill::NodesByFile::remove(_node);
    makeRare().source = file;
    quill::NodesByFile::add(_node);
}

const Jt::SharedPtr<JtStorageLocation>& _VorHierarchy::source() const {
    // Static, because the method returns a reference, which has to stay good after the call.
    static const Jt::SharedPtr<JtStorageLocation> none;
    return rare().beginsSource ? rare().source : none;
}

// A root has no parent that belowParent could be relative to, so it is reduced by fileNameOf.
JtString _VorHierarchy::customFilename(bool isRoot) const {
    if (rare().belowParent.empty()) return rare().jtFilename;
    return isRoot ? quill::fileNameOf(rare().belowParent) : rare().belowParent;
}

int VorHierarchy::getJtFilename(VorString& jtFilename) const {
    Call call(this, className, "getJtFilename");
    if (call) call.out("jtFilename", jtFilename);
    const _VorHierarchy* own = _block.ownerOfFile();
    // An instance without an original has no owner here, which gives an empty name and status 0.
    jtFilename = own ? quill::toVorString(own->rare().jtFilename) : VorString();
    return call.status(!jtFilename.isEmpty());
}

int VorHierarchy::getJtFilename(VorString& jtFilename, int& major, int& minor) const {
    Call call(this, className, "getJtFilename");
    if (call) {
        call.out("jtFilename", jtFilename);
        call.out("major", major);
        call.out("minor", minor);
    }
    major = minor = -1;
    if (!getJtFilename(jtFilename)) return call.status(0);
    // Its status is not passed on: a node with a file name but no known version gives 1 with major
    // at -1.
    getJtFileVersion(major, minor);
    return call.status(1);
}

int VorHierarchy::getJtFileVersion(int& major, int& minor) const {
    Call call(this, className, "getJtFileVersion");
    if (call) {
        call.out("major", major);
        call.out("minor", minor);
    }
    const _VorHierarchy* own = _block.ownerOfFile();
    major = own ? own->_jtMajor : -1;
    minor = own ? own->_jtMinor : -1;
    return call.status(major >= 0);
}

int _VorHierarchy::setJtFileVersion(int major, int minor) {
    // Negative numbers are refused, because a major below 0 means in getJtFileVersion that no
    // version is known.
    if (major < 0 || minor < 0) return 0;
    _jtMajor = short(major);
    _jtMinor = short(minor);
    return 1;
}

const _VorHierarchy* _VorHierarchy::ownerOfFile() const {
    return _type == VorEntity::VorINSTANCE ? cast(static_cast<const _VorInstance*>(this)->originalNode())
                                           : this;
}

bool _VorHierarchy::placesAssembly() const {
    const _VorHierarchy* placed = ownerOfFile();
    // Other nodes are their own owner and fail the first test, so an assembly gives false for
    // itself. The second test covers an instance without an original.
    return placed != this && placed && placed->_type == VorEntity::VorASSEMBLY;
}
