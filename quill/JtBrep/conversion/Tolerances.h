#pragma once

/// What counts as small, each as a part of the size of what it belongs to: a face, a loop, the parameters of
/// a surface.
namespace quill::within {

inline constexpr double rounding = 1e-9; ///< the same number
inline constexpr double drawn = 1e-6;    ///< how far apart curves lie that were drawn exactly
inline constexpr double pole = 1e-4;     ///< what ends so near a pole ends there
inline constexpr double onCut = 1e-4;    ///< what lies so near the cut or border of a surface lies on it
inline constexpr double loose = 0.002;   ///< the same for what was drawn only in the parameter plane
inline constexpr double visible = 0.01;  ///< a smaller gap was not meant

} // namespace quill::within
