/*
 * Keeps what is attached to a shape in two lists and carries it over to the core shape for an
 * export. _attribs holds the public materials, texture images and transforms, _jtAttributes the
 * core attributes given directly. Most edits touch the lists alone; applyAttributes later puts
 * both lists and the line style on _core, and unapplyAttributes takes them off again, except for
 * the transforms, which stay until the next apply. _hadMaterial and _appliedTransforms remember
 * what that next apply has to remove first.
 */
#include <quill/attributes/PlacedAttributes.h>
#include <quill/attributes/_VorAttribList.h>
#include <quill/attributes/_VorTransform.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/textures/_VorTexImage.h>
#include <quill/core/Borrowed.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/journal/Call.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <utility>
#include <vector>

using namespace quill;

// The kinds that a shape carries. VorNONE and VorATTRIB ask for all of them.
static bool isCarried(VorEntity::TypeID type) {
    return type == VorEntity::VorMATERIAL || type == VorEntity::VorTRANSFORM ||
           type == VorEntity::VorTEXIMAGE;
}
// Hands its first argument back, so that it can stand inside a condition; the warning is posted
// only when that is false.
static bool accepts(bool accepted, const char* heading) {
    if (!accepted)
        post(VorInfo::VorWARN, heading, lineEnd,
             "VorShape supports only VorMaterial, VorTexImage and VorTransform attribute types", lineEnd);
    return accepted;
}
static bool canAskFor(VorEntity::TypeID type, const char* heading) {
    return accepts(type == VorEntity::VorNONE || type == VorEntity::VorATTRIB || isCarried(type), heading);
}

int _VorShape::addAttrib(VorAttrib* attrib) {
    Call call(&_self, VorShape::className, "addAttrib");
    if (call) call.in("attrib", attrib);
    // The null test has to come first, because typeID is called on the pointer. VorNONE and
    // VorATTRIB are turned down here: they can be asked for, but not added.
    return call.status(attrib && accepts(isCarried(attrib->typeID()), "VorShape::addAttrib( ).") &&
                       add(attrib));
}

int _VorShape::add(VorAttrib* attrib) {
    // Once true, this stays true when the material is later deleted from the list, so
    // dropStaleAttributes still clears the core's materials for a shape that has none left.
    _hadMaterial |= attrib->isOfType(VorEntity::VorMATERIAL) != 0;
    return _attribs.add(attrib);
}

int _VorShape::deleteAttrib(VorAttrib* theAttrib) {
    Call call(&_self, VorShape::className, "deleteAttrib");
    if (call) call.in("theAttrib", theAttrib);
    return call.status(_attribs.removeAttrib(theAttrib));
}

int _VorShape::deleteAttrib(int index, VorEntity::TypeID type) {
    Call call(&_self, VorShape::className, "deleteAttrib");
    if (call) {
        call.in("index", index);
        call.in("type", type);
    }
    return call.status(canAskFor(type, "VorShape::deleteAttrib( ).") && _attribs.remove(index, type));
}

int _VorShape::getAttrib(int index, VorAttrib*& theAttrib, VorEntity::TypeID type) const {
    Call call(&_self, VorShape::className, "getAttrib");
    if (call) {
        call.in("index", index);
        call.out("theAttrib", theAttrib);
        call.in("type", type);
    }
    theAttrib = nullptr;
    // A negative index fails without a warning, before the type is looked at. A failure leaves
    // null in theAttrib, set just above.
    if (index >= 0 && canAskFor(type, "VorShape::getAttrib( ).")) theAttrib = _attribs.get(index, type);
    return call.status(theAttrib != nullptr);
}

int _VorShape::numAttribs(VorEntity::TypeID type) const {
    Call call(&_self, VorShape::className, "numAttribs");
    if (call) call.in("type", type);
    return call.result(canAskFor(type, "VorShape::numAttribs( ).") ? _attribs.num(type) : 0);
}

// One attribute in place of all of its kind. It may be among those, held by nobody else.
int _VorShape::replaceAttribs(VorAttrib* attrib, VorEntity::TypeID type) {
    // Has to come before removeAll, which could otherwise release the last reference and leave add
    // with a dead object.
    const quill::Borrowed held(attrib);
    _attribs.removeAll(type);
    return add(attrib);
}

int _VorShape::setMaterial(VorMaterial* theMaterial) {
    Call call(&_self, VorShape::className, "setMaterial");
    if (call) call.in("theMaterial", theMaterial);
    // Null is turned down before anything is removed, so the shape keeps the materials it had.
    if (!theMaterial)
        return call.status(fail(VorInfo::VorWARN, "::setMaterial\n", "NULL VorMaterial passed\n"));
    return call.status(replaceAttribs(theMaterial, VorEntity::VorMATERIAL));
}

int _VorShape::getMaterial(VorMaterial*& theMaterial) const {
    Call call(&_self, VorShape::className, "getMaterial");
    if (call) call.out("theMaterial", theMaterial);
    // When addAttrib has given several materials, the first one answers. The cast relies on get
    // filtering by the type.
    theMaterial = static_cast<VorMaterial*>(_attribs.get(0, VorEntity::VorMATERIAL));
    return call.status(theMaterial != nullptr);
}

int _VorShape::setTexImage(VorTexImage* theTexture) {
    Call call(&_self, VorShape::className, "setTexImage");
    if (call) call.in("theTexture", theTexture);
    if (!theTexture)
        return call.status(fail(VorInfo::VorWARN, "::setTexImage\n", "NULL VorTexImage passed\n"));
    return call.status(replaceAttribs(theTexture, VorEntity::VorTEXIMAGE));
}

