#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/graph/JtNode.h>

#include <functional>

/// Takes a node and gives a new, lighter one; the source stays as it was. False, without a node, when it
/// wasn't done. Records of equal position are joined first, whatever else tells them apart.
class JtSimplifier : public Jt::RefCounted {
  public:
    virtual bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) = 0;
    bool apply(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) {
        return simplify(source, result);
    }
};

/// Long strips out of strip and polygon sets.
class JtTriStripper : public JtSimplifier {
  public:
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;
};

class JtCollocateSimplifier : public JtSimplifier {
  public:
    bool setCollocationRatio(float ratio) { return _collocationRatio = ratio, true; }
    bool setCreaseAngle(float degrees) { return _creaseAngle = degrees, true; }
    bool setSelectionRatio(float ratio) { return _selectionRatio = ratio, true; }
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;

  private:
    float _collocationRatio = 0, _creaseAngle = 15, _selectionRatio = 1;
};

class JtDecimationSimplifier : public JtSimplifier {
  public:
    bool setCreaseAngle(float degrees) { return _creaseAngle = degrees, true; }
    bool setComplexityTarget(float fraction) {
        return _complexityTarget = fraction, true;
    } ///< 1: normals only
    bool setSelectionRatio(float ratio) { return _selectionRatio = ratio, true; }
    bool setSelfIntersectCheck(bool on) { return _selfIntersectCheck = on, true; }
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;

  private:
    float _creaseAngle = 15, _complexityTarget = 1, _selectionRatio = 1;
    bool _selfIntersectCheck = false;
};

/// The triangles that a decimator works on.
class JtAtomSet {
  public:
    const JtVec<int>& indexList() const { return _indices; } ///< three a triangle; -1 in a dropped one

  protected:
    JtVec<int> _indices;
};

class JtMappedTriSet : public JtAtomSet {
  public:
    JtMappedTriSet() = default;
    explicit JtMappedTriSet(JtVec<int> indices);
    /// The other triangles at the edge between two vertices.
    bool findNeighbors(int triangle, int a, int b, JtVec<int>& neighbors) const;
};

class JtVtkDecimateProSimplifier : public JtSimplifier {
  public:
    using PreDecimation = std::function<bool(void* data, JtVtkDecimateProSimplifier& decimator, bool& flag)>;

    bool setFeatureAngle(float degrees) { return _featureAngle = degrees, true; }
    bool setMaximumError(float error) { return _maximumError = error, true; }
    bool setSplitAngle(float degrees) { return _splitAngle = degrees, true; }
    bool setDegree(int degree) { return _degree = degree, true; }
    bool setPreserveTopology(bool on) { return _preserveTopology = on, true; }
    bool setSplitting(bool on) { return _splitting = on, true; }
    bool setPreSplitMesh(bool on) { return _preSplitMesh = on, true; }
    bool setBoundaryVertexDeletion(bool on) { return _boundaryVertexDeletion = on, true; }
    bool setAccumulateError(bool on) { return _accumulateError = on, true; }
    bool setComplexityTarget(float fraction); ///< above 0, 1 at most
    bool appendPreDecimationCB(PreDecimation callback, void* data);

    const JtMappedTriSet& mappedTriSet() const { return _triangles; } ///< during a callback
    float flagFactor() const { return 1; } ///< how many times 15 percent of open edges the flag allows

    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;

  private:
    float _featureAngle = 15, _maximumError = 0, _splitAngle = 75, _complexityTarget = 1;
    int _degree = 25;
    bool _preserveTopology = false, _splitting = true, _preSplitMesh = false, _boundaryVertexDeletion = true,
         _accumulateError = false;
    std::vector<std::pair<PreDecimation, void*>> _callbacks;
    JtMappedTriSet _triangles;
};

/// The hull of everything below a node, cut out by planes of fixed directions.
class JtHullSimplifier : public JtSimplifier {
  public:
    bool RemoveAllPlanes() { return _normals.clear(), true; }
    bool AddCubeFacePlanes();
    bool AddCubeEdgePlanes();
    bool AddCubeVertexPlanes();
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;

  private:
    std::vector<JtVec3f> _normals;
};

class JtBBoxSimplifier : public JtSimplifier {
  public:
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;
};

/// Compares two shapes by rays: 1 means alike. The same input gives the same score.
class JtRaySimpEvaluator : public Jt::RefCounted {
  public:
    bool setNumRaysToShoot(int rays) { return _rays = rays, true; }
    bool evaluate(const Jt::SharedPtr<JtNode>& source, const Jt::SharedPtr<JtNode>& simplified, float& score);

  private:
    int _rays = 2000;
};
