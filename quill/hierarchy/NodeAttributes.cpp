/*
 * Keeps the attributes of a product structure node and answers the public calls that add, delete,
 * find, count and replace them. Each public VorHierarchy method records its call and arguments
 * through Call and then works on the node's _block, whose _attributes list holds the attributes.
 * Changes to that list go through appendAttribute and removeAttribute, which also keep a
 * material's link to its owner node in step. The setters for one kind remove what is there and
 * then append, while setMaterial goes through addAttrib to have its pattern checked.
 */
#include <quill/attributes/VorLight.h>
#include <quill/attributes/VorTexImage.h>
#include <quill/attributes/VorTransform.h>
#include <quill/attributes/_VorMaterial.h>
#include <quill/core/Message.h>
#include <quill/hierarchy/_VorInstance.h>
#include <quill/journal/Call.h>

#include <algorithm>

using quill::Call;
using quill::post;

namespace {

using Type = VorEntity::TypeID;

// The concrete kinds that a node takes. addAttrib looks up an attribute's own typeID here, so a
// kind that isn't listed is refused with 0 even if it derives from VorAttrib.
constexpr Type attributeTypes[] = {VorEntity::VorMATERIAL,     VorEntity::VorTRANSFORM,
                                   VorEntity::VorTEXIMAGE,     VorEntity::VorIMAGESTAMP,
                                   VorEntity::VorPOINTLIGHT,   VorEntity::VorINFINITELIGHT,
                                   VorEntity::VorSHADEREFFECTS};

bool isAttributeType(Type type) {
    return std::find(std::begin(attributeTypes), std::end(attributeTypes), type) != std::end(attributeTypes);
}
// One of these kinds, or several of them together.
bool isAttributeGroup(Type type) {
    // The three extra values serve as filters for lookup, count and deletion by index. addAttrib
    // doesn't accept them.
    return isAttributeType(type) || type == VorEntity::VorNONE || type == VorEntity::VorATTRIB ||
           type == VorEntity::VorLIGHT;
}

// Null gives null, so callers need no check of their own before asking.
VorMaterial* asMaterial(VorAttrib* attrib) {
    return attrib && attrib->isOfType(VorEntity::VorMATERIAL) ? static_cast<VorMaterial*>(attrib) : nullptr;
}

} // namespace

// Where attributes come and go. A material on a node knows that node as long as it is there.

int _VorHierarchy::appendAttribute(VorAttrib* attrib) {
    // The list decides first: if it refuses the attribute, the material is never told of an owner.
    if (!_attributes.add(attrib)) return 0;
    if (VorMaterial* material = asMaterial(attrib)) quill::impl(*material).setOwnerNode(&_node);
    return 1;
}

int _VorHierarchy::removeAttribute(VorAttrib* attrib) {
    // The list may hold the last reference. This pointer keeps the attribute alive until the type
    // test and releaseOwnerNode below are done with it.
    const VorEntityPtr<VorAttrib> alive = attrib;
    if (!_attributes.removeAttrib(attrib)) return 0;
    if (VorMaterial* material = asMaterial(attrib)) quill::impl(*material).releaseOwnerNode(&_node);
    return 1;
}

// Index 0 is asked for again each time, because the next match moves up once the first is gone.
void _VorHierarchy::removeAttributes(Type type) {
    while (VorAttrib* attrib = _attributes.get(0, type)) removeAttribute(attrib);
}

int VorHierarchy::addAttrib(VorAttrib* attrib) {
    Call call(this, className, "addAttrib");
    if (call) call.in("attrib", attrib);
    if (!attrib) return call.status(0);
    VorAttrib::Scope scope{};
    // A shared attribute on an instance is handed on to the node that it places, and nothing is
    // stored here. If that node is an instance too, the same test runs again there. Without an
    // original the answer is 0.
    if (_block.type() == VorINSTANCE && attrib->getScope(scope) && scope == VorAttrib::VorSHARED) {
        VorHierarchy* original = static_cast<_VorInstance&>(_block).originalNode();
        return call.status(original && original->addAttrib(attrib));
    }
    if (!isAttributeType(attrib->typeID())) return call.status(0);
    VorCrosshatchPattern* pattern = nullptr;
    if (VorMaterial* material = asMaterial(attrib)) material->getPattern(pattern);
    // The pattern must be accepted before the material is appended: a conflict ends the call with
    // a warning and 0, and the attribute list stays as it was.
    if (pattern && !_block.addCrosshatchPattern(pattern)) {
        post(VorInfo::VorWARN, "VorHierarchy::addAttrib( ).\n", "Unable to add VorMaterial to node.\n",
             "The VorMaterial pattern conflicts with one already on the VorHierarchy.\n");
        return call.status(0);
    }
    return call.status(_block.appendAttribute(attrib));
}

