/*
 * Writes the legends of a simulation as a JSON array and makes them again from one. Writing walks
 * the manager's steps and their arrays, puts the local legends under the GUID of their array, and
 * picks up the global legend on the way. Reading creates each legend in the manager first and then
 * puts it on its array; one that finds no place there is destroyed again. The steps and arrays
 * named by the document must have been read before, since ResultsRead is how their numbers and
 * GUIDs are resolved. The global legend is placed last, after all local ones.
 */
#include <quill/cae/documents/Documents.h>

#include <quill/cae/model/Reports.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <string_view>
#include <tuple>

namespace quill {
namespace {

using LegendData = _VorCaeResultQuantityStepLegend;
using ArrayData = _VorCaeResultQuantityArray;

// Used both ways, by wordOf when writing and by JsonMembers::word when reading. A word that is not
// here is reported and read as 0.
constexpr Word<VorCaeManager::Scale> scales[] = {{LegendData::VorCAE_SCALE_LINEAR, "Linear"},
                                                 {LegendData::VorCAE_SCALE_CUSTOM, "Customized"}};
// The two keys differ in the case of one letter. Writing uses the first; reading prefers it and
// falls back on the second.
constexpr const char* customValuesKey = "Customized Internal Values";
constexpr const char* olderCustomValuesKey = "Customized internal Values";

// Writing

JSONObject globalEntry(const LegendData& legend, const VorString& title) {
    // The title is the manager's and not the legend's, and readGlobalLegend puts it back there.
    // The point size goes out as a double and is made an int again by truncated.
    return jsonObject({{"Title", jsonText(title)},
                       {"Color Ramp", jsonNumbers(legend.colorRamp)},
                       {"Deformation Scale Factor", legend.deformScaleFactor},
                       {"Arrow Scale Factor", legend.arrowScaleFactor},
                       {"Point Size", double(legend.pointSize)}});
}

JSONObject localEntry(const LegendData& legend) {
    JSONObject entry = jsonObject(
        {{"Scale", wordOf(scales, legend.scale, "")}, {"Color Ramp", jsonNumbers(legend.colorRamp)}});
    // Limits of 0 and 0 are left out, and a reader takes 0 for a missing one without a report. If
    // either differs from 0 both are written: 0 to 100 gives Min 0 and Max 100.
    if (legend.min != 0 || legend.max != 0) {
        entry.addMember("Min", legend.min);
        entry.addMember("Max", legend.max);
    }
    if (!legend.customValues.empty()) entry.addMember(customValuesKey, jsonNumbers(legend.customValues));
    return entry;
}

/// Null for a legend that the document has a place for. One that it can't hold must not cost all others.
const char* faultOf(const LegendData& legend) {
    // std::isfinite is overloaded and can't be passed by name, so the lambda settles on double.
    // NaN fails it as well as infinity. One such number would make storeDocument fail for the
    // whole document.
    const auto isFinite = [](double number) { return std::isfinite(number); };
    // The description becomes a member name in the array's object, where "GUID" is taken by the
    // name of the field. The global legend is not stored under its description, so it is exempt.
    if (!legend.global && legend.description == "GUID")
        return "A legend described as \"GUID\" cannot be written.  Skipping...";
    if (!std::ranges::all_of(
            std::array{legend.min, legend.max, legend.deformScaleFactor, legend.arrowScaleFactor},
            isFinite) ||
        !std::ranges::all_of(legend.customValues, isFinite))
        return "A legend with an infinite number cannot be written.  Skipping...";
    return nullptr;
}

/// The local legends stand beside the GUID, each under its description.
JSONObject arrayEntry(const _VorCaeResultStep::Entry& held, const std::string& guid,
                      const LegendData*& global, VorEntityList* faults) {
    JSONObject entry = jsonObject({{"GUID", guid}});
    // Both else branches belong to the inner if, so a legend with a fault is reported and goes
    // nowhere. The global one is handed out through the reference and written once for the
    // document; an array that has no other legend still gets an entry with its GUID alone.
    for (const LegendData* legend : held.legends)
        if (const char* fault = faultOf(*legend))
            report(faults, {"VorCADExporter::exportJt( )", VorFault::VorCAE_INVALID_LEGEND_DATA}, fault);
        else if (legend->global)
            global = legend;
        else
            entry.addMember(utf8(legend->description), localEntry(*legend));
    return entry;
}

// Reading. A bad member is reported and has its default.

/// Every part repeats all legends, which is no clash.
bool holdsEqual(const _VorCaeResultStep& step, const ArrayData& array, const LegendData& legend) {
    // The tuple holds references, so nothing is copied. The scale factors and the point size are
    // left out because a local entry in the document doesn't have them.
    const auto says = [](const LegendData& each) {
        return std::tie(each.global, each.description, each.scale, each.colorRamp, each.customValues,
                        each.min, each.max);
    };
    const auto* entry = entityAt(step.entries(), indexOf(step.entries(), &array));
    // The legend is looked up by description, which is unique within an array. One with the same
    // description and other contents is not equal, and goes on to be added like a new one.
    const LegendData* held =
        entry ? entityAt(entry->legends, entry->legends.find(core(legend.description))) : nullptr;
    return held && says(*held) == says(legend);
}

// Reads one document. It keeps references to the manager and to the results, so both must outlive
// it, and carries the global legend from the element where it is made to the end of the document.
class LegendReader {
  public:
    LegendReader(_VorCaeManager& manager, const ResultsRead& results, VorEntityList* faults)
        : _manager(manager), _results(results), _faults(faults) {}

