/*
 * Looks up how to attach a child of one class to a parent of another, by a linear search through
 * the folders' tables; the first row with both exact classes wins.
 */
#include <quill/core/Combinations.h>

namespace quill {
namespace {

constexpr Combinations (*folders[])() = {brepCombinations, hierarchyCombinations, shapeCombinations};

} // namespace

const Combination* findCombination(VorEntity::TypeID parent, VorEntity::TypeID child) {
    for (const auto combinations : folders)
        for (const Combination& row : combinations())
            if (row.parent == parent && row.child == child) return &row;
    return nullptr;
}

} // namespace quill
