/*
 * Maps ids to entities without keeping them alive and counts the adds of each id; an entity that
 * has ended reads as null.
 */
#include <quill/core/containers/_VorEntityTable.h>

#include <quill/core/Message.h>
#include <quill/journal/Call.h>

using quill::Call;

int _VorEntityTable::add(int id, VorEntity* edge) {
    Call call(this, className, "add");
    if (call) {
        call.in("id", id);
        call.in("edge", edge);
    }
    if (!edge) {
        quill::post(VorInfo::VorWARN, "VorPartTable::add\n", "passing in NULL node\n");
        return call.status(-1);
    }
    // try_emplace leaves an existing entry as it is, so one whose entity has ended must go first,
    // or its null and old count would stay.
    if (const auto old = _entries.find(id); old != _entries.end() && !old->second.entity.get())
        _entries.erase(old);
    // The first entity is kept: add(7, a) gives 1, and add(7, b) gives 2 with a still stored.
    return call.status(++_entries.try_emplace(id, edge).first->second.uses);
}

VorEntity* _VorEntityTable::remove(int id) {
    Call call(this, className, "remove");
    if (call) call.in("id", id);
    // The whole entry goes, whatever its count.
    const auto entry = _entries.extract(id);
    return call.result(entry ? entry.mapped().entity.get() : nullptr);
}

VorEntity* _VorEntityTable::exists(int id) {
    Call call(this, className, "exists");
    if (call) call.in("id", id);
    const auto entry = _entries.find(id);
    return call.result(entry == _entries.end() ? nullptr : entry->second.entity.get());
}

int _VorEntityTable::clear() {
    Call call(this, className, "clear");
    _entries.clear();
    return call.status(1);
}
