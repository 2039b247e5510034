/*
 * Builds wires with names, draw styles, layers, materials, properties and reference sets, sends
 * them through files and compares what comes back. The fixture holds a small tree of assembly,
 * part and B-rep, and the tests hang their wires into that B-rep before writing. One helper
 * flattens the looks of a wire into a string, so a comparison covers them at once. Wires are
 * matched by their position in the B-rep, which means that their order has to survive the trip
 * too. Options set on the exporter and importer stay in force until a test changes them.
 */
#include "Models.h"
#include "Road.h"

#include <quill/hierarchy/references/_VorReferenceSet.h>

#include <climits>
#include <set>

namespace {

class WireLooks : public RoadTest {
  protected:
    // The members below are initialised before this body runs, so the tree can be put together
    // here. Both the export and the import option ask for the B-rep beside the meshes, since the
    // wires hang in the B-rep.
    WireLooks() {
        harness->addChild(part);
        part->setUnits(VorMILLIMETERS);
        part->setBrep(brep.get());
        exporter->setExportOption(X::VorTESS_AND_BREP);
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    }
    // The id also sets the height of the line: id 5 runs from (0, 5, 0) to (1, 5, 0). Wires with
    // the same id therefore lie exactly on each other, which several tests rely on. The B-rep
    // holds the wire once it is added, and the plain pointer is only borrowed.
    VorWire* addWire(int id) {
        VorWire* wire = VorEntityFactory::createWire(id);
        const VorEntityPtr<VorPoint> from = VorEntityFactory::createPoint(0, id, 0),
                                     to = VorEntityFactory::createPoint(1, id, 0);
        wire->setCurve(VorEntityFactory::createLineCurve(from, to));
        brep->addChild(wire);
        return wire;
    }
    static VorPart& partOf(VorHierarchy* root) {
        return *static_cast<VorPart*>(static_cast<VorAssembly*>(root)->child(0));
    }
    // The index counts the wires of the B-rep in their order. A missing B-rep or wire throws
    // instead of returning null, so a lost wire ends the test with a message and callers may
    // dereference at once.
    static VorWire& wireOf(VorHierarchy* root, int index) {
        VorBrep* found = nullptr;
        VorWire* wire = nullptr;
        if (!partOf(root).getBrep(found) || !found->getChild(wire, index))
            throw std::runtime_error("no such wire");
        return *wire;
    }
    // Two wires look alike when these strings are equal. Material and texture add nothing when
    // they are null, and properties follow in their stored order, so a changed order counts as a
    // difference as well.
    static std::string looksOf(VorWire& wire) {
        VorString name, key;
        VorWire::lineType type;
        VorWire::lineWidth width;
        VorMaterial* material = nullptr;
        VorTexImage* texture = nullptr;
        float custom;
        int visible, isReference, layer, count;
        wire.getName(name);
        wire.getVisibility(visible);
        wire.getReferenceGeom(isReference);
        wire.getDrawStyle(type, width, custom);
        wire.getLayer(layer);
        wire.getMaterial(material);
        wire.getTexImage(texture);
        wire.numProps(count);
        std::ostringstream out;
        out << name << " " << visible << isReference << " " << type << "/" << width << "/" << custom << " "
            << layer << " " << quill::referenceSetNames(wire)
            << (material ? describe::material(*material) : "")
            << (texture ? describe::texture(*texture) : "");
        for (int i = 0; i < count; ++i)
            if (VorProperty* property = nullptr; wire.getProp(i, key, property))
                out << describe::property(*property);
        return out.str();
    }

