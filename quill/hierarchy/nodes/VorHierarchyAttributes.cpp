/*
 * Adds, finds, replaces and removes the attributes of a node. Changes to the list pass through
 * appendAttribute and removeAttribute, which keep a material's link to its node in step with it.
 * Shared attributes belong to the node's own file, so late loading is asked for before they
 * change; those of a single place stand in the file above and don't need it. On an instance,
 * addAttrib and setMaterial hand shared attributes to the original. The typed getters and setters
 * go through getFirst and setOnly.
 */
#include <quill/attributes/VorLight.h>
#include <quill/attributes/VorTexImage.h>
#include <quill/attributes/VorTransform.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/Borrowed.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <vector>

using quill::Call;
using quill::post;

namespace {

using TypeID = VorEntity::TypeID;

constexpr TypeID attributeTypes[] = {VorEntity::VorMATERIAL,     VorEntity::VorTRANSFORM,
                                     VorEntity::VorTEXIMAGE,     VorEntity::VorIMAGESTAMP,
                                     VorEntity::VorPOINTLIGHT,   VorEntity::VorINFINITELIGHT,
                                     VorEntity::VorSHADEREFFECTS};

bool isAttributeType(TypeID type) {
    return std::find(std::begin(attributeTypes), std::end(attributeTypes), type) != std::end(attributeTypes);
}
// One of these kinds, or several of them together.
bool isAttributeGroup(TypeID type) {
    // Questions may name a group: VorNONE and VorATTRIB stand for any kind, VorLIGHT for the light
    // kinds. addAttrib uses isAttributeType instead, since a real attribute has one exact kind.
    return isAttributeType(type) || type == VorEntity::VorNONE || type == VorEntity::VorATTRIB ||
           type == VorEntity::VorLIGHT;
}

VorMaterial* asMaterial(VorAttrib* attrib) {
    return attrib && attrib->isOfType(VorEntity::VorMATERIAL) ? static_cast<VorMaterial*>(attrib) : nullptr;
}

} // namespace

// Where attributes come and go. A material on a node knows that node as long as it is there.

// What belongs to one place stands in the file above.
static bool isInOwnFile(const VorAttrib* attrib) {
    return attrib && _VorAttrib::partOf(attrib)->scope() == VorAttrib::VorSHARED;
}

// A file has the shared ones apart from those of the place, and can't tell which of them came first: of one
// kind, hosts find the shared ones first.
static VorAttrib* attributeAt(const _VorAttribList& all, int index, TypeID type) {
    const bool isAny = type == VorEntity::VorNONE || type == VorEntity::VorATTRIB;
    // With a material of this place first in the list and a shared one second, index 0 of
    // VorMATERIAL gives the shared one, while index 0 of VorATTRIB goes by the list as it stands.
    return isAny ? all.get(index, type) : all.getSharedFirst(index, type);
}

int _VorHierarchy::appendAttribute(VorAttrib* attrib) {
    // On a shape of a file it was shared; here it places this node alone.
    if (attrib && attrib->isOfType(VorEntity::VorTRANSFORM))
        _VorAttrib::partOf(attrib)->setScope(VorAttrib::VorINSTANCE, _type);
    // The scope of a transform was set just above, so it counts as one of this place and asks for
    // no loading.
    if (isInOwnFile(attrib)) VorLateLoad::beforeChange(&_node);
    if (!_attributes.add(attrib)) return 0;
    // The link is made after the list has accepted the material. A refused one would keep a link
    // that no removal takes back.
    if (VorMaterial* material = asMaterial(attrib)) quill::impl(*material).setOwnerNode(&_node);
    return 1;
}

int _VorHierarchy::removeAttribute(VorAttrib* attrib) {
    // The list may have the last hold on the attribute, which is still needed after its removal to
    // release the owner.
    const quill::Borrowed alive(attrib);
    if (isInOwnFile(attrib)) VorLateLoad::beforeChange(&_node);
    if (!_attributes.removeAttrib(attrib)) return 0;
    // Reached only if the attribute was in this list, so a call with a material of some other node
    // leaves its link alone.
    if (VorMaterial* material = asMaterial(attrib)) quill::impl(*material).releaseOwnerNode(&_node);
    return 1;
}

// Asks for index 0 again and again, since the next one moves up after each removal. For VorLIGHT
// this takes lights of both kinds.
void _VorHierarchy::removeAttributes(TypeID type) {
    while (VorAttrib* attrib = _attributes.get(0, type)) removeAttribute(attrib);
}

int VorHierarchy::addAttrib(VorAttrib* attrib) {
    Call call(this, className, "addAttrib");
    if (call) call.in("attrib", attrib);
    if (!attrib) return call.status(0);
    VorAttrib::Scope scope{};
    // A shared attribute on an instance belongs to all places of the original, whose own addAttrib
    // then applies the checks below. Transforms are left out of this, as they place the instance
    // itself. Without an original the status is 0.
    if (_block.type() == VorINSTANCE && !attrib->isOfType(VorTRANSFORM) && attrib->getScope(scope) &&
        scope == VorAttrib::VorSHARED) {
        VorHierarchy* original = static_cast<_VorInstance&>(_block).originalNode();
        return call.status(original && original->addAttrib(attrib));
    }
    if (!isAttributeType(attrib->typeID())) return call.status(0);
    VorCrosshatchPattern* pattern = nullptr;
    if (VorMaterial* material = asMaterial(attrib)) material->getPattern(pattern);
    // Settled before the material goes into the list, so a conflict of patterns leaves the
    // attributes as they were.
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
    // An attribute that isn't found may still be in a file that was not read. Transforms are
    // spared this, because they stand in the file above.
    if (type != VorTRANSFORM && !attributeAt(_block._attributes, index, type))
        VorLateLoad::beforeChange(this); // it may be among those in the file
    // Looked up anew, since the loading may have brought it in. An unsuitable type stops before
    // that and gives 0.
    return call.status(isAttributeGroup(type) &&
                       _block.removeAttribute(attributeAt(_block._attributes, index, type)));
}

