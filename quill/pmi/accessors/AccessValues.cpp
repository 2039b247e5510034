/*
 * Moves values between the caller and the property table for one row of settings. A getter
 * journals, opens the access, reads the key and falls back to the row's default; openGetter
 * decides when the caller's variable gets its start value. A setter journals, refuses bad values,
 * opens and then writes with visibility and flags. The row steers each step: its words turn
 * integers into texts, its standard value may keep a write out of the table, and its odd field
 * picks exceptions. Failed opens hand back status(0) or the answer kept in _answer.
 */
#include <quill/core/VorDebug.h>
#include <quill/pmi/accessors/Access.h>
#include <quill/pmi/store/_VorPMIMemberImpl.h>

#include <algorithm>
#include <type_traits>

// Reading and writing numbers, texts, points, widths and flags.

namespace quill::pmi {

namespace {

template <class T> constexpr bool isEnumerator = std::is_same_v<T, Enumerator>;

// The standard value wins over the absent one. The result may be empty too, so readers test it
// before they use it.
const Numbers& defaultOf(const Property& row) { return row.standard ? row.standard : row.absent; }

} // namespace

template <class T> void Access::journalOutput(T& value) {
    const char* name = journalName();
    // Only a get takes the row's own output name; a count that comes through here keeps the plain
    // one.
    const char* last = row.journalOut && _verb == Verb::get ? row.journalOut : name;
    if constexpr (isEnumerator<T>)
        call.out(last, value.value, value.type, name);
    else
        call.out(last, value, name);
}

template <class T> void Access::journalInput(const T& value, Visibility visibility) {
    if (!call) return;
    if constexpr (isEnumerator<T>)
        call.in(journalName(), value.value, value.type);
    else
        call.in(journalName(), value);
    if (row.odd != Odd::noVisibility) journalVisibility(visibility);
}

void Access::journalVisibility(Visibility visibility) {
    if (visibility) call.in("visibility", *visibility);
}

// Runs start at the moment the reset setting names, and a member's holder forces the earliest one.
// The moment shows outside: before the journal, the journal sees the start value; after the
// checks, a failed open leaves the caller's variable as it was.
template <class Start, class Journal> bool Access::openGetter(Start start, Journal journal) {
    const Reset reset = holder.member ? Reset::beforeJournal : row.reset;
    if (reset == Reset::beforeJournal) start();
    if (call) journal();
    if (reset == Reset::afterJournal) start();
    if (!open()) return false;
    if (reset == Reset::afterChecks) start();
    return true;
}

void Access::noteFailedRead() const {
    if (holder.member) holder.member->reportFailedRead(row.key);
}

// Numbers and enumerators

template <class T> int Access::getNumber(T& value) {
    auto& number = numberOf(value);
    using Number = std::remove_reference_t<decltype(number)>;
    const auto start = [&] {
        // Without a start value in the row, a member starts from the default, while an entity
        // keeps what the caller passed in.
        if (row.start || holder.member) number = Number((row.start ? row.start : defaultOf(row)).x);
    };
    // Comes before the journal and the open, so it stands after a failed open unless start
    // overwrites it. For an unsigned number, -1 wraps to the largest value.
    if (row.odd == Odd::unsetOnEntry) number = Number(-1);
    if (!openGetter(start, [&] { journalOutput(value); })) return status(_answer);

    if constexpr (std::is_same_v<Number, int>) {
        // Needs the key to be there, since readWord does not test for it. A missing key goes on to
        // the default below.
        if (!row.words.known.empty() && table().hasKey(key())) return readWord(number);
    }
    if (table().getKeyValue(key(), number)) return status(1);
    if constexpr (!std::is_same_v<Number, int>) noteFailedRead();
    // A missing key is a failure only for a row without a default. With no standard and an absent
    // value of 3, the caller gets 3 and status 1.
    if (!defaultOf(row)) return fail();
    number = Number(defaultOf(row).x);
    return status(1);
}

template <class T> int Access::setNumber(T value, Visibility visibility) {
    journalInput(value, visibility);
    const auto number = numberOf(value);
    // Refused before the open, so a bad value never gets as far as a new item or the table.
    if (refuses(number)) return status(0);
    if (!(_verb == Verb::add ? openNext() : open())) return status(_answer);

    const Marks marks(visibility.value_or(Visible), row.flags);
    if constexpr (std::is_floating_point_v<decltype(number)>) {
        if (row.standard) return status(table().setKeyValueDefault(key(), number, row.standard.x, marks));
    } else {
        // Words come before the standard value here, because writeWord deals with the standard
        // itself.
        if (!row.words.known.empty()) return writeWord(int(number), visibility.value_or(Visible));
        if (row.standard)
            return status(table().setKeyValueDefault(key(), int(number), int(row.standard.x), marks));
    }
    return status(table().setKeyValue(key(), number, marks));
}

int Access::readWord(int& value) {
    // Dereferenced without a test: the caller must have made sure that the key exists.
    const JtString& text = *table().lookup(key());
    const auto matches = [&](const auto& word) { return word.text && text == JtString(word.text); };
    const auto word = std::ranges::find_if(row.words.known, matches);
    // An unknown text fails only if the row has no value for other texts. With "A" known as 1 and
    // 9 for the others, "A" reads as 1 and "Z" as 9. On failure the caller's value is not touched.
    if (word == row.words.known.end() && !row.words.otherValue) return fail(row.words.unknown);
    value = word != row.words.known.end() ? word->value : int(row.words.otherValue.x);
    return status(1);
}

// Stores an integer as its word. A known value without a text is stored as the absence of the key;
// an unknown one gets the row's text for others, and if that is null the table stays as it is.
int Access::writeWord(int value, VorPMIPropertyVisibility visibility) {
    const auto word = std::ranges::find(row.words.known, value, &Word<int>::value);
    const bool isKnown = word != row.words.known.end();
    // Dropping the standard value loses nothing on reading: getNumber finds no key and gives the
    // standard back. The debug option decides whether this happens.
    const bool isDropped = row.standard && value == row.standard.x &&
                           _VorDebug::testOption(_VorDebug::VorPMI_WRITE_DEFAULT_VALUES, 0);
    if (isDropped || (isKnown && !word->text)) return status(table().unsetKeyValue(key()));
    const char* text = isKnown ? word->text : row.words.otherText;
    return status(!text || table().setProperty(key(), text, {visibility, row.flags}));
}

int Access::get(int& value) { return getNumber(value); }
int Access::get(unsigned& value) { return getNumber(value); }
int Access::get(double& value) { return getNumber(value); }
int Access::get(Enumerator& value) { return getNumber(value); }

int Access::set(int value, Visibility visibility) { return setNumber(value, visibility); }
int Access::set(unsigned value, Visibility visibility) { return setNumber(value, visibility); }
int Access::set(double value, Visibility visibility) { return setNumber(value, visibility); }
int Access::set(Enumerator value, Visibility visibility) { return setNumber(value, visibility); }

int Access::unset() {
    if (!open()) return status(_answer);
    // With an index of its own the access stands for an item, so the whole path goes; otherwise
    // just the value of the key is unset.
    return status(_own >= 0 ? table().removePath(key()) : table().unsetKeyValue(key()));
}

int Access::unsetParts(std::initializer_list<const char*> suffixes) {
    if (!open()) return status(_answer);
    // The results are not looked at, so the call succeeds even if none of the parts was there.
    for (const char* suffix : suffixes) table().removeKey(key(suffix));
    return status(1);
}

// References

int Access::getReference(int& id, int& type, VorString& path, int& extra) {
    if (!open()) return status(_answer);
    if (table().getKeyValue(key(), id, type, path, extra)) return status(1);
    noteFailedRead();
    return fail();
}

int Access::setReference(int id, int type, const VorString& path, int extra,
                         VorPMIPropertyVisibility visibility) {
    if (call) journalVisibility(visibility);
    return status(open() && table().setKeyValue(key(), id, type, path, extra, visibility));
}

// Texts

int Access::getText(VorString& text, const char* name, const char* suffix) {
    const auto journal = [&] { name ? call.out(name, text) : journalOutput(text); };
    if (!openGetter([&] { text = VorString(); }, journal)) return status(_answer);
    // Read into a local first, so that a failed read leaves the text as start set it.
    VorString stored;
    if (!table().getKeyValue(key(suffix), stored)) return fail();
    text = std::move(stored);
    return status(1);
}

int Access::get(VorString& value) { return getText(value, nullptr, ""); }

int Access::set(const VorString& value, Visibility visibility) {
    journalInput(value, visibility);
    // The row judges a text by its length, not its content.
    if (refuses(core(value).size())) return status(0);
    if (!(_verb == Verb::add ? openNext() : open())) return status(_answer);
    return status(table().setKeyValue(key(), value, {visibility.value_or(Visible), row.flags}));
}

// Points

int Access::get(double& x, double& y, double& z) {
    const auto assign = [&](const Numbers& point) { x = point.x, y = point.y, z = point.z; };
    const auto journal = [&] {
        call.out(journalName(0), x);
        call.out(journalName(1), y);
        call.out(journalName(2), z);
    };
    if (!openGetter([&] { assign(row.start); }, journal)) return status(_answer);
    if (table().getKeyValue(key(), x, y, z)) return status(1);
    // Noted even when a default then saves the call, so a member reports the missing key in both
    // cases.
    noteFailedRead();
    if (!defaultOf(row)) return fail();
    assign(defaultOf(row));
    return status(1);
}

int Access::set(double x, double y, double z, Visibility visibility) {
    if (call) {
        int component = 0;
        for (double* value : {&x, &y, &z}) {
            const char* name = journalName(component++);
            // An echo row journals the coordinates as outputs although they are inputs here. The
            // components 0, 1 and 2 get the same names as in the getter.
            row.odd == Odd::echo ? call.out(name, *value) : call.in(name, *value);
        }
        journalVisibility(visibility);
    }
    if (!(_verb == Verb::add ? openNext() : open())) return status(_answer);
    return status(table().setKeyValue(key(), x, y, z, {visibility.value_or(Visible), row.flags}));
}

// Widths

int Access::getWidth(VorString& name) { return getText(name, "namedWidth", ".name"); }

int Access::getWidth(VorWidthMeasurementType unit, double& width) {
    const auto journal = [&] {
        call.in("measurementType", unit);
        call.out("width", width);
    };
    if (!openGetter([&] { width = 0; }, journal)) return status(_answer);
    return table().getWidth(key(), unit, width) ? status(1) : fail();
}

// An item's index is checked before the value; a missing table only after it.
bool Access::openForWidth(bool isGood, const Message& refusal) {
    // With indices, a bad value still opens the access first, so a wrong index is what gets
    // reported. Without them, a width of 0 is refused and nothing is opened.
    if ((isGood || _numIndices > 0) && !open()) return false;
    if (!isGood) say(refusal);
    return isGood;
}

int Access::setWidth(const VorString& name, Visibility visibility) {
    if (call) {
        call.in("namedWidth", name);
        journalVisibility(visibility);
    }
    if (!openForWidth(!core(name).empty(), row.width.noName)) return status(0);
    return status(table().setKeyValue(key(".name"), name, visibility.value_or(Visible)));
}

int Access::setWidth(VorWidthMeasurementType unit, double width, Visibility visibility) {
    if (call) {
        call.in("measurementType", unit);
        call.in("width", width);
        if (row.odd != Odd::noVisibility) journalVisibility(visibility);
    }
    // Has to be set before the open and before key() is asked for, so that both work with the tail
    // for measured widths.
    if (row.width.measuredTail) _tail = row.width.measuredTail;
    if (!openForWidth(width > 0, row.width.notPositive)) return status(0);
    return status(table().setWidth(key(), unit, width, visibility.value_or(Visible)));
}

int Access::unsetWidth() { return status(open() ? table().unsetWidth(key()) : _answer); }

// Flags and the markers of items

int Access::addFlag(VorPMIPropertyVisibility visibility) {
    if (call) {
        journalVisibility(visibility);
        // For such a row the indices are journalled here, after the visibility.
        if (row.odd == Odd::visibilityFirst) journalIndices();
    }
    // A flag is a key with an empty text. Its presence is the whole information, which is why
    // getFlag throws the text away.
    return status(open() && table().setProperty(key(), {}, visibility));
}

int Access::getFlag() {
    if (!open()) return status(0);
    VorString ignored;
    return table().getKeyValue(key(), ignored) ? status(1) : fail();
}

// The hidden, empty property marks the new item as existing before it has any values.
int Access::appendItem() { return status(openNext() && table().setProperty(key(), {}, Hidden)); }

template <class T> int Access::countAs(T& number) {
    // The 0 is what the caller keeps if the open fails after start has run.
    if (!openGetter([&] { number = 0; }, [&] { journalOutput(number); })) return status(_answer);
    number = T(numItems());
    return status(1);
}

int Access::count(int& number) { return countAs(number); }
int Access::count(unsigned& number) { return countAs(number); }

} // namespace quill::pmi
