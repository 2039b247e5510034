/*
 * Lets users set and read the values of lights, which are kept in core light objects. Each light
 * attribute has a JtLightSet as its core attribute and one light added to it; the constructor of
 * the kind decides which light that is. Values that are arrays go through setArray and getArray,
 * guided by a constant that describes the field. Single values are passed on directly, with a Call
 * around them for the arguments and the status. Methods of infinite and point lights get their own
 * type of core light through lightOf.
 */
#include <quill/attributes/_VorLight.h>

#include <quill/attributes/FloatArrays.h>
#include <quill/tarn/graph/attributes/Lights.h>

using namespace quill;

namespace {

// Ties a public setter and getter to the core methods that do the work, with the names and
// headings for messages. The template arguments are the core class and the number of floats. The
// headings can't be built from the method names: this one has an underscore before "set", and that
// of the specular setter is shorter than its method.
constexpr ArrayField<JtLight, 4> ambientLight{.setter = "setAmbientColor",
                                              .getter = "getAmbientColor",
                                              .parameter = "ambient",
                                              .setHeading = "VorLight::_setAmbientColor()\n",
                                              .getHeading = "VorLight::getAmbientColor()\n",
                                              .set = &JtLight::setAmbientColor,
                                              .get = &JtLight::ambientColor};
constexpr ArrayField<JtLight, 4> diffuseLight{.setter = "setDiffuseColor",
                                              .getter = "getDiffuseColor",
                                              .parameter = "diffuse",
                                              .setHeading = "VorLight::setDiffuseColor()\n",
                                              .getHeading = "VorLight::getDiffuseColor()\n",
                                              .set = &JtLight::setDiffuseColor,
                                              .get = &JtLight::diffuseColor};
constexpr ArrayField<JtLight, 4> specularLight{.setter = "setSpecularColor",
                                               .getter = "getSpecularColor",
                                               .parameter = "specular",
                                               .setHeading = "VorLight::setSpecular()\n",
                                               .getHeading = "VorLight::getSpecularColor()\n",
                                               .set = &JtLight::setSpecularColor,
                                               .get = &JtLight::specularColor};
// Belongs to JtInfiniteLight rather than JtLight, so it can only be used with the result of
// lightOf.
constexpr ArrayField<JtInfiniteLight, 3> lightDirection{.setter = "setDirection",
                                                        .getter = "getDirection",
                                                        .parameter = "direction",
                                                        .setHeading = "VorInfiniteLight::setDirection()\n",
                                                        .getHeading = "VorInfiniteLight::getDirection()\n",
                                                        .set = &JtInfiniteLight::setDirection,
                                                        .get = &JtInfiniteLight::direction};
// Four floats, where a direction has three. The public setter takes a bare pointer, which doesn't
// tell its length, so the caller has to bring all four.
constexpr ArrayField<JtPointLight, 4> lightPosition{.setter = "setPosition",
                                                    .getter = "getPosition",
                                                    .parameter = "position",
                                                    .setHeading = "VorPointLight::setPosition()\n",
                                                    .getHeading = "VorPointLight::getPosition()\n",
                                                    .set = &JtPointLight::setPosition,
                                                    .get = &JtPointLight::position};
constexpr ArrayField<JtPointLight, 3> lightAttenuation{.setter = "setAttenuation",
                                                       .getter = "getAttenuation",
                                                       .parameter = "attenuation",
                                                       .setHeading = "VorPointLight::setAttenuation()\n",
                                                       .getHeading = "VorPointLight::getAttenuation()\n",
                                                       .set = &JtPointLight::setAttenuation,
                                                       .get = &JtPointLight::attenuation};
// The parameter is called "direction" as in the public methods, though the core methods speak of a
// spot direction.
constexpr ArrayField<JtPointLight, 3> spotDirection{.setter = "setSpotDirection",
                                                    .getter = "getSpotDirection",
                                                    .parameter = "direction",
                                                    .setHeading = "VorPointLight::setSpotDirection()\n",
                                                    .getHeading = "VorPointLight::getSpotDirection()\n",
                                                    .set = &JtPointLight::setSpotDirection,
                                                    .get = &JtPointLight::spotDirection};

// The cast isn't checked at run time. It holds because the constructor of _VorInfiniteLight makes
// a JtInfiniteLight; a kind built on another light must not come here. The public object may be
// const, yet the core light comes back changeable, so getters and setters can share this.
JtInfiniteLight& lightOf(const VorInfiniteLight& l) {
    return static_cast<JtInfiniteLight&>(*impl(l).light());
}
// Rests in the same way on the JtPointLight that _VorPointLight makes.
JtPointLight& lightOf(const VorPointLight& l) { return static_cast<JtPointLight&>(*impl(l).light()); }

} // namespace

// The base takes a new, empty light set as the core attribute, which is why the cast below fits.
// The light itself has to be added to that set, since it is the set and not the light that the
// base knows.
_VorLight::_VorLight(JtLight* light) : _VorAttrib(new JtLightSet), _light(light) {
    static_cast<JtLightSet*>(getJtAttribute())->addLight(_light);
}
_VorLight::~_VorLight() = default;
// The type made here has to agree with the cast in lightOf.
_VorInfiniteLight::_VorInfiniteLight() : _VorLight(new JtInfiniteLight) {}
_VorPointLight::_VorPointLight() : _VorLight(new JtPointLight) {}

