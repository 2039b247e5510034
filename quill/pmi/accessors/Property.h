#pragma once

#include <quill/core/VorInfo.h>
#include <quill/core/Words.h>
#include <quill/pmi/VorPMIEnums.h>

#include <span>
#include <type_traits>

// The cells of a row that describes one property of a PMI class. A row names only what departs from the rule
// that each cell's comment gives. Rows.h turns rows into methods.
//
// Messages are part of the interface: hosts match them letter for letter, slips included. So "( )\n" beside
// "( ).\n", a missing blank or a word such as "drived" in a row is no accident, and nobody puts it right. The
// same holds for answers: a row that answers 1 for nothing done has `succeeds`, because hosts go on after
// such a call.

namespace quill::pmi {

class Access;

/// The word that a method's name begins with.
enum class Verb { add, num, get, set, unset };

template <class T> struct PerVerb {
    T add{}, num{}, get{}, set{}, unset{};

    constexpr const T& operator[](Verb verb) const {
        const T* const cells[] = {&add, &num, &get, &set, &unset};
        return *cells[int(verb)];
    }
};
template <class T> constexpr PerVerb<T> every(T cell) { return {cell, cell, cell, cell, cell}; }

/// What a failed call reports. In the text, {name} is "Class::method", {head} the same with the row's tail,
/// {key} the row's subject, {stem} its stem, {rival} its rival's key and {index} the last index of the call.
struct Message {
    constexpr Message() = default;
    constexpr Message(const char* text, VorInfo::Streams level = VorInfo::VorNONE, int answer = 0)
        : text(text), level(level), answer(answer) {}

    const char* text = nullptr;                // null: the cell is empty
    VorInfo::Streams level = VorInfo::VorNONE; // none: an error, but a warning when a getter finds nothing
    int answer = 0;
};

// The tails other than "( )\n".
inline constexpr const char* dotted = "( ).\n";
inline constexpr const char* bare = ".\n";
inline constexpr const char* tight = "()\n";

inline constexpr Message silent = "";
inline constexpr Message succeeds = {"", VorInfo::VorNONE, 1};
inline constexpr Message notFound = "{head}Failed to get {key}\n";
inline constexpr Message missing = {notFound.text, VorInfo::VorERROR};
inline constexpr Message notThere = "{head}Failed to get {key} does not exist\n";
inline constexpr Message notRemoved = "{head}Failed to remove {key}\n";
inline constexpr Message cannotCount = "{head}Failed to count the number of {key}";
inline constexpr Message alreadyThere = "{head}Failed to add {key} already exists\n";
inline constexpr Message existsSpaced = "{head}{key} already exists\n\n";
inline constexpr Message outOfBounds = "{head}Supplied index out of bounds\n";
inline constexpr Message outOfBoundsSpaced = "{name}.\nSupplied index out of bounds\n\n";
inline constexpr Message hasNoData = {"{name}( ).\nPMI has no data.\n", VorInfo::VorERROR};
inline constexpr Message noDataAtPresent = "{head}Failed to get {key} - PMI has no data at present time\n";
inline constexpr Message noDataYetSpaced = {"{name}( ) \nPMI has no data as present time\n",
                                            VorInfo::VorDEBUG};
inline constexpr PerVerb<Message> listWithoutData = {
    .add = {"{name}( )\nPMI has no data, unable to add {key}.\n", VorInfo::VorERROR},
    .num = {"{name}( )\nPMI has no data, unable to get number of {key}s.\n", VorInfo::VorERROR},
    .get = {"{name}( )\nPMI has no data, unable to get {key}.\n", VorInfo::VorERROR},
    .unset = {"{name}( )\nPMI has no data, unable to unset {key}s.\n", VorInfo::VorERROR}};

/// A number, an enumerator, a point, or nothing.
struct Numbers {
    constexpr Numbers() = default;
    template <class T>
        requires std::is_arithmetic_v<T> || std::is_enum_v<T>
    constexpr Numbers(T number) : given(true), x(double(number)) {}
    constexpr Numbers(double x, double y, double z) : given(true), x(x), y(y), z(z) {}
    constexpr explicit operator bool() const { return given; }

