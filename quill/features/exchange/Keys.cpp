/*
 * Holds what the exchange of features shares: values turned into text and back by their form, the
 * test whether a path leaves its part, the splitting of indexed keys, and the work of KeyWriter
 * and KeyReader. The writer gathers records and clears `keep` when a check fails, without
 * stopping. The reader looks texts up in the entity, sets the values that parse and adds a fault
 * for those that don't. formatValue and parseValue mirror each other, as do writeFaces and
 * readFaces, so a change to one side needs the same on the other.
 */
#include <quill/features/exchange/Keys.h>

#include <quill/core/Indexed.h>
#include <quill/core/text/Numbers.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/pmi/store/Keys.h>
#include <quill/tarn/base/text/Digits.h>

#include <algorithm>
#include <numbers>
#include <string_view>

namespace quill::features {
namespace {

using pmi::formatKey;

// The words are compared exactly when read, so "TRUE" or "1" is no flag.
constexpr Word<int> flags[] = {{0, "false"}, {1, "true"}};

// Texts list a matrix with its origin in the last column.
Numbers transposed(const Numbers& matrix) {
    Numbers turned(16);
    // Swaps rows and columns: turned[3] comes from matrix[12] and turned[7] from matrix[13], which
    // moves the origin from places 12 to 14 to places 3, 7 and 11. Doing it twice restores the
    // matrix, so writing and reading can share it.
    for (int i = 0; i < 16; ++i) turned[i] = matrix[i % 4 * 4 + i / 4];
    return turned;
}

JtString formatMatrix(const Numbers& matrix) {
    std::string text;
    for (double number : transposed(matrix)) {
        // Six significant digits: 0.1234567 becomes 0.123457, so a matrix that is read back may
        // differ slightly from the one written.
        text.append(Jt::Digits(number, std::chars_format::general, 6));
        text += ' ';
    }
    // Drops the blank after the last number.
    text.pop_back();
    return JtString(text);
}

// The 16 digits of pi/2 lie above it, where the setters of countersinks and tapers would refuse them.
double withExactRightAngle(double number) {
    // An exact comparison is enough, since that text parses to this very double. Other numbers,
    // such as 1.5708, stay as they are.
    return number == 1.570796326794897 ? std::numbers::pi / 2 : number;
}

JtString facePathKey(const JtString& prefix, int index) {
    return formatKey("%sface[%d].path", prefix, index);
}

} // namespace

// The value must hold the type that belongs to the form, an int for a flag or a word and an
// unsigned for a count; otherwise std::get throws.
JtString formatValue(Form form, const Value& value, Words words) {
    switch (form) {
    case Form::text:
        return core(std::get<VorString>(value));
    case Form::flag:
        return wordOf(flags, std::get<int>(value));
    case Form::word:
        return wordOf(words, std::get<int>(value));
    case Form::integer:
        return pmi::formatInt(std::get<int>(value));
    case Form::count:
        return formatKey("%d", std::get<unsigned>(value));
    case Form::number:
        return pmi::formatDouble(std::get<double>(value));
    case Form::vector:
    case Form::matrix:
        break;
    }
    const Numbers& n = std::get<Numbers>(value);
    return form == Form::vector ? pmi::formatVec3(n[0], n[1], n[2], ' ') : formatMatrix(n);
}

// Gives nothing when the text doesn't fit the form. Form::text takes any text, and Form::word
// without a table of words matches none.
std::optional<Value> parseValue(Form form, const JtString& text, Words words) {
    switch (form) {
    case Form::text:
        return toVorString(text);
    case Form::flag:
    case Form::word:
        for (const Word<int>& word : form == Form::flag ? Words(flags) : words)
            if (std::ranges::equal(text, std::string_view(word.text))) return word.value;
        break;
    case Form::integer:
        if (int number = 0; parseInt(text, number)) return number;
        break;
    case Form::count:
        if (unsigned number = 0; parseUnsigned(text, number)) return number;
        break;
    case Form::number:
        if (double number = 0; parseDouble(text, number)) return withExactRightAngle(number);
        break;
    case Form::vector:
        if (Numbers numbers(3); pmi::parseDoubles(text, ' ', numbers)) return numbers;
        break;
    case Form::matrix:
        if (Numbers numbers(16); pmi::parseDoubles(text, ' ', numbers)) return transposed(numbers);
        break;
    }
    return std::nullopt;
}

bool keepsPaths(const VorUnitHierarchy& node) { return !node.isOfType(VorEntity::VorPART); }

// Nodes that are held and not open answer at once. Otherwise the path's text is looked up from the
// part and then from its parents upwards, and the first node from which it can be found decides. A
// path that is found nowhere counts as staying in the part.
bool PartPaths::leadAway(const PathText& path) {
    if (path.empty() || keepsPaths(_node)) return false;
    if (const _VorReference* nodes = path.nodes(); nodes && !isOpen(*nodes)) return endOf(*nodes) != &_node;
    const JtString text = path.from(nullptr);
    // Remembers the answer for each text, so the search runs once. It starts as false, and a text
    // seen before skips the loop because `from` begins as null.
    const auto [known, isNew] = _known.try_emplace(text, false);
    // It may begin at the part or at any assembly above.
    for (VorHierarchy* from = isNew ? &_node : nullptr; from;
         from = _VorHierarchy::cast(from)->parentNode()) {
        _VorReference nodes;
        if (!nodes.setPath(text, false) || !find(nodes, *from, Reach::below)) continue;
        known->second = endOf(nodes) != &_node;
        break;
    }
    return known->second;
}

IndexedKey::IndexedKey(const JtString& key, int indexAt) {
    // The min keeps the start of the search within a key that ends before the index.
    const int close = key.find(JtString::Unit(']'), std::min(indexAt, key.size()));
    isClosed = close >= 0;
    if (!isClosed) return;
    // An index that isn't a number, as in "Thread[x].pitch", becomes -1, while the name is still
    // taken.
    if (!parseInt(key.part(indexAt, close - indexAt), index)) index = -1;
    // Steps over the bracket and the dot after it. A key that ends with the bracket leaves the
    // name empty.
    if (close + 2 < key.size()) name = key.part(close + 2);
}

// Writing

void KeyWriter::put(JtString key, JtString value, int hidden) {
    records.push_back({std::move(key), std::move(value), hidden});
}

void KeyWriter::write(const Values& values, Fields fields, const JtString& prefix) {
    for (const Field* field : fields) {
        // Fields without a key are passed over, and so are values that were never set.
        const Value* value = field->key ? values.find(*field) : nullptr;
        // Leaves out a value equal to the standard one. A field with omitsStandard must hold an
        // int, or std::get throws.
        if (!value || (field->omitsStandard && std::get<int>(*value) == field->standard)) continue;
        JtString text = formatValue(field->form, *value, field->words);
        if (field->form == Form::word && text.empty() && !field->standard)
            reportWordless(field->owner, field->key, std::get<int>(*value));
        // A value without a word is replaced by the word of the field's standard, if it has one,
        // and no warning is given. Without a standard it has been warned of above, and the text
        // put is empty.
        if (text.empty() && field->standard) text = wordOf(field->words, *field->standard);
        put(prefix + field->key, std::move(text));
    }
}

void KeyWriter::reportWordless(const char* className, const char* key, int value) {
    const std::string why = "Files have no word for the value " + std::to_string(value) + " of '" + key +
                            "' on " + className + ". It will be missing.";
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, why, lineEnd);
    addFault(faults, exportWarning, why.c_str(), &feature, value);
}

