/*
 * Meshes a container of kernel bodies in one go and splits the result into strip sets by the look
 * of the faces. tessXTBrep() settles the unit scale, turns the parameters into limits in metres,
 * finds the bucket of each face and only then meshes. The number of a face group in the mesh is
 * also the index of its face and of its bucket, and that joins geometry to look. The sets share
 * one vertex pool, so coordinates are brought to part units once. orderXTMeshes() takes its limits
 * from the same function as tessXTBrep().
 */
#include <quill/xt/VorXT.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/core/Digest.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/shapes/VorTessParams.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/precise/XtGate.h>
#include <quill/xt/attributes/FaceAttribsCache.h>
#include <quill/xt/attributes/_VorXTMaterial.h>
#include <quill/xt/session/XTSession.h>
#include <quill/xt/session/_VorXTFault.h>
#include <quill/xt/tessellation/Tessellation.h>
#include <quill/xt/topology/_VorXTTopology.h>

#include <algorithm>
#include <bit>
#include <map>
#include <numbers>
#include <set>
#include <unordered_map>

// A whole container of kernel bodies as strip sets, one for each look of its faces.

using namespace quill;

namespace {

using P = VorTessParams;
using Limits = JtXTBrep::XtBrepTessParams;
constexpr char tessellationHeading[] = "VorXT::tessXTBrep()\n";

// Planes get twice the chord of other surfaces: 0.001 becomes 0.002. An angle of 0 switches both
// angle limits off. Whether the curve chord is on is left to the caller.
void setLimits(Limits& limits, double chord, double angle) {
    limits.chord.value = limits.surfaceChord.value = chord;
    limits.planeChord.value = 2 * chord;
    limits.surfaceChord.on = limits.planeChord.on = true;
    limits.angle = limits.surfaceAngle = {angle != 0, angle};
}

/// In metres; false for an angle out of range.
bool limitsOfBodies(const P* params, double scale, Limits& limits) {
    // These zeros stand when params is null. They switch the chord, angle and edge limits off
    // below, and still pass the range check.
    int relative = 0;
    double chord = 0, angle = 0, length = 0;
    if (params) {
        params->getParameter(P::VorTESSELLATION_RELATIVE_CHORDAL, relative);
        params->getParameter(P::VorTESSELLATION_CHORDAL, chord);
        params->getParameter(P::VorTESSELLATION_ANGULAR, angle);
        params->getParameter(P::VorTESSELLATION_LENGTH, length);
    }
    JtXTBrep::initializeAbsTessParam(limits);
    limits.absolute = !relative;
    // A relative chord is a ratio and must not be scaled. An absolute one is a length: 0.5 in
    // millimetres, with a scale of 0.001, becomes 0.0005.
    setLimits(limits, relative ? chord : chord * scale, angle);
    // This has to follow setLimits(), which switches two of the three on whatever the chord is.
    limits.chord.on = limits.surfaceChord.on = limits.planeChord.on = chord != 0;
    double longest = limits.longestChord.value * std::numbers::sqrt2;
    if (VorEnvironment::testOption(VorEnvironment::VorXT_BREP_TESS_LENGTH_BEHAVIOR, 1))
        longest = std::min(length * scale, longest);
    // A length of 0 leaves the edge limit off, whatever value was worked out. A relative request
    // is marked by a negative value.
    limits.longestEdge = {length > 0, relative ? -longest : longest};
    // Pi as a float is slightly larger than pi as a double, so a parameter set to exactly pi is
    // still accepted after rounding.
    return angle >= 0 && angle <= std::numbers::pi_v<float>; // the parameters keep floats
}

/// Finds each face its bucket, and adds those that are missing.
class Looks {
  public:
    /// With `ownFirst` the bucket that holds a face counts before what the kernel knows of the face.
    Looks(VorEntityList& buckets, bool ownFirst) : _buckets(buckets), _finder(buckets), _ownFirst(ownFirst) {
        // emplace() keeps the first entry, so a face that is listed in several buckets belongs to
        // the one with the lowest index.
        for (int index = 0; index < buckets.length(); ++index) {
            for (const unsigned id : at(index).faceIds()) _byId.emplace(int(id), index);
            for (const VorEntity* face : at(index).xtFaces()) _byObject.emplace(face, index);
        }
    }

    // The cast is unchecked: the list may hold nothing but AttributeBuckets. tessXTBrep() tests
    // this before it asks for any bucket.
    const AttributeBucket& at(int index) const {
        return static_cast<const AttributeBucket&>(*items(_buckets)[index]);
    }

