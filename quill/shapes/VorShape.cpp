/*
 * Implements what the vertex sets have in common on top of a core shape: creation, bindings, the
 * vertex pool and transforms. The Kind row chosen in the constructor says which core type fits,
 * and one of the init() forms then supplies the core; until then numOfSets() gives -1. A pool
 * object for the host is kept beside the core, and adopt() drops it when it doesn't belong to the
 * new mesh. Meshes and pools may be shared between shapes, so applyTransform() has
 * ensureOwnRecords() separate them before it moves a vertex.
 */
#include <quill/shapes/_VorShape.h>

#include <quill/attributes/_VorTransform.h>
#include <quill/journal/Call.h>
#include <quill/shapes/ShapeJournal.h>
#include <quill/shapes/vertices/_VorVertexPool.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

#include <algorithm>
#include <iterator>
#include <span>

using namespace quill;
using Jt::Bindings;

// What differs from one kind of set to another; a new kind needs a row in kindOf().
struct _VorShape::Kind {
    VorEntity::TypeID id;
    const char* name;
    unsigned minIndices; // of one primitive
    const JtType& (*coreType)();
    JtVertexShape* (*makeCore)(std::uint64_t bindings);
};

namespace {
template <class Core> JtVertexShape* make(std::uint64_t bindings) { return new Core(bindings); }

// The table is built at the first call, so it doesn't depend on the order in which static objects
// are set up.
std::span<const std::pair<Shown, JtString>> marks() {
    static const std::pair<Shown, JtString> all[] = {{Shown::own, "SHAPE_OF_ITS_OWN"},
                                                     {Shown::faces, "MESH_OF_JT_BREP"},
                                                     {Shown::bodies, "MESH_OF_XT_BREP"}};
    return all;
}
} // namespace

// If a shape has several marks, the first in the order of the table wins.
std::optional<Shown> quill::markOf(const JtNode& shape) {
    if (shape.numProps())
        for (const auto& [shown, key] : marks())
            if (shape.propValue(key)) return shown;
    return std::nullopt;
}

// Leaves at most the one mark asked for. With nullopt every entry differs from it, so all marks
// are removed; a mark that is there already isn't added a second time.
void quill::mark(JtNode& shape, std::optional<Shown> as) {
    for (const auto& [shown, key] : marks())
        if (shown != as)
            shape.removeProp(key);
        else if (!shape.propValue(key))
            shape.addProp(Jt::make<JtStringPropAtom>(key), Jt::make<JtStringPropAtom>("1"));
}

const _VorShape::Kind& _VorShape::kindOf(VorEntity::TypeID id) {
    static constexpr Kind kinds[] = {
        {VorEntity::VorTRISTRIPSET, "VorTriStripSet", 3, JtTriStripSet::classTypeID, make<JtTriStripSet>},
        {VorEntity::VorPOINTSET, "VorPointSet", 1, JtPointSet::classTypeID, make<JtPointSet>},
        {VorEntity::VorLINESTRIPSET, "VorLineStripSet", 2, JtPolylineSet::classTypeID, make<JtPolylineSet>},
        {VorEntity::VorPOLYGONSET, "VorPolygonSet", 3, JtPolygonSet::classTypeID, make<JtPolygonSet>},
    };
    // The id has to be one of those in the table, because the result of the search is used without
    // a check.
    return *std::ranges::find(kinds, id, &Kind::id);
}

const char* _VorShape::kindName() const { return _kind.name; }
unsigned _VorShape::minIndices() const { return _kind.minIndices; }
bool _VorShape::isKind(VorEntity::TypeID id) const { return _kind.id == id; }
std::uint64_t _VorShape::bindings() const { return _core ? _core->bindings() : 0; }

_VorShape::_VorShape(VorShape& self, VorEntity::TypeID kind) : _self(self), _kind(kindOf(kind)) {}
_VorShape::~_VorShape() = default;

_VorShape* _VorShape::cast(VorShape* shape) { return dynamic_cast<_VorShape*>(shape); }

// The core shape

int _VorShape::init(JtShape* core) {
    // A core of another type, such as a point set for a VorTriStripSet, is refused before anything
    // of this shape changes.
    if (!core || !core->isA(_kind.coreType()))
        return fail(VorInfo::VorWARN, "::init()\n", "Cannot create from ",
                    core ? core->type().name() : "NULL", ".\n");
    adopt(core);
    return 1;
}

