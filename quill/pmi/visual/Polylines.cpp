/*
 * Packs polylines with their widths, styles, identifiers and colours into a PMIPolylineSet and
 * unpacks them again. The indices mark where polylines begin and end, so n indices make n - 1
 * polylines. setPMIPolylineData checks the input, then group stores attributes once per run of
 * equal neighbours. readPolylineSetArrays uses spread and runsOf to give one entry per polyline
 * again.
 */
#include <quill/core/Fitting.h>
#include <quill/core/HandOut.h>
#include <quill/core/VorDebug.h>
#include <quill/pmi/visual/Polylines.h>

#include <algorithm>
#include <cfloat>
#include <climits>
#include <cmath>
#include <cstdint>

namespace quill::pmi {

// The number of values that the last index stands for: with indices 0, 3, 5 and factor 3 it is 15.
// Bad input and totals beyond int give 0, for instance 800000000 times 3, and so does a last index
// of 0, so callers must tell these apart.
int totalOf(const int* indices, int length, int factor) {
    if (!indices || length < 1 || indices[length - 1] < 0 || factor < 0) return 0;
    const long long total = 1LL * indices[length - 1] * factor;
    return total > INT_MAX ? 0 : int(total);
}

// allOpaque has a meaning only when the result is true, since the walk stops at the first bad
// record. With three components there is no alpha to look at and it stays true.
bool checkRGBAValues(const double* values, int records, int components, bool& allOpaque) {
    allOpaque = true;
    for (int record = 0; record < records; ++record, values += components) {
        // Values that are not numbers fail both comparisons and are refused too.
        if (!std::all_of(values, values + components, [](double v) { return v >= 0 && v <= 1; }))
            return false;
        if (components > 3 && std::abs(values[3] - 1) >= DBL_EPSILON) allOpaque = false;
    }
    return true;
}

// Gives the run of each primitive. Ends count indices, so primitive i, which uses indices i and i
// + 1, lies in a run whose end is at least i + 2. Ends 3 and 4 with three primitives give runs 0,
// 0, 1. Primitives past the last end stay in the last run.
std::vector<std::size_t> runsOf(std::span<const int> ends, std::size_t numRuns, int primitives) {
    std::vector<std::size_t> runs;
    std::size_t run = 0;
    for (int i = 0; i < primitives; ++i) {
        while (run + 1 < numRuns && run < ends.size() && ends[run] < i + 2) ++run;
        runs.push_back(run);
    }
    return runs;
}

namespace {

void group(PMIPolylineSet& set, const PolylineInput& in) {
    const std::size_t components = in.colours ? std::size_t(in.colourComponents) : 0;
    // Colours may differ by up to 1e-10 per component and still share a run; the other attributes
    // must be equal.
    const auto differs = [&](std::size_t a, std::size_t b) {
        for (std::size_t c = 0; c < components; ++c)
            if (std::abs(in.colours[a * components + c] - in.colours[b * components + c]) > 1e-10)
                return true;
        const auto within = [&](const auto* column) { return column && column[a] != column[b]; };
        return within(in.widths) || within(in.styles) || within(in.identifiers);
    };
    // Each run adds one entry to every column that was supplied, which keeps the columns in step
    // with groupEnds.
    set.groupEnds = findRuns(in.indexCount - 1, differs, [&](std::size_t last) {
        if (in.widths) set.widths.push_back(in.widths[last]);
        if (in.styles) set.styles.push_back(in.styles[last]);
        if (in.identifiers) set.identifiers.push_back(in.identifiers[last]);
        for (std::size_t c = 0; c < components; ++c)
            set.colours.push_back(float(in.colours[last * components + c]));
    });
}

// One entry a polyline; null unless the set has that column.
template <class Out, class T>
Out* spread(const PMIPolylineSet& set, std::uint64_t flag, const std::vector<T>& column,
            std::size_t components = 1) {
    // A column too short for even one record also gives null, so the indexing below has at least
    // one run to read.
    if (!(set.flags & flag) || column.size() < components) return nullptr;
    const auto runs = runsOf(set.groupEnds, column.size() / components, int(set.indices.size()) - 1);
    Out* out = handOut<Out>(runs.size() * components);
    // For four components, i = 6 is component 2 of polyline 1. If that polyline is in run 0, the
    // value comes from column[2].
    for (std::size_t i = 0; i < runs.size() * components; ++i)
        out[i] = Out(column[runs[i / components] * components + i % components]);
    return out;
}

} // namespace

bool setPMIPolylineData(PMIPolylineSet& set, const PolylineInput& in) {
    if ((in.dimension != 2 && in.dimension != 3) || !in.indices || !in.vertices || in.indexCount < 1)
        return false;
    if (in.colours && in.colourComponents != 3 && in.colourComponents != 4) return false;
    const int coordinates = totalOf(in.indices, in.indexCount, in.dimension);
    // A total of 0 is accepted only with a last index of 0, which is an empty set; otherwise
    // totalOf has refused the input or overflowed.
    if ((coordinates == 0 && in.indices[in.indexCount - 1] != 0) || (in.typeCount > 0 && !in.types))
        return false;
    // A first index that isn't negative and ascending order together keep each index between 0 and
    // the last, which the coordinate count was taken from.
    if (in.indices[0] < 0 || !std::is_sorted(in.indices, in.indices + in.indexCount)) return false;
    const std::size_t lines = std::size_t(in.indexCount) - 1;
    // The values are narrowed when stored, so their range is checked beforehand. A negative type
    // count becomes 0 before the cast, which would otherwise make it huge.
    if (!allFit<std::int16_t>(in.types, std::size_t(std::max(in.typeCount, 0))) ||
        !allFit<std::int16_t>(in.widths, lines) || !allFit<std::uint8_t>(in.styles, lines) ||
        !allFit<float>(in.vertices, std::size_t(coordinates)))
        return false;

    // Built apart and moved in at the end, so a refused input leaves the caller's set as it was.
    PMIPolylineSet made;
    made.dimension = in.dimension;
    if (in.widths) made.flags |= PMIPolylineSet::hasWidths;
    if (in.styles) made.flags |= PMIPolylineSet::hasStyles;
    if (in.colours) made.flags |= in.colourComponents == 4 ? PMIPolylineSet::hasRGBA : PMIPolylineSet::hasRGB;
    if (in.identifiers) made.flags |= PMIPolylineSet::hasIdentifiers;
    made.opaque = in.opaque && _VorDebug::testOption(_VorDebug::VorPMI_ALPHA_OPTIMISATION, 1);
    made.indices.assign(in.indices, in.indices + in.indexCount);
    if (in.typeCount > 0) made.types.assign(in.types, in.types + in.typeCount);
    made.vertices.assign(in.vertices, in.vertices + coordinates);
    group(made, in);
    set = std::move(made);
    return true;
}

bool readPolylineSetArrays(const PMIPolylineSet& set, PolylineOutput& out) {
    out = {};
    if ((set.dimension != 2 && set.dimension != 3) || set.indices.empty() || set.vertices.empty())
        return false;
    constexpr std::uint64_t coloured = PMIPolylineSet::hasRGB | PMIPolylineSet::hasRGBA;
    out.dimension = set.dimension;
    out.indexCount = int(set.indices.size());
    out.typeCount = int(set.types.size());
    // Without colours this is 3 and the colour pointer is null, so readers should test the
    // pointer.
    out.colourComponents = (set.flags & coloured) == PMIPolylineSet::hasRGBA ? 4 : 3;
    out.indices = handOut(set.indices.data(), set.indices.size());
    out.types = handOut(set.types.data(), set.types.size());
    out.vertices = handOut(set.vertices.data(), set.vertices.size());
    out.widths = spread<int>(set, PMIPolylineSet::hasWidths, set.widths);
    out.styles = spread<VorPMIPolylineStyle>(set, PMIPolylineSet::hasStyles, set.styles);
    out.colours = spread<double>(set, coloured, set.colours, std::size_t(out.colourComponents));
    out.identifiers = spread<unsigned>(set, PMIPolylineSet::hasIdentifiers, set.identifiers);
    return true;
}

void setPolylineSetWidth(PMIPolylineSet& set, int width) {
    if (set.indices.empty()) return;
    // A set without groups gets one that spans it: indices 0, 3, 5 give the end 3, which covers
    // both polylines. Existing groups stay, because the other columns have an entry for each.
    if (set.groupEnds.empty()) set.groupEnds = {int(set.indices.size())};
    set.widths.assign(set.groupEnds.size(), width);
    set.flags |= PMIPolylineSet::hasWidths;
}

} // namespace quill::pmi
