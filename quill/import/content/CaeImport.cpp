#include <quill/import/ImportRun.h>

#include <quill/cae/model/_VorCaeManager.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <algorithm>

using namespace quill;

bool quill::holdsCaeResults(const JtNode& level) {
    static const JtString key = caeResultsKey;
    return level.numProps() && level.propValue(key);
}

/// Whether any number of a node or an element lies on the shapes that were read.
static bool hasNumbers(_VorPart& part) {
    return !part.polyShapes().empty() &&
           std::ranges::any_of(part.polyShapes().front(), [](const VorEntity* entity) {
               const auto mesh = _VorShape::cast(static_cast<const VorShape*>(entity))->topoMesh();
               return mesh && !mesh->vtxRecPool()->auxFields().empty();
           });
}

// The numbers lie in the shapes of the level, which are the part's by now. While the manager is off, they
// stay there.
void ImportRun::importCaeGroup(const Visit& visit) {
    _VorCaeManager* const manager = _VorCaeManager::enabled();
    if (visit.lod != 0 || !holdsCaeResults(*visit.node)) return;
    _VorPart* const part = _VorPart::cast(visit.current);
    const bool areMeshesLeftOut = part && part->loadState().leftOut().kinds & LoadState::RESULTS;
    if (!part || part->polyShapes().empty() || (areMeshesLeftOut && !hasNumbers(*part)) ||
        (manager && hideCaeResults(visit.major))) {
        leaveOut(visit.current, LoadState::RESULTS, *visit.node);
        if (part) part->forgetPendingProperties();
    } else if (!manager || _options.keepsResults) {
        _VorCaeManager::keepUnread(*visit.node, *part);
    } else {
        manager->readJSON(*visit.node, *part, _faults);
    }
}