    const VorEntityPtr<VorAssembly> harness = VorEntityFactory::createAssembly("harness", 1);
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("wires", 1);
    const VorEntityPtr<VorBrep> brep = VorEntityFactory::createBrep();
};

// The second round writes what the first one read, and both results are held against the wires as
// they were built. A loss that shows only when a read model is written again is found that way.
TEST_F(WireLooks, comeBackFromEveryExportAndAreNoPMI) {
    VorWire *full = addWire(5), *wide = addWire(0), *nameless = addWire(-1), *plain = addWire(9);
    full->setName("axis, 1");
    full->setVisibility(0);
    full->setReferenceGeom(1);
    full->setDrawStyle(VorWire::VorCENTER_DASHED, VorWire::VorTHIN);
    full->setLayer(0);
    full->setMaterial(models::material(1 / 3.f, VorAttrib::VorINHERITED)); // no mesh shows it
    VorMaterial* material = nullptr;
    full->getMaterial(material);
    models::hatch(*material);
    full->setTexImage(models::texture());
    full->addProp(VorEntityFactory::createProperty("a:1:", "two\nlines"));
    full->addProp(VorEntityFactory::createProperty("count", -3));
    // One very large and one very small value under the same key show whether the text or number
    // format of a property keeps the range of a float.
    for (float weight : {1e30f, 1e-7f}) full->addProp(VorEntityFactory::createProperty("weight", weight));
    full->addProp(VorEntityFactory::createProperty("weight", "unknown")); // a key may occur again
    full->addProp(VorEntityFactory::createProperty("weighed", 2024, 1, 29, 23, 59, 58));
    wide->setDrawStyle(VorWire::VorCENTER_DASHED_DASHED, VorWire::VorCUSTOM, 1e35f);
    nameless->setDrawStyle(VorWire::VorSOLID, VorWire::VorCUSTOM, 1e-7f);
    // The comma in the second name is there to collide with the comma that separates names in the
    // list checked at the end.
    for (const char* name : {"A", "B,C"})
        ASSERT_TRUE(
            VorEntityFactory::getReferenceSetManager()->createReferenceSet(harness, name)->add(nameless));

    VorEntityPtr<VorHierarchy> model = harness.get();
    for (const std::string folder : {"first", "second"}) {
        ASSERT_TRUE(write(model, folder));
        EXPECT_EQ(codes, Codes());
        model = read(folder + "/harness.jt");
        EXPECT_EQ(codes, Codes());
        int index = 0;
        for (VorWire* wire : {full, wide, nameless, plain})
            EXPECT_EQ(looksOf(wireOf(model, index++)), looksOf(*wire));
        for (VorPart* each : {part.get(), &partOf(model)})
            EXPECT_EQ(each->numPMI(VorEntity::VorPMIENTITY) + each->numPMIAssociation(), 0);
        // Takes effect for the second read, so the wires have to come back with their looks even
        // when no PMI is loaded.
        importer->setPMILoadOption(I::VorNONE);
    }
    // The nameless wire was added third, hence index 2. The comma inside "B,C" comes out escaped,
    // which keeps two sets distinguishable from three.
    EXPECT_EQ(quill::referenceSetNames(wireOf(model, 2)), "A,B\\,C");
}

// The five wires share id 5 and one position, so neither can tell them apart. The curveless one
// stands fourth in the B-rep but is not written; the last wire, at index 4 before, is thus
// expected at index 3 and must not inherit the name "lost".
TEST_F(WireLooks, stayApartWhenWiresShareAnId) {
    VorWire *plain = addWire(5), *hidden = addWire(5), *named = addWire(5);
    const VorEntityPtr<VorWire> curveless = VorEntityFactory::createWire(5);
    brep->addChild(curveless); // which no file has
    VorWire* last = addWire(5);
    hidden->setVisibility(0);
    named->setName("axis");
    curveless->setName("lost");
    last->addProp(VorEntityFactory::createProperty("weight", 2));
    const Messages warnings;
    ASSERT_TRUE(write(harness));
    const auto back = read("out/harness.jt");
    int index = 0;
    for (VorWire* wire : {plain, hidden, named, last})
        EXPECT_EQ(looksOf(wireOf(back, index++)), looksOf(*wire));
}

// The names "1" to "6" identify the wires whatever becomes of their ids. Negative and repeated ids
// may be replaced, but those read must be at least 0 and distinct; the insertion into the set
// fails on a repeat.
TEST_F(WireLooks, comeBackWhateverNumbersTheHostGives) {
    std::vector<VorWire*> wires;
    for (int id : {INT_MAX, -1, -5, 0, INT_MIN, -5}) {
        wires.push_back(addWire(id));
        wires.back()->setName(std::to_string(wires.size()).c_str());
    }
    ASSERT_TRUE(write(harness));
    EXPECT_EQ(codes, Codes());
    const auto back = read("out/harness.jt");
    std::set<int> ids;
    for (int i = 0, id = 0; i < std::ssize(wires); ++i) {
        EXPECT_EQ(looksOf(wireOf(back, i)), looksOf(*wires[std::size_t(i)]));
        wireOf(back, i).getId(id);
        EXPECT_TRUE(id >= 0 && ids.insert(id).second);
    }
}

// Both wires get equal default materials, which a reader could merge into one object. Changing the
// first after reading must leave the second as it was, so its looks are taken before the change.
TEST_F(WireLooks, haveMaterialsOfTheirOwn) {
    for (int id : {1, 2}) addWire(id)->setMaterial(VorEntityFactory::createMaterial());
    ASSERT_TRUE(write(harness));
    const auto back = read("out/harness.jt");
    const std::string before = looksOf(wireOf(back, 1));
    VorMaterial* material = nullptr;
    ASSERT_TRUE(wireOf(back, 0).getMaterial(material) && material);
    material->setShininess(99);
    EXPECT_EQ(looksOf(wireOf(back, 1)), before);
}

TEST_F(WireLooks, stayApartWhereWiresLieOnEachOther) {
    std::vector<std::string> expected;
    // Same id, same line: the red value is the only thing that differs between the three.
    for (const float red : {0.25f, 0.5f, 0.75f}) {
        VorWire* wire = addWire(1);
        wire->setMaterial(models::material(red, VorAttrib::VorINHERITED));
        expected.push_back(looksOf(*wire));
    }
    VorEntityPtr<VorHierarchy> model = harness.get();
    for (const std::string folder : {"first", "second"}) {
        ASSERT_TRUE(write(model, folder));
        model = read(folder + "/harness.jt");
        for (int i = 0; i < 3; ++i) EXPECT_EQ(looksOf(wireOf(model, i)), expected[std::size_t(i)]);
    }
}

// The root holds the harness itself and an instance of it. The one wire looked at is expected to
// list A twice.
TEST_F(WireLooks, eachCopyOfAnAssemblyHasItsWiresInItsSets) {
    VorEntityFactory::getReferenceSetManager()->createReferenceSet(harness, "A")->add(addWire(1));
    const VorEntityPtr<VorAssembly> root = VorEntityFactory::createAssembly("root", 1);
    root->addChild(harness);
    root->addChild(VorEntityFactory::createInstance(harness));
    ASSERT_TRUE(write(root));
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    const auto back = read("out/root.jt");
    EXPECT_EQ(quill::referenceSetNames(wireOf(static_cast<VorAssembly&>(*back).child(0), 0)), "A,A");
}

// Membership follows the assembly above the part. Read alone and put under another assembly, the
// part keeps only that one's set B; loaded late into its own assembly, it regains A.
TEST_F(WireLooks, areInTheSetsOfTheAssemblyWhereTheirPartStands) {
    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    sets.createReferenceSet(harness, "A")->add(addWire(1));
    ASSERT_TRUE(write(harness));

    const VorEntityPtr<VorAssembly> other = VorEntityFactory::createAssembly("other", 1);
    other->addChild(read("out/harness/wires.jt"));
    sets.createReferenceSet(other, "B")->add(&wireOf(other, 0));
    ASSERT_TRUE(write(other));
    EXPECT_EQ(quill::referenceSetNames(wireOf(read("out/other.jt"), 0)), "B");

    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto half = read("out/harness.jt");
    ASSERT_TRUE(partOf(half).loadPart((directory / "out/harness/wires.jt").c_str()));
    EXPECT_EQ(quill::referenceSetNames(wireOf(half, 0)), "A");

    // The part moves one level down, below an assembly with an empty set that is also named A.
    // Neither the old membership nor the equal name may put the wire into a set.
    const VorEntityPtr<VorAssembly> inner = VorEntityFactory::createAssembly("inner", 1);
    sets.createReferenceSet(inner, "A");
    harness->removeChild(part);
    harness->addChild(inner);
    inner->addChild(part);
    ASSERT_TRUE(write(harness));
    importer->setFileImportOption(I::VorLOAD_ALL);
    const auto moved = read("out/harness.jt");
    EXPECT_EQ(quill::referenceSetNames(wireOf(static_cast<VorAssembly&>(*moved).child(0), 0)), "");
}

// A wire outside a B-rep cannot join a set, and a layer filter matches only a path that leads from
// the part to its own wire. The result starts at -1 to prove that 0 is really written.
TEST_F(WireLooks, aWireIsFoundOnlyThroughItsPart) {
    VorWire* wire = addWire(1);
    const VorEntityPtr<VorWire> loose = VorEntityFactory::createWire(2);
    VorReferenceSet* set = VorEntityFactory::getReferenceSetManager()->createReferenceSet(harness, "A");
    EXPECT_FALSE(set->add(loose));
    part->addProp(VorEntityFactory::createProperty("SUBNODE", "1", 0, 0));
    VorPart* member = nullptr;
    VorReferenceSet::DataHint hint{};
    ASSERT_TRUE(set->add(part) && set->member(0, member, hint));
    EXPECT_EQ(hint, VorReferenceSet::VorWIREFRAME);

    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    layers.createLayerFilter(harness, "shown")->add(layers.createLayer(1));
    wire->setLayer(1);
    for (const auto& [first, last, result] :
         {std::tuple<VorEntity*, VorEntity*, int>{part, wire, 1}, {nullptr, wire, 0}, {part, loose, 0}}) {
        const VorEntityPtr<VorEntityList> path = VorEntityFactory::createEntityList();
        if (first) path->append(first);
        path->append(last);
        int matched = -1;
        EXPECT_EQ(layers.matchLayerFilters("shown", path, matched), result);
        EXPECT_EQ(matched, result);
    }
}

// Moving an end point has to reach the next file. The model was written once before the first
// move, so nothing kept from that write may be used again. The end goes from 1 to 2, 3 and 4, and
// each round finds it at x - 1. The part holds nothing else, so the high corner of its box must
// follow.
TEST_F(WireLooks, goWhereTheirPointsAreMoved) {
    const auto moveEnd = [](VorWire& wire, double x) { // answers where it was
        VorCurve* line = nullptr;
        VorPoint *start = nullptr, *end = nullptr;
        wire.getCurve(line);
        static_cast<VorLineCurve&>(*line).getInternals(start, end);
        const double to[] = {x, 0, 0};
        double before[3] = {};
        end->get(before), end->set(to);
        return before[0];
    };
    addWire(0);
    VorEntityPtr<VorHierarchy> model = harness.get();
    ASSERT_TRUE(write(model));
    for (const int x : {2, 3, 4}) { // as it was built, and twice as it was read
        EXPECT_NEAR(moveEnd(wireOf(model, 0), x), x - 1, 1e-9);
        ASSERT_TRUE(write(model));
        model = read("out/harness.jt");
        VorPoint *low = nullptr, *high = nullptr;
        ASSERT_TRUE(partOf(model).getBBox(low, high));
        // Takes over both corner points, so that they are released at the end of the round.
        const VorEntityPtr<VorPoint> corners[] = {low, high};
        double max[3] = {};
        high->get(max);
        EXPECT_NEAR(max[0], x, 1e-6);
    }
}

} // namespace
