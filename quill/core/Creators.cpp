/*
 * Makes the containers that hosts get from the factory. Each creator opens a Call under its own
 * name, writes its arguments if it has some and the Call tests true, and passes the new object
 * through created(), which hands it to the Call as the result.
 */
#include <quill/core/Creating.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/containers/_VorEntityStack.h>
#include <quill/core/containers/_VorEntityTable.h>
#include <quill/core/containers/_VorStack.h>

using quill::Call;
using quill::created;

VorEntityList* VorEntityFactory::createEntityList(const VorEntityList& list) {
    Call call(className, "createEntityList");
    if (call) call.in("list", list);
    // The explicit template argument turns the implementing class into the public one that the
    // host sees; no test is given, so the new object is returned as it is.
    return created<VorEntityList>(call, new _VorEntityList(list));
}

VorEntityList* VorEntityFactory::createEntityList(int initSize) {
    Call call(className, "createEntityList");
    if (call) call.in("initSize", initSize);
    return created<VorEntityList>(call, new _VorEntityList(initSize));
}

VorEntityStack* VorEntityFactory::createEntityStack() {
    Call call(className, "createEntityStack");
    return created<VorEntityStack>(call, new _VorEntityStack);
}

VorEntityTable* VorEntityFactory::createEntityTable() {
    Call call(className, "createEntityTable");
    return created<VorEntityTable>(call, new _VorEntityTable);
}

VorStack* VorEntityFactory::createStack() {
    Call call(className, "createStack");
    return created<VorStack>(call, new _VorStack);
}
