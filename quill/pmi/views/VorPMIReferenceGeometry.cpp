#include <quill/pmi/VorPMIReferenceGeometry.h>

#include <quill/attributes/VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/VorEnvironment.h>
#include <quill/pmi/accessors/GeneralAttributes.h>
#include <quill/pmi/views/PMIMulticadData.h>
#include <quill/pmi/views/SharedRows.h>
#include <quill/pmi/visual/Polylines.h>

// How reference geometry looks. Most of it lies in the display record rather than in keys.

using namespace quill;
using namespace quill::pmi;
using Geometry = VorPMIReferenceGeometry;
using Data = PMIMulticadData;

GENERAL_ATTRIBUTES(VorPMIReferenceGeometry, ofReferenceGeometry)

namespace {

template <class T> struct Look {
    Data::Field<T> Data::* field;
    const char* subject;
    const char* journal = subject;
};

constexpr Look<double> pixelWidth{&Data::customWidth, "width.pixels"};
constexpr Look<int> ownLayer{&Data::layer, "layer"};

template <class T> Data::Field<T>* fieldOf(const Geometry& self, const Look<T>& look) {
    Data* data = self.getImpl() ? getMulticadData(*self.getImpl()) : nullptr;
    return data ? &(data->*look.field) : nullptr;
}

template <class T> int read(const Geometry& self, const Look<T>& look, T& value, const T& otherwise) {
    const Data::Field<T>* field = fieldOf(self, look);
    const bool isSet = field && field->isSet();
    value = isSet ? field->value() : otherwise;
    if (!isSet) post(VorInfo::VorWARN, "Failed to get ", look.subject, "\n");
    return isSet;
}

template <class T> int write(Geometry& self, const Look<T>& look, const T& value) {
    Data::Field<T>* field = fieldOf(self, look);
    if (field) return field->set(value), 1;
    post(VorInfo::VorERROR, "Failed to set ", look.subject, "\n");
    return 0;
}

template <class T> int erase(Geometry& self, const Look<T>& look) {
    Data::Field<T>* field = fieldOf(self, look);
    if (field) return field->unset(), 1;
    post(std::is_same_v<T, Data::Colour> ? VorInfo::VorERROR : VorInfo::VorWARN, "Failed to unset ",
         look.subject, "\n");
    return 0;
}

/// The multi-CAD form of files is read by viewers that take only these ranges.
bool checksRanges() {
    return VorEnvironment::testOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, 2);
}

template <class T> bool isAccepted(const Look<T>&, T) { return true; }

bool isAccepted(const Look<double>& look, double value) {
    if (look.field != &Data::shininess || !checksRanges() || (value >= 1 && value <= 128)) return true;
    post(VorInfo::VorERROR, "VorPMIReferenceGeometry::setMaterialShininess( )", "\n", "Failed to set ",
         "material.shininess", "\n", "Supported range is from [1.0,128.0] due to OpenGL shininess aspect.\n");
    return false;
}

// Whole calls

template <class T> int get(const Geometry& self, const char* method, const Look<T>& look, T& value) {
    Call call(&self, Geometry::className, method);
    if (call) call.out(look.journal, value);
    return call.status(read(self, look, value, (Data().*look.field).value()));
}

template <class T> int set(Geometry& self, const char* method, const Look<T>& look, T value) {
    Call call(&self, Geometry::className, method);
    if (call) call.in(look.journal, value);
    return call.status(isAccepted(look, value) && write(self, look, value));
}

template <class T> int unset(Geometry& self, const char* method, const Look<T>& look) {
    Call call(&self, Geometry::className, method);
    return call.status(erase(self, look));
}

constexpr const char* components[] = {"red", "green", "blue", "alpha"};

int getColour(const Geometry& self, const char* method, const Look<Data::Colour>& look,
              std::array<double*, 4> values) {
    Call call(&self, Geometry::className, method);
    for (std::size_t i = 0; i < values.size() && call; ++i) call.out(components[i], *values[i]);
    Data::Colour colour;
    const int ok = read(self, look, colour, {});
    for (std::size_t i = 0; i < values.size(); ++i) *values[i] = colour[i];
    return call.status(ok);
}

int setColour(Geometry& self, const char* method, const Look<Data::Colour>& look,
              const Data::Colour& colour) {
    Call call(&self, Geometry::className, method);
    bool ok = true;
    for (std::size_t i = 0; i < colour.size(); ++i) {
        if (call) call.in(components[i], colour[i]);
        if ((colour[i] >= 0 && colour[i] <= 1) || !checksRanges()) continue;
        post(VorInfo::VorERROR, "Failed to set ", look.subject, "\n", "Supplied value for ", components[i],
             " is not within range [0.0, 1.0].\n");
        ok = false;
    }
    return call.status(ok && write(self, look, colour));
}

} // namespace

#define LOOK(Stem, T, member, ...)                                                                           \
    static constexpr Look<T> look##Stem{&Data::member, __VA_ARGS__};                                         \
    int VorPMIReferenceGeometry::get##Stem(T& value) const {                                                 \
        return get(*this, "get" #Stem, look##Stem, value);                                                   \
    }                                                                                                        \
    int VorPMIReferenceGeometry::set##Stem(T value) { return set(*this, "set" #Stem, look##Stem, value); }   \
    int VorPMIReferenceGeometry::unset##Stem() { return unset(*this, "unset" #Stem, look##Stem); }

