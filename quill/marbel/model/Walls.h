#pragma once

#include <quill/marbel/model/Entities.h>

#include <optional>

namespace marbel {

/// Faces of a solid that hang together: its outside, or the wall of a cavity.
class Wall {
  public:
    std::vector<Face*> faces;
    JtBox3d box;          ///< while there are others
    int depth = 0;        ///< how many others lie around it
    std::size_t next = 0; ///< the smallest of those

    bool surrounds(const Point& place) { return shareOf(place) > 0.5; }
    /// Whether the place and all about it, by more than triangles are off, lie in that space, or all outside.
    bool isCertainOf(const Point& place);
    /// A place well within the space that it closes off; a thin one has none.
    std::optional<Point> middle();
    const std::vector<Point>& corners(); ///< of its triangles

  private:
    double shareOf(const Point& place); // of all directions in which the place sees it: all, or none

    std::optional<std::vector<Point>> _corners;
    std::optional<Point> _middle;
    bool _searched = false;
};

/// Tells each wall of those around it. They come out by where they begin; one without a size is left out.
std::vector<Wall> nested(std::vector<Wall> walls);
/// Whether no thin layer between two walls leaves the depth of this one in doubt.
bool isDepthCertain(Wall& wall, std::vector<Wall>& walls);
bool fillTheSameSpace(const Wall& a, const Wall& b);
std::vector<Wall> wallsOf(Body& body); ///< of its solid regions, nested

} // namespace marbel
