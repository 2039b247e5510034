/*
 * Tessellates XT bodies, faces and edges into shape sets. The public overloads at the end only
 * choose units, object or kernel tag, and whether faults are wanted; four helpers then check the
 * arguments and lead to tessellateOne() for a face or edge and to tessellateXTBodies() for bodies.
 * Both put the kernel entities under the caller's units for the length of the bridge call, and
 * wrap what it returns as interface shapes. The result pointer is nulled early and set as the last
 * step, so a failed call leaves it null.
 */
#include <quill/xt/tessellation/Tessellation.h>

#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/marbel/Bridge.h>
#include <quill/shapes/VorTessParams.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/shapes/sets/_VorTriStripSet.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/VorXTEntityFactory.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/session/XTCall.h>

// The tessellate calls of bodies, faces and edges.

using namespace quill;

namespace {

// The 0 lets a failing function report and return in one statement.
template <class... Text> int warn(const Text&... text) {
    post(VorInfo::VorWARN, text...);
    return 0;
}

/// The bridge works in the units that a body names. They are the caller's for a while.
class ScaleBracket {
  public:
    // Each entity gets an entry for its old scale before the outcome is known, and &= goes on
    // after a failure, so the destructor undoes them all.
    ScaleBracket(const JtVec<int>& entities, VorUnits units) {
        for (const int entity : entities)
            isOpen &=
                VorXT::processEntityForXTScaling(entity, units, _before.emplace_back(entity, 0).second) != 0;
    }
    ScaleBracket(const ScaleBracket&) = delete;
    ~ScaleBracket() {
        // Backwards, for an entity that is listed twice: if the scale goes from 1 to 0.001, the
        // entries hold 1 and 0.001, and the last one restored must be the 1.
        for (; !_before.empty(); _before.pop_back())
            VorXT::resetOriginalXTScale(_before.back().first, _before.back().second);
    }

    bool isOpen = true;

