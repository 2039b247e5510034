/*
 * Declares an action that pairs a pattern with the callback to run for it, and keeps client data
 * for that callback along with the contexts that hold the action.
 */
#pragma once

#include <quill/config/VorParser.h>
#include <quill/config/VorParserAction.h>
#include <quill/core/VorClientData.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/base/memory/Few.h>

#include <string>

// Only pointers to it are needed here; the context's header includes this one, so including it
// back would be circular.
class _VorParserContext;

namespace quill {
using ParserCallback = VorParser::ParserControl (*)(VorParser*);
}

class _VorParserAction : public VorParserAction {
  public:
    _VorParserAction(const VorString& pattern, quill::ParserCallback callback);

    int isActionCB() override;
    int setRegExpr(const VorString& theRegExpr) override;
    int getRegExpr(VorString& theRegExprBuffer) override;
    int matchAction(const VorString& stringToCheck) override;

    const std::string& pattern() const { return _pattern; }
    Jt::Few<_VorParserContext*>& holders() { return _holders; } ///< one for each place
    const Jt::Few<_VorParserContext*>& holders() const { return _holders; }

    /// What the callback needs to find the object that it serves.
    int _setClientData(VorClientData* data);
    int _getClientData(VorClientData*& data) const;

  private:
    // Lets the parser reach _callback, which has no accessor.
    friend class _VorParser;

    std::string _pattern;
    // Plain pointers, which do not keep the contexts alive; an entry must go before its context
    // does.
    Jt::Few<_VorParserContext*> _holders;
    quill::ParserCallback _callback;
    VorEntityPtr<VorClientData> _clientData;
};
