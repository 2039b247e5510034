/*
 * Keeps the arrays of a result step and the legends attached to each array, and answers lookups by
 * index, pointer, header or description. The links run both ways: a step lists its arrays and
 * legends, while an array records its steps and a legend its holders, as pairs of step and entry.
 * The public methods journal the call and check the input, then leave the change to the internal
 * append and remove methods, which update both ends of a link together. Those internal methods
 * don't check for duplicates, so the public add methods have to do it first.
 */
#include <quill/cae/model/_VorCaeManager.h>

#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Give.h>

#include <string>

using namespace quill;

namespace {

using Array = VorCaeResultQuantityArray;
using Legend = VorCaeResultQuantityStepLegend;
using Entry = _VorCaeResultStep::Entry;

// Casts const away so that const and non-const methods can share this one accessor. Const methods
// must therefore take care not to change the step through it.
_VorCaeResultStep& own(const VorCaeResultStep* step) {
    return const_cast<_VorCaeResultStep&>(*static_cast<const _VorCaeResultStep*>(step));
}

/// Names the array as an input of the call. Null when the step doesn't hold it.
Entry* entryIn(Call& call, const VorCaeResultStep* step, Array* array) {
    // The array is journaled here, so callers with further parameters name those after this call
    // to keep them in the order of the signature.
    if (call) call.in("array", array);
    return entityAt(own(step).entries(), indexOf(own(step).entries(), array));
}

Legend* legendDescribed(const Entry& entry, const VorString& description) {
    return entityAt(entry.legends, entry.legends.find(core(description)));
}

} // namespace

// Supplies the key under which an entry's legend list files a legend. A null legend has no key,
// which differs from having an empty description.
std::optional<JtString> ByDescription::operator()(const _VorCaeResultQuantityStepLegend* legend) const {
    if (!legend) return {};
    return core(legend->description);
}

// The length prefix keeps the border between name and label. Name "ab" with label "c" gives
// "2:abc", and "a" with "bc" gives "1:abc"; without the prefix both would be "abc".
JtString _VorCaeResultStep::keyOf(const VorString& name, const VorString& label) {
    return JtString(std::to_string(core(name).size()) + ":") + core(name) + core(label);
}

void _VorCaeResultStep::append(Array& array) {
    // The entry is allocated on its own because legends keep its address in their holders, and
    // that address must stay valid when the list grows. _entries and _arrays run in parallel, so
    // the same index means the same array in both.
    _entries.push_back(std::make_unique<Entry>(&array));
    _arrays.push_back(&array);
    array.steps.insert(this);
}

bool _VorCaeResultStep::removeArrays(int start, int count) {
    // A negative count runs to the end of the list. Comparing i - start with the count, rather
    // than i with start + count, can't overflow for a huge count.
    for (int i = start; hasIndex(_entries, i) && (count < 0 || i - start < count); ++i) {
        Entry& entry = *entityAt(_entries, i);
        // The back links are dropped while the entries still exist, since the lists are cut only
        // after the loop. A link left behind would point to a removed entry.
        entry.array->steps.erase(this);
        for (Legend* legend : entry.legends) legend->holders.erase({this, &entry});
    }
    removeAt(_arrays, start, count);
    return removeAt(_entries, start, count);
}

void _VorCaeResultStep::append(Entry& entry, Legend& legend) {
    entry.legends.push_back(&legend);
    // The entry is part of the pair because one legend may hang on several arrays of the same
    // step.
    legend.holders.emplace(this, &entry);
}

bool _VorCaeResultStep::removeLegend(Entry& entry, int index) {
    if (!hasIndex(entry.legends, index)) return false;
    // The holder is erased before the legend leaves the list; afterwards the index would name
    // another legend or none.
    entityAt(entry.legends, index)->holders.erase({this, &entry});
    return removeAt(entry.legends, index, 1);
}

