#include <quill/attributes/VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/pmi/VorPMISection.h>
#include <quill/pmi/views/SharedRows.h>

// A section keeps only the names of its patterns; the patterns lie on its node.

using namespace quill;
using namespace quill::pmi;

namespace {

constexpr const char *typeKey = "CLIP_HATCH_TYPE", *byPattern = "GLOBAL", *byMaterial = "MATERIAL";
constexpr const char *patternKey = "CLIP_HATCH_PATTERN", *noMaterialKey = "CLIP_HATCH_NOMATERIAL_DEFAULT";
constexpr const char *spacingKey = "CLIP_HATCH_SPACING", *angleKey = "CLIP_HATCH_ANGLE";

JtString hatchType(const Access& access) {
    VorString type;
    access.table().getKeyValue(typeKey, type);
    return core(type);
}

_VorHierarchy* nodeOf(const Access& access) { return _VorHierarchy::cast(access.holder.entity->ownerNode()); }

bool findPattern(const Access& access, const JtString& key, VorCrosshatchPattern*& pattern) {
    VorString name;
    if (!access.table().getKeyValue(key, name))
        access.say({"{head}Unable to get pattern name.\n", VorInfo::VorDEBUG});
    if (!name.isEmpty() && nodeOf(access)) nodeOf(access)->getCrosshatchPattern(name, pattern);
    return pattern || access.say("{head}Unable to get pattern.\n");
}

bool keepPattern(const Access& access, VorCrosshatchPattern& pattern) {
    return !nodeOf(access) || nodeOf(access)->addCrosshatchPattern(&pattern) ||
           access.say("{name}().\nSupplied pattern conflicts with existing pattern on section owner.\n");
}

VorString nameOf(const VorCrosshatchPattern& pattern) {
    VorString name;
    pattern.getName(name);
    return name;
}

} // namespace

ROW(VorPMISection, CrosshatchMethod, .key = typeKey, .tails = every(dotted),
    .fails = {.get = "{head}Unable to get method.\n",
              .set = "{head}Unable to set the crosshatch method.\n",
              .unset = {"{name}().\nFailed to unset method.\n", VorInfo::VorWARN}})

int VorPMISection::getCrosshatchMethod(VorSectionCrosshatchMethod& method,
                                       VorCrosshatchPattern*& pattern) const {
    Access access = ACCESS(get, VorPMISection, CrosshatchMethod);
    if (access.call) {
        access.call.out("method", method);
        access.call.out("pattern", pattern, Call::Form{.evenOnFailure = true});
    }
    method = SectionCrosshatchMethodNONE;
    pattern = nullptr;
    if (!access.open()) return access.status(0);
    const JtString type = hatchType(access);
    if (type == byMaterial) method = SectionCrosshatchMethodBYMATERIAL;
    if (type == byPattern) method = SectionCrosshatchMethodBYPATTERN;
    if (type.empty()) access.sayFailure();
    return access.status(findPattern(access, type == byMaterial ? noMaterialKey : patternKey, pattern) &&
                         !type.empty());
}

int VorPMISection::setCrosshatchMethod(VorSectionCrosshatchMethod method, VorCrosshatchPattern* pattern,
                                       VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMISection, CrosshatchMethod);
    if (Call& call = access.call) {
        call.in("method", method);
        call.in("pattern", pattern);
        call.in("visibility", visibility);
    }
    if (method == SectionCrosshatchMethodNONE)
        return access.fail("{head}Cannot set method to SectionCrosshatchMethodNONE.\n");
    if (!pattern || !pattern->impl()->hasLines())
        return access.fail("{head}Supplied pattern is not valid.\n");
    if (!access.open() || !keepPattern(access, *pattern)) return access.status(0);
    const bool isGlobal = method == SectionCrosshatchMethodBYPATTERN;
    access.table().setProperty(typeKey, isGlobal ? byPattern : byMaterial, visibility);
    return access.status(
        access.table().setKeyValue(isGlobal ? patternKey : noMaterialKey, nameOf(*pattern), visibility));
}

