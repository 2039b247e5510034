/*
 * Sets and reads the colours, shininess, bumpiness and reflectivity of a material, and passes a
 * text for its std material to and from the core. A setter gives its value to the core material
 * first and stores the inheritance in _VorMaterial only once the core has taken it, so a refused
 * value leaves the inheritance as it was. Ambient, specular and emission share setColor and
 * getColor, which are steered by one constant per colour; diffuse has its own methods because its
 * alpha carries a second inheritance. Arguments are handed to a Call object, which also turns the
 * outcome into the return value.
 */
#include <quill/attributes/materials/_VorMaterial.h>

#include <quill/attributes/FloatArrays.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/attributes/Material.h>

// The colours and numbers of a material. They live in the core material; what a field means for the nodes
// below is kept beside it until the material is written.

using namespace quill;

namespace {

using Inheritance = VorAttrib::VorFieldInheritanceType;

// Ties the accessors of a core colour to the slot that holds its inheritance. Nothing else links
// the two, so a wrong pair would compile and store the inheritance under another colour.
struct Color {
    // The 4 is the number of floats, red, green, blue and alpha, and matches the count that
    // setColor gives to call.array.
    ArrayField<Jt::Material, 4> values;
    // Index into the inheritance array of _VorMaterial, so it has to be a real field and not
    // fieldCount.
    _VorMaterial::Field field;
};

// The texts serve the Call and the messages, the two member pointers do the work. A new colour of
// this kind needs such a constant and thin public methods, but no new logic.
constexpr Color ambientColor{{.setter = "setAmbientColor",
                              .getter = "getAmbientColor",
                              .parameter = "ambient",
                              .setHeading = "VorMaterial::setAmbientColor()\n",
                              .getHeading = "VorMaterial::getAmbientColor()\n",
                              .set = &Jt::Material::setAmbientColor,
                              .get = &Jt::Material::ambientColor},
                             _VorMaterial::ambient};
// The accessors and the field at the end must both be the specular ones, as setColor writes
// through the first and then through the second.
constexpr Color specularColor{{.setter = "setSpecularColor",
                               .getter = "getSpecularColor",
                               .parameter = "specular",
                               .setHeading = "VorMaterial::setSpecularColor()\n",
                               .getHeading = "VorMaterial::getSpecularColor()\n",
                               .set = &Jt::Material::setSpecularColor,
                               .get = &Jt::Material::specularColor},
                              _VorMaterial::specular};
// Like the other constants it has static storage, so the address of its size that getColor passes
// on stays valid after the call.
constexpr Color emissionColor{{.setter = "setEmissionColor",
                               .getter = "getEmissionColor",
                               .parameter = "emission",
                               .setHeading = "VorMaterial::setEmissionColor()\n",
                               .getHeading = "VorMaterial::getEmissionColor()\n",
                               .set = &Jt::Material::setEmissionColor,
                               .get = &Jt::Material::emissionColor},
                              _VorMaterial::emission};

// The diffuse colour says for its alpha apart what it means below.
constexpr ArrayField<Jt::Material, 4> diffuseColor{.setter = "setDiffuseColor",
                                                   .getter = "getDiffuseColor",
                                                   .parameter = "diffuse",
                                                   .setHeading = "VorMaterial::setDiffuseColor()\n",
                                                   .getHeading = "VorMaterial::getDiffuseColor()\n",
                                                   .set = &Jt::Material::setDiffuseColor,
                                                   .get = &Jt::Material::diffuseColor};

// Shared by the three colours that have a single inheritance. It takes the implementation object,
// so the callers convert with impl() first.
int setColor(_VorMaterial& material, const Color& color, const float* rgba, Inheritance inheritance) {
    Call call(&material, VorMaterial::className, color.values.setter);
    // The arguments are listed only when the Call tests true; the work below is done either way.
    if (call) {
        call.array(color.values.parameter, 4, rgba);
        call.in("inheritanceType", inheritance);
    }
    // The early return keeps colour and inheritance in step: when setArray reports false, the
    // inheritance isn't touched.
    if (!setArray<VorMaterial>(material, *material.material(), color.values, rgba)) return call.status(0);
    // VorFIELD_INHERITANCE_NOCHANGE is dropped inside setInheritance, so with it only the colour
    // changes.
    material.setInheritance(color.field, inheritance);
    return call.status(1);
}

// Without the one or the other when the caller didn't ask for it.
int getColor(const _VorMaterial& material, const Color& color, float** rgba, Inheritance* inheritance) {
    // A null pointer for rgba or inheritance marks the part that the caller's overload doesn't
    // have. Both parts are tested apart, here and again when they are filled.
    Call call(&material, VorMaterial::className, color.values.getter);
    if (call) {
        // The outputs are handed over before they are filled, so their values at this point are
        // still those of the caller.
        if (rgba) call.outArray(color.values.parameter, &color.values.size, rgba);
        if (inheritance) call.out("inheritanceType", *inheritance);
    }
    // The result of getArray isn't looked at; the status below is 1 whatever it says.
    if (rgba) getArray<VorMaterial>(material, *material.material(), color.values, *rgba);
    if (inheritance) *inheritance = material.inheritance(color.field);
    return call.status(1);
}

} // namespace

