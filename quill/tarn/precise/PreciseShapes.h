#pragma once

#include <quill/tarn/graph/Shapes.h>

namespace Jt {

/// Parametric building primitives. It holds nothing yet.
class AecShape : public JtShape {
  public:
    JT_TYPE(AecShape, JtShape)
    JtVec<std::uint32_t> allPrimitives() const { return {}; }
};

} // namespace Jt
