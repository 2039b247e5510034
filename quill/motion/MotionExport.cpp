#include <quill/motion/_VorMotionExporter.h>

#include <quill/attributes/_VorTransform.h>
#include <quill/core/Message.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/NodeWay.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/motion/MotionFile.h>
#include <quill/motion/_VorMotionManager.h>
#include <quill/tarn/graph/attributes/Attributes.h>

#include <algorithm>
#include <memory>
#include <optional>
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

/// Where the nodes of the path put the occurrence; nothing when one of them isn't known.
std::optional<MotionFile::Matrix> placementOf(const _VorReference& given) {
    _VorReference now;
    const _VorReference& path = findMoved(given, now) ? now : given;
    JtMatrix4d placement;
    for (int i = path.numLinks(); i-- > 0;) {
        const VorHierarchy* node = path.link(i).node();
        if (!node) return std::nullopt;
        for (int a = node->numAttribs(VorEntity::VorTRANSFORM); a-- > 0;)
            if (VorAttrib* transform = nullptr; node->getAttrib(a, transform, VorEntity::VorTRANSFORM))
                placement = placement * impl(*static_cast<VorTransform*>(transform)).xform()->matrix();
    }
    return floatsOf(placement);
}

/// Whether all frames leave the occurrence where it is. A null frame says nothing of that.
bool isStatic(const _VorMotion& motion, const _VorReference& path, bool delta) {
    const auto rest = delta ? floatsOf(JtMatrix4d()) : placementOf(path);
    return rest && std::ranges::all_of(motion.frames, [&](const VorTransform* frame) {
               return frame && floatsOf(frame) == *rest;
           });
}

// Names hold ids, and nodes that have none get theirs in the order of the tree, whichever of them move.
void assignNodeIds(VorHierarchy& root) {
    std::vector<VorEntity*> open{&root};
    while (!open.empty()) {
        auto* node = static_cast<VorHierarchy*>(open.back());
        open.pop_back();
        _VorHierarchy::cast(node)->issueId();
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            open.insert(open.end(), std::reverse_iterator(assembly->children().end()),
                        std::reverse_iterator(assembly->children().begin()));
    }
}

/// What goes by the names of a destroyed node now is another one, unless it stands in the very place.
void leadNowhereElse(_VorReference& path, VorHierarchy& context) {
    if (!isLost(path, context)) return;
    _VorReferenceLink& last = path.link(path.numLinks() - 1);
    const JtString name = "deleted " + last.referenceId(VorHierarchy::VorITEM_REFID_NAME);
    for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type)
        last.setReferenceId(_VorReferenceLink::RefIdType(type), {});
    last.setReferenceId(VorHierarchy::VorITEM_REFID_NAME, name);
}

bool isOfNodes(const _VorMotionGroup& group) {
    return &group == _VorMotionManager::instance()->legacyGroup.get();
}

/// Through any place of what holds the node, which may have lost its first one.
NodeWay wayToSomePlace(const VorHierarchy& context, VorHierarchy& node) {
    struct Step {
        VorHierarchy* node;
        std::size_t below;
    };
    std::vector<Step> steps{{&node, 0}};
    std::set<const VorHierarchy*> seen{&node};
    const auto climb = [&](VorHierarchy* above, std::size_t from) {
        if (above && seen.insert(above).second) steps.push_back({above, from});
    };
    for (std::size_t next = 0; next < steps.size(); ++next) {
        VorHierarchy* const at = steps[next].node;
        if (at == &context) {
            NodeWay way{at};
            for (std::size_t i = next; i > 0;) {
                i = steps[i].below;
                if (placedAt(way.back()) != steps[i].node) way.push_back(steps[i].node);
            }
            return way;
        }
        climb(_VorHierarchy::cast(at)->parentNode(), next);
        if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(at); unit && at != &node)
            for (const _VorInstance* instance : unit->instances()) climb(&instance->node(), next);
    }
    return {};
}

/// False when a reader would find no occurrence, or another.
bool address(MotionFile::Record& record, const MotionFile& file, VorHierarchy& context, _CadIdSearch& search,
             _VorReference path, bool isOfNode) {
    if (VorHierarchy* last = path.link(path.numLinks() - 1).node()) {
        NodeWay way = wayFrom(context, path);
        if (way.empty() && isOfNode) way = wayToSomePlace(context, *last);
        if (way.empty()) return false;
        setNodes(path, way);
    } else {
        leadNowhereElse(path, context);
    }
    if (!path.getPathAsNGIDBuffer(record.ngid) && file.hasNgids()) return false;
    if (file.hasNames()) {
        path.getCadIdPath(record.name);
        const _CadIdSearch::Nodes way = search.find(context, record.name);
        _VorReference found;
        setNodes(found, way);
        if (found == path) return true;
        if (!file.hasNgids())
            return leadsIntoUnread(path) ||
                   (way.empty() && isOpen(path) && LoadState::anyUnreadAround(context));
        if (!way.empty()) record.name.clear(); // the NGID has to do
    }
    _VorReference read;
    read.setPathFromNGIDBuffer(record.ngid.data(), record.ngid.size());
    return !(resolveFromContext(read, context) || resolveStraight(read, context)) || read == path;
}

