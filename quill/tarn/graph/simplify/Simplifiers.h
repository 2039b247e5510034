#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/base/memory/Array.h>
#include <quill/tarn/graph/JtNode.h>

#include <functional>
#include <span>

/// Takes a node and gives a new, lighter one; the source stays as it was. False, without a node, when it
/// wasn't done. Records are joined by what they hold, whatever their auxiliary fields say: until a model is
/// written, each record of a host's mesh carries a number of its own.
class JtSimplifier : public Jt::RefCounted {
  public:
    virtual bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) = 0;
    bool apply(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) {
        return simplify(source, result);
    }
};

/// Makes long strips out of a strip or a polygon set.
class JtTriStripper : public JtSimplifier {
  public:
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;
};

/// Joins points that lie close together. The result is a group.
class JtCollocateSimplifier : public JtSimplifier {
  public:
    bool setCollocationRatio(float ratio) { return _collocationRatio = ratio, true; } ///< of the diagonal
    /// In degrees. Normals, where there are any, are made anew, and smooth below it.
    bool setCreaseAngle(float degrees) { return _creaseAngle = degrees, true; }
    bool setSelectionRatio(float) { return true; } ///< for levels of detail; a shape has none
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;

  private:
    float _collocationRatio = 0, _creaseAngle = 15;
};

/// Leaves a fraction of the triangles, and gives them normals. The result is a group.
class JtDecimationSimplifier : public JtSimplifier {
  public:
    bool setCreaseAngle(float degrees) { return _creaseAngle = degrees, true; }
    bool setComplexityTarget(float fraction) {
        return _complexityTarget = fraction, true;
    } ///< 1: all of them
    bool setSelectionRatio(float) { return true; }    ///< for levels of detail; a shape has none
    bool setSelfIntersectCheck(bool) { return true; } ///< never done
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;

  private:
    float _creaseAngle = 15, _complexityTarget = 1;
};

/// The triangles that a decimator works on, their corners joined where they meet.
class JtAtomSet {
  public:
    /// Three a triangle; -1 in a dropped one. Good as long as the set.
    std::span<const int> indexList() const { return _corners; }

  protected:
    Jt::Array<int> _corners;
};

class JtMappedTriSet : public JtAtomSet {
  public:
    JtMappedTriSet() = default;
    explicit JtMappedTriSet(Jt::Array<int> corners) { _corners.swap(corners); }
    /// The other triangles at the edge between two corners of a triangle. False for anything else.
    bool findNeighbors(int triangle, int a, int b, JtVec<int>& neighbors) const;

  private:
    void listTriangles() const;
    mutable Jt::Array<unsigned> _starts, _atCorner; // the triangles at each corner, once somebody asks
};

/// Brings what is below a node down to a fraction of its triangles, as one surface; other shapes stay as they
/// are. True without a result when the surface can't be made that light.
///
/// Points are never moved, only left out. So much of the settings has an effect: the maximum error, a part of
/// the extent; whether parts may be joined (topology) and whether open borders may lose points, which they do
/// anyhow where the fraction can't be had otherwise. The rest belongs to other ways of doing it.
class JtVtkDecimateProSimplifier : public JtSimplifier {
  public:
    /// Sets the flag for a closed surface: its few open borders are gaps, and are kept from widening. False
    /// ends the work.
    using PreDecimation = std::function<bool(void* data, JtVtkDecimateProSimplifier& decimator, bool& flag)>;

    bool setMaximumError(float error) { return _maximumError = error, true; }
    bool setPreserveTopology(bool on) { return _preserveTopology = on, true; }
    bool setBoundaryVertexDeletion(bool on) { return _boundaryVertexDeletion = on, true; }
    bool setFeatureAngle(float) { return true; }
    bool setSplitAngle(float) { return true; }
    bool setDegree(int) { return true; }
    bool setSplitting(bool) { return true; }
    bool setPreSplitMesh(bool) { return true; }
    bool setAccumulateError(bool) { return true; }
    bool setComplexityTarget(float fraction); ///< above 0, 1 at most
    bool appendPreDecimationCB(PreDecimation callback, void* data);

    const JtMappedTriSet& mappedTriSet() const { return _triangles; } ///< during a callback
    /// A surface counts as closed below this many times 15 percent of open edges.
    float flagFactor() const { return 1.0f / 30; }

    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;

  private:
    bool decimate(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result);

    float _maximumError = 10000, _complexityTarget = 1;
    bool _preserveTopology = false, _boundaryVertexDeletion = true;
    std::vector<std::pair<PreDecimation, void*>> _callbacks;
    JtMappedTriSet _triangles;
};

/// The hull of everything below a node, cut out by planes of fixed directions, in the material of its largest
/// shape.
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

/// The same with a box.
class JtBBoxSimplifier : public JtSimplifier {
  public:
    bool simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) override;
};

/// Compares two shapes by where rays go in and come out: 1 means alike, 0 that nothing fits. The same input
/// gives the same score. False when neither has triangles.
class JtRaySimpEvaluator : public Jt::RefCounted {
  public:
    bool setNumRaysToShoot(int rays) { return _rays = rays, true; }
    bool evaluate(const Jt::SharedPtr<JtNode>& source, const Jt::SharedPtr<JtNode>& simplified, float& score);

  private:
    int _rays = 2000;
};
