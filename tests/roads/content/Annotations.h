/*
 * Puts a fixed set of annotations on a hierarchy node and turns the annotations of a node into
 * text. addAnnotations is the writing half, and describeAnnotations the reading half, which hands
 * one annotation at a time to AnnotationText. The halves share nothing but the node, so the text
 * shows what the public getters give back, whether the node was just filled or comes from
 * elsewhere. In both halves objects and arrays come back through reference parameters, so a call
 * that makes or fetches something has to precede its use.
 */
#pragma once

#include <quill/quill.h>

#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

// Annotations as a host makes and reads them: through the public classes alone.

namespace content {

// The factory picks the class at run time from T's type id and the cast is not checked, so T has
// to be the very class that id stands for. The result is dereferenced at once, so the factory must
// be able to make it.
template <class T> T& newAnnotation(VorUnitHierarchy& node) {
    return *static_cast<T*>(VorEntityFactory::createPMI(T::classTypeID(), &node));
}

inline void addAnnotations(VorUnitHierarchy& node) {
    node.setValidationVersion(1, 0);
    // Filled in by addValueText further down and not usable before that.
    VorPMIText* text = nullptr;

    auto& datum = newAnnotation<VorPMIDatumFeatureSymbol>(node);
    datum.setLabel("A", Visible);
    // The target is made before the datum refers to it, because the reference consists of its id
    // and CAD type. describeAnnotations doesn't list datum targets as a type of their own; this
    // one shows up through the datum's " target " entry.
    const auto& target = newAnnotation<VorPMIDatumTarget>(node);
    datum.addDatumTargetReference(target.getId(), target.getCadType(), "", -1);

    auto& frame = newAnnotation<VorPMIFeatureControlFrame>(node);
    frame.setCharacteristic(CharacteristicPOSITION, Visible);
    // The number tc serves as compartment index and as datum group: compartment 0 gets "0.2" and
    // group 0, compartment 1 gets "0.05" and group 1. A compartment is added before its value, and
    // a datum slot before its reference, since the setters address them by index. Both refer to
    // the same datum.
    for (int tc : {0, 1}) {
        frame.addToleranceCompartment();
        frame.setToleranceCompartmentValue(tc, tc ? "0.05" : "0.2", Visible);
        frame.addToleranceCompartmentDatum(tc, VorPMIFCFDatumGroup(tc));
        frame.setToleranceCompartmentDatumReference(tc, VorPMIFCFDatumGroup(tc), 0, datum.getId(),
                                                    datum.getCadType(), "", -1);
    }
    frame.addLeader();
    frame.addLeaderJog(0, 1, 2, 3, Hidden);
    frame.setLeaderReference(0, 3, 49, "", Visible);
    frame.addReference(3, 49, "", -1);

    auto& dimension = newAnnotation<VorPMIDimension>(node);
    dimension.setValue(12.5, Visible);
    dimension.setUpperDelta(0.1, Hidden);
    dimension.addValueText(text);
    text->addItem("12,5 \u00b5m");
    // The value holds a semicolon and a line break. AnnotationText writes values as they are, so
    // the text of one annotation can run over several lines.
    dimension.addGeneralAttribute("Checked by", "two;\nlines", "", "QA", MeasureEnumNONE, DataTypeSTRING, 1,
                                  Visible);
    dimension.addValidationLength(VorPMIAnnotation::PolylineLength, 2.5, VorMILLIMETERS);
    dimension.setPrime(0);

    // Right and up are written as points, not directions: less the origin they are (1, 0, 0) and
    // (0, 1, 0).
    const double origin[] = {1, 1, 0}, right[] = {2, 1, 0}, up[] = {1, 2, 0}, box[] = {0, 0, 4, 0, 0, 2};
    const double points[] = {0, 0, 1, 0, 1, 1, 0, 1}, colours[] = {1, 0, 0, 0.5, 0, 0, 1, 0.5};
    const int starts[] = {0, 2, 4}, widths[] = {1, 3};
    const VorPMIPolylineStyle styles[] = {DashedStyle, Railway};
    const unsigned ids[] = {4, 5};
    dimension.setVisualFrame(origin, right, up);
    dimension.setVisualPolylines(2, 3, 0, starts, nullptr, points, widths, styles, 4, colours, ids);
    dimension.addVisualTextData(1, "12,5", box, 4, colours, 1, 6);
    // The 0 is the index of the text added just above, so the text has to be there first.
    dimension.setVisualTextDataPolyline(0, 2, 3, 0, starts, nullptr, points);
    // Triangle holds starts again: 0, 3 is a single polygon of three corners, which index the 2D
    // vertices.
    const int types[] = {1, 0}, triangle[] = {0, 3}, corners[] = {0, 1, 2};
    const float vertices[] = {0, 0, 1, 0, 0, 1};
    dimension.setVisualPolygonData(2, 2, 2, 3, types, triangle, corners, false, false, false, vertices,
                                   nullptr, nullptr, nullptr, ids);

    VorPMISurfaceFinish* finish = nullptr;
    newAnnotation<VorPMILineWeld>(node).addSurfaceFinish(finish);
    finish->setRoughness("Ra 3.2", Visible);

    auto& table = newAnnotation<VorPMITable>(node);
    table.setColumnCount(2, Visible);
    table.setRowCount(1, Visible);
    VorPMITableRow* row = nullptr;
    VorPMITableCell* cell = nullptr;
    // The row and the cell are handed back by the calls that add them, so a level can be filled
    // only after the one above it exists.
    table.addRow(row);
    row->addCell(cell);
    cell->setMergeAcross(2, Visible);
}

// The constructor does all the reading and str merely returns the result, so later changes to the
// annotation don't show.
class AnnotationText {
  public:
    explicit AnnotationText(VorPMIAnnotation& annotation) {
        VorString name;
        int prime = 0;
        annotation.getName(name);
        annotation.getPrime(prime);
        _out << name << " prime " << prime;
        // An imported weld shows the keys of its finish as its own until the finish is asked for.
        VorPMISurfaceFinish* finish = nullptr;
        // Has to stay ahead of the call of properties, or the finish's keys could be listed twice,
        // in the braces and as the weld's own. The finish is an annotation too, so a nested
        // AnnotationText describes it.
        if (auto* weld = dynamic_cast<VorPMILineWeld*>(&annotation); weld && weld->getSurfaceFinish(finish))
            _out << " {" << AnnotationText(*finish).str() << "}";
        properties(annotation);
        links(annotation);
        drawing(annotation);
        VorUnits unit;
        // The type test comes first, so the length is asked of dimensions alone. Length and unit
        // have no value until the getter succeeds.
        if (double length; annotation.isOfType(VorEntity::VorPMIDIMENSION) &&
                           annotation.getValidationLength(annotation.PolylineLength, length, unit))
            _out << " length " << length << " " << unit;
    }
    std::string str() const { return _out.str(); }

