/*
 * Keeps the members of a reference set: parts, wires and reference geometry that belong to one
 * assembly, the context. The add methods go through addChecked, which tests type, place and
 * content before addMember stores the entry, while takeIn stores a part without these tests. The
 * set observes its context and the entity of each entry, so entries are attached when stored and
 * detached in removeAt. When a member is destroyed its entries go, and when the context is
 * destroyed the set itself goes. Reading by index loads the context's PMI first.
 */
#include <quill/hierarchy/references/_VorReferenceSet.h>

#include <quill/brep/VorBrep.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIEntity.h>
#include <quill/shapes/VorShape.h>

#include <algorithm>

using quill::Call;
using quill::post;

namespace {

// Being the model set has no flag of its own: it is this tag in _tags, which setIsModelSet adds or
// erases and isModel looks for.
const JtString modelTag = "Model";

} // namespace

_VorReferenceSet::_VorReferenceSet(VorAssembly& context, const JtString& name)
    : _VorObservingEntity(structure), _context(context), _name(name) {
    _VorHierarchy::cast(&_context)->attach(this);
}

// Goes through removeAt so that each member stops notifying this set; an entry dropped without it
// would leave its entity with a dead observer.
_VorReferenceSet::~_VorReferenceSet() {
    while (!_members.empty()) removeAt(_members.size() - 1);
    _VorHierarchy::cast(&_context)->detach(this);
}

// Only destruction matters here. After the manager's destroy() no member of this object may be
// touched, so nothing may be added behind that branch.
void _VorReferenceSet::notify(VorEntity* subject, int event) {
    if (event != destroyed) return;
    if (subject == &_context)
        _VorReferenceSetManager::instance()->destroy(this); // this set is gone now
    else
        remove(subject);
}

VorAssembly* _VorReferenceSet::node() const {
    Call call(this, className, "node");
    return call.result(&_context);
}

VorString _VorReferenceSet::name() const {
    Call call(this, className, "name");
    return call.result(quill::toVorString(_name));
}

// The tag is added only where the manager finds no model set for the same assembly. The status is
// 1 even when another set holds that place, so isModelSet is what tells the outcome.
int _VorReferenceSet::setIsModelSet(bool trueFalse) {
    Call call(this, className, "setIsModelSet");
    if (call) call.in("trueFalse", trueFalse);
    if (!trueFalse) {
        std::erase(_tags, modelTag);
        _VorReferenceSetManager::instance()->noteModelSet(*this);
        return call.status(1);
    }
    const _VorReferenceSet* model = _VorReferenceSetManager::instance()->findModelSet(&_context);
    if (!model)
        addTag(modelTag);
    else if (model != this)
        post(VorInfo::VorWARN, "VorReferenceSet::setIsModelSet( ).\n",
             "Unable to denote reference set as the 'Model' set.\n",
             "The context of this reference set already has a 'Model' set.\n");
    return call.status(1);
}

bool _VorReferenceSet::isModel() const {
    return std::find(_tags.begin(), _tags.end(), modelTag) != _tags.end();
}

int _VorReferenceSet::isModelSet() const {
    Call call(this, className, "isModelSet");
    return call.status(isModel());
}

// numMembers, member, find and the removal by index call this before they use _members, so that an
// index from one fits the list that the others see.
void _VorReferenceSet::readGeometry() const { VorLateLoad::load(&_context, VorLateLoad::PMI); }

int _VorReferenceSet::numMembers() const {
    Call call(this, className, "numMembers");
    readGeometry();
    return call.result(int(_members.size()));
}

int _VorReferenceSet::member(int index, VorPart*& part, DataHint& hint) const {
    Call call(this, className, "member");
    if (call) {
        call.in("index", index);
        call.out("part", part);
        call.out("hint", hint);
    }
    readGeometry();
    // The other overload checks the bounds and posts that warning. A wire is in bounds but has no
    // part, so it gets the warning below; both cases end with a null part, VorNOHINT and status 0.
    const bool isMember = member(index);
    part = isMember ? _members[std::size_t(index)].part : nullptr;
    if (isMember && !part)
        post(VorInfo::VorWARN, "VorReferenceSet::member( ).\n", "Member at index is not a part.\n");
    hint = part ? _members[std::size_t(index)].hint : VorNOHINT;
    return call.status(part != nullptr);
}

VorEntity* _VorReferenceSet::member(int index) const {
    Call call(this, className, "member");
    if (call) call.in("index", index);
    readGeometry();
    if (index >= 0 && std::size_t(index) < _members.size())
        return call.result<VorEntity*>(_members[std::size_t(index)].entity);
    post(VorInfo::VorWARN, "VorReferenceSet::member( ).\n", "Supplied index is out of bounds.\n");
    return call.result<VorEntity*>(nullptr);
}

