#pragma once

#include <quill/core/VorRefCounted.h>

#include <type_traits>
#include <utility>

/// Owns one reference on an entity, when the entity is counted. It takes the new entity before it lets the
/// old one go, so that an object may be put back in place of itself. Every member that holds an entity is
/// one.
template <class T> class VorEntityPtr {
  public:
    VorEntityPtr() = default;
    VorEntityPtr(T* entity) : _entity(entity) { hold(_entity); }
    VorEntityPtr(const VorEntityPtr& other) : VorEntityPtr(other._entity) {}
    VorEntityPtr(VorEntityPtr&& other) noexcept : _entity(std::exchange(other._entity, nullptr)) {}
    ~VorEntityPtr() {
        try {
            reset();
        } catch (...) { // an object that fails while it dies must not take its holder with it
        }
    }

    VorEntityPtr& operator=(T* entity) {
        if (entity != _entity) {
            hold(entity);
            release(std::exchange(_entity, entity));
        }
        return *this;
    }
    VorEntityPtr& operator=(const VorEntityPtr& other) { return *this = other._entity; }
    VorEntityPtr& operator=(VorEntityPtr&& other) {
        release(std::exchange(_entity, std::exchange(other._entity, nullptr)));
        return *this;
    }

    void reset() { release(std::exchange(_entity, nullptr)); }
    /// Gives the entity to a caller who has no reference on it yet; its count may be 0 afterwards.
    T* handOut() {
        T* entity = std::exchange(_entity, nullptr);
        if (const VorRefCounted* counted = asCounted(entity)) counted->unrefNoDelete();
        return entity;
    }

    T* get() const { return _entity; }
    T* operator->() const { return _entity; }
    T& operator*() const { return *_entity; }
    operator T*() const { return _entity; }

  private:
    // Only a plain VorEntity has to be asked. Objects of managers may be gone when their holder lets go of
    // them.
    static const VorRefCounted* asCounted(const T* entity) {
        if constexpr (std::is_base_of_v<VorRefCounted, T>)
            return entity;
        else if constexpr (std::is_same_v<VorEntity, std::remove_const_t<T>>)
            return entity && entity->isRefCounted() ? static_cast<const VorRefCounted*>(entity) : nullptr;
        else
            return nullptr;
    }
    static void hold(const T* entity) {
        if (const VorRefCounted* counted = asCounted(entity)) counted->ref();
    }
    static void release(const T* entity) {
        if (const VorRefCounted* counted = asCounted(entity)) counted->unref();
    }

    T* _entity = nullptr;
};
