#pragma once

#include <quill/tarn/graph/Shapes.h>

/// Many simple solids, each by its origin and a few measures, without a mesh until somebody asks for one.
class JtAggPrimSet : public JtShape {
  public:
    JT_TYPE(JtAggPrimSet, JtShape)
    explicit JtAggPrimSet(std::uint64_t bindings = 0xA, int = 0) : _bindings(bindings) {}

    enum Kind { BOX = 0, CYLINDER = 1, PYRAMID = 2, SPHERE = 3, TRI_PRISM = 4 };
    static const JtVec3f _defaultColor; ///< black: a reader takes it as "no colour"

    /// Boxes, pyramids and prisms have three edge vectors; a cylinder its axis, base and top radius; a sphere
    /// its radius.
    struct Primitive {
        int kind = BOX;
        JtVec3f origin, vectors[3];
        float scalars[2] = {};
        JtVec3f color = _defaultColor;
        bool operator==(const Primitive& other) const;
    };

    /// False for a kind that has other measures.
    bool add(int kind, const JtVec3f& origin, float radius, const JtVec3f& color = _defaultColor);
    bool add(int kind, const JtVec3f& origin, const JtVec3f& axis, float base, float top,
             const JtVec3f& color = _defaultColor);
    bool add(int kind, const JtVec3f& origin, const JtVec3f& a, const JtVec3f& b, const JtVec3f& c,
             const JtVec3f& color = _defaultColor);

    bool add(const Primitive& primitive); ///< false for a kind that there isn't

    int numPrimitives() const {
        return _primitives.empty() ? -1 : int(_primitives.size());
    } ///< -1 when empty

    /// Walks forward: next() gives the first one, then one after the other, then null.
    class Iterator {
      public:
        explicit Iterator(const JtAggPrimSet& set) : _set(&set) {}
        const Primitive* next();

      private:
        const JtAggPrimSet* _set;
        std::size_t _at = 0;
    };
    Iterator iterator() const { return Iterator(*this); }
    const std::vector<Primitive>& primitives() const { return _primitives; }

    std::uint64_t bindings() const override { return _bindings; }
    bool setBindings(std::uint64_t bindings) override;
    Jt::SharedPtr<JtTopoMesh> topoMesh() const override; ///< a mesh of them all, made anew
    int numTriangles() const override;
    int numAtoms() const override { return numTriangles(); }
    int numPrims() const override { return int(_primitives.size()); }

  protected:
    void ownBounds(Bounds& bounds, bool withArea) const override;

  private:
    std::uint64_t _bindings;
    std::vector<Primitive> _primitives;
};
