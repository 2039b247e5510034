/*
 * Writes what a node says of itself as properties on its core node: host properties, identifiers,
 * units, CAD properties, crosshatch patterns and the way PMI is sorted. For a unit,
 * applyProperties() writes the shared properties onto the unit's own core node, and
 * applyInstProperties() writes those of an occurrence onto a given instance node. An instance
 * writes both kinds through applyProperties(). Unit words and CAD properties have to be written
 * before reportUnknownUnits(), which searches the finished node for what is missing. Troubles end
 * as warnings in the fault list, and the export goes on.
 */
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/properties/PropertyWriter.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/Faults.h>
#include <quill/core/VorDebug.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/UnitNames.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/nodes/NodePatterns.h>
#include <quill/hierarchy/nodes/OwnKeys.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>

#include <algorithm>
#include <unordered_set>

using quill::addFault;
using quill::FaultKind;
using quill::lineEnd;
using quill::post;

// What a node says of itself goes onto its core node as properties. A failure is reported and the next one
// follows.

namespace {

constexpr FaultKind propertyFault{VorFault::VorPROPERTY_FAULT, VorFault::VorWARNING_SEVERITY,
                                  VorFault::VorEXPORT_CATEGORY};

// Without a filter, only the key of the name is held back. Both writers drop such keys without a
// message.
bool isHeldBack(const JtString& key) {
    if (key == quill::stringConstantImpl(quill::StringId::JT_PROP_NAME)) return true; // the node's own name
    const _VorPropertyFilter* filter = _VorPropertyFilter::instance();
    return filter && filter->holdsBack(key);
}

// Splits a unit's properties in two: those for which this holds are left to applyInstProperties(),
// the rest to applyProperties(). Each skips the other's with a message, so a change here moves
// properties from one node to the other.
bool isOfOccurrence(const _VorProperty& property) {
    return property.visibility() == VorProperty::VorPUBLIC_INSTANCE ||
           property.visibility() == VorProperty::VorHIDDEN_INSTANCE;
}

/// Only assemblies and parts mark what may be read later.
bool put(quill::PropertyWriter& to, const _VorProperty& property, const JtString& key, bool withMark) {
    JtPropAtom* const value = property.valueForFile();
    if (!value) return false;
    to.put(withMark ? KivMetaDataNode::markedProperty(key, value, property.isLateLoaded())
                    : JtPropBase::Prop{Jt::make<JtStringPropAtom>(key), value});
    return true;
}

bool addText(JtPropBase& node, const JtString& key, const JtString& value) {
    return node.addProp(Jt::make<JtStringPropAtom>(key), Jt::make<JtStringPropAtom>(value));
}

/// Files hold words for the units that there are.
void reportUnknownUnits(const _VorUnitHierarchy& units, const JtPropBase& written, VorEntityList* faults) {
    const auto report = [&](const char* kind, int value) {
        const std::string why = std::string("Files have no word for the ") + kind + " unit " +
                                std::to_string(value) + ". It will be unknown.";
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd, why, lineEnd);
        addFault(faults,
                 {VorFault::VorUNITS_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                 why.c_str(), &units.unitNode(), value);
    };
    JtString word;
    if (const int unit = units.getUnitsValue(); unit != VorUNKNOWN && !quill::unitName(unit, word, true))
        report("length", unit);
    using Store = _VorCADPropertyStore;
    const Store* const store =
        _VorDebug::testOption(_VorDebug::VorCAD_PROPERTIES, 1) ? units.cadPropertyStore() : nullptr;
    if (!store) return;
    // Mass and force are judged by the result: the store has a unit, yet its key is not on the
    // written node. propertyKey() also fills in suffix, and a key with a suffix stands in the file
    // with "::" behind it.
    const auto isWritten = [&](unsigned id) {
        bool suffix = false;
        const JtString& key = Store::propertyKey(id, suffix);
        return written.propValue(suffix ? key + "::" : key) != nullptr;
    };
    unsigned unit = 0;
    if (store->getMassUnits(Store::massUnits, unit) && !isWritten(Store::massUnits))
        report("mass", int(unit));
    if (store->getForceUnits(Store::forceUnits, unit) && !isWritten(Store::forceUnits))
        report("force", int(unit));
}

} // namespace

