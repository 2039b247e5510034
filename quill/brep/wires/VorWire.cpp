/*
 * Implements a wire of a B-rep: its curve, material, texture, properties, layer and the way it is
 * drawn. The curve has two forms, NURBS and analytic. setCurve() stores one and drops the other,
 * and getCurve() derives the missing one on demand, noting in `derived` which one that was and in
 * pointsThen where the analytic points stood. Setters answer 1 or 0, and refuse() posts the reason
 * for many of the zeros. Name, visibility, reference geometry, draw style and properties raise
 * multiCADCount when they are accepted, and hasMultiCADData() looks at that first.
 */
#include <quill/brep/wires/_VorWire.h>

#include <quill/attributes/VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/brep/geometry/AnalyticCurves.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/attributes/Attributes.h>

#include <algorithm>
#include <cmath>

using namespace quill;

namespace {

constexpr auto error = VorInfo::VorERROR;

// The answer is 0 in every case, so a call can end a chain of || and post its message only when
// what stands before it has failed.
template <class... Text> int refuse(VorInfo::Streams level, const Text&... text) {
    post(level, text...);
    return 0;
}

// Counts calls, not values: a second setName() counts again. The comma makes the answer 1, so it
// can serve as a status or follow an &&.
int counted(VorWire& wire) { return ++impl(wire).multiCADCount, 1; }

const char* nameOf(VorCurve::VorCurveType type) {
    // The names must keep the order of VorCurveType, with UNKNOWN last. The comparison below is
    // unsigned, so a negative value becomes a huge one and ends at UNKNOWN too, inside the array.
    constexpr const char* names[] = {"SPLINE",           "STRAIGHT",       "CIRCULAR_ARC", "ELLIPTIC_ARC",
                                     "PARABOLIC_ARC",    "HYPERBOLIC_ARC", "COMPOSITE",    "RATIONAL_SPLINE",
                                     "DEGENERATE_CURVE", "UNKNOWN"};
    return names[std::min<unsigned>(type, VorCurve::UNKNOWN)];
}

} // namespace

// Observers are told in the body, while the members still exist. An exception that left a
// destructor would end the program, hence the try.
_VorWire::~_VorWire() {
    try {
        notifyObservers(this, _VorObservingEntity::destroyed);
    } catch (...) { // an observer that fails doesn't keep the wire alive
    }
}

bool _VorWire::hasMultiCADData() const {
    // Layers and reference sets are found among the observers, since with layers enabled
    // setLayer() puts the wire into a VorLayer and keeps no number here.
    return multiCADCount > 0 || collectObserverEntities(VorLAYER) || collectObserverEntities(VorREFERENCESET);
}

Jt::SharedPtr<JtLineStyle> _VorWire::lineStyle() const {
    // Null stands for the default look, solid and normal, so such a wire gets no style at all.
    if (type == VorSOLID && width == VorNORMAL) return nullptr;
    const char* const heading = "_VorBrep - _setLineDrawStyle\n";
    const auto style = Jt::make<JtLineStyle>();
    if (type <= VorSOLID || type > VorRAILWAY)
        post(VorInfo::VorWARN, heading, "Invalid line type was specified\n");
    else // the core counts three of them in another order
        style->setLineType(
            type == VorCENTER_DASHED ? 6 : type + (type == VorCENTER_DASHED_DASHED || type == VorINVISIBLE));
    // The entries follow lineWidth from VorTHICK on, and the test below keeps the index among
    // them. The last is the custom width, with 2 in its place when none above 0 is set;
    // setDrawStyle() stores -1 for that.
    const float widths[] = {3, 1, 2, customWidth > 0 ? customWidth : 2};
    if (width < VorTHICK || width > VorCUSTOM)
        post(VorInfo::VorWARN, heading, "Invalid line width was specified\n");
    else
        style->setLineWidth(widths[width - VorTHICK]);
    return style;
}

// Curves

_VorWire::Points _VorWire::analyticPoints() const {
    // A missing point gives a default JtVec3d, so the places in the list keep their meaning.
    const auto at = [](const VorPoint* point) { return point ? positionOf(*point) : JtVec3d(); };
    if (const auto* line = dynamic_cast<const _VorLineCurve*>(analytic.get()))
        return {at(line->start), at(line->end)};
    // The centre belongs to the list because an arc can change by it alone while both ends stay.
    if (const auto* arc = dynamic_cast<const _VorArc*>(analytic.get()))
        return {at(arc->start), at(arc->end), at(arc->centre)};
    return {};
}

