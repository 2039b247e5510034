/*
 * Turns PMI entities into the file's generic records and fills the property table of each. The
 * record is added to the core first; the table that comes back then takes the entity's entries,
 * its sub-entities, its reference keys and, for sections, some derived keys. A section group goes
 * another way: it becomes one section record for each plane, all tied by the group's id, and the
 * new ids are kept in _sectionGroups. Display settings and layers that can't be written for
 * sub-entities and folders end in a warning, and the export goes on.
 */
#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/pmi/VorPMIGlyphSetTable.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/exchange/PMIExport.h>
#include <quill/pmi/exchange/Polylines.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/views/PMIMulticadData.h>
#include <quill/pmi/views/SectionPatterns.h>

#include <algorithm>
#include <tuple>

// From generic entities to records.

namespace quill::pmi {
namespace {

using E = VorEntity;
constexpr auto warning = VorFault::VorWARNING_SEVERITY;

// Gathers the format features that one record needs and marks them in a single call. The polylines
// must already be in the record, or their flags, styles and indices are missed.
void markGenericVersionFeatures(const Jt::PMIAttrGeneric& record) {
    constexpr std::uint64_t colours = Jt::PMI_RGB | Jt::PMI_RGBA;
    const Jt::PMIPolylineData& lines = record.polylines;
    std::uint64_t features = 0;
    for (const Prim2dTextData& text : record.texts) {
        if (text.flags & Jt::PMI_IDENTIFIERS) features |= pmi107;
        if (text.flags & (colours | 0x1011)) features |= pmi102;
    }
    // At most one feature comes from these flags: identifiers go before colours, and a flag of
    // neither kind still asks for pmi100.
    if (lines.flags)
        features |= lines.flags & Jt::PMI_IDENTIFIERS               ? pmi107
                    : lines.flags & (colours | Jt::PMI_BYTE_COLUMN) ? pmi102
                                                                    : pmi100;
    // Looks at the version content as well as at this record, because any of these features makes
    // the separate mark for styles above 8 needless.
    const bool is106 = (versionContent.features() | features) & (advancedPrimitives | hybridXt | pmi107);
    if (!is106 && std::ranges::any_of(lines.bytes, [](int style) { return style > 8; }))
        features |= lineStyles106;
    if (record.polygon.flags & Jt::PMI_IDENTIFIERS) features |= pmi107;
    // 32767 is the largest signed 16-bit number. Testing the last index alone relies on the
    // indices ascending.
    if (!lines.indices.empty() && lines.indices.back() > 32767) features |= pmi100;
    if (record.typeCode == codeReferenceCylinder) features |= pmiGlyphs;
    if (features) markFeatures(features);
}

bool isOnLayer(VorPMIEntity& entity) {
    return _VorLayerManager::isEnabled() &&
           !_VorLayerManager::instance()->findLayersContainingEntity(&entity).empty();
}

/// Spacing, angle and direction in one text; empty without an axis under that key.
JtString hatchOf(const _VorPMIGenericImpl& section, const JtString& key) {
    double x, y, z;
    if (!section.hasKey(key) || !section.getKeyValue(key, x, y, z)) return {};
    // Spacing and angle have one name for the whole entity, while the axis key may be that of one
    // plane. With neither set and an axis of 0, 0, 1 the numbers are 1, 0, 0, 0, 1.
    const auto number = [&](const char* name, double standard) {
        double value = 0;
        return section.hasKey(name) && section.getKeyValue(name, value) ? value : standard;
    };
    return formatDoubles({number("CLIP_HATCH_SPACING", 1), number("CLIP_HATCH_ANGLE", 0), x, y, z});
}

/// Whether a host has set any.
bool hasDisplaySettings(const _VorPMIGenericImpl& entity) {
    // A fresh entity of the same type and id is the yardstick, so defaults that come with the type
    // don't count as settings.
    const VorEntityPtr<VorPMIEntity> plain = newEntity(entity.type());
    genericImpl(plain)->initNameAndId(entity.id());
    const auto settings = [](const Jt::PMIAttrGeneric& record) {
        return std::tie(record.displayFlags, record.valid, record.textHeight, record.frame);
    };
    return settings(entity.pmiData()) != settings(genericImpl(plain)->pmiData());
}

// True for keys that writeSectionGroup handles plane by plane. The bracket matters: a key that
// only begins like one of planeKeys and goes on with another character stays in the shared table.
bool isOfOnePlane(const JtString& key) {
    return key == hatchKey || std::ranges::any_of(planeKeys, [&](const JtString& list) {
               return beginsWith(key, list) && key[list.size()] == '[';
           });
}

} // namespace

// Works on a copy of the record, so what is filled in for the file stays out of the entity.
// Polylines go into the copy before the features are marked, and the record is added before there
// is a table to write to.
void PMIExport::writeGeneric(_VorPMIGenericImpl& entity) {
    if (entity.type() == E::VorPMISECTIONGROUP) return writeSectionGroup(entity);
    Jt::PMIAttrGeneric record = entity.pmiData();
    VorPMIGlyphSetTable::_registerTextFonts(record, _core, _faults, &_owner);
    record.polylines = exportVisualPolylineData(entity.polylines);
    markGenericVersionFeatures(record);
    PMIPropData* to = addGeneric(record, idOf(entity), _nodeId, entity.getEntity());
    if (!to) return;

    // MulticadKeys takes the entity's place as the source of entries; the handle is still the real
    // one, since layers and reference sets are looked up by it.
    if (entity.getEntity()->isOfSubType(E::VorPMIREFERENCEGEOMETRY))
        writeTable(MulticadKeys(entity), *entity.getEntity(), *to);
    else
        writeTable(entity, *entity.getEntity(), *to);
    entity.storeSubEntities(*to, [this](const auto& record) { return destinationText(record); });
    tellWhatSubEntitiesLose(entity);
    writeReferenceKeys(entity, *to);
    if (const _VorCADPropertyStore* store = entity.getValidationStore(false))
        for (const auto& [key, value] : store->annotationProperties()) put(*to, key, value, false);
    if (entity.type() != E::VorPMISECTION) return;
    if (const int symbol = symbolInStep(entity); symbol != -1)
        put(*to, derivesFromKey, formatInt(symbol), true);
    if (const JtString hatch = hatchOf(entity, axisKey); !hatch.empty()) put(*to, hatchKey, hatch, false);
}

// A file keeps only the properties of sub-entities.
void PMIExport::tellWhatSubEntitiesLose(const _VorPMIGenericImpl& entity) const {
    for (const auto& sub : entity.subEntities()) {
        const _VorPMIGenericImpl& item = *genericImpl(sub);
        const auto tell = [&](const char* what) {
            fault(VorFault::VorPMI_FAULT, warning, what, sub, entity.id());
            post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, what, lineEnd);
        };
        // A drawn sub-entity gets the first warning alone. The layer is checked apart from that,
        // so one sub-entity can bring two warnings.
        if (isDrawn(item))
            tell("What is drawn for a sub-entity of PMI can't be written.");
        else if (hasDisplaySettings(item))
            tell("How a sub-entity of PMI is to be shown can't be written.");
        if (isOnLayer(*sub)) tell("The layer of a sub-entity of PMI can't be written.");
    }
}

