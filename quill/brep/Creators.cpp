#include <quill/brep/VorPoint.h>
#include <quill/core/Creating.h>

using quill::Call;
using quill::created;

VorPoint* VorEntityFactory::createPoint() {
    Call call(className, "createPoint");
    return created<VorPoint>(call, new VorPoint(0, 0, 0));
}

VorPoint* VorEntityFactory::createPoint(double x, double y, double z) {
    Call call(className, "createPoint");
    if (call) {
        call.in("x", x);
        call.in("y", y);
        call.in("z", z);
    }
    return created<VorPoint>(call, new VorPoint(x, y, z));
}
