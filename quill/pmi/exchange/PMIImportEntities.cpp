/*
 * Makes entities of the stored records and sorts out their properties. readGeneric and
 * readOlderRecords bring a record into shape and pass it to addGeneric, which drops damaged
 * drawings, moves the data into a new entity and adds that to the manager. readProperties then
 * sends each stored property to a layer, a validation value, the reference sets, the deferred
 * references or the property table. Here only readGeneric enters its entities in _generics, the
 * map in which associations look for their owners.
 */
#include <quill/attributes/VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/Faults.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/pmi/VorPMIGlyphSetTable.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/exchange/OlderRecords.h>
#include <quill/pmi/exchange/PMIImport.h>
#include <quill/pmi/exchange/Polylines.h>
#include <quill/pmi/glyphs/Polygons.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/views/SectionPatterns.h>

#include <algorithm>
#include <utility>

// From records to entities. Most properties go into the table as they are; some stand for what the model
// keeps elsewhere.

namespace quill::pmi {
namespace {

using E = VorEntity;

// Before these had codes of their own they were user-defined symbols.
int codeOfSymbol(const Jt::PMIAttrGeneric& record) {
    // A weld note must also refer to a note; with another reference type the name WeldNote leaves
    // it a user-defined symbol.
    if (record.referenceType == endNote && record.typeName == "WeldNote") return codeWeldNote;
    if (record.typeName == "RefCircle") return codeReferenceCircle;
    return record.typeName == "RefCylinder" ? codeReferenceCylinder : codeUserDefinedSymbol;
}

// Hosts follow the offsets and indices that they are handed, without a chance to check them all.
bool dropDamagedDrawings(Jt::PMIAttrGeneric& record) {
    bool dropped = false;
    const auto check = [&](auto& drawing, const std::vector<int>& offsets) {
        // No offsets means no drawing, which is not damage. A damaged one is replaced as a whole,
        // and offsets, being a reference into it, is then empty too.
        if (offsets.empty() || drawing.isSound()) return;
        drawing = {};
        dropped = true;
    };
    check(record.polygon, record.polygon.primIndices);
    check(record.polylines, record.polylines.indices);
    for (Prim2dTextData& text : record.texts) check(text.polylines, text.polylines.primIndices);
    return dropped;
}

} // namespace

void PMIImport::readGeneric(const PMIDataGeneric& source, int index) {
    Jt::PMIAttrGeneric record = source.record();
    if (record.typeCode == codeSpotWeld && record.texts.empty()) {
        post(VorInfo::VorWARN, "TextData of generic PMI spot weld is empty. \n",
             "using the userLabel for the text... \n");
        record.texts.emplace_back().text = record.label;
        if (record.textHeight == 0) record.textHeight = 1;
    }
    if (!record.parentCode) {
        record.parentCode = codePMI;
        record.parentName = "PMI";
    }
    record.displayFlags &= record.FLAT_TO_SCREEN | record.NAME_AS_TEXT | record.NOT_PRIME;
    // Must come before the next line, since codeOfSymbol still reads the reference type that the
    // file gave.
    if (record.typeCode == codeUserDefinedSymbol) record.typeCode = std::uint16_t(codeOfSymbol(record));
    record.referenceType = endGeneric;
    // Without CAD tags the id is the place in the array; with them the tag is decoded for both id
    // and type.
    int id = index;
    if (_core.hasCADTags()) decodePMIIdentifier(_core.GetEntityCADTag(&source), id, record.referenceType);
    // Done before addGeneric, so that its check for damage sees the rebuilt polygon.
    if (_request.retristrip) buildTriStripSetFromPolygonData(record.polygon, false);

    _VorPMIGenericImpl& entity = addGeneric(std::move(record), id);
    // The record has been moved from, so the type is asked of the entity. A second entity with the
    // same id and type stays in the manager, but associations find the first.
    _generics.emplace(std::pair(id, entity.referenceType()), &entity);
    readProperties(source, entity);
}

// Their ids are places in twelve arrays, so no association finds them.
void PMIImport::readOlderRecords() {
    for (int kind = 0; kind < numOlderClasses; ++kind) {
        int index = 0;
        for (const PMI3dData& entity : olderArray(_core, PMIClass(kind))) {
            if (Jt::PMIAttrGeneric record; mapOlderRecord(PMIClass(kind), entity, _core, record))
                addGeneric(std::move(record), index);
            // Counted even when nothing was mapped: if the second of three records yields no
            // entity, the other two still get the ids 0 and 2.
            ++index;
        }
    }
}

_VorPMIGenericImpl& PMIImport::addGeneric(Jt::PMIAttrGeneric record, int id) {
    const VorEntityPtr<VorPMIEntity> handle = newEntity(classOfRecord(record));
    _VorPMIGenericImpl& entity = *genericImpl(handle);
    // Comes before the polylines are loaded and the record is moved, so that a drawing found
    // damaged does not get into the entity.
    if (dropDamagedDrawings(record)) {
        const JtString why = "Damaged visual data of PMI \"" + record.label + "\". Ignoring...";
        post(VorInfo::VorWARN, "VorCADImporter::import( )", lineEnd, why, lineEnd);
        addFault(_request.faults,
                 {VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                 why.utf8().c_str(), &_owner, _owner.name());
    }
    VorPMIGlyphSetTable::_remapFontIndices(record, _core, _glyphRenames);
    // The exchange empties the polylines and properties of the record, so the data moved in below
    // does not hold them a second time.
    entity.polylines = loadPMIPolylineData(std::exchange(record.polylines, {}));
    for (const PMIKeyValue& property : std::exchange(record.properties, {}))
        entity.setProperty(property.key, property.value, property.hidden);
    entity.pmiData() = std::move(record);
    entity.setId(id);
    // The handle ends with this method while callers go on using the reference, so the manager
    // must hold the entity by then.
    _manager->addPMI(*handle);
    return entity;
}

void PMIImport::readProperties(const PMIDataGeneric& source, _VorPMIGenericImpl& entity) {
    VorPMIEntity& handle = *entity.getEntity();
    const bool isAnnotation = handle.isOfSubType(E::VorPMIANNOTATION);
    const bool usesSets = VorEnvironment::testOption(VorEnvironment::VorREFSET_MANAGER_ENABLE, 1);
    // Each property goes to the first place that takes it, so the order counts: one used up by a
    // layer or as a validation value does not reach the table.
    for (const auto& [keyAtom, value] : source.propTableIterator()) {
        const JtString &key = keyAtom->text(), &text = value->text();
        if (joinLayer(key, text, handle)) continue;
        if (isAnnotation && entity.takeValidation(key, text, E::VorPMIANNOTATION)) continue;
        // With the option off, the key of the reference sets is treated like any other. An entry
        // made in _deferred also makes attach send the associations of this entity there.
        if (usesSets && key == referenceSetsKey)
            joinReferenceSets(text, entity);
        else if (DeferredReferences::isReferenceKey(key, entity.type()))
            _deferred[&entity].add(key, text);
        else
            entity.putAtoms(key, resolved(value));
    }
    // Comes last, when the table has received all the properties meant for it.
    findPatterns(entity);
}

void PMIImport::readProperties(const PMIModelView& source, _VorPMIModelViewImpl& view) {
    auto& handle = static_cast<VorPMIModelView&>(*view.getEntity());
    for (const auto& [keyAtom, value] : source.propTableIterator()) {
        const JtString &key = keyAtom->text(), &text = value->text();
        // Null for any other key, and also when no layer manager is in use; the property then goes
        // the way of the others. A text such as "3,5,9" asks for three layers, and those that
        // cannot be had are left out.
        if (VorLayerManager* manager = key == activeLayersKey ? _VorLayerManager::inUse() : nullptr) {
            std::vector<int> numbers;
            parseIntList(text, ",", numbers);
            const VorEntityPtr<VorEntityList> layers = new _VorEntityList;
            for (int number : numbers)
                if (VorLayer* layer = manager->createLayer(number)) layers->append(layer);
            manager->addLayers(&handle, layers);
        } else if (!joinLayer(key, text, handle) && !view.takeValidation(key, text, E::VorPMIMODELVIEW)) {
            view.putAtoms(key, value);
        }
    }
}

bool PMIImport::joinLayer(const JtString& key, const JtString& value, VorPMIEntity& entity) {
    VorLayerManager* manager = isLayerKey(key) ? _VorLayerManager::inUse() : nullptr;
    // Read only after parseInt has succeeded, so it needs no first value.
    int number;
    VorLayer* layer = manager && parseInt(value, number) ? manager->createLayer(number) : nullptr;
    if (layer) layer->add(&entity);
    return layer; // without one, the key is a host's own
}

PMIPropAtomPtr PMIImport::resolved(const PMIPropAtomPtr& value) {
    return _request.resolvePaths ? PathAtom::follow(value, _paths) : value;
}

void PMIImport::joinReferenceSets(const JtString& names, _VorPMIGenericImpl& entity) {
    const _VorReferenceSetManager* manager = _VorReferenceSetManager::instance();
    if (!manager || !_owner.isOfType(E::VorASSEMBLY)) return;
    std::vector<JtString> items;
    // Split first and unescape after: an escaped comma belongs to a name and must not divide it.
    splitEscapedString(names, ',', items);
    for (const JtString& item : items) {
        const auto complain = [&](const JtString& line, const JtString& fault) {
            post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, line, lineEnd);
            addFault(_request.faults,
                     {VorFault::VorREFSET_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                     fault.utf8().c_str(), &_owner, toVorString(item));
        };
        JtString name;
        if (!unescapeString(item, name, escapeEquals | escapeComma))
            complain("Incorrectly formatted reference set value: \"" + item + "\".",
                     "Incorrectly formatted reference set value");
        VorReferenceSet* set = nullptr;
        if (!manager->findByName(&_owner, name, set)) {
            const JtString why =
                "Unable to find reference set referred to by \"QUILL MULICAD REFSET\" property on PMI \"" +
                entity.name() + "\". Ignoring...";
            complain(why, why);
        } else if (entity.getEntity()->isOfSubType(E::VorPMIREFERENCEGEOMETRY)) {
            // Only reference geometry joins the set; for other PMI it is enough that the set
            // exists.
            set->add(entity.getEntity());
        }
    }
}

} // namespace quill::pmi
