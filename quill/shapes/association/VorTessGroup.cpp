/*
 * Ties strips of a tri-strip set to a face, and builds such groups from the face groups of a mesh.
 * The set has to come first: strip numbers are checked against it, and giving a set drops the
 * numbers held so far. The public setters change a group only while it has no parent; later they
 * post an error and return 0, whereas takeFace and moveTo work without that check. buildGroupList
 * runs buildTessGroups over the tri-strip sets with one shared map by face group id, then lists
 * the groups from that map.
 */
#include <quill/shapes/association/_VorTessGroup.h>

#include <quill/brep/VorFace.h>
#include <quill/core/Message.h>
#include <quill/core/VorDebug.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/journal/Call.h>
#include <quill/shapes/VorTessAssociation.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/xt/VorXTFace.h>

#include <algorithm>
#include <numeric>
#include <set>
#include <sstream>

using namespace quill;

// What an association holds stays as it is.
static bool isFree(const VorTessAssociation* parent, const char* heading, const char* what,
                   const char* until) {
    // Posts but doesn't end the caller, which goes on to its other checks. A null set given to a
    // group with a parent thus posts two errors before the single return of 0.
    if (parent) post(VorInfo::VorERROR, heading, what, until);
    return !parent;
}
static const char* const whileFree = " after the VorTessGroup is added to VorTessAssociation instance.\n";

VorTessAssociation* _VorTessGroup::parent() const { return Call(this, className, "parent").result(_parent); }

int _VorTessGroup::getTriStripSet(VorTriStripSet*& outTSSet) const {
    Call call(this, className, "getTriStripSet");
    if (call) call.out("outTSSet", outTSSet);
    outTSSet = _set.get();
    return call.status(1);
}

int _VorTessGroup::setTriStripSet(VorTriStripSet* tsset) {
    Call call(this, className, "setTriStripSet");
    if (call) call.in("tsset", tsset);
    const char* const heading = "VorTessGroup::setTriStripSet()\n";
    const bool free = isFree(_parent, heading, "Unable add TriStripSet to VorTessGroup",
                             " after the VorTessGroup is added to  VorTessAssociation instance.\n");
    if (!tsset) post(VorInfo::VorERROR, heading, "TriStripSet should be non NULL.\n");
    if (!free || !tsset) return call.status(0);
    // Strip numbers are indices into the old set and mean nothing in another one. They go even
    // when the same set is given again.
    _setNums.clear();
    // Counts replacements only: the first set of a group adds 0, a later one adds 1.
    setChanges += bool(_set);
    _set = tsset;
    return call.status(1);
}

int _VorTessGroup::getNumSets(int& numSets) const {
    Call call(this, className, "getNumSets");
    if (call) call.out("numSets", numSets);
    numSets = int(_setNums.size());
    return call.status(1);
}

int _VorTessGroup::getSetNum(int i, int& setNum) const {
    Call call(this, className, "getSetNum");
    if (call) {
        call.in("i", i);
        call.out("setNum", setNum);
    }
    const bool found = i >= 0 && std::size_t(i) < _setNums.size();
    // With strips {2, 5}, index 1 gives 5 with status 1, and index 2 gives -1 with status 0.
    setNum = found ? int(_setNums[i]) : -1;
    return call.status(found);
}

int _VorTessGroup::addSetNum(int setNum) {
    Call call(this, className, "addSetNum");
    if (call) call.in("setNum", setNum);
    const char* const heading = "VorTessGroup::addSetNum()\n";
    const bool free = isFree(_parent, heading, "Unable add set number to VorTessGroup", whileFree);
    if (!_set) {
        post(VorInfo::VorERROR, heading, "The tri-strip set from which we are adding the setNum",
             " must already be added to this tessGroup instance.\n");
        return call.status(0);
    }
    const int count = _set->numOfSets();
    if (setNum < 0 || setNum >= count) {
        post(VorInfo::VorERROR, heading, "Provided setNum value ('", setNum, "') is out of range.\n",
             "Valid values for the assigned VorTriStripSet are [0,", count - 1, "].\n");
        return call.status(0);
    }
    // A number that is there already gives 0 without a message. For a group with a parent, insert
    // isn't reached, and isFree has posted the error.
    return call.status(free && insert(unsigned(setNum)));
}