    // Tries the sources in order of rank. The bucket that lists the face wins at once if _ownFirst
    // is set or if it has an XT material. Next comes the bucket that lists the JT tag of the face,
    // then the attributes found for the face. When there are none of these, the face stays in its
    // own bucket, or goes to the one for an empty look if it has no own bucket.
    int bucketOf(int face) {
        int own = find(_byId, face);
        if (own < 0) own = find(_byObject, xtFaceOfKernelTag(face));
        if (own >= 0 && (_ownFirst || at(own).hasAttribOfType(VorEntity::VorXTMATERIAL))) return own;
        if (const int original = find(_byId, JtXTBrepUtil::jtFaceTagFromXtFace(face, _jtTag)); original >= 0)
            return original;
        const xtFaceAttribsCache::Attribs attribs = attribsOf(face);
        return attribs.empty() && own >= 0 ? own : bucketWith(attribs);
    }

  private:
    template <class Map> static int find(const Map& map, const typename Map::key_type& key) {
        const auto found = map.find(key);
        return found == map.end() ? -1 : found->second;
    }

    xtFaceAttribsCache::Attribs attribsOf(int face) {
        // A cached face is answered from the cache alone, even if the filter leaves nothing. The
        // kernel is asked for a colour only when the face is not cached.
        if (const xtFaceAttribsCache* cache = xtFaceAttribsCache::instance();
            cache && cache->isFaceCached(face)) {
            xtFaceAttribsCache::Attribs attribs = cache->getFaceAttribs(face);
            std::erase_if(attribs, [](const VorAttrib* attrib) { return !isLookOfXTFace(*attrib); });
            return attribs;
        }
        _VorXTMaterial::Color rgba;
        if (!_VorXTMaterial::colorOf(face, rgba)) return {};
        VorEntityPtr<_VorXTMaterial>& material = _colors[{rgba[0], rgba[1], rgba[2], rgba[3]}];
        if (!material) (material = new _VorXTMaterial)->setColorValues(rgba);
        return {material.get()};
    }

    int bucketWith(const xtFaceAttribsCache::Attribs& attribs) {
        // The key is the list of attribute pointers in their order, so a look met again costs one
        // search and no new bucket. The -1 only holds the place until placeOf() has given the
        // index.
        const auto [known, isNew] =
            _byAttribs.emplace(std::vector<VorAttrib*>(attribs.begin(), attribs.end()), -1);
        if (!isNew) return known->second;
        const VorEntityPtr<AttributeBucket> fresh = new AttributeBucket;
        for (VorAttrib* attrib : attribs) fresh->addAttrib(attrib);
        return known->second = _finder.placeOf(fresh);
    }

    VorEntityList& _buckets;
    BucketFinder _finder;
    const bool _ownFirst;
    const int _jtTag = findKernelAttribDef(MB_ATT_jtTag);
    std::unordered_map<int, int> _byId; // JT tags and kernel tags, which never meet
    std::unordered_map<const VorEntity*, int> _byObject;
    std::map<std::vector<VorAttrib*>, int> _byAttribs;
    // One material for each colour, shared by all faces that have it. Without this, two red faces
    // would bring different pointers and so different keys to _byAttribs.
    std::map<std::array<double, 4>, VorEntityPtr<_VorXTMaterial>> _colors;
};

// An exception from the toolkit counts as a plain failure, so the caller has just one error path
// to handle.
bool tessellate(const JtXTBrep& brep, const Limits& limits, Jt::SharedPtr<JtTriStripSet>& whole,
                JtXTBrep::XtBrepTessError& failures) {
    try {
        return brep.getSingleShape(limits, whole, failures);
    } catch (const Jt::StdException&) {
        return false;
    }
}

/// By its place among all, which is its face group.
std::string nameOf(int face, const JtVec<int>& all) {
    // The fifth face of the list, with id 17, becomes "Face 4 (id 17)". A negative id means there
    // is none, and the brackets are left out.
    const int id = JtXTBrepUtil::jtFaceTagFromXtFace(face, findKernelAttribDef(MB_ATT_entityId));
    return "Face " + std::to_string(std::ranges::find(all, face) - all.begin()) +
           (id < 0 ? "" : " (id " + std::to_string(id) + ")");
}

bool hasSurface(int face) {
    int surface = 0;
    return MB_FACE_ask_surf(face, surface) == 0 && surface;
}

// Divides metres by the scale: 0.025 with a scale of 0.001 gives 25. Only the coordinates change,
// three floats for each record. The view must be released after it has been acquired.
void toPartUnits(JtVertexRecordPool& pool, double scale) {
    Jt::VertexRecordPoolInternals view;
    pool._acquireInternals(view);
    for (float& coordinate : std::span(view.coords, 3 * std::size_t(view.numVtxRecs)))
        coordinate = float(coordinate / scale);
    pool._releaseInternals(view);
}

} // namespace

