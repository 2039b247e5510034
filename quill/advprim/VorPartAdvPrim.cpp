/*
 * Puts a primitive set on a part and reads it back; null is stored like any other value, and both
 * methods answer 1.
 */
#include <quill/advprim/VorAdvPrimSet.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>

using quill::Call;

int VorPart::setAdvPrim(VorAdvPrimSet* ThePrim) {
    Call call(this, className, "setAdvPrim");
    if (call) call.in("ThePrim", ThePrim);
    // Has to run while the part still has its old set.
    VorLateLoad::beforeChange(this);
    _VorPart::cast(this)->_advPrims = ThePrim;
    return call.status(1);
}

int VorPart::getAdvPrim(VorAdvPrimSet*& ThePrim) {
    Call call(this, className, "getAdvPrim");
    if (call) call.out("ThePrim", ThePrim);
    ThePrim = _VorPart::cast(this)->_advPrims;
    return call.status(1);
}
