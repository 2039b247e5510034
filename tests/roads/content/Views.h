/*
 * Sets up a presentation through the public accessors and reads it back through the matching
 * getters. addViews creates reference geometry, a note with a font of its own, sections, a region,
 * views and the sets and lists that hold them, each made by created() under a fixed name.
 * ViewsText looks entities up by those names and offers each to a row of parts, which write what
 * their getters answer. A name changed in addViews has to change in ViewsText too, or the entity
 * drops out of the text.
 */
#pragma once

#include <quill/quill.h>

#include <sstream>
#include <string>

// How a model is presented, as a host sets it up and reads it: views, sections, reference geometry, a font.

namespace content {

// The type id comes from T itself, which is what makes the unchecked cast valid. The name is also
// the key by which ViewsText::named finds the entity.
template <class T> T& created(VorUnitHierarchy& node, const char* name) {
    auto& entity = *static_cast<T*>(VorEntityFactory::createPMI(T::classTypeID(), &node));
    entity.setName(name);
    return entity;
}

/// The font index of the set of that name. A new one has an "i" with a stem of that height.
inline int glyphSet(const VorString& name, double height = 0.5) {
    int font = VorPMIGlyphSetTable::_findUID(name);
    // Zero means that no set has this name. For a known name the height is ignored, so another
    // height needs another name.
    if (font) return font;
    const VorEntityPtr<VorPMIGlyph> glyph = VorEntityFactory::createGlyph(VorEntity::VorPMIOUTLINEGLYPH);
    const int straight = 1, start = 0, code = 'i';
    // Points as pairs of x and y: the stem is a rectangle 0.25 wide, the dot a triangle from y =
    // 0.75 to 1. With the default height of 0.5 the two stay apart.
    const double stem[] = {0, 0, 0.25, 0, 0.25, height, 0, height}, dot[] = {0, 0.75, 0.25, 0.75, 0, 1};
    // The count is of points, so 4 goes with eight numbers here and 3 with six below.
    static_cast<VorPMIOutlineGlyph&>(*glyph).addOutlineLoop(1, 1, &straight, &start, 4, stem);
    static_cast<VorPMIOutlineGlyph&>(*glyph).addOutlineLoop(1, 1, &straight, &start, 3, dot);
    VorPMIGlyph* glyphs[] = {glyph};
    // Fills in the font index that the function returns.
    VorPMIGlyphSetTable::addGlyphSet(name, 1, &code, glyphs, font);
    return font;
}

inline VorPMINote& addNoteIn(VorUnitHierarchy& node, int font) {
    auto& note = created<VorPMINote>(node, "note");
    // Three points, (0, 0), (2, 0) and (0, 1), which span a box 2 wide and 1 high.
    const double box[] = {0, 0, 2, 0, 0, 1};
    note.addVisualTextData("i i", box, font, 0, 0);
    return note;
}

inline void addReferenceGeometry(VorUnitHierarchy& node) {
    // Four corners shared by the entities below, each taking as many from the front as it needs:
    // two for the axis, three for the cylinder, four for the circle. The last corner has z = 0.5
    // and so lies off the plane through the other three.
    const double points[] = {0, 0, 0, 2, 0, 0, 2, 1, 0, 0, 1, 0.5};
    auto& point = created<VorPMIReferencePoint>(node, "point");
    point.setPoint(1, 2, 3);
    point.setDrawStyleType(VorPMI_POINT_ANCHOR_MARKER);
    point.setDrawStyleWidth(TextThicknessTHIN);
    point.setLayer(4);
    auto& axis = created<VorPMIReferenceAxis>(node, "axis");
    axis.setAxis(points);
    axis.setEndArrow(RefGeomArrowTypeCone);
    axis.setDrawStyleType(VorPMI_LINE_RAILWAY);
    axis.setWidth(WidthMeasurementPIXELS, 2.5);
    auto& plane = created<VorPMIReferencePlane>(node, "plane");
    plane.setPlane(points);
    plane.setVisibility(0);
    plane.setMaterialDiffuseColour(1, 0.5, 0.25, 1);
    // Takes the first, second and fourth corner: (0, 0, 0), (2, 0, 0) and (0, 1, 0.5).
    created<VorPMICoordinateSystem>(node, "system").setCoordinateFrame(points, points + 3, points + 9);
    auto& circle = created<VorPMIReferenceCircle>(node, "circle");
    circle.setRadius(3, Visible);
    circle.setCirclePoints(4, points);
    created<VorPMIReferenceCylinder>(node, "cylinder").setCylinderPoints(3, points);
}

// The order matters: views, sets and groups take their members by id and type, so the note and the
// sections have to exist before them.
inline void addViews(VorUnitHierarchy& node) {
    const double low[] = {0, 0, 1}, high[] = {0, 0, 4}, x[] = {1, 0, 0}, z[] = {0, 0, 1};
    addReferenceGeometry(node);
    const VorPMINote& note = addNoteIn(node, glyphSet("Views"));

    auto &symbol = created<VorPMICuttingPlaneSymbol>(node, "A"),
         &twin = created<VorPMICuttingPlaneSymbol>(node, "B");
    for (auto* each : {&symbol, &twin}) each->setCuttingPlaneSymbol(CutterTypePLANE, Visible);
    // Symbol A has a single origin at z = 2, while B has two planes, at z = 1 and z = 4, and
    // serves the section group.
    symbol.setPlaneOrigin(0, 0, 2, Visible);
    twin.addPlane(low, x, z, 1, Visible);
    twin.addPlane(high, x, z, 0, Visible);
    const VorEntityPtr<VorCrosshatchPattern> pattern = VorEntityFactory::createCrosshatchPattern("cast iron");
    VorCrosshatchGroup* lines = nullptr;
    VorCrosshatchLineSegment dash{1, 0};
    // Fills the pointer to the group, to which the line is then added, so it can't be moved below.
    pattern->addGroup(lines);
    lines->addLine(1, &dash, 1);
    auto& section = created<VorPMISection>(node, "A-A");
    section.setDerivesFromCuttingPlaneSymbol(&symbol, Visible);
    section.setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, pattern, Visible);
    section.setComponentReferenceState(SectionComponentStateEXCLUSIVE);
    section.addComponentReference(5, {});
    section.addCurveReference(8, 48, {}, Visible);
    auto& slab = created<VorPMISectionGroup>(node, "B-B");
    slab.setDerivesFromCuttingPlaneSymbol(&twin, Visible);

