/*
 * Turns the values of the store into properties of nodes or into pairs of key and text, and fills
 * the store from either. writeProperties walks the numbers of Id and lets valueAtom find the atom
 * for each; readProperty goes from key back to number and picks a parser by it.
 * annotationProperties and modelViewProperties make the texts that assignProperty takes apart
 * again. A change of format on one side therefore needs the same change on the other, and the
 * loops and range checks rest on the order of the numbers in Id.
 */
#include <quill/core/Message.h>
#include <quill/core/Words.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/UnitNames.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/tarn/graph/KivPartNode.h>

#include <algorithm>
#include <cmath>
#include <iomanip>

using quill::post;
using Store = _VorCADPropertyStore;

// How the values are written into files, and read back: properties of nodes, pairs of texts of annotations
// and model views.

namespace {

using UnitWord = quill::Word<unsigned>;
// The first word of a unit is the one that is written.
constexpr UnitWord massWords[] = {{1, "micrograms"}, {2, "milligrams"}, {3, "grams"},
                                  {4, "kilograms"},  {5, "ounces"},     {6, "pounds"}};
// Both spellings are read, but only the capitalised ones are written, as they come first for their
// number.
constexpr UnitWord forceWords[] = {{1, "MilliNewton"},  {2, "Newton"}, {3, "PoundForce"},
                                   {1, "milliNewtons"}, {2, "newton"}, {3, "poundforce"}};

// A word that isn't in the table gives 0, which readProperty takes as a failure, so no unit may
// have the number 0.
template <std::size_t n> unsigned unitOf(const UnitWord (&words)[n], const JtString& text) {
    return quill::valueOf(words, text.utf8()).value_or(0);
}

template <class Numbers> JtString numberText(const Numbers& numbers, const char* separator) {
    quill::vorencodingstream text;
    // With 16 significant digits 0.1 is written as 0.1; 17 would give 0.10000000000000001.
    text << std::setprecision(16);
    // Empty before the first number only, so separators stand between numbers and not at the ends:
    // 1, 2, 3 with "," give "1,2,3".
    const char* before = "";
    for (const double number : numbers) {
        text << before << number;
        before = separator;
    }
    return JtString(text.str());
}

JtString numberText(double number) { return numberText(std::array{number}, ""); }

std::vector<JtString> pieces(const JtString& text, const char* separator) {
    std::vector<JtString> all;
    quill::splitString(text, separator, all);
    // Empty pieces are dropped, so doubled blanks or a ";" at the end don't count as values: "1  2
    // 3" has three pieces.
    std::erase_if(all, [](const JtString& piece) { return piece.empty(); });
    return all;
}

// The numbers of a text that holds nothing else; false as soon as one piece is no number.
bool readNumbers(const JtString& text, const char* separator, std::vector<double>& numbers) {
    // Cleared first, so that a caller can use the same vector for one text after another. After a
    // failure it holds the numbers before the bad piece; an empty text succeeds with none.
    numbers.clear();
    for (const JtString& piece : pieces(text, separator)) {
        double number = 0;
        if (!quill::parseDouble(piece, number)) return false;
        numbers.push_back(number);
    }
    return true;
}

bool readThree(const JtString& text, const char* separator, std::vector<double>& numbers) {
    return readNumbers(text, separator, numbers) && numbers.size() == 3;
}

Jt::SharedPtr<JtPropAtom> textAtom(const JtString& text) {
    // Null stands for "nothing to write": writeProperty then leaves the node alone.
    return text.empty() ? nullptr : Jt::make<JtStringPropAtom>(text);
}

// A whole number, stored as such or as text.
bool readInteger(const JtPropAtom& atom, int& value) {
    // The comma operator stores the value and then answers true, also when the number is 0.
    if (const auto* number = Jt::as<JtInt32PropAtom>(&atom)) return value = number->value(), true;
    const auto* text = Jt::as<JtStringPropAtom>(&atom);
    return text && !text->value().empty() && quill::parseInt(text->value(), value);
}

// A number that an older writer stored in the wrong kind of atom is taken, with a warning.
bool readDouble(const JtPropAtom& atom, const JtString& key, VorHierarchy& node, double& value) {
    // Text is the regular form and gives no warning; only the two numeric atoms below do.
    if (const auto* text = Jt::as<JtStringPropAtom>(&atom))
        return !text->value().empty() && quill::parseDouble(text->value(), value);
    const char* kind = "int";
    if (const auto* number = Jt::as<JtInt32PropAtom>(&atom)) {
        value = number->value();
    } else if (const auto* real = Jt::as<JtFloat32PropAtom>(&atom)) {
        value = real->value();
        kind = "float";
    } else {
        return false;
    }
    // Asked first, so that id and name of the node are fetched only for a message that will be
    // shown.
    if (!VorInfo::isFiltered(VorInfo::VorWARN)) {
        int id = 0;
        node.getId(id);
        post(VorInfo::VorWARN, "VorCADImporter::import\nFound '", kind, "' value in ", key,
             " property on node (\"", node.name(), "\", ", id, ")\n", "Converting to 'double'.\n");
    }
    return true;
}

// Takes away both forms of a key, with and without "::", so that a node that had the one doesn't
// end up with both.
void removeKey(KivMetaDataNode& node, const JtString& key) {
    node.removeProp(key);
    node.removeProp(key + "::");
}

} // namespace

