#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/FileOwners.h>
#include <quill/export/files/UnreadFiles.h>
#include <quill/export/precise/KeptMeshes.h>
#include <quill/export/precise/WireStrips.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/content/PMIContent.h>
#include <quill/import/content/ShownGeometry.h>
#include <quill/tarn/storage/JtStorageManager.h>

#include <algorithm>
#include <filesystem>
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
                    : node.lacks(LoadState::LEVELS) && losesOwnShapes(node);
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

std::string lostBy(const Node& node, unsigned& kinds) {
    std::string names;
    for (const auto& [kind, name, isLost] : kindsOfContent)
        if (isLost ? isLost(node) : node.lacks(kind)) {
            names += (names.empty() ? "" : ", ") + std::string(name);
            kinds |= kind;
        }
    return names;
}

/// What the new file of a node has, though the import left it out
LoadState::LeftOut rewritten(const LoadState::LeftOut& before, unsigned lost, const std::string& newFile) {
    constexpr unsigned levels =
        LoadState::LEVELS | LoadState::SHAPES | LoadState::SOLIDS | LoadState::RESULTS;
    LoadState::LeftOut now;
    if (!(before.kinds & levels & ~lost)) return now;
    auto known = std::make_shared<LoadState::LeftOut>(before);
    known->kinds = before.kinds & levels & ~lost;
    now.rewritten = std::move(known);
    now.newFile = newFile;
    return now;
}

bool mayLose(const Node& node) {
    if (node.leftOut.kinds || !node.part) return node.leftOut.kinds;
    const _VorPart::LevelsInFile& file = node.part->levelsInFile();
    return !(file.written == file.meshed);
}

} // namespace

void ExportRun::findFilesOfBuffers() {
    if (_owners->buffers().empty()) return;
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorUnitHierarchy* const unit = _tree[i].block->units();
        SourceFile* const buffer = unit ? unit->loadState().leftOut().file.get() : nullptr;
        if (const auto found = _owners->buffers().find(buffer ? buffer->place().get() : nullptr);
            found != _owners->buffers().end())
            buffer->lieAt(found->second);
    }
}

// A product that gets another name is a variant beside the old one, and shares its files in these layouts.
// One that has been made poorer, as for a supplier, gets its own: the old root still leads to the others. So
// does the product when the host has written the light copy first.
void ExportRun::leaveFilesToRicherModel() {
    const _VorHierarchy& root = *_tree[0].block;
    if (_toBuffer) return;
    const bool isCustom = _options.is(X::VorCUSTOM);
    JtString text = isCustom ? root.customFilename(true) : root.itemName();
    if (!isCustom) _exporter.paths().cleanse(text, _options.is(X::VorCLEANSE_FILENAMES_ON));
    const std::string name = _owners->placeOf(_owners->directory() + text.utf8()),
                      place = isCustom ? name : name + ".jt";
    const auto isNow = [&](const std::string& path) {
        const std::string known = _owners->placeOf(path);
        return known == place || (!isCustom && known.starts_with(name) && _owners->isOwn(root, path));
    };
    const std::string old = _owners->rootBefore(isNow);
    std::error_code error;
    if (old.empty() || !std::filesystem::exists(old, error)) return;
    constexpr unsigned mayBeMadeAnew = LoadState::LEVELS | LoadState::RESULTS;
    const bool dropsPrecise = _options.is(X::VorTESS_ONLY) || _options.is(X::VorINCLUDE_ULP_ON);
    bool isPoorer = false;
    for (int i = 1; i < _tree.size() && !isPoorer; ++i) {
        const _VorUnitHierarchy* const unit = _tree[i].block->units();
        if (!unit || isUnread(i)) continue;
        const Node written{unit->loadState().leftOut(), _VorPart::cast(&node(i)), _options};
        unsigned lost = 0;
        lostBy(written, lost);
        isPoorer = (lost & ~mayBeMadeAnew) || (written.part && written.part->hasPreciseGeometry() &&
                                               isPreciseInFiles(i) == dropsPrecise);
    }
    if (!isPoorer) return;
    std::vector<std::string> files;
    for (int i = 0; i < _tree.size(); ++i)
        if (!isUnread(i))
            for (const KnownFiles::Trip& trip : _tree[i].block->files().trips())
                if (trip.copy.empty() || !isNow(trip.copy))
                    for (const auto& file : trip.own)
                        if (!isNow(file->path)) files.push_back(file->path);
    _owners->leave(files);
}

// The options of an import are the host's, but a save in place makes them last: whether the file itself is
// replaced, or the one that has led there. An update may leave the root's and yet move nodes to others.
std::vector<ExportRun::Less> ExportRun::findLess() const {
    std::vector<Less> found;
    std::unordered_set<std::string> replaced;
    std::vector<std::string> paths;
    const std::size_t import = importOf(*_tree[0].block);
    const std::string none;
    std::vector<const std::string*> roots; // by which each node was found
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorHierarchy& block = *_tree[i].block;
        const KnownFiles& files = block.files();
        roots.push_back(i == 0                             ? &_rootFile
                        : files.left                       ? &files.left->path
                        : shareNodes(files.import, import) ? roots[std::size_t(_tree[i].parent)]
                                                           : &none);
        const _VorUnitHierarchy* const unit = block.units();
        if (!unit) continue;
        const Node lessNode{unit->loadState().leftOut(), _VorPart::cast(&node(i)), _options};
        if (!mayLose(lessNode)) continue;
        if (paths.empty()) {
            for (const File& each : _files) paths.push_back(pathOf(*locationOf(each)));
            for (int number : _due) replaced.insert(paths[std::size_t(number)]);
        }
        const LoadState::LeftOut& leftOut = lessNode.leftOut;
        const std::string& place = paths[std::size_t(_tree[i].file)];
        const std::string& root = *roots.back();
        const std::string before = leftOut.kinds    ? leftOut.file->path()
                                   : block.source() ? pathOf(*block.source())
                                                    : root;
        if (!replaced.contains(place)) continue; // nothing of the node is written
        const bool isGone = replaced.contains(before);
        if (!isGone && (leftOut.isTold || (!replaced.contains(root) && paths.front() != root))) continue;
        unsigned lost = 0;
        const std::string kinds = lostBy(lessNode, lost);
        const char* const heading =
            leftOut.kinds ? "The import left out content of the node, which its old file loses now: "
                          : "The export makes no meshes, so that the old file loses ";
        LoadState::LeftOut now = isGone ? rewritten(leftOut, lost, place) : leftOut;
        now.isTold = !isGone;
        found.push_back({i, std::move(now), kinds.empty() ? std::string() : heading + kinds + "."});
    }
    return found;
}

