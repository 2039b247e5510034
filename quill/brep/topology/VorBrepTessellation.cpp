/*
 * Makes triangle strips from whole B-reps or single faces, and line strips from edges and wires.
 * For a body, the core tessellate sorts faces into attribute buckets, meshes them with one shared
 * tessellator, reports the faces that were lost and puts each bucket's attributes on its set.
 * Meshes can also be made ahead: orderMeshes describes the work, finishMeshes turns the ready
 * results into sets, and a later tessellate with equal parameters takes those over. The shared
 * tessellator holds on to its last body until forgetMeshedBrep, finiBrepTessellator or another
 * body makes it let go.
 */
#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/core/Faults.h>
#include <quill/core/Services.h>
#include <quill/core/VorDebug.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/shapes/sets/_VorTriStripSet.h>
#include <quill/tarn/precise/JtBrepTessellator.h>

using namespace quill;

// Meshes of B-reps and faces, and strips of edges and wires.

namespace {

constexpr FaultKind meshFault{VorFault::VorJtBREP_TESSELLATION_FAULT, VorFault::VorWARNING_SEVERITY,
                              VorFault::VorEXPORT_CATEGORY};
// The textured value is the plain one with bit 0x200 added.
constexpr std::uint64_t plainBindings = 0x4A, texturedBindings = 0x24A;
const char* const heading = "_VorBrep::tessellate\n";

/// It keeps the last B-rep: mostly the next mesh that somebody wants is another one of that.
JtBrepTessellator& sharedTessellator() {
    static JtBrepTessellator& one = *new JtBrepTessellator; // B-reps may end after main()
    return one;
}

// Gives back 0, the status for failure, so that callers can warn and return in one statement.
template <class... Text> int refuseMesh(const Text&... text) {
    post(VorInfo::VorWARN, text...);
    return 0;
}

double realOf(const VorTessParams& params, VorTessParams::TessParamOption option) {
    // Starts at 0, so an option that getParameter leaves unwritten reads as 0; for the hole
    // fraction that means no removal.
    double value = 0;
    params.getParameter(option, value);
    return value;
}

const _VorTessParams& inner(const VorTessParams& params) {
    return static_cast<const _VorTessParams&>(params);
}

const AttributeBucket& bucketAt(const _VorEntityList& buckets, int index) {
    return *static_cast<const AttributeBucket*>(buckets[index]);
}

void traceBuckets(const _VorEntityList& buckets) {
    post(VorInfo::VorMESSAGE, "Created ", buckets.size(), " color buckets\n");
    for (int i = 0; i < buckets.size(); ++i) {
        post(VorInfo::VorMESSAGE, "   Bucket#", i, ":\n");
        if (const void* material = bucketAt(buckets, i).findFirstOfType(VorEntity::VorMATERIAL))
            post(VorInfo::VorMESSAGE, "      Material == ", material, lineEnd);
        else
            post(VorInfo::VorMESSAGE, "      Material == <NULL>\n");
    }
}

Jt::SharedPtr<JtBrep> withoutSmallHoles(const Jt::SharedPtr<JtBrep>& brep, double fraction) {
    // At 0 the caller gets the very same B-rep back, not a copy. If the simplifier fails, the
    // B-rep is meshed with its holes, after a warning.
    if (fraction == 0) return brep;
    JtBrepSimplifier simplifier;
    simplifier.setSolidHoleFraction(fraction);
    simplifier.setSheetHoleFraction(fraction);
    if (Jt::SharedPtr<JtBrep> simpler; simplifier.apply(brep.get(), simpler)) return simpler;
    post(VorInfo::VorWARN, heading, "Could not run JtBrepSimplifier.\n");
    return brep;
}

VorEntityPtr<VorTriStripSet> shapeOf(JtTriStripSet* core) {
    // The local pointer keeps the new set alive until the returned one has taken hold of it.
    const VorEntityPtr<_VorTriStripSet> set = new _VorTriStripSet;
    set->init(core);
    return set.get();
}

} // namespace

