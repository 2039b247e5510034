#pragma once

#include <array>
#include <cstddef>

namespace quill {

/// What changed last of that by which lists count or sort their items. A list keeps the number of changes
/// that it knows, and catches up when somebody asks it.
template <class T> class RecentChanges {
  public:
    void add(const T& changed) { _last[_count++ % _last.size()] = changed; }
    void addAll() { _count += _last.size() + 1; }
    std::size_t count() const { return _count; }
    /// Tells all that came after the first `known` ones. False when they are too many.
    template <class Tell> bool follow(std::size_t& known, Tell&& tell) const {
        if (_count - known > _last.size()) return false;
        for (; known < _count; ++known) tell(_last[known % _last.size()]);
        return true;
    }

  private:
    std::array<T, 64> _last = {}; // at their number modulo the room
    std::size_t _count = 0;
};

} // namespace quill
