/*
 * Parses the text form of a reference into the links of a _VorReference. setPath clears the
 * reference, then reads plain text as names or hands NGID text to Reader, which takes it token by
 * token: a header sets method and type for the values after it, and a value puts one identifier on
 * one link. The first tier makes the links; later tiers walk them again from the front and add
 * identifiers of other types. An absolute tier is held back in AbsoluteTier until another tier or
 * the end of the text tells its link. Refused text gives 0 but can leave links behind.
 */
#include <quill/core/Message.h>
#include <quill/core/text/KeyTests.h>
#include <quill/core/text/TextTools.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/_VorReference.h>

#include <algorithm>
#include <memory>

using quill::absoluteKey;
using quill::lineEnd;
using quill::ngidSeparator;
using quill::post;

namespace {

using namespace quill::ngid;

// Only `header` and `value` carry text. `end` is the regular close, while `invalid` means that no
// separator followed, and it makes the reading fail.
struct Token {
    enum Kind { header, value, end, invalid } kind;
    JtString text;
};

// Takes one token after the other off the text.
class Tokens {
  public:
    explicit Tokens(const JtString& text) : _text(text) {}

    Token next() {
        // The steps of 2 rely on a separator of two units. A header is looked for here and behind
        // the separator before a value is assumed, so a value that begins like a header has to
        // come escaped.
        const bool atSeparator = startsWith(ngidSeparator, _at);
        for (int start : {_at, _at + 2})
            if (startsWith(quill::ngidStart, start)) return take(Token::header, start);
        // Two separators in a row are the end, so there are no empty values and the text must
        // close with two. After a single one at the very end, take() finds no further separator
        // and the token is invalid.
        if (!atSeparator || startsWith(ngidSeparator, _at + 2)) return {Token::end, {}};
        Token token = take(Token::value, _at + 2);
        // Unescaping waits until take() has cut the token, so a separator that is put back can't
        // split the value.
        if (quill::beginsWith(token.text, quill::escapedStart))
            token.text = quill::ngidStart + token.text.part(quill::escapedStart.size());
        token.text.replace(quill::escapedSeparator, ngidSeparator);
        return token;
    }

    // Counts on a copy, so the real position stays put. A concat header continues the tier and is
    // passed over; another header, the end or an invalid token stops the count.
    int numValuesLeft() const { // of this tier
        Tokens rest = *this;
        int count = 0;
        for (Token token = rest.next();; token = rest.next()) {
            if (token.kind == Token::value)
                ++count;
            else if (token.kind != Token::header || token.text.find(quill::ngidStart + "concat") != 0)
                return count;
        }
    }

  private:
    bool startsWith(const JtString& what, int at) const {
        return at + what.size() <= _text.size() && std::equal(what.begin(), what.end(), _text.begin() + at);
    }
    // Leaves _at on the closing separator, not behind it, because next() looks for it there.
    Token take(Token::Kind kind, int start) {
        const int end = _text.find(ngidSeparator, start);
        if (end < 0) return {Token::invalid, {}};
        _at = end;
        return {kind, _text.part(start, end - start)};
    }