void quill::finiBrepTessellator() {
    // Drops the held B-rep by hand, because the tessellator itself is never destroyed.
    sharedTessellator().setBrep(nullptr);
    _VorBrep::tessPerRegion = false;
}

void quill::forgetMeshedBrep(const JtBrep* brep) {
    // Compares addresses, so that the end of one B-rep doesn't throw out another one that is still
    // of use in the tessellator.
    if (brep && sharedTessellator().brep().get() == brep) sharedTessellator().setBrep(nullptr);
}

std::string quill::describeFace(const JtBrep& brep, int tag) {
    const JtBrepFace* const face = brep.face(tag);
    const bool hasId = face && face->cadTag().kind() == JtCADTag::tInt32;
    // Tag 7 with the integer tag 42 reads "Face 7 (id 42)"; without an integer tag, or without
    // such a face, it is just "Face 7".
    return "Face " + std::to_string(tag) +
           (hasId ? " (id " + std::to_string(face->cadTag().int32Value()) + ")" : "");
}

std::string quill::LostFaces::textOf(int face, const std::string& name, bool hasSurface) {
    // An empty text means that this face was already told of. As known outlives the call, a caller
    // that passes the same LostFaces for several levels of detail hears of each face once.
    if (!known.insert(face).second) return {};
    return name + " could not be tessellated and is left out. " +
           (part.empty() ? "" : "Part '" + part + "': ") +
           (hasSurface ? "Its outline can't be filled on its surface." : "It has no surface.");
}

int _VorBrep::tessellate(const Jt::SharedPtr<JtBrep>& given, const VorTessParams& params,
                         std::vector<VorEntityPtr<VorTriStripSet>>& out, VorEntity* context,
                         VorEntityList* faults, LostFaces* lost) const {
    // Cleared before the first way out, so that after a failure the caller finds no sets from an
    // earlier call.
    out.clear();
    if (!given) return refuseMesh(heading, "JtBrep is not generated.  Call convertToJtBrep() first!\n");
    // Looks for a mesh that finishMeshes left behind. It fits only the core's own B-rep and equal
    // parameters. Taking it empties the entry, so each such mesh is handed out once and the next
    // equal call does the work again.
    for (Finished& ready : _finished)
        if (given == _core.brep && !ready.sets.empty() && *ready.level == params) {
            out = std::exchange(ready.sets, {});
            return 1;
        }
    JtBrepTessParams tolerances;
    inner(params).toJtBrepTessParams(tolerances);
    _VorEntityList buckets;
    prepareAttributeBuckets(&buckets);
    if (_VorDebug::testOption(_VorDebug::VorPER_REGION_TESS, 1)) traceBuckets(buckets);
    const Jt::SharedPtr<JtBrep> brep =
        withoutSmallHoles(given, realOf(params, VorTessParams::VorBREP_HOLE_REMOVAL_FRACTION));

    // One slot for each face, by tag, with the index of its bucket; -1 stays for a face that is in
    // none. If two buckets name the same face, the later one wins.
    JtVec<int> slotOfFace(brep->numFaces(), -1);
    bool textured = texCoordGeneration;
    for (int b = 0; b < buckets.size(); ++b)
        for (unsigned face : bucketAt(buckets, b).faceIds()) {
            // The buckets come from this entity, but the B-rep may be a simplified one. The check
            // also comes before the write below, which would otherwise use a tag that the table
            // has no slot for.
            if (!brep->getFaceByTag(int(face))) {
                post(VorInfo::VorWARN, heading, "Face tag in color bucket no longer valid, removing.\n");
                continue;
            }
            slotOfFace[face] = b;
            textured = textured || bucketAt(buckets, b).hasAttribOfType(VorTEXIMAGE);
        }

    // Texture coordinates are a matter for the whole call: one bucket with an image is enough for
    // the textured bindings. The single set is what the mono-color run fills; the other run gets
    // the whole list.
    Jt::SharedPtrVec<JtTriStripSet> sets{
        Jt::make<JtTriStripSet>(textured ? texturedBindings : plainBindings)};
    JtBrepTessellator& tessellator = sharedTessellator();
    tessellator.setBrep(brep);
    const bool mono = buckets.size() == 0;
    memoryProfile(mono ? "_VorBrep::tessellate before mono-color Tarn brep tess"
                       : "_VorBrep::tessellate before multi-color Tarn brep tess");
    // The materials only give the number of buckets here. The real attributes are put on the
    // finished sets further down.
    const bool done = mono
                          ? tessellator.tessellate(tolerances, sets[0].get())
                          : tessellator.tessellate(tolerances, Jt::SharedPtrVec<Jt::Material>(buckets.size()),
                                                   slotOfFace, sets);
    memoryProfile(mono ? "_VorBrep::tessellate after mono-color Tarn brep tess"
                       : "_VorBrep::tessellate after multi-color Tarn brep tess");
    LostFaces own;
    // Without a list from the caller, repeats are held back within this call only.
    if (!lost) lost = &own;
    // Lost faces are reported before the result is looked at, so that a failed run still names
    // them. They don't make the call fail by themselves: that is up to done.
    for (std::uint32_t face : tessellator.badFaces()) {
        const JtBrepFace* const from = brep->face(int(face));
        const std::string text = lost->textOf(int(face), describeFace(*brep, int(face)),
                                              from && brep->surface(from->surfaceIndex()));
        if (text.empty()) continue;
        post(VorInfo::VorWARN, heading, text, "\n");
        addFault(faults, meshFault, text.c_str(), context, int(face));
    }
    if (!done) return refuseMesh(heading, "Tessellation failed.\n");

    for (int b = 0; b < std::ssize(sets); ++b) {
        // Empty sets are left out of the result, but b goes on counting, which keeps sets and
        // buckets in step. If only sets 0 and 2 are filled, the second entry of out gets the
        // attributes of bucket 2. A set past the last bucket gets none.
        if (!sets[b]) continue;
        out.push_back(shapeOf(sets[b].get()));
        if (b < buckets.size())
            for (VorEntity* attrib : bucketAt(buckets, b).attribs())
                out.back()->addAttrib(static_cast<VorAttrib*>(attrib));
    }
    return 1;
}

