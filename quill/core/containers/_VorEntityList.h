#pragma once

#include <quill/core/VorEntityList.h>
#include <quill/core/containers/Entities.h>

class _VorEntityList : public VorEntityList {
  public:
    explicit _VorEntityList(int initSize = 0) : _items(initSize), _arraySize(initSize > 0 ? initSize : 0) {}
    explicit _VorEntityList(const VorEntityList& list);
    ~_VorEntityList() override = default;

    int length() const override;
    void print(std::ostream& out) const override;
    int append(const VorEntityList& list) override;
    int append(VorEntity* newNode) override;
    int append(VorEntity* const* entities, int count) { return grown(_items.append(entities, count)); }
    int insert(int index, VorEntity* entity) override;
    int remove(int startAt, int num) override;
    int replace(int index, VorEntity* entity) override;
    int clear() override;
    int find(VorEntity* entity, int& index, int startAt) const override;
    VorEntity* searchByKey(const VorString& key, VorEntity::TypeID entityType) override;
    int getByIndex(int index, VorString& key, VorProperty*& value, VorEntity::TypeID entityType) override;
    void shrink() override;

    _VorEntityList& operator=(const VorEntityList& list);
    _VorEntityList& operator=(const _VorEntityList& list);
    int operator==(const VorEntityList& otherList) const;
    VorEntity* operator[](int index) const { return _items[index]; }

    /// For loops of the library: no call, no journal entry and no message an item.
    VorEntity* const* begin() const { return _items.begin(); }
    VorEntity* const* end() const { return _items.end(); }
    VorEntity* const* _storageMemory() const { return _items.begin(); }
    int size() const { return _items.size(); }

  private:
    int grown(int status);

    quill::Entities _items;
    int _arraySize = 0; // as print tells it: it doubles, and only clear and shrink take it back
};

namespace quill {
/// The items of any list; every list is one of ours.
inline const _VorEntityList& items(const VorEntityList& list) {
    return static_cast<const _VorEntityList&>(list);
}

/// A new list for the host of what these pointers, plain or owning, point to; null when there are none.
template <class Pointers> VorEntityList* handOutList(const Pointers& pointers) {
    if (pointers.empty()) return nullptr;
    auto* list = new _VorEntityList(int(pointers.size()));
    for (const auto& pointer : pointers) {
        VorEntity* const entity = pointer ? &*pointer : nullptr;
        list->append(&entity, 1);
    }
    return list;
}
} // namespace quill
