/*
 * Turns the properties that a file gave a part into one set of tessellation tolerances a level of
 * detail, and hands out copies in the part's units. loadTessParamsFromProperties fills _tessParams
 * and settles the origin of the B-rep; getTessParams depends on both, since the origin decides
 * whether lengths must be converted from metres. Stored lengths stay as the file has them, and
 * only the copy is converted.
 */
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Message.h>
#include <quill/core/text/KeyTests.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/xt/VorXT.h>

#include <algorithm>
#include <numbers>

using quill::Call;
using quill::post;
using quill::textOf;
using Option = VorTessParams::TessParamOption;

// The tolerances that each level of detail was made with, as a file tells them.

namespace {

const char* const heading = "VorPart::getTessParams -- ";

// Metres a unit; 1 with a message when that can't be told.
double metresPerUnit(VorUnits units, JtXTBrep* brep) {
    // The B-rep's own scale is asked for only when the part has no units. A scale of zero or less
    // is turned down here, as getTessParams divides by the result.
    if (units == VorUNKNOWN) {
        if (double scale = 0; VorXT::getXTScale(brep, scale) && scale > 0) return scale;
        post(VorInfo::VorWARN, heading,
             brep
                 ? "Unable to scale the XT chordal value because the part units and brep units are unknown!\n"
                 : "No XT brep was found and no units are assigned to the part... assuming meters!\n");
        return 1.0;
    }
    if (double scale = 0; VorXT::unitsToMeters(units, scale)) return scale;
    post(VorInfo::VorWARN, heading,
         "Unable to scale the XT chordal value because a scaling factor cannot be found for the part "
         "units!\n");
    return 1.0;
}

void scale(VorTessParams& params, Option option, double factor) {
    float value = 0;
    params.getParameter(option, value);
    params.setParameter(option, double(value) * factor);
}

} // namespace

int VorPart::numTessParams(int& NumParams) {
    Call call(this, className, "numTessParams");
    if (call) call.out("NumParams", NumParams);
    NumParams = int(part()._tessParams.size());
    return call.status(1);
}

// The index counts the levels that the import kept, not those in the file. The caller gets an
// object of its own, so changing it doesn't touch the stored one, which _levelsInFile shares.
int VorPart::getTessParams(int lodIndex, VorTessParams*& tessParams) {
    Call call(this, className, "getTessParams");
    if (call) {
        call.in("lodIndex", lodIndex);
        call.out("tessParams", tessParams);
    }
    if (tessParams)
        post(VorInfo::VorWARN, heading,
             "TessParams was passed in as a non-NULL value... might be leaking!\n");
    // Cleared before the index is checked, so that a failed call leaves null. What the pointer
    // held before is not released here.
    tessParams = nullptr;
    const _VorPart& self = part();
    if (lodIndex < 0 || std::size_t(lodIndex) >= self._tessParams.size()) {
        post(VorInfo::VorWARN, heading, "LodIndex is out of range! (LodIndex=", lodIndex, ")\n");
        return call.status(0);
    }
    const VorTessParams& stored = *self._tessParams[lodIndex];
    int relative = 0;
    stored.getParameter(Option::VorTESSELLATION_RELATIVE_CHORDAL, relative);
    // A relative chordal value is no length, so nothing is scaled then, and tessParamScale with
    // its messages isn't run.
    const double metres = relative ? 1.0 : self.tessParamScale();

    auto* copy = new _VorTessParams;
    static_cast<VorTessParams&>(*copy) = stored;
    // From metres into the part's units: for a part in millimetres metres is 0.001, so a stored
    // 0.0005 is multiplied by 1000 and becomes 0.5.
    if (metres != 1.0)
        for (Option option : {Option::VorTESSELLATION_CHORDAL, Option::VorTESSELLATION_LENGTH})
            scale(*copy, option, 1 / metres);
    tessParams = copy;
    return call.status(1);
}

// XT geometry is tessellated in metres, whatever the part's unit.
double _VorPart::tessParamScale() const {
    return isFromXT() ? metresPerUnit(getUnitsValue(), _xtBrep.get()) : 1.0;
}

// An XT B-rep on the part counts only while the properties haven't named an origin; a stated one
// goes before it.
bool _VorPart::isFromXT() const {
    return _originatingBrep == brepXT || (_originatingBrep == brepUnknown && _xtBrep);
}

