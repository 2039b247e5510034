/*
 * Holds the data of crosshatch patterns: a pattern has a name and groups, a group has lines, and a
 * line has segments. Two conversions lead from the core's pattern and back to it.
 */
#pragma once

#include <quill/attributes/VorCrosshatchGroup.h>
#include <quill/attributes/VorCrosshatchPattern.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

#include <vector>

namespace Jt {
class CrossHatchPattern;
}

class _VorCrosshatchGroup {
  public:
    struct Line {
        std::vector<VorCrosshatchLineSegment> segments;
        // Has no default, unlike angle and scale, so whoever makes a Line has to set it.
        float offset;
    };

    float angle = 0; ///< whole degrees in [-180, 180]
    float scale = 1;
    std::vector<Line> lines;
};

class _VorCrosshatchPattern {
  public:
    /// Null, with a message, for an empty name and for one with "," or ";".
    static VorCrosshatchPattern* create(const VorString& name);
    static VorCrosshatchPattern* fromJtCrossHatchPattern(const Jt::CrossHatchPattern& core);
    Jt::SharedPtr<Jt::CrossHatchPattern> toJtCrossHatchPattern() const;

    bool hasLines() const;
    bool isAlike(const _VorCrosshatchPattern& other) const;

    JtString name;
    // The groups are held through VorEntityPtr, so a copied vector refers to the same groups.
    std::vector<VorEntityPtr<VorCrosshatchGroup>> groups;
};

namespace quill {
struct JournalValue;
JournalValue describe(const VorCrosshatchLineSegment& segment);
} // namespace quill
