#pragma once

#include <quill/core/VorEntity.h>

#include <span>

// What VorEntityStack::combineEntities can attach to what. Each folder names, in a file Combinations.cpp of
// its own, the pairs whose parent is one of its classes, and core/Combinations.cpp lists the folders:
//     constexpr Combination rows[] = {
//         {VorEntity::VorASSEMBLY, VorEntity::VorPART, attach<&VorAssembly::addChild>}, ...

namespace quill {

struct Combination {
    VorEntity::TypeID parent; // both exact classes
    VorEntity::TypeID child;
    int (*attach)(VorEntity* parent, VorEntity* child);
};
using Combinations = std::span<const Combination>;

Combinations brepCombinations();
Combinations hierarchyCombinations();
Combinations shapeCombinations();

/// The row for that pair; null when they don't go together.
const Combination* findCombination(VorEntity::TypeID parent, VorEntity::TypeID child);

template <auto member, auto... more, class Result, class Parent, class Child, class... Rest>
int attachBy(Result (Parent::*)(Child*, Rest...), VorEntity* parent, VorEntity* child) {
    return (static_cast<Parent*>(parent)->*member)(static_cast<Child*>(child), more...);
}
/// Calls one operation of the parent with the child and, where it takes more, the given values.
template <auto member, auto... more> int attach(VorEntity* parent, VorEntity* child) {
    return attachBy<member, more...>(member, parent, child);
}

} // namespace quill
