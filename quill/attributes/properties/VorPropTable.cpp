#include <quill/attributes/properties/_VorPropTable.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>
#include <unordered_map>

using quill::core;
using quill::Entities;
using quill::impl;

namespace {

/// Null when it holds nothing back, as nearly always: keys take time to compose.
const _VorPropertyFilter* filterInUse() {
    const _VorPropertyFilter* filter = _VorPropertyFilter::instance();
    return filter && filter->holdsBackNothing() ? nullptr : filter;
}

bool isHeldBack(const VorProperty& prop, const _VorPropertyFilter* filter) {
    return filter && filter->holdsBack(impl(prop).jtKey());
}

/// Of a key that has "::" behind it.
JtString withoutSuffix(const JtString& jtKey) {
    return jtKey.size() < 2 ? JtString() : jtKey.part(0, jtKey.size() - 2);
}

/// Of a long table.
struct Known final : Entities::Finder {
    struct Counted {
        std::size_t number; // rising in the table
        int times = 0;
        int as = 0; // a visibility; -1 for what the filter holds back
    };
    std::unordered_map<JtString, Jt::Few<VorProperty*>> byKey; // as they are stored, without "::"
    std::unordered_map<const VorProperty*, Counted> counted;
    int counts[VorProperty::VorHIDDEN_INSTANCE + 1] = {}; // by visibility, as numProps() tells them
    std::size_t last = 0;
    bool hasTwins = false; // one that is there several times
    std::size_t changes = _VorProperty::visibilityChanges.count(), keyChanges = numKeyChanges();

    void enter(VorProperty* prop) {
        byKey[impl(*prop).key()].push_back(prop);
        impl(*prop).watchVisibility();
        const auto [each, isNew] = counted.try_emplace(prop, Counted{++last});
        if (isNew) each->second.as = visibilityOf(*prop);
        hasTwins |= !isNew;
        add(each->second, 1);
    }
    void leave(VorProperty* prop) { ///< one that is there once
        const auto same = byKey.find(impl(*prop).key());
        same->second.remove(std::size_t(std::ranges::find(same->second, prop) - same->second.begin()));
        if (same->second.empty()) byKey.erase(same);
        const auto each = counted.find(prop);
        add(each->second, -1);
        counted.erase(each);
    }
    void catchUp() {
        const _VorPropertyFilter* filter = _VorPropertyFilter::instance();
        const auto again = [this](const VorProperty* prop) {
            const auto each = counted.find(prop);
            if (each != counted.end()) countAgain(*each->first, each->second);
        };
        const auto ofKey = [&](const JtString& jtKey) {
            for (const JtString& stored : {jtKey, withoutSuffix(jtKey)})
                if (const auto same = byKey.find(stored); same != byKey.end())
                    std::ranges::for_each(same->second, again);
        };
        if (_VorProperty::visibilityChanges.follow(
                changes, [&](const void* changed) { again(static_cast<const VorProperty*>(changed)); }) &&
            (!filter || filter->keyChanges.follow(keyChanges, ofKey)))
            return;
        for (auto& [prop, each] : counted) countAgain(*prop, each);
        changes = _VorProperty::visibilityChanges.count();
        keyChanges = numKeyChanges();
    }
    int placeOf(const VorProperty* prop, const Entities& list) const { ///< the first
        if (!counted.contains(prop)) return list.size();
        const auto numberOf = [this](const VorEntity* each) {
            return counted.find(static_cast<const VorProperty*>(each))->second.number;
        };
        const auto place = hasTwins ? std::ranges::find(list, prop)
                                    : std::ranges::lower_bound(list, numberOf(prop), {}, numberOf);
        return int(place - list.begin());
    }

