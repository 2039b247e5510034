/*
 * Carries values, state flags and keyed properties from core attributes to interface attributes,
 * and builds the core copy that goes to a file. convertJtMaterial sets the values first and ends
 * in applyAttributeState, which handles flags and field inheritance. copyCorePropertiesToAttrib
 * sends a property either to a setter of its own or through createPropertyFromAtoms. copyForFile
 * works the other way: it puts a clone under the attribute for a while and then restores the
 * attribute's own. Dates also touch the feature flags of the shared versionContent.
 */
#include <quill/attributes/CoreAttributes.h>

#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Faults.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/StringConstants.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>
#include <quill/tarn/graph/attributes/Material.h>

using namespace quill;

namespace {

constexpr FaultKind notCreated{VorFault::VorATTRIB_CREATE_FAULT, VorFault::VorWARNING_SEVERITY,
                               VorFault::VorIMPORT_CATEGORY};
constexpr FaultKind badOverride{VorFault::VorOVERRIDE_MATERIAL_FAULT, VorFault::VorWARNING_SEVERITY,
                                VorFault::VorIMPORT_CATEGORY};

// Null for a null attribute as well as for another type, so callers use the result both as the
// test and as the pointer. The type test has to come before the static_cast.
_VorMaterial* asMaterial(VorAttrib* attrib) {
    return attrib && attrib->isOfType(VorEntity::VorMATERIAL) ? static_cast<_VorMaterial*>(attrib) : nullptr;
}

// A value that is no string only posts a message. A string the material refuses is also recorded
// as a fault, with the refused text.
void setOverride(_VorMaterial& material, const JtPropAtom* value, VorEntityList* faults) {
    const auto* path = Jt::as<const JtStringPropAtom>(value);
    if (!path) {
        post(VorInfo::VorWARN, "'NGID' property has unsupported data type.", lineEnd, "Skipping...", lineEnd);
    } else if (!material.setOverridePath(path->value())) {
        post(VorInfo::VorWARN, "Invalid format of NGID Material override: ", path->value(), lineEnd);
        addFault(faults, badOverride, "Invalid format of NGID Material override.", &material,
                 toVorString(path->value()));
    }
}

// With a value of another type the material keeps the pattern name it had.
void setPatternName(_VorMaterial& material, const JtPropAtom* value) {
    if (const auto* name = Jt::as<const JtStringPropAtom>(value))
        material.setPatternName(name->value());
    else
        post(VorInfo::VorWARN, "'MATERIAL_HATCH_PATTERN_NAME' property has unsupported data type.", lineEnd,
             "Skipping...", lineEnd);
}

// A damaged one leaves the name, by which a node may know it.
void setPattern(_VorMaterial& material, const JtPropAtom* value) {
    const auto* text = Jt::as<const JtStringPropAtom>(value);
    // Stays empty when the value is no string and when the reader throws, so the size test below
    // catches both cases.
    Jt::SharedPtrVec<Jt::CrossHatchPattern> found;
    try {
        if (text) found = Jt::CrossHatchUtil::readCrossHatchPatterns(text->value());
    } catch (const Jt::StdException&) {
    }
    // Exactly one pattern is accepted: a text with none or with two gets the message. The size
    // test must stay first, since front() needs an element.
    if (found.size() != 1 ||
        !material.setPattern(VorEntityPtr(_VorCrosshatchPattern::fromJtCrossHatchPattern(*found.front()))))
        post(VorInfo::VorWARN, "VorCADImporter::import( ).\n", "Invalid crosshatch pattern of a material.\n");
}

// The length is tested first so that neither index falls below zero. "Date::" passes, "Material:"
// does not, and a bare "::" does.
bool endsInScope(const JtString& key) {
    const int length = key.size();
    return length >= 2 && key[length - 1] == ':' && key[length - 2] == ':';
}

VorProperty* createDate(const VorString& key, const KivDatePropAtom& date, bool lateLoad, bool isVisible) {
    // Read before createDateProperty runs, so that the lines below take back only a flag that was
    // not set earlier. A flag that was there before stays.
    const std::uint64_t before = versionContent.features() & utcDates;
    VorProperty* property = createDateProperty(key, date.year(), date.month(), date.day(), date.hour(),
                                               date.minute(), date.second(), lateLoad, isVisible,
                                               date.utcOffset() != noUtcOffset, date.utcOffset());
    // The date of the translation is written anew each time; an old one must not ask for a newer version.
    if (!before && (key == "Translation Date" || key == "Translation Date::"))
        versionContent.unsetFeatureFlag(utcDates);
    return property;
}

} // namespace

