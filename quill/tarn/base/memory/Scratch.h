#pragma once

#include <quill/tarn/base/memory/Array.h>

namespace Jt {

/// An array that grows to a size that nobody knows beforehand, and goes when one piece of work is done. It
/// moves to whole large pages early: that wastes room, but takes a fraction of the time.
template <class T> class Scratch : public Array<T> {
  public:
    void makeRoom(std::size_t size) {
        if (size > this->capacity()) [[unlikely]]
            enlarge(std::max(size, 2 * this->capacity()));
    }
    void push_back(T value) {
        makeRoom(this->size() + 1);
        Array<T>::push_back(value);
    }
    void append(const T* values, std::size_t count) { ///< not of this very array
        makeRoom(this->size() + count);
        Array<T>::append(values, count);
    }

  private:
    [[gnu::noinline]] void enlarge(std::size_t room) {
        using namespace LargePages;
        const std::size_t bytes = room * sizeof(T);
        if (bytes < pageBytes / 16) return this->reserve(room);
        const std::size_t pages = (bytes + offsetsBelow + pageBytes - 1) / pageBytes;
        this->reserveToFill((pages * pageBytes - offsetsBelow) / sizeof(T));
    }
};

} // namespace Jt