int VorHierarchy::deleteAttrib(VorAttrib* theAttrib) {
    Call call(this, className, "deleteAttrib");
    if (call) call.in("theAttrib", theAttrib);
    return call.status(_block.removeAttribute(theAttrib));
}

int VorHierarchy::deleteAttrib(int index, VorEntity::TypeID type) {
    Call call(this, className, "deleteAttrib");
    if (call) {
        call.in("index", index);
        call.in("type", type);
    }
    // The type is tested first, so an unsupported one answers 0 without a lookup. The index counts
    // within the type: index 1 with VorLIGHT means the second light, wherever it stands among
    // other attributes.
    return call.status(isAttributeGroup(type) && _block.removeAttribute(_block._attributes.get(index, type)));
}

int VorHierarchy::getAttrib(int index, VorAttrib*& theAttrib, VorEntity::TypeID type) const {
    Call call(this, className, "getAttrib");
    if (call) {
        call.in("index", index);
        call.out("theAttrib", theAttrib);
        call.in("type", type);
    }
    // The output is written on failure too, so a pointer from an earlier call doesn't survive in
    // it.
    theAttrib = isAttributeGroup(type) ? _block._attributes.get(index, type) : nullptr;
    return call.status(theAttrib != nullptr);
}

int VorHierarchy::numAttribs(VorEntity::TypeID type) const {
    Call call(this, className, "numAttribs");
    if (call) call.in("type", type);
    return call.result(isAttributeGroup(type) ? _block._attributes.num(type) : 0);
}

// The one attribute of a kind. The new one is held before the old one goes: it may be the same.

int VorHierarchy::setTransform(VorTransform* xform) {
    Call call(this, className, "setTransform");
    if (call) call.in("xform", xform);
    return call.status(_block.replaceAttributes(VorTRANSFORM, xform));
}

int VorHierarchy::getTransform(VorTransform*& xform) const {
    Call call(this, className, "getTransform");
    if (call) call.out("xform", xform);
    xform = static_cast<VorTransform*>(_block._attributes.get(0, VorTRANSFORM));
    return call.status(1);
}

int VorHierarchy::setMaterial(VorMaterial* material) {
    Call call(this, className, "setMaterial");
    if (call) call.in("material", material);
    const VorEntityPtr<VorMaterial> alive = material;
    _block.removeAttributes(VorMATERIAL);
    // This takes addAttrib and not replaceAttributes, because the pattern check and the hand-over
    // of shared materials are there. Null skips it and answers 1.
    return call.status(!material || addAttrib(material));
}

int VorHierarchy::getMaterial(VorMaterial*& material) const {
    Call call(this, className, "getMaterial");
    if (call) call.out("material", material);
    material = static_cast<VorMaterial*>(_block._attributes.get(0, VorMATERIAL));
    return call.status(1);
}

int VorHierarchy::setTexImage(VorTexImage* texImage) {
    Call call(this, className, "setTexImage");
    if (call) call.in("texImage", texImage);
    return call.status(_block.replaceAttributes(VorTEXIMAGE, texImage));
}

int VorHierarchy::getTexImage(VorTexImage*& texImage) const {
    Call call(this, className, "getTexImage");
    if (call) call.out("texImage", texImage);
    texImage = static_cast<VorTexImage*>(_block._attributes.get(0, VorTEXIMAGE));
    return call.status(1);
}

int VorHierarchy::setLight(VorLight* light) {
    Call call(this, className, "setLight");
    if (call) call.in("light", light);
    return call.status(_block.replaceAttributes(VorLIGHT, light));
}

int VorHierarchy::getLight(VorLight*& light) const {
    Call call(this, className, "getLight");
    if (call) call.out("light", light);
    light = static_cast<VorLight*>(_block._attributes.get(0, VorLIGHT));
    return call.status(1);
}

// The common path of setTransform, setTexImage and setLight. Null ends after the removal with 1.
// The kind needs no test here, as the parameter types of the setters settle it.
int _VorHierarchy::replaceAttributes(Type type, VorAttrib* attrib) {
    const VorEntityPtr<VorAttrib> alive = attrib;
    removeAttributes(type);
    return !attrib || appendAttribute(attrib);
}

bool _VorHierarchy::hasNodeAttributes() const {
    // An attribute whose scope can't be read doesn't count as the node's own.
    const auto isOwn = [](VorEntity* entity) {
        VorAttrib::Scope scope{};
        return static_cast<VorAttrib*>(entity)->getScope(scope) && scope != VorAttrib::VorSHARED;
    };
    return !_coreAttributes[1].empty() || std::any_of(_attributes.begin(), _attributes.end(), isOwn);
}
