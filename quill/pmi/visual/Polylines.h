#pragma once

#include <quill/pmi/VorPMIEnums.h>
#include <quill/pmi/store/VisualData.h>

#include <cstddef>
#include <span>
#include <vector>

// Between the arrays of hosts, with one entry a primitive, and ours, with one entry a run of primitives that
// look alike. A run's end is the number of its last primitive plus 2: it counts entries of the indices.

namespace quill::pmi {

/// The last of `length` indices times `factor`; 0 for a null array, no length, or anything negative.
int totalOf(const int* indices, int length, int factor = 1);

/// Whether all components lie in [0, 1]. `allOpaque` tells whether every fourth one is 1.
bool checkRGBAValues(const double* values, int records, int components, bool& allOpaque);

/// Calls `close` with the last primitive of each run, and answers the ends of the runs.
template <class Differs, class Close>
std::vector<int> findRuns(int primitives, Differs differs, Close close) {
    std::vector<int> ends;
    for (int i = 0; i < primitives; ++i) {
        if (i + 1 < primitives && !differs(i, i + 1)) continue;
        close(i);
        ends.push_back(i + 2);
    }
    return ends;
}

/// The run of each primitive. The last run takes what is left.
std::vector<std::size_t> runsOf(std::span<const int> ends, std::size_t numRuns, int primitives);

struct PolylineInput {
    int dimension = 0, indexCount = 0, typeCount = 0;
    const int* indices = nullptr;
    const int* types = nullptr;
    const double* vertices = nullptr;
    const int* widths = nullptr;
    const VorPMIPolylineStyle* styles = nullptr;
    int colourComponents = 0;
    const double* colours = nullptr;
    const unsigned* identifiers = nullptr;
    bool opaque = true;
};
bool setPMIPolylineData(PMIPolylineSet& set, const PolylineInput& input); ///< false leaves the set alone

/// The arrays are for VorEntityFactory::deleteMemory.
struct PolylineOutput {
    int dimension = 0, indexCount = 0, typeCount = 0;
    int* indices = nullptr;
    int* types = nullptr;
    double* vertices = nullptr;
    int* widths = nullptr;
    VorPMIPolylineStyle* styles = nullptr;
    int colourComponents = 0;
    double* colours = nullptr;
    unsigned* identifiers = nullptr;
};
bool readPolylineSetArrays(const PMIPolylineSet& set, PolylineOutput& output); ///< false for an empty set

void setPolylineSetWidth(PMIPolylineSet& set, int width); ///< of all its polylines

} // namespace quill::pmi
