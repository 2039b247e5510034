/*
 * Adds a line style to a shape of line strips; it can be given as a type and width or as one style
 * object, held by shared pointer.
 */
#pragma once

#include <quill/shapes/VorLineStripSet.h>
#include <quill/shapes/_VorShape.h>

class JtLineStyle;

class _VorLineStripSet : public ShapeOf<VorLineStripSet> {
  public:
    _VorLineStripSet();
    ~_VorLineStripSet() override;

    int setDrawStyle(lineType type, float width) override;
    void getDrawStyle(lineType& type, float& width) const override;

    int setJtLineStyle(JtLineStyle* style);
    JtLineStyle* getJtLineStyle() const; ///< null stands for a solid line, 1.0 wide

  private:
    Jt::SharedPtr<JtLineStyle> _style;
};
