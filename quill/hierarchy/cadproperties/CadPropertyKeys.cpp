/*
 * Gives every CAD property key a number and translates between the two, so that a property store
 * can work with numbers instead of text. The position of a key in one table is its number, and 0
 * means an unknown key. On top of this stand tests of which keys a node type may carry, and
 * functions that turn a kind, counted from 0, into a number. These functions rely on neighbouring
 * kinds having neighbouring keys, so the order of the table is part of the logic.
 */
#include <quill/core/VorProfiler.h>
#include <quill/core/text/KeyTests.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>

#include <algorithm>
#include <unordered_map>

using quill::stringConstantImpl;
using quill::StringId;

namespace {

using Store = _VorCADPropertyStore;

// The keys in the order of their numbers, from 1. Balloons and bundle dressing notes travel under each
// other's key; files depend on it.
constexpr StringId keys[] = {
    StringId::CAD_MASS_UNITS,
    StringId::CAD_MASS,
    StringId::ASSERTED_MASS,
    StringId::CAD_VOLUME,
    StringId::ASSERTED_VOLUME,
    StringId::CAD_SURFACE_AREA,
    StringId::ASSERTED_SURFACE_AREA,
    StringId::CAD_DENSITY,
    StringId::ASSERTED_DENSITY,
    StringId::CAD_PROP_MATERIAL_THICKNESS,
    StringId::CAD_CENTER_OF_GRAVITY,
    StringId::ASSERTED_CENTER_OF_GRAVITY,
    StringId::CAD_SOURCE,
    StringId::CAD_PART_NAME,
    StringId::CAD_FORCE_UNITS,
    StringId::CAD_PROP_YOUNGS_MODULUS,
    StringId::CAD_MOMENT_OF_INERTIA,
    StringId::CAD_PMI_COUNT,
    StringId::CAD_PMI_COUNT_ATTRIBUTENOTE,
    StringId::CAD_PMI_COUNT_BUNDLEDRESSINGNOTE,
    StringId::CAD_PMI_COUNT_BALLOON,
    StringId::CAD_PMI_COUNT_CALLOUTDIMENSION,
    StringId::CAD_PMI_COUNT_CENTERLINE,
    StringId::CAD_PMI_COUNT_CHAMFER,
    StringId::CAD_PMI_COUNT_CIRCLECENTRE,
    StringId::CAD_PMI_COUNT_COORDINATENOTE,
    StringId::CAD_PMI_COUNT_CROSSHATCH,
    StringId::CAD_PMI_COUNT_CUTTINGPLANESYMBOL,
    StringId::CAD_PMI_COUNT_DATUMFEATURESYMBOL,
    StringId::CAD_PMI_COUNT_DATUMTARGET,
    StringId::CAD_PMI_COUNT_DIMENSION,
    StringId::CAD_PMI_COUNT_EMARKING,
    StringId::CAD_PMI_COUNT_FASTENER,
    StringId::CAD_PMI_COUNT_FEATURECONTROLFRAME,
    StringId::CAD_PMI_COUNT_FITDESIGNATION,
    StringId::CAD_PMI_COUNT_LINEWELD,
    StringId::CAD_PMI_COUNT_LOCATOR,
    StringId::CAD_PMI_COUNT_MATERIALSPECIFICATION,
    StringId::CAD_PMI_COUNT_MEASUREMENTPOINT,
    StringId::CAD_MV_COUNT,
    StringId::CAD_PMI_COUNT_NOTE,
    StringId::CAD_PMI_COUNT_ORGANISATION,
    StringId::CAD_PMI_COUNT_PARAMETERDIMENSION,
    StringId::CAD_PMI_COUNT_PARTSPECIFICATION,
    StringId::CAD_PMI_COUNT_PROCESSSPECIFICATION,
    StringId::CAD_PMI_COUNT_REGION,
    StringId::CAD_PMI_COUNT_SPOTWELD,
    StringId::CAD_PMI_COUNT_SURFACEFINISH,
    StringId::CAD_PMI_COUNT_USERDEFINEDSYMBOL,
    StringId::CAD_PMI_COUNT_TABLE,
    StringId::CAD_CHILD_INSTANCE_COUNT,
    StringId::CAD_PMI_POLYLINE_LENGTH,
    StringId::CAD_PMI_ATTACHED_GEOM_LENGTH,
    StringId::CAD_PMI_ASSOCIATED_GEOM_LENGTH,
    StringId::CAD_PMI_ATTACHED_GEOM_AREA,
    StringId::CAD_PMI_ASSOCIATED_GEOM_AREA,
    StringId::CAD_PMI_CENTROID,
    StringId::CAD_NOTIONAL_SOLID_CENTROID,
    StringId::CAD_PMI_STRING,
    StringId::CAD_PMI_ASSOCIATED_PMI_ORIGINS,
    StringId::CAD_PMI_ATTACHED_PMI_ORIGINS,
    StringId::CAD_MV_STRING,
    StringId::CAD_MV_CAMERA_POINTS,
    StringId::CAD_MV_ASSOCIATED_PMI_ORIGINS,
    StringId::PMI_FIDELITY_VERSION,
    StringId::CAD_FIDELITY_VERSION,
};
// Compares only the number of keys with the last number, 66; two keys that change places pass it.
// A key put in the middle moves all later ones, and the plain numbers 25, 41, 44 and 55 below have
// to move with them.
static_assert(std::size(keys) == Store::versionMinor);

// The number of a key, also when it stands before the "::" at `suffixPos`.
unsigned idWithSuffix(const JtString& key, int suffixPos) {
    // The whole key is tried first, so a key without a suffix is found whatever suffixPos says.
    // The part before the suffix is looked up only for a position above 0.
    if (const unsigned id = Store::propertyId(key)) return id;
    return suffixPos > 0 ? Store::propertyId(key.part(0, suffixPos)) : 0;
}

// Kinds that follow each other have numbers that follow each other.
struct KindRange {
    int first, last;
    unsigned id;
};

// Takes the first range that holds the kind and adds the distance from its start: kind 26 in {25,
// 31, 44} gives 44 + 1 = 45. For a kind outside the ranges, a negative one too, the answer is
// false and id stays as it was.
template <std::size_t n> bool idOfKind(const KindRange (&ranges)[n], int kind, unsigned& id) {
    for (const KindRange& range : ranges) {
        if (kind < range.first || kind > range.last) continue;
        id = range.id + unsigned(kind - range.first);
        return true;
    }
    return false;
}

} // namespace

