#include <quill/import/ImportRun.h>

#include <quill/cae/model/_VorCaeManager.h>
#include <quill/hierarchy/part/_VorPart.h>

using namespace quill;

bool quill::holdsCaeResults(const JtNode& level) {
    static const JtString key = caeResultsKey;
    return level.numProps() && level.propValue(key) && _VorCaeManager::enabled();
}

// The numbers lie in the shapes of the level, which are the part's by now.
void ImportRun::importCaeGroup(const Visit& visit) {
    if (visit.lod != 0 || !holdsCaeResults(*visit.node)) return;
    if (_VorPart* part = _VorPart::cast(visit.current);
        part && !part->polyShapes().empty() && !hideCaeResults(visit.major))
        _VorCaeManager::instance()->readJSON(*visit.node, *part, _faults);
    else
        leaveOut(visit.current, LoadState::RESULTS, *visit.node);
}
