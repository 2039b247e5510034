#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace Jt {

/// Boxes that may come one after the other, and those of them that a box meets. A box more, and a search that
/// finds little, take about the logarithm of their number.
///
/// Runs of them, each as long as a power of two, are trees of their own, which halve the run at their middles
/// (Bentley and Saxe 1980).
template <class Box, int axes> class BoxIndex {
  public:
    std::size_t size() const { return _items.size(); }
    void clear() { _items.clear(), _bounds.clear(); }
    void add(const Box& box) { ///< they are numbered from 0 on
        put(box);
        build(size() - lastRun(size()), size());
    }
    void addAll(std::size_t count, auto&& boxOf) {
        for (std::size_t i = 0; i < count; ++i) put(boxOf(i));
        for (std::size_t end = size(); end > 0; end -= lastRun(end)) build(end - lastRun(end), end);
    }
    /// Tells the number of each that it overlaps or touches, in no order.
    void find(const Box& box, auto&& tell) const {
        for (std::size_t end = size(); end > 0; end -= lastRun(end))
            search(box, end - lastRun(end), end, tell);
    }

  private:
    struct Item {
        Box box;
        std::size_t number;
    };
    static constexpr std::size_t few = 16; // are looked at one by one
    static std::size_t lastRun(std::size_t end) { return end & (~end + 1); }
    static bool meet(const Box& a, const Box& b) {
        for (int i = 0; i < axes; ++i)
            if (a.min[i] > b.max[i] || a.max[i] < b.min[i]) return false;
        return true;
    }

    void put(const Box& box) {
        _items.push_back({box, size()});
        _bounds.emplace_back();
    }
    void build(std::size_t first, std::size_t end) {
        if (end - first <= few) return;
        const std::size_t middle = (first + end) / 2;
        Box& bounds = _bounds[middle] = Box();
        for (std::size_t i = first; i < end; ++i) bounds.extend(_items[i].box);
        int longest = 0;
        for (int i = 1; i < axes; ++i)
            if (bounds.max[i] - bounds.min[i] > bounds.max[longest] - bounds.min[longest]) longest = i;
        const auto at = [this](std::size_t place) { return _items.begin() + std::ptrdiff_t(place); };
        std::nth_element(at(first), at(middle), at(end), [longest](const Item& a, const Item& b) {
            return a.box.min[longest] < b.box.min[longest];
        });
        build(first, middle);
        build(middle, end);
    }
    void search(const Box& box, std::size_t first, std::size_t end, auto& tell) const {
        const std::size_t middle = (first + end) / 2;
        if (end - first <= few) {
            for (std::size_t i = first; i < end; ++i)
                if (meet(box, _items[i].box)) tell(_items[i].number);
        } else if (meet(box, _bounds[middle])) {
            search(box, first, middle, tell);
            search(box, middle, end, tell);
        }
    }

    std::vector<Item> _items;
    std::vector<Box> _bounds; // of the tree whose middle is there
};

} // namespace Jt
