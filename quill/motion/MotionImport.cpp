/*
 * Loads an .lkm file and attaches its motions to nodes below a root that the host gives. The first
 * loadMotion finds and reads the file; the second parses the bytes into a MotionFile and, if there
 * is a root, creates a group in the motion manager. _applyPartData then has findOccurrences look
 * for a node for each record, adds the motions to the group and hands them their frames.
 * Occurrences run parallel to the records, so an index means the same in both. With legacy set, a
 * node takes only one motion of the group.
 */
#include <quill/motion/_VorMotionImporter.h>

#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/motion/_VorMotionManager.h>

#include <cstdio>
#include <filesystem>
#include <memory>
#include <set>

using namespace quill;

namespace {

const char* callerOf(bool legacy) {
    return legacy ? "VorCADImporter::loadMotion" : "VorMotionManager::loadMotion";
}

bool readFile(const JtString& name, std::vector<std::uint8_t>& bytes) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(openCFile(name),
                                                               [](std::FILE* f) { return std::fclose(f); });
    if (!file) return false;
    std::error_code unknown;
    // The size only saves regrowing; if it can't be had or is wrong, the loop still reads to the
    // end.
    if (const auto size = std::filesystem::file_size(name.utf8(), unknown); !unknown) bytes.reserve(size);
    std::uint8_t block[1 << 14];
    while (const std::size_t count = std::fread(block, 1, sizeof block, file.get()))
        bytes.insert(bytes.end(), block, block + count);
    // fread gives 0 at the end of the file and on an error alike, and ferror tells them apart.
    return !std::ferror(file.get());
}

/// The file by the name that it was exported with, from which the export takes what file names must not hold.
/// That name may look like a path: it begins behind the last directory that there is.
JtString nameOnDisk(const JtString& given) {
    const JtString extension = ".lkm";
    const int end = given.size() - extension.size();
    if (fileExists(given) || end < 0 || given.part(end) != extension) return given;
    JtString name;
    // For 'dir/a/b.lkm' start begins at 8 and drops to 6, behind 'dir/a/'. If that directory isn't
    // there, it drops to 4, behind 'dir/', and 'a/b' is cleansed as one name. At 0 all that stands
    // before the extension is taken as the name.
    int start = end + 1;
    do {
        basename(given.part(0, start - 1), name);
        start -= 1 + name.size();
    } while (start > 0 && !fileExists(given.part(0, start)));
    name = given.part(start, end - start);
    kivAPI_cleanseFilename(name);
    name = given.part(0, start) + name + extension;
    return fileExists(name) ? name : given;
}

struct Occurrence {
    _VorReference path;
    JtString name; ///< from the node that the host gives down
    bool isFound = false, isGuess = false;
};

_VorReference pathOf(const JtString& cadIds) {
    _VorReference path;
    std::vector<JtString> names;
    _DecomposeCADIDPath::DecomposePathString(cadIds, names);
    for (const JtString& name : names) {
        VorReferenceLink* link = nullptr;
        path.addLink(link);
        path.link(path.numLinks() - 1).setReferenceId(VorHierarchy::VorITEM_REFID_NAME, name);
    }
    return path;
}

/// From the root to the node that the file was written for: the nearest one that the path names first.
/// Without such a node it is the root, which is called otherwise now.
NodeWay wayToStart(const _VorReference& path, VorHierarchy& root) {
    const _DecomposeCADID first(path.link(0).referenceId(VorHierarchy::VorITEM_REFID_NAME));
    std::vector<VorEntity*> nodes{&root};
    // The list grows while it is walked, level by level. That is why the nearest match comes
    // first, and why the loop uses an index: inserting may move the elements.
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        auto* const node = static_cast<VorHierarchy*>(nodes[i]);
        if (_VorReference found; _VorHierarchy::cast(node)->nameText() == first.name) {
            setNodes(found, {node});
            return wayFrom(root, found);
        }
        if (const _VorAssembly* const assembly = _VorAssembly::cast(node))
            nodes.insert(nodes.end(), assembly->children().begin(), assembly->children().end());
    }
    return {&root};
}

