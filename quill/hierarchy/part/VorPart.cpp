/*
 * Sets up and takes down a part, and keeps its normals switch, its XT brep and the properties that
 * wait for an export. The constructor gives the part its own core node, which corePart later
 * answers as a KivPartNode. The operations for hosts go through a Call and return its status,
 * while those of _VorPart work on the fields directly.
 */
#include <quill/hierarchy/part/_VorPart.h>

#include <quill/advprim/VorAdvPrimSet.h>
#include <quill/journal/Call.h>
#include <quill/shapes/VorTessParams.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/Ferit.h>
#include <quill/tarn/precise/JtXTBrep.h>

#include <algorithm>

using quill::Call;

namespace quill {
void leaveBrep(VorEntity* brep, const _VorPart* part); // which knows its parts; defined with it
}

_VorPart::_VorPart()
    : VorPart(static_cast<_VorHierarchy&>(*this), static_cast<_VorUnitHierarchy&>(*this)),
      _VorHierarchy(*this, VorPART, this), _VorUnitHierarchy(static_cast<VorUnitHierarchy&>(*this)) {
    setJtmember(new KivPartNode);
}

// Observers are told while the part still has its bodies and its brep. The bodies go before the
// brep, and releaseUnheld comes last, when this part no longer holds the brep itself. An exception
// that left a destructor would end the program.
_VorPart::~_VorPart() {
    try {
        if (_inXTSharingGroup) quill::leaveXTSharingGroup(*this);
        notifyObservers(this, _VorObservingEntity::destroyed);
        quill::leaveBrep(_brep, this);
        if (_xtBrep) {
            _xtBodies.clear();
            _xtBrep.reset();
            JtXTBrep::releaseUnheld();
        }
    } catch (...) { // an observer that fails doesn't keep the node alive
    }
}

_VorPart& VorPart::part() { return static_cast<_VorPart&>(*this); }
const _VorPart& VorPart::part() const { return static_cast<const _VorPart&>(*this); }

KivPartNode* _VorPart::corePart() const { return Jt::as<KivPartNode>(Jtmember()); }

int VorPart::autoNormalsON() {
    Call call(this, className, "autoNormalsON");
    part()._autoNormals = true;
    return call.status(1);
}

int VorPart::autoNormalsOFF() {
    Call call(this, className, "autoNormalsOFF");
    part()._autoNormals = false;
    return call.status(1);
}

int VorPart::loadPart(const VorString& filename) {
    Call call(this, className, "loadPart");
    if (call) call.in("filename", filename);
    return call.status(quill::loadRoot(_units, filename, "VorPART::includeTarnPart\n",
                                       "Empty string passed for filename\n"));
}

bool _VorPart::getJtXTBrep(JtXTBrep*& brep) const {
    brep = _xtBrep.get();
    return brep;
}

void _VorPart::setJtXTBrep(JtXTBrep* brep) { _xtBrep = brep; }

// True also while the brep still waits to be read, so asking doesn't load it. A brep without
// bodies and stored bytes counts as none.
bool _VorPart::hasXTBrepData() const {
    return (_xtBrep && (_xtBrep->numBodies() || _xtBrep->numStoredBytes())) ||
           loadState().waitsFor(VorLateLoad::XT_BREP);
}

int _VorPart::setInXTSharingGroup(bool in) {
    _inXTSharingGroup = in;
    return 1;
}

// The key must be a string atom and is compared by value, not by address. The first value of a key
// stays; a second one is refused with 0.
int _VorPart::addPendingProperty(JtPropAtom* key, JtPropAtom* value) {
    if (!value || !Jt::as<JtStringPropAtom>(key)) return 0;
    const auto isKey = [key](const auto& property) { return *property.first == *key; };
    if (std::any_of(_pendingProperties.begin(), _pendingProperties.end(), isKey)) return 0;
    _pendingProperties.emplace_back(key, value);
    return 1;
}

void _VorPart::forgetPendingProperties() { _pendingProperties.clear(); }
