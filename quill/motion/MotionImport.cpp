#include <quill/motion/_VorMotionImporter.h>

#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/motion/_VorMotionManager.h>

#include <cstdio>
#include <filesystem>
#include <map>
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
    if (const auto size = std::filesystem::file_size(name.utf8(), unknown); !unknown) bytes.reserve(size);
    std::uint8_t block[1 << 14];
    while (const std::size_t count = std::fread(block, 1, sizeof block, file.get()))
        bytes.insert(bytes.end(), block, block + count);
    return !std::ferror(file.get());
}

/// The file by the name that it was exported with, from which the export takes what file names must not hold.
/// That name may look like a path: it begins behind the last directory that there is.
JtString nameOnDisk(const JtString& given) {
    const JtString extension = ".lkm";
    const int end = given.size() - extension.size();
    if (fileExists(given) || end < 0 || given.part(end) != extension) return given;
    JtString name;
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

/// Finds the occurrences that the records of a file mean. Names that don't fit any more still lead to what
/// went by them, else to what has the same ids, else the name alone, but never to the place of another
/// record. Where as many records as occurrences are left over for a name, they have kept their order; else
/// nothing tells which is meant.
class Occurrences {
  public:
    Occurrences(const std::vector<MotionFile::Record>& records, VorHierarchy& root)
        : _root(root), _paths(records.size()) {
        const auto forAllLeft = [&](const auto& place) {
            for (std::size_t i = 0; i < records.size(); ++i)
                if (_paths[i].numLinks() == 0) place(i);
        };
        _search.demands = {Id::ALL};
        forAllLeft([&](std::size_t i) { findNamed(records[i], _paths[i]); });

        _search.isWanted = [this](const Nodes& way) { return !_taken.contains(way); };
        _search.demands = {_CadIdSearch::formerNames};
        forAllLeft([&](std::size_t i) { place(i, _search.find(_root, records[i].name)); });
        _search.demands = {Id::NAME | Id::TYPE | Id::ID, Id::NAME | Id::ID};
        forAllLeft([&](std::size_t i) { guess(i, _search.find(_root, records[i].name)); });

        _search.demands = {Id::NAME};
        std::map<std::vector<JtString>, std::vector<std::size_t>> namesakes;
        forAllLeft([&](std::size_t i) { namesakes[namesIn(records[i].name)].push_back(i); });
        for (const auto& [names, left] : namesakes) shareOut(left, records[left.front()].name);

        forAllLeft([&](std::size_t i) { findLikely(records[i], _paths[i]); });
        forAllLeft([&](std::size_t i) { _paths[i] = textOf(records[i]); });
    }
    const _VorReference& operator[](std::size_t record) const { return _paths[record]; }
    /// Whether the occurrence has other ids than the file says.
    bool isGuessed(std::size_t record) const { return _guessed.contains(record); }

  private:
    using Id = _DecomposeCADID;
    using Nodes = _CadIdSearch::Nodes;

    static std::vector<JtString> namesIn(const JtString& path) {
        std::vector<Id> ids;
        _DecomposeCADIDPath::DecomposePathString(path, ids);
        std::vector<JtString> names;
        for (const Id& id : ids) names.push_back(id.name);
        return names;
    }
    bool place(std::size_t record, const Nodes& way) {
        if (way.empty()) return false;
        setNodes(_paths[record], way);
        _taken.insert(way);
        return true;
    }
    void guess(std::size_t record, const Nodes& way) {
        if (place(record, way)) _guessed.insert(record);
    }
    void shareOut(const std::vector<std::size_t>& records, const JtString& name) {
        std::vector<Nodes> ways;
        _search.isWanted = [&](const Nodes& way) {
            if (!_taken.contains(way)) ways.push_back(way);
            return ways.size() > records.size();
        };
        _search.find(_root, name);
        if (ways.size() != records.size()) return;
        for (std::size_t i = 0; i < ways.size(); ++i) guess(records[i], ways[i]);
    }
    bool follow(const JtString& names, _VorReference& path) {
        path.clear();
        setNodes(path, names.empty() ? Nodes() : _search.find(_root, names));
        return path.numLinks() > 0;
    }
    // By its names when they lead to a node, else by its NGID.
    void findNamed(const MotionFile::Record& record, _VorReference& path) {
        const _VorReference text = textOf(record);
        if (!follow(record.name, path) && !record.ngid.empty()) {
            JtString names; // which an NGID may hold, too
            if (!text.getCadIdPath(names) || !follow(names, path) || !(path == text)) {
                path = text;
                if (!resolveFromContext(path, _root) && !resolveStraight(path, _root)) path.clear();
            }
        }
        if (path.numLinks() == 0) {
            path = text;
            if (!resolveFromContext(path, _root)) resolveStraight(path, _root);
            if (!leadsIntoUnread(path)) path.clear(); // else nothing that is here is meant
        }
        if (path.numLinks()) _taken.insert(nodesOf(path));
    }
    void findLikely(const MotionFile::Record& record, _VorReference& path) {
        if (record.ngid.empty()) return;
        path = textOf(record);
        if (!path.resolve(&_root, nullptr) || !_taken.insert(nodesOf(path)).second) path.clear();
    }
    static Nodes nodesOf(const _VorReference& path) {
        Nodes way;
        for (int i = 0; i < path.numLinks(); ++i) way.push_back(path.link(i).node());
        return way;
    }
    static _VorReference textOf(const MotionFile::Record& record) {
        _VorReference path;
        std::vector<JtString> names;
        VorReferenceLink* link = nullptr;
        if (!record.ngid.empty())
            path.setPathFromNGIDBuffer(record.ngid.data(), record.ngid.size());
        else if (_DecomposeCADIDPath::DecomposePathString(record.name, names))
            for (const JtString& name : names) {
                path.addLink(link);
                path.link(path.numLinks() - 1).setReferenceId(VorHierarchy::VorITEM_REFID_NAME, name);
            }
        return path;
    }

    VorHierarchy& _root;
    _CadIdSearch _search;
    std::vector<_VorReference> _paths;
    std::set<Nodes> _taken;
    std::set<std::size_t> _guessed;
};

VorMotion* addLegacyMotion(_VorMotionGroup& group, const VorReference& path) {
    if (!lastNodeOf(path)) {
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

// A motion that finds no place costs only itself.
bool _VorMotionImporter::_applyPartData(const MotionFile& file, _VorMotionGroup& group, bool legacy) {
    _matrices.assign(file.matrices.size(), nullptr);
    std::vector<VorTransform*> frames;
    const Occurrences occurrences(file.records, *group.context);
    bool isWhole = true;
    for (std::size_t i = 0; i < file.records.size(); ++i) {
        VorReference path;
        *path._ensureImpl() = occurrences[i];
        VorMotion* motion = legacy ? addLegacyMotion(group, path) : group.addMotion(path);
        isWhole &= motion != nullptr;
        if (motion && !lastNodeOf(motion->getOccurrencePath())) {
            JtString names;
            occurrences[i].getCadIdPath(names);
            post(VorInfo::VorWARN, callerOf(legacy), "(): \n", " No node found for the motion of ", names,
                 ".", lineEnd);
        }
        if (!motion) continue;
        if (occurrences.isGuessed(i))
            post(VorInfo::VorWARN, callerOf(legacy), "(): \n", " The motion of ", file.records[i].name,
                 " has gone to what has its name now.", lineEnd);
        impl(*motion).isFromFile = true;
        frames.clear();
        for (const std::uint32_t number : file.records[i].matrices) {
            VorEntityPtr<VorTransform>& frame = _matrices[number];
            if (!frame) frame = VorEntityFactory::createTransform(file.matrices[number].data());
            frames.push_back(frame);
        }
        motion->addFrames(frames.data(), int(frames.size()));
    }
    return isWhole;
}
