#pragma once

#include <quill/config/parser/_VorParserContext.h>

#include <cstdio>
#include <vector>

class _VorParser : public VorParser {
  public:
    _VorParser();
    ~_VorParser() override;

    // VorParserLoop.cpp

    int parse(const VorString& inputFileName) override;

    // VorParser.cpp

    int fileOk() override;
    int foundEOF() override;
    int foundDelimiter(char inputChar) override;
    int setDelimiters(const VorString& seperator) override;
    int getDelimiters(VorString& seperator) override;
    int addUnusedItem(const VorString& item) override;
    int clearUnusedItems() override;
    int getParseState(VorEntity*& topState) override;

    VorParserContext* getRootContext() override;
    int numContexts() override;
    VorParserContext* context(int index) override;
    int addContext(VorParserContext* contextToAdd) override;
    int deleteContext(int index) override;
    int deleteContext(VorParserContext* contextToDelete) override;
    int numActions() override;
    VorParserAction* action(int index) override;
    int addAction(VorParserAction* actionToAdd) override;
    int deleteAction(int index) override;
    int deleteAction(VorParserAction* actionToDelete) override;

    // VorParserValues.cpp

    int skipNext(VorString& type, int fullLine, int numItems) override;
    int skipNext(char type, int numItems) override;
    int skipNext(double type, int numItems) override;
    int skipNext(float type, int numItems) override;
    int skipNext(long type, int numItems) override;
    int skipNext(int type, int numItems) override;
    int getNext(VorString& stringToGet, int fullLine) override;
    int getNext(char& charToGet) override;
    int getNext(double& doubleToGet) override;
    int getNext(float& floatToGet) override;
    int getNext(long& longToGet) override;
    int getNext(int& integerToGet) override;
    int getLast(VorString& stringToGet) override;
    int getLast(char& charToGet) override;
    int getLast(double& doubleToGet) override;
    int getLast(float& floatToGet) override;
    int getLast(long& longToGet) override;
    int getLast(int& integerToGet) override;

    static constexpr std::string_view defaultDelimiters = "\n\t\r ";
    /// The delimiters of the parser that was started last, by which patterns are compared outside a run.
    static std::string_view lastDelimiters();

    bool beganAtTop() const { return _beganAtTop; } ///< whether the last file opened an outermost context

    // For values that stand behind their name. Each answers false when there is none.

    bool readWord(std::string& word);
    bool readLine(std::string& line); ///< what is left of it, without its end
    bool readQuoted(std::string& text);
    bool readNumberInWord(int& number); ///< the next word must hold it
    bool readNumberInWord(float& number);

  private:
    class OpenFile;
    struct Match;

    /// What no pattern has matched yet.
    struct Pending {
        std::vector<std::string> words;
        std::size_t length = 0;
        char first = 0;

        void add(std::string_view text);
        void addWord(const std::string& word);
    };

    bool isDelimiter(char c) const;
    bool readPiece(std::string& piece, char& delimiter);
    Match findMatch(bool first) const;
    void serve(const Match& match);

    int nextChar() { return _file ? std::getc(_file) : EOF; }
    void putBack(int c) {
        if (c != EOF) std::ungetc(c, _file);
    }
    int nextVisible(bool& sameLine);
    template <class T> bool read(T& value);
    template <class T> bool readNumber(T& number, bool inWord);
    template <class T> int next(const char* parameter, T& value);
    template <class T> int last(const char* parameter, T& value);
    template <class T> int skip(T type, int numItems);

    static _VorParser* _last;

    std::FILE* _file = nullptr; // open while parse runs
    bool _beganAtTop = false;
    std::string _delimiters{defaultDelimiters};
    std::vector<std::string> _unused;
    Pending _pending;

    VorEntityPtr<_VorParserContext> _root;
    VorEntityPtr<_VorParserContext> _current;        // null once the outermost context has ended
    std::vector<VorEntityPtr<VorRefCounted>> _stack; // the contexts that were entered, and the action served
};
