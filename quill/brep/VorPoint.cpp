/*
 * Reads and writes a point's coordinates and tag, and converts between points and the vectors that
 * geometry code computes with. Methods that take an array answer 0 for null and leave the point as
 * it was.
 */
#include <quill/brep/VorPoint.h>

#include <quill/brep/geometry/Nurbs.h>
#include <quill/core/VorEntityFactory.h>

#include <algorithm>

using quill::Call;

int VorPoint::getTag(int& tag) const {
    Call call(this, className, "getTag");
    if (call) call.out("tag", tag);
    tag = _tag;
    return call.status(1);
}

int VorPoint::setTag(int tag) {
    Call call(this, className, "setTag");
    if (call) call.in("tag", tag);
    _tag = tag;
    return call.status(1);
}

int VorPoint::tag() const {
    Call call(this, className, "tag");
    return call.result(_tag);
}

int VorPoint::set(const double coords[3]) {
    Call call(this, className, "set");
    if (call) call.array("coords", 3, coords);
    if (!coords) return call.status(0);
    // Only coordinates count as an edit: setTag leaves this counter alone, and a null array
    // returns before it.
    ++quill::brepEdits;
    std::copy_n(coords, 3, _xyz);
    return call.status(1);
}

int VorPoint::get(double xyz[3]) const {
    Call call(this, className, "get");
    if (call) call.outArray("xyz", 3, xyz);
    if (!xyz) return call.status(0);
    std::copy_n(_xyz, 3, xyz);
    return call.status(1);
}

int VorPoint::get(double& x, double& y, double& z) const {
    Call call(this, className, "get");
    if (call) {
        call.out("x", x);
        call.out("y", y);
        call.out("z", z);
    }
    x = _xyz[0];
    y = _xyz[1];
    z = _xyz[2];
    return call.status(1);
}

int VorPoint::operator==(const VorPoint& otherPoint) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherPoint", otherPoint);
    // Coordinates are compared exactly, without a tolerance: 0.1 + 0.2 and 0.3 differ. The base
    // class must find the two equal as well.
    return call.result(
        int(std::equal(_xyz, _xyz + 3, otherPoint._xyz) && VorGeometry::operator==(otherPoint)));
}

// The status of get needs no check, since it is 0 only for a null array.
JtVec3d quill::positionOf(const VorPoint& point) {
    JtVec3d position;
    point.get(position.data());
    return position;
}

VorPoint* quill::newPoint(const JtVec3d& p) { return VorEntityFactory::createPoint(p[0], p[1], p[2]); }
