/*
 * Ties faces of a B-rep or of kernel bodies to the triangle strips that show them, one group to a
 * face, and can rebuild the strip sets of a part so that their face groups are numbered like its
 * faces. The builders list the faces and make the groups; attach then lets these gather their
 * strips and takes in those it can. byFace and byStrip mirror the list of groups, so groups must
 * come and go through add and remove. applyAssociations comes after a builder, as it needs groups
 * whose faces are the part's.
 */
#include <quill/shapes/association/_VorTessAssociation.h>

#include <quill/brep/VorBrep.h>
#include <quill/brep/VorFace.h>
#include <quill/brep/VorRegion.h>
#include <quill/brep/VorShell.h>
#include <quill/core/Indexed.h>
#include <quill/core/LateLoad.h>
#include <quill/core/VorDebug.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/session/XTCall.h>

#include <algorithm>
#include <string>

using namespace quill;

namespace {

using Face = _VorTessGroup::Face;
using Faces = std::vector<Face>; // in the order of their face groups; an empty one keeps its place

bool tracing() { return _VorDebug::testOption(_VorDebug::VorTESS_ASSOCIATION, 1); }

void banner(const char* method, const char* title) {
    const std::string rule = std::string(79, '_') + "\n";
    if (tracing())
        post(VorInfo::VorMESSAGE, rule, "_VorTessAssociation::", method, " -- Building ", title, "...\n",
             rule);
}

// The place of a face in this walk through regions, shells and faces becomes its face group
// number. build and numberByFaces both count this way, so a change of order here changes which
// strips a face gets.
Faces facesOf(VorBrep& brep) {
    Faces faces;
    VorRegion* region = nullptr;
    VorShell* shell = nullptr;
    for (int r = 0; r < brep.numChildren(VorEntity::VorREGION) && brep.getChild(region, r); ++r)
        for (int s = 0; s < region->numChildren() && region->getChild(shell, s); ++s)
            for (int f = 0; f < shell->numChildren(); ++f)
                if (VorFace* face = nullptr; shell->getChild(face, f)) faces.emplace_back(face, 0);
    return faces;
}

// A kernel face is known by its tag, with no entity beside it. The list is empty when the bodies
// can't be appended, and `scale` is asked for only by a caller that passes it.
Faces facesOf(const JtVec<int>& kernelBodies, double* scale = nullptr) {
    const auto brep = Jt::make<JtXTBrep>();
    JtVec<int> tags;
    if (brep->appendXtPart(kernelBodies)) brep->indexedFaceList(tags);
    if (scale) VorXT::getXTScale(brep.get(), *scale);
    Faces faces;
    for (const int tag : tags) faces.emplace_back(nullptr, tag);
    return faces;
}

// The kernel bodies of all objects are put together first, so the face numbers run on from one
// body to the next. A null entry or one of another type is passed over.
template <class Bodies> Faces facesOfObjects(const Bodies& bodies) {
    JtVec<int> all, own;
    for (VorEntity* body : bodies)
        if (int error = 0; body && body->isOfType(VorEntity::VorXTBODY) &&
                           quill::impl(*static_cast<VorXTBody*>(body))._getKernelBodies(own, error))
            all.insert(all.end(), own.begin(), own.end());
    Faces faces = facesOf(all);
    // From here on a face is known by its entity and no longer by its tag, so look-ups must use
    // the entity too.
    for (Face& face : faces) face = {findByKernelTag(face.second), 0};
    return faces;
}

// A face's place in the list is its group's number: from a face, an empty one and another face
// come groups 0 and 2. Answers 1 even if no group finds a strip, so callers check for an empty
// list of faces themselves where that matters.
int build(VorTessAssociation& self, const Faces& faces, const VorEntityList& sets, double scale = 1) {
    _VorTessGroup::Groups groups;
    std::set<unsigned> numbers;
    for (unsigned number = 0; number < faces.size(); ++number) {
        if (faces[number] == Face()) continue;
        _VorTessGroup& group = *(groups[number] = new _VorTessGroup);
        group.takeFace(faces[number]);
        group._setFaceGroupId(number);
        group._setUnitScale(scale);
        if (tracing()) numbers.insert(number);
    }
    if (tracing())
        _VorTessGroup::trace(
            "---- per-face processing ------------------------------------------------------", numbers);
    // The groups exist already, one for each face that isn't empty, so attach is told not to
    // create others.
    impl(self).attach(groups, sets, false);
    return 1;
}

// `key` holds an entity or a kernel tag, with the other half empty. A null face makes an empty
// key, which add never enters, so the answer is then no group and 0.
template <class T> int findGroup(const VorTessAssociation& self, T face, Face key, VorTessGroup*& outGrp) {
    XTCall call(self, "getGroupByFace", given("face", face), answered("outGrp", outGrp));
    outGrp = impl(self).groupOf(key);
    return call.status(outGrp != nullptr);
}

} // namespace