// Orders only the levels that keep all holes, since the others are meshed from a simplified copy
// and not from the core B-rep. finishMeshes leaves out the same levels, so the two conditions must
// change together.
void _VorBrep::orderMeshes(const Levels& levels, std::vector<Jt::MeshOrder>& orders) const {
    const bool textured = texCoordGeneration || std::ranges::any_of(_core.looks, [](const Look& look) {
                              return look.texImage != nullptr;
                          });
    Jt::MeshOrder order{nullptr, textured ? texturedBindings : plainBindings, {}};
    for (const VorTessParams* level : levels)
        if (realOf(*level, VorTessParams::VorBREP_HOLE_REMOVAL_FRACTION) == 0)
            inner(*level).toJtBrepTessParams(order.levels.emplace_back());
    // An order without levels would ask for nothing, so none is added.
    if (order.levels.empty()) return;
    order.body = sharedTessellator().meshesOf(_core.brep);
    orders.push_back(std::move(order));
}

Jt::SharedPtrVec<JtTopoMesh> _VorBrep::finishMeshes(const Levels& levels) {
    Jt::SharedPtrVec<JtTopoMesh> meshes;
    // No meshes yet: the caller gets an empty list, and _finished stays as it was.
    if (!sharedTessellator().meshesOf(_core.brep)->isReady()) return meshes;
    // Collected apart from _finished, which tessellate searches. Were a level stored there at
    // once, a second equal level would take its sets away instead of getting its own.
    std::vector<Finished> finished;
    for (const VorEntityPtr<VorTessParams>& level : levels) {
        if (realOf(*level, VorTessParams::VorBREP_HOLE_REMOVAL_FRACTION) != 0) continue;
        // The status can be ignored: a level that fails leaves its sets empty, and tessellate
        // passes over such entries.
        tessellate(_core.brep, *level, finished.emplace_back(Finished{level, {}}).sets);
        for (VorTriStripSet* set : finished.back().sets)
            meshes.push_back(_VorShape::cast(set)->getJtShape()->topoMesh());
    }
    _finished.insert(_finished.end(), finished.begin(), finished.end());
    return meshes;
}