// Nodes

void Store::writeProperties(KivMetaDataNode& node) const {
    // Everything up to the moment of inertia goes without a version. The numbers from 18 on wait
    // for writeVersion below, and so does the centroid, whose number 58 lies outside the second
    // loop.
    for (unsigned id = massUnits; id <= momentOfInertia; ++id) writeProperty(id, node);
    if (!writeVersion(node)) return; // counts mean nothing without their version
    for (unsigned id = firstCount; id <= childInstanceCount; ++id) writeProperty(id, node);
    writeProperty(notionalSolidCentroid, node);
}

// A value that the store doesn't have leaves a property of that key in the node as it was; one
// that it has replaces it.
void Store::writeProperty(unsigned id, KivMetaDataNode& node) const {
    const Jt::SharedPtr<JtPropAtom> value = valueAtom(id);
    if (!value) return;
    bool suffix = false;
    const JtString& key = propertyKey(id, suffix);
    removeKey(node, key);
    node.addProp(Jt::make<JtStringPropAtom>(suffix ? key + "::" : key), value);
}

// Units and inertia have fields of their own and are asked for by number. For the rest, the first
// table that knows the number decides, and texts come last.
Jt::SharedPtr<JtPropAtom> Store::valueAtom(unsigned id) const {
    if (id == massUnits) return textAtom(quill::wordOf(massWords, unsigned(_massUnits)));
    if (id == forceUnits) return textAtom(quill::wordOf(forceWords, unsigned(_forceUnits)));
    // Anything but six components means that no inertia is set.
    if (id == momentOfInertia) return _inertia.size() == 6 ? textAtom(numberText(_inertia, " ")) : nullptr;
    if (const double* number = _doubles.find(id)) return textAtom(numberText(*number));
    if (const Point* point = _points.find(id)) return textAtom(numberText(*point, " "));
    // Counts are the only values stored as whole numbers; all others become text.
    if (const unsigned* count = _counts.find(id)) return Jt::make<JtInt32PropAtom>(int(*count));
    return textAtom(getString(id));
}

// Older readers know the first key only, and versions up to 3.
bool Store::writeVersion(KivMetaDataNode& node) const {
    int major = 0, minor = 0;
    if (!getValidationVersion(major, minor)) return false;
    bool suffix = false;
    const JtString &older = propertyKey(versionMajor, suffix), &newer = propertyKey(versionMinor, suffix);
    // Both keys go first, since not both need be written again: a node that changes from 3.1 to
    // 4.0 must lose its older key.
    removeKey(node, older);
    removeKey(node, newer);
    const std::string text = std::to_string(major);
    if (major <= 3)
        node.addProp(Jt::make<JtStringPropAtom>(older), Jt::make<JtStringPropAtom>(JtString(text)));
    if (major >= 4 || (major == 3 && minor >= 1))
        node.addProp(Jt::make<JtStringPropAtom>(newer),
                     Jt::make<JtStringPropAtom>(JtString(text + "." + std::to_string(minor))));
    return true;
}

// Takes "3.1" as 3 and 1, and "4" or a whole number as a major version with minor 0. More than two
// pieces, or one that is no number, are refused before anything is set.
bool Store::readVersion(const JtPropAtom& value) {
    int major = 0, minor = 0;
    if (const auto* text = Jt::as<JtStringPropAtom>(&value)) {
        const std::vector<JtString> numbers = pieces(text->value(), ".");
        if (numbers.empty() || numbers.size() > 2 || !quill::parseInt(numbers[0], major) ||
            (numbers.size() == 2 && !quill::parseInt(numbers[1], minor)))
            return false;
    } else if (!readInteger(value, major)) {
        return false;
    }
    return setValidationVersion(major, minor);
}

