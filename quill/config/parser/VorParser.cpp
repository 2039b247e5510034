/*
 * Keeps a parser's state and the calls by which a host sets it up: the delimiters, the words left
 * unmatched and the stack of what is being served. The calls on contexts and actions work on the
 * lists of one root context, made with the parser, so they show the same entries as the context
 * that getRootContext returns. The parse loop reads this state afresh for each piece of text, so a
 * callback can change delimiters or entries while a file is being read.
 */
#include <quill/config/parser/_VorParser.h>

#include <quill/config/parser/ParserLists.h>
#include <quill/core/text/VorStringImpl.h>

using namespace quill;

_VorParser* _VorParser::_last = nullptr;

// The root has neither patterns nor callbacks. It is also the first current context, so the top of
// a file is matched against its lists; _root must be declared before _current, which is copied
// from it.
_VorParser::_VorParser() : _root(new _VorParserContext({}, {}, nullptr, nullptr)), _current(_root) {}

_VorParser::~_VorParser() {
    // Another parser may have opened a file since, and its delimiters must stay in force.
    if (_last == this) _last = nullptr;
}

std::string_view _VorParser::lastDelimiters() {
    // The view points into the parser's own string, so it holds only until those delimiters change
    // or the parser goes.
    return _last ? std::string_view(_last->_delimiters) : defaultDelimiters;
}

bool _VorParser::isDelimiter(char c) const { return _delimiters.find(c) != std::string::npos; }

int _VorParser::fileOk() {
    Call call(this, className, "fileOk");
    return call.result(int(_file != nullptr));
}

int _VorParser::foundEOF() {
    Call call(this, className, "foundEOF");
    // feof turns true only once a read has run into the end; having taken the last byte alone
    // doesn't make this 1.
    return call.result(int(!_file || std::feof(_file)));
}

int _VorParser::foundDelimiter(char inputChar) {
    Call call(this, className, "foundDelimiter");
    if (call) call.in("inputChar", inputChar);
    return call.result(int(isDelimiter(inputChar)));
}

int _VorParser::setDelimiters(const VorString& seperator) {
    Call call(this, className, "setDelimiters");
    if (call) call.in("seperator", seperator);
    _delimiters = utf8(seperator);
    // Where char is signed, the bytes of other than ASCII characters are negative. Splitting at
    // one of them would cut characters apart: of a semicolon and an é, only the semicolon stays.
    std::erase_if(_delimiters, [](char c) { return c <= 0; }); // the file is read byte by byte
    return call.status(1);
}

int _VorParser::getDelimiters(VorString& seperator) {
    Call call(this, className, "getDelimiters");
    if (call) call.out("seperator", seperator);
    seperator = toVorString(_delimiters);
    return call.status(1);
}

int _VorParser::addUnusedItem(const VorString& item) {
    Call call(this, className, "addUnusedItem");
    if (call) call.in("item", item);
    // The item lasts until an action or a context's end has been served, which empties the list; a
    // context's begin leaves it there.
    _unused.push_back(utf8(item));
    return call.status(1);
}

int _VorParser::clearUnusedItems() {
    Call call(this, className, "clearUnusedItems");
    _unused.clear();
    return call.status(1);
}

int _VorParser::getParseState(VorEntity*& topState) {
    Call call(this, className, "getParseState");
    if (call) call.out("topState", topState);
    // The root isn't pushed when a file begins, so with no context open the stack is empty, and
    // the answer is null with status 0.
    topState = _stack.empty() ? nullptr : _stack.back().get();
    return call.status(topState != nullptr);
}

VorParserContext* _VorParser::getRootContext() {
    Call call(this, className, "getRootContext");
    return call.result<VorParserContext*>(_root);
}

int _VorParser::numContexts() {
    Call call(this, className, "numContexts");
    return call.result(_root->_contexts.entries().size());
}

VorParserContext* _VorParser::context(int index) {
    Call call(this, className, "context");
    return entryAt<VorParserContext>(call, _root->_contexts, index);
}

int _VorParser::addContext(VorParserContext* contextToAdd) {
    Call call(this, className, "addContext");
    return addEntry(call, _root->_contexts, "contextToAdd", contextToAdd);
}

int _VorParser::deleteContext(int index) {
    Call call(this, className, "deleteContext");
    return deleteEntry(call, _root->_contexts, index);
}

int _VorParser::deleteContext(VorParserContext* contextToDelete) {
    Call call(this, className, "deleteContext");
    // Takes out one place of the entry; if it was added twice, the other still matches.
    return deleteEntry(call, _root->_contexts, "contextToDelete", contextToDelete);
}

int _VorParser::numActions() {
    Call call(this, className, "numActions");
    return call.result(_root->_actions.entries().size());
}

VorParserAction* _VorParser::action(int index) {
    Call call(this, className, "action");
    return entryAt<VorParserAction>(call, _root->_actions, index);
}

int _VorParser::addAction(VorParserAction* actionToAdd) {
    Call call(this, className, "addAction");
    return addEntry(call, _root->_actions, "actionToAdd", actionToAdd);
}

int _VorParser::deleteAction(int index) {
    Call call(this, className, "deleteAction");
    return deleteEntry(call, _root->_actions, index);
}

int _VorParser::deleteAction(VorParserAction* actionToDelete) {
    Call call(this, className, "deleteAction");
    return deleteEntry(call, _root->_actions, "actionToDelete", actionToDelete);
}
