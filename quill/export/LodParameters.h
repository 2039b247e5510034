#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/_VorTessParams.h>

#include <span>
#include <vector>

class JtRangeLOD;
class VorEntityList;
class VorPart;

namespace quill {

/// How the levels of detail of every part are made.
struct LodParameters {
    LodParameters(); ///< three levels

    bool areAsked = false; ///< by the host, who otherwise leaves them to a part's file
    int count = 3;
    std::vector<VorEntityPtr<VorTessParams>> levels; ///< `count` of them are in use; the rest is kept
    float seamSewingTolerance = 0.001f;
    float ulpPrecision = 0.001f;
    float compressionLevel = 0;

    /// The levels in use.
    std::span<const VorEntityPtr<VorTessParams>> used() const { return {levels.data(), std::size_t(count)}; }
    double real(int level, VorTessParams::TessParamOption option) const;
    VorString label(int level) const;
};

/// Puts one value a level onto the part as a text.
bool writeTessProperty(const VorString& key, std::span<const double> values, VorPart& part,
                       VorEntityList* faults);

/// Takes the levels without any content off the part's core node.
void pruneDegenerateLODs(VorPart& part, VorEntityList* faults);

} // namespace quill