int VorXT::VorTessParams_to_XTBrepTessParams(const VorTessParams* params, Jt::XtBrepTessParams& out) {
    double degrees = 0, chord = 0, length = 0;
    // All three parameters are required, and out is not touched if one cannot be read.
    if (!params || !params->getParameter(P::VorTESSELLATION_ANGULAR, degrees) ||
        !params->getParameter(P::VorTESSELLATION_CHORDAL, chord) ||
        !params->getParameter(P::VorTESSELLATION_LENGTH, length))
        return 0;
    JtXTBrep::initializeAbsTessParam(out);
    // The angle is converted from degrees here: 30 becomes about 0.5236.
    setLimits(out, chord, degrees * std::numbers::pi / 180);
    out.longestEdge = {length > 0, out.longestChord.value * std::numbers::sqrt2};
    out.textureCoordinates = false;
    return 1;
}

void quill::orderXTMeshes(const JtXTBrep& brep, const std::vector<VorEntityPtr<VorTessParams>>& levels,
                          VorUnits units, std::vector<Jt::MeshOrder>& orders) {
    double scale = 1;
    std::vector<Limits> limits;
    if (!VorXT::unitsToMeters(units, scale)) return;
    // The entry is added first so that it can be filled in place, and removed again if the angle
    // is out of range. tessXTBrep() refuses such a level, so a mesh for it would be of no use.
    for (const VorTessParams* level : levels)
        if (!limitsOfBodies(level, scale, limits.emplace_back())) limits.pop_back();
    JtVec<int> bodies;
    // Without an installed gate, a usable level or a body, nothing is ordered and orders stays as
    // it is.
    if (XtGate* gate = XtGate::installed();
        gate && !limits.empty() && brep.getPart(bodies) && !bodies.empty())
        gate->orderMeshes(bodies, limits, orders);
}

void quill::forgetXTMeshes() {
    if (XtGate* gate = XtGate::installed()) gate->forgetMeshes();
}

// One kind of material, the preferred one when the bucket has it, and all texture images.
void quill::dressAsXTFaces(JtNode& node, const AttributeBucket& bucket) {
    const bool preferColor = VorEnvironment::testOption(VorEnvironment::VorXT_BREP_TESS_PREFER_XT_COLOR, 1);
    // If the bucket has both kinds, the preference decides. If it has one, that one is used
    // whatever the preference. A bucket with neither falls to VorMATERIAL, which then matches
    // nothing.
    const bool byColor = bucket.hasAttribOfType(VorEntity::VorXTMATERIAL) &&
                         (preferColor || !bucket.hasAttribOfType(VorEntity::VorMATERIAL));
    // The outer loop runs over the types, so the materials reach the node before the textures, in
    // whatever order the bucket holds them.
    for (const VorEntity::TypeID type :
         {byColor ? VorEntity::VorXTMATERIAL : VorEntity::VorMATERIAL, VorEntity::VorTEXIMAGE})
        for (VorEntity* attrib : bucket.attribs()) {
            if (!attrib->isOfType(type)) continue;
            if (type == VorEntity::VorXTMATERIAL) {
                node.appendAttribute(static_cast<_VorXTMaterial*>(attrib)->toCoreMaterial());
                continue;
            }
            _VorAttrib& part = *_VorAttrib::partOf(static_cast<VorAttrib*>(attrib));
            part.applyName();
            part.applyProperties(nullptr, nullptr);
            part.applyFieldScopes();
            node.appendAttribute(part.getJtAttribute());
        }
}

// The answer runs parallel to faces, entry for entry. The bucket list may grow meanwhile, so read
// its length afterwards. One Looks serves all faces, which lets them share the buckets and colours
// found so far.
std::vector<int> quill::bucketsOfXTFaces(const JtVec<int>& faces, VorEntityList& buckets, bool haveObjects) {
    Looks looks(buckets, haveObjects);
    std::vector<int> bucketOfFace;
    for (const int face : faces) bucketOfFace.push_back(looks.bucketOf(face));
    return bucketOfFace;
}

