#include <quill/export/files/FileNaming.h>

#include <quill/core/CoreCalls.h>
#include <quill/core/Faults.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/UnreadFiles.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <filesystem>

namespace quill {
namespace {

constexpr FaultKind customFault{VorFault::VorEXPORT_CUSTOM_FAULT, VorFault::VorWARNING_SEVERITY,
                                VorFault::VorEXPORT_CATEGORY};

namespace fs = std::filesystem;

/// The longest name of a file or directory that file systems take, in bytes.
constexpr std::size_t longestName = 255, ending = 3; // ".jt"

// Cuts what is too long in a path, so that a number still fits behind it.
JtString shortened(const JtString& path) {
    constexpr std::size_t shortName = 220;
    std::string text = path.utf8();
    bool changed = false;
    for (std::size_t at = 0, next; at < text.size(); at = next + 1) {
        next = std::min(text.find_first_of("/\\", at), text.size());
        if (next - at + ending <= longestName) continue;
        std::size_t end = at + shortName;
        while ((text[end] & 0xC0) == 0x80) --end; // inside a character
        text.erase(end, next - end);
        next = end;
        changed = true;
    }
    return changed ? JtString(text) : path;
}

JtString withSlashes(JtString path) {
    path.replace('\\', '/');
    return path;
}

/// However the way there is written
JtString placeOf(const JtString& directory, const JtString& name) {
    return JtString((fs::path(directory.utf8()) / withSlashes(name).utf8()).lexically_normal().native());
}

JtString filenameOf(const _VorHierarchy& node) {
    VorString name;
    node.node().getJtFilename(name);
    return core(name);
}

/// An import keeps the name as the file above has it, beside the one under which the file was opened.
bool isFilenameImported(const _VorHierarchy& node) {
    const JtString custom = node.customFilename(false);
    return custom != filenameOf(node) || custom != node.customFilename(true);
}

JtString withoutEnding(const JtString& file) {
    const int stop = file.findLast('.');
    return stop > withSlashes(file).findLast('/') + 1 ? file.part(0, stop) : file;
}

class Naming {
  public:
    using LeaveOut = std::function<bool(int node, const JtString& file)>;

    Naming(ExportTree& tree, const _VorCADExporter& exporter, const LeaveOut& isLeftOut)
        : _tree(tree), _exporter(exporter), _isLeftOut(isLeftOut),
          _assemblies(tree.all(VorEntity::VorASSEMBLY)), _parts(tree.all(VorEntity::VorPART)) {
        std::error_code error;
        _directory = fs::absolute(exporter.paths().exportPath.utf8(), error).lexically_normal();
        if (!LoadState::anyUnread()) return;
        for (auto* nodes : {&_assemblies, &_parts})
            std::erase_if(*nodes, [&](int node) { return staysInFile(node, _directory); });
    }

    void allInOne() {
        const int file = _tree.addFileName(cleansed(_tree[0]) + ".jt");
        for (const auto* nodes : {&_assemblies, &_parts})
            for (int node : *nodes) _tree[node].name = file;
    }

    // The files of parts lie in a directory that is named after the root.
    void oneEachPart() {
        keepOwnFiles(_parts);
        const JtString root = cleansed(_tree[0]);
        if (!_assemblies.empty()) _names.take({}, root);
        const int file = _tree.addFileName(root + ".jt");
        for (int node : _assemblies) _tree[node].name = file;
        const JtString directory = _assemblies.empty() ? JtString() : root + "/";
        for (int node : _parts) giveOwn(node, directory + cleansed(_tree[node]));
    }

    void oneEachNode() {
        keepOwnFiles(_assemblies);
        keepOwnFiles(_parts);
        nameAssemblies();
        for (int node : _parts) giveOwn(node, cleansed(_tree[node]));
    }

    void oneEachAssembly() {
        nameAssemblies();
        for (int node : _parts)
            if (const int assembly = assemblyOf(node); assembly >= 0)
                join(node, assembly);
            else
                giveOwn(node, asNumbered(_tree[node], shortened(keptInside(_tree[node].block->itemName()))));
    }

