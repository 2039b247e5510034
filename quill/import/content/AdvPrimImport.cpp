#include <quill/import/ImportRun.h>

#include <quill/advprim/_VorAdvPrimSet.h>
#include <quill/hierarchy/part/_VorPart.h>

using namespace quill;

// Primitives are never left for later: asking a part for its set doesn't go back to the file. The set adopts
// a copy of the core node, since the file may hold that at other places.
void ImportRun::_constructAdvPrims(const Jt::AecShape& shape, _VorPart& part) {
    if (part.advPrims()) return;
    const VorEntityPtr<_VorAdvPrimSet> set = new _VorAdvPrimSet(Jt::make<Jt::AecShape>(shape));
    try {
        set->_importPrimitives();
    } catch (const Jt::StdException&) {
        const char* const why = "Unable to load advanced primitives. Skipping.";
        warnOfImport(why);
        fault(VorFault::VorCREATE_PRIM_FAULT, why, &part);
        part.setContentLost();
        return;
    }
    set->_importAttributes(_faults);
    part.setAdvPrim(set);
}