std::uint64_t quill::digestOfXTLooks(const JtXTBrep& brep) {
    // Many faces share the same attributes, so each object is digested once and then looked up by
    // its address.
    std::unordered_map<const VorEntity*, std::uint64_t> digests;
    const auto digestOfLook = [&](const VorEntity* attrib) {
        const auto [known, isNew] = digests.try_emplace(attrib, 1);
        if (!isNew) return known->second;
        if (!attrib->isOfType(VorEntity::VorXTMATERIAL))
            return known->second = digestOf(static_cast<const VorAttrib&>(*attrib));
        // Only the four colour values count, bit for bit, so two material objects of the same
        // colour give the same digest.
        for (int i = 0; i < 4; ++i)
            mix(known->second,
                std::bit_cast<std::int64_t>(static_cast<const _VorXTMaterial*>(attrib)->color()[i]));
        return known->second;
    };
    JtVec<int> faces;
    brep.indexedFaceList(faces);
    std::uint64_t digest = 1;
    for (const int face : faces) {
        // The set sorts the digests, which makes the order of listing irrelevant, and counts equal
        // ones once.
        std::set<std::uint64_t> looks; // objects and the cache list them in different orders
        if (const auto* object = static_cast<const VorXTFace*>(xtFaceOfKernelTag(face)))
            for (const VorEntity* attrib : impl(*object).attribs) looks.insert(digestOfLook(attrib));
        else if (const xtFaceAttribsCache* cache = xtFaceAttribsCache::instance())
            for (const VorAttrib* attrib : cache->getFaceAttribs(face)) looks.insert(digestOfLook(attrib));
        // The count marks where a face ends. Looks a and b on one face and none on the next mix as
        // 2, a, b, 0, but one on each face as 1, a, 1, b.
        mix(digest, std::int64_t(looks.size()));
        for (const std::uint64_t look : looks) mix(digest, std::int64_t(look));
    }
    return digest;
}

int VorXT::tessXTBrep(JtXTBrep* brep, const VorTessParams* params, bool generateTexCoords, int lodIndex,
                      VorEntityList& buckets, std::vector<Jt::SharedPtr<JtTriStripSet>>& sets,
                      VorEntityList*& faults, VorUnits units, VorPart* part) {
    // A null part gives an empty name. The record of lost faces lives for this one call.
    LostFaces lost{part ? utf8(part->name()) : std::string(), {}};
    return quill::tessXTBrep(brep, params, generateTexCoords, lodIndex, buckets, sets, faults, units, part,
                             lost);
}

