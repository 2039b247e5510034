/*
 * Keeps the exporter's tessellation settings in the shared member _lods: the levels of detail, the
 * tolerances and the compression level. The count in _lods says how many entries of its levels are
 * in use, and the vector may hold more than that. Parameter objects are copied on the way in and
 * on the way out, so the exporter keeps objects of its own. The list forms work through the
 * indexed forms, and the number of levels must be set before a level can be written by index.
 * Apart from these, per-level numbers can be written to a part as one hidden text property.
 */
#include <quill/export/LodParameters.h>

#include <quill/core/Faults.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/content/ToldProperties.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <iomanip>
#include <numbers>
#include <ranges>

using quill::Call;
using quill::lineEnd;
using quill::post;

namespace {

// The copy is a new _VorTessParams filled through the assignment of its base class, so it holds
// what that assignment carries over. It comes back as a raw pointer that the caller must take
// over.
VorTessParams* copyOf(const VorTessParams& parameters) {
    auto* copy = new _VorTessParams;
    *static_cast<VorTessParams*>(copy) = parameters;
    return copy;
}

// Posts the message at the given level and ends the journalled call with status 0, so that a
// method can refuse in a single return statement.
template <class... T> int refuse(Call& call, VorInfo::Streams level, const T&... message) {
    post(level, message...);
    return call.status(0);
}

/// One value a level, "0.005000 0.010000 0.050000".
bool formatTessValues(std::span<const double> values, VorString& text) {
    // An empty span gives an empty text and still counts as success; only a failed stream gives
    // false.
    quill::vorencodingstream out;
    out << std::fixed << std::setprecision(6);
    const char* blank = "";
    // The separator is empty for the first value and a blank from then on, so the text has no
    // blank at either end. The test against 0 also catches negative zero, which would otherwise be
    // written with a minus sign. The step through float shows in large values: 1000000.1 becomes
    // "1000000.125000".
    for (const double value : values) out << std::exchange(blank, " ") << (value == 0 ? 0.0f : float(value));
    text = out ? quill::toVorString(out.str()) : VorString();
    return bool(out);
}

} // namespace

// The rows run from the finest level to the coarsest. Angles are given in degrees but stored in
// radians, so 15 becomes about 0.2618, and the constructor takes the angle before the chordal
// value. Since levels is never empty after this, setNumLOD can copy its last entry.
quill::LodParameters::LodParameters() {
    constexpr struct {
        double chordal, degrees;
    } rows[] = {{0.005, 15}, {0.01, 20}, {0.05, 40}};
    for (const auto& [chordal, degrees] : rows)
        levels.push_back(new _VorTessParams(degrees * std::numbers::pi / 180, chordal));
}

// The level is not checked here, so it must be a valid index into levels. If getParameter leaves
// the value alone, the result is 0.
double quill::LodParameters::real(int level, VorTessParams::TessParamOption option) const {
    double value = 0;
    levels[std::size_t(level)]->getParameter(option, value);
    return value;
}

// As with real, the caller must pass a valid index.
VorString quill::LodParameters::label(int level) const {
    VorString label;
    levels[std::size_t(level)]->getParameter(VorTessParams::VorTESSELLATION_LOD_LABEL, label);
    return label;
}

// Levels are added but never removed. From the initial three, a size of 5 adds two copies of the
// third level. A size of 2 then lowers the count alone, and a later 3 brings the third level back
// with its old parameters.
int _VorCADExporter::setNumLOD(int size) {
    Call call(this, className, "setNumLOD");
    if (call) call.in("size", size);
    if (size < 1)
        return refuse(call, VorInfo::VorWARN, "VorCADExporter::setNumLOD()\n",
                      "invalid input, number of lods less than 1\n");
    // Both limits are checked before anything changes, so a refused size leaves the levels and
    // their count as they were.
    if (size > _VorPart::highestLevel)
        return refuse(call, VorInfo::VorWARN, "VorCADExporter::setNumLOD()\n",
                      "invalid input, number of lods greater than ", _VorPart::highestLevel, "\n");
    while (int(_lods.levels.size()) < size) _lods.levels.push_back(copyOf(*_lods.levels.back()));
    // The count follows the growth of the vector, so that it never exceeds the number of entries
    // that exist.
    _lods.count = size;
    _lods.areAsked = true;
    return call.status(1);
}

