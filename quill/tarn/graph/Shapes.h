#pragma once

#include <quill/tarn/graph/HeavyData.h>
#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <functional>

/// Something to be seen: a leaf of the scene graph.
class JtShape : public JtNode {
  public:
    JT_TYPE(JtShape, JtNode)

    virtual std::uint64_t bindings() const { return 0; } ///< the binding word of the vertices
    virtual bool setBindings(std::uint64_t) { return false; }

    /// The mesh, read now if it still lies packed; null when there is none. Both give the same object.
    virtual Jt::SharedPtr<JtTopoMesh> topoMesh() const;
    Jt::SharedPtr<JtTopoMesh> vertexMesh() const { return topoMesh(); }

    // Counts are known without reading the mesh.
    virtual int numTriangles() const { return 0; }
    virtual int numAtoms() const { return 0; } ///< triangles, lines or points
    virtual int numPrims() const { return 0; } ///< strips, polygons, lines or points
    virtual int numVerticesOnPrim(int) const { return 0; }

    /// Three positions and three normals; without normals these are 0.
    using Triangle = std::function<void(const JtVec3f* positions, const JtVec3f* normals)>;
    virtual void forEachTriangle(const Triangle&) const {}

    float compressionLevel() const { return _compressionLevel; }
    void setCompressionLevel(float level) { _compressionLevel = level; }

    /// False when it can't be told without building the geometry.
    virtual bool polygonCount(long long& count) const { return count = numTriangles(), true; }

  private:
    float _compressionLevel = 0;
};

/// A shape made of vertex records. A new one has an empty mesh.
class JtVertexShape : public JtShape {
  public:
    JT_TYPE(JtVertexShape, JtShape)
    explicit JtVertexShape(std::uint64_t bindings = Jt::Bindings::tCoords) : _bindings(bindings) {}
    void _makeDeep() override;

    std::uint64_t bindings() const override;
    bool setBindings(std::uint64_t bindings) override;
    Jt::SharedPtr<JtTopoMesh> topoMesh() const override; ///< null also when a packed one can't be had
    bool
    setTopoMesh(const Jt::SharedPtr<JtTopoMesh>& mesh); ///< null takes it off; false for another kind of mesh
    virtual JtTopoMesh::PrimType primType() const { return JtTopoMesh::tTriStrips; }
    bool clear(); ///< leaves an empty mesh of the same bindings

    int numTriangles() const override { return counts().triangles; }
    int numAtoms() const override { return counts().atoms; }
    int numPrims() const override;
    int numVerticesOnPrim(int prim) const override;
    void forEachTriangle(const Triangle& call) const override;
    bool polygonCount(long long& count) const override;

    // For the reader and the writer of files.
    struct Counts {
        int triangles = 0, atoms = 0, prims = 0;
    };
    Counts counts() const;
    bool isEmpty() const; ///< it has a mesh, or will have one, without anything in it
    bool isPacked() const { return _mesh.have() && !_mesh.loaded(); }
    const Jt::HeavyData& meshData() const { return _mesh; }
    void setPackedMesh(const Jt::SharedPtr<const Jt::PackedData>& packed, std::uint64_t bindings,
                       Counts counts);

  protected:
    void ownBounds(Bounds& bounds, bool withArea) const override;

  private:
    std::uint64_t _bindings; // of the mesh that is still packed, or due
    mutable Jt::HeavyData _mesh;
    mutable bool _due = true; // an empty mesh, made when somebody asks for it
    Counts _packedCounts;
};

class JtTriStripSet : public JtVertexShape {
  public:
    JT_TYPE(JtTriStripSet, JtVertexShape)
    using JtVertexShape::JtVertexShape;
};

/// Polygons, one a primitive.
class JtPolygonSet : public JtVertexShape {
  public:
    JT_TYPE(JtPolygonSet, JtVertexShape)
    using JtVertexShape::JtVertexShape;
    JtTopoMesh::PrimType primType() const override { return JtTopoMesh::tPolygons; }
};

class JtPolylineSet : public JtVertexShape {
  public:
    JT_TYPE(JtPolylineSet, JtVertexShape)
    using JtVertexShape::JtVertexShape;
    JtTopoMesh::PrimType primType() const override { return JtTopoMesh::tPolylines; }
};

class JtPointSet : public JtVertexShape {
  public:
    JT_TYPE(JtPointSet, JtVertexShape)
    using JtVertexShape::JtVertexShape;
    JtTopoMesh::PrimType primType() const override { return JtTopoMesh::tPoints; }
};

/// A shape without anything to be seen.
class JtNullShape : public JtShape {
  public:
    JT_TYPE(JtNullShape, JtShape)
};
