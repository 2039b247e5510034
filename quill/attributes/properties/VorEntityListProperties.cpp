/*
 * Finds properties in an entity list, by key or by index. Both methods journal the call, refuse
 * entity types other than VorPROPERTY with a warning, and let asProperty check an item before they
 * use it as a property. Keys go in and out in the form that files use, with "::" behind those of
 * visible properties.
 */
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Message.h>
#include <quill/core/VorProfiler.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::core;
using quill::post;

namespace {

// The type check makes the cast valid. A null item fails it too and gets the same warning.
const _VorProperty* asProperty(const VorEntity* entity, const char* heading) {
    if (entity && entity->typeID() == VorEntity::VorPROPERTY) return static_cast<const _VorProperty*>(entity);
    post(VorInfo::VorWARN, heading, "Item NOT an VorProperty\n");
    return nullptr;
}

} // namespace

VorEntity* _VorEntityList::searchByKey(const VorString& key, VorEntity::TypeID entityType) {
    Call call(this, className, "searchByKey");
    if (call) {
        call.in("key", key);
        call.in("entityType", entityType);
    }
    const _VorProfiler::Timer timer(_VorProfiler::listSearchByKey);
    if (entityType != VorPROPERTY) {
        post(VorInfo::VorWARN, "VorEntityList::searchByKey()\n",
             "TypeID :: Premature call for searchByKey()\n");
        return call.result<VorEntity*>(nullptr);
    }
    // The first match wins. An item of another kind costs a warning and the search goes on.
    for (VorEntity* item : _items) {
        const _VorProperty* property = asProperty(item, "VorEntityList::searchByKey()\n");
        if (property && property->hasJtKey(core(key))) return call.result(item);
    }
    return call.result<VorEntity*>(nullptr);
}

int _VorEntityList::getByIndex(int index, VorString& key, VorProperty*& value, VorEntity::TypeID entityType) {
    Call call(this, className, "getByIndex");
    if (call) {
        call.in("index", index);
        call.in("key", quill::describe(key)); // as it is declared: to be changed
        call.out("value", value);
        call.in("entityType", entityType);
    }
    // Set before the checks, so that a failure leaves null here; key is written on success only.
    value = nullptr;
    if (entityType != VorPROPERTY) {
        post(VorInfo::VorWARN, "VorEntityList::getByIndex()\n", "Only properties have a key.\n");
        return call.status(0);
    }
    // Checked first because the list is indexed directly below.
    if (!_items.holds(index)) {
        post(VorInfo::VorWARN,
             "VorEntityList::getByIndex( int, VorString&, VorProperty*&, VorEntity::TypeID )\n",
             "Invalid index: ", index, " out of length ", size(), "\n");
        return call.status(0);
    }
    const _VorProperty* property = asProperty(_items[index], "VorEntityList::getByIndex()\n");
    if (!property) return call.status(0);
    property->getJtKey(key);
    value = static_cast<VorProperty*>(_items[index]);
    return call.status(1);
}
