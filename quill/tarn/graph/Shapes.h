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
    /// Callers announce with it that they are going to use the data.
    void prepareShapeData() const {}

    bool numPolygons(int& low, int& high) const override;

  private:
    float _compressionLevel = 0;
};

/// A shape made of vertex records.
class JtVertexShape : public JtShape {
  public:
    JT_TYPE(JtVertexShape, JtShape)
    explicit JtVertexShape(std::uint64_t bindings = Jt::Bindings::tCoords) : _bindings(bindings) {}
    JtVertexShape(const JtVertexShape& other); ///< shares the mesh
    ~JtVertexShape() override;

    std::uint64_t bindings() const override;
    bool setBindings(std::uint64_t bindings) override;
    Jt::SharedPtr<JtTopoMesh> topoMesh() const override;
    bool setTopoMesh(const Jt::SharedPtr<JtTopoMesh>& mesh); ///< null takes it off

    /// What a file tells of a mesh before it is read.
    struct Counts {
        int triangles = 0, atoms = 0, prims = 0;
    };
    Counts counts() const;
    int numTriangles() const override { return counts().triangles; }
    int numAtoms() const override { return counts().atoms; }
    int numPrims() const override { return counts().prims; }
    int numVerticesOnPrim(int prim) const override;
    void forEachTriangle(const Triangle& call) const override;

    bool clear(); ///< leaves an empty mesh of the same bindings

    /// For the reader and the writer.
    Jt::HeavyData& meshData() { return _mesh; }
    void setPackedMesh(const Jt::SharedPtr<const Jt::PackedData>& packed, std::uint64_t bindings,
                       Counts counts);

  protected:
    void ownBounds(Bounds& bounds) const override;
    /// How many triangles and atoms a primitive of n vertices holds.
    virtual Counts countsOfPrim(int vertices) const { return {0, vertices, 1}; }

  private:
    std::uint64_t _bindings;
    Jt::HeavyData _mesh;
    Counts _packedCounts;
};

/// Strips of triangles.
class JtTriStripSet : public JtVertexShape {
  public:
    JT_TYPE(JtTriStripSet, JtVertexShape)
    using JtVertexShape::JtVertexShape;

  protected:
    Counts countsOfPrim(int vertices) const override;
};

/// Polygons, one a primitive.
class JtPolygonSet : public JtVertexShape {
  public:
    JT_TYPE(JtPolygonSet, JtVertexShape)
    using JtVertexShape::JtVertexShape;

  protected:
    Counts countsOfPrim(int vertices) const override;
};

class JtPolylineSet : public JtVertexShape {
  public:
    JT_TYPE(JtPolylineSet, JtVertexShape)
    using JtVertexShape::JtVertexShape;

  protected:
    Counts countsOfPrim(int vertices) const override;
};

class JtPointSet : public JtVertexShape {
  public:
    JT_TYPE(JtPointSet, JtVertexShape)
    using JtVertexShape::JtVertexShape;
};

/// A shape without anything to be seen.
class JtNullShape : public JtShape {
  public:
    JT_TYPE(JtNullShape, JtShape)
};
