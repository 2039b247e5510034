/*
 * Takes the name property of a node apart from its end, narrowing one range step by step until the
 * base name is left. The order matters: the colon hides the numbers, and the numbers hide the
 * ending. "Bolt.part;3;12:" loses the colon, then gives id 12, version 3, the kind part and the
 * base "Bolt". A separate lookup finds that property among those of a node.
 */
#include <quill/import/NodeName.h>

#include <quill/core/Numbers.h>
#include <quill/core/StringConstants.h>
#include <quill/tarn/graph/JtNode.h>

#include <algorithm>

using namespace quill;

namespace {

using Unit = JtString::Unit;

// Points into the units of a string and owns nothing, so that string has to outlive it.
struct Range {
    const Unit *from, *to;

    const Unit* findLast(char c) const { // null when it isn't there
        for (const Unit* unit = to; unit != from;)
            if (*--unit == Unit(c)) return unit;
        return nullptr;
    }
    bool contains(std::string_view ascii) const {
        return std::search(from, to, ascii.begin(), ascii.end()) != to;
    }
    // Lengths and case count: ".part1" and ".PART" are not ".part", and pass as extensions
    // instead.
    bool is(std::string_view ascii) const { return std::equal(from, to, ascii.begin(), ascii.end()); }
    JtString text() const { return {from, int(to - from)}; }

    /// ".model" is an extension, but nothing in "M8.5", "Rev. B" and ".hidden" is.
    bool isExtension(const Unit* dot) const {
        const auto isLetter = [](Unit u) { return (u | 32) >= 'a' && (u | 32) <= 'z'; };
        // The first two tests keep dot[1] inside the range when the name ends in a dot.
        return dot != from && dot + 1 != to && isLetter(dot[1]) &&
               std::all_of(dot + 1, to, [&](Unit u) { return isLetter(u) || (u >= '0' && u <= '9'); });
    }
};

// Cuts the number behind the last semicolon off. It is most often a few digits.
bool cutNumber(Range& name, int& number) {
    const Unit* const semicolon = name.findLast(';');
    if (!semicolon) return false;
    const Range digits{semicolon + 1, name.to};
    // Nine digits at most, so the sum below can't overflow an int. Nothing behind the semicolon
    // counts as plain too and gives 0.
    const bool isPlain = digits.to - digits.from < 10 &&
                         std::all_of(digits.from, digits.to, [](Unit u) { return u >= '0' && u <= '9'; });
    number = 0;
    if (isPlain)
        for (const Unit* unit = digits.from; unit != digits.to; ++unit) number = number * 10 + (*unit - '0');
    else
        parseInt(digits.text(), number);
    // The semicolon goes even if what followed was no number.
    name.to = semicolon;
    return true;
}

} // namespace

NodeName::NodeName(const JtString& property) : known(!property.empty()) {
    Range name{property.begin(), property.end()};
    // A colon closes the name, or begins the number of an occurrence as some systems write it.
    if (const Unit* colon = name.findLast(':')) {
        const Range rest{colon, name.to};
        if (!rest.contains(".part") && !rest.contains(".asm")) name.to = colon;
    }
    // The last number is the id. With one semicolon, as in "Bolt.part;7", that is all there is and
    // the version isn't touched.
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
    base = name.text();
}

// The first property with the matching key decides, even if its value isn't a string. The result
// refers into the node's property or to a static empty string, so it mustn't be kept longer than
// that property.
const JtString& quill::nameProperty(const JtNode& node) {
    static const JtString none;
    const JtString& key = stringConstantImpl(StringId::JT_PROP_NAME);
    for (const JtPropBase::Prop& prop : node.props()) {
        const auto* text = Jt::as<const JtStringPropAtom>(prop.key.get());
        if (!text || !(text->value() == key)) continue;
        const auto* name = Jt::as<const JtStringPropAtom>(prop.value.get());
        return name ? name->value() : none;
    }
    return none;
}