// Takes the groups out one by one so that those still held elsewhere don't keep a parent that is
// gone.
_VorTessAssociation::~_VorTessAssociation() { remove(0, groups.size()); }

_VorTessGroup* _VorTessAssociation::groupOf(Face face) const {
    const auto found = byFace.find(face);
    return found == byFace.end() ? nullptr : found->second;
}

// A group may have one parent, and a face or a strip one group. Groups without a face don't shut
// each other out, because add keeps them out of byFace.
bool _VorTessAssociation::canAdd(const _VorTessGroup& group) const {
    return !group.parent() && !groupOf(group.face()) &&
           std::ranges::none_of(group.strips(),
                                [&](unsigned strip) { return byStrip.contains({group.set(), strip}); });
}

// Refuses only a group without strips. Call canAdd first: emplace keeps an older entry, so a
// second group for the same face or strip would be in the list but not be found.
bool _VorTessAssociation::add(_VorTessGroup& group) {
    if (group.strips().empty()) return false;
    groups.push_back(&group);
    if (group.face() != Face()) byFace.emplace(group.face(), &group);
    for (const unsigned strip : group.strips()) byStrip.emplace(std::pair(group.set(), strip), &group);
    group._setParent(this);
    return true;
}

// `first` stays the same, since the following groups move up as each is taken. The caller must see
// that first + count doesn't pass the end.
void _VorTessAssociation::remove(std::size_t first, std::size_t count) {
    // Holds the groups until the end, so that each is still there while its face and strips are
    // looked up for the erasing.
    std::vector<VorEntityPtr<_VorTessGroup>> gone;
    while (count-- > 0) {
        _VorTessGroup* const group = gone.emplace_back(groups.take(first));
        byFace.erase(group->face());
        for (const unsigned strip : group->strips()) byStrip.erase({group->set(), strip});
        group->_setParent(nullptr);
    }
}

// The groups gather strips from all sets before any is added, because add enters the strips that a
// group has at that moment. A group that ends up with none, or whose face already has a group, is
// left out.
void _VorTessAssociation::attach(_VorTessGroup::Groups& byFaceGroup, const VorEntityList& sets, bool create) {
    for (VorEntity* set : items(sets))
        if (set && set->isOfType(VorTRISTRIPSET))
            _VorTessGroup::buildTessGroups(static_cast<VorTriStripSet*>(set), byFaceGroup, create);
    for (const auto& [number, group] : byFaceGroup)
        if (canAdd(*group)) add(*group);
}

// Gives every group the face group number it is to have in the part, or nothing when the part's
// faces don't match the groups. A part with neither B-rep nor kernel bodies has its groups
// numbered from 0 in list order.
std::optional<_VorTessAssociation::Numbers> _VorTessAssociation::numberByFaces(VorPart& given) const {
    _VorPart& part = *_VorPart::cast(&given);
    const auto hasGroup = [&](const Face& face) { return groupOf(face) != nullptr; };
    Faces faces;
    if (VorBrep* brep = nullptr; given.getBrep(brep) && brep) {
        faces = facesOf(*brep);
        // For a B-rep it is enough that the last face has a group, while for kernel bodies every
        // face needs one. A B-rep face without a group leaves its number unused.
        if (faces.empty() || !hasGroup(faces.back())) return {};
    } else if (int count = 0; given.numXtBodies(count) && count) {
        // The keys must be of the kind the groups were built with: tags if the part holds bare
        // kernel bodies, entities if it holds body objects.
        faces = part.xtBodies().empty() ? facesOf(part.xtBodyTags()) : facesOfObjects(part.xtBodies());
        if (faces.empty() || !std::ranges::all_of(faces, hasGroup)) return {};
    }
    Numbers numbers;
    for (unsigned number = 0; number < faces.size(); ++number)
        if (hasGroup(faces[number])) numbers.emplace(groupOf(faces[number]), number);
    auto next = unsigned(faces.size()); // for those whose face is not the part's
    // With 4 faces of which the third has no group, the groups get 0, 1 and 3, and two groups of
    // other faces get 4 and 5. One that is numbered already isn't inserted again, and `next`
    // stays.
    for (const _VorTessGroup* group : groups) next += numbers.emplace(group, next).second;
    return numbers;
}

