#pragma once

#include <quill/core/VorRefCounted.h>

#include <type_traits>
#include <utility>

namespace quill {

/// An entity that a pointer names, and whether there are references on it to own
template <class T> struct NamedEntity {
    T* entity = nullptr;
    const VorRefCounted* counted() const {
        if constexpr (std::is_base_of_v<VorRefCounted, T>)
            return entity;
        else
            return nullptr;
    }
};

// Only a plain VorEntity has to be asked. That is done as long as it is surely there: an object of a manager
// may be gone when its holder lets go of it.
template <class T>
    requires std::is_same_v<VorEntity, std::remove_const_t<T>>
struct NamedEntity<T> {
    NamedEntity(T* named = nullptr) : entity(named), _isCounted(named && named->isRefCounted()) {}
    T* entity;
    const VorRefCounted* counted() const {
        return _isCounted ? static_cast<const VorRefCounted*>(entity) : nullptr;
    }

  private:
    bool _isCounted;
};

} // namespace quill

/// Owns one reference on an entity, when the entity is counted. It takes the new entity before it lets the
/// old one go, so that an object may be put back in place of itself. Every member that holds an entity is
/// one.
template <class T> class VorEntityPtr {
    using Named = quill::NamedEntity<T>;

  public:
    VorEntityPtr() = default;
    VorEntityPtr(T* entity) : _named{entity} { hold(_named); }
    VorEntityPtr(const VorEntityPtr& other) : _named(other._named) { hold(_named); }
    VorEntityPtr(VorEntityPtr&& other) noexcept : _named(std::exchange(other._named, {})) {}
#if defined __cpp_exceptions
    ~VorEntityPtr() {
        try {
            reset();
        } catch (...) { // an object that fails while it dies must not take its holder with it
        }
    }
#else
    ~VorEntityPtr() { reset(); }
#endif

    VorEntityPtr& operator=(T* entity) { return *this = VorEntityPtr(entity); }
    VorEntityPtr& operator=(const VorEntityPtr& other) { return *this = VorEntityPtr(other); }
    VorEntityPtr& operator=(VorEntityPtr&& other) {
        release(std::exchange(_named, std::exchange(other._named, {})));
        return *this;
    }

    void reset() { release(std::exchange(_named, {})); }
    /// Gives the entity to a caller who has no reference on it yet; its count may be 0 afterwards.
    T* handOut() {
        const Named named = std::exchange(_named, {});
        if (const VorRefCounted* counted = named.counted()) counted->unrefNoDelete();
        return named.entity;
    }

    T* get() const { return _named.entity; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    operator T*() const { return get(); }

  private:
    static void hold(const Named& named) {
        if (const VorRefCounted* counted = named.counted()) counted->ref();
    }
    static void release(const Named& named) {
        if (const VorRefCounted* counted = named.counted()) counted->unref();
    }

    Named _named;
};