int VorWire::setCurve(VorXYZCurve* xyzCurve) {
    Call call(this, className, "setCurve");
    if (call) call.in("xyzCurve", xyzCurve);
    // Null is refused before anything changes, so the wire keeps the curve it had.
    if (!xyzCurve) return call.status(0);
    _VorWire& self = impl(*this);
    self.nurbs = xyzCurve;
    self.analytic.reset(); // the last one counts
    self.derived = _VorWire::Derived::none;
    return call.status(1);
}

int VorWire::setCurve(VorCurve* theCurve) {
    Call call(this, className, "setCurve");
    if (call) call.in("theCurve", theCurve);
    const TypeID kind = theCurve ? theCurve->typeID() : VorNONE;
    if (kind == VorXYZCURVE) return call.status(setCurve(static_cast<VorXYZCurve*>(theCurve)));
    // This range test needs the TypeIDs of the analytic curves to stand in one unbroken run from
    // line to hyperbola. A new kind has to go inside that run.
    if (kind < VorLINECURVE || kind > VorHYPERBOLACURVE) return call.status(0);
    _VorWire& self = impl(*this);
    self.analytic = static_cast<VorAnalyticCurve*>(theCurve);
    // The distance from VorLINECURVE is added to STRAIGHT: 0 gives STRAIGHT itself, and 1 gives
    // the type after it.
    theCurve->setType(
        VorCurve::VorCurveType(VorCurve::STRAIGHT + (kind - VorLINECURVE))); // both in one order
    self.nurbs.reset();                                                      // the last one counts
    self.derived = _VorWire::Derived::none;
    return call.status(1);
}

int VorWire::getCurve(VorCurve*& theCurve) {
    Call call(this, className, "getCurve");
    if (call) call.out("theCurve", theCurve);
    _VorWire& self = impl(*this);
    theCurve = nullptr;
    if (!self.analytic && !self.nurbs)
        return call.status(
            refuse(VorInfo::VorWARN, "_VorWire::getCurve( VorCurve * &TheCurve )\n", "No NURBS curve.\n"));
    // An analytic curve is looked for only when the wire has none yet. One that is found stays
    // with the wire; when none is found, the NURBS curve is handed out and the next call searches
    // again.
    if (VorAnalyticCurve * found; !self.analytic && VorAnalyticCurve::getCurve(self.nurbs, found) && found) {
        self.analytic = found;
        self.derived = _VorWire::Derived::analytic;
        self.pointsThen = self.analyticPoints();
        // The wire has its own reference by now, so the one that came with `found` can go. The
        // other way round, this could be the last one and the curve would be gone.
        found->unref();
        // A difference in type is only reported; the detected curve is still kept and handed out.
        if (found->type() != self.nurbs->type())
            post(VorInfo::VorWARN, "The detected Analytic curve type is ", nameOf(found->type()),
                 "\nThe Specified curve type is ", nameOf(self.nurbs->type()), "\n");
    }
    theCurve = self.analytic ? static_cast<VorCurve*>(self.analytic) : self.nurbs;
    return call.status(1);
}

int VorWire::getCurve(VorXYZCurve*& xyzCurve) {
    Call call(this, className, "getCurve");
    if (call) call.out("xyzCurve", xyzCurve);
    _VorWire& self = impl(*this);
    xyzCurve = self.nurbs;
    // The stored NURBS curve will do when there is no analytic one, or when that one hasn't moved
    // since. A wire with neither is answered with 1 and a null curve.
    if (!self.analytic || (self.nurbs && !self.hasMoved())) return call.status(1);
    if (!self.analytic->getXYZCurve(xyzCurve)) return call.status(0);
    self.nurbs = xyzCurve;
    self.derived = _VorWire::Derived::nurbs;
    // Renewed along with the curve, so that pointsThen belongs to the NURBS curve now held.
    self.pointsThen = self.analyticPoints();
    return call.status(1);
}

