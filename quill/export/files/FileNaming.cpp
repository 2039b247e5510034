#include <quill/export/files/FileNaming.h>

#include <quill/core/Faults.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/files/UnreadFiles.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

#include <algorithm>
#include <filesystem>
#include <set>

namespace quill {
namespace {

constexpr FaultKind customFault{VorFault::VorEXPORT_CUSTOM_FAULT, VorFault::VorWARNING_SEVERITY,
                                VorFault::VorEXPORT_CATEGORY};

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

class Naming {
  public:
    Naming(ExportTree& tree, const _VorCADExporter& exporter)
        : _tree(tree), _exporter(exporter), _assemblies(tree.all(VorEntity::VorASSEMBLY)),
          _parts(tree.all(VorEntity::VorPART)) {
        if (!LoadState::anyUnread()) return;
        std::error_code error;
        const auto directory = std::filesystem::absolute(exporter.paths().exportPath.utf8(), error);
        for (auto* nodes : {&_assemblies, &_parts})
            std::erase_if(*nodes, [&](int node) { return staysInFile(node, directory); });
    }

    void allInOne() {
        const JtString name = cleansed(_tree[0]);
        for (const auto* nodes : {&_assemblies, &_parts})
            for (int node : *nodes) give(node, name);
    }

    // The files of parts lie in a directory that is named after the root.
    void oneEachPart() {
        const JtString root = cleansed(_tree[0]);
        if (!_assemblies.empty()) _used.insert(root);
        for (int node : _assemblies) give(node, root);
        const JtString directory = _assemblies.empty() ? JtString() : root + "/";
        for (int node : _parts) give(node, unique(node, directory + cleansed(_tree[node])));
    }

    void oneEachNode() {
        for (const auto* nodes : {&_assemblies, &_parts})
            for (int node : *nodes) give(node, unique(node, cleansed(_tree[node])));
    }

    void oneEachAssembly() {
        for (int node : _assemblies) give(node, unique(node, cleansed(_tree[node])));
        for (int node : _parts) {
            const int assembly = assemblyOf(node);
            if (assembly >= 0)
                _tree[node].name = _tree[assembly].name;
            else
                give(node, unique(node, shortened(keptInside(_tree[node].block->itemName()))));
        }
    }

    bool asTheHostSays(VorEntityList* faults) {
        for (int node = 0; node < _tree.size(); ++node) {
            const _VorHierarchy& block = *_tree[node].block;
            if (!block.units() || block.units()->loadState().isUnread()) continue;
            if (const JtString own = block.customFilename(node == 0); !own.empty()) {
                _tree[node].name = _tree.addFileName(own);
            } else if (const int assembly = assemblyOf(node); assembly >= 0) {
                _tree[node].name = _tree[assembly].name;
            } else {
                const char* const why = "No name found on root - required for VorCUSTOM export.";
                addFault(faults, customFault, why, &block.node());
                post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", why, "\n");
                return false;
            }
        }
        return true;
    }

  private:
    /// A node whose file was not read goes on naming that, and nothing else gets the name.
    bool staysInFile(int node, const std::filesystem::path& directory) {
        const LoadState& state = _tree[node].block->units()->loadState();
        if (!state.isUnread()) return false;
        const JtString path = pathOfUnread(state, JtString(directory.native()));
        _tree[node].name = _tree.addFileName(path);
        std::string own = std::filesystem::path(path.utf8()).lexically_proximate(directory);
        if (own.ends_with(".jt")) own.erase(own.size() - ending);
        _used.insert(JtString(own));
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
        return shortened(keptInside(name));
    }

    JtString unique(int node, JtString name) {
        if (uniqueFileName(_used, &_tree[node].block->node(), name) && shortened(name) == name) return name;
        const JtString base = shortened(name);
        for (int& number = _lastNumbers[base];;)
            if (const JtString numbered = base + JtString("_" + std::to_string(++number));
                _used.insert(numbered).second)
                return numbered;
    }

    void give(int node, const JtString& name) { _tree[node].name = _tree.addFileName(name + ".jt"); }

    ExportTree& _tree;
    const _VorCADExporter& _exporter;
    std::vector<int> _assemblies, _parts;
    UsedNames _used;
    std::unordered_map<JtString, int> _lastNumbers; // behind names that many nodes have
};

} // namespace

bool nameFiles(ExportTree& tree, const _VorCADExporter& exporter, const ExportOptions& options,
               VorEntityList* faults) {
    Naming naming(tree, exporter);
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
