/*
 * Makes one section group out of the plane records that share a group number, and ties sections to
 * the cutting plane symbols they derive from. noteSection collects the planes, so it must have
 * seen them all before readSectionGroups makes the entities. linkDerivedSections comes after that,
 * since it looks up sections, groups and symbols by id. The ids that readSectionGroups leaves in
 * _groupOfPlane and _groupIds let followSectionGroups redirect associations from planes to their
 * group.
 */
#include <quill/core/Message.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/core/text/Numbers.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/exchange/PMIImport.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/views/Normals.h>
#include <quill/pmi/views/SectionPatterns.h>

#include <algorithm>

// A file has a section group as one section for each plane, all with the number of the group.

namespace quill::pmi {
namespace {

// Missing and unreadable numbers both give -1, so a stored -1 counts as missing too.
int numberUnder(const JtString& key, const PMIDataGeneric& record) {
    const PMIPropAtom* value = record.getProperty(key);
    int number = -1;
    return value && parseInt(value->text(), number) ? number : -1;
}

bool planesIntersect(const _VorPMIGenericImpl& group) {
    double n[2][3];
    // A normal that is missing or unreadable gives false, and the two planes then count as
    // parallel.
    for (int i : {0, 1})
        if (const JtString* text = group.lookup(itemKey(normalKey, i));
            !text || !parseDoubles(*text, ',', n[i]))
            return false;
    return clipNormalsIntersect(n[0], n[1]);
}

// The number of planes has the last word.
void checkSectionGroupGeometryType(_VorPMIGenericImpl& group, int planes) {
    const JtString* stored = group.lookup(geometryTypeKey);
    if (stored && planesOfType(*stored) == planes) return;
    const bool wasCorner = stored && *stored == cornerPlanes;
    // Six planes make a box, three a corner, and two depend on their normals. For other numbers,
    // such as four, nothing fits: a stored type then stays, with a warning, and a missing one
    // stays missing.
    const JtString* fitting = planes == 6              ? &boxPlanes
                              : planes == 3            ? &cornerPlanes
                              : planes != 2            ? nullptr
                              : planesIntersect(group) ? &intersectingPlanes
                                                       : &parallelPlanes;
    if (!stored && !fitting)
        post(VorInfo::VorERROR, "No SectionGroup gometryType defined. Unable to infer correct value.");
    else if (!stored)
        post(VorInfo::VorWARN, "No SectionGroup gometryType defined. Setting to: ", *fitting);
    else if (fitting)
        post(VorInfo::VorWARN, "VorPMISectionGroup geometryType incorrect. Setting to ", *fitting, ".");
    if (stored && (!fitting || (wasCorner && planes == 2)))
        post(VorInfo::VorWARN, "Inconsistent VorPMISectionGroup geometryType.");
    // Written last, because the tests above still read the text that stored points to.
    if (fitting) group.setProperty(geometryTypeKey, *fitting, hidden);
}

} // namespace

bool PMIImport::noteSection(const PMIDataGeneric& source, int id) {
    const int number = numberUnder(groupIdKey, source), symbolId = numberUnder(derivesFromKey, source);
    if (number == -1) {
        if (symbolId != -1) _derivedSections.emplace_back(id, symbolId);
        return false;
    }
    SectionGroup& group = _sectionGroups[number];
    group.planes.push_back(&source);
    group.planeIds.push_back(id);
    // The first plane that names a symbol decides for the group: -1, 7, 9 gives 7.
    if (group.symbolId == -1) group.symbolId = symbolId;
    return true;
}

// Without CAD tags every place in an array is somebody's id.
void PMIImport::readSectionGroups() {
    // With a highest id of 4 in the manager and arrays of 10, 2 and 3 records, the search starts
    // after 10. Each id found is where the search for the next group starts.
    int lastId = std::max({_manager->maxPMIId(), int(_core.pmiDataGenericArray().size()),
                           int(_core.pmiDesignGroupArray().size()), int(_core.pmiModelViewArray().size())});
    for (const auto& [number, group] : _sectionGroups) {
        const int id = _core.hasCADTags() ? number : lastId = _manager->freeIdAfter(lastId);
        readSectionGroup(id, group.planes);
        _groupIds.insert(id);
        for (int planeId : group.planeIds) _groupOfPlane[planeId] = id;
        if (group.symbolId != -1) _derivedSections.emplace_back(id, group.symbolId);
    }
}

void PMIImport::readSectionGroup(int id, const Planes& planes) {
    Jt::PMIAttrGeneric record{.label = planes.front()->userLabel(),
                              .typeCode = codeSectionGroup,
                              .typeName = "SectionGroup",
                              .parentCode = codePMI,
                              .parentName = "PMI",
                              .referenceType = endGeneric,
                              .valid = planes.front()->record().valid};
    if (_core.hasCADTags())
        decodePMIIdentifierType(_core.GetEntityCADTag(planes.front()), record.referenceType);
    _VorPMIGenericImpl& group = addGeneric(std::move(record), id);
    // Entered as endGeneric whatever type the tag gave, because redirected associations and
    // linkDerivedSections look for it under that type.
    _generics.emplace(std::pair(id, endGeneric), &group);

    int index = 0;
    for (const PMIDataGeneric* plane : planes) {
        for (const auto& [keyAtom, value] : plane->propTableIterator()) {
            const JtString& key = keyAtom->text();
            if (joinLayer(key, value->text(), *group.getEntity()) || key == groupIdKey) continue;
            // Plane keys are numbered, so the normal of the second plane goes under
            // itemKey(normalKey, 1). Other keys come from the first plane alone, and the geometry
            // type from the first plane with a valid one.
            if (std::ranges::count(planeKeys, key)) {
                group.putAtoms(itemKey(key, index), value);
            } else if (key != geometryTypeKey) {
                if (index == 0) group.putAtoms(key, resolved(value));
            } else if (!group.hasKey(key)) {
                if (planesOfType(value->text()))
                    group.putAtoms(key, value);
                else
                    post(VorInfo::VorWARN, "Invalid geometry type specified for SectionGroup.");
            }
        }
        ++index;
    }
    // By now index is the number of planes, and the normals that may have to be compared are in
    // the table.
    checkSectionGroupGeometryType(group, index);
    findPatterns(group);
}

void PMIImport::linkDerivedSections() {
    for (const auto& [sectionId, symbolId] : _derivedSections) {
        _VorPMIGenericImpl *section = findGeneric(sectionId, endGeneric),
                           *symbol = findGeneric(symbolId, endGeneric);
        if (!section ||
            (section->type() != VorEntity::VorPMISECTION && section->type() != VorEntity::VorPMISECTIONGROUP))
            continue;
        if (symbol && symbol->type() == VorEntity::VorPMICUTTINGPLANESYMBOL)
            section->setDerivesFrom(symbol->getEntity());
        // The key goes even when no cutting plane symbol has the id.
        section->removeKey(derivesFromKey);
    }
}

} // namespace quill::pmi
