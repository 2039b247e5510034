#pragma once

#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/base/text/JtString.h>

#include <vector>

class JtNode;

namespace Jt {

/// How a cut surface is hatched.
class CrossHatchPattern : public RefCounted {
  public:
    struct Segment {
        float solid = 0, phantom = 0;
        bool operator==(const Segment&) const = default;
    };
    struct Line {
        std::vector<Segment> segments;
        float offset = 0;
        bool operator==(const Line&) const = default;
    };
    struct Group {
        float angle = 0, scale = 1;
        std::vector<Line> lines;
        bool operator==(const Group&) const = default;
    };

    JtString name;
    bool usedByMaterial = false;
    std::vector<Group> groups;
};

/// The text form in which a node carries its patterns, and a material its own. All raise on bad input.
class CrossHatchUtil {
  public:
    static constexpr const char *tableKey = "MATERIAL_HATCH_PATTERN_TABLE",
                                *nameKey = "MATERIAL_HATCH_PATTERN_NAME";

    static JtString writeCrossHatchPatterns(const SharedPtrVec<CrossHatchPattern>& patterns);
    static SharedPtrVec<CrossHatchPattern> readCrossHatchPatterns(const JtString& text);
    static SharedPtrVec<CrossHatchPattern>
    readCrossHatchPatterns(const JtNode* node); ///< none when it has none
};

} // namespace Jt
