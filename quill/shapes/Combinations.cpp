/*
 * Pairs tri-strip sets with materials and names VorShape::setMaterial as the function that
 * attaches one.
 */
#include <quill/core/Combinations.h>

#include <quill/attributes/VorMaterial.h>
#include <quill/shapes/VorShape.h>

quill::Combinations quill::shapeCombinations() {
    static constexpr Combination rows[] = {
        {VorEntity::VorTRISTRIPSET, VorEntity::VorMATERIAL, attach<&VorShape::setMaterial>}};
    return rows;
}
