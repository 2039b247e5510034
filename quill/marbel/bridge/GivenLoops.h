#pragma once

#include <quill/marbel/model/Entities.h>

// Brings the loops of a B-rep into the form of the kernel: each with its face on the left, one edge for both
// sides of a seam, and no coedges at poles.

namespace marbel {

struct GivenLoop {
    Loop* loop;
    bool isOuter; ///< as the B-rep has it
    /// 0 when only the direction of the loop tells on which side of it the face lies
    double area = 0;
};
struct GivenFace {
    Face* face;
    std::vector<GivenLoop> loops;
};

/// Gives each edge as its precision how far its ends and curves lie apart, and answers what is usual for
/// faces with sides that have none.
double measureGaps(const std::vector<GivenFace>& faces, double widestGap);

/// How far apart sides may lie that are one edge: exactly, as in a B-rep that was drawn well, and where all
/// around their faces do.
struct SideGaps {
    double exact, finest, loosest;
};
/// Coedges that lie on each other get one edge: the two sides of a seam, or those of two faces. Else only
/// those for which the B-rep names none.
void joinSides(const std::vector<GivenFace>& faces, const SideGaps& gaps, bool alsoNamed);

/// Lengths that tell what is one point: whatever was meant, as it was drawn, and exactly.
struct Slack {
    double widestGap, finest, tiny;
};
/// Refuses a loop that isn't closed. All edges need their curves before.
void settleLoops(GivenFace& face, const Slack& slack);

/// The first open one of faces that nearly close off a space: all sides have a partner, though some lie too
/// far apart to be joined, or beside several. Else null.
const Face* findAlmostClosed(const std::vector<GivenFace>& faces, double widestGap);

/// Turns loops without an area that run against the faces around them.
void alignWithNeighbours(const std::vector<GivenFace>& faces);

/// Of a ball or a ring, a face may be all, or all but for one hole.
bool isWithoutBorder(const Surface& surface);

} // namespace marbel