// The core has to accept the colour before inheritanceType counts; see setColor.
int VorMaterial::setAmbientColor(const float* ambient, Inheritance inheritanceType) {
    return setColor(impl(*this), ambientColor, ambient, inheritanceType);
}
// Passes the address of the caller's pointer, so getArray works on that pointer itself.
int VorMaterial::getAmbientColor(float*& ambient) const {
    return getColor(impl(*this), ambientColor, &ambient, nullptr);
}
// The null pointer keeps the core colour from being read at all.
int VorMaterial::getAmbientColor(Inheritance& inheritanceType) const {
    return getColor(impl(*this), ambientColor, nullptr, &inheritanceType);
}
int VorMaterial::getAmbientColor(float*& ambient, Inheritance& inheritanceType) const {
    return getColor(impl(*this), ambientColor, &ambient, &inheritanceType);
}

int VorMaterial::setSpecularColor(const float* specular, Inheritance inheritanceType) {
    return setColor(impl(*this), specularColor, specular, inheritanceType);
}
int VorMaterial::getSpecularColor(float*& specular) const {
    return getColor(impl(*this), specularColor, &specular, nullptr);
}
int VorMaterial::getSpecularColor(Inheritance& inheritanceType) const {
    return getColor(impl(*this), specularColor, nullptr, &inheritanceType);
}
int VorMaterial::getSpecularColor(float*& specular, Inheritance& inheritanceType) const {
    return getColor(impl(*this), specularColor, &specular, &inheritanceType);
}

int VorMaterial::setEmissionColor(const float* emission, Inheritance inheritanceType) {
    return setColor(impl(*this), emissionColor, emission, inheritanceType);
}
int VorMaterial::getEmissionColor(float*& emission) const {
    return getColor(impl(*this), emissionColor, &emission, nullptr);
}
int VorMaterial::getEmissionColor(Inheritance& inheritanceType) const {
    return getColor(impl(*this), emissionColor, nullptr, &inheritanceType);
}
int VorMaterial::getEmissionColor(float*& emission, Inheritance& inheritanceType) const {
    return getColor(impl(*this), emissionColor, &emission, &inheritanceType);
}

// Colour and alpha go to the core as one array of four floats, but their inheritances lie in two
// slots. With NOCHANGE for the colour and another type for the alpha, only the diffuseAlpha slot
// is written.
int VorMaterial::setDiffuseColor(const float* diffuse, Inheritance colorInheritanceType,
                                 Inheritance alphaInheritanceType) {
    Call call(this, className, "setDiffuseColor");
    if (call) {
        call.array("diffuse", 4, diffuse);
        call.in("colorInheritanceType", colorInheritanceType);
        call.in("alphaInheritanceType", alphaInheritanceType);
    }
    _VorMaterial& material = impl(*this);
    // Both inheritances wait for this test, so a refusal changes neither of them.
    if (!setArray(*this, *material.material(), diffuseColor, diffuse)) return call.status(0);
    material.setInheritance(_VorMaterial::diffuse, colorInheritanceType);
    material.setInheritance(_VorMaterial::diffuseAlpha, alphaInheritanceType);
    return call.status(1);
}

// Opens no Call here and returns what getArray returns, which takes its names and headings from
// diffuseColor.
int VorMaterial::getDiffuseColor(float*& diffuse) const {
    return getArray(*this, *impl(*this).material(), diffuseColor, diffuse);
}

// Reads only what is kept beside the core, so it can't fail and doesn't touch the colour.
int VorMaterial::getDiffuseColor(Inheritance& colorInheritanceType, Inheritance& alphaInheritanceType) const {
    Call call(this, className, "getDiffuseColor");
    if (call) {
        call.out("colorInheritanceType", colorInheritanceType);
        call.out("alphaInheritanceType", alphaInheritanceType);
    }
    colorInheritanceType = impl(*this).inheritance(_VorMaterial::diffuse);
    alphaInheritanceType = impl(*this).inheritance(_VorMaterial::diffuseAlpha);
    return call.status(1);
}

int VorMaterial::getDiffuseColor(float*& diffuse, Inheritance& colorInheritanceType,
                                 Inheritance& alphaInheritanceType) const {
    Call call(this, className, "getDiffuseColor");
    if (call) {
        call.outArray("diffuse", &diffuseColor.size, &diffuse);
        call.out("colorInheritanceType", colorInheritanceType);
        call.out("alphaInheritanceType", alphaInheritanceType);
    }
    // Both parts come from the narrower overloads. The status is that of the second one; the
    // result of this first call is dropped.
    getDiffuseColor(diffuse);
    return call.status(getDiffuseColor(colorInheritanceType, alphaInheritanceType));
}

