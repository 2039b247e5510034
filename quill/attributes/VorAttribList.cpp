#include <quill/attributes/_VorAttribList.h>

#include <quill/attributes/_VorAttrib.h>
#include <quill/core/Indexed.h>
#include <quill/core/entities/TypeRegistry.h>

#include <algorithm>
#include <compare>
#include <iterator>
#include <map>
#include <set>
#include <utility>

using quill::Entities;

namespace {

bool isAny(VorEntity::TypeID type) { return type == VorEntity::VorNONE || type == VorEntity::VorATTRIB; }

bool isOf(const VorEntity* attrib, VorEntity::TypeID type) {
    const VorEntity::TypeID own = attrib->typeID();
    return own == type || isAny(type) || quill::isOfSubTypeById(own, type);
}

/// What somebody asks for: those of a type, or of them only the shared ones, all others, or the inherited
/// ones.
struct Kind {
    enum Scopes { all, shared, others, inherited };

    VorEntity::TypeID type;
    Scopes scopes = all;

    auto operator<=>(const Kind&) const = default;
    bool has(const VorEntity* attrib) const {
        if (!isOf(attrib, type)) return false;
        if (scopes == all) return true;
        const auto scope = _VorAttrib::partOf(static_cast<const VorAttrib*>(attrib))->scope();
        return scopes == inherited ? scope == VorAttrib::VorINHERITED
                                   : (scope == VorAttrib::VorSHARED) == (scopes == shared);
    }
};

/// Of a long list: those of the kinds that somebody asked for.
struct ByKind final : Entities::Finder {
    struct Place {
        VorAttrib* attrib;
        std::size_t number;

        auto operator<=>(const Place&) const = default;
        VorAttrib* get() const { return attrib; }
    };

    explicit ByKind(const Entities& items) {
        for (VorEntity* item : items) enter(static_cast<VorAttrib*>(item));
    }
    void enter(VorAttrib* attrib) {
        _VorAttrib::partOf(attrib)->watchScope(attrib);
        hasTwins |= contains(attrib);
        const Place place{attrib, ++last};
        places.insert(place);
        for (auto& [kind, list] : lists)
            if (kind.has(attrib)) list.push_back(place);
    }
    /// After the last changes of scopes. False when they are too many.
    bool catchUp() {
        return _VorAttrib::scopeChanges.follow(scopeChanges, [this](VorAttrib* attrib) {
            for (auto at = firstOf(attrib); at != places.end() && at->attrib == attrib; ++at) sort(*at);
        });
    }
    std::set<Place>::const_iterator firstOf(const VorEntity* attrib) const {
        return places.lower_bound({static_cast<VorAttrib*>(const_cast<VorEntity*>(attrib)), 0});
    }
    bool contains(const VorEntity* attrib) const {
        const auto first = firstOf(attrib);
        return first != places.end() && first->attrib == attrib;
    }
    static auto placeIn(auto& list, std::size_t number) {
        return std::ranges::lower_bound(list, number, {}, &Place::number);
    }
    /// The first place of one that is in the list of all.
    VorEntity* const* placeIn(const Entities& items, const VorAttrib* attrib) const {
        if (hasTwins) return std::ranges::find(items, attrib);
        return std::ranges::lower_bound(items, firstOf(attrib)->number, {},
                                        [this](auto* each) { return firstOf(each)->number; });
    }
    void removeFirst(VorAttrib* attrib) {
        const auto first = firstOf(attrib);
        for (auto& [kind, list] : lists)
            if (kind.has(attrib)) list.erase(placeIn(list, first->number));
        places.erase(first);
    }
    void sort(const Place& place) {
        for (auto& [kind, list] : lists) {
            const auto at = placeIn(list, place.number);
            const bool isThere = at != list.end() && at->number == place.number;
            if (isThere && !kind.has(place.attrib)) list.erase(at);
            if (!isThere && kind.has(place.attrib)) list.insert(at, place);
        }
    }