void quill::forgetMeshesOfBreps() { sharedTessellator().forgetMeshes(); }

JtBox3d quill::boxBeforeMeshes(const Jt::SharedPtr<JtBrep>& brep) { return sharedTessellator().boxOf(brep); }

int VorBrep::tessellate(VorTessParams* params, VorEntityList*& tessResult) {
    Call call(this, className, "tessellate");
    if (call) {
        call.in("params", params);
        call.out("tessResult", tessResult);
    }
    // The old pointer is cleared but not released, as it may be anything the caller left there.
    // Every early return below then leaves it null.
    if (std::exchange(tessResult, nullptr))
        post(VorInfo::VorWARN,
             "VorBrep::tessellate - Return pointer is non-NULL.  We may be leaking memory.\n");
    if (!params)
        return call.status(refuseMesh("VorBrep::tessellate - No tessellation parameters provided.\n"));
    if (!VorEntityFactory::initCount())
        return call.status(refuseMesh("VorBrep::tessellate - No surface tessellater initialized.\n"));
    _VorBrep& self = impl(*this);
    // Has to come before jtBrep() is read, as the core B-rep may not have been made yet.
    self.convertToJtBrep(nullptr);
    if (!self.jtBrep())
        return call.status(refuseMesh("VorBrep::tessellate - Failed to generate the JtBrep.\n"));
    std::vector<VorEntityPtr<VorTriStripSet>> sets;
    if (!self.tessellate(self.jtBrep(), *params, sets)) return call.status(0);

    VorEntityPtr<VorEntityList> list = new _VorEntityList;
    for (const VorEntityPtr<VorTriStripSet>& set : sets) {
        // The host may change what it gets; the faces keep theirs.
        if (VorMaterial* material = nullptr; set->getMaterial(material) && material)
            set->setMaterial(materialOfInstance(*writtenCopyOf(*material)));
        list->append(set);
    }
    tessResult = list.handOut();
    return call.status(1);
}

int VorFace::tessellate(VorTessParams* tessParams, VorTriStripSet*& tessResult) const {
    Call call(this, className, "tessellate");
    if (call) {
        call.in("tessParams", tessParams);
        call.out("tessResult", tessResult);
    }
    tessResult = nullptr;
    if (!tessParams)
        return call.status(refuseMesh("VorFace::tessellate - Must provide tessellation parameters.\n"));
    // A face is meshed by itself: it becomes a B-rep of its own and gets a tessellator of its own,
    // which leaves the body in the shared one alone. The bindings are the plain ones, and no
    // attributes are added.
    JtBrepTessParams tolerances;
    inner(*tessParams).copyToBrepTessParamsNegTol(tolerances);
    const Jt::SharedPtr<JtBrep> brep = _VorBrep::convertFace(*this);
    const auto set = Jt::make<JtTriStripSet>(plainBindings);
    JtBrepTessellator tessellator;
    tessellator.setBrep(brep);
    if (!tessellator.tessellate(brep->face(0), tolerances, set.get()))
        return call.status(refuseMesh("VorFace::tessellate - Could not tessellate face.\n"));
    tessResult = shapeOf(set.get()).handOut();
    return call.status(1);
}

