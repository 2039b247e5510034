/*
 * Makes a default-constructed tessellation group or association for callers of the factory, and
 * hands it out through `created` together with the call it belongs to.
 */
#include <quill/core/Creating.h>
#include <quill/shapes/association/_VorTessAssociation.h>
#include <quill/shapes/association/_VorTessGroup.h>

using quill::Call;
using quill::created;

VorTessGroup* VorEntityFactory::createTessGroup() {
    Call call(className, "createTessGroup");
    return created(call, new _VorTessGroup);
}

VorTessAssociation* VorEntityFactory::createTessAssociation() {
    Call call(className, "createTessAssociation");
    return created<VorTessAssociation>(call, new _VorTessAssociation);
}
