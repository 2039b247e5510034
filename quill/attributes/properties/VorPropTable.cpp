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

/// Of a long table.
struct Known final : Entities::Finder {
    std::unordered_map<JtString, Jt::Few<VorProperty*>> byKey; // as they are stored, without "::"
    int counts[VorProperty::VorHIDDEN_INSTANCE + 1] = {};      // by visibility, as numProps() tells them
    std::size_t countedAt = 0;                                 // that many changes of visibility

    void count(const VorProperty& prop, int step) {
        if (!isHeldBack(prop, filterInUse())) counts[impl(prop).visibility()] += step;
    }
};

Known* knownOf(const Entities& list) { return static_cast<Known*>(list.finder()); }

/// Null for a short one.
Known* makeKnown(const Entities& list) {
    if (knownOf(list) || !list.isLong()) return knownOf(list);
    auto known = std::make_unique<Known>();
    for (VorEntity* item : list) {
        auto* prop = static_cast<VorProperty*>(item);
        known->byKey[impl(*prop).key()].push_back(prop);
        impl(*prop).watchVisibility();
    }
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
    if (Known* known = knownOf(_list)) {
        known->byKey[impl(*prop).key()].push_back(prop);
        impl(*prop).watchVisibility();
        known->count(*prop, 1);
    }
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
    const int length = jtKey.size();
    VorProperty* const hidden = find(jtKey);
    VorProperty* const visible = length >= 2 ? find(jtKey.part(0, length - 2)) : nullptr;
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
    return getProp(key, prop) && deleteProp(int(std::find(begin(), end(), prop) - begin()));
}

int _VorPropTable::deleteProp(int index) {
    if (index < 0 || index >= numProps()) return 0;
    if (Known* known = knownOf(_list)) {
        VorProperty* const prop = begin()[index];
        const auto same = known->byKey.find(impl(*prop).key());
        if (std::ranges::count(same->second, prop) > 1) { // and the others keep their places
            _list.setFinder(nullptr);
            return _list.remove(index, 1);
        }
        same->second.remove(std::size_t(std::ranges::find(same->second, prop) - same->second.begin()));
        if (same->second.empty()) known->byKey.erase(same);
        known->count(*prop, -1);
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
    if (known->countedAt != _VorProperty::visibilityChanges) {
        std::ranges::fill(known->counts, 0);
        for (VorProperty* prop : *this) known->count(*prop, 1);
        known->countedAt = _VorProperty::visibilityChanges;
    }
    return visType >= 0 && visType < std::ssize(known->counts) ? known->counts[visType] : 0;
}
