#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

/// Calls the host wherever its pattern stands in the context that it belongs to.
class QUILL_API VorParserAction : public VorRefCounted {
    VOR_CLASS(VorParserAction, VorPARSERACTION)

    virtual int isActionCB() = 0; ///< 1 when there is a callback
    virtual int
    setRegExpr(const VorString& theRegExpr) = 0; ///< 0 for an empty pattern, which changes nothing
    virtual int getRegExpr(VorString& theRegExprBuffer) = 0; ///< 0 when it is empty
    virtual int matchAction(const VorString& stringToCheck) = 0;
};
