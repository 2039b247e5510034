/*
 * Gives a point shape its own point type and width, which are square and normal until others are
 * set.
 */
#pragma once

#include <quill/shapes/VorPointSet.h>
#include <quill/shapes/_VorShape.h>

class _VorPointSet : public ShapeOf<VorPointSet> {
  public:
    _VorPointSet() : ShapeOf(VorEntity::VorPOINTSET) {}

    int setDrawStyle(pointType type, pointWidth width) override;
    void getDrawStyle(pointType& type, pointWidth& width) const override;

  private:
    pointType _type = VorSQUARE;
    pointWidth _width = VorNORMAL;
};
