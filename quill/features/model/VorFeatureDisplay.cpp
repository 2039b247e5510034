/*
 * Checks, stores and hands out the label and the polylines of a feature. The setters test
 * everything before they replace the stored state, so a refused call leaves the earlier drawing in
 * place. The getters clear or fill their outputs before they can fail. Arrays of polylines go out
 * as new copies that the host owns, and they are held by guards until all of a call's copies
 * exist.
 */
#include <quill/core/Counts.h>
#include <quill/core/Fitting.h>
#include <quill/core/HandOut.h>
#include <quill/core/VorDebug.h>
#include <quill/features/model/Calls.h>
#include <quill/features/model/VorFeatureImpl.h>

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <new>

// What a viewer draws of every feature: its label and its polylines.

using namespace quill;
using namespace quill::features;

namespace {

bool isTooShort(const Triple& v) { return !(v[0] * v[0] + v[1] * v[1] + v[2] * v[2] >= 1e-8); }

/// A label is drawn in single precision.
bool isInReach(const Triple& v) {
    // 1e39 is finite as a double but not as a float, so it is refused.
    return std::ranges::all_of(v, [](double number) { return std::isfinite(float(number)); });
}

// Gives the message for the first fault in this order, or null when the label can be drawn.
const char* whatIsWrongWith(const Label& label) {
    if (label.text.isEmpty()) return "Empty Label is not supported\n";
    if (!isInReach(label.origin)) return "Invalid point passed in for Origin\n";
    if (isTooShort(label.xAxis) || !isInReach(label.xAxis)) return "Invalid vector passed in for XAxis\n";
    if (isTooShort(label.yAxis) || !isInReach(label.yAxis)) return "Invalid vector passed in for YAxis\n";
    // The size counts and not the sign, so a negative height passes. NaN fails the first
    // comparison because that is negated.
    if (!(std::abs(label.height) >= 1e-8) || !std::isfinite(float(label.height)))
        return "Invalid Height passed in\n";
    if (std::ranges::any_of(core(label.text), [](JtString::Unit unit) { return unit > 127; }))
        return "Label is not supported contains non-ascii content\n";
    return nullptr;
}

// Components must lie between 0 and 1. Only with four components can the remainder be 3, so RGB
// data stays opaque, and one alpha of 0.5 makes RGBA data not opaque. On false the flag may be
// half worked out and must not be used.
bool isValidColorArray(const float* colours, std::size_t count, std::size_t components, bool& opaque) {
    opaque = true;
    for (std::size_t i = 0; i < count * components; ++i) {
        if (colours[i] < 0 || colours[i] > 1) return false;
        if (i % components == 3 && !(std::abs(colours[i] - 1) < FLT_EPSILON)) opaque = false;
    }
    return true;
}

// Null becomes an empty vector, which is how widths, styles and colours that were not given are
// stored.
template <class T> std::vector<T> copyOf(const T* values, std::size_t count) {
    return values ? std::vector<T>(values, values + count) : std::vector<T>();
}

/// The host's once it is released, so that nothing leaks when a later copy finds no room.
template <class T> auto copyForHost(const std::vector<T>& values) {
    const auto release = [](T* memory) { std::free(memory); };
    return std::unique_ptr<T, decltype(release)>(handOut(values.data(), values.size()), release);
}

// The lengths go in by address, because the getters call this before they have set them.
void noteLines(Call& call, int& indicesLength, int*& indices, int& verticesLength, float*& vertices) {
    call.out("indicesLength", indicesLength);
    call.outArray("indices", &indicesLength, &indices);
    call.out("verticesLength", verticesLength);
    call.outArray("vertices", &verticesLength, &vertices);
}

} // namespace

