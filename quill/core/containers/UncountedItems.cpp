#include <quill/core/containers/UncountedItems.h>

#include <quill/core/containers/Entities.h>

#include <map>
#include <utility>

namespace quill {
namespace {

using Place = std::pair<const VorEntity*, const Entities*>;

/// With the index that the item had at first. Made for the first of them, and never deleted: entities and
/// lists end until the process does.
std::multimap<Place, int>* places = nullptr;

/// Looks around the old index, and from the front, where hosts often take items away.
int indexOf(const VorEntity* entity, const Entities& list, int near) {
    VorEntity* const* const items = list.begin();
    for (int step = 0; step < list.size(); ++step)
        for (const int index : {near - step, near + step, step})
            if (list.holds(index) && items[index] == entity) return index;
    return -1;
}

} // namespace

void uncountedItems::add(const VorEntity* entity, const Entities& list, int index) {
    if (!places) places = new std::multimap<Place, int>;
    places->emplace(Place(entity, &list), index);
}

void uncountedItems::remove(const VorEntity* entity, const Entities& list) {
    if (!places) return;
    if (const auto place = places->find({entity, &list}); place != places->end()) places->erase(place);
}

void uncountedItems::end(const VorEntity* entity) {
    if (!places || places->empty()) return;
    auto place = places->lower_bound({entity, nullptr});
    for (; place != places->end() && place->first.first == entity; place = places->erase(place)) {
        const Entities& list = *place->first.second;
        if (const int index = indexOf(entity, list, place->second); index >= 0)
            const_cast<VorEntity*&>(list.begin()[index]) = nullptr;
    }
}

} // namespace quill
