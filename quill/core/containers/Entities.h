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

    int size() const { return int(_items.size() - front()); }
    bool holds(int index) const { return index >= 0 && index < size(); }
    VorEntity* operator[](int index) const; ///< null, with a warning, outside
    /// For loops: neither checks nor messages an item.
    VorEntity* const* begin() const { return _items.data() + front(); }
    VorEntity* const* end() const { return _items.data() + _items.size(); }

    void shrink();

    /// What a holder makes to find things in a long list; a short one has no room for it. The holder keeps it
    /// true to each item that comes or goes. It ends when the list is emptied.
    struct Finder {
        virtual ~Finder() = default;
    };
    bool isLong() const { return size() >= 512; } ///< so that a look at all items takes longer than a Finder
    Finder* finder() const { return _beside ? _beside->finder.get() : nullptr; }
    void setFinder(std::unique_ptr<Finder> finder) const;

  private:
    using Items = Jt::Few<VorEntity*>;
    struct Beside {
        std::vector<bool> counted; // of each item; empty while all of them are
        std::size_t front = 0;     // places that items have left: a long list is often emptied from there
        std::unique_ptr<Finder> finder;
    };
    std::size_t front() const { return _beside ? _beside->front : 0; }
    VorEntity*& at(int index) { return _items[front() + std::size_t(index)]; }
    bool counted(int index) const {
        return !_beside || _beside->counted.empty() || _beside->counted[std::size_t(index)];
    }
    void makeRoom(int count);
    void hold(int index, VorEntity* entity, bool isCounted, bool isNewPlace);
    void put(int index, VorEntity* entity, bool isCounted);
    void drop(int from, int count);

    Items _items;
    mutable std::unique_ptr<Beside> _beside; // of few lists
};

void warnOfIndex(int index, int length); ///< what any list says to an index outside it

} // namespace quill
