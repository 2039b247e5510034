/*
 * Passes frames on to nodes and writes the manager's legacy group with the settings kept in the
 * exporter. The frames themselves aren't stored in the exporter, so all exporters write the same
 * ones. Path, format, animation name and assembly stay set from one export to the next.
 */
#include <quill/motion/_VorMotionExporter.h>

#include <quill/core/Creating.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/motion/_VorMotionManager.h>

using namespace quill;

namespace {

// Valid because the factory below creates a _VorMotionExporter; an object of another class derived
// from VorMotionExporter must not get here.
_VorMotionExporter& own(VorMotionExporter* exporter) { return *static_cast<_VorMotionExporter*>(exporter); }

} // namespace

VorMotionExporter* VorEntityFactory::createMotionExporter() {
    Call call(className, "createMotionExporter");
    return created<VorMotionExporter>(call, new _VorMotionExporter);
}

int VorMotionExporter::addFrames(VorHierarchy* node, VorTransform** sequence, int numFrames) {
    Call call(this, className, "addFrames");
    if (call) {
        call.in("node", node);
        call.array("sequence", numFrames, sequence);
        call.in("numFrames", numFrames);
    }
    // A null node answers 0 without a message. The same holds for resetMotionList.
    return call.status(node && node->addFrames(sequence, numFrames));
}

int VorMotionExporter::resetMotionList(VorHierarchy* node) {
    Call call(this, className, "resetMotionList");
    if (call) call.in("node", node);
    return call.status(node && node->resetMotionList());
}

int VorMotionExporter::setExportPath(const VorString& path) {
    Call call(this, className, "setExportPath");
    if (call) call.in("path", path);
    return call.status(own(this).settings.setPath(path));
}

void VorMotionExporter::setCurrentAssembly(VorAssembly* assm) {
    Call call(this, className, "setCurrentAssembly");
    if (call) call.in("assm", assm);
    // Kept as a VorUnitHierarchy, the type of a group's context, so that exportMotion can put such
    // a context in its place.
    own(this).assembly = assm;
}

VorHierarchy* VorMotionExporter::currentAssembly() {
    return Call(this, className, "currentAssembly").result<VorHierarchy*>(own(this).assembly);
}

void VorMotionExporter::setMotionFormat(MotionFormat version) {
    Call call(this, className, "setMotionFormat");
    if (call) call.in("version", version);
    // Converted by value, here and in getMotionFormat: both enumerations must list the same
    // formats in the same order.
    own(this).settings.format = VorMotionManager::MotionFormat(version);
}

VorMotionExporter::MotionFormat VorMotionExporter::getMotionFormat() {
    return Call(this, className, "getMotionFormat").result(MotionFormat(own(this).settings.format));
}

int VorMotionExporter::initAnimation(const VorString& aname) {
    Call call(this, className, "initAnimation");
    if (call) call.in("aname", aname);
    own(this).settings.animation = core(aname);
    return call.status(1);
}

int VorMotionExporter::exportMotion(MatrixType option, const VorString& sFileName) {
    Call call(this, className, "exportMotion");
    if (call) {
        call.in("option", option);
        call.in("sFileName", sFileName);
    }
    const _VorMotionManager* manager = _VorMotionManager::instance();
    _VorMotionGroup* group = manager ? manager->legacyGroup.get() : nullptr;
    if (!group) {
        post(VorInfo::VorERROR, "VorMotionExporter::exportMotion( )\n", "No motion to export.\n");
        return call.status(0);
    }
    // Written into the shared group, where it stays after the export. This cast also needs both
    // MatrixType enumerations to agree in order.
    group->matrixType = VorMotionGroup::MatrixType(option);
    // The context of the group wins over setCurrentAssembly, and currentAssembly() answers it from
    // then on. It must be set before write(), which takes the assembly as the start of the paths.
    if (group->context) own(this).assembly = group->context;
    return call.status(own(this).settings.write(group, own(this).assembly, sFileName));
}
