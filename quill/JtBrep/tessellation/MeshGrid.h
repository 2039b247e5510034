#pragma once

#include <quill/JtBrep/tessellation/JtParaTessCntxThread.h>

/// The vertices of a face on lines of constant u (rows) and constant v (columns). Lines are put in anywhere
/// without moving vertices: each keeps its storage slot, and index lists give the order.
///
/// Directions: 0 means rows, 1 columns. A line holds one vertex for each storage slot of the other direction.
template <class V> class MeshGrid {
  public:
    using Index = JtVec<std::uint32_t>;

    void init(int rows, int columns); ///< storage only grows, and keeps its old contents
    int numRows() const { return int(index[0].size()); }
    int numColumns() const { return int(index[1].size()); }
    std::size_t room() const { return _nodes.capacity(); } ///< of the storage, in vertices
    int count(int direction) const { return int(index[direction].size()); }

    V& node(int row, int column) { return slot(index[0][row], index[1][column]); }
    const V& node(int row, int column) const { return const_cast<MeshGrid*>(this)->node(row, column); }
    V& slot(std::size_t row, std::size_t column) { return _nodes[row * _capacity[1] + column]; }
    const V& slot(std::size_t row, std::size_t column) const {
        return const_cast<MeshGrid*>(this)->slot(row, column);
    }

    /// False, with the error recorded and nothing changed, when the line has the wrong length.
    bool insertLine(const std::vector<V>& line, int position, int direction);
    bool replaceLine(const std::vector<V>& line, int position, int direction);

    /// Which cells belong to the face: those between two neighbouring rows and columns.
    void resetCells(); ///< all do
    bool& inside(int row, int column) { return _inside[std::size_t(row) * (numColumns() - 1) + column]; }
    bool inside(int row, int column) const { return const_cast<MeshGrid*>(this)->inside(row, column); }
    bool hasCell(int row, int column) const { ///< inside; there is none beyond the sides
        return row >= 0 && column >= 0 && row + 1 < numRows() && column + 1 < numColumns() &&
               inside(row, column);
    }
    bool usesNode(int row, int column) const { ///< as the corner of a cell
        return hasCell(row, column) || hasCell(row - 1, column) || hasCell(row, column - 1) ||
               hasCell(row - 1, column - 1);
    }

    /// Lays strips over the cells that are inside, and flushes them.
    void buildStrips(JtParaTessCntxThread& context) const;

    Index index[2];  ///< the storage slot of each row and column
    Index breaks[2]; ///< those at which an adaptive tessellation is sure to keep a line

  private:
    void reserve(int rows, int columns);
    void storeLine(const std::vector<V>& line, std::size_t slot, int direction);

    std::vector<V> _nodes;
    int _capacity[2] = {0, 0};
    Jt::Array<bool> _inside;
    mutable std::vector<int> _numbers; // working storage of buildStrips()
};