int _VorReferenceSet::add(VorPart* part, DataHint dataset) {
    Call call(this, className, "add");
    if (call) {
        call.in("part", part);
        call.in("dataset", dataset);
    }
    return call.status(addChecked(part, dataset, false));
}

// With no hint given, a part's hint is derived from its content. Wires and reference geometry keep
// VorNOHINT.
int _VorReferenceSet::add(VorEntity* entity) {
    Call call(this, className, "add");
    if (call) call.in("entity", entity);
    return call.status(addChecked(entity, VorNOHINT, true));
}

namespace {

int refuseMember(const char* why) {
    post(VorInfo::VorWARN, "VorReferenceSet::add( ).\n", why);
    return 0;
}

int refuseContent(const char* why, const char* more = "") {
    post(VorInfo::VorWARN, "VorReferenceSet::add", "( )\n", why, more);
    return 0;
}

// Either mark is enough: a component while the option is on, or a SUBNODE property, whatever its
// value.
bool isSubnode(VorPart& part) {
    VorProperty* mark = nullptr;
    return (VorEnvironment::testOption(VorEnvironment::VorIS_COMPONENT_ENABLED, 1) && part.isComponent()) ||
           part.getProp("SUBNODE", mark);
}

// A member stands for one kind of data, and the part must hold just that. With `derive` the hint follows the
// content.
bool checkContent(VorPart& part, VorReferenceSet::DataHint& hint, bool derive) {
    VorLateLoad::beforeChange(&part); // it can't be told from an empty one before
    if (part.numPMI(VorEntity::VorPMIENTITY))
        return refuseContent("Supplied part has pmi content which is not expected.\n");
    if (!isSubnode(part)) return refuseContent("Supplied part is not a subnode.\n");

    int bodies = 0;
    part.numXtBodies(bodies);
    VorBrep* brep = nullptr;
    const bool wires = part.getBrep(brep) && brep->numChildren(VorEntity::VorWIRE);
    const bool precise = bodies || (brep && brep->numChildren(VorEntity::VorREGION));
    // Shapes are looked at in the first LOD only. One point set among them makes the whole part
    // count as points.
    const int shapes = part.numPolyLODs() ? part.numPolyShapes(0) : 0;
    bool points = false;
    for (int i = 0; i < shapes; ++i) {
        VorShape* shape = nullptr;
        points |= part.getPolyShape(shape, 0, i) && shape->isOfType(VorEntity::VorPOINTSET);
    }
    // Wires, precise geometry and points exclude each other: a brep with a region and a wire gives
    // 2 and is refused. With 0 kinds plain shapes still count, as lightweight; a part without
    // these too is empty and refused.
    if (const int kinds = wires + precise + points; kinds > 1 || (!kinds && !shapes))
        return refuseContent(
            "Supplied parts content did not match what is expected for a part in a reference set.\n",
            "Part should have brep or pointsets or wires.\n");
    const auto content = points    ? VorReferenceSet::VorPOINTSET
                         : wires   ? VorReferenceSet::VorWIREFRAME
                         : precise ? VorReferenceSet::VorNOHINT
                                   : VorReferenceSet::VorLIGHTWEIGHT;
    // Precise content keeps the hint it came with, which for a derived one is VorNOHINT and so
    // matches. The next line also accepts VorLIGHTWEIGHT for a precise part, while points and
    // wires need their exact hint.
    if (derive && !precise) hint = content;
    if (hint == content || (precise && hint == VorReferenceSet::VorLIGHTWEIGHT)) return true;
    return refuseContent("Supplied parts content did not match supplied hint.\n");
}

} // namespace

int _VorReferenceSet::addChecked(VorEntity* entity, DataHint hint, bool derive) {
    if (!entity) return refuseMember("Supplied entity is NULL unable to add it to the reference set.\n");
    const bool isPart = entity->isOfType(VorPART);
    if (!isPart && !entity->isOfType(VorWIRE) && !entity->isOfSubType(VorPMIREFERENCEGEOMETRY))
        return refuseMember("Supplied entity is not of expected type (Wire, Part or Reference Geometry).\n");
    if (!isInContext(*entity))
        return refuseMember("Supplied entity is not within the context of the reference set assembly.\n");
    // The order counts: checkContent may change `hint`, and addMember must store the changed one.
    // An entity outside the context never gets as far as the loading in checkContent.
    return (!isPart || checkContent(*static_cast<VorPart*>(entity), hint, derive)) && addMember(entity, hint);
}