    std::map<Kind, std::vector<Place>> lists; // by rising numbers, in the order of all
    std::set<Place> places;
    std::size_t last = 0;
    bool hasTwins = false; // one attribute that is there several times
    std::size_t scopeChanges = _VorAttrib::scopeChanges.count();
};

ByKind* finderOf(const Entities& items) {
    auto* known = static_cast<ByKind*>(items.finder());
    if (!known || known->catchUp()) return known;
    items.setFinder(nullptr);
    return nullptr;
}

/// Null for a short list.
ByKind* madeFinder(const Entities& items) {
    if (!items.isLong()) return nullptr;
    if (ByKind* known = finderOf(items)) return known;
    items.setFinder(std::make_unique<ByKind>(items));
    return static_cast<ByKind*>(items.finder());
}

/// Null for a short list.
const std::vector<ByKind::Place>* manyOf(const Entities& items, Kind kind) {
    ByKind* const finder = madeFinder(items);
    if (!finder) return nullptr;
    const auto [known, isNew] = finder->lists.try_emplace(kind);
    if (isNew) {
        std::ranges::copy_if(finder->places, std::back_inserter(known->second),
                             [&](const ByKind::Place& place) { return kind.has(place.attrib); });
        std::ranges::sort(known->second, {}, &ByKind::Place::number);
    }
    return &known->second;
}

int count(const Entities& items, Kind kind) {
    if (const auto* many = manyOf(items, kind)) return quill::countOf(*many);
    return int(std::ranges::count_if(items, [=](const VorEntity* item) { return kind.has(item); }));
}

VorAttrib* at(const Entities& items, int index, Kind kind) {
    if (const auto* many = manyOf(items, kind)) return quill::entityAt(*many, index);
    for (VorEntity* item : items)
        if (kind.has(item) && index-- == 0) return static_cast<VorAttrib*>(item);
    return nullptr;
}

} // namespace

int _VorAttribList::add(VorAttrib* attrib) {
    if (!attrib || !_items.append(attrib)) return 0;
    if (ByKind* known = finderOf(_items)) known->enter(attrib);
    return 1;
}

VorAttrib* _VorAttribList::get(int index, VorEntity::TypeID type) const {
    if (index < 0 || index >= size()) return nullptr;
    return isAny(type) ? static_cast<VorAttrib*>(begin()[index]) : at(_items, index, {type});
}

VorAttrib* _VorAttribList::getSharedFirst(int index, VorEntity::TypeID type) const {
    if (index < 0) return nullptr;
    const int shared = count(_items, {type, Kind::shared});
    return index < shared ? at(_items, index, {type, Kind::shared})
                          : at(_items, index - shared, {type, Kind::others});
}

VorAttrib* _VorAttribList::getInherited(int index, VorEntity::TypeID type) const {
    return at(_items, index, {type, Kind::inherited});
}

int _VorAttribList::num(VorEntity::TypeID type) const { return isAny(type) ? size() : count(_items, {type}); }

// The first place
int _VorAttribList::find(const VorAttrib* attrib) const {
    const ByKind* const finder = attrib ? madeFinder(_items) : nullptr;
    if (finder && !finder->contains(attrib)) return -1;
    const auto found = finder ? finder->placeIn(_items, attrib) : std::ranges::find(_items, attrib);
    return found == end() ? -1 : int(found - begin());
}

int _VorAttribList::remove(int index, VorEntity::TypeID type) { return removeAttrib(get(index, type)); }

int _VorAttribList::removeAttrib(VorAttrib* attrib) {
    const int place = find(attrib);
    return place >= 0 && removeAt(place);
}

// Whoever hears of the end of an attribute may look for others.
int _VorAttribList::removeAt(int place) {
    if (ByKind* known = finderOf(_items)) known->removeFirst(static_cast<VorAttrib*>(begin()[place]));
    return _items.remove(place, 1);
}

int _VorAttribList::removeAll(VorEntity::TypeID type) {
    if (isAny(type)) return _items.clear();
    if (size() == 0) return 0;
    for (int left = num(type); left-- > 0;) remove(left, type);
    return 1;
}
