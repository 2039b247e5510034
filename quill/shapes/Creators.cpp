/*
 * Creates the shape sets, vertex pools and tessellation parameters offered by VorEntityFactory. A
 * creator opens a Call under its public name, notes its arguments, and then ends in refused for
 * bad input or in created with the new object. The templates onPool, plain, empty, flagged and
 * solids carry these steps for creators that differ only in type and arguments; those with checks
 * of their own spell them out. Arguments are noted before they are checked, so the journal also
 * shows the ones that were refused.
 */
#include <quill/core/Creating.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/shapes/ShapeJournal.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/shapes/sets/_VorPointSet.h>
#include <quill/shapes/sets/_VorPolygonSet.h>
#include <quill/shapes/sets/_VorPrim.h>
#include <quill/shapes/sets/_VorTriStripSet.h>
#include <quill/shapes/vertices/_VorVertexPool.h>

#include <quill/tarn/graph/Shapes.h>

using namespace quill;

using Binding = VorShape::Binding;
using Channels = VorShape::TextureChannelBindings;
using PoolBinding = VorVertexPool::Binding;
using PoolChannels = VorVertexPool::TextureChannelBindings;

namespace {

// The texts of a creator that makes its shape on a pool.
struct PoolTexts {
    // The heading goes with both messages: nullPool for a missing pool, failed for an init that
    // does not succeed.
    const char *heading, *nullPool, *failed;
};

// Made is the implementation class, such as _VorTriStripSet, and the public creators return it as
// its public base. A null pool is refused before anything is allocated.
template <class Made> Made* onPool(const char* name, VorVertexPool* pool, const PoolTexts& texts) {
    Call call(VorEntityFactory::className, name);
    if (call) call.in("pool", pool);
    if (!pool)
        return refused<Made>(call, VorInfo::VorERROR, texts.heading, texts.nullPool,
                             "         Call VorEntityFactory::createVertexPool to create a vertex pool");
    // The result of init decides whether the shape counts as created; the last three arguments
    // describe the failure to report.
    return created<Made>(
        call, new Made, [&](Made& shape) { return shape.init(pool); }, VorInfo::VorERROR, texts.heading,
        texts.failed);
}

// Allocates a shape and initialises it, ready to be passed to created. The type of the last
// argument picks the overload: a single texture binding here, an array of channel bindings in the
// next one.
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

// Common start of the three overloads. The longer ones call it first, so the journal keeps the
// parameter order of the creators: normals, colours, then texture.
void note(Call& call, Binding norm, Binding col) {
    if (!call) return;
    call.in("normBinding", norm);
    call.in("colBinding", col);
}
void note(Call& call, Binding norm, Binding col, Binding tex) {
    note(call, norm, col);
    if (call) call.in("texBinding", tex);
}
// The channel array is journalled as one described value, not channel by channel. The description
// is built only when the call is active.
void note(Call& call, Binding norm, Binding col, const Channels* dims) {
    note(call, norm, col);
    if (call) call.in("textureCoordinateDimensions", describe(ChannelList{dims}));
}

// The same pack goes to note and to bound, so what is journalled is what the shape is initialised
// with. Three Binding values select the overloads with a texture binding; a Channels pointer as
// the last argument selects those with dimensions. No binding is refused here, so creators with
// restrictions must not use it unless they check first.
template <class Made, class... Bindings> Made* plain(const char* name, Bindings... bindings) {
    Call call(VorEntityFactory::className, name);
    note(call, bindings...);
    return created(call, bound<Made>(bindings...));
}
// Stands for the creators without parameters: nothing is noted, and normals, colours and texture
// are all unbound.
template <class Made> Made* empty(const char* name) {
    Call call(VorEntityFactory::className, name);
    return created(call, bound<Made>(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE));
}

// The flag binding is noted first because it is the first parameter of both public overloads. It
// is not an argument of init, so it is applied to the set afterwards, before created receives it.
template <class... Bindings> VorTriStripSet* flagged(Binding vertexFlagBinding, Bindings... bindings) {
    Call call(VorEntityFactory::className, "createTriStripSet");
    if (call) call.in("vertexFlagBinding", vertexFlagBinding);
    note(call, bindings...);
    auto* set = bound<_VorTriStripSet>(bindings...);
    set->applyVertexFlagBinding(vertexFlagBinding);
    return created(call, set);
}

// The cast turns a negative value into a huge one, so a single comparison covers both ends of the
// range. It relies on VorNONE not sorting above VorVERTEX in the enum; inserting a value below
// VorVERTEX would let that value through.
bool isPerVertex(Binding binding) { return unsigned(binding) <= VorShape::VorVERTEX; }

} // namespace

