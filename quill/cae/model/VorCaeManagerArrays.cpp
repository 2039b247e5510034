/*
 * Creates arrays of result quantities and finds them by what their numbers mean. A call first
 * gathers its arguments into a temporary header, naming them for the journal on the way. To
 * create, createArray checks that header, looks for an equal one among those of the manager,
 * stores a copy if there is none, and ties the new array to the shared one. A search by values
 * builds its header in the same way and goes through the same headerLike, so both agree on what is
 * equal.
 */
#include <quill/cae/model/ManagerCalls.h>
#include <quill/cae/model/UnitTable.h>

#include <algorithm>

using namespace quill;

namespace {

using Array = VorCaeResultQuantityArray;
using Header = _VorCaeManager::Header;

/// Names what all calls begin with as inputs.
template <class Units>
Header::Base baseIn(Call& call, const VorString& resultType, const VorString& analysisType,
                    VorCaeManager::Location resultLocation, const Units& units) {
    // The journal gets the units as the caller gave them, before any conversion.
    if (call) {
        call.in("resultType", resultType);
        call.in("analysisType", analysisType);
        call.in("resultLocation", resultLocation);
        call.in("units", units);
    }
    // A plain length unit becomes the matching CAE unit here. An array made through the overload
    // with VorUnits can therefore also be found through the one with VorCaeUnits.
    if constexpr (std::is_same_v<Units, VorUnits>)
        return {resultType, analysisType, resultLocation, unitOfLength(units)};
    else
        return {resultType, analysisType, resultLocation, units};
}

/// Without descriptions the header has no type either, which every call refuses.
Header headerIn(Call& call, const Header::Base& base, const VorString* descriptions,
                VorCaeManager::DimType dimType) {
    // The type decides how many descriptions are read through the pointer: 3 for a vector, 6 for a
    // tensor. The caller's array has to be that long.
    if (call) call.array("descriptions", int(Header::componentsOf(dimType)), descriptions);
    // For a null pointer the list of descriptions stays empty, and a test for empty descriptions
    // finds nothing wrong with an empty list. The missing type is what makes createArray refuse.
    return {base, descriptions, descriptions ? dimType : Array::VorCAE_RESULT_TYPE_NONE};
}

int findArray(Call& call, _VorCaeManager& manager, const Header::Base& base, const VorString* descriptions,
              VorCaeManager::DimType dimType, Array*& array) {
    // This comes before dimType is named, since it names the descriptions, which precede dimType
    // in the parameters.
    const Header wanted = headerIn(call, base, descriptions, dimType);
    if (call) call.in("dimType", dimType), call.out("array", array);
    const Header* header = manager.headerLike(wanted);
    // A known header may have no arrays left once they were destroyed, so front() needs the test.
    // Of three arrays that say the same the oldest is returned, and after that is destroyed, the
    // second.
    array = header && !header->wasInFile && !header->arrays.empty() ? header->arrays.front() : nullptr;
    return call.status(array != nullptr);
}

} // namespace

// Returns null with a warning when the manager is off or the header is incomplete. Both tests come
// before the stored headers are touched, so a refused header leaves no trace.
_VorCaeResultQuantityArray* _VorCaeManager::createArray(const Header& header) {
    if (!enabled()) {
        post(VorInfo::VorWARN, "VorCaeManager::createCaeResultQuantityArray()\n",
             "Cannot add Cae Result unless ", "VorEnvironment::CaeManagerEnable = 1\n");
        return nullptr;
    }
    const Header::Base& base = header.base;
    // This relies on the order of the enum values: a new location with a value outside these two
    // would be refused.
    const bool isSomewhere = base.resultLocation >= Array::VorCAE_LOCATION_NODAL &&
                             base.resultLocation <= Array::VorCAE_LOCATION_ELEMENT_NODAL;
    // One empty description is enough to refuse, so a vector needs all three. The units are not
    // tested.
    if (base.resultType.isEmpty() || base.analysisType.isEmpty() || !isSomewhere || !header.dimType ||
        std::ranges::any_of(header.descriptions, &VorString::isEmpty)) {
        post(VorInfo::VorWARN, "VorCaeManager::createCaeResultQuantityArray( )", lineEnd,
             "Invalid parameters", lineEnd);
        return nullptr;
    }
    // The new array must refer to the stored header and not to the parameter, which is often a
    // temporary of the calling method. Copying a header leaves out its arrays, so a newly stored
    // one starts with an empty list.
    Header* const known = headerLike(header);
    Header& shared = known ? *known : headers.emplace(header.hash, header)->second;
    // The array keeps a reference to the header for life, so stored headers must not move or go
    // while they have arrays.
    shared.arrays.push_back(arrays.make(shared));
    return shared.arrays.back();
}

