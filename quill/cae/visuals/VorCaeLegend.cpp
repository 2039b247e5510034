/*
 * Lets hosts edit a legend as a list of lines, each a text with its own colour. Both ways of
 * adding go through insert, which holds the rules: no empty text, no invalid colour and an index
 * from 0 to the number of lines. The other methods look up a line with entryIn and deal with null
 * when there is none. Colours are kept per line here; only the text form merges neighbours of
 * equal colour.
 */
#include <quill/cae/visuals/_VorCaeVisual.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/journal/Give.h>

using namespace quill;

namespace {

using LegendEntry = _VorCaeLegend::Entry;

// Serves const and other methods alike, on the condition that the legend is a _VorCaeLegend, as
// createCAELegend makes it.
_VorCaeLegend& own(const VorCaeLegend* legend) {
    return const_cast<_VorCaeLegend&>(*static_cast<const _VorCaeLegend*>(legend));
}

/// Names the index as an input of the call. Null when there is no such line.
LegendEntry* entryIn(Call& call, const VorCaeLegend* legend, int i) {
    if (call) call.in("i", i);
    return itemAt(own(legend).entries, i);
}

// Everything is checked before the list is touched, so a refused line changes nothing. An index
// equal to the number of lines appends: with three lines, 3 is valid and 4 is not.
bool insert(_VorCaeLegend& legend, int i, const VorString& text, const VorCaeColor& color) {
    if (text.isEmpty() || i < 0 || i > countOf(legend.entries) || !color.isValid()) return false;
    legend.entries.insert(legend.entries.begin() + i, {color, text});
    return legend.changed();
}

} // namespace

VorCaeLegend* VorEntityFactory::createCAELegend() {
    Call call(className, "createCAELegend");
    return created<VorCaeLegend>(call, new _VorCaeLegend);
}

int VorCaeLegend::getNumStrings(int& c) const {
    return give(Call(this, className, "getNumStrings"), "c", c, countOf(own(this).entries));
}

int VorCaeLegend::appendString(const VorString& str, float r, float g, float b) {
    Call call(this, className, "appendString");
    if (call) call.in("str", str);
    // The number of lines serves as the index, so only the text or the colour can make this fail.
    return call.status(insert(own(this), countOf(own(this).entries), str, colorIn(call, r, g, b)));
}

int VorCaeLegend::insertString(int i, const VorString& str, float r, float g, float b) {
    Call call(this, className, "insertString");
    if (call) call.in("i", i), call.in("str", str);
    return call.status(insert(own(this), i, str, colorIn(call, r, g, b)));
}

int VorCaeLegend::removeString(int start, int c) {
    Call call(this, className, "removeString");
    if (call) call.in("start", start), call.in("c", c);
    // Lines behind the removed ones take lower indexes, so an index that a host kept may then mean
    // another line.
    return call.status(own(this).changed(removeAt(own(this).entries, start, c)));
}

int VorCaeLegend::setString(int i, const VorString& str) {
    Call call(this, className, "setString");
    LegendEntry* entry = entryIn(call, this, i);
    if (call) call.in("str", str);
    // An empty text is refused as in insert, so this can't be used to blank a line; removeString
    // takes it out.
    return call.status(entry && !str.isEmpty() && own(this).store(entry->text, str));
}

VorString VorCaeLegend::getString(int i) const {
    Call call(this, className, "getString");
    const LegendEntry* entry = entryIn(call, this, i);
    // Empty means that there is no such line, since the adding and setting methods let no empty
    // text in.
    return call.result(entry ? entry->text : VorString());
}

int VorCaeLegend::setColor(int i, float r, float g, float b) {
    Call call(this, className, "setColor");
    LegendEntry* entry = entryIn(call, this, i);
    // Changes this line alone, even if its neighbours were read from the text under the same
    // Color.
    return call.status(own(this).storeColor(entry ? &entry->color : nullptr, colorIn(call, r, g, b)));
}

int VorCaeLegend::getColor(int i, float& r, float& g, float& b) const {
    Call call(this, className, "getColor");
    const LegendEntry* entry = entryIn(call, this, i);
    return colorOut(call, entry ? &entry->color : nullptr, r, g, b);
}
