#include <quill/core/Combinations.h>

#include <quill/attributes/VorAttrib.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/shapes/VorShape.h>

quill::Combinations quill::hierarchyCombinations() {
    // clang-format off
    static constexpr Combination rows[] = {
        {VorEntity::VorASSEMBLY, VorEntity::VorASSEMBLY, attach<&VorAssembly::addChild>},
        {VorEntity::VorASSEMBLY, VorEntity::VorPART, attach<&VorAssembly::addChild>},
        {VorEntity::VorASSEMBLY, VorEntity::VorINSTANCE, attach<&VorAssembly::addChild>},
        {VorEntity::VorPART, VorEntity::VorPART, [](VorEntity*, VorEntity*) { return 1; }}, // the upper one is dropped
        {VorEntity::VorPART, VorEntity::VorTRISTRIPSET, attach<&VorPart::addPolyShape, 0>},
        {VorEntity::VorPART, VorEntity::VorPOINTSET, attach<&VorPart::addPolyShape, 0>},
        {VorEntity::VorPART, VorEntity::VorLINESTRIPSET, attach<&VorPart::addPolyShape, 0>},
        {VorEntity::VorASSEMBLY, VorEntity::VorMATERIAL, attach<&VorHierarchy::addAttrib>},
        {VorEntity::VorPART, VorEntity::VorMATERIAL, attach<&VorHierarchy::addAttrib>},
        {VorEntity::VorINSTANCE, VorEntity::VorMATERIAL, attach<&VorHierarchy::addAttrib>},
        {VorEntity::VorASSEMBLY, VorEntity::VorTRANSFORM, attach<&VorHierarchy::addAttrib>},
        {VorEntity::VorPART, VorEntity::VorTRANSFORM, attach<&VorHierarchy::addAttrib>},
        {VorEntity::VorINSTANCE, VorEntity::VorTRANSFORM, attach<&VorHierarchy::addAttrib>},
    };
    // clang-format on
    return rows;
}
