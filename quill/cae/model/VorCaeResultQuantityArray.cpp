/*
 * Stores result values for CAE ids, as blocks of doubles laid end to end in one vector, all as
 * long as the header's type demands. A map leads from an id's allocation index to its key and to
 * the start of its block. Values come in through addResultQuantityValues and go out as copies,
 * found through valuesOf. Ids destroyed in the meantime are not removed at once:
 * numResultQuantityValues and getResultQuantityIds call forgetRemoved before they look at the map.
 * The header also provides the hash and the comparison by which equal descriptions can be
 * recognised.
 */
#include <quill/cae/model/Reports.h>
#include <quill/cae/model/UnitTable.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/HandOut.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Give.h>

#include <algorithm>

using namespace quill;

namespace {

using ArrayData = _VorCaeResultQuantityArray;
using Header = ArrayData::Header;

// Drops const because even const methods may change the array: counting and listing first discard
// the entries of ids that are gone.
ArrayData& own(const VorCaeResultQuantityArray* array) {
    return const_cast<ArrayData&>(*static_cast<const ArrayData*>(array));
}

/// Null for what is no id, or no more: lists of hosts go on naming those that were destroyed.
_VorCaeId* knownId(const VorEntity* entity) { return _VorCaeManager::instance()->ids.known(entity); }

// Lets the messages be built for an entry that is no id as well, from a key without numbers.
CaeKey keyOf(const _VorCaeId* id) { return id ? id->key : CaeKey(); }

void reportMissingQuantity(const char* heading, _VorCaeId* id, const char* context, VorEntityList* faults) {
    report(faults, {heading, VorFault::VorINVALID_PARAM_FAULT},
           "A result quantity matching the provided VorCaeId" +
               numbersOf(keyOf(id), " elementId=\"", " nodeId=\"", "\"") + " does not exist.  Skipping...\n",
           context, id);
}

/// The descriptions go to the journal as many as they will be.
template <class Units>
void giveHeader(Call& call, const Header& header, const int& count, VorString& resultType,
                VorString& analysisType, VorCaeManager::Location& resultLocation, Units& units,
                VorString*& descriptions, VorCaeManager::DimType& dimType) {
    // The journal gets the address of count, which is why it is passed by reference and belongs to
    // the caller. units is noted here but set by the callers, each in its own type.
    if (call) {
        call.out("resultType", resultType);
        call.out("analysisType", analysisType);
        call.out("resultLocation", resultLocation);
        call.out("units", units);
        call.outArray("descriptions", &count, &descriptions, {.evenOnFailure = true});
        call.out("dimType", dimType);
    }
    resultType = header.base.resultType;
    analysisType = header.base.analysisType;
    resultLocation = header.base.resultLocation;
    // Allocated with new[] and not released here. Without descriptions the pointer is null and the
    // copy below does nothing.
    descriptions = count ? new VorString[std::size_t(count)] : nullptr;
    std::ranges::copy(header.descriptions, descriptions);
    dimType = header.dimType;
}

int giveValues(const VorCaeResultQuantityArray* self, VorEntityList* caeIds, VorEntityList** faultsOut,
               double*& values) {
    Call call(self, ArrayData::className, "getResultQuantityValues");
    // Fixes the length of each block: with 3 components and 4 ids the caller gets 12 values.
    const std::size_t components = own(self).header.components();
    const int count = caeIds ? items(*caeIds).size() * int(components) : 0;
    if (call) {
        call.in("caeIds", caeIds);
        if (faultsOut) call.out("faults", *faultsOut, {.evenOnFailure = true});
        call.outArray("valueArray", &count, &values, {.evenOnFailure = true});
    }
    // Stays true for a null list, which therefore succeeds with no values.
    bool all = true;
    {
        const CallFaults faults(faultsOut);
        double* next = values = handOut<double>(std::size_t(count));
        if (caeIds)
            for (const VorEntity* entity : items(*caeIds)) {
                _VorCaeId* const id = knownId(entity);
                const double* found = own(self).valuesOf(id);
                // A missing quantity is filled with -1.0 so that later blocks keep their place:
                // with 3 components and the second of three ids missing, positions 3 to 5 hold
                // -1.0 and the third id starts at 6. As -1.0 can also be a real value, the status
                // and the faults tell the two apart.
                next = found ? std::copy_n(found, components, next) : std::fill_n(next, components, -1.0);
                if (found) continue;
                reportMissingQuantity("VorCaeResultQuantityArray::getResultQuantityValues( )", id, "CaeIds",
                                      faults);
                all = false;
            }
    }
    return call.status(all);
}

} // namespace

bool Header::Base::operator==(const Base& other) const {
    return resultType == other.resultType && analysisType == other.analysisType &&
           resultLocation == other.resultLocation && units == other.units;
}

