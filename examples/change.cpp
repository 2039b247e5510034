// Opens a file, finds a part, changes its name, colour, place and a property, deletes another, and writes the
// file back. It makes the file first.

#include <quill/quill.h>

#include <iostream>
#include <sstream>

namespace {

using F = VorEntityFactory;

// A VorString can be written to a stream, and that turns it into a std::string that can be
// compared and joined.
std::string text(const VorString& text) { return (std::ostringstream() << text).str(); }

// The result is a bare pointer that nobody holds yet. The caller has to hang it into a model, as
// makeFile() does with addChild().
VorPart* plate(const char* name) {
    VorPart* part = F::createPart(name, 1);
    const VorEntityPtr<VorTriStripSet> square = F::createTriStripSet();
    float corners[] = {0, 0, 0, 9, 0, 0, 0, 9, 0, 9, 9, 0};
    square->addPrim(corners, 4);
    part->addPolyShape(square, 0);
    part->addProp(F::createProperty("Wood", "oak"));
    return part;
}

void makeFile(VorCADExporter& exporter) {
    const VorEntityPtr<VorAssembly> shelf = F::createAssembly("shelf", 1);
    VorPart* board = plate("board");
    shelf->addChild(board);
    // The same board stands on the shelf a second time, so the shelf has three children but only
    // two parts. A change to the board shows in both places.
    shelf->addChild(F::createInstance(board));
    shelf->addChild(plate("label"));
    exporter.exportJt(shelf);
}

/// The first node of that name; instances answer the name of what they place.
VorHierarchy* find(VorHierarchy* node, const std::string& name) {
    // The node is tested before its children and the children in their order, so with equal names
    // the one that comes first wins.
    if (text(node->name()) == name) return node;
    if (!node->isOfType(VorEntity::VorASSEMBLY)) return nullptr;
    auto* assembly = static_cast<VorAssembly*>(node);
    for (int i = 0; i < assembly->numChildren(); ++i)
        if (VorHierarchy* found = find(assembly->child(i), name)) return found;
    // Null means that nothing below this node has the name. main() relies on that to see that the
    // label is gone.
    return nullptr;
}

void edit(VorAssembly& shelf) {
    // makeFile() puts a board and a label on the shelf, and the edits count on both being there.
    VorHierarchy* board = find(&shelf, "board");
    board->setName("top board");

    const VorEntityPtr<VorMaterial> red = F::createMaterial();
    const float colour[] = {1, 0, 0, 1};
    red->setDiffuseColor(colour, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE,
                         VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    red->setScope(VorAttrib::VorSHARED); // the part, wherever it stands
    board->setMaterial(red);

    const VorEntityPtr<VorTransform> higher = F::createTransform();
    higher->translate(0.0, 0.0, 300.0);
    board->setTransform(higher);

    // The property is made as "Wood" but looked up as "Wood::". The old one goes first, so that a
    // single value is left for main() to read.
    board->deleteProp("Wood::");
    board->addProp(F::createProperty("Wood", "ash"));

    shelf.removeChild(find(&shelf, "label"));
}

// The importer goes at the end of this function; the returned pointer is what keeps the model.
VorEntityPtr<VorHierarchy> open(const char* file) {
    const VorEntityPtr<VorCADImporter> importer = F::createCADImporter();
    importer->setShapeLoadOption(VorCADImporter::VorALL_LODS, 0);  // all that the file holds,
    importer->setBrepLoadOption(VorCADImporter::VorBREP_AND_TESS); // since the rest would be gone afterwards
    return importer->import(file);
}

} // namespace

int main() {
    F::init();
    bool ok = false;
    {
        const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
        exporter->setExportPath("example-out");
        makeFile(*exporter);
        {
            // This pointer ends with its block, so the edited model is released before the file is
            // opened again for the check.
            const VorEntityPtr<VorHierarchy> shelf = open("example-out/shelf.jt");
            if (shelf) edit(static_cast<VorAssembly&>(*shelf));
            ok = shelf && exporter->exportJt(shelf);
        }
        const VorEntityPtr<VorHierarchy> shelf = open("example-out/shelf.jt");
        VorHierarchy* board = shelf ? find(shelf, "top board") : nullptr;
        VorProperty* wood = nullptr;
        VorString key, kind;
        // Each test guards the next: without a board there is nothing to ask for the property, and
        // getProp() has to set wood before it is used. A board also implies a shelf, so the last
        // search has a root.
        ok = ok && board && board->getProp("Wood::", wood) && wood->getInternal(key, kind) &&
             !find(shelf, "label");
        if (ok) std::cout << "The " << board->name() << " is of " << kind << " now.\n";
    }
    F::fini();
    return ok ? 0 : 1;
}
