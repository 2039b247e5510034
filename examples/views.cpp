// Sets up a section view with a note in a font of its own, writes the part, reads it back and lists what each
// view shows.

#include <quill/quill.h>

#include <iostream>

namespace {

// The type id comes from T itself, so the unchecked cast fits the entity that was asked for. The
// name given here is what printViews prints later.
template <class T> T& create(VorPart& part, const char* name) {
    T& entity = *static_cast<T*>(VorEntityFactory::createPMI(T::classTypeID(), &part));
    entity.setName(name);
    return entity;
}

/// A set with one character: a hollow triangle in the place of "V".
int makeFont() {
    const VorEntityPtr<VorPMIGlyph> glyph = VorEntityFactory::createGlyph(VorEntity::VorPMIOUTLINEGLYPH);
    const int straight[] = {1}, starts[] = {0}, codes[] = {'V'};
    // Both loops are x, y pairs. The outer triangle runs counterclockwise and the hole clockwise,
    // and the first argument of addOutlineLoop differs too: 1 for the outer loop, 0 for the hole.
    const double outer[] = {0.5, 0, 1, 1, 0, 1}, hole[] = {0.5, 0.2, 0.15, 0.9, 0.85, 0.9};
    auto& outlines = static_cast<VorPMIOutlineGlyph&>(*glyph);
    outlines.addOutlineLoop(1, 1, straight, starts, 3, outer);
    outlines.addOutlineLoop(0, 1, straight, starts, 3, hole);

    // Codes and glyphs are parallel arrays, so 'V' gets the triangle. The call fills in the number
    // of the set, by which the note in makeFlange chooses its font.
    VorPMIGlyph* glyphs[] = {glyph};
    int font = 0;
    VorPMIGlyphSetTable::addGlyphSet("Workshop signs", 1, codes, glyphs, font);
    return font;
}

VorEntityPtr<VorPart> makeFlange() {
    VorEntityPtr<VorPart> flange = VorEntityFactory::createPart("flange", 1);

    auto& axis = create<VorPMIReferenceAxis>(*flange, "Bore axis");
    // Two points in one array: the axis runs from z = -5 to z = 25.
    const double ends[] = {0, 0, -5, 0, 0, 25};
    axis.setAxis(ends);
    axis.setDrawStyleType(VorPMI_LINE_CENTERLINE);

    auto& note = create<VorPMINote>(*flange, "Finish");
    const double box[] = {0, 0, 4, 0, 0, 4};
    note.addVisualTextData("V", box, makeFont(), 0, 0);

    // The symbol has to exist before the section that derives from it. Its plane has its z axis
    // along y, the direction in which the view below looks, so the cut is seen head-on.
    auto& symbol = create<VorPMICuttingPlaneSymbol>(*flange, "A");
    symbol.setCuttingPlaneSymbol(CutterTypePLANE, Visible);
    symbol.setPlaneZAxis(0, 1, 0, Visible);
    auto& section = create<VorPMISection>(*flange, "A-A");
    section.setDerivesFromCuttingPlaneSymbol(&symbol, Visible);
    section.setCapDisplay(1, Visible);

    auto& view = create<VorPMIModelView>(*flange, "Through the bore");
    view.setCameraType(CameraTypeORTHOGRAPHIC, Visible);
    // Eye and target differ only in y, from -200 to 0, so the camera looks along +y, at right
    // angles to the bore axis.
    view.setEyePosition(0, -200, 10);
    view.setTargetPoint(0, 0, 10);
    view.setStyle(ModelViewStyleSHADEDWITHEDGES, Visible);
    // A view refers to its members by id and CAD type, not by pointer. The cutting plane symbol
    // isn't among them, so the view has three members. The list names its element type because the
    // three pointers have different types.
    for (const VorPMIEntity* shown : std::initializer_list<VorPMIEntity*>{&axis, &note, &section})
        view.addMember(shown->getId(), shown->getCadType());
    return flange;
}

/// The number of members that it found.
int printViews(VorUnitHierarchy& node) {
    int found = 0;
    for (int v = 0; v < node.numPMI(VorEntity::VorPMIMODELVIEW); ++v) {
        VorPMIEntity* entity = nullptr;
        node.getPMI(v, entity, VorEntity::VorPMIMODELVIEW);
        // The reference is bound to the view itself, so it stays right when findPMI puts other
        // entities into the pointer below. The name is reused as well, but only after that of the
        // view is printed.
        const auto& view = static_cast<VorPMIModelView&>(*entity);
        VorString name, path;
        int members = 0, id = 0, type = 0;
        view.getName(name);
        view.numMembers(members);
        std::cout << name << "\n";
        // The id is looked up under each of the three kinds in turn, and a hit counts only if the
        // name can be read. Members of other kinds are neither printed nor counted.
        for (int m = 0; m < members && view.getMember(m, id, type, path); ++m)
            for (const auto kind :
                 {VorEntity::VorPMIREFERENCEAXIS, VorEntity::VorPMINOTE, VorEntity::VorPMISECTION})
                if (node.findPMI(id, kind, entity) && entity->getName(name)) {
                    std::cout << "  " << entity->typeIDName() << " " << name << "\n";
                    ++found;
                }
    }
    return found;
}

} // namespace

int main() {
    VorEntityFactory::init();
    bool ok = false;
    {
        // The inner block releases exporter, importer and part before fini is called.
        const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
        exporter->setExportPath("example-out");
        exporter->exportJt(makeFlange());

        const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
        importer->setPMILoadOption(VorCADImporter::VorPART_AND_ASM);
        const VorEntityPtr<VorHierarchy> flange = importer->import("example-out/flange.jt");
        // Three is the number of members that makeFlange gives its view: axis, note and section. A
        // failed import ends the test before the cast.
        ok = flange && printViews(static_cast<VorUnitHierarchy&>(*flange)) == 3;
    }
    VorEntityFactory::fini();
    return ok ? 0 : 1;
}
