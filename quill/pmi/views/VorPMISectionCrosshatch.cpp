/*
 * Keeps and reads how a section is crosshatched: by one pattern, by material with fallback
 * patterns, and with what line spacing and angle. Its methods reach the section's property table
 * through an Access, which supplies the key and turns results into a status. A pattern can lie in
 * the table as a PatternAtom, which holds the pattern itself, or as a bare name. The setters
 * register a pattern with the owning node before they touch the table, and holdShown then sorts
 * names from held patterns by the hatch type. findPatterns turns names into the node's patterns,
 * and bringPatterns adds held patterns to a node.
 */
#include <quill/attributes/VorCrosshatchPattern.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/NodePatterns.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/pmi/VorPMISection.h>
#include <quill/pmi/views/SectionPatterns.h>
#include <quill/pmi/views/SharedRows.h>

// A section has the names of its patterns in its table, where files have them, and the patterns themselves
// for the day when it moves. Its node knows them by their names.

using namespace quill;
using namespace quill::pmi;

namespace {

// The type key holds one of the two texts beside it. hatchType reads it, and callers take an empty
// result as no method set.
constexpr const char *typeKey = "CLIP_HATCH_TYPE", *byPattern = "GLOBAL", *byMaterial = "MATERIAL";
constexpr const char *patternKey = "CLIP_HATCH_PATTERN", *noMaterialKey = "CLIP_HATCH_NOMATERIAL_DEFAULT";
constexpr const char* defaultKey = "CLIP_HATCH_MATERIAL_DEFAULT";
// holdShown, findPatterns and bringPatterns walk this list, so a further pattern key has to be
// entered here and given its type in isShown.
constexpr const char* patternKeys[] = {patternKey, noMaterialKey, defaultKey};
/// Whether a section that is hatched so has its pattern under that key.
bool isShown(const char* key, const JtString& type) {
    // The keys are compared as pointers, which works because callers pass the entries of
    // patternKeys; an equal text at another address would count as a material key. With type
    // GLOBAL just CLIP_HATCH_PATTERN is shown, with MATERIAL the other two, and with an empty type
    // none.
    return type == (key == patternKey ? byPattern : byMaterial);
}
constexpr const char *spacingKey = "CLIP_HATCH_SPACING", *angleKey = "CLIP_HATCH_ANGLE";

// Null for an entity that is neither a section nor a section group, so the type test has to come
// before the cast. Both callers rely on the null to leave other entities alone.
_VorPMIGenericImpl* sectionOf(_VorPMIEntityImpl& entity) {
    const bool isSection =
        entity.type() == VorEntity::VorPMISECTION || entity.type() == VorEntity::VorPMISECTIONGROUP;
    return isSection ? static_cast<_VorPMIGenericImpl*>(&entity) : nullptr;
}

JtString hatchType(const Access& access) {
    VorString type;
    access.table().getKeyValue(typeKey, type);
    return core(type);
}

// Can be null, for a section without an owner node, so callers test it before they use it.
_VorHierarchy* nodeOf(const Access& access) { return _VorHierarchy::cast(access.holder.entity->ownerNode()); }

/// Null for a bare name.
VorCrosshatchPattern* patternUnder(const _VorPMIPropTableUser& table, const JtString& key) {
    // The cast tells the two kinds of value apart: it succeeds just for an atom that holds a
    // pattern. The result is a bare pointer to what the atom holds.
    const PatternAtom* value = PatternAtom::cast(table.lookupAtom(key));
    return value ? value->pattern.get() : nullptr;
}

// Looks first at the pattern held in the table and asks the node by name only when there is none.
// With an empty name, pattern is left as it came in, so callers set it to null beforehand.
bool findPattern(const Access& access, const JtString& key, VorCrosshatchPattern*& pattern) {
    VorString name;
    if (!access.table().getKeyValue(key, name))
        access.say({"{head}Unable to get pattern name.\n", VorInfo::VorDEBUG});
    if (!name.isEmpty()) pattern = patternUnder(access.table(), key);
    if (!name.isEmpty() && !pattern && nodeOf(access)) nodeOf(access)->getCrosshatchPattern(name, pattern);
    return pattern || access.say("{head}Unable to get pattern.\n");
}

/// The names stay where the section doesn't show them, but the node may give them to other patterns. A
/// section that is hatched as before gets its patterns back.
void holdShown(_VorPMIPropTableUser& table, const _VorHierarchy* node, const JtString& type) {
    // Each key that has a value ends in one of three ways. Not shown by the type, it becomes a
    // bare name; shown and bare, it gets the node's pattern of that name if there is one;
    // otherwise it stays as it is. For GLOBAL, the pattern under CLIP_HATCH_PATTERN is kept or
    // found again and the two material keys drop to names.
    for (const char* key : patternKeys) {
        const PMIPropAtomPtr name = table.atomAt(key);
        if (!name) continue;
        // A pattern that is already held is not looked up again, so the node's pattern of the same
        // name can't replace it.
        const bool isHeld = PatternAtom::cast(name.get());
        if (!isShown(key, type))
            table.putAtoms(key, PatternAtom::toWrite(name));
        else if (VorCrosshatchPattern* const known =
                     isHeld || !node ? nullptr : node->patterns().find(name->text()))
            table.putAtoms(key, new PatternAtom(*known, name->hidden()));
    }
}

// The node is asked first, so a name conflict leaves the table unchanged. Without a node the
// pattern lives in the table alone until bringPatterns hands it to one.
bool setPattern(const Access& access, const JtString& key, VorCrosshatchPattern& pattern, int visibility) {
    if (nodeOf(access) && !nodeOf(access)->addCrosshatchPattern(&pattern))
        return access.say("{name}().\nSupplied pattern conflicts with existing pattern on section owner.\n");
    access.table().putAtoms(key, new PatternAtom(pattern, visibility != visible));
    return true;
}

} // namespace

