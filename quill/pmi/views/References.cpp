/*
 * Carries out one call on a list of an entity's references and ends it with a status, 1 for
 * success and 0 for failure. The operations check the index against the current size, then pass
 * the work to the entity; a failure to add, count or get also posts a message with the owner and
 * method. A call object serves one operation, since each of them closes the journal entry.
 */
#include <quill/pmi/views/References.h>

namespace quill::pmi {

int References::refuse(const char* tail, const char* why, VorInfo::Streams level) {
    post(level, _owner, "::", _method, tail, why);
    return call.status(0);
}

int References::notFound(const char* subject) {
    post(VorInfo::VorWARN, _owner, "::", _method, "( )\n", "Failed to get ", subject, "\n");
    return call.status(0);
}

// Also guards the entity pointer: without an entity size() is 0, so no index passes and the
// callers never get to use the pointer.
bool References::isWithin(int index, int count) const {
    if (index >= 0 && index < count) return true;
    post(VorInfo::VorERROR, _owner, "::", _method, "( )\n", "Supplied index out of bounds\n");
    return false;
}

int References::add(int id, int type, const VorString& path, int reason, const IndexPath& at,
                    const char* failure, const char* tail) {
    if (_entity && _entity->addReference(id, type, path, reason, false, !at.empty(), at))
        return call.status(1);
    return refuse(tail, failure);
}

int References::count(const char* name, int& number, const char* failure) {
    if (call) call.out(name, number);
    number = size();
    return _entity ? call.status(1) : refuse("( )\n", failure);
}

int References::get(int index, LinkOutputs out, const char* subject) {
    if (call) call.in("index", index);
    out.begin(call);
    return read(index, out, subject);
}

int References::read(int index, LinkOutputs out, const char* subject) {
    if (!isWithin(index, size())) return call.status(0);
    // Takes the reason when the caller has no place for it.
    int unwanted = -1, origin = 0;
    if (_entity->getReference(index, out.dstId, out.dstType, out.path, out.reason ? *out.reason : unwanted,
                              origin, _list))
        return call.status(1);
    return notFound(subject);
}

int References::unset(int index) {
    if (call) call.in("index", index);
    return call.status(isWithin(index, size()) && _entity->unsetReference(index, _list));
}

int References::getAt(const IndexPath& at, LinkOutputs out, const char* subject) {
    // The last number is an index among its siblings: for {2, 0, 3}, the 3 must be less than the
    // count below {2, 0}. The path must not be empty.
    if (!isWithin(at.back(), size({at.begin(), at.end() - 1}))) return call.status(0);
    return out.read(*_entity, at, _list) ? call.status(1) : notFound(subject);
}

int References::unsetAt(const IndexPath& at) {
    return call.status(isWithin(at.back(), size({at.begin(), at.end() - 1})) &&
                       _entity->unsetReferenceByPath(at, _list));
}

} // namespace quill::pmi
