#pragma once

#include "../Describe.h"

#include <XTBodies.h>

// XT bodies need a library that was started with VorMARBEL_ON.

namespace content {

/// A cylinder in millimetres with ids and monikers, a red wall and a top of brass.
inline xt::Ptr<VorXTBody> addXT(VorPart& part) {
    using namespace xt;
    using xt::F;
    part.setUnits(VorMILLIMETERS);
    F::setUnits(VorMILLIMETERS, Checked());
    const Ptr<VorXTBody> body = cylinder(10, 30);
    body->setBodyId(7, Checked());
    body->addBodyMoniker(F::createXTBodyMoniker(70, "host"));
    int id = 100;
    for (VorXTFace* one : facesOf(body)) {
        one->setEntityId(++id, Checked());
        one->addEntityMoniker(F::createXTEntityMoniker(id * 10, guid()));
    }
    edgeOf(facesOf(body)[0])->setEntityId(5, Checked());
    facesOf(body)[0]->setXTMaterial(color(1, 0, 0, 0.5f), Checked());
    const Ptr<VorMaterial> brass = VorEntityFactory::createMaterial();
    const float yellow[] = {0.75f, 0.5f, 0.25f, 1};
    brass->setDiffuseColor(yellow, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE,
                           VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    facesOf(body)[2]->setMaterial(brass, Checked());
    part.addBody(body, Checked());
    return body;
}

/// Of a part whose bodies can be edited. A face with a colour gets a material from its shape too, which is
/// left out.
inline std::string describeXT(VorPart& part) {
    using namespace xt;
    std::ostringstream out;
    VorXTBody* body = nullptr;
    for (int b = 0, error = 0, id = 0; part.getBody(b, body, error); ++b) {
        body->getBodyId(id, Checked());
        out << "body " << id << " with " << body->numBodyMonikers() << " monikers\n";
        for (VorXTFace* one : facesOf(body)) {
            one->getEntityId(id, Checked());
            out << " face " << id;
            edgeOf(one)->getEntityId(id, Checked());
            out << " edge " << id;
            for (int m = 0; m < one->numEntityMonikers(); ++m) {
                VorXTEntityMoniker* moniker = nullptr;
                VorXTMonikerGuid* owner = nullptr;
                one->getEntityMoniker(moniker, m);
                moniker->getInternals(id, owner);
                out << " moniker " << id << (owner == guid() ? "" : " of another");
            }
            VorXTMaterial* colour = nullptr;
            VorMaterial* material = nullptr;
            float* rgba = nullptr;
            if (one->getXTMaterial(colour, error) && colour && colour->getColor(rgba))
                out << " colour ";
            else if (one->getMaterial(material, error) && material && material->getDiffuseColor(rgba))
                out << " material ";
            out << describe::numbers(rgba, 4) << "\n";
        }
    }
    return out.str();
}

} // namespace content