// The atom's text is the pattern's name, so code that reads the key as text gets the name, while
// PatternAtom::cast gets at the pattern.
PatternAtom::PatternAtom(VorCrosshatchPattern& pattern_, bool hidden)
    : PMIPropAtom(pattern_.impl()->name, hidden), pattern(&pattern_) {}

// Gives a plain atom with the same text, hidden state and flags, but without the pattern. A value
// that holds no pattern comes back as the same pointer, not a copy.
PMIPropAtomPtr PatternAtom::toWrite(const PMIPropAtomPtr& value) {
    return cast(value.get()) ? Jt::make<PMIPropAtom>(value->text(), value->hidden(), value->flags()) : value;
}

// Puts the node's patterns in place of the names that the current type shows. A name the node
// doesn't know stays a bare name, and findPattern can still ask the node for it later.
void quill::pmi::findPatterns(_VorPMIEntityImpl& entity) {
    _VorPMIGenericImpl* section = sectionOf(entity);
    const _VorHierarchy* node = _VorHierarchy::cast(entity.ownerNode());
    for (const char* key : patternKeys) {
        // For other entities, or without a node, this is null for each key and the loop does
        // nothing.
        const PMIPropAtomPtr name = section && node ? section->lookupAtom(key) : nullptr;
        if (!name) continue;
        const JtString* const type = section->lookup(typeKey);
        VorCrosshatchPattern* pattern = nullptr;
        // The hidden state is carried over from the name, since the new atom replaces the old one
        // whole.
        if (type && isShown(key, *type) && node->getCrosshatchPattern(toVorString(name->text()), pattern))
            section->putAtoms(key, new PatternAtom(*pattern, name->hidden()));
    }
}

// Works in two passes: the first checks the held patterns against the node, the second adds them.
// A conflict on the last key therefore returns before the first pattern has been added. Entities
// that aren't sections have nothing to bring and succeed.
bool quill::pmi::bringPatterns(_VorPMIEntityImpl& entity, VorUnitHierarchy& unit) {
    _VorPMIGenericImpl* section = sectionOf(entity);
    if (!section) return true;
    _VorHierarchy& node = *_VorHierarchy::cast(&unit);
    std::vector<VorCrosshatchPattern*> all;
    for (const char* key : patternKeys) {
        VorCrosshatchPattern* const pattern = patternUnder(*section, key);
        if (!pattern) continue;
        const VorCrosshatchPattern* const known = node.patterns().find(pattern->impl()->name);
        // A pattern of the same name that is alike is no conflict. Otherwise the name must be
        // freed on the node, and the move fails when that can't be done.
        if (!(known && known->impl()->isAlike(*pattern->impl())) &&
            !node.freePatternName(pattern->impl()->name)) {
            post(VorInfo::VorERROR, "VorUnitHierarchy::addPMI( ).\n",
                 "Supplied pattern conflicts with existing pattern on section owner.\n");
            return false;
        }
        all.push_back(pattern);
    }
    for (VorCrosshatchPattern* pattern : all) node.makePatterns().add(*pattern);
    return true;
}

// The key and messages shared by the get, set and unset methods below. The unset message carries
// its own severity, a warning.
ROW(VorPMISection, CrosshatchMethod, .key = typeKey, .tails = every(dotted),
    .fails = {.get = "{head}Unable to get method.\n",
              .set = "{head}Unable to set the crosshatch method.\n",
              .unset = {"{name}().\nFailed to unset method.\n", VorInfo::VorWARN}})

