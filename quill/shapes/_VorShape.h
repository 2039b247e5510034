#pragma once

#include <quill/attributes/_VorAttribList.h>
#include <quill/core/Message.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/VorShape.h>
#include <quill/shapes/VorVertexPool.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/Vectors.h>

#include <cstdint>
#include <optional>

class JtAttribute;
class JtLineStyle;
class JtNode;
class JtShape;
class JtTopoMesh;
class JtVertexShape;
namespace quill {
struct PrimData;
struct RecordArrays;

/// Takes off the materials that are tied to no face group.
void removeMaterials(JtNode& node);

/// What a shape of a part shows: something of the host's own, or the part's precise geometry.
enum class Shown : std::int8_t { own, faces, bodies, wires };
/// In a file, shapes that a host has put beside precise geometry have a mark. Where a B-rep and XT bodies
/// stand side by side, their meshes have one too, since both number their faces from 0.
std::optional<Shown> markOf(const JtNode& shape);
void mark(JtNode& shape, std::optional<Shown> as); ///< in place of any other
inline bool isMarkedAsOwn(const JtNode& shape) { return markOf(shape) == Shown::own; }
} // namespace quill

/// What all tessellated shapes share: the core shape with the geometry, the attributes, the vertex pool.
class _VorShape {
  public:
    static _VorShape* cast(VorShape* shape);
    static const _VorShape* cast(const VorShape* shape) { return cast(const_cast<VorShape*>(shape)); }

    // A new shape stores nothing until one of these succeeded.
    int init(JtShape* core); ///< takes a core shape as its own; 0 when that is of another kind
    int init(VorVertexPool* pool);
    int init(VorShape::Binding nbind, VorShape::Binding cbind,
             const VorShape::TextureChannelBindings* textureCoordinateDimensions);
    int init(VorShape::Binding nbind, VorShape::Binding cbind, VorShape::Binding tbind);

    JtVertexShape* getJtShape() const; ///< null when there is none, and for a null shape
    Jt::SharedPtr<JtTopoMesh> topoMesh() const;
    Jt::SharedPtr<JtTopoMesh> ownMesh(); ///< to be changed: no other shape has it
    int _numShapeAtoms() const;          ///< -1 without a core shape
    int setVertexPool(VorVertexPool* pool);
    int releaseMeshInternals() const { return 1; } ///< reading never keeps the mesh locked beyond a call

    // Core attributes without a counterpart in the interface, kept from import to export.
    int addJtAttribute(JtAttribute* attribute);
    int getJtAttribute(int index, Jt::SharedPtr<JtAttribute>& attribute) const;
    unsigned int numJtAttributes() const;
    int removeJtAttribute(int index); ///< from the core shape too

    /// An import says of which part's precise geometry a shape is a mesh, and at which level of detail of the
    /// file.
    void setMeshOf(const VorEntity& part, quill::Shown what, int level) {
        _meshOf = part.allocIndex(), _shown = what, _meshLevel = level, _isEdited = _isMoved = false;
    }
    // What the host has done with it since then
    bool isEdited() const { return _isEdited; }
    bool isMoved() const { return _isMoved; }
    /// Whether the part has it from its own file, or from one that it has loaded
    bool isFromFile(const VorEntity& part) const { return _meshOf == part.allocIndex(); }
    /// That level; -1 for any other shape.
    int meshLevel(const VorEntity& part) const { return shown(part) == quill::Shown::own ? -1 : _meshLevel; }
    /// The same for shapes of the host's own, that came with the part
    int levelInFile(const VorEntity& part) const { return _meshOf == part.allocIndex() ? _meshLevel : -1; }
    quill::Shown shown(const VorEntity& part) const {
        return _meshOf == part.allocIndex() ? _shown : quill::Shown::own;
    }

    // The core shape carries the attributes only while it is written; transforms stay.
    int applyAttributes();
    int unapplyAttributes();

    // The public operations
    int getBindings(VorShape::Binding& nbind, VorShape::Binding& cbind,
                    VorShape::TextureChannelBindings textureCoordinateDimensions[8]) const;
    int getBindings(VorShape::Binding& nbind, VorShape::Binding& cbind, VorShape::Binding& tbind) const;
    int addPrim(unsigned int indexCount, unsigned int* vertexPoolIndices, unsigned int tessGroupId);
    int addPrim(float* verts, int vertCount, float* norms, int normCount, float* colors, int colorCount,
                float* textureCoords[8], int textureCoordsCount[8], unsigned int tessGrpId);
    int addPrim(float* verts, int vertCount, float* norms, int normCount, float* colors, int colorCount,
                float* textures, int textureCount, unsigned int tessGrpId);
    int addPrims(unsigned int nPrims, unsigned int* primStartingIndices, unsigned int* vertexPoolIndices,
                 unsigned int numIndices, unsigned int tessGrpId);
    int getInternal(unsigned int iPrim, unsigned int& indexCount, unsigned int*& vertexPoolIndices) const;
    int getInternal(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                    int& colorCount, float* textureCoords[8], int textureCoordsCount[8], int setNum) const;
    int getInternal(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                    int& colorCount, float*& textures, int& textureCount, int setNum) const;
    int getVertexPool(VorVertexPool*& pool);
    int getInternal(unsigned int& nPrims, unsigned int*& primStartingIndices,
                    unsigned int*& vertexPoolIndices, unsigned int& numIndices) const;
    int numOfSets() const;
    int addAttrib(VorAttrib* attrib);
    int deleteAttrib(VorAttrib* theAttrib);
    int deleteAttrib(int index, VorEntity::TypeID type);
    int getAttrib(int index, VorAttrib*& theAttrib, VorEntity::TypeID type) const;
    int numAttribs(VorEntity::TypeID type) const;
    int setMaterial(VorMaterial* theMaterial);
    int getMaterial(VorMaterial*& theMaterial) const;
    int setTexImage(VorTexImage* theTexture);
    int getTexImage(VorTexImage*& theTexture) const;
    int applyTransform(VorTransform* transform);