int VorPMISection::unsetCrosshatchMethod() {
    Access access = ACCESS(unset, VorPMISection, CrosshatchMethod);
    return access.status(access.open() && access.table().unsetKeyValue(typeKey) &&
                         access.table().unsetKeyValue(patternKey));
}

ROW(VorPMISection, CrosshatchDefaultMaterialPattern, .key = "CLIP_HATCH_MATERIAL_DEFAULT",
    .tails = every(dotted),
    .fails = {.get = "{head}Unable to get pattern.\n",
              .set = "{head}Failed to setCrosshatchByPattern.\n",
              .unset = {"{name}().\nFailed to unset value.\n", VorInfo::VorWARN}})

int VorPMISection::getCrosshatchDefaultMaterialPattern(VorCrosshatchPattern*& pattern) const {
    Access access = ACCESS(get, VorPMISection, CrosshatchDefaultMaterialPattern);
    if (access.call) access.call.out("pattern", pattern);
    pattern = nullptr;
    if (!access.open()) return access.status(0);
    const JtString type = hatchType(access);
    if (type.empty()) return access.status(1);
    if (type != byMaterial) return access.fail("{head}Section not set to crosshatch by material.\n");
    return access.status(findPattern(access, access.key(), pattern));
}

int VorPMISection::setCrosshatchDefaultMaterialPattern(VorCrosshatchPattern* pattern,
                                                       VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMISection, CrosshatchDefaultMaterialPattern);
    if (access.call) {
        access.call.in("pattern", pattern);
        access.call.in("visibility", visibility);
    }
    if (!access.open()) return access.status(0);
    if (hatchType(access) != byMaterial)
        return access.fail(
            "{head}Section is not set to crosshatch by material.\nCannot set default material pattern.\n");
    if (!pattern) return access.fail("{head}Invalid pattern supplied. Must be not be NULL.\n");
    if (!pattern->impl()->hasLines())
        return access.fail(
            "{name}().\nSupplied pattern doesn not contain any lines.\nUnable to add pattern.\n");
    return access.status(keepPattern(access, *pattern) &&
                         access.table().setKeyValue(access.key(), nameOf(*pattern), visibility));
}

int VorPMISection::unsetCrosshatchDefaultMaterialPattern() {
    return ACCESS(unset, VorPMISection, CrosshatchDefaultMaterialPattern).unset();
}

ROW(VorPMISection, CrosshatchParameters, .key = spacingKey, .subject = "crosshatch spacing.",
    .tails = every(dotted), .fails = {.unset = unsetWarns})

int VorPMISection::getCrosshatchParameters(double& spacing, double& angle) const {
    Access access = ACCESS(get, VorPMISection, CrosshatchParameters);
    if (access.call) {
        access.call.out("spacing", spacing);
        access.call.out("angle", angle);
    }
    spacing = 1;
    angle = 0;
    if (!access.open()) return access.status(0);
    const bool hasSpacing = access.table().getKeyValue(spacingKey, spacing) || access.sayFailure();
    const bool hasAngle =
        access.table().getKeyValue(angleKey, angle) || access.say("{head}Failed to get crosshatch angle.\n");
    return access.status(hasSpacing && hasAngle);
}

int VorPMISection::setCrosshatchParameters(double spacing, double angle,
                                           VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMISection, CrosshatchParameters);
    if (Call& call = access.call) {
        call.in("spacing", spacing);
        call.in("angle", angle);
        call.in("visibility", visibility);
    }
    return access.status(access.open() && access.table().setKeyValue(spacingKey, spacing, visibility) &&
                         access.table().setKeyValue(angleKey, angle, visibility));
}

int VorPMISection::unsetCrosshatchParameters() {
    Access access = ACCESS(unset, VorPMISection, CrosshatchParameters);
    return access.status(access.open() && access.table().unsetKeyValue(spacingKey) &&
                         access.table().unsetKeyValue(angleKey));
}