    // A file lies below the directories of those above it.
    bool asTheHostSays(VorEntityList* faults) {
        std::vector<JtString> directories{JtString()};
        std::vector<int> below(std::size_t(_tree.size())); // where the files of the nodes below a node lie
        for (int node = 0; node < _tree.size(); ++node) {
            const int parent = _tree[node].parent;
            const int directory = below[std::size_t(node)] = parent < 0 ? 0 : below[std::size_t(parent)];
            const _VorHierarchy& block = *_tree[node].block;
            if (!block.units() || block.units()->loadState().isUnread()) continue;
            const JtString own = block.customFilename(node == 0);
            const int assembly = assemblyOf(node);
            if (own.empty() && assembly < 0) {
                const char* const why = "No name found on root - required for VorCUSTOM export.";
                addFault(faults, customFault, why, &block.node());
                post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", why, "\n");
                return false;
            }
            const bool isApart = !own.empty() &&
                                 (assembly < 0 || own != _tree.fileName(_tree[assembly].name).name) &&
                                 !_isLeftOut(node, own);
            if (isApart)
                _tree[node].name =
                    _tree.addFileName(kept(own, directories[std::size_t(directory)], block, faults),
                                      directories[std::size_t(directory)]);
            else
                join(node, assembly);
            const fs::path way = fs::path(withSlashes(own).utf8()).parent_path();
            if (way.empty()) continue;
            below[std::size_t(node)] = int(directories.size());
            directories.push_back(JtString((directories[std::size_t(directory)].utf8() / way).native()));
        }
        return true;
    }

  private:
    /// A node whose file was not read goes on naming that, and nothing else gets the name.
    bool staysInFile(int node, const fs::path& directory) {
        const LoadState& state = _tree[node].block->units()->loadState();
        if (!state.isUnread()) return false;
        const JtString path = pathOfUnread(state, JtString(directory.native()));
        _tree[node].name = _tree.addFileName(path);
        const JtString own(fs::path(path.utf8()).lexically_proximate(directory).native());
        _claims.emplace(placeOf({}, own), true);
        _names.take({}, withoutEnding(own));
        return true;
    }

    /// The assembly that a node stands in. What stands below an instance stands where that does.
    int assemblyOf(int node) const {
        int above = _tree[node].parent;
        while (above >= 0 && !_tree[above].block->units()) above = _tree[above].parent;
        return above;
    }

    JtString cleansed(const ExportTree::Node& node) const {
        JtString name = node.block->itemName();
        _exporter.paths().cleanse(name, _exporter.options().is(VorCADExporter::VorCLEANSE_FILENAMES_ON));
        return asNumbered(node, besideOthers(node, shortened(keptInside(name))));
    }

    /// A part that was imported alone and renamed may have the name of another file of its product now.
    JtString besideOthers(const ExportTree::Node& node, const JtString& name) const {
        const fs::path own = ownFile(*node.block);
        const auto isFree = [&](const JtString& file) {
            const fs::path place = _directory / (file.utf8() + ".jt");
            std::error_code error;
            return !fs::exists(place, error) || fs::equivalent(fileOfRenamed(*node.block), place, error);
        };
        if (&node != &_tree[0] || own.empty() || !isRenamed(*node.block) || isFree(name)) return name;
        for (int number = 1;; ++number)
            if (const JtString other = name + JtString("_" + std::to_string(number)); isFree(other))
                return other;
    }

    /// A node whose file has a number, since a namesake's has the plain name, stays in it while the other
    /// lies beside it. That may belong to a larger model, of which only this node was imported.
    JtString asNumbered(const ExportTree::Node& node, const JtString& name) const {
        const fs::path way = ownFile(*node.block), plain = name.utf8() + ".jt";
        std::error_code error;
        if (!way.stem().string().starts_with(name.utf8() + "_") ||
            !fs::exists(_directory / way.parent_path() / plain, error) ||
            !holds(_directory / way, *node.block))
            return name;
        return JtString(way.stem().native());
    }

    /// The file from which a node was read, as seen from the directory of the export. Empty when it lies
    /// elsewhere.
    fs::path ownFile(const _VorHierarchy& node) const {
        const auto* own = Jt::as<JtFSStorageLocation>(node.source().get());
        if (!own) return {};
        const fs::path way = fs::path(own->path()).lexically_normal().lexically_relative(_directory);
        return way.empty() || *way.begin() == ".." || way.extension() != ".jt" ? fs::path() : way;
    }

    static bool holds(const fs::path& path, const _VorHierarchy& node) {
        Jt::SharedPtr<JtPartition> file;
        return openPartitionFromStorage(Jt::make<JtFSStorageLocation>(JtString(path.native())), nullptr,
                                        file) &&
               isFileOf(*file, node);
    }