// Tri-strip sets

VorTriStripSet* VorEntityFactory::createTriStripSet() { return empty<_VorTriStripSet>("createTriStripSet"); }

// Makes a tri-strip set from the triangulated polygons and carries over both kinds of attributes.
// The polygon set itself is kept, not replaced.
VorTriStripSet* VorEntityFactory::createTriStripSet(VorPolygonSet* origPolySet) {
    Call call(className, "createTriStripSet");
    if (call) call.in("origPolySet", origPolySet);
    // The type test must come before the static_cast below, which does no checking of its own.
    if (!origPolySet || !origPolySet->isOfType(VorEntity::VorPOLYGONSET))
        return refused<VorTriStripSet>(call, VorInfo::VorWARN, "VorEntityFactory::createTriStripSet()\n",
                                       "         Skipping NULL or bad polygon set input.\n");
    auto& polygons = static_cast<_VorPolygonSet&>(*origPolySet);
    // The lambda does the filling, and its result tells created whether the set is usable. A false
    // result carries no message of its own here, unlike in onPool.
    return created<VorTriStripSet>(call, new _VorTriStripSet, [&](_VorTriStripSet& set) {
        // Held in a local so that the triangulation lives until init has finished with it. If
        // there is none, or init refuses it, no attributes are added.
        const auto core = polygons.triangulate();
        if (!core || !set.init(core.get())) return false;
        VorAttrib* attrib = nullptr;
        // The count and the lookup must be given the same type argument, or the index would run
        // over different lists. The new set receives the very attribute objects of the polygon
        // set; none are cloned here.
        for (int i = 0; i < polygons.numAttribs(VorEntity::VorNONE); ++i)
            if (polygons.getAttrib(i, attrib, VorEntity::VorNONE)) set.addAttrib(attrib);
        Jt::SharedPtr<JtAttribute> kept;
        // There is no count for these, so the loop runs until the first index that getJtAttribute
        // turns down. The shared pointer holds the attribute while it is being added.
        for (int i = 0; polygons.getJtAttribute(i, kept); ++i) set.addJtAttribute(kept.get());
        return true;
    });
}

VorTriStripSet* VorEntityFactory::createTriStripSet(VorVertexPool* pool) {
    return onPool<_VorTriStripSet>("createTriStripSet", pool,
                                   {"VorEntityFactory::createTriStripSet()\n",
                                    "         Cannot create a VorTriStripSet with a NULL VorVertexPool",
                                    "         failed to initialise VorTriStripSet.\n"});
}

VorTriStripSet* VorEntityFactory::createTriStripSet(Binding normBinding, Binding colBinding,
                                                    Binding texBinding) {
    return plain<_VorTriStripSet>("createTriStripSet", normBinding, colBinding, texBinding);
}

VorTriStripSet* VorEntityFactory::createTriStripSet(Binding normBinding, Binding colBinding,
                                                    const Channels textureCoordinateDimensions[8]) {
    return plain<_VorTriStripSet>("createTriStripSet", normBinding, colBinding, textureCoordinateDimensions);
}

// The flag binding comes first, so going from three bindings to four means adding an argument at
// the front. Appending one at the end would compile but shift the meaning of all the others.
VorTriStripSet* VorEntityFactory::createTriStripSet(Binding vertexFlagBinding, Binding normBinding,
                                                    Binding colBinding, Binding texBinding) {
    return flagged(vertexFlagBinding, normBinding, colBinding, texBinding);
}

VorTriStripSet* VorEntityFactory::createTriStripSet(Binding vertexFlagBinding, Binding normBinding,
                                                    Binding colBinding,
                                                    const Channels textureCoordinateDimensions[8]) {
    return flagged(vertexFlagBinding, normBinding, colBinding, textureCoordinateDimensions);
}

// Point sets

VorPointSet* VorEntityFactory::createPointSet() { return empty<_VorPointSet>("createPointSet"); }

VorPointSet* VorEntityFactory::createPointSet(VorVertexPool* pool) {
    return onPool<_VorPointSet>("createPointSet", pool,
                                {"VorEntityFactory::createPointSet()\n",
                                 "         Cannot create a createPointSet with a NULL VorVertexPool",
                                 "         failed to initialise VorPointSet.\n"});
}

