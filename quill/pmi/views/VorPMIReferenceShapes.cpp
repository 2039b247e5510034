#include <quill/core/Counts.h>
#include <quill/core/Fitting.h>
#include <quill/core/HandOut.h>
#include <quill/pmi/VorPMICoordinateSystem.h>
#include <quill/pmi/VorPMIReferenceAxis.h>
#include <quill/pmi/VorPMIReferenceCircle.h>
#include <quill/pmi/VorPMIReferenceCylinder.h>
#include <quill/pmi/VorPMIReferencePlane.h>
#include <quill/pmi/VorPMIReferencePoint.h>
#include <quill/pmi/accessors/Data.h>
#include <quill/pmi/views/PMIMulticadData.h>
#include <quill/pmi/views/SharedRows.h>
#include <quill/pmi/visual/Polylines.h>

#include <algorithm>
#include <numeric>

// The six kinds of reference geometry. Points, axes, planes and circles are drawn as one polyline.

using namespace quill;
using namespace quill::pmi;
using Geometry = VorPMIReferenceGeometry;

#include <quill/pmi/views/VorPMIReferenceCircle.inc>
#include <quill/pmi/views/VorPMIReferenceCylinder.inc>

namespace {

int refuse(Call& call, const char* heading, const char* why, VorInfo::Streams level = VorInfo::VorERROR) {
    post(level, heading, why);
    return call.status(0);
}

int notSet(Call& call, const char* heading, const char* subject) {
    post(VorInfo::VorWARN, heading, "Failed to get ", subject, "\n");
    return call.status(0);
}

constexpr const char* nullPoints = "points must be non-NULL.\n";
constexpr const char* tooManyPoints = "nPoints is too large.\n";

int setPolyline(const Geometry& self, const char* heading, std::vector<double> coordinates) {
    _VorPMIGenericImpl* data = dataOf(self, heading);
    if (!data || !allFit<float>(coordinates.data(), coordinates.size())) return 0;
    const int points = int(coordinates.size() / 3);
    data->polylines = {
        .dimension = 3, .indices = {0, points}, .vertices = std::move(coordinates), .groupEnds = {2}};
    // The record may be among the keys just now, after an import or an export.
    if (const PMIMulticadData* looks = getMulticadData(*data); looks && looks->customWidth.isSet())
        setPolylineSetWidth(data->polylines, wholePixels(looks->customWidth.value()));
    return 1;
}

int unsetPolyline(const Geometry& self, const char* owner, const char* method, const char* heading) {
    Call call(&self, owner, method);
    _VorPMIGenericImpl* data = dataOf(self, heading);
    if (data) data->polylines = {};
    return call.status(data != nullptr);
}

/// The whole call of a getter that hands out a polyline of at least so many coordinates.
int getPolyline(Call& call, const Geometry& self, const char* heading, const char* subject, const char* name,
                int least, bool all, double*& out) {
    out = nullptr;
    if (call) call.outArray(name, &least, &out);
    const _VorPMIGenericImpl* data = dataOf(self, heading);
    if (!data) return call.status(0);
    const std::vector<double>& coordinates = data->polylines.vertices;
    if (std::ssize(coordinates) < least) return notSet(call, heading, subject);
    out = handOut(coordinates.data(), all ? coordinates.size() : std::size_t(least));
    return call.status(1);
}

// The arrows of axes and coordinate systems. Their calls journal the status as a plain number.

constexpr const char* cone = "CONE";

JtString* endArrowOf(const Geometry& self) {
    PMIMulticadData* looks = self.getImpl() ? getMulticadData(*self.getImpl()) : nullptr;
    return looks ? &looks->endArrow : nullptr;
}

int getArrow(const Geometry& self, const char* owner, const char* method,
             VorPMIReferenceGeometryArrowType& type) {
    Call call(&self, owner, method);
    if (call) call.out("type", type);
    const JtString* text = endArrowOf(self);
    type = !text || text->empty() || *text == "NONE" ? RefGeomArrowTypeNone
           : *text == cone                           ? RefGeomArrowTypeCone
                                                     : RefGeomArrowTypeUnsupported;
    return call.result(int(text != nullptr));
}

int setArrow(const Geometry& self, const char* owner, const char* method,
             VorPMIReferenceGeometryArrowType type) {
    Call call(&self, owner, method);
    if (call) call.in("type", type);
    JtString* text = endArrowOf(self);
    if (type == RefGeomArrowTypeUnsupported) {
        post(VorInfo::VorWARN, owner, "::", method, "( )\n",
             "Type 'RefGeomArrowTypeUnsupported' not supported for set\n");
    } else if (!text || (type != RefGeomArrowTypeNone && type != RefGeomArrowTypeCone)) {
        post(VorInfo::VorERROR, owner, "::", method, "( )\n", "Failed to set arrow type\n");
    } else {
        *text = type == RefGeomArrowTypeCone ? cone : "";
        return call.result(1);
    }
    return call.result(0);
}

int unsetArrow(const Geometry& self, const char* owner, const char* method) {
    Call call(&self, owner, method);
    JtString* text = endArrowOf(self);
    if (text) text->clear();
    return call.result(int(text != nullptr));
}

} // namespace

