#pragma once

#include <quill/tarn/base/Array.h>

namespace Jt {

/// Asks the system to back a block with large pages where it can. Writing to a big fresh block takes about
/// half the time then, most of all from several threads, which otherwise queue for every small page.
void preferLargePages(void* block, std::size_t bytes) noexcept;

/// An array of unset values that is about to be filled as a whole.
template <class T> void resizeToFill(Array<T>& array, std::size_t size) {
    array.resize(size);
    preferLargePages(array.data(), size * sizeof(T));
}

} // namespace Jt
