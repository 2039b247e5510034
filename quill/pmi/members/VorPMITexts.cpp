/*
 * Defines the members of texts, text formats and text items, and the lists of items that the first
 * two own. Items are added by appendItem, while counting, getting and unsetting go straight to an
 * Access. The second half lets a caller reach an attribute of an item through the text and an
 * index. ItemCall does this: it opens an Access on the text, looks the item up, calls the matching
 * method of VorPMITextItem and turns the result into a status. The FORWARD macros write the get,
 * set and unset methods for each attribute, and methods with other parameters use ItemCall by
 * hand.
 */
#include <quill/core/VorEnvironment.h>
#include <quill/pmi/VorPMIAnnotationOutline.h>
#include <quill/pmi/VorPMIText.h>
#include <quill/pmi/VorPMITextFormat.h>
#include <quill/pmi/VorPMITextItem.h>
#include <quill/pmi/members/SharedRows.h>
#include <quill/pmi/store/_VorPMIMemberImpl.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/members/VorPMIText.inc>
#include <quill/pmi/members/VorPMITextFormat.inc>
#include <quill/pmi/members/VorPMITextItem.inc>

// The lists of items

static int appendItem(Access& access, VorPMITextItem*& item, const VorString& string,
                      VorPMIPropertyVisibility visibility, VorPMIPropertyVisibility marker) {
    // Cleared first, so that the caller gets null if the Access doesn't open.
    item = nullptr;
    if (Call& call = access.call) {
        call.out("item", item);
        call.in("string", string);
        call.in("visibility", visibility);
    }
    if (!access.open()) return access.status(0);
    // The present number of items is the index of the new one, so it goes to the end: with 3 items
    // there, it gets index 3. The marker is a visibility apart from that of the string, and the
    // callers choose it.
    item = static_cast<VorPMITextItem*>(access.holder.member->addChildMember(
        VorEntity::VorPMITEXTITEM, access.row.key, access.numItems(), false, marker));
    // An empty string isn't written and counts as success. If writing the string fails, the item
    // stays in the list and the caller still has the pointer.
    return access.status(string.isEmpty() || item->setString(string, visibility));
}

int VorPMIText::addItem(VorPMITextItem*& item, const VorString& string, VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(add, VorPMIText, Item);
    // The option decides the visibility of the new member alone; the string keeps the one that the
    // caller passed.
    const bool isPlain = VorEnvironment::testOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, 0);
    return appendItem(access, item, string, visibility, isPlain ? Visible : Hidden);
}

int VorPMIText::addItem(const VorString& string) {
    // This form has a call of its own, begun before the other addItem is entered, and drops the
    // pointer to the item.
    Call call(this, className, "addItem");
    if (call) call.in("string", string);
    VorPMITextItem* item = nullptr;
    return call.status(addItem(item, string, Visible));
}

int VorPMIText::numItem(int& number) const { return ACCESS(num, VorPMIText, Item).count(number); }

int VorPMIText::getItem(int index, VorPMITextItem*& item) const {
    return ACCESS(get, VorPMIText, Item, index).getMember(item);
}

int VorPMIText::unsetItem(int index) { return ACCESS(unset, VorPMIText, Item, index).unset(); }

int VorPMITextFormat::addItem(VorPMITextItem*& item, const VorString& string,
                              VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(add, VorPMITextFormat, Item);
    return appendItem(access, item, string, visibility, Hidden);
}

int VorPMITextFormat::numItem(int& number) const { return ACCESS(num, VorPMITextFormat, Item).count(number); }

int VorPMITextFormat::getItem(int index, VorPMITextItem*& item) const {
    return ACCESS(get, VorPMITextFormat, Item, index).getMember(item);
}

int VorPMITextFormat::unsetItem(int index) { return ACCESS(unset, VorPMITextFormat, Item, index).unset(); }

// A text passes calls on to its items.

namespace {

// One forwarded call, made as a temporary or a local for the length of a method. It refers to the
// text and doesn't copy it, so it must not outlive it. Arguments have to be told to call() before
// pass or ask runs, since those two finish with the status.
class ItemCall {
  public:
    ItemCall(const VorPMIText& text, const char* method, int index)
        : _access(text, method, items, {index}), _text(text) {}

    Call& call() { return _access.call; }

    // The parameters of the method and the arguments are deduced apart, so an argument may convert
    // on the way, as when an lvalue is passed for a value. Without an item the method isn't called
    // and the status is that of a failure.
    template <class... Parameter, class... Argument>
    int pass(int (VorPMITextItem::*method)(Parameter...), Argument&&... arguments) {
        VorPMITextItem* item = find();
        return _access.status(item && (item->*method)(arguments...));
    }
    template <class... Parameter, class... Argument>
    int ask(int (VorPMITextItem::*method)(Parameter...) const, Argument&&... arguments) {
        const VorPMITextItem* item = find();
        return _access.status(item && (item->*method)(arguments...));
    }

    // Sets the value to its start before it looks for the item, so a bad index leaves a defined
    // result. Numbers and enums start from the row, other types from T(), which is null for a
    // pointer and empty for a string.
    template <class T> int get(const Property& row, int (VorPMITextItem::*getter)(T&) const, T& value) {
        if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
            value = T(row.start.x);
        else
            value = T();
        if (call()) call().out(nameOf(row), value);
        return ask(getter, value);
    }
    template <class T>
    int set(const Property& row, int (VorPMITextItem::*setter)(Arg<T>, VorPMIPropertyVisibility),
            Arg<T> value, VorPMIPropertyVisibility visibility) {
        if (call()) call().in(nameOf(row), value);
        return pass(setter, value, visibility);
    }

