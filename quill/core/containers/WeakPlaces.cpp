#include <quill/core/containers/WeakPlaces.h>

#include <quill/core/containers/Entities.h>

#include <map>
#include <utility>

namespace quill {
namespace {

using Place = std::pair<const VorEntity*, const void*>; // with the list, or the pointer itself
constexpr int pointer = -1;

/// With the index that the item of a list had at first. Made for the first of them, and never deleted:
/// entities and lists end until the process does.
std::multimap<Place, int>* places = nullptr;

void enter(const Place& place, int index) {
    if (!places) places = new std::multimap<Place, int>;
    places->emplace(place, index);
}

void strike(const Place& place) {
    if (!places) return;
    if (const auto found = places->find(place); found != places->end()) places->erase(found);
}

/// Looks around the old index, and from the front, where hosts often take items away.
int indexOf(const VorEntity* entity, const Entities& list, int near) {
    VorEntity* const* const items = list.begin();
    for (int step = 0; step < list.size(); ++step)
        for (const int index : {near - step, near + step, step})
            if (list.holds(index) && items[index] == entity) return index;
    return -1;
}

} // namespace

void weakPlaces::add(const VorEntity* entity, const Entities& list, int index) {
    enter({entity, &list}, index);
}
void weakPlaces::remove(const VorEntity* entity, const Entities& list) { strike({entity, &list}); }

void weakPlaces::end(const VorEntity* entity) {
    if (!places || places->empty()) return;
    auto place = places->lower_bound({entity, nullptr});
    for (; place != places->end() && place->first.first == entity; place = places->erase(place)) {
        if (place->second == pointer) {
            *static_cast<const VorEntity**>(const_cast<void*>(place->first.second)) = nullptr;
            continue;
        }
        const Entities& list = *static_cast<const Entities*>(place->first.second);
        if (const int index = indexOf(entity, list, place->second); index >= 0)
            const_cast<VorEntity*&>(list.begin()[index]) = nullptr;
    }
}

WeakEntity::WeakEntity(VorEntity* entity) : _entity(entity) {
    if (_entity) enter({_entity, &_entity}, pointer);
}
WeakEntity::~WeakEntity() {
    if (_entity) strike({_entity, &_entity});
}

} // namespace quill
