/*
 * Public calls on the entities of a wire harness: a wrep holds harnesses, a harness keeps its
 * wires and its bundles in two separate lists, a wire holds segments, and a segment refers to a
 * bundle. A call reaches its data through impl(*this) and passes the field or list to shared
 * helpers such as setValue, getChildOf and setHeld, together with the names of the call and its
 * argument. Calls that choose between lists or handle a colour array build a Call themselves and
 * return through it.
 */
#include <quill/brep/wires/Harness.h>

#include <quill/attributes/VorMaterial.h>
#include <quill/core/HandOut.h>
#include <quill/core/VorEntityFactory.h>

#include <algorithm>

using namespace quill;

// The entities from the whole down to segments.

#define TAG_CALLS(Class)                                                                                     \
    int Class::getTag(int& tag) const { return getValue(this, "getTag", "tag", tag, impl(*this).ownTag); }   \
    int Class::setTag(int tag) { return setValue(this, "setTag", "tag", impl(*this).ownTag, tag); }          \
    int Class::tag() const { return answer(this, "tag", impl(*this).ownTag); }
// The three calls work alike for the five classes: getTag gives the number through its argument,
// tag() gives it as the answer. print() treats a negative tag as no tag.
TAG_CALLS(VorWrep)
TAG_CALLS(VorHarness)
TAG_CALLS(VorWrepWire)
TAG_CALLS(VorBundle)
TAG_CALLS(VorSegment)

int VorWrep::addChild(VorHarness* harness) {
    return addChildTo(this, impl(*this).harnesses, "harness", harness, Null::refused);
}
int VorWrep::getChild(VorHarness*& harness, int index) const {
    return getChildOf(this, impl(*this).harnesses, "harness", harness, index);
}
int VorWrep::deleteChild(int index) { return deleteChildOf(this, impl(*this).harnesses, index); }
int VorWrep::numChildren() const { return answer(this, "numChildren", impl(*this).harnesses.size()); }

// Harness

int VorHarness::addChild(VorWrepWire* wrepWire) {
    return addChildTo(this, impl(*this).wires, "wrepWire", wrepWire, Null::refused);
}
int VorHarness::addChild(VorBundle* bundle) {
    return addChildTo(this, impl(*this).bundles, "bundle", bundle, Null::refused);
}
int VorHarness::getChild(VorWrepWire*& wrepWire, int index) const {
    return getChildOf(this, impl(*this).wires, "wrepWire", wrepWire, index);
}
int VorHarness::getChild(VorBundle*& bundle, int index) const {
    return getChildOf(this, impl(*this).bundles, "bundle", bundle, index);
}

// The type picks the list, because bundles and wires are indexed separately and index 0 may exist
// in both. A type other than these two answers 0 and removes nothing. Removing a bundle does not
// visit the segments that refer to it; a later conversion no longer finds that bundle in the
// harness and reports the harness as incomplete.
int VorHarness::deleteChild(TypeID type, int index) {
    Call call(this, className, "deleteChild");
    if (call) {
        call.in("type", type);
        call.in("index", index);
    }
    _VorHarness& self = impl(*this);
    return call.status(type == VorBUNDLE ? self.bundles.remove(index)
                                         : type == VorWREPWIRE && self.wires.remove(index));
}

int VorHarness::numChildren(TypeID type) const {
    Call call(this, className, "numChildren");
    if (call) call.in("type", type);
    const _VorHarness& self = impl(*this);
    // With 2 bundles and 3 wires this gives 2 for VorBUNDLE, 3 for VorWREPWIRE and -1 for another
    // type, so a wrong type can be told from an empty list, which gives 0.
    return call.result(type == VorBUNDLE     ? self.bundles.size()
                       : type == VorWREPWIRE ? self.wires.size()
                                             : -1);
}

// Wire

