/*
 * Matches the wires of a brep with records kept among the PMI of their node and copies what the
 * records say onto the wires. recordsOfWires first collects the records by wire id, following the
 * associations that lead from a record to a wire. readWireRecords then walks the wires, takes the
 * next record for the id of each and hands it to _readMultiCADProperties, which sorts its entries
 * by key. The collected records are plain pointers into the unpacked PMI data, which therefore has
 * to stay alive until the last wire is done. A wire that fails is reported, and the others go on.
 */
#include <quill/import/precise/WireRecords.h>

#include <quill/attributes/VorProperty.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/Faults.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/core/environment/ExportState.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/Numbers.h>
#include <quill/import/structure/ReferenceSetImport.h>
#include <quill/pmi/VorPMIGlyphSetTable.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/exchange/StringConverter.h>
#include <quill/pmi/store/Codes.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/views/PMIMulticadData.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <limits>
#include <unordered_map>

namespace quill {
namespace {

using namespace pmi;
using Records = std::unordered_map<int, std::deque<const PMIDataGeneric*>>;
constexpr FaultKind notRead{VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY,
                            VorFault::VorIMPORT_CATEGORY};

// Other writers put units and the like behind their numbers.
int leadingInt(const JtString& text) {
    // Text without a number gives 0, "12 mm" gives 12, and a value beyond the range of int ends at
    // its limit: "3000000000" gives 2147483647.
    return int(std::clamp<long long>(std::strtoll(text.utf8().c_str(), nullptr, 10),
                                     std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

float leadingFloat(const JtString& text) {
    // strtof takes its decimal sign from the current locale, so this has to be in place before the
    // call.
    const NumericLocaleGuard guard;
    return std::strtof(text.utf8().c_str(), nullptr);
}

/// By the id of the wire, which several may have: then in their order. Null for an association that leads to
/// no record.
Records recordsOfWires(const PMIDataManager& core, VorEntity* context, VorEntityList* faults) {
    memoryProfile("VOR CADImporter - Before get wire multiCAD PMI");
    // Records by their own id, needed only to resolve the sources of the associations below.
    std::unordered_map<int, const PMIDataGeneric*> byId;
    Records byWire;
    int index = 0;
    for (const PMIDataGeneric& record : core.pmiDataGenericArray()) {
        // The index counts all generic records, also those that the next line skips, as it serves
        // as the id when the data has no CAD tags. Otherwise the decoded tag replaces it.
        int id = index++;
        if (!isWireRecord(record, core)) continue;
        if (!core.hasCADTags() || decodeGeometryIdentifier(core.GetEntityCADTag(&record), id, true)) {
            // With equal ids the first record stays, since emplace doesn't overwrite.
            byId.emplace(id, &record);
        } else {
            post(VorInfo::VorWARN, "VorCADImporter::_buildBrep\n", "Unable to get PMI CAD Tag\n");
            addFault(faults, notRead, "Unable to get wire multiCAD PMI CAD Tag.", context);
        }
    }
    memoryProfile("VOR CADImporter - After get wire multiCAD PMI");
    memoryProfile("VOR CADImporter - Before get wire multiCAD PMI association");
    const auto read = [&](PMITypedID end, bool packed, int& id) {
        JtCADTag tag;
        // A direct id is used as it is. Any other has to be looked up as a CAD tag and decoded,
        // and an association with an end that can't be decoded is passed over.
        id = core.GetIdFromTypedId(end);
        return core.isDirectPMITypedID(end) ||
               (core.GetCADTagFromTypedID(end, tag) && decodeGeometryIdentifier(tag, id, packed));
    };
    // The source is the record and the destination the wire. An unknown record id makes byId yield
    // null, which is kept on purpose: the wire is then reported instead of silently going without.
    for (const PMIAssociation& link : core.pmiAssociationArray())
        if (int record, wire; link.reason == reasonOfWire && link.destination.id.type == PMI_WIRE &&
                              read(link.source.id, true, record) && read(link.destination.id, false, wire))
            byWire[wire].push_back(byId[record]);
    memoryProfile("VOR CADImporter - After get wire multiCAD PMI association");
    return byWire;
}

void takeColours(VorWire& wire, const JtString& text) {
    // Four numbers each for ambient, diffuse, specular and emission, at 0, 4, 8 and 12, then the
    // shininess at 16. If they can't be parsed the wire keeps the material it has.
    double numbers[17];
    if (!parseDoubles(text, ',', numbers)) return;
    float v[17];
    std::ranges::transform(numbers, v, [](double number) { return float(number); });
    constexpr auto asItIs = VorAttrib::VorFIELD_INHERITANCE_NOCHANGE;
    const VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    material->setAmbientColor(v, asItIs);
    material->setDiffuseColor(v + 4, asItIs, asItIs);
    material->setSpecularColor(v + 8, asItIs);
    material->setEmissionColor(v + 12, asItIs);
    material->setShininess(v[16]);
    wire.setMaterial(material);
}

void takeDrawStyle(VorWire& wire, const PMIDataGeneric& record) {
    const PMIPropAtom *style = record.getProperty(multicad::drawStyleKey),
                      *centre = record.getProperty(multicad::centerlineKey),
                      *custom = record.getProperty(multicad::customWidthKey);
    // The text holds type and width with a comma between them: "2,3" gives type 2 and width 3.
    // Without a comma nothing is set.
    const int comma = style ? style->text().find(JtString::Unit(',')) : -1;
    if (comma < 0) return;
    auto type = VorWire::lineType(leadingInt(style->text()));
    const auto width = VorWire::lineWidth(leadingInt(style->text().part(comma + 1)));
    // The type number alone doesn't tell these two centre lines apart, so the extra property
    // decides.
    if (type == VorWire::VorCENTER_DASHED_DASHED && centre && centre->text() == "VorCENTER_DASHED")
        type = VorWire::VorCENTER_DASHED;
    // A type and width that are both zero leave the wire as it is. -1 stands for no custom width.
    if (type || width) wire.setDrawStyle(type, width, custom ? leadingFloat(custom->text()) : -1);
}

VorProperty* dateProperty(const VorString& name, const JtString& text) {
    std::vector<int> d;
    // Exactly seven whole numbers are needed. With any other count the result is null and
    // takeProperty adds nothing.
    if (!parseIntList(text, ",", d) || d.size() != 7) return nullptr;
    return VorEntityFactory::createProperty(name, short(d[0]), short(d[1]), short(d[2]), short(d[3]),
                                            short(d[4]), short(d[5]), 1, 1, d[6]);
}

void takeProperty(VorWire& wire, const JtString& key, const JtString& text, int type) {
    const VorString name = toVorString(key);
    // Types other than date, int and float are kept as strings.
    const VorEntityPtr<VorProperty> property =
        type == VorProperty::VorDATE    ? dateProperty(name, text)
        : type == VorProperty::VorINT   ? VorEntityFactory::createProperty(name, leadingInt(text))
        : type == VorProperty::VorFLOAT ? VorEntityFactory::createProperty(name, leadingFloat(text))
                                        : VorEntityFactory::createProperty(name, toVorString(text));
    if (property) wire.addProp(property);
}

bool _readMultiCADProperties(VorWire& wire, const PMIDataGeneric& record, ReferenceSetImport& sets,
                             const VorEntity* part) {
    if (record.numProperties() == 0) {
        post(VorInfo::VorWARN, "Could not create MultiCAD properties\n", "for this wire\n");
        return false;
    }
    const PMIPropAtom* list = record.getProperty(multicad::propertyTypesKey);
    // An absent list is parsed as an empty text.
    const auto types = parseCustomPropertyTypes(list ? list->text() : JtString());
    for (const auto& [keyAtom, value] : record.propTableIterator()) {
        const JtString &key = keyAtom->text(), &text = value->text();
        if (key == multicad::nameKey) {
            wire.setName(toVorString(text));
        } else if (key == multicad::visibilityKey) {
            // The presence of the key is enough here and for reference geometry: the text is not
            // looked at.
            wire.setVisibility(0);
        } else if (key == multicad::referenceGeometryKey) {
            wire.setReferenceGeom(1);
        } else if (key == multicad::numberedLayerKey) {
            wire.setLayer(leadingInt(text));
        } else if (key == multicad::colourKey) {
            takeColours(wire, text);
        } else if (key == referenceSetsKey) {
            // A text that the sets don't accept is not lost but kept as a string property under
            // the same key.
            if (!sets.addWire(wire, text, part)) takeProperty(wire, key, text, VorProperty::VorSTRING);
        } else if (const auto type = types.find(key); type != types.end()) {
            // Ordinary properties are taken only when the list of types names them. Other keys are
            // dropped without a message.
            takeProperty(wire, key, text, type->second);
        }
    }
    // Stands outside the loop because it combines up to three entries, whatever their order in the
    // table.
    takeDrawStyle(wire, record);
    return true;
}

} // namespace

bool readWireRecords(KivMetaDataNode& node, _VorBrep& brep, ReferenceSetImport& sets, VorEntity* context,
                     VorEntityList* faults) {
    if (!node.havePMI()) return true;
    memoryProfile("VOR CADImporter - Before process wire multiCAD PMI");
    const Jt::HeavyData data = node.pmiData(); // the unpacked form goes with this copy
    // The converter is in force only during this statement, which is where the strings are
    // unpacked.
    if (const StringConverterScope converter(pmiStringConverters.onImport, faults); !data.ensure())
        return false;
    VorPMIGlyphSetTable::_registerPMIFonts(); // reading has taken their names
    Records records = recordsOfWires(static_cast<const PMIDataManager&>(*data.value()), context, faults);
    memoryProfile("VOR CADImporter - After process wire multiCAD PMI");

    memoryProfile("VOR CADImporter - Before set wire multiCAD PMI");
    for (VorWire& wire : brep.wires()) {
        // Wires with a negative id can't be matched and are skipped without a fault, like those
        // that have no record.
        const int id = impl(wire).id;
        const auto found = id < 0 ? records.end() : records.find(id);
        if (found == records.end()) continue;
        const PMIDataGeneric* const record = found->second.front();
        // Wires that share an id take its records in turn, and the last record stays for any that
        // follow. With records A and B and three such wires, they get A, B and B.
        if (found->second.size() > 1) found->second.pop_front();
        // Arrives at the messages below for a null record as well as for one without properties.
        if (record && _readMultiCADProperties(wire, *record, sets, context)) continue;
        post(VorInfo::VorWARN, "Could not add MultiCAD properties for Edge = ", id, lineEnd);
        addFault(faults, notRead, "Could not add MultiCAD properties for wireframe edge.", context, id);
    }
    memoryProfile("VOR CADImporter - After set wire multiCAD PMI");
    return true;
}

} // namespace quill