int _VorCADExporter::getNumLOD() {
    Call call(this, className, "getNumLOD");
    return call.result(_lods.count);
}

int _VorCADExporter::getLODParams(VorEntityPtr<VorEntityList>& tessParamsList) {
    Call call(this, className, "getLODParams");
    if (call) call.out("tessParamsList", tessParamsList);
    // A new list replaces whatever the caller's pointer held.
    tessParamsList = VorEntityFactory::createEntityList(_lods.count);
    for (int i = 0; i < _lods.count; ++i) {
        // The pointer must be null again for each level, as the indexed form warns about one that
        // is already set.
        VorTessParams* level = nullptr;
        getLODParams(i, level);
        tessParamsList->append(level);
    }
    return call.status(1);
}

int _VorCADExporter::getLODParams(int lodIndex, VorTessParams*& tessParams) {
    Call call(this, className, "getLODParams");
    if (call) {
        call.in("lodIndex", lodIndex);
        call.out("tessParams", tessParams);
    }
    const char* const heading = "VorCADExporter::getLODParams( int, VorTessParams*& )";
    if (lodIndex < 0 || lodIndex >= _lods.count)
        return refuse(call, VorInfo::VorERROR, heading, lineEnd, "Invalid LOD index.", lineEnd);
    // This is only a warning. The caller's object is neither filled nor deleted; its pointer is
    // overwritten below.
    if (tessParams)
        post(VorInfo::VorWARN, heading, lineEnd, "Non NULL VorTessParams object provided. Ignoring.",
             lineEnd);
    tessParams = copyOf(*_lods.levels[std::size_t(lodIndex)]);
    // The copy reports the chordal type that is in force, not the flag stored in the level. With
    // VorABSOLUTE chosen, a level stored as relative comes back with 0, while the stored level
    // stays unchanged.
    tessParams->setParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL,
                             int(determineChordalType(lodIndex) == VorRELATIVE));
    return call.status(1);
}

int _VorCADExporter::setLODParams(VorEntityList* tessParamsList) {
    Call call(this, className, "setLODParams");
    if (call) call.in("list", tessParamsList);
    const char* const heading = "VorCADExporter::setLODParams\n";
    if (!tessParamsList || tessParamsList->length() == 0)
        return refuse(call, VorInfo::VorWARN, heading, "invalid input, TessParamsList is  NULL or empty\n");
    // All entries are checked before the first one is stored, so a bad entry at index 3 doesn't
    // leave levels 0 to 2 changed.
    const _VorEntityList& levels = quill::items(*tessParamsList);
    for (int i = 0; i < levels.size(); ++i) {
        if (!levels.begin()[i])
            return refuse(call, VorInfo::VorWARN, heading, "NULL entry in TessParamsList at index ", i, "\n");
        // The static_cast in the loop below relies on this check.
        if (!levels.begin()[i]->isOfType(VorTESSPARAMS))
            return refuse(call, VorInfo::VorWARN, heading, "Invalid list entry in TessParamsList at index ",
                          i, "\n");
    }
    // This comes first because the indexed form refuses an index at or above the count. It also
    // refuses a list that is too long before any level has been replaced.
    if (!setNumLOD(levels.size())) return call.status(0);
    for (int i = 0; i < levels.size(); ++i) setLODParams(i, static_cast<VorTessParams*>(levels.begin()[i]));
    return call.status(1);
}

