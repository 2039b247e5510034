#pragma once

#include <quill/marbel/model/Entities.h>
#include <quill/marbel/model/Refusal.h>

#include <unordered_map>

namespace marbel {

/// The entities of one side. A tag minus the first is the place; what is deleted leaves an empty one, and no
/// tag comes again.
class Table {
  public:
    Table(int firstTag, int endTag) : _first(firstTag), _end(endTag) {}

    Entity* find(int tag) const {
        return tag >= _first && std::size_t(tag - _first) < _entities.size() ? _entities[tag - _first].get()
                                                                             : nullptr;
    }
    template <class T = Entity> T& get(int tag) const {
        Entity* entity = find(tag);
        require(entity, MB_NO_ENTITY);
        require(T::takes(entity->cls), MB_WRONG_CLASS);
        return static_cast<T&>(*entity);
    }
    template <class F> void forEach(F&& f) const {
        for (const auto& entity : _entities)
            if (entity) f(*entity);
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

    void touch(Entity& entity) { entity.edited = ++_clock; }
    std::uint64_t now() const { return _clock; }

  private:
    int _first, _end;
    std::vector<std::unique_ptr<Entity>> _entities;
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