// Points

int VorPMIReferencePoint::getPoint(double& x, double& y, double& z) const {
    Call call(this, className, "getPoint");
    if (call) {
        call.out("x", x);
        call.out("y", y);
        call.out("z", z);
    }
    constexpr const char* heading = "VorPMIReferencePoint::getPoint( )\n";
    const _VorPMIGenericImpl* data = dataOf(*this, heading);
    if (!data) return call.status(0);
    const std::vector<double>& coordinates = data->polylines.vertices;
    if (coordinates.size() < 3) return notSet(call, heading, "Point");
    x = coordinates[0];
    y = coordinates[1];
    z = coordinates[2];
    return call.status(1);
}

int VorPMIReferencePoint::setPoint(double x, double y, double z) {
    Call call(this, className, "setPoint");
    if (call) {
        call.in("x", x);
        call.in("y", y);
        call.in("z", z);
    }
    return call.status(setPolyline(*this, "VorPMIReferencePoint::setPoint( )\n", {x, y, z}));
}

int VorPMIReferencePoint::unsetPoint() {
    return unsetPolyline(*this, className, "unsetPoint", "VorPMIReferencePoint::unsetPoint( )\n");
}

// Axes

int VorPMIReferenceAxis::getAxis(double*& axisPoints) const {
    Call call(this, className, "getAxis");
    return getPolyline(call, *this, "VorPMIReferenceAxis::getAxis( )\n", "Axis", "axisPoints", 6, false,
                       axisPoints);
}

int VorPMIReferenceAxis::setAxis(const double axisPoints[6]) {
    Call call(this, className, "setAxis");
    if (call) call.array("axisPoints", 6, axisPoints);
    constexpr const char* heading = "VorPMIReferenceAxis::setAxis( )\n";
    if (!axisPoints) return refuse(call, heading, "Failed to set Axis\n");
    return call.status(setPolyline(*this, heading, {axisPoints, axisPoints + 6}));
}

int VorPMIReferenceAxis::unsetAxis() {
    return unsetPolyline(*this, className, "unsetAxis", "VorPMIReferenceAxis::unsetAxis( )\n");
}

int VorPMIReferenceAxis::getEndArrow(VorPMIReferenceGeometryArrowType& type) const {
    return getArrow(*this, className, "getEndArrow", type);
}

int VorPMIReferenceAxis::setEndArrow(VorPMIReferenceGeometryArrowType type) {
    return setArrow(*this, className, "setEndArrow", type);
}

int VorPMIReferenceAxis::unsetEndArrow() { return unsetArrow(*this, className, "unsetEndArrow"); }

// Planes

int VorPMIReferencePlane::getPlane(double*& planePoints) const {
    Call call(this, className, "getPlane");
    return getPolyline(call, *this, "VorPMIReferencePlane::getPlane( )\n", "Plane", "planePoints", 12, true,
                       planePoints);
}

int VorPMIReferencePlane::setPlane(const double planePoints[12]) {
    Call call(this, className, "setPlane");
    if (call) call.array("planePoints", 12, planePoints);
    constexpr const char* heading = "VorPMIReferencePlane::setPlane( )\n";
    if (!planePoints) return refuse(call, heading, nullPoints);
    std::vector<double> ring(planePoints, planePoints + 12);
    ring.insert(ring.end(), planePoints, planePoints + 3);
    return call.status(setPolyline(*this, heading, std::move(ring)));
}

int VorPMIReferencePlane::unsetPlane() {
    return unsetPolyline(*this, className, "unsetPlane", "VorPMIReferencePlane::unsetPlane( )\n");
}

// Coordinate systems

