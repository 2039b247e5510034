#pragma once

#include <quill/attributes/VorAttrib.h>

/// A 4x4 matrix for row vectors: the translation stands in the fourth row. Arrays hold 16 values, row after
/// row.
class QUILL_API VorTransform : public VorAttrib {
    VOR_CLASS(VorTransform, VorTRANSFORM)

    VOR_ENUM(AxisID, VorX, VorY, VorZ)
    VOR_ENUM(AngleType, VorRADIANS, VorDEGREES)

    int setTElements(const double* valarray);
    int setTElements(const float* valarray);
    int getTElements(double*& valarray) const;
    int getTElements(float*& valarray) const;

    /// Each of these comes after what the transform did before.
    int rotate(AxisID axis, AngleType angle, double amount);
    int rotate(AxisID axis, AngleType angle, float amount);
    int scale(double size);
    int scale(float size);
    int translate(double x, double y, double z);
    int translate(float x, float y, float z);

    int determinant(double& result) const;
    int determinant(float& result) const;
    VorTransform* createInverse() const; ///< null when there is none

    /// All of them change this transform, also those without "=".
    VorTransform& operator*=(const VorTransform& otherXform);
    VorTransform& operator*(const VorTransform& otherXform);
    VorTransform& operator+=(const VorTransform& otherXform);
    VorTransform& operator+(const VorTransform& otherXform);
    VorTransform& operator-=(const VorTransform& otherXform);
    VorTransform& operator-(const VorTransform& otherXform);

    int operator==(const VorTransform& otherXform) const;
    int operator!=(const VorTransform& otherXform) const { return !(*this == otherXform); }
};
