#pragma once

#include <quill/config/VorParserContext.h>
#include <quill/config/parser/_VorParserAction.h>
#include <quill/core/containers/_VorEntityList.h>

#include <string_view>
#include <unordered_map>
#include <vector>

class _VorParserContext : public VorParserContext {
  public:
    _VorParserContext(const VorString& begin, const VorString& end, quill::ParserCallback beginCallback,
                      quill::ParserCallback endCallback);

    int setBeginRegExpr(const VorString& theRegExpr) override;
    int getBeginRegExpr(VorString& theRegExprBuffer) override;
    int setEndRegExpr(const VorString& theRegExpr) override;
    int getEndRegExpr(VorString& theRegExprBuffer) override;

    int numContexts() override;
    VorParserContext* context(int index) override;
    int addContext(VorParserContext* contextToAdd) override;
    int deleteContext(int index) override;
    int deleteContext(VorParserContext* contextToDelete) override;
    VorParserContext* matchContextBegin(const VorString& stringToCheck) override;
    int matchContextEnd(const VorString& stringToCheck) override;

    int isContextBeginCB() override;
    int isContextEndCB() override;

    int numActions() override;
    VorParserAction* action(int index) override;
    int addAction(VorParserAction* actionToAdd) override;
    int deleteAction(int index) override;
    int deleteAction(VorParserAction* actionToDelete) override;
    VorParserAction* matchAction(const VorString& stringToCheck) override;

    /// What the callbacks need to find the object that they serve.
    int _setClientData(VorClientData* data);
    int _getClientData(VorClientData*& data) const;

  private:
    friend class _VorParser;

    std::string _begin, _end;
    quill::ParserCallback _beginCallback, _endCallback;
    VorEntityPtr<VorClientData> _clientData;
    _VorEntityList _contexts, _actions;

    /// Those whose patterns have the same last word: a text is compared with these alone.
    struct Entries {
        std::vector<_VorParserContext*> contexts;
        std::vector<_VorParserAction*> actions;
    };
    const Entries& endingIn(const std::string& word, std::string_view delimiters) const;
    mutable std::unordered_map<std::string, Entries> _byLastWord;
    mutable std::size_t _asOf = 0;
    mutable std::string _delimiters;
};
