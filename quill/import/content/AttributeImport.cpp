/*
 * Moves the attributes of a visited core node onto the entity that was made of it.
 * convertAttributes puts the receiver and the scope into a Holder and offers each attribute to
 * convertAttribute; what that refuses goes to keepAttribute, which hands on the core attribute
 * itself. Both list in Holder::taken what the core shape has to give up, and that is removed in
 * one step after the loop.
 */
#include <quill/import/ImportRun.h>

#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/PlacedAttributes.h>
#include <quill/attributes/VorShaderEffects.h>
#include <quill/attributes/_VorLight.h>
#include <quill/attributes/_VorTransform.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/textures/_VorImageStamp.h>
#include <quill/hierarchy/nodes/NodePatterns.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/graph/attributes/TexImage.h>
#include <quill/tarn/storage/JtPartition.h>

using namespace quill;

// The attributes of a core node: what the interface has a class for is converted, the rest is kept as it is
// for the next file.

namespace {

using Attrib = VorEntityPtr<VorAttrib>;

// Carries over what an attribute has beside its own values: state flags, the final and inhibit
// flags of its fields, and properties. A light set passes itself as core for each of its lights,
// so they all get the same state and properties.
Attrib finished(Attrib made, JtAttribute& core, VorEntityList* faults) {
    if (!core.stateFlags() && !core.fieldFinalFlags() && !core.fieldInhibitFlags() && !core.numProps())
        return made; // as nearly all transforms
    applyAttributeState(&core, _VorAttrib::partOf(made)->getJtAttribute(), made, faults);
    copyCorePropertiesToAttrib(&core, made, faults);
    return made;
}

// What makes a texture a stamp is told by properties that the stamp has as values of its own.
Attrib convertStamp(Jt::TexImage& core, VorEntityList* faults) {
    const VorEntityPtr<_VorImageStamp> stamp = new _VorImageStamp;
    // Works on a clone, because properties are removed below and the texture in the core node has
    // to keep its own.
    const Jt::SharedPtr<Jt::TexImage> own = Jt::SharedPtr<Jt::TexImage>(&core).clone();
    if (!stamp->initFromCore(own.get())) return nullptr;
    // These four go before the copy, or the stamp would have them as ordinary properties, too. The
    // others may only go after it, or nothing would be left to copy.
    for (const char* key : {"Watermark", "Location", "X DPI", "Y DPI"}) own->removeProp(JtString(key));
    copyCorePropertiesToAttrib(own.get(), stamp, faults);
    own->removeAllProps();
    return stamp.get();
}

// Null for a light that is neither infinite nor point; the caller then skips it and goes on with
// the next one of the set.
VorLight* convertLight(const JtLight& core) {
    VorLight* light = nullptr;
    if (const auto* infinite = Jt::as<const JtInfiniteLight>(&core)) {
        VorInfiniteLight* made = VorEntityFactory::createInfiniteLight();
        made->setDirection(infinite->direction().data());
        light = made;
    } else if (const auto* point = Jt::as<const JtPointLight>(&core)) {
        VorPointLight* made = VorEntityFactory::createPointLight();
        made->setPosition(point->position().data());
        made->setAngle(point->angle());
        made->setAttenuation(point->attenuation().data());
        made->setSpotDirection(point->spotDirection().data());
        made->setSpotIntensity(point->spotIntensity());
        light = made;
    } else {
        return nullptr;
    }
    light->setAmbientColor(core.ambientColor().data());
    light->setDiffuseColor(core.diffuseColor().data());
    light->setSpecularColor(core.specularColor().data());
    light->setBrightness(core.brightness());
    // The number is taken over as it is, so the core's coordinate systems and VorLightCoordSys
    // have to agree in their values.
    light->setCoordSys(VorLight::VorLightCoordSys(core.coordSys()));
    return light;
}

VorShaderEffects* convertEffects(const JtShaderEffects& core) {
    VorShaderEffects* effects = VorEntityFactory::createShaderEffects(core.enable());
    effects->setEnvMap(core.envMapChannel(), core.envMapReflectivity());
    effects->setBumpMap(core.bumpMapChannel(),
                        core.tanSpaceBumpMap() ? VorShaderEffects::VorTANGENT_SPACE
                                               : VorShaderEffects::VorOBJECT_SPACE,
                        core.bumpiness());
    effects->setPhongShading(core.phongShading());
    return effects;
}

} // namespace

// The material starts with the inheritance of its fields unset, then takes its values from the
// core and its properties last.
VorEntityPtr<VorMaterial> quill::convertMaterial(Jt::Material& core, VorEntityList* faults) {
    VorEntityPtr<VorMaterial> material =
        VorEntityFactory::createMaterial(VorAttrib::VorFIELD_INHERITANCE_UNSET);
    convertJtMaterial(&core, material, faults);
    copyCorePropertiesToAttrib(&core, material, faults);
    if (impl(*material).hasOverride()) impl(*material).setIgnoreFlag(false); // a part may get it, too
    return material;
}

// Where the attributes of a node go: to the shape that it became, else to the node, else to the node that
// takes its content.
struct ImportRun::Holder {
    VorShape* shape;
    VorHierarchy* node;
    VorAttrib::Scope scope;
    std::vector<const JtAttribute*> taken = {}; // which the core shape gives up

