// Makes a copy of a product for a supplier. It consists of new nodes that get only what he is to have: names,
// places, units, meshes and diffuse colours. Textures, solid primitives, harnesses and the light form aren't
// copied.

#include <quill/quill.h>

#include <filesystem>
#include <iostream>
#include <map>
#include <vector>

namespace {

using F = VorEntityFactory;
using Copies = std::map<VorHierarchy*, VorEntityPtr<VorUnitHierarchy>>;

/// Null for what isn't to be copied
VorEntityPtr<VorAttrib> copyOf(VorAttrib& old) {
    if (old.isOfType(VorEntity::VorTRANSFORM)) {
        const VorEntityPtr<VorTransform> place = F::createTransform();
        double* elements = nullptr;
        static_cast<VorTransform&>(old).getTElements(elements);
        place->setTElements(elements);
        F::deleteMemory(elements);
        return place.get();
    }
    if (!old.isOfType(VorEntity::VorMATERIAL)) return {};
    const VorEntityPtr<VorMaterial> material = F::createMaterial();
    float* colour = nullptr;
    VorAttrib::VorFieldInheritanceType ofColour, ofAlpha;
    VorAttrib::Scope scope;
    static_cast<VorMaterial&>(old).getDiffuseColor(colour, ofColour, ofAlpha);
    material->setDiffuseColor(colour, ofColour, ofAlpha);
    F::deleteMemory(colour);
    old.getScope(scope);
    material->setScope(scope);
    return material.get();
}

/// Old materials and transforms carry names and properties, so there are new ones. `from` and `to` may be the
/// same.
template <class Holder> void copyLooks(const Holder& from, Holder& to) {
    std::vector<VorEntityPtr<VorAttrib>> copies;
    for (int i = 0; i < from.numAttribs(VorEntity::VorATTRIB); ++i) {
        VorAttrib* old = nullptr;
        if (from.getAttrib(i, old, VorEntity::VorATTRIB)) copies.push_back(copyOf(*old));
    }
    while (to.numAttribs(VorEntity::VorATTRIB) > 0) to.deleteAttrib(0, VorEntity::VorATTRIB);
    for (VorAttrib* copy : copies)
        if (copy) to.addAttrib(copy);
}

/// The meshes themselves go into the copy, so don't save the old product afterwards.
void copyMeshes(VorPart& from, VorPart& to) {
    for (int level = 0; level < from.numPolyLODs(); ++level)
        for (int i = 0; i < from.numPolyShapes(level); ++i) {
            VorShape* mesh = nullptr;
            from.getPolyShape(mesh, level, i);
            copyLooks(*mesh, *mesh);
            to.addPolyShape(mesh, level);
        }
}

/// A part or assembly has one copy, wherever it stands.
VorUnitHierarchy* copyOf(VorHierarchy& node, Copies& copies) {
    VorEntityPtr<VorUnitHierarchy>& copy = copies[&node];
    if (copy) return copy;
    VorProperty* ownName = nullptr; // name() may be that of the first place
    VorString key, name = node.name();
    if (node.getProp("Name::", ownName)) ownName->getInternal(key, name);
    if (node.isOfType(VorEntity::VorPART)) {
        VorPart* part = F::createPart(name, 1);
        copy = part;
        copyMeshes(static_cast<VorPart&>(node), *part);
    } else {
        auto& from = static_cast<VorAssembly&>(node);
        VorAssembly* assembly = F::createAssembly(name, 1);
        copy = assembly;
        for (int i = 0; i < from.numChildren(); ++i) {
            VorHierarchy* child = from.child(i);
            if (!child->isOfType(VorEntity::VorINSTANCE)) {
                assembly->addChild(copyOf(*child, copies));
                continue;
            }
            VorInstance* place =
                F::createInstance(copyOf(*static_cast<VorInstance*>(child)->original(), copies));
            assembly->addChild(place);
            place->setName(child->name());
            copyLooks<VorHierarchy>(*child, *place);
        }
    }
    VorUnits units;
    static_cast<VorUnitHierarchy&>(node).getUnits(units);
    copy->setUnits(units);
    copyLooks<VorHierarchy>(node, *copy);
    return copy;
}

/// A cart that stands on one wheel at two places, with some things that stay at home: a weld, a mass, a price
VorEntityPtr<VorAssembly> makeCart() {
    const VorEntityPtr<VorTriStripSet> mesh = F::createTriStripSet();
    float corners[] = {0, 0, 0, 9, 0, 0, 0, 9, 0, 9, 9, 0};
    mesh->addPrim(corners, 4);
    VorMaterial* rubber = F::createMaterial();
    const float red[] = {1, 0, 0, 1};
    rubber->setDiffuseColor(red, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE,
                            VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    rubber->addProp(F::createProperty("Price", 12));
    VorPart* wheel = F::createPart("wheel", 1);
    wheel->addPolyShape(mesh, 0);
    wheel->setMaterial(rubber);
    wheel->setMass(3.5, VorUnitHierarchy::VorDETERMINATION_CAD);

    const VorEntityPtr<VorAssembly> cart = F::createAssembly("cart", 1);
    cart->setUnits(VorMILLIMETERS);
    cart->addChild(wheel);
    cart->addChild(F::createInstance(wheel));
    cart->addFeature(F::createFeature(VorFeature::ResistanceWeld));
    return cart;
}

/// How many of these things a file has, if the wheel is still red; else -1
int countSecrets(const char* file) {
    const VorEntityPtr<VorCADImporter> importer = F::createCADImporter();
    const VorEntityPtr<VorHierarchy> root = importer->import(file);
    if (!root || !root->isOfType(VorEntity::VorASSEMBLY)) return -1;
    auto& cart = static_cast<VorAssembly&>(*root);
    auto& wheel = static_cast<VorPart&>(*cart.child(0));
    VorMaterial* rubber = nullptr;
    float* colour = nullptr;
    if (!wheel.getMaterial(rubber) || !rubber || !rubber->getDiffuseColor(colour)) return -1;
    const bool isRed = colour[0] == 1 && colour[1] == 0;
    F::deleteMemory(colour);
    double mass = 0;
    int properties = 0;
    rubber->numProps(properties);
    if (!isRed) return -1;
    return properties + wheel.getMass(mass, VorUnitHierarchy::VorDETERMINATION_CAD) + cart.numFeatures();
}

bool copyForSupplier() {
    const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
    exporter->setExportPath("example-out");
    if (!exporter->exportJt(makeCart())) return false;

    const VorEntityPtr<VorCADImporter> importer = F::createCADImporter();
    importer->setBrepLoadOption(VorCADImporter::VorTESS_ONLY); // the meshes of precise geometry, too
    const VorEntityPtr<VorHierarchy> cart = importer->import("example-out/cart.jt");
    if (!cart) return false;
    if (VorCaeManager* results = F::getCaeManager()) results->destroyAll(); // they lie on the meshes

    Copies copies;
    std::filesystem::remove_all("for-supplier"); // what lies there would go along
    exporter->setExportPath("for-supplier");
    if (!exporter->exportJt(copyOf(*cart, copies))) return false;
    const int before = countSecrets("example-out/cart.jt"), after = countSecrets("for-supplier/cart.jt");
    std::cout << "Of " << before << " things that stay at home, the copy has " << after << ".\n";
    return before == 3 && after == 0;
}

} // namespace

int main() {
    F::init();
    const bool ok = copyForSupplier();
    F::fini();
    return ok ? 0 : 1;
}
