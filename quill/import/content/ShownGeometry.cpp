#include <quill/import/content/ShownGeometry.h>

#include <quill/brep/topology/_VorBrep.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/JtBrepColors.h>

#include <algorithm>

namespace quill {
namespace {

struct Geometry {
    explicit Geometry(const _VorPart& part) : bodies(part.hasXTBrepData()) {
        const _VorBrep* const brep = part.brep();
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
    if (levels) file.meshed = countMeshedLevels(part, *levels);
}

Shown shownInFile(const JtNode& shape, const _VorPart& part) {
    const _VorPart::LevelsInFile& file = part.levelsInFile();
    const std::optional<Shown> mark = markOf(shape);
    if (mark == Shown::own) return Shown::own;
    if (shape.isA(JtPolylineSet::classTypeID())) return file.ofWires ? Shown::wires : Shown::own;
    if (!shape.isA(JtTriStripSet::classTypeID())) return Shown::own;
    if (file.ofFaces != file.ofBodies) return file.ofFaces ? Shown::faces : Shown::bodies;
    return file.ofFaces ? mark.value_or(Shown::bodies) : Shown::own;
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
        count.faces += has.faces && show(JtTriStripSet::classTypeID(), Shown::faces);
        count.bodies += has.bodies && show(JtTriStripSet::classTypeID(), Shown::bodies);
        count.wires += has.wires && show(JtPolylineSet::classTypeID(), Shown::wires);
    }
    return count;
}

} // namespace quill
