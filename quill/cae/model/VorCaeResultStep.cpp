#include <quill/cae/model/Results.h>

#include <quill/core/FromEnds.h>
#include <quill/core/Indexed.h>
#include <quill/journal/Give.h>

using namespace quill;

namespace {

using Array = VorCaeResultQuantityArray;
using Legend = VorCaeResultQuantityStepLegend;
using Entry = _VorCaeResultStep::Entry;

_VorCaeResultStep& own(const VorCaeResultStep* step) {
    return const_cast<_VorCaeResultStep&>(*static_cast<const _VorCaeResultStep*>(step));
}

int placeOf(const VorCaeResultStep* step, const Array* array, int startAt = 0) {
    for (int i = startAt; const Entry* entry = itemAt(own(step).entries, i); ++i)
        if (entry->array == array) return i;
    return -1;
}

/// Names the array as an input of the call. Null when the step doesn't hold it.
Entry* entryIn(Call& call, const VorCaeResultStep* step, Array* array) {
    if (call) call.in("array", array);
    return itemAt(own(step).entries, placeOf(step, array));
}

Legend* legendDescribed(const Entry& entry, const VorString& description) {
    for (auto* legend : entry.legends)
        if (legend->description == description) return legend;
    return nullptr;
}

} // namespace

bool _VorCaeResultStep::removeArrays(int start, int count) {
    for (int i = start; hasIndex(entries, i) && (count < 0 || i - start < count); ++i) {
        auto& steps = itemAt(entries, i)->array->steps;
        steps.remove(std::size_t(anyIndexOf(steps, this)));
    }
    return removeAt(entries, start, count);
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
                countOf(own(this).entries));
}

Array* VorCaeResultStep::resultQuantityArray(int index) const {
    Call call(this, className, "resultQuantityArray");
    if (call) call.in("index", index);
    const Entry* entry = itemAt(own(this).entries, index);
    return call.result<Array*>(entry ? entry->array : nullptr);
}

int VorCaeResultStep::addResultQuantityArray(Array* array) {
    Call call(this, className, "addResultQuantityArray");
    if (entryIn(call, this, array)) {
        post(VorInfo::VorWARN, "VorCaeResultStep::addResultQuantityArray(VorCaeResultQuantityArray*)",
             "input result quantity array already exists in this VorCaeResultQuantityStep.\n");
        return call.status(0);
    }
    if (!array) return call.status(0);
    own(this).entries.push_back({static_cast<_VorCaeResultQuantityArray*>(array), {}});
    own(this).entries.back().array->steps.push_back(&own(this));
    return call.status(1);
}

int VorCaeResultStep::remove(int index, int numToRemove) {
    Call call(this, className, "remove");
    if (call) call.in("index", index), call.in("numToRemove", numToRemove);
    const int before = countOf(own(this).entries);
    return call.status(hasIndex(own(this).entries, index, "VorCaeResultStep::remove( int, int )", lineEnd,
                                "Index out of bounds", lineEnd) &&
                       own(this).removeArrays(index, numToRemove) && numToRemove <= before - index);
}

int VorCaeResultStep::remove(Array* array) {
    Call call(this, className, "remove");
    if (call) call.in("array", array);
    return call.status(own(this).removeArrays(placeOf(this, array), 1));
}

int VorCaeResultStep::find(Array* array, int& index, int startAt) const {
    Call call(this, className, "find");
    if (call) call.in("array", array), call.out("index", index), call.in("startAt", startAt);
    if (!array)
        post(VorInfo::VorWARN, "VorCaeResultStep::find( VorCaeResultQuantityArray*, int&, int )", lineEnd,
             "NULL input result quantity array.", lineEnd);
    index = placeOf(this, array, startAt);
    return call.status(index >= 0);
}

Array* VorCaeResultStep::find(const VorString& resultType, VorCaeManager::Location resultLocation,
                              const VorString& analysisType, const VorString* descriptions,
                              VorCaeManager::DimType dimType) const {
    Call call(this, className, "find");
    _VorCaeResultQuantityArrayHeader wanted({resultType, analysisType, resultLocation, {}}, descriptions,
                                            dimType);
    if (call) {
        call.in("resultType", resultType);
        call.in("resultLocation", resultLocation);
        call.in("analysisType", analysisType);
        call.array("descriptions", int(wanted.components()), descriptions);
        call.in("dimType", dimType);
    }
    for (const Entry& entry : own(this).entries) {
        wanted.base.units = entry.array->header.base.units;
        if (entry.array->header.matches(wanted)) return call.result<Array*>(entry.array);
    }
    return call.result<Array*>(nullptr);
}

// Legends

int VorCaeResultStep::numResultQuantityStepLegends(Array* array, int& numLegends) const {
    Call call(this, className, "numResultQuantityStepLegends");
    const Entry* entry = entryIn(call, this, array);
    if (call) call.out("numLegends", numLegends);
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
    auto* added = static_cast<_VorCaeResultQuantityStepLegend*>(legend);
    if (!added)
        post(VorInfo::VorWARN,
             "VorCaeResultStep::addResultQuantityStepLegend( VorCaeResultQuantityArray*, "
             "VorCaeResultQuantityStepLegend* ).",
             lineEnd, "NULL input legend.", lineEnd);
    if (!added || !entry) return call.status(0);
    if (legendDescribed(*entry, added->description)) {
        post(VorInfo::VorWARN,
             "_VorCaeResultStep::addResultQuantityStepLegend( VorCaeResultQuantityArray*, "
             "VorCaeResultQuantityStepLegend* ).",
             lineEnd,
             "Input VorCaeResultQuantityStepLegend clashes with an existing VorCaeResultQuantityStepLegend.",
             lineEnd);
        return call.status(0);
    }
    entry->legends.push_back(added);
    return call.status(1);
}

int VorCaeResultStep::removeLegendForResultQuantityArray(Array* array, int index) {
    Call call(this, className, "removeLegendForResultQuantityArray");
    Entry* entry = entryIn(call, this, array);
    if (call) call.in("index", index);
    return call.status(entry && removeAt(entry->legends, index, 1));
}

int VorCaeResultStep::remove(Legend* legend) {
    Call call(this, className, "remove");
    if (call) call.in("legend", legend);
    for (Entry& entry : own(this).entries) std::erase(entry.legends, legend);
    return call.status(1);
}

Legend* VorCaeResultStep::find(Array* array, const VorString& description) const {
    Call call(this, className, "find");
    const Entry* entry = entryIn(call, this, array);
    if (call) call.in("description", description);
    return call.result(entry && !description.isEmpty() ? legendDescribed(*entry, description) : nullptr);
}
