/*
 * Answers every simplify call defined here, and the ray evaluation, with the not-supported error
 * and false. The macro gives each class the same body, which hands over to one shared function.
 */
#include <quill/tarn/graph/Simplifiers.h>

// None of these does its work yet, and each says so: a caller keeps what it has.
static bool notBuilt(Jt::SharedPtr<JtNode>& result) {
    // Cleared before the error is raised, so that the caller finds no earlier node in it, even if
    // the error leaves as an exception.
    result.reset();
    Jt::throwStdError(JtNOT_SUPPORTED);
    return false;
}

#define TARN_NOT_BUILT(Class)                                                                                \
    bool Class::simplify(const Jt::SharedPtr<JtNode>&, Jt::SharedPtr<JtNode>& result) {                      \
        return notBuilt(result);                                                                             \
    }
TARN_NOT_BUILT(JtTriStripper)
TARN_NOT_BUILT(JtCollocateSimplifier)
TARN_NOT_BUILT(JtDecimationSimplifier)
TARN_NOT_BUILT(JtHullSimplifier)
TARN_NOT_BUILT(JtBBoxSimplifier)
#undef TARN_NOT_BUILT

bool JtHullSimplifier::AddCubeFacePlanes() { return false; }
bool JtHullSimplifier::AddCubeEdgePlanes() { return false; }
bool JtHullSimplifier::AddCubeVertexPlanes() { return false; }

bool JtRaySimpEvaluator::evaluate(const Jt::SharedPtr<JtNode>&, const Jt::SharedPtr<JtNode>&, float&) {
    Jt::throwStdError(JtNOT_SUPPORTED);
    return false;
}
