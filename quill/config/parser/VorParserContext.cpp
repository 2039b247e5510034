/*
 * Holds the pattern of an action and the begin and end patterns of a context, and tells whether
 * given words match them. An entry can stand in several contexts; when the pattern it is found by
 * changes, it goes through its holders so that each list files it under the new words. The match
 * calls split their text by the delimiters of the parser that last opened a file, or by the
 * default ones. Callbacks are only stored here; the parse loop runs them.
 */
#include <quill/config/parser/ParserLists.h>
#include <quill/config/parser/WordPatterns.h>
#include <quill/config/parser/_VorParser.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

using namespace quill;

// What a parser looks for: contexts and actions.

namespace {

// `tell` is called with the old pattern once the new one holds.
template <class Tell>
int setPattern(Call& call, const VorString& theRegExpr, std::string& pattern, Tell&& tell) {
    if (call) call.in("theRegExpr", theRegExpr);
    // The old pattern stays in force, and no holder is told.
    if (theRegExpr.isEmpty()) return call.status(0);
    // The new pattern must be in place before `tell` runs: rename finds an entry by its old words,
    // then files it by the pattern that it has now. The other way round it would land under the
    // old words again.
    tell(std::exchange(pattern, utf8(theRegExpr)));
    return call.status(1);
}

int getPattern(Call& call, const std::string& pattern, VorString& theRegExprBuffer,
               const char* emptyMessage) {
    if (call) call.out("theRegExprBuffer", theRegExprBuffer);
    theRegExprBuffer = toVorString(pattern);
    // Only a warning: the caller's buffer has already been overwritten with the empty pattern, and
    // the status is 0.
    if (pattern.empty()) post(VorInfo::VorWARN, emptyMessage);
    return call.status(!pattern.empty());
}

int matches(Call& call, const std::string& pattern, const VorString& stringToCheck) {
    if (call) call.in("stringToCheck", stringToCheck);
    return call.status(matchesPattern(pattern, utf8(stringToCheck), _VorParser::lastDelimiters()));
}

// The whole text must be the pattern, whereas the parse loop takes a pattern that its pending text
// ends in. With the pattern "Level", the text "Old Level" finds nothing here but would match while
// parsing.
template <class Entry, class T>
Entry* firstMatch(Call& call, const PatternList<T>& list, const VorString& stringToCheck) {
    if (call) call.in("stringToCheck", stringToCheck);
    const std::string text = utf8(stringToCheck);
    const std::string_view delimiters = _VorParser::lastDelimiters();
    // Entries with the same words come in the order of the list, so of two actions for "Level",
    // the one added first is returned.
    for (const auto& place : list.find(text, delimiters))
        if (matchesPattern(place.entry->pattern(), text, delimiters)) return call.result<Entry*>(place.entry);
    return call.result<Entry*>(nullptr);
}

} // namespace

// An empty pattern is taken here, though setRegExpr would refuse it. The parse loop's search
// passes over patterns without words, so such an action isn't called until it gets a real one.
_VorParserAction::_VorParserAction(const VorString& pattern, ParserCallback callback)
    : _pattern(utf8(pattern)), _callback(callback) {}

int _VorParserAction::isActionCB() {
    Call call(this, className, "isActionCB");
    return call.result(int(_callback != nullptr));
}

int _VorParserAction::setRegExpr(const VorString& theRegExpr) {
    Call call(this, className, "setRegExpr");
    return setPattern(call, theRegExpr, _pattern, [this](const std::string& old) {
        // A context that holds this action twice stands twice among the holders. The first rename
        // moves both places, and the second finds none left under the old words. Places keep their
        // numbers, so a renamed action keeps its rank among equals.
        for (_VorParserContext* holder : _holders) holder->_actions.rename(this, old);
    });
}

int _VorParserAction::getRegExpr(VorString& theRegExprBuffer) {
    Call call(this, className, "getRegExpr");
    return getPattern(call, _pattern, theRegExprBuffer, "_VorParserAction::getRegExpr empty RegExpr.\n");
}

int _VorParserAction::matchAction(const VorString& stringToCheck) {
    Call call(this, className, "matchAction");
    return matches(call, _pattern, stringToCheck);
}

int _VorParserAction::_setClientData(VorClientData* data) {
    _clientData = data;
    return 1;
}

int _VorParserAction::_getClientData(VorClientData*& data) const {
    data = _clientData;
    return 1;
}

_VorParserContext::_VorParserContext(const VorString& begin, const VorString& end,
                                     ParserCallback beginCallback, ParserCallback endCallback)
    : _begin(utf8(begin)), _end(utf8(end)), _beginCallback(beginCallback), _endCallback(endCallback) {}