void _VorCaeResultStep::removeLegend(Legend& legend) {
    // Holders are ordered by step first, so searching from {this, nullptr} finds this step's first
    // entry. Each pass erases that pair, which invalidates the iterator, so the search starts
    // afresh until no pair of this step is left. The legend's index comes from its description,
    // which is unique within an entry.
    for (auto at = legend.holders.lower_bound({this, nullptr});
         at != legend.holders.end() && at->first == this; at = legend.holders.lower_bound({this, nullptr}))
        removeLegend(*at->second, at->second->legends.find(core(legend.description)));
}

int VorCaeResultStep::name(VorString& name) const {
    return give(Call(this, className, "name"), "name", name, own(this).ownName);
}

int VorCaeResultStep::label(VorString& label) const {
    return give(Call(this, className, "label"), "label", label, own(this).ownLabel);
}

// Arrays

int VorCaeResultStep::numResultQuantityArrays(int& numArrays) const {
    return give(Call(this, className, "numResultQuantityArrays"), "numArrays", numArrays,
                countOf(own(this).entries()));
}

Array* VorCaeResultStep::resultQuantityArray(int index) const {
    Call call(this, className, "resultQuantityArray");
    if (call) call.in("index", index);
    const Entry* entry = entityAt(own(this).entries(), index);
    return call.result<Array*>(entry ? entry->array : nullptr);
}

int VorCaeResultStep::addResultQuantityArray(Array* array) {
    Call call(this, className, "addResultQuantityArray");
    // Refusing an array that is already held keeps one entry per array, on which lookup by pointer
    // depends.
    if (entryIn(call, this, array)) {
        post(VorInfo::VorWARN, "VorCaeResultStep::addResultQuantityArray(VorCaeResultQuantityArray*)",
             "input result quantity array already exists in this VorCaeResultQuantityStep.\n");
        return call.status(0);
    }
    // A pointer the manager doesn't know gives null here, so nothing is added and the status is 0.
    _VorCaeResultQuantityArray* const added = _VorCaeManager::instance()->arrays.known(array);
    if (added) own(this).append(*added);
    return call.status(added != nullptr);
}

int VorCaeResultStep::remove(int index, int numToRemove) {
    Call call(this, className, "remove");
    if (call) call.in("index", index), call.in("numToRemove", numToRemove);
    // Taken before the removal changes the count. With 5 arrays, index 3 and numToRemove 4, the
    // entries 3 and 4 are unlinked, but the status is 0 because 4 is more than the 2 available. A
    // negative numToRemove passes this last test.
    const int before = countOf(own(this).entries());
    return call.status(hasIndex(own(this).entries(), index, "VorCaeResultStep::remove( int, int )", lineEnd,
                                "Index out of bounds", lineEnd) &&
                       own(this).removeArrays(index, numToRemove) && numToRemove <= before - index);
}

int VorCaeResultStep::remove(Array* array) {
    Call call(this, className, "remove");
    if (call) call.in("array", array);
    return call.status(own(this).removeArrays(indexOf(own(this).entries(), array), 1));
}

int VorCaeResultStep::find(Array* array, int& index, int startAt) const {
    Call call(this, className, "find");
    if (call) call.in("array", array), call.out("index", index), call.in("startAt", startAt);
    // A null array is only warned about; the search still runs, so index is written in any case.
    if (!array)
        post(VorInfo::VorWARN, "VorCaeResultStep::find( VorCaeResultQuantityArray*, int&, int )", lineEnd,
             "NULL input result quantity array.", lineEnd);
    index = indexOf(own(this).entries(), array, startAt);
    return call.status(index >= 0);
}