    /// Where only some of the files are written, nodes stay in those that hold them: so all exports agree on
    /// where they are.
    void keepOwnFiles(const std::vector<int>& nodes) {
        if (_exporter.options().is(VorCADExporter::VorASSEMBLY_AND_PARTS)) return;
        for (int node : nodes) {
            const _VorHierarchy& block = *_tree[node].block;
            const fs::path way = ownFile(block);
            if (node == 0 || way.empty() || !holds(_directory / way, block)) continue;
            const JtString name(way.native());
            if (_names.take({}, withoutEnding(name))) _tree[node].name = _tree.addFileName(name);
        }
    }

    void nameAssemblies() {
        for (int node : _assemblies)
            if (const JtString name = cleansed(_tree[node]); _isLeftOut(node, name + ".jt"))
                join(node, assemblyOf(node));
            else
                giveOwn(node, name);
    }

    void join(int node, int assembly) { _tree[node].name = _tree[assembly].name; }
    void giveOwn(int node, const JtString& name) {
        if (_tree[node].name >= 0) return;
        _tree[node].name = _tree.addFileName(_names.takeFree({}, name, _tree[node].block->node()) + ".jt");
    }

    /// A name from the host holds; of two that imports found, the later gives way.
    JtString kept(const JtString& name, const JtString& directory, const _VorHierarchy& node,
                  VorEntityList* faults) {
        const bool isImported = isFilenameImported(node);
        const auto [claim, isFirst] = _claims.try_emplace(placeOf(directory, name), isImported);
        const JtString base = withoutEnding(name);
        if (isFirst) {
            _names.take(directory, base);
            return name;
        }
        if (isImported && claim->second) {
            const JtString free = _names.takeFree(directory, base, node.node()) + name.part(base.size());
            _claims.emplace(placeOf(directory, free), true);
            return free;
        }
        const bool isPart = node.type() == VorEntity::VorPART;
        const std::string kind = isPart ? "VorPart" : "VorAssembly";
        const std::string ending =
            isPart ? ". Part will not be output correctly." : ". Assembly will not be output correctly.";
        addFault(faults,
                 {VorFault::VorEXPORT_DUPLICATE_FILENAME, VorFault::VorWARNING_SEVERITY,
                  VorFault::VorEXPORT_CATEGORY},
                 ("Unable to generate unique output JT filename for " + kind + ending).c_str(), &node.node(),
                 toVorString(name));
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd,
             "Unable to generate unique output JT filename for ", kind, ": \"", name, "\"", ending, lineEnd);
        return name;
    }

    ExportTree& _tree;
    const _VorCADExporter& _exporter;
    const LeaveOut& _isLeftOut;
    std::vector<int> _assemblies, _parts;
    fs::path _directory; // of the export
    FileNames _names;
    std::unordered_map<JtString, bool> _claims; // of files by name: whether an import found the name
};

} // namespace

bool FileNames::take(const JtString& directory, const JtString& name) {
    return _used.insert(placeOf(directory, name)).second;
}

JtString FileNames::takeFree(const JtString& directory, const JtString& name, VorHierarchy& node) {
    const auto behind = [](const JtString& text, int number) {
        return text + JtString("_" + std::to_string(number));
    };
    if (take(directory, name)) return name;
    int id = -1;
    if (!node.getId(id)) id = -1;
    JtString candidate = name;
    for (int number : {id, node.version()}) {
        candidate = behind(candidate, number);
        if (shortened(candidate) == candidate && take(directory, candidate)) return candidate;
    }
    const JtString base = shortened(name);
    for (int& number = _lastNumbers[placeOf(directory, base)];;)
        if (candidate = behind(base, ++number); take(directory, candidate)) return candidate;
}

bool nameFiles(ExportTree& tree, const _VorCADExporter& exporter, const ExportOptions& options,
               const std::function<bool(int, const JtString&)>& isLeftOut, VorEntityList* faults) {
    Naming naming(tree, exporter, isLeftOut);
    switch (options.chosen(VorCADExporter::VorEXPORT_FILE_FORMAT)) {
    case VorCADExporter::VorPER_PART:
        naming.oneEachPart();
        return true;
    case VorCADExporter::VorQX_SHATTER:
        naming.oneEachAssembly();
        return true;
    case VorCADExporter::VorFULL_SHATTER:
        naming.oneEachNode();
        return true;
    case VorCADExporter::VorCUSTOM:
        return naming.asTheHostSays(faults);
    default:
        naming.allInOne();
        return true;
    }
}

} // namespace quill
