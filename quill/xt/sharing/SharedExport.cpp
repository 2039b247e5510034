/*
 * Combines the XT containers of the parts that go into one JT file, as far as the exporter's mode
 * asks for it. One mode hands all parts to share() as a single set; two others first sort them by
 * sharing group and call share() once a group. share() leaves out parts without a container or
 * with facet meshes, wants the bodies of the rest in one partition, and only then combines their
 * nodes. What can't be combined becomes a warning fault and a posted message, and the export goes
 * on. Without a manager nothing is combined.
 */
#include <quill/xt/sharing/Sharing.h>

#include <quill/core/Faults.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/export/VorCADExporter.h>
#include <quill/hierarchy/nodes/SceneGraphTools.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/JtXTBrep.h>

#include <string>

using namespace quill;

namespace {

constexpr FaultKind notShared = {VorFault::VorXT_GEOMSHARE_FAULT, VorFault::VorWARNING_SEVERITY,
                                 VorFault::VorEXPORT_CATEGORY};
constexpr char exportHeading[] = "VorCADExporter::exportJt()\n";

bool partHasXTFacetMesh(VorPart& part, const JtXTBrep& brep, VorEntityList* faults) {
    if (brep.numFacetBody() < 1) return false;
    addFault(faults, notShared,
             "Unable to share XT for VorPart as it contains XT facet mesh data. Skipping sharing for this "
             "part only.",
             &part, part.name());
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, "Unable to share XT for VorPart (\"",
         part.name(), "\") as it contains XT facet mesh data.", lineEnd,
         "Skipping sharing for this part only.", lineEnd);
    return true;
}

// Turns a toolkit exception into the same false as a refusal, so share() has one failure path.
// Exceptions of other types pass through.
bool combine(const Jt::SharedPtrVec<KivPartNode>& nodes) {
    try {
        return KivPartNode::combineXTBrep(nodes);
    } catch (const Jt::StdException&) {
        return false;
    }
}

/// Parts of one file: the members of a group, or all of them without one.
void share(std::span<_VorPart* const> parts, VorXTSharingGroup* group, int index, VorEntity* node,
           VorEntityList* faults) {
    std::vector<_VorPart*> kept;
    Jt::SharedPtrVec<KivPartNode> nodes;
    for (_VorPart* part : parts)
        if (JtXTBrep* brep = getPartNodeXTBrep(part->corePart());
            brep && !partHasXTFacetMesh(*part, *brep, faults)) {
            // The old link goes before the checks below, so a set that fails the partition check
            // is left unlinked.
            brep->setMultiXTBrep(nullptr);
            kept.push_back(part);
            nodes.emplace_back(part->corePart());
        }
    // A set in which no container is left ends here without a further fault.
    if (nodes.empty()) return;
    // All or nothing: one body in another partition keeps the whole set from being combined.
    if (!shareOnePartition(kept)) {
        const std::string text = "Unable to share XT data" +
                                 (group ? " in group " + std::to_string(index) : "") +
                                 " as it is not within the same Marbel partition.";
        addFault(faults, notShared, (text + "Skipping sharing.").c_str(), node, index, group);
        post(VorInfo::VorWARN, exportHeading, text, "\n", "Skipping sharing.\n");
    } else if (combine(nodes)) {
        markFeatures(xtSharing);
    } else {
        addFault(faults, notShared, "Failed to share XT Geometry", node);
        post(VorInfo::VorWARN, exportHeading, "Failed to share XT Geometry\n");
    }
}

void shareGroups(const _VorXTSharingManager& manager, std::span<_VorPart* const> parts, VorEntity* node,
                 VorEntityList* faults) {
    std::unordered_map<const _VorXTSharingGroup*, std::vector<_VorPart*>> present;
    for (_VorPart* part : parts)
        if (const auto entry = manager.groupOf.find(part); entry != manager.groupOf.end())
            present[entry->second].push_back(part);
    // Walks the groups in the manager's order, so index is the number that getGroup() takes, and
    // stops once every group found is extracted. It can't run past the end: a group in groupOf is
    // still in groups, as its destructor takes its members out of the map.
    for (int index = 0; !present.empty(); ++index) {
        _VorXTSharingGroup* group = manager.groups[std::size_t(index)].get();
        const auto members = present.extract(group);
        if (!members) continue;
        // With 3 parts in the group and 2 in this file, the fault is added and the 2 are still
        // shared with each other.
        if (members.mapped().size() < group->parts.size()) {
            const std::string text = "Unable to share all parts in VorXTSharegroup " + std::to_string(index) +
                                     " as they are in different JT files.";
            addFault(faults, notShared, text.c_str(), node, index, group);
            post(VorInfo::VorWARN, exportHeading, text, "\n");
        }
        share(members.mapped(), group, index, node, faults);
    }
}

void reportNoKernel(const char* option, const char* skipping, VorEntity* node, VorEntityList* faults) {
    const std::string off = "QUILL has not been initialised for using XT data",
                      ignoring = std::string("Ignoring VorCADExporter option ") + option + ".";
    addFault(faults, notShared, (off + ". " + skipping + ignoring).c_str(), node);
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, off, lineEnd, ignoring, lineEnd);
}

} // namespace

void quill::exportXTSharing(int mode, std::span<_VorPart* const> parts, VorEntity* node,
                            VorEntityList* faults) {
    using X = VorCADExporter;
    const _VorXTSharingManager* manager = _VorXTSharingManager::instance();
    // Passthrough mode is silent here; only the two modes named below report the missing session.
    if (!manager) {
        if (mode == X::VorGEOM_SHARING_ALL)
            reportNoKernel("VorGEOM_SHARING_ALL", "Skipping sharing. ", node, faults);
        if (mode == X::VorGEOM_SHARING_CUSTOM) reportNoKernel("VorGEOM_SHARING_CUSTOM", "", node, faults);
    } else if (mode == X::VorGEOM_SHARING_ALL) {
        share(parts, nullptr, -1, node, faults);
    } else if (mode == X::VorGEOM_SHARING_CUSTOM || mode == X::VorGEOM_SHARING_PASSTHROUGH) {
        shareGroups(*manager, parts, node, faults);
    }
}
