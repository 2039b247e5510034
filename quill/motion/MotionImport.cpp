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
#include <quill/motion/_VorMotionManager.h>

#include <cstdio>
#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <unordered_map>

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
/// went by them or has other identifiers of theirs, else to what has the same ids, else the name alone, but
/// never to the place of another record. Where as many records as occurrences are left over for a name, they
/// have kept their order; else nothing tells which is meant.
class Occurrences {
  public:
    Occurrences(const std::vector<MotionFile::Record>& records, VorHierarchy& root)
        : _root(root), _paths(records.size()) {
        for (const MotionFile::Record& record : records) {
            _texts.push_back(textOf(record));
            _names.push_back(record.name);
            if (record.name.empty()) _texts.back().getCadIdPath(_names.back());
        }
        callRootAsNow();
        const auto forAllLeft = [&](const auto& place) {
            for (std::size_t i = 0; i < records.size(); ++i)
                if (_paths[i].numLinks() == 0) place(i);
        };
        _search.demands = {Id::ALL};
        forAllLeft([&](std::size_t i) { findNamed(i, !records[i].ngid.empty()); });

        forAllLeft([&](std::size_t i) { findFormer(i); });
        forAllLeft([&](std::size_t i) { findById(i); });
        _search.demands = {Id::NAME | Id::TYPE | Id::ID, Id::NAME | Id::ID};
        forAllLeft([&](std::size_t i) { guessByNames(i); });

        _search.demands = {Id::NAME};
        std::map<std::vector<JtString>, std::vector<std::size_t>> namesakes;
        forAllLeft([&](std::size_t i) { namesakes[namesIn(_names[i])].push_back(i); });
        for (const auto& [names, left] : namesakes) shareOut(left);

        forAllLeft([&](std::size_t i) { findElsewhere(i); });
        forAllLeft([&](std::size_t i) { _paths[i] = openPath(_texts[i]); });
    }
    const _VorReference& operator[](std::size_t record) const { return _paths[record]; }
    const JtString& name(std::size_t record) const { return _names[record]; }
    /// Where the occurrence isn't named as in the file: what has led there. Else null.
    const char* guessedBy(std::size_t record) const {
        const auto guess = _guessed.find(record);
        return guess == _guessed.end() ? nullptr : guess->second;
    }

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
    // The host says which node the file is for, whatever that was called when it was written.
    void callRootAsNow() {
        const auto other = std::ranges::find_if(
            _texts, [this](const _VorReference& text) { return beginsWithOldNameOfRoot(text); });
        if (other == _texts.end()) return;
        constexpr auto type = VorHierarchy::VorITEM_REFID_NAME;
        const JtString before = other->link(0).referenceId(type),
                       now = _VorHierarchy::cast(&_root)->_getJtFullName();
        for (std::size_t i = 0; i < _texts.size(); ++i) {
            if (!_texts[i].numLinks() || !(_texts[i].link(0).referenceId(type) == before)) continue;
            for (const auto each : searchOrder)
                _texts[i].link(0).setReferenceId(each, each == type ? now : JtString());
            if (_names[i].find(before) == 0) _names[i] = now + _names[i].part(before.size());
        }
    }
    /// Whether nothing else goes or went by the name, and the rest leads on from the root.
    bool beginsWithOldNameOfRoot(const _VorReference& text) const {
        const _VorAssembly* const assembly = _VorAssembly::cast(placedAt(&_root));
        if (!assembly || text.numLinks() < 2 || isCalledLike(text.link(0)) || startsAbove(text, _root))
            return false;
        const JtString& name = text.link(0).referenceId(VorHierarchy::VorITEM_REFID_NAME);
        ChildIndex& children = assembly->childIndex();
        if (!children.findNamesakes(name, 1).empty()) return false;
        _VorReference path = text;
        path.link(0).setNode(&_root);
        return resolveFromFirst(path).value_or(false);
    }
    bool place(std::size_t record, const Nodes& way) {
        if (way.empty() || !_taken.insert(way).second) return false;
        setNodes(_paths[record], way);
        return true;
    }
    void guess(std::size_t record, const Nodes& way, const char* by = "has its name now") {
        if (!isOther(record, way) && place(record, way)) _guessed.emplace(record, by);
    }
    void guessByNames(std::size_t record) {
        _search.isWanted = [=, this](const Nodes& way) {
            return !_taken.contains(way) && !isOther(record, way);
        };
        guess(record, _search.find(_root, _names[record]));
    }
    /// Whether other systems know a place on the way as another one.
    bool isOther(std::size_t record, const Nodes& way) const {
        const _VorReference& text = _texts[record];
        for (int i = text.numLinks(), j = int(way.size()); i-- > 0 && j-- > 0;)
            if (way[std::size_t(j)] && meansAnotherPlace(text.link(i), *way[std::size_t(j)])) return true;
        return false;
    }
    void shareOut(const std::vector<std::size_t>& records) {
        std::vector<Nodes> ways;
        _search.isWanted = [&](const Nodes& way) {
            if (!_taken.contains(way)) ways.push_back(way);
            return ways.size() > records.size();
        };
        _search.find(_root, _names[records.front()]);
        if (ways.size() != records.size()) return;
        for (std::size_t i = 0; i < ways.size(); ++i) guess(records[i], ways[i]);
    }
    bool follow(const JtString& names, _VorReference& path) {
        path.clear();
        setNodes(path, names.empty() ? Nodes() : _search.find(_root, names));
        return path.numLinks() > 0;
    }
    /// Whether its nodes have all that the text says of them
    static bool agree(const _VorReference& text, const _VorReference& path) {
        for (int i = text.numLinks(), j = path.numLinks(); i-- > 0 && j-- > 0;)
            if (!names(text.link(i), *path.link(j).node())) return false;
        return true;
    }
    // Siblings may share their names. Then the NGID tells which is meant.
    void findNamed(std::size_t record, bool hasNgid) {
        const _VorReference& text = _texts[record];
        _VorReference& path = _paths[record];
        if (!follow(_names[record], path) || !agree(text, path)) {
            path = text;
            if (!hasNgid || !(resolveFromContext(path, _root) || resolveStraight(path, _root))) path.clear();
        }
        if (path.numLinks()) _taken.insert(wayTo(path));
    }
    // What went by all that the text says. A file that places the root elsewhere first may have changed its
    // id. Of what only files that were not read can tell, nothing that is here is meant.
    void findFormer(std::size_t record) {
        const _VorReference& text = _texts[record];
        const auto take = [&](const _VorReference& path, bool isResolved) {
            if (isResolved)
                place(record, wayTo(path));
            else if (awaitsFile(path, _root))
                _paths[record] = path;
            return isResolved || _paths[record].numLinks();
        };
        _VorReference path = text;
        const bool isResolved = resolveStraight(path, _root);
        if (take(path, isResolved) || !text.numLinks() || !isCalledLike(text.link(0))) return;
        path = text;
        path.link(0).setNode(&_root);
        const bool isFromRoot = resolveFromFirst(path).value_or(false);
        take(path, isFromRoot);
    }
    bool isCalledLike(const _VorReferenceLink& first) const {
        constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;
        return Id(first.referenceId(name))
            .compare(Id(_VorHierarchy::cast(&_root)->_getJtFullName()), Id::ALL & ~int(Id::ID));
    }
    // What has lost some of its identifiers, or got others, still has the surest one.
    void findById(std::size_t record) {
        _VorReference path = _texts[record];
        if (resolveStraight(path, _root, Fit::likely))
            guess(record, wayTo(path), "has one of its identifiers");
    }
    // What has moved since; not one of several that go by its name.
    void findElsewhere(std::size_t record) {
        _VorReference path = _texts[record];
        VorHierarchy* last = nullptr;
        if (path.resolve(&_root, nullptr) && path.getLastLinkNode(last) && isOnlyOne(*last))
            guess(record, wayFrom(_root, path), "has its name elsewhere");
    }
    bool isOnlyOne(VorHierarchy& node) {
        if (_numNamed.empty()) {
            std::set<const VorHierarchy*> seen;
            for (std::vector<VorHierarchy*> open{&_root}; !open.empty();) {
                VorHierarchy* const at = open.back();
                open.pop_back();
                ++_numNamed[_VorHierarchy::cast(at)->_getJtFullName()];
                const _VorAssembly* const assembly = _VorAssembly::cast(placedAt(at));
                if (assembly && seen.insert(&assembly->node()).second)
                    for (VorEntity* child : assembly->children())
                        open.push_back(static_cast<VorHierarchy*>(child));
            }
        }
        return _numNamed[_VorHierarchy::cast(&node)->_getJtFullName()] == 1;
    }
    // With the nodes above what is missing. No newcomer there gets the name of that.
    _VorReference openPath(const _VorReference& text) const {
        _VorReference path = text;
        VorHierarchy* at = path.numLinks() && names(path.link(0), _root) ? &_root : nullptr;
        for (int i = 0; at; ++i) {
            path.link(i).setNode(at);
            const _VorAssembly* const parent = _VorAssembly::cast(placedAt(at));
            if (!parent || i + 1 == path.numLinks()) break;
            const _VorReferenceLink& next = path.link(i + 1);
            at = i + 2 < path.numLinks() ? parent->childIndex().find(next) : nullptr;
        }
        return path;
    }
    // From the root, however the path begins. Of one into a file that was not read, what is known.
    Nodes wayTo(const _VorReference& path) const {
        Nodes way = wayFrom(_root, path);
        for (int i = 0; way.empty() && i < path.numLinks(); ++i) way.push_back(path.link(i).node());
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
    std::vector<_VorReference> _texts, _paths;
    std::vector<JtString> _names;
    std::set<Nodes> _taken;
    std::map<std::size_t, const char*> _guessed;
    std::unordered_map<JtString, int> _numNamed; // of all nodes, once somebody asks
};

VorMotion* addLegacyMotion(_VorMotionGroup& group, const _VorReference& path) {
    VorHierarchy* node = nullptr;
    if (!path.getLastLinkNode(node) && !awaitsFile(path, *group.context)) {
        post(VorInfo::VorWARN,
             "_VorMotionImporter::_applyPartData : ", " Unable to resolve motion to targetted entity... \n");
        return nullptr;
    }
    VorMotion* motion = node && group.findMotionForNode(node) ? nullptr : group.add(path);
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
        if (!lastNodeOf(motion->getOccurrencePath()))
            post(VorInfo::VorWARN, callerOf(legacy), "(): \n", " No node found for the motion of ",
                 occurrences.name(i), ".", lineEnd);
        if (const char* const by = occurrences.guessedBy(i))
            post(VorInfo::VorWARN, callerOf(legacy), "(): \n", " The motion of ", occurrences.name(i),
                 " has gone to what ", by, ".", lineEnd);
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
