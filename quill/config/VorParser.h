#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorParserAction;
class VorParserContext;

/// Reads a text file word by word and calls the host where words match its patterns.
///
/// A pattern is a word, or several that follow each other; they are compared letter by letter. A context is
/// entered at its begin pattern and left at its end pattern. Only what belongs to the current context is
/// looked for: its child contexts, its end, and its actions. A `#` starts a comment that runs to the end of
/// the line. A last word without a delimiter after it is not seen.
///
/// A callback takes what follows its pattern from the file with getNext, and what no pattern matched before
/// it with getLast. Only one file is parsed at a time in a process.
class QUILL_API VorParser : public VorRefCounted {
    VOR_CLASS(VorParser, VorPARSER)

    /// What callbacks answer. The parser goes on in any case.
    enum ParserControl : int { VorPARSER_CONTINUE };

    /// 0 when the file can't be read; lines that nothing matched are only reported.
    virtual int parse(const VorString& inputFileName) = 0;
    virtual int fileOk() = 0;   ///< 1 while a file is parsed
    virtual int foundEOF() = 0; ///< 1 without a file, too
    virtual int foundDelimiter(char inputChar) = 0;
    /// At first newline, tab, return and blank. Only ASCII characters count.
    virtual int setDelimiters(const VorString& seperator) = 0;
    virtual int getDelimiters(VorString& seperator) = 0;

    // The words that no pattern has matched since the last match

    virtual int addUnusedItem(const VorString& item) = 0;
    virtual int clearUnusedItems() = 0;

    /// What is being served: during an action's callback the action, else the current context. 0 for nothing.
    virtual int getParseState(VorEntity*& topState) = 0;

    // The root context holds what is looked for at the top of a file; the others forward to it.

    virtual VorParserContext* getRootContext() = 0;
    virtual int numContexts() = 0;
    virtual VorParserContext* context(int index) = 0;
    virtual int addContext(VorParserContext* contextToAdd) = 0;
    virtual int deleteContext(int index) = 0;
    virtual int deleteContext(VorParserContext* contextToDelete) = 0;
    virtual int numActions() = 0;
    virtual VorParserAction* action(int index) = 0;
    virtual int addAction(VorParserAction* actionToAdd) = 0;
    virtual int deleteAction(int index) = 0;
    virtual int deleteAction(VorParserAction* actionToDelete) = 0;

    // Reading on in the file, for callbacks. A text is the next word, or with fullLine the rest of the line;
    // a number is the next one, wherever it stands. Each answers 0 when there is none.

    virtual int skipNext(VorString& type, int fullLine, int numItems) = 0;
    virtual int skipNext(char type, int numItems) = 0;
    virtual int skipNext(double type, int numItems) = 0;
    virtual int skipNext(float type, int numItems) = 0;
    virtual int skipNext(long type, int numItems) = 0;
    virtual int skipNext(int type, int numItems) = 0;
    virtual int getNext(VorString& stringToGet, int fullLine) = 0;
    virtual int getNext(char& charToGet) = 0;
    virtual int getNext(double& doubleToGet) = 0;
    virtual int getNext(float& floatToGet) = 0;
    virtual int getNext(long& longToGet) = 0;
    virtual int getNext(int& integerToGet) = 0;

    // The last text, character or number among the unused items

    virtual int getLast(VorString& stringToGet) = 0;
    virtual int getLast(char& charToGet) = 0;
    virtual int getLast(double& doubleToGet) = 0;
    virtual int getLast(float& floatToGet) = 0;
    virtual int getLast(long& longToGet) = 0;
    virtual int getLast(int& integerToGet) = 0;
};