  private:
    void properties(const VorPMIAnnotation& annotation) {
        std::vector<std::string> all; // a file keeps no order of these
        for (int i = 0, hidden; i < annotation.numProperties(); ++i)
            if (VorString key, value; annotation.getAttrProperty(i, key, value, hidden))
                all.push_back(
                    (std::ostringstream() << " " << key << "=" << value << (hidden ? "*" : "")).str());
        // Sorts by the whole text, key first and then value, so equal keys stay as separate
        // entries in a fixed order.
        std::ranges::sort(all);
        for (const std::string& property : all) _out << property;
    }

    // Count is used for one kind of link after another; each loop relies on the number fetched
    // just before it. The path is fetched because the getters demand it, but isn't printed.
    void links(const VorPMIAnnotation& annotation) {
        int count = 0, id, type;
        VorString path;
        annotation.numReference(count);
        for (int i = 0; i < count && annotation.getReference(i, id, type, path); ++i)
            _out << " >" << id << "/" << type;
        if (const auto* datum = dynamic_cast<const VorPMIDatumFeatureSymbol*>(&annotation);
            datum && datum->numDatumTargetReferences(count))
            for (int i = 0; i < count && datum->getDatumTargetReference(i, id, type, path); ++i)
                _out << " target " << id;
        const auto* frame = dynamic_cast<const VorPMIFeatureControlFrame*>(&annotation);
        // What follows is for feature control frames, so new links for other kinds belong above
        // this line.
        if (!frame || !frame->numToleranceCompartment(count)) return;
        for (int tc = 0, datums = 0; tc < count; ++tc)
            for (const VorPMIFCFDatumGroup group : {PRIMARY, SECONDARY, TERTIARY})
                for (int i = 0; frame->numToleranceCompartmentDatum(tc, group, datums) && i < datums; ++i)
                    if (frame->getToleranceCompartmentDatumReference(tc, group, i, id, type, path))
                        _out << " datum " << tc << "." << group << "." << i << ">" << id;
    }

