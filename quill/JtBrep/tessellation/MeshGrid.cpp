#include <quill/JtBrep/tessellation/MeshGrid.h>

#include <quill/JtBrep/tessellation/StripWriter.h>

#include <numeric>

namespace {

using Diagonal = std::array<std::uint32_t, 2>;

/// Whether one diagonal of a cell lies clearly closer to the surface than the other. Where the two directions
/// of parameters are slanted to each other, one runs along a bend and the other across it.
bool isCloser(const PVStrips& strips, const Diagonal& one, const Diagonal& other) {
    const auto stray = [&](const Diagonal& d) { // eight times that of an arc with these normals
        const JtVec3f way = strips.positions[d[1]] - strips.positions[d[0]];
        const float bend = std::abs(dot(way, strips.normals[d[1]] - strips.normals[d[0]]));
        return bend > 1e-4f * length(way) ? bend : 0; // less may be rounding
    };
    return stray(one) < 0.9f * stray(other);
}

} // namespace

template <class V> void MeshGrid<V>::init(int rows, int columns) {
    // Nothing has to move. Room for a long side isn't kept, or a few long and a few wide grids would add up
    // to a huge one.
    for (Index& list : index) list.clear();
    _capacity[0] = _capacity[1] = 16;
    reserve(rows, columns);
    index[0].resize(rows);
    index[1].resize(columns);
    for (Index& list : index) std::iota(list.begin(), list.end(), 0u);
    for (Index& list : breaks) list.clear();
    _inside.clear();
}

/// Makes room without moving a vertex to another slot. Capacities double, so that lines can come one by one.
template <class V> void MeshGrid<V>::reserve(int rows, int columns) {
    const int before = _capacity[1];
    const int wanted[2] = {rows, columns};
    for (int d = 0; d < 2; ++d)
        if (wanted[d] > _capacity[d]) _capacity[d] = std::max(2 * _capacity[d], wanted[d]);
    _nodes.resize(std::max(_nodes.size(), std::size_t(_capacity[0]) * _capacity[1]));
    if (_capacity[1] != before) // the last row first: each one moves towards the end
        for (int row = numRows(); row-- > 1;)
            std::copy_backward(_nodes.begin() + std::size_t(row) * before,
                               _nodes.begin() + std::size_t(row) * before + numColumns(),
                               _nodes.begin() + std::size_t(row) * _capacity[1] + numColumns());
}

template <class V> void MeshGrid<V>::storeLine(const std::vector<V>& line, std::size_t at, int direction) {
    for (std::size_t i = 0; i < line.size(); ++i) (direction == 0 ? slot(at, i) : slot(i, at)) = line[i];
}

template <class V> bool MeshGrid<V>::insertLine(const std::vector<V>& line, int position, int direction) {
    const int across = count(1 - direction);
    if (count(direction) > 0 && int(line.size()) != across) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    const int slot = count(direction);
    reserve(numRows() + (direction == 0), numColumns() + (direction == 1));
    storeLine(line, slot, direction);
    index[direction].insert(index[direction].begin() + position, slot);
    return true;
}

template <class V> bool MeshGrid<V>::replaceLine(const std::vector<V>& line, int position, int direction) {
    if (int(line.size()) != count(1 - direction)) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    storeLine(line, index[direction][position], direction);
    return true;
}

template <class V> void MeshGrid<V>::resetCells() {
    const bool any = numRows() > 1 && numColumns() > 1;
    _inside.clear();
    _inside.resize(any ? std::size_t(numRows() - 1) * (numColumns() - 1) : 0, true);
}

template <class V> void MeshGrid<V>::buildStrips(JtParaTessCntxThread& context) const {
    if (_inside.empty()) return;
    // Vertices are numbered as the strips come to them; most grids keep only a part of theirs.
    _numbers.assign(std::size_t(numRows()) * numColumns(), -1);
    std::uint32_t used = 0;
    context.strips.resizeVertices(_numbers.size());
    const auto numberOf = [&](int row, int column) {
        int& number = _numbers[std::size_t(row) * numColumns() + column];
        if (number < 0) {
            number = int(used++);
            context.strips.setVertex(std::size_t(number), node(row, column));
        }
        return std::uint32_t(number);
    };
    // Strips run along the longer side.
    const bool down = numColumns() < numRows();
    const int lanes = (down ? numColumns() : numRows()) - 1, steps = (down ? numRows() : numColumns()) - 1;
    quill::StripWriter writer(context.strips.ends, context.strips.indices, false);
    for (int lane = 0; lane < lanes; ++lane) {
        writer.close();
        bool slanted = false; // the strip: its triangles have the other diagonals
        for (int step = 0; step < steps; ++step) {
            if (!(down ? inside(step, lane) : inside(lane, step))) {
                writer.close();
                slanted = false;
                continue;
            }
            // The side where the strip comes in and the one where it leaves, each from left to right
            std::uint32_t in[2], out[2];
            for (const int i : {0, 1}) in[i] = down ? numberOf(step, lane + 1 - i) : numberOf(lane + i, step);
            for (const int i : {0, 1})
                out[i] = down ? numberOf(step + 1, lane + 1 - i) : numberOf(lane + i, step + 1);
            if (context.currentFaceReversed) std::swap(in[0], in[1]), std::swap(out[0], out[1]);
            if (isCloser(context.strips, {in[0], out[1]}, {in[1], out[0]})) {
                writer.triangle(in[0], in[1], out[1]);
                if (!slanted) writer.close(); // a strip can't go on from here
                writer.triangle(in[0], out[1], out[0]);
                slanted = true;
            } else {
                if (slanted) writer.close();
                writer.triangle(in[0], in[1], out[0]);
                writer.triangle(out[0], in[1], out[1]);
                slanted = false;
            }
        }
    }
    writer.close();
    context.strips.resizeVertices(used);
    context.flushPrimitives();
}

template class MeshGrid<PVVertex<float>>;
template class MeshGrid<PVVertex<double>>;
