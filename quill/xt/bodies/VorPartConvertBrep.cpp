#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>
#include <quill/marbel/Bridge.h>
#include <quill/marbel/Kernel.h>
#include <quill/shapes/_VorShape.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/FromJtBrep.h>
#include <quill/xt/attributes/KernelAttributes.h>
#include <quill/xt/tessellation/Tessellation.h>

#include <algorithm>
#include <utility>

using namespace quill;

namespace {

/// Meshes that came with the B-rep are those of its bodies too, when these have its faces in their order.
void handOverMeshes(_VorPart& part, const _VorBrep& from, const JtXTBrep& bodies) {
    _VorPart::LevelsInFile& file = part.levelsInFile();
    file.meshed.bodies = std::max(file.meshed.bodies, std::exchange(file.meshed.faces, 0));
    JtVec<int> tags;
    if (from.allocIndex() != file.brep || from.faceEdition().geometry != 0 || part.hasXTBrepData() ||
        !bodies.getPart(tags) || !haveOrderOfJtBrep(tags))
        return;
    file.bodies.assign(tags.begin(), tags.end());
    file.units = part.getUnitsValue();
    file.looksOfBodies = from.faceEdition().looks == 0 ? digestOfXTLooks(bodies) : 0;
    file.ofFaces = false, file.ofBodies = true; // for those that are still in the file
    for (const _VorPart::Level& level : part.polyShapes())
        for (const VorEntityPtr<VorEntity>& shape : level)
            if (_VorShape* const mesh = _VorShape::cast(static_cast<VorShape*>(shape.get()));
                mesh && mesh->shown(part) == Shown::faces)
                mesh->setMeshOf(part, Shown::bodies, mesh->meshLevel(part));
    for (int level = 0; level < file.count; ++level)
        file.numMeshes[{Shown::bodies, level}] = std::exchange(file.numMeshes[{Shown::faces, level}], 0);
}

} // namespace

int VorPart::convertBrep() {
    Call call(this, className, "convertBrep");
    VorLateLoad::beforeChange(this);
    _VorPart& part = *_VorPart::cast(this);
    const char* const heading = "VorPart::convertBrep\n";
    const JtString& name = part.nameText();
    post(VorInfo::VorDEBUG, heading, name, "\n");
    const VorEntityPtr<_VorBrep> brep = part.brep();
    if (!brep) {
        post(VorInfo::VorWARN, heading, "Part '", name, "' contains no VorBrep.\n");
        return call.status(1);
    }
    memoryProfile("VorPart::convertBrep before VOR->JT Brep");
    brep->convertToJtBrep(this);
    memoryProfile("VorPart::convertBrep after VOR->JT Brep");
    const Jt::SharedPtr<JtBrep> core = brep->jtBrep();
    if (!core) {
        post(VorInfo::VorERROR, heading, "Part '", name, "' cannot obtain JT Brep.\n");
        return call.status(0);
    }
    if (part.getUnitsValue() == ::VorUNKNOWN) {
        setUnits(VorMETERS);
        post(VorInfo::VorWARN, heading, "Part '", name, "' has unknown units for XT brep.\n",
             "Assuming meters...\n");
    }

    const bool isUlpOutdated = part.isUlpOutdated();
    JtVec<int> bodies;
    memoryProfile("VorPart::convertBrep before JT->XT Brep");
    const std::string problem = makeXTBodies(*core, part, bodies);
    memoryProfile("VorPart::convertBrep after JT->XT Brep");
    if (bodies.empty()) {
        post(VorInfo::VorERROR, heading, "Problem creating XT brep for part '", name, "'.\n",
             "Reverting to JT brep for this part...\n", problem, "\n");
        return call.status(0);
    }
    if (!problem.empty())
        post(VorInfo::VorWARN, heading, "The faces of part '", name, "' are no solid.\n", problem, "\n");
    if (!VorXT::addFaceColorToXT(brep, bodies))
        post(VorInfo::VorERROR, heading, "Problem adding color to XT brep for part '", name, "'.\n",
             "XT brep face color will not match JT brep...\n");
    JtXTBrep converted;
    converted.appendXtPart(bodies);
    handOverMeshes(part, *brep, converted);
    for (const int body : bodies) addBrep(body);
    JtXTBrep::endWithHolders(bodies);

    // Bodies that the part had before know nothing of this B-rep.
    VorXT::xtPMIAssociate(&converted, core.get());
    if (!brep->hasWires())
        setBrep(static_cast<VorBrep*>(nullptr));
    else if (brep->parts.size() > 1)
        setBrep(brep->withWiresAlone());
    else
        brep->keepOnlyWires();
    if (!isUlpOutdated) part.setUlp(part.ulp()); // the same faces in another form
    return call.status(1);
}