// The table's properties, then the identifiers that other systems know the node by.
template <class F> void _VorHierarchy::forEachProperty(F&& call) const {
    for (const VorProperty* property : _properties) call(quill::impl(*property));
    if (!_rare) return;
    for (const VorEntityPtr<VorProperty>& id : _rare->referenceIds)
        if (id) call(quill::impl(*id));
}

void _VorHierarchy::applyProperties(VorEntityList* faults) {
    const char* const heading = "VorHierarchy::applyProperties()\n";
    KivMetaDataNode* metaData = _units ? _units->Jtmember() : nullptr;
    // A unit writes onto its own core node, an instance onto its core instance. metaData stays
    // null for an instance, and the branches below tell the two apart by that.
    JtNode* destination =
        _units ? metaData : static_cast<JtNode*>(static_cast<_VorInstance*>(this)->coreInstance());
    if (!destination) {
        addFault(faults, propertyFault, "Failed to find the JT node for the Vor node.", &_node);
        post(VorInfo::VorWARN, heading, "Fail to find the JT node for the Vor node.\n");
        return;
    }
    quill::PropertyWriter writer(*destination);
    // Slot 0 belongs to the unit itself and slot 1 to an occurrence. A unit's slot 1 is written by
    // applyInstProperties().
    for (const UnknownProperty& unknown : rare().unknownProperties[_units ? 0 : 1])
        writer.put({unknown.key, unknown.value});
    // The order of the tests matters: a reserved key is reported even if it is also held back, and
    // visibility is asked only for a unit, since an instance takes both kinds. The return ends
    // this property, not the walk.
    forEachProperty([&](const _VorProperty& property) {
        const JtString key = property.jtKey();
        if (isReserved(key)) {
            const JtString text =
                "Property " + key + " has been reserved due to use of the CAD Property API.";
            post(VorInfo::VorWARN, "VorHierarchy::applyProperties()", lineEnd, text, lineEnd, "Skipping...",
                 lineEnd);
            addFault(faults, propertyFault, (text + "Skipping...").utf8().c_str(), &_node);
        } else if (isHeldBack(key)) {
            return;
        } else if (!metaData) {
            put(writer, property, key, false);
        } else if (isOfOccurrence(property)) {
            post(VorInfo::VorWARN, heading, "Skipping non-shared property.\n");
        } else if (!put(writer, property, key, true)) {
            addFault(faults, propertyFault, "Error detected adding property. Skipping...", &_node);
            post(VorInfo::VorWARN, heading, "Error detected adding property.\n", "Skipping...\n");
        }
    });
    // An instance of an assembly writes no table, since the assembly collects the patterns of its
    // instances.
    if (!placesAssembly()) applyCrosshatchPatterns(*destination, faults);
    if (!metaData) return;
    _units->applyUnitProperties(*metaData);
    reportUnknownUnits(*_units, *metaData, faults);
}

// A host's property must not stand in for a value that the node has as a CAD property.
bool _VorHierarchy::isReserved(const JtString& key) const {
    // Nothing is reserved for an instance. For a unit three things must hold: CAD properties are
    // switched on, the key has a counterpart among them, and the store has that counterpart.
    const _VorCADPropertyStore* store = _units ? _units->cadPropertyStore() : nullptr;
    JtString reserved;
    return store && _VorDebug::testOption(_VorDebug::VorCAD_PROPERTIES, 1) &&
           _VorCADPropertyStore::findCadPropertyKey(quill::toVorString(key), reserved) &&
           store->hasProperty(reserved);
}