/// `isWhole` becomes false when an occurrence that is where its path says can't be told in the file.
MotionFile fileOf(const _VorMotionGroup& group, VorUnitHierarchy& assembly, MotionFile::Format format,
                  bool& isWhole) {
    MotionFile file;
    file.format = format;
    file.delta = group.matrixType == VorMotionGroup::MTNEXP_DELTA;
    assembly.getUnits(file.units);
    if (!group.motions.empty()) assignNodeIds(assembly);
    std::size_t frames = 0;
    for (const auto& motion : group.motions) frames += motion->inUse;
    file.matrices.reserveToFill(frames);
    struct Mover {
        const _VorMotion* motion;
        Claim claim = Claim::itsOwn;
        bool isTold = false, isOutdated = false;
        MotionFile::Record record = {};
        const _VorReference& path() const { return *motion->path.impl(); }
    };
    std::vector<Mover> movers;
    const bool areOfNodes = isOfNodes(group); // and go with them
    const auto isGone = [&](const VorReference& path) {
        return !lastNodeOf(path) && !(path.impl() && awaitsFile(*path.impl(), assembly));
    };
    for (const auto& motion : group.motions) {
        if (motion->inUse == 0 || (areOfNodes && isGone(motion->pathNow()))) continue;
        Mover mover{motion.get()};
        if (isStatic(*motion, mover.path(), file.delta)) continue;
        mover.claim = claimOf(mover.path(), motion->isInherited);
        movers.push_back(std::move(mover));
    }
    // Other readers end at a record that they can't place.
    std::ranges::stable_partition(movers, [](const Mover& mover) { return knowsItsNodes(mover.path()); });

    // They also end at the second record of an occurrence. A node that was always there comes first.
    std::set<MotionFile::Units> addresses;
    _CadIdSearch search;
    for (const Claim claim : {Claim::itsOwn, Claim::inherited, Claim::moved})
        for (Mover& mover : movers) {
            MotionFile::Record& record = mover.record;
            if (mover.claim != claim || !address(record, file, assembly, search, mover.path(), areOfNodes))
                continue;
            mover.isTold =
                addresses
                    .insert(file.hasNgids() ? record.ngid
                                            : MotionFile::Units(record.name.begin(), record.name.end()))
                    .second;
            mover.isOutdated =
                !mover.isTold && claim == Claim::inherited; // a host has said how the new node moves
        }
    for (Mover& mover : movers) {
        if (mover.isOutdated) continue;
        if (!mover.isTold) {
            post(VorInfo::VorWARN, heading, "A motion has no path of its own from '", assembly.name(),
                 "' to its occurrence.  Skipping...\n");
            isWhole &= mover.claim == Claim::moved || wayFrom(assembly, mover.path()).empty();
            continue;
        }
        for (const VorTransform* frame : mover.motion->framesInUse()) {
            mover.record.matrices.push_back(std::uint32_t(file.matrices.size()));
            file.matrices.push_back(floatsOf(frame));
        }
        file.records.push_back(std::move(mover.record));
    }
    return file;
}

JtString fileNameOf(JtString name, const VorHierarchy& assembly, const JtString& animation) {
    const JtString extension = ".lkm";
    if (const int end = name.size() - extension.size(); name.empty())
        name = core(assembly.name());
    else if (end >= 0 && name.part(end) == extension)
        name.remove(end);
    if (name.empty()) {
        post(VorInfo::VorWARN, heading, "Unable to determine LKM file name.\n",
             "Using default file name 'Unnamed.lkm'...\n");
        name = "Unnamed";
    }
    if (!animation.empty()) name += "_" + animation;
    kivAPI_cleanseFilename(name);
    return name + extension;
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

    const JtString fileName = path + fileNameOf(core(name), *assembly, animation);
    if (!fileExists(path)) {
        post(VorInfo::VorWARN, heading, "Motion Export Directory does not exist -- creating...\n");
        if (!makeDirectory(path)) return refuse("Failed creating motion sudirectory -- aborting...\n");
    }
    bool isWhole = true;
    return fileOf(impl(*group), *assembly, format, isWhole).save(fileName) && isWhole;
}

} // namespace quill