    // With neither a shape nor a node, the attribute is attached nowhere.
    void add(VorAttrib* attrib) const {
        // A transform always belongs to one place, unless it is a shape's.
        const bool isTransform = attrib->isOfType(VorEntity::VorTRANSFORM);
        // A material on a node gets its scope for VorHIERARCHY and a transform on a shape gets it
        // for VorSHAPE, while a transform on a node keeps the scope that it was made with.
        if (!isTransform || shape)
            _VorAttrib::partOf(attrib)->setScope(scope,
                                                 isTransform ? VorEntity::VorSHAPE : VorEntity::VorHIERARCHY);
        if (shape)
            shape->addAttrib(attrib);
        else if (node)
            node->addAttrib(attrib);
    }
};

void ImportRun::convertAttributes(const Visit& visit, bool isPlacedAgain) {
    if (visit.keepsAttributes || visit.node->numAttributes() == 0) return;
    Holder holder{visit.shape, visit.made ? visit.made : visit.current, VorAttrib::VorSHARED};
    if (visit.isA<JtInstance>() || visit.isExactly<JtGroup>()) holder.scope = VorAttrib::VorINSTANCE;
    // A root that was saved alone has its place in its own file. What leads there says where it stands now.
    const bool isPlacedAbove =
        visit.isA<KivMetaDataNode>() && visit.above && visit.above->isA<JtPartition>() && visit.above->parent;
    for (int i = 0; i < visit.node->numAttributes(); ++i) {
        JtAttribute& attribute = *visit.node->attributes()[i];
        // The two flags bar different attributes. A node that is placed again gets only its
        // transforms, and a root with its place above gets all but its transforms; if both hold,
        // nothing is converted.
        if (attribute.isA(JtXform::classTypeID()) ? isPlacedAbove : isPlacedAgain) continue;
        if (!convertAttribute(attribute, holder)) keepAttribute(attribute, holder);
    }
    // Entries are only made when the holder has a shape, so the cast has something to work on
    // here.
    if (!holder.taken.empty())
        removeAttributes(*_VorShape::cast(holder.shape)->getJtShape(), std::move(holder.taken));
}

// False hands the attribute to keepAttribute. True means that it is dealt with, even if nothing
// was added, as for a set whose lights are all of unknown kinds. Attributes with a palette index
// are refused before their type is looked at.
bool ImportRun::convertAttribute(JtAttribute& core, Holder& holder) {
    if (core.paletteIndex() != JtAttribute::noPalette) return false;
    _VorShape* shape = _VorShape::cast(holder.shape);
    if (auto* material = Jt::as<Jt::Material>(&core)) {
        const VorEntityPtr<VorMaterial> made = convertMaterial(*material, _faults);
        VorCrosshatchPattern* pattern = nullptr;
        // A material on a shape shares the pattern that the node already knows under the same
        // name, but only if both are alike: the name alone may stand for different patterns.
        if (!shape)
            impl(*made).leavePatternToNode();
        else if (made->getPattern(pattern) && pattern && holder.node)
            if (VorCrosshatchPattern* known =
                    _VorHierarchy::cast(holder.node)->patterns().find(pattern->impl()->name);
                known && known->impl()->isAlike(*pattern->impl()))
                made->setPattern(known);
        holder.add(made.get());
        if (!shape) noteOverride(*made, holder.node);
    } else if (auto* xform = Jt::as<JtXform>(&core)) {
        // The new transform is built from the matrix alone, so flags and properties have to come
        // through finished().
        holder.add(finished(new _VorTransform(Jt::make<JtXform>(xform->matrix())), core, _faults));
        if (shape) holder.taken.push_back(&core);
    } else if (auto* texture = Jt::as<Jt::TexImage>(&core)) {
        if (!shape && isImageStampTexture(texture)) {
            if (const Attrib stamp = convertStamp(*texture, _faults)) holder.add(stamp);
        } else {
            holder.add(convertJtTexImage(texture, _textures, _faults, holder.scope).get());
            if (shape) holder.taken.push_back(&core);
        }
    } else if (auto* lights = shape ? nullptr : Jt::as<JtLightSet>(&core);
               lights && !lights->isPostV80Content()) {
        // Sets on a shape and those with post-V80 content don't get here: they fall through to the
        // last branch and are kept whole.
        for (int i = 0; i < lights->numLights(); ++i)
            if (VorLight* light = convertLight(*lights->light(i))) holder.add(finished(light, core, _faults));
    } else if (auto* effects = shape ? nullptr : Jt::as<JtShaderEffects>(&core)) {
        holder.add(finished(convertEffects(*effects), core, _faults));
    } else {
        return false;
    }
    return true;
}

// Takes what convertAttribute refused. A line strip set has a place of its own for its line style;
// everything else joins the core attributes of the shape, or of the node with the holder's scope.
void ImportRun::keepAttribute(JtAttribute& core, Holder& holder) {
    if (_VorShape* shape = _VorShape::cast(holder.shape)) {
        auto* lines = dynamic_cast<_VorLineStripSet*>(holder.shape);
        if (auto* style = lines ? Jt::as<JtLineStyle>(&core) : nullptr)
            lines->setJtLineStyle(style);
        else
            shape->addJtAttribute(&core);
        holder.taken.push_back(&core);
    } else if (_VorHierarchy* node = _VorHierarchy::cast(holder.node)) {
        node->addCoreAttribute(&core, holder.scope);
    }
}