// Point sets made this way have no texture binding. The steps are written out because plain would
// also journal the fixed VorNONE as if the caller had passed it.
VorPointSet* VorEntityFactory::createPointSet(Binding normBinding, Binding colBinding) {
    Call call(className, "createPointSet");
    note(call, normBinding, colBinding);
    return created(call, bound<_VorPointSet>(normBinding, colBinding, VorShape::VorNONE));
}

// Shared by the two point-set creators that check their bindings, so that both refuse with the
// same words.
static const char* const onlyPerVertex =
    "Invalid bindings specified - only VorShape::VorNONE or VorShape::VorVERTEX are supported.";

VorPointSet* VorEntityFactory::createPointSet(Binding normBinding, Binding colBinding, Binding texBinding) {
    Call call(className, "createPointSet");
    note(call, normBinding, colBinding, texBinding);
    // One unsuitable binding is enough to refuse, and this happens before the set is allocated, so
    // there is nothing to clean up.
    if (!isPerVertex(normBinding) || !isPerVertex(colBinding) || !isPerVertex(texBinding))
        return refused<VorPointSet>(
            call, VorInfo::VorERROR,
            "VorEntityFactory::createPointSet( VorShape::Binding, VorShape::Binding, VorShape::Binding )",
            lineEnd, onlyPerVertex, lineEnd);
    return created(call, bound<_VorPointSet>(normBinding, colBinding, texBinding));
}

VorPointSet* VorEntityFactory::createPointSet(Binding normBinding, Binding colBinding,
                                              const Channels textureCoordinateDimensions[8]) {
    Call call(className, "createPointSet");
    note(call, normBinding, colBinding, textureCoordinateDimensions);
    // Only normals and colours have a single binding to test in this overload; the texture
    // dimensions go to init as they are.
    if (!isPerVertex(normBinding) || !isPerVertex(colBinding))
        return refused<VorPointSet>(call, VorInfo::VorERROR,
                                    "VorEntityFactory::createPointSet( VorShape::Binding, VorShape::Binding, "
                                    "VorShape::TextureChannelBindings[8] )",
                                    lineEnd, onlyPerVertex, lineEnd);
    return created(call, bound<_VorPointSet>(normBinding, colBinding, textureCoordinateDimensions));
}

// Line-strip sets

VorLineStripSet* VorEntityFactory::createLineStripSet() {
    return empty<_VorLineStripSet>("createLineStripSet");
}

VorLineStripSet* VorEntityFactory::createLineStripSet(VorVertexPool* pool) {
    return onPool<_VorLineStripSet>("createLineStripSet", pool,
                                    {"VorEntityFactory::createLineStripSet()\n",
                                     "         Cannot create a VorLineStripSet with a NULL VorVertexPool",
                                     "         failed to initialise VorLineStripSet.\n"});
}

VorLineStripSet* VorEntityFactory::createLineStripSet(Binding normBinding, Binding colBinding,
                                                      Binding texBinding) {
    Call call(className, "createLineStripSet");
    note(call, normBinding, colBinding, texBinding);
    // Only the texture binding is restricted, and by naming the two refused values, so normals and
    // colours may still be bound per facet or primitive. The refusal is a warning here, where
    // point sets post an error.
    if (texBinding == VorShape::VorFACET || texBinding == VorShape::VorPRIM)
        return refused<VorLineStripSet>(call, VorInfo::VorWARN, "VorEntityFactory::createLineStripSet()\n",
                                        "texBinding must be VorShape::VorNONE or VorShape::VorVERTEX.\n");
    return created(call, bound<_VorLineStripSet>(normBinding, colBinding, texBinding));
}

VorLineStripSet* VorEntityFactory::createLineStripSet(Binding normBinding, Binding colBinding,
                                                      const Channels textureCoordinateDimensions[8]) {
    return plain<_VorLineStripSet>("createLineStripSet", normBinding, colBinding,
                                   textureCoordinateDimensions);
}

// Polygon sets

VorPolygonSet* VorEntityFactory::createPolygonSet() { return empty<_VorPolygonSet>("createPolygonSet"); }

VorPolygonSet* VorEntityFactory::createPolygonSet(VorVertexPool* pool) {
    return onPool<_VorPolygonSet>("createPolygonSet", pool,
                                  {"VorEntityFactory::createPolygonSet()\n",
                                   "         Cannot create a VorPolygonSet with a NULL VorVertexPool",
                                   "         failed to initialise VorPolygonSet.\n"});
}

VorPolygonSet* VorEntityFactory::createPolygonSet(Binding normBinding, Binding colBinding,
                                                  Binding texBinding) {
    return plain<_VorPolygonSet>("createPolygonSet", normBinding, colBinding, texBinding);
}

