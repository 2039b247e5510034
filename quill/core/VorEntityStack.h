#pragma once

#include <quill/core/VorRefCounted.h>

/// Builds a model from the leaves up: push an entity, push what belongs under it, and combine. The stack
/// holds a reference on each counted entity.
class QUILL_API VorEntityStack : public VorRefCounted {
    VOR_CLASS(VorEntityStack, VorENTITYSTACK)
    VOR_ENUM(DBGLevel, VorNONE, VorSTACK_TRACE, VorHIERARCHY_TRACE, VorERRORS)

    /// What is reported as messages: every operation, pushes and combinations, or both. Failed combinations
    /// are reported at any level but VorNONE.
    virtual void setDebugLevel(DBGLevel debug) = 0;
    /// Takes the top entity off and attaches it to the one below, by their classes: a coedge to a loop, a
    /// part to an assembly, a material to a node. 0 when they don't fit; the entity is released all the same.
    virtual int combineEntities() = 0;
    virtual int size() = 0;
    virtual int push(VorEntity* newItem) = 0; ///< 0 for null
    /// The top entity, without the stack's reference: hold one of your own before, or it may be gone.
    virtual VorEntity* pop() = 0;
    virtual VorEntity* top() = 0; ///< null when the stack is empty
    virtual int isEmpty() = 0;
};
