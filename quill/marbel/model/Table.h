#pragma once

#include <quill/marbel/model/Entities.h>
#include <quill/marbel/model/Refusal.h>

#include <unordered_map>

namespace marbel {

/// The entities of one side. A tag minus the first is the place; what is deleted leaves an empty one. Places
/// lie on pages, which go when all on them are empty. Their tags come again once all others had their turn.
class Table {
  public:
    Table(int firstTag, int endTag) : _first(firstTag), _end(endTag) {}

    Entity* find(int tag) const {
        if (tag < _first) return nullptr;
        const auto place = std::size_t(tag - _first);
        const Page* const page = place / pageSize < _pages.size() ? _pages[place / pageSize].get() : nullptr;
        return page ? page->entities[place % pageSize].get() : nullptr;
    }
    template <class T = Entity> T& get(int tag) const {
        Entity* entity = find(tag);
        require(entity, MB_NO_ENTITY);
        require(T::takes(entity->cls), MB_WRONG_CLASS);
        return static_cast<T&>(*entity);
    }
    template <class F> void forEach(F&& f) const {
        for (const auto& page : _pages)
            for (std::size_t i = 0; page && i < pageSize; ++i)
                if (page->entities[i]) f(*page->entities[i]);
    }

    int newTag(); ///< for what is no entity
    Entity& adopt(std::unique_ptr<Entity> entity);
    template <class T> T& make() { return static_cast<T&>(adopt(std::make_unique<T>())); }
    Geometry& make(std::shared_ptr<Shape> shape, Geometry* surface = nullptr, Geometry* curve = nullptr);
    Geometry& makeGeometry(Record record, Geometry* surface = nullptr, Geometry* curve = nullptr);

    using Copies = std::unordered_map<const Entity*, Entity*>;
    /// A copy in this table of the entity and all that it holds.
    Entity& copy(Entity& original, Copies& copies);
    /// Takes it off its holders, and deletes it with what nothing else holds.
    void remove(Entity& entity);
    void takeOff(Entity& entity);
    void clear();

    void touch(Entity& entity) { markEdited(entity, ++_clock); }
    std::uint64_t now() const { return _clock; }

  private:
    static constexpr std::size_t pageSize = 256;
    struct Page {
        std::unique_ptr<Entity> entities[pageSize];
        std::size_t count = 0; // of those that are there
    };
    void dropIfEmpty(std::size_t page);
    static void markEdited(Entity& entity, std::uint64_t when); // with all that hold it

    const int _first, _end;
    std::size_t _page = 0, _used = 0; // the page that gets the next entity, and how many tags of it are given
    std::vector<std::unique_ptr<Page>> _pages;
    std::uint64_t _clock = 0;
};

template <class R> R& recordIn(const Table& table, int tag) {
    R* record = std::get_if<R>(&table.get<Geometry>(tag).shape->record);
    require(record, MB_WRONG_CLASS);
    return *record;
}

/// Removes an entity at the end of the scope, unless it was kept.
class Draft {
  public:
    Draft(Table& table, Entity& entity) : _table(table), _entity(&entity) {}
    Draft(const Draft&) = delete;
    ~Draft() {
        if (_entity) _table.remove(*_entity);
    }
    void keep() { _entity = nullptr; }

  private:
    Table& _table;
    Entity* _entity;
};

} // namespace marbel
