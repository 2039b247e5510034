#include <quill/core/Message.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/KivPartNode.h>

using quill::Call;
using quill::post;

// PMI, CAE results, features and motion: nodes can't hold any of them yet. Whatever asks for some is answered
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

int VorUnitHierarchy::numPMI(TypeID) { return none(this, className, "numPMI"); }
int VorUnitHierarchy::addPMI(VorPMIEntity*) { return refuse(this, className, "addPMI", "PMI is"); }
int VorUnitHierarchy::getPMI(int, VorPMIEntity*& entity, TypeID) {
    entity = nullptr;
    return missing(this, className, "getPMI", "VorUnitHierarchy::getPMI( ).\n",
                   "Unable to obtain VorPMIEntity.\n");
}
int VorUnitHierarchy::deletePMI(VorPMIEntity*) {
    return missing(this, className, "deletePMI", "VorUnitHierarchy::deletePMI( ).\n",
                   "Unable to delete VorPMIEntity.\n");
}
int VorUnitHierarchy::deletePMI(int, TypeID) { return deletePMI(nullptr); }
int VorUnitHierarchy::findPMI(int, TypeID, VorPMIEntity*& pmi) {
    pmi = nullptr;
    return missing(this, className, "findPMI", "VorUnitHierarchy::findPMI( ).\n",
                   "Unable to locate VorPMIEntity matching input id and type.\n");
}
int VorUnitHierarchy::AddPMIAssociation(int, const VorPMIReference&, const VorPMIReference&) {
    return refuse(this, className, "AddPMIAssociation", "PMI is");
}
int VorUnitHierarchy::numPMIAssociation() { return none(this, className, "numPMIAssociation"); }
int VorUnitHierarchy::GetPMIAssociation(int, int&, VorPMIReference&, VorPMIReference&, VorReferenceMap*) {
    return none(this, className, "GetPMIAssociation");
}
int VorUnitHierarchy::DeletePMIAssociation(int, int) { return none(this, className, "DeletePMIAssociation"); }
int VorUnitHierarchy::numPMIModelViewLists() { return none(this, className, "numPMIModelViewLists"); }
int VorUnitHierarchy::GetPMIModelViewList(int, VorPMIModelViewList*& pMVList) {
    pMVList = nullptr;
    return none(this, className, "GetPMIModelViewList");
}
int VorUnitHierarchy::AddPMITextData(const VorString&, const VorString&) {
    return refuse(this, className, "AddPMITextData", "PMI is");
}
int VorUnitHierarchy::numPMITextData() { return none(this, className, "numPMITextData"); }
int VorUnitHierarchy::GetPMITextData(int, VorString& key, VorString& value) {
    key.clear();
    value.clear();
    return none(this, className, "GetPMITextData");
}

int _VorUnitHierarchy::ensurePMIDataManager() { return 0; }
VorPMIEntity* _VorUnitHierarchy::_copyPMI(VorPMIEntity*) { return nullptr; }
PMIDataManager* _VorUnitHierarchy::updatePMIDataManager(VorEntityList*, IContainerInfo*) { return nullptr; }
bool _VorUnitHierarchy::load_PMIAndFeatureInformation(bool, bool, bool, bool, KivMetaDataNode* coreNode,
                                                      VorEntityList*) {
    return !coreNode || !coreNode->havePMI();
}

int VorUnitHierarchy::setCAE(VorCae* cae) {
    return cae ? refuse(this, className, "setCAE", "CAE results are") : 1;
}
int VorUnitHierarchy::getCAE(VorCae*& cae) {
    Call call(this, className, "getCAE");
    cae = nullptr;
    return call.status(1);
}
int VorUnitHierarchy::hasCAE() const { return none(this, className, "hasCAE"); }

int VorUnitHierarchy::numFeatures() { return none(this, className, "numFeatures"); }
int VorUnitHierarchy::addFeature(VorFeature*) {
    return refuse(this, className, "addFeature", "Features are");
}
int VorUnitHierarchy::getFeature(int, VorFeature*& feature) {
    feature = nullptr;
    return missing(this, className, "getFeature", "VorUnitHierarchy::getFeature( )\n",
                   "Supplied index is out of bounds.\n");
}

int VorHierarchy::addFrames(VorTransform** sequence, int size) {
    return sequence && size > 0 ? refuse(this, className, "addFrames", "Motion is") : 1;
}
int VorHierarchy::numFrames() const { return none(this, className, "numFrames"); }
int VorHierarchy::getFrame(int, VorTransform*& aFrame) const {
    aFrame = nullptr;
    return missing(this, className, "getFrame", "VorHierarchy::getFrame( ).\n", "Node has no frames.\n");
}
int VorHierarchy::setNumFrames(int) {
    return missing(this, className, "setNumFrames", "VorHierarchy::setNumFrames( ).\n",
                   "Unable to set number of frames.\n");
}
int VorHierarchy::resetMotionList() {
    Call call(this, className, "resetMotionList");
    return call.status(1);
}