// texts may be null for no descriptions; otherwise it must hold as many as componentsOf gives for
// the type. The hash is taken from this->base because the parameter of that name has already been
// moved from.
Header::_VorCaeResultQuantityArrayHeader(Base base, const VorString* texts, VorCaeManager::DimType dimType)
    : base(std::move(base)), descriptions(texts, texts + (texts ? componentsOf(dimType) : 0)),
      dimType(dimType), hash(this->base.hash()) {
    // Multiplying at each step makes the order of the descriptions count.
    for (const VorString& description : descriptions)
        hash = hash * 31 + std::hash<JtString>()(core(description));
    // Turns a hash of 0 into 1, so no header ever has 0.
    hash = std::max<std::size_t>(hash, 1);
}

// The type's numeric value is the index: 2 gives 3 components. A value outside the table gives 0,
// and an array with such a header takes no values.
std::size_t Header::componentsOf(VorCaeManager::DimType dimType) {
    static constexpr std::size_t counts[] = {0, 1, 3, 6};
    return hasIndex(counts, dimType) ? counts[dimType] : 0;
}

// Location and units are left out, so bases that differ only there share a hash. That is allowed,
// because equality is decided by the full comparison.
std::size_t Header::Base::hash() const {
    return std::hash<JtString>()(core(resultType) + core(analysisType));
}

// Compares the contents and not the hashes, since different headers can have the same hash.
bool Header::matches(const Header& other) const {
    return base == other.base && dimType == other.dimType && descriptions == other.descriptions;
}

// Null if there is no id or it has no values. The pointer leads into the vector and may be invalid
// after the next add, so the getters copy from it at once.
const double* ArrayData::valuesOf(const VorEntity* id) const {
    const auto found = id ? _entries.find(id->allocIndex()) : _entries.end();
    return found == _entries.end() ? nullptr : &_values[found->second.first];
}

bool ArrayData::add(_VorCaeId& id, const double* values) {
    // The current size is where the new block will begin, so it must be read before the insertion:
    // with 3 components the third id added starts at 6. If the id already has an entry, its old
    // values stay.
    if (!_entries.try_emplace(id.allocIndex(), Entry{id.key, _values.size()}).second) return false;
    // Lowest and highest allocation index added so far. forgetRemoved does not narrow them again.
    _first = std::min(_first, id.allocIndex()), _last = std::max(_last, id.allocIndex());
    _values.insert(_values.end(), values, values + header.components());
    return true;
}

// Whichever are fewer are looked at: the ids that went since the last time, or those with values.
void ArrayData::forgetRemoved(const IdTable& ids) {
    // The table's list of removed ids is read like a log, with _knownRemoved marking how far. It
    // must not become shorter than that mark, as the difference below is unsigned.
    const std::vector<long>& removed = ids.removed();
    // With 1000 entries and 5 new removals, 5 keys are erased; with 10 entries and 5000 removals,
    // the 10 entries are checked instead. Only the map shrinks: the blocks stay in the vector, so
    // the starts of the others remain right.
    if (removed.size() - _knownRemoved < _entries.size())
        for (; _knownRemoved < removed.size(); ++_knownRemoved) _entries.erase(removed[_knownRemoved]);
    else if (removed.size() > _knownRemoved)
        std::erase_if(_entries, [&](const auto& entry) {
            // The same numbers may have been registered again for a new id. The allocation index
            // shows whether the entry still belongs to the id now found under its key.
            const _VorCaeId* id = ids.find(entry.second.id);
            return !id || id->allocIndex() != entry.first;
        });
    _knownRemoved = removed.size();
}

int VorCaeResultQuantityArray::getHeaderInternals(VorString& resultType, VorString& analysisType,
                                                  VorCaeResultQuantityArrayLocation& resultLocation,
                                                  VorCaeUnits& units, VorString*& descriptions,
                                                  VorCaeResultQuantityArrayType& dimType) const {
    Call call(this, className, "getHeaderInternals");
    const Header& header = own(this).header;
    const int count = countOf(header.descriptions);
    giveHeader(call, header, count, resultType, analysisType, resultLocation, units, descriptions, dimType);
    // This overload passes the stored units on as they are, so it has no conversion that could
    // fail.
    units = header.base.units;
    return call.status(1);
}

int VorCaeResultQuantityArray::getHeaderInternals(VorString& resultType, VorString& analysisType,
                                                  VorCaeResultQuantityArrayLocation& resultLocation,
                                                  VorUnits& units, VorString*& descriptions,
                                                  VorCaeResultQuantityArrayType& dimType) const {
    Call call(this, className, "getHeaderInternals");
    const Header& header = own(this).header;
    const int count = countOf(header.descriptions);
    giveHeader(call, header, count, resultType, analysisType, resultLocation, units, descriptions, dimType);
    // Only the length part of the units fits into VorUnits. The other outputs are already filled,
    // so the caller has them even if this fails.
    units = lengthOf(header.base.units.semanticUnits());
    if (units != VorUNKNOWN) return call.status(1);
    // For file format 1 unknown units are just a warning and the call succeeds; for other formats
    // they are an error and it fails.
    const bool knewOnlyLengths = _VorCaeManager::instance()->fileFormat == 1;
    post(knewOnlyLengths ? VorInfo::VorWARN : VorInfo::VorERROR,
         "VorCaeResultQuantityArray::getHeaderInternals( VorString&, VorString&, "
         "VorCaeResultQuantityArrayLocation&, VorUnits&, VorString*&, VorCaeResultQuantityArrayType&",
         lineEnd, "Unable to convert units to VorUnits", lineEnd);
    return call.status(knewOnlyLengths);
}

