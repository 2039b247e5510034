#include <quill/core/Creating.h>
#include <quill/core/MemoryProfile.h>
#include <quill/shapes/ShapeJournal.h>
#include <quill/shapes/_VorLineStripSet.h>
#include <quill/shapes/_VorPointSet.h>
#include <quill/shapes/_VorPolygonSet.h>
#include <quill/shapes/_VorPrim.h>
#include <quill/shapes/_VorTessGroup.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/shapes/_VorTriStripSet.h>
#include <quill/shapes/_VorVertexPool.h>

#include <quill/shapes/VorTessAssociation.h>
#include <quill/tarn/graph/Shapes.h>

using namespace quill;

using Binding = VorShape::Binding;
using Channels = VorShape::TextureChannelBindings;
using PoolBinding = VorVertexPool::Binding;
using PoolChannels = VorVertexPool::TextureChannelBindings;

namespace {

// The texts of a creator that makes its shape on a pool.
struct PoolTexts {
    const char *heading, *nullPool, *failed;
};

template <class Public, class Made>
Public* onPool(const char* name, VorVertexPool* pool, const PoolTexts& texts) {
    Call call(VorEntityFactory::className, name);
    if (call) call.in("pool", pool);
    if (!pool)
        return refused<Public>(call, VorInfo::VorERROR, texts.heading, texts.nullPool,
                               "         Call VorEntityFactory::createVertexPool to create a vertex pool");
    return created<Public>(
        call, new Made, [&](Made& shape) { return shape.init(pool); }, VorInfo::VorERROR, texts.heading,
        texts.failed);
}

template <class Made> Made* bound(Binding norm, Binding col, Binding tex) {
    auto* shape = new Made;
    shape->init(norm, col, tex);
    return shape;
}
template <class Made> Made* bound(Binding norm, Binding col, const Channels* dims) {
    auto* shape = new Made;
    shape->init(norm, col, dims);
    return shape;
}

void note(Call& call, Binding norm, Binding col) {
    if (!call) return;
    call.in("normBinding", norm);
    call.in("colBinding", col);
}
void note(Call& call, Binding norm, Binding col, Binding tex) {
    note(call, norm, col);
    if (call) call.in("texBinding", tex);
}
void note(Call& call, Binding norm, Binding col, const Channels* dims) {
    note(call, norm, col);
    if (call) call.in("textureCoordinateDimensions", describe(ChannelList{dims}));
}

template <class Public, class Made, class... Bindings> Public* plain(const char* name, Bindings... bindings) {
    Call call(VorEntityFactory::className, name);
    note(call, bindings...);
    return created<Public>(call, bound<Made>(bindings...));
}
template <class Public, class Made> Public* empty(const char* name) {
    Call call(VorEntityFactory::className, name);
    return created<Public>(call, bound<Made>(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE));
}

bool isPerVertex(Binding binding) { return unsigned(binding) <= VorShape::VorVERTEX; }

} // namespace

// Tri-strip sets

VorTriStripSet* VorEntityFactory::createTriStripSet() {
    return empty<VorTriStripSet, _VorTriStripSet>("createTriStripSet");
}

VorTriStripSet* VorEntityFactory::createTriStripSet(VorPolygonSet* origPolySet) {
    Call call(className, "createTriStripSet");
    if (call) call.in("origPolySet", origPolySet);
    if (!origPolySet || !origPolySet->isOfType(VorEntity::VorPOLYGONSET))
        return refused<VorTriStripSet>(call, VorInfo::VorWARN, "VorEntityFactory::createTriStripSet()\n",
                                       "         Skipping NULL or bad polygon set input.\n");
    auto& polygons = static_cast<_VorPolygonSet&>(*origPolySet);
    return created<VorTriStripSet>(call, new _VorTriStripSet, [&](_VorTriStripSet& set) {
        const auto core = polygons.triangulate();
        if (!core || !set.init(core.get())) return false;
        VorAttrib* attrib = nullptr;
        for (int i = 0; i < polygons.numAttribs(VorEntity::VorNONE); ++i)
            if (polygons.getAttrib(i, attrib, VorEntity::VorNONE)) set.addAttrib(attrib);
        Jt::SharedPtr<JtAttribute> kept;
        for (int i = 0; polygons.getJtAttribute(i, kept); ++i) set.addJtAttribute(kept.get());
        return true;
    });
}

VorTriStripSet* VorEntityFactory::createTriStripSet(VorVertexPool* pool) {
    return onPool<VorTriStripSet, _VorTriStripSet>(
        "createTriStripSet", pool,
        {"VorEntityFactory::createTriStripSet()\n",
         "         Cannot create a VorTriStripSet with a NULL VorVertexPool",
         "         failed to initialise VorTriStripSet.\n"});
}

VorTriStripSet* VorEntityFactory::createTriStripSet(Binding normBinding, Binding colBinding,
                                                    Binding texBinding) {
    return plain<VorTriStripSet, _VorTriStripSet>("createTriStripSet", normBinding, colBinding, texBinding);
}

