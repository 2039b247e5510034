/*
 * Turns a group of motions into a MotionFile and saves it as an .lkm file in the export directory.
 * MotionExport::write checks its input, settles the file name and has fileOf collect records and
 * matrices, which MotionFile::save puts on disk. On the way fileOf drops motions that change
 * nothing, that lead out of the assembly or that share a place with an earlier one. The path must
 * end in a slash, which setPath sees to, since write joins it directly with the file name. The
 * manager's table of exported files lasts from one export to the next.
 */
#include <quill/motion/_VorMotionExporter.h>

#include <quill/attributes/_VorTransform.h>
#include <quill/core/Message.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/motion/MotionFile.h>
#include <quill/motion/_VorMotionManager.h>
#include <quill/tarn/graph/attributes/Attributes.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <vector>

namespace quill {
namespace {

const char* const heading = "VorMotionExporter::exportMotion()\n";

bool refuse(const char* why) {
    post(VorInfo::VorERROR, heading, why);
    return false;
}

MotionFile::Matrix floatsOf(const JtMatrix4d& matrix) {
    MotionFile::Matrix floats;
    std::transform(matrix.data(), matrix.data() + floats.size(), floats.begin(),
                   [](double v) { return float(v); });
    return floats;
}

MotionFile::Matrix floatsOf(const VorTransform* frame) {
    return floatsOf(frame ? impl(*frame).xform()->matrix() : JtMatrix4d());
}

/// Where the nodes of the path put the occurrence: those that it names, or all below the context.
MotionFile::Matrix placementOf(const NodeWay& way, const _VorReference& path) {
    // The product starts at the deepest node, and within a node at its last transform. If the
    // path's first link is not the front node of the way, the loop stops at index 1: with a way of
    // three nodes it multiplies those at 2 and 1 and leaves out the context's own transforms.
    JtMatrix4d placement;
    const std::size_t first = path.link(0).node() == way.front() ? 0 : 1;
    for (std::size_t i = way.size(); i-- > first;)
        for (int a = way[i]->numAttribs(VorEntity::VorTRANSFORM); a-- > 0;)
            if (VorAttrib* transform = nullptr; way[i]->getAttrib(a, transform, VorEntity::VorTRANSFORM))
                placement = placement * impl(*static_cast<VorTransform*>(transform)).xform()->matrix();
    return floatsOf(placement);
}

/// Whether all frames leave the occurrence where it is. A null frame says nothing of that.
bool isStatic(const _VorMotion& motion, const NodeWay& way, bool delta) {
    // placementOf reads the front of the way, so an empty one must not get there. Without a place
    // there is nothing to compare absolute frames with, and the motion counts as moving.
    if (!delta && way.empty()) return false;
    const auto rest = delta ? floatsOf(JtMatrix4d()) : placementOf(way, *motion.path.impl());
    return std::ranges::all_of(motion.frames,
                               [&](const VorTransform* frame) { return frame && floatsOf(frame) == rest; });
}

// Names hold ids, and nodes that have none get theirs in the order of the tree, whichever of them move.
void assignNodeIds(VorHierarchy& root) {
    std::vector<VorEntity*> open{&root};
    while (!open.empty()) {
        auto* node = static_cast<VorHierarchy*>(open.back());
        open.pop_back();
        int id = 0;
        node->getId(id);
        // Children go on the stack in reverse, so that the first is popped first: a root with
        // children A and B gets its ids in the order root, A, what lies below A, B.
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            open.insert(open.end(), std::reverse_iterator(assembly->children().end()),
                        std::reverse_iterator(assembly->children().begin()));
    }
}

/// What is not known yet is named from the context on, or a reader takes a namesake for it.
void leadFromContext(VorHierarchy& context, _VorReference& path) {
    leadFrom(context, path);
    if (names(path.link(0), context)) return;
    _VorReference whole;
    setNodes(whole, {&context});
    for (int i = 0; i < path.numLinks(); ++i) append(whole, path.link(i));
    path = whole;
}

MotionFile fileOf(const _VorMotionGroup& group, VorUnitHierarchy& assembly, MotionFile::Format format) {
    MotionFile file;
    file.format = format;
    file.delta = group.matrixType == VorMotionGroup::MTNEXP_DELTA;
    assembly.getUnits(file.units);
    if (!group.motions.empty()) assignNodeIds(assembly);
    std::size_t frames = 0;
    for (const auto& motion : group.motions) frames += motion->inUse;
    file.matrices.reserveToFill(frames);
    std::set<NodeWay> places; // one motion each, though nodes may have taken several along
    for (const auto& motion : group.motions) {
        _VorReference path = *motion->pathNow().impl();
        const NodeWay way = wayFrom(assembly, path);
        // This comes before the place is recorded, so a motion that stands still doesn't keep a
        // later one for the same node out of the file.
        if (motion->inUse == 0 || isStatic(*motion, way, file.delta)) continue;
        if (way.empty() && !isOpen(path)) {
            const bool isGone = !lastNodeOf(path);
            JtString names;
            path.getCadIdPath(names);
            post(isGone ? VorInfo::VorERROR : VorInfo::VorWARN, heading, "The motion of '", names,
                 isGone ? "' has lost its node.  Skipping...\n" : "' leads elsewhere.  Skipping...\n");
            continue;
        }
        // Of several motions with one way the first in the group wins, and the others are passed
        // over without a message. Open paths without a way are not compared.
        if (way.empty())
            leadFromContext(assembly, path);
        else if (places.insert(way).second)
            setNodes(path, way);
        else
            continue;
        MotionFile::Record record;
        if (file.hasNames()) path.getCadIdPath(record.name);
        if (file.hasNgids()) path.getPathAsNGIDBuffer(record.ngid);
        for (const VorTransform* frame : motion->framesInUse()) {
            // The number is taken before the matrix is added, so it is that matrix's index.
            // Records don't share matrices: if the first has three frames, it gets 0 to 2, and the
            // next goes on at 3.
            record.matrices.push_back(std::uint32_t(file.matrices.size()));
            file.matrices.push_back(floatsOf(frame));
        }
        file.records.push_back(std::move(record));
    }
    return file;
}

/// Without what file names must not hold, it is the file's.
JtString nameOf(JtString name, const VorHierarchy& assembly, const JtString& animation) {
    const JtString extension = ".lkm";
    // A given 'door.lkm' has 8 characters, so end is 4, the tail matches and 'door' is left;
    // animation 'open' makes that 'door_open'. For names shorter than the extension end is
    // negative and nothing is cut. A bare '.lkm' is cut to nothing and gets the default.
    if (const int end = name.size() - extension.size(); name.empty())
        name = core(assembly.name());
    else if (end >= 0 && name.part(end) == extension)
        name.remove(end);
    if (name.empty()) {
        post(VorInfo::VorWARN, heading, "Unable to determine LKM file name.\n",
             "Using default file name 'Unnamed.lkm'...\n");
        name = "Unnamed";
    }
    return animation.empty() ? name : name + "_" + animation;
}

} // namespace

bool MotionExport::setPath(const VorString& directory) {
    if (directory.isEmpty()) {
        post(VorInfo::VorWARN, "VorMotionExporter::setExportPath()\n",
             "NULL string argument detected -- set failed.\n");
        return false;
    }
    path = core(directory);
    if (path[path.size() - 1] != '/') path += "/";
    return true;
}

bool MotionExport::write(const VorMotionGroup* group, VorUnitHierarchy* assembly,
                         const VorString& name) const {
    if (!group) return refuse("MotionGroup has not been supplied!\n");
    if (!assembly) return refuse("Illegal operation - assembly has NOT been set\n");
    if (path.empty()) return refuse("Export path has not been set!\n");
    if (!wordOf(MotionFile::headers, format)) return refuse("Unknown motion format.\n");

    const JtString called = nameOf(core(name), *assembly, animation);
    JtString fileName = called;
    kivAPI_cleanseFilename(fileName);
    fileName = path + fileName + ".lkm";
    std::error_code unknown;
    // A reference into the table, so the assignment after saving is what the next export to this
    // file sees. A new entry is empty and refuses nothing, and a failed save leaves the entry as
    // it was.
    JtString& before =
        _VorMotionManager::instance()->exported[std::filesystem::absolute(fileName.utf8(), unknown)];
    // Names are compared as they were before cleansing. The same name may overwrite its own file,
    // and a file that has been deleted since is free for another name.
    if (!before.empty() && before != called && fileExists(fileName))
        return refuse("Another motion lies in that file: their names differ only in what file names "
                      "must not hold.\n");
    if (!fileExists(path)) {
        post(VorInfo::VorWARN, heading, "Motion Export Directory does not exist -- creating...\n");
        if (!makeDirectory(path)) return refuse("Failed creating motion sudirectory -- aborting...\n");
    }
    if (!fileOf(impl(*group), *assembly, format).save(fileName)) return false;
    before = called;
    return true;
}

} // namespace quill
