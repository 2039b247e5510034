#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Message.h>
#include <quill/core/VorProfiler.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <unordered_map>
#include <vector>

using quill::Call;
using quill::core;
using quill::post;

namespace {

const _VorProperty* asProperty(const VorEntity* entity, const char* heading) {
    if (entity && entity->typeID() == VorEntity::VorPROPERTY) return static_cast<const _VorProperty*>(entity);
    post(VorInfo::VorWARN, heading, "Item NOT an VorProperty\n");
    return nullptr;
}

/// The places of properties in a long list, by stored keys. New items behind them are taken in by the next
/// search; any other change ends this.
struct ByKey final : quill::Entities::Finder {
    std::unordered_map<JtString, std::vector<int>> places;
    int known = 0, searches = 0;
    bool areProperties = true; // all of them
};

/// Null while a look at all items is as good.
const ByKey* itemsByKey(const quill::Entities& items) {
    constexpr int few = 16; // after which the next change is far off
    if (!items.isLong()) return nullptr;
    if (!items.finder()) items.setFinder(std::make_unique<ByKey>());
    ByKey& all = static_cast<ByKey&>(*items.finder());
    if (all.searches < few) return ++all.searches, nullptr;
    for (; all.areProperties && all.known < items.size(); ++all.known) {
        const VorEntity* item = items.begin()[all.known];
        all.areProperties = item && item->typeID() == VorEntity::VorPROPERTY;
        if (all.areProperties) all.places[static_cast<const _VorProperty*>(item)->key()].push_back(all.known);
    }
    return all.areProperties ? &all : nullptr;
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
    if (const ByKey* all = itemsByKey(_items)) {
        // "::" stands behind the key of a visible one, and belongs to that of a hidden one.
        int first = size();
        const JtString& jtKey = core(key);
        for (const JtString& stored : {jtKey, jtKey.part(0, std::max(jtKey.size() - 2, 0))})
            if (const auto same = all->places.find(stored); same != all->places.end())
                for (const int place : same->second) {
                    if (place >= first) break;
                    if (static_cast<const _VorProperty*>(begin()[place])->hasJtKey(jtKey)) first = place;
                }
        return call.result(first < size() ? begin()[first] : nullptr);
    }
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
    value = nullptr;
    if (entityType != VorPROPERTY) {
        post(VorInfo::VorWARN, "VorEntityList::getByIndex()\n", "Only properties have a key.\n");
        return call.status(0);
    }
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
