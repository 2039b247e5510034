#pragma once

#include <quill/core/VorRefCounted.h>

/// A stack of pointers to anything. It never touches what they point to.
class QUILL_API VorStack : public VorRefCounted {
    VOR_CLASS(VorStack, VorSTACK)

    virtual int size() = 0;
    virtual int push(void* newItem) = 0; ///< 0 for null
    virtual void* pop() = 0;             ///< null when the stack is empty
    virtual void* top() = 0;
    virtual int isEmpty() = 0;
};
