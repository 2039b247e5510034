/*
 * Reads a result legend's settings out to the caller through three overloads of getInternals: one
 * for local legends, one for global ones and one that takes either. Each overload opens a Call for
 * the journal and gives it, with the legend, to an Outputs helper that names an output and then
 * fills it. Asking through the overload for the other kind clears the outputs, posts a warning
 * that points to the right overload and ends with a failing status.
 */
#include <quill/cae/model/Results.h>

#include <quill/core/HandOut.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>

using namespace quill;

namespace {

using LegendData = _VorCaeResultQuantityStepLegend;

// The cast is unchecked, so it relies on the legend object really being a LegendData.
const LegendData& own(const VorCaeResultQuantityStepLegend* legend) {
    return *static_cast<const LegendData*>(legend);
}

/// Names outputs and fills them, or clears them when the call is for the other kind of legend.
class Outputs {
  public:
    // The call and the legend are held by reference and must outlive this object. In each
    // getInternals the Call is declared first and so is destroyed last.
    Outputs(Call& call, const LegendData& legend, bool fits) : _call(call), _legend(legend), _fits(fits) {}

    template <class T> void value(const char* name, T& out, const T& value) {
        if (_call) _call.out(name, out);
        // On a mismatch the output is still written, with T(), which is 0 for a number, so a value
        // left from an earlier call can't be taken for this legend's.
        out = _fits ? value : T();
    }
    void ramp(double*& values, int& count) {
        array("colorRampArray", values, "numRampVals", count, _legend.colorRamp);
    }
    void range(double*& values, int& count, double& min, double& max) {
        array("customInterpolArray", values, "numCustomVals", count, _legend.customValues);
        value("minLegendVal", min, _legend.min);
        value("maxLegendVal", max, _legend.max);
    }
    void sizes(double& deformScaleFactor, double& arrowScaleFactor, int& pointSize) {
        value("deformScaleFactor", deformScaleFactor, _legend.deformScaleFactor);
        value("arrowScaleFactor", arrowScaleFactor, _legend.arrowScaleFactor);
        value("pointSize", pointSize, _legend.pointSize);
    }
    int status(const char* otherwise) {
        if (!_fits)
            post(VorInfo::VorWARN, "VorCaeResultQuantityStepLegend::getInternals", lineEnd, otherwise,
                 lineEnd);
        return _call.status(_fits);
    }

  private:
    void array(const char* name, double*& values, const char* countName, int& count,
               const std::vector<double>& from) {
        if (_call) _call.outArray(name, &count, &values);
        // The count has to be set before the copy, because handOut is given the count just stored.
        // With 5 ramp values and a legend of the wrong kind, the count becomes 0 and handOut is
        // asked for 0 values, not 5.
        value(countName, count, int(from.size()));
        values = handOut(from.data(), std::size_t(count));
    }

    Call& _call;
    const LegendData& _legend;
    const bool _fits;
};

} // namespace

int VorCaeResultQuantityStepLegend::isGlobal() const {
    return Call(this, className, "isGlobal").result(int(own(this).global));
}

int VorCaeResultQuantityStepLegend::getInternals(VorCaeResultQuantityStepLegendScale& scale,
                                                 double*& colorRampArray, int& numRampVals,
                                                 VorString& description, double*& customInterpolArray,
                                                 int& numCustomVals, double& minLegendVal,
                                                 double& maxLegendVal) const {
    Call call(this, className, "getInternals");
    // Fits only a local legend. The outputs are then named in the order of the parameters, which a
    // change to the signature should keep.
    Outputs out(call, own(this), !own(this).global);
    out.value("scale", scale, own(this).scale);
    out.ramp(colorRampArray, numRampVals);
    out.value("description", description, own(this).description);
    out.range(customInterpolArray, numCustomVals, minLegendVal, maxLegendVal);
    return out.status("Global legend found, use the global overload of getInternals.");
}

int VorCaeResultQuantityStepLegend::getInternals(double*& colorRampArray, int& numRampVals,
                                                 double& deformScaleFactor, double& arrowScaleFactor,
                                                 int& pointSize) const {
    Call call(this, className, "getInternals");
    Outputs out(call, own(this), own(this).global);
    out.ramp(colorRampArray, numRampVals);
    out.sizes(deformScaleFactor, arrowScaleFactor, pointSize);
    return out.status("Local legend found, use the local overload of getInternals.");
}

int VorCaeResultQuantityStepLegend::getInternals(
    VorCaeResultQuantityStepLegendScale& scale, double*& customInterpolArray, int& numCustomVals,
    double& minLegendVal, double& maxLegendVal, double*& colorRampArray, int& numRampVals,
    VorString& resultType, VorString& description, VorCaeManager::Location& resultLocation, int& isGlobal,
    double& deformScaleFactor, double& arrowScaleFactor, int& pointSize) const {
    Call call(this, className, "getInternals");
    // Both kinds fit here, so nothing is cleared for a mismatch and the status is a plain 1
    // without a warning. The isGlobal output tells the caller which kind it was.
    Outputs out(call, own(this), true);
    out.value("scale", scale, own(this).scale);
    out.range(customInterpolArray, numCustomVals, minLegendVal, maxLegendVal);
    out.ramp(colorRampArray, numRampVals);
    if (call) call.out("resultType", resultType);
    out.value("description", description, own(this).description);
    if (call) call.out("resultLocation", resultLocation);
    out.value("isGlobal", isGlobal, int(own(this).global));
    out.sizes(deformScaleFactor, arrowScaleFactor, pointSize);
    return call.status(1);
}
