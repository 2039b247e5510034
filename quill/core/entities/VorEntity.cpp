/*
 * Keeps every living entity in one doubly linked list, in the order of creation, and answers the
 * questions about its type. The constructor appends and the destructor unlinks, so both work on
 * the same static head and tail. The type questions take the entity's own typeID() to the type
 * registry and pass the answer through a journal call.
 */
#include <quill/core/VorEntity.h>

#include <quill/core/VorString.h>
#include <quill/core/containers/WeakPlaces.h>
#include <quill/core/entities/TypeRegistry.h>
#include <quill/journal/Call.h>

using quill::Call;

VorEntity* VorEntity::_allocListHead = nullptr;
VorEntity* VorEntity::_allocListTail = nullptr;
long VorEntity::_allocCount = 0;

// The index comes from a counter that the destructor does not lower, so the number of an ended
// entity is not given out again.
VorEntity::VorEntity() : _prev(_allocListTail), _allocIndex(_allocCount++) {
    (_allocListTail ? _allocListTail->_next : _allocListHead) = this;
    _allocListTail = this;
    if (quill::journalOn) [[unlikely]]
        quill::journalNoteBirth(this);
}

VorEntity::~VorEntity() {
    if (quill::journalOn) [[unlikely]]
        quill::journalNoteEnd(this);
    quill::weakPlaces::end(this);
    (_prev ? _prev->_next : _allocListHead) = _next;
    (_next ? _next->_prev : _allocListTail) = _prev;
    _prev = _next = nullptr;
    _allocIndex = -1;
}

void quill::destroy(const VorEntity* entity) { delete entity; }

// A null self stands for a question to the class rather than to an object, and is noted under
// another name.
void VorEntity::journalTypeID(const VorEntity* self, const char* className, TypeID id) {
    Call call(self, className, self ? "typeID" : "classTypeID");
    call.result(id);
}

int VorEntity::journalIsOfType(TypeID id) const {
    Call call(this, className, "isOfType");
    if (call) call.in("id", id);
    return call.status(typeID() == id);
}

int VorEntity::isOfSubType(TypeID id) const {
    Call call(this, className, "isOfSubType");
    if (call) call.in("id", id);
    // Being reference counted is asked of the object itself and not looked up in the class tree.
    if (id == VorREFCOUNTED) return call.status(isRefCounted());
    return call.status(quill::isOfSubTypeById(typeID(), id));
}

VorEntity::TypeID VorEntity::parentTypeID() const {
    Call call(this, className, "parentTypeID");
    return call.result(quill::parentTypeOf(typeID()));
}

VorString VorEntity::typeIDName() const {
    Call call(this, className, "typeIDName");
    return call.result(VorString(quill::typeNameOf(typeID())));
}

// Equality means the same type: two different entities of one class compare as equal here.
int VorEntity::operator==(const VorEntity& other) const {
    Call call(this, className, "operator==");
    return call.result(int(typeID() == other.typeID()));
}
