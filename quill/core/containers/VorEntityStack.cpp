/*
 * Keeps a stack on which a host builds a model from the root down: it pushes a parent, then a
 * child, and combineEntities takes the child off and attaches it to the item below. Which pairs
 * fit and how they are joined comes from findCombination. The table in this unit gives the words
 * for traces and errors and also tells which classes can be children at all. The debug level
 * chooses what is posted on the trace stream, while the public methods also report to the journal
 * through Call.
 */
#include <quill/core/containers/_VorEntityStack.h>

#include <quill/core/Combinations.h>
#include <quill/core/Message.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::post;

namespace {

constexpr VorInfo::Streams traceStream = VorInfo::VorMESSAGE;

// What a trace calls an entity, and how it says that a parent of another class can't take it.
struct TraceName {
    VorEntity::TypeID id;
    // Null makes traceName fall back on its text for unknown types. Such a class, VorWIRE for one,
    // can still have a misfit text and so pass as a child.
    const char* name;
    // Null for a class that combineEntities refuses as a child, whatever the parent is.
    const char* misfit = nullptr;
};
// To be attached, a class needs a row with a misfit text here and a combination with its parent;
// either one alone ends in an error.
constexpr TraceName traceNames[] = {
    {VorEntity::VorNONE, "VorNone"},
    {VorEntity::VorBREP, "VorBrep", "ERROR:  Can't Attach VorBrep to "},
    {VorEntity::VorREGION, "VorRegion", "ERROR:  Can't Attach VorRegion to "},
    {VorEntity::VorSHELL, "VorShell", "ERROR:  Can't Attach VorShell to "},
    {VorEntity::VorFACE, "VorFace", "ERROR:  Can't Attach VorFace to "},
    {VorEntity::VorLOOP, "VorLoop", "ERROR:  Can't Attach VorLoop to "},
    {VorEntity::VorCOEDGE, "VorCoedge", "ERROR:  Can't Attach VorCoedge to "},
    {VorEntity::VorEDGE, "VorEdge", "ERROR:  Can't Set VorEdge in "},
    {VorEntity::VorVERTEX, "VorVertex"},
    {VorEntity::VorNURBSSURFACE, "VorNURBSSurface", "ERROR:  Can't Set VorSurface in "},
    {VorEntity::VorUVCURVE, "VorUVCurve", "ERROR:  Can't Set VorUVEdge in "},
    {VorEntity::VorXYZCURVE, "VorXYZCurve", "ERROR:  Can't Set VorXYZEdge in "},
    {VorEntity::VorTRISTRIPSET, "VorTriStripSet", "ERROR:  Can't Set VorTriStripSet in "},
    {VorEntity::VorPOINTSET, "VorPointSet", "ERROR:  Can't Set VorPointSet in "},
    {VorEntity::VorLINESTRIPSET, "VorLineStripSet", "ERROR:  Can't Set VorLineStripSet in "},
    {VorEntity::VorPOLYGONSET, "VorPolygonSet"},
    {VorEntity::VorPOINT, "VorPoint"},
    {VorEntity::VorMATERIAL, "VorMaterial", "ERROR:  Can't Set VorMaterial in "},
    {VorEntity::VorTRANSFORM, "VorTransform", "ERROR:  Can't Set VorTransform in "},
    {VorEntity::VorPROPERTY, "VorProperty"},
    {VorEntity::VorASSEMBLY, "VorAssembly", "ERROR:  Can't Attach VorAssembly to "},
    {VorEntity::VorPART, "VorPart", "ERROR:  Can't Attach VorPart to "},
    {VorEntity::VorINSTANCE, "VorInstance", "ERROR:  Can't Attach VorInstance to "},
    {VorEntity::VorCLIENTDATA, "VorClientData"},
    {VorEntity::VorWIRE, nullptr, "ERROR:  Can't Attach VorWire to "},
    {VorEntity::VorWREP, nullptr, "ERROR:  Can't Attach VorWrep to "},
    {VorEntity::VorHARNESS, nullptr, "ERROR:  Can't Attach VorHarness to "},
    {VorEntity::VorWREPWIRE, nullptr, "ERROR:  Can't Attach VorWrepWire to "},
    {VorEntity::VorBUNDLE, nullptr, "ERROR:  Can't Attach VorBundle to "},
};

// Null counts as VorNONE, so callers can look up and name a missing entity without a test of their
// own.
VorEntity::TypeID typeOf(const VorEntity* entity) { return entity ? entity->typeID() : VorEntity::VorNONE; }

const TraceName* findTraceName(VorEntity::TypeID id) {
    for (const TraceName& row : traceNames)
        if (row.id == id) return &row;
    return nullptr;
}

const char* traceName(const VorEntity* entity) {
    const TraceName* row = findTraceName(typeOf(entity));
    return row && row->name ? row->name : "<unknown entity type>";
}

} // namespace