int VorPMISection::getCrosshatchMethod(VorSectionCrosshatchMethod& method,
                                       VorCrosshatchPattern*& pattern) const {
    Access access = ACCESS(get, VorPMISection, CrosshatchMethod);
    if (access.call) {
        access.call.out("method", method);
        // The pattern can be found although the method returns 0, when the table has a pattern but
        // no type, so it is recorded on failure too.
        access.call.out("pattern", pattern, Call::Form{.evenOnFailure = true});
    }
    method = SectionCrosshatchMethodNONE;
    pattern = nullptr;
    if (!access.open()) return access.status(0);
    const JtString type = hatchType(access);
    if (type == byMaterial) method = SectionCrosshatchMethodBYMATERIAL;
    if (type == byPattern) method = SectionCrosshatchMethodBYPATTERN;
    if (type.empty()) access.sayFailure();
    // findPattern stands first so that the pattern is looked up even when the type is missing.
    // MATERIAL reads CLIP_HATCH_NOMATERIAL_DEFAULT; GLOBAL, an empty type or an unknown one reads
    // CLIP_HATCH_PATTERN. An unknown type leaves the method at NONE.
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
    // A pattern without lines is refused here, before the node or the table has been touched.
    if (!pattern || !pattern->impl()->hasLines())
        return access.fail("{head}Supplied pattern is not valid.\n");
    const bool isGlobal = method == SectionCrosshatchMethodBYPATTERN;
    if (!access.open() || !setPattern(access, isGlobal ? patternKey : noMaterialKey, *pattern, visibility))
        return access.status(0);
    const char* const type = isGlobal ? byPattern : byMaterial;
    // The new type is passed in because the table still has the old one. Going from GLOBAL to
    // MATERIAL, the given pattern is already under CLIP_HATCH_NOMATERIAL_DEFAULT, the one under
    // CLIP_HATCH_PATTERN becomes a name, and a name under CLIP_HATCH_MATERIAL_DEFAULT is looked up
    // on the node.
    holdShown(access.table(), nodeOf(access), type);
    return access.status(access.table().setProperty(typeKey, type, visibility));
}

int VorPMISection::unsetCrosshatchMethod() {
    Access access = ACCESS(unset, VorPMISection, CrosshatchMethod);
    if (!access.open()) return access.status(0);
    // An empty type shows no key, so held patterns turn into names, and no node is needed as
    // nothing is looked up. The names under the two material keys stay in the table.
    holdShown(access.table(), nullptr, {});
    return access.status(access.table().unsetKeyValue(typeKey) && access.table().unsetKeyValue(patternKey));
}

ROW(VorPMISection, CrosshatchDefaultMaterialPattern, .key = defaultKey, .tails = every(dotted),
    .fails = {.get = "{head}Unable to get pattern.\n",
              .set = "{head}Failed to setCrosshatchByPattern.\n",
              .unset = {"{name}().\nFailed to unset value.\n", VorInfo::VorWARN}})

int VorPMISection::getCrosshatchDefaultMaterialPattern(VorCrosshatchPattern*& pattern) const {
    Access access = ACCESS(get, VorPMISection, CrosshatchDefaultMaterialPattern);
    if (access.call) access.call.out("pattern", pattern);
    pattern = nullptr;
    if (!access.open()) return access.status(0);
    const JtString type = hatchType(access);
    // No hatch method at all is a success with a null pattern, whereas a method other than by
    // material is a failure.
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
    // The default pattern has a meaning only under MATERIAL, so setCrosshatchMethod must have been
    // called with that method first.
    if (hatchType(access) != byMaterial)
        return access.fail(
            "{head}Section is not set to crosshatch by material.\nCannot set default material pattern.\n");
    if (!pattern) return access.fail("{head}Invalid pattern supplied. Must be not be NULL.\n");
    if (!pattern->impl()->hasLines())
        return access.fail(
            "{name}().\nSupplied pattern doesn not contain any lines.\nUnable to add pattern.\n");
    return access.status(setPattern(access, access.key(), *pattern, visibility));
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
    // Set before the table is opened, so a section that can't be opened yields spacing 1 and angle
    // 0.
    spacing = 1;
    angle = 0;
    if (!access.open()) return access.status(0);
    // The two reads are separate statements so that a missing spacing doesn't keep the angle from
    // being read; each failure has its own message.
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
    // The spacing goes first, and the angle is written only if that succeeded.
    return access.status(access.open() && access.table().setKeyValue(spacingKey, spacing, visibility) &&
                         access.table().setKeyValue(angleKey, angle, visibility));
}

int VorPMISection::unsetCrosshatchParameters() {
    Access access = ACCESS(unset, VorPMISection, CrosshatchParameters);
    return access.status(access.open() && access.table().unsetKeyValue(spacingKey) &&
                         access.table().unsetKeyValue(angleKey));
}
