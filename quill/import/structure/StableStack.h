#pragma once

#include <memory>
#include <optional>
#include <vector>

namespace quill {

/// A stack whose items stay where they are. Unlike a deque it keeps its memory, so that going up and down a
/// million times at one depth takes none.
template <class T> class StableStack {
  public:
    std::size_t size() const { return _size; }
    bool empty() const { return _size == 0; }
    T& back() { return **_places[_size - 1]; }
    const T& back() const { return **_places[_size - 1]; }

    T& emplace_back() {
        if (_size == _places.size()) _places.push_back(std::make_unique<std::optional<T>>());
        return _places[_size++]->emplace();
    }
    void pop_back() { _places[--_size]->reset(); }

  private:
    std::vector<std::unique_ptr<std::optional<T>>> _places;
    std::size_t _size = 0;
};

} // namespace quill
