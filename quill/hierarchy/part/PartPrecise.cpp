#include <quill/core/Message.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::post;

// Precise geometry: a part can't hold any of it yet. Whatever asks for some is answered as for a part
// without; whatever would add, convert or tessellate some says that it can't.

namespace {

const char* const owner = VorPart::className;

int none(const VorPart* part, const char* method, int answer = 0) {
    Call call(part, owner, method);
    return call.status(answer);
}

int refuse(const VorPart* part, const char* method) {
    Call call(part, owner, method);
    post(VorInfo::VorERROR, owner, "::", method, "( )\n", "Precise geometry is not supported yet.\n");
    return call.status(0);
}

} // namespace

int VorPart::convertBrep() { return refuse(this, "convertBrep"); }

int VorPart::setBrep(int brepHandle) {
    return brepHandle ? refuse(this, "setBrep") : none(this, "setBrep", 1);
}
int VorPart::addBrep(int) { return refuse(this, "addBrep"); }
int VorPart::getBrep(int, int&) { return none(this, "getBrep"); }
int VorPart::getBreps(int*& brepHandles, int& nBreps) {
    brepHandles = nullptr;
    nBreps = 0;
    return none(this, "getBreps");
}
int VorPart::numXtBodies(int& numBodies) {
    numBodies = 0;
    return none(this, "numXtBodies", 1);
}
int VorPart::generateXTBodiesForEditing() { return refuse(this, "generateXTBodiesForEditing"); }
int VorPart::setBody(VorXTBody*, VorEntityList*& pFaultsList, int& error) {
    pFaultsList = nullptr;
    error = 0;
    return refuse(this, "setBody");
}
int VorPart::setBody(VorXTBody*, int& error) {
    error = 0;
    return refuse(this, "setBody");
}
int VorPart::addBody(VorXTBody*, VorEntityList*& pFaultsList, int& error) {
    pFaultsList = nullptr;
    error = 0;
    return refuse(this, "addBody");
}
int VorPart::addBody(VorXTBody*, int& error) {
    error = 0;
    return refuse(this, "addBody");
}
int VorPart::getBody(int, VorXTBody*& xtBody, int& error) {
    xtBody = nullptr;
    error = 1002; // no such body
    return none(this, "getBody");
}
int VorPart::getBodies(VorEntityList*& xtBodies) {
    xtBodies = nullptr;
    return none(this, "getBodies");
}
int VorPart::tessellateXTBodies(const VorTessParams*, VorEntityList*& tessResults,
                                VorEntityList*& pFaultsList) {
    tessResults = pFaultsList = nullptr;
    return refuse(this, "tessellateXTBodies");
}
int VorPart::tessellateXTBodies(const VorTessParams*, VorEntityList*& tessResults) {
    tessResults = nullptr;
    return refuse(this, "tessellateXTBodies");
}
int VorPart::tessellateXTBrep(const VorTessParams*, VorEntityList*& tessResults,
                              VorEntityList*& pFaultsList) {
    tessResults = pFaultsList = nullptr;
    return refuse(this, "tessellateXTBrep");
}
int VorPart::tessellateXTBrep(const VorTessParams*, VorEntityList*& tessResults) {
    tessResults = nullptr;
    return refuse(this, "tessellateXTBrep");
}

int VorPart::hasSTT() const { return none(this, "hasSTT"); }
