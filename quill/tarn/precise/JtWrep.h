#pragma once

#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/JtBrepGeometry.h>

#include <list>
#include <memory>

namespace Jt {
class GeometryReader;
class GeometryWriter;
} // namespace Jt

// The parts of a wire harness.

struct JtWrepEntity {
    int tag = -1; ///< the maker's own number, -1 for none
    void setTag(int given) { tag = given < 0 ? -1 : given; }
};

struct JtWrepNode : JtWrepEntity {
    int place = 0; ///< among the nodes of the whole, which harnesses may share
    std::shared_ptr<JtBrepPoint> point;
};

struct JtWrepBundle : JtWrepEntity {
    Jt::SharedPtr<JtBrepXYZCurve> spine;
    int startNode = -1, endNode = -1; ///< their places
};

struct JtWrepSegment : JtWrepEntity {
    int bundleIndex = 0; ///< the position of its bundle in the harness plus 1; 0 for none
    void setBundleIndex(int index) { bundleIndex = index; }
};

struct JtWrepWire : JtWrepEntity {
    int multiplicity = 1;
    std::list<JtWrepSegment> segments;
    void setMultiplicity(int count) { multiplicity = count; }
};

struct JtWrepHarness : JtWrepEntity {
    std::list<JtWrepBundle> bundles;
    std::list<JtWrepWire> wires;
};

/// Wire harnesses. It owns their parts, which stay where they are until they are removed.
class JtWrep : public JtBase, public JtWrepEntity {
  public:
    JT_TYPE(JtWrep, JtBase)

    std::list<JtWrepNode> nodes;
    std::list<JtWrepHarness> harnesses;

    // Building: false for null, and for a class that is no curve in space.
    bool newHarnessOnWrep(JtWrepHarness*& harness);
    bool newBundleOnHarness(JtWrepHarness* harness, JtWrepBundle*& bundle);
    bool newWireOnHarness(JtWrepHarness* harness, JtWrepWire*& wire);
    bool newSegmentOnWire(JtWrepWire* wire, JtWrepSegment*& segment);
    bool newNodeOnHarness(JtWrepHarness* harness, JtWrepNode*& node);
    bool newPoint(std::shared_ptr<JtBrepPoint>& point);
    bool newSpineCurve(const JtType& type, Jt::SharedPtr<JtBrepXYZCurve>& spine);
    bool setSpineCurveOnBundle(JtWrepBundle* bundle, const Jt::SharedPtr<JtBrepXYZCurve>& spine);
    bool setStartNodeOnBundle(JtWrepBundle* bundle, const JtWrepNode* node);
    bool setEndNodeOnBundle(JtWrepBundle* bundle, const JtWrepNode* node);
    bool setPointOnNode(JtWrepNode* node, const std::shared_ptr<JtBrepPoint>& point);

    // Removing: what led to it leads nowhere then. The arguments are only looked for, so they may be gone
    // already; then the answer is false.
    bool removeHarnessFromWrep(const JtWrepHarness* harness);
    bool removeBundleFromHarness(const JtWrepHarness* harness, const JtWrepBundle* bundle);
    bool removeWireFromHarness(const JtWrepHarness* harness, const JtWrepWire* wire);
    bool removeSegmentFromWire(const JtWrepWire* wire, const JtWrepSegment* segment);
    bool removeSpineCurve(const JtBrepXYZCurve* spine);
    bool removeNode(const JtWrepNode* node);
    bool removePoint(const JtBrepPoint* point);

    int numBundlesOnHarness(const JtWrepHarness* harness) const;
    JtWrepBundle* bundle(JtWrepHarness* harness, int i) const; ///< null when there is none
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