    auto& region = created<VorPMIRegion>(node, "region");
    // The area has to be added before a curve can refer to its index. Area 0 gets curve 20 and
    // face 30, area 1 curve 21 and face 31.
    for (int area : {0, 1}) {
        region.addArea();
        region.addAreaCurveReference(area, 20 + area, 48);
        region.addFace(30 + area, 49);
    }

    auto &front = created<VorPMIModelView>(node, "front"), &cut = created<VorPMIModelView>(node, "cut");
    front.setEyePosition(0, -8, 0.5);
    front.setStyle(ModelViewStyleSHADEDWITHEDGES, Visible);
    front.addMember(note.getId(), note.getCadType());
    cut.setCameraType(CameraTypeORTHOGRAPHIC, Visible);
    // The cast up to the base gives both elements of the list one type, so a section and a section
    // group go through the same loop.
    for (const VorPMISection* shown : {&section, static_cast<VorPMISection*>(&slab)})
        cut.addMember(shown->getId(), shown->getCadType());
    const VorEntityPtr<VorEntityList> layers = VorEntityFactory::createEntityList();
    // The same layer number as that of the reference point, here held by a view.
    layers->append(VorEntityFactory::getLayerManager()->createLayer(4));
    VorEntityFactory::getLayerManager()->addLayers(&cut, layers);

    auto& set = created<VorPMIViewSet>(node, "cuts");
    set.addModelView(cut.getId(), cut.getCadType());
    auto& group = created<VorPMIDesignGroup>(node, "remarks");
    group.addEntity(note.getId(), note.getCadType());
    group.addDGProperty("owner", "casting", "who decides");
    VorPMIModelViewList& order = *VorEntityFactory::createModelViewList(&node);
    order.setName("order");
    order.setCurrent(1);
    // The list holds a set and then a single view, and the text shows them in the order the list
    // returns.
    order.addMember(&set);
    order.addMember(&front);
}

/// Writes what the getters of the entities answer. What a getter doesn't have is left out.
class ViewsText {
  public:
    // The names are in a fixed order, so the text doesn't depend on the order of creation. A name
    // that isn't found writes nothing.
    explicit ViewsText(VorUnitHierarchy& node) {
        for (const char* name : {"point", "axis", "plane", "system", "circle", "cylinder", "note", "A-A",
                                 "B-B", "region", "front", "cut", "cuts", "remarks"})
            if (VorPMIEntity* entity = named(node, name)) {
                _out << name << " (" << entity->getId() << "):";
                // The parts are tried in this order, which is also their order in the text.
                // Several can apply: "B-B" passes through both section and group.
                tell(entity, &ViewsText::looks, &ViewsText::shape, &ViewsText::note, &ViewsText::section,
                     &ViewsText::group, &ViewsText::region, &ViewsText::view, &ViewsText::set,
                     &ViewsText::folder);
                _out << "\n";
            }
        VorPMIModelViewList* list = nullptr;
        // Stops at the first index that isn't answered, so the pointer is used after a successful
        // call.
        for (int i = 0; i < node.numPMIModelViewLists() && node.GetPMIModelViewList(i, list); ++i)
            order(*list);
    }
    std::string text() const { return _out.str(); }