    void read(const JSONValue& document) {
        // This and the check of each item only report. itemsOf and JsonMembers then find nothing
        // in a wrong kind, so no early return is needed.
        if (document.kind() != JSONValue::tArray) reportStepLegendProblem("");
        for (const JSONValue& item : itemsOf(document)) {
            const JsonMembers element(item);
            if (item.kind() != JSONValue::tObject) reportStepLegendProblem("");
            if (element.has("GlobalLegend") && !readGlobalLegend(element["GlobalLegend"]))
                reportGlobalLegendProblem("");
            if (!element.has("ResultLegend")) continue;
            // The element was wrapped without a Report, so get is silent and the problem is
            // reported here, under the name that stands for all step legends.
            if (!element.get("ResultLegend", JSONValue::tArray)) reportStepLegendProblem("ResultLegend");
            for (const JSONValue& step : itemsOf(element["ResultLegend"])) readStep(JsonMembers(step));
        }
        // The document has the global legend before the local ones, so this can't be done inside
        // the loop. When each array already has a legend without a description, the new one is
        // taken out of the manager again.
        if (_global && !hangGlobalLegend()) {
            _manager.legends.destroy(_global);
            reportGlobalLegendProblem("");
        }
    }

  private:
    // False when there is no object or no legend could be made; read then reports it as a whole.
    // Bad members are reported by name and don't end the attempt: a missing point size counts as
    // 0, a missing factor as 1.
    bool readGlobalLegend(const JSONValue& object) {
        if (object.kind() != JSONValue::tObject) return false;
        const JsonMembers entry(object, [this](const char* key) { reportGlobalLegendProblem(key); });
        // A title that the manager already has is kept, so the first one read stays. It is set
        // even if the legend then can't be made.
        if (const auto title = entry.text("Title"); title && _manager.title.isEmpty())
            _manager.title = *title;
        const std::vector<double> ramp = entry.numbers("Color Ramp");
        const int pointSize = truncated(entry.number("Point Size").value_or(0));
        const double deformation = entry.number("Deformation Scale Factor").value_or(1);
        const double arrows = entry.number("Arrow Scale Factor").value_or(1);
        auto* legend = _manager.createCaeResultQuantityStepGlobalLegend(ramp.data(), countOf(ramp),
                                                                        deformation, arrows, pointSize);
        if (legend) _global = static_cast<LegendData*>(legend);
        return legend;
    }

