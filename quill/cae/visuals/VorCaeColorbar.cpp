/*
 * Lets hosts build and query a colour bar: its legend, type and display, and a list of levels that
 * each have a value, a colour and sublevels. Each method names its arguments to a Call, finds the
 * level or sublevel by index and finishes with a status. Levels stay in the order in which they
 * were added and are sorted only in the text, so indexes may differ after writing and reading:
 * after adding 5 and then 1, index 0 is 5, but 1 once it is read back. Changes pass through
 * changed(), store() or storeColor(), by which the owner can tell that its text is out of date.
 */
#include <quill/cae/visuals/_VorCaeVisual.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/journal/Give.h>

#include <cmath>

using namespace quill;

namespace {

using Level = _VorCaeColorbar::Level;

// The getters are const but share this access with the setters, so a getter has to leave the
// result unchanged itself.
_VorCaeColorbar& own(const VorCaeColorbar* bar) {
    return const_cast<_VorCaeColorbar&>(*static_cast<const _VorCaeColorbar*>(bar));
}

/// Names the index as an input of the call. Null when there is no such level.
Level* levelIn(Call& call, const VorCaeColorbar* bar, int level) {
    if (call) call.in("level", level);
    return entityAt(own(bar).levels, level);
}

// Both indexes are named even when the level is missing. The pointer leads into the level's own
// list, so use it before sublevels are added or removed.
VorCaeColor* subLevelIn(Call& call, const VorCaeColorbar* bar, int level, int sublevel) {
    Level* found = levelIn(call, bar, level);
    if (call) call.in("sublevel", sublevel);
    return found ? itemAt(found->subLevels, sublevel) : nullptr;
}

} // namespace

VorCaeColorbar* VorEntityFactory::createCAEColorbar() {
    Call call(className, "createCAEColorbar");
    return created<VorCaeColorbar>(call, new _VorCaeColorbar);
}

int VorCaeColorbar::setLegend(VorCaeLegend* legend) {
    Call call(this, className, "setLegend");
    if (call) call.in("legend", legend);
    // The same legend again leaves the field alone, and the call still returns 1. Null takes the
    // legend away.
    if (own(this).changed(own(this).legend != legend)) own(this).legend = static_cast<_VorCaeLegend*>(legend);
    return call.status(1);
}

int VorCaeColorbar::getLegend(VorCaeLegend*& legend) const {
    return give(Call(this, className, "getLegend"), "legend", legend, own(this).legend.get());
}

int VorCaeColorbar::hasLegend() const {
    return Call(this, className, "hasLegend").result(int(own(this).legend != nullptr));
}

int VorCaeColorbar::setType(VorCaeColorbarType type) {
    Call call(this, className, "setType");
    if (call) call.in("type", type);
    // The word table is also the range check: a type without a word couldn't be told in the text.
    return call.status(wordOf(colorbarTypes, type) && own(this).store(own(this).type, type));
}

int VorCaeColorbar::getType(VorCaeColorbarType& type) const {
    return give(Call(this, className, "getType"), "type", type, own(this).type);
}

int VorCaeColorbar::setDisplay(VorCaeColorbarDisplay display) {
    Call call(this, className, "setDisplay");
    if (call) call.in("display", display);
    // NONE is allowed by a test of its own and doesn't depend on having a word among the sides.
    const bool known = display == VorCAE_COLORBAR_NONE || wordOf(colorbarSides, display);
    return call.status(known && own(this).store(own(this).display, display));
}

int VorCaeColorbar::getDisplay(VorCaeColorbarDisplay& display) const {
    return give(Call(this, className, "getDisplay"), "display", display, own(this).display);
}

int VorCaeColorbar::getNumLevels(int& c) const {
    return give(Call(this, className, "getNumLevels"), "c", c, countOf(own(this).levels));
}