// Versions and counts come first, because they may be stored as whole numbers, while most cases of
// the switch need a text atom. An unknown key has number 0 and ends in the default case with
// false.
bool Store::readProperty(const JtString& key, const JtPropAtom* value, VorHierarchy& node) {
    if (!value) return false;
    const unsigned id = propertyId(key);
    if (id == versionMinor) return readVersion(*value);
    if (id == versionMajor) {
        int major = 0;
        if (_counts.find(versionMajor)) return true; // the newer key has said it already
        return readInteger(*value, major) && setValidationVersion(major, 0);
    }
    if (id >= firstCount && id <= childInstanceCount) {
        int count = 0;
        return readInteger(*value, count) && setCount(id, unsigned(count));
    }
    const auto* atom = Jt::as<JtStringPropAtom>(value);
    std::vector<double> numbers;
    switch (id) {
    case massUnits:
    case forceUnits: {
        if (!atom) return false;
        const unsigned unit =
            id == massUnits ? unitOf(massWords, atom->value()) : unitOf(forceWords, atom->value());
        // The unit 0 of an unknown word stops here and never reaches the setters.
        return unit && (id == massUnits ? setMassUnits(id, unit) : setForceUnits(id, unit));
    }
    case centerOfGravity:
    case assertedCenterOfGravity:
    case notionalSolidCentroid:
        // The order matters: readThree must have succeeded before the three elements are used.
        return atom && readThree(atom->value(), " ", numbers) &&
               setPoint(id, numbers[0], numbers[1], numbers[2]);
    case cadSource:
    case cadPartName:
        return atom && setString(id, atom->value());
    case momentOfInertia:
        return atom && readInertia(atom->value());
    default: {
        double number = 0;
        // The plain numbers are 2 to 10 and, apart from them, 16; those between are points, names
        // and the force unit. Other ids, such as those of annotations, are refused here.
        const bool isDouble = (id >= mass && id <= materialThickness) || id == youngsModulus;
        return isDouble && readDouble(*value, key, node, number) && setDouble(id, number);
    }
    }
}

// Six values, or the nine of a symmetric matrix, row by row.
bool Store::readInertia(const JtString& text) {
    // Cleared before the checks, so that a text that fails leaves no inertia rather than the one
    // before.
    _inertia.clear();
    std::vector<double> m;
    // Counted from the pieces, not from m, which holds only the numbers before the first bad
    // piece.
    const std::size_t count = pieces(text, " ").size();
    if (!readNumbers(text, " ", m) || (count != 6 && count != 9)) {
        post(VorInfo::VorWARN, "VorCADImporter::import().\n", "The Hiearchy node contains ", count,
             " of components for moment of inertia\n.", "The expected number of components is 6 or 9.\n");
        return false;
    }
    if (count == 6) {
        _inertia = std::move(m);
        return true;
    }
    // Written as a negated "<=" so that a NaN counts as different; a plain ">" would let it pass.
    const auto differ = [&m](int a, int b) { return !(std::abs(m[a] - m[b]) <= 1e-16); };
    // Row by row, the elements 1, 2 and 5 lie above the diagonal and 3, 6 and 7 are their mirror
    // images.
    if (differ(1, 3) || differ(2, 6) || differ(5, 7)) {
        post(VorInfo::VorERROR, "VorCADImporter::import().\n",
             "The Hiearchy node contains non symmetric values for moment of inertia.\n");
        return false;
    }
    // The diagonal comes first, then xy, xz and yz: "1 2 3 2 4 5 3 5 6" is kept as 1, 4, 6, 2, 3,
    // 5.
    _inertia = {m[0], m[4], m[8], m[1], m[2], m[5]};
    return true;
}

// Annotations and model views

namespace {

// Two points give "(1,2,3);(4,5,6);". The last ";" does no harm on reading, as pieces drops what
// is empty. No points give an empty text, which the callers leave out.
template <class Points> JtString originText(const Points& points) {
    JtString text;
    for (const auto& point : points) text += "(" + numberText(point, ",") + ");";
    return text;
}

// "(1,2,3)" within a longer text.
bool readOrigin(const JtString& text, std::vector<double>& numbers) {
    // In "(1,2,3)" the parentheses are at 0 and 6, so the part begins at 1 and is 5 long.
    const int open = text.find(JtString::Unit('(')), close = text.find(JtString::Unit(')'));
    return open >= 0 && close > open && readThree(text.part(open + 1, close - open - 1), ",", numbers);
}

// "1 2 3,4 5 6", with or without parentheses around it.
bool readPointPair(const JtString& text, std::vector<double>& from, std::vector<double>& to) {
    // Without a parenthesis find gives -1, so the start is 0 and both forms take the same path.
    // For "1 2 3,4 5 6" the comma is at 5 and the end at 11, which leaves five characters on
    // either side.
    const int start = text.find(JtString::Unit('(')) + 1;
    const int comma = text.find(JtString::Unit(','), start);
    if (comma < 0) return false;
    const int close = text.find(JtString::Unit(')'), comma);
    const int end = close < 0 ? text.size() : close;
    return readThree(text.part(start, comma - start), " ", from) &&
           readThree(text.part(comma + 1, end - comma - 1), " ", to);
}

} // namespace

