#include <quill/pmi/VorPMISection.h>

#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/views/Normals.h>
#include <quill/pmi/views/References.h>
#include <quill/pmi/views/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/views/VorPMISection.inc>

int VorPMISection::getReferenceAxis(double& x, double& y, double& z) const {
    return ACCESS(get, VorPMISection, ReferenceAxis).get(x, y, z);
}

int VorPMISection::setReferenceAxis(double x, double y, double z, VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMISection, ReferenceAxis);
    if (Call& call = access.call) {
        call.in("x", x);
        call.in("y", y);
        call.in("z", z);
        call.in("visibility", visibility);
    }
    const double axis[] = {x, y, z};
    return access.status(access.open() && isAxisOf(access, axis, "CLIP_NORMAL") &&
                         writePoint(access.table(), access.key(), axis, visibility));
}

int VorPMISection::unsetReferenceAxis() {
    Access access = ACCESS(unset, VorPMISection, ReferenceAxis);
    if (!access.open()) return access.status(0);
    // A section that was read has its axis a second time, in the text that viewers hatch by.
    for (const JtString& key : {axisKey, hatchKey}) access.table().removeKey(key);
    return access.status(1);
}

// Components. A file has the state only as the reason of each reference.

namespace {

constexpr int componentList = 2;
constexpr int reasonIncludes = 78, reasonExcludes = 79;

int setState(References& components, int& state, VorPMISectionComponentState value) {
    if (components.size() > 0)
        return components.refuse("( )\n",
                                 "Cannot change ComponentReferenceState when"
                                 "                                  a ComponentReference already exits\n");
    state = value;
    return components.call.status(1);
}

} // namespace

VorPMISectionComponentState VorPMISection::componentState() const {
    if (_componentState == -1) {
        const bool hasAny = getImpl() && getImpl()->numReferences(componentList) > 0;
        _componentState = hasAny && getImpl()->referenceList(componentList)[0]->reason == reasonExcludes
                              ? SectionComponentStateEXCLUSIVE
                              : SectionComponentStateINCLUSIVE;
    }
    return VorPMISectionComponentState(_componentState);
}

int VorPMISection::getComponentReferenceState(VorPMISectionComponentState& state) const {
    Call call(this, className, "getComponentReferenceState");
    if (call) call.out("state", state);
    state = componentState();
    return call.status(1);
}

int VorPMISection::setComponentReferenceState(VorPMISectionComponentState state) {
    References components(*this, className, "setComponentReferenceState", componentList);
    if (components.call) components.call.in("state", state);
    return setState(components, _componentState, state);
}

int VorPMISection::unsetComponentReferenceState() {
    References components(*this, className, "unsetComponentReferenceState", componentList);
    return setState(components, _componentState, SectionComponentStateINCLUSIVE);
}

int VorPMISection::addComponentReference(int dstId, const VorString& path) {
    References components(*this, className, "addComponentReference", componentList);
    if (components.call) {
        components.call.in("dstId", dstId);
        components.call.in("path", path);
    }
    const int reason = componentState() == SectionComponentStateEXCLUSIVE ? reasonExcludes : reasonIncludes;
    return components.add(dstId, endNode, path, reason, {},
                          "Failed to add the supplied componentReference\n");
}

int VorPMISection::numComponentReferences(int& number) const {
    return References(*this, className, "numComponentReferences", componentList)
        .count("number", number, "Failed to count number of componentReferences\n");
}

int VorPMISection::getComponentReference(int index, int& dstId, VorString& path) const {
    References components(*this, className, "getComponentReference", componentList);
    if (Call& call = components.call) {
        call.in("index", index);
        call.out("dstId", dstId);
        call.out("path", path);
    }
    path = {};
    if (components.size() > 0) componentState();
    int type = 0;
    return components.read(index, {dstId, type, path}, "ComponentReference");
}

int VorPMISection::unsetComponentReference(int index) {
    References components(*this, className, "unsetComponentReference", componentList);
    if (components.size() > 0) componentState(); // while a reference can still tell
    return components.unset(index);
}

// Curves

int VorPMISection::addCurveReference(int dstId, int dstType, const VorString& path,
                                     VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(add, VorPMISection, CurveReference);
    journalCurve(access.call, dstId, dstType, path, visibility);
    return access.status(access.openNext() &&
                         access.table().setKeyValue(access.key(), dstId, dstType, path, -1, visibility));
}

int VorPMISection::numCurveReferences(int& number) const {
    return Access(*this, "numCurveReferences", rowVorPMISectionCurveReference).count(number);
}

int VorPMISection::getCurveReference(int index, int& dstId, int& dstType, VorString& path) const {
    Access access = ACCESS(get, VorPMISection, CurveReference, index);
    LinkOutputs{dstId, dstType, path}.begin(access.call);
    int extra = 0;
    return access.getReference(dstId, dstType, path, extra);
}

int VorPMISection::unsetCurveReference(int index) {
    return ACCESS(unset, VorPMISection, CurveReference, index).unset();
}