// `own` must be sorted by number and hold the groups of this set. The new mesh shares the vertex
// records of the old one and gets the strips group by group; a strip that no group owns isn't
// carried over.
bool _VorTessAssociation::rebuild(VorTriStripSet& set, const std::vector<_VorTessGroup*>& own,
                                  const Numbers& numbers) {
    _VorShape& shape = *_VorShape::cast(&set);
    const Jt::SharedPtr<JtTopoMesh> source = shape.topoMesh();
    if (!source) return false;
    const Jt::SharedPtr<JtTopoMesh> target = Jt::make<JtTriStripSet>(source->bindings())->topoMesh();
    if (!target->setVtxRecPool(source->vtxRecPool())) return false;
    for (const _VorTessGroup* group : own)
        for (const unsigned strip : group->strips())
            if (!target->addPrimitives(numbers.at(group), *source, strip, 1)) return false;
    // The new mesh goes into a copy of the set's core. The strip numbers change only after init
    // has taken that copy, so an earlier failure leaves byStrip as it was.
    const auto core = Jt::make<JtTriStripSet>(static_cast<const JtTriStripSet&>(*shape.getJtShape()));
    if (!core->setTopoMesh(target) || !shape.init(core.get())) return false;

    // All old keys go before a new one is entered. If one group moves from strip 3 to 0 and the
    // next from 0 to 1, erasing the second's old key later would take away the first's new one.
    for (const _VorTessGroup* group : own)
        for (const unsigned strip : group->strips()) byStrip.erase({&set, strip});
    for (_VorTessGroup* group : own) {
        // The strips of a group now lie in a row from the start of its face group, so the number
        // and that start are enough to renumber them.
        group->moveTo(numbers.at(group), target->faceGroupStart(numbers.at(group)));
        for (const unsigned strip : group->strips()) byStrip.emplace(std::pair(&set, strip), group);
    }
    return true;
}

// Without faces to go by, the groups are created from the sets themselves. Answers 1 even if none
// came of it.
int VorTessAssociation::buildAssociations(VorEntityList* tsSetList) {
    XTCall call(*this, "buildAssociations", given("tsSetList", tsSetList));
    if (!tsSetList) return call.status(0);
    banner("buildAssociations", "assocations without B-rep");
    _VorTessGroup::Groups groups;
    impl(*this).attach(groups, *tsSetList, true);
    return call.status(1);
}

int VorTessAssociation::buildAssociations(MB_BODY_t* mbBodyList, int nBodies, VorEntityList* tsSetList) {
    XTCall call(*this, "buildAssociations", given("mbBodyList", mbBodyList), given("nBodies", nBodies),
                given("tsSetList", tsSetList));
    if (!mbBodyList || nBodies < 1 || !tsSetList) return call.status(0);
    banner("buildAssociations", "MB_BODY_t assocations");
    double scale = 1;
    // facesOf also writes the scale, so it has to run before build passes that on to the groups.
    // It stays 1 if nothing is written.
    const Faces faces = facesOf(JtVec<int>(mbBodyList, mbBodyList + nBodies), &scale);
    return call.status(!faces.empty() && build(*this, faces, *tsSetList, scale));
}

int VorTessAssociation::buildAssociations(VorEntityList* xtBodyList, VorEntityList* tsSetList) {
    XTCall call(*this, "buildAssociations", given("xtBodyList", xtBodyList), given("tsSetList", tsSetList));
    if (!xtBodyList || !tsSetList) return call.status(0);
    banner("buildAssociations", "VorXTBody assocations");
    const Faces faces = facesOfObjects(items(*xtBodyList));
    return call.status(!faces.empty() && build(*this, faces, *tsSetList));
}

int VorTessAssociation::buildAssociations(VorBrep* brep, VorEntityList* tsSetList) {
    XTCall call(*this, "buildAssociations", given("brep", brep), given("tsSetList", tsSetList));
    if (!brep || !tsSetList) return call.status(0);
    banner("buildAssociations", "VorBrep assocations");
    // Unlike the builders for bodies, this answers 1 for a B-rep without faces.
    return call.status(build(*this, facesOf(*brep), *tsSetList));
}