// Keeps _setNums increasing and free of duplicates, which equals relies on. With {2, 5, 9}, 7 goes
// in before the 9, while 5 is found in place and gives false. The range is up to the caller.
bool _VorTessGroup::insert(unsigned setNum) {
    const auto place = std::ranges::lower_bound(_setNums, setNum);
    if (place != _setNums.end() && *place == setNum) return false;
    _setNums.insert(place, setNum);
    return true;
}

int _VorTessGroup::hasFace() const { return Call(this, className, "hasFace").status(_faceType != tFaceNone); }

int _VorTessGroup::getFaceType(FaceType& outType) const {
    Call call(this, className, "getFaceType");
    if (call) call.out("outType", outType);
    outType = _faceType;
    return call.status(1);
}

int _VorTessGroup::getFace(MB_FACE_t& outFace) const {
    Call call(this, className, "getFace");
    if (call) call.out("outFace", outFace);
    // This is 0 when the face is an object, because setFace pairs an object with tag 0.
    outFace = _kernelFace;
    return call.status(_faceType == tFaceMBFace);
}

template <class T> int _VorTessGroup::giveFace(FaceType type, T*& outFace) const {
    Call call(this, className, "getFace");
    if (call) call.out("outFace", outFace);
    // The cast relies on _faceType alone, so the type and _face may only change together, as they
    // do in takeFace. A face of another type gives null and status 0.
    outFace = _faceType == type ? static_cast<T*>(_face.get()) : nullptr;
    return call.status(outFace != nullptr);
}

int _VorTessGroup::getFace(VorXTFace*& outFace) const { return giveFace(tFaceVorXTFace, outFace); }
int _VorTessGroup::getFace(VorFace*& outFace) const { return giveFace(tFaceVorFace, outFace); }

template <class T> int _VorTessGroup::changeFace(T given, Face newFace) {
    Call call(this, className, "setFace");
    if (call) call.in("face", given);
    const char* const heading = "VorTessGroup::setFace()\n";
    const bool free = isFree(_parent, heading, "Unable set face on VorTessGroup", whileFree);
    if (!given) post(VorInfo::VorERROR, heading, "Face should be non NULL.\n");
    // Giving a group the face it already has changes nothing and returns 0, with no message.
    if (!free || !given || newFace == face()) return call.status(0);
    takeFace(newFace);
    return call.status(1);
}

// A face is a pair with one half in use: a kernel face has a null object, an object has tag 0.
// That lets one comparison of pairs serve both kinds.
int _VorTessGroup::setFace(MB_FACE_t face) { return changeFace(face, {nullptr, face}); }
int _VorTessGroup::setFace(VorXTFace* face) { return changeFace(face, {face, 0}); }
int _VorTessGroup::setFace(VorFace* face) { return changeFace(face, {face, 0}); }

// Sets the face without looking at the parent. The pair has to name a face: one with no object is
// taken for a kernel face even if its tag is 0, and hasFace would then say yes.
void _VorTessGroup::takeFace(Face face) {
    _face = face.first;
    _kernelFace = face.second;
    _faceType = !_face ? tFaceMBFace : _face->isOfType(VorXTFACE) ? tFaceVorXTFace : tFaceVorFace;
}

// Numbers the strips anew as one run, keeping their count: three strips with firstStrip 10 become
// 10, 11, 12. The rebuilt set must therefore hold the strips of this group one after another.
void _VorTessGroup::moveTo(unsigned faceGroupId, unsigned firstStrip) {
    _faceGroupId = faceGroupId;
    std::iota(_setNums.begin(), _setNums.end(), firstStrip);
}

int _VorTessGroup::_setUnitScale(double scale) {
    // Written as a negation so that NaN is turned away along with zero and negative scales.
    if (!(scale > 0)) return 0;
    _unitScale = scale;
    return 1;
}

// Comparing and building groups

bool _VorTessGroup::equals(const _VorTessGroup& other) const {
    // Sets and face objects are compared by identity, not by content. The order in which strips
    // were added has no effect, since both lists are sorted. Parent and unit scale are left out.
    return this == &other || (_set.get() == other._set.get() && _faceGroupId == other._faceGroupId &&
                              _setNums == other._setNums && face() == other.face());
}