int VorCaeResultQuantityArray::addResultQuantityValues(VorEntityList* caeIds, const double* valueArray) {
    Call call(this, className, "addResultQuantityValues");
    const int components = int(own(this).header.components());
    if (call) {
        call.in("caeIds", caeIds);
        call.array("valueArray", caeIds ? items(*caeIds).size() * components : 0, valueArray);
    }
    // Nothing to add counts as success. This also covers a header whose type has no components.
    if (!caeIds || !valueArray || !components) return call.status(1);
    for (VorEntity* entity : items(*caeIds)) {
        _VorCaeId* const id = knownId(entity);
        if (!id)
            post(VorInfo::VorWARN, className, "::addResultQuantityValues()\n",
                 "An entry is no VorCaeId.  Skipping...\n");
        else if (!own(this).add(*id, valueArray))
            post(VorInfo::VorWARN, className, "::addResultQuantityValues()\n",
                 "A result quantity matching the provided VorCaeId ", static_cast<const void*>(entity),
                 " already exists.  Skipping...\n");
        // Advances for skipped entries too, because the values are laid out by position in the
        // list: with 3 components the third entry reads from 6, whatever became of the second.
        valueArray += components;
    }
    // Skipped entries are posted as warnings but do not change the status.
    return call.status(1);
}

int VorCaeResultQuantityArray::removeResultQuantityValues(VorEntityList* caeIds) {
    Call call(this, className, "removeResultQuantityValues");
    if (call) call.in("caeIds", caeIds);
    // An empty list fails here, although adding one succeeds.
    if (!caeIds || items(*caeIds).size() == 0) return call.status(0);
    bool all = true;
    for (const VorEntity* entity : items(*caeIds)) {
        const _VorCaeId* const id = knownId(entity);
        if (own(this).remove(id)) continue;
        post(VorInfo::VorWARN, "VorCaeResultQuantityArray::removeResultQuantityValues( VorEntityList* )",
             lineEnd, "A result quantity matching the provided VorCaeId",
             numbersOf(keyOf(id), " elementId: ", " nodeId: "), " does not exist.  Skipping...", lineEnd);
        // One miss fails the call, but the loop goes on and the remaining entries are still
        // removed.
        all = false;
    }
    return call.status(all);
}

int VorCaeResultQuantityArray::numResultQuantityValues(int& numValues) const {
    // Without this, the count would include ids that have been destroyed since the last look.
    own(this).forgetRemoved(_VorCaeManager::instance()->ids);
    return give(Call(this, className, "numResultQuantityValues"), "numValues", numValues,
                countOf(own(this)._entries));
}

int VorCaeResultQuantityArray::getResultQuantityIds(VorEntityList*& caeIds) const {
    Call call(this, className, "getResultQuantityIds");
    const IdTable& table = _VorCaeManager::instance()->ids;
    // Must precede the loop, which looks each entry up by its key: a destroyed id would put a null
    // into the list, or a newer id with the same numbers.
    own(this).forgetRemoved(table);
    std::vector<_VorCaeId*> ids;
    for (const auto& [number, entry] : own(this)._entries) ids.push_back(table.find(entry.id));
    return give(std::move(call), "caeIds", caeIds, handOutList(ids));
}

int VorCaeResultQuantityArray::getResultQuantityValue(VorCaeId* caeId, double*& valueArray) const {
    Call call(this, className, "getResultQuantityValue");
    const int count = int(own(this).header.components());
    if (call) call.in("caeId", caeId), call.outArray("valueArray", &count, &valueArray);
    _VorCaeId* const id = knownId(caeId);
    const double* found = own(this).valuesOf(id);
    // The caller gets a copy, so it can neither change the stored values nor be affected by later
    // additions. Without values it gets null, not a filling of -1.0 as in the list version.
    valueArray = found ? handOut(found, std::size_t(count)) : nullptr;
    // A null argument has its own message, since a missing quantity could not be described without
    // an id.
    if (!caeId)
        post(VorInfo::VorWARN, "VorCaeResultQuantityArray::getResultQuantityValue( VorCaeId*, double*&)",
             lineEnd, "NULL input VorCaeId pointer.", lineEnd);
    else if (!found)
        reportMissingQuantity("VorCaeResultQuantityArray::getResultQuantityValue( )", id, "CaeId", nullptr);
    return call.status(found != nullptr);
}

int VorCaeResultQuantityArray::getResultQuantityValues(VorEntityList* caeIds, VorEntityList*& faults,
                                                       double*& valueArray) const {
    return giveValues(this, caeIds, &faults, valueArray);
}

int VorCaeResultQuantityArray::getResultQuantityValues(VorEntityList* caeIds, double*& valueArray) const {
    return giveValues(this, caeIds, nullptr, valueArray);
}
