#pragma once

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <new>
#include <type_traits>
#include <vector>

// Arrays that a method of the interface hands to its caller, who releases them with
// VorEntityFactory::deleteMemory.

namespace quill {

/// Room for `count` values; null for none of them.
template <class T>
    requires std::is_trivially_copyable_v<T>
T* handOut(std::size_t count) {
    if (count == 0) return nullptr;
    if (count > PTRDIFF_MAX / sizeof(T)) throw std::bad_alloc();
    void* memory = std::malloc(count * sizeof(T));
    if (!memory) throw std::bad_alloc();
    return static_cast<T*>(memory);
}

/// A copy of these values.
template <class T> std::remove_const_t<T>* handOut(T* values, std::size_t count) {
    auto* copy = handOut<std::remove_const_t<T>>(count);
    if (copy) std::memcpy(copy, values, count * sizeof(T));
    return copy;
}
template <class T> T* handOut(const std::vector<T>& values, int count) {
    return handOut(values.data(), std::size_t(count));
}

} // namespace quill
