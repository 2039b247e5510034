#pragma once

#include <vector>

class JtNode;

/// Makes the lower levels of detail of a part. The node is a JtRangeLOD with at least its finest level.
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
    bool optimize(JtNode* node) override;
};

namespace quill {

/// Gives all strip and polygon sets below the node longer strips.
void retristrip(JtNode* node);

} // namespace quill