  private:
    std::vector<std::pair<int, double>> _before;
};

/// A call that names its entity by a tag may come without a session.
VorUnits unitsOfStatic(XTUnits named, const char* owner) {
    // Units that the call names win, and the session is asked only without them. Metres is the
    // start value for when that fails.
    VorUnits units = named.value_or(VorMETERS);
    if (int error = 0; !named && !VorXTEntityFactory::getUnits(units, error))
        warn(owner, "::tessellate\n", "Unable to determine XT units. Assuming 'meters'.\n");
    return units;
}

// Faces and edges

struct OfFace {
    using Owner = VorXTFace;
    using Result = VorTriStripSet;
    using Made = _VorTriStripSet;
    using Core = JtTriStripSet;
    // OfFace and OfEdge offer the same names, through which the templates below get the kernel
    // class a tag must have, the texts and the bridge call.
    static constexpr int cls = MB_CLASS_face;
    static constexpr const char* name = "face";
    static constexpr const char* heading = "VorXTFace::tessellate()\n";
    static constexpr const char* leaking =
        "Output aurgument 'TessResult' is non-NULL.\nExisting object may leak upon reasssignment.\n";
    static constexpr const char* noParams = "NULL tessellation parameter argument detected.\nAborting...\n";
    static constexpr const char* unprepared = "Unable to get XT face from VorXTFace...\n";
    static constexpr const char* noTag = "NULL MB_FACE_t handle argument detected.\nAborting...\n";
    static constexpr const char* badTag =
        "VorXTFace::tessellate()\nInvalid MB_FACE_t handle argument detected.\nAborting...\n";
    static constexpr const char* badParams = "Unable to convert VorTessParams to XtBrepTessParams...\n";
    static constexpr const char* unscaled =
        "VorXTFace::tessellate()\nCannot set units based scale factor on owning body of the current face.\n"
        "Tessellation may be incorrectly scaled with respect to face vertex coordinates...\n";
    static constexpr const char* failed = "Tessellation failed...\n";
    static bool run(int tag, Core* set, const Jt::XtBrepTessParams& limits) {
        return JtXTBrepUtil::xtBrepFaceTess({tag}, set, limits);
    }
};

struct OfEdge {
    using Owner = VorXTEdge;
    using Result = VorLineStripSet;
    using Made = _VorLineStripSet;
    using Core = JtPolylineSet;
    static constexpr int cls = MB_CLASS_edge;
    static constexpr const char* name = "edge";
    static constexpr const char* heading = "VorXTEdge::tessellate - ";
    static constexpr const char* leaking =
        "TessResult was passed in with a non-NULL value.  Might be leaking!\n";
    static constexpr const char* noParams = "Must provide non-NULL tessellation parameters.\n";
    static constexpr const char* unprepared = "Unable to get XT edge from VorXTEdge.\n";
    static constexpr const char* noTag = "MB_EDGE_t handle must be non-Zero.\n";
    static constexpr const char* badTag =
        "VorXTEdge::tessellate()\nInvalid MB_EDGE_t handle argument detected.\nAborting...\n";
    static constexpr const char* badParams = "Unable to convert VorTessParams to XtBrepTessParams.\n";
    static constexpr const char* unscaled =
        "VorXTEdge::tessellate\nCannot set units based scale factor on owning body of the current edge.\n"
        "Tessellation may be incorrectly scaled with respect to edge vertex coordinates...\n";
    static constexpr const char* failed = "Tessellation failed.\n";
    static bool run(int tag, Core* set, const Jt::XtBrepTessParams& limits) {
        return JtXTBrepUtil::xtBrepEdgeTess({tag}, set, limits);
    }
};

// The common end of the tag and object forms. The arguments are checked before the scale changes,
// and result is set only when the bridge has succeeded.
template <class Of>
int tessellateOne(VorUnits units, int tag, const VorTessParams* params, typename Of::Result*& result) {
    // An old value is warned about and dropped, not released; that stays with the caller.
    if (std::exchange(result, nullptr)) warn(Of::heading, Of::leaking);
    if (!tag) return warn(Of::heading, Of::noTag);
    if (!params) return warn(Of::heading, Of::noParams);
    if (!isKernelEntityOfClass(tag, Of::cls)) return warn(Of::badTag);
    Jt::XtBrepTessParams limits;
    if (!VorXT::VorTessParams_to_XTBrepTessParams(params, limits)) return warn(Of::heading, Of::badParams);
    // Brings the edge limit into the units of the call: at 0.001 metres a unit, 0.05 becomes 50.
    // If the units can't be converted, the limit stays as it is.
    if (double metres = 1; VorXT::unitsToMeters(units, metres)) limits.longestEdge.value /= metres;
    // On facet geometry of any type these three limits are switched off.
    if (int error = 0; categoriseFacetGeometry({tag}, error) != VorXTBody::VorFACET_GEOMETRY_TYPE_NONE)
        limits.longestChord.on = limits.planeChord.on = limits.longestEdge.on = false;

    // Stays open until the function returns, so the old scale comes back on the failure path too.
    // A bracket that did not open is no reason to stop, only to warn.
    const ScaleBracket scale({tag}, units);
    if (!scale.isOpen) warn(Of::unscaled);
    const auto core = Jt::make<typename Of::Core>();
    if (!Of::run(tag, core.get(), limits)) return warn(Of::heading, Of::failed);
    auto* made = new typename Of::Made;
    made->init(core.get());
    result = made;
    return 1;
}

template <class Of>
int tessellateTag(XTUnits units, int tag, const VorTessParams* params, typename Of::Result*& result) {
    XTCall call(Of::Owner::className, "tessellate", given(units), given(Of::name, tag),
                given("params", params), answered("tessResult", result));
    return call.status(tessellateOne<Of>(unitsOfStatic(units, Of::Owner::className), tag, params, result));
}

template <class Of>
int tessellateObject(const typename Of::Owner& self, XTUnits units, const VorTessParams* params,
                     typename Of::Result*& result) {
    XTCall call(self, "tessellate", given(units), given("params", params), answered("tessResult", result));
    // Nulled here, so that tessellateOne() finds nothing to warn about a second time.
    if (std::exchange(result, nullptr)) warn(Of::heading, Of::leaking);
    if (!params) return call.status(warn(Of::heading, Of::noParams));
    // An object whose body is not prepared has kernel tag 0. It is caught here because
    // tessellateOne() would speak of a handle that the caller never gave.
    if (!kernelTagOf(&self)) return call.status(warn(Of::heading, Of::unprepared));
    return call.status(tessellateOne<Of>(resolved(units), kernelTagOf(&self), params, result));
}

// Bodies

constexpr char ofBody[] = "VorXTBody::tessellate - ";

bool startsWell(const VorTessParams* params, VorEntityList*& results) {
    // Comes before the test of params, so that results is null even when they are missing.
    if (std::exchange(results, nullptr)) warn(ofBody, "TessResults is non-NULL... may be leaking memory!\n");
    return params || warn(ofBody, "Requires non-NULL tessellation parameters.\n");
}

/// The shape for a host: with long strips, and its first material as one of the interface.
VorEntityPtr<_VorTriStripSet> shapeOf(JtTriStripSet& set) {
    const Jt::SharedPtr<JtTopoMesh> source = set.topoMesh(),
                                    stripped = Jt::make<JtTriStripSet>(source->bindings())->topoMesh();
    // The order matters: the new mesh takes the vertex records of the old, then gets the strips,
    // and enters the set only when both have worked.
    if (!stripped->setVtxRecPool(source->vtxRecPool()) || !JtTriStripperEngine().apply(*stripped, *source) ||
        !set.setTopoMesh(stripped))
        return warn(ofBody, "The tri-stripper engine failed.\n"), nullptr;
    VorEntityPtr<_VorTriStripSet> shape = new _VorTriStripSet;
    shape->init(&set);
    for (const auto& attribute : set.attributes())
        if (const Jt::SharedPtr<Jt::Material> core = Jt::as<Jt::Material>(attribute)) {
            // The material moves from the core set to the interface shape. core keeps it alive
            // after the removal, and the loop must end here, as the list it walks has changed.
            set.removeAttribute(core.get());
            shape->setMaterial(materialOfInstance(*core));
            break;
        }
    return shape;
}

/// The faults go to the caller that asks for them.
template <class Work> int withFaults(Call& call, VorEntityList** wanted, Work&& work) {
    if (wanted) answeredFaults("pFaultsList", *wanted)(call);
    // The work writes to this list, not the caller's. handOver() runs after a failure too, and
    // also when no faults were wanted.
    VorEntityList* faults = nullptr;
    const int done = work(faults);
    handOver(faults, wanted);
    return call.status(done);
}

int tessellateBodyTag(XTUnits named, int body, const VorTessParams* params, VorEntityList*& results,
                      VorEntityList** wanted = nullptr) {
    XTCall call(VorXTBody::className, "tessellate", given(named), given("body", body),
                given("params", params), answered("tessResult", results));
    return withFaults(call, wanted, [&](VorEntityList*& faults) {
        const VorUnits units = unitsOfStatic(named, VorXTBody::className);
        if (!startsWell(params, results)) return 0;
        if (!body) return warn(ofBody, "Marbel body handle must not be zero!\n");
        if (!isKernelEntityOfClass(body, MB_CLASS_body))
            return warn("VorXTBody::tessellate()\n", "Invalid MB_BODY_t handle argument detected.\n",
                        "Aborting...\n");
        _VorEntityList buckets;
        BucketFinder looks(buckets);
        paintFromObjects(body, looks);
        // A bare tag has no object to ask about texture coordinates, so they are always generated;
        // the object form asks isTexCoordGenerationOn().
        return tessellateXTBodies({body}, true, buckets, units, params, results, faults);
    });
}

int tessellateBodyObject(VorXTBody& self, XTUnits units, const VorTessParams* params, VorEntityList*& results,
                         VorEntityList** wanted = nullptr) {
    XTCall call(self, "tessellate", given(units), given("params", params), answered("tessResults", results));
    return withFaults(call, wanted, [&](VorEntityList*& faults) {
        _VorXTBody& body = impl(self);
        JtVec<int> bodies;
        int error = 0;
        if (!startsWell(params, results)) return 0;
        // One object can stand for several kernel bodies; they are tessellated together into one
        // list.
        if (!body._getKernelBodies(bodies, error)) return warn(ofBody, "Failed to get MB_BODY_t.\n");
        _VorEntityList buckets;
        BucketFinder looks(buckets);
        body._collectFaceAttribBuckets(&looks);
        return tessellateXTBodies(bodies, body.isTexCoordGenerationOn(), buckets, resolved(units), params,
                                  results, faults);
    });
}

} // namespace