void KeyWriter::writeFaces(const Faces& faces, const JtString& prefix) {
    const Home& home = *feature.getImpl()->home;
    std::string ids;
    int count = 0;
    for (const Face& face : faces) {
        // Skipped faces don't raise `count`: in a part, faces 4, 7 and 9 with 7 in another part
        // give "4,9".
        if (!canRefer(face.path, face.id)) continue;
        ids += (count ? "," : "") + std::to_string(face.id);
        // The index in the key is the face's place in "faces", by which readFaces finds the path
        // again. In an assembly, face 4 without a path and face 9 with one give "4,9" and
        // "face[1].path".
        if (!face.path.empty() && keepsPaths(node))
            put(facePathKey(prefix, count), face.path.from(home.node));
        ++count;
    }
    if (count) put(prefix + "faces", JtString(ids));
}

bool KeyWriter::hasFaces(const Faces& faces) {
    // Asks leadAway rather than canRefer, so that a mere check doesn't warn; the warning comes
    // from writeFaces.
    return std::ranges::any_of(faces, [&](const Face& face) { return !paths.leadAway(face.path); });
}

bool KeyWriter::canRefer(const PathText& path, int id) {
    if (!paths.leadAway(path)) return true;
    const std::string why =
        "In files, features of a part refer to that part alone. Leaving out the reference "
        "to " +
        std::to_string(id) + " in another one.";
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, why, lineEnd);
    addFault(faults, exportWarning, why.c_str(), &node, toVorString(path.from(nullptr)), &feature);
    return false;
}