    // Searches from the front and returns the first entity of that name, or null. A second one
    // with the same name would stay unseen, so names have to be unique.
    static VorPMIEntity* named(VorUnitHierarchy& node, const VorString& wanted) {
        VorPMIEntity* entity = nullptr;
        VorString name;
        for (int i = 0; i < node.numPMI(VorEntity::VorPMIENTITY); ++i)
            if (node.getPMI(i, entity, VorEntity::VorPMIENTITY) && entity->getName(name) && name == wanted)
                return entity;
        return nullptr;
    }

  private:
    // Each part names its class by its parameter type, and runs if the entity can be cast to it. A
    // new part needs just a method with such a parameter and a place in the call above.
    template <class... T> void tell(VorPMIEntity* entity, void (ViewsText::*... parts)(T&)) {
        ((dynamic_cast<T*>(entity) ? (this->*parts)(*dynamic_cast<T*>(entity)) : void()), ...);
    }
    template <class... T> void say(const char* what, const T&... values) {
        _out << " " << what;
        ((_out << " " << values), ...);
        _out << ";";
    }
    // Takes a run of doubles. For a double pointer and an int this is preferred to the template,
    // which would print the address; callers write +_v to turn the array into such a pointer.
    void say(const char* what, double* values, int count) {
        _out << " " << what;
        for (int i = 0; i < count; ++i) _out << " " << values[i];
        _out << ";";
    }
    // Takes over an array that a getter allocated: it is written first and then released, so the
    // caller must not use it afterwards.
    void sayTaken(double* values, int count) {
        say("points", values, count);
        VorEntityFactory::deleteMemory(values);
    }