int quill::tessellateCurve(const VorTessParams* params, JtBrepXYZCurve* curve,
                           VorEntityPtr<VorLineStripSet>& set, VorEntity* context, VorEntityList* faults) {
    // Each failure goes two ways, as a fault for the caller's list and as a warning, and ends in
    // status 0.
    const auto fail = [&](const char* why, const FaultContext& where = {}, VorEntity* second = nullptr) {
        addFault(faults, meshFault, why, context, where, second);
        return refuseMesh(heading, why, "\n");
    };
    if (!curve) return fail("Must provide an xyzCurve to tessellate.");
    if (!params) return fail("Must provide tessellation parameters.");
    JtBrepXYZCurveTessellator tessellator;
    tessellator.setChordalTest(realOf(*params, VorTessParams::VorTESSELLATION_CHORDAL));
    tessellator.setAngularTest(realOf(*params, VorTessParams::VorTESSELLATION_ANGULAR));
    tessellator.setRefSpline(curve);
    if (!tessellator.tessellate()) return fail("Tessellation failed.");
    const int count = tessellator.getSpatialPoints().length();
    if (count < 1) return fail("Invalid number of points in the curve tessellation.", count);

    // Points are added to the caller's set if there is one, so that several curves can share a
    // set; otherwise a new one is made.
    const VorEntityPtr<VorLineStripSet> filled = set ? set.get() : VorEntityFactory::createLineStripSet();
    VorShape::Binding normals, colors, textures = VorShape::VorNONE;
    filled->getBindings(normals, colors, textures);
    std::vector<float> points, pairs;
    for (const JtVec3d& p : tessellator.getSpatialPoints())
        points.insert(points.end(), {float(p[0]), float(p[1]), float(p[2])});
    // Curves have one parameter for each point, but texture coordinates come in pairs, so the
    // value is doubled: 0.5 becomes (0.5, 0.5). Ten points give twenty numbers, and the count
    // passed on is again ten.
    if (textures == VorShape::VorVERTEX)
        for (double t : tessellator.getParamPoints()) pairs.insert(pairs.end(), 2, float(t));
    if (!filled->addPrim(points.data(), count, nullptr, 0, nullptr, 0, pairs.empty() ? nullptr : pairs.data(),
                         int(pairs.size() / 2), 0))
        return fail("Failed to add points to the VorLineStripSet.", {}, filled);
    // Assigned last, so that a caller who came without a set still has none after a failure.
    set = filled;
    return 1;
}

int quill::singleWireTessellate(VorEntity* brep, VorWire& wire, const VorTessParams* params,
                                VorEntityPtr<VorLineStripSet>& set, VorEntityList* faults) {
    const auto fail = [&](const char* fault, const char* why, VorEntity* first, VorEntity* second) {
        // Shares severity and category with the mesh faults, but has a kind of its own. The two
        // entities are the ones on either side of the broken link: B-rep and wire, or wire and
        // curve.
        addFault(faults, {VorFault::VorWIREFRAME_FAULT, meshFault.severity, meshFault.category}, fault, first,
                 {}, second);
        return refuseMesh("_VorBrep::singleWireTessellate\n", why);
    };
    VorXYZCurve* curve = nullptr;
    if (!wire.getCurve(curve) || !curve)
        return fail("VorWire does not have a valid VorXYZCurve.",
                    "_VorWire does not have a valid _VorXYZCurve.\n", brep, &wire);
    // Kept in a local while tessellateCurve works with the bare pointer.
    const auto core = coreOf(curve);
    if (!core)
        return fail("VorXYZCurve does not have a valid underlying representation.",
                    "_VorXYZCurve does not have a valid JtParaXYZCurve.\n", &wire, curve);
    return tessellateCurve(params, core.get(), set, &wire, faults);
}

int VorEdge::tessellate(VorTessParams* params, VorLineStripSet*& tessResult) const {
    Call call(this, className, "tessellate");
    if (call) {
        call.in("params", params);
        call.out("tessResult", tessResult);
    }
    const auto say = [](const char* why) { return refuseMesh("_VorEdge::tessellate\n", why); };
    if (std::exchange(tessResult, nullptr))
        say("TessResult was passed in with a non-NULL value.  We might be leaking memory!\n");
    if (!params) return call.status(say("Must provide tessellation parameters.\n"));
    if (!curve()) return call.status(say("The xyzCurve on this edge is invalid.\n"));
    const auto core = coreOf(curve());
    if (!core) return call.status(say("_VorXYZCurve does not have a valid JtParaXYZCurve.\n"));
    // Starts empty, so the edge gets a new strip set, and after a failure the host gets null along
    // with status 0.
    VorEntityPtr<VorLineStripSet> set;
    const int done = tessellateCurve(params, core.get(), set, nullptr, nullptr);
    tessResult = set.handOut();
    return call.status(done);
}
