/*
 * Keeps visuals in two forms, a text property and the objects parsed from it, and makes one from
 * the other when it is needed. _ensureCAE parses the text, and _getProperty writes a new one when
 * isTextCurrent finds the old one behind the objects. The public methods work on _visuals alone
 * and don't parse, so they fail or report nothing while it is empty. Legends stand in a list for
 * their order and in held for the test for duplicates, and both must change together.
 */
#include <quill/cae/visuals/_VorCae.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>

using namespace quill;

namespace {

// Lets the const getters share one way to the state. The cast holds only for objects that really
// are a _VorCae, as those of createCAE are.
_VorCae& own(const VorCae* cae) { return const_cast<_VorCae&>(*static_cast<const _VorCae*>(cae)); }

/// -1 when it isn't there. It is looked for from both ends, where hosts remove most.
int placeOf(const VorCaeLegend* legend, const CaeVisuals& visuals) {
    // Of five legends the places 0, 4, 1, 3 and 2 are tried in turn. In the middle both ends meet
    // on the same place, hence the <=.
    for (int first = 0, last = countOf(visuals.legends) - 1; first <= last; ++first, --last) {
        if (entityAt(visuals.legends, first) == legend) return first;
        if (entityAt(visuals.legends, last) == legend) return last;
    }
    return -1;
}

} // namespace

VorCae* VorEntityFactory::createCAE() {
    Call call(className, "createCAE");
    return created<VorCae>(call, new _VorCae);
}

// Needs a _text whenever _visuals is empty. A text that can't be read leaves _visuals empty, so
// the next call parses it again.
bool _VorCae::_ensureCAE() {
    if (!_visuals) {
        _visuals = readCaeXml(_text->value().utf8());
        // Taken after the parsing, so that no time stamped during it looks like a later change.
        _textAt = _VorCaeVisual::now();
    }
    return _visuals.has_value();
}

// Hosts change a colour bar or legend directly, without a word to this object, so the times of the
// visuals are compared with that of the text. A text that hasn't been parsed is current, as
// nothing can have changed; without a text the answer is false.
bool _VorCae::isTextCurrent() const {
    if (!_text || !_visuals) return bool(_text);
    const auto isOlder = [this](const _VorCaeVisual* visual) {
        return !visual || visual->changedAt() <= _textAt;
    };
    const _VorCaeColorbar* bar = _visuals->colorbar;
    return isOlder(bar) && (!bar || isOlder(bar->legend)) && std::ranges::all_of(_visuals->legends, isOlder);
}

// Needs a text or visuals to write one from. A new atom is made rather than the old one altered,
// so whoever still shares the old one keeps its text.
Jt::SharedPtr<JtStringPropAtom> _VorCae::_getProperty() {
    if (!isTextCurrent()) {
        _text = Jt::make<JtStringPropAtom>(JtString(std::string_view(writeCaeXml(*_visuals))));
        _textAt = _VorCaeVisual::now();
    }
    return _text;
}

int VorCae::getColorbar(VorCaeColorbar*& colorbar) const {
    Call call(this, className, "getColorbar");
    if (call) call.out("colorbar", colorbar);
    const auto& visuals = own(this)._visuals;
    colorbar = visuals ? visuals->colorbar.get() : nullptr;
    // A missing colour bar is no failure: the pointer is null and the status good.
    return call.status(visuals.has_value());
}

int VorCae::setColorbar(VorCaeColorbar* colorbar) {
    Call call(this, className, "setColorbar");
    if (call) call.in("colorbar", colorbar);
    auto& visuals = own(this)._visuals;
    // Setting the same colour bar again succeeds without counting as a change. Null takes the
    // colour bar away.
    if (!visuals || visuals->colorbar == colorbar) return call.status(visuals.has_value());
    visuals->colorbar = static_cast<_VorCaeColorbar*>(colorbar);
    return call.status(own(this).changed());
}

int VorCae::hasColorbar() const {
    const auto& visuals = own(this)._visuals;
    return Call(this, className, "hasColorbar").result(int(visuals && visuals->colorbar));
}

int VorCae::getNumLegends(int& c) const {
    Call call(this, className, "getNumLegends");
    if (call) call.out("c", c);
    const auto& visuals = own(this)._visuals;
    c = visuals ? countOf(visuals->legends) : 0;
    return call.status(visuals.has_value());
}

int VorCae::getLegend(VorCaeLegend*& legend, int i) const {
    Call call(this, className, "getLegend");
    if (call) call.out("legend", legend), call.in("i", i);
    const auto& visuals = own(this)._visuals;
    legend = visuals ? entityAt(visuals->legends, i) : nullptr;
    return call.status(legend != nullptr);
}

int VorCae::appendLegend(VorCaeLegend* legend) {
    Call call(this, className, "appendLegend");
    if (call) call.in("legend", legend);
    const auto& visuals = own(this)._visuals;
    return call.status(visuals && insertLegend(legend, countOf(visuals->legends)));
}

// The place may equal the number of legends, which appends: with two legends 0, 1 and 2 are valid.
// A legend can stand in the list only once.
int VorCae::insertLegend(VorCaeLegend* legend, int i) {
    Call call(this, className, "insertLegend");
    if (call) call.in("legend", legend), call.in("i", i);
    auto& visuals = own(this)._visuals;
    // The insertion into held comes last, so that a call refused for its index leaves no trace
    // there.
    if (!visuals || !legend || i < 0 || i > countOf(visuals->legends) || !visuals->held.insert(legend).second)
        return call.status(0);
    visuals->legends.emplace(visuals->legends.begin() + i, static_cast<_VorCaeLegend*>(legend));
    return call.status(own(this).changed());
}

int VorCae::removeLegend(int start, int c) {
    Call call(this, className, "removeLegend");
    if (call) call.in("start", start), call.in("c", c);
    auto& visuals = own(this)._visuals;
    if (!visuals || !hasIndex(visuals->legends, start)) return call.status(0);
    // Limits c to what is left, and a negative c means all of it. With five legends, start 3 and c
    // 10, rest is 2 and the places 3 and 4 go.
    const int rest = countOf(visuals->legends) - start;
    const auto first = visuals->legends.begin() + start, last = first + (c < 0 ? rest : std::min(c, rest));
    // Has to run before the erase below, which invalidates both iterators.
    std::for_each(first, last, [&](const auto& legend) { visuals->held.erase(legend); });
    visuals->legends.erase(first, last);
    return call.status(own(this).changed());
}

int VorCae::removeLegend(VorCaeLegend* legend) {
    Call call(this, className, "removeLegend");
    if (call) call.in("legend", legend);
    const auto& visuals = own(this)._visuals;
    // A legend that isn't there gives the place -1, which the other overload refuses.
    return call.status(visuals && removeLegend(placeOf(legend, *visuals), 1));
}

int VorCae::clearLegends() {
    Call call(this, className, "clearLegends");
    // An empty list is tested apart, since removeLegend(0, -1) fails when there is no index 0.
    return call.status(own(this)._visuals && (!hasLegends() || removeLegend(0, -1)));
}

int VorCae::hasLegends() const {
    const auto& visuals = own(this)._visuals;
    return Call(this, className, "hasLegends").result(int(visuals && !visuals->legends.empty()));
}
