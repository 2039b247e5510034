/*
 * Carries what a part or assembly node has beyond a plain hierarchy node: units, date, component
 * flag, CAD property store and the list of instances that place it. Setters for units and the
 * component flag first have unread content read and give up if that fails, so that later reading
 * can't overwrite the new value. Each instance knows its index in the list, which makes removal
 * quick, and _firstPlaced tracks the lowest index whose instance has a parent.
 */
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Message.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEnvironment.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/nodes/NodesByFile.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>

using quill::Call;
using quill::lineEnd;
using quill::post;

_VorUnitHierarchy::_VorUnitHierarchy(VorUnitHierarchy& node) : _node(node) {}
_VorUnitHierarchy::~_VorUnitHierarchy() {
    quill::NodesByFile::remove(_node);
    for (const VorFeature* feature : _features) quill::leaveNode(*feature, _node); // a host may hold it
    // The PMI is dropped by hand, since members would otherwise outlive the call to
    // leaveReferences() below.
    _pmi.reset();
    quill::pmi::leaveReferences(_node);
}

_VorUnitHierarchy* _VorUnitHierarchy::cast(const VorHierarchy* node) {
    const _VorHierarchy* block = _VorHierarchy::cast(node);
    return block ? block->units() : nullptr;
}

int VorUnitHierarchy::setUnits(VorUnits units) {
    Call call(this, className, "setUnits");
    if (call) call.in("units", units);
    if (!quill::readUnread(this)) return call.status(0);
    _units._unitsValue = units;
    return call.status(1);
}

int VorUnitHierarchy::getUnits(VorUnits& units) const {
    Call call(this, className, "getUnits");
    if (call) call.out("units", units);
    units = _units._unitsValue;
    return call.status(1);
}

int VorUnitHierarchy::numInstances() const {
    Call call(this, className, "numInstances");
    return call.result(int(_units._instances.size()));
}

void _VorUnitHierarchy::addInstance(_VorInstance& instance) {
    // The size before the push is the index that the instance gets.
    instance._place = _instances.size();
    _instances.push_back(&instance);
    notePlace(instance);
}

void _VorUnitHierarchy::removeInstance(_VorInstance& instance) {
    // Removal doesn't keep the order: from places 0 to 3, removing 1 moves the instance at 3 to 1.
    // If the instance is itself the last, it is written onto its own place and then popped.
    _VorInstance& last = *_instances.back(); // which takes its place
    _instances[instance._place] = &last;
    last._place = instance._place;
    _instances.pop_back();
    notePlace(last);
}

_VorInstance* _VorUnitHierarchy::firstPlaced(const VorHierarchy* lost) const {
    const _VorInstance* const instance = _VorInstance::cast(lost);
    const bool isOne = instance && instance->originalNode() == &_node;
    // The lost instance counts as placed even if its parent is already gone. With _firstPlaced at
    // 4 and the lost one at 2, the answer is the instance at 2.
    const std::size_t first = isOne ? std::min(instance->_place, _firstPlaced) : _firstPlaced;
    return first < _instances.size() ? _instances[first] : nullptr;
}

void _VorUnitHierarchy::notePlace(const _VorInstance& instance) {
    // A placed instance can pull the mark down; the loop then moves it up past those without a
    // parent. If none has one, the mark ends at or beyond the size and firstPlaced() gives null.
    if (instance.parentNode()) _firstPlaced = std::min(_firstPlaced, instance._place);
    while (_firstPlaced < _instances.size() && !_instances[_firstPlaced]->parentNode()) ++_firstPlaced;
}

void _VorUnitHierarchy::setJtmember(KivMetaDataNode* node) { _coreNode = node; }

int VorUnitHierarchy::getDate(bool toUTC, short& year, short& month, short& day, short& hour, short& minute,
                              short& second, int& isUTC) const {
    // Cleared first, so that the outputs are defined if there is no date to read.
    year = month = day = hour = minute = second = 0;
    isUTC = 0;
    return quill::readDateAtom(_units._date.get(), toUTC, year, month, day, hour, minute, second, isUTC);
}

int _VorUnitHierarchy::setDateAtom(KivDatePropAtom* date) {
    _date = date;
    return 1;
}

namespace {

bool componentsEnabled(const char* heading) {
    if (VorEnvironment::testOption(VorEnvironment::VorIS_COMPONENT_ENABLED, 1)) return true;
    post(VorInfo::VorERROR, heading, lineEnd, "Interface not enabled.", lineEnd,
         "VorEnvironment::VorIsComponentEnabled must be set to 1.", lineEnd);
    return false;
}

} // namespace

int VorUnitHierarchy::setIsComponent(int isComponent) {
    Call call(this, className, "setIsComponent");
    if (call) call.in("isComponent", isComponent);
    if (!componentsEnabled("VorUnitHierarchy::setIsComponent( int isComponent )")) return call.status(0);
    if (!quill::readUnread(this)) return call.status(0);
    _units._isComponent = isComponent != 0;
    return call.status(1);
}

int VorUnitHierarchy::isComponent() const {
    Call call(this, className, "isComponent");
    // A result of 0 means either that the node is no component or that the interface is off; the
    // latter also posts a message.
    return call.result(int(componentsEnabled("VorUnitHierarchy::isComponent( )") && _units._isComponent));
}

int _VorUnitHierarchy::ensureCADPropertyStore(bool underSwitch) {
    // Without underSwitch the option isn't asked and this 1 stands, so the store can be had while
    // the interface is off.
    int enabled = 1;
    if (underSwitch) _VorDebug::getOption(_VorDebug::VorCAD_PROPERTIES, enabled);
    // A value of 0 fails with the message. Any other value but 1 gives the message only if a store
    // exists, and otherwise fails silently below.
    if (enabled == 0 || (_cadProperties && enabled != 1)) {
        post(VorInfo::VorERROR, "VorEnvironment::VorCADPropertiesEnabled must                   not be equal "
                                "to 0 inorder for the "
                                "semantic CAD API to be used");
        return 0;
    }
    if (enabled != 1) return 0;
    if (!quill::readUnread(&_node)) return 0;
    if (!_cadProperties) _cadProperties = std::make_unique<_VorCADPropertyStore>();
    return 1;
}

int _VorUnitHierarchy::setCadPropertyFromAtom(const JtString& key, JtPropAtom* value, bool overwrite) {
    if (!ensureCADPropertyStore(true)) return 0;
    // Keeping the present value counts as success.
    if (!overwrite && _cadProperties->hasProperty(key)) return 1;
    return _cadProperties->readProperty(key, value, _node);
}