int VorFeature::setLabelParameters(const VorString& label, const double labelOrigin[3],
                                   const double labelXAxis[3], const double labelYAxis[3], int flatToScreen,
                                   double height) {
    Call call(this, className, "setLabelParameters");
    if (call) {
        call.in("label", label);
        call.array("labelOrigin", 3, labelOrigin);
        call.array("labelXAxis", 3, labelXAxis);
        call.array("labelYAxis", 3, labelYAxis);
        call.in("flatToScreen", flatToScreen);
        call.in("height", height);
    }
    Label given{label,  tripleOf(labelOrigin), tripleOf(labelXAxis), tripleOf(labelYAxis),
                height, flatToScreen != 0};
    if (const char* why = whatIsWrongWith(given))
        return refuse(call, "VorFeature::setLabelParameters( )\n", why);
    // Moved only after the checks above, which read the same object.
    _impl->label = std::move(given);
    return call.status(1);
}

int VorFeature::getLabelParameters(VorString& label, double labelOrigin[3], double labelXAxis[3],
                                   double labelYAxis[3], int& flatToScreen, double& height) const {
    Call call(this, className, "getLabelParameters");
    if (call) {
        call.out("label", label);
        call.outArray("labelOrigin", 3, labelOrigin);
        call.outArray("labelXAxis", 3, labelXAxis);
        call.outArray("labelYAxis", 3, labelYAxis);
        call.out("flatToScreen", flatToScreen);
        call.out("height", height);
    }
    // The outputs are written before the test, so a caller gets the stored defaults along with the
    // refusal. An empty text is a sure sign of no label, since the setter refuses one.
    const Label& stored = _impl->label;
    label = stored.text;
    copyOut(stored.origin, labelOrigin);
    copyOut(stored.xAxis, labelXAxis);
    copyOut(stored.yAxis, labelYAxis);
    flatToScreen = stored.flatToScreen;
    height = stored.height;
    if (label.isEmpty())
        return refuse(call, "VorFeature::getLabelParameters( )\n", "Failed to get label parameters\n");
    return call.status(1);
}

int VorFeature::setPolylineData(int indicesLength, const int* indices, int verticesLength,
                                const float* vertices, const int* widths, const PolylineStyle* styles,
                                ColourSpecification colourComponents, const float* colours) {
    Call call(this, className, "setPolylineData");
    // Each line lies between two neighbouring indices, so there is one line fewer than indices.
    // The maximum keeps the count at 0 for an empty or negative length.
    const int components = colourComponents == RGBA ? 4 : 3, count = std::max(indicesLength, 1) - 1;
    if (call) {
        call.in("indicesLength", indicesLength);
        call.array("indices", indicesLength, indices);
        call.in("verticesLength", verticesLength);
        call.array("vertices", verticesLength, vertices);
        call.array("widths", count, widths);
        call.array("styles", count, styles);
        call.in("colourComponents", colourComponents);
        call.array("colours", numValues(count, components), colours);
    }
    const char* const heading = "VorFeature::setPolylineData( )\n";
    bool opaque = true;
    // Colours may be left out, and opaque then stays true. The count is already known not to be
    // negative, but it may be 0, and then no colour is read.
    if (colours && !isValidColorArray(colours, count, components, opaque)) {
        post(VorInfo::VorERROR, heading, "Supplied value for colour does not meet expected values\n");
        return call.status(0);
    }
    // These three are posted separately, so one call can name several faults before the common
    // return below.
    if (!indices) post(VorInfo::VorWARN, heading, "Indices supplied as NULL\n");
    if (!vertices) post(VorInfo::VorWARN, heading, "Vertices supplied as NULL\n");
    if (count < 1) post(VorInfo::VorWARN, heading, "IndicesLength is not > 1\n");
    if (!indices || !vertices || count < 1) return call.status(0);
    // The last index is the total number of vertices, with three floats each: indices 0, 2, 5 are
    // two lines and need 15 floats. The product is taken in 64 bits because a large index times 3
    // would overflow an int.
    if (verticesLength < 0 || verticesLength != std::int64_t(indices[count]) * 3)
        return refuse(call, heading, "VerticesLength is not equal to Indices[IndicesLength - 1] * 3\n");
    // Widths must fit 0 to 255 and styles a signed 16-bit number, so a width of 256 is refused
    // rather than cut down.
    if (!allFit<std::uint8_t>(widths, std::size_t(count)) ||
        !allFit<std::int16_t>(styles, std::size_t(count)))
        return refuse(call, heading, "Supplied widths or styles are out of range\n");

    // The whole record is replaced, so widths, styles or colours of an earlier call do not linger
    // when this one leaves them out. The colours count as opaque only if the debug option allows
    // it too.
    _impl->polylines = {
        .indices = copyOf(indices, indicesLength),
        .vertices = copyOf(vertices, verticesLength),
        .widths = copyOf(widths, count),
        .styles = copyOf(styles, count),
        .colours = copyOf(colours, std::size_t(count) * components),
        .colourComponents = components,
        .coloursOpaque = opaque && _VorDebug::testOption(_VorDebug::VorPMI_ALPHA_OPTIMISATION, 1),
    };
    return call.status(1);
}