void ExportRun::tellOfLess(const std::vector<Less>& found) const {
    for (const auto& [i, now, why] : found) {
        if (!why.empty()) warn(VorFault::VorLATE_LOAD_FAULT, i, core(node(i).name()), why);
        _VorUnitHierarchy& unit = *_tree[i].block->units();
        if (unit.loadState().leftOut().kinds) unit.makeLoadState().setLeftOut(now);
        if (_VorPart* const part = _VorPart::cast(&unit.unitNode()))
            part->levelsInFile().meshed = part->levelsInFile().written;
    }
}

// Of the files that the model has where this export goes, whichever of them has held the node last
std::optional<bool> ExportRun::isPreciseInFiles(int node) const {
    std::optional<bool> isPrecise;
    for (; node >= 0; node = _tree[node].parent)
        for (const KnownFiles::Trip& trip : _tree[node].block->files().trips())
            if (_owners->isOfThis(trip) && _owners->liesHere(trip.directory))
                isPrecise = isPrecise.value_or(false) || !trip.lacksPrecise;
    return isPrecise;
}

void ExportRun::warnOfMeshesAlone() {
    if (!_options.is(X::VorTESS_ONLY)) return;
    for (int number : _due) {
        const bool isOfOriginal = _owners->isLeft(locationOf(file(number))->name().utf8());
        for (int part : _tree.contentOf(file(number).head).parts)
            if ((file(number).replaces || _files.front().replaces) &&
                _VorPart::cast(&node(part))->hasPreciseGeometry() &&
                (isOfOriginal || isPreciseInFiles(part) == true))
                warn(VorFault::VorLATE_LOAD_FAULT, part, core(node(part).name()),
                     "The export writes meshes alone, so that the old file loses precise geometry.");
    }
}

// A host that saves one assembly of a product may have changed a part that stands beside it too: in files
// that have copies, or that lead to the part's old file.
void ExportRun::warnOfCopiesElsewhere() {
    std::unordered_set<const VorHierarchy*> exported;
    std::unordered_set<std::string> replaced, ofProduct;
    const auto hasCopyInFile = [&](int i) {
        if (_tree[i].block->units()->loadState().copyMark().empty()) return false;
        while (i > 0 && !_tree[i].block->source()) i = _tree[i].parent; // what begins the file that has it
        const auto& source = _tree[i].block->source();
        return source && replaced.contains(pathOf(*source));
    };
    const auto standsBeside = [&](const _VorUnitHierarchy& unit) {
        const auto isBeside = [&](const VorHierarchy* place) { return !exported.contains(place->parent()); };
        return isBeside(&unit.unitNode()) || std::ranges::any_of(unit.instances(), isBeside);
    };
    const auto isOfProduct = [&](int number) {
        return ofProduct.contains(_owners->placeOf(locationOf(file(number))->name().utf8()));
    };
    bool isInProduct = node(0).parent(); // and that leads to the new file
    for (int i = 1; i < _tree.size(); ++i) {
        const _VorUnitHierarchy* const unit = _tree[i].block->units();
        if (!unit || isUnread(i) || _copyMarks.contains(i)) continue;
        if (!isInProduct && unit->loadState().copyMark().empty()) continue;
        if (exported.empty()) {
            for (int each = 0; each < _tree.size(); ++each) exported.insert(&node(each));
            for (int number : _due)
                if (file(number).replaces) replaced.insert(pathOf(*locationOf(file(number))));
            std::unordered_set<std::string> names; // of a product with thousands of files, few count
            for (const File& each : _files) names.emplace(fileNameIn(locationOf(each)->name().utf8()));
            for (const VorHierarchy* above = node(0).parent(); above; above = above->parent())
                for (const KnownFiles::Trip& trip : _VorHierarchy::cast(above)->files().trips())
                    for (const auto& known : trip.all)
                        if (names.contains(std::string(fileNameIn(known->path))))
                            ofProduct.insert(_owners->placeOf(known->path));
            isInProduct = isInProduct && isOfProduct(0);
        }
        if (hasCopyInFile(i)) {
            if (unit->loadState().hasMetCopies() && !standsBeside(*unit)) continue;
        } else if (!isInProduct || !standsBeside(*unit) ||
                   (_tree.beginsFile(i) && isOfProduct(_tree[i].file))) {
            continue;
        }
        warn(VorFault::VorLATE_LOAD_FAULT, i, core(node(i).name()),
             "Files that aren't written have the node too, and keep it as it was.");
    }
}

} // namespace quill
