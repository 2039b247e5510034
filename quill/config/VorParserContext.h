#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorParserAction;

/// A part of a file between two patterns, with what is looked for inside. Where several match, the one that
/// was added first wins.
class QUILL_API VorParserContext : public VorRefCounted {
    VOR_CLASS(VorParserContext, VorPARSERCONTEXT)

    // An empty pattern is refused; asking for one that is empty answers 0.

    virtual int setBeginRegExpr(const VorString& theRegExpr) = 0;
    virtual int getBeginRegExpr(VorString& theRegExprBuffer) = 0;
    virtual int setEndRegExpr(const VorString& theRegExpr) = 0;
    virtual int getEndRegExpr(VorString& theRegExprBuffer) = 0;

    virtual int numContexts() = 0;
    virtual VorParserContext* context(int index) = 0;
    virtual int addContext(VorParserContext* contextToAdd) = 0;
    virtual int deleteContext(int index) = 0;
    virtual int deleteContext(VorParserContext* contextToDelete) = 0;
    /// The child that these words begin; null when there is none.
    virtual VorParserContext* matchContextBegin(const VorString& stringToCheck) = 0;
    virtual int matchContextEnd(const VorString& stringToCheck) = 0; ///< 1 when they end this context

    virtual int isContextBeginCB() = 0;
    virtual int isContextEndCB() = 0;

    virtual int numActions() = 0;
    virtual VorParserAction* action(int index) = 0;
    virtual int addAction(VorParserAction* actionToAdd) = 0;
    virtual int deleteAction(int index) = 0;
    virtual int deleteAction(VorParserAction* actionToDelete) = 0;
    virtual VorParserAction* matchAction(const VorString& stringToCheck) = 0;
};
