/*
 * Turns the wires of a part's B-rep into records of their name, visibility, style, layer, colour
 * and further properties. A first pass counts how many wires with a curve share each id and notes
 * the ids that have data. Only then can the second pass choose the wires that need a record, since
 * a later wire may decide it for an earlier one. A chosen wire with a negative id is reported as a
 * fault and gets no record.
 */
#include <quill/export/precise/WireRecords.h>

#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/Faults.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/store/Codes.h>
#include <quill/pmi/store/Keys.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/views/PMIMulticadData.h>

#include <array>
#include <unordered_map>
#include <unordered_set>

namespace quill {
namespace {

using namespace pmi;

// The text holds 17 numbers: four colours of four components each, then the shininess. A number is
// known only by its place, so the order is fixed.
JtString colourText(const VorMaterial& material) {
    using Getter = int (VorMaterial::*)(float*&) const;
    constexpr Getter getters[] = {&VorMaterial::getAmbientColor, &VorMaterial::getDiffuseColor,
                                  &VorMaterial::getSpecularColor, &VorMaterial::getEmissionColor};
    std::vector<double> values;
    for (Getter get : getters) {
        // Null again for each getter, so that a colour which is not given becomes four zeros and
        // the numbers after it keep their places.
        float* colour = nullptr;
        (material.*get)(colour);
        for (int i = 0; i < 4; ++i) values.push_back(colour ? colour[i] : 0);
        VorEntityFactory::deleteMemory(colour);
    }
    float shininess = 0;
    material.getShininess(shininess);
    values.push_back(shininess);
    return formatFixed(values, ',');
}

// Puts in only what departs from the defaults, so a plain wire gives an empty list.
std::vector<PMIKeyValue> propertiesOf(_VorWire& wire) {
    std::vector<PMIKeyValue> out;
    const auto put = [&](const JtString& key, const JtString& value) { out.push_back({key, value, true}); };
    if (!wire.name.isEmpty()) put(multicad::nameKey, core(wire.name));
    if (!wire.visible) put(multicad::visibilityKey, "FALSE");
    if (wire.referenceGeometry) put(multicad::referenceGeometryKey, "TRUE");
    if (wire.customWidth > 0) put(multicad::customWidthKey, formatFixed(wire.customWidth));
    const bool isCentred = wire.type == VorWire::VorCENTER_DASHED; // older readers get its nearest kin
    if (isCentred) put(multicad::centerlineKey, "VorCENTER_DASHED");
    // Type and width share one key, so either of them alone writes both: type 0 with width 3 gives
    // 0,3.
    if (wire.type || wire.width)
        put(multicad::drawStyleKey,
            formatKey("%d,%d", int(isCentred ? VorWire::VorCENTER_DASHED_DASHED : wire.type),
                      int(wire.width)));
    // Stays at -1 if the wire gives no layer, whereas layer 0 is a real one and is written.
    int layer = -1;
    wire.getLayer(layer);
    if (layer >= 0) put(multicad::numberedLayerKey, formatInt(layer));
    if (wire.material) put(multicad::colourKey, colourText(*wire.material));
    exportMulticadProperties(std::vector<VorProperty*>(wire.properties.begin(), wire.properties.end()), out);
    if (const JtString sets = referenceSetNames(wire); !sets.empty()) {
        // Has to run after exportMulticadProperties, which may have brought in an old pair under
        // this key. If the wire is in no set now, such a pair stays.
        std::erase_if(out,
                      [](const PMIKeyValue& pair) { return pair.key == referenceSetsKey; }); // its old ones
        put(referenceSetsKey, sets);
    }
    return out;
}

// A curve without core geometry counts as absent too.
bool isInFile(VorWire& wire) {
    VorXYZCurve* curve = nullptr;
    return wire.getCurve(curve) && coreOf(curve);
}

} // namespace

std::vector<WireRecord> wireRecordsOf(VorPart& part, VorEntityList* faults) {
    std::vector<WireRecord> records;
    VorBrep* brep = nullptr;
    if (!part.getBrep(brep) || impl(*brep).wires().size() == 0) return records;
    memoryProfile("VOR CADExporter - Before set wire multiCAD PMI");
    const _VorBrep::Wires& wires = impl(*brep).wires();

    // A record finds its wire by the id. Wires that share one are told apart by their order, so each of them
    // needs a record as soon as one does.
    std::unordered_map<int, int> sharing;
    // Holds ids and not wires, so one wire with data speaks for all that share its id.
    std::unordered_set<int> recorded;
    for (VorWire& wire : wires) {
        // Adds 1 only for a wire with a curve, so that the others don't make an id look shared.
        sharing[impl(wire).id] += isInFile(wire);
        if (impl(wire).hasMultiCADData()) recorded.insert(impl(wire).id);
    }
    for (int i = 0; i < wires.size(); ++i) {
        _VorWire& wire = impl(*wires.at(i));
        // If wires with the ids 7, 7 and 9 all have curves and only the second has data, both with
        // 7 get a record and the one with 9 gets none.
        const bool shares = wire.id >= 0 && sharing[wire.id] > 1 && recorded.contains(wire.id);
        // Among wires that share an id, one without a curve is skipped even if it has data, as its
        // record would upset the order of the others.
        if (shares ? !isInFile(wire) : !wire.hasMultiCADData()) continue;
        if (wire.id < 0) { // nothing would lead to it
            addFault(
                faults,
                {VorFault::VorWIREFRAME_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                "Could not create MultiCAD property for this wireframe.", &part, i);
            post(VorInfo::VorWARN, "Could not create MultiCAD property\n", "for this wireframe\n");
        } else if (std::vector<PMIKeyValue> properties = propertiesOf(wire); shares || !properties.empty()) {
            // A sharing wire with nothing to tell still needs its place in the order, so its
            // record gets one pair with an empty value.
            if (properties.empty()) properties.push_back({multicad::propertyTypesKey, "", true});
            records.push_back({wire.id,
                               {.label = core(wire.name),
                                .typeCode = codeReferenceGeometry,
                                .typeName = wireRecordName,
                                .parentCode = codePMI,
                                .parentName = "PMI",
                                .referenceType = endWireRecord,
                                .displayField = 1,
                                .displayKind = 1,
                                .properties = std::move(properties)}});
        }
    }
    memoryProfile("VOR CADExporter - After set wire multiCAD PMI");
    return records;
}

} // namespace quill