// An entry that was only inherited gives way to the one added now, which goes to the end with its
// own hint. Otherwise an entity that is already a member gets a second entry.
int _VorReferenceSet::addMember(VorEntity* entity, DataHint hint) {
    _VorSubjectEntity* subject = _VorSubjectEntity::fromEntity(entity);
    if (!subject) return 0;
    if (const int known = _hasInherited ? _members.find(entity) : -1;
        known >= 0 && _members[std::size_t(known)].isInherited)
        removeAt(std::size_t(known));
    _members.push_back({entity, subject, dynamic_cast<VorPart*>(entity), hint, false});
    subject->attach(this);
    return 1;
}

// `next` takes over the hint of `old`, which must be a member at this time because its index is
// used directly. Nothing happens when `next` is a member already.
void _VorReferenceSet::takeIn(VorPart& next, const VorPart& old) {
    if (_members.contains(&next)) return;
    _hasInherited = true;
    _VorSubjectEntity* const subject = _VorSubjectEntity::fromEntity(&next);
    _members.push_back({&next, subject, &next, _members[std::size_t(_members.find(&old))].hint, true});
    subject->attach(this);
}

// A part is in the context when it, or an instance of it, is a direct child; deeper ones don't
// count. Reference geometry must be owned by the context node, and for a wire one of the parts
// that have it must be here.
bool _VorReferenceSet::isInContext(VorEntity& entity) const {
    const auto isChild = [this](const _VorHierarchy* node) { return node->parentNode() == &_context; };
    const auto& children = static_cast<const _VorAssembly&>(_context).children();
    const auto isHere = [&](const VorHierarchy* part) {
        const _VorHierarchy* block = _VorHierarchy::cast(part);
        const auto& instances = block->units()->instances();
        if (isChild(block)) return true;
        // Both searches give the same answer, so the shorter list is walked: with 500 instances
        // and 4 children, the children.
        if (instances.size() <= std::size_t(children.size())) return std::ranges::any_of(instances, isChild);
        return std::ranges::any_of(children, [=](const VorEntity* child) {
            const _VorInstance* instance = _VorInstance::cast(static_cast<const VorHierarchy*>(child));
            return instance && instance->originalNode() == part;
        });
    };
    if (const auto* part = dynamic_cast<const VorPart*>(&entity)) return isHere(part);
    if (const auto* pmi = dynamic_cast<const VorPMIEntity*>(&entity))
        return quill::pmi::pmiOwnerNode(pmi) == &_context;
    return std::ranges::any_of(quill::partsWith(entity), isHere);
}

// Undoes the one attach that came with the entry, so attach and detach stay in balance for an
// entity with several entries.
void _VorReferenceSet::removeAt(std::size_t index) { _members.take(index).subject->detach(this); }

// An entity can have several entries, so this goes on until none is found.
void _VorReferenceSet::letGo(const VorEntity& entity) {
    for (int last; (last = _members.findLast(&entity)) >= 0;) removeAt(std::size_t(last));
}

int _VorReferenceSet::remove(int index, int number) {
    Call call(this, className, "remove");
    if (call) {
        call.in("index", index);
        call.in("number", number);
    }
    readGeometry();
    const char* const heading = "VorReferenceSet::remove( ).\n";
    const int size = int(_members.size());
    if (index < 0 || index >= size) {
        post(VorInfo::VorWARN, heading, "Supplied index is out of bounds.\n");
        return call.status(0);
    }
    if (number == 0) {
        post(VorInfo::VorWARN, heading, "Supplied number is 0.\n");
        return call.status(1);
    }
    // Compared this way round because index + number could overflow. Nothing is removed when the
    // range is too long.
    if (number > size - index) {
        post(VorInfo::VorWARN, heading, "Supplied removal range is to large.\n");
        return call.status(0);
    }
    // A negative number means up to the end. It runs backwards so that the indexes still to come
    // stay valid: 2 from index 1 removes 2, then 1.
    for (int i = number < 0 ? size : index + number; --i >= index;) removeAt(std::size_t(i));
    return call.status(1);
}

int _VorReferenceSet::remove(VorEntity* entity) {
    Call call(this, className, "remove");
    if (call) call.in("entity", entity);
    const char* const heading = "VorReferenceSet::remove( ).\n";
    if (!entity) {
        post(VorInfo::VorWARN, heading,
             "Supplied entity is NULL unable to remove it from the reference set.\n");
        return call.status(0);
    }
    // letGo doesn't tell whether it found anything, so membership is asked first.
    if (_members.contains(entity)) {
        letGo(*entity);
        return call.status(1);
    }
    post(VorInfo::VorWARN, heading, "Supplied entity is not an existing member of the reference set.\n");
    return call.status(0);
}

int _VorReferenceSet::find(VorEntity* entity) const {
    Call call(this, className, "find");
    if (call) call.in("entity", entity);
    readGeometry();
    if (!entity)
        post(VorInfo::VorWARN, "VorReferenceSet::find( ).\n",
             "Supplied entity was NULL, unable to locate NULL entity.\n");
    return call.result(_members.find(entity));
}
