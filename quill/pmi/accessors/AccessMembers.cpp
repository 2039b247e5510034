/*
 * Makes, finds and removes the member objects of an entity, picked by type, by the row's key in
 * the table and by the index in _own. The adding and reading calls journal first and open the
 * access next. The look-up and the making use holder.entity without a check of their own, so they
 * must run after a successful open. The object reaches the caller through member.object.
 */
#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/accessors/Access.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

// Adding, finding and removing members. The entity knows them all by their paths, at whatever depth.

namespace quill::pmi {

JournalValue describe(const Access::Member& member) {
    return describeEntity(member.object, member.className);
}

VorPMIMember* Access::findMember(VorEntity::TypeID type) const {
    return holder.entity->getChildMember(type, inTable(row.key), _own, row.flat);
}

int Access::makeMember(Member& member) {
    member.object = holder.entity->addChildMember(member.type, inTable(row.key), _own, row.flat);
    return member.object ? status(1) : fail();
}

int Access::addMember(Member& member) {
    if (call) call.out(journalName(), member);
    if (!open()) return status(0);
    // A member of that type already in this place makes the call fail, and member.object stays
    // unset by it.
    return findMember(member.type) ? fail(row.exists) : makeMember(member);
}

int Access::appendMember(Member& member) {
    if (call) call.out(journalName(), member);
    // No look-up as in addMember, because openNext moves on to a new place.
    return openNext() ? makeMember(member) : status(0);
}

int Access::getMember(Member& member) {
    if (call) {
        const char* name = journalName();
        call.out(row.journalOut ? row.journalOut : name, member, name);
    }
    if (!open()) return status(0);
    member.object = findMember(member.type);
    return member.object ? status(1) : fail();
}

int Access::unsetMember(VorEntity::TypeID type) {
    return status(open() && holder.entity->unsetChildMember(type, inTable(row.key), _own, row.flat));
}

} // namespace quill::pmi
