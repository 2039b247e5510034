/*
 * Implements the curve and face references of regions, and the pattern calls that regions and
 * crosshatches have in common. A pattern call makes an Access for its class and gives it to one of
 * three helpers, which work on the entity it holds. Curve and face calls go through a References
 * object made for one method name and one list, and both overloads of a getter meet in one helper.
 * A curve is addressed by area and place, so its area index is checked against the number of areas
 * first; a face needs one index.
 */
#include <quill/pmi/VorPMIRegion.h>

#include <quill/pmi/VorPMICrosshatch.h>
#include <quill/pmi/VorPMICrosshatchPattern.h>
#include <quill/pmi/views/References.h>
#include <quill/pmi/views/SharedRows.h>

// Regions, and the crosshatches that share their pattern.

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMICrosshatch.inc>
#include <quill/pmi/annotations/VorPMIRegion.inc>

namespace {

// The caller's pointer is cleared before anything can fail, so an old value is never left in it.
// An access that doesn't open gives a plain status 0, while a null from the entity ends in fail()
// with the row's `exists` text.
int addPatternTo(Access&& access, VorPMICrosshatchPattern*& pattern) {
    if (access.call) access.call.out("createdPattern", pattern);
    pattern = nullptr;
    if (!access.open()) return access.status(0);
    pattern = access.holder.entity->addCrosshatchPattern();
    return pattern ? access.status(1) : access.fail(access.row.exists);
}

int getPatternOf(Access&& access, VorPMICrosshatchPattern*& pattern) {
    if (access.call) access.call.out("existingPattern", pattern);
    pattern = nullptr;
    if (!access.open()) return access.status(0);
    // An entity that opens but yields no pattern ends in fail(), unlike one that doesn't open,
    // which has already returned status 0.
    return access.holder.entity->getCrosshatchPattern(pattern) ? access.status(1) : access.fail();
}

int unsetPatternOf(Access&& access) {
    // The order matters: the table is asked only once the access is open, and the entity only if
    // the table has the key. Without the key the result is 0 and the entity isn't touched.
    return access.status(access.open() && access.table().hasKey(access.key()) &&
                         access.holder.entity->unsetCrosshatchPattern());
}

// A region without an implementation counts as having no areas, so addAreaCurveReference then
// refuses whatever index it gets.
int numAreasOf(const VorPMIRegion& region) {
    return region.getImpl() ? region.getImpl()->countItems(regionAreas.key) : 0;
}

int getCurve(const VorPMIRegion& region, int areaIndex, int refIndex, LinkOutputs out) {
    References curves(region, VorPMIRegion::className, "getAreaCurveReference", areaCurveList);
    if (curves.call) {
        curves.call.in("areaIndex", areaIndex);
        curves.call.in("refIndex", refIndex);
    }
    out.begin(curves.call);
    // The area is checked on its own because the lookup below takes area and place as one path; a
    // wrong area ends here with status 0.
    if (!curves.isWithin(areaIndex, numAreasOf(region))) return curves.call.status(0);
    return curves.getAt({areaIndex, refIndex}, out, "Area reference");
}

int getFaceOf(const VorPMIRegion& region, int index, LinkOutputs out) {
    References faces(region, VorPMIRegion::className, "getFace", regionFaceList);
    if (faces.call) faces.call.in("index", index);
    out.begin(faces.call);
    return faces.getAt({index}, out, "reference");
}

} // namespace

int VorPMICrosshatch::addPattern(VorPMICrosshatchPattern*& pattern) {
    return addPatternTo(ACCESS(add, VorPMICrosshatch, Pattern), pattern);
}
int VorPMICrosshatch::getPattern(VorPMICrosshatchPattern*& pattern) const {
    return getPatternOf(ACCESS(get, VorPMICrosshatch, Pattern), pattern);
}
int VorPMICrosshatch::unsetPattern() { return unsetPatternOf(ACCESS(unset, VorPMICrosshatch, Pattern)); }