void KeyWriter::refuse(const char* className, const char* has, const char* check, bool warns) {
    // Features that came from a file are exempt from the checks: `keep` stays as it is and no
    // fault is added.
    if (feature.getImpl()->isFromFile) return;
    // Records put so far stay in the list, and the caller goes on, so one feature can gather
    // several faults.
    keep = false;
    const std::string message =
        std::string("Invalid feature found. ") + className + " has " + has + " information. Skipping...";
    // `warns` governs the posted message alone; the fault is added either way.
    if (warns) post(VorInfo::VorWARN, "VorCADExporter::exportJt( )", lineEnd, message, lineEnd);
    addFault(faults, exportWarning, message.c_str(), &node, check, &feature);
}

void KeyWriter::require(bool holds, const char* className, const char* check) {
    if (!holds) refuse(className, "insufficient", check);
}

// Reading

const JtString* KeyReader::find(const JtString& key) const {
    // The text stays in the entity's property, so the pointer must not be freed or outlive it.
    const PMIPropAtom* value = entity.getProperty(key);
    return value ? &value->text() : nullptr;
}

std::optional<Value> KeyReader::read(const char* key, Form form, Words words) const {
    const JtString* text = find(key);
    if (!text) return std::nullopt;
    std::optional<Value> value = parseValue(form, *text, words);
    if (!value) _reportUnrecognisedValue(key, *text);
    return value;
}

void KeyReader::read(Fields fields) const {
    // A key that is absent or has a bad value leaves the feature's value untouched.
    for (const Field* field : fields)
        if (auto value = field->key ? read(field->key, field->form, field->words) : std::nullopt)
            feature.getImpl()->values.set(*field, std::move(*value));
}

void KeyReader::readFaces(Faces& faces, const JtString& prefix, VorHoleElement* element) const {
    const JtString* text = find(prefix + "faces");
    std::vector<int> ids;
    if (text && !parseIntList(*text, ",", ids))
        fault(importWarning,
              "Unrecognised value for attribute 'faces' for " +
                  utf8(element ? element->typeIDName() : feature.typeIDName()) + ". Skipping attribute...",
              &feature, "Value: " + *text, element);
    for (int i = 0; i < countOf(ids); ++i) {
        // For a part the path keys aren't even looked up. In an assembly a face without its own
        // key gets an empty path.
        const JtString* path = keepsPaths(node) ? find(facePathKey(prefix, i)) : nullptr;
        faces.push_back({ids[i], PathText(path ? *path : JtString())});
    }
}

bool KeyReader::take(Values& values, Fields fields, const JtString& name, const JtString& text,
                     const char* where, VorEntity* part) const {
    // The name is compared with the keys in turn, so unlike in read and write the fields given
    // here need a key.
    const auto found = std::ranges::find_if(
        fields, [&](const Field* field) { return std::ranges::equal(name, std::string_view(field->key)); });
    if (found == fields.end()) return false;
    const Field& field = **found;
    if (auto value = parseValue(field.form, text, field.words))
        values.set(field, std::move(*value));
    else
        fault(field.vital ? importWarning : importMessage,
              "Unrecognised value for attribute '" + name.utf8() + "' " + where + " " + field.owner +
                  ". Skipping attribute...",
              &feature, "Value: " + text, part);
    // True even after a bad value: the key was known and the fault is already added, so the caller
    // must not report it again.
    return true;
}

void KeyReader::fault(FaultKind kind, const std::string& message, VorEntity* first, const JtString& context,
                      VorEntity* second) const {
    addFault(faults, kind, message.c_str(), first, toVorString(context), second);
}

void KeyReader::_reportUnrecognisedValue(const char* key, const JtString& text) const {
    fault(importMessage,
          std::string("Unrecognised value for attribute '") + key + "' for " + utf8(feature.typeIDName()) +
              ".Skipping attribute...",
          &feature, "Value: " + text);
}

void KeyReader::reportUnrecognisedAttribute(const char* className, const char* doing,
                                            const JtString& name) const {
    // The fault refers to the feature even when the key belongs to one of its elements or threads;
    // the class appears in the message alone.
    fault(importMessage,
          std::string("Unrecognised attribute for ") + className + ". " + doing + " attribute...", &feature,
          name);
}

} // namespace quill::features
