/*
 * Makes the XT faults and answers what they hold. The creators fill a _VorXTFault through
 * newState, add entities, lists or a point, and return it through `as` with the public class that
 * fits. The getters go the other way: stateOf finds the _VorXTFault behind a public fault, and a
 * fault without one gives 0 or null. A table of texts supplies the message where the creator was
 * given none.
 */
#include <quill/xt/session/_VorXTFault.h>

#include <quill/core/HandOut.h>
#include <quill/xt/VorXTMultipleEntityFault.h>
#include <quill/xt/VorXTSingleEntityFault.h>
#include <quill/xt/VorXTSinglePointGeometryFault.h>
#include <quill/xt/session/XTCall.h>

#include <algorithm>

using namespace quill;

namespace {

/// Null for a copy, which is empty.
const _VorXTFault* stateOf(const VorXTFault& fault) { return static_cast<const _VorXTFault*>(fault.impl()); }

// An empty message is replaced by the text of the state, so newState(MB_OPEN_LOOP) reads "A loop
// is open." A state that isn't in the table leaves the message empty. The defaults suit the
// creators that only vary the state or the message.
_VorXTFault* newState(int state, VorFault::FaultSeverity severity = VorFault::VorWARNING_SEVERITY,
                      VorFault::FaultCode code = VorFault::VorXT_FAULT, const VorString& message = {},
                      VorEntity* context = nullptr, const VorString& contextString = {}) {
    auto* made = new _VorXTFault(code, severity, VorFault::VorXT_CATEGORY,
                                 message.isEmpty() ? VorString(textOfXTState(state)) : message, context,
                                 nullptr, contextString);
    made->state = state;
    return made;
}

// Searched from the top, so the first row wins if two states share a value. xtGeneralBody stands
// among the kernel's codes and is found only while it differs from all of them.
constexpr struct {
    int state;
    const char* text;
} stateTexts[] = {{MB_NO_ENTITY, "There is no such entity."},
                  {MB_WRONG_CLASS, "The entity is of another class."},
                  {MB_MESH_OPEN, "The mesh is still being filled."},
                  {MB_NOT_RUNNING, "The kernel isn't running."},
                  {MB_BAD_ARGUMENT, "A count, an index or a value is bad."},
                  {MB_NOT_SUPPORTED, "It takes real modelling, which the kernel doesn't do."},
                  {MB_BROKEN_BODY, "The body doesn't hang together."},
                  {MB_FACE_WITHOUT_SURFACE, "A face has no surface."},
                  {MB_MISSING_CURVE, "An edge has no curve, or a fin no edge."},
                  {MB_OPEN_LOOP, "A loop is open."},
                  {MB_VERTEX_OFF_CURVE, "A vertex lies off its curve."},
                  {MB_EDGE_OFF_SURFACE, "An edge lies off its surface, or off the curve of its fin."},
                  {MB_WRONG_FINS, "The faces at an edge don't pair up."},
                  {MB_BAD_VALUE, "A value or a range is bad."},
                  {MB_NOT_TESSELLATED, "A face could not be tessellated."},
                  {MB_TURNED_FACE, "A face is turned against its loops or its neighbours."},
                  {MB_INSIDE_OUT, "The solid is inside out: its faces look into it."},
                  {MB_EDGES_APART, "Edges lie beside each other, too far apart or too close to others to be "
                                   "joined, so that the faces may be a solid that doesn't close up."},
                  {xtGeneralBody, "The body is general: an edge has no face or more than two, or several "
                                  "regions are solid."}};

// A template, because XTCall records the className of the fault's own type. Without a state the
// call answers 0 and leaves x, y and z as they were.
template <class Fault> int pointOf(const Fault& fault, double& x, double& y, double& z) {
    XTCall call(fault, "getPoint", answered("x", x), answered("y", y), answered("z", z));
    const _VorXTFault* state = stateOf(fault);
    if (state) x = state->point[0], y = state->point[1], z = state->point[2];
    return call.status(state != nullptr);
}

template <class Fault> int pointOf(const Fault& fault, double*& xyz) {
    // Named and declared before `call`, because `answered` passes on its address. A literal 3
    // would be a temporary that is gone once the next statement ends.
    const int count = 3;
    XTCall call(fault, "getPoint", answered("xyz", count, xyz));
    const _VorXTFault* state = stateOf(fault);
    if (state) xyz = handOut(state->point.data(), count);
    return call.status(state != nullptr);
}

// `list` selects the member to read, primary or secondary. The caller gets a plain pointer to the
// list that the fault holds. Unlike in pointOf, the output is overwritten on failure: it becomes
// null, and the call answers 0, also when the fault has a state but no such list.
int listOf(const VorXTMultipleEntityFault& fault, const char* method,
           VorEntityPtr<VorEntityList> _VorXTFault::* list, VorEntityList*& entities) {
    XTCall call(fault, method, answered("entities", entities));
    entities = stateOf(fault) ? (stateOf(fault)->*list).get() : nullptr;
    return call.status(entities != nullptr);
}

} // namespace

