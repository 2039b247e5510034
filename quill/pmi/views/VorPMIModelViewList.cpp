/*
 * Passes calls on a list of model views and view sets to the list's implementation. The methods
 * share one shape: they record their arguments in the journal, give any output a default, ask the
 * implementation if there is one, and leave the message and the result to answer. A list without
 * an implementation fails each of these calls.
 */
#include <quill/pmi/VorPMIModelViewList.h>

#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/VorPMIViewSet.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

using namespace quill;

namespace {

// ok is a bool, so a result other than 0 from the implementation reaches the caller as 1. Failures
// are warnings unless a level is given, as setName does.
int answer(Call& call, bool ok, const char* heading, const char* failure,
           VorInfo::Streams level = VorInfo::VorWARN) {
    if (!ok) post(level, heading, failure, "\n");
    return call.status(ok);
}

} // namespace

int VorPMIModelViewList::addMember(VorPMIModelView* pModelView) {
    Call call(this, className, "addMember");
    if (call) call.in("pModelView", pModelView);
    // The tests run from left to right, so a null view or a missing implementation fails before
    // the member call is made. The overload for view sets works the same way.
    return answer(call, pModelView && _impl && _impl->addMember(pModelView),
                  "VorPMIModelViewList::addMember().\n",
                  "Failed to add the VorPMIModelView to the VorPMIModelViewList.\n");
}

int VorPMIModelViewList::addMember(VorPMIViewSet* pViewSet) {
    Call call(this, className, "addMember");
    if (call) call.in("pViewSet", pViewSet);
    return answer(call, pViewSet && _impl && _impl->addMember(pViewSet),
                  "VorPMIModelViewList::addMember().\n",
                  "Failed to add the VorPMIViewSet to the VorPMIModelViewList.\n");
}

int VorPMIModelViewList::numMembers(int& nMembers) const {
    Call call(this, className, "numMembers");
    if (call) call.out("nMembers", nMembers);
    // A missing implementation gives a count of 0, which an empty list could give too; the result
    // of the call tells them apart.
    nMembers = _impl ? _impl->numMembers() : 0;
    return answer(call, _impl, "VorPMIModelViewList::numMembers().\n",
                  "Failed to get the number of VorPMIEntites's from the VorPMIModelViewList.\n");
}

int VorPMIModelViewList::getMember(int nIndex, VorPMIEntity*& pEntity) const {
    Call call(this, className, "getMember");
    if (call) {
        call.in("nIndex", nIndex);
        call.out("pEntity", pEntity);
    }
    // Nulled before the lookup, so that without an implementation the caller isn't left with an
    // old pointer. The index is passed on as it comes.
    pEntity = nullptr;
    return answer(call, _impl && _impl->getMember(nIndex, pEntity), "VorPMIModelViewList::getMember().\n",
                  "Failed to get the VorPMIEntity from the VorPMIModelViewList.\n");
}

int VorPMIModelViewList::getName(VorString& sOrderListName) const {
    Call call(this, className, "getName");
    if (call) call.out("sOrderListName", sOrderListName);
    // The default is an empty name, so the caller must look at the result to know whether a name
    // was read.
    sOrderListName = _impl ? _impl->getName() : VorString();
    return answer(call, _impl, "VorPMIModelViewList::getName().\n",
                  "Failed to get the VorPMIModelViewList's name.\n");
}

int VorPMIModelViewList::setName(const VorString& sOrderListName) {
    Call call(this, className, "setName");
    if (call) call.in("sOrderListName", sOrderListName);
    return answer(call, _impl && _impl->setName(sOrderListName), "VorPMIModelViewList::setName().\n",
                  "Failed to set the VorPMIModelViewList's name.\n", VorInfo::VorERROR);
}

int VorPMIModelViewList::getCurrent(int& isCurrent) const {
    Call call(this, className, "getCurrent");
    if (call) call.out("isCurrent", isCurrent);
    // As with the count, 0 can mean not current or no implementation, and only the latter makes
    // this call fail.
    isCurrent = _impl ? _impl->getCurrent() : 0;
    return answer(call, _impl, "VorPMIModelViewList::getCurrent().\n",
                  "Failed to get wether the VorPMIModelViewList is current.\n");
}

int VorPMIModelViewList::setCurrent(int nCurrent) {
    Call call(this, className, "setCurrent");
    if (call) call.in("nCurrent", nCurrent);
    return answer(call, _impl && _impl->setCurrent(nCurrent), "VorPMIModelViewList::setCurrent().\n",
                  "Failed to set the VorPMIModelViewList as current.\n");
}
