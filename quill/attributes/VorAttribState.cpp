/*
 * Holds what attributes have in common behind the public class: the core attribute, the scope, the
 * name and the properties. Name and properties stay on this side until applyName and
 * applyProperties put them on the core attribute for a file; the unapply methods take them off
 * again. Scope changes are counted in scopeChanges, by which attribute lists notice that a
 * remembered search no longer holds. Without a core attribute, the apply and unapply methods still
 * answer 1.
 */
#include <quill/attributes/_VorAttrib.h>

#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/attributes/properties/PropertyWriter.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Faults.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/StringConstants.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>
#include <quill/tarn/graph/attributes/JtAttribute.h>

using namespace quill;

_VorAttrib::_VorAttrib(Jt::SharedPtr<JtAttribute> core, VorAttrib::Scope scope)
    : _core(std::move(core)), _scope(scope) {}
_VorAttrib::~_VorAttrib() = default;

// Null also stands for the two kinds that are turned away here, so a caller has to check the
// result even for an attribute that exists.
_VorAttrib* _VorAttrib::cast(const VorAttrib* attrib) {
    if (!attrib) return nullptr;
    const VorEntity::TypeID type = attrib->typeID();
    return type == VorEntity::VorUNSUPPORTEDATTRIB || type == VorEntity::VorXTMATERIAL ? nullptr
                                                                                       : attrib->part();
}

int _VorAttrib::init(JtAttribute* core) {
    // A null leaves the earlier core attribute in place.
    if (!core) {
        post(VorInfo::VorERROR, "_VorAttrib::init()\n", "NULL attribute detected.\n");
        return 0;
    }
    _core = core;
    return 1;
}

// Two without a core attribute are equal; one with and one without are not.
bool _VorAttrib::equals(const _VorAttrib& other) const {
    // An export leaves marks and properties on one that it has written.
    return _core == other._core || (_core && other._core && _core->hasValuesOf(*other._core));
}

int _VorAttrib::setScope(VorAttrib::Scope scope, VorEntity::TypeID holderType) {
    // As unsigned, a negative scope becomes a large number, so one comparison covers both ends of
    // the range.
    if (unsigned(scope) > VorAttrib::VorINSTANCE || !acceptsScope(scope, holderType)) return 0;
    // Setting the same scope again doesn't count, so lists can keep their remembered searches.
    scopeChanges += _scope != scope;
    _scope = scope;
    return 1;
}

int _VorAttrib::deleteProp(const VorString& key, bool isHidden) {
    const JtString& separator = stringConstantImpl(StringId::SCOPE);
    JtString jtKey = core(key);
    // Visible properties are stored with the separator. "Color" becomes "Color::" here, while a
    // key that already contains it stays as it is. For hidden ones it is the separator that has to
    // go.
    const int at = jtKey.find(separator);
    if (isHidden && at >= 0)
        jtKey.remove(at);
    else if (!isHidden && at < 0)
        jtKey += separator;
    if (_properties.deleteProp(toVorString(jtKey))) return 1;
    post(VorInfo::VorWARN, "VorAttrib::deleteProp()\n", "searchByKey() failed.\n");
    return 0;
}

namespace {

// In the order of the texts in applyPattern, which pairs them by index.
constexpr const char* patternKeys[] = {Jt::CrossHatchUtil::nameKey, Jt::CrossHatchUtil::tableKey};

// A material has the name of its pattern, for the table of its node, and the pattern itself, since it may
// stand on something else.
void applyPattern(JtAttribute& core, const VorMaterial& material) {
    VorCrosshatchPattern* pattern = nullptr;
    // Comes before the check for a pattern, so that a material which has lost its pattern doesn't
    // keep the old one.
    if (core.numProps())
        for (const char* key : patternKeys) core.removeProp(JtString(key)); // of the last file
    if (!material.getPattern(pattern) || !pattern) return;
    const JtString texts[] = {pattern->impl()->name, Jt::CrossHatchUtil::writeCrossHatchPatterns(
                                                         {pattern->impl()->toJtCrossHatchPattern()})};
    for (int i : {0, 1})
        core.addProp(Jt::make<JtStringPropAtom>(patternKeys[i]), Jt::make<JtStringPropAtom>(texts[i]));
    markFeatures(attributeProperties);
}

} // namespace

// With the pattern of a material, which is known by its name too.
int _VorAttrib::applyName() {
    if (!_core) return 1;
    // The cast gives null for anything but a material. The pattern comes before the check of the
    // name, since a material without a name can still have one.
    if (const auto* material = dynamic_cast<const VorMaterial*>(this)) applyPattern(*_core, *material);
    if (_name.empty()) return 1;
    _core->addProp(Jt::jtPropName, Jt::make<JtStringPropAtom>(_name));
    markFeatures(attributeProperties);
    return 1;
}

int _VorAttrib::unapplyName() {
    if (!_core || !_core->numProps()) return 1;
    _core->removeProp(Jt::jtPropName);
    // Taken off without asking for the kind; other attributes have no use for these keys here.
    for (const char* key : patternKeys) _core->removeProp(JtString(key));
    return 1;
}

int _VorAttrib::applyProperties(VorEntity* context, VorEntityList* faults) {
    if (!_core) {
        // The fault goes to the caller's list with its context, and the answer is still 1, so this
        // alone doesn't report failure.
        addFault(faults,
                 {VorFault::VorPROPERTY_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                 "Attribute type error. Skipping...", context);
        post(VorInfo::VorWARN, "VorAttrib::applyProperties()\n", "Attribute type error.\n", "Skipping...\n");
        return 1;
    }
    PropertyWriter writer(*_core);
    // A property without a value for the file is reported with its key and skipped; the others are
    // still written.
    for (VorProperty* property : _properties)
        if (JtPropAtom* value = impl(*property).valueForFile())
            writer.put({Jt::make<JtStringPropAtom>(impl(*property).jtKey()), value});
        else {
            addFault(
                faults,
                {VorFault::VorPROPERTY_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                "Property application error. Skipping...", context, toVorString(impl(*property).jtKey()),
                property);
            post(VorInfo::VorWARN, "VorAttrib::applyProperties()\n", "Property application error.\n",
                 "Skipping...\n");
        }
    // Goes by the properties in the list, even if some of them were skipped.
    if (_properties.numProps() > 0) markFeatures(attributeProperties);
    return 1;
}

int _VorAttrib::unapplyProperties() {
    if (!_core) {
        post(VorInfo::VorWARN, "VorAttrib::unapplyProperties()\n", "Attribute type error.\n",
             "Skipping...\n");
        return 1;
    }
    // Goes through the list as it is now. A property deleted since applyProperties would stay on
    // the core attribute, so the list must not change in between.
    for (VorProperty* property : _properties)
        if (!_core->removeProp(impl(*property).jtKey()))
            post(VorInfo::VorWARN, "VorAttrib::unapplyProperties()\n", "Property application error.\n",
                 "Skipping...\n");
    return 1;
}

bool _VorAttrib::setFinal(bool final) { return _core && _core->setFinal(final); }
bool _VorAttrib::setIgnoreFlag(bool ignore) { return _core && _core->setIgnoreFlag(ignore); }
bool _VorAttrib::getIgnoreFlag(bool& flag) const {
    // Sets the flag and answers with it, so false means either that it is off or that there is no
    // core attribute.
    return flag = _core && (_core->stateFlags() & JtAttribute::s_uIgnoreFlag);
}
