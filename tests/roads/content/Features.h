/*
 * Builds one feature for each sub type, fills it with sample values derived from a number, and
 * turns features back into text. addFeatures calls sampleFeature for each sub type, which sets the
 * keyed fields of the kind and its bases, then the parts common to features, then what the
 * concrete class adds. The same number serves as id and as seed, so neighbouring features differ
 * in a repeatable way. FeatureText walks the implementation state of a feature, and
 * describeFeatures joins the texts of a node, so two nodes can be compared as strings.
 */
#pragma once

#include <quill/core/VorEntityFactory.h>
#include <quill/features/VorFeatureGroup.h>
#include <quill/features/model/Fields.h>
#include <quill/features/model/Kinds.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/VorUnitHierarchy.h>

#include <span>
#include <sstream>
#include <string>

// A feature of every sub type with every value set, each to one that a file keeps exactly.

namespace content {

// The cast is unchecked, so T has to be the class that the factory makes for this sub type.
template <class T> T* newFeature(VorFeature::SubType subType) {
    return static_cast<T*>(VorEntityFactory::createFeature(subType));
}

// Picks a value by the form of the field and varies it with the seed, which has to be zero or more
// for the remainders below to stay in range.
inline quill::features::Value sampleOf(const quill::features::Field& field, int seed) {
    using namespace quill::features;
    switch (field.form) {
    case Form::text:
        return VorString(field.stem) + " \u00e9; x";
    case Form::flag:
        // A field with omitsStandard gets 1 whatever the seed; other flags follow its parity, so
        // seed 4 gives 0 and seed 5 gives 1.
        return field.omitsStandard ? 1 : seed % 2;
    case Form::integer:
        return 2 + seed;
    case Form::count:
        // Lies above 2147483647, the largest signed 32 bit number, so a count that passes through
        // a signed int on its way would change.
        return 4000000000u + seed;
    case Form::number:
        // Sixty-fourths have an exact binary form. Seed 7 gives 8 / 64 = 0.125, and the remainder
        // keeps the result between 1/64 and 60/64.
        return (1 + seed % 60) / 64.0;
    case Form::word:
        // The seed wraps around the list of words, which must not be empty: with three words, seed
        // 4 picks the second.
        return field.words[seed % field.words.size()].value;
    case Form::vector:
        return Numbers{0.123456789, -2, double(seed)};
    default:
        // Sixteen numbers laid out as a 4 by 4 matrix: a quarter turn about z, with 10, 20.5 and
        // the seed as the translation in the last four.
        return Numbers{0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 10, 20.5, double(seed), 1};
    }
}

// The seed advances for fields with a key alone. From seed 5, three fields of which the second has
// no key get 5, nothing and 6.
inline void setAll(quill::features::Values& values, quill::features::Fields fields, int seed) {
    for (const auto* field : fields)
        if (field->key) values.set(*field, sampleOf(*field, seed++));
}

/// One that passes all checks of an export.
inline void setThread(VorThread& thread, bool inside) {
    using namespace quill::features;
    // An inside thread goes without the shaft diameter, an outside one without the tap drill
    // diameter. For words the seed is the bool itself, so outside takes the first word and inside
    // the second; other forms use 7.
    for (const Field* field : fieldsOf<VorThread>)
        if (field != (inside ? &VorThreadShaftDiameter : &VorThreadTapDrillDiameter))
            thread.getImpl()->values.set(*field, sampleOf(*field, field->form == Form::word ? inside : 7));
    // Set after the loop, so that these sizes stand instead of its samples. They rise from the
    // internal diameter 6 to the external 8.
    thread.setInternalDiameter(6), thread.setMinorDiameter(6.5), thread.setNominalDiameter(7);
    thread.setMajorDiameter(7.5), thread.setExternalDiameter(8), thread.setHeight(2);
}

inline void setHole(VorHoleFeature& hole, const VorString& path) {
    using namespace quill::features;
    VorCounterSink* sink;
    VorCounterBore* bore;
    VorHoleComponent* component;
    VorHolePosition* position;
    VorThread* thread;
    // The pointers hold nothing until these calls fill them, so the calls come before any use.
    hole.addCounterSink(sink), hole.addCounterBore(bore), hole.addHoleComponent(component);
    setAll(sink->getImpl()->values, fieldsOf<VorCounterSink>, 1);
    setAll(bore->getImpl()->values, fieldsOf<VorCounterBore>, 5);
    setAll(component->getImpl()->values, fieldsOf<VorHoleComponent>, 4); // tapered as its threads are
    // One face without a path and one with it, so both ways of naming a face occur.
    bore->addFace(3), bore->addFace(5, path);
    bore->addThread(thread), setThread(*thread, true);
    // Each addThread points the same variable at a new thread, which is filled before the next
    // turn. The positions take seeds 0 and 1 and so differ.
    for (int i : {0, 1}) {
        component->addThread(thread), setThread(*thread, true);
        hole.addHolePosition(position), setAll(position->getImpl()->values, fieldsOf<VorHolePosition>, i);
    }
}

inline VorTriStripSet* newBead() {
    // Four corners of a 4 by 1 rectangle in the plane z = 0, and for each the normal (0, 0, 1).
    float corners[] = {0, 0, 0, 4, 0, 0, 0, 1, 0, 4, 1, 0}, up[] = {0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1};
    auto* bead =
        VorEntityFactory::createTriStripSet(VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE);
    // Two strips of unequal length from the same arrays: the second stops after three corners and
    // is a single triangle.
    for (int count : {4, 3})
        bead->addPrim(corners, count, up, count, nullptr, 0, static_cast<float*>(nullptr), 0, 0);
    return bead;
}

// Sets what does not depend on the class of the feature. The parity of the seed switches flags and
// types, so features with consecutive ids cover both cases.
inline void setCommon(VorFeature& feature, int seed, const VorString& path) {
    using F = VorFeature;
    feature.setName(quill::features::featureCadTypeName(feature.getSubType()));
    feature.addProperty("colour", "red", seed % 2);
    feature.addGeneralAttribute("Mass", "1;2", "kg", "", MeasureEnumMASS, DataTypeREAL, 1);
    feature.addGeneralAttribute("Finish", "matt", "", "paint", MeasureEnumNONE, DataTypeLIST, 0);
    // Index 1 means the second attribute, "Finish", the one of type list. Adding another attribute
    // before it would send the choices elsewhere.
    for (const char* choice : {"matt", "gloss"}) feature.addGeneralAttributeListValue(1, choice);
    feature.addAssociatedGeometry(seed, 49, path);
    // The offset of 1000 keeps this id apart from the one above, and no path is given here, so
    // both forms are present.
    feature.addAssociatedGeometry(1000 + seed, seed % 2 ? 48 : 52);

    const double origin[] = {1, 2, 3}, x[] = {0, 2, 0}, y[] = {0, 0, 1};
    feature.setLabelParameters("W 1", origin, x, y, seed % 2, 2.5);
    // The indices bound the lines: 0, 2, 4, 6 makes three lines of two points each. Widths, styles
    // and colours therefore have three entries, a colour being four numbers.
    const int indices[] = {0, 2, 4, 6}, widths[] = {1, 1, 9};
    // Six points of three floats make 18. The seed is the x of the third point, and the elements
    // not listed are zero.
    const float vertices[18] = {0, 0, 0, 1, 2, 3, float(seed)},
                colours[] = {1, 0, 0, 1, 1, 0, 0, 1, 0, 1, 0, 0.5};
    const F::PolylineStyle styles[] = {F::DottedStyle, F::DottedStyle, F::Railway};
    feature.setPolylineData(4, indices, 18, vertices, widths, styles, F::RGBA, colours);
}

// The casts below are tested one by one, not as alternatives, so a feature gets the extras of each
// class it belongs to.
inline VorFeature* sampleFeature(VorFeature::SubType subType, int id, const VorString& path = {}) {
    using namespace quill::features;
    VorFeature* feature = VorEntityFactory::createFeature(subType);
    feature->setId(id);
    // Walks from the kind of the sub type up through its bases. Every level starts again from the
    // id, so adding a field to one kind leaves the samples of the others alone.
    for (const Kind* kind = &kindOf(subType); kind; kind = kind->base)
        setAll(feature->getImpl()->values, kind->fields, id);
    setCommon(*feature, id, path);
    if (auto* hole = dynamic_cast<VorHoleFeature*>(feature)) setHole(*hole, path);
    if (auto* seam = dynamic_cast<VorArcWeldFeature*>(feature)) seam->setLightweightRepresentation(newBead());
    if (auto* spot = dynamic_cast<VorDiscreteJoinFeature*>(feature)) {
        // The id cycles through four symbol types. A sphere gets height 0 where others get 4, and
        // a prism gets 7 sides where others get 3.
        const auto type = VorDiscreteJoinFeature::VorSymbolType(id % 4);
        spot->setWeldSymbol(type, 2.5, type == spot->VorSYMBOLTYPE_SPHERE ? 0 : 4,
                            type == spot->VorSYMBOLTYPE_PRISM ? 7 : 3);
    }
    if (auto* datum = dynamic_cast<VorDatumFeature*>(feature)) {
        const double origin[] = {1, 2, 3}, x[] = {0, 1, 0}, z[] = {1, 0, 0};
        datum->setControlDirections(1, 0, id % 2);
        datum->setSectionPlane("A-A", origin, x, z);
    }
    if (auto* threaded = dynamic_cast<VorThreadedFeature*>(feature)) {
        VorThread* thread;
        // Has to agree with the false passed to setThread, which leaves out the diameter of the
        // other case.
        threaded->setInside(0);
        threaded->addThread(thread), setThread(*thread, false);
        threaded->addFace(4, path), threaded->addFace(7);
        threaded->setStart(12, 48, path);
    }
    // Two rivets, made by this same function, with the next two ids. Called from addFeatures the
    // group has the highest id, so the ids of its rivets clash with no other feature there.
    if (auto* group = dynamic_cast<VorFeatureGroup*>(feature))
        for (int i : {1, 2}) group->addFeature(sampleFeature(VorFeature::Rivet, id + i, path));
    return feature;
}

/// The path is that of the faces and edges, for an assembly.
inline void addFeatures(VorUnitHierarchy& node, const VorString& path = {}) {
    // Counts through the enumeration, so the sub types have to be consecutive from 0 with Group as
    // the last. A sub type placed after Group would be left out.
    for (int i = 0; i <= VorFeature::Group; ++i)
        node.addFeature(sampleFeature(VorFeature::SubType(i), i, path));
}

// The constructor does all the writing and text() hands out the result. The overloads of add call
// each other down the structure of a feature, and each ends its lines through line().
class FeatureText {
  public:
    explicit FeatureText(const VorFeature& feature) {
        // Seventeen significant digits tell any two different doubles apart; the default of six
        // would hide small changes.
        _out.precision(17);
        add(feature);
    }
    std::string text() const { return _out.str(); }

