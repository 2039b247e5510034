/*
 * Declares a context, a section of the input between a begin and an end pattern, with a callback
 * for either end. It holds lists of nested contexts and of actions, so contexts form a structure
 * that the parser walks, while holders points back to the contexts in which this one is placed.
 */
#pragma once

#include <quill/config/VorParserContext.h>
#include <quill/config/parser/ParserLists.h>
#include <quill/config/parser/_VorParserAction.h>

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

    using Contexts = quill::PatternList<_VorParserContext>;
    using Actions = quill::PatternList<_VorParserAction>;
    const Contexts& contexts() const { return _contexts; }
    const Actions& actions() const { return _actions; }
    // The begin pattern stands for the context, under the same name as in _VorParserAction, since
    // both types are kept in a PatternList.
    const std::string& pattern() const { return _begin; }
    Jt::Few<_VorParserContext*>& holders() { return _holders; } ///< one for each place
    const Jt::Few<_VorParserContext*>& holders() const { return _holders; }

    /// What the callbacks need to find the object that they serve.
    int _setClientData(VorClientData* data);
    int _getClientData(VorClientData*& data) const;

  private:
    // The parser needs the end pattern and the callbacks, which have no plain accessors.
    friend class _VorParser;
    friend class _VorParserAction;

    std::string _begin, _end;
    quill::ParserCallback _beginCallback, _endCallback;
    VorEntityPtr<VorClientData> _clientData;
    // Both lists are bound to this very object. They are constructed before _holders and destroyed
    // after it, so neither their constructors nor their destructors may use the _holders of this
    // context.
    Contexts _contexts{*this};
    Actions _actions{*this};
    // Plain back pointers, which own nothing; if they owned their contexts, parent and child would
    // keep each other alive.
    Jt::Few<_VorParserContext*> _holders;
};