VorTriStripSet* VorEntityFactory::createTriStripSet(Binding normBinding, Binding colBinding,
                                                    const Channels textureCoordinateDimensions[8]) {
    return plain<VorTriStripSet, _VorTriStripSet>("createTriStripSet", normBinding, colBinding,
                                                  textureCoordinateDimensions);
}

VorTriStripSet* VorEntityFactory::createTriStripSet(Binding vertexFlagBinding, Binding normBinding,
                                                    Binding colBinding, Binding texBinding) {
    Call call(className, "createTriStripSet");
    if (call) call.in("vertexFlagBinding", vertexFlagBinding);
    note(call, normBinding, colBinding, texBinding);
    auto* set = bound<_VorTriStripSet>(normBinding, colBinding, texBinding);
    set->applyVertexFlagBinding(vertexFlagBinding);
    return created<VorTriStripSet>(call, set);
}

VorTriStripSet* VorEntityFactory::createTriStripSet(Binding vertexFlagBinding, Binding normBinding,
                                                    Binding colBinding,
                                                    const Channels textureCoordinateDimensions[8]) {
    Call call(className, "createTriStripSet");
    if (call) call.in("vertexFlagBinding", vertexFlagBinding);
    note(call, normBinding, colBinding, textureCoordinateDimensions);
    auto* set = bound<_VorTriStripSet>(normBinding, colBinding, textureCoordinateDimensions);
    set->applyVertexFlagBinding(vertexFlagBinding);
    return created<VorTriStripSet>(call, set);
}

// Point sets

VorPointSet* VorEntityFactory::createPointSet() { return empty<VorPointSet, _VorPointSet>("createPointSet"); }

VorPointSet* VorEntityFactory::createPointSet(VorVertexPool* pool) {
    return onPool<VorPointSet, _VorPointSet>(
        "createPointSet", pool,
        {"VorEntityFactory::createPointSet()\n",
         "         Cannot create a createPointSet with a NULL VorVertexPool",
         "         failed to initialise VorPointSet.\n"});
}

VorPointSet* VorEntityFactory::createPointSet(Binding normBinding, Binding colBinding) {
    Call call(className, "createPointSet");
    note(call, normBinding, colBinding);
    return created<VorPointSet>(call, bound<_VorPointSet>(normBinding, colBinding, VorShape::VorNONE));
}

static const char* const onlyPerVertex =
    "Invalid bindings specified - only VorShape::VorNONE or VorShape::VorVERTEX are supported.";

VorPointSet* VorEntityFactory::createPointSet(Binding normBinding, Binding colBinding, Binding texBinding) {
    Call call(className, "createPointSet");
    note(call, normBinding, colBinding, texBinding);
    if (!isPerVertex(normBinding) || !isPerVertex(colBinding) || !isPerVertex(texBinding))
        return refused<VorPointSet>(
            call, VorInfo::VorERROR,
            "VorEntityFactory::createPointSet( VorShape::Binding, VorShape::Binding, VorShape::Binding )",
            lineEnd, onlyPerVertex, lineEnd);
    return created<VorPointSet>(call, bound<_VorPointSet>(normBinding, colBinding, texBinding));
}

VorPointSet* VorEntityFactory::createPointSet(Binding normBinding, Binding colBinding,
                                              const Channels textureCoordinateDimensions[8]) {
    Call call(className, "createPointSet");
    note(call, normBinding, colBinding, textureCoordinateDimensions);
    if (!isPerVertex(normBinding) || !isPerVertex(colBinding))
        return refused<VorPointSet>(call, VorInfo::VorERROR,
                                    "VorEntityFactory::createPointSet( VorShape::Binding, VorShape::Binding, "
                                    "VorShape::TextureChannelBindings[8] )",
                                    lineEnd, onlyPerVertex, lineEnd);
    return created<VorPointSet>(call,
                                bound<_VorPointSet>(normBinding, colBinding, textureCoordinateDimensions));
}

// Line-strip sets

VorLineStripSet* VorEntityFactory::createLineStripSet() {
    return empty<VorLineStripSet, _VorLineStripSet>("createLineStripSet");
}

VorLineStripSet* VorEntityFactory::createLineStripSet(VorVertexPool* pool) {
    return onPool<VorLineStripSet, _VorLineStripSet>(
        "createLineStripSet", pool,
        {"VorEntityFactory::createLineStripSet()\n",
         "         Cannot create a VorLineStripSet with a NULL VorVertexPool",
         "         failed to initialise VorLineStripSet.\n"});
}

VorLineStripSet* VorEntityFactory::createLineStripSet(Binding normBinding, Binding colBinding,
                                                      Binding texBinding) {
    Call call(className, "createLineStripSet");
    note(call, normBinding, colBinding, texBinding);
    if (texBinding == VorShape::VorFACET || texBinding == VorShape::VorPRIM)
        return refused<VorLineStripSet>(call, VorInfo::VorWARN, "VorEntityFactory::createLineStripSet()\n",
                                        "texBinding must be VorShape::VorNONE or VorShape::VorVERTEX.\n");
    return created<VorLineStripSet>(call, bound<_VorLineStripSet>(normBinding, colBinding, texBinding));
}

