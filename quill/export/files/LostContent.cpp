#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/files/FileOwners.h>
#include <quill/export/files/OldFiles.h>
#include <quill/export/precise/KeptMeshes.h>
#include <quill/export/precise/WireStrips.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/content/PMIContent.h>
#include <quill/import/content/ShownGeometry.h>

#include <unordered_set>

// What the old file of a node holds, and neither the model nor the new file has, though no host has removed
// it

namespace quill {
namespace {

using X = VorCADExporter;

struct Node {
    const LoadState::LeftOut& leftOut;
    const _VorPart* part; ///< null for an assembly
    const ExportOptions& options;

    bool lacks(unsigned kind) const { return leftOut.kinds & kind; }
};

/// The host may want fewer meshes of precise geometry, but it wants to see all that the part still has.
bool losesMeshes(const Node& node) {
    const _VorPart::LevelsInFile& file = node.part->levelsInFile();
    const _VorBrep* const brep = node.part->brep();
    const bool makesNone = node.options.is(X::VorBREP_ONLY);
    const auto isLess = [=](int written, int before) {
        return written < before && (makesNone || written == 0);
    };
    return !file.isLossTold &&
           ((brep && brep->hasFaces() && isLess(file.written.faces, file.meshed.faces)) ||
            (node.part->hasXTBrepData() && isLess(file.written.bodies, file.meshed.bodies)) ||
            (brep && isLess(file.written.wires, file.meshed.wires) && hasVisibleWires(*brep)));
}

/// A host that has taken off all faces knows that their meshes go too.
bool isEmptied(const _VorPart& part) {
    return part.brep() && !hasVisibleGeometry(part) && part.levelsInFile().ofFaces;
}

/// A host that takes off precise geometry may count on its meshes, which the import has left in the file.
bool isBared(const _VorPart& part) {
    return !hasVisibleGeometry(part) && !part.hasShapes() &&
           !(part.levelsInFile().meshed == _VorPart::MeshedLevels());
}

/// Coarser levels are made of the finest one, or come from the file.
bool losesOwnShapes(const Node& node) {
    return !node.part || !(node.leftOut.hasFinest || node.part->levelsInFile().taken.shapes);
}

/// Every kind of content that an import can leave out. Without a function, what was left out is lost.
constexpr struct {
    LoadState::Kind kind;
    const char* name;
    bool (*isLost)(const Node& node) = nullptr;
} kindsOfContent[] = {
    {LoadState::LEVELS, "levels of detail",
     [](const Node& node) {
         return node.part && (hasMeshesOfGeometry(*node.part) || isEmptied(*node.part))
                    ? losesMeshes(node)
                    : node.lacks(LoadState::LEVELS) && (losesOwnShapes(node) || isBared(*node.part));
     }},
    {LoadState::PRECISE, "precise geometry"},
    {LoadState::SHAPES, "shapes",
     [](const Node& node) { return node.lacks(LoadState::SHAPES) && losesOwnShapes(node); }},
    {LoadState::SOLIDS, "solids",
     [](const Node& node) {
         return node.lacks(LoadState::SOLIDS) && !(node.part && node.part->levelsInFile().taken.solids);
     }},
    {LoadState::LIGHT_FORM, "light precise geometry"},
    {LoadState::PMI, "PMI",
     [](const Node& node) {
         return node.lacks(LoadState::PMI) && (annotationsLeftOut(node.leftOut) & LoadState::PMI);
     }},
    {LoadState::FEATURES, "features",
     [](const Node& node) {
         return node.lacks(LoadState::FEATURES) && (annotationsLeftOut(node.leftOut) & LoadState::FEATURES);
     }},
    {LoadState::RESULTS, "CAE results",
     [](const Node& node) {
         return node.lacks(LoadState::RESULTS) && !(node.part && node.part->levelsInFile().taken.results);
     }},
    {LoadState::NODES, "nodes"},
    {LoadState::PROPERTIES, "properties"},
};

bool mayLose(const Node& node) {
    if (node.leftOut.kinds || !node.part) return node.leftOut.kinds;
    const _VorPart::LevelsInFile& file = node.part->levelsInFile();
    return !(file.written == file.meshed);
}

} // namespace

// The options of an import are the host's, but a save in place makes them last.
void OldFiles::findLess() {
    if (_owners->save() != FileOwners::inPlace) return;
    const std::unordered_set<int> due(_due.begin(), _due.end());
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorUnitHierarchy* const unit = _tree[i].block->units();
        if (!unit) continue;
        const Node node{unit->loadState().leftOut(), _VorPart::cast(&unit->unitNode()), _options};
        if (!mayLose(node) || _owners->pathBefore(i).empty() || !due.contains(_tree[i].file)) continue;
        unsigned lost = 0;
        for (const auto& [kind, name, isLost] : kindsOfContent)
            if (isLost ? isLost(node) : node.lacks(kind)) lost |= kind;
        _less.push_back({i, lost});
    }
}

void OldFiles::tellOfLess() const {
    unsigned all = 0;
    std::vector<int> losing;
    for (const auto& [i, lost] : _less) {
        if (lost) losing.push_back(i);
        all |= lost;
    }
    if (!losing.empty()) {
        std::string kinds;
        for (const auto& [kind, name, isLost] : kindsOfContent)
            if (all & kind) kinds += (kinds.empty() ? "" : ", ") + std::string(name);
        const bool isImports = _tree[losing.front()].block->units()->loadState().leftOut().kinds;
        const std::string why =
            (isImports ? "The import left out content of the node, which its old file loses now: "
                       : "The export makes no meshes, so that the old file loses ") +
            kinds + ".";
        for (int i : losing) _run.warn(VorFault::VorLATE_LOAD_FAULT, i, core(_run.node(i).name()), why);
    }
    for (const auto& [i, lost] : _less) {
        _VorUnitHierarchy& unit = *_tree[i].block->units();
        if (unit.loadState().leftOut().kinds) unit.makeLoadState().setLeftOut({});
        if (_VorPart* const part = _VorPart::cast(&unit.unitNode()))
            part->levelsInFile().meshed = part->levelsInFile().written;
    }
}

void OldFiles::warnOfMeshesAlone() const {
    if (!_options.is(X::VorTESS_ONLY) || _owners->save() != FileOwners::inPlace) return;
    const std::unordered_set<int> due(_due.begin(), _due.end());
    for (int i = 0; i < _tree.size(); ++i)
        if (const _VorPart* const part = _VorPart::cast(&_run.node(i));
            part && part->hasPreciseGeometry() && !(part->files().save && part->files().save->isOfMeshes) &&
            due.contains(_tree[i].file) && !_owners->pathBefore(i).empty())
            return _run.warn(VorFault::VorLATE_LOAD_FAULT, i, core(_run.node(i).name()),
                             "The export writes meshes alone, so that the old file loses precise geometry.");
}

} // namespace quill
