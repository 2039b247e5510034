/*
 * Finds the triangles that share an edge with a given one, by a list of triangles at each corner
 * that the first valid query builds.
 */
#include <quill/tarn/graph/simplify/Simplifiers.h>

#include <algorithm>

// Lists the triangles at each corner, one corner's after the other's. They begin at _starts[corner] then.
void JtMappedTriSet::listTriangles() const {
    int highest = -1;
    for (const int corner : _corners) highest = std::max(highest, corner);
    // One entry more than there are corners, so that _starts[corner + 1] ends the last corner's
    // list too.
    _starts.resize(std::size_t(highest) + 2, 0);
    _atCorner.resize(_corners.size());
    for (const int corner : _corners) ++_starts[std::size_t(corner)];
    // The sums are where each list ends, and filling from the back moves them to where it begins.
    // Triangles 0 1 2 and 0 2 3 have counts 2, 1, 2, 1, 0, sums 2, 3, 5, 6, 6 and starts 0, 2, 3,
    // 5, 6.
    unsigned sum = 0;
    for (unsigned& start : _starts) start = sum += start;
    for (std::size_t i = _corners.size(); i-- > 0;)
        _atCorner[--_starts[std::size_t(_corners[i])]] = unsigned(i / 3);
}

bool JtMappedTriSet::findNeighbors(int triangle, int a, int b, JtVec<int>& neighbors) const {
    neighbors.clear();
    const auto has = [&](unsigned t, int corner) {
        const int* corners = _corners.data() + 3 * std::size_t(t);
        return corners[0] == corner || corners[1] == corner || corners[2] == corner;
    };
    // False means that a and b are no edge of this triangle; an edge without neighbours gives true
    // and an empty list.
    if (triangle < 0 || std::size_t(triangle) >= _corners.size() / 3 || a == b ||
        !has(unsigned(triangle), a) || !has(unsigned(triangle), b))
        return false;
    if (_starts.empty()) listTriangles();
    const auto count = [&](int corner) {
        return _starts[std::size_t(corner) + 1] - _starts[std::size_t(corner)];
    };
    if (count(b) < count(a)) std::swap(a, b); // many may meet in the middle of a disc
    for (unsigned i = _starts[std::size_t(a)]; i < _starts[std::size_t(a) + 1]; ++i)
        if (const unsigned other = _atCorner[i]; other != unsigned(triangle) && has(other, b))
            neighbors.push_back(int(other));
    return true;
}
