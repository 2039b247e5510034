#pragma once

#include <quill/core/VorEntity.h>
#include <quill/tarn/base/memory/Few.h>

#include <memory>
#include <vector>

namespace quill {

/// Several entities in order, with a reference on each counted one, as one object holds them. It works like a
/// VorEntityList without being an entity itself: what a node holds this way has no number and no place among
/// the entities that a host may have forgotten. Members that are not counted may die before the list: once
/// in, it never touches them again.
class Entities {
  public:
    Entities() = default;
    explicit Entities(int room);
    Entities(const Entities& other) { append(other); }
    Entities& operator=(const Entities& other);
    ~Entities();

    int append(VorEntity* entity);
    int append(const Entities& other);
    int append(VorEntity* const* entities, int count); ///< keeps null entries
    int insert(int index, VorEntity* entity);          ///< before an existing item
    int remove(int startAt, int num);                  ///< -1 takes the rest
    int replace(int index, VorEntity* entity);
    int clear();

    int size() const { return int(_items.size()); }
    bool holds(int index) const { return index >= 0 && index < size(); }
    VorEntity* operator[](int index) const; ///< null, with a warning, outside
    /// For loops: neither checks nor messages an item.
    VorEntity* const* begin() const { return _items.data(); }
    VorEntity* const* end() const { return _items.data() + _items.size(); }

    void shrink();

  private:
    using Items = Jt::Few<VorEntity*>;
    VorEntity*& at(int index) { return _items[std::size_t(index)]; }
    bool counted(int index) const { return !_counted || (*_counted)[std::size_t(index)]; }
    void makeRoom(int count);
    void hold(int index, VorEntity* entity, bool isCounted, bool isNewPlace);
    void put(int index, VorEntity* entity, bool isCounted);
    void drop(int from, int count);

    Items _items;
    std::unique_ptr<std::vector<bool>> _counted; // of each item; null while all of them are
};

void warnOfIndex(int index, int length); ///< what any list says to an index outside it

} // namespace quill