VorPolygonSet* VorEntityFactory::createPolygonSet(Binding normBinding, Binding colBinding,
                                                  const Channels textureCoordinateDimensions[8]) {
    return plain<_VorPolygonSet>("createPolygonSet", normBinding, colBinding, textureCoordinateDimensions);
}

// Sets of solids

template <class Made> static Made* solids(const char* name) {
    Call call(VorEntityFactory::className, name);
    auto* set = new Made;
    // Solids use the bindings of VorPrim, a type separate from VorShape::Binding, and have just
    // two of them, for colour and texture. That is why they do not go through bound and plain.
    set->init(VorPrim::VorNONE, VorPrim::VorNONE);
    return created(call, set);
}
// The bindings are journalled under the names of the public parameters and reach init unchanged.
template <class Made>
static Made* solids(const char* name, VorPrim::Binding colBinding, VorPrim::Binding texBinding) {
    Call call(VorEntityFactory::className, name);
    if (call) {
        call.in("colBinding", colBinding);
        call.in("texBinding", texBinding);
    }
    auto* set = new Made;
    set->init(colBinding, texBinding);
    return created(call, set);
}

// The template argument is the implementation class and the string the public name for the
// journal; both have to be changed together when a creator is copied.
VorBoxSet* VorEntityFactory::createBoxSet() { return solids<_VorBoxSet>("createBoxSet"); }
VorCylinderSet* VorEntityFactory::createCylinderSet() { return solids<_VorCylinderSet>("createCylinderSet"); }
VorPyramidSet* VorEntityFactory::createPyramidSet() { return solids<_VorPyramidSet>("createPyramidSet"); }
VorSphereSet* VorEntityFactory::createSphereSet() { return solids<_VorSphereSet>("createSphereSet"); }
VorTriPrismSet* VorEntityFactory::createTriPrismSet() { return solids<_VorTriPrismSet>("createTriPrismSet"); }

VorBoxSet* VorEntityFactory::createBoxSet(VorPrim::Binding colBinding, VorPrim::Binding texBinding) {
    return solids<_VorBoxSet>("createBoxSet", colBinding, texBinding);
}
VorCylinderSet* VorEntityFactory::createCylinderSet(VorPrim::Binding colBinding,
                                                    VorPrim::Binding texBinding) {
    return solids<_VorCylinderSet>("createCylinderSet", colBinding, texBinding);
}
VorPyramidSet* VorEntityFactory::createPyramidSet(VorPrim::Binding colBinding, VorPrim::Binding texBinding) {
    return solids<_VorPyramidSet>("createPyramidSet", colBinding, texBinding);
}
VorSphereSet* VorEntityFactory::createSphereSet(VorPrim::Binding colBinding, VorPrim::Binding texBinding) {
    return solids<_VorSphereSet>("createSphereSet", colBinding, texBinding);
}
VorTriPrismSet* VorEntityFactory::createTriPrismSet(VorPrim::Binding colBinding,
                                                    VorPrim::Binding texBinding) {
    return solids<_VorTriPrismSet>("createTriPrismSet", colBinding, texBinding);
}

// Pools and tessellation

VorVertexPool* VorEntityFactory::createVertexPool(PoolBinding normBinding, PoolBinding colBinding,
                                                  const PoolChannels textureCoordinateDimensions[8]) {
    // The pool made here is what the creators taking a VorVertexPool expect, so it has to be
    // created before them. Its bindings are of the pool's own type, not those of VorShape.
    Call call(className, "createVertexPool");
    if (call) {
        call.in("normBinding", normBinding);
        call.in("colBinding", colBinding);
        call.in("textureCoordinateDimensions", describe(ChannelList{textureCoordinateDimensions}));
    }
    // The constructor takes the bindings directly, so no init step follows as it does for the
    // shapes.
    return created(call, new _VorVertexPool(normBinding, colBinding, textureCoordinateDimensions));
}

// The tolerances and limits are passed on as given; this creator refuses none of them.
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
    // The two samples enclose nothing but the construction, so the cost of journalling the
    // arguments stays out of the difference.
    memoryProfile("VOR EntityFactory - Before VorTessParams creation");
    auto* params = new _VorTessParams(angularTol, chordalTol, lengthTol, minAngle, maxAspect,
                                      holeRemovalFraction, minEdgeLength, trimSuppress, lodName);
    memoryProfile("VOR EntityFactory - After VorTessParams creation");
    return created(call, params);
}