int _VorShape::getTexImage(VorTexImage*& theTexture) const {
    Call call(&_self, VorShape::className, "getTexImage");
    if (call) call.out("theTexture", theTexture);
    theTexture = static_cast<VorTexImage*>(_attribs.get(0, VorEntity::VorTEXIMAGE));
    return call.status(theTexture != nullptr);
}

// Core attributes

int _VorShape::addJtAttribute(JtAttribute* attribute) {
    if (!attribute) return 0;
    _jtAttributes.emplace_back(attribute);
    return 1;
}

int _VorShape::getJtAttribute(int index, Jt::SharedPtr<JtAttribute>& attribute) const {
    // On a bad index the caller's pointer keeps its old value, unlike in getAttrib, which sets
    // null.
    if (index < 0 || std::size_t(index) >= _jtAttributes.size()) return 0;
    attribute = _jtAttributes[index];
    return 1;
}

unsigned int _VorShape::numJtAttributes() const { return unsigned(_jtAttributes.size()); }

int _VorShape::removeJtAttribute(int index) {
    if (index < 0 || std::size_t(index) >= _jtAttributes.size()) return 0;
    // The core goes first: erase drops the list's reference, and with it maybe the attribute that
    // get() points to.
    if (_core) _core->removeAttribute(_jtAttributes[index].get());
    _jtAttributes.erase(_jtAttributes.begin() + index);
    return 1;
}

void quill::removeMaterials(JtNode& node) {
    // Materials with a palette index stay on the node; only those without one are taken off.
    node.removeAttributesIf([](const JtAttribute& attribute) {
        return attribute.isA(Jt::Material::classTypeID()) &&
               attribute.paletteIndex() == JtAttribute::noPalette;
    });
}

// Takes off what the list of attributes has replaced: the transforms of the last export, and the materials
// that the core shape came with.
void _VorShape::dropStaleAttributes() {
    if (!_appliedTransforms.empty()) {
        std::vector<const JtAttribute*> gone;
        for (const auto& transform : _appliedTransforms) gone.push_back(transform.get());
        // The raw pointers in gone are kept alive by _appliedTransforms, which is therefore
        // cleared only afterwards.
        removeAttributes(*_core, std::move(gone));
        _appliedTransforms.clear();
    }
    // A shape that was never given a material through add keeps those of its core shape.
    if (_hadMaterial) removeMaterials(*_core);
}

int _VorShape::applyAttributes() {
    if (!_core) return 1;
    // Without this, a second export would add the transforms on top of those from the first and
    // move the shape twice.
    dropStaleAttributes();
    PlacedAttributes placed(*_core);
    for (VorEntity* entity : _attribs) {
        auto* attrib = static_cast<VorAttrib*>(entity);
        _VorAttrib& part = *_VorAttrib::partOf(attrib);
        if (_VorAttrib::cast(attrib) && part.getJtAttribute())
            part.getJtAttribute()->removeAllProps(); // of the last file
        // Comes after the old properties are removed, or those just written would be lost again.
        part.applyProperties(&_self, nullptr);
        part.applyName();
        // Below, a transform is remembered only if placed.add took it, so that the next drop
        // removes just what this export put there.
        part.applyFieldScopes();
        // Equal materials look like one, but each transform moves the shape.
        if (attrib->isOfType(VorEntity::VorMATERIAL))
            placed.addMaterial(part.getJtAttribute());
        else if (placed.add(part.getJtAttribute()) && attrib->isOfType(VorEntity::VorTRANSFORM))
            _appliedTransforms.emplace_back(part.getJtAttribute());
    }
    // Each file needs its marks, also when the core shape has everything already.
    if (JtLineStyle* style = lineStyle()) {
        placed.add(style);
        // Line type 8 leaves no mark, 9 does.
        if (style->lineType() > 8) markFeatures(lineStyles106);
    }
    // The three tests are independent, so one attribute can set several marks.
    for (const auto& attribute : _jtAttributes) {
        placed.add(attribute.get());
        if (attribute->isPostV80Content()) markFeatures(attributes81);
        if (attribute->isPostV90Content()) markFeatures(textureTypes91);
        if (attribute->isPostV93Content()) markFeatures(attributes94);
    }
    const Jt::Bindings bindings(_core->bindings());
    int channels = 0;
    // Counts the channels in use, not their coordinates: one channel with 3 coordinates gives 1
    // and no mark, two channels with 2 each give 2 and the mark.
    for (int c = 0; c < Jt::Bindings::numChannels; ++c) channels += bindings.channel(c) > 0;
    if (channels > 1) markFeatures(attributes95);
    return 1;
}

int _VorShape::unapplyAttributes() {
    if (!_core) return 1;
    std::vector<const JtAttribute*> gone;
    for (VorEntity* entity : _attribs) {
        auto* attrib = static_cast<VorAttrib*>(entity);
        // Transforms stay on the core shape. They are listed in _appliedTransforms, and
        // dropStaleAttributes removes them at the next apply.
        if (attrib->isOfType(VorEntity::VorTRANSFORM)) continue;
        _VorAttrib& part = *_VorAttrib::partOf(attrib);
        part.unapplyProperties();
        part.unapplyName();
        gone.push_back(part.getJtAttribute());
    }
    if (const JtLineStyle* style = lineStyle()) gone.push_back(style);
    for (const auto& attribute : _jtAttributes) gone.push_back(attribute.get());
    // Everything is gathered first and removed in one call, after the loops have undone properties
    // and names.
    removeAttributes(*_core, std::move(gone));
    return 1;
}

JtLineStyle* _VorShape::lineStyle() const {
    // Only line strip sets have a line style. Other shapes give null here, which both callers test
    // for.
    const auto* lines = dynamic_cast<const _VorLineStripSet*>(&_self);
    return lines ? lines->getJtLineStyle() : nullptr;
}
