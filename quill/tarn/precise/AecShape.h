#pragma once

#include <quill/JtBrep/primitives/AecPrimitive.h>
#include <quill/tarn/graph/Shapes.h>

namespace Jt {

/// What a shape of primitives keeps in a segment of its own.
class AecPrimitiveList : public JtBase {
  public:
    JT_TYPE(AecPrimitiveList, JtBase)
    std::vector<PrimitivePtr> primitives;
};

/// Parametric primitives; the handle of each is its place. No mesh is kept. Copies of a shape share the
/// primitives until one of them gets more. Those of a file are read when they are first asked for, which
/// raises when they can't be had.
class AecShape : public JtShape {
  public:
    JT_TYPE(AecShape, JtShape)

    /// All or none. Answers their handles.
    JtVec<std::uint32_t> addPrimitives(const SharedPtrVec<const AecPrimitive<double>>& primitives);
    PrimitivePtr getPrimitive(std::uint32_t handle) const; ///< null when there is none
    JtVec<std::uint32_t> allPrimitives() const;

    HeavyData& primitiveData() { return _list; } ///< for the reader and the writer

  protected:
    void ownBounds(Bounds& bounds, bool withArea) const override;

  private:
    const std::vector<PrimitivePtr>& primitives() const;
    HeavyData _list;
};

} // namespace Jt
