/*
 * Creates, lists and finds the legends for result quantity steps, all kept in the manager's one
 * legend table. The creating methods check their input completely before they call make, so a
 * refused call posts a warning and leaves the table as it was. At most one global legend is let
 * in, while local ones are found by a key made of scale and description. The broader methods
 * createCaeResultQuantityStepLegend and findResultQuantityStepLegend note their arguments and
 * delegate to the narrower ones.
 */
#include <quill/cae/model/ManagerCalls.h>

#include <quill/core/Creating.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>
#include <string>

using namespace quill;

namespace {

using Legend = VorCaeResultQuantityStepLegend;

/// Null for a good ramp
const char* faultOfRamp(const double* ramp, int count) {
    // Has to come first: the last check reads the array, and counts such as 0 or -3 would pass the
    // test for a multiple of 3.
    if (!ramp || count < 1) return "Invalid ColorRampArray / NumRampValues.";
    // The count is of single components, not of colors: 6 values make two colors, and 7 are
    // refused.
    if (count % 3) return "Invalid NumRampValues value. This must be a multiple of 3.";
    // Both ends of the range are allowed. A NaN fails both comparisons and is therefore refused as
    // well.
    if (!std::all_of(ramp, ramp + count, [](double c) { return c >= 0 && c <= 1; }))
        return "At least one color component is out of range. Allowed values [0.0-1.0].";
    return nullptr;
}

void noteRamp(Call& call, const double* ramp, int count) {
    call.array("colorRampArray", count, ramp);
    call.in("numRampVals", count);
}

// Shared by the local and the combined creation, whose parameters both run from the custom values
// to the maximum.
void noteRange(Call& call, const double* customValues, int count, double min, double max) {
    call.array("customInterpolArray", count, customValues);
    call.in("numCustomVals", count);
    call.in("minLegendVal", min);
    call.in("maxLegendVal", max);
}

void noteSizes(Call& call, double deformScaleFactor, double arrowScaleFactor, int pointSize) {
    call.in("deformScaleFactor", deformScaleFactor);
    call.in("arrowScaleFactor", arrowScaleFactor);
    call.in("pointSize", pointSize);
}

int giveIfFound(Call& call, Legend*& legend, Legend* found) {
    if (call) call.out("legend", legend);
    // On a miss the caller's pointer keeps its value, so a caller that wants null must set it
    // beforehand, as findResultQuantityStepLegend does.
    if (found) legend = found;
    return call.status(found != nullptr);
}

} // namespace

// The colon ends the digits of the scale, so that different pairs cannot run together: a scale of
// 1 with "2x" gives "1:2x", a scale of 12 with "x" gives "12:x". Creation and lookup depend on
// this one format.
JtString _VorCaeResultQuantityStepLegend::localKey(VorCaeManager::Scale scale, const VorString& description) {
    return JtString(std::to_string(scale) + ":") + core(description);
}

Legend* VorCaeManager::createCaeResultQuantityStepGlobalLegend(const double* colorRampArray, int numRampVals,
                                                               double deformScaleFactor,
                                                               double arrowScaleFactor, int pointSize) {
    Call call(this, className, "createCaeResultQuantityStepGlobalLegend");
    if (call) {
        noteRamp(call, colorRampArray, numRampVals);
        noteSizes(call, deformScaleFactor, arrowScaleFactor, pointSize);
    }
    const char* fault = faultOfRamp(colorRampArray, numRampVals);
    // Searched only if the ramp is good, so a bad ramp is the fault that gets reported when both
    // apply.
    if (Legend* other = nullptr; !fault && findResultQuantityStepGlobalLegend(other))
        fault = "An existing global legend has been found. Only a single global legend can be defined.";
    if (fault)
        return refused<Legend>(call, VorInfo::VorWARN,
                               "VorCaeManager::createCaeResultQuantityStepGlobalLegend", lineEnd, fault,
                               lineEnd);
    // Nothing can be refused from here on, so no half-filled legend has to be taken out of the
    // table again. Scale, range and custom values stay as make leaves them.
    auto* legend = own(this).legends.make();
    legend->global = true;
    // The ramp is copied, so the caller may release its array after the call.
    legend->colorRamp.assign(colorRampArray, colorRampArray + numRampVals);
    legend->deformScaleFactor = deformScaleFactor;
    legend->arrowScaleFactor = arrowScaleFactor;
    legend->pointSize = pointSize;
    return created<Legend>(call, legend);
}

