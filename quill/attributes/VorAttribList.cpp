#include <quill/attributes/_VorAttribList.h>

#include <algorithm>

namespace {

bool isAny(VorEntity::TypeID type) { return type == VorEntity::VorNONE || type == VorEntity::VorATTRIB; }

bool isOf(const VorEntity* attrib, VorEntity::TypeID type) {
    return isAny(type) || attrib->isOfType(type) || attrib->isOfSubType(type);
}

} // namespace

int _VorAttribList::add(VorAttrib* attrib) { return attrib && _items.append(attrib); }

VorAttrib* _VorAttribList::get(int index, VorEntity::TypeID type) const {
    if (index < 0) return nullptr;
    for (VorEntity* attrib : *this)
        if (isOf(attrib, type) && index-- == 0) return static_cast<VorAttrib*>(attrib);
    return nullptr;
}

int _VorAttribList::num(VorEntity::TypeID type) const {
    return int(std::count_if(begin(), end(), [&](VorEntity* attrib) { return isOf(attrib, type); }));
}

int _VorAttribList::remove(int index, VorEntity::TypeID type) { return removeAttrib(get(index, type)); }

int _VorAttribList::removeAttrib(VorAttrib* attrib) {
    const auto found = std::find(begin(), end(), attrib);
    return attrib && found != end() && _items.remove(int(found - begin()), 1);
}

int _VorAttribList::removeAll(VorEntity::TypeID type) {
    if (isAny(type)) return _items.clear();
    if (size() == 0) return 0;
    for (int i = size(); --i >= 0;)
        if (isOf(begin()[i], type)) _items.remove(i, 1);
    return 1;
}