Header* _VorCaeManager::headerLike(const Header& header) {
    // One hash can belong to several headers. It leaves out the units, so the same quantity in two
    // units falls into one range, and matches has to decide for each.
    for (auto [each, end] = headers.equal_range(header.hash); each != end; ++each)
        if (each->second.matches(header)) return &each->second;
    return nullptr;
}

Array* VorCaeManager::createCaeResultQuantityArray(const VorString& resultType, const VorString& analysisType,
                                                   Location resultLocation, VorUnits units,
                                                   const VorString* descriptions, DimType dimType) {
    Call call(this, className, "createCaeResultQuantityArray");
    // baseIn is an argument and so runs before the body of headerIn. The journal thus gets the
    // inputs in the order of the parameters, with dimType last.
    const Header header =
        headerIn(call, baseIn(call, resultType, analysisType, resultLocation, units), descriptions, dimType);
    if (call) call.in("dimType", dimType);
    return call.result<Array*>(own(this).createArray(header));
}

Array* VorCaeManager::createCaeResultQuantityScalarArray(const VorString& resultType,
                                                         const VorString& analysisType,
                                                         Location resultLocation, const VorCaeUnits& units,
                                                         const VorString& description) {
    Call call(this, className, "createCaeResultQuantityScalarArray");
    const auto base = baseIn(call, resultType, analysisType, resultLocation, units);
    if (call) call.in("description", description);
    // A scalar has one component, so the header reads just one string through this address. It
    // cannot be null, which is why headerIn with its test is not needed.
    return call.result<Array*>(own(this).createArray({base, &description, Array::VorCAE_RESULT_TYPE_SCALAR}));
}

Array* VorCaeManager::createCaeResultQuantityVectorArray(const VorString& resultType,
                                                         const VorString& analysisType,
                                                         Location resultLocation, const VorCaeUnits& units,
                                                         const VorString* descriptions) {
    Call call(this, className, "createCaeResultQuantityVectorArray");
    const auto base = baseIn(call, resultType, analysisType, resultLocation, units);
    // The header reads three descriptions. A null pointer ends in the warning for invalid
    // parameters and a null result.
    return call.result<Array*>(
        own(this).createArray(headerIn(call, base, descriptions, Array::VorCAE_RESULT_TYPE_VECTOR)));
}

Array* VorCaeManager::createCaeResultQuantityTensorArray(const VorString& resultType,
                                                         const VorString& analysisType,
                                                         Location resultLocation, const VorCaeUnits& units,
                                                         const VorString* descriptions) {
    Call call(this, className, "createCaeResultQuantityTensorArray");
    const auto base = baseIn(call, resultType, analysisType, resultLocation, units);
    // As for a vector, but six descriptions are read, and one that is empty refuses the whole
    // array.
    return call.result<Array*>(
        own(this).createArray(headerIn(call, base, descriptions, Array::VorCAE_RESULT_TYPE_TENSOR)));
}

int VorCaeManager::numResultQuantityArrays() const {
    return Call(this, className, "numResultQuantityArrays").result(countOf(own(this).arrays));
}

Array* VorCaeManager::resultQuantityArray(int index) const {
    return listedAt<Array>(Call(this, className, "resultQuantityArray"), own(this).arrays, index);
}

int VorCaeManager::findResultQuantityArray(const VorString& resultType, const VorString& analysisType,
                                           Location resultLocation, const VorCaeUnits& units,
                                           const VorString* descriptions, DimType dimType,
                                           Array*& array) const {
    Call call(this, className, "findResultQuantityArray");
    return findArray(call, own(this), baseIn(call, resultType, analysisType, resultLocation, units),
                     descriptions, dimType, array);
}

int VorCaeManager::findResultQuantityArray(const VorString& resultType, const VorString& analysisType,
                                           Location resultLocation, VorUnits units,
                                           const VorString* descriptions, DimType dimType,
                                           Array*& array) const {
    Call call(this, className, "findResultQuantityArray");
    // After the conversion in baseIn this is the same search as in the overload above.
    return findArray(call, own(this), baseIn(call, resultType, analysisType, resultLocation, units),
                     descriptions, dimType, array);
}

int VorCaeManager::findResultQuantityArray(Array* array, int& index, int startAt) const {
    // This looks for the array itself and not for its header, so it also finds those that the
    // search by values passes by because their header was in a file.
    return findListed(Call(this, className, "findResultQuantityArray"), own(this).arrays, "array", array,
                      index, startAt,
                      "VorCaeManager::findCaeResultQuantityArray(VorCaeResultQuantityArray*, int&, int)",
                      "NULL input result quantity array.\n");
}