int VorPMICoordinateSystem::getCoordinateFrame(double origin[3], double xAxis[3], double yAxis[3]) const {
    Call call(this, className, "getCoordinateFrame");
    constexpr const char* heading = "VorPMICoordinateSystem::getCoordinateFrame( )\n";
    const PointOutputs points(call, {{"origin", origin}, {"xAxis", xAxis}, {"yAxis", yAxis}});
    if (!points.complete) return refuse(call, heading, nullPoints);
    const _VorPMIGenericImpl* data = dataOf(*this, heading);
    if (!data) return call.status(0);
    const float* stored = data->pmiData().frame.data();
    for (double* point : {origin, xAxis, yAxis}) std::copy_n(std::exchange(stored, stored + 3), 3, point);
    return call.status(1);
}

int VorPMICoordinateSystem::setCoordinateFrame(const double origin[3], const double xAxis[3],
                                               const double yAxis[3]) {
    Call call(this, className, "setCoordinateFrame");
    constexpr const char* heading = "VorPMICoordinateSystem::setCoordinateFrame( )\n";
    if (!beginInputs(call, {{"origin", origin}, {"xAxis", xAxis}, {"yAxis", yAxis}}))
        return refuse(call, heading, nullPoints);
    _VorPMIGenericImpl* data = dataOf(*this, heading);
    if (!data || !allFit<float>(origin, 3) || !allFit<float>(xAxis, 3) || !allFit<float>(yAxis, 3))
        return call.status(0);
    float* stored = data->pmiData().frame.data();
    for (const double* point : {origin, xAxis, yAxis}) stored = std::copy_n(point, 3, stored);
    return call.status(1);
}

int VorPMICoordinateSystem::unsetCoordinateFrame() {
    Call call(this, className, "unsetCoordinateFrame");
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMICoordinateSystem::unsetCoordinateFrame( )\n");
    if (data) data->pmiData().frame = {0, 0, 0, 1, 0, 0, 0, 0, 1};
    return call.status(data != nullptr);
}

int VorPMICoordinateSystem::getEndArrows(VorPMIReferenceGeometryArrowType& type) const {
    return getArrow(*this, className, "getEndArrows", type);
}

int VorPMICoordinateSystem::setEndArrows(VorPMIReferenceGeometryArrowType type) {
    return setArrow(*this, className, "setEndArrows", type);
}

int VorPMICoordinateSystem::unsetEndArrows() { return unsetArrow(*this, className, "unsetEndArrows"); }

// Circles

int VorPMIReferenceCircle::getParameters(double& startT, double& endT) const {
    Access access = ACCESS(get, VorPMIReferenceCircle, Parameters);
    if (access.call) {
        access.call.out("startT", startT);
        access.call.out("endT", endT);
    }
    double third = startT = endT = 0;
    if (!access.open()) return access.status(0);
    return access.table().getKeyValue(access.key(), startT, endT, third) ? access.status(1) : access.fail();
}

int VorPMIReferenceCircle::setParameters(double startT, double endT, VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIReferenceCircle, Parameters);
    if (access.call) {
        access.call.in("startT", startT);
        access.call.in("endT", endT);
        access.call.in("visibility", visibility);
    }
    return access.status(access.open() &&
                         access.table().setKeyValue(access.key(), startT, endT, -1.0, visibility));
}

int VorPMIReferenceCircle::unsetParameters() {
    return ACCESS(unset, VorPMIReferenceCircle, Parameters).unset();
}

int VorPMIReferenceCircle::getCirclePoints(int& nPoints, double*& points) const {
    int values = 0;
    Call call(this, className, "getCirclePoints");
    if (call) {
        call.out("nPoints", nPoints);
        call.outArray("points", &values, &points);
    }
    nPoints = 0;
    points = nullptr;
    constexpr const char* heading = "VorPMIReferenceCircle::getCirclePoints.\n";
    if (!getImpl()) return refuse(call, heading, "PMI has no data as present time\n");
    const std::vector<double>& coordinates = getImpl()->polylines.vertices;
    if (coordinates.empty()) return notSet(call, heading, "visual representation for circle");
    if (coordinates.size() < 3) return refuse(call, heading, "nPoints is not greater than 0\n");
    nPoints = int(coordinates.size() / 3);
    points = handOut(coordinates.data(), std::size_t(values = 3 * nPoints));
    return call.status(1);
}

int VorPMIReferenceCircle::setCirclePoints(int npoints, const double* points) {
    Call call(this, className, "setCirclePoints");
    if (call) {
        call.in("npoints", npoints);
        call.array("points", numValues(npoints, 3), points);
    }
    constexpr const char* heading = "VorPMIReferenceCircle::setCirclePoints.\n";
    if (npoints <= 0) return refuse(call, heading, "nPoints must be greater then 0.\n");
    if (!points) return refuse(call, heading, nullPoints);
    if (!numValues(npoints, 3)) return refuse(call, heading, tooManyPoints);
    return call.status(setPolyline(*this, "VorPMIReferenceCircle::setCirclePoints( )\n",
                                   {points, points + numValues(npoints, 3)}));
}

