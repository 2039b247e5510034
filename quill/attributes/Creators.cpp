/*
 * Implements the creating functions of VorEntityFactory. Each one opens a Call under the name of
 * the function and records its arguments only when the call tests true. Arguments that are checked
 * here are checked after that, so a refused call has been recorded with what it was given. The new
 * object then goes back to the caller through the call, by way of created, refused or result.
 */
#include <quill/attributes/_VorLight.h>
#include <quill/attributes/_VorTransform.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/materials/_VorShaderEffects.h>
#include <quill/attributes/materials/_VorShaderParam.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/attributes/textures/_VorImageStamp.h>
#include <quill/attributes/textures/_VorTexImage.h>
#include <quill/attributes/textures/_VorTexImageDescription.h>
#include <quill/core/Creating.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/Atoms.h>
#include <quill/tarn/graph/attributes/Attributes.h>

using namespace quill;

namespace {

// Common body of the overloads for strings, ints and floats. The value serves only the record of
// the call, while the property is built from the atom, so the caller has to make both from the
// same value.
template <class Atom, class T>
VorProperty* createPlainProperty(const VorString& keyString, const T& value, Atom* atom, int lateLoad,
                                 int isVisible) {
    Call call(VorEntityFactory::className, "createProperty");
    if (call) {
        call.in("keyString", keyString);
        call.in("value", value);
        call.in("lateLoad", lateLoad);
        call.in("isVisible", isVisible);
    }
    // Key and sharing both follow from isVisible: the key is formatted with it, and the property
    // becomes public or hidden by it. Changing one without the other would let them disagree.
    return created<VorProperty>(
        call, new _VorProperty(core(_formatCreatePropertyKey(keyString, isVisible)), atom,
                               isVisible ? VorProperty::VorPUBLIC_SHARED : VorProperty::VorHIDDEN_SHARED,
                               lateLoad != 0));
}

// One body for float and double matrices. The heading comes from the caller, since it names the
// element type in the message.
template <class T> VorTransform* createTransformOf(const T* xform, const char* heading) {
    Call call(VorEntityFactory::className, "createTransform");
    if (call) call.array("xform", 16, xform);
    auto* transform = new _VorTransform;
    // A null matrix is no refusal: the caller is warned and still gets the transform as its
    // constructor left it.
    if (xform)
        transform->xform()->setMatrix(xform);
    else
        post(VorInfo::VorWARN, heading, "         NULL pointer detected.\n");
    return created<VorTransform>(call, transform);
}

} // namespace

// The text is converted to a core string for the atom, while the record of the call gets the
// interface string.
VorProperty* VorEntityFactory::createProperty(const VorString& keyString, const VorString& value,
                                              int lateLoad, int isVisible) {
    return createPlainProperty(keyString, value, new JtStringPropAtom(core(value)), lateLoad, isVisible);
}

// The type of the value decides the atom, here an Int32 one. A literal such as 1 and a literal
// such as 1.0f therefore give properties of different types.
VorProperty* VorEntityFactory::createProperty(const VorString& keyString, int value, int lateLoad,
                                              int isVisible) {
    return createPlainProperty(keyString, value, new JtInt32PropAtom(value), lateLoad, isVisible);
}

VorProperty* VorEntityFactory::createProperty(const VorString& keyString, float value, int lateLoad,
                                              int isVisible) {
    return createPlainProperty(keyString, value, new JtFloat32PropAtom(value), lateLoad, isVisible);
}

// Here mm is the month and mm2 the minute, in the order createDateProperty takes them.
VorProperty* VorEntityFactory::createProperty(const VorString& keyString, short yyyy, short mm, short dd,
                                              short hh, short mm2, short ss, int lateLoad, int isVisible,
                                              int isUTC) {
    Call call(className, "createProperty");
    if (call) {
        call.in("keyString", keyString);
        call.in("yyyy", yyyy), call.in("mm", mm), call.in("dd", dd);
        call.in("hh", hh), call.in("mm2", mm2), call.in("ss", ss);
        call.in("lateLoad", lateLoad);
        call.in("isVisible", isVisible);
        call.in("isUTC", isUTC);
    }
    // No offset is known here, so isUTC is passed as given together with noUtcOffset. A date read
    // from a file goes to createDateProperty directly, with its own offset. The property comes
    // back finished, hence result and not created.
    return call.result(
        createDateProperty(keyString, yyyy, mm, dd, hh, mm2, ss, lateLoad, isVisible, isUTC, noUtcOffset));
}

// The inheritance type goes to the constructor unchecked by this function, like the texture type
// in createTexImage.
VorMaterial* VorEntityFactory::createMaterial(VorAttrib::VorFieldInheritanceType inheritanceType) {
    Call call(className, "createMaterial");
    if (call) call.in("inheritanceType", inheritanceType);
    return created<VorMaterial>(call, new _VorMaterial(inheritanceType));
}

VorTexImage* VorEntityFactory::createTexImage(VorTexImage::VorTexType type) {
    Call call(className, "createTexImage");
    if (call) call.in("type", type);
    return created<VorTexImage>(call, new _VorTexImage(type));
}

