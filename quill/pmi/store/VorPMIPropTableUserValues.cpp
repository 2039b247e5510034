/*
 * Turns typed values into the texts of the property table and back. Setters format the value and
 * hand it to setProperty, or to setReference if it points to another entity; getters look up the
 * text, parse it and return 1 or 0. What a failed read leaves in the output differs by type, so
 * callers should go by the result. References also keep the nodes of their target beside the text.
 */
#include <quill/core/Message.h>
#include <quill/core/VorDebug.h>
#include <quill/core/text/Numbers.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/store/Association.h>
#include <quill/pmi/store/PathAtom.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/store/_VorPMIPropTableUser.h>

#include <algorithm>
#include <climits>
#include <tuple>

using namespace quill;
using namespace quill::pmi;
using Table = _VorPMIPropTableUser;

namespace {

// Viewers expect commas in the planes of sections.
bool isClipKey(const JtString& key) {
    static const JtString position = "CLIP_POSITION", normal = "CLIP_NORMAL";
    const auto is = [&](const JtString& list) {
        int open = 0;
        return beginsWith(key, list) &&
               (key.size() == list.size() || (lastIndex(key, open) >= 0 && open == list.size()));
    };
    return is(position) || is(normal);
}

bool writesDefaults() { return !_VorDebug::testOption(_VorDebug::VorPMI_WRITE_DEFAULT_VALUES, 0); }

} // namespace

const JtString* Table::textToRead(const JtString& key) const {
    const JtString* text = lookup(key);
    if (!text) post(VorInfo::VorDEBUG, "getKeyValue function failed\n");
    return text;
}

int Table::getKeyValue(const JtString& key, int& value) const {
    const JtString* text = textToRead(key);
    std::int64_t wide = 0;
    // Parsing in 64 bits lets large numbers be clamped: "3000000000" is read as 2147483647. Text
    // that is no number gives 0 and still counts as found, while a missing key leaves the value
    // alone.
    if (text) value = parseInt64(*text, wide) ? int(std::clamp<std::int64_t>(wide, INT_MIN, INT_MAX)) : 0;
    return text != nullptr;
}

int Table::getKeyValue(const JtString& key, unsigned& value) const {
    const JtString* text = textToRead(key);
    // Here the value is cleared first, and text that can't be parsed counts as a failure, unlike
    // for int.
    value = 0;
    return text && parseUnsigned(*text, value);
}

int Table::getKeyValue(const JtString& key, double& value) const {
    const JtString* text = textToRead(key);
    return text && parseDouble(*text, value);
}

int Table::getKeyValue(const JtString& key, double& x, double& y, double& z) const {
    const JtString* text = textToRead(key);
    double v[3] = {};
    // Spaces are tried first and commas second, so both spellings are read. Clip keys are only
    // read with commas, as they are written. A missing key gives three zeros.
    const bool ok = text && ((!isClipKey(key) && parseDoubles(*text, ' ', v)) || parseDoubles(*text, ',', v));
    std::tie(x, y, z) = std::tie(v[0], v[1], v[2]);
    return ok;
}

int Table::getKeyValue(const JtString& key, double& a, double& b, double& c, double& d) const {
    const JtString* text = textToRead(key);
    double v[4] = {};
    const bool ok = text && parseDoubles(*text, ' ', v);
    std::tie(a, b, c, d) = std::tie(v[0], v[1], v[2], v[3]);
    return ok;
}

int Table::getKeyValue(const JtString& key, VorString& value) const {
    const JtString* text = textToRead(key);
    value = text ? toVorString(*text) : VorString();
    return text != nullptr;
}

int Table::getKeyValue(const JtString& key, int& id, int& type, VorString& path, int& extra) const {
    const JtString* text = lookup(key);
    // An empty text is a reference to nothing: it succeeds and leaves the outputs as they were. A
    // missing key posts no message here.
    return text && (text->empty() || parseReferenceText(*text, id, type, path, extra));
}