int VorFeature::getPolylineData(int& indicesLength, int*& indices, int& verticesLength,
                                float*& vertices) const {
    Call call(this, className, "getPolylineData");
    if (call) noteLines(call, indicesLength, indices, verticesLength, vertices);
    // Cleared before the first return, so a failing call leaves null pointers and zero lengths.
    indicesLength = verticesLength = 0;
    indices = nullptr;
    vertices = nullptr;
    const Polylines& lines = _impl->polylines;
    if (lines.empty()) return call.status(0);
    try {
        // The indices stay guarded while the vertices are copied. If that copy throws, the guard
        // frees them and both outputs are still null.
        auto copy = copyForHost(lines.indices);
        vertices = copyForHost(lines.vertices).release();
        indices = copy.release();
    } catch (const std::bad_alloc&) {
        return call.status(0);
    }
    // The lengths follow once both copies exist, so they never describe arrays that were not
    // handed out.
    indicesLength = countOf(lines.indices);
    verticesLength = countOf(lines.vertices);
    return call.status(1);
}

int VorFeature::getPolylineData(int& indicesLength, int*& indices, int& verticesLength, float*& vertices,
                                int*& widths, PolylineStyle*& styles,
                                ColourSpecification& colourSpecification, float*& colours) const {
    Call call(this, className, "getPolylineData");
    const Polylines& lines = _impl->polylines;
    const int numWidths = countOf(lines.widths), numStyles = countOf(lines.styles),
              numColours = countOf(lines.colours);
    if (call) {
        noteLines(call, indicesLength, indices, verticesLength, vertices);
        call.outArray("widths", &numWidths, &widths);
        call.outArray("styles", &numStyles, &styles);
        call.out("colourSpecification", colourSpecification);
        call.outArray("colours", &numColours, &colours);
    }
    indicesLength = verticesLength = 0;
    indices = widths = nullptr;
    vertices = colours = nullptr;
    styles = nullptr;
    colourSpecification = RGB;
    try {
        // These copies come before the shorter overload because it releases its arrays to the
        // caller. After it succeeds nothing can throw any more, so no array is lost. If it fails,
        // the guards free these three.
        auto widthsCopy = copyForHost(lines.widths);
        auto stylesCopy = copyForHost(lines.styles);
        auto coloursCopy = copyForHost(lines.colours);
        if (!getPolylineData(indicesLength, indices, verticesLength, vertices)) return call.status(0);
        widths = widthsCopy.release();
        styles = stylesCopy.release();
        colours = coloursCopy.release();
    } catch (const std::bad_alloc&) {
        return call.status(0);
    }
    // Set last, so a failed call reports RGB.
    colourSpecification = ColourSpecification(lines.colourComponents);
    return call.status(1);
}