// Their records have no properties.
void PMIExport::tellWhatFoldersLose() const {
    for (const auto kind : {_VorPMIEntityImpl::folder, _VorPMIEntityImpl::container})
        for (const _VorPMIEntityImpl* folder : _manager.entities(kind))
            if (isOnLayer(*folder->getEntity()))
                report({folder, "The layer of a PMI folder can't be written."});
}

// With the layer and the reference sets that the entity is in now, whatever its table remembers.
void PMIExport::writeTable(const _VorPMIPropTableUser& table, VorPMIEntity& handle, PMIPropData& to,
                           bool (*skip)(const JtString& key)) const {
    std::vector<VorLayer*> layers;
    if (_VorLayerManager::isEnabled())
        layers = _VorLayerManager::instance()->findLayersContainingEntity(&handle);
    // Remembered layer keys give way only if the entity lies in a layer now, as a current one is
    // put below. Without a layer they are written as they stand.
    for (const auto& [key, value] : table.entries())
        if (!(skip && skip(key->text())) && (layers.empty() || !isLayerKey(key->text()))) {
            noteIfMissing(key->text(), value);
            to.addProperty(key, PatternAtom::toWrite(value));
        }

    const bool isGeometry = handle.isOfSubType(E::VorPMIREFERENCEGEOMETRY);
    // Of several layers, the first one found is written.
    if (!layers.empty())
        put(to, isGeometry ? multicadLayerKey : layerKey, formatInt(impl(*layers.front()).id()), isGeometry);
    if (const JtString sets = isGeometry ? referenceSetNames(handle, &_owner) : JtString(); !sets.empty())
        put(to, referenceSetsKey, sets, true);
}