int VorMaterial::setShininess(float shininess) {
    Call call(this, className, "setShininess");
    if (call) call.in("shininess", shininess);
    // Shininess has no inheritance slot, so the core's answer is the whole outcome.
    return call.status(impl(*this).material()->setShininess(shininess));
}

int VorMaterial::getShininess(float& shininess) const {
    Call call(this, className, "getShininess");
    if (call) call.out("shininess", shininess);
    shininess = impl(*this).material()->shininess();
    return call.status(1);
}

int VorMaterial::setBumpiness(float bumpiness, Inheritance inheritanceType) {
    Call call(this, className, "setBumpiness");
    // The comma joins both calls into the one statement that the condition guards.
    if (call) call.in("bumpiness", bumpiness), call.in("inheritanceType", inheritanceType);
    _VorMaterial& material = impl(*this);
    // 1 is the value that doesn't count as use: setting 0.5 raises the flag, and setting 1
    // afterwards doesn't lower it. It is raised before the core is asked, so it doesn't depend on
    // the core's answer.
    if (bumpiness != 1) material._bumpinessUsed = true;
    if (!material.material()->setBumpiness(bumpiness)) return call.status(0);
    // Reached only when the core took the number, so a refused one keeps the former inheritance.
    material.setInheritance(_VorMaterial::bumpiness, inheritanceType);
    return call.status(1);
}

int VorMaterial::getBumpiness(float& bumpiness) const {
    Call call(this, className, "getBumpiness");
    if (call) call.out("bumpiness", bumpiness);
    bumpiness = impl(*this).material()->bumpiness();
    return call.status(1);
}

int VorMaterial::getBumpiness(Inheritance& inheritanceType) const {
    Call call(this, className, "getBumpiness");
    if (call) call.out("inheritanceType", inheritanceType);
    inheritanceType = impl(*this).inheritance(_VorMaterial::bumpiness);
    return call.status(1);
}

// Combines the two overloads above; each of them opens a Call of its own while this one is still
// alive.
int VorMaterial::getBumpiness(float& bumpiness, Inheritance& inheritanceType) const {
    Call call(this, className, "getBumpiness");
    if (call) call.out("bumpiness", bumpiness), call.out("inheritanceType", inheritanceType);
    getBumpiness(bumpiness);
    return call.status(getBumpiness(inheritanceType));
}

int VorMaterial::setReflectivity(float reflectivity, Inheritance inheritanceType) {
    Call call(this, className, "setReflectivity");
    if (call) call.in("reflectivity", reflectivity), call.in("inheritanceType", inheritanceType);
    _VorMaterial& material = impl(*this);
    // Here 0 is the value that doesn't count as use, where bumpiness has 1. As there, the flag is
    // never lowered in this method.
    if (reflectivity != 0) material._reflectivityUsed = true;
    if (!material.material()->setReflectivity(reflectivity)) return call.status(0);
    material.setInheritance(_VorMaterial::reflectivity, inheritanceType);
    return call.status(1);
}

int VorMaterial::getReflectivity(float& reflectivity, Inheritance& inheritanceType) const {
    Call call(this, className, "getReflectivity");
    if (call) call.out("reflectivity", reflectivity), call.out("inheritanceType", inheritanceType);
    // There are no narrower overloads to lean on, so both parts are read directly.
    reflectivity = impl(*this).material()->reflectivity();
    inheritanceType = impl(*this).inheritance(_VorMaterial::reflectivity);
    return call.status(1);
}

bool hasSvm(VorMaterial* material) {
    Call call(material, VorMaterial::className, "hasSvm");
    // The test for null comes first and stops the evaluation, so null gives false and isn't
    // dereferenced.
    return call.result(material && impl(*material).material()->isStdMaterial());
}

int getSvm(VorMaterial* material, VorString& svmJson) {
    Call call(material, VorMaterial::className, "getSvm");
    if (call) call.out("svmJson", svmJson);
    // Cleared before the test for null, so a failed call leaves an empty text and not the caller's
    // old one.
    svmJson.clear();
    if (!material) return call.status(0);
    // Doesn't ask isStdMaterial() first: any material that isn't null gives status 1, with
    // whatever text the core returns. A caller who must tell the kinds apart uses hasSvm.
    svmJson = toVorString(impl(*material).material()->stdMaterial());
    return call.status(1);
}

int setSvm(VorMaterial* material, const VorString& svmJson) {
    Call call(material, VorMaterial::className, "setSvm");
    if (call) call.in("svmJson", svmJson);
    // The order matters: null and empty text are turned away before the core is reached. An empty
    // text therefore fails and leaves the material unchanged; it can't be used to take the std
    // material away.
    return call.status(material && !svmJson.isEmpty() &&
                       impl(*material).material()->setStdMaterial(utf8(svmJson)));
}
