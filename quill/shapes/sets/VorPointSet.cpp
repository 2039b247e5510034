/*
 * Stores the type and width in which points are drawn and gives them back; the pair of square and
 * normal is refused with a warning and status 0, which leaves the earlier values in place.
 */
#include <quill/shapes/sets/_VorPointSet.h>

#include <quill/journal/Call.h>

using namespace quill;

int _VorPointSet::setDrawStyle(pointType type, pointWidth width) {
    Call call(this, className, "setDrawStyle");
    if (call) {
        call.in("type", type);
        call.in("width", width);
    }
    if (type == VorSQUARE && width == VorNORMAL) {
        post(VorInfo::VorWARN, "Can't set default type and width \n", "for Draw Style \n");
        return call.status(0);
    }
    _type = type;
    _width = width;
    return call.status(1);
}

void _VorPointSet::getDrawStyle(pointType& type, pointWidth& width) const {
    Call call(this, className, "getDrawStyle");
    if (call) {
        call.out("type", type);
        call.out("width", width);
    }
    type = _type;
    width = _width;
}
