/*
 * Holds the table that ties each sub type of a feature to its kind and its CAD type name, and
 * answers from it. A kind points to its base, so the keys of a class are found by walking that
 * chain up to the common feature kind. Reading a file goes from type code and name to a sub type,
 * and the factory goes from a sub type or an entity type to a new object. Both ways depend on the
 * order of the rows, since a row's index is the sub type.
 */
#include <quill/features/model/Kinds.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/features/VorFeatureGroup.h>
#include <quill/features/model/Fields.h>
#include <quill/features/model/VorFeatureImpl.h>

#include <algorithm>
#include <string>
#include <string_view>

namespace quill::features {
namespace {

using E = VorEntity;

// Several sub types share one class, so the object is told its own in the constructor. Each use
// below gives a plain function that a kind can point to.
template <class Public, class Impl = VorFeatureImpl> VorFeature* make(VorFeature::SubType subType) {
    struct Feature final : Made<Public, Impl> {
        explicit Feature(VorFeature::SubType type) { this->setSubType(type); }
    };
    return new Feature(subType);
}

// clang-format off
constexpr Kind feature{E::VorFEATURE, nullptr, fieldsOf<VorFeature>, nullptr, 0, nullptr,
    {"subtype", "GeneralAttribute*"}};
constexpr Kind threaded{E::VorTHREADEDFEATURE, &feature, fieldsOf<VorThreadedFeature>,
    make<VorThreadedFeature, VorThreadedFeatureImpl>, 32769, "ThreadFeature",
    {"Thread[*", "faces", "face[*", "start"}};
// Holes and threads share type code 32769 and a type name, so a file's "subtype" alone tells them
// apart.
constexpr Kind hole{E::VorHOLEFEATURE, &feature, fieldsOf<VorHoleFeature>,
    make<VorHoleFeature, VorHoleFeatureImpl>, 32769, "ThreadFeature",
    {"HoleComponent[*", "CounterBore[*", "CounterSink[*", "HolePosition[*", "holeElements", "faces",
     "face[*"}};
constexpr Kind continuousJoin{E::VorCONTINUOUSJOINFEATURE, &feature, fieldsOf<VorContinuousJoinFeature>,
    make<VorContinuousJoinFeature>, 32774, "ContinuousJoinFeature"};
constexpr Kind arcWeld{E::VorARCWELDFEATURE, &continuousJoin, fieldsOf<VorArcWeldFeature>,
    make<VorArcWeldFeature, VorArcWeldFeatureImpl>, 32770, "ArcWeldFeature"};
constexpr Kind datum{E::VorDATUMFEATURE, &feature, fieldsOf<VorDatumFeature>,
    make<VorDatumFeature, VorDatumFeatureImpl>, 32771, "DatumFeature", {"controlDirections", "Section*"}};
constexpr Kind locator{E::VorMEASUREMENTLOCATORFEATURE, &feature, fieldsOf<VorMeasurementLocatorFeature>,
    make<VorMeasurementLocatorFeature>, 32777, "MeasurementLocatorFeature"};
constexpr Kind discreteJoin{E::VorDISCRETEJOINFEATURE, &feature, fieldsOf<VorDiscreteJoinFeature>,
    make<VorDiscreteJoinFeature, VorDiscreteJoinFeatureImpl>, 32772, "DiscreteJoinFeature", {"WeldSymbol*"}};
constexpr Kind resistanceWeld{E::VorRESISTANCEWELDFEATURE, &discreteJoin, fieldsOf<VorResistanceWeldFeature>,
    make<VorResistanceWeldFeature, VorDiscreteJoinFeatureImpl>, 32773, "ResistanceWeldFeature"};
// Without a make function this kind is only a base. No row of subTypes may point to it, because
// createFeature calls make without a test.
constexpr Kind surfaceAdd{E::VorSURFACEADDFEATURE, &feature, fieldsOf<VorSurfaceAddFeature>};
constexpr Kind adhesiveFill{E::VorADHESIVEFILLFEATURE, &surfaceAdd, fieldsOf<VorAdhesiveFillFeature>,
    make<VorAdhesiveFillFeature>, 32775, "AdhesiveFillFeature"};
constexpr Kind surfaceWeld{E::VorSURFACEWELDFEATURE, &surfaceAdd, fieldsOf<VorSurfaceWeldFeature>,
    make<VorSurfaceWeldFeature>, 32776, "SurfaceWeldFeature"};
// A group has no fields of its own; its reserved names are those of the base, such as "subtype".
constexpr Kind group{E::VorFEATUREGROUP, &feature, {},
    make<VorFeatureGroup, VorFeatureGroupImpl>, 32778, "FeatureGroup"};
// clang-format on

// In the order of VorFeature::SubType
constexpr struct {
    // Where a kind has several rows, the first is the sub type that creation by entity type gives.
    const Kind* kind;
    const char* cadTypeName;
} subTypes[] = {
    {&threaded, "ThreadedFeature"},
    {&hole, "HoleFeature"},
    {&continuousJoin, "ContinuousJoinFeature"},
    {&continuousJoin, "AdhesiveBeadFeature"},
    {&arcWeld, "ArcWeldFeature"},
    {&arcWeld, "FilletWeldFeature"},
    {&arcWeld, "GrooveWeldFeature"},
    {&arcWeld, "PlugSlotWeldFeature"},
    {&datum, "DatumFeature"},
    {&datum, "PinDatumFeature"},
    {&datum, "SurfaceDatumFeature"},
    {&locator, "MeasurementLocatorFeature"},
    {&discreteJoin, "DiscreteJoinFeature"},
    {&discreteJoin, "AdhesiveDollopFeature"},
    {&discreteJoin, "ArcSpotWeldFeature"},
    {&discreteJoin, "MechanicalClinchFeature"},
    {&discreteJoin, "RivetFeature"},
    {&discreteJoin, "WeldNutFeature"},
    {&discreteJoin, "WeldStudFeature"},
    {&resistanceWeld, "ResistanceWeldFeature"},
    {&discreteJoin, "JointMarkFeature"},
    {&adhesiveFill, "AdhesiveFillFeature"},
    {&surfaceWeld, "SurfaceWeldFeature"},
    {&group, "FeatureGroup"},
};
// This catches a missing or surplus row but not two that are swapped.
static_assert(std::size(subTypes) == VorFeature::Group + 1);

// "face[*" takes "face[0]" but not "faces", which needs its own key. A null key, as in the unused
// places of otherKeys, matches nothing, not even an empty name.
bool matches(std::string_view name, const char* key) {
    const std::string_view pattern = key ? key : "";
    return pattern.ends_with('*') ? name.starts_with(pattern.substr(0, pattern.size() - 1))
                                  : key && name == pattern;
}

} // namespace

// The index is not tested here, so callers must pass a sub type that has a row.
const Kind& kindOf(VorFeature::SubType subType) { return *subTypes[subType].kind; }
const char* featureCadTypeName(VorFeature::SubType subType) { return subTypes[subType].cadTypeName; }

// Both parts must agree exactly: 32770 with "FilletWeldFeature" gives the sixth row, while the
// same code with "RivetFeature" gives nothing.
std::optional<VorFeature::SubType> subTypeOf(int typeCode, std::string_view cadTypeName) {
    for (int i = 0; i < countOf(subTypes); ++i)
        if (subTypes[i].kind->typeCode == typeCode && subTypes[i].cadTypeName == cadTypeName)
            return VorFeature::SubType(i);
    return std::nullopt;
}

} // namespace quill::features

