/*
 * Files the member objects of an entity, nested ones included, in one map on that entity, sorted
 * by the key tree and the rest of the path at which each lies. A member holds no values: it knows
 * its owner and place, works out its keys from them and passes requests on to the owner. Getting a
 * member returns the filed object or makes one if the table has its key, while adding one also
 * writes that key. When paths leave the table, followRemoval destroys the objects that stood for
 * them.
 */
#include <quill/core/Message.h>
#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>

using namespace quill;
using namespace quill::pmi;
using TypeID = VorEntity::TypeID;

// An entity knows all its member objects by their places, however deep they lie. Those in an item stay with
// it when it moves.

namespace {

// An outline may exist through these keys alone, without a key at its own path, so they serve both
// to detect it and to remove it.
constexpr const char* flatProperties[] = {"type",       "colour",           "style",           "thickness",
                                          "width.name", "width.pixelWidth", "width.meterWidth"};

} // namespace

VorPMIMember::VorPMIMember() : _impl(new _VorPMIMemberImpl) {}
VorPMIMember::~VorPMIMember() { delete _impl; }

VorPMIMember* _VorPMIGenericImpl::newChildMember(TypeID type, const JtString& path, bool flat) {
    std::unique_ptr<VorPMIMember, Destroy> object(createPMIMember(type));
    if (!object) return nullptr;
    _VorPMIMemberImpl& member = *object->getImpl();
    member._owner = this;
    member._place = tree().makePlace(path);
    member._flatKeys = flat;
    _hadMembers = true;
    // The object is on the heap, so the returned pointer stays good when the vector grows. It dies
    // in followRemoval.
    return _members[member._place.tree]
        .emplace_back(Member{member._place.tail, type, std::move(object)})
        .object.get();
}

VorPMIMember* _VorPMIGenericImpl::addChildMember(TypeID type, const JtString& name, int index, bool flat,
                                                 int visibility) {
    const JtString path = itemKey(name, index);
    VorPMIMember* member = name.empty() ? nullptr : newChildMember(type, path, flat);
    const bool isDisplayArea = type == VorEntity::VorPMIDISPLAYAREAGEOMETRYGROUP;
    // The empty value at the path marks the member as present, which getChildMember checks before
    // it makes an object. Nothing is written when no object could be made.
    if (member) setProperty(path, {}, {visibility, isDisplayArea ? displayAreaFlag : 0});
    return member;
}

VorPMIMember* _VorPMIGenericImpl::getChildMember(TypeID type, const JtString& name, int index, bool flat) {
    if (name.empty()) return nullptr;
    const JtString path = itemKey(name, index);
    const Place place = tree().findPlace(path);
    if (const auto known = _members.find(place.tree); known != _members.end())
        for (const Member& member : known->second)
            if (member.type == type && member.tail == place.tail) return member.object.get();
    const auto isThere = [&](const char* property) { return hasKey(legacyFlatKey(path, property)); };
    const bool isOlderOutline = flat && type == VorEntity::VorPMIANNOTATIONOUTLINE;
    // With no key at the path there is no member, except for a flat outline, where one of the
    // seven flat properties is enough.
    if (!hasKey(path) && !(isOlderOutline && std::ranges::any_of(flatProperties, isThere))) return nullptr;
    return newChildMember(type, path, flat);
}

int _VorPMIGenericImpl::unsetChildMember(TypeID type, const JtString& name, int index, bool flat) {
    if (name.empty()) return 0;
    // This may make an object just to learn whether it has flat keys. Those are removed first,
    // because removePath can destroy the member.
    const VorPMIMember* member = getChildMember(type, name, index, flat);
    if (!member) return 1;
    const JtString path = itemKey(name, index);
    if (member->getImpl()->hasFlatKeys())
        for (const char* property : flatProperties) removeKey(legacyFlatKey(path, property));
    return removePath(path);
}

// Reports the members that have an object by now. One that is only a key in the table is not
// listed until getChildMember has made it.
std::vector<JtString> _VorPMIGenericImpl::memberPaths(TypeID type) const {
    std::vector<JtString> paths;
    for (const auto& [tree, members] : _members)
        for (const Member& member : members)
            if (member.type == type) paths.push_back(KeyTree::pathOf({tree, member.tail}));
    return paths;
}

void _VorPMIGenericImpl::followRemoval(const Place& place) {
    const auto known = _members.find(place.tree);
    if (known == _members.end()) return;
    std::erase_if(known->second, [&](const Member& member) {
        // An empty tail stands for the whole tree. Otherwise the dot keeps neighbours apart:
        // removing "A" also drops "A.B" but leaves "AB".
        return place.tail.empty() || member.tail == place.tail || beginsWith(member.tail, place.tail + ".");
    });
    if (known->second.empty()) _members.erase(known);
}

// Members of members

JtString _VorPMIMemberImpl::keyPath() const { return _owner ? KeyTree::pathOf(_place) : JtString(); }

// The index is read from the current path at each call, so it is still right after the item has
// moved.
int _VorPMIMemberImpl::index() const {
    int open = 0;
    return lastIndex(keyPath(), open);
}

JtString _VorPMIMemberImpl::key(const JtString& property, bool flat) const {
    // Usually "style" in a member at "A[1]" becomes "A[1].style". The other form needs both a
    // caller that asks for it and a member made as flat.
    return flat && _flatKeys ? legacyFlatKey(keyPath(), property) : formatKey("%s.%s", keyPath(), property);
}

void _VorPMIMemberImpl::reportFailedRead(const JtString& property) const {
    post(VorInfo::VorDEBUG, "getKeyValue function failed\n", keyPath(), ".", property);
}

int _VorPMIMemberImpl::countItems(const JtString& list) const {
    return _owner ? _owner->countItems(key(list)) : 0;
}

VorPMIMember* _VorPMIMemberImpl::addChildMember(TypeID type, const JtString& name, int index, bool flat,
                                                int visibility) {
    // The owner does the work under the longer name: for a member at "A[1]", the name "B" becomes
    // "A[1].B". The empty name is caught here because key would turn it into "A[1].", which the
    // owner's own test lets through.
    return _owner && !name.empty() ? _owner->addChildMember(type, key(name), index, flat, visibility)
                                   : nullptr;
}

VorPMIMember* _VorPMIMemberImpl::getChildMember(TypeID type, const JtString& name, int index,
                                                bool flat) const {
    return _owner && !name.empty() ? _owner->getChildMember(type, key(name), index, flat) : nullptr;
}

int _VorPMIMemberImpl::unsetChildMember(TypeID type, const JtString& name, int index, bool flat) {
    // A member without an owner gives 0, as an empty name does.
    return _owner && !name.empty() && _owner->unsetChildMember(type, key(name), index, flat);
}