    // The file doesn't say where it hung, and any array keeps it for the next file. It has no description, so
    // it waits for the local legends: one without a description would find its place taken. The first arrays
    // of the steps are asked before all others.
    bool hangGlobalLegend() const {
        // With steps of 2 and 3 arrays, the first round asks array 0 of each step, and the second
        // all 5. The std::min keeps a step without arrays from being indexed.
        for (const std::size_t most : {std::size_t(1), SIZE_MAX})
            for (const auto& step : _manager.steps)
                for (std::size_t i = 0; i < std::min(most, step->entries().size()); ++i) {
                    _VorCaeResultStep::Entry& entry = *step->entries()[i];
                    if (entry.legends.contains(JtString())) continue;
                    // The manager owns the legends, so emptying the list drops pointers and no
                    // legends. They are copied out beforehand and follow the global one in their
                    // old order.
                    const std::vector<LegendData*> others(entry.legends.begin(), entry.legends.end());
                    entry.legends.clear();
                    step->append(entry, *_global); // the first of them
                    for (LegendData* legend : others) entry.legends.push_back(legend);
                    return true;
                }
        return false;
    }

    void readStep(const JsonMembers& entry) {
        // A missing number and one without a step end in the same report. Numbers arrive as
        // doubles, so 2.0 has to become 2 before the lookup.
        const auto number = entry.number("Step");
        const auto step = number ? _results.steps.find(truncated(*number)) : _results.steps.end();
        if (step == _results.steps.end()) return reportStepLegendProblem("");
        // Arrays that can't be found are passed over silently as long as another one of the step
        // is known; if none is, the step gets a single report.
        bool any = false;
        for (const JSONValue& item : itemsOf(entry["StepLegend"])) {
            const JsonMembers legends(item);
            const auto guid = legends.text("GUID");
            // The same GUID names an array in each step that has the field, so the step is part of
            // the key.
            const auto array =
                guid ? _results.arrays.find({step->second, utf8(*guid)}) : _results.arrays.end();
            if (array == _results.arrays.end() || !array->second) continue;
            any = true;
            // The members include "GUID" itself. Its value is a string, so the test for an object
            // leaves it out.
            for (const auto& [description, legend] : legends.all())
                if (legend.kind() == JSONValue::tObject)
                    readLocalLegend(legend, toVorString(description), *step->second, *array->second);
        }
        if (!any) reportStepLegendProblem("", step->second);
    }

    void readLocalLegend(const JSONValue& object, const VorString& description, _VorCaeResultStep& step,
                         ArrayData& array) {
        // Whichever spelling was asked for, the report names the current one. key.data() ends in a
        // null because the Report is handed a const char*, and not a part of a longer text.
        const JsonMembers entry(object, [&](std::string_view key) {
            reportStepLegendProblem(key == olderCustomValuesKey ? customValuesKey : key.data(), &step,
                                    &array);
        });
        const std::vector<double> ramp = entry.numbers("Color Ramp");
        const VorCaeManager::Scale scale = entry.word("Scale", scales);
        // A limit that is absent is no problem, since the writer leaves out a pair of zeros. One
        // that is there but is no number is reported and read as 0.
        const auto limit = [&](const char* key) {
            return entry.has(key) ? entry.number(key).value_or(0) : 0;
        };
        const double min = limit("Min"), max = limit("Max");
        std::vector<double> custom; // a linear legend keeps the values that it doesn't use
        // A custom legend asks for its values even if neither key is there, so that the lack is
        // reported. A linear one is asked just when the current key is present.
        if (scale == LegendData::VorCAE_SCALE_CUSTOM || entry.has(customValuesKey))
            custom = entry.numbers(entry.has(customValuesKey) ? customValuesKey : olderCustomValuesKey);
        auto* legend = _manager.createCaeResultQuantityStepLocalLegend(
            scale, ramp.data(), countOf(ramp), description, custom.data(), countOf(custom), min, max);
        if (!legend) return;
        // Equality is tested before adding. If three parts repeat a legend, the first one's is
        // added, and the other two are made, found equal and destroyed without a report.
        if (holdsEqual(step, array, *static_cast<LegendData*>(legend)) ||
            !step.addResultQuantityStepLegend(&array, legend))
            _manager.legends.destroy(legend);
    }

