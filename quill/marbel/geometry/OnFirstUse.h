#pragma once

#include <atomic>
#include <memory>

namespace marbel {

/// Something that is made when it is first asked for. Several threads may ask: then one's is kept.
template <class T> class OnFirstUse {
  public:
    OnFirstUse() = default;
    OnFirstUse(const OnFirstUse&) = delete;
    ~OnFirstUse() { delete _value.load(); }

    template <class Make> const T& get(Make&& make) const { ///< `make` answers a unique_ptr
        const T* value = _value.load(std::memory_order_acquire);
        if (value) return *value;
        std::unique_ptr<const T> made = make();
        return _value.compare_exchange_strong(value, made.get()) ? *made.release() : *value;
    }

  private:
    mutable std::atomic<const T*> _value = nullptr;
};

} // namespace marbel