    // A reference, so the text must outlive this object and its copies.
    const JtString& _text;
    int _at = 0;
};

struct Header {
    enum Method { none, chain, concat, child, absolute } method = none;
    Type type = unknownType;
    bool isAbsolute = false; // its values are identifiers of whole occurrences
};

Type typeOf(const JtString& key) {
    for (int type = 1; type <= _VorReferenceLink::refIdTypes; ++type)
        if (quill::ngidKey(Type(type)) == key) return Type(type);
    return unknownType;
}

Header::Method methodOf(const JtString& word) {
    return word == "chain"      ? Header::chain
           : word == "concat"   ? Header::concat
           : word == "child"    ? Header::child
           : word == "absolute" ? Header::absolute
                                : Header::none;
}

// Why an identifier of this type can't go on a tier; null when it can. `before` is the header of the
// identifiers so far.
const char* misfit(Type type, const Header& before) {
    // The first broken rule gives the message. With a default `before`, as for a chain, a subset
    // may begin the tier but a member can't.
    if (before.type == subset && type != member)
        return "__PLM_MODELELEMENT_CSID must follow __PLM_SUBSET_CSID.";
    if (type == subset && before.type != cloneStable && before.type != unknownType)
        return "__PLM_SUBSET_CSID can only follow __PLM_CLONE_STABLE_INST_UID.";
    if (type == member && before.type != subset)
        return "__PLM_MODELELEMENT_CSID can only follow __PLM_SUBSET_CSID.";
    if (before.type == member && type != itemName)
        return "Only JT_PROP_NAME can follow __PLM_MODELELEMENT_CSID.";
    if (before.isAbsolute && type != cloneStable)
        return "Only __PLM_CLONE_STABLE_INST_UID can follow __PLM_CTXABSOCC_UID.";
    return nullptr;
}

// Resets `header` even when it then fails, so `before` must be a separate copy, as startTier makes
// one.
bool readHeader(const JtString& token, const Header& before, Header& header) {
    header = {};
    const int methodStart = quill::ngidStart.size(), methodEnd = token.findLast('>');
    if (methodEnd > methodStart) header.method = methodOf(token.part(methodStart, methodEnd - methodStart));
    if (header.method == Header::none) {
        post(VorInfo::VorWARN, "Invalid NGID method.", lineEnd);
        return false;
    }
    // A child header needs no key. Its type stays unknown, so a concat after it is checked as if
    // nothing came before.
    if (header.method == Header::child) return true;

    const int quote = token.find(JtString::Unit('"')), lastQuote = token.findLast('"');
    if (quote < 0 || lastQuote == quote) {
        post(VorInfo::VorWARN, "\nInvalid NGID type.");
        return false;
    }
    // With quotes at 10 and 14 this is part(11, 3), the three units between them.
    const JtString key = token.part(quote + 1, lastQuote - quote - 1);
    header.isAbsolute = key == absoluteKey;
    header.type = typeOf(key);
    if (header.method == Header::absolute) {
        if (header.isAbsolute) return true;
        const char* const heading = "Invalid NGID<absolute> in NGID string.\n";
        // An unknown type passes with a warning; readAbsolute then drops its values as long as
        // there is no absolute identifier.
        if (header.type == unknownType) {
            post(VorInfo::VorWARN, heading, "Unknown type supplied, ignoring...\n");
            return true;
        }
        post(VorInfo::VorWARN, heading, "NGID<absolute> can not be used in conjunction with ", key, ".\n");
        return false;
    }
    if (header.isAbsolute) {
        post(VorInfo::VorWARN, "Invalid NGID method in NGID string.\n", absoluteKey,
             " can only be used with NGID<absolute>.\n");
        return false;
    }
    // A chain starts a tier of its own, whatever the one before it ended with.
    if (const char* why = misfit(header.type, header.method == Header::chain ? Header() : before)) {
        post(VorInfo::VorWARN, "Invalid NGID<concat> between types in NGID string.", lineEnd, why, lineEnd);
        return false;
    }
    // misfit can let an unknown type through, so it is stopped here; the error message comes from
    // refuse().
    return header.type != unknownType;
}

// The identifier of a whole occurrence belongs to a link that only the rest of its tier tells: the
// identifiers that follow it are those of the links below. When another tier gives the same ones, that is the
// place.
class AbsoluteTier {
  public:
    explicit AbsoluteTier(const JtString& id) : _id(id) {}

    void append(Type type, const JtString& id) { _below.emplace_back(type, id); }

    // Looks for the identifiers in _below as an unbroken run in the tier being read. With b, c
    // below and a tier a, b, c, the b at link 1 sets _link to 0. A run from link 0 gives -1: the
    // place is above the present first link.
    void compare(Type type, const JtString& id, int link) {
        if (_placed || _below.empty()) return;
        // Another value after a full run shows that the run didn't end its tier, so it no longer
        // counts.
        if (_matched >= _below.size()) forgetMatch();
        if (!matches(type, id)) {
            // The value that breaks a run may begin the next: for b, c below and a tier b, b, c,
            // the second b starts again.
            forgetMatch();
            if (!matches(type, id)) return;
        }
        if (_matched++ == 0) _link = link - 1;
    }

