/*
 * Passes each access to the index, the saved flag and the comparison of geometry through a journal
 * Call; arguments are described only while that Call is active, and equality itself is left to
 * VorEntity.
 */
#include <quill/shapes/VorGeometry.h>

#include <quill/journal/Call.h>

using quill::Call;

int VorGeometry::index() const { return Call(this, className, "index").result(_index); }

void VorGeometry::setIndex(int index) {
    Call call(this, className, "setIndex");
    if (call) call.in("index", index);
    _index = index;
}

int VorGeometry::alreadySaved() const { return Call(this, className, "alreadySaved").result(_alreadySaved); }

int VorGeometry::operator==(const VorGeometry& otherGeometry) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherGeometry", otherGeometry);
    return call.result(VorEntity::operator==(otherGeometry));
}
