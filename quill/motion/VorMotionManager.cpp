/*
 * Owns the single manager and, through it, the groups of motions. Listed groups are reached by
 * index, while the legacy group is held apart and is left out of counting, indexing and
 * destroying. Public methods work on the manager pointer of this file, so they may run just
 * between initMotionManager and finiMotionManager. Export and import hand the file work to
 * MotionExport and _VorMotionImporter.
 */
#include <quill/motion/_VorMotionManager.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/core/Services.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/motion/_VorMotionExporter.h>
#include <quill/motion/_VorMotionImporter.h>

#include <utility>

using namespace quill;

namespace {

_VorMotionManager* manager = nullptr;

} // namespace

void quill::initMotionManager() { manager = new _VorMotionManager; }
// The pointer is null before the deletion starts, so instance() already answers null while the
// groups are being destroyed.
void quill::finiMotionManager() { delete std::exchange(manager, nullptr); }
_VorMotionManager* _VorMotionManager::instance() { return manager; }

VorMotionManager* VorEntityFactory::getMotionManager() {
    return Call(className, "getMotionManager").result<VorMotionManager*>(manager);
}

_VorMotionGroup& _VorMotionManager::createGroup(VorUnitHierarchy* context, VorMotionGroup::MatrixType type,
                                                bool legacy) {
    auto group = std::make_unique<_VorMotionGroup>(context, type);
    // Replaces the previous legacy group, which is deleted along with its motions; pointers to
    // them end here.
    if (legacy) return *(legacyGroup = std::move(group));
    groups.push_back(std::move(group));
    return *groups.back();
}

_VorMotionGroup* _VorMotionManager::known(const VorMotionGroup* group) const {
    // Unlike destroy(), this accepts the legacy group as well as the listed ones, so both can be
    // exported.
    return group && legacyGroup.get() == group ? legacyGroup.get() : entityAt(groups, groups.find(group));
}

VorMotionGroup* VorMotionManager::createMotionGroup(VorUnitHierarchy* context,
                                                    VorMotionGroup::MatrixType groupType) {
    Call call(this, className, "createMotionGroup");
    if (call) {
        call.in("context", context);
        call.in("groupType", groupType);
    }
    // Checked here and not in createGroup(), because the legacy group may have no context.
    if (!context)
        return refused<VorMotionGroup>(call, VorInfo::VorWARN, "VorMotionManager::createMotionGroup( )\n",
                                       "Unable to create a group with a NULL context.\n");
    return created<VorMotionGroup>(call, &manager->createGroup(context, groupType, false));
}

int VorMotionManager::destroy(VorMotionGroup* motionGroup) {
    Call call(this, className, "destroy");
    if (call) call.in("motionGroup", motionGroup);
    return call.status(
        removeAt(manager->groups, indexOf(manager->groups, motionGroup), 1, "VorMotionManager::destroy( ).\n",
                 motionGroup ? "Unable to destroy group.\n" : "Unable to destroy NULL pointer"));
}

int VorMotionManager::numMotionGroups() const {
    return Call(this, className, "numMotionGroups").result(countOf(manager->groups));
}

VorMotionGroup* VorMotionManager::getMotionGroup(int index) const {
    Call call(this, className, "getMotionGroup");
    if (call) call.in("index", index);
    // Indices shift when a group goes, also when that happens through the end of its context: of
    // a, b, c without b, c has index 1. A loop that destroys groups should run from the end.
    return call.result<VorMotionGroup*>(entityAt(manager->groups, index,
                                                 "VorMotionManager::getMotionGroup( ).\n",
                                                 "Supplied index is out of bounds.\n"));
}

int VorMotionManager::exportMotionGroup(VorMotionGroup* group, const VorString& outputDirectory,
                                        MotionFormat format, const VorString& filename) const {
    Call call(this, className, "exportMotionGroup");
    if (call) {
        call.in("group", group);
        call.in("outputDirectory", outputDirectory);
        call.in("format", format);
        call.in("filename", filename);
    }
    // The settings live for this call, so no path or format carries over to the next export,
    // unlike in VorMotionExporter.
    MotionExport settings;
    settings.setPath(outputDirectory);
    settings.format = format;
    // A pointer that isn't one of the manager's groups becomes null here, and its context is then
    // not read.
    const _VorMotionGroup* const known = manager->known(group);
    return call.status(settings.write(known, known ? known->context : nullptr, filename));
}

VorMotionGroup* VorMotionManager::importMotionGroup(VorHierarchy* context, const VorString& fileName,
                                                    VorUnits& units) {
    Call call(this, className, "importMotionGroup");
    // Set before anything else, as the caller may pass a variable without a value and call.out()
    // is given it below.
    units = VorUNKNOWN;
    if (call) {
        call.in("context", context);
        call.in("fileName", fileName);
        call.out("units", units);
    }
    _VorMotionImporter reader;
    // Stays null unless loadMotion sets it, and that null is the answer for a failed import.
    VorMotionGroup* group = nullptr;
    reader.loadMotion(fileName, context, group, false);
    // Taken from the reader after loading, whether or not a group came of it.
    units = reader.units();
    return call.result(group);
}
