/*
 * Keeps a set of solids of one kind, such as boxes or spheres, in a core JtAggPrimSet, together
 * with an optional material. The table kinds says how many floats describe a solid, and both
 * adding and reading go by it. init has to come first, since it makes the core set; without it
 * nothing can be added, read or tessellated. applyMaterial puts the material onto the core set and
 * unapplyMaterial takes it off again, while tessellate builds a triangle strip set from the core
 * set's mesh.
 */
#include <quill/shapes/sets/_VorPrim.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/HandOut.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/shapes/sets/_VorTriStripSet.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <algorithm>
#include <iterator>

using namespace quill;

// What a solid of each kind has: vectors first, then scalars.
struct _VorPrim::Kind {
    VorEntity::TypeID id;
    const char* name;
    // The core layer's number for the kind, by which Jt2Vor_PrimSet finds the entry again.
    int core;
    int vectors, scalars;
    // A cylinder has 3 * 1 + 2 = 5 floats, a box 9 and a sphere 1.
    int parameters() const { return 3 * vectors + scalars; }
};

// addSet chooses the core call by the number of vectors and takes anything but 0 and 1 as three,
// so a kind with two would need a branch of its own.
static constexpr _VorPrim::Kind kinds[] = {
    {VorEntity::VorBOXSET, "VorBoxSet", JtAggPrimSet::BOX, 3, 0},
    {VorEntity::VorCYLINDERSET, "VorCylinderSet", JtAggPrimSet::CYLINDER, 1, 2},
    {VorEntity::VorPYRAMIDSET, "VorPyramidSet", JtAggPrimSet::PYRAMID, 3, 0},
    {VorEntity::VorSPHERESET, "VorSphereSet", JtAggPrimSet::SPHERE, 0, 1},
    {VorEntity::VorTRIPRISMSET, "VorTriPrismSet", JtAggPrimSet::TRI_PRISM, 3, 0},
};

// kind has to be in the table, as the entry found is used without a check.
_VorPrim::_VorPrim(VorPrim& self, VorEntity::TypeID kind)
    : _self(self), _kind(*std::ranges::find(kinds, kind, &Kind::id)) {}
_VorPrim::~_VorPrim() = default;

_VorPrim* _VorPrim::cast(VorEntity* entity) { return dynamic_cast<_VorPrim*>(entity); }

int _VorPrim::init(VorPrim::Binding colBinding, VorPrim::Binding texBinding) {
    using Jt::Bindings;
    // Normals are always bound; colors and two texture coordinates in channel 0 only when asked
    // for.
    _core = new JtAggPrimSet(Bindings::tCoords | Bindings::tNormals | (colBinding ? Bindings::tColors : 0) |
                             (texBinding ? Bindings::channelWord(0, 2) : 0));
    return 1;
}

JtAggPrimSet* _VorPrim::_getJtPrimSet() const { return _core.get(); }

// Posts a message that begins with the name of the class.
template <class... T> int _VorPrim::fail(const char* method, const T&... why) const {
    post(VorInfo::VorWARN, _kind.name, method, why...);
    return 0;
}

int _VorPrim::getBindings(VorPrim::Binding& cBind, VorPrim::Binding& tBind) const {
    Call call(&_self, VorPrim::className, "getBindings");
    if (call) {
        call.out("cBind", cBind);
        call.out("tBind", tBind);
    }
    // Set before the check, so a failed call also leaves defined values.
    cBind = tBind = VorPrim::VorNONE;
    if (!_core) return call.status(fail("::getBindings()\n", "Unable to find geometry primitive.\n"));
    const Jt::Bindings bindings = _core->bindings();
    if (bindings.colors()) cBind = VorPrim::VorVERTEX;
    if (bindings.channel(0)) tBind = VorPrim::VorVERTEX;
    return call.status(1);
}

int _VorPrim::numOfSets() const {
    return Call(&_self, VorPrim::className, "numOfSets").result(_core ? _core->numPrimitives() : -1);
}