// The number 0 and numbers past the table give the EMPTY constant, with suffix set to true. Of the
// known keys, those up to momentOfInertia set suffix, and the later ones clear it.
const JtString& Store::propertyKey(unsigned id, bool& suffix) {
    const bool known = id >= 1 && id <= std::size(keys);
    suffix = !known || id <= momentOfInertia;
    return stringConstantImpl(known ? keys[id - 1] : StringId::EMPTY);
}

// The map is built on the first call and only read afterwards. Numbers start at 1, which leaves 0
// free for a key that is not there.
unsigned Store::propertyId(const JtString& key) {
    static const std::unordered_map<JtString, unsigned> ids = [] {
        // A second spelling of the circle centre key, the 25th in the table. It is understood when
        // read, while propertyKey(25) gives the spelling of the table.
        std::unordered_map<JtString, unsigned> all{{"CAD_PMI_COUNT_CIRCLECENTER", 25}};
        for (unsigned id = 1; id <= std::size(keys); ++id) all.emplace(stringConstantImpl(keys[id - 1]), id);
        return all;
    }();
    const auto found = ids.find(key);
    return found == ids.end() ? 0 : found->second;
}

bool Store::isCadPropertyKey(const JtString& key, int suffixPos) {
    _VorProfiler::Timer timer(_VorProfiler::cadPropertyKeyTest);
    const unsigned id = idWithSuffix(key, suffixPos);
    // An unknown key has the number 0 and falls below the range.
    return id >= massUnits && id <= momentOfInertia;
}