int VorWire::getId(int& id) const {
    return getValue(this, "getId", "id", id, impl(*this).id, impl(*this).id >= 0);
}
int VorWire::setMaterial(VorMaterial* material) {
    return setHeld(this, "setMaterial", "material", impl(*this).material, material);
}
int VorWire::getMaterial(VorMaterial*& material) const {
    return getValue(this, "getMaterial", "material", material, impl(*this).material);
}
int VorWire::setTexImage(VorTexImage* texImage) {
    return setHeld(this, "setTexImage", "texImage", impl(*this).texImage, texImage);
}
int VorWire::getTexImage(VorTexImage*& texImage) const {
    return getValue(this, "getTexImage", "texImage", texImage, impl(*this).texImage);
}

// Properties

int VorWire::addProp(VorProperty* prop) {
    Call call(this, className, "addProp");
    if (call) call.in("prop", prop);
    if (!prop) return call.status(refuse(error, "Unable to assign property\n"));
    // This changes the caller's own property, and does so before the table has accepted it.
    prop->setVisibility(VorProperty::VorHIDDEN_INSTANCE);
    // The && keeps a property that the table turns down from being counted.
    return call.status(impl(*this).properties.addProp(prop) && counted(*this));
}

int VorWire::numProps(int& numProps) const {
    return getValue(this, "numProps", "numProps", numProps, impl(*this).properties.numProps());
}
int VorWire::numMultiCADProps() const { return answer(this, "numMultiCADProps", impl(*this).multiCADCount); }

int VorWire::getProp(int index, VorString& key, VorProperty*& prop) const {
    Call call(this, className, "getProp");
    if (call) {
        call.in("index", index);
        call.out("key", key);
        call.out("prop", prop);
    }
    return call.status(impl(*this).properties.getProp(index, key, prop) ||
                       refuse(VorInfo::VorWARN, "_VorWire::getProp()\n", "Property getByIndex() failed.\n"));
}

int VorWire::deleteProp(int index) {
    Call call(this, className, "deleteProp");
    if (call) call.in("index", index);
    return call.status(impl(*this).properties.deleteProp(index) ||
                       refuse(VorInfo::VorWARN, "_VorWire::deleteProp()\n", "Index out of range.\n"));
}

int VorWire::deleteProp(const VorString& key) {
    Call call(this, className, "deleteProp");
    if (call) call.in("key", key);
    const std::string text = utf8(key);
    // The key is tried as given, and then in its other form: "Mass" is tried again as "Mass::",
    // and "Mass::x" as "Mass".
    const std::size_t mark = text.find("::");
    _VorPropTable& properties = impl(*this).properties;
    return call.status(
        properties.deleteProp(key) ||
        properties.deleteProp(toVorString(mark == text.npos ? text + "::" : text.substr(0, mark))) ||
        refuse(VorInfo::VorWARN, "_VorWire::deleteProp()\n", "searchByKey() failed.\n"));
}

// How it is shown

int VorWire::setName(const VorString& name) {
    Call call(this, className, "setName");
    if (call) call.in("name", name);
    // Stored before the test, so an empty name clears the earlier one and is then answered with 0
    // and two errors.
    impl(*this).name = name;
    if (!name.isEmpty()) return call.status(counted(*this));
    post(error, "Unable to set wireframe name\n");
    return call.status(refuse(error, "Can't set default name () for wireframe\n"));
}

int VorWire::getName(VorString& name) const {
    Call call(this, className, "getName");
    if (call) call.out("name", name);
    name = impl(*this).name;
    return call.status(!name.isEmpty() || refuse(VorInfo::VorWARN, "Wire frame has no name\n"));
}

int VorWire::setVisibility(int visibility) {
    Call call(this, className, "setVisibility");
    if (call) call.in("visibility", visibility);
    // Only the departure from the default can be set. A wire is visible until this is called with
    // 0, and no later call here brings it back.
    if (visibility)
        return call.status(refuse(error, "Can't set default visibility status (TRUE) for wireframe\n"));
    impl(*this).visible = false;
    return call.status(counted(*this));
}

int VorWire::setReferenceGeom(int referenceGeom) {
    Call call(this, className, "setReferenceGeom");
    if (call) call.in("referenceGeom", referenceGeom);
    // The same rule as for visibility, with the opposite default: only a true value is accepted.
    if (!referenceGeom)
        return call.status(refuse(error, "Can't set default ref geom status (FALSE) for wireframe\n"));
    impl(*this).referenceGeometry = true;
    return call.status(counted(*this));
}

