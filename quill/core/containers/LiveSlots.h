#pragma once

#include <cstddef>
#include <vector>

namespace quill {

/// Which of many numbered slots are still in use. The i-th of those is found in a time that grows with the
/// logarithm of their number (Fenwick 1994).
class LiveSlots {
  public:
    std::size_t size() const { return _counts.size(); }
    void reset(std::size_t size) {
        _counts.clear();
        while (_counts.size() < size) append();
    }
    void append() {
        const std::size_t at = size() + 1;
        int count = 1;
        for (std::size_t step = 1; step < lowBit(at); step *= 2) count += _counts[at - step - 1];
        _counts.push_back(count);
    }
    void drop(std::size_t slot) {
        for (std::size_t at = slot + 1; at <= size(); at += lowBit(at)) --_counts[at - 1];
    }
    /// How many are in use before that one
    int before(std::size_t slot) const {
        int count = 0;
        for (std::size_t at = slot; at > 0; at -= lowBit(at)) count += _counts[at - 1];
        return count;
    }
    /// The one with `index` others before it; size() when there are not so many
    std::size_t find(int index) const {
        std::size_t at = 0, step = 1;
        while (step * 2 <= size()) step *= 2;
        for (; step > 0; step /= 2)
            if (at + step <= size() && _counts[at + step - 1] <= index) index -= _counts[(at += step) - 1];
        return at;
    }

  private:
    static std::size_t lowBit(std::size_t at) { return at & (~at + 1); }

    std::vector<int> _counts; // each of the slots that its place, from 1 on, has in its lowest bit
};

} // namespace quill