std::vector<Store::Text> Store::annotationProperties() const {
    std::vector<Text> texts;
    bool suffix = false;
    // Keys go out without "::" here; the suffix flag is only there because propertyKey asks for
    // it.
    const auto add = [&](unsigned id, const JtString& value) {
        if (!value.empty()) texts.push_back({propertyKey(id, suffix), value});
    };
    // A length or area is written only with its unit, as number, blank and unit name, because
    // assignProperty wants exactly two pieces.
    for (unsigned id = polylineLength; id <= associatedArea; ++id) {
        const double* value = _doubles.find(id);
        const unsigned* unit = _units.find(id);
        JtString name;
        if (value && unit && quill::unitName(int(*unit), name, false))
            add(id, numberText(*value) + " " + name);
    }
    if (const Point* point = _points.find(pmiCentroid)) add(pmiCentroid, numberText(*point, " "));
    add(pmiString, getString(pmiString));
    for (unsigned id : {associatedOrigins, attachedOrigins})
        if (const std::vector<Point>* points = _pointLists.find(id)) add(id, originText(*points));
    return texts;
}

std::vector<Store::Text> Store::modelViewProperties() const {
    std::vector<Text> texts;
    bool suffix = false;
    const auto add = [&](unsigned id, const JtString& value) {
        if (!value.empty()) texts.push_back({propertyKey(id, suffix), value});
    };
    // modelViewCount lies within the range but isn't written; assignProperty refuses it likewise.
    for (unsigned id = firstCount; id <= lastCount; ++id)
        if (const unsigned* count = id == modelViewCount ? nullptr : _counts.find(id))
            add(id, JtString(std::to_string(*count)));
    if (const std::vector<Point>* origins = _pointLists.find(viewOrigins))
        add(viewOrigins, originText(*origins));
    add(viewString, getString(viewString));
    const std::vector<Point>* cameras = _pointLists.find(cameraPoints);
    // Cameras are written in pairs, so a list of odd length is left out as a whole. Points at even
    // places end with "," and those at odd places with ";", as in "1 2 3,4 5 6;".
    if (cameras && cameras->size() % 2 == 0) {
        JtString text;
        for (std::size_t i = 0; i < cameras->size(); ++i)
            text += numberText((*cameras)[i], " ") + (i % 2 == 0 ? "," : ";");
        add(cameraPoints, text);
    }
    return texts;
}

// True means that the key belongs here, not that the value was taken: measures, centroids and
// point lists answer true even for a text that they can't read. Counts and strings pass on what
// their parsers and setters say.
bool Store::assignProperty(const JtString& key, const JtString& value) {
    if (value.empty()) return false;
    const unsigned id = propertyId(key);
    std::vector<double> first, second;
    if (id >= firstCount && id <= lastCount && id != modelViewCount) {
        int count = 0;
        return quill::parseInt(value, count) && setCount(id, unsigned(count));
    }
    if (id >= polylineLength && id <= associatedArea) {
        const std::vector<JtString> parts = pieces(value, " ");
        double number = 0;
        int unit = 0;
        // Number and unit are both parsed before either is set, so a bad unit doesn't leave a
        // number without one.
        if (parts.size() == 2 && quill::parseDouble(parts[0], number) &&
            quill::parseUnitName(parts[1], unit, true)) {
            setDouble(id, number);
            setUnits(id, unsigned(unit));
        }
        return true; // a text of another form is passed over
    }
    switch (id) {
    case pmiString:
    case viewString:
        return setString(id, value);
    case pmiCentroid:
        if (readThree(value, " ", first)) {
            setPoint(id, first[0], first[1], first[2]);
            // The text of a centroid names no unit, so it is marked as unknown.
            setUnits(id, VorUNKNOWN);
        }
        return true;
    case associatedOrigins:
    case attachedOrigins:
    case viewOrigins:
        for (const JtString& piece : pieces(value, ";"))
            if (readOrigin(piece, first)) addPoint(id, first[0], first[1], first[2]);
        return true;
    case cameraPoints:
        for (const JtString& piece : pieces(value, ";")) {
            // A pair is added whole or not at all, which keeps the number of points even, as
            // modelViewProperties needs it.
            if (!readPointPair(piece, first, second)) continue;
            addPoint(id, first[0], first[1], first[2]);
            addPoint(id, second[0], second[1], second[2]);
        }
        return true;
    default:
        return false;
    }
}