using namespace quill;
using namespace quill::features;

bool VorFeatureImpl::isReservedName(const JtString& name) const {
    const std::string text = name.utf8();
    const auto isKey = [&](const char* key) { return matches(text, key); };
    // An arc weld is tested against its own keys, then those of the continuous join, then those of
    // the feature. That is why "GeneralAttribute1" is reserved for every sub type.
    for (const Kind* kind = &kindOf(subType); kind; kind = kind->base)
        if (std::ranges::any_of(kind->fields, isKey, &Field::key) ||
            std::ranges::any_of(kind->otherKeys, isKey))
            return true;
    return false;
}

VorFeature* VorEntityFactory::createFeature(VorFeature::SubType type) {
    Call call(className, "createFeature");
    if (call) call.in("type", type);
    // The range test comes first, since kindOf would read past the table for a bad number.
    return created<VorFeature>(call, hasIndex(subTypes, type) ? kindOf(type).make(type) : nullptr);
}

VorFeature* VorEntityFactory::createFeature(VorEntity::TypeID type) {
    Call call(className, "createFeature");
    if (call) call.in("type", type);
    // VorARCWELDFEATURE thus gives ArcWeldFeature, not the fillet, groove or plug weld that follow
    // it.
    for (int i = 0; i < countOf(subTypes); ++i)
        if (const Kind& kind = *subTypes[i].kind; kind.type == type)
            return created<VorFeature>(call, kind.make(VorFeature::SubType(i)));
    // The two abstract types have kinds but no rows, so they end up here as well and get their own
    // message.
    return refused<VorFeature>(call, VorInfo::VorWARN, "VorEntityFactory::createFeature()", lineEnd,
                               type == VorEntity::VorFEATURE || type == VorEntity::VorSURFACEADDFEATURE
                                   ? "Supplied Type is an abstract parent class\n"
                                   : "Supplied Type is not of subtype VorEntity::VorFEATURE\n");
}