// Unlike the global legend, a local one is not refused because a similar one exists: several may
// share scale and description.
Legend* VorCaeManager::createCaeResultQuantityStepLocalLegend(Scale scale, const double* colorRampArray,
                                                              int numRampVals, const VorString& description,
                                                              const double* customInterpolArray,
                                                              int numCustomVals, double minLegendVal,
                                                              double maxLegendVal) {
    Call call(this, className, "createCaeResultQuantityStepLocalLegend");
    if (call) {
        call.in("scale", scale);
        noteRamp(call, colorRampArray, numRampVals);
        call.in("description", description);
        noteRange(call, customInterpolArray, numCustomVals, minLegendVal, maxLegendVal);
    }
    // Each check below ends the method through this, so the first fault found is the one that is
    // posted.
    const auto refuse = [&](const char* why) {
        return refused<Legend>(call, VorInfo::VorWARN,
                               "VorCaeManager::createCaeResultQuantityStepLocalLegend", lineEnd, why,
                               lineEnd);
    };
    // Values count as given only with both an array and a positive count; either one alone is
    // treated as none.
    const bool isCustom = scale == Legend::VorCAE_SCALE_CUSTOM,
               hasValues = customInterpolArray && numCustomVals > 0;
    if (scale != Legend::VorCAE_SCALE_LINEAR && !isCustom) return refuse("Invalid Scale parameter.");
    // The custom scale cannot do without values. For the linear scale they are optional.
    if (isCustom && !hasValues)
        return refuse("Invalid NumCustomVals and / or CustomInterpolArray parameter(s).");
    if (const char* fault = faultOfRamp(colorRampArray, numRampVals)) return refuse(fault);
    // Equal limits pass, so 0 and 0 is a valid range.
    if (minLegendVal > maxLegendVal)
        return refuse("Invalid MinLegendVal and / or MaxLegendVal parameter(s).");

    auto* legend = own(this).legends.make();
    legend->scale = scale;
    legend->colorRamp.assign(colorRampArray, colorRampArray + numRampVals);
    legend->description = description;
    // Depends on the values and not on the scale, so a linear legend keeps them too if they were
    // given.
    if (hasValues) legend->customValues.assign(customInterpolArray, customInterpolArray + numCustomVals);
    legend->min = minLegendVal;
    legend->max = maxLegendVal;
    return created<Legend>(call, legend);
}

Legend* VorCaeManager::createCaeResultQuantityStepLegend(
    Scale scale, const double* customInterpolArray, int numCustomVals, double minLegendVal,
    double maxLegendVal, const double* colorRampArray, int numRampVals, const VorString& resultType,
    const VorString& description, Location resultLocation, int isGlobal, double deformScaleFactor,
    double arrowScaleFactor, int pointSize) {
    Call call(this, className, "createCaeResultQuantityStepLegend");
    if (call) {
        call.in("scale", scale);
        noteRange(call, customInterpolArray, numCustomVals, minLegendVal, maxLegendVal);
        noteRamp(call, colorRampArray, numRampVals);
        call.in("resultType", resultType);
        call.in("description", description);
        call.in("resultLocation", resultLocation);
        call.in("isGlobal", isGlobal);
        noteSizes(call, deformScaleFactor, arrowScaleFactor, pointSize);
    }
    // Any value but 0 asks for the global legend, which takes the ramp and the three sizes. The
    // called method journals and checks for itself, so nothing is checked here.
    if (isGlobal)
        return call.result(createCaeResultQuantityStepGlobalLegend(
            colorRampArray, numRampVals, deformScaleFactor, arrowScaleFactor, pointSize));
    // The order differs from this method's own parameters: ramp and description go before the
    // custom values. Both arrays are const double* with an int count, so the compiler would not
    // notice if they were swapped.
    return call.result(createCaeResultQuantityStepLocalLegend(scale, colorRampArray, numRampVals, description,
                                                              customInterpolArray, numCustomVals,
                                                              minLegendVal, maxLegendVal));
}

int VorCaeManager::numResultQuantityStepLegends() const {
    return Call(this, className, "numResultQuantityStepLegends").result(countOf(own(this).legends));
}

// Uses the same table as the search by pointer below, so an index found there can be passed in
// here.
Legend* VorCaeManager::resultQuantityStepLegend(int index) const {
    return listedAt<Legend>(Call(this, className, "resultQuantityStepLegend"), own(this).legends, index);
}

int VorCaeManager::findResultQuantityStepLegend(Scale scale, const VorString& resultType,
                                                const VorString& description, Location resultLocation,
                                                Legend*& legend) const {
    Call call(this, className, "findResultQuantityStepLegend");
    if (call) {
        call.in("scale", scale);
        call.in("resultType", resultType);
        call.in("description", description);
        call.in("resultLocation", resultLocation);
        call.out("legend", legend);
    }
    // Cleared here because the local search leaves the pointer alone on a miss, and does not run
    // at all for an empty description.
    legend = nullptr;
    // An empty description never matches, even if a local legend was created with one. The search
    // goes by scale and description alone.
    return call.status(!description.isEmpty() &&
                       findResultQuantityStepLocalLegend(scale, description, legend));
}

int VorCaeManager::findResultQuantityStepLegend(Legend* legend, int& index, int startAt) const {
    return findListed(
        Call(this, className, "findResultQuantityStepLegend"), own(this).legends, "legend", legend, index,
        startAt, "VorCaeManager::findCaeResultQuantityLegend(VorCaeResultQuantityStepLegend*, int&, int)",
        "NULL input legend.\n");
}

// Also used by the creation of the global legend, to keep it the only one.
int VorCaeManager::findResultQuantityStepGlobalLegend(Legend*& legend) const {
    Call call(this, className, "findResultQuantityStepGlobalLegend");
    return giveIfFound(call, legend, own(this).legends.firstOf(_VorCaeResultQuantityStepLegend::globalKey));
}

// As several local legends can share a key, the table's first one for it is returned.
int VorCaeManager::findResultQuantityStepLocalLegend(Scale scale, const VorString& description,
                                                     Legend*& legend) const {
    Call call(this, className, "findResultQuantityStepLocalLegend");
    if (call) call.in("scale", scale), call.in("description", description);
    return giveIfFound(
        call, legend,
        own(this).legends.firstOf(_VorCaeResultQuantityStepLegend::localKey(scale, description)));
}
