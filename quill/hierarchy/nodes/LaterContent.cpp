#include <quill/core/Message.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::post;

// Features: nodes can't hold any yet. Whatever asks for some is answered
// as for a node without; whatever would add some says that it can't.

namespace {

int none(const VorHierarchy* node, const char* owner, const char* method) {
    Call call(node, owner, method);
    return call.result(0);
}

template <class... Text>
int missing(const VorHierarchy* node, const char* owner, const char* method, Text... text) {
    Call call(node, owner, method);
    post(VorInfo::VorWARN, text...);
    return call.status(0);
}

int refuse(const VorHierarchy* node, const char* owner, const char* method, const char* what) {
    Call call(node, owner, method);
    post(VorInfo::VorERROR, owner, "::", method, "( )\n", what, " not supported yet.\n");
    return call.status(0);
}

} // namespace

int VorUnitHierarchy::numFeatures() { return none(this, className, "numFeatures"); }
int VorUnitHierarchy::addFeature(VorFeature*) {
    return refuse(this, className, "addFeature", "Features are");
}
int VorUnitHierarchy::getFeature(int, VorFeature*& feature) {
    feature = nullptr;
    return missing(this, className, "getFeature", "VorUnitHierarchy::getFeature( )\n",
                   "Supplied index is out of bounds.\n");
}
