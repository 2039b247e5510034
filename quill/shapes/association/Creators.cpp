#include <quill/core/Creating.h>
#include <quill/shapes/VorTessAssociation.h>
#include <quill/shapes/association/_VorTessGroup.h>

using quill::Call;
using quill::created;
using quill::refused;

VorTessGroup* VorEntityFactory::createTessGroup() {
    Call call(className, "createTessGroup");
    return created(call, new _VorTessGroup);
}

VorTessAssociation* VorEntityFactory::createTessAssociation() {
    Call call(className, "createTessAssociation");
    return refused<VorTessAssociation>(call, VorInfo::VorERROR, "VorEntityFactory::createTessAssociation()\n",
                                       "         Tessellation associations are not supported yet.\n");
}
