#include <quill/attributes/properties/_VorPropTable.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>

using quill::core;
using quill::impl;

int _VorPropTable::addProp(VorProperty* prop) { return prop && _list.append(prop); }

int _VorPropTable::getProp(const VorString& key, VorProperty*& prop) const {
    const auto found =
        std::find_if(begin(), end(), [&](VorProperty* p) { return impl(*p).hasJtKey(core(key)); });
    prop = found == end() ? nullptr : *found;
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
    return index >= 0 && index < numProps() && _list.remove(index, 1);
}

int _VorPropTable::numProps(VorProperty::Visibility visType) const {
    const _VorPropertyFilter* filter = _VorPropertyFilter::instance();
    if (filter && filter->holdsBackNothing()) filter = nullptr; // as nearly always; keys take time to compose
    return int(std::count_if(begin(), end(), [&](VorProperty* p) {
        return impl(*p).visibility() == visType && !(filter && filter->holdsBack(impl(*p).jtKey()));
    }));
}
