#pragma once

#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/JtBrepGeometry.h>

namespace Jt {
class GeometryReader;
class GeometryWriter;
} // namespace Jt

// The parts of a wire harness. A tag is the maker's own number, -1 for none.

struct JtWrepNode {
    int tag = -1;
    JtBrepPoint point;
};

struct JtWrepBundle {
    int tag = -1;
    Jt::SharedPtr<JtBrepXYZCurve> spine;
    int startNode = -1, endNode = -1; ///< among the nodes of the whole, which harnesses may share
};

struct JtWrepSegment {
    int tag = -1;
    int bundleIndex = 0; ///< the position of its bundle in the harness plus 1; 0 for none
};

struct JtWrepWire {
    int tag = -1;
    int multiplicity = 1;
    std::vector<JtWrepSegment> segments;
};

struct JtWrepHarness {
    int tag = -1;
    std::vector<JtWrepBundle> bundles;
    std::vector<JtWrepWire> wires;
};

/// Wire harnesses, as plain values.
class JtWrep : public JtBase {
  public:
    JT_TYPE(JtWrep, JtBase)

    int tag = -1;
    std::vector<JtWrepNode> nodes;
    std::vector<JtWrepHarness> harnesses;

    bool getBBox(JtBox3f& box) const; ///< widens it by all spines and nodes; false when there are none

    void write(Jt::GeometryWriter& out) const;
    void read(Jt::GeometryReader& in); ///< raises unless all is sound
};

/// The shape that stands for harnesses in the scene graph. It has no triangles.
class JtWireSet : public JtShape {
  public:
    JT_TYPE(JtWireSet, JtShape)

    Jt::SharedPtr<JtWrep> wrep() const; ///< read now if it still lies packed; null when it can't be had
    bool setWrep(const Jt::SharedPtr<JtWrep>& wrep) { return _wrep.set(wrep), true; }
    Jt::HeavyData& wrepData() { return _wrep; } ///< for the reader and the writer

  protected:
    void ownBounds(Bounds& bounds, bool withArea) const override;

  private:
    Jt::HeavyData _wrep;
};
