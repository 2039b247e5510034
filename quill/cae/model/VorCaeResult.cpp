/*
 * Keeps the steps of a result in order and edits that list. Each step is recorded three times: in
 * the ordered list, in an index by name and label, and as a link from the step back to the result.
 * append and removeSteps change these records together, while the public add and remove check
 * their input first and then call them.
 */
#include <quill/cae/model/_VorCaeManager.h>

#include <quill/core/Indexed.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Give.h>

using namespace quill;

namespace {

// The cast is unchecked and relies on each VorCaeResult being a _VorCaeResult. It also drops
// const, so that reading and changing methods can share it.
_VorCaeResult& own(const VorCaeResult* result) {
    return const_cast<_VorCaeResult&>(*static_cast<const _VorCaeResult*>(result));
}

} // namespace

// A result's key is its name alone, while a step's key is made from name and label.
const JtString& _VorCaeResult::searchKey() const { return core(ownName); }

// The step's key must be new to this result, which add makes sure of: emplace would keep an older
// entry, and list and index would then disagree.
void _VorCaeResult::append(_VorCaeResultStep& step) {
    _steps.push_back(&step);
    _byName.emplace(step.searchKey(), &step);
    step.results.insert(this);
}

// A negative count removes everything from start on. With start 2 and count 3 the steps 2, 3 and 4
// go, or fewer if the list ends earlier.
bool _VorCaeResult::removeSteps(int start, int count) {
    for (int i = start; hasIndex(_steps, i) && (count < 0 || i - start < count); ++i) {
        // Index and back link are undone while the step still stands at its position; after
        // removeAt it could not be reached by i.
        _VorCaeResultStep* const step = entityAt(_steps, i);
        _byName.erase(step->searchKey());
        step->results.erase(this);
    }
    return removeAt(_steps, start, count);
}

_VorCaeResultStep* _VorCaeResult::stepNamed(const VorString& name, const VorString& label) const {
    const auto known = _byName.find(_VorCaeResultStep::keyOf(name, label));
    return known == _byName.end() ? nullptr : known->second;
}

int VorCaeResult::name(VorString& name) const {
    return give(Call(this, className, "name"), "name", name, own(this).ownName);
}

int VorCaeResult::numSteps(int& numSteps) const {
    return give(Call(this, className, "numSteps"), "numSteps", numSteps, countOf(own(this).steps()));
}

VorCaeResultStep* VorCaeResult::caeResultStep(int index) const {
    Call call(this, className, "caeResultStep");
    if (call) call.in("index", index);
    return call.result<VorCaeResultStep*>(entityAt(own(this).steps(), index));
}

int VorCaeResult::find(VorCaeResultStep* resultStep, int& index, int startAt) const {
    Call call(this, className, "find");
    if (call) call.in("resultStep", resultStep), call.out("index", index), call.in("startAt", startAt);
    // A null step earns a warning but does not end the call, so index is set in this case too.
    if (!resultStep)
        post(VorInfo::VorWARN, "VorCaeResult::find(VorCaeResultStep*, int&, int)",
             "NULL input result step.\n");
    index = indexOf(own(this).steps(), resultStep, startAt);
    return call.status(index >= 0);
}

int VorCaeResult::add(VorCaeResultStep* resultStep) {
    Call call(this, className, "add");
    if (call) call.in("resultStep", resultStep);
    _VorCaeResultStep* const step = _VorCaeManager::instance()->steps.known(resultStep);
    // Steps are the same if name and label agree, so a different step object with the same two
    // texts is refused as well.
    if (!step || own(this).stepNamed(step->ownName, step->ownLabel)) {
        post(VorInfo::VorWARN, "VorCaeResult::add()\n",
             step ? "Result step already exists in the result.\n"
                  : "NULL input result step provided.  Ignoring...\n");
        return call.status(0);
    }
    own(this).append(*step);
    return call.status(1);
}

int VorCaeResult::remove(int index, int numSteps) {
    Call call(this, className, "remove");
    if (call) call.in("index", index), call.in("numSteps", numSteps);
    // Only the start must be a valid index, since removeSteps stops at the end of the list. A bad
    // one is reported and nothing is removed.
    return call.status(hasIndex(own(this).steps(), index, "VorCaeResult::remove( int, int )", lineEnd,
                                "Index out of bounds", lineEnd) &&
                       own(this).removeSteps(index, numSteps));
}

int VorCaeResult::remove(VorCaeResultStep* resultStep) {
    Call call(this, className, "remove");
    if (call) call.in("resultStep", resultStep);
    int index = -1;
    // The status can be ignored: a miss leaves a negative index, which the check below reports.
    find(resultStep, index);
    return call.status(hasIndex(own(this).steps(), index, "VorCaeResult::remove(VorCaeResultStep*)\n",
                                "Failed in removing input result step \n",
                                "from the internal list of result steps.\n") &&
                       own(this).removeSteps(index, 1));
}