int VorPMIReferenceCircle::unsetCirclePoints() {
    return unsetPolyline(*this, className, "unsetCirclePoints",
                         "VorPMIReferenceCircle::unsetCirclePoints( )\n");
}

// Cylinders

int VorPMIReferenceCylinder::getParameters(double& startU, double& endU, double& startV, double& endV) const {
    Access access = ACCESS(get, VorPMIReferenceCylinder, Parameters);
    if (Call& call = access.call) {
        call.out("startU", startU);
        call.out("endU", endU);
        call.out("startV", startV);
        call.out("endV", endV);
    }
    startU = endU = startV = endV = 0;
    if (!access.open()) return access.status(0);
    return access.table().getKeyValue(access.key(), startU, endU, startV, endV) ? access.status(1)
                                                                                : access.fail();
}

int VorPMIReferenceCylinder::setParameters(double startU, double endU, double startV, double endV,
                                           VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIReferenceCylinder, Parameters);
    if (Call& call = access.call) {
        call.in("startU", startU);
        call.in("endU", endU);
        call.in("startV", startV);
        call.in("endV", endV);
        call.in("visibility", visibility);
    }
    return access.status(access.open() &&
                         access.table().setKeyValue(access.key(), startU, endU, startV, endV, visibility));
}

int VorPMIReferenceCylinder::unsetParameters() {
    return ACCESS(unset, VorPMIReferenceCylinder, Parameters).unset();
}

int VorPMIReferenceCylinder::getCylinderPoints(int& nPoints, double*& points) const {
    int values = 0;
    Call call(this, className, "getCylinderPoints");
    if (call) {
        call.out("nPoints", nPoints);
        call.outArray("points", &values, &points);
    }
    nPoints = 0;
    points = nullptr;
    const _VorPMIGenericImpl* data = dataOf(*this, "VorPMIReferenceCylinder::getCylinderPoints( )\n");
    if (!data) return call.status(0);
    const Jt::PolygonData& polygon = data->pmiData().polygon;
    if (polygon.dimension != 3 || polygon.numVertices() < 3)
        return notSet(call, "VorPMIReferenceCylinder::getCylinderPoints.\n", "visual representation");
    nPoints = polygon.numVertices();
    points = handOut<double>(std::size_t(values = 3 * nPoints));
    std::copy_n(polygon.vertices.begin(), values, points);
    return call.status(1);
}

int VorPMIReferenceCylinder::setCylinderPoints(int npoints, const double* points) {
    Call call(this, className, "setCylinderPoints");
    if (call) {
        call.in("npoints", npoints);
        call.array("points", numValues(npoints, 3), points);
    }
    constexpr const char* heading = "VorPMIReferenceCylinder::setCylinderPoints.\n";
    if (npoints < 3) return refuse(call, heading, "nPoints needs to be greater than 2.\n");
    if (!points) return refuse(call, heading, "points cannot be NULL.\n");
    if (!numValues(npoints, 3)) return refuse(call, heading, tooManyPoints);
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIReferenceCylinder::setCylinderPoints( )\n");
    if (!data) return call.status(0);

    Jt::PMIAttrGeneric& record = data->pmiData();
    record.polygon = {.dimension = 3,
                      .primTypes = {2, Jt::PolygonData::STRIP},
                      .primIndices = {0, npoints, npoints},
                      .vertIndices = std::vector<int>(std::size_t(npoints)),
                      .vertices = std::vector<float>(points, points + numValues(npoints, 3))};
    std::iota(record.polygon.vertIndices.begin(), record.polygon.vertIndices.end(), 0);
    if (record.texts.empty()) record.texts.emplace_back();
    return call.status(1);
}

int VorPMIReferenceCylinder::unsetCylinderPoints() {
    Call call(this, className, "unsetCylinderPoints");
    _VorPMIGenericImpl* data = dataOf(*this, "VorPMIReferenceCylinder::unsetCylinderPoints( )\n");
    if (data) {
        auto& texts = data->pmiData().texts; // the points came with an empty one
        if (data->pmiData().polygon.dimension && texts.size() == 1 && texts[0].text.empty()) texts.clear();
        data->pmiData().polygon = {};
    }
    return call.status(data != nullptr);
}
