#pragma once

#include "Describe.h"
#include "Models.h"
#include "content/AdvPrims.h"
#include "content/Annotations.h"
#include "content/Brep.h"
#include "content/Cae.h"
#include "content/Features.h"
#include "content/PMI.h"
#include "content/Views.h"
#include "content/XT.h"

// One model with every kind of content, several of them on one node where they can meet. It needs the kernel.

namespace whole {

inline VorEntityPtr<VorPart> emptyPart(const char* name) {
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart(name, 1);
    part->setUnits(VorMILLIMETERS);
    return part;
}

inline VorEntityPtr<VorPart> block() {
    const auto part = emptyPart("block");
    content::addBrep(*part);
    content::addPMI(*part);
    return part;
}

inline VorEntityPtr<VorPart> light() { // the light form takes the place of all other geometry
    const auto part = emptyPart("light");
    part->setBrep(content::DrilledBlock().brep().get());
    part->generateULP(0.01f);
    part->setBrep(static_cast<VorBrep*>(nullptr));
    return part;
}

inline VorEntityPtr<VorPart> pin() {
    const auto part = emptyPart("pin");
    content::addXT(*part);
    content::addAnnotations(*part);
    return part;
}

inline VorEntityPtr<VorPart> pipes() {
    const auto part = models::part("pipes");
    content::addAdvPrims(*part);
    content::addViews(*part);
    return part;
}

inline VorEntityPtr<VorPart> plate() {
    const auto part = emptyPart("plate");
    content::addCae(*part);
    content::addFeatures(*part);
    return part;
}

inline constexpr VorEntityPtr<VorPart> (*parts[])() = {block, light, pin, pipes, plate};

inline VorEntityPtr<VorAssembly> model() {
    const auto car = models::decoratedCar();
    const auto engine = models::assembly("engine", {});
    for (const auto make : parts) engine->addChild(make());
    engine->addChild(models::placed(static_cast<VorPart*>(engine->child(0)), 0, 0, 9));
    car->addChild(engine);

    // A note on a face of the block, at its second place
    const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
    for (VorEntity* node : std::initializer_list<VorEntity*>{car, engine, engine->child(5)})
        way->append(node);
    VorPMIReference face;
    face.setPath(way);
    face.setEntityId(101);
    face.setEntityType(quill::pmi::endFace);
    static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, car))
        ->addReference(face, 1, 1);
    return car;
}

inline std::string describeContent(VorHierarchy& node) {
    if (node.isOfType(VorEntity::VorINSTANCE)) return {};
    auto& unit = static_cast<VorUnitHierarchy&>(node);
    // The keys in which reference geometry carries its looks come and go; its getters tell the same.
    const std::string keys = unit.numPMI(VorEntity::VorPMIREFERENCEPOINT) ? "" : content::describePMI(unit);
    std::string out = "in " + describe::text(node.name()) + ":\n" + keys +
                      content::describeAnnotations(unit) + content::describeViews(unit) +
                      content::describeFeatures(unit) + content::describeCae(unit);
    if (node.isOfType(VorEntity::VorPART)) {
        auto& part = static_cast<VorPart&>(node);
        return out + content::describeBrep(part) + content::describeXT(part) +
               content::describeAdvPrims(part) + (part.hasULP() ? "light form\n" : "");
    }
    auto& assembly = static_cast<VorAssembly&>(node);
    for (int i = 0; i < assembly.numChildren(); ++i) out += describeContent(*assembly.child(i));
    return out;
}

inline std::string describe(VorHierarchy& root) {
    const std::string structure = describe::node(root), all = describeContent(root); // they load what is late
    return structure + all + content::describeCaeResults();
}

} // namespace whole
