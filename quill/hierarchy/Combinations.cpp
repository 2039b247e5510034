/*
 * Supplies the table that says which kind of entity may be put under which kind of node, and by
 * what call. A row is found by its pair of types, upper one first, and its function does the
 * attaching, so supporting another pair means adding a row and no new branching.
 */
#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTransform.h>
#include <quill/brep/VorBrep.h>
#include <quill/brep/VorWrep.h>
#include <quill/core/Combinations.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/shapes/VorShape.h>

namespace {

// Reports success without touching either entity, so the pair counts as handled.
int leaveOut(VorEntity*, VorEntity*) { return 1; }

// Children go only under assemblies, while shapes and breps go only under parts. The cast in the
// brep row picks one overload of setBrep, since the bare name would be ambiguous as a template
// argument.
constexpr quill::Combination rows[] = {
    {VorEntity::VorASSEMBLY, VorEntity::VorASSEMBLY, quill::attach<&VorAssembly::addChild>},
    {VorEntity::VorASSEMBLY, VorEntity::VorPART, quill::attach<&VorAssembly::addChild>},
    {VorEntity::VorASSEMBLY, VorEntity::VorINSTANCE, quill::attach<&VorAssembly::addChild>},
    {VorEntity::VorASSEMBLY, VorEntity::VorMATERIAL, quill::attach<&VorHierarchy::addAttrib>},
    {VorEntity::VorASSEMBLY, VorEntity::VorTRANSFORM, quill::attach<&VorHierarchy::addAttrib>},
    {VorEntity::VorINSTANCE, VorEntity::VorMATERIAL, quill::attach<&VorHierarchy::addAttrib>},
    {VorEntity::VorINSTANCE, VorEntity::VorTRANSFORM, quill::attach<&VorHierarchy::addAttrib>},
    {VorEntity::VorPART, VorEntity::VorMATERIAL, quill::attach<&VorHierarchy::addAttrib>},
    {VorEntity::VorPART, VorEntity::VorTRANSFORM, quill::attach<&VorHierarchy::addAttrib>},
    {VorEntity::VorPART, VorEntity::VorTRISTRIPSET, quill::attach<&VorPart::addPolyShape, 0>},
    {VorEntity::VorPART, VorEntity::VorLINESTRIPSET, quill::attach<&VorPart::addPolyShape, 0>},
    {VorEntity::VorPART, VorEntity::VorPOINTSET, quill::attach<&VorPart::addPolyShape, 0>},
    {VorEntity::VorPART, VorEntity::VorBREP,
     quill::attach<static_cast<int (VorPart::*)(VorBrep*)>(&VorPart::setBrep)>},
    {VorEntity::VorPART, VorEntity::VorWREP, quill::attach<&VorPart::setWrep>},
    {VorEntity::VorPART, VorEntity::VorPART, leaveOut}, // hosts count on it: the upper part is just given up
};

} // namespace

// The table has static storage, so what is returned can refer to it for the whole run.
quill::Combinations quill::hierarchyCombinations() { return rows; }