VorProperty* quill::createPropertyFromAtoms(const JtPropAtom* key, const JtPropAtom* value, bool isVisible) {
    const auto* keyText = Jt::as<const JtStringPropAtom>(key);
    if (!keyText || !value) return nullptr;
    // A key that is not valid is accepted only as late loaded, and then key and value must both
    // carry that bit: the masks are joined by &, so one missing bit gives zero and the result is
    // null. A valid key skips the test.
    const bool lateLoad = !key->isValid();
    if (lateLoad && !(key->state() & value->state() & JtPropAtom::s_uLateLoad)) return nullptr;
    JtString itsKey = keyText->value(); // a host's key may end in a colon of its own: "Material:"
    // Only a visible key loses its "::", as in "Date::" to "Date". A hidden one is passed on
    // unchanged, which is why createDate compares its key with both spellings.
    if (isVisible && endsInScope(itsKey)) itsKey.remove(itsKey.size() - 2);
    const VorString name = toVorString(itsKey);
    // The type of the atom picks the overload of the factory. A date goes through createDate
    // instead, to keep its offset from UTC and the feature flag right.
    if (const auto* text = Jt::as<const JtStringPropAtom>(value))
        return VorEntityFactory::createProperty(name, toVorString(text->value()), lateLoad, isVisible);
    if (const auto* number = Jt::as<const JtInt32PropAtom>(value))
        return VorEntityFactory::createProperty(name, number->value(), lateLoad, isVisible);
    if (const auto* number = Jt::as<const JtFloat32PropAtom>(value))
        return VorEntityFactory::createProperty(name, number->value(), lateLoad, isVisible);
    if (const auto* date = Jt::as<const KivDatePropAtom>(value))
        return createDate(name, *date, lateLoad, isVisible);
    return nullptr;
}

// Takes the visibility from the key itself, before the other overload strips the ending. A key
// that is no string gives null here.
VorProperty* quill::createPropertyFromAtoms(const JtPropAtom* key, const JtPropAtom* value) {
    const auto* keyText = Jt::as<const JtStringPropAtom>(key);
    return keyText ? createPropertyFromAtoms(key, value, endsInScope(keyText->value())) : nullptr;
}

bool quill::applyAttributeState(const JtAttribute* source, JtAttribute* destination, VorAttrib* attrib,
                                VorEntityList* faults) {
    if (!source || !destination || !attrib) return false;
    // These flags are only carried over when they differ from the plain state: a flag already set
    // on the destination is not cleared by a source without it. The palette index, in contrast, is
    // overwritten.
    if (source->stateFlags() & JtAttribute::s_uIgnoreFlag) destination->setIgnoreFlag(true);
    if (source->stateFlags() & JtAttribute::s_uForceAccumFlag) destination->setForceAccum(true);
    if (source->stateFlags() & JtAttribute::s_uDynamicFlag) destination->setDynamicFlag(true);
    if (!source->isPersistable()) destination->setPersistable(false);
    destination->setPaletteIndex(source->paletteIndex());

    _VorMaterial* material = asMaterial(attrib);
    for (int field = 0; field < source->numFields(); ++field) {
        const bool inhibited = source->isInhibited(field), final = source->isFieldFinal(field);
        // Inhibit wins over final. A field with both gets the message and the fault, then ends as
        // suppressed in a material, or with only its inhibit flag set in another attribute.
        if (inhibited && final) {
            const char* both =
                "Both inhibit and final flags of an attribute are set for a given field. Ignoring "
                "final flag.";
            post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, both, lineEnd);
            addFault(faults, notCreated, both, attrib);
        }
        if (material) {
            // A material takes the meaning of its fields through its own setter, and a field with
            // neither flag is set back to UNSET. For other attributes such a field is left as it
            // is.
            material->setFieldInheritance(unsigned(field), inhibited
                                                               ? VorAttrib::VorFIELD_INHERITANCE_SUPPRESS
                                                           : final ? VorAttrib::VorFIELD_INHERITANCE_FINALIZE
                                                                   : VorAttrib::VorFIELD_INHERITANCE_UNSET);
        } else if (inhibited) {
            destination->setInhibit(field, true);
        } else if (final) {
            destination->setFieldFinal(field, true);
        }
    }
    return true;
}

