/*
 * Holds constants and a table of text attributes that several .cpp files of members share. The
 * constants fill PerVerb tables, which keep one entry for each verb, such as the end or the
 * failure text of a message. TEXT_ATTRIBUTES expands to a list of PROPERTY rows, so PROPERTY has
 * to be defined wherever it is used. Strings take textTails and the other rows numberTails, except
 * Strikethrough and Subscript, which take neither.
 */
#pragma once

#include <quill/pmi/accessors/Rows.h>

// Cells and rows that several classes of members have.

namespace quill::pmi {

// Verbs that aren't named keep the default of PerVerb, here and in the tables below.
inline constexpr PerVerb<const char*> dottedSetter = {.set = dotted};

// set and num are left out, so a list that needs a tail for them has to bring its own table.
inline constexpr PerVerb<const char*> listTails = {.add = dotted, .get = dotted, .unset = dotted};
// The words in braces are placeholders, so the one text serves lists with different keys.
inline constexpr PerVerb<Message> listFails = {.num = "{head}Failed to count the number of {key}\n"};
inline constexpr PerVerb<Message> listBounds = every<Message>("{head}Supplied index is out of bounds\n");

unsigned columnCountOf(const _VorPMIGenericImpl& entity); ///< 0 for one that is no table

} // namespace quill::pmi

/// How a text looks. The classes differ in the tails of their messages alone.
// clang-format off
#define TEXT_ATTRIBUTES(Class, textTails, numberTails) \
    PROPERTY(Class, Font, VorString, .key = "font", .tails = textTails) \
    PROPERTY(Class, TextHeight, double, .key = "textHeight", .journal = "height", .tails = numberTails) \
    PROPERTY(Class, TextAspect, double, .key = "textAspect", .journal = "aspect", .tails = numberTails) \
    PROPERTY(Class, TextColour, VorString, .key = "textColour", .journal = "color", .tails = textTails) \
    PROPERTY(Class, TextThickness, VorPMITextLineThickness, .key = "textThickness", .journal = "thickness", \
        .start = TextThicknessUNSET, .tails = numberTails) \
    PROPERTY(Class, Bold, int, .key = "bold", .standard = 0, .tails = numberTails) \
    PROPERTY(Class, Italic, int, .key = "italic", .standard = 0, .tails = numberTails) \
    PROPERTY(Class, ItalicAngle, double, .key = "italicAngle", .journal = "angle", .tails = numberTails) \
    PROPERTY(Class, Strikethrough, VorPMIStrikethrough, .key = "strikethrough", \
        .standard = StrikethroughNONE, .tails = every(bare)) \
    PROPERTY(Class, Subscript, VorPMISubscript, .key = "subscript", .start = SubscriptUNSET, \
        .tails = every(bare)) \
    PROPERTY(Class, Underline, VorPMIUnderline, .key = "underline", .start = UnderlineUNSET, \
        .tails = numberTails) \
    PROPERTY(Class, Justification, VorPMIJustification, .key = "justification", .start = JustificationUNSET, \
        .tails = numberTails) \
    PROPERTY(Class, Language, VorString, .key = "language", .tails = textTails) \
    PROPERTY(Class, LineFactor, double, .key = "lineFactor", .tails = numberTails) \
    PROPERTY(Class, SpaceFactor, double, .key = "spaceFactor", .tails = numberTails)
// clang-format on
