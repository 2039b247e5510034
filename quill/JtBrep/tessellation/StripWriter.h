#pragma once

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

namespace quill {

/// Joins triangles that come one after the other and share an edge into strips.
class StripWriter {
  public:
    /// Strips go to `ends` and `vertices`; `flip` turns every triangle over.
    StripWriter(std::vector<std::uint32_t>& ends, std::vector<std::uint32_t>& vertices, bool flip)
        : _ends(ends), _vertices(vertices), _flip(flip) {}
    ~StripWriter() { close(); }
    StripWriter(const StripWriter&) = delete;

    void triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        if (_flip) std::swap(b, c);
        if (extend(a, b, c) || extend(b, c, a) || extend(c, a, b)) return;
        close();
        _vertices.insert(_vertices.end(), {a, b, c});
    }

    void close() {
        if (_vertices.size() > _ends.back()) _ends.push_back(std::uint32_t(_vertices.size()));
    }

  private:
    /// Takes the triangle in when a, b is the edge at which the strip is open.
    bool extend(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        const std::size_t length = _vertices.size() - _ends.back();
        if (length < 3) return false;
        std::uint32_t* last = &_vertices.back();
        for (int turns = length == 3 ? 3 : 1; turns > 0; --turns) { // a single triangle can start anywhere
            const bool odd = length % 2;
            if (a == last[odd ? 0 : -1] && b == last[odd ? -1 : 0]) {
                _vertices.push_back(c);
                return true;
            }
            if (length == 3) std::swap(last[-2], last[-1]), std::swap(last[-1], last[0]);
        }
        return false;
    }

    std::vector<std::uint32_t>& _ends;
    std::vector<std::uint32_t>& _vertices;
    bool _flip;
};

} // namespace quill
