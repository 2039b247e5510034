#include <quill/import/ImportRun.h>

#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/LateLoading.h>
#include <quill/shapes/_VorShape.h>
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
    if (visit.node->numChildren() && holdsCaeResults(*visit.node->firstChild())) return false;
    Source& source = sourceOf(*file);
    if (!source.levels) source.levels.emplace(*file);
    const int levels = source.levels->numberOf(*visit.node);
    if (levels < 0) return false; // a host's callback has put them there
    LoadState& state = part->makeLoadState();
    state.levels = levels;
    state.leave(VorLateLoad::SHAPES, source.file);
    return true;
}

// Whether an earlier import has read that level, with or without its meshes.
bool ImportRun::wasVisited(int level, int numLevels) const {
    return _options.past && _options.past->brep != I::VorNO_GEOM &&
           chooseLevel(*_options.past, level, numLevels).read;
}

// One that was read alone is the first of its part, whichever it is in the file.
void ImportRun::makeRoomForLevels(_VorPart& part, int numLevels) const {
    for (int level = numLevels; level-- > 1;) {
        const int now = chooseLevel(*_options.past, level, numLevels).lod;
        if (!wasVisited(level, numLevels) || now == level) continue;
        for (_VorPart::Levels* const levels : {&part.polyShapes(), &part.primShapes()})
            levels->insert(levels->begin() + std::min(now, int(levels->size())), std::size_t(level - now),
                           {});
    }
}

// Levels that the options don't want may be made again of what is read. Only the export can tell.
void ImportRun::noteLevels(const Visit& visit) {
    _VorPart* const part = _VorPart::cast(visit.current);
    const bool areMeshesWanted = part && isWanted(JtTriStripSet::classTypeID(), *part) &&
                                 isWanted(JtPolylineSet::classTypeID(), *part);
    if (!part || visit.end < 1 || (areMeshesWanted && (_options.shapes == I::VorALL_LODS || visit.end == 1)))
        return;
    leaveOut(visit.current, LoadState::LEVELS, *visit.node, visit.end);
    if (!part->hasPreciseGeometry()) return;
    // An export finds those again that it can't make.
    const auto holdsOwn = [&, level = 0](const Jt::SharedPtr<JtNode>& each) mutable {
        return !chooseLevel(_options, level++, visit.end).read &&
               (isMarkedAsOwn(*each) || std::ranges::any_of(each->children(), [](const auto& shape) {
                    return isMarkedAsOwn(*shape);
                }));
    };
    const auto& levels = visit.node->children();
    const bool leavesOwn = std::any_of(levels.begin(), levels.end(), holdsOwn);
    if (leavesOwn) leaveOut(visit.current, LoadState::SHAPES, *visit.node);
    const bool canBeMeshed = !part->hasXTBrepData() || isXTInitialised();
    JtPartition* const file = visit.node->partition();
    if (!file || part->loadState().levels >= 0 ||
        (canBeMeshed && (!(areMeshesWanted || leavesOwn) || _options.brep == I::VorBREP_ONLY)))
        return;
    Source& source = sourceOf(*file);
    if (!source.levels) source.levels.emplace(*file);
    part->makeLoadState().levels = source.levels->numberOf(*visit.node);
}
