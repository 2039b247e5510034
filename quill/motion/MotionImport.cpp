#include <quill/motion/_VorMotionImporter.h>

#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/motion/_VorMotionManager.h>

#include <cstdio>
#include <filesystem>
#include <memory>

using namespace quill;

namespace {

const char* callerOf(bool legacy) {
    return legacy ? "VorCADImporter::loadMotion" : "VorMotionManager::loadMotion";
}

bool readFile(const JtString& name, std::vector<std::uint8_t>& bytes) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(openCFile(name, "rb"),
                                                               [](std::FILE* f) { return std::fclose(f); });
    if (!file) return false;
    std::error_code unknown;
    if (const auto size = std::filesystem::file_size(name.utf8(), unknown); !unknown) bytes.reserve(size);
    std::uint8_t block[1 << 14];
    while (const std::size_t count = std::fread(block, 1, sizeof block, file.get()))
        bytes.insert(bytes.end(), block, block + count);
    return !std::ferror(file.get());
}

/// By its names when they lead to a node, else by its NGID. False when the path has no nodes either way.
bool findPath(const MotionFile::Record& record, VorHierarchy& root, _ChildrenByCADID& children,
              VorReference& path) {
    const auto follow = [&](const JtString& names, VorReference& way) {
        VorHierarchy* node = nullptr;
        return _VorHierarchy::_getVorNodeByCadIdPath2(&root, names, node, &way, &children);
    };
    if (!record.name.empty() && follow(record.name, path)) return true;
    if (record.ngid.empty()) return false;
    path._ensureImpl()->setPathFromNGIDBuffer(record.ngid.data(), record.ngid.size());
    // An NGID may hold names, too. resolve() takes the first node on any level that has the next one.
    VorReference straight;
    if (JtString names; path.impl()->getCadIdPath(names) && follow(names, straight) && straight == path) {
        path = straight;
        return true;
    }
    return path.numLinks() > 0 && path.resolve(&root, nullptr);
}

VorMotion* addLegacyMotion(_VorMotionGroup& group, const VorReference& path, bool resolved) {
    if (!resolved) {
        post(VorInfo::VorWARN,
             "_VorMotionImporter::_applyPartData : ", " Unable to resolve motion to targetted entity... \n");
        return nullptr;
    }
    VorMotion* motion = group.findMotionForNode(lastNodeOf(path)) ? nullptr : group.addMotion(path);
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
    const JtString& name = core(fileName);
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
    if (!root) return true;

    _VorMotionManager* manager = _VorMotionManager::instance();
    if (const _VorUnitHierarchy* context = _VorUnitHierarchy::cast(root); context && manager) {
        const auto type = file.delta ? VorMotionGroup::MTNEXP_DELTA : VorMotionGroup::MTNEXP_ABSOLUTE;
        group = &manager->createGroup(&context->unitNode(), type, legacy);
        if (_applyPartData(file, impl(*group), legacy)) return true;
    }
    post(VorInfo::VorERROR, callerOf(legacy), "(): \n", " Could not apply ", name,
         " to the VorHierarchy node successfully! ", lineEnd);
    return false;
}

bool _VorMotionImporter::_applyPartData(const MotionFile& file, _VorMotionGroup& group, bool legacy) {
    _matrices.assign(file.matrices.size(), nullptr);
    std::vector<VorTransform*> frames;
    _ChildrenByCADID children;
    for (const MotionFile::Record& record : file.records) {
        VorReference path;
        const bool resolved = findPath(record, *group.context, children, path);
        VorMotion* motion = legacy ? addLegacyMotion(group, path, resolved) : group.addMotion(path);
        if (!motion) return false;
        frames.clear();
        for (const std::uint32_t number : record.matrices) {
            VorEntityPtr<VorTransform>& frame = _matrices[number];
            if (!frame) frame = VorEntityFactory::createTransform(file.matrices[number].data());
            frames.push_back(frame);
        }
        motion->addFrames(frames.data(), int(frames.size()));
    }
    return true;
}