int _VorCADExporter::setLODParams(int lodIndex, VorTessParams* tessParams) {
    Call call(this, className, "setLODParams");
    if (call) {
        call.in("lodIndex", lodIndex);
        call.in("tessParams", tessParams);
    }
    const char* const heading = "VorCADExporter::setLODParams( int, VorTessParams* )";
    if (lodIndex < 0 || lodIndex >= _lods.count)
        return refuse(call, VorInfo::VorERROR, heading, lineEnd, "Invalid LOD index.", lineEnd);
    if (!tessParams) return refuse(call, VorInfo::VorERROR, heading, lineEnd, "NULL tessParams", lineEnd);
    // The level is replaced as a whole; nothing of its earlier parameters is merged in.
    _lods.levels[std::size_t(lodIndex)] = copyOf(*tessParams);
    _lods.areAsked = true;
    return call.status(1);
}

// The level's own flag counts only under VorPER_LOD. With an index out of range the answer is then
// VorPER_LOD itself, so a caller that needs relative or absolute must pass a valid index.
VorCADExporter::Options _VorCADExporter::determineChordalType(int lodIndex) const {
    const Options chosen = _options.chosen(VorEXPORT_CHORDAL_TYPE);
    if (chosen != VorPER_LOD || lodIndex < 0 || lodIndex >= _lods.count) return chosen;
    int relative = 0;
    _lods.levels[std::size_t(lodIndex)]->getParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL,
                                                      relative);
    return relative ? VorRELATIVE : VorABSOLUTE;
}

// Either option is enough. Otherwise the levels in use are searched for a simplifier fraction that
// differs from exactly 1; entries beyond the count are ignored.
bool _VorCADExporter::simplifies() const {
    return _options.is(VorSMART_LODS_ON) || _options.is(VorAUTO_LOW_LODS_ON) ||
           std::ranges::any_of(std::views::iota(0, _lods.count), [this](int level) {
               return _lods.real(level, VorTessParams::VorSIMPLIFIER_FRACTION) != 1;
           });
}

int _VorCADExporter::setSeamSewingTol(float tol) {
    Call call(this, className, "setSeamSewingTol");
    if (call) call.in("tol", tol);
    _lods.seamSewingTolerance = tol;
    return call.status(1);
}

void _VorCADExporter::setAdvancedCompressionLevel(float level) {
    Call call(this, className, "setAdvancedCompressionLevel");
    if (call) call.in("level", level);
    _lods.compressionLevel = level;
}

void _VorCADExporter::getAdvancedCompressionLevel(float& level) {
    Call call(this, className, "getAdvancedCompressionLevel");
    if (call) call.out("level", level);
    level = _lods.compressionLevel;
}

int _VorCADExporter::setULPPrecision(float precision) {
    Call call(this, className, "setULPPrecision");
    if (call) call.in("precision", precision);
    // Both ends are included. The limits are floats because 0.1f is slightly more than the double
    // 0.1 and would fail against it. NaN fails the comparison too, and a refused value leaves the
    // old precision in place.
    const bool fits = 0.001f <= precision && precision <= 0.1f;
    if (fits) _lods.ulpPrecision = precision;
    return call.status(fits);
}

int _VorCADExporter::getULPPrecision(float& precision) {
    Call call(this, className, "getULPPrecision");
    if (call) call.out("precision", precision);
    precision = _lods.ulpPrecision;
    return call.status(1);
}

bool quill::writeTessProperty(const VorString& key, std::span<const double> values, VorPart& part,
                              VorEntityList* faults) {
    if (VorString text; formatTessValues(values, text)) {
        const VorEntityPtr<VorProperty> property = VorEntityFactory::createProperty(key, text, 0, 1);
        property->setVisibility(VorProperty::VorHIDDEN_SHARED);
        tell(*_VorPart::cast(&part), property);
        return true;
    }
    // Failure costs only this property: the part gets a warning fault that carries the key, and
    // the caller gets false.
    const std::string message = "Unable to output \"" + utf8(key) + "\" tessellation property.";
    addFault(faults,
             {VorFault::VorPROPERTY_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
             message.c_str(), &part, key);
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, message);
    return false;
}
