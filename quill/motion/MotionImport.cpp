#include <quill/motion/_VorMotionImporter.h>

#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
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

/// Finds the occurrences that the records of a file mean: by the identifiers of places, else by names and
/// ids, else the first that is left over and has the names. The file is for the node that the host gives,
/// whatever that was called when it was written.
class Occurrences {
  public:
    Occurrences(const std::vector<MotionFile::Record>& records, VorHierarchy& root)
        : _root(root), _paths(records.size()), _isGuess(records.size()) {
        for (const MotionFile::Record& record : records) {
            const _VorReference names = startAtRoot(withNames(record.name));
            _VorReference ngid;
            const bool hasNgid = !record.ngid.empty() &&
                                 ngid.setPathFromNGIDBuffer(record.ngid.data(), record.ngid.size()) &&
                                 ngid.numLinks();
            _texts.push_back(hasNgid ? startAtRoot(ngid) : names);
            if (!_texts.back().getCadIdPath(_names.emplace_back())) names.getCadIdPath(_names.back());
        }
        const auto forAllLeft = [&](const auto& find) {
            for (std::size_t i = 0; i < records.size(); ++i) {
                const NodeWay way = _paths[i].numLinks() ? NodeWay() : find(i);
                if (!way.empty() && _taken.insert(way).second) setNodes(_paths[i], way);
            }
        };
        forAllLeft([&](std::size_t i) {
            _VorReference path = _texts[i]; // with all that it says
            return resolveFromContext(path, root) ? wayFrom(root, path) : NodeWay();
        });
        forAllLeft([&](std::size_t i) { return findPlace(_texts[i]); });
        _search.isWanted = [this](const NodeWay& way) { return !_taken.contains(way); };
        for (const int fields :
             {int(Id::ALL), Id::NAME | Id::TYPE | Id::ID, Id::NAME | Id::ID, int(Id::NAME)}) {
            _search.demands = {fields};
            forAllLeft([&](std::size_t i) {
                _isGuess[i] = fields == Id::NAME;
                return _search.find(_root, _names[i]);
            });
        }
        std::map<JtString, std::size_t> firsts; // a file may have one twice
        for (std::size_t i = 0; i < records.size(); ++i) {
            const std::size_t first = firsts.emplace(_names[i], i).first->second;
            if (_paths[i].numLinks() == 0) _paths[i] = first == i ? _texts[i] : _paths[first];
        }
    }
    const _VorReference& operator[](std::size_t record) const { return _paths[record]; }
    const JtString& nameOf(std::size_t record) const { return _names[record]; }
    bool isGuess(std::size_t record) const { return _isGuess[record] && lastNodeOf(_paths[record]); }

  private:
    using Id = _DecomposeCADID;
    static constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;

    static _VorReference withNames(const JtString& text) {
        _VorReference path;
        std::vector<JtString> names;
        _DecomposeCADIDPath::DecomposePathString(text, names);
        for (const JtString& each : names) {
            VorReferenceLink* link = nullptr;
            path.addLink(link);
            path.link(path.numLinks() - 1).setReferenceId(name, each);
        }
        return path;
    }
    /// The path, with the name of the node that the host gives as its first
    _VorReference startAtRoot(_VorReference path) const {
        for (int type = 1; path.numLinks() && type <= _VorReferenceLink::refIdTypes; ++type)
            path.link(0).setReferenceId(_VorReferenceLink::RefIdType(type),
                                        type == name ? _VorHierarchy::cast(&_root)->_getJtFullName()
                                                     : JtString());
        return path;
    }
    static VorHierarchy* findPlace(const _VorAssembly& parent, const _VorReferenceLink& link) {
        for (const auto type : {VorHierarchy::VorINST_CLONE_PDM, VorHierarchy::VorINST_REFID_PDM,
                                VorHierarchy::VorINST_REFID_CAD})
            if (const JtString& id = link.referenceId(type); !id.empty())
                if (VorHierarchy* const node = parent.childIndex().find(type, id)) return node;
        return nullptr;
    }
    /// Empty unless the last node has such an identifier. Those above may go by their names.
    NodeWay findPlace(const _VorReference& text) {
        NodeWay way{&_root};
        const VorHierarchy* place = nullptr;
        for (int i = 1; i < text.numLinks(); ++i) {
            const _VorAssembly* const parent = _VorAssembly::cast(placedAt(way.back()));
            if (!parent) return {};
            if (VorHierarchy* const known = findPlace(*parent, text.link(i)); (place = known)) {
                way.push_back(known);
                continue;
            }
            const JtString& above = _VorHierarchy::cast(way.back())->_getJtFullName();
            const NodeWay named = _search.find(*way.back(), above + text.link(i).referenceId(name));
            if (named.size() != 2) return {};
            way.push_back(named.back());
        }
        return place ? way : NodeWay();
    }

    VorHierarchy& _root;
    _CadIdSearch _search;
    std::vector<_VorReference> _texts, _paths;
    std::vector<JtString> _names;
    std::vector<bool> _isGuess;
    std::set<NodeWay> _taken;
};

VorMotion* addLegacyMotion(_VorMotionGroup& group, const _VorReference& path) {
    const VorHierarchy* const node = lastNodeOf(path);
    if (!node) {
        post(VorInfo::VorWARN,
             "_VorMotionImporter::_applyPartData : ", " Unable to resolve motion to targetted entity... \n");
        return nullptr;
    }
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
        VorMotion* const motion = legacy ? addLegacyMotion(group, occurrences[i]) : group.add(occurrences[i]);
        isWhole &= motion != nullptr;
        if (!motion) continue;
        if (!lastNodeOf(occurrences[i]))
            post(VorInfo::VorWARN, callerOf(legacy), "(): \n", " No node found for the motion of ",
                 occurrences.nameOf(i), ".", lineEnd);
        if (occurrences.isGuess(i))
            post(VorInfo::VorWARN, callerOf(legacy), "(): \n", " The motion of ", occurrences.nameOf(i),
                 " has gone to what has its name now.", lineEnd);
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
