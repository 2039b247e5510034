/*
 * Holds the one manager and implements its lifetime, its general settings, its results and steps,
 * and the destruction of all that it owns. The calls that create something ask the environment
 * option first, while those that find or destroy work without it. Since the objects name each
 * other by plain pointers, a destroy call checks that the manager still has the object, detaches
 * it from its holders and only then deletes it. initCaeManager has to run before any call that
 * reaches the manager.
 */
#include <quill/cae/model/ManagerCalls.h>

#include <quill/core/Creating.h>
#include <quill/core/Faults.h>
#include <quill/core/Services.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/part/_VorPart.h>

#include <utility>
#include <vector>

using namespace quill;

// The manager as a whole, its results and its steps.

namespace {

// Null before initCaeManager and after finiCaeManager. stepsNamed follows it without a check.
_VorCaeManager* manager = nullptr;

// Read anew at each call, so a host can switch the option while the manager exists. What was made
// before stays, and instance() still leads to it.
bool isOn() { return VorEnvironment::testOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 1); }

// The manager may have several steps with the same name and label, though a single result may not.
const FindableList<_VorCaeResultStep*>& stepsNamed(const VorString& name, const VorString& label) {
    return manager->steps.allOf(_VorCaeResultStep::keyOf(name, label));
}

} // namespace

// A second call without finiCaeManager in between would lose the first manager and all it owns.
void quill::initCaeManager() { manager = new _VorCaeManager; }

// The pointer is null before the destructor runs, so code that asks instance() meanwhile gets null
// and not a half-destroyed manager. A second call deletes null, which does nothing.
void quill::finiCaeManager() { delete std::exchange(manager, nullptr); }
_VorCaeManager* _VorCaeManager::instance() { return manager; }
_VorCaeManager* _VorCaeManager::enabled() { return isOn() ? manager : nullptr; }

VorCaeManager* VorEntityFactory::getCaeManager() {
    Call call(className, "getCaeManager");
    if (isOn()) return call.result<VorCaeManager*>(manager);
    return refused<VorCaeManager>(call, VorInfo::VorWARN, "VorEntityFactory::getCaeManager()\n",
                                  "         VorCaeManager is not enabled.\n");
}

double VorCaeManager::formatVersion() const {
    return Call(this, className, "formatVersion").result(own(this).fileFormat);
}

int VorCaeManager::setSimulationTitle(const VorString& title) {
    Call call(this, className, "setSimulationTitle");
    if (call) call.in("title", title);
    own(this).title = title;
    return call.status(1);
}

VorString VorCaeManager::simulationTitle() const {
    return Call(this, className, "simulationTitle").result(own(this).title);
}

int VorCaeManager::setSimulationVersion(int version) {
    Call call(this, className, "setSimulationVersion");
    if (call) call.in("version", version);
    // A version of 0 or less leaves the old one in place and gives status 0.
    if (version >= 1)
        own(this).version = version;
    else
        post(VorInfo::VorERROR, "VorCaeManager::setSimulationVersion( int )", lineEnd,
             "Version number needs to be greater than 0.", lineEnd);
    return call.status(version >= 1);
}

int VorCaeManager::simulationVersion() const {
    return Call(this, className, "simulationVersion").result(own(this).version);
}

// Destroying

int VorCaeManager::destroy(VorCaeId* caeId) {
    Call call(this, className, "destroy");
    if (call) call.in("caeId", caeId);
    // The pointer is looked up and not followed, so one to an id that is gone gives status 0.
    // Arrays are not visited here: they drop their values for the id when they next look at the
    // table's list of removed numbers.
    const _VorCaeId* const known = own(this).ids.known(caeId);
    if (known) own(this).ids.remove(*known);
    return call.status(known != nullptr);
}

int VorCaeManager::destroy(VorCaeResult* result) {
    Call call(this, className, "destroy");
    if (call) call.in("result", result);
    // No detaching is needed first, as steps only note which results hold them. The destructor of
    // the result lets go of its steps, which the manager keeps.
    return call.status(own(this).results.destroy(result));
}

int VorCaeManager::destroy(VorCaeResultStep* resultStep) {
    Call call(this, className, "destroy");
    if (call) call.in("resultStep", resultStep);
    // This test has to come before the cast and the loop, which follow the pointer.
    if (!own(this).steps.contains(resultStep)) return call.status(0);
    // The loop below ends because each removal takes a result out of the set. It asks for begin()
    // anew every time, since a removal makes the old iterator invalid.
    auto* const known = static_cast<_VorCaeResultStep*>(resultStep);
    while (!known->results.empty()) (*known->results.begin())->remove(resultStep);
    return call.status(own(this).steps.destroy(known));
}

int VorCaeManager::destroy(VorCaeResultQuantityArray* array) {
    Call call(this, className, "destroy");
    if (call) call.in("array", array);
    if (!own(this).arrays.contains(array)) return call.status(0); // it may be gone already
    auto* const known = static_cast<_VorCaeResultQuantityArray*>(array);
    while (!known->steps.empty()) (*known->steps.begin())->remove(known);
    // The shared header must forget the array before it is deleted, or a later search by values
    // would return a dangling pointer. The header itself stays, even with no arrays left, and can
    // be shared again by a new array that says the same.
    auto& alike = known->header.arrays;
    removeAt(alike, indexOf(alike, known), 1);
    return call.status(own(this).arrays.destroy(known));
}

