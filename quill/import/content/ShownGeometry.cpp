/*
 * Tells which shapes in a part's file are meshes of its faces, bodies or wires, and which are
 * shapes in their own right. noteShownGeometry stores the kinds of geometry the part has in its
 * levelsInFile. shownInFile judges by that record and the shape's mark, not by the present
 * geometry, so the record has to be filled first. countMeshedLevels goes by the part as it is at
 * the call, and hasMeshesOfGeometry needs both.
 */
#include <quill/import/content/ShownGeometry.h>

#include <quill/brep/topology/_VorBrep.h>
#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/JtBrepColors.h>

#include <algorithm>

namespace quill {
namespace {

struct Geometry {
    explicit Geometry(const _VorPart& part) : bodies(part.hasXTBrepData()) {
        const _VorBrep* const brep = part.brep();
        // A ULP counts as faces only where there is no XT data: a part with both, but no B-rep
        // faces, has bodies and no faces.
        faces = (brep && brep->hasFaces()) || (part.ulp() && !bodies);
        wires = brep && brep->hasWires();
    }
    bool bodies, faces, wires;
};

} // namespace

void noteShownGeometry(_VorPart& part, JtNode* levels) {
    if (part.loadState().isLoading()) return; // the host may have changed it meanwhile
    const Geometry has(part);
    _VorPart::LevelsInFile& file = part.levelsInFile();
    file.ofFaces = has.faces, file.ofBodies = has.bodies, file.ofWires = has.wires;
    // Without levels the earlier count stays as it was.
    if (levels) file.meshed = countMeshedLevels(part, *levels);
}

Shown shownInFile(const JtNode& shape, const _VorPart& part) {
    const _VorPart::LevelsInFile& file = part.levelsInFile();
    const std::optional<Shown> mark = markOf(shape);
    if (mark == Shown::own) return Shown::own;
    if (shape.isA(JtPolylineSet::classTypeID())) return file.ofWires ? Shown::wires : Shown::own;
    if (!shape.isA(JtTriStripSet::classTypeID())) return Shown::own;
    // With just one of the two kinds in the file, that kind beats the mark: a set marked as faces
    // in a file with only bodies is taken for bodies. With both, the mark decides and an unmarked
    // set goes to the bodies.
    if (file.ofFaces != file.ofBodies) return file.ofFaces ? Shown::faces : Shown::bodies;
    return file.ofFaces ? mark.value_or(Shown::bodies) : Shown::own;
}

bool lookAlike(const JtNode& a, const JtNode& b, const _VorPart& part, std::optional<Shown> shown) {
    const auto shapesOf = [&](const JtNode& level) {
        std::vector<const JtNode*> shapes;
        const auto add = [&](const JtNode& shape) {
            if (!shown || (shape.isA(JtVertexShape::classTypeID()) && shownInFile(shape, part) == shown))
                shapes.push_back(&shape);
        };
        if (!level.isA(JtGroup::classTypeID())) add(level);
        for (const Jt::SharedPtr<JtNode>& shape : level.children()) add(*shape);
        return shapes;
    };
    const auto isSame = [](const JtNode* x, const JtNode* y) {
        const auto *mesh = Jt::as<const JtVertexShape>(x), *other = Jt::as<const JtVertexShape>(y);
        const auto *solids = Jt::as<const JtAggPrimSet>(x), *others = Jt::as<const JtAggPrimSet>(y);
        // Meshes without packed data are never the same by this test, so two empty pointers don't
        // pass for a match.
        return (mesh && other && mesh->meshData().packed() &&
                mesh->meshData().packed() == other->meshData().packed()) ||
               (solids && others && solids->primitives() == others->primitives());
    };
    const auto isEqual = [](const auto& x, const auto& y) { return x == y || x->isEqualHook(y.get()); };
    // Order counts, for shapes as for attributes. Two different levels with no shapes of the
    // wanted kind are alike.
    return &a == &b || std::ranges::equal(shapesOf(a), shapesOf(b), [&](const JtNode* x, const JtNode* y) {
        return isSame(x, y) && std::ranges::equal(x->attributes(), y->attributes(), isEqual);
    });
}

bool hasVisibleGeometry(const _VorPart& part) {
    const Geometry has(part);
    return has.faces || has.bodies || has.wires;
}

bool hasMeshesOfGeometry(const _VorPart& part) {
    const _VorPart::LevelsInFile& file = part.levelsInFile();
    return hasVisibleGeometry(part) &&
           (file.ofFaces || file.ofBodies || file.ofWires || !(file.meshed == _VorPart::MeshedLevels()));
}

_VorPart::MeshedLevels countMeshedLevels(const _VorPart& part, JtNode& levels) {
    const Geometry has(part);
    _VorPart::MeshedLevels count;
    if (!has.faces && !has.bodies && !has.wires) return count;
    for (const Jt::SharedPtr<JtNode>& level : levels.children()) {
        Jt::SharedPtrVec<JtShape> shapes;
        Jt::collectShapeNodes(*level, JtShape::classTypeID(), shapes);
        const auto show = [&](const JtType& type, Shown what) {
            return std::ranges::any_of(shapes, [&](const auto& shape) {
                return shape->isA(type) && markOf(*shape).value_or(what) == what;
            });
        };
        // A level adds at most one to each count, however many shapes it has. An unmarked strip
        // set fits either kind: in a part with faces and bodies it adds one to both, while one
        // marked as faces adds to the faces alone.
        count.faces += has.faces && show(JtTriStripSet::classTypeID(), Shown::faces);
        count.bodies += has.bodies && show(JtTriStripSet::classTypeID(), Shown::bodies);
        count.wires += has.wires && show(JtPolylineSet::classTypeID(), Shown::wires);
    }
    return count;
}

} // namespace quill