namespace {

// What a part's properties say about its tessellation: a list of values a level, and names of levels.
struct TessProperties {
    // Borrowed from the property table, so these must not be used after it changes. Null means
    // that the part has no such property.
    const VorProperty *chordal = nullptr, *angular = nullptr, *length = nullptr, *brepType = nullptr;
    std::vector<std::pair<int, const VorProperty*>> labels;

    explicit TessProperties(const _VorPropTable& properties) {
        const std::pair<const char*, const VorProperty**> single[] = {
            {"Chordal", &chordal},
            {"Angular", &angular},
            {"SegLength", &length},
            {"JT_PROP_ORIGINATING_BREPTYPE", &brepType}};
        const char* const levelName = "LODLabel";
        for (const VorProperty* property : properties) {
            const JtString& key = quill::impl(*property).key();
            const auto name = [&] { // of the few keys that may fit
                const int suffix = key.find("::");
                return suffix < 0 ? key : key.part(0, suffix);
            };
            // The first property of a name wins. The test on the whole key spares cutting it up in
            // most cases; the one on the part before "::" then turns away longer names that merely
            // begin alike.
            for (const auto& [known, first] : single)
                if (!*first && quill::beginsWith(key, known) && quill::is(name(), known)) *first = property;
            // "LODLabel" has 8 characters, so "LODLabel2::" yields level 2. A key without a
            // readable number after them is passed over.
            if (int level = 0; quill::beginsWith(key, levelName) && quill::parseInt(name().part(8), level))
                labels.emplace_back(level, property);
        }
    }

    const JtString& label(int level) const { // the last one given
        const auto found =
            std::find_if(labels.rbegin(), labels.rend(), [=](const auto& l) { return l.first == level; });
        return textOf(found == labels.rend() ? nullptr : found->second);
    }
};

std::vector<float> numbersOf(const VorProperty* property) {
    std::vector<float> numbers;
    quill::parseFloatList(textOf(property), " ", numbers);
    return numbers;
}

} // namespace

// Answers 0 when the chordal or the angular list is missing; the old tolerances are gone by then,
// and the origin may have been set anew. The segment lengths may be missing.
int _VorPart::loadTessParamsFromProperties(const std::function<bool(int level, int levels)>& isKept) {
    _tessParams.clear();
    _levelsInFile.tolerances.clear();
    const TessProperties found(properties());
    // Settled before the early return, because isMeshed and tessParamScale need the origin even
    // where there are no tolerances. A property with empty text leaves the origin as it was.
    if (!found.brepType)
        _originatingBrep = brepUnknown;
    else if (const JtString& type = textOf(found.brepType); !type.empty())
        _originatingBrep = type == "XTBrep" ? brepXT : type == "None" ? brepNone : brepJt;
    if (!found.chordal || !found.angular) return 0;

    const std::vector<float> chordal = numbersOf(found.chordal), angular = numbersOf(found.angular),
                             length = numbersOf(found.length);
    const auto at = [](const std::vector<float>& list, int i) {
        return std::size_t(i) < list.size() ? double(list[i]) : 0.0;
    };
    // The longest list sets the number of levels, and shorter ones are filled up with 0: three
    // chordal values and two angular ones make three levels, the last with angle 0.
    const int levels = int(std::max({chordal.size(), angular.size(), length.size()}));
    for (int i = 0; i < levels; ++i) {
        // The file has degrees, the constructor takes radians: 20 becomes about 0.349.
        VorEntityPtr<VorTessParams> params = new _VorTessParams(at(angular, i) * std::numbers::pi / 180);
        // These two are absolute, so they may be longer than the constructor takes.
        params->setParameter(Option::VorTESSELLATION_RELATIVE_CHORDAL, 0);
        params->setParameter(Option::VorTESSELLATION_CHORDAL, at(chordal, i));
        params->setParameter(Option::VorTESSELLATION_LENGTH, at(length, i));
        if (const JtString& label = found.label(i); !label.empty())
            params->setParameter(Option::VorTESSELLATION_LOD_LABEL, quill::toVorString(label));
        _levelsInFile.tolerances.push_back(params);
        // Both lists point to the same object. When levels 0 and 2 of three are kept, level 2 has
        // index 1 in _tessParams but stays at 2 in tolerances.
        if (isKept(i, levels)) _tessParams.push_back(params);
    }
    return 1;
}
