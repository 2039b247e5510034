/*
 * Puts a node's attributes onto core nodes for export. applyAttributes() fills the node that
 * stands for one occurrence: first what an instance inherits from its original, then its own
 * attributes, then the core attributes kept for it. applySharedAttributes() gathers the shared
 * attributes of an assembly and of its instances onto the assembly's own core node. Attributes of
 * the hierarchy go through place() to coreForFile(), which readies the core attribute that is
 * written, while kept ones are added directly. Newer kinds of content are reported to
 * quill::markFeatures() along the way.
 */
#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/PlacedAttributes.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/textures/_VorImageStamp.h>
#include <quill/core/Faults.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/Material.h>

using quill::addFault;
using quill::post;

// Attributes go onto core nodes: those that count for every occurrence onto the assembly's own node, the
// others onto the node that stands for this one in the file.

namespace {

bool isShared(VorEntity* attribute) {
    return _VorAttrib::partOf(static_cast<VorAttrib*>(attribute))->scope() == VorAttrib::VorSHARED;
}

} // namespace

void _VorHierarchy::applyAttributes(JtNode* coreNode, VorEntityList* faults) {
    if (!coreNode) return;
    if (_type == VorEntity::VorINSTANCE) applyInherited(*coreNode, faults);
    quill::PlacedAttributes placing(*coreNode);
    // A shared attribute on an instance of a part still goes onto that instance's node, since
    // applySharedAttributes() works for assemblies alone.
    for (VorEntity* entity : _attributes) {
        // An attribute may become shared after it was added to an instance. A part has its own.
        if (isShared(entity) && (_units || placesAssembly())) continue;
        auto* attribute = static_cast<VorAttrib*>(entity);
        place(*attribute, placing, faults);
    }
    for (const Jt::SharedPtr<JtAttribute>& kept : rare().coreAttributes[1]) {
        if (kept->isPostV90Content()) quill::markFeatures(quill::textureTypes91);
        if (kept->isPostV93Content()) quill::markFeatures(quill::attributes94);
        placing.add(kept.get());
    }
}

void _VorHierarchy::applySharedAttributes(VorEntityList* faults) {
    // Parts and instances end here, and so does an assembly without a core node of its own.
    JtNode* own = _type == VorEntity::VorASSEMBLY ? _units->Jtmember() : nullptr;
    if (!own) return;
    quill::PlacedAttributes placing(*own);
    const auto placeShared = [&](_VorHierarchy& holder) {
        for (VorEntity* entity : holder._attributes) {
            if (!isShared(entity)) continue;
            auto* attribute = static_cast<VorAttrib*>(entity);
            // The holder places it, not the assembly, so that override path and properties are
            // looked up for the node that carries the attribute.
            holder.place(*attribute, placing, faults);
        }
    };
    placeShared(*this);
    for (_VorHierarchy* instance : _units->instances()) placeShared(*instance);
    for (const Jt::SharedPtr<JtAttribute>& kept : rare().coreAttributes[0]) {
        markKeptAttribute(*kept);
        placing.add(kept.get());
    }
}

void _VorHierarchy::markKeptAttribute(const JtAttribute& kept) {
    if (kept.isPostV80Content()) quill::markFeatures(quill::attributes81);
    if (kept.isPostV90Content()) quill::markFeatures(quill::textureTypes91);
    if (kept.isPostV93Content()) quill::markFeatures(quill::attributes94);
    if (kept.isPostV103Content()) quill::markFeatures(quill::faceGroupAttributes);
}

// What the original hands down to its occurrences stands on each of them, unless the instance has its own.
void _VorHierarchy::applyInherited(JtNode& coreNode, VorEntityList* faults) {
    const _VorHierarchy* original = cast(static_cast<_VorInstance*>(this)->originalNode());
    if (!original || original->_attributes.size() == 0) return;
    quill::PlacedAttributes placing(coreNode);
    for (VorEntity::TypeID type :
         {VorEntity::VorMATERIAL, VorEntity::VorTEXIMAGE, VorEntity::VorIMAGESTAMP,
          VorEntity::VorINFINITELIGHT, VorEntity::VorPOINTLIGHT, VorEntity::VorSHADEREFFECTS}) {
        // One attribute of its own hides all of that type. An instance with a material, whose
        // original hands down a material and two point lights, gets only the two lights from here.
        if (_attributes.num(type)) continue;
        for (int i = 0; VorAttrib* attribute = original->_attributes.getInherited(i, type); ++i) {
            place(*attribute, placing, faults);
        }
    }
}

void _VorHierarchy::place(VorAttrib& attribute, quill::PlacedAttributes& placing, VorEntityList* faults) {
    if (const JtAttribute* core = _VorAttrib::partOf(&attribute)->getJtAttribute())
        placing.add(*core, coreForFile(attribute, faults));
}

// Other nodes and shapes in the file may share the attribute, and with it the core attribute. Where it leads
// to from here is no business of theirs.
Jt::SharedPtr<JtAttribute> _VorHierarchy::coreForFile(VorAttrib& attribute, VorEntityList* faults) {
    _VorAttrib& part = *_VorAttrib::partOf(&attribute);
    if (!part.getJtAttribute()) return nullptr;
    JtString path;
    // An override path holds for this node alone, so it goes onto a copy, and the core attribute
    // that others share stays as it is.
    if (attribute.isOfType(VorEntity::VorMATERIAL) &&
        quill::impl(static_cast<VorMaterial&>(attribute)).getOverridePath(path, _node)) {
        Jt::SharedPtr<JtAttribute> own = quill::copyForFile(part, &_node, faults);
        own->addProp(Jt::make<JtStringPropAtom>("NGID"), Jt::make<JtStringPropAtom>(path));
        own->setIgnoreFlag(true);
        quill::markFeatures(quill::attributeProperties);
        return own;
    }
    // Clearing has to come before the steps below, or it would take away what they have just added
    // to the same core attribute.
    part.getJtAttribute()->removeAllProps(); // of the last file
    part.applyFieldScopes();
    if (attribute.isOfType(VorEntity::VorIMAGESTAMP))
        applyStamp(static_cast<_VorImageStamp&>(attribute), faults);
    part.applyName();
    part.applyProperties(&_node, faults);
    return part.getJtAttribute();
}

void _VorHierarchy::applyPattern(VorMaterial& material) { quill::impl(material).applyName(); }

void _VorHierarchy::applyStamp(_VorImageStamp& stamp, VorEntityList* faults) {
    // The flag is set before the properties are tried, so it stays set when they fail. A failure
    // is only a warning, and the stamp is still placed.
    stamp.setIgnoreFlag(true);
    if (stamp.applyStampProperties()) {
        quill::markFeatures(quill::attributeProperties);
        return;
    }
    addFault(faults,
             {VorFault::VorIMAGE_STAMP_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
             "Unable to apply VorImageStamp to VorHierarchy node.", &stamp);
}
