// Builds a cylinder as an XT body, checks it, writes it to a JT file, and reads it back for editing. Its wall
// has two ring edges and no seam.

#include <quill/quill.h>

#include <iostream>

namespace {

using XT = VorXTEntityFactory;

const double alongX[] = {1, 0, 0}, alongZ[] = {0, 0, 1};
int error = 0; // each call leaves its own; what went wrong on the way shows in the check

VorXTEdge* makeRing(const double* centre, double radius) {
    VorXTEdge* edge = XT::createXTEdge(error);
    edge->setCurve(XT::createXTCircle(centre, alongX, alongZ, radius, error), error);
    return edge;
}

/// Seen from outside, a face lies on the left of its fins.
void addLoop(VorXTFace* face, VorXTEdge* ring, int sense) {
    VorXTFin* fin = XT::createXTFin(error);
    fin->setEdge(ring, error);
    fin->setSense(sense, error);
    VorXTLoop* loop = XT::createXTLoop(error);
    loop->addChild(fin, error);
    face->addChild(loop, error);
}

VorEntityPtr<VorXTBody> makeCylinder(double radius, double height) {
    const double foot[] = {0, 0, 0}, head[] = {0, 0, height};
    VorXTEdge *lower = makeRing(foot, radius), *upper = makeRing(head, radius);

    VorXTFace *wall = XT::createXTFace(error, 1), *bottom = XT::createXTFace(error, 2),
              *top = XT::createXTFace(error, 3);
    wall->setSurface(XT::createXTCylinder(foot, alongX, alongZ, radius, error), error);
    addLoop(wall, lower, 1);
    addLoop(wall, upper, 0);
    bottom->setSurface(XT::createXTPlane(foot, alongX, alongZ, error), 0,
                       error); // it looks against its plane
    addLoop(bottom, lower, 0);
    top->setSurface(XT::createXTPlane(head, alongX, alongZ, error), error);
    addLoop(top, upper, 1);

    const float red[] = {1, 0, 0, 1};
    VorXTMaterial* colour = XT::createXTMaterial();
    colour->setColor(red);
    top->setXTMaterial(colour, error);

    // The fronts of the faces bound the void around the body, their backs the solid.
    VorEntityPtr<VorXTBody> body = XT::createXTBody(error);
    for (const bool solid : {false, true}) {
        VorXTShell* shell = XT::createXTShell(error);
        for (VorXTFace* face : {wall, bottom, top}) {
            VorXTFacade* side = XT::createXTFacade(error);
            side->addChild(face, error);
            side->setSense(solid ? 0 : 1, error);
            shell->addChild(side, error);
        }
        VorXTRegion* region = XT::createXTRegion(error);
        region->setSolid(solid, error);
        region->addChild(shell, error);
        body->addChild(region, error);
    }
    return body;
}

bool write() {
    const VorEntityPtr<VorXTBody> body = makeCylinder(10, 30);
    const VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList();
    VorEntityList* list = faults;
    int numFaults = 0;
    if (!body->checkValidity(numFaults, list, error) || numFaults > 0) return false;

    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("pin", 1);
    part->setUnits(VorMILLIMETERS); // those of the XT factory
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath("example-out");
    return part->addBody(body, error) && exporter->exportJt(part);
}

bool read() {
    const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    importer->setBrepLoadOption(VorCADImporter::VorBREP_AND_TESS);
    importer->setXTBrepEditOption(VorCADImporter::VorXTBREP_FOR_EDIT_ON);
    const VorEntityPtr<VorHierarchy> root = importer->import("example-out/pin.jt");
    VorXTBody* body = nullptr;
    if (!root || !root->isOfType(VorEntity::VorPART) || !static_cast<VorPart&>(*root).getBody(0, body, error))
        return false;
    std::cout << "Read a body of " << body->numChildren(error) << " regions; see example-out/pin.txt\n";
    return body->print("example-out/pin.txt", error);
}

} // namespace

int main() {
    VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON);
    XT::setUnits(VorMILLIMETERS, error);
    const bool ok = write() && read();
    VorEntityFactory::fini();
    return ok ? 0 : 1;
}