bool VorTessGroup::operator==(const VorTessGroup& grp) const {
    Call call(this, className, "operator==");
    if (call) call.in("grp", grp);
    return call.result(
        static_cast<const _VorTessGroup*>(this)->equals(static_cast<const _VorTessGroup&>(grp)));
}

// The ids of the groups that a step touched, 16 a line.
void _VorTessGroup::trace(const char* title, const std::set<unsigned>& ids) {
    std::ostringstream text;
    text << title;
    int n = 0;
    for (unsigned id : ids) text << (n++ % 16 ? " " : "\n\t") << id;
    post(VorInfo::VorMESSAGE, text.str(), "\n");
}

// A return of 0 undoes nothing: groups made and strips given out before the failure stay in the
// map.
int _VorTessGroup::buildTessGroups(VorTriStripSet* set, Groups& groups, bool create) {
    const _VorShape* shape = _VorShape::cast(set);
    const Jt::SharedPtr<const JtTopoMesh> mesh = shape ? shape->topoMesh() : nullptr;
    if (!mesh) return 0;

    const bool tracing = _VorDebug::testOption(_VorDebug::VorTESS_ASSOCIATION, 1);
    std::set<unsigned> touched;
    const unsigned count = mesh->numPrims();
    for (unsigned p = 0; p < count; ++p) {
        const auto facet = mesh->firstFacetOnPrim(p);
        if (!facet.valid()) continue; // an empty strip
        // The first facet speaks for the whole strip, so a strip belongs to one face group.
        const unsigned id = facet.group;
        // With create, a new id gets a null entry that is filled just below, and an existing group
        // is kept. Without it, strips of unknown face groups are passed over.
        const auto found = create ? groups.try_emplace(id).first : groups.find(id);
        if (found == groups.end()) continue;

        auto& group = found->second;
        if (!group) {
            group = new _VorTessGroup;
            group->_faceGroupId = id;
        }
        if (!group->_set) group->setTriStripSet(set);
        // Also reached by a group that has a parent but no set: setTriStripSet refuses it, so its
        // set is still null here.
        if (group->_set.get() != set) {
            post(VorInfo::VorERROR, "VorTessGroup::buildTessGroups()\n",
                 "Unable to create VorTessGroup for multiple", " VorTriStripSets.\n",
                 "Files authored in a JT format prior to v9", " may exhibit this behavior.\n", "Aborting.\n");
            return 0;
        }
        // A group with a parent keeps its strips as they are. For the others, going over the same
        // set twice adds nothing, since insert drops duplicates.
        if (!group->_parent) group->insert(p);
        if (tracing) touched.insert(id);
    }
    if (tracing)
        trace("---- per-prim processing ------------------------------------------------------", touched);
    return 1;
}

int VorTessGroup::buildGroupList(VorEntityList* tsSetList, VorEntityList*& outGrpList) {
    Call call(className, "buildGroupList");
    if (call) {
        call.in("tsSetList", tsSetList);
        call.out("outGrpList", outGrpList);
    }
    outGrpList = nullptr;
    if (!tsSetList || tsSetList->length() == 0) {
        post(VorInfo::VorWARN, "VorTessGroup::buildGroupList -- tsSetList must not be NULL!\n");
        return call.status(0);
    }
    // One map serves all the sets, so a face group id that occurs in two of them makes the whole
    // call fail.
    _VorTessGroup::Groups groups;
    for (VorEntity* entity : items(*tsSetList)) {
        if (!entity || !entity->isOfType(VorEntity::VorTRISTRIPSET)) continue;
        if (!_VorTessGroup::buildTessGroups(static_cast<VorTriStripSet*>(entity), groups, true)) {
            post(VorInfo::VorWARN,
                 "VorTessGroup::buildGroupList -- Topomesh face-group processing failed!\n");
            return call.status(0);
        }
    }
    auto* list = new _VorEntityList(int(groups.size()));
    // The map is sorted, so the list runs by increasing face group id. It is empty, with status 1,
    // when the input held no tri-strip sets.
    for (auto& [id, group] : groups) list->append(group.get());
    outGrpList = list;
    return call.status(1);
}