#define COLOUR(Stem, member, subject)                                                                        \
    static constexpr Look<Data::Colour> look##Stem{&Data::member, subject};                                  \
    int VorPMIReferenceGeometry::get##Stem(double& red, double& green, double& blue, double& alpha) const {  \
        return getColour(*this, "get" #Stem, look##Stem, {&red, &green, &blue, &alpha});                     \
    }                                                                                                        \
    int VorPMIReferenceGeometry::set##Stem(double red, double green, double blue, double alpha) {            \
        return setColour(*this, "set" #Stem, look##Stem, {red, green, blue, alpha});                         \
    }                                                                                                        \
    int VorPMIReferenceGeometry::unset##Stem() { return unset(*this, "unset" #Stem, look##Stem); }

LOOK(Visibility, int, visibility, "visibility")
LOOK(DrawStyleType, VorPMIRefGeomDrawType, drawStyleType, "type")
LOOK(DrawStyleWidth, VorPMITextLineThickness, drawStyleWidth, "thickness")
LOOK(MaterialShininess, double, shininess, "shininess", "shine")
COLOUR(MaterialAmbientColour, ambientColour, "material.ambient")
COLOUR(MaterialDiffuseColour, diffuseColour, "material.diffuse")
COLOUR(MaterialEmissionColour, emissionColour, "material.emission")
COLOUR(MaterialSpecularColour, specularColour, "material.specular")

// The layer

int VorPMIReferenceGeometry::getLayer(int& layer) const {
    if (!_VorLayerManager::inUse()) return get(*this, "getLayer", ownLayer, layer);
    Call call(this, className, "getLayer");
    if (call) call.out("layer", layer);
    const std::vector<VorLayer*> layers =
        _VorLayerManager::inUse()->findLayersContainingEntity(const_cast<Geometry*>(this));
    if (layers.size() == 1) return call.status(layers[0]->getId(layer));
    post(VorInfo::VorDEBUG, "VorPMIReferenceGeometry::getLayer( int& )\n",
         layers.empty() ? "PMI entity not found on any layer.\n"
                        : "PMI entity found on more than one layer.\n");
    return call.status(0);
}

int VorPMIReferenceGeometry::setLayer(int layer) {
    if (!_VorLayerManager::inUse() || !getImpl()) return set(*this, "setLayer", ownLayer, layer);
    Call call(this, className, "setLayer");
    if (call) call.in("layer", layer);
    VorLayer* object = _VorLayerManager::inUse()->createLayer(layer);
    return call.status(object && object->add(this));
}

int VorPMIReferenceGeometry::unsetLayer() {
    if (!_VorLayerManager::inUse()) return unset(*this, "unsetLayer", ownLayer);
    Call call(this, className, "unsetLayer");
    return call.status(_VorLayerManager::inUse()->removeFromAllLayers(this));
}

// The width: its name and its metres are keys, its pixels belong to the record.

ROW(VorPMIReferenceGeometry, Width, .key = "width", .tails = {.set = dotted},
    .width = {.noName = "{head}namedWidth must not be NULL\n", .measuredTail = "( )\n"})

int VorPMIReferenceGeometry::getWidth(VorString& namedWidth) const {
    return ACCESS(get, VorPMIReferenceGeometry, Width).getWidth(namedWidth);
}

int VorPMIReferenceGeometry::setWidth(const VorString& namedWidth) {
    Access access = ACCESS(set, VorPMIReferenceGeometry, Width);
    if (access.call) access.call.in("namedWidth", namedWidth);
    return access.status(ACCESS(set, VorPMIReferenceGeometry, Width).setWidth(namedWidth, Hidden));
}

int VorPMIReferenceGeometry::getWidth(VorWidthMeasurementType measurementType, double& width) const {
    Access access = ACCESS(get, VorPMIReferenceGeometry, Width);
    if (measurementType != WidthMeasurementPIXELS) return access.getWidth(measurementType, width);
    if (access.call) {
        access.call.in("measurementType", measurementType);
        access.call.out("width", width);
    }
    return access.status(read(*this, pixelWidth, width, 0.0));
}

int VorPMIReferenceGeometry::setWidth(VorWidthMeasurementType measurementType, double width) {
    Access access = ACCESS(set, VorPMIReferenceGeometry, Width);
    if (access.call) {
        access.call.in("measurementType", measurementType);
        access.call.in("width", width);
    }
    if (measurementType != WidthMeasurementPIXELS || !(width > 0))
        return access.status(
            ACCESS(set, VorPMIReferenceGeometry, Width).setWidth(measurementType, width, Hidden));
    if (getImpl()) setPolylineSetWidth(getImpl()->polylines, wholePixels(width));
    return access.status(write(*this, pixelWidth, width));
}

int VorPMIReferenceGeometry::unsetWidth() {
    Call call(this, className, "unsetWidth");
    if (getImpl()) getImpl()->unsetWidth("width");
    return call.status(erase(*this, pixelWidth));
}
