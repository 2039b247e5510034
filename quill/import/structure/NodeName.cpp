/*
 * Takes the name property of a core node apart from its end: first what follows the last colon,
 * then up to two numbers, then the ending. A Range over the text of the property narrows with
 * every cut, and the base is set only once, from what remains. A node without the property yields
 * an empty text, which leaves the name marked as not known.
 */
#include <quill/import/structure/NodeName.h>

#include <quill/core/text/Numbers.h>
#include <quill/tarn/graph/JtNode.h>

#include <algorithm>

using namespace quill;

namespace {

using Unit = JtString::Unit;

bool isDigit(Unit u) { return u >= '0' && u <= '9'; }

struct Range {
    const Unit *from, *to;

    const Unit* findLast(char c) const { // null when it isn't there
        for (const Unit* unit = to; unit != from;)
            if (*--unit == Unit(c)) return unit;
        return nullptr;
    }
    bool contains(std::string_view ascii) const {
        return std::size_t(to - from) >= ascii.size() &&
               std::search(from, to, ascii.begin(), ascii.end()) != to;
    }
    bool is(std::string_view ascii) const { return std::equal(from, to, ascii.begin(), ascii.end()); }
    JtString text() const { return {from, int(to - from)}; }

    /// ".model" is an extension, but nothing in "M8.5", "Rev. B" and ".hidden" is.
    bool isExtension(const Unit* dot) const {
        const auto isLetter = [](Unit u) { return (u | 32) >= 'a' && (u | 32) <= 'z'; };
        return dot != from && dot + 1 != to && isLetter(dot[1]) &&
               std::all_of(dot + 1, to, [&](Unit u) { return isLetter(u) || isDigit(u); });
    }
};

// Cuts the number behind the last semicolon off. It is most often a few digits.
bool cutNumber(Range& name, int& number) {
    // Nine digits at most are read from the back, so neither the sum nor its factor can overflow
    // an int. A sign, a tenth digit or other text before the semicolon leaves the work to
    // parseInt, as for the "-1" in "x.part;0;-1". Nothing behind the semicolon counts as 0.
    const Unit* digit = name.to;
    int plain = 0;
    for (int worth = 1; digit != name.from && worth < 1'000'000'000 && isDigit(digit[-1]); worth *= 10)
        plain += worth * (*--digit - '0');
    const bool isPlain = digit != name.from && digit[-1] == ';';
    const Unit* const semicolon = isPlain ? digit - 1 : name.findLast(';');
    if (!semicolon) return false;
    number = isPlain ? plain : 0;
    if (!isPlain) parseInt(Range{semicolon + 1, name.to}.text(), number);
    name.to = semicolon;
    return true;
}

} // namespace

NodeName::NodeName(const JtString& property, JtString&& room)
    : base(std::move(room)), known(!property.empty()) {
    Range name{property.begin(), property.end()};
    // A colon closes the name, or begins the number of an occurrence as some systems write it.
    if (const Unit* colon = name.findLast(':')) {
        const Range rest{colon, name.to};
        if (!rest.contains(".part") && !rest.contains(".asm")) name.to = colon;
    }
    // From "bolt.part;2;17:" the colon is gone by now; the first cut takes 17 as the id, the
    // second 2 as the version. A lone number is therefore the id, and without a semicolon both
    // keep their defaults.
    if (cutNumber(name, id)) cutNumber(name, version);
    if (const Unit* dot = name.findLast('.')) {
        const Range ending{dot, name.to};
        if (ending.is(".part") || ending.is(".prt"))
            kind = part;
        else if (ending.is(".asm"))
            kind = assembly;
        else if (name.isExtension(dot))
            extension = ending.text();
        if (kind != other || !extension.empty()) name.to = dot;
    }
    base.set(name.from, int(name.to - name.from));
}

const JtString& quill::nameProperty(const JtNode& node) {
    static const JtString none;
    const JtString& key = static_cast<const JtStringPropAtom&>(*Jt::jtPropName).value();
    // Keys are compared by their text. The first that matches settles it, even if its value is no
    // text and the answer is empty.
    for (const JtPropBase::Prop& prop : node.props()) {
        const auto* text = Jt::as<const JtStringPropAtom>(prop.key.get());
        if (!text || !(text->value() == key)) continue;
        const auto* name = Jt::as<const JtStringPropAtom>(prop.value.get());
        return name ? name->value() : none;
    }
    return none;
}