int Table::getKeyValue(const JtString& key, End& to) const {
    int id = 0, type = 0, extra = -1;
    VorString path;
    const PMIPropAtom* const value = lookupAtom(key);
    if (!value || !(value->text().empty() || parseReferenceText(value->text(), id, type, path, extra)))
        return 0;
    // The text gives the first answer, and the nodes kept in the atom can then improve on it.
    to = End(id, type, core(path));
    if (const PathAtom* atom = PathAtom::cast(value)) {
        VorUnitHierarchy* const start = startOfPaths();
        const _VorReference nodes = start ? pathFrom(*start, atom->nodes()) : atom->nodes();
        // Only the node part is replaced, and only if the nodes still lead to an end. The id and
        // type from the text remain.
        if (endOf(nodes)) static_cast<_VorReference&>(to) = nodes;
    }
    return 1;
}

int Table::getWidth(const JtString& key, int unit, double& value) const {
    const JtString* text = textToRead(widthKey(key, unit));
    value = 0.0;
    // An empty width text counts as found, with the value 0.
    return text && (text->empty() || parseDouble(*text, value));
}

int Table::setKeyValue(const JtString& key, int value, Marks marks) {
    return setProperty(key, formatInt(value), marks);
}

int Table::setKeyValue(const JtString& key, unsigned value, Marks marks) {
    return setKeyValue(key, int(value), marks);
}

int Table::setKeyValue(const JtString& key, double value, Marks marks) {
    return setProperty(key, formatDouble(value), marks);
}

int Table::setKeyValue(const JtString& key, double x, double y, double z, Marks marks) {
    // The separator has to agree with what the getter accepts for the same key: "1,2,3" for clip
    // keys, "1 2 3" for others.
    return setProperty(key, formatVec3(x, y, z, isClipKey(key) ? ',' : ' '), marks);
}

int Table::setKeyValue(const JtString& key, double a, double b, double c, double d, Marks marks) {
    return setProperty(key, formatVec4(a, b, c, d), marks);
}

int Table::setKeyValue(const JtString& key, const VorString& value, Marks marks) {
    return setProperty(key, core(value), marks);
}

int Table::setKeyValue(const JtString& key, int id, int type, const VorString& path, int extra, Marks marks) {
    // Text and end are built from the same values, so that they name the same target.
    return setReference(key, formatReferenceText(id, type, core(path), extra), End(id, type, core(path)),
                        marks);
}

int Table::setKeyValue(const JtString& key, const End& to, Marks marks) {
    return setReference(key, formatReferenceText(to.id(), to.type(), to.path(), -1), to, marks);
}

int Table::setReference(const JtString& key, const JtString& text, End to, Marks marks) {
    const Atom value = Jt::make<PMIPropAtom>(text, marks.hidden, marks.flags);
    if (VorUnitHierarchy* start = startOfPaths()) {
        // The end is a copy because find may change it. It must come first, so that both
        // noteReference and the stored atom get the end as find leaves it. Without a start of
        // paths, the end is kept as the caller gave it.
        find(to, *start, Reach::below);
        noteReference(*start, to);
    }
    putAtoms(key, PathAtom::follow(value, to));
    return 1;
}

int Table::setWidth(const JtString& key, int unit, double value, Marks marks) {
    return setKeyValue(widthKey(key, unit), value, marks);
}

int Table::setKeyValueDefault(const JtString& key, int value, int standard, Marks marks) {
    // Unsetting does more than skip the write: an earlier value under this key would otherwise
    // stay and be read instead of the standard.
    return value == standard && !writesDefaults() ? unsetKeyValue(key) : setKeyValue(key, value, marks);
}

int Table::setKeyValueDefault(const JtString& key, double value, double standard, Marks marks) {
    // The comparison is exact, so 0.1 + 0.2 is not taken for a standard of 0.3 and is written.
    return value == standard && !writesDefaults() ? unsetKeyValue(key) : setKeyValue(key, value, marks);
}
