/*
 * Keeps properties in a list that may hold a key twice, so a look-up by key gives the first match.
 * Look-up compares through hasJtKey, and deletion by key turns the property found into its place
 * and deletes by index. The count by visibility leaves out what the property filter holds back.
 */
#include <quill/attributes/properties/_VorPropTable.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>

using quill::core;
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

} // namespace

int _VorPropTable::addProp(VorProperty* prop) { return prop && _list.append(prop); }

int _VorPropTable::insertProp(int index, VorProperty* prop) {
    // With 3 properties, index 3 appends, while 0 to 2 go before the property there. Null is
    // refused on both paths.
    return index == numProps() ? addProp(prop) : prop && _list.insert(index, prop);
}

int _VorPropTable::getProp(const VorString& key, VorProperty*& prop) const {
    const auto found = std::find_if(begin(), end(),
                                    [&](const VorProperty* each) { return impl(*each).hasJtKey(core(key)); });
    prop = found == end() ? nullptr : *found;
    return prop != nullptr;
}

int _VorPropTable::getProp(int index, VorProperty*& prop) const {
    prop = static_cast<VorProperty*>(_list[index]);
    return prop != nullptr;
}

int _VorPropTable::getProp(int index, VorString& key, VorProperty*& prop) const {
    // The key is written only when there is a property at the index.
    return getProp(index, prop) && impl(*prop).getJtKey(key);
}

int _VorPropTable::deleteProp(const VorString& key) {
    VorProperty* prop;
    // Of several properties with this key, the first goes and the others stay.
    return getProp(key, prop) && deleteProp(placeOf(prop));
}

int _VorPropTable::placeOf(const VorProperty* prop) const {
    return int(std::find(begin(), end(), prop) - begin());
}

int _VorPropTable::deleteProp(int index) {
    return index >= 0 && index < numProps() && _list.remove(index, 1);
}

int _VorPropTable::numProps(VorProperty::Visibility visType) const {
    const _VorPropertyFilter* filter = filterInUse();
    return int(std::count_if(begin(), end(), [&](const VorProperty* prop) {
        // Visibility is compared first: keys are then composed only for properties that could
        // count.
        return impl(*prop).visibility() == visType && !isHeldBack(*prop, filter);
    }));
}