/// The path, but its first link stands for the last of these nodes, whatever it was called.
_VorReference withStart(const NodeWay& start, const _VorReference& path) {
    _VorReference whole;
    // An empty path stays empty. With the way root, sub a path sub/arm/bolt becomes
    // root/sub/arm/bolt.
    if (path.numLinks()) setNodes(whole, start);
    for (int i = 1; i < path.numLinks(); ++i) append(whole, path.link(i));
    return whole;
}

/// Each is found like any other path. Its first name is the node that the host gives, if that is called so,
/// else one below. What is left over goes to free places whose names fit best.
std::vector<Occurrence> findOccurrences(const std::vector<MotionFile::Record>& records, VorHierarchy& root) {
    std::vector<Occurrence> all(records.size());
    std::set<NodeWay> taken;
    const auto take = [&](Occurrence& each, const NodeWay& way) {
        // An empty way leaves the occurrence as it was. If the way is taken already, isFound
        // becomes false, and the search at the end looks for a free place.
        if (way.empty()) return;
        each.isFound = taken.insert(way).second;
        setNodes(each.path, way); // a file may have one twice, and the group refuses it
    };
    NodeWay start{&root};
    for (std::size_t i = 0; i < all.size(); ++i) {
        const auto& [name, ngid, matrices] = records[i];
        Occurrence& each = all[i];
        const _VorReference names = pathOf(name);
        // The NGID is preferred; the names take over if it is empty, is refused or yields no
        // links.
        if (ngid.empty() || !each.path.setPathFromNGIDBuffer(ngid.data(), ngid.size()) ||
            !each.path.numLinks())
            each.path = names;
        if (i == 0 && each.path.numLinks()) {
            // The node that the host gives may have another name now, and something in it its old one.
            const NodeWay named = wayToStart(each.path, root);
            _VorReference below = withStart(named, each.path), given = withStart(start, each.path);
            // The start remains the root only if the first path is found from there and neither is
            // found below the named node nor leads into something unread. This record settles the
            // start for all the others.
            if (find(below, root, Reach::below) || leadsIntoUnread(below) || !find(given, root, Reach::below))
                start = named;
        }
        if (!withStart(start, each.path).getCadIdPath(each.name))
            withStart(start, names).getCadIdPath(each.name);
    }
    for (Occurrence& each : all) {
        if (each.path.numLinks() == 0) continue;
        const _VorReference rooted = withStart(start, each.path);
        const JtString& first = each.path.link(0).referenceId(VorHierarchy::VorITEM_REFID_NAME);
        const bool isOfRoot = _DecomposeCADID(first).name == _VorHierarchy::cast(&root)->nameText();
        // A path that begins with the root's name is tried from the start first and as it stands
        // second, any other path the other way round. The loop takes copies, so each.path changes
        // only where it is assigned.
        for (_VorReference path : {isOfRoot ? rooted : each.path, isOfRoot ? each.path : rooted}) {
            const NodeWay way = find(path, root, Reach::below) ? wayFrom(root, path) : NodeWay();
            // Such a path is kept even if no way comes of it; a second try still follows the first
            // and can replace it.
            if (leadsIntoUnread(path)) each.path = path;
            take(each, way);
            if (!way.empty()) break;
        }
    }
    _CadIdSearch search;
    search.isWanted = [&](const NodeWay& way) { return !taken.contains(way); };
    // Each demand goes over all occurrences before the next is tried, so a record late in the file
    // gets its match by an earlier demand before others can take that place by a later one. The
    // list is copied because the loop body overwrites demands.
    for (const int fields : std::vector(search.demands))
        for (Occurrence& each : all) {
            search.demands = {fields};
            if (each.isFound) continue;
            take(each, search.find(root, each.name));
            each.isGuess = each.isFound && fields == _DecomposeCADID::NAME;
        }
    return all;
}