    /// Puts it onto its link. While more tiers may come (`last` false) only where it is sure to belong.
    bool place(_VorReference& reference, bool last) {
        if (_placed) return true;
        const int links = reference.numLinks(), below = int(_below.size());
        int link = _link;
        const bool isGuess = link == unknown;
        if (isGuess) {
            // A guess waits for the last call. It is refused when a tier had identifiers of the
            // wanted type that led to no match, since the guess would contradict them.
            if (!last || (links && below && _sawType)) return false;
            // Lines the identifiers up with the end of the path: 4 links and 1 identifier below
            // give 4 - 1 - 1 = 2. As many identifiers as links give -1, a new first link; more
            // give less than -1 and fail.
            link = links ? links - below - 1 : 0;
        }
        if (link < -1) return false;
        VorReferenceLink* owner = nullptr;
        if (link < 0) {
            if (!reference.insertLink(0, owner)) reference.addLink(owner);
            link = 0;
        }
        linkAt(reference, link).setAbsoluteId(VorReferenceLink::VorOCC_ABS_CONTEXT, _id);
        // Only a guess writes these; after a match they come from the tier that was compared.
        if (isGuess)
            for (int i = 0; i < below; ++i)
                linkAt(reference, link + 1 + i)
                    .setReferenceId(_below[std::size_t(i)].first, _below[std::size_t(i)].second);
        return _placed = true;
    }
    bool isPlaced() const { return _placed; }

  private:
    // Must stay below -1, which is a real result of compare().
    static constexpr int unknown = -2;

    bool matches(Type type, const JtString& id) {
        const auto& wanted = _below[_matched];
        _sawType |= wanted.first == type;
        return wanted.first == type && wanted.second == id;
    }
    void forgetMatch() {
        _link = unknown;
        _matched = 0;
    }
    static _VorReferenceLink& linkAt(_VorReference& reference, int index) {
        VorReferenceLink* added = nullptr;
        while (index >= reference.numLinks()) reference.addLink(added);
        return reference.link(index);
    }

    JtString _id;
    std::vector<std::pair<Type, JtString>> _below;
    int _link = unknown;
    std::size_t _matched = 0;
    bool _sawType = false;
    bool _placed = false;
};

// Fills a reference from the tiers of a text. All but the first go through the links that are there.
class Reader {
  public:
    Reader(_VorReference& reference, const JtString& text) : _reference(reference), _tokens(text) {}

    int read() {
        int ok = readTiers();
        if (_absolute && !_absolute->isPlaced() && !_absolute->place(_reference, true)) {
            post(VorInfo::VorWARN, "VorReference::setPath( const char* path ).\n",
                 "Unable to position absolute identifier in relation to other tiers.\nDiscarding additional "
                 "tiers.\n");
            refuse();
            // With no links left, place() guesses link 0 and can't refuse, so the absolute tier is
            // kept alone although the result is 0.
            _reference.clear();
            _absolute->place(_reference, true);
            ok = 0;
        }
        return ok;
    }

  private:
    int readTiers() {
        for (;;) {
            const Token token = _tokens.next();
            switch (token.kind) {
            case Token::header:
                if (!startTier(token.text)) return refuse();
                break;
            case Token::value:
                if (_inAbsolute ? !readAbsolute(token.text) : !readValue(token.text)) return refuse();
                break;
            case Token::end:
                // _expected is positive only once a chain has found links already there, so a
                // single tier isn't checked.
                if (_expected > 0) checkLength();
                return 1;
            case Token::invalid:
                post(VorInfo::VorWARN, "VorReference::setPath( const char* )", lineEnd,
                     "Invalid NGID Reference.", lineEnd);
                return 0;
            }
        }
    }

    static int refuse() {
        post(VorInfo::VorERROR, "Invalid NGID reference.", lineEnd);
        return 0;
    }

    bool startTier(const JtString& token) {
        const Header before = _header;
        if (!readHeader(token, before, _header)) return false;
        if (_header.method == Header::chain) {
            _inAbsolute = false;
            // Comes before the links are counted, because placing can insert one at the front.
            if (_absolute) _absolute->place(_reference, false);
            if (_expected >= 0)
                checkLength();
            else if (_reference.numLinks())
                _expected = _reference.numLinks();
            _next = 0;
        } else if (_header.method == Header::absolute) {
            _inAbsolute = true;
            _next = 0;
        }
        return true;
    }

    // Tiers should name as many links as the first one.
    void checkLength() {
        // A mismatch only warns. With 3 links, a tier of 2 values leaves _next at 2; a tier of 4
        // has added a link, and _expected becomes 4.
        if (_expected >= _reference.numLinks() && _next == _expected) return;
        post(VorInfo::VorWARN, "VorReference::setPath( ).\n",
             "Incomplete NGID tier detected in passed in path.\n",
             "The same path will not be returned via VorReference::getPath.\n");
        _expected = _reference.numLinks();
    }