void _VorHierarchy::applyInstProperties(JtNode* coreInstance, VorEntityList* faults) {
    const char* const heading = "VorHierarchy::applyInstProperties()\n";
    if (!_units) return;
    // The writer exists only when there is a node to write to. Without one the walk still runs, so
    // that each property of the occurrence that is lost gets its own fault.
    std::optional<quill::PropertyWriter> writer;
    if (coreInstance) writer.emplace(*coreInstance);
    forEachProperty([&](const _VorProperty& property) {
        const JtString key = property.jtKey();
        if (isHeldBack(key)) return;
        if (!isOfOccurrence(property)) {
            post(VorInfo::VorWARN, heading, "Skipping shared property.\n");
        } else if (!coreInstance) {
            addFault(faults, propertyFault, "Unknown instance destination. Skipping...", &_node);
            post(VorInfo::VorWARN, heading, "Unknown instance destination.\n", "Skipping...\n");
        } else {
            put(*writer, property, key, false);
        }
    });
    for (const UnknownProperty& unknown : rare().unknownProperties[1]) {
        if (writer) {
            writer->put({unknown.key, unknown.value});
            continue;
        }
        const auto* key = Jt::as<JtStringPropAtom>(unknown.key.get());
        addFault(faults, propertyFault, "Failed adding unknown property.", &_node,
                 key ? quill::toVorString(key->value()) : VorString());
        post(VorInfo::VorWARN, heading, "Failed adding unknown property.\n");
    }
}

// Patterns that the node's materials use come first, the last of them foremost, and are marked.
void _VorHierarchy::applyCrosshatchPatterns(JtNode& coreNode, VorEntityList* faults) {
    // Only a part fills this set, so in an assembly's table no pattern is marked as used by a
    // material, although those of its instances are collected.
    std::unordered_set<JtString> used;
    const auto collect = [&](const _VorHierarchy& holder) {
        for (VorEntity* attribute : holder._attributes) {
            if (!attribute->isOfType(VorEntity::VorMATERIAL)) continue;
            VorCrosshatchPattern* pattern = nullptr;
            static_cast<VorMaterial*>(attribute)->getPattern(pattern);
            if (!pattern) continue;
            makePatterns().add(*pattern); // the material may have got it while it stood elsewhere too
            if (_type == VorEntity::VorPART) used.insert(pattern->impl()->name);
        }
    };
    collect(*this);
    if (_type == VorEntity::VorASSEMBLY)
        for (const _VorHierarchy* instance : _units->instances()) collect(*instance);
    Jt::SharedPtrVec<Jt::CrossHatchPattern> table, others;
    for (const VorCrosshatchPattern* pattern : patterns().all()) {
        const Jt::SharedPtr<Jt::CrossHatchPattern> core = pattern->impl()->toJtCrossHatchPattern();
        core->usedByMaterial = used.contains(core->name);
        (core->usedByMaterial ? table : others).push_back(core);
    }
    // With patterns A, B, C and D, of which B and D are used, the table holds B, D, is turned to
    // D, B, and then gets the others: D, B, A, C.
    std::reverse(table.begin(), table.end());
    for (const auto& core : others) table.push_back(core);
    if (table.empty()) return;
    // An exception costs only the table: it becomes a fault, and the properties written before
    // stay.
    try {
        const JtString text = Jt::CrossHatchUtil::writeCrossHatchPatterns(table);
        if (!text.empty()) addText(coreNode, "MATERIAL_HATCH_PATTERN_TABLE", text);
    } catch (const Jt::StdException&) {
        const JtString why = "Unable to export crosshatch patterns for " + nameText() + ".";
        addFault(faults,
                 {VorFault::VorMATERIAL_PATTERN_FAULT, VorFault::VorWARNING_SEVERITY,
                  VorFault::VorEXPORT_CATEGORY},
                 ("Invalid crosshatch patterns. " + why).utf8().c_str(), &_node);
        post(VorInfo::VorWARN, "VorCADExporter::exportJT( ).\n", "Invalid crosshatch patterns.\n", why, "\n");
    }
}

