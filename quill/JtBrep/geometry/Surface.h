#pragma once

#include <quill/JtBrep/geometry/UVBox.h>
#include <quill/tarn/base/JtBase.h>

#include <atomic>
#include <cstdio>

template <class T> class JtParaSurfTessellator;

namespace Jt {

template <class T> class UVCurve;

/// A point of a surface with its partial derivatives.
template <class T> struct SurfaceDerivs {
    JtVec3<T> point, du, dv, duu, duv, dvv;
};

/// How parameters moved: new = old * scale + offset, in each direction.
template <class T> struct UVReparam {
    JtVec2<T> offset;
    JtVec2<T> scale{1, 1};
};

struct SurfaceBase {};

/// A surface over a rectangle of parameters. Operations that are const only read and may run on several
/// threads; the others need the surface for themselves. A copy owns all it refers to, and has no tolerance
/// set.
template <class T> class Surface : public JtBase, public SurfaceBase {
  public:
    JT_TYPE(Surface, JtBase)

    SharedPtr<Surface> sharedFromThis() { return this; }
    SharedPtr<const Surface> sharedFromThis() const { return this; }

    /// The distance below which points are the same. Unless one was set, it follows from size and place.
    T tolerance() const;
    void setTolerance(T value) { _tolerance = value; } ///< -1: none

    // What a surface of its kind has to tell
    virtual void evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const = 0;
    virtual void evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv) const = 0;
    virtual void evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const = 0;
    virtual void getParamRange(JtVec2<T>& low, JtVec2<T>& high) const = 0;
    virtual void getBBox(JtVec3<T>& min, JtVec3<T>& max) const = 0;
    /// Parameter values tied to the defining data, in both directions.
    virtual void getGrevilleParams(JtVec<T>& us, JtVec<T>& vs) const = 0;
    /// Every point q becomes (q + offset) * scale; parameters that are lengths grow with it.
    virtual void translateAndScale(const JtVec3<T>& offset, T scale) = 0;
    /// Whether the other one is of the same kind with the same data; the ranges of analytic surfaces don't
    /// count.
    virtual bool isEqual(const SharedPtr<Surface>& other, T tolerance) const = 0;
    virtual void normalize() = 0; ///< makes directions unit vectors
    virtual void print(std::FILE* out) const = 0;

    // The unit normal is the zero vector where the tangents don't span a plane.
    virtual void evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                        JtVec3<T>& normal) const;
    virtual void evaluateNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& normal) const;
    /// All pairs of us and vs, vs running fastest. Raises when there is none.
    virtual void evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const;

    /// The parameters of the nearest point, and its squared distance. `uv` comes in as a guess; periodic
    /// directions answer the turn nearest to it. A trimming curve that is known to pass near x, and its
    /// parameter there, lead the search along it.
    virtual void closestParameter(const JtVec3<T>& x, JtVec2<T>& uv, T& squaredDistance, T* t = nullptr,
                                  const UVCurve<T>* curve = nullptr) const;
    virtual void invert(const JtVec3<T>& x, JtVec2<T>& uv) const;
    virtual void distance(const JtVec3<T>& x, T& distance) const;

    /// The first lines of a face's grid. Analytic surfaces know where they belong; others leave it to the
    /// tessellator.
    virtual void initParamGrid(JtParaSurfTessellator<T>* tessellator) const;
    virtual void getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const;

    UVBox<T> paramRange() const {
        UVBox<T> range;
        getParamRange(range.min, range.max);
        return range;
    }
    JtBox3<T> box() const {
        JtBox3<T> box;
        getBBox(box.min, box.max);
        return box;
    }

  protected:
    Surface() = default;
    Surface(const Surface& other) : JtBase(other), SurfaceBase() {}
    Surface& operator=(const Surface&) = delete;

    /// Lines close enough for a search between them to end at the nearest point of all.
    virtual void getSearchLines(JtVec<T>& us, JtVec<T>& vs) const;
    void changed() { _diagonal.store(-1, std::memory_order_relaxed); } ///< after every change of the shape
    T diagonal() const; ///< of the box, which can be slow to find

  private:
    JtVec2<T> descend(const JtVec3<T>& x, JtVec2<T> uv) const;

    T _tolerance = -1;
    mutable std::atomic<T> _diagonal{-1};
};

extern template class Surface<float>;
extern template class Surface<double>;

} // namespace Jt