_VorEntityStack::~_VorEntityStack() {
    if (traces(VorSTACK_TRACE)) post(traceStream, "Delete Stack!\n");
}

// The new level replaces the old one; bits set earlier are not kept.
void _VorEntityStack::setDebugLevel(DBGLevel debug) {
    Call call(this, className, "setDebugLevel");
    if (call) call.in("debug", debug);
    _debug = debug;
}

int _VorEntityStack::size() {
    Call call(this, className, "size");
    return call.result(_items.size());
}

int _VorEntityStack::push(VorEntity* newItem) {
    Call call(this, className, "push");
    if (call) call.in("newItem", newItem);
    if (traces(VorSTACK_TRACE)) post(traceStream, "Pushed on top of ", _items.size(), " items...\n");
    // Traced before the append, so the first entity stands at the margin and one pushed on two
    // others is set in by six blanks.
    if (traces(VorHIERARCHY_TRACE)) {
        indent();
        post(traceStream, "Pushed ", traceName(newItem), " on stack\n");
    }
    // Null is traced but not stored, and the status is then 0.
    if (newItem) _items.append(newItem);
    return call.status(newItem != nullptr);
}

VorEntity* _VorEntityStack::pop() {
    Call call(this, className, "pop");
    if (traces(VorSTACK_TRACE)) post(traceStream, "Popped off top of ", _items.size(), " items...\n");
    // Reading through top() leaves its journal entry and trace as well, and gives null for an
    // empty stack.
    VorEntity* const item = call.result(top()); // the journal names it while it lives
    if (_items.size()) _items.remove(_items.size() - 1, 1);
    return item;
}

VorEntity* _VorEntityStack::top() {
    Call call(this, className, "top");
    if (traces(VorSTACK_TRACE)) post(traceStream, "Top of ", _items.size(), " items...\n");
    return call.result(_items.size() ? _items.end()[-1] : nullptr);
}

int _VorEntityStack::isEmpty() {
    Call call(this, className, "isEmpty");
    if (traces(VorSTACK_TRACE)) post(traceStream, "Is Empty? ", _items.size() ? "NO!" : "YES!", "\n");
    return call.status(_items.size() == 0);
}

int _VorEntityStack::combineEntities() {
    Call call(this, className, "combineEntities");
    const auto fail = [&](const auto&... why) {
        // Errors show at any level but VorNONE, even when neither trace bit is set.
        if (_debug != VorNONE) post(traceStream, why...);
        return call.status(0);
    };
    // Nothing has been taken off yet, so a single item stays on the stack.
    if (size() < 2)
        return fail(size() == 0 ? "ERROR:  Stack Empty, No Entities to Combine!\n"
                                : "ERROR:  Too Few Entities on Stack to Combine!\n");
    // This pointer holds the child across the pop, which gives up the stack's place for it;
    // otherwise the child could end before attach gets it.
    const VorEntityPtr<VorEntity> child = top();
    pop();
    // The parent stays on top for its next child. If the pairs fit, [part, brep, region] becomes
    // [part, brep] after one call and [part] after the next.
    VorEntity* parent = top();

    const TraceName* name = findTraceName(typeOf(child));
    // The child is off the stack from here on and is not put back when a check or attach fails.
    if (!name || !name->misfit) return fail("ERROR:  Unknown Child Type on Stack!\n");
    const quill::Combination* row = quill::findCombination(typeOf(parent), typeOf(child));
    if (!row) return fail(name->misfit, traceName(parent), "\n");
    // attach can refuse a pair that the table allows; no message is posted here in that case.
    if (!row->attach(parent, child)) return call.status(0);

    // The child has been popped, so the indent is the depth of the parent with its own level
    // counted.
    if (traces(VorHIERARCHY_TRACE)) {
        indent();
        post(traceStream, "Added ", traceName(child), " to ", traceName(parent), "\n");
    }
    return call.status(1);
}

// One step a level of the model under construction.
void _VorEntityStack::indent() const {
    for (int i = 0; i < _items.size(); ++i) post(traceStream, "   ");
}
