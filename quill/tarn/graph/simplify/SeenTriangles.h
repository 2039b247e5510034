#pragma once

#include <quill/tarn/graph/Placement.h>
#include <quill/tarn/graph/Shapes.h>

namespace Jt {

inline JtVec3f placedAt(const JtVec3f& p, const JtMatrix4d& m) {
    const double x = p[0], y = p[1], z = p[2];
    JtVec3f placed;
    for (int k = 0; k < 3; ++k) placed[k] = float(x * m[0][k] + y * m[1][k] + z * m[2][k] + m[3][k]);
    return placed;
}

/// Calls f with the three points of each triangle below a node, in the node's own coordinates. Of levels of
/// detail the finest is seen.
template <class F> void forEachSeenTriangle(const JtNode& node, F&& f, const JtMatrix4d& placement = {}) {
    if (const auto* shape = as<JtShape>(&node)) {
        const bool moves = !placement.isIdentity();
        shape->forEachTriangle([&](const JtVec3f* p, const JtVec3f*) {
            if (!moves) return f(p);
            const JtVec3f placed[] = {placedAt(p[0], placement), placedAt(p[1], placement),
                                      placedAt(p[2], placement)};
            f(placed);
        });
    }
    for (const SharedPtr<JtNode>& child : node.children()) {
        JtMatrix4d room;
        const JtMatrix4d* own = placementOf(*child, room);
        forEachSeenTriangle(*child, f, own ? *own * placement : placement);
        if (node.isA(JtRangeLOD::classTypeID())) break;
    }
}

} // namespace Jt