int _VorParserContext::setBeginRegExpr(const VorString& theRegExpr) {
    Call call(this, className, "setBeginRegExpr");
    // Outer contexts find this one by its begin pattern, so their lists must move it. A list that
    // hasn't been searched yet has no index and takes the new pattern when it makes one.
    return setPattern(call, theRegExpr, _begin, [this](const std::string& old) {
        for (_VorParserContext* holder : _holders) holder->_contexts.rename(this, old);
    });
}

int _VorParserContext::getBeginRegExpr(VorString& theRegExprBuffer) {
    Call call(this, className, "getBeginRegExpr");
    return getPattern(call, _begin, theRegExprBuffer, "_VorParserContext::getBeginRegExpr empty RegExpr.\n");
}

int _VorParserContext::setEndRegExpr(const VorString& theRegExpr) {
    Call call(this, className, "setEndRegExpr");
    // No list is keyed by end patterns, so nobody needs telling. The parse loop reads the end from
    // the current context at each search, and one set by a callback counts from the next search
    // on.
    return setPattern(call, theRegExpr, _end, [](const std::string&) {});
}

int _VorParserContext::getEndRegExpr(VorString& theRegExprBuffer) {
    Call call(this, className, "getEndRegExpr");
    return getPattern(call, _end, theRegExprBuffer, "_VorParserContext::getEndRegExpr empty RegExpr.\n");
}

int _VorParserContext::numContexts() {
    Call call(this, className, "numContexts");
    return call.result(_contexts.entries().size());
}

VorParserContext* _VorParserContext::context(int index) {
    Call call(this, className, "context");
    return entryAt<VorParserContext>(call, _contexts, index);
}

int _VorParserContext::addContext(VorParserContext* contextToAdd) {
    Call call(this, className, "addContext");
    // The child also notes this context as a holder, once for each time it is added; that is how a
    // later change of its begin pattern reaches this list.
    return addEntry(call, _contexts, "contextToAdd", contextToAdd);
}

int _VorParserContext::deleteContext(int index) {
    Call call(this, className, "deleteContext");
    return deleteEntry(call, _contexts, index);
}

int _VorParserContext::deleteContext(VorParserContext* contextToDelete) {
    Call call(this, className, "deleteContext");
    // A context that isn't in the list gives status 0 and changes nothing.
    return deleteEntry(call, _contexts, "contextToDelete", contextToDelete);
}

VorParserContext* _VorParserContext::matchContextBegin(const VorString& stringToCheck) {
    Call call(this, className, "matchContextBegin");
    return firstMatch<VorParserContext>(call, _contexts, stringToCheck);
}

int _VorParserContext::matchContextEnd(const VorString& stringToCheck) {
    Call call(this, className, "matchContextEnd");
    // Checks this context's own end, whether or not a parser has the context open.
    return matches(call, _end, stringToCheck);
}

int _VorParserContext::isContextBeginCB() {
    Call call(this, className, "isContextBeginCB");
    return call.result(int(_beginCallback != nullptr));
}

int _VorParserContext::isContextEndCB() {
    Call call(this, className, "isContextEndCB");
    return call.result(int(_endCallback != nullptr));
}

int _VorParserContext::numActions() {
    Call call(this, className, "numActions");
    return call.result(_actions.entries().size());
}

VorParserAction* _VorParserContext::action(int index) {
    Call call(this, className, "action");
    return entryAt<VorParserAction>(call, _actions, index);
}

int _VorParserContext::addAction(VorParserAction* actionToAdd) {
    Call call(this, className, "addAction");
    return addEntry(call, _actions, "actionToAdd", actionToAdd);
}

int _VorParserContext::deleteAction(int index) {
    Call call(this, className, "deleteAction");
    return deleteEntry(call, _actions, index);
}

int _VorParserContext::deleteAction(VorParserAction* actionToDelete) {
    Call call(this, className, "deleteAction");
    // A callback may take out the very action it is called for, since the parse loop holds that
    // action until the callback has returned.
    return deleteEntry(call, _actions, "actionToDelete", actionToDelete);
}

VorParserAction* _VorParserContext::matchAction(const VorString& stringToCheck) {
    Call call(this, className, "matchAction");
    // Returns the action without running its callback.
    return firstMatch<VorParserAction>(call, _actions, stringToCheck);
}

int _VorParserContext::_setClientData(VorClientData* data) {
    _clientData = data;
    return 1;
}

int _VorParserContext::_getClientData(VorClientData*& data) const {
    // The status is 1 for null data too, so a caller has to test the pointer itself.
    data = _clientData;
    return 1;
}
