#pragma once

#include <quill/core/VorRefCounted.h>

class _VorCrosshatchGroup;

/// One step of a dashed line: how long it is drawn, and how long it isn't.
struct VorCrosshatchLineSegment {
    float solid;
    float phantom;
};

/// Parallel lines of a crosshatch pattern, at one angle and scale.
class QUILL_API VorCrosshatchGroup : public VorRefCounted {
    VOR_CLASS_TYPE(VorCrosshatchGroup, VorCROSSHATCHGROUP)

    VorCrosshatchGroup(const VorCrosshatchGroup& other); ///< with lines of its own
    VorCrosshatchGroup& operator=(const VorCrosshatchGroup&) { return *this; }

    int addLine(int numSegments, VorCrosshatchLineSegment* segments, float offset);
    /// The segments are the caller's: release them with VorEntityFactory::deleteMemory.
    int getLine(int index, int& numSegments, VorCrosshatchLineSegment*& segments, float& offset) const;
    int numLines() const;
    int setAngle(float angle); ///< whole degrees, brought into [-180, 180]
    int getAngle(float& angle) const;
    int setScale(float scale);
    int getScale(float& scale) const;

    _VorCrosshatchGroup* impl() const { return _impl; }

  protected:
    VorCrosshatchGroup();
    ~VorCrosshatchGroup() override;
    friend class VorCrosshatchPattern;
    friend class _VorCrosshatchPattern;

  private:
    _VorCrosshatchGroup* _impl;
};