int quill::tessellateXTBodies(const JtVec<int>& bodies, bool generateTexCoords, VorEntityList& buckets,
                              VorUnits units, const VorTessParams* params, VorEntityList*& tessResults,
                              VorEntityList*& faults) {
    if (bodies.empty()) return warn(ofBody, "Must provide at least 1 body to tessellate.\n");
    const auto brep = Jt::make<JtXTBrep>();
    // All bodies go into one container, so a single bridge call does them all with the same
    // parameters.
    if (!brep->appendXtPart(bodies))
        return warn(ofBody, "Failed to attach the XT Body list to the JtXTBrep.\n");
    std::vector<Jt::SharedPtr<JtTriStripSet>> sets;
    // The bracket lives as long as this if statement, so the old scales are back before the shapes
    // are made, and also when the bridge fails.
    if (const ScaleBracket scale(bodies, units);
        !VorXT::tessXTBrep(brep.get(), params, generateTexCoords, 0, buckets, sets, faults, units, nullptr))
        return warn(ofBody, "VorXT::tessXTBrep failed.\n");
    // Success without a set counts as a failure, so 1 means at least one shape.
    if (sets.empty()) return warn(ofBody, "Expected resulting JtTriStripSets... found none.\n");
    // The smart pointer keeps the list until handOut(). If the third of five shapes fails, the
    // list is dropped with the two made before and tessResults stays null.
    VorEntityPtr<VorEntityList> shapes = new _VorEntityList;
    for (const auto& set : sets)
        if (const VorEntityPtr<_VorTriStripSet> shape = shapeOf(*set))
            shapes->append(shape);
        else
            return 0;
    tessResults = shapes.handOut();
    return 1;
}

