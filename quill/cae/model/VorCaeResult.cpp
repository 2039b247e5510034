#include <quill/cae/model/Results.h>

#include <quill/core/Indexed.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Give.h>

using namespace quill;

namespace {

_VorCaeResult& own(const VorCaeResult* result) {
    return const_cast<_VorCaeResult&>(*static_cast<const _VorCaeResult*>(result));
}

} // namespace

JtString CaeSteps::keyOf(const VorString& name, const VorString& label) {
    return JtString(std::to_string(core(name).size()) + ":") + core(name) + core(label);
}

JtString _VorCaeResultStep::searchKey() const { return CaeSteps::keyOf(ownName, ownLabel); }
const JtString& _VorCaeResult::searchKey() const { return core(ownName); }

void CaeSteps::push_back(_VorCaeResultStep* step) {
    vector::push_back(step);
    _byName.emplace(keyOf(step->ownName, step->ownLabel), step);
}

void CaeSteps::erase(const_iterator first, const_iterator last) {
    for (auto step = first; step != last; ++step) _byName.erase(keyOf((*step)->ownName, (*step)->ownLabel));
    vector::erase(first, last);
}

_VorCaeResultStep* CaeSteps::named(const VorString& name, const VorString& label) const {
    const auto known = _byName.find(keyOf(name, label));
    return known != _byName.end() && known->second->isNamed(name, label) ? known->second : nullptr;
}

int VorCaeResult::name(VorString& name) const {
    return give(Call(this, className, "name"), "name", name, own(this).ownName);
}

int VorCaeResult::numSteps(int& numSteps) const {
    return give(Call(this, className, "numSteps"), "numSteps", numSteps, countOf(own(this).steps));
}

VorCaeResultStep* VorCaeResult::caeResultStep(int index) const {
    Call call(this, className, "caeResultStep");
    if (call) call.in("index", index);
    return call.result<VorCaeResultStep*>(entityAt(own(this).steps, index));
}

int VorCaeResult::find(VorCaeResultStep* resultStep, int& index, int startAt) const {
    Call call(this, className, "find");
    if (call) call.in("resultStep", resultStep), call.out("index", index), call.in("startAt", startAt);
    if (!resultStep)
        post(VorInfo::VorWARN, "VorCaeResult::find(VorCaeResultStep*, int&, int)",
             "NULL input result step.\n");
    index = indexOf(own(this).steps, resultStep, startAt);
    return call.status(index >= 0);
}

int VorCaeResult::add(VorCaeResultStep* resultStep) {
    Call call(this, className, "add");
    if (call) call.in("resultStep", resultStep);
    auto* step = static_cast<_VorCaeResultStep*>(resultStep);
    if (!step || own(this).steps.named(step->ownName, step->ownLabel)) {
        post(VorInfo::VorWARN, "VorCaeResult::add()\n",
             step ? "Result step already exists in the result.\n"
                  : "NULL input result step provided.  Ignoring...\n");
        return call.status(0);
    }
    own(this).steps.push_back(step);
    return call.status(1);
}

int VorCaeResult::remove(int index, int numSteps) {
    Call call(this, className, "remove");
    if (call) call.in("index", index), call.in("numSteps", numSteps);
    return call.status(removeAt(own(this).steps, index, numSteps, "VorCaeResult::remove( int, int )", lineEnd,
                                "Index out of bounds", lineEnd));
}

int VorCaeResult::remove(VorCaeResultStep* resultStep) {
    Call call(this, className, "remove");
    if (call) call.in("resultStep", resultStep);
    int index = -1;
    find(resultStep, index);
    return call.status(removeAt(own(this).steps, index, 1, "VorCaeResult::remove(VorCaeResultStep*)\n",
                                "Failed in removing input result step \n",
                                "from the internal list of result steps.\n"));
}
