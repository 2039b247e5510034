#pragma once

#include <quill/attributes/VorAttrib.h>
#include <quill/core/containers/Entities.h>

/// The attributes of one holder. Asked for a type, it counts and numbers only those of that type; VorLIGHT
/// stands for every kind of light, VorNONE and VorATTRIB for all attributes.
class _VorAttribList {
  public:
    int add(VorAttrib* attrib);
    VorAttrib* get(int index, VorEntity::TypeID type) const; ///< null when there are fewer
    /// The same with the shared ones of that type in front.
    VorAttrib* getSharedFirst(int index, VorEntity::TypeID type) const;
    VorAttrib* getInherited(int index, VorEntity::TypeID type) const; ///< of those with that scope
    int num(VorEntity::TypeID type) const;
    int remove(int index, VorEntity::TypeID type);
    int removeAttrib(VorAttrib* attrib);
    bool holds(const VorAttrib* attrib) const { return find(attrib) >= 0; } ///< which may be no more
    int removeAll(VorEntity::TypeID type);

    int size() const { return _items.size(); }
    VorEntity* const* begin() const { return _items.begin(); }
    VorEntity* const* end() const { return _items.end(); }

  private:
    int find(const VorAttrib* attrib) const;
    int removeAt(int place);

    quill::Entities _items;
};