// Replaces the core and counts as an edit. The pool object stays only when it stands for the very
// pool below the new mesh.
void _VorShape::adopt(const Jt::SharedPtr<JtShape>& core) {
    _core = core;
    _isEdited = true;
    if (!_pool) return;
    const auto mesh = topoMesh();
    if (!mesh || mesh->vtxRecPool().get() != static_cast<_VorVertexPool&>(*_pool).getCorePool())
        _pool.reset(); // its numbers would lead to other vertices
}

int _VorShape::init(VorShape::Binding nbind, VorShape::Binding cbind,
                    const VorShape::TextureChannelBindings* textureCoordinateDimensions) {
    // Every binding from VorVERTEX to VorPRIM comes down to the same bit here: the records have
    // the data or they don't. getBindings() therefore reports VorVERTEX whichever of them was
    // given.
    const auto given = [](VorShape::Binding b) { return b >= VorShape::VorVERTEX && b <= VorShape::VorPRIM; };
    std::uint64_t bindings = Bindings::tCoords;
    if (given(nbind)) bindings |= Bindings::tNormals;
    if (given(cbind)) bindings |= Bindings::tColors;
    if (textureCoordinateDimensions)
        for (int c = 0; c < Bindings::numChannels; ++c)
            bindings |= Bindings::channelWord(c, textureCoordinateDimensions[c]);
    adopt(_kind.makeCore(bindings));
    return 1;
}

int _VorShape::init(VorShape::Binding nbind, VorShape::Binding cbind, VorShape::Binding tbind) {
    // The form with a single texture binding can only mean channel 0 with two dimensions; the
    // other channels stay off.
    VorShape::TextureChannelBindings dims[Bindings::numChannels] = {};
    if (tbind >= VorShape::VorVERTEX && tbind <= VorShape::VorPRIM)
        dims[0] = VorShape::Vor2D_CHANNEL_BINDINGS;
    return init(nbind, cbind, dims);
}

int _VorShape::init(VorVertexPool* pool) {
    const char* const heading = "VorShape::init()\n";
    if (!pool) {
        post(VorInfo::VorERROR, heading, "Null vertex pool.\n");
        return 0;
    }
    const Jt::SharedPtr<JtVertexRecordPool> records = static_cast<_VorVertexPool*>(pool)->getCorePool();
    // The core is made with the bindings of the pool, since its mesh is to take over these
    // records. If that fails, the result is 0, but the new core and the pool object stay in place.
    _core = _kind.makeCore(records ? records->bindings() : Bindings::tCoords);
    const bool attached = records && topoMesh()->_replaceVtxRecPool(records);
    setVertexPool(pool);
    if (!attached) post(VorInfo::VorERROR, heading, "failed to set vertex pool for shape.\n");
    return attached;
}

JtVertexShape* _VorShape::getJtShape() const { return Jt::as<JtVertexShape>(_core.get()); }
Jt::SharedPtr<JtTopoMesh> _VorShape::topoMesh() const { return _core ? _core->topoMesh() : nullptr; }
int _VorShape::_numShapeAtoms() const { return _core ? _core->numAtoms() : -1; }

int _VorShape::numOfSets() const {
    const JtVertexShape* core = getJtShape();
    return Call(&_self, VorShape::className, "numOfSets").result(core ? core->numPrims() : -1);
}

// What a vertex holds

int _VorShape::getBindings(VorShape::Binding& nbind, VorShape::Binding& cbind,
                           VorShape::TextureChannelBindings textureCoordinateDimensions[8]) const {
    // The channels are cleared before anything can fail, so the host finds no leftovers in them
    // after an early return.
    if (textureCoordinateDimensions)
        std::fill_n(textureCoordinateDimensions, Bindings::numChannels, VorShape::VorNO_CHANNEL_BINDINGS);
    // This view has to be declared before the Call, which writes the outputs when it ends and so
    // must be destroyed first.
    ChannelList dims{textureCoordinateDimensions};
    Call call(&_self, VorShape::className, "getBindings");
    if (call) {
        call.out("nbind", nbind);
        call.out("cbind", cbind);
        call.out("textureCoordinateDimensions", dims);
    }
    nbind = cbind = VorShape::VorNONE;
    if (!textureCoordinateDimensions) return call.status(0);
    if (!_core)
        return call.status(fail(VorInfo::VorWARN, "::getBindings()\n", "Unable to find geometry shape.\n"));
    const Bindings bindings = _core->bindings();
    if (bindings.normals()) nbind = VorShape::VorVERTEX;
    if (bindings.colors()) cbind = VorShape::VorVERTEX;
    for (int c = 0; c < Bindings::numChannels; ++c)
        textureCoordinateDimensions[c] = VorShape::TextureChannelBindings(bindings.channel(c));
    return call.status(1);
}