int VorPMIRegion::addPattern(VorPMICrosshatchPattern*& pattern) {
    return addPatternTo(ACCESS(add, VorPMIRegion, Pattern), pattern);
}
int VorPMIRegion::getPattern(VorPMICrosshatchPattern*& pattern) const {
    return getPatternOf(ACCESS(get, VorPMIRegion, Pattern), pattern);
}
int VorPMIRegion::unsetPattern() { return unsetPatternOf(ACCESS(unset, VorPMIRegion, Pattern)); }

// The curves of an area are numbered by area and place.

int VorPMIRegion::addAreaCurveReference(int areaIndex, int dstId, int dstType, const VorString& path,
                                        int reason) {
    References curves(*this, className, "addAreaCurveReference", areaCurveList);
    if (curves.call) curves.call.in("areaIndex", areaIndex);
    journalLink(curves.call, dstId, dstType, path, reason);
    // This comes before the type check, so a call with both a wrong area and a wrong type is
    // refused for its index.
    if (areaIndex < 0 || areaIndex >= numAreasOf(*this))
        return curves.refuse(dotted, "Supplied index out of bounds\n");
    if (dstType != endEdge) return curves.refuse(dotted, "Reference is not to a curve");
    // The new curve goes behind those the area already has: with three curves in area 1, its path
    // is {1, 3}.
    return curves.add(dstId, dstType, path, reason, {areaIndex, curves.size({areaIndex})},
                      "Failed to set curve ref\n");
}

int VorPMIRegion::numAreaCurveReferences(int areaIndex, int& number) const {
    References curves(*this, className, "numAreaCurveReferences", areaCurveList);
    if (curves.call) {
        curves.call.in("areaIndex", areaIndex);
        curves.call.out("number", number);
    }
    // The status tells an empty area from a wrong index: both set number to 0, but the empty area
    // returns 1 and the wrong index 0.
    const bool isArea = curves.isWithin(areaIndex, numAreasOf(*this));
    number = isArea ? curves.size({areaIndex}) : 0;
    return curves.call.status(isArea);
}

int VorPMIRegion::getAreaCurveReference(int areaIndex, int refIndex, int& dstId, int& dstType,
                                        VorString& path, int& reason) const {
    return getCurve(*this, areaIndex, refIndex, {dstId, dstType, path, &reason});
}

// Same lookup for callers that don't want the reason; the outputs are then built without a pointer
// for it.
int VorPMIRegion::getAreaCurveReference(int areaIndex, int refIndex, int& dstId, int& dstType,
                                        VorString& path) const {
    return getCurve(*this, areaIndex, refIndex, {dstId, dstType, path});
}

int VorPMIRegion::unsetAreaCurveReference(int areaIndex, int refIndex) {
    References curves(*this, className, "unsetAreaCurveReference", areaCurveList);
    if (curves.call) {
        curves.call.in("areaIndex", areaIndex);
        curves.call.in("refIndex", refIndex);
    }
    return curves.isWithin(areaIndex, numAreasOf(*this)) ? curves.unsetAt({areaIndex, refIndex})
                                                         : curves.call.status(0);
}

// Faces

int VorPMIRegion::addFace(int dstId, int dstType, const VorString& path, int reason) {
    References faces(*this, className, "addFace", regionFaceList);
    journalLink(faces.call, dstId, dstType, path, reason);
    if (dstType != endFace) return faces.refuse(dotted, "Value of dstType is unexpected\n");
    // Faces are numbered from 0 without gaps at the end: when size() is 2, the new face gets index
    // 2.
    return faces.add(dstId, dstType, path, reason, {faces.size()});
}

int VorPMIRegion::numFaces(int& count) const {
    return References(*this, className, "numFaces", regionFaceList).count("count", count);
}

int VorPMIRegion::getFace(int index, int& dstId, int& dstType, VorString& path, int& reason) const {
    return getFaceOf(*this, index, {dstId, dstType, path, &reason});
}

int VorPMIRegion::getFace(int index, int& dstId, int& dstType, VorString& path) const {
    return getFaceOf(*this, index, {dstId, dstType, path});
}

int VorPMIRegion::unsetFace(int index) {
    References faces(*this, className, "unsetFace", regionFaceList);
    if (faces.call) faces.call.in("index", index);
    return faces.unsetAt({index});
}