Array* VorCaeResultStep::find(const VorString& resultType, VorCaeManager::Location resultLocation,
                              const VorString& analysisType, const VorString* descriptions,
                              VorCaeManager::DimType dimType) const {
    Call call(this, className, "find");
    // Built before the journaling because its components() gives the length of the descriptions
    // array.
    _VorCaeResultQuantityArrayHeader wanted({resultType, analysisType, resultLocation, {}}, descriptions,
                                            dimType);
    if (call) {
        call.in("resultType", resultType);
        call.in("resultLocation", resultLocation);
        call.in("analysisType", analysisType);
        call.array("descriptions", int(wanted.components()), descriptions);
        call.in("dimType", dimType);
    }
    return call.result<Array*>(own(this).findArray(wanted.hash, [&](const _VorCaeResultQuantityArray& array) {
        // The caller gives no units, so each candidate's own units are copied in before the
        // comparison. Units therefore can't make a match fail.
        wanted.base.units = array.header.base.units;
        return array.header.matches(wanted);
    }));
}

// Legends

int VorCaeResultStep::numResultQuantityStepLegends(Array* array, int& numLegends) const {
    Call call(this, className, "numResultQuantityStepLegends");
    const Entry* entry = entryIn(call, this, array);
    if (call) call.out("numLegends", numLegends);
    // An array without legends gives 0 with a good status, while an array the step doesn't hold
    // gives 0 with a failing one.
    numLegends = entry ? countOf(entry->legends) : 0;
    return call.status(entry != nullptr);
}

Legend* VorCaeResultStep::resultQuantityStepLegend(Array* array, int index) const {
    Call call(this, className, "resultQuantityStepLegend");
    const Entry* entry = entryIn(call, this, array);
    if (call) call.in("index", index);
    return call.result<Legend*>(entry ? entityAt(entry->legends, index) : nullptr);
}

int VorCaeResultStep::addResultQuantityStepLegend(Array* array, Legend* legend) {
    Call call(this, className, "addResultQuantityStepLegend");
    Entry* entry = entryIn(call, this, array);
    if (call) call.in("legend", legend);
    _VorCaeResultQuantityStepLegend* const added = _VorCaeManager::instance()->legends.known(legend);
    if (!added)
        post(VorInfo::VorWARN,
             "VorCaeResultStep::addResultQuantityStepLegend( VorCaeResultQuantityArray*, "
             "VorCaeResultQuantityStepLegend* ).",
             lineEnd, "NULL input legend.", lineEnd);
    // Checked after the warning, so a bad legend is reported even when the array is missing too. A
    // missing array alone fails without a message.
    if (!added || !entry) return call.status(0);
    // Descriptions must be unique within one array's entry, since they are the key for lookup and
    // removal. Adding the same legend twice is refused by this test as well, but another array may
    // hold it.
    if (legendDescribed(*entry, added->description)) {
        post(VorInfo::VorWARN,
             "_VorCaeResultStep::addResultQuantityStepLegend( VorCaeResultQuantityArray*, "
             "VorCaeResultQuantityStepLegend* ).",
             lineEnd,
             "Input VorCaeResultQuantityStepLegend clashes with an existing VorCaeResultQuantityStepLegend.",
             lineEnd);
        return call.status(0);
    }
    own(this).append(*entry, *added);
    return call.status(1);
}

int VorCaeResultStep::removeLegendForResultQuantityArray(Array* array, int index) {
    Call call(this, className, "removeLegendForResultQuantityArray");
    Entry* entry = entryIn(call, this, array);
    if (call) call.in("index", index);
    return call.status(entry && own(this).removeLegend(*entry, index));
}

int VorCaeResultStep::remove(Legend* legend) {
    Call call(this, className, "remove");
    if (call) call.in("legend", legend);
    // The manager is asked before the cast, so the pointer is used as a legend only if it is a
    // known one. The status is 1 even when the step held no such legend.
    if (_VorCaeManager::instance()->legends.contains(legend))
        own(this).removeLegend(*static_cast<_VorCaeResultQuantityStepLegend*>(legend));
    return call.status(1);
}

Legend* VorCaeResultStep::find(Array* array, const VorString& description) const {
    Call call(this, className, "find");
    const Entry* entry = entryIn(call, this, array);
    if (call) call.in("description", description);
    // An empty description finds nothing, even if the entry holds legends.
    return call.result(entry && !description.isEmpty() ? legendDescribed(*entry, description) : nullptr);
}
