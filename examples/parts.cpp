// Writes a product of 200 parts, a file for each. Then, as on another day, it changes one part, adds one,
// deletes one, saves the product in place and deletes the files that it needs no more. It tells what that has
// changed, and what went wrong.

#include <quill/quill.h>

#include <filesystem>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
#include <vector>

namespace {

using F = VorEntityFactory;
namespace fs = std::filesystem;

std::string text(const VorString& text) { return (std::ostringstream() << text).str(); }

/// Prints the faults of an import or export, and answers whether there were none.
bool isFine(VorEntityList* found) {
    const VorEntityPtr<VorEntityList> faults = found;
    for (int i = 0; i < faults->length(); ++i) {
        const auto* fault = static_cast<VorFault*>((*faults)[i]);
        std::cout << fault->getMessage() << " (" << fault->getContextString() << ")\n";
    }
    return faults->length() == 0;
}

VorPart* makeTile(int number, const char* colour) {
    const VorEntityPtr<VorVertexPool> pool =
        F::createVertexPool(VorVertexPool::VorNONE, VorVertexPool::VorNONE, nullptr);
    const float x = 10.0f * float(number);
    float corners[] = {x, 0, 0, x + 9, 0, 0, x + 9, 9, 0, x, 9, 0};
    int first = 0, end = 0;
    pool->addVertices(corners, 4, nullptr, 0, nullptr, 0, nullptr, nullptr, first, end);

    const VorEntityPtr<VorTriStripSet> mesh = F::createTriStripSet(pool);
    unsigned triangles[] = {0, 1, 2, 0, 2, 3}, starts[] = {0, 3, 6};
    mesh->addPrims(2, starts, triangles, 6, 0);

    VorPart* tile = F::createPart(("tile" + std::to_string(number)).c_str(), 1);
    tile->addPolyShape(mesh, 0);
    tile->addProp(F::createProperty("Colour", colour));
    return tile;
}

bool write(VorHierarchy* root) {
    const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
    exporter->setExportPath("example-out");
    VorEntityList* faults = nullptr;
    const int written = exporter->exportJt(root, faults);
    return isFine(faults) && written;
}

VorEntityPtr<VorAssembly> read() {
    const VorEntityPtr<VorCADImporter> importer = F::createCADImporter();
    importer->setShapeLoadOption(VorCADImporter::VorALL_LODS, 0);
    importer->setBrepLoadOption(VorCADImporter::VorBREP_AND_TESS);
    VorEntityList* faults = nullptr;
    const VorEntityPtr<VorHierarchy> root = importer->import("example-out/floor.jt", faults);
    return isFine(faults) ? static_cast<VorAssembly*>(static_cast<VorHierarchy*>(root)) : nullptr;
}

/// What each part carries. Among its properties is one of the library's own that counts the triangles.
std::map<std::string, std::string> inventory(const VorAssembly& floor) {
    std::map<std::string, std::string> parts;
    for (int i = 0; i < floor.numChildren(); ++i) {
        const VorHierarchy* part = floor.child(i);
        std::string& carried = parts[text(part->name())];
        int count = 0;
        part->numProps(count);
        for (int k = 0; k < count; ++k) {
            VorString key, value;
            VorProperty* property = nullptr;
            part->getProp(k, key, property);
            if (property->getInternal(key, value)) carried += text(key) + "=" + text(value) + " ";
        }
    }
    return parts;
}

void edit(VorAssembly& floor) {
    floor.child(17)->deleteProp("Colour::");
    floor.child(17)->addProp(F::createProperty("Colour", "blue"));

    floor.addChild(makeTile(200, "white"));
    floor.removeChild(42);
}

void noteFiles(const VorAssembly& assembly, std::set<fs::path>& names) {
    for (int i = 0; i < assembly.numChildren(); ++i) {
        const VorHierarchy* node = assembly.child(i);
        VorString file;
        if (node->getJtFilename(file)) names.insert(fs::path(text(file)).filename());
        if (node->isOfType(VorEntity::VorASSEMBLY)) noteFiles(static_cast<const VorAssembly&>(*node), names);
    }
}

/// Deletes the files of parts that a product has no more, and answers their number. Only with VorPER_PART,
/// where no other product leads into its directory, and once no model in memory holds deleted parts.
int tidyUp(const fs::path& product) {
    const VorEntityPtr<VorCADImporter> importer = F::createCADImporter();
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST); // the others are only named
    const VorEntityPtr<VorHierarchy> root = importer->import(product.c_str());
    if (!root || !root->isOfType(VorEntity::VorASSEMBLY)) return 0;
    std::set<fs::path> named;
    noteFiles(static_cast<const VorAssembly&>(*root), named);

    std::vector<fs::path> left;
    for (const auto& entry : fs::directory_iterator(fs::path(product).replace_extension()))
        if (entry.path().extension() == ".jt" && !named.contains(entry.path().filename()))
            left.push_back(entry.path());
    for (const fs::path& file : left) fs::remove(file);
    return int(left.size());
}

int tellChanges(const std::map<std::string, std::string>& before,
                const std::map<std::string, std::string>& after) {
    int changes = 0;
    const auto tell = [&](const std::string& name, const char* what) {
        std::cout << name << what << "\n";
        ++changes;
    };
    for (const auto& [name, carried] : before)
        if (!after.contains(name))
            tell(name, " is gone");
        else if (after.at(name) != carried)
            tell(name, " has changed");
    for (const auto& [name, carried] : after)
        if (!before.contains(name)) tell(name, " is new");
    return changes;
}

} // namespace

int main() {
    F::init();
    bool ok = false;
    {
        const VorEntityPtr<VorAssembly> floor = F::createAssembly("floor", 1);
        for (int i = 0; i < 200; ++i) floor->addChild(makeTile(i, "white"));
        ok = write(floor);
    }
    {
        const VorEntityPtr<VorAssembly> floor = read();
        ok = ok && floor;
        if (ok) {
            const auto before = inventory(*floor);
            edit(*floor);
            ok = write(floor);
            const VorEntityPtr<VorAssembly> saved = read();
            ok = ok && saved && tellChanges(before, inventory(*saved)) == 3;
        }
    }
    ok = ok && tidyUp("example-out/floor.jt") == 1;
    F::fini();
    return ok ? 0 : 1;
}