    // The value under the absolute header is the identifier itself; those under a concat after it
    // belong to the links below. A second absolute one is refused.
    bool readAbsolute(const JtString& value) {
        if (!_absolute) {
            if (_header.isAbsolute) _absolute = std::make_unique<AbsoluteTier>(value);
            return true;
        }
        if (_header.isAbsolute) {
            post(VorInfo::VorWARN, "Invalid absolute identifier.\n Only one absolute identifier permited.",
                 lineEnd);
            return false;
        }
        _absolute->append(_header.type, value);
        return true;
    }

    // Position alone picks the link. Clone-stable b, c make links 0 and 1; an item tier a, b, c
    // then inserts a link for a at 0, so its b and c meet the links they belong to.
    bool readValue(const JtString& value) {
        const Type type = _header.type;
        const int at = std::max(_next, 0); // where no tier has started
        _next = at + 1;
        VorReferenceLink* link = nullptr;
        if (at >= _reference.numLinks())
            _reference.addLink(link);
        else if (at == 0 && _rootIsMissing && isOfRoot(type)) {
            _reference.insertLink(0, link);
            _rootIsMissing = false;
        }
        if (type == cloneStable && at == 0) _rootIsMissing = true;
        if (_absolute) _absolute->compare(type, value, at);
        _reference.link(at).setReferenceId(type, value);
        return true;
    }

    // A tier of clone-stable identifiers leaves out the root when that has none. The next tier that begins
    // with an item, or is longer, brings it.
    bool isOfRoot(Type type) const {
        // The current value is already taken off the text, hence the + 1: with 2 links expected
        // and 2 values left, 3 > 2 means that this one is the root's.
        return type == itemPDM || type == itemCAD || _tokens.numValuesLeft() + 1 > _expected;
    }

    _VorReference& _reference;
    Tokens _tokens;
    Header _header;
    int _next = -1;     // link of the next value
    int _expected = -1; // links that a tier should name
    bool _inAbsolute = false;
    bool _rootIsMissing = false;
    std::unique_ptr<AbsoluteTier> _absolute;
};

} // namespace

// Empty text and noPath succeed and leave the reference cleared. `byName` has no effect on NGID
// text.
int _VorReference::setPath(const JtString& text, bool byName) {
    _VorReference::clear();
    if (text.empty() || text == quill::noPath) return 1;
    if (text.contains("$$NGID")) return Reader(*this, text).read();

    // Plain text is one name, or several that each end in a colon and a separator.
    const JtString nameEnd = ":" + ngidSeparator, pathEnd = nameEnd + ngidSeparator;
    std::vector<JtString> names;
    if (text.size() > pathEnd.size() && text.part(text.size() - pathEnd.size()) == pathEnd) {
        // "a:" and "b:", each with its separator, and one more separator are cut down to "a:",
        // separator, "b". That splits into a and b, and each gets its colon back.
        quill::splitString(text.part(0, text.size() - pathEnd.size()), nameEnd, names);
        for (JtString& part : names) part += ":";
    } else {
        names.push_back(text);
    }
    for (const JtString& part : names) {
        VorReferenceLink* link = nullptr;
        addLink(link);
        this->link(numLinks() - 1).setReferenceId(itemName, part);
    }
    _byName |= byName;
    return 1;
}

// A null buffer is refused before the reference is cleared. `length` counts units, zeros included.
int _VorReference::setPathFromNGIDBuffer(const JtString::Unit* buffer, std::size_t length) {
    if (!buffer) {
        post(VorInfo::VorWARN, "SetReferencePath( )", lineEnd, "Invalid input pointer to the NGID string!",
             lineEnd);
        return 0;
    }
    JtString text;
    // Each zero becomes a separator. For a, 0, b, 0, 0 the last piece is empty, and its separator
    // makes the double one that ends the text.
    for (const JtString::Unit *piece = buffer, *end = buffer + length; piece < end;) {
        const JtString::Unit* const pieceEnd = std::find(piece, end, JtString::Unit(0));
        text += JtString(piece, int(pieceEnd - piece)) + ngidSeparator;
        piece = pieceEnd + 1;
    }
    return setPath(text, false);
}