VorLineStripSet* VorEntityFactory::createLineStripSet(Binding normBinding, Binding colBinding,
                                                      const Channels textureCoordinateDimensions[8]) {
    return plain<VorLineStripSet, _VorLineStripSet>("createLineStripSet", normBinding, colBinding,
                                                    textureCoordinateDimensions);
}

// Polygon sets

VorPolygonSet* VorEntityFactory::createPolygonSet() {
    return empty<VorPolygonSet, _VorPolygonSet>("createPolygonSet");
}

VorPolygonSet* VorEntityFactory::createPolygonSet(VorVertexPool* pool) {
    return onPool<VorPolygonSet, _VorPolygonSet>(
        "createPolygonSet", pool,
        {"VorEntityFactory::createPolygonSet()\n",
         "         Cannot create a VorPolygonSet with a NULL VorVertexPool",
         "         failed to initialise VorPolygonSet.\n"});
}

VorPolygonSet* VorEntityFactory::createPolygonSet(Binding normBinding, Binding colBinding,
                                                  Binding texBinding) {
    return plain<VorPolygonSet, _VorPolygonSet>("createPolygonSet", normBinding, colBinding, texBinding);
}

VorPolygonSet* VorEntityFactory::createPolygonSet(Binding normBinding, Binding colBinding,
                                                  const Channels textureCoordinateDimensions[8]) {
    return plain<VorPolygonSet, _VorPolygonSet>("createPolygonSet", normBinding, colBinding,
                                                textureCoordinateDimensions);
}

// Sets of solids: two creators each.
#define PRIM_CREATORS(Name)                                                                                  \
    Vor##Name* VorEntityFactory::create##Name(VorPrim::Binding colBinding, VorPrim::Binding texBinding) {    \
        return solids<Vor##Name, _Vor##Name>("create" #Name, &colBinding, &texBinding);                      \
    }                                                                                                        \
    Vor##Name* VorEntityFactory::create##Name() { return solids<Vor##Name, _Vor##Name>("create" #Name); }

template <class Public, class Made>
static Public* solids(const char* name, const VorPrim::Binding* col = nullptr,
                      const VorPrim::Binding* tex = nullptr) {
    Call call(VorEntityFactory::className, name);
    if (call && col) {
        call.in("colBinding", *col);
        call.in("texBinding", *tex);
    }
    auto* set = new Made;
    set->init(col ? *col : VorPrim::VorNONE, tex ? *tex : VorPrim::VorNONE);
    return created<Public>(call, set);
}

PRIM_CREATORS(BoxSet)
PRIM_CREATORS(CylinderSet)
PRIM_CREATORS(PyramidSet)
PRIM_CREATORS(SphereSet)
PRIM_CREATORS(TriPrismSet)

// Pools and tessellation

VorVertexPool* VorEntityFactory::createVertexPool(PoolBinding normBinding, PoolBinding colBinding,
                                                  const PoolChannels textureCoordinateDimensions[8]) {
    Call call(className, "createVertexPool");
    if (call) {
        call.in("normBinding", normBinding);
        call.in("colBinding", colBinding);
        call.in("textureCoordinateDimensions", describe(ChannelList{textureCoordinateDimensions}));
    }
    return created<VorVertexPool>(call,
                                  new _VorVertexPool(normBinding, colBinding, textureCoordinateDimensions));
}

VorTessParams* VorEntityFactory::createTessParams(float angularTol, float chordalTol, float lengthTol,
                                                  float minAngle, float maxAspect, float holeRemovalFraction,
                                                  float minEdgeLength, int trimSuppress,
                                                  const VorString& lodName) {
    Call call(className, "createTessParams");
    if (call) {
        call.in("angularTol", angularTol);
        call.in("chordalTol", chordalTol);
        call.in("lengthTol", lengthTol);
        call.in("minAngle", minAngle);
        call.in("maxAspect", maxAspect);
        call.in("holeRemovalFraction", holeRemovalFraction);
        call.in("minEdgeLength", minEdgeLength);
        call.in("trimSuppress", trimSuppress);
        call.in("lodName", lodName);
    }
    memoryProfile("VOR EntityFactory - Before VorTessParams creation");
    auto* params = new _VorTessParams(angularTol, chordalTol, lengthTol, minAngle, maxAspect,
                                      holeRemovalFraction, minEdgeLength, trimSuppress, lodName);
    memoryProfile("VOR EntityFactory - After VorTessParams creation");
    return created<VorTessParams>(call, params);
}

VorTessGroup* VorEntityFactory::createTessGroup() {
    Call call(className, "createTessGroup");
    return created<VorTessGroup>(call, new _VorTessGroup);
}

VorTessAssociation* VorEntityFactory::createTessAssociation() {
    Call call(className, "createTessAssociation");
    return refused<VorTessAssociation>(call, VorInfo::VorERROR, "VorEntityFactory::createTessAssociation()\n",
                                       "         Tessellation associations are not supported yet.\n");
}
