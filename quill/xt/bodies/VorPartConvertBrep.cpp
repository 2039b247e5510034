#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/Message.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/journal/Call.h>
#include <quill/marbel/Bridge.h>
#include <quill/marbel/Kernel.h>
#include <quill/xt/VorXT.h>

using namespace quill;

int VorPart::convertBrep() {
    Call call(this, className, "convertBrep");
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
    JtVec<int> bodies, taken;
    memoryProfile("VorPart::convertBrep before JT->XT Brep");
    VorXT::convertJTBrepToXTBrep(core.get(), part.getUnitsValue(), bodies);
    memoryProfile("VorPart::convertBrep after JT->XT Brep");
    if (!bodies.empty() && !VorXT::addFaceColorToXT(brep, bodies))
        post(VorInfo::VorERROR, heading, "Problem adding color to XT brep for part '", name, "'.\n",
             "XT brep face color will not match JT brep...\n");
    for (int body : bodies) addBrep(body) ? taken.push_back(body) : void(MB_ENTITY_delete(1, &body));
    if (taken.empty()) {
        post(VorInfo::VorERROR, heading, "Problem creating XT brep for part '", name, "'.\n",
             "Reverting to JT brep for this part...\n");
        return call.status(0);
    }

    if (!isUlpOutdated) part.setUlp(part.ulp()); // the same faces in another form

    // Bodies that the part had before know nothing of this B-rep.
    JtXTBrep converted;
    converted.appendXtPart(taken);
    VorXT::xtPMIAssociate(&converted, core.get());
    if (brep->hasWires())
        brep->keepOnlyWires();
    else
        setBrep(static_cast<VorBrep*>(nullptr));
    return call.status(1);
}