  private:
    // The name under which the value is journalled. By the rows of TEXT_ATTRIBUTES, TextHeight
    // gives "height", and Font, which has no journal name, gives its key "font".
    static const char* nameOf(const Property& row) { return row.journal.of[0] ? row.journal.of[0] : row.key; }
    VorPMITextItem* find() {
        VorPMITextItem* item = nullptr;
        // The result of getItem isn't needed: item stays null unless one was found, and pass and
        // ask test for that.
        if (_access.open()) _text.getItem(_access.index(0), item);
        return item;
    }

    static constexpr Property items = {.owner = "VorPMIText", .stem = "Item", .key = "Item"};
    Access _access;
    const VorPMIText& _text;
};

} // namespace

// With the stem Font this writes getItemFont, setItemFont and unsetItemFont. The explicit T in get
// and set fixes the type of the method pointer, which picks the right overload where
// VorPMITextItem has several, as for TextLineWidth.
#define FORWARD_BY(row, Stem, T, visibility)                                                                 \
    int VorPMIText::getItem##Stem(int index, T& value) const {                                               \
        return ItemCall(*this, "getItem" #Stem, index).get<T>(row, &VorPMITextItem::get##Stem, value);       \
    }                                                                                                        \
    int VorPMIText::setItem##Stem(int index, Arg<T> value) {                                                 \
        return ItemCall(*this, "setItem" #Stem, index)                                                       \
            .set<T>(row, &VorPMITextItem::set##Stem, value, visibility);                                     \
    }                                                                                                        \
    int VorPMIText::unsetItem##Stem(int index) {                                                             \
        return ItemCall(*this, "unsetItem" #Stem, index).pass(&VorPMITextItem::unset##Stem);                 \
    }
// Takes the row of the item's own property, so the names and start values agree with those of
// VorPMITextItem.
#define FORWARD(Stem, T, visibility) FORWARD_BY(rowVorPMITextItem##Stem, Stem, T, visibility)

// The setters made here have no visibility parameter, so the last argument fixes it: Visible for
// the string and the symbol, Hidden for the rest.
FORWARD(String, VorString, Visible)
FORWARD(Format, VorPMIUserValueDataType, Hidden)
FORWARD(Symbol, VorPMITextSymbol, Visible)
FORWARD(Font, VorString, Hidden)
FORWARD(TextHeight, double, Hidden)
FORWARD(TextAspect, double, Hidden)
FORWARD(TextColour, VorString, Hidden)
FORWARD(TextThickness, VorPMITextLineThickness, Hidden)
FORWARD(Bold, int, Hidden)
FORWARD(Italic, int, Hidden)
FORWARD(ItalicAngle, double, Hidden)
FORWARD(Strikethrough, VorPMIStrikethrough, Hidden)
FORWARD(Subscript, VorPMISubscript, Hidden)
FORWARD(Underline, VorPMIUnderline, Hidden)
FORWARD(Justification, VorPMIJustification, Hidden)
FORWARD(Language, VorString, Hidden)
FORWARD(LineFactor, double, Hidden)
FORWARD(SpaceFactor, double, Hidden)
FORWARD_BY(Property{.journal = "namedWidth"}, TextLineWidth, VorString, Hidden)

int VorPMIText::getItemTextLineWidth(int index, VorWidthMeasurementType unit, double& width) const {
    width = 0;
    ItemCall item(*this, "getItemTextLineWidth", index);
    if (Call& call = item.call()) {
        call.in("measurementType", unit);
        call.out("width", width);
    }
    // ask deduces its parameters from the method, which it can't do from an overloaded name, so
    // the pointer is given its full type first.
    int (VorPMITextItem::* const getter)(VorWidthMeasurementType, double&) const =
        &VorPMITextItem::getTextLineWidth;
    return item.ask(getter, unit, width);
}

int VorPMIText::setItemTextLineWidth(int index, VorWidthMeasurementType unit, double width) {
    ItemCall item(*this, "setItemTextLineWidth", index);
    if (Call& call = item.call()) {
        call.in("measurementType", unit);
        call.in("width", width);
    }
    // The typed pointer picks the overload with a unit, for the same reason as in the getter.
    int (VorPMITextItem::* const setter)(VorWidthMeasurementType, double, VorPMIPropertyVisibility) =
        &VorPMITextItem::setTextLineWidth;
    return item.pass(setter, unit, width, Hidden);
}

int VorPMIText::addItemOutline(int index, VorPMIAnnotationOutline*& outline) {
    // pass leaves the pointer alone when there is no item, so it has to be null before.
    outline = nullptr;
    ItemCall item(*this, "addItemOutline", index);
    if (item.call()) item.call().out("outline", outline);
    return item.pass(&VorPMITextItem::addOutline, outline);
}

int VorPMIText::getItemOutline(int index, VorPMIAnnotationOutline*& outline) const {
    return ItemCall(*this, "getItemOutline", index)
        .get({.journal = "outline"}, &VorPMITextItem::getOutline, outline);
}

int VorPMIText::unsetItemOutline(int index) {
    return ItemCall(*this, "unsetItemOutline", index).pass(&VorPMITextItem::unsetOutline);
}