// What is wrong with the arrays of addSet; null when they fit.
static const char* arraysFault(const _VorPrim::Kind& kind, const float* origins, int originCount,
                               const float* parameters, int parameterCount, const float* colors,
                               int colorCount) {
    const int width = kind.parameters();
    if (!origins) return "NULL origin array given.  Skipping...\n";
    if (!parameters) return "NULL parameters array given.  Skipping...\n";
    if (colorCount >= 1 && !colors) return "NULL colors array given.  Skipping...\n";
    if (originCount < 1) return "Zero or negative orgin count specified.  Skipping...\n";
    if (parameterCount < 1) return "Zero or negative parameter count specified.  Skipping...\n";
    // The counts are in floats: two boxes have 18 parameters and 6 origin values, and both
    // divisions give 2. Whole-number division lets 19 parameters pass here, which is why the
    // remainders are tested below.
    if (parameterCount / width != originCount / 3) return "Parameter/origin count mismatch.  Skipping...\n";
    // Colors have three floats for a solid, as origins do, so the counts must be equal; a count
    // below 1 means no colors.
    if (colorCount >= 1 && colorCount != originCount) return "Color count mismatch.  Skipping...\n";
    if (parameterCount % width) return "Invalid parameter count specified.  Skipping...\n";
    if (originCount % 3) return "Invalid origin count specified.  Skipping...\n";
    return nullptr;
}

int _VorPrim::addSet(float* origins, int originCount, float* parameters, int parameterCount, float* colors,
                     int colorCount) {
    Call call(&_self, VorPrim::className, "addSet");
    if (call) {
        call.array("origins", originCount, origins);
        call.in("originCount", originCount);
        call.array("parameters", parameterCount, parameters);
        call.in("parameterCount", parameterCount);
        call.array("colors", colorCount, colors);
        call.in("colorCount", colorCount);
    }
    if (const char* fault =
            arraysFault(_kind, origins, originCount, parameters, parameterCount, colors, colorCount))
        return call.status(fail("::addSet()\n", fault));

    const int count = originCount / 3, width = _kind.parameters();
    for (int i = 0; i < count; ++i) {
        const JtVec3f origin = JtVec3f::from(origins + 3 * i);
        const JtVec3f color = colorCount >= 1 ? JtVec3f::from(colors + 3 * i) : JtAggPrimSet::_defaultColor;
        const float* p = parameters + width * i;
        const auto vector = [p](int k) { return JtVec3f::from(p + 3 * k); };
        // For a cylinder, floats 0 to 2 make the vector and p[3] and p[4] are the scalars, the
        // layout that Kind describes.
        const bool added =
            _core &&
            (_kind.vectors == 0   ? _core->add(_kind.core, origin, p[0], color)
             : _kind.vectors == 1 ? _core->add(_kind.core, origin, vector(0), p[3], p[4], color)
                                  : _core->add(_kind.core, origin, vector(0), vector(1), vector(2), color));
        // The solids before this one stay in the set. Without a core set this already happens at
        // solid 0.
        if (!added) return call.status(fail("::addSet()\n", "Couldn't add set# ", i, "\n"));
    }
    return call.status(1);
}

int _VorPrim::getInternal(float*& origins, int& originCount, float*& parameters, int& parameterCount,
                          float*& colors, int& colorCount, int setNum) const {
    Call call(&_self, VorPrim::className, "getInternal");
    if (call) {
        call.outArray("origins", &originCount, &origins);
        call.out("originCount", originCount);
        call.outArray("parameters", &parameterCount, &parameters);
        call.out("parameterCount", parameterCount);
        call.outArray("colors", &colorCount, &colors);
        call.out("colorCount", colorCount);
        call.in("setNum", setNum);
    }
    // This failure leaves the caller's pointers and counts untouched; they are cleared only in
    // Jt2Vor_PrimSet.
    if (!_core || setNum < 0 || setNum >= _core->numPrimitives())
        return call.status(fail("::getInternal()\n", "Set index out of range.  Aborting...\n"));
    return call.status(Jt2Vor_PrimSet(&_core->primitives()[std::size_t(setNum)], origins, originCount,
                                      parameters, parameterCount, colors, colorCount));
}

