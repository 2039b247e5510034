/*
 * Keeps entities under names, with a count in each entry, in one of two forms. The map holds one
 * entry a name, and its count goes up with each further add of that name. Once useJtPtrVec has set
 * the flag, add appends to a list instead, _places leads from a name to its indices there, and the
 * count goes up when exists finds the entry. The entities are held by plain pointers, and nothing
 * here deletes them.
 */
#include <quill/hierarchy/part/_VorPartTable.h>

#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::core;
using quill::lineEnd;
using quill::post;

int _VorPartTable::add(const VorString& name, VorEntity* object) {
    Call call(this, className, "add");
    if (call) {
        call.in("name", name);
        call.in("object", object);
    }
    if (!object) {
        post(VorInfo::VorWARN, "VorPartTable::add", lineEnd, "passing in NULL node", lineEnd);
        return call.result(-1);
    }
    // A name that is there already gets a further entry here. Its place is noted before the push,
    // while the size is still the index that the new entry will have.
    if (_useList) {
        _places[core(name)].push_back(_list.size());
        _list.push_back({object, 1});
        return call.result(1);
    }
    // An entry that is there keeps its first object, since try_emplace doesn't overwrite: adding
    // "A" twice answers 1, then 2.
    const auto [entry, isNew] = _map.try_emplace(core(name), Entry{object, 1});
    return call.result(isNew ? 1 : ++entry->second.count);
}

int _VorPartTable::add(VorHierarchy* node) {
    Call call(this, className, "add");
    if (call) call.in("node", node);
    return call.result(add(node ? node->name() : VorString(), node));
}

// Begin() needs no test, because remove erases a name together with its last place. The pointer
// holds only until _list grows.
_VorPartTable::Entry* _VorPartTable::findInList(const VorString& name) {
    const auto places = _places.find(core(name));
    return places == _places.end() ? nullptr : &_list[*places->second.begin()];
}

VorEntity* _VorPartTable::exists(const VorString& name) {
    Call call(this, className, "exists");
    if (call) call.in("name", name);
    if (_useList) {
        Entry* entry = findInList(name);
        if (entry) ++entry->count; // being asked for counts as one more use here
        return call.result(entry ? entry->object : nullptr);
    }
    const auto entry = _map.find(core(name));
    return call.result(entry == _map.end() ? nullptr : entry->second.object);
}

int _VorPartTable::numInstances(const VorString& name) {
    Call call(this, className, "numInstances");
    if (call) call.in("name", name);
    if (_useList) {
        const Entry* entry = findInList(name);
        return call.result(entry ? entry->count : 0);
    }
    const auto entry = _map.find(core(name));
    return call.result(entry == _map.end() ? 0 : entry->second.count);
}

int _VorPartTable::clear() {
    Call call(this, className, "clear");
    return call.status(clear(nullptr, nullptr));
}

int _VorPartTable::clear(std::vector<VorString>* names, std::vector<VorEntity*>* objects) {
    if (_useList) {
        _list.clear();
        _places.clear();
        return 1;
    }
    // Only the map fills the two vectors; either may be null when the caller doesn't want it.
    for (const auto& [name, entry] : _map) {
        if (names) names->push_back(quill::toVorString(name));
        if (objects) objects->push_back(entry.object);
    }
    _map.clear();
    return 1;
}

// Entries already in the map aren't moved, and the other methods look only at the list from here
// on, so this belongs before the first add.
void _VorPartTable::useJtPtrVec() {
    Call call(this, className, "useJtPtrVec");
    _useList = true;
}

VorEntity* _VorPartTable::remove(const VorString& name) {
    if (_useList) {
        // The entry is blanked and keeps its place, since erasing it would shift the later indices
        // in _places. With places 0 and 3 under a name, 0 goes and 3 is found next.
        if (Entry* entry = findInList(name)) {
            *entry = {};
            const auto places = _places.find(core(name));
            places->second.remove(0);
            if (places->second.empty()) _places.erase(places);
        }
        return nullptr;
    }
    const auto entry = _map.find(core(name));
    if (entry == _map.end()) {
        post(VorInfo::VorDEBUG, "VorPartTable::remove", name);
        return nullptr;
    }
    VorEntity* object = entry->second.object;
    _map.erase(entry);
    return object;
}

int _VorPartTable::nElements() const { return int(_useList ? _list.size() : _map.size()); }
