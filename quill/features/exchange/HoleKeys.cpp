/*
 * Turns a hole feature into text keys and builds it again from them. Writing takes the elements
 * through elementKinds, whose rows pair a class with its word, its fields and its functions, and
 * then puts the list "holeElements". Reading starts from that list, because it says which elements
 * to make; the entity's keys are then sorted by the word they begin with and go to a position, to
 * an element already made, or to the feature's own fields. A failed check while writing marks the
 * feature as not to be kept, but the writing itself runs on.
 */
#include <quill/core/Indexed.h>
#include <quill/core/text/TextTools.h>
#include <quill/features/exchange/Keys.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/pmi/store/Keys.h>

#include <algorithm>
#include <string_view>

// "holeElements" lists the elements in their order; the keys of each begin with its word and its place:
// "CounterBore[0].length", "HoleComponent[1].Thread[0].pitch", "HolePosition[0].position".

namespace quill::features {
namespace {

using E = VorEntity;
using pmi::formatKey;

constexpr char elementsKey[] = "holeElements", positionWord[] = "HolePosition";
constexpr char noDiameter[] = "No face or diameter set.", noLength[] = "No face or length set.";

// An element that names its faces needs no measures.
void requireUnlessFaces(KeyWriter& out, const VorHoleElementImpl& element, const Field& field,
                        const char* check) {
    // hasFaces counts the faces that can be written, so an element whose faces all lie in another
    // part still needs the measure.
    out.require(element.values.find(field) || out.hasFaces(element.faces), field.owner, check);
}

void _writeHoleComponentAttributes(KeyWriter& out, const VorHoleElementImpl& element,
                                   const JtString& prefix) {
    const Values& values = element.values;
    out.write(values, fieldsOf<VorHoleComponent>, prefix);
    requireUnlessFaces(out, element, VorHoleComponentExtent, "No face or extent set.");
    // An unset extent passes this test, as the one before deals with it. Faces don't stand in for
    // the length here: a finite component with faces but no length still fails.
    out.require(values.find<int>(VorHoleComponentExtent) != VorHoleComponent::VorFINITE ||
                    values.find(VorHoleComponentLength),
                VorHoleComponent::className, "No length set with VorFINITE extent.");
    requireUnlessFaces(out, element, VorHoleComponentDiameter, noDiameter);
    // -1 stands for an unset angle, which _writeThreadAttributes takes as nothing to compare with.
    const double taperAngle = values.find<double>(VorHoleComponentTaperAngle).value_or(-1);
    for (int i = 0; i < countOf(element.threads); ++i)
        _writeThreadAttributes(out, *element.threads[i], formatKey("%sThread[%d].", prefix, i), taperAngle,
                               true);
}

void _writeCounterBoreAttributes(KeyWriter& out, const VorHoleElementImpl& element, const JtString& prefix) {
    // The thread's key has no index here, as in "CounterBore[0].Thread.pitch".
    // readElementAttribute tells this form from the listed one by the character after "Thread".
    for (const VorThread* thread : element.threads)
        _writeThreadAttributes(out, *thread, prefix + "Thread.", -1, true);
    out.write(element.values, fieldsOf<VorCounterBore>, prefix);
    requireUnlessFaces(out, element, VorCounterBoreLength, noLength);
    requireUnlessFaces(out, element, VorCounterBoreDiameter, noDiameter);
}

void _writeCounterSinkAttributes(KeyWriter& out, const VorHoleElementImpl& element, const JtString& prefix) {
    out.write(element.values, fieldsOf<VorCounterSink>, prefix);
    requireUnlessFaces(out, element, VorCounterSinkDiameter, noDiameter);
    requireUnlessFaces(out, element, VorCounterSinkLength, noLength);
    requireUnlessFaces(out, element, VorCounterSinkAngle, "No angle or angle set.");
}

// Gives the three classes one signature, so that the table can hold a plain function pointer.
template <class Element> VorHoleElement* add(VorHoleFeatureImpl& hole) { return addElementTo<Element>(hole); }

// Keys are matched by how they begin, so no word may be the beginning of another one or of
// positionWord.
struct ElementKind {
    E::TypeID type;
    const char* word;
    // Must not be empty: the owner of the first field names the class in reports.
    Fields fields;
    VorHoleElement* (*add)(VorHoleFeatureImpl&);
    void (*write)(KeyWriter&, const VorHoleElementImpl&, const JtString& prefix);
    const char* doing; ///< with a key that it doesn't know
};
constexpr ElementKind elementKinds[] = {
    {E::VorHOLECOMPONENT, "HoleComponent", fieldsOf<VorHoleComponent>, add<VorHoleComponent>,
     _writeHoleComponentAttributes, "Ignoring"},
    {E::VorCOUNTERBORE, "CounterBore", fieldsOf<VorCounterBore>, add<VorCounterBore>,
     _writeCounterBoreAttributes, "Ignoring"},
    {E::VorCOUNTERSINK, "CounterSink", fieldsOf<VorCounterSink>, add<VorCounterSink>,
     _writeCounterSinkAttributes, "Skipping"},
};

// The row that passes the test, or null. Writing tests by type, the list by the exact word, and
// single keys by their beginning.
const ElementKind* findKind(auto&& isIt) {
    const auto found = std::ranges::find_if(elementKinds, isIt);
    return found == std::end(elementKinds) ? nullptr : found;
}

JtString prefixOf(const char* word, int index) { return formatKey("%s[%d].", word, index); }

// The list must not be empty, since back() is called on it.
void writeElements(KeyWriter& out, const VorHoleFeatureImpl& hole) {
    if (!hole.holeElements.back()->isOfType(E::VorHOLECOMPONENT))
        out.refuse(VorHoleFeature::className, "invalid", "last VorHoleElement must be a VorHoleComponent");
    JtString words;
    for (int i = 0; i < countOf(hole.holeElements); ++i) {
        const VorHoleElement& element = *hole.holeElements[i];
        // Relies on a row in elementKinds for the type of the element; a new class of element
        // needs its row before it can be written.
        const ElementKind& kind = *findKind([&](const ElementKind& k) { return element.isOfType(k.type); });
        const JtString prefix = prefixOf(kind.word, i);
        kind.write(out, *element.getImpl(), prefix);
        out.writeFaces(element.getImpl()->faces, prefix);
        words.append(i ? "," : "").append(kind.word);
    }
    out.put(elementsKey, words);
}

// Makes the elements in the order of the words and gives them their faces. On an unknown word it
// returns false, leaving those made before it in the hole.
bool readElements(KeyReader& in, VorHoleFeatureImpl& hole) {
    const JtString* text = in.find(elementsKey);
    if (!text) {
        in.fault(importWarning, "Unable to find required attribute on VorHoleFeature. Skipping feature...",
                 &in.node, "Missing : holeElements");
        return false;
    }
    std::vector<JtString> words;
    splitString(*text, ",", words);
    for (int i = 0; i < countOf(words); ++i) {
        const ElementKind* kind = findKind([&](const ElementKind& k) { return words[i] == k.word; });
        if (!kind) { // one fault is enough: each holds the whole list
            in.fault(importWarning,
                     "Unexpected value for attribute 'holeElements' required by VorHoleFeature. Skipping "
                     "feature...",
                     &in.node, "Value : " + *text);
            return false;
        }
        VorHoleElement* element = kind->add(hole);
        // Faces are looked up directly by their keys. The later pass over the entity's keys meets
        // them again, and _isFacesKey keeps them from being reported there.
        in.readFaces(element->getImpl()->faces, prefixOf(kind->word, i), element);
    }
    return true;
}

/// Of a key that begins with the word.
IndexedKey indexAfter(std::string_view word, const JtString& key) {
    // One more than the word skips the bracket. In "CounterBore[0].length" the word has 11
    // letters, the index is read from place 12, and the name "length" starts at 15.
    IndexedKey rest(key, countOf(word) + 1);
    // IndexedKey doesn't look at the character before the index. Without this test
    // "HolePositionX0].position" would pass for position 0.
    if (key[countOf(word)] != '[') rest.index = -1;
    return rest;
}

bool _isFacesKey(const JtString& name) {
    return name == "faces" || (name.contains("face[") && name.contains("].path"));
}

void readElementAttribute(KeyReader& in, const ElementKind& kind, const JtString& key, const JtString& text) {
    const IndexedKey rest = indexAfter(kind.word, key);
    const JtString& name = rest.name;
    // The index counts through the whole list, not through one kind, so the type must agree too.
    // With "CounterBore,HoleComponent" the key "HoleComponent[0].length" finds a counterbore and
    // is skipped with a warning.
    VorHoleElement* element = entityAt(stateOf<VorHoleFeatureImpl>(in.feature).holeElements, rest.index);
    if (!element || !element->isOfType(kind.type))
        return in.fault(importWarning,
                        "Attributes within VorHoleFeature are inconsistent, attribute does not agree with "
                        "'holeElements'. Skipping attribute...",
                        &in.node, key);

    VorHoleElementImpl& state = *element->getImpl();
    constexpr std::string_view only = "Thread.", listed = "Thread[";
    if (kind.type == E::VorCOUNTERBORE && beginsWith(name, only)) {
        // The keys of one thread come one at a time: the first makes the thread, the later ones
        // find it.
        if (state.threads.empty()) addTo<VorThread, VorThreadImpl>(state.threads);
        return _readThreadAttribute(in, *state.threads.front(), name.part(countOf(only)), text);
    }
    // take also returns true for a known key with a bad value, having reported that itself, so
    // what is left to report below is an unknown name. "Thread[" is understood for hole components
    // alone.
    const bool isKnown =
        kind.type == E::VorHOLECOMPONENT && beginsWith(name, listed)
            ? readListedThreadAttribute(in, state.threads, {name, countOf(listed)}, text)
            : in.take(state.values, kind.fields, name, text, "for", element) || _isFacesKey(name);
    if (!isKnown) in.reportUnrecognisedAttribute(kind.fields.front()->owner, kind.doing, name);
}

void _readHolePositionAttribute(KeyReader& in, const JtString& key, const JtString& text) {
    const IndexedKey rest = indexAfter(positionWord, key);
    if (rest.index < 0) return;
    // Positions aren't listed anywhere, so a key makes its own and those before it:
    // "HolePosition[2].position" coming first makes three. Past the limit reach gives null, and
    // the key is reported like an unknown one.
    VorHolePosition* position =
        in.reach<VorHolePositionImpl>(stateOf<VorHoleFeatureImpl>(in.feature).holePositions, rest.index);
    if (!position ||
        !in.take(position->getImpl()->values, fieldsOf<VorHolePosition>, rest.name, text, "for", position))
        in.reportUnrecognisedAttribute(VorHolePosition::className, "Skipping", rest.name);
}

// A key that fits no field passes without a fault, because keys that are read elsewhere, such as
// "holeElements", end up here too.
void readOwnAttribute(KeyReader& in, const JtString& key, const JtString& text) {
    for (const Field* field : fieldsOf<VorHoleFeature>) {
        if (key != field->key) continue;
        if (auto value = parseValue(field->form, text, field->words))
            in.feature.getImpl()->values.set(*field, std::move(*value));
        else
            in.fault(importWarning,
                     "Unexpected value for attribute '" + key.utf8() +
                         "' required by VorHoleFeature. Skipping attribute...",
                     &in.feature, "Value : " + text);
    }
}

} // namespace

void _writeHoleFeatureAttributes(KeyWriter& out) {
    const auto& hole = stateOf<VorHoleFeatureImpl>(out.feature);
    out.require(!hole.holeElements.empty(), VorHoleFeature::className, "no VorHoleElement information");
    // require returns even when it fails, so this second test is what keeps an empty list from
    // writeElements.
    if (!hole.holeElements.empty()) writeElements(out, hole);
    out.require(!hole.holePositions.empty(), VorHoleFeature::className, "no VorHolePosition information");
    for (int i = 0; i < countOf(hole.holePositions); ++i)
        out.write(hole.holePositions[i]->getImpl()->values, fieldsOf<VorHolePosition>,
                  prefixOf(positionWord, i));
    out.write(hole.values, fieldsOf<VorHoleFeature>);
}

bool _readHoleFeatureAttributes(KeyReader& in) {
    // Has to come before the loop, which looks elements up by index and makes none.
    if (!readElements(in, stateOf<VorHoleFeatureImpl>(in.feature))) return false;
    for (const PMIPropHash::Entry& entry : in.entity.propTableIterator()) {
        const JtString &key = entry.key->text(), &text = entry.value->text();
        if (beginsWith(key, positionWord))
            _readHolePositionAttribute(in, key, text);
        else if (const auto* kind = findKind([&](const ElementKind& k) { return beginsWith(key, k.word); }))
            readElementAttribute(in, *kind, key, text);
        else
            readOwnAttribute(in, key, text);
    }
    return true;
}

} // namespace quill::features