int quill::Jt2Vor_PrimSet(const JtAggPrimSet::Primitive* primitive, float*& origins, int& originCount,
                          float*& parameters, int& parameterCount, float*& colors, int& colorCount) {
    // Cleared first, so that each return of 0 leaves null pointers and zero counts.
    origins = parameters = colors = nullptr;
    originCount = parameterCount = colorCount = 0;
    if (!primitive) {
        post(VorInfo::VorWARN, "Jt2Vor_PrimSet()\n", "NULL prim set passed.  Aborting...\n");
        return 0;
    }
    const auto* kind = std::ranges::find(kinds, primitive->kind, &_VorPrim::Kind::core);
    if (kind == std::end(kinds)) return 0;
    originCount = 3;
    origins = handOut(primitive->origin.data(), 3);
    parameterCount = kind->parameters();
    parameters = handOut<float>(std::size_t(parameterCount));
    // Written in the order addSet reads, vectors before scalars, so the array has the layout that
    // addSet takes; a cylinder gives 3 + 2 floats.
    float* p = parameters;
    for (int i = 0; i < kind->vectors; ++i) p = std::copy_n(primitive->vectors[i].data(), 3, p);
    std::copy_n(primitive->scalars, kind->scalars, p);
    // A color equal to a default JtVec3f isn't handed out; its pointer stays null and its count 0.
    if (primitive->color != JtVec3f()) {
        colorCount = 3;
        colors = handOut(primitive->color.data(), 3);
    }
    return 1;
}

// The material

int _VorPrim::setMaterial(VorMaterial* material) {
    Call call(&_self, VorPrim::className, "setMaterial");
    if (call) call.in("material", material);
    // Null is refused, and the material set before stays.
    if (!material) return call.status(fail("::setMaterial\n", "NULL VorMaterial passed\n"));
    _material = material;
    return call.status(1);
}

int _VorPrim::getMaterial(VorMaterial*& material) const {
    Call call(&_self, VorPrim::className, "getMaterial");
    if (call) call.out("material", material);
    material = _material.get();
    return call.status(material != nullptr);
}

int _VorPrim::applyMaterial() {
    if (!_material || !_core) return 0;
    _VorMaterial& material = impl(*_material);
    material.getJtAttribute()->removeAllProps(); // of the last file
    material.applyProperties(&_self, nullptr);
    material.applyName();
    material.applyFieldScopes();
    // Done before appending, so that the new attribute isn't among those removed.
    removeMaterials(*_core); // that of the file it came from
    _core->appendAttribute(material.getJtAttribute());
    return 1;
}

// The counterpart of applyMaterial. It takes only this material's attribute off the core set;
// materials removed there aren't put back.
void _VorPrim::unapplyMaterial() {
    if (!_material || !_core) return;
    _VorMaterial& material = impl(*_material);
    material.unapplyProperties();
    material.unapplyName();
    _core->removeAttribute(material.getJtAttribute());
}

// Triangles

int _VorPrim::tessellate(VorTriStripSet*& tessResult) {
    Call call(&_self, VorPrim::className, "tessellate");
    if (call) call.out("tessResult", tessResult);
    // Null until the very end, so a caller never gets a half-filled set from a failed call.
    tessResult = nullptr;
    const char* const heading = "VorPrim::tessellate( VorTriStripSet*& )\n";
    if (!_core || _core->numPrimitives() == -1) {
        post(VorInfo::VorERROR, heading, "Nothing to tessellate.\n", "Empty VorPrim - no sets defined.\n");
        return call.status(0);
    }
    const Jt::SharedPtr<JtTopoMesh> mesh = _core->topoMesh();
    if (!mesh) {
        post(VorInfo::VorERROR, heading, "Unable to tessellate VorPrim.\n");
        return call.status(0);
    }
    // The new core shape takes its bindings from the mesh, so that the two agree when setTopoMesh
    // joins them.
    const Jt::SharedPtr core = new JtTriStripSet(mesh->bindings());
    // Held by a smart pointer until handOut, so the early return below doesn't leak it.
    VorEntityPtr set = new _VorTriStripSet;
    if (!core->setTopoMesh(mesh) || !set->init(core.get())) {
        post(VorInfo::VorERROR, heading, "Unable to populate output VorTriStripSet.\n");
        return call.status(0);
    }
    tessResult = set.handOut();
    return call.status(1);
}
