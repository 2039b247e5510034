// Lays a run of pipe from advanced primitives, writes it as a JT file and reads it back.

#include <quill/quill.h>

#include <iostream>
#include <numbers>

namespace {

using Factory = VorEntityFactory;
// Radii in millimetres, measured from the middle of the pipe; the wall is 57 - 53 = 4 thick. The
// bend radius goes to the centre line.
constexpr double outer = 57, inner = 53, bendRadius = 150;
constexpr double east[] = {1, 0, 0}, north[] = {0, 1, 0}, south[] = {0, -1, 0}, up[] = {0, 0, 1};

/// A square plate with a hole for the pipe
VorAdvPrimDef* makeFlange(const double at[3]) {
    VorAdvPrimLoop* rim = Factory::createAdvPrimLoop();
    const double corners[][2] = {{-90, -90}, {90, -90}, {90, 90}, {-90, 90}};
    // The remainder leads from the last corner back to the first, which closes the rim.
    for (int i = 0; i < 4; ++i) rim->addChild(Factory::createAdvPrimLine(corners[i], corners[(i + 1) % 4]));
    VorAdvPrimLoop* hole = Factory::createAdvPrimLoop();
    const double centre[] = {0, 0}, start[] = {outer, 0}, thickness[] = {0, 0, 12};
    // A full turn clockwise, against the rim, which runs anticlockwise. Its radius is the outer
    // one of the pipe, so the pipe just fits.
    hole->addChild(Factory::createAdvPrimCircle(centre, start, -2 * std::numbers::pi));

    VorAdvPrimExtrudedAreaDef* flange = Factory::createAdvPrimExtrudedArea(at, north, east, thickness, 1);
    flange->addChild(rim);
    flange->addChild(hole);
    return flange;
}

/// Two metres to the east, a quarter bend, and one metre to the north
VorEntityPtr<VorPart> makeRun() {
    const VorEntityPtr<VorPart> part = Factory::createPart("run", 1);
    VorAdvPrimSet* set = Factory::createAdvPrimSet();
    part->setUnits(VorMILLIMETERS);
    part->setAdvPrim(set);

    const VorEntityPtr<VorMaterial> paint = Factory::createMaterial();
    paint->setName("green paint");
    // The pieces have to meet end to end. The first pipe ends at (2000, 0). The bend turns about
    // (2000, 150), starting 150 south of it, which is that same point, and after a quarter it is
    // at (2150, 150), where the last pipe starts.
    const double start[] = {0, 0, 0}, bend[] = {2000, bendRadius, 0},
                 after[] = {2000 + bendRadius, bendRadius, 0};
    VorAdvPrimDef* const pipes[] = {
        Factory::createAdvPrimCylinderPipe(start, north, east, outer, inner, 2000, 1),
        Factory::createAdvPrimTorusPipe(bend, south, up, bendRadius, outer, inner, std::numbers::pi / 2, 1),
        Factory::createAdvPrimCylinderPipe(after, east, north, outer, inner, 1000, 1)};
    // Filled in by addPrimitive() and good for the primitive just added, so the paint has to be
    // attached before the next one overwrites it.
    VorAdvPrimHandle handle = 0;
    for (VorAdvPrimDef* pipe : pipes) // the set disposes of a definition that nobody holds
        if (set->addPrimitive(pipe, handle)) set->addAttrib(handle, paint);
    // No attribute is added with this handle, so the flange gets no paint.
    set->addPrimitive(makeFlange(start), handle);
    return part;
}

int print(VorPart& part) {
    VorAdvPrimSet* set = nullptr;
    int count = 0;
    VorAdvPrimHandle* handles = nullptr;
    // A part without a set, or a set that gives no handles, counts as zero, and main() then
    // reports failure.
    if (!part.getAdvPrim(set) || !set || !set->getPrimHandles(count, handles)) return 0;
    for (int i = 0; i < count; ++i)
        if (VorEntityPtr<VorAdvPrimDef> def; set->getPrimitive(handles[i], def))
            std::cout << handles[i] << ": " << def->typeIDName() << "\n";
    // The array of handles was allocated by the library and goes back to it; the definitions are
    // held by their own pointers.
    Factory::deleteMemory(handles);
    return count;
}

} // namespace

int main() {
    Factory::init();
    bool ok = false;
    {
        const VorEntityPtr<VorCADExporter> exporter = Factory::createCADExporter();
        exporter->setExportPath("example-out");
        exporter->exportJt(makeRun());

        const VorEntityPtr<VorCADImporter> importer = Factory::createCADImporter();
        const VorEntityPtr<VorHierarchy> run = importer->import("example-out/run.jt");
        // Three pipes and a flange make four. The type is tested before the cast, which would not
        // notice a wrong one.
        ok = run && run->isOfType(VorEntity::VorPART) && print(static_cast<VorPart&>(*run)) == 4;
    }
    Factory::fini();
    return ok ? 0 : 1;
}
