#pragma once

#include <quill/marbel/model/Entities.h>

namespace marbel {

struct Finding {
    MB_state state;
    Entity *first, *second;
    Point point;
    double gap = 0; ///< above 0 where the precision of `first`, an edge or a vertex, is too fine for it
};

/// What is wrong with a body or a face: its structure, closed loops, ends on curves, edges on surfaces,
/// ranges and the number of fins. Gaps count when they exceed both `tolerance` and the precision of their
/// entities.
std::vector<Finding> inspect(Entity& root, double tolerance);

/// Faces that look the wrong way: their loops run around them clockwise, or they show a solid the side that
/// its other faces turn away. Where all that hang together do, as in a lump that is inside out, one stands
/// for them.
std::vector<Finding> findTurnedFaces(Entity& root);

/// Gaps up to the tolerance become the precision of their edge or vertex. The larger ones are answered, with
/// the faces that no mesh can show.
std::vector<Finding> absorbGaps(Body& body, double tolerance);

} // namespace marbel
