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
    bool holds(const VorAttrib* attrib) const; ///< which may be no more
    int removeAll(VorEntity::TypeID type);

    int size() const { return _items.size(); }
    VorEntity* const* begin() const { return _items.begin(); }
    VorEntity* const* end() const { return _items.end(); }

  private:
    enum Order { asTheyCame, sharedFirst, inheritedOnly };
    // Both are kept so that a loop over thousands looks at each of them once.
    struct Count {
        VorEntity::TypeID type = VorEntity::VorNONE;
        int number = 0;
    };
    struct Search {
        VorEntity::TypeID type = VorEntity::VorNONE;
        Order order = asTheyCame;
        int step = 0;  ///< that comes next
        int index = 0; ///< of what is found next
        std::size_t scopeChanges = 0;
    };
    bool isHit(int step) const;
    VorAttrib* seek(int index, VorEntity::TypeID type, Order order) const;
    int removeAt(int place);

    quill::Entities _items;
    mutable Search _last;
    mutable Count _counted;
};
