#include <quill/config/parser/WordPatterns.h>
#include <quill/config/parser/_VorParser.h>
#include <quill/core/Message.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <iterator>

using namespace quill;

namespace {
// So much text without a match is given up, which bounds the work for a file that isn't meant for the parser.
constexpr std::size_t longestPending = 4095;
void skipByteOrderMark(std::FILE* file) {
    int c = 0;
    for (const int expected : {0xEF, 0xBB, 0xBF})
        if ((c = std::getc(file)) != expected) {
            if (expected == 0xEF)
                std::ungetc(c, file);
            else
                std::rewind(file);
            return;
        }
}

} // namespace

/// The file of one run. A callback may parse another one meanwhile.
class _VorParser::OpenFile {
  public:
    OpenFile(_VorParser& parser, const JtString& path)
        : _parser(parser), _outer(std::exchange(parser._file, openCFile(path))) {}
    ~OpenFile() {
        if (_parser._file) std::fclose(_parser._file);
        _parser._file = _outer;
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

  private:
    _VorParser& _parser;
    std::FILE* _outer;
};

/// The patterns that the pending text ends in.
struct _VorParser::Match {
    _VorParserContext* begins = nullptr;
    bool afresh = false; // it begins at the top, whatever was left open
    bool ends = false;   // the current context
    _VorParserAction* action = nullptr;
    int words = 0;
};

void _VorParser::Pending::add(std::string_view text) {
    if (length == 0 && !text.empty()) first = text.front();
    length += text.size();
}
void _VorParser::Pending::addWord(const std::string& word) {
    add(word);
    if (!word.empty()) words.push_back(word);
}

int _VorParser::parse(const VorString& inputFileName) {
    Call call(this, className, "parse");
    if (call) call.in("inputFileName", inputFileName);
    const OpenFile open(*this, core(inputFileName));
    if (!_file) {
        post(VorInfo::VorERROR, "VorParser::parse\n", "Unable to open input file '", inputFileName,
             "'.  Aborting...\n");
        return call.status(0);
    }
    _last = this;

    _pending = {};
    _beganAtTop = false;
    skipByteOrderMark(_file);
    std::string piece, unreported;
    char delimiter = 0;
    int line = 0;
    bool comment = false, first = true;
    while (readPiece(piece, delimiter)) {
        unreported += piece;
        unreported += delimiter;
        comment = comment || piece.find('#') != std::string::npos;
        if (!comment) _pending.addWord(piece);
        if (delimiter == '\n') {
            ++line;
            if (std::exchange(comment, false)) _pending = {};
        }
        if (comment || _pending.length == 0) continue;
        if (const Match match = findMatch(first); match.words > 0) {
            first = false;
            unreported.clear();
            serve(match);
            continue;
        }
        if (_pending.length >= longestPending) {
            _pending = {};
            unreported.clear();
        }
        _pending.add({&delimiter, 1});
        if (delimiter == '\n' && _pending.first != '{') { // an opening brace stands for itself
            post(VorInfo::VorWARN, "VorParser::parse\n", "Unrecognized input '", inputFileName, "', line#",
                 line, " :\n", "> ", unreported, "\n");
            unreported.clear();
        }
    }
    if (std::ferror(_file)) {
        post(VorInfo::VorERROR, "VorParser::parse\n", "Unable to read input file '", inputFileName, "'.\n");
        return call.status(0);
    }
    return call.status(1);
}

/// Text up to the next delimiter; false when the file ends first.
bool _VorParser::readPiece(std::string& piece, char& delimiter) {
    piece.clear();
    for (int c = nextChar(); c != EOF; c = nextChar()) {
        if (isDelimiter(char(c))) {
            delimiter = char(c);
            return true;
        }
        piece += char(c);
    }
    return false;
}

/// The longest pattern wins; among equals a context's begin goes before the end, and that before actions.
_VorParser::Match _VorParser::findMatch(bool first) const {
    Match best;
    const auto offer = [&](int words, Match match) {
        match.words = words;
        if (words > best.words) best = match;
    };
    const auto offerBeginOf = [&](const _VorParserContext& outer, bool afresh) {
        const auto [context, words] = outer._contexts.findLongest(_pending.words, _delimiters);
        offer(words, {.begins = context, .afresh = afresh});
    };
    // The last file may have ended anywhere, so a new one may begin at the top.
    if (first && _current != _root) offerBeginOf(*_root, true);
    if (!_current) return best;
    offerBeginOf(*_current, false);
    offer(matchedWords(_current->_end, _pending.words, _delimiters), {.ends = true});
    const auto [action, words] = _current->_actions.findLongest(_pending.words, _delimiters);
    offer(words, {.action = action});
    return best;
}

void _VorParser::serve(const Match& match) {
    const auto run = [this](ParserCallback callback) {
        if (callback) callback(this);
    };
    // The callbacks may change everything: what is served now is held here.
    const VorEntityPtr<VorRefCounted> served = match.action   ? static_cast<VorRefCounted*>(match.action)
                                               : match.begins ? match.begins
                                                              : _current.get();
    const auto leave = [&] {
        if (!_stack.empty() && _stack.back() == served) _stack.pop_back();
    };

    _pending.words.resize(_pending.words.size() - std::size_t(match.words));
    std::ranges::move(_pending.words, std::back_inserter(_unused));
    _pending = {};

    if (match.begins) {
        if (match.afresh) _stack.clear();
        _beganAtTop |= match.afresh || _current == _root;
        _current = match.begins;
        _stack.push_back(served);
        run(match.begins->_beginCallback);
        return; // what stood before it may still be wanted by its first action
    }
    if (match.action) {
        _stack.push_back(served);
        run(match.action->_callback);
        leave();
    } else {
        run(_current->_endCallback);
        if (served != _root) {
            leave();
            _current = _stack.empty() ? nullptr : static_cast<_VorParserContext*>(_stack.back().get());
        }
    }
    _unused.clear();
}
