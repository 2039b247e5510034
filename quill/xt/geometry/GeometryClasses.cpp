/*
 * Describes geometry classes to the code that reads, writes or makes them, so that this code needs
 * no case for each class. A fieldsOf overload lists the values of one kernel record with their
 * kind, text label and xml name, and Values holds such a record together with the kernel calls
 * that fill it or create from it. The table joins these to the entity type and item class, the way
 * to make an empty object and the layout for both dumps. The functions at the end search the table
 * or hand out values for a spline directly.
 */
#include <quill/xt/geometry/GeometryClasses.h>

#include <quill/xt/geometry/GeometryValues.h>

#include <algorithm>

using namespace quill;

namespace {

using Fields = std::vector<XTField>;
using enum XTField::Kind;
// A factor is a pointer to a count, so a fixed 3 needs an object with an address that stays valid.
constexpr int three = 3;

// Puts the three fields of a placement before those of the class itself. The fields keep pointers
// into the record, so it must outlive them and stay where it is. This order is that of the text
// dump; the XML dump takes its own from the table.
template <class Record> Fields withBasis(Record& r, std::initializer_list<XTField> more) {
    Fields fields = {{"location", length, &r.location, "Location", "origin"},
                     {"reference", direction, &r.reference, "Reference", "xAxis"},
                     {"axis", direction, &r.axis, "Axis", "zAxis"}};
    fields.insert(fields.end(), more);
    return fields;
}

// Circle, cylinder, sphere and cone share this. As a length it changes with the units.
XTField radiusOf(double& radius) { return {"radius", length, &radius, "Radius", "radius"}; }

// clang-format off
Fields fieldsOf(MBL_point& r) { return {{"position", length, &r.position, "Coord", "position", {}, nullptr, "xyz"}}; }

// The two dumps may name a value differently: the text calls the direction "Axis", the XML
// "direction".
Fields fieldsOf(MBL_line& r) {
    return {{"location",  length,    &r.location,  "Location", "origin"},
            {"direction", direction, &r.direction, "Axis",     "direction"}};
}
Fields fieldsOf(MBL_circle& r) { return withBasis(r, {radiusOf(r.radius)}); }
Fields fieldsOf(MBL_ellipse& r) {
    return withBasis(r, {{"radius1", length, &r.radius1, "Radius1", "majorRadius"},
                         {"radius2", length, &r.radius2, "Radius2", "minorRadius"}});
}
// The factors point to counts that are not known yet when the list is built; they are read once
// the record is filled. The points have no first factor, since a curve has one row: 5 points of
// dimension 4 make 20 numbers. Counts with an empty xml name appear in the text only, where a
// reader has no other way to see them.
Fields fieldsOf(MBL_bcurve& r) {
    return {{"degree",     plain, &r.degree,    "Degree",                   "degree"},
            {"numCtlPts",  count, &r.numCtlPts, "Number of control points", ""},
            {"dimension",  count, &r.dimension, "Dimension",                "dimension"},
            {"isRational", plain, &r.rational,  "Rational",                 "isRational"},
            {"ctlPts",     poles, &r.ctlPts,    "Control points",           "plm:Vertices",
             {nullptr, &r.numCtlPts, &r.dimension}, &r.rational},
            {"numKnots",   count, &r.numKnots,  "Number of unique knots",   ""},
            {"knotMult",   plain, &r.knotMult,  "Knot multiplicity",        "plm:KnotMultiplicities", {&r.numKnots}},
            {"knots",      plain, &r.knots,     "Unique knots",             "plm:Knots",              {&r.numKnots}},
            {"isPeriodic", plain, &r.periodic,  "Periodic",                 "isPeriodic"},
            {"isClosed",   plain, &r.closed,    "Closed",                   "isClosed"}};
}
// The count has neither label nor xml name and so is in neither dump, but it still sizes the list:
// 4 points make 12 numbers.
Fields fieldsOf(MBL_pline& r) {
    return {{"numSegments",   count,  &r.numPoints,     nullptr,         ""},
            {"segments",      length, &r.points,        "Segments",      "plm:Points", {&r.numPoints, &three}},
            {"closed",        plain,  &r.closed,        "Closed",        "closed", {}, nullptr, "isClosed"},
            {"baseParameter", plain,  &r.baseParameter, "BaseParameter", "startT"}};
}
// Both values are tags of other geometry and have no label, so the text dump prints no line for
// them. The XML dump writes them as ids.
Fields fieldsOf(MBL_spcurve& r) {
    return {{"surface", surface, &r.surface, nullptr, "surface"},
            {"curve",   curve,   &r.curve,   nullptr, "parameterCurve"}};
}

Fields fieldsOf(MBL_plane& r) { return withBasis(r, {}); }
Fields fieldsOf(MBL_cyl& r) { return withBasis(r, {radiusOf(r.radius)}); }
Fields fieldsOf(MBL_sphere& r) { return withBasis(r, {radiusOf(r.radius)}); }
// The angle is plain and not a length, so that a change of units leaves it alone.
Fields fieldsOf(MBL_cone& r) {
    return withBasis(r, {radiusOf(r.radius), {"halfAngle", plain, &r.halfAngle, "Half angle", "halfAngle"}});
}
Fields fieldsOf(MBL_torus& r) {
    return withBasis(r, {{"majorRadius", length, &r.majorRadius, "Major Radius", "majorRadius"},
                         {"minorRadius", length, &r.minorRadius, "Minor Radius", "minorRadius"}});
}
// U is the first factor and v the second, so the points of one u follow each other: with 3 by 4
// points of dimension 3, the 36 numbers form 3 rows of 12. The text dump relies on this for its
// empty lines. Each knot list and its multiplicities share one count, so they have the same
// length.
Fields fieldsOf(MBL_bsurf& r) {
    return {{"uDegree",     plain, &r.uDegree,    "U degree",                   "uDegree"},
            {"vDegree",     plain, &r.vDegree,    "V degree",                   "vDegree"},
            {"uNumCtlPts",  count, &r.uNumCtlPts, "U number of control points", "numberOfUVertices"},
            {"vNumCtlPts",  count, &r.vNumCtlPts, "V number of control points", "numberOfVVertices"},
            {"dimension",   count, &r.dimension,  "Dimension",                  "dimension"},
            {"isRational",  plain, &r.rational,   "Rational",                   "isRational"},
            {"uvCtlPts",    poles, &r.ctlPts,     "Control points",             "plm:Vertices",
             {&r.uNumCtlPts, &r.vNumCtlPts, &r.dimension}, &r.rational, "ctlPts"},
            {"uNumKnots",   count, &r.uNumKnots,  "U number of unique knots",   ""},
            {"vNumKnots",   count, &r.vNumKnots,  "V number of unique knots",   ""},
            {"uKnotMult",   plain, &r.uKnotMult,  "U knot multiplicity", "plm:UKnotMultiplicities", {&r.uNumKnots}},
            {"vKnotMult",   plain, &r.vKnotMult,  "V knot multiplicity", "plm:VKnotMultiplicities", {&r.vNumKnots}},
            {"uKnots",      plain, &r.uKnots,     "U unique knots",      "plm:UKnots",              {&r.uNumKnots}},
            {"vKnots",      plain, &r.vKnots,     "V unique knots",      "plm:VKnots",              {&r.vNumKnots}},
            {"uIsPeriodic", plain, &r.uPeriodic,  "U periodic",                 "isUPeriodic"},
            {"vIsPeriodic", plain, &r.vPeriodic,  "V periodic",                 "isVPeriodic"},
            {"uIsClosed",   plain, &r.uClosed,    "U closed",                   "isUClosed"},
            {"vIsClosed",   plain, &r.vClosed,    "V closed",                   "isVClosed"}};
}
// The xml name ends in Ref, which makes the XML dump write a reference with "#" and not a bare id;
// the curves of spun and swept surfaces do the same.
Fields fieldsOf(MBL_offset& r) {
    return {{"underlyingSurface", surface, &r.surface,  nullptr,           "surfaceRef"},
            {"offsetDistance",    length,  &r.distance, "Offset distance", "offsetDistance"}};
}
Fields fieldsOf(MBL_spun& r) {
    return {{"curve",    curve,     &r.curve,    nullptr,    "curveRef"},
            {"location", length,    &r.location, "Location", "origin"},
            {"axis",     direction, &r.axis,     "Axis",     "axis"}};
}
Fields fieldsOf(MBL_swept& r) {
    return {{"curve",     curve,     &r.curve,     nullptr,     "curveRef"},
            {"direction", direction, &r.direction, "Direction", "direction"}};
}
// clang-format on

template <class Record> class Values final : public XTValues {
  public:
    using Create = int (*)(int, const Record&, int&);
    using Ask = int (*)(int, Record&);

    // The record is a member, so it exists by the time the body of the constructor runs and the
    // fields can point into it. A copy of this object would have fields that still point into the
    // first one.
    Values(Create create, Ask ask) : _create(create), _ask(ask) { fields = fieldsOf(record); }
    // Filling the record is enough for the fields to show the new values, as they only point to
    // it. The kernel's answer is passed on, and it is for the caller to look at.
    int ask(int tag) override { return _ask(tag, record); }

    Record record;

  private:
    // Sends the record as it stands, with any change made through the fields since it was filled
    // or built.
    int create(int store, int& tag) const override { return _create(store, record, tag); }

    Create _create;
    Ask _ask;
};

// The record type is deduced from both functions, so a create and an ask for different records do
// not compile together.
template <class Record> auto newValues(int (*create)(int, const Record&, int&), int (*ask)(int, Record&)) {
    return std::make_unique<Values<Record>>(create, ask);
}

// With the two kernel functions as template arguments, each pair yields a plain function without
// parameters, which can stand in the constant table as a pointer.
template <auto create, auto ask> std::unique_ptr<XTValues> values() { return newValues(create, ask); }

// Gives the table one function of the same shape for each class. The object comes from new and
// nothing here keeps it, so it belongs to the caller.
template <class T> VorXTGeometry* make() { return new XTObject<T, XTGeometry>; }

// A mesh needs its own maker, because these two members have to be set on the new object, and make
// leaves it as constructed.
VorXTGeometry* makeFullMesh() {
    auto* mesh = new _VorXTMesh;
    mesh->filling = _VorXTMesh::loose;
    mesh->completed = true;
    return mesh;
}

using E = VorEntity;
// Shared by the B-curve and the ICurve, which has no values of its own and is written in XML
// through a fitted B-curve. Each word must be the xml name of a field in the list for that record,
// so a name changed there has to be changed here too.
constexpr const char* splineAttributes = "degree dimension isRational isPeriodic isClosed";
// These become child elements, in this order, where the names above become attributes.
constexpr const char* splineLists = "plm:Knots plm:KnotMultiplicities plm:Vertices";

// clang-format off
constexpr XTClass classes[] = {
    {E::VorXTPOINT, "VorXTPoint", MBL_CLASS_point, 0, make<VorXTPoint>,
     values<MBL_STORE_create_point, MBL_POINT_ask>, "Point", "position", "", 0, "{ ", " }"},

    {E::VorXTBCURVE, "VorXTBCurve", MBL_CLASS_bcurve, 1, make<VorXTBCurve>,
     values<MBL_STORE_create_bcurve, MBL_BCURVE_ask>, "plm:BSplineCurve", splineAttributes, splineLists,
     24, "{ ", " }"},
    {E::VorXTLINE, "VorXTLine", MBL_CLASS_line, 2, make<VorXTLine>,
     values<MBL_STORE_create_line, MBL_LINE_ask>, "plm:Line", "origin direction"},
    {E::VorXTCIRCLE, "VorXTCircle", MBL_CLASS_circle, 3, make<VorXTCircle>,
     values<MBL_STORE_create_circle, MBL_CIRCLE_ask>, "plm:Circle", "radius origin zAxis xAxis"},
    {E::VorXTELLIPSE, "VorXTEllipse", MBL_CLASS_ellipse, 4, make<VorXTEllipse>,
     values<MBL_STORE_create_ellipse, MBL_ELLIPSE_ask>, "plm:Ellipse", "majorRadius minorRadius origin zAxis xAxis"},
    {E::VorXTSPCURVE, "VorXTSPCurve", MBL_CLASS_spcurve, 5, make<VorXTSPCurve>,
     values<MBL_STORE_create_spcurve, MBL_SPCURVE_ask>, "plm:SPCurve", "surface parameterCurve"},
    {E::VorXTICURVE, "VorXTICurve", MBL_CLASS_icurve, 6, make<VorXTICurve>,
     nullptr, "ICurve", splineAttributes, splineLists},
    {E::VorXTPOLYLINE, "VorXTPolyline", MBL_CLASS_pline, 7, make<VorXTPolyline>,
     values<MBL_STORE_create_pline, MBL_PLINE_ask>, "plm:Polyline", "closed startT", "plm:Points"},

    {E::VorXTBSURF, "VorXTBSurf", MBL_CLASS_bsurf, 1, make<VorXTBSurf>,
     values<MBL_STORE_create_bsurf, MBL_BSURF_ask>, "plm:BSplineSurface",
     "dimension numberOfUVertices numberOfVVertices uDegree vDegree isRational "
     "isUPeriodic isVPeriodic isUClosed isVClosed",
     "plm:UKnots plm:VKnots plm:UKnotMultiplicities plm:VKnotMultiplicities plm:Vertices", 26, "{ ", " }"},
    {E::VorXTPLANE, "VorXTPlane", MBL_CLASS_plane, 2, make<VorXTPlane>,
     values<MBL_STORE_create_plane, MBL_PLANE_ask>, "plm:Plane", "origin xAxis zAxis", "", 10},
    {E::VorXTCYLINDER, "VorXTCylinder", MBL_CLASS_cyl, 3, make<VorXTCylinder>,
     values<MBL_STORE_create_cyl, MBL_CYL_ask>, "plm:Cylinder", "radius origin zAxis xAxis", "", 10},
    {E::VorXTCONE, "VorXTCone", MBL_CLASS_cone, 4, make<VorXTCone>,
     values<MBL_STORE_create_cone, MBL_CONE_ask>, "plm:Cone", "radius halfAngle origin zAxis xAxis", "", 10},
    {E::VorXTSPHERE, "VorXTSphere", MBL_CLASS_sphere, 5, make<VorXTSphere>,
     values<MBL_STORE_create_sphere, MBL_SPHERE_ask>, "plm:Sphere", "origin xAxis zAxis radius", "", 10},
    {E::VorXTTORUS, "VorXTTorus", MBL_CLASS_torus, 6, make<VorXTTorus>,
     values<MBL_STORE_create_torus, MBL_TORUS_ask>, "plm:Torus", "origin xAxis zAxis majorRadius minorRadius", "", 12},
    {E::VorXTOFFSET, "VorXTOffset", MBL_CLASS_offset, 7, make<VorXTOffset>,
     values<MBL_STORE_create_offset, MBL_OFFSET_ask>, "Offset", "offsetDistance surfaceRef"},
    {E::VorXTSWEPT, "VorXTSwept", MBL_CLASS_swept, 8, make<VorXTSwept>,
     values<MBL_STORE_create_swept, MBL_SWEPT_ask>, "Swept", "direction curveRef", "", 0, "(", ")"},
    {E::VorXTSPUN, "VorXTSpun", MBL_CLASS_spun, 9, make<VorXTSpun>,
     values<MBL_STORE_create_spun, MBL_SPUN_ask>, "Spun", "curveRef axis origin", "", 8, "(", ")"},
    {E::VorXTBLENDSURF, "VorXTBlendSurf", MBL_CLASS_blend, 10, make<VorXTBlendSurf>, nullptr, "Blend"},
    {E::VorXTMESH, "VorXTMesh", MBL_CLASS_mesh, 11, makeFullMesh, nullptr, "Mesh"},
};
// clang-format on

} // namespace

// The type must be in the table: the result of the search is used without a check. Where the class
// may be unknown, findXTClass is the one to ask.
const XTClass& quill::xtClassOf(VorEntity::TypeID type) {
    return *std::ranges::find(classes, type, &XTClass::type);
}

// Searches by the kernel's item class and answers null for one that the table does not have.
const XTClass* quill::findXTClass(int itemClass) {
    const XTClass* found = std::ranges::find(classes, itemClass, &XTClass::itemClass);
    return found == std::end(classes) ? nullptr : found;
}

// Gives typed access to the record besides the general fields. The pointer leads into the returned
// object and is valid only while that lives; moving the unique_ptr does not disturb it, since the
// object stays in place.
std::unique_ptr<XTValues> quill::valuesOf(MBL_bcurve*& record) {
    auto made = newValues(MBL_STORE_create_bcurve, MBL_BCURVE_ask);
    record = &made->record;
    return made;
}

// The same for a surface; the type of the pointer passed in decides which of the two is called.
std::unique_ptr<XTValues> quill::valuesOf(MBL_bsurf*& record) {
    auto made = newValues(MBL_STORE_create_bsurf, MBL_BSURF_ask);
    record = &made->record;
    return made;
}
