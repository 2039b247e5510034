#pragma once

#include <quill/JtBrep/geometry/Surface.h>

#include <optional>

namespace quill {

/// The parameter lines along which a free-form surface has an edge, as between the flat pieces of a pleated
/// one. A mesh must have edges there too.
class Creases {
  public:
    /// `range` is the part of the parameter plane that stands as the unit square.
    Creases(const Jt::Surface<float>& surface, const Jt::UVBox<float>& range);

    /// How far along the straight way between two places of the unit square the crease nearest to its middle
    /// crosses it, if any does.
    std::optional<float> crossing(const JtVec2f& a, const JtVec2f& b) const;

    /// Whether the place lies on a crease, where the normal is that of either side.
    bool passThrough(const JtVec2f& place) const;

  private:
    std::vector<float> _lines[2]; // of constant u and v, rising
};

} // namespace quill
