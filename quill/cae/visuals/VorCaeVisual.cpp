/*
 * Holds what colour bars and legends have in common: the title and the format with its type,
 * coordinates, position, extents and anchor, together with the helpers that pass colours in and
 * out of a call. Setters check their arguments and hand them to _visual.store(), and getters copy
 * the fields out. Position and extents go with a plain format and the anchor with an anchored one,
 * but all are kept side by side, whichever type is set.
 */
#include <quill/cae/visuals/_VorCaeVisual.h>

#include <quill/journal/Give.h>

#include <tuple>

using namespace quill;

// Only names and packs the three numbers. Whether they make a valid colour is left to the caller,
// so even refused values are named to the call.
VorCaeColor quill::colorIn(Call& call, float r, float g, float b) {
    if (call) call.in("r", r), call.in("g", g), call.in("b", b);
    return {{r, g, b}};
}

int quill::colorOut(Call& call, const VorCaeColor* color, float& r, float& g, float& b) {
    if (call) call.out("r", r), call.out("g", g), call.out("b", b);
    // tuple_cat turns the array into a tuple, which the tied references can take over. Without a
    // colour r, g and b stay as they were, and the status is that of a failure.
    if (color) std::tie(r, g, b) = std::tuple_cat(color->rgb);
    return call.status(color != nullptr);
}

int VorCaeVisual::setTitle(const VorString& str) {
    Call call(this, className, "setTitle");
    if (call) call.in("str", str);
    // An empty text removes the title, so that no title attribute is written. getTitle gives an
    // empty text for a visual without one.
    return call.status(_visual.store(_visual.title, str.isEmpty() ? std::nullopt : std::optional(str)));
}

VorString VorCaeVisual::getTitle() const {
    return Call(this, className, "getTitle").result(_visual.title.value_or(VorString()));
}

int VorCaeVisual::setFormat(VorCaeFormat format) {
    Call call(this, className, "setFormat");
    if (call) call.in("format", format);
    // A value that the table has no word for is refused before it is stored, as the text couldn't
    // name it. The type and the coord below follow the same rule.
    return call.status(wordOf(caeFormats, format) && _visual.store(_visual.format, format));
}

int VorCaeVisual::getFormat(VorCaeFormat& format) const {
    return give(Call(this, className, "getFormat"), "format", format, _visual.format);
}

int VorCaeVisual::setFormatType(VorCaeFormatType type) {
    Call call(this, className, "setFormatType");
    if (call) call.in("type", type);
    // The type decides what survives in the text: readFormat takes the anchor for
    // VorCAE_FORMAT_ANCHOR, and position and extents otherwise. Changing it here leaves all those
    // fields alone.
    return call.status(wordOf(caeFormatTypes, type) && _visual.store(_visual.formatType, type));
}

int VorCaeVisual::getFormatType(VorCaeFormatType& type) const {
    return give(Call(this, className, "getFormatType"), "type", type, _visual.formatType);
}

int VorCaeVisual::setFormatCoord(VorCaeFormatCoord coord) {
    Call call(this, className, "setFormatCoord");
    if (call) call.in("coord", coord);
    return call.status(wordOf(caeFormatCoords, coord) && _visual.store(_visual.formatCoord, coord));
}

int VorCaeVisual::getFormatCoord(VorCaeFormatCoord& coord) const {
    return give(Call(this, className, "getFormatCoord"), "coord", coord, _visual.formatCoord);
}

int VorCaeVisual::setFormatPosition(int x, int y) {
    Call call(this, className, "setFormatPosition");
    if (call) call.in("x", x), call.in("y", y);
    // No range is checked, so negative positions are stored too.
    return call.status(_visual.store(_visual.position, {x, y}));
}

int VorCaeVisual::getFormatPosition(int& x, int& y) const {
    Call call(this, className, "getFormatPosition");
    if (call) call.out("x", x), call.out("y", y);
    std::tie(x, y) = std::tuple_cat(_visual.position);
    return call.status(1);
}

int VorCaeVisual::setFormatExtents(int left, int right, int top, int bottom) {
    Call call(this, className, "setFormatExtents");
    if (call) call.in("left", left), call.in("right", right), call.in("top", top), call.in("bottom", bottom);
    // Equal edges are allowed, so 0, 0, 0, 0 passes, but a left of 10 with a right of 5 fails and
    // keeps the old extents. The order left, right, top, bottom is also that of getFormatExtents.
    return call.status(left <= right && top <= bottom &&
                       _visual.store(_visual.extents, {left, right, top, bottom}));
}

int VorCaeVisual::getFormatExtents(int& left, int& right, int& top, int& bottom) const {
    Call call(this, className, "getFormatExtents");
    if (call)
        call.out("left", left), call.out("right", right), call.out("top", top), call.out("bottom", bottom);
    std::tie(left, right, top, bottom) = std::tuple_cat(_visual.extents);
    return call.status(1);
}

int VorCaeVisual::setFormatAnchor(float x, float y, float z) {
    Call call(this, className, "setFormatAnchor");
    if (call) call.in("x", x), call.in("y", y), call.in("z", z);
    // Doesn't turn the format into an anchored one. Until setFormatType does, writeFormat leaves
    // the anchor out of the text.
    return call.status(_visual.store(_visual.anchor, {x, y, z}));
}

int VorCaeVisual::getFormatAnchor(float& x, float& y, float& z) const {
    Call call(this, className, "getFormatAnchor");
    if (call) call.out("x", x), call.out("y", y), call.out("z", z);
    // Gives the stored anchor whatever the type is, so ask getFormatType whether it applies.
    std::tie(x, y, z) = std::tuple_cat(_visual.anchor);
    return call.status(1);
}
