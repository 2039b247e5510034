#pragma once

#include <quill/shapes/VorGeometry.h>

/// A position in model space with a tag.
class QUILL_API VorPoint : public VorGeometry {
  public:
    VOR_CLASS_TYPE(VorPoint, VorPOINT)

    int getTag(int& tag) const;
    int setTag(int tag);
    int tag() const; ///< -1 until one is set

    int set(const double coords[3]);
    int get(double xyz[3]) const;
    int get(double& x, double& y, double& z) const;

    int operator==(const VorPoint& otherPoint) const; ///< 1 when the coordinates are equal; tags don't count
    int operator!=(const VorPoint& other) const { return !(*this == other); }

  protected:
    friend class VorEntityFactory;
    VorPoint(double x, double y, double z) : _xyz{x, y, z} {}
    ~VorPoint() override = default;

  private:
    double _xyz[3];
    int _tag = -1;
};
