#pragma once

#include <quill/tarn/graph/Shapes.h>

/// Bundles of wires. It holds nothing yet.
class JtWrep : public JtBase {
  public:
    JT_TYPE(JtWrep, JtBase)
    bool getBBox(JtBox3f&) const { return false; }
};

class JtWireSet : public JtShape {
  public:
    JT_TYPE(JtWireSet, JtShape)
    const Jt::SharedPtr<JtWrep>& wrep() const { return _wrep; }
    bool setWrep(const Jt::SharedPtr<JtWrep>& wrep) { return _wrep = wrep, true; }

  private:
    Jt::SharedPtr<JtWrep> _wrep;
};

namespace Jt {

/// Geometry that is tessellated on the spot. It holds nothing yet.
class UlpShape : public JtShape {
  public:
    JT_TYPE(UlpShape, JtShape)
    bool haveUlpBrep() const { return false; }
    bool ensureUlpBrep() const { return false; }
    bool ensureParamMesh() const { return false; }
};

/// Parametric building primitives. It holds nothing yet.
class AecShape : public JtShape {
  public:
    JT_TYPE(AecShape, JtShape)
    JtVec<std::uint32_t> allPrimitives() const { return {}; }
};

} // namespace Jt