int _VorShape::getBindings(VorShape::Binding& nbind, VorShape::Binding& cbind,
                           VorShape::Binding& tbind) const {
    Call call(&_self, VorShape::className, "getBindings");
    if (call) {
        call.out("nbind", nbind);
        call.out("cbind", cbind);
        call.out("tbind", tbind);
    }
    tbind = VorShape::VorNONE;
    VorShape::TextureChannelBindings dims[Bindings::numChannels] = {};
    const int ok = getBindings(nbind, cbind, dims);
    // Only channel 0 counts here, and its dimension is lost: whatever it is, the host sees
    // VorVERTEX.
    if (ok && dims[0]) tbind = VorShape::VorVERTEX;
    return call.status(ok);
}

// The vertex pool

int _VorShape::getVertexPool(VorVertexPool*& pool) {
    Call call(&_self, VorShape::className, "getVertexPool");
    if (call) call.out("pool", pool);
    // The pool object is made on first demand and kept, so later calls return the same one. The
    // result is 1 in either case; a null pool tells the host that there is no mesh.
    if (!_pool)
        if (const auto mesh = topoMesh()) _pool = new _VorVertexPool(mesh->vtxRecPool().get());
    pool = _pool.get();
    if (!pool) fail(VorInfo::VorWARN, "::getVertexPool()\n", "Failed to get Pool \n");
    return call.status(1);
}

// Marks the pool as shared by the host, which makes ensureOwnRecords() leave it shared. The mesh
// isn't touched here; init() attaches the records itself.
int _VorShape::setVertexPool(VorVertexPool* pool) {
    if (!pool) return 0;
    _pool = pool;
    static_cast<_VorVertexPool*>(pool)->share();
    return 1;
}

// A null transform or a mesh without vertices counts as success with nothing done.
int _VorShape::applyTransform(VorTransform* transform) {
    Call call(&_self, VorShape::className, "applyTransform");
    if (call) call.in("transform", transform);
    if (!transform) {
        post(VorInfo::VorWARN, "NULL transform supplied - ignoring function call.", lineEnd);
        return call.status(1);
    }
    if (!topoMesh()) return call.status(0);
    if (topoMesh()->numVtxRecs() == 0) return call.status(1);
    if (!ensureOwnRecords()) return call.status(0);
    JtMatrix4d matrix;
    impl(*transform).xform()->getMatrix(matrix);
    // The mesh is fetched only now, because ensureOwnRecords() may have put another one in its
    // place.
    const auto mesh = topoMesh();
    const ScopedTopoMeshWrite lock(mesh);
    if (!mesh->transform(matrix)) return call.status(0);
    _isMoved = true;
    // Holes get the same matrix, or they would stay behind their polygons.
    transformHoles(matrix);
    return call.status(1);
}

// Equal levels of detail come out of a file as shapes on one mesh. Each gets its own before its first change.
Jt::SharedPtr<JtTopoMesh> _VorShape::ownMesh() {
    // One reference is the shape's and one is the local variable here. A count of 3 therefore
    // means that somebody else holds the mesh, and the shape gets a clone.
    constexpr int shapeAndHere = 2;
    const auto mesh = topoMesh();
    _isEdited = true;
    if (mesh && mesh->refCount() > shapeAndHere) getJtShape()->setTopoMesh(Jt::clone(mesh, false));
    return topoMesh();
}

// Shapes that came out of one file or one tessellation lie on one pool without the host knowing. Before this
// one changes its vertices it gets its own. A pool that the host shares stays shared.
bool _VorShape::ensureOwnRecords() {
    // The shape must have a mesh, which applyTransform() checks before it calls this.
    const auto mesh = ownMesh();
    const bool byHost = _pool && static_cast<_VorVertexPool&>(*_pool).isShared();
    if (byHost || !mesh->vtxRecPool()->isShared()) return true;
    // The new mesh starts with a pool of its own, and adding the primitives fills it. If one group
    // fails, the shape still has its former mesh and pool object.
    const auto own = Jt::make<JtTopoMesh>(mesh->bindings(), mesh->primType());
    for (const Jt::FaceGroup& group : mesh->faceGroups())
        if (!own->addPrimitives(group.number, *mesh, group.firstPrim, mesh->numPrims(group.number)))
            return false;
    // The count is carried over by itself, since face groups without primitives at the end would
    // otherwise be lost.
    own->setNumFaceGroups(mesh->numFaceGroups());
    // The old pool object leads to the records left behind; getVertexPool() makes a new one when
    // asked.
    _pool.reset();
    return getJtShape()->setTopoMesh(own);
}