void _VorUnitHierarchy::applyUnitProperties(KivMetaDataNode& coreNode) {
    JtString unit;
    quill::unitName(_unitsValue, unit, true);
    coreNode.addProp(Jt::jtPropMeasurementUnits, Jt::make<JtStringPropAtom>(unit));
    // exportCADProperties() writes to _coreNode and not to the argument. Both must be the same
    // node, or the report on units will not find the keys.
    if (_VorDebug::testOption(_VorDebug::VorCAD_PROPERTIES, 1)) exportCADProperties();
    if (_pmiView) applyPMIView(coreNode);
}

namespace {

struct GroupingWord {
    VorUnitHierarchy::VorPMISortGrouping grouping;
    const char* text;
};
// Read in both directions: parsePMISortGrouping() turns text into a value, applyPMIView() a value
// into text. A grouping without a row here would be read back as custom.
constexpr GroupingWord groupingWords[] = {
    {VorUnitHierarchy::VorPMI_SORT_ASSEMBLY_STRUCTURE, "AssemblyStructure"},
    {VorUnitHierarchy::VorPMI_SORT_PART_NAME, "PartName"},
    {VorUnitHierarchy::VorPMI_SORT_PMI_TYPE, "PMIType"},
};

} // namespace

VorUnitHierarchy::VorPMISortGrouping quill::parsePMISortGrouping(const JtString& text, VorString& custom) {
    // Empty text is unset, not custom. "PartName" gives VorPMI_SORT_PART_NAME, while "Colour"
    // matches no row, gives VorPMI_SORT_CUSTOM and is handed out in custom, which is otherwise
    // left alone.
    if (text.empty()) return VorUnitHierarchy::VorPMI_SORT_UNSET;
    for (const GroupingWord& word : groupingWords)
        if (text == word.text) return word.grouping;
    custom = toVorString(text);
    return VorUnitHierarchy::VorPMI_SORT_CUSTOM;
}

void _VorUnitHierarchy::applyPMIView(KivMetaDataNode& coreNode) const {
    const PMIView& view = *_pmiView;
    const auto add = [&](const JtString& key, const JtString& value) {
        addText(coreNode, key, value);
        quill::markFeatures(quill::pmi100);
    };
    // A method without a direction, or the reverse, writes nothing. Any method other than
    // alphabetic counts as alphanumeric and any direction other than ascending as descending, so a
    // text is for instance "Alphabetic Descending".
    if (view.method && view.direction) {
        const JtString method =
            view.method == VorUnitHierarchy::VorPMI_SORT_ALPHABETIC ? "Alphabetic" : "AlphaNumeric";
        const char* direction =
            view.direction == VorUnitHierarchy::VorPMI_SORT_ASCENDING ? " Ascending" : " Descending";
        add("PMISortMethod", method + direction);
    }
    int rank = 0;
    for (const PMIView::Grouping& grouping : view.groupings) {
        // The first unset grouping ends the list, so the keys count from 1 without gaps: part
        // name, then PMI type, gives PMISortGrouping1 with "PartName" and PMISortGrouping2 with
        // "PMIType".
        if (grouping.kind == VorUnitHierarchy::VorPMI_SORT_UNSET) break;
        JtString text = quill::core(grouping.custom);
        for (const GroupingWord& word : groupingWords)
            if (word.grouping == grouping.kind) text = word.text;
        add(JtString("PMISortGrouping" + std::to_string(++rank)), text);
    }
    if (!view.excludedTypes.empty()) {
        std::string types;
        // Types 3 and 7 become "3 7": the blank goes before each number but the first.
        for (int type : view.excludedTypes) types += (types.empty() ? "" : " ") + std::to_string(type);
        add("PMIToExclude", JtString(types));
    }
}

int _VorUnitHierarchy::exportCADProperties() {
    if (_cadProperties && _coreNode) _cadProperties->writeProperties(*_coreNode);
    return 1;
}