VorTexImageDescription* VorEntityFactory::createTexImageDescription() {
    Call call(className, "createTexImageDescription");
    return created<VorTexImageDescription>(call, new _VorTexImageDescription);
}

VorTexImageDescription* VorEntityFactory::createTexImageDescription(const VorString& fromFile) {
    Call call(className, "createTexImageDescription");
    if (call) call.in("fromFile", fromFile);
    // The description is made empty and filled by the callback, whose result goes back to created.
    // The lambda holds fromFile by reference, so it must not be kept beyond this call.
    return created<VorTexImageDescription>(
        call, new _VorTexImageDescription,
        [&](_VorTexImageDescription& made) { return made.loadFromFile(fromFile); });
}

// Without a matrix there is nothing to copy or to warn about: the transform stays as constructed.
VorTransform* VorEntityFactory::createTransform() {
    Call call(className, "createTransform");
    return created<VorTransform>(call, new _VorTransform);
}

// Both matrix overloads read 16 values in the order setMatrix expects. An untyped null would fit
// either, so a caller without a matrix should use the overload without parameters.
VorTransform* VorEntityFactory::createTransform(const float* xform) {
    return createTransformOf(xform, "VorEntityFactory::createTransform(float *)\n");
}

VorTransform* VorEntityFactory::createTransform(const double* xform) {
    return createTransformOf(xform, "VorEntityFactory::createTransform(double *)\n");
}

VorImageStamp* VorEntityFactory::createImageStamp(const VorString& sFileName,
                                                  VorImageStamp::VorScreenPosition nPos, int nXDPI,
                                                  int nYDPI) {
    Call call(className, "createImageStamp");
    if (call) {
        call.in("sFileName", sFileName);
        call.in("nPos", nPos);
        call.in("nXDPI", nXDPI);
        call.in("nYDPI", nYDPI);
    }
    // As with the texture description, the stamp is constructed first and loaded through the
    // callback. Position and resolution reach it only through loadFromFile, not through the
    // constructor.
    return created<VorImageStamp>(call, new _VorImageStamp, [&](_VorImageStamp& made) {
        return made.loadFromFile(sFileName, nPos, nXDPI, nYDPI);
    });
}

VorInfiniteLight* VorEntityFactory::createInfiniteLight() {
    Call call(className, "createInfiniteLight");
    return created<VorInfiniteLight>(call, new _VorInfiniteLight);
}

VorPointLight* VorEntityFactory::createPointLight() {
    Call call(className, "createPointLight");
    return created<VorPointLight>(call, new _VorPointLight);
}

VorShaderEffects* VorEntityFactory::createShaderEffects(int enable) {
    Call call(className, "createShaderEffects");
    if (call) call.in("enable", enable);
    // The parameter is an int used as a switch, so 2 or -1 is refused before any object is made.
    if (enable != 0 && enable != 1)
        return refused<VorShaderEffects>(call, VorInfo::VorWARN, "VorEntityFactory::createShaderEffects()\n",
                                         "         Not a valid input, can only be of value 0 or 1. \n");
    return created<VorShaderEffects>(call, new _VorShaderEffects(enable));
}

VorShaderParam* VorEntityFactory::createShaderParam() {
    Call call(className, "createShaderParam");
    return created<VorShaderParam>(call, new _VorShaderParam);
}

VorShaderParam* VorEntityFactory::createShaderParam(VorShaderParam::VorShaderParamType type,
                                                    VorShaderParam::VorShaderValueClass valueClass,
                                                    VorShaderParam::VorShaderValue value) {
    Call call(className, "createShaderParam");
    if (call) {
        call.in("type", type);
        call.in("class", valueClass);
        // Runs ahead of the checks below, so describeShaderValue also meets types and classes that
        // are then refused. It is evaluated only when the call is recorded.
        call.in("value", describeShaderValue(type, valueClass, value));
    }
    // The test relies on the order of the enum: BOOL has to stay its first type and SAMPLERCUBE
    // its last. A type added outside these two would be refused.
    if (type < VorShaderParam::VorPARAMTYPE_BOOL || type > VorShaderParam::VorPARAMTYPE_SAMPLERCUBE)
        return refused<VorShaderParam>(call, VorInfo::VorWARN, "VorEntityFactory::createShaderParam()\n",
                                       "          Invalid VorShaderParamType.\n");
    // Only these two classes pass; the parameter is built after both checks, so a refusal leaves
    // nothing to free.
    if (valueClass != VorShaderParam::VorVALUECLASS_IMMEDIATE &&
        valueClass != VorShaderParam::VorVALUECLASS_SEMANTIC)
        return refused<VorShaderParam>(call, VorInfo::VorWARN, "VorEntityFactory::createShaderParam()\n",
                                       "          Invalid VorShaderValueClass.\n");
    return created<VorShaderParam>(call, new _VorShaderParam(type, valueClass, value));
}

VorCrosshatchPattern* VorEntityFactory::createCrosshatchPattern(const VorString& name) {
    Call call(className, "createCrosshatchPattern");
    if (call) call.in("name", name);
    // The pattern has its own create function, so its result is passed on as it comes, with no
    // object made here.
    return call.result(_VorCrosshatchPattern::create(name));
}
