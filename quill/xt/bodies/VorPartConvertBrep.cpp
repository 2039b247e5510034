/*
 * Replaces the B-rep of a part by XT bodies. The VorBrep becomes a JtBrep, this becomes kernel
 * bodies, and these get their colours, join the part and get their ids. The VorBrep is dropped or
 * cut down to its wires only after that, so a conversion that fails leaves it with the part.
 */
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>
#include <quill/marbel/Bridge.h>
#include <quill/marbel/Kernel.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/FromJtBrep.h>
#include <quill/xt/attributes/KernelAttributes.h>

using namespace quill;

int VorPart::convertBrep() {
    Call call(this, className, "convertBrep");
    VorLateLoad::beforeChange(this);
    _VorPart& part = *_VorPart::cast(this);
    const char* const heading = "VorPart::convertBrep\n";
    const JtString& name = part.nameText();
    post(VorInfo::VorDEBUG, heading, name, "\n");
    // Holds the B-rep to the end of the method, also after the part has let go of it.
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
    // Has to come before makeXTBodies, which reads the units from the part.
    if (part.getUnitsValue() == ::VorUNKNOWN) {
        setUnits(VorMETERS);
        post(VorInfo::VorWARN, heading, "Part '", name, "' has unknown units for XT brep.\n",
             "Assuming meters...\n");
    }

    // Asked before the new bodies change the part, because the answer decides at the end whether
    // its ULP may stay.
    const bool isUlpOutdated = part.isUlpOutdated();
    JtVec<int> bodies;
    memoryProfile("VorPart::convertBrep before JT->XT Brep");
    const std::string problem = makeXTBodies(*core, part, bodies);
    memoryProfile("VorPart::convertBrep after JT->XT Brep");
    // Empty bodies are the sign of failure; a text beside bodies is only a warning.
    if (bodies.empty()) {
        post(VorInfo::VorERROR, heading, "Problem creating XT brep for part '", name, "'.\n",
             "Reverting to JT brep for this part...\n", problem, "\n");
        return call.status(0);
    }
    if (!problem.empty())
        post(VorInfo::VorWARN, heading, "The faces of part '", name, "' are no solid.\n", problem, "\n");
    // Comes before addBrep, which hands the bodies to the face attribute cache for their
    // materials.
    if (!VorXT::addFaceColorToXT(brep, bodies))
        post(VorInfo::VorERROR, heading, "Problem adding color to XT brep for part '", name, "'.\n",
             "XT brep face color will not match JT brep...\n");
    JtXTBrep converted;
    converted.appendXtPart(bodies);
    for (const int body : bodies) addBrep(body);
    JtXTBrep::endWithHolders(bodies);

    // Bodies that the part had before know nothing of this B-rep.
    VorXT::xtPMIAssociate(&converted, core.get());
    // Wires have no place in the new bodies and stay behind as a B-rep. If several parts are
    // listed in it, this part gets a separate one with the wires, and the shared one isn't cut.
    if (!brep->hasWires())
        setBrep(static_cast<VorBrep*>(nullptr));
    else if (brep->parts.size() > 1)
        setBrep(brep->withWiresAlone());
    else
        brep->keepOnlyWires();
    if (!isUlpOutdated) part.setUlp(part.ulp()); // the same faces in another form
    return call.status(1);
}