    // A getter that fails leaves its item out, so an attribute that isn't set differs from one set
    // to zero.
    void looks(VorPMIReferenceGeometry& g) {
        if (VorPMIRefGeomDrawType style; g.getDrawStyleType(style)) say("style", style);
        if (VorPMITextLineThickness width; g.getDrawStyleWidth(width)) say("thickness", width);
        if (g.getWidth(WidthMeasurementPIXELS, _v[0])) say("pixels", _v[0]);
        if (g.getMaterialDiffuseColour(_v[0], _v[1], _v[2], _v[3])) say("diffuse", +_v, 4);
        if (g.getVisibility(_n)) say("visibility", _n);
        if (g.getLayer(_n)) say("layer", _n);
    }
    void shape(VorPMIReferenceGeometry& g) {
        double* points = nullptr;
        VorPMIReferenceGeometryArrowType arrow{};
        if (auto* p = dynamic_cast<VorPMIReferencePoint*>(&g); p && p->getPoint(_v[0], _v[1], _v[2]))
            say("at", +_v, 3);
        // getAxis stands last in the condition because it allocates. If the arrow isn't answered
        // it isn't called, and there is nothing to release.
        if (auto* a = dynamic_cast<VorPMIReferenceAxis*>(&g);
            a && a->getEndArrow(arrow) && a->getAxis(points)) {
            say("arrow", arrow);
            sayTaken(points, 6);
        }
        // Fifteen numbers are five points, one more than the four corners in the array given to
        // setPlane.
        if (auto* p = dynamic_cast<VorPMIReferencePlane*>(&g); p && p->getPlane(points)) sayTaken(points, 15);
        // The three outputs fill the nine numbers in one row, three at a time.
        if (auto* s = dynamic_cast<VorPMICoordinateSystem*>(&g);
            s && s->getCoordinateFrame(_v, _v + 3, _v + 6))
            say("frame", +_v, 9);
        if (auto* c = dynamic_cast<VorPMIReferenceCircle*>(&g);
            c && c->getRadius(_v[0]) && c->getCirclePoints(_n, points)) {
            say("radius", _v[0]);
            // The getter sets the count of points, three numbers each, so four points write
            // twelve.
            sayTaken(points, 3 * _n);
        }
        if (auto* c = dynamic_cast<VorPMIReferenceCylinder*>(&g); c && c->getCylinderPoints(_n, points))
            sayTaken(points, 3 * _n);
    }
    void note(VorPMINote& note) {
        int font = 0, lines = 0, *ends = nullptr;
        float* xy = nullptr;
        VorPMIGlyph* found = nullptr;
        // The font has to be read from the note before its glyph can be looked up. The box takes
        // the first six numbers of _v, which leaves _v[6] free for the next output.
        if (!note.getVisualTextData(0, _text, _v, font, _v[6], _n) ||
            !VorPMIGlyphSetTable::getGlyphSetCharacter(font, 'i', found))
            return;
        const VorEntityPtr<VorPMIGlyph> glyph = found;
        if (!static_cast<VorPMIPolygonGlyph&>(*glyph).getOutline(_n, lines, ends, xy)) return;
        _out << " " << _text << " drawn as";
        // The entry after the last line is the total number of points, each an x and a y. With two
        // lines and ends of 0, 4 and 7 this would write 14 numbers.
        for (int i = 0; i < 2 * ends[lines]; ++i) _out << " " << xy[i];
        VorEntityFactory::deleteMemory(ends);
        VorEntityFactory::deleteMemory(xy);
    }
    void section(VorPMISection& s) {
        VorPMICuttingPlaneSymbol* symbol = nullptr;
        VorCrosshatchPattern* pattern = nullptr;
        if (s.getDerivesFromCuttingPlaneSymbol(symbol) && symbol->getName(_text)) say("from", _text);
        // Position, normal and axis are written together or not at all. The planes of a section
        // group are written by group().
        if (s.isOfType(VorEntity::VorPMISECTION) && s.getPosition(_v[0], _v[1], _v[2]) &&
            s.getNormal(_v[3], _v[4], _v[5]) && s.getReferenceAxis(_v[6], _v[7], _v[8]))
            say("plane", +_v, 9);
        if (VorSectionCrosshatchMethod method;
            s.getCrosshatchMethod(method, pattern) && pattern->getName(_text))
            say("hatch", method, _text);
        if (VorPMISectionComponentState state; s.getComponentReferenceState(state)) say("state", state);
        // The count is read again before each step because _n is shared. If it can't be read, the
        // loop doesn't start.
        for (int i = 0; s.numComponentReferences(_n) && i < _n && s.getComponentReference(i, _id, _text); ++i)
            say("component", _id);
        for (int i = 0; s.numCurveReferences(_n) && i < _n && s.getCurveReference(i, _id, _type, _text); ++i)
            say("curve", _id);
    }
    void group(VorPMISectionGroup& g) {
        // Each plane fills _v anew: three numbers of position, three of normal and three of
        // reference axis.
        for (int i = 0;
             g.numPlanes(_n) && i < _n && g.getPlane(i, _v, _v + 3) && g.getPlaneReferenceAxis(i, _v + 6);
             ++i)
            say("plane", +_v, 9);
    }
    void region(VorPMIRegion& r) {
        // Writes the first curve of each area, at index 0; further curves of an area would not
        // appear.
        for (int i = 0; r.numAreas(_n) && i < _n && r.getAreaCurveReference(i, 0, _id, _type, _text); ++i)
            say("curve", _id);
        for (int i = 0; r.numFaces(_n) && i < _n && r.getFace(i, _id, _type, _text); ++i) say("face", _id);
    }
    void view(VorPMIModelView& v) {
        if (v.getEyePosition(_v[0], _v[1], _v[2])) say("eye", +_v, 3);
        if (VorPMICameraType type; v.getCameraType(type)) say("camera", type);
        if (VorPMIModelViewStyle style; v.getStyle(style)) say("style", style);
        for (int i = 0; v.numMembers(_n) && i < _n && v.getMember(i, _id, _type, _text); ++i)
            say("shows", _id, _type);
        VorEntityList* layers = nullptr;
        if (!VorEntityFactory::getLayerManager()->getLayers(&v, layers)) return;
        // Holds the list until the end of the method, also when the loop stops early.
        const VorEntityPtr<VorEntityList> held = layers;
        for (int i = 0; i < layers->length() && static_cast<VorLayer*>((*layers)[i])->getId(_id); ++i)
            say("layer", _id);
    }
    void set(VorPMIViewSet& s) {
        for (int i = 0; s.numModelViews(_n) && i < _n && s.getModelView(i, _id, _type); ++i) say("view", _id);
    }
    void folder(VorPMIDesignGroup& g) {
        for (int i = 0; g.numEntities(_n) && i < _n && g.getEntity(i, _id, _type, _text); ++i)
            say("holds", _id, _type);
        VorString key, description;
        // Ends at the first property that isn't answered, and writes key, value and description in
        // one item.
        for (int i = 0; i < g.numProperties() && g.getDGProperty(i, key, _text, description); ++i)
            say("with", key, _text, description);
    }
    void order(VorPMIModelViewList& list) {
        if (list.getName(_text) && list.getCurrent(_n)) say("list", _text, _n);
        VorPMIEntity* member = nullptr;
        // Reuses _text for the names of the members, which works because the name of the list has
        // been written by then.
        for (int i = 0; list.numMembers(_n) && i < _n && list.getMember(i, member) && member->getName(_text);
             ++i)
            say("then", _text);
    }

    std::ostringstream _out;
    // For the outputs of getters
    double _v[9] = {};
    // Shared by the parts, so a value lasts until the next getter writes to it and has to be
    // written out before that.
    int _n = 0, _id = 0, _type = 0;
    VorString _text;
};

inline std::string describeViews(VorUnitHierarchy& node) { return ViewsText(node).text(); }

} // namespace content
