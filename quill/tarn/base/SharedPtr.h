#pragma once

#include <atomic>
#include <compare>
#include <concepts>
#include <cstddef>
#include <functional>
#include <limits>
#include <utility>
#include <vector>

namespace Jt {

/// Objects of the core layer come and go through its own allocator; here that is the standard one.
class AllocHooked {};

/// Base of everything that several owners hold. The count starts at 0 and is atomic.
class RefCounted : public AllocHooked {
  public:
    RefCounted() = default;
    RefCounted(const RefCounted&) noexcept : AllocHooked() {} // a copy is held by nobody yet
    RefCounted& operator=(const RefCounted&) noexcept { return *this; }

    void ref() const noexcept { _count.fetch_add(1, std::memory_order_relaxed); }
    void ref(int times) const noexcept { _count.fetch_add(times, std::memory_order_relaxed); }
    void release__() const noexcept {
        // The last owner has nobody to agree with, and saves the locked step.
        int before = _count.load(std::memory_order_acquire);
        if ((before & ~inBlock) == 1)
            _count.store(before - 1, std::memory_order_relaxed);
        else
            before = _count.fetch_sub(1, std::memory_order_acq_rel);
        if (before == 1)
            delete this;
        else if ((before & ~inBlock) == 1)
            destroyInBlock();
    }
    int refCount() const noexcept { return _count.load(std::memory_order_relaxed) & ~inBlock; }
    static constexpr int mostReferences = (1 << 30) - 1;

  protected:
    virtual ~RefCounted() = default;

  private:
    friend class ObjectBlocks;
    // Beside the count stands where the object lies.
    static constexpr int inBlock = mostReferences + 1;
    void destroyInBlock() const noexcept;

    mutable std::atomic<int> _count{0};
};

/// One reference on a counted object. It takes the new object before it lets the old one go.
template <class T> class SharedPtr {
  public:
    using element_type = T;

    SharedPtr() noexcept = default;
    SharedPtr(std::nullptr_t) noexcept {}
    SharedPtr(T* object) noexcept : _object(object) {
        if (_object) _object->ref();
    }
    SharedPtr(const SharedPtr& other) noexcept : SharedPtr(other._object) {}
    SharedPtr(SharedPtr&& other) noexcept : _object(std::exchange(other._object, nullptr)) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    SharedPtr(const SharedPtr<U>& other) noexcept : SharedPtr(static_cast<T*>(other.get())) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    SharedPtr(SharedPtr<U>&& other) noexcept : _object(other.handOut()) {}
    ~SharedPtr() {
        if (_object) _object->release__();
    }

    /// Takes over a reference that was counted before.
    static SharedPtr adopt(T* object) noexcept {
        SharedPtr pointer;
        pointer._object = object;
        return pointer;
    }

    /// The opposite: leaves its reference to the caller.
    T* handOut() noexcept { return std::exchange(_object, nullptr); }

    SharedPtr& operator=(SharedPtr other) noexcept {
        std::swap(_object, other._object);
        return *this;
    }
    void reset() noexcept { SharedPtr().swap(*this); }
    void reset(T* object) noexcept { SharedPtr(object).swap(*this); }
    void swap(SharedPtr& other) noexcept { std::swap(_object, other._object); }

    T* get() const noexcept { return _object; }
    T* operator->() const noexcept { return _object; }
    T& operator*() const noexcept { return *_object; }
    explicit operator bool() const noexcept { return _object != nullptr; }
    bool operator==(const SharedPtr& other) const noexcept { return _object == other._object; }
    auto operator<=>(const SharedPtr& other) const noexcept { return _object <=> other._object; }

    /// A copy of its own, of the object's real class.
    SharedPtr clone() const {
        return _object ? SharedPtr(static_cast<T*>(_object->_virtualClone())) : SharedPtr();
    }

    /// For objects that are built on first use while other threads look: the first one to publish wins, and
    /// everybody goes on with the winner.
    T* published() const noexcept {
        return std::atomic_ref<T*>(const_cast<T*&>(_object)).load(std::memory_order_acquire);
    }
    T* publish(SharedPtr built) noexcept {
        T* winner = nullptr;
        const bool first = std::atomic_ref<T*>(_object).compare_exchange_strong(winner, built.get(),
                                                                                std::memory_order_acq_rel);
        return first ? built.handOut() : winner;
    }

  private:
    T* _object = nullptr;
};

/// Many references on one object, counted in one step and given out one by one.
template <class T> class References {
  public:
    References(T& object, std::size_t count) : _object(&object), _left(count) { object.ref(int(count)); }
    References(const References&) = delete;
    ~References() {
        while (_left) take();
    }
    SharedPtr<T> take() noexcept { ///< counts again when they are used up
        if (!_left) return _object;
        --_left;
        return SharedPtr<T>::adopt(_object);
    }

  private:
    T* _object;
    std::size_t _left;
};

template <class T> using SharedPtrVec = std::vector<SharedPtr<T>>;

template <class T, class... A> SharedPtr<T> make(A&&... arguments) {
    return SharedPtr<T>(new T(std::forward<A>(arguments)...));
}

} // namespace Jt

template <class T> struct std::hash<Jt::SharedPtr<T>> {
    std::size_t operator()(const Jt::SharedPtr<T>& object) const noexcept {
        return std::hash<T*>()(object.get());
    }
};