void VorWire::getVisibility(int& visibility) const {
    tellValue(this, "getVisibility", "visibility", visibility, impl(*this).visible);
}
void VorWire::getReferenceGeom(int& referenceGeom) const {
    tellValue(this, "getReferenceGeom", "referenceGeom", referenceGeom, impl(*this).referenceGeometry);
}

int VorWire::setDrawStyle(lineType type, lineWidth width, float customWidth) {
    Call call(this, className, "setDrawStyle");
    if (call) {
        call.in("type", type);
        call.in("width", width);
        call.in("customWidth", customWidth);
    }
    const char* const heading = "VorWire::setDrawStyle( )\n";
    // Written as a negation so that a NaN is refused along with 0 and negative widths. It stands
    // ahead of the assignments, so a refused call leaves the old style whole.
    if (width == VorCUSTOM && !(customWidth > 0))
        return call.status(refuse(VorInfo::VorWARN, heading,
                                  "VorCUSTOM lineWidth must accompany customWidth > 0.0f.\n",
                                  "Failed setting customWidth.\n"));
    if (width != VorCUSTOM && customWidth > 0)
        post(VorInfo::VorWARN, heading, "lineWidth not set to VorCUSTOM.\n",
             "Ignoring supplied customWidth.\n");
    _VorWire& self = impl(*this);
    self.type = type;
    self.width = width;
    // -1 says that there is no custom width. VorTHICK with a customWidth of 5 gets the warning
    // above and stores -1.
    self.customWidth = width == VorCUSTOM ? customWidth : -1;
    return call.status(counted(*this));
}

void VorWire::getDrawStyle(lineType& type, lineWidth& width, float& customWidth) const {
    Call call(this, className, "getDrawStyle");
    if (call) {
        call.out("type", type);
        call.out("width", width);
        call.out("customWidth", customWidth);
    }
    // The shorter form opens a Call of its own, so one request makes two, one inside the other.
    getDrawStyle(type, width);
    customWidth = impl(*this).customWidth;
}

void VorWire::getDrawStyle(lineType& type, lineWidth& width) const {
    Call call(this, className, "getDrawStyle");
    if (call) {
        call.out("type", type);
        call.out("width", width);
    }
    type = impl(*this).type;
    width = impl(*this).width;
}

int VorWire::setLayer(int layer) {
    Call call(this, className, "setLayer");
    if (call) call.in("layer", layer);
    if (layer < 0) return call.status(refuse(error, "Invalid value specified for layer\n"));
    counted(*this);
    // Without layers the number is kept in the wire. With them the VorLayer takes the wire in, and
    // the wire's own number isn't touched.
    if (!_VorLayerManager::isEnabled()) return impl(*this).layer = layer, call.status(1);
    _VorLayerManager* const manager = _VorLayerManager::instance(); // null when the library is not started
    VorLayer* const found = manager ? manager->createLayer(layer) : nullptr;
    return call.status(found && found->add(this));
}

void VorWire::getLayer(int& layer) const {
    Call call(this, className, "getLayer");
    if (call) call.out("layer", layer);
    // With layers enabled the wire's own number says nothing, so the answer starts as -1.
    layer = _VorLayerManager::isEnabled() ? -1 : impl(*this).layer;
    _VorLayerManager* const manager = _VorLayerManager::inUse();
    if (!manager) return;
    const auto layers = manager->findLayersContainingEntity(const_cast<VorWire*>(this));
    // Just one layer replaces the start value by its id. With none or several the start value
    // stays, and several are reported as well.
    if (layers.size() == 1) layers[0]->getId(layer);
    if (layers.size() > 1)
        post(VorInfo::VorDEBUG, "VorWire::getLayer( int& )\n", "VorWire found on more than one layer.\n");
}

int VorWire::operator==(const VorWire& other) const {
    return compare(this, "otherWire", other, [&a = impl(*this), &b = impl(other)] {
        // The custom widths are floats and may differ by up to 1e-7. The base class's operator is
        // named in full, because a plain == on two wires would come back to this one without end.
        return alike(a.nurbs, b.nurbs) && alike(a.material, b.material) && alike(a.texImage, b.texImage) &&
               a.id == b.id && std::abs(a.customWidth - b.customWidth) <= 1e-7 &&
               a.VorTopology::operator==(b);
    });
}
