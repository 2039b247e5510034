#pragma once

#include <array>
#include <cstddef>

namespace quill {

/// Which objects changed last in something by which lists count or sort them. A list keeps the number of
/// changes that it knows, and catches up when somebody asks it.
class RecentChanges {
  public:
    void add(const void* object) { _last[_count++ % _last.size()] = object; }
    void addAll() { _count += _last.size() + 1; }
    std::size_t count() const { return _count; }
    /// Tells all that came after the first `known` ones; some of them may be gone. False when they are too
    /// many.
    template <class Tell> bool follow(std::size_t& known, Tell&& tell) const {
        if (_count - known > _last.size()) return false;
        for (; known < _count; ++known) tell(_last[known % _last.size()]);
        return true;
    }

  private:
    std::array<const void*, 64> _last = {}; // at their number modulo the room
    std::size_t _count = 0;
};

} // namespace quill