int VorHierarchy::getAttrib(int index, VorAttrib*& theAttrib, VorEntity::TypeID type) const {
    Call call(this, className, "getAttrib");
    if (call) {
        call.in("index", index);
        call.out("theAttrib", theAttrib);
        call.in("type", type);
    }
    // For a type that is no attribute kind the caller gets null and status 0, not an old value.
    theAttrib = isAttributeGroup(type) ? attributeAt(_block._attributes, index, type) : nullptr;
    return call.status(theAttrib != nullptr);
}

int VorHierarchy::numAttribs(VorEntity::TypeID type) const {
    Call call(this, className, "numAttribs");
    if (call) call.in("type", type);
    return call.result(isAttributeGroup(type) ? _block._attributes.num(type) : 0);
}

namespace {

// T has to fit the type passed along, as the cast isn't checked. The status is 1 even when there
// is no such attribute; the pointer is null then.
template <class T>
int getFirst(const VorHierarchy& node, const char* method, const char* name, TypeID type, T*& attribute) {
    Call call(&node, VorHierarchy::className, method);
    if (call) call.out(name, attribute);
    attribute = static_cast<T*>(attributeAt(_VorHierarchy::cast(&node)->attributes(), 0, type));
    return call.status(1);
}

// All attributes of the type make way for the new one, not just the first. A null attribute leaves
// the node without any of them.
template <class T>
int setOnly(VorHierarchy& node, const char* method, const char* name, TypeID type, T* attribute) {
    Call call(&node, VorHierarchy::className, method);
    if (call) call.in(name, attribute);
    return call.status(_VorHierarchy::cast(&node)->replaceAttributes(type, attribute));
}

} // namespace

int VorHierarchy::setTransform(VorTransform* xform) {
    return setOnly(*this, "setTransform", "xform", VorTRANSFORM, xform);
}
int VorHierarchy::getTransform(VorTransform*& xform) const {
    return getFirst(*this, "getTransform", "xform", VorTRANSFORM, xform);
}
int VorHierarchy::setTexImage(VorTexImage* texImage) {
    return setOnly(*this, "setTexImage", "texImage", VorTEXIMAGE, texImage);
}
int VorHierarchy::getTexImage(VorTexImage*& texImage) const {
    return getFirst(*this, "getTexImage", "texImage", VorTEXIMAGE, texImage);
}
// The type is the group, so a new point light also takes the place of an infinite light.
int VorHierarchy::setLight(VorLight* light) { return setOnly(*this, "setLight", "light", VorLIGHT, light); }
int VorHierarchy::getLight(VorLight*& light) const {
    return getFirst(*this, "getLight", "light", VorLIGHT, light);
}
int VorHierarchy::getMaterial(VorMaterial*& material) const {
    return getFirst(*this, "getMaterial", "material", VorMATERIAL, material);
}

// A material comes by the rules of addAttrib: it may bring a pattern, or belong to the original, whose shared
// ones it takes the place of, then.
int VorHierarchy::setMaterial(VorMaterial* material) {
    Call call(this, className, "setMaterial");
    if (call) call.in("material", material);
    // The material may be one of those taken off below, which could otherwise destroy it before it
    // is added.
    const quill::Borrowed alive(material);
    VorHierarchy* const original = isInOwnFile(material) ? quill::placedAt(this) : nullptr;
    // Both files have to be readable before anything is taken off, so a failure here leaves the
    // materials as they were.
    if (!quill::readUnread(this) || !quill::readUnread(original)) return call.status(0);
    // Notes which node lost which material, and holds them, so that they can be put back.
    std::vector<std::pair<_VorHierarchy*, VorEntityPtr<VorAttrib>>> before;
    // The node itself loses all its materials, the original its shared ones alone; i moves on past
    // those that stay. If both are the same node, the second round finds nothing shared left.
    for (_VorHierarchy* node : {&_block, _VorHierarchy::cast(original)})
        for (int i = 0; VorAttrib* attrib = node ? node->_attributes.get(i, VorMATERIAL) : nullptr;)
            if (node == &_block || isInOwnFile(attrib))
                node->removeAttribute(before.emplace_back(node, attrib).second);
            else
                ++i;
    // With null the work is done once the old materials are gone. Otherwise addAttrib may still
    // refuse, over a pattern for instance.
    if (!material || addAttrib(material)) return call.status(1);
    for (const auto& [node, attrib] : before) node->appendAttribute(attrib); // a refusal takes nothing away
    return call.status(0);
}

// The new one is held before the old one goes: it may be the same.
int _VorHierarchy::replaceAttributes(TypeID type, VorAttrib* attrib) {
    const quill::Borrowed alive(attrib);
    // Leaves before anything is removed if the file can't be read. A transform stands in the file
    // above, so it can be replaced without reading this one.
    if (type != VorEntity::VorTRANSFORM && !quill::readUnread(&_node)) return 0;
    removeAttributes(type);
    return !attrib || appendAttribute(attrib);
}

// True if something belongs to this place alone. An attribute whose scope can't be told doesn't
// count.
bool _VorHierarchy::hasNodeAttributes() const {
    const auto isOwn = [](VorEntity* entity) {
        VorAttrib::Scope scope{};
        return static_cast<VorAttrib*>(entity)->getScope(scope) && scope != VorAttrib::VorSHARED;
    };
    return !rare().coreAttributes[1].empty() || std::any_of(_attributes.begin(), _attributes.end(), isOwn);
}