// Fails for an invalid colour or a value that is already there. The new level goes to the end,
// whatever its value, so earlier indexes stay.
int VorCaeColorbar::addLevel(double val, float r, float g, float b) {
    Call call(this, className, "addLevel");
    if (call) call.in("val", val);
    const VorCaeColor color = colorIn(call, r, g, b);
    auto& levels = own(this).levels;
    // NaN is exempt from the search, so several levels without a usable number may stand side by
    // side.
    const bool isThere = !std::isnan(val) && levels.contains(_VorCaeColorbar::ByValue::keyOf(val));
    if (!color.isValid() || isThere) return call.status(0);
    levels.push_back(std::make_unique<Level>(Level{val, color, {}}));
    return call.status(own(this).changed());
}

// The levels behind the removed ones move up: after removing level 1 of three, the former level 2
// answers to index 1.
int VorCaeColorbar::removeLevel(int start, int c) {
    Call call(this, className, "removeLevel");
    if (call) call.in("start", start), call.in("c", c);
    return call.status(own(this).changed(removeAt(own(this).levels, start, c)));
}

int VorCaeColorbar::getLevelValue(int level, double& val) const {
    Call call(this, className, "getLevelValue");
    const Level* found = levelIn(call, this, level);
    if (call) call.out("val", val);
    // Without such a level val keeps what the host had in it, and only the status tells.
    if (found) val = found->value;
    return call.status(found != nullptr);
}

int VorCaeColorbar::setLevelColor(int level, float r, float g, float b) {
    Call call(this, className, "setLevelColor");
    Level* found = levelIn(call, this, level);
    // A missing level goes on as null instead of returning early, so the colour is named to the
    // call in either case.
    return call.status(own(this).storeColor(found ? &found->color : nullptr, colorIn(call, r, g, b)));
}

int VorCaeColorbar::getLevelColor(int level, float& r, float& g, float& b) const {
    Call call(this, className, "getLevelColor");
    const Level* found = levelIn(call, this, level);
    return colorOut(call, found ? &found->color : nullptr, r, g, b);
}

int VorCaeColorbar::getNumSubLevels(int level, int& c) const {
    Call call(this, className, "getNumSubLevels");
    const Level* found = levelIn(call, this, level);
    if (call) call.out("c", c);
    // A level without sublevels gives 0 and succeeds; a missing level leaves c alone and fails.
    if (found) c = countOf(found->subLevels);
    return call.status(found != nullptr);
}

// Equal colours may repeat, unlike the values of levels. The index that a sublevel gets here
// becomes its id in the text.
int VorCaeColorbar::addSubLevel(int level, float r, float g, float b) {
    Call call(this, className, "addSubLevel");
    Level* found = levelIn(call, this, level);
    const VorCaeColor color = colorIn(call, r, g, b);
    if (!found || !color.isValid()) return call.status(0);
    found->subLevels.push_back(color);
    return call.status(own(this).changed());
}

int VorCaeColorbar::removeSubLevel(int level, int start, int c) {
    Call call(this, className, "removeSubLevel");
    Level* found = levelIn(call, this, level);
    if (call) call.in("start", start), call.in("c", c);
    // The test of found comes first, because a missing level has no list to remove from.
    return call.status(own(this).changed(found && removeAt(found->subLevels, start, c)));
}

int VorCaeColorbar::setSubLevelColor(int level, int sublevel, float r, float g, float b) {
    Call call(this, className, "setSubLevelColor");
    VorCaeColor* found = subLevelIn(call, this, level, sublevel);
    return call.status(own(this).storeColor(found, colorIn(call, r, g, b)));
}

int VorCaeColorbar::getSubLevelColor(int level, int sublevel, float& r, float& g, float& b) const {
    Call call(this, className, "getSubLevelColor");
    // subLevelIn runs before the body of colorOut, so the indexes are named as inputs before r, g
    // and b are named as outputs.
    return colorOut(call, subLevelIn(call, this, level, sublevel), r, g, b);
}
