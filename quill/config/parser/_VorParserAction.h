#pragma once

#include <quill/config/VorParser.h>
#include <quill/config/VorParserAction.h>
#include <quill/core/VorClientData.h>
#include <quill/core/VorEntityPtr.h>

#include <string>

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

    /// What the callback needs to find the object that it serves.
    int _setClientData(VorClientData* data);
    int _getClientData(VorClientData*& data) const;

  private:
    friend class _VorParser;
    friend class _VorParserContext;

    std::string _pattern;
    quill::ParserCallback _callback;
    VorEntityPtr<VorClientData> _clientData;
};