// Sections

/// The id of the symbol that a section derives from; -1 when there is none, or when they have drifted apart.
int PMIExport::symbolInStep(const _VorPMIGenericImpl& section) const {
    // Having no cutting plane symbol is ordinary and brings no warning. A group needs as many
    // planes as its symbol: 3 against 2 gives -1 and a warning. A single section accepts a symbol
    // with 0 or 1 planes. A symbol that this manager doesn't hold fails in both cases.
    const _VorPMIGenericImpl* symbol = genericImpl(section.derivesFrom());
    if (!symbol || symbol->type() != E::VorPMICUTTINGPLANESYMBOL) return -1;
    const int planes = symbol->countItems("ConstraintPlane");
    if (_manager.holds(*symbol) &&
        (section.type() == E::VorPMISECTIONGROUP ? planes == section.countItems(positionKey) : planes < 2))
        return idOf(*symbol);
    const std::string
        what = "Details of VorPMISection derived from VorPMICuttingPlaneSymbol no longer in synch.",
        so = "Not persisting relationship to file.";
    fault(VorFault::VorPMI_FAULT, warning, what + so, section.getEntity(), {});
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( ).\n", what, "\n", so, "\n");
    return -1;
}

// False means that the group must not be written. A correction changes the group itself, so this
// has to run before the group's table is written, which then carries the new type.
bool PMIExport::settleGeometryType(_VorPMIGenericImpl& group, int planes) const {
    const JtString* stored = group.lookup(geometryTypeKey);
    const JtString& type = stored && planesOfType(*stored) ? *stored : boxPlanes;
    if (planesOfType(type) == planes) return true;
    const bool canCorrect = planes == 2 || planes == 6;
    // Six planes become a box. Two planes become parallel if the type was a box, stored or assumed
    // for want of a known one, and intersecting otherwise. For other counts the value goes unused.
    const JtString& fitting = planes == 6         ? boxPlanes
                              : type == boxPlanes ? parallelPlanes
                                                  : intersectingPlanes;
    const std::string message =
        canCorrect ? "Invalid geometryType for Section Group. Correcting to \"" + fitting.utf8() + "\""
                   : "Incorrect number of clipping planes for Section Group. Skipping output.";
    fault(VorFault::VorPMI_FAULT, warning, message, group.getEntity(), group.id());
    post(canCorrect ? VorInfo::VorWARN : VorInfo::VorERROR, message, lineEnd);
    if (canCorrect) group.setProperty(geometryTypeKey, fitting, hidden);
    return canCorrect;
}

// One section for each plane, under an id that only the file has
void PMIExport::writeSectionGroup(_VorPMIGenericImpl& group) {
    const int planes = group.countItems(positionKey);
    if (!settleGeometryType(group, planes)) return;
    const int id = idOf(group), symbol = symbolInStep(group);
    std::vector<int> ids;
    for (int i = 0; i < planes; ++i) {
        Jt::PMIAttrGeneric record;
        typeRecord(record, E::VorPMISECTION, ids.emplace_back(newId()));
        record.label = group.name();
        record.valid = group.pmiData().valid;
        PMIPropData* to = addGeneric(record, ids.back(), _hierarchyId, group.getEntity());
        if (!to) return;

        const JtString hatch = hatchOf(group, itemKey(axisKey, i));
        // Values lose their index here: what the group has under itemKey(key, 1) goes to the
        // second section under the plain key. An axis that gave no hatch is left out.
        for (const JtString& key : planeKeys)
            if (const PMIPropAtom* value = group.lookupAtom(itemKey(key, i));
                value && (key != axisKey || !hatch.empty()))
                to->addProperty(sharedKey(key), value);
        put(*to, groupIdKey, formatInt(id), true);
        if (!hatch.empty()) put(*to, hatchKey, hatch, false);
        if (symbol != -1) put(*to, derivesFromKey, formatInt(symbol), true);
        // Everything else in the group's table is repeated in each section, without the keys
        // already written for this plane.
        writeTable(group, *group.getEntity(), *to, isOfOnePlane);
    }
    _sectionGroups.emplace(id, std::move(ids));
}

} // namespace quill::pmi