VorMotion* addLegacyMotion(_VorMotionGroup& group, const _VorReference& path) {
    const VorHierarchy* const node = lastNodeOf(path);
    if (!node) {
        post(VorInfo::VorWARN,
             "_VorMotionImporter::_applyPartData : ", " Unable to resolve motion to targetted entity... \n");
        return nullptr;
    }
    // If the group has a motion for the node, the new one is refused, and the null makes
    // _applyPartData report failure after it has gone through the other records.
    VorMotion* motion = group.findMotionForNode(node) ? nullptr : group.add(path);
    if (!motion)
        post(VorInfo::VorWARN, "VorCADImporter::loadMotion : \n",
             "Unable to load motion with deprecated API due to non-unique targets.\n",
             "Please use the new VorMotionManager API instead.\n");
    return motion;
}

} // namespace

bool _VorMotionImporter::loadMotion(const VorString& fileName, VorHierarchy* root, VorMotionGroup*& group,
                                    bool legacy) {
    group = nullptr;
    const JtString name = nameOnDisk(core(fileName));
    std::vector<std::uint8_t> bytes;
    if (name.empty())
        post(VorInfo::VorWARN, callerOf(legacy), ": Invalid input file name\n");
    else if (!name.contains(".lkm"))
        post(VorInfo::VorWARN, callerOf(legacy), " : Expecting an motion file!\n");
    else if (!readFile(name, bytes))
        post(VorInfo::VorERROR, callerOf(legacy), "(): \n", " Error: unable to open file [", name, "].",
             lineEnd);
    else
        return loadMotion(bytes, name, root, group, legacy);
    return false;
}

bool _VorMotionImporter::loadMotion(std::span<const std::uint8_t> bytes, const JtString& name,
                                    VorHierarchy* root, VorMotionGroup*& group, bool legacy) {
    group = nullptr;
    MotionFile file;
    if (!file.read(bytes, callerOf(legacy), name)) return false;
    _units = file.units;
    // Without a root only the units are taken over; group stays null and the call succeeds.
    if (!root) return true;

    _VorMotionManager* manager = _VorMotionManager::instance();
    if (const _VorUnitHierarchy* context = _VorUnitHierarchy::cast(root); context && manager) {
        const auto type = file.delta ? VorMotionGroup::MTNEXP_DELTA : VorMotionGroup::MTNEXP_ABSOLUTE;
        // group is set before the motions are applied, so after a failure there it still points to
        // the group with those that were added.
        group = &manager->createGroup(&context->unitNode(), type, legacy);
        if (_applyPartData(file, impl(*group), legacy)) return true;
    }
    post(VorInfo::VorERROR, callerOf(legacy), "(): \n", " Could not apply ", name,
         " to the VorHierarchy node successfully! ", lineEnd);
    return false;
}

// A motion that finds no place costs only itself.
bool _VorMotionImporter::_applyPartData(const MotionFile& file, _VorMotionGroup& group, bool legacy) {
    // One slot for each matrix of the file, filled on first use, so that records which name the
    // same number share one transform.
    _matrices.assign(file.matrices.size(), nullptr);
    std::vector<VorTransform*> frames;
    const std::vector<Occurrence> occurrences = findOccurrences(file.records, *group.context);
    bool isWhole = true;
    for (std::size_t i = 0; i < occurrences.size(); ++i) {
        const auto& [path, name, isFound, isGuess] = occurrences[i];
        VorMotion* const motion = legacy ? addLegacyMotion(group, path) : group.add(path);
        isWhole &= motion != nullptr;
        if (!motion) continue;
        if (!isFound)
            post(VorInfo::VorWARN, callerOf(legacy), "(): \n", " No node found for the motion of ", name, ".",
                 lineEnd);
        if (isGuess)
            post(VorInfo::VorWARN, callerOf(legacy), "(): \n", " The motion of ", name,
                 " has gone to what has its name now.", lineEnd);
        frames.clear();
        // readPartData has checked these numbers against the count of matrices, so they can serve
        // as indices unchecked.
        for (const std::uint32_t number : file.records[i].matrices) {
            VorEntityPtr<VorTransform>& frame = _matrices[number];
            if (!frame) frame = VorEntityFactory::createTransform(file.matrices[number].data());
            frames.push_back(frame);
        }
        motion->addFrames(frames.data(), int(frames.size()));
    }
    return isWhole;
}
