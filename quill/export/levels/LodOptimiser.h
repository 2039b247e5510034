#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <unordered_map>
#include <vector>

class JtBBoxSimplifier;
class JtHullSimplifier;
class JtNode;
class JtRaySimpEvaluator;
class JtSimplifier;
class JtVtkDecimateProSimplifier;
namespace quill {
class Restripper;
}

/// Makes the lower levels of detail of a part. The node is a JtRangeLOD with at least its finest level. What
/// has been done when something fails stays.
class KivLODOptimizer {
  public:
    virtual ~KivLODOptimizer() = default;

    virtual bool optimize(JtNode* node) = 0;

    /// The share of the finest level's polygons that each level keeps. False for shares that can't be.
    virtual bool setFractions(const float* fractions, int count);
    virtual bool getFractions(const float*& fractions, unsigned& count) const;
    virtual bool setExtendLevels(bool on); ///< as many further levels as are worth it
    virtual bool extendLevels() const;
    virtual bool setAutoLowLevels(bool on); ///< hull and box as the last levels
    virtual bool autoLowLevels() const;
    virtual bool setSmartFractions(bool on); ///< leaves out levels that save too little
    virtual bool smartFractions() const;

  protected:
    std::vector<float> _fractions;
    bool _extendLevels = true;
    bool _autoLowLevels = true;
    bool _smartFractions = true;
};

/// The one that exporters use: decimation, then the convex hull and the box as the lowest levels.
class KivGESimpLODOptimizer : public KivLODOptimizer {
  public:
    KivGESimpLODOptimizer();
    ~KivGESimpLODOptimizer() override;
    bool optimize(JtNode* node) override;
    bool optimize(JtNode* node, quill::Restripper& stripper); ///< for who makes strips afterwards

  private:
    using Node = Jt::SharedPtr<JtNode>;

    void ensureSimplifiers();
    bool decimateLevels(JtNode& node, float lowRatio);
    bool decimateNode(const Node& node, float fraction, int limit, Node& result);
    bool isAcceptable(const Node& candidate, const Node& source, float fraction, int limit) const;
    bool looksLike(const Node& result, const Node& source);
    bool appendLevels(JtNode& node, float lowRatio);
    bool buildLowLevels(const JtNode& node, std::vector<Node>& extras);
    bool simplifyAndScore(const Node& node, JtSimplifier& simplifier, Node& result, float& score);

    Jt::SharedPtr<JtVtkDecimateProSimplifier> _decimator; // all made on first use
    Jt::SharedPtr<JtHullSimplifier> _hullSimplifier;
    Jt::SharedPtr<JtBBoxSimplifier> _boxSimplifier;
    Jt::SharedPtr<JtRaySimpEvaluator> _evaluator;
    std::unordered_map<std::size_t, bool>
        _closed; // by the hash of a surface: each level begins with the same
};