    // An empty key means the legend as a whole and leaves out the second sentence. The message and
    // the fault are both warnings, as the rest of the document is still read.
    void reportGlobalLegendProblem(const char* key) const {
        const std::string first = "Unable to create global VorCaeResultQuantityStepLegend.";
        const std::string second = *key ? "Invalid \"" + std::string(key) + "\" specified for legend." : "";
        post(VorInfo::VorWARN, caeImporter, lineEnd, first, lineEnd, second, lineEnd);
        addFault(_faults, {invalid.code, VorFault::VorWARNING_SEVERITY, VorFault::VorCAE_CATEGORY},
                 (first + second).c_str(), nullptr, key);
    }

    // An empty key stands for one legend or step as a whole, "ResultLegend" for all of them, and
    // others for a member: "Scale" gives Invalid "Scale" specified. The step and the array go into
    // the fault where they are known.
    void reportStepLegendProblem(const std::string& key, VorEntity* step = nullptr,
                                 VorEntity* array = nullptr) const {
        const std::string text =
            key.empty()             ? "Unable to create VorCaeResultQuantityStepLegend."
            : key == "ResultLegend" ? "Unable to create any VorCaeResultQuantityStepLegend."
                                    : "Invalid \"" + key + "\" specified for VorCaeResultQuantityStepLegend.";
        report(_faults, invalid, text, key.c_str(), step, array);
    }

    static constexpr CaeReport invalid{caeImporter, VorFault::VorCAE_INVALID_LEGEND_DATA};
    _VorCaeManager& _manager;
    const ResultsRead& _results;
    VorEntityList* const _faults;
    LegendData* _global = nullptr; // made, and not yet on an array
};

} // namespace

JSONArray writeLegendDocument(const _VorCaeManager& manager, const FieldNames& fields,
                              VorEntityList* faults) {
    // Filled by arrayEntry during the loop, so the document is put together afterwards, with the
    // global legend ahead of the steps.
    const LegendData* global = nullptr;
    JSONArray steps, document;
    for (const auto& step : manager.steps) {
        JSONArray arrays;
        // Fields are found by the address of the header, so arrays with a common header get the
        // same GUID in each step. Arrays without legends are left out.
        for (const auto& entry : step->entries())
            if (const auto field = fields.find(&entry->array->header); // none: the file had no room for it
                field != fields.end() && !entry->legends.empty())
                arrays.append(arrayEntry(*entry, field->second, global, faults));
        // A step without legends is added too. Its number is the count of those before it, so
        // leaving one out would shift all that follow: three steps get 0, 1 and 2.
        steps.append(jsonObject({{"Step", double(steps.size())}, {"StepLegend", std::move(arrays)}}));
    }
    // LegendReader passes over this element, which has neither of the two members that it looks
    // for.
    document.append(jsonObject({{"Version", double(manager.version)}}));
    if (global) document.append(jsonObject({{"GlobalLegend", globalEntry(*global, manager.title)}}));
    document.append(jsonObject({{"ResultLegend", std::move(steps)}}));
    return document;
}

void readLegendDocument(_VorCaeManager& manager, const JSONValue& document, const ResultsRead& results,
                        VorEntityList* faults) {
    // A new reader for each document, so no global legend is carried over from the one before.
    LegendReader(manager, results, faults).read(document);
}

} // namespace quill