    bool given = false;
    double x = 0, y = 0, z = 0;
};

/// The names of a value in the journal: one, or three for a point.
struct Names {
    constexpr Names(const char* x = nullptr, const char* y = nullptr, const char* z = nullptr)
        : of{x, y, z} {}
    const char* of[3];
};
inline constexpr Names xyz = {"x", "y", "z"};
inline constexpr PerVerb<Names> newAndGot = {.add = "newText", .get = "gotText"};
inline constexpr PerVerb<Names> textsJournal = {.add = "newText", .num = "count", .get = "gotText"};

/// A list whose items are groups of keys: "Leader[2]" marks an item, "Leader[2].colour" is one of its keys.
struct ItemList {
    const char* key = nullptr;
    const ItemList* in = nullptr;  // the list whose items each hold this one
    const char* journal = "index"; // of the index
    Message bounds = outOfBounds;
    Message absent = notFound; // what the getters of an item's keys say

    // In place of a list: a fixed set of keys, chosen by an enumerator. The last stands for any other value.
    std::span<const char* const> choices = {};
    EnumText chosenBy = {};
};

/// An enumeration or a flag that files hold as a word.
struct Words {
    std::span<const Word<int>> known = {}; // a null text unsets the key
    const char* otherText = nullptr;       // written for any other value; null: nothing changes
    Numbers otherValue = {};               // read for any other text; none: the getter fails with `unknown`
    Message unknown = notFound;
};

/// Values that a setter turns down before it looks at anything else. Of a text, the test sees the length.
struct Refusal {
    bool (*test)(double) = nullptr;
    Message message = {};
};
constexpr bool isUnset(double value) { return value == -1; }
constexpr bool isEmpty(double length) { return length == 0; }

/// Another key of the same entity, item or member. While it is there, nothing is set or added.
struct Rival {
    const char* key = nullptr;
    Message message = {};
};

struct Limit {
    int most = 0; // 0: none
    Message message = {};
};

struct WidthCells {
    Message noName = "{name}( )\n namedWidth must not be NULL\n";
    Message notPositive = "{name}( )\n width must be greater then 0\n";
    const char* measuredTail = nullptr; // of the setter that takes a number, where it has one of its own
};

/// When a getter's output gets its start value. The journal and failed calls show the difference.
enum class Reset { afterJournal, beforeJournal, afterChecks, never };

/// Oddities of a method's entry in the journal.
enum class Odd {
    none,
    noVisibility,    // the setter leaves it out; of a width, only the one that takes a number
    visibilityFirst, // the adder writes it before the index
    echo,            // the setter writes its point again on return
    unsetOnEntry,    // the getter shows -1 on entry
    noChoice,        // the unsetter leaves out the enumerator
};

struct Property {
    const char* owner = nullptr;
    const char* stem = nullptr;
    const char* key = nullptr;       // below the entity, the item or the member
    const char* subject = nullptr;   // what messages call it; the key
    const ItemList* in = nullptr;    // the list whose item the leading index chooses
    const ItemList* setIn = nullptr; // the same list as the setter checks it, where that differs

    Names journal = {};                 // the subject with a small first letter; "v1", "v2", "v3" for a point
    PerVerb<Names> journals = {};       // where a method has a name of its own; a count is "number"
    const char* journalOut = nullptr;   // where the getter has another one on return
    const char* journalIndex = "index"; // of a row that is a list itself
    Odd odd = Odd::none;

    Numbers standard = {}; // the default: setting it removes the key, and the getter answers it
    Numbers absent = {};   // what the getter answers for a missing key although the setter stores everything
    /// What the output holds when the getter fails. Texts, points, widths and pointers start empty, the
    /// numbers of members at their default or 0; other numbers stay as the caller had them.
    Numbers start = {};
    Reset reset = Reset::afterJournal; // members always reset before
    Words words = {};
    bool flat = false;  // the key, or the member, may lie in the flat keys of an outline
    unsigned flags = 0; // stored with the value

    PerVerb<const char*> tails = {}; // of {head}; "( )\n"
    PerVerb<Message> fails = {};     // "{head}Failed to get {key}\n" and its like
    /// On a handle without data, before the indices are looked at. Without this cell an index is out of
    /// bounds, an entity's getter with a default says noDataAtPresent, and all others say what `fails` does.
    PerVerb<Message> noData = {};
    PerVerb<Message> bounds = {}; // of a row that is a list itself; outOfBounds
    Message exists = "{head}{key} already exists\n";
    Limit limit = {};
    Refusal refuses = {};
    Rival rival = {};
    WidthCells width = {};
    /// Runs when the indices have passed. False ends the call; saying why is up to the function.
    PerVerb<bool (*)(Access&)> before = {};
};

} // namespace quill::pmi