int VorCaeManager::destroy(VorCaeResultQuantityStepLegend* legend) {
    Call call(this, className, "destroy");
    if (call) call.in("legend", legend);
    if (!own(this).legends.contains(legend)) return call.status(0);
    // The holders are pairs of step and entry. removeLegend takes the legend from all arrays of a
    // step, so one that two arrays of the same step show is gone from both after one pass of the
    // loop.
    auto* const known = static_cast<_VorCaeResultQuantityStepLegend*>(legend);
    while (!known->holders.empty()) known->holders.begin()->first->removeLegend(*known);
    return call.status(own(this).legends.destroy(known));
}

int VorCaeManager::destroyAll() {
    Call call(this, className, "destroyAll");
    _VorCaeManager& self = own(this);
    // The order matters. Destructors of results let go of steps, so the steps must still exist
    // then, and those of steps let go of arrays and legends, which therefore come later. The
    // headers outlive their arrays, which refer to them, and only their lists are emptied. Title
    // and version stay as they are.
    self.results.clear();
    self.steps.clear();
    self.legends.clear();
    self.arrays.clear();
    for (auto& [hash, header] : self.headers) header.arrays.clear();
    self.ids.clear();
    return call.status(1);
}

// Results

VorCaeResult* VorCaeManager::createCaeResult(const VorString& name) {
    Call call(this, className, "createCaeResult");
    if (call) call.in("name", name);
    if (!isOn())
        return refused<VorCaeResult>(call, VorInfo::VorWARN, "VorCaeManager::createCaeResult()\n",
                                     "Cannot add Cae Result unless ",
                                     "VorEnvironment::CaeManagerEnable = 1\n");
    VorCaeResult* result = nullptr;
    // A name that is taken gives the existing result, because findResult has already put it into
    // the variable. An empty name skips the search and gives null without a warning.
    if (!name.isEmpty() && !findResult(name, result)) result = own(this).results.make(name);
    return call.result(result);
}

int VorCaeManager::numResults() const {
    return Call(this, className, "numResults").result(countOf(own(this).results));
}

VorCaeResult* VorCaeManager::result(int index) const {
    return listedAt<VorCaeResult>(Call(this, className, "result"), own(this).results, index);
}

int VorCaeManager::findResult(const VorString& name, VorCaeResult*& result) const {
    Call call(this, className, "findResult");
    if (call) call.in("name", name), call.out("result", result);
    result = own(this).results.firstOf(core(name));
    return call.status(result != nullptr);
}

int VorCaeManager::findResult(VorCaeResult* result, int& index, int startAt) const {
    // The index is -1 when nothing is found. A startAt other than 0 has to be a valid index, while
    // 0 will do even for an empty list.
    return findListed(Call(this, className, "findResult"), own(this).results, "result", result, index,
                      startAt, "VorCaeManager::findCaeResult(VorCaeResult*, int&, int)",
                      "NULL input result.\n");
}

// Steps

VorCaeResultStep* VorCaeManager::createCaeResultStep(const VorString& name, const VorString& label) {
    Call call(this, className, "createCaeResultStep");
    if (call) call.in("name", name), call.in("label", label);
    if (!isOn())
        return refused<VorCaeResultStep>(
            call, VorInfo::VorWARN, "VorCaeManager::createCaeResultStep( )", lineEnd,
            "Unable to create VorCaeResultStep unless VorEnvironment::CaeManagerEnable = 1", lineEnd);
    // Only the name must not be empty. Unlike with results, a name and label that are taken still
    // make another step, so the searches below have to expect several.
    return created<VorCaeResultStep>(call, name.isEmpty() ? nullptr : own(this).steps.make(name, label));
}

int VorCaeManager::numResultSteps() const {
    return Call(this, className, "numResultSteps").result(countOf(own(this).steps));
}

VorCaeResultStep* VorCaeManager::resultStep(int index) const {
    return listedAt<VorCaeResultStep>(Call(this, className, "resultStep"), own(this).steps, index);
}

int VorCaeManager::findResultStep(const VorString& name, const VorString& label,
                                  VorCaeResultStep*& resultStep) const {
    Call call(this, className, "findResultStep");
    if (call) call.in("name", name), call.in("label", label), call.out("resultStep", resultStep);
    const auto& found = stepsNamed(name, label);
    // Several matches are no failure: with two of them the caller gets the warning, the first step
    // and status 1.
    if (found.size() > 1)
        post(VorInfo::VorWARN, "VorCaeManager::findResultStep( )", lineEnd,
             "More than one matching VorCaeResultStep found.", lineEnd,
             "Only the first step has been returned.", lineEnd);
    resultStep = entityAt(found, 0);
    return call.status(resultStep != nullptr);
}

int VorCaeManager::findResultStep(VorCaeResultStep* resultStep, int& index, int startAt) const {
    return findListed(Call(this, className, "findResultStep"), own(this).steps, "resultStep", resultStep,
                      index, startAt, "VorCaeManager::findCaeResultStep(VorCaeResultStep*, int&, int)",
                      "NULL input result step.\n");
}

int VorCaeManager::findResultSteps(const VorString& name, const VorString& label,
                                   VorEntityList*& resultSteps) const {
    Call call(this, className, "findResultSteps");
    if (call) call.in("name", name), call.in("label", label), call.out("resultSteps", resultSteps);
    // Here several matches are expected and bring no warning. The status is 0 when there is no
    // list to hand out.
    resultSteps = handOutList(stepsNamed(name, label));
    return call.status(resultSteps != nullptr);
}
