/*
 * Gives the hierarchy tests short makers for assemblies, parts and instances, each held by a
 * VorEntityPtr.
 */
#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>

#include <Library.h>

// Short ways to build a structure.

inline VorEntityPtr<VorAssembly> makeAssembly(const char* name) {
    return VorEntityFactory::createAssembly(name, 0);
}
inline VorEntityPtr<VorPart> makePart(const char* name) { return VorEntityFactory::createPart(name, 0); }
inline VorEntityPtr<VorInstance> makeInstance(VorUnitHierarchy* of) {
    return VorEntityFactory::createInstance(of);
}

// A failed getId is recorded as a test failure but doesn't stop the test; the caller then sees -1
// unless getId wrote something.
inline int idOf(VorHierarchy* node) {
    int id = -1;
    EXPECT_TRUE(node->getId(id));
    return id;
}