int VorTessAssociation::applyAssociations(VorPart* part) {
    XTCall call(*this, "applyAssociations", given("part", part));
    if (!part) return call.status(0);
    // Shapes that load late must be there before the sets are collected.
    VorLateLoad::load(part, VorLateLoad::SHAPES);
    std::map<VorTriStripSet*, std::vector<_VorTessGroup*>> sets;
    for (const _VorPart::Level& level : _VorPart::cast(part)->polyShapes())
        for (VorEntity* shape : level)
            if (shape && shape->isOfType(VorTRISTRIPSET)) sets[static_cast<VorTriStripSet*>(shape)];
    if (sets.empty()) return call.status(0);
    banner("applyAssociations", "TriStripSets mapped to bodies");

    _VorTessAssociation& self = impl(*this);
    // Every group gets a number here, those of other faces too, so the at() in the sort below
    // can't fail.
    const auto numbers = self.numberByFaces(*part);
    if (!numbers || self.groups.empty()) return call.status(0);
    // Groups whose set isn't in this part are passed over, and a set that no group names stays as
    // it is.
    for (_VorTessGroup* group : self.groups)
        if (const auto set = sets.find(group->set()); set != sets.end()) set->second.push_back(group);
    for (auto& [set, own] : sets) {
        std::ranges::sort(own, {}, [&](const _VorTessGroup* group) { return numbers->at(group); });
        // A failure ends the work at once; sets rebuilt before it keep their new meshes.
        if (!own.empty() && !self.rebuild(*set, own, *numbers)) return call.status(0);
    }
    return call.status(1);
}

int VorTessAssociation::numTessGroups(int& c) const {
    XTCall call(*this, "numTessGroups", answered("c", c));
    c = int(impl(*this).groups.size());
    return call.status(1);
}

int VorTessAssociation::getTessGroup(int i, VorTessGroup*& outGrp) const {
    XTCall call(*this, "getTessGroup", given("i", i), answered("outGrp", outGrp));
    outGrp = entityAt(impl(*this).groups, i);
    return call.status(outGrp != nullptr);
}

int VorTessAssociation::findTessGroup(VorTessGroup* grp, int& i) const {
    XTCall call(*this, "findTessGroup", given("grp", grp), answered("i", i));
    i = impl(*this).groups.find(static_cast<_VorTessGroup*>(grp));
    return call.status(i >= 0);
}

// A count of -1 means all from `i` on, and one that is too large is cut down: of 5 groups, both -1
// and 10 at index 3 remove 2. A count of 0 is refused.
int VorTessAssociation::removeTessGroups(int i, int c) {
    XTCall call(*this, "removeTessGroups", given("i", i), given("c", c));
    const int size = int(impl(*this).groups.size());
    if (i < 0 || i >= size || c == 0 || c < -1) return call.status(0);
    impl(*this).remove(std::size_t(i), std::size_t(c == -1 ? size - i : std::min(c, size - i)));
    return call.status(1);
}

int VorTessAssociation::addTessGroup(VorTessGroup* grp) {
    XTCall call(*this, "addTessGroup", given("grp", grp));
    auto* group = static_cast<_VorTessGroup*>(grp);
    return call.status(group && impl(*this).canAdd(*group) && impl(*this).add(*group));
}

int VorTessAssociation::hasTessGroup(VorTessGroup* grp) const {
    XTCall call(*this, "hasTessGroup", given("grp", grp));
    // add and remove keep the parent in step with the list, so no search is needed.
    return call.status(grp && grp->parent() == this);
}

int VorTessAssociation::removeTessGroup(VorTessGroup* grp) {
    XTCall call(*this, "removeTessGroup", given("grp", grp));
    int index = -1;
    // The search must come first, as it sets the index. If it fails, nothing is removed.
    return call.status(findTessGroup(grp, index) && removeTessGroups(index, 1));
}

int VorTessAssociation::clear() {
    XTCall call(*this, "clear");
    impl(*this).remove(0, impl(*this).groups.size());
    return call.status(1);
}

int VorTessAssociation::shrink() {
    XTCall call(*this, "shrink");
    impl(*this).groups.shrink();
    return call.status(1);
}

int VorTessAssociation::getGroupByFace(MB_FACE_t face, VorTessGroup*& outGrp) const {
    return findGroup(*this, face, {nullptr, face}, outGrp);
}
int VorTessAssociation::getGroupByFace(VorXTFace* face, VorTessGroup*& outGrp) const {
    return findGroup(*this, face, {face, 0}, outGrp);
}
int VorTessAssociation::getGroupByFace(VorFace* face, VorTessGroup*& outGrp) const {
    return findGroup(*this, face, {face, 0}, outGrp);
}

// `setNum` is the number of a strip in the set. After applyAssociations it means the strip's new
// number, since rebuild enters the strips afresh.
int VorTessAssociation::getGroupByFace(VorTriStripSet* tsSet, int setNum, VorTessGroup*& outGrp) const {
    XTCall call(*this, "getGroupByFace", given("tsSet", tsSet), given("setNum", setNum),
                answered("outGrp", outGrp));
    const auto found = impl(*this).byStrip.find({tsSet, unsigned(setNum)});
    outGrp = found == impl(*this).byStrip.end() ? nullptr : found->second;
    return call.status(outGrp != nullptr);
}