  protected:
    _VorShape(VorShape& self, VorEntity::TypeID kind);
    ~_VorShape();

    int addData(const quill::PrimData& data, unsigned group);
    int addChecked(unsigned nPrims, const unsigned* starts, const unsigned* indices, unsigned numIndices,
                   unsigned group);
    bool takesPairs(const float* textures) const; ///< whether they fit channel 0; false after a message
    int read(int setNum, quill::RecordArrays& arrays) const;
    std::uint64_t bindings() const;
    virtual void transformHoles(const JtMatrix4d&) {}
    void adopt(const Jt::SharedPtr<JtShape>& core);

    /// Posts a message that begins with the name of the class.
    template <class... T> int fail(VorInfo::Streams level, const char* method, const T&... text) const {
        quill::post(level, kindName(), method, text...);
        return 0;
    }

  private:
    struct Kind;
    static const Kind& kindOf(VorEntity::TypeID id);
    const char* kindName() const;
    unsigned minIndices() const;
    bool isKind(VorEntity::TypeID id) const;
    bool ensureOwnRecords();
    int add(VorAttrib* attrib);
    int replaceAttribs(VorAttrib* attrib, VorEntity::TypeID type);
    void dropStaleAttributes();
    JtLineStyle* lineStyle() const;

    VorShape& _self;
    const Kind& _kind;
    Jt::SharedPtr<JtShape> _core;
    VorEntityPtr<VorVertexPool> _pool;

    _VorAttribList _attribs;
    long _meshOf = -1;
    int _meshLevel = -1;
    quill::Shown _shown = quill::Shown::own;
    bool _isEdited = false, _isMoved = false;
    bool _hadMaterial = false; // since then the list rules, not what the core shape came with
    Jt::SharedPtrVec<JtAttribute> _jtAttributes, _appliedTransforms;
};

/// A shape class: the public interface with the shared operations behind it.
template <class Public> class ShapeOf : public Public, public _VorShape {
  public:
    using Binding = VorShape::Binding;
    using Channels = VorShape::TextureChannelBindings;
    using TypeID = VorEntity::TypeID;

    using Public::addPrim;
    using Public::getBindings;
    using Public::getInternal;
    int getBindings(Binding& n, Binding& c, Channels dims[8]) const override {
        return _VorShape::getBindings(n, c, dims);
    }
    int getBindings(Binding& n, Binding& c, Binding& t) const override {
        return _VorShape::getBindings(n, c, t);
    }
    int addPrim(unsigned count, unsigned* indices, unsigned group) override {
        return _VorShape::addPrim(count, indices, group);
    }
    int addPrim(float* v, int nv, float* n, int nn, float* c, int nc, float* t[8], int nt[8],
                unsigned group) override {
        return _VorShape::addPrim(v, nv, n, nn, c, nc, t, nt, group);
    }
    int addPrim(float* v, int nv, float* n, int nn, float* c, int nc, float* t, int nt,
                unsigned group) override {
        return _VorShape::addPrim(v, nv, n, nn, c, nc, t, nt, group);
    }
    int addPrims(unsigned count, unsigned* starts, unsigned* indices, unsigned total,
                 unsigned group) override {
        return _VorShape::addPrims(count, starts, indices, total, group);
    }
    int getInternal(unsigned prim, unsigned& count, unsigned*& indices) const override {
        return _VorShape::getInternal(prim, count, indices);
    }
    int getInternal(float*& v, int& nv, float*& n, int& nn, float*& c, int& nc, float* t[8], int nt[8],
                    int set) const override {
        return _VorShape::getInternal(v, nv, n, nn, c, nc, t, nt, set);
    }
    int getInternal(float*& v, int& nv, float*& n, int& nn, float*& c, int& nc, float*& t, int& nt,
                    int set) const override {
        return _VorShape::getInternal(v, nv, n, nn, c, nc, t, nt, set);
    }
    int getVertexPool(VorVertexPool*& pool) override { return _VorShape::getVertexPool(pool); }
    int getInternal(unsigned& count, unsigned*& starts, unsigned*& indices, unsigned& total) const override {
        return _VorShape::getInternal(count, starts, indices, total);
    }
    int numOfSets() const override { return _VorShape::numOfSets(); }
    int addAttrib(VorAttrib* attrib) override { return _VorShape::addAttrib(attrib); }
    int deleteAttrib(VorAttrib* attrib) override { return _VorShape::deleteAttrib(attrib); }
    int deleteAttrib(int index, TypeID type) override { return _VorShape::deleteAttrib(index, type); }
    int getAttrib(int index, VorAttrib*& attrib, TypeID type) const override {
        return _VorShape::getAttrib(index, attrib, type);
    }
    int numAttribs(TypeID type) const override { return _VorShape::numAttribs(type); }
    int setMaterial(VorMaterial* material) override { return _VorShape::setMaterial(material); }
    int getMaterial(VorMaterial*& material) const override { return _VorShape::getMaterial(material); }
    int setTexImage(VorTexImage* texture) override { return _VorShape::setTexImage(texture); }
    int getTexImage(VorTexImage*& texture) const override { return _VorShape::getTexImage(texture); }
    int applyTransform(VorTransform* transform) override { return _VorShape::applyTransform(transform); }

  protected:
    explicit ShapeOf(TypeID kind) : _VorShape(*this, kind) {}
    ~ShapeOf() override = default;
};