  private:
    template <class... T> void line(const T&... items) { (put(items), ...), _out << '\n'; }
    template <class T> void put(const T& item) {
        // What a stream accepts is written with a space after it; anything else is taken as a
        // range and unfolded, however deeply nested. The widths 1, 1, 9 become "1 1 9 ", with no
        // mark where a list starts or ends.
        if constexpr (requires { _out << item; })
            _out << item << ' ';
        else
            for (const auto& each : item) put(each);
    }
    // As an ordinary function this is preferred to the template above when the argument is a
    // PathText.
    void put(const quill::PathText& path) { put(quill::toVorString(path.from(nullptr))); }

    void add(const quill::features::Values& values) {
        const quill::features::Values none; // tells a default from what was set
        // Goes by the table of fields and not by the order of setting, so equal values give equal
        // text. The pointers are compared, not the values they point to.
        for (const auto* field : quill::features::allFields)
            if (const auto* value = values.find(*field); value && value != none.find(*field))
                std::visit([&](const auto& v) { line(field->owner, field->stem, v); }, *value);
    }
    void add(const quill::features::Faces& faces, const quill::features::Threads& threads) {
        for (const auto& face : faces) line("face", face.id, face.path);
        for (const VorThread* thread : threads) add(thread->getImpl()->values);
    }
    void add(const VorTriStripSet& set) {
        for (int i = 0; i < set.numOfSets(); ++i) {
            float *points, *normals, *colours, *texture;
            int numPoints, numNormals, numColours, numTexture;
            // Hands over arrays that the caller has to release, which the loop below does for
            // those that aren't null.
            set.getInternal(points, numPoints, normals, numNormals, colours, numColours, texture, numTexture,
                            i);
            // The counts are of points and normals, three floats each: the strip of four corners
            // writes 12 and 12 numbers. Colours and texture are released without being written.
            line("strip", std::span(points, 3 * numPoints), std::span(normals, 3 * numNormals));
            for (float* array : {points, normals, colours, texture})
                if (array) VorEntityFactory::deleteMemory(array);
        }
    }
    void add(const VorFeature& feature) {
        const VorFeatureImpl* state = feature.getImpl();
        line(feature.typeIDName(), feature.getSubType());
        add(state->values);
        for (const auto& p : state->properties) line("property", p.key, p.value, p.hidden);
        for (const auto& a : state->generalAttributes)
            line("attribute", a.name, a.value, a.unit, a.category, a.dimensionality, a.type, a.editable,
                 a.listValues);
        for (const auto& g : state->associatedGeometry) line("geometry", g.id, g.type, g.path);
        const auto& label = state->label;
        line("label", label.text, label.origin, label.xAxis, label.yAxis, label.height, label.flatToScreen);
        const auto& lines = state->polylines;
        line("lines", lines.indices, lines.vertices, lines.widths, lines.styles, lines.colourComponents,
             lines.colours);

        if (const auto* seam = dynamic_cast<const VorArcWeldFeatureImpl*>(state); seam && seam->lightweight)
            add(*seam->lightweight);
        if (const auto* spot = dynamic_cast<const VorDiscreteJoinFeatureImpl*>(state))
            line("symbol", spot->symbol.type, spot->symbol.radius, spot->symbol.height, spot->symbol.sides);
        if (const auto* datum = dynamic_cast<const VorDatumFeatureImpl*>(state)) {
            // Controls and section are optional, and a datum without them writes no line for them.
            if (datum->controls) line("controls", *datum->controls);
            if (const auto& s = datum->section) line("section", s->name, s->origin, s->xAxis, s->zAxis);
        }
        if (const auto* hole = dynamic_cast<const VorHoleFeatureImpl*>(state)) {
            for (const VorHoleElement* element : hole->holeElements) {
                line(element->typeIDName());
                add(element->getImpl()->values);
                add(element->getImpl()->faces, element->getImpl()->threads);
            }
            for (const VorHolePosition* position : hole->holePositions) add(position->getImpl()->values);
        }
        if (const auto* threaded = dynamic_cast<const VorThreadedFeatureImpl*>(state)) {
            add(threaded->faces, threaded->threads);
            VorString path;
            // The id and type have no value until getStart succeeds, so they are written inside
            // the condition. The cast relies on the test of the state just above.
            if (int id, type; static_cast<const VorThreadedFeature&>(feature).getStart(id, type, path))
                line("start", id, type, path);
        }
        // A child is written in full by the same function, after a line that marks its start, so
        // groups within groups work too.
        if (const auto* group = dynamic_cast<const VorFeatureGroupImpl*>(state))
            for (const VorFeature* child : group->children) line("child"), add(*child);
    }

    std::ostringstream _out;
};

/// Empty for a node without.
inline std::string describeFeatures(VorUnitHierarchy& node) {
    std::string text;
    VorFeature* feature = nullptr;
    // Features come in the order of the node, without sorting, so a changed order changes the
    // text. An index that getFeature doesn't answer is skipped.
    for (int i = 0; i < node.numFeatures(); ++i)
        if (node.getFeature(i, feature)) text += FeatureText(*feature).text();
    return text;
}

} // namespace content
