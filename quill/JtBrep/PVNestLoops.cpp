/*
 * Works out which loops lie in which and sorts them into groups, each a boundary followed by its
 * holes. pvNestLoops first marks islands by clearing their reversed flags, then turns each loop to
 * match its flag and files it, and last takes the moved holes out of the first group. It changes
 * the caller's loops, as the groups share them.
 */
#include <quill/JtBrep/PVNestLoops.h>

template <class T> bool pvLoopInsideLoop(const PVPolygon<T>* outer, const PVPolygon<T>* loop, bool& inside) {
    constexpr T margin = T(1e-6);
    inside = false;
    if (!outer || !loop) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    if (!outer->paramRange.holds(loop->paramRange.min, margin) ||
        !outer->paramRange.holds(loop->paramRange.max, margin))
        return true;
    for (const PVVertex<T>& vertex : loop->vertices) {
        T distance;
        const bool within = pvPointInPolygon(*outer, vertex.param, 1, distance);
        // A vertex too near the boundary along v is passed over; the first clear one inside
        // settles it, and a loop with none clear counts as outside.
        if (distance > margin) inside = within;
        if (inside) break;
    }
    return true;
}

template <class T> bool pvNestLoops(const PVLoopGroup<T>& loops, std::vector<PVLoopGroup<T>>& groups) {
    if (groups.size() != 1 || groups[0].empty() || loops.empty()) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    const auto lies = [](const Jt::SharedPtr<PVPolygon<T>>& loop, const Jt::SharedPtr<PVPolygon<T>>& outer) {
        bool inside = false;
        pvLoopInsideLoop(outer.get(), loop.get(), inside);
        return inside;
    };
    // A copy of the pointer, since adding groups below can move the storage of groups[0].
    const Jt::SharedPtr<PVPolygon<T>> boundary = groups[0][0];
    if (loops.size() == 1) {
        if (lies(loops[0], boundary)) groups[0].push_back(loops[0]);
        return true;
    }
    for (std::size_t i = 0; i < loops.size(); ++i) {
        for (std::size_t j = 0; j < loops.size(); ++j)
            if (i != j && loops[j]->reversed &&
                lies(loops[i], loops[j])) { // only within one that is no island itself
                loops[i]->reversed = false;
                break;
            }
    }
    // Sized before any loop is added, so only holes that the region had at first can move to an
    // island.
    std::vector<std::uint8_t> moved(groups[0].size(), 0);
    for (const auto& loop : loops) {
        loop->fixOrientation();
        if (loop->reversed) {
            if (lies(loop, boundary)) groups[0].push_back(loop);
            continue;
        }
        groups.push_back({loop});
        for (std::size_t h = 1; h < moved.size(); ++h)
            if (!moved[h] && lies(groups[0][h], loop)) {
                groups.back().push_back(groups[0][h]);
                moved[h] = 1;
            }
    }
    // Goes from the back so that erasing doesn't shift the indices still to come: with 1 and 3
    // moved, 3 goes first.
    for (std::size_t h = moved.size(); h-- > 1;)
        if (moved[h]) groups[0].erase(groups[0].begin() + h);
    return true;
}

#define PV_NEST_LOOPS(T)                                                                                     \
    template bool pvLoopInsideLoop(const PVPolygon<T>*, const PVPolygon<T>*, bool&);                         \
    template bool pvNestLoops(const PVLoopGroup<T>&, std::vector<PVLoopGroup<T>>&);
PV_NEST_LOOPS(float)
PV_NEST_LOOPS(double)