// Tells whether a node or PMI entity of this type may carry the key. Types not named in the switch
// carry none of them.
bool Store::isCadPropertyKey(const JtString& key, VorEntity::TypeID type, int suffixPos) {
    _VorProfiler::Timer timer(_VorProfiler::cadPropertyKeyTest);
    const unsigned id = idWithSuffix(key, suffixPos);
    switch (type) {
    case VorEntity::VorASSEMBLY:
        if (id == childInstanceCount || id == notionalSolidCentroid) return true;
        // An assembly may also have all that a part may have.
        [[fallthrough]];
    case VorEntity::VorPART:
        return id == versionMajor || id == versionMinor || id == modelViewCount ||
               quill::beginsWith(key, stringConstantImpl(StringId::CAD_PMI_COUNT));
    // The count keys are tested by their common beginning, so a suffix, or a count key missing
    // from the table, passes as well.
    case VorEntity::VorPMIMODELVIEW:
        return id == viewString || id == cameraPoints || id == viewOrigins ||
               quill::beginsWith(key, stringConstantImpl(StringId::CAD_PMI_COUNT));
    case VorEntity::VorPMIANNOTATION:
        // Two ranges, because the notional solid centroid stands between them in the table and is
        // accepted for assemblies only.
        return (id >= polylineLength && id <= pmiCentroid) || (id >= pmiString && id <= attachedOrigins);
    default:
        return false;
    }
}

// Finds a mass property key as a user may have typed it and hands back the spelling of the table.
// It compares key by key because the map in propertyId knows exact spellings only. When nothing
// matches, found is left alone.
bool Store::findCadPropertyKey(const VorString& key, JtString& found) {
    const JtString& text = quill::core(key);
    if (text.empty()) return false;
    // Case is ignored only for text without the SCOPE constant; other text has to match exactly.
    const bool plain = !text.contains(stringConstantImpl(StringId::SCOPE));
    for (unsigned id = massUnits; id <= momentOfInertia; ++id) {
        const JtString& known = stringConstantImpl(keys[id - 1]);
        if (!(text == known) && !(plain && quill::equalIgnoringCase(text, known))) continue;
        found = known;
        return true;
    }
    return false;
}

bool quill::unitHierarchyCountPropertyId(int kind, unsigned& id) {
    // The second range begins at 44 to step over 43, the parameter dimension key, which has no
    // kind here. Kind 25 gives 44 and kind 31 gives 50, the table count.
    static constexpr KindRange ranges[] = {{0, 24, Store::firstCount}, {25, 31, 44}};
    return idOfKind(ranges, kind, id);
}

bool quill::validationCountPropertyId(int kind, unsigned& id) {
    // These kinds have no model view count, so the ranges step over 40 as well as 43: kind 22
    // gives 41, kind 23 gives 42 and kind 24 gives 44. From 22 on, a kind is one lower than in
    // unitHierarchyCountPropertyId.
    static constexpr KindRange ranges[] = {{0, 21, Store::firstCount}, {22, 23, 41}, {24, 30, 44}};
    return idOfKind(ranges, kind, id);
}

bool quill::assemblyCountPropertyId(int kind, unsigned& id) {
    static constexpr KindRange ranges[] = {{0, 0, Store::childInstanceCount}};
    return idOfKind(ranges, kind, id);
}

bool quill::assemblyCentroidPropertyId(int kind, unsigned& id) {
    static constexpr KindRange ranges[] = {{0, 0, Store::notionalSolidCentroid}};
    return idOfKind(ranges, kind, id);
}

bool quill::validationLengthPropertyId(int kind, unsigned& id) {
    static constexpr KindRange ranges[] = {{0, 2, Store::polylineLength}};
    return idOfKind(ranges, kind, id);
}

bool quill::validationAreaPropertyId(int kind, unsigned& id) {
    // Kind 0 gives 55, the attached area, and kind 1 gives 56, the associated area.
    static constexpr KindRange ranges[] = {{0, 1, 55}};
    return idOfKind(ranges, kind, id);
}

bool quill::validationCentroidPropertyId(int kind, unsigned& id) {
    static constexpr KindRange ranges[] = {{0, 0, Store::pmiCentroid}};
    return idOfKind(ranges, kind, id);
}

bool quill::annotationOriginPropertyId(int kind, unsigned& id) {
    static constexpr KindRange ranges[] = {{0, 1, Store::associatedOrigins}};
    return idOfKind(ranges, kind, id);
}

bool quill::modelViewOriginPropertyId(int kind, unsigned& id) {
    static constexpr KindRange ranges[] = {{0, 0, Store::viewOrigins}};
    return idOfKind(ranges, kind, id);
}
