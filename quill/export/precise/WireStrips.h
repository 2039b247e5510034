#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/graph/attributes/Attributes.h>

#include <vector>

class VorLineStripSet;
class _VorBrep;
class _VorWire;

namespace quill {

/// Wires that look alike share a set of strips.
struct WireBucket {
    Jt::SharedPtr<JtLineStyle> style;
    std::vector<_VorWire*> wires;

    VorEntityPtr<VorLineStripSet> newSet() const;
};
std::vector<WireBucket> sortWires(const _VorBrep& brep);
bool hasVisibleWires(const _VorBrep& brep); ///< without a look into the file, where all stay as they are

} // namespace quill