// The pattern for all array setters below: the public object, the core light, the description of
// the field and the caller's floats. A new array field needs a constant above and two such
// methods.
int VorLight::setAmbientColor(const float* ambient) {
    return setArray(*this, *impl(*this).light(), ambientLight, ambient);
}
// The pointer is passed by reference, so that getArray can set it for the caller.
int VorLight::getAmbientColor(float*& ambient) const {
    return getArray(*this, *impl(*this).light(), ambientLight, ambient);
}
int VorLight::setDiffuseColor(const float* diffuse) {
    return setArray(*this, *impl(*this).light(), diffuseLight, diffuse);
}
int VorLight::getDiffuseColor(float*& diffuse) const {
    return getArray(*this, *impl(*this).light(), diffuseLight, diffuse);
}
int VorLight::setSpecularColor(const float* specular) {
    return setArray(*this, *impl(*this).light(), specularLight, specular);
}
int VorLight::getSpecularColor(float*& specular) const {
    return getArray(*this, *impl(*this).light(), specularLight, specular);
}

int VorLight::setBrightness(float brightness) {
    Call call(this, className, "setBrightness");
    if (call) call.in("brightness", brightness);
    // No range is checked on this side; the status is the answer of the core light.
    return call.status(impl(*this).light()->setBrightness(brightness));
}

int VorLight::getBrightness(float& brightness) const {
    Call call(this, className, "getBrightness");
    if (call) call.out("brightness", brightness);
    // Reading can't be refused, so the status is 1 whatever the value.
    brightness = impl(*this).light()->brightness();
    return call.status(1);
}

int VorLight::setCoordSys(VorLightCoordSys coord) {
    Call call(this, className, "setCoordSys");
    if (call) call.in("coord", coord);
    // Noted for every coordinate system but MCS, before the core light has answered. Going back to
    // MCS doesn't take the note away.
    if (coord != VorLIGHTCOORDS_MCS) impl(*this)._needsJt81 = true;
    return call.status(impl(*this).light()->setCoordSys(coord));
}

int VorLight::getCoordSys(VorLightCoordSys& coord) const {
    Call call(this, className, "getCoordSys");
    if (call) call.out("coord", coord);
    // Converted by number, so both enumerations have to give each coordinate system the same
    // value.
    coord = VorLightCoordSys(impl(*this).light()->coordSys());
    return call.status(1);
}

// Uses lightOf instead of light(), because the core setter for the direction belongs to the
// derived light.
int VorInfiniteLight::setDirection(const float* direction) {
    return setArray(*this, lightOf(*this), lightDirection, direction);
}
int VorInfiniteLight::getDirection(float*& direction) const {
    return getArray(*this, lightOf(*this), lightDirection, direction);
}

int VorPointLight::setPosition(const float* position) {
    return setArray(*this, lightOf(*this), lightPosition, position);
}
int VorPointLight::getPosition(float*& position) const {
    return getArray(*this, lightOf(*this), lightPosition, position);
}
int VorPointLight::setAttenuation(const float* attenuation) {
    return setArray(*this, lightOf(*this), lightAttenuation, attenuation);
}
int VorPointLight::getAttenuation(float*& attenuation) const {
    return getArray(*this, lightOf(*this), lightAttenuation, attenuation);
}
int VorPointLight::setSpotDirection(const float* direction) {
    return setArray(*this, lightOf(*this), spotDirection, direction);
}
int VorPointLight::getSpotDirection(float*& direction) const {
    return getArray(*this, lightOf(*this), spotDirection, direction);
}

int VorPointLight::setAngle(float angle) {
    Call call(this, className, "setAngle");
    if (call) call.in("angle", angle);
    // As with the brightness, the core light decides whether it takes the angle.
    return call.status(lightOf(*this).setAngle(angle));
}

int VorPointLight::getAngle(float& angle) const {
    Call call(this, className, "getAngle");
    if (call) call.out("angle", angle);
    angle = lightOf(*this).angle();
    return call.status(1);
}

int VorPointLight::setSpotIntensity(int intensity) {
    Call call(this, className, "setSpotIntensity");
    if (call) call.in("intensity", intensity);
    // A whole number, unlike the angle and the brightness; it too is judged by the core light.
    return call.status(lightOf(*this).setSpotIntensity(intensity));
}

int VorPointLight::getSpotIntensity(int& intensity) const {
    Call call(this, className, "getSpotIntensity");
    if (call) call.out("intensity", intensity);
    intensity = lightOf(*this).spotIntensity();
    return call.status(1);
}

// Which operator runs depends on the declared types at the call, since the three take different
// parameters and don't override each other. Two point lights seen as VorLight references are
// compared by this one.
int VorLight::operator==(const VorLight& otherLight) const {
    return equalAttribs(*this, "otherLight", otherLight);
}
// Hides the operators of the base classes for objects declared as infinite lights, and hands
// equalAttribs the derived type.
int VorInfiniteLight::operator==(const VorInfiniteLight& otherLight) const {
    return equalAttribs(*this, "otherLight", otherLight);
}
int VorPointLight::operator==(const VorPointLight& otherLight) const {
    return equalAttribs(*this, "otherLight", otherLight);
}