int VorWrepWire::setRadius(double radius) {
    return setValue(this, "setRadius", "radius", impl(*this).radius, radius);
}
int VorWrepWire::getRadius(double& radius) const {
    return getValue(this, "getRadius", "radius", radius, impl(*this).radius);
}
int VorWrepWire::setMultiplicity(int count) {
    return setValue(this, "setMultiplicity", "multiplicity", impl(*this).multiplicity, count);
}
int VorWrepWire::getMultiplicity(int& count) const {
    return getValue(this, "getMultiplicity", "multiplicity", count, impl(*this).multiplicity);
}
int VorWrepWire::addChild(VorSegment* segment) {
    return addChildTo(this, impl(*this).segments, "segment", segment, Null::refused);
}
int VorWrepWire::getChild(VorSegment*& segment, int index) const {
    return getChildOf(this, impl(*this).segments, "segment", segment, index);
}
int VorWrepWire::deleteChild(int index) { return deleteChildOf(this, impl(*this).segments, index); }
int VorWrepWire::numChildren() const { return answer(this, "numChildren", impl(*this).segments.size()); }

int VorWrepWire::setColor(VorMaterial* material) {
    Call call(this, className, "setColor");
    if (call) call.in("material", material);
    float* rgba = nullptr;
    // The chain stops at the first failure, so a null material or one that gives no diffuse colour
    // leaves the wire's colour as it was.
    const int done = material && material->getDiffuseColor(rgba) && setColor(rgba);
    // The array from the material belongs to this call and is released whether or not the colour
    // was taken.
    if (rgba) VorEntityFactory::deleteMemory(rgba);
    return call.status(done);
}

int VorWrepWire::setColor(const float rgba[4]) {
    Call call(this, className, "setColor");
    if (call) call.array("rgba", 4, rgba);
    // The caller's array must have four floats. Null changes nothing and answers 0.
    if (rgba) std::copy_n(rgba, 4, impl(*this).color);
    return call.status(rgba != nullptr);
}

int VorWrepWire::getColor(float*& rgba) const {
    const int count = 4;
    Call call(this, className, "getColor");
    if (call) call.outArray("rgba", &count, &rgba);
    // The old pointer is looked at before it is overwritten, so callers should pass one set to
    // null; an array it still points to is not released here.
    if (rgba)
        post(VorInfo::VorWARN, "VorWrepWire::getColor()\n",
             "non-NULL pointer detected.  Memory will be leaked.\n");
    rgba = handOut(impl(*this).color, count);
    return call.status(1);
}

// Bundle and segment

int VorBundle::setCurve(VorXYZCurve* curve) {
    return setHeld(this, "setCurve", "curve", impl(*this).curve, curve, Null::refused);
}
int VorBundle::getCurve(VorXYZCurve*& curve) const {
    return getValue(this, "getCurve", "curve", curve, impl(*this).curve);
}
// Bundles meet by sharing the same VorPoint object. The conversion makes one node for each point
// object, so two points with equal coordinates become two nodes.
int VorBundle::setStartPoint(VorPoint* point) {
    return setHeld(this, "setStartPoint", "startPoint", impl(*this).start, point, Null::refused);
}
int VorBundle::getStartPoint(VorPoint*& point) const {
    return getValue(this, "getStartPoint", "startPoint", point, impl(*this).start);
}
int VorBundle::setEndPoint(VorPoint* point) {
    return setHeld(this, "setEndPoint", "endPoint", impl(*this).end, point, Null::refused);
}
int VorBundle::getEndPoint(VorPoint*& point) const {
    return getValue(this, "getEndPoint", "endPoint", point, impl(*this).end);
}
// The bundle should be one of the harness that holds the segment's wire, since the conversion
// looks for it only there.
int VorSegment::setBundle(VorBundle* bundle) {
    return setHeld(this, "setBundle", "bundle", impl(*this).bundle, bundle, Null::refused);
}
int VorSegment::getBundle(VorBundle*& bundle) const {
    return getValue(this, "getBundle", "bundle", bundle, impl(*this).bundle);
}