// The four forms with pFaultsList pass its address on; the others leave it null and so ask for no
// faults.
int VorXTBody::tessellate(VorUnits units, const VorTessParams* params, VorEntityList*& tessResults,
                          VorEntityList*& pFaultsList) {
    return tessellateBodyObject(*this, units, params, tessResults, &pFaultsList);
}
// sessionUnits is an empty optional, which resolved() turns into the session's units.
int VorXTBody::tessellate(const VorTessParams* params, VorEntityList*& tessResults,
                          VorEntityList*& pFaultsList) {
    return tessellateBodyObject(*this, sessionUnits, params, tessResults, &pFaultsList);
}
int VorXTBody::tessellate(VorUnits units, const VorTessParams* params, VorEntityList*& tessResults) {
    return tessellateBodyObject(*this, units, params, tessResults);
}
int VorXTBody::tessellate(const VorTessParams* params, VorEntityList*& tessResults) {
    return tessellateBodyObject(*this, sessionUnits, params, tessResults);
}
int VorXTBody::tessellate(VorUnits units, MB_BODY_t body, const VorTessParams* params,
                          VorEntityList*& tessResult, VorEntityList*& pFaultsList) {
    return tessellateBodyTag(units, body, params, tessResult, &pFaultsList);
}
// For a tag the empty units go to unitsOfStatic(), which can fall back on metres when no session
// answers.
int VorXTBody::tessellate(MB_BODY_t body, const VorTessParams* params, VorEntityList*& tessResult,
                          VorEntityList*& pFaultsList) {
    return tessellateBodyTag(sessionUnits, body, params, tessResult, &pFaultsList);
}
int VorXTBody::tessellate(VorUnits units, MB_BODY_t body, const VorTessParams* params,
                          VorEntityList*& tessResult) {
    return tessellateBodyTag(units, body, params, tessResult);
}
int VorXTBody::tessellate(MB_BODY_t body, const VorTessParams* params, VorEntityList*& tessResult) {
    return tessellateBodyTag(sessionUnits, body, params, tessResult);
}

int VorXTFace::tessellate(VorUnits units, const VorTessParams* params, VorTriStripSet*& tessResult) {
    return tessellateObject<OfFace>(*this, units, params, tessResult);
}
int VorXTFace::tessellate(const VorTessParams* params, VorTriStripSet*& tessResult) {
    return tessellateObject<OfFace>(*this, sessionUnits, params, tessResult);
}
int VorXTFace::tessellate(VorUnits units, MB_FACE_t face, const VorTessParams* params,
                          VorTriStripSet*& tessResult) {
    return tessellateTag<OfFace>(units, face, params, tessResult);
}
int VorXTFace::tessellate(MB_FACE_t face, const VorTessParams* params, VorTriStripSet*& tessResult) {
    return tessellateTag<OfFace>(sessionUnits, face, params, tessResult);
}

int VorXTEdge::tessellate(VorUnits units, const VorTessParams* params, VorLineStripSet*& tessResult) {
    return tessellateObject<OfEdge>(*this, units, params, tessResult);
}
int VorXTEdge::tessellate(const VorTessParams* params, VorLineStripSet*& tessResult) {
    return tessellateObject<OfEdge>(*this, sessionUnits, params, tessResult);
}
// The tag must be that of an edge: a face or body tag is refused with a warning and a null
// tessResult.
int VorXTEdge::tessellate(VorUnits units, MB_EDGE_t edge, const VorTessParams* params,
                          VorLineStripSet*& tessResult) {
    return tessellateTag<OfEdge>(units, edge, params, tessResult);
}
int VorXTEdge::tessellate(MB_EDGE_t edge, const VorTessParams* params, VorLineStripSet*& tessResult) {
    return tessellateTag<OfEdge>(sessionUnits, edge, params, tessResult);
}
