#include <quill/import/ImportRun.h>

#include <quill/cae/model/_VorCaeManager.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/LateLoading.h>
#include <quill/import/content/ShownGeometry.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>

using namespace quill;
using I = VorCADImporter;

// Which levels of detail of a part are read, and when.

LevelChoice quill::chooseLevel(const ImportOptions& options, int level, int numLevels) {
    switch (int(options.shapes)) {
    case I::VorALL_LODS:
        return {.read = true, .lod = level};
    case I::VorHIGH_LOD:
        return {.read = level == 0, .isLast = true};
    case I::VorLOW_LOD:
        return {.read = level == numLevels - 1};
    case I::VorLOD_BY_INDEX: {
        const long long asked = options.lod < 0 ? 0LL + numLevels + options.lod : options.lod;
        const long long there = std::clamp<long long>(asked, 0, numLevels - 1);
        return {.read = level == there, .isLast = true, .isSubstitute = there != asked};
    }
    default:
        return {};
    }
}

void ImportRun::warnAboutLevel(const Visit& visit) {
    const std::string asked = "Requested LOD index (" + std::to_string(_options.lod) + ") out of range";
    const std::string used =
        "LOD index (" + std::to_string(_options.lod < 0 ? 0 : visit.end - 1) + ") used instead.";
    post(VorInfo::VorWARN, "VorCADImporter::import( )", lineEnd, asked, " for part: \"",
         visit.current->name(), "\"", lineEnd, used, lineEnd);
    fault(VorFault::VorLOD_FAULT, asked + ". " + used, visit.current, _options.lod);
}

// The levels of detail of a part, the heaviest content of most files. They can only wait when the part will
// be found in the file again.
bool ImportRun::leaveForLater(const Visit& visit) {
    _VorPart* part = _VorPart::cast(visit.current);
    JtPartition* file = visit.node->partition();
    if (!_options.lateLoad || !part || !file || !isAtLeast95(visit.major, visit.minor) ||
        !isWanted(JtTriStripSet::classTypeID(), *part) || !isWanted(JtPolylineSet::classTypeID(), *part) ||
        part->loadState().comesAtOnce() || part->loadState().waitsFor(VorLateLoad::SHAPES))
        return false;
    // Hosts ask the manager for results, not the part: nothing would bring them in.
    if (_VorCaeManager::enabled() && visit.node->numChildren() && holdsCaeResults(*visit.node->firstChild()))
        return false;
    const int levels = numberInFile(*visit.node);
    if (levels < 0) return false;
    LoadState& state = part->makeLoadState();
    state.levels = levels;
    state.leave(VorLateLoad::SHAPES, sourceOf(*file).file);
    return true;
}

/// What of a level no export can make: kinds of LoadState
static unsigned othersIn(const JtNode& level) {
    unsigned kinds = 0;
    if (holdsCaeResults(level)) kinds |= LoadState::RESULTS;
    const auto add = [&](const JtNode& shape) {
        if (isMarkedAsOwn(shape)) kinds |= LoadState::SHAPES;
        if (shape.isA(JtAggPrimSet::classTypeID())) kinds |= LoadState::SOLIDS;
    };
    add(level);
    for (const Jt::SharedPtr<JtNode>& shape : level.children()) add(*shape);
    return kinds;
}

// Levels that the options don't want may be made again of what is read. Only the export can tell, and it
// finds in the file what it can't make.
void ImportRun::noteLevels(const Visit& visit) {
    _VorPart* const part = _VorPart::cast(visit.current);
    const bool areMeshesWanted = part && isWanted(JtTriStripSet::classTypeID(), *part) &&
                                 isWanted(JtPolylineSet::classTypeID(), *part);
    if (!part || visit.end < 1 || (areMeshesWanted && (_options.shapes == I::VorALL_LODS || visit.end == 1)))
        return;
    const auto level = [&](int number) -> const JtNode& {
        return *visit.node->children()[std::size_t(number)];
    };
    const bool areShapesRead = _options.brep != I::VorNO_GEOM && _options.brep != I::VorBREP_ONLY;
    unsigned others = 0;
    bool isFinestRead = false, isAnyCoarser = false;
    for (int i = 0; i < visit.end; ++i) {
        const bool isRead = chooseLevel(_options, i, visit.end).read;
        const bool isAsFinest = lookAlike(level(0), level(i), *part);
        isFinestRead |= isRead && areShapesRead && isAsFinest;
        isAnyCoarser |= !isAsFinest;
        others |= othersIn(level(i)) & (!isRead ? ~0u
                                                : (areShapesRead ? 0u : LoadState::SHAPES) |
                                                      (areMeshesWanted ? 0u : LoadState::RESULTS));
    }
    if (!isAnyCoarser) others &= ~unsigned(LoadState::SOLIDS); // the finest one has the same
    leaveOut(visit.current, LoadState::LEVELS, *visit.node, isFinestRead);
    if (_options.brep == I::VorNO_GEOM) {
        if (holdsCaeResults(level(0))) leaveOut(visit.current, LoadState::RESULTS, *visit.node);
        return;
    }
    const bool isVisible = hasVisibleGeometry(*part);
    if (!isVisible) others &= ~unsigned(LoadState::SHAPES); // they are levels like all others
    if (others) leaveOut(visit.current, others, *visit.node);
    const bool needsMeshes = isVisible && _options.brep != I::VorBREP_ONLY && areMeshesWanted,
               canBeMeshed = !part->hasXTBrepData() || isXTInitialised();
    const bool needsAll = needsMeshes || !canBeMeshed ||
                          (others & (LoadState::SHAPES | LoadState::SOLIDS | LoadState::RESULTS)),
               needsCoarser = isAnyCoarser && (isFinestRead || (isVisible && areShapesRead));
    if (part->loadState().levels >= 0 || !(needsAll || needsCoarser)) return;
    part->makeLoadState().levels = numberInFile(*visit.node);
    if (const JtPartition* const file = visit.node->partition();
        !file || !sourceOf(*file).file->path().empty())
        return;
    Jt::SharedPtr<JtNode>& kept = part->levelsInFile().ofBuffer = visit.node;
    if (needsAll || !isVisible) return;
    // The finest one, the heaviest by far, is made anew of the precise geometry.
    kept = Jt::make<JtRangeLOD>();
    for (int i = 0; i < visit.end; ++i)
        kept->appendChild(i == 0 ? Jt::make<JtGroup>() : Jt::copyOfNodes(visit.node->child(i)));
}