    // A null array leaves no trace, not even its name, so an absent array differs from an empty
    // one.
    template <class T> void show(const char* name, const T* values, int count) {
        if (values) _out << " " << name;
        for (int i = 0; i < count && values; ++i) _out << " " << values[i];
    }
    // For arrays that the caller has to free: the pointer is dead after this call.
    template <class T> void take(const char* name, T* values, int count) {
        show(name, values, count);
        VorEntityFactory::deleteMemory(values);
    }

    void drawing(const VorPMIAnnotation& annotation) {
        int count = 0, dim, numIndices, numTypes, numVertices, components, font, hasId, *indices, *types,
            *more;
        double frame[9], box[6], colour[4], *points, *colours;
        unsigned id, *ids;
        annotation.numVisualTextData(count);
        // Without visual text nothing is drawn up at all, not even polylines or polygons.
        if (count == 0) return;
        annotation.getVisualFrame(frame, frame + 3, frame + 6);
        show("frame", frame, 9);
        for (int i = 0; i < count; ++i) {
            VorString text;
            annotation.getVisualTextData(i, font, text, box, components, colour, hasId, id);
            _out << " '" << text << "' " << font << " #" << id;
            show("box", box, 6);
            show("colour", colour, components);
            if (annotation.getVisualTextDataPolyline(i, dim, numIndices, numTypes, indices, types, points))
                show("strokes", points, dim * indices[numIndices - 1]);
        }
        if (VorPMIPolylineStyle * styles; annotation.getVisualPolylines(
                dim, numIndices, numTypes, indices, types, points, more, styles, components, colours, ids)) {
            // The points come before the starts, because their count is read from the last start
            // and take frees that array. With two 2D lines of two points each that is 2 * 4 = 8
            // numbers.
            take("lines", points, dim * indices[numIndices - 1]);
            take("starts", indices, numIndices);
            take("types", types, numTypes);
            take("widths", more, numIndices - 1);
            take("styles", styles, numIndices - 1);
            take("colours", colours, components * (numIndices - 1));
            take("ids", ids, numIndices - 1);
        }
        bool bound[3];
        float* arrays[4];
        if (annotation.getVisualPolygonData(dim, numIndices, numTypes, numVertices, types, indices, more,
                                            bound[0], bound[1], bound[2], arrays[0], arrays[1], arrays[2],
                                            arrays[3], ids)) {
            // Again the corners go first, as their count is the last start.
            take("polygons", more, indices[numIndices - 1]);
            take("starts", indices, numIndices);
            take("types", types, numTypes);
            // The arrays that addAnnotations passed as null print nothing if they come back null.
            for (float* values : arrays) take("vertices", values, 2 * numVertices);
            take("ids", ids, numIndices - 1);
        }
    }

    std::ostringstream _out;
};

inline std::string describeAnnotations(VorUnitHierarchy& node) {
    std::string out;
    // Goes type by type in this fixed order, so the order in which annotations of different types
    // were made doesn't matter; within a type the node's own order counts. A type added here must
    // derive from VorPMIAnnotation, as the cast below isn't checked.
    for (const auto type : {VorEntity::VorPMIDATUMFEATURESYMBOL, VorEntity::VorPMIFEATURECONTROLFRAME,
                            VorEntity::VorPMIDIMENSION, VorEntity::VorPMILINEWELD, VorEntity::VorPMITABLE})
        for (int i = 0; i < node.numPMI(type); ++i)
            if (VorPMIEntity* entity = nullptr; node.getPMI(i, entity, type))
                out += AnnotationText(static_cast<VorPMIAnnotation&>(*entity)).str() + "\n";
    return out;
}

} // namespace content