// Answers 1 with the sets filled, or 0 after an error that concerns the whole brep. Single faces
// that fail do not stop it: they are added to faults, and the rest of the mesh is still delivered.
int quill::tessXTBrep(JtXTBrep* brep, const VorTessParams* params, bool generateTexCoords, int lodIndex,
                      VorEntityList& buckets, std::vector<Jt::SharedPtr<JtTriStripSet>>& sets,
                      VorEntityList*& faults, VorUnits units, VorPart* part, LostFaces& lost) {
    // Takes the fault list as the caller passed it, so a list that is created further down for
    // failed faces does not receive these messages. It answers 0 so that an error can be recorded
    // and returned in one statement.
    const auto record = [&, list = faults](const char* message,
                                           VorFault::FaultSeverity severity = VorFault::VorERROR_SEVERITY) {
        addFault(list, {VorFault::VorXT_TESSELLATION_FAULT, severity, VorFault::VorEXPORT_CATEGORY}, message,
                 part, lodIndex);
        return 0;
    };
    sets.clear();
    double scale = 1;
    if (units == VorUNKNOWN) {
        // The coordinates are divided by the scale later, so zero and negative values are refused.
        // Written this way, the test refuses NaN too.
        if (!VorXT::getXTScale(brep, scale) || !(scale > 0))
            return record("No part unit defined for XT brep and unable to determine. Aborting...");
    } else if (VorXT::unitsToMeters(units, scale)) {
        VorXT::setJTXTScale(brep, scale);
    } else {
        post(VorInfo::VorWARN, tessellationHeading, "Invalid part unit for XT brep\n",
             "Assuming meters...\n");
        // The answer is dropped on purpose: this is a warning, and the work goes on.
        record("Invalid part unit for XT brep. Assuming meters...", VorFault::VorWARNING_SEVERITY);
    }
    Limits limits;
    if (!limitsOfBodies(params, scale, limits)) {
        post(VorInfo::VorERROR, "Error tessellating XT Brep", lineEnd);
        return record("Angular Tessellation Parameter out of range.");
    }

    const auto isBucket = [](VorEntity* entity) { return dynamic_cast<AttributeBucket*>(entity) != nullptr; };
    // Must come before bucketsOfXTFaces(), which casts the entries without a check.
    if (!std::ranges::all_of(items(buckets), isBucket)) {
        post(VorInfo::VorERROR, tessellationHeading, "Error tessellating XT Brep", lineEnd);
        return record("Error tessellating XT Brep.");
    }

    // The looks come first: a texture needs coordinates.
    JtVec<int> faces;
    // A null brep gets through the next steps with an empty face list and is refused together with
    // a failed mesh.
    const bool listed = brep && brep->indexedFaceList(faces);
    const std::vector<int> bucketOfGroup =
        bucketsOfXTFaces(faces, buckets, part && !_VorPart::cast(part)->xtBodies().empty());
    const auto lookOf = [&](int bucket) -> const AttributeBucket& {
        return static_cast<const AttributeBucket&>(*items(buckets)[bucket]);
    };
    // One bucket with a texture image is enough to ask for coordinates on the whole mesh, as all
    // faces are meshed together.
    limits.textureCoordinates = generateTexCoords || std::ranges::any_of(bucketOfGroup, [&](int bucket) {
                                    return lookOf(bucket).hasAttribOfType(VorEntity::VorTEXIMAGE);
                                });

    Jt::SharedPtr<JtTriStripSet> whole;
    JtXTBrep::XtBrepTessError failures;
    // Group numbers are used as indices into bucketOfGroup, so a mesh with more groups than faces
    // cannot be assigned. Fewer groups are accepted.
    if (!listed || !tessellate(*brep, limits, whole, failures) ||
        whole->topoMesh()->numFaceGroups() > faces.size()) {
        post(VorInfo::VorERROR, tessellationHeading, "Error tessellating XT Brep", lineEnd);
        return record("Error tessellating XT Brep.");
    }
    for (const auto& [face, state] : failures) {
        const std::string text = lost.textOf(face, nameOf(face, faces), hasSurface(face));
        // An empty text means that there is nothing to report for this face.
        if (text.empty()) continue;
        post(VorInfo::VorWARN, tessellationHeading, text, "\n");
        // Made only when a face is to be reported and the caller gave no list. The reference
        // belongs to the caller.
        if (!faults) (faults = new _VorEntityList)->ref();
        faults->append(_createXTSingleEntityFault(state, toVorString(text), findByKernelTag(face)));
    }

    const Jt::SharedPtr<JtTopoMesh> source = whole->topoMesh();
    if (scale != 1) toPartUnits(*source->vtxRecPool(), scale);
    const std::span<const Jt::FaceGroup> groups = source->faceGroups();
    // The mesh can be handed over undivided only if each face has its group and all share a
    // bucket. Equal sizes, with groups not empty, also make bucketOfGroup[0] valid.
    if (!groups.empty() && groups.size() == bucketOfGroup.size() &&
        std::ranges::count(bucketOfGroup, bucketOfGroup[0]) == std::ssize(bucketOfGroup)) {
        dressAsXTFaces(*whole, lookOf(bucketOfGroup[0])); // all faces look alike
        sets.push_back(whole);
        return 1;
    }
    // Sized after the looks were found, since that can add buckets. A slot stays null until a
    // group needs it, so unused buckets yield no empty set.
    std::vector<Jt::SharedPtr<JtTopoMesh>> targets(std::size_t(buckets.length()));
    for (const Jt::FaceGroup& group : groups) {
        const int bucket = bucketOfGroup[group.number];
        Jt::SharedPtr<JtTopoMesh>& target = targets[std::size_t(bucket)];
        // Sets appear in the order in which their buckets are first met: groups in buckets 2, 0, 2
        // give a set for 2 and then one for 0.
        if (!target) {
            JtTriStripSet& set = *sets.emplace_back(Jt::make<JtTriStripSet>(source->bindings()));
            dressAsXTFaces(set, lookOf(bucket));
            (target = set.topoMesh())->setVtxRecPool(source->vtxRecPool());
        }
        if (!target->addPrimitives(group.number, *source, group.firstPrim, source->numPrims(group.number))) {
            post(VorInfo::VorERROR, tessellationHeading, "Unable to create target tri-strip sets\n");
            // The caller must not get a part of the mesh that looks like the whole.
            sets.clear();
            return record("Unable to create target tri-strip sets.");
        }
    }
    return 1;
}
