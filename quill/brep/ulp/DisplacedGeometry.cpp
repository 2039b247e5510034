/*
 * Moves a part's precise faces, XT bodies and both lists of shapes into a holder that hangs on its
 * light form, and later moves them back. displaceGeometry() starts with putBackGeometry(), so what
 * an earlier call took off is gathered in again and goes into the new holder. The part must
 * already have its light form, since the holder is stored in part.ulp().
 */
#include <quill/brep/ulp/DisplacedGeometry.h>

#include <quill/brep/VorBrep.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/shapes/VorPrim.h>
#include <quill/shapes/VorShape.h>

#include <utility>

namespace quill {

DisplacedGeometry::~DisplacedGeometry() {
    if (!bodies) return;
    try {
        // The reference goes first, or these bodies would still be held when releaseUnheld() runs.
        bodies.reset();
        JtXTBrep::releaseUnheld();
    } catch (...) { // the next one to release bodies tries again
    }
}

void displaceGeometry(_VorPart& part, const Jt::SharedPtr<JtXTBrep>& bodies) {
    part.setJtXTBrep(bodies.get());
    putBackGeometry(part); // what has come since joins that
    const auto displaced = std::make_shared<DisplacedGeometry>();
    // Read after putBackGeometry(), which restores the value from before an earlier displacement.
    displaced->areMeshesKept = part.levelsInFile().areKept;
    VorBrep* brep = nullptr;
    if (part.getBrep(brep)) {
        displaced->brep = brep;
        part.setBrep(static_cast<VorBrep*>(nullptr));
    }
    displaced->shapes = std::exchange(part.polyShapes(), {});
    displaced->solids = std::exchange(part.primShapes(), {});
    if (JtXTBrep* all = nullptr; part.getJtXTBrep(all)) displaced->bodies = all;
    part.setJtXTBrep(nullptr);
    part.ulp()->displaced = displaced;
}

void putBackGeometry(_VorPart& part) {
    const auto displaced = part.ulp() ? std::exchange(part.ulp()->displaced, nullptr) : nullptr;
    if (!displaced) return;
    // The old lists go back whole, and what the part has gained since is appended behind them at
    // the same level.
    const _VorPart::Levels shapes = std::exchange(part.polyShapes(), std::move(displaced->shapes)),
                           solids = std::exchange(part.primShapes(), std::move(displaced->solids));
    for (int level = 0; level < std::ssize(shapes); ++level)
        for (const VorEntityPtr<VorEntity>& shape : shapes[std::size_t(level)])
            part.appendPolyShape(static_cast<VorShape*>(shape.get()), level);
    for (int level = 0; level < std::ssize(solids); ++level)
        for (const VorEntityPtr<VorEntity>& solid : solids[std::size_t(level)])
            part.appendPrimShape(static_cast<VorPrim*>(solid.get()), level);
    if (displaced->brep) part.setBrep(displaced->brep);
    part.levelsInFile().areKept = displaced->areMeshesKept;
    if (!displaced->bodies) return;
    // These tags are read before setJtXTBrep() replaces the bodies, then added to the old ones.
    const JtVec<int> added = part.xtBodyTags();
    part.setJtXTBrep(displaced->bodies.get());
    if (!added.empty()) part.addXTBodyHandles(added);
}

} // namespace quill