int VorXTFault::getState() const {
    // 0 is the answer for a fault without a state.
    return XTCall(*this, "getState").result(stateOf(*this) ? stateOf(*this)->state : 0);
}

int VorXTEntityFault::getPoint(double& x, double& y, double& z) const { return pointOf(*this, x, y, z); }
int VorXTEntityFault::getPoint(double*& xyz) const { return pointOf(*this, xyz); }
int VorXTSinglePointGeometryFault::getPoint(double& x, double& y, double& z) const {
    return pointOf(*this, x, y, z);
}
int VorXTSinglePointGeometryFault::getPoint(double*& xyz) const { return pointOf(*this, xyz); }

VorXTEntity* VorXTSingleEntityFault::getEntity() const {
    // Null can mean a fault without a state as well as one that was made without an entity.
    return XTCall(*this, "getEntity").result(stateOf(*this) ? stateOf(*this)->entity.get() : nullptr);
}

int VorXTMultipleEntityFault::getPrimaryEntities(VorEntityList*& entities) const {
    return listOf(*this, "getPrimaryEntities", &_VorXTFault::primary, entities);
}

int VorXTMultipleEntityFault::getSecondaryEntities(VorEntityList*& entities) const {
    return listOf(*this, "getSecondaryEntities", &_VorXTFault::secondary, entities);
}

// Answers an empty string for an unknown state and not null, so newState can build a VorString
// from the result without a test.
const char* quill::textOfXTState(int state) {
    const auto* row = std::ranges::find(stateTexts, state, [](const auto& r) { return r.state; });
    return row == std::end(stateTexts) ? "" : row->text;
}

VorXTFault* quill::_createXTFault(int state, VorFault::FaultSeverity severity, const VorString& message,
                                  VorEntity* context) {
    // Fixes the code to VorXT_FAULT and leaves the context string empty; the overload below does
    // the work.
    return _createXTFault(state, VorFault::VorXT_FAULT, severity, message, context, {});
}

VorXTFault* quill::_createXTFault(int state, VorFault::FaultCode code, VorFault::FaultSeverity severity,
                                  const VorString& message, VorEntity* context,
                                  const VorString& contextString) {
    // newState takes the severity before the code, the reverse of this signature.
    return newState(state, severity, code, message, context, contextString)->as<VorXTFault>();
}

VorXTFault* quill::_createXTSingleEntityFault(int state, const VorString& message, VorXTEntity* entity) {
    _VorXTFault* made = newState(state, VorFault::VorWARNING_SEVERITY, VorFault::VorXT_FAULT, message);
    made->entity = entity;
    // The class named here decides what the caller can ask of the fault, although the return type
    // is the base class.
    return made->as<VorXTSingleEntityFault>();
}

// Either list may be null; its getter then answers 0. `point` may not be null.
VorXTFault* quill::_createXTMultipleEntityFault(int state, VorEntityList* primary, VorEntityList* secondary,
                                                const double* point) {
    _VorXTFault* made = newState(state);
    made->primary = primary;
    made->secondary = secondary;
    // Reads exactly three doubles. The fault keeps its own copy, so the caller's array may go
    // afterwards.
    std::copy_n(point, 3, made->point.begin());
    return made->as<VorXTMultipleEntityFault>();
}