bool quill::convertJtMaterial(Jt::Material* core, VorMaterial* material, VorEntityList* faults) {
    if (!core || !material) return false;
    // The setters must not touch the inheritance of the fields, because applyAttributeState sets
    // it for all of them at the end from the flags of the core material.
    constexpr auto same = VorAttrib::VorFIELD_INHERITANCE_NOCHANGE;
    material->setAmbientColor(core->ambientColor().data(), same);
    material->setDiffuseColor(core->diffuseColor().data(), same, same);
    material->setSpecularColor(core->specularColor().data(), same);
    material->setEmissionColor(core->emissionColor().data(), same);
    material->setShininess(core->shininess());
    material->setBumpiness(core->bumpiness(), same);
    material->setReflectivity(core->reflectivity(), same);
    impl(*material).setOverrideVertexColors(core->overrideVertexColors());
    if (core->isStdMaterial()) impl(*material).material()->setStdMaterial(core->stdMaterial());
    // Both sides of the material are needed: the flags and the palette index go to its core
    // attribute, the field inheritance to the material.
    return applyAttributeState(core, impl(*material).material(), material, faults);
}

bool quill::copyCorePropertiesToAttrib(JtAttribute* core, VorAttrib* attrib, VorEntityList* faults) {
    if (!core || !attrib) return false;
    // Null unless both sides are materials. The three material keys below are then treated like
    // any other key and become ordinary properties.
    _VorMaterial* material = Jt::as<Jt::Material>(core) ? asMaterial(attrib) : nullptr;
    for (const JtPropBase::Prop& prop : core->props()) {
        const auto* key = Jt::as<const JtStringPropAtom>(prop.key.get());
        if (!key) continue;
        const auto* text = Jt::as<const JtStringPropAtom>(prop.value.get());
        // A name whose value is no string ends here too: it is dropped and does not become a
        // property.
        if (key->value() == stringConstantImpl(StringId::JT_PROP_NAME)) {
            if (text) attrib->setName(toVorString(text->value()));
        } else if (material && key->value() == "NGID") {
            setOverride(*material, prop.value.get(), faults);
        } else if (material && key->value() == Jt::CrossHatchUtil::nameKey) {
            setPatternName(*material, prop.value.get());
        } else if (material && key->value() == Jt::CrossHatchUtil::tableKey) {
            setPattern(*material, prop.value.get());
        } else if (VorProperty* property = createPropertyFromAtoms(key, prop.value.get())) {
            attrib->addProp(property);
        }
    }
    return true;
}

Jt::SharedPtr<JtAttribute> quill::copyForFile(_VorAttrib& attrib, VorEntity* context, VorEntityList* faults) {
    // Has to run before the clone is taken, so that whatever it sets in the core attribute is in
    // the copy too.
    attrib.applyFieldScopes();
    // Puts the attribute's own core back on every way out, also when applyProperties throws. The
    // shared pointer keeps that core alive while the attribute works on the copy.
    const struct PutBack {
        _VorAttrib& attrib;
        Jt::SharedPtr<JtAttribute> own;
        ~PutBack() { attrib.init(own.get()); }
    } afterwards{attrib, attrib.getJtAttribute()};
    const Jt::SharedPtr<JtAttribute> copy = afterwards.own.clone();
    // applyName and applyProperties write to the copy anew, so it must not start with the
    // properties of the original.
    copy->removeAllProps();
    attrib.init(copy.get());
    attrib.applyName();
    attrib.applyProperties(context, faults);
    return copy;
}