  private:
    static std::size_t numKeyChanges() {
        const _VorPropertyFilter* filter = _VorPropertyFilter::instance();
        return filter ? filter->keyChanges.count() : 0;
    }
    static int visibilityOf(const VorProperty& prop) {
        return isHeldBack(prop, filterInUse()) ? -1 : impl(prop).visibility();
    }
    void countAgain(const VorProperty& prop, Counted& each) {
        const int times = each.times;
        add(each, -times);
        each.as = visibilityOf(prop);
        add(each, times);
    }
    void add(Counted& each, int times) {
        each.times += times;
        if (each.as >= 0) counts[each.as] += times;
    }
};

Known* knownOf(const Entities& list) { return static_cast<Known*>(list.finder()); }

/// Null for a short one.
Known* makeKnown(const Entities& list) {
    if (knownOf(list) || !list.isLong()) return knownOf(list);
    auto known = std::make_unique<Known>();
    for (VorEntity* item : list) known->enter(static_cast<VorProperty*>(item));
    list.setFinder(std::move(known));
    return knownOf(list);
}

VorProperty* firstOf(const auto& props, const JtString& jtKey) {
    const auto found =
        std::ranges::find_if(props, [&](const VorProperty* prop) { return impl(*prop).hasJtKey(jtKey); });
    return found == props.end() ? nullptr : *found;
}

} // namespace

int _VorPropTable::addProp(VorProperty* prop) {
    if (!prop || !_list.append(prop)) return 0;
    if (Known* known = knownOf(_list)) known->enter(prop);
    return 1;
}

int _VorPropTable::insertProp(int index, VorProperty* prop) {
    if (index == numProps()) return addProp(prop);
    if (!prop || !_list.insert(index, prop)) return 0;
    _list.setFinder(nullptr); // its numbers rise
    return 1;
}

int _VorPropTable::getProp(const VorString& key, VorProperty*& prop) const {
    const JtString& jtKey = core(key);
    const Known* known = makeKnown(_list);
    if (!known) {
        prop = firstOf(*this, jtKey);
        return prop != nullptr;
    }
    // "::" belongs to the key of a hidden one, and stands behind that of a visible one.
    const auto find = [&](const JtString& stored) {
        const auto same = known->byKey.find(stored);
        return same == known->byKey.end() ? nullptr : firstOf(same->second, jtKey);
    };
    VorProperty* const hidden = find(jtKey);
    VorProperty* const visible = find(withoutSuffix(jtKey));
    prop = hidden && visible ? firstOf(*this, jtKey) : hidden ? hidden : visible;
    return prop != nullptr;
}

int _VorPropTable::getProp(int index, VorProperty*& prop) const {
    prop = static_cast<VorProperty*>(_list[index]);
    return prop != nullptr;
}

int _VorPropTable::getProp(int index, VorString& key, VorProperty*& prop) const {
    return getProp(index, prop) && impl(*prop).getJtKey(key);
}

int _VorPropTable::deleteProp(const VorString& key) {
    VorProperty* prop;
    return getProp(key, prop) && deleteProp(placeOf(prop));
}

int _VorPropTable::placeOf(const VorProperty* prop) const {
    const Known* known = knownOf(_list);
    return known ? known->placeOf(prop, _list) : int(std::find(begin(), end(), prop) - begin());
}

int _VorPropTable::deleteProp(int index) {
    if (index < 0 || index >= numProps()) return 0;
    if (Known* known = knownOf(_list)) {
        VorProperty* const prop = begin()[index];
        if (known->counted.at(prop).times > 1) // and the others keep their places
            _list.setFinder(nullptr);
        else
            known->leave(prop);
    }
    return _list.remove(index, 1);
}

int _VorPropTable::numProps(VorProperty::Visibility visType) const {
    Known* const known = makeKnown(_list);
    if (!known) {
        const _VorPropertyFilter* filter = filterInUse();
        return int(std::count_if(begin(), end(), [&](VorProperty* prop) {
            return impl(*prop).visibility() == visType && !isHeldBack(*prop, filter);
        }));
    }
    known->catchUp();
    return visType >= 0 && visType < std::ssize(known->counts) ? known->counts[visType] : 0;
}
