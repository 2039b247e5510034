/*
 * Sends CAE results through files and compares what comes back with what was there. The usual path
 * is to number a mesh, add values for these ids to arrays in steps, keep describeCaeResults as the
 * expected text, write, empty the manager, read and describe again. A write or read replaces codes
 * and messages, so they have to be checked before the next one. Further tests cover results that
 * stay unread in their file, on meshes of precise geometry or because of a clash of ids. The last
 * ones change the text of the stored documents and look at the faults.
 */
#include "Cae.h"

#include <brep/Meshes.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/segments/FieldLimits.h>
#include <roads/content/Brep.h>
#include <roads/content/XT.h>

#include <regex>

namespace {

using CaeResults = CaeTest;

// The auxiliary fields on the vertex records of the part's first shape. They are where a file
// carries results, so zero after a read means that nothing was left on the mesh.
std::size_t numFields(VorHierarchy* part) {
    VorShape* shape = nullptr;
    static_cast<VorPart*>(part)->getPolyShape(shape, 0, 0);
    return _VorShape::cast(shape)->topoMesh()->vtxRecPool()->auxFields().size();
}

struct Kind {
    VorEntity::TypeID shape;
    VorCaeManager::Location location;
};
class EachKindOfId : public CaeTest, public testing::WithParamInterface<std::tuple<Kind, bool>> {};
// Points with nodes of elements are left out, because Plate numbers those for lines and triangles.
// Eight kinds, with and without late loading, make sixteen runs.
INSTANTIATE_TEST_SUITE_P(, EachKindOfId,
                         testing::Combine(testing::Values(Kind{VorEntity::VorPOINTSET, atNodes},
                                                          Kind{VorEntity::VorPOINTSET, atElements},
                                                          Kind{VorEntity::VorLINESTRIPSET, atNodes},
                                                          Kind{VorEntity::VorLINESTRIPSET, atElements},
                                                          Kind{VorEntity::VorLINESTRIPSET, atElementNodes},
                                                          Kind{VorEntity::VorTRISTRIPSET, atNodes},
                                                          Kind{VorEntity::VorTRISTRIPSET, atElements},
                                                          Kind{VorEntity::VorTRISTRIPSET, atElementNodes}),
                                          testing::Bool()));

TEST_P(EachKindOfId, KeepsEveryValueOnTwoEqualPartsThroughTwoTrips) {
    const auto [kind, late] = GetParam();
    Plate left(kind.shape, "left"), right(kind.shape, "right");
    // The parts have equal shapes in equal places, so the numbers, from 10 and from 20, are what
    // tells their ids apart.
    const List leftIds = left.ids(kind.location, 10), rightIds = right.ids(kind.location, 20);
    for (const List& ids : {leftIds, rightIds}) {
        // Steps 0 and 2 get scalars, 2 and 4 vectors. Step 2 has both, and steps 1 and 3 have no
        // values but must come back as well, which makes the five steps below.
        for (const int step : {0, 2}) addCaeValues(ids, step, scalar, kind.location);
        for (const int step : {2, 4}) addCaeValues(ids, step, vector, kind.location);
    }
    // The tensor has no value for the first id of the left part and none for the right part, so a
    // gap in one array must not spread to the others.
    leftIds->remove(0, 1);
    addCaeValues(leftIds, 2, tensor, kind.location);
    const std::string expected = describeCaeResults();

    importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
    // The left part is in the model twice, here and directly below the top. Its ids must still be
    // read just once.
    const auto inner = models::assembly("inner", {right.part, models::placed(left.part, 2, 0, 0)});
    VorEntityPtr<VorHierarchy> root =
        models::assembly("top", {left.part, inner, models::part("plain")}).get();
    // The second trip writes a model that itself came from a file.
    for (int trip = 0; trip < 2; ++trip) {
        root = again(root);
        EXPECT_THAT(codes, IsEmpty());
        ASSERT_EQ(describeCaeResults(), expected) << trip;
        EXPECT_EQ(manager.numResultSteps(), 5);
    }
    EXPECT_EQ(numFields(static_cast<VorAssembly*>(root.get())->child(0)), 0u);
}

TEST_F(CaeResults, GoWithAWholeModelHoweverItIsDivided) {
    VorEnvironment::setOption(VorEnvironment::VorUSE_ALT_EXPORT, 1);
    for (const auto division : {X::VorMONOLITHIC, X::VorPER_PART, X::VorFULL_SHATTER}) {
        manager.destroyAll();
        const auto car = models::decoratedCar();
        auto* wheel = static_cast<VorPart*>(static_cast<VorAssembly*>(car->child(0))->child(0));
        wheel->deletePolyShape(0, 0);
        addCae(*wheel);
        const std::string expected = describeCaeResults();
        exporter->setExportOption(division);
        // Two trips for each way of dividing the model into files, so the division is read back
        // and written again.
        again(again(car));
        EXPECT_THAT(codes, IsEmpty());
        EXPECT_EQ(describeCaeResults(), expected) << division;
    }
}

TEST_F(CaeResults, MayBeMadeWhileTheExportRuns) {
    // Static, so that the callback can use it without a capture.
    static std::string expected;
    exporter->setPartExportPreCallback([](VorCADExporter*, VorPart* part, int done, int) {
        // The count of parts done keeps the numbers of the two parts apart. The text is taken anew
        // for each part, and that of the last call covers both.
        addCae(*part, 10 * done);
        expected = describeCaeResults();
        return X::VorRESPONSE_CONTINUE;
    });
    again(models::assembly("top",
                           {VorEntityFactory::createPart("a", 1), VorEntityFactory::createPart("b", 1)}));
    EXPECT_EQ(describeCaeResults(), expected);
    // If the callback had not run, both texts above would be empty and equal.
    EXPECT_NE(id(none, 22), nullptr);
}

TEST_F(CaeResults, AnExportLeavesTheShapesAsTheyWere) {
    Plate plate, lines(VorEntity::VorLINESTRIPSET);
    plate.part->addPolyShape(lines.shape, 0);
    addCaeValues(plate.elements(1), 0, scalar, atElements);
    addCaeValues(lines.elements(3), 0, scalar, atElements);
    // The same pool must be there after two exports, with its six records neither merged into four
    // places nor split, and with no field left over.
    const auto pool = _VorShape::cast(plate.shape)->topoMesh()->vtxRecPool();
    const std::size_t fields = numFields(plate.part);
    const std::string expected = describeCaeResults();
    ASSERT_TRUE(write(plate.part));
    // The second export must find the shapes fit for another set of fields and give the same
    // results.
    again(plate.part);
    EXPECT_EQ(describeCaeResults(), expected);
    EXPECT_EQ(_VorShape::cast(plate.shape)->topoMesh()->vtxRecPool(), pool);
    EXPECT_EQ(pool->numVtxRecs(), 6u);
    EXPECT_EQ(numFields(plate.part), fields);
}

TEST_F(CaeResults, AFileCanBeReadAgainAndEditedBetweenTrips) {
    Plate plate;
    addCaeValues(plate.nodes(1), 0, vector, atNodes);
    const std::string first = describeCaeResults();
    // The first model is kept alive while the manager is emptied and its file is read a second
    // time.
    const auto kept = again(plate.part);
    manager.destroyAll();
    const auto second = read("out1/plate.jt");
    ASSERT_EQ(describeCaeResults(), first);

    // Takes the value of node 2 out of the vector. The three ids that remain get a scalar in
    // another step, so the next file has to differ from the one that was read.
    manager.destroy(id(none, 2));
    VorEntityList* ids = nullptr;
    manager.caeIds(ids);
    addCaeValues(List(ids), 1, scalar, atNodes);
    const std::string edited = describeCaeResults();
    again(second);
    EXPECT_THAT(codes, IsEmpty());
    EXPECT_EQ(describeCaeResults(), edited);
}

TEST_F(CaeResults, TravelUnreadWhileTheManagerIsOff) {
    Plate plate;
    addCaeValues(plate.elements(1), 0, scalar, atElements);
    const std::string expected = describeCaeResults();
    ASSERT_TRUE(write(plate.part));
    manager.destroyAll();
    VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 0);
    // With the manager off, nothing is taken out of the file and nothing is put in; the stored
    // results have to move into the copy as they are. The manager is on again before the copy is
    // read.
    ASSERT_TRUE(write(read("out/plate.jt"), "copy"));
    EXPECT_EQ(manager.numResults(), 0);
    VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 1);
    read("copy/plate.jt");
    EXPECT_EQ(describeCaeResults(), expected);
}

TEST_F(CaeResults, StayInTheirFileWhenOthersHaveTheirIds) {
    // What a file gives when it is read alone.
    const auto resultsIn = [this](const char* file) {
        manager.destroyAll();
        read(file);
        return describeCaeResults();
    };
    // Both files use the same numbers. They are taken as one in the last row, where nodes have
    // equal places and equal values. Elements clash even if all is equal. Nodes clash if they lie
    // 3 away, if the load is 2 and not 1, or if the earlier file has three of the four as well.
    constexpr struct {
        VorCaeManager::Location ids;
        float moved;
        double load;
        bool stayUnread;
        int before = 4; ///< nodes
    } others[] = {{atElements, 0, 1, true}, {atElementNodes, 0, 1, true},
                  {atNodes, 3, 1, true},    {atNodes, 0, 2, true},
                  {atNodes, 0, 2, true, 3}, {atNodes, 0, 1, false}}; // all the same
    for (const auto& [kind, moved, load, stayUnread, before] : others) {
        SCOPED_TRACE(testing::Message() << "ids " << kind << ", " << moved << " away, load " << load);
        // The copy of kind is needed because a lambda can't simply capture a structured binding
        // before C++20.
        const auto save = [&, kind = kind](const char* name, float away, double factor, int nodes = 4) {
            manager.destroyAll();
            Plate plate(VorEntity::VorTRISTRIPSET, name);
            // Before the ids are made, as they take their places from the corners.
            plate.move(away);
            const List ids = nodes < 4 ? plate.nodes(1, nodes) : plate.ids(kind, 1);
            std::vector<double> values(std::size_t(ids->length()), factor);
            const VorString names[] = {"x"};
            CaeArray* const array =
                manager.createCaeResultQuantityArray("strain", "static", kind, VorINCHES, names, scalar);
            caeStep(0)->addResultQuantityArray(array);
            array->addResultQuantityValues(ids, values.data());
            ASSERT_TRUE(write(plate.part));
        };
        save("earlier", 0, 1, before);
        save("later", moved, load);
        const std::string earlier = resultsIn("out/earlier.jt"), later = resultsIn("out/later.jt");

        manager.destroyAll();
        const auto first = read("out/earlier.jt"), second = read("out/later.jt");
        EXPECT_THAT(codes, testing::Each(VorFault::VorCAE_CREATE_ID_EXISTS_FAULT));
        // One fault for the whole second file if its results stay unread, and none if they agree
        // with the first.
        EXPECT_EQ(codes.size(), stayUnread);
        EXPECT_EQ(describeCaeResults(), earlier);
        // Both parts are changed and saved over their files, the later one first. Its results are
        // not in the manager, so they have to come from its old file and must not be mixed with
        // those of the earlier part.
        for (const auto& part : {second, first}) {
            part->addProp(VorEntityFactory::createProperty("Checked", "yes"));
            ASSERT_TRUE(write(part));
        }
        EXPECT_EQ(resultsIn("out/earlier.jt"), earlier);
        EXPECT_EQ(resultsIn("out/later.jt"), later);
    }
}

/// Two parts with the same four nodes, as they lie at a joint
struct Joint {
    Joint() {
        // The nodes were made on the left shape. With the right one added, each of them belongs to
        // both parts and is written with both.
        for (VorCaeId* id : entitiesOf<VorCaeId>(nodes)) id->addShape(right.shape);
    }
    /// All of them have a step of one name. There is no answer for one node.
    void addLoadCase(const char* name, double value) {
        const double values[] = {value, 2, NAN, 4};
        CaeArray* const array =
            left.manager.createCaeResultQuantityScalarArray("strain", "static", atNodes, {}, "x");
        array->addResultQuantityValues(nodes, values);
        // A new step each time, although name and label repeat. A result takes one such step, so
        // each load case has its own result.
        VorCaeResultStep* const step = left.manager.createCaeResultStep("step", "");
        step->addResultQuantityArray(array);
        left.manager.createCaeResult(name)->add(step);
    }
    // The order of the members matters: the nodes need the left plate, and the assembly needs both
    // parts.
    Plate left{VorEntity::VorTRISTRIPSET, "left"}, right{VorEntity::VorTRISTRIPSET, "right"};
    const List nodes = left.nodes(1);
    const VorEntityPtr<VorHierarchy> top = models::assembly("top", {left.part, right.part}).get();
};

TEST_F(CaeResults, AreReadWithoutAFaultFromPartsThatShareNodes) {
    Joint joint;
    // The cases differ in the value of node 1 alone. Results that were matched by the name of
    // their step would be mixed up here.
    for (const int load : {1, 2, 3}) joint.addLoadCase(std::to_string(load).c_str(), load);
    const std::string expected = describeCaeResults();
    VorEntityPtr<VorHierarchy> root = joint.top;
    for (int trip = 0; trip < 2; ++trip) {
        root = again(root);
        // Each part brings the shared nodes with their values, so the second one repeats what the
        // first has said. The missing value of node 3 has to pass as equal, too, though NAN
        // compares unequal to itself.
        EXPECT_THAT(messages, IsEmpty()) << trip;
        EXPECT_EQ(describeCaeResults(), expected) << trip;
    }
}

TEST_F(CaeResults, OfAPartThatWasComputedAgainStandBesideThoseOfItsNeighbour) {
    const auto resultsOf = [this](const char* part) {
        manager.destroyAll();
        read(part);
        return describeCaeResults();
    };
    {
        Joint joint;
        joint.addLoadCase("load", 1);
        ASSERT_TRUE(write(joint.top));
    }
    manager.destroyAll();
    const auto right = read("out/top/right.jt");
    VorEntityList* all = nullptr;
    manager.caeIds(all);
    const List nodes = all;
    const double values[] = {5, 6, 7, 8};
    // Values that are there already would stay, so the old ones are removed first.
    manager.resultQuantityArray(0)->removeResultQuantityValues(nodes);
    manager.resultQuantityArray(0)->addResultQuantityValues(nodes, values);
    // Replaces the file of the right part alone. The left one still has the old values for the
    // same nodes.
    ASSERT_TRUE(write(right, "out/top"));
    const std::string ofLeft = resultsOf("out/top/left.jt"), ofRight = resultsOf("out/top/right.jt");
    // Otherwise the comparisons at the end would hold even if one part had taken the results of
    // the other.
    ASSERT_NE(ofLeft, ofRight);

    manager.destroyAll();
    const auto top = read("out/top.jt");
    // The assembly brings both versions. The first one read is taken, and the other stays unread
    // with one fault.
    EXPECT_THAT(codes, ElementsAre(VorFault::VorCAE_CREATE_ID_EXISTS_FAULT));
    top->addProp(VorEntityFactory::createProperty("Checked", "yes"));
    // The second save starts from what the first has written and must not lose the unread results
    // either.
    for (int save = 0; save < 2; ++save) ASSERT_TRUE(write(top));
    EXPECT_EQ(resultsOf("out/top/left.jt"), ofLeft);
    EXPECT_EQ(resultsOf("out/top/right.jt"), ofRight);
}

TEST_F(CaeResults, AreNamedWhenTheManagerIsOffForAnExport) {
    Plate plate;
    addCaeValues(plate.nodes(1), 0, scalar, atNodes);
    VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 0);
    // The model itself is written, and a fault tells that the results are not in the file.
    EXPECT_TRUE(write(plate.part));
    VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 1);
    EXPECT_THAT(codes, ElementsAre(VorFault::VorCAE_FAULT));
}

TEST_F(CaeResults, NeighboursShareNodesByPosition) {
    Plate left(VorEntity::VorTRISTRIPSET, "left"), right(VorEntity::VorTRISTRIPSET, "right");
    // Node 11 lies half an FLT_EPSILON beside node 1, so places have to be compared with a
    // tolerance and not bit by bit.
    right.corners[0] = FLT_EPSILON / 2;
    addCaeValues(left.nodes(1), 0, scalar, atNodes);
    addCaeValues(right.nodes(11, 1), 0, scalar, atNodes);
    // Just the right part is written. It has a node of its own at the first corner, which wins
    // over node 1 of the neighbour, and gets nodes 2, 3 and 4 for the other corners.
    again(right.part);
    VorEntityList* ids = nullptr;
    manager.resultQuantityArray(0)->getResultQuantityIds(ids);
    EXPECT_THAT(entitiesOf<VorCaeId>(ids),
                testing::UnorderedElementsAre(id(none, 11), id(none, 2), id(none, 3), id(none, 4)));
}

TEST_F(CaeResults, ElementsOfASkinHaveTheNodesOfTheBlockBelow) {
    Plate block, skin(VorEntity::VorTRISTRIPSET, "skin");
    addCaeValues(block.nodes(1), 0, scalar, atNodes);
    addCaeValues(skin.elements(70), 0, scalar, atElements);
    // The skin has numbers for its elements alone. The block isn't written, but its nodes lie at
    // the corners of the skin and go along with it.
    again(skin.part);
    for (const int i : {0, 1}) {
        double* value = nullptr;
        // Node 3 lies at (0, 1, 0), a corner of the first triangle. Made apart, element 70 and
        // node 3 come back as one pair, which has a value in both arrays.
        manager.resultQuantityArray(i)->getResultQuantityValue(id(70, 3), value);
        EXPECT_EQ(valuesOf(value, 1).size(), 1u) << i;
    }
}

TEST_F(CaeResults, PointMassesMayStandOnNodes) {
    Plate plate, masses(VorEntity::VorPOINTSET);
    // The points lie in the same part and at the same places as the corners of the triangles.
    plate.part->addPolyShape(masses.shape, 0);
    addCaeValues(plate.nodes(1), 0, scalar, atNodes);
    addCaeValues(masses.elements(101), 0, scalar, atElements);
    again(plate.part);
    EXPECT_THAT(codes, IsEmpty());
    // Node 2 lies at (1, 0, 0), which is in both groups of points, so each of the two masses has a
    // pair with it.
    for (const int mass : {101, 102}) EXPECT_NE(id(mass, 2), nullptr);
}

TEST_F(CaeResults, NodesWhoseShapeHasMovedAwayAreAFault) {
    Plate plate;
    addCaeValues(plate.nodes(1), 0, scalar, atNodes);
    const VorEntityPtr<VorTransform> aside = VorEntityFactory::createTransform();
    aside->translate(1., 0, 0); // where two of its corners were
    // The shape moves and the nodes stay. Nodes 2 and 4, at x = 1, still lie on corners of the
    // moved shape, while nodes 1 and 3, at x = 0, lie on none: hence the two that are left out.
    ASSERT_TRUE(plate.shape->applyTransform(aside));
    const Messages warnings;
    ASSERT_TRUE(write(plate.part));
    EXPECT_THAT(codes, ElementsAre(VorFault::VorCAE_FAULT));
    EXPECT_THAT(warnings.text(), HasSubstr("Leaving out 2 CAE nodes with their values"));
}

/// Results on the meshes of precise geometry, for each of its faces
class CaeResultsOnFaces : public CaeTest {
  protected:
    VorEntityPtr<VorHierarchy> readAll(const char* file) {
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        return read(file);
    }
    // Writes a part with the given geometry, reads it with its meshes and numbers those, one
    // element for each group of triangles. The manager then holds a scalar for each of these
    // elements, and lost is set to the start of the text that a fault has when all of them are
    // left out.
    VorEntityPtr<VorHierarchy> simulatedBlock(void (*addGeometry)(VorPart&) = addBrep) {
        const VorEntityPtr<VorPart> made = VorEntityFactory::createPart("block", 1);
        addGeometry(*made);
        EXPECT_TRUE(write(made));
        auto block = readAll("out/block.jt");
        auto& part = static_cast<VorPart&>(*block);
        const List meshes = VorEntityFactory::createEntityList();
        for (int i = 0; i < part.numPolyShapes(0); ++i) {
            VorShape* shape = nullptr;
            part.getPolyShape(shape, 0, i);
            // The groups are built from strip sets; shapes of another type are passed by.
            if (shape->isOfType(VorEntity::VorTRISTRIPSET)) meshes->append(shape);
        }
        VorEntityList *groups = nullptr, *ids = nullptr;
        EXPECT_TRUE(VorTessGroup::buildGroupList(meshes, groups));
        const List faces = groups;
        std::vector<int> numbers(std::size_t(faces->length()));
        std::iota(numbers.begin(), numbers.end(), 1);
        EXPECT_TRUE(manager.createCaeIds(numbers.data(), faces->length(), faces, ids));
        addCaeValues(List(ids), 0, scalar, atElements);
        // A fault names the number of ids that it leaves out, and that depends on the geometry.
        lost = std::to_string(numbers.size()) + " CAE ";
        return block;
    }
    std::string lost;
};

TEST_F(CaeResultsOnFaces, StayWhateverAnExportAsksForUntilTheGeometryChanges) {
    const auto block = simulatedBlock();
    const std::string expected = describeCaeResults();
    VorBrep* brep = nullptr;
    static_cast<VorPart&>(*block).getBrep(brep);
    meshes::faceOf(*brep, 2).setMaterial(paint(0.5f)); // its triangles go into another set
    exporter->setExportOption(X::VorABSOLUTE);
    ASSERT_TRUE(write(block, "painted"));
    EXPECT_THAT(codes, IsEmpty());
    manager.destroyAll();
    const auto last = readAll("painted/block.jt");
    // The triangles were sorted into other sets by the new paint, so the numbers have to be tied
    // to the triangles and not to their position in a set.
    EXPECT_EQ(describeCaeResults(), expected);

    // The other block, at 3 along x, has no place for the old elements, so the fault has to count
    // all of them.
    static_cast<VorPart&>(*last).setBrep(DrilledBlock({3, 0, 0}).brep().get());
    ASSERT_TRUE(write(last));
    EXPECT_THAT(messages, HasSubstr("Leaving out " + lost));
}

// By default, the meshes of precise geometry stay in the file, and the results with them.
TEST_F(CaeResultsOnFaces, KeepTheirFileUntilTheyAreReadWhenThePartGetsOthers) {
    ASSERT_TRUE(write(simulatedBlock(), "simulated"));
    const auto before = files("simulated");
    // First the part is read without its meshes, so the old results stay in the file; then with
    // them. In both rounds it gets further results of its own.
    for (const bool isRead : {false, true}) {
        manager.destroyAll();
        importer->setBrepLoadOption(isRead ? I::VorBREP_AND_TESS : I::VorBREP_ELSE_TESS);
        const auto block = read("simulated/block.jt");
        addCae(static_cast<VorPart&>(*block), 100);
        const std::string all = describeCaeResults();
        for (int save = 0; save < 2; ++save) {
            // The old results can't be joined with new ones as long as they are unread. The save
            // then fails, also when it is repeated, and leaves each file as it was. Once they are
            // read, both go into one file.
            EXPECT_EQ(write(block, "simulated"), isRead);
            if (isRead) continue;
            EXPECT_THAT(codes, ElementsAre(VorFault::VorLATE_LOAD_FAULT)) << messages;
            EXPECT_THAT(messages, HasSubstr("Read the part with VorBREP_AND_TESS"));
            EXPECT_EQ(files("simulated"), before);
        }
        if (!isRead) continue;
        // The file must now give the old and the new results together, from an empty manager.
        manager.destroyAll();
        readAll("simulated/block.jt");
        EXPECT_EQ(describeCaeResults(), all);
    }
}

TEST_F(CaeResultsOnFaces, GoIntoTheNextFileThoughNobodyHasReadThem) {
    ASSERT_TRUE(write(simulatedBlock(), "simulated"));
    const std::string expected = describeCaeResults();
    // Six cases: the manager off or on, and the part read with geometry or meshes or both. In none
    // of them may the first save report a fault.
    for (const int isManagerOn : {0, 1})
        for (const auto option : {I::VorBREP_ELSE_TESS, I::VorBREP_ONLY, I::VorBREP_AND_TESS}) {
            manager.destroyAll();
            VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, isManagerOn);
            importer->setBrepLoadOption(option);
            const auto block = read("simulated/block.jt");
            ASSERT_TRUE(write(block, "next"));
            EXPECT_THAT(codes, IsEmpty());
            static_cast<VorPart&>(*block).setBrep(DrilledBlock({3, 0, 0}).brep().get());
            ASSERT_TRUE(write(block, "changed"));
            // The new geometry doesn't fit the results. That is a fault if the meshes were read
            // with the part, and with the other two options there is none, whether the manager is
            // on or off.
            EXPECT_EQ(codes.size(), option == I::VorBREP_AND_TESS) << messages; // it lies elsewhere

            // Both files are judged with the manager on and the meshes read, whatever the options
            // were before.
            VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 1);
            manager.destroyAll();
            readAll("changed/block.jt");
            EXPECT_THAT(codes, IsEmpty()) << messages;
            manager.destroyAll();
            readAll("next/block.jt");
            EXPECT_EQ(describeCaeResults(), expected);
        }
}

// Nodes at its corners lie on its meshes, too, also those of a neighbour.
TEST_F(CaeResultsOnFaces, OfAMeshBesideThemLetThePartBeSaved) {
    for (const auto meshes : {X::VorTESS_AND_BREP, X::VorBREP_ONLY}) {
        SCOPED_TRACE(meshes);
        const VorEntityPtr<VorPart> made = VorEntityFactory::createPart("block", 1);
        made->setBrep(DrilledBlock().brep().get());
        // This mesh lies in the part beside the geometry, and its results can be read without the
        // meshes of the geometry.
        Plate plate;
        made->addPolyShape(plate.shape, 0);
        addCaeValues(plate.nodes(1), 0, scalar, atNodes);
        // Taken before the neighbour gets its nodes. They touch this part but belong to another
        // one, and must not turn up in its file.
        const std::string expected = describeCaeResults();
        Plate neighbour;
        neighbour.move(4);
        addCaeValues(neighbour.nodes(11), 0, scalar, atNodes);
        exporter->setExportOption(meshes);
        ASSERT_TRUE(write(made));
        for (int save = 0; save < 2; ++save) {
            manager.destroyAll();
            const auto block = read("out/block.jt");
            EXPECT_EQ(describeCaeResults(), expected);
            block->addProp(VorEntityFactory::createProperty("Checked", "yes"));
            // Over its own file, into another directory and back. A save must not lose its source
            // to the one before.
            for (const char* below : {"out", "copy", "out"}) {
                EXPECT_TRUE(write(block, below));
                EXPECT_THAT(messages, IsEmpty());
            }
        }
        manager.destroyAll();
        readAll("out/block.jt");
        EXPECT_EQ(describeCaeResults(), expected);
        manager.destroyAll();
        // The last read has set the importer to load the meshes of the geometry as well, and the
        // next round begins with the default.
        importer->setBrepLoadOption(I::VorBREP_ELSE_TESS);
    }
}

// The kernel is the first base, so it is set up before the fixture and taken down after it.
class CaeResultsOnBodies : WithKernel, public CaeResultsOnFaces {};

// The looks of the faces are read from there all the same.
TEST_F(CaeResultsOnBodies, StayInTheirFile) {
    ASSERT_TRUE(write(simulatedBlock([](VorPart& part) { content::addXT(part); }), "simulated"));
    const std::string expected = describeCaeResults();
    manager.destroyAll();
    importer->setBrepLoadOption(I::VorBREP_ELSE_TESS);
    const auto block = read("simulated/block.jt");
    // Nothing is read, since the body is there in place of its meshes, and the save below has to
    // bring the results along. That they arrived is seen when the meshes are read as well.
    EXPECT_EQ(describeCaeResults(), "");
    ASSERT_TRUE(write(block, "next"));
    EXPECT_THAT(messages, IsEmpty());
    readAll("next/block.jt");
    EXPECT_EQ(describeCaeResults(), expected);
}

// Solvers leave those that they don't use at the origin.
TEST_F(CaeResults, ManyNodesAtOnePlaceGiveOneFaultForEachPair) {
    constexpr int count = 200;
    std::vector<float> points(3 * count);
    // All 200 pointers lead to the first point, and the other points are zero, too: 200 nodes and
    // 200 records at the origin.
    std::vector<float*> places(count, points.data());
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 1);
    VorPointSet* const shape = VorEntityFactory::createPointSet();
    shape->addPrim(points.data(), count);
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("mesh", 1);
    part->addPolyShape(shape, 0);
    VorEntityList* ids = nullptr;
    ASSERT_TRUE(manager.createCaeIds(numbers.data(), count, places.data(), shape, ids));
    addCaeValues(List(ids), 0, scalar, atNodes);
    EXPECT_TRUE(write(part));
    // There are 19900 ways to pair the nodes, and each of the 200 records could repeat them. The
    // limit makes sure that a pair that meets at many records is named once.
    EXPECT_THAT(codes, testing::SizeIs(testing::AllOf(testing::Gt(0), testing::Le(count))));
}

TEST_F(CaeResults, OfTwoNodesInOnePlaceTheLaterStaysWithItsOwnValues) {
    Plate plate;
    const List earlier = plate.nodes(1, 1);
    // Both nodes lie at the first corner. A record has room for one number, and the later node
    // takes it.
    plate.nodes(2, 1);
    addCaeValues(earlier, 0, scalar, atNodes);
    const Messages warnings;
    ASSERT_TRUE(write(plate.part));
    EXPECT_THAT(codes, ElementsAre(VorFault::VorCAE_FAULT));
    EXPECT_THAT(warnings.text(),
                HasSubstr("CAE Node Id (1) exists at current vertex record. Overwriting as (2)."));
    manager.destroyAll();
    read("out/plate.jt");
    // The value was that of node 1. The array comes back without any value, as it would be wrong
    // for node 2.
    EXPECT_EQ(describeCaeResults(), "n2,0,0,0\nload step 0\n  strain static 1 Inch x\n");
}

TEST_F(CaeResults, AnElementKeepsAllItsStrips) {
    Plate plate;
    const List groups = plate.groups();
    // The element now covers both triangles.
    static_cast<VorTessGroup*>((*groups)[0])->addSetNum(1);
    int element = 5;
    VorEntityList* made = nullptr;
    manager.createCaeIds(&element, 1, groups, made);
    addCaeValues(List(made), 0, scalar, atElements);
    ASSERT_TRUE(write(again(plate.part)));
    // With the manager off, the numbers stay on the mesh as a field, where the test can look at
    // them.
    VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 0);
    const auto part = read("out/plate.jt");
    VorShape* shape = nullptr;
    static_cast<VorPart*>(part.get())->getPolyShape(shape, 0, 0);
    const std::int32_t* numbers =
        _VorShape::cast(shape)->topoMesh()->vtxRecPool()->auxFields().at(0)->ints(0);
    // Two triangles with three records each: all six have to carry the number of the element, not
    // just those of its first strip.
    EXPECT_THAT(std::vector(numbers, numbers + 6), testing::Each(5));
}

TEST_F(CaeResults, ElementsMayShareTheRecordsOfAMesh) {
    Plate plate;
    // Two more triangles, 0 2 5 and 5 2 1, which use records of the first two. Record 2 then
    // serves strips 0, 2 and 3.
    unsigned starts[] = {0, 3, 6}, indices[] = {0, 2, 5, 5, 2, 1};
    ASSERT_TRUE(plate.shape->addPrims(2, starts, indices, 6, 0));
    const List groups = VorEntityFactory::createEntityList();
    for (const int strip : {0, 1, 2, 3}) { // and one without a number
        VorTessGroup* group = VorEntityFactory::createTessGroup();
        group->setTriStripSet(static_cast<VorTriStripSet*>(plate.shape.get()));
        group->addSetNum(strip);
        if (strip != 1) groups->append(group);
    }
    // Element 5 has strip 0, 6 has strip 2 and 7 has strip 3. A record can carry one element, so
    // the shared ones have to be split for the file.
    int elements[] = {5, 6, 7};
    VorEntityList* made = nullptr;
    ASSERT_TRUE(manager.createCaeIds(elements, 3, groups, made));
    addCaeValues(List(made), 0, scalar, atElements);
    const std::string expected = describeCaeResults();
    VorEntityPtr<VorHierarchy> root = plate.part.get();
    for (int trip = 0; trip < 2; ++trip) {
        root = again(root);
        EXPECT_EQ(describeCaeResults(), expected) << trip;
    }
    // The export leaves the shape of the caller with its two strips and the two that were added.
    EXPECT_EQ(plate.shape->numOfSets(), 4);
}

TEST_F(CaeResults, TwoArraysOfOneKindInAStepBecomeOne) {
    Plate plate;
    const List ids = plate.nodes(1);
    const double values[] = {1, 2, 3, 4};
    for (int half = 0; half < 2; ++half) {
        const List some = VorEntityFactory::createEntityList(*ids);
        // The first round takes out nodes 1 and 2, so nodes 3 and 4 get the values 1 and 2. The
        // second takes out 3 and 4, so nodes 1 and 2 get 3 and 4. No node has two values, and the
        // halves can be joined without a fault.
        some->remove(2 * half, 2);
        CaeArray* array =
            manager.createCaeResultQuantityScalarArray("p", "static", atNodes, VorCaeUnits("furlong"), "p");
        array->addResultQuantityValues(some, values + 2 * half);
        caeStep(0)->addResultQuantityArray(array);
    }
    again(plate.part);
    EXPECT_THAT(
        describeCaeResults(),
        HasSubstr("Unknownfurlong p\n    n1,0,0,0 0x1.8p+1\n    n2,1,0,0 0x1p+2\n    n3,0,1,0 0x1p+0"));
    EXPECT_THAT(codes, IsEmpty());
}

TEST_F(CaeResults, AFileHasOneValueForAnIdInAStepAndAFaultCountsTheOthers) {
    Plate plate;
    const List ids = plate.nodes(1);
    const double values[] = {1, 2, NAN, NAN, 5};
    for (int first : {0, 1}) {
        CaeArray* array =
            manager.createCaeResultQuantityScalarArray("p", "static", atNodes, VorCaeUnits("furlong"), "p");
        // The first array gives 1, 2, NAN, NAN and the second 2, NAN, NAN, 5. Nodes 1, 2 and 4
        // differ, a value against none included. Node 3 has none in both and doesn't count, which
        // leaves three.
        array->addResultQuantityValues(ids, values + first);
        caeStep(0)->addResultQuantityArray(array);
    }
    ASSERT_TRUE(write(plate.part));
    EXPECT_THAT(codes, ElementsAre(VorFault::VorCAE_INVALID_RESULT_ARRAY_DATA));
    EXPECT_THAT(messages, HasSubstr("other values for 3 ids of part 'plate'"));
}

TEST_F(CaeResults, ALinearLegendKeepsTheValuesOfACustomOne) {
    Plate plate;
    const double custom[] = {0.25, 0.5};
    // A linear scale gets by without custom values. If some are given all the same, they must come
    // back with it.
    caeStep(0)->addResultQuantityStepLegend(
        addCaeValues(plate.nodes(1), 0, scalar, atNodes),
        manager.createCaeResultQuantityStepLocalLegend(StepLegend::VorCAE_SCALE_LINEAR, ramp, 3, "plain",
                                                       custom, 2, 0, 1));
    again(plate.part);
    StepLegend* plain = caeStep(0)->find(caeStep(0)->resultQuantityArray(0), "plain");
    VorCaeManager::Scale scale;
    VorString description;
    double *colors = nullptr, *values = nullptr, min = 0, max = 0;
    int numColors = 0, number = 0;
    ASSERT_TRUE(plain &&
                plain->getInternals(scale, colors, numColors, description, values, number, min, max));
    valuesOf(colors, numColors);
    EXPECT_THAT(valuesOf(values, number), ElementsAre(0.25, 0.5));
}

TEST_F(CaeResults, ALegendThatWasTakenOffLeavesNothingInTheFile) {
    Plate plate;
    StepLegend* const legend = localLegend("flat");
    caeStep(0)->addResultQuantityStepLegend(addCaeValues(plate.nodes(1), 0, scalar, atNodes), legend);
    // The legend is taken off the step but not destroyed. The export has to go by what the step
    // holds and not by what the manager knows.
    EXPECT_TRUE(caeStep(0)->remove(legend));
    EXPECT_TRUE(again(plate.part));
    EXPECT_THAT(codes, IsEmpty());
}

TEST_F(CaeResults, ALegendGoesWithAnArrayThatAFileHasNoRoomFor) {
    Plate plate;
    const List nodes = plate.nodes(1);
    VorCaeResultStep* const step = manager.createCaeResultStep("step", "");
    manager.createCaeResult("result")->add(step);
    // One array more than there may be fields. Two are left out nevertheless, so one field is
    // taken by something else than an array.
    for (int i = 0; i <= Jt::mostFields; ++i) {
        CaeArray* const array = manager.createCaeResultQuantityScalarArray(
            "stress", "static", atNodes, VorCaeUnits::Pascal, std::to_string(i).c_str());
        const double values[4] = {};
        array->addResultQuantityValues(nodes, values), step->addResultQuantityArray(array);
        // The first and the last array have a legend. The first array fits and keeps it, while the
        // last is left out, and its legend must not arrive alone.
        if (i == 0 || i == Jt::mostFields)
            step->addResultQuantityStepLegend(array, localLegend(i ? "of the last" : "of the first"));
    }
    ASSERT_TRUE(write(plate.part));
    EXPECT_THAT(messages, HasSubstr("2 of part 'plate' are left out."));
    manager.destroyAll();
    read("out/plate.jt");
    EXPECT_EQ(manager.numResultQuantityStepLegends(), 1);
}

TEST_F(CaeResults, FollowShapesThatChangeBetweenExports) {
    enum Way { byGroup, byList, byCall };
    for (const Way way : {byGroup, byList, byCall}) {
        Plate plate, other(VorEntity::VorTRISTRIPSET, "other");
        const List nodes = plate.nodes(1), groups = plate.groups();
        int elements[] = {1, 2};
        VorEntityList *made = nullptr, *shapes = nullptr;
        ASSERT_TRUE(manager.createCaeIds(elements, 2, groups, made));
        addCaeValues(List(made), 0, scalar, atElements), addCaeValues(nodes, 0, scalar, atNodes);
        // Fetched before the first export. When the list grows later, no method of the node is
        // called that could announce the change.
        if (way == byList) static_cast<VorCaeId*>((*nodes)[0])->shapes(shapes);
        // This export sees the plate alone. Whatever it remembers about shapes and their ids is
        // out of date after the change below, be it in a group, in a list or through a call.
        ASSERT_TRUE(write(plate.part));
        if (way == byGroup) {
            auto* const group = static_cast<VorTessGroup*>((*groups)[0]);
            group->setTriStripSet(static_cast<VorTriStripSet*>(other.shape.get())), group->addSetNum(0);
        } else if (way == byList) {
            shapes->append(other.shape);
        } else {
            static_cast<VorCaeId*>((*nodes)[0])->addShape(other.shape);
        }
        ASSERT_TRUE(write(other.part));
        manager.destroyAll();
        read("out/other.jt");
        EXPECT_NE(describeCaeResults(), "") << way;
        // The next round uses the same numbers again.
        manager.destroyAll();
    }
}

TEST_F(CaeResults, IdsWithoutAResultAreAFaultButArrive) {
    Plate plate;
    plate.nodes(1);
    ASSERT_TRUE(write(plate.part));
    // The numbers go into the file although no result uses them. The read names a fault of its own
    // for this and still makes the ids.
    EXPECT_THAT(codes, ElementsAre(VorFault::VorCAE_FAULT));
    manager.destroyAll();
    read("out/plate.jt");
    EXPECT_THAT(codes, ElementsAre(VorFault::VorCAE_INVALID_DATA));
    EXPECT_NE(id(none, 4), nullptr);
}

TEST_F(CaeResults, LegendsComeBackOnceAndOnTheirSteps) {
    Plate left(VorEntity::VorTRISTRIPSET, "left"), right(VorEntity::VorTRISTRIPSET, "right");
    addCaeValues(left.nodes(1), 0, scalar, atNodes);
    CaeArray* array = addCaeValues(right.nodes(5), 1, scalar, atNodes);
    // The first has a range of zero width, which is allowed. The second and the third can't be
    // written: in the document, "GUID" is a key beside the descriptions, and JSON has no infinite
    // numbers. With the global one, two remain.
    for (StepLegend* legend :
         {localLegend("flat", 5, 5), localLegend("GUID"), localLegend("open", 0, INFINITY),
          manager.createCaeResultQuantityStepGlobalLegend(ramp, 3, 2.5, 3, 4)})
        caeStep(1)->addResultQuantityStepLegend(array, legend);
    manager.setSimulationTitle("Träger");
    manager.setSimulationVersion(7);
    ASSERT_TRUE(write(models::assembly("top", {left.part, right.part})));
    EXPECT_THAT(messages, HasSubstr("described as \"GUID\""));
    EXPECT_THAT(messages, HasSubstr("with an infinite number"));
    manager.destroyAll();
    // Title and version are set to something else, so that the values checked below must come from
    // the file.
    manager.setSimulationTitle("");
    manager.setSimulationVersion(1);
    // Takes the first place among the steps of the manager. The legends must not mistake the
    // numbers of the steps in the file for positions there.
    manager.createCaeResultStep("of another model", "");
    read("out/top.jt");
    EXPECT_THAT(codes, testing::Each(VorFault::VorCAE_INVALID_LEGEND_DATA));
    EXPECT_EQ(manager.simulationTitle(), "Träger");
    EXPECT_EQ(manager.simulationVersion(), 7);
    EXPECT_EQ(manager.formatVersion(), 2);
    EXPECT_EQ(manager.numResultQuantityStepLegends(), 2);

    StepLegend *flat = caeStep(1)->find(caeStep(1)->resultQuantityArray(0), "flat"), *global = nullptr;
    VorCaeManager::Scale scale;
    VorString description;
    double *colors = nullptr, *custom = nullptr, min = 0, max = 0;
    int numColors = 0, number = 0;
    ASSERT_TRUE(flat && flat->getInternals(scale, colors, numColors, description, custom, number, min, max));
    EXPECT_THAT(valuesOf(colors, numColors), testing::ElementsAreArray(ramp));
    EXPECT_THAT(valuesOf(custom, number), ElementsAre(0, 0.1));
    EXPECT_EQ(std::tuple(scale, min, max), std::tuple(StepLegend::VorCAE_SCALE_CUSTOM, 5, 5));
    ASSERT_TRUE(manager.findResultQuantityStepGlobalLegend(global) &&
                global->getInternals(colors, numColors, min, max, number));
    EXPECT_THAT(valuesOf(colors, numColors), ElementsAre(0, 0.1, 1));
    EXPECT_EQ(std::tuple(min, max, number), std::tuple(2.5, 3, 4));
}

TEST_F(CaeResults, TheGlobalLegendLeavesRoomForOneWithoutADescription) {
    Plate left(VorEntity::VorTRISTRIPSET, "left"), right(VorEntity::VorTRISTRIPSET, "right");
    // A local legend with an empty description and the global one share a step. They must not be
    // taken for each other, so no warning may speak of a clash.
    caeStep(0)->addResultQuantityStepLegend(addCaeValues(left.nodes(1), 0, scalar, atNodes), localLegend(""));
    caeStep(0)->addResultQuantityStepLegend(
        addCaeValues(right.nodes(5), 0, vector, atNodes),
        manager.createCaeResultQuantityStepGlobalLegend(ramp, 3, 1, 1, 1));
    VorEntityPtr<VorHierarchy> root = models::assembly("top", {left.part, right.part}).get();
    const Messages warnings;
    for (int trip = 0; trip < 2; ++trip) {
        root = again(root);
        ASSERT_EQ(manager.numResultQuantityStepLegends(), 2);
        // The first array has the local legend and the second the global one, so the index is also
        // the expected answer.
        for (const int i : {0, 1})
            EXPECT_EQ(caeStep(0)->resultQuantityStepLegend(caeStep(0)->resultQuantityArray(i), 0)->isGlobal(),
                      i);
    }
    EXPECT_THAT(warnings.text(), testing::Not(HasSubstr("clashes")));
}

TEST_F(CaeResults, AResultKeepsTheOrderOfItsSteps) {
    Plate left(VorEntity::VorTRISTRIPSET, "left"), right(VorEntity::VorTRISTRIPSET, "right");
    addCaeValues(left.nodes(1), 0, scalar, atNodes);
    addCaeValues(right.nodes(5), 2, scalar, atNodes);
    VorCaeResultStep* first = caeStep(0);
    // Off and on again puts step 0 behind steps 1 and 2. The left part has values for step 0
    // alone, so the order in which the parts are read doesn't give that of the steps.
    manager.result(0)->remove(first);
    manager.result(0)->add(first);
    const std::string expected = describeCaeResults();
    again(models::assembly("top", {left.part, right.part}));
    EXPECT_EQ(describeCaeResults(), expected);
}

TEST_F(CaeResults, AStepMayBelongToTwoResultsOrToNone) {
    Plate left(VorEntity::VorTRISTRIPSET, "left"), right(VorEntity::VorTRISTRIPSET, "right");
    const List ids = left.nodes(1);
    right.nodes(5);
    addCaeValues(ids, 2, scalar, atNodes);
    VorCaeResult* other = manager.createCaeResult("other");
    // Step 2 comes first here, and in the other result it comes last. Each result needs an order
    // of its own.
    for (const int step : {2, 0}) other->add(caeStep(step));
    manager.createCaeResult("empty");
    // Two steps and two arrays that agree in all names and are in no result. They differ just in
    // their values, and have to stay two through both trips.
    for (const double value : {1, 2}) { // of one name
        CaeArray* array = manager.createCaeResultQuantityScalarArray("p", "static", atNodes, {}, "p");
        const double values[] = {value, value, value, value};
        array->addResultQuantityValues(ids, values);
        manager.createCaeResultStep("loose", "")->addResultQuantityArray(array);
    }
    const std::string expected = describeCaeResults();
    VorEntityPtr<VorHierarchy> root = models::assembly("top", {left.part, right.part}).get();
    for (int trip = 0; trip < 2; ++trip) {
        root = again(root);
        EXPECT_THAT(codes, IsEmpty());
        ASSERT_EQ(describeCaeResults(), expected);
        // Three steps of the first result and the two loose ones. A shared step counts once.
        ASSERT_EQ(manager.numResultSteps(), 5);
        // The same object, not a copy with the same name.
        EXPECT_EQ(manager.result(1)->caeResultStep(0), caeStep(2));
        for (const int value : {1, 2}) {
            double* found = nullptr;
            // The loose steps come after the three others, at 3 and 4, in the order in which they
            // were made.
            manager.resultStep(2 + value)->resultQuantityArray(0)->getResultQuantityValue(id(none, 4), found);
            EXPECT_THAT(valuesOf(found, 1), ElementsAre(value));
        }
    }
}

/// A file with one vector in one step, whose documents the test changes
class CaeDocuments : public CaeTest {
  protected:
    CaeDocuments() {
        Plate plate;
        caeStep(0)->addResultQuantityStepLegend(addCaeValues(plate.nodes(1), 0, vector, atNodes),
                                                localLegend("x"));
        write(plate.part);
        // The partition was set up before the file existed, with nothing but its place. It is
        // loaded here, after the write.
        _file->ensurePartition();
        JtSearchTraverser search(JtRangeLOD::classTypeID());
        search.traverse(_file.get());
        // The documents are properties of this node, the first child of the range LOD.
        _level = search.hits().at(0)->firstChild();
    }
    std::string text(const char* key) const {
        return Jt::as<JtStringPropAtom>(_level->propValue(JtString(key)))->value().utf8();
    }
    /// The contexts of the faults, and how many ids have values
    std::string readWith(const char* key, const std::string& changed) {
        const std::string before = text(key);
        put(key, changed);
        _file->saveAs(Jt::make<JtFSStorageLocation>(JtString((directory / "changed.jt").c_str())));
        put(key, before);
        manager.destroyAll();
        VorEntityList* faults = nullptr;
        const VorEntityPtr<VorHierarchy> root = importer->import((directory / "changed.jt").c_str(), faults);
        const List held = faults;
        std::ostringstream out;
        for (const VorFault* fault : entitiesOf<VorFault>(faults))
            out << fault->getCode() << fault->getContextString() << " ";
        int values = 0;
        if (const CaeArray* array = manager.resultQuantityArray(0)) array->numResultQuantityValues(values);
        out << values << "/" << manager.numResultQuantityStepLegends();
        return root ? out.str() : "no model";
    }
    static std::string replaced(const std::string& text, const char* pattern, const char* with) {
        return std::regex_replace(text, std::regex(pattern), with);
    }

    const char *const results = "JT_PROP_CAE_RESULTS", *const legends = "JT_PROP_CAE_LEGEND";

  private:
    void put(const char* key, const std::string& text) {
        _level->addProp(Jt::make<JtStringPropAtom>(key), Jt::make<JtStringPropAtom>(text.c_str()));
    }
    // Initialized before the body of the constructor runs, so it may name the file but not read it
    // yet.
    const Jt::SharedPtr<JtPartition> _file = [this] {
        const auto file = Jt::make<JtPartition>();
        file->setStorageLocation(
            Jt::make<JtFSStorageLocation>(JtString((directory / "out/plate.jt").c_str())));
        return file;
    }();
    // Belongs to the tree of _file, which keeps it alive.
    JtNode* _level = nullptr;
};

TEST_F(CaeDocuments, HaveTheirText) {
    // GUIDs are replaced before the comparison. The same letter for each of them means that the
    // test doesn't check which one refers to which.
    const char* const guid = "[0-9A-F-]{36}";
    EXPECT_EQ(
        replaced(text(results), guid, "G"),
        R"([{"Version":1},{"Title":""},{"FormatVersion":2},{"Identifiers":[{"GUID":"G","Identifier Type":"Nodal"}]},)"
        R"({"Subcases":[{"Child Steps":[0],"Subcase":0,"Subcase Name":"load"}]},)"
        R"({"Steps":[{"Dataset Label":"0","Dataset Name":"step","Step":0}]},)"
        R"({"Results":[{"Analysis Type":"static","Dataset Location":"Nodal","Fields":[{"Data Characteristics":"Vector",)"
        R"("Description":["x","y","z"],"GUID":"G"}],"Parent Steps":[0],"Result Type":"strain",)"
        R"("SemanticUnits":"Inch","Units":"in"}]}])");
    EXPECT_EQ(
        replaced(text(legends), guid, "G"),
        R"([{"Version":1},{"ResultLegend":[{"Step":0,"StepLegend":[{"GUID":"G","x":{"Color Ramp":[0,0.1,1,1,0.5,0],)"
        R"("Customized Internal Values":[0,0.1],"Max":1,"Min":0,"Scale":"Customized"}}]}]}])");
}

TEST_F(CaeDocuments, ThatAreWrongCostTheirResultsButNotTheModel) {
    // The first row changes nothing and gives the outcome to compare with. A document of results
    // that can't be read costs values and legend, 0/0, while a broken document of legends costs
    // just those, 4/0. Smaller errors are named and passed by: of the steps -1, 1, 1e300 and 0,
    // three are faults and step 0 keeps its values. The model itself is read in each case.
    const struct {
        const char *key, *pattern, *with, *outcome;
    } cases[] = {{results, "^", "", "4/1"},
                 {results, ".$", "", "59 0/0"},
                 {results, "^.*$", "{}", "59 0/0"},
                 {results, R"(Version":2)", R"(Version":2.5)", "58FormatVersion 4/1"},
                 {results, R"("Title":"")", R"("Title":1)", "58Title 4/1"},
                 {results, R"(\[\{"GUID")", R"([{"X")", "58GUID 58 58Identifiers 59 0/0"},
                 {results, R"((\{"GUID[^}]*\}))", "$1,$1", "58 4/1"},
                 {results, "Subcase Name", "X", "58Subcases 59 0/0"},
                 {results, R"(Child Steps":\[0)", R"(Child Steps":[0,0)", "58load 4/1"},
                 {results, R"("step")", R"("")", "58Steps 59 0/0"},
                 {results, R"(Parent Steps":\[)", R"(Parent Steps":[-1,1,1e300,)",
                  "60Parent Steps 60Parent Steps 60Parent Steps 4/1"},
                 {results, "Vector", "Tensor", "60Data Characteristics 59 0/0"},
                 {results, R"(,"z")", "", "59 0/0"},
                 {results, R"(\],"GUID")", R"(],"X")", "60GUID 59 0/0"},
                 {results, R"("SemanticUnits":"Inch",)", "", "60Units 4/1"},
                 {results, R"("SemanticUnits":"Inch","Units":"in")", R"("Units":"Inches")", "4/1"},
                 {results, R"("Results":\[)", R"("Results":[1,)", "60Fields 4/1"},
                 {legends, ".$", "", "59 4/0"},
                 {legends, "Internal", "internal", "4/1"},
                 {legends, "Internal", "X", "59Customized Internal Values 4/0"},
                 {legends, R"("Max":1)", R"("Max":"")", "59Max 4/1"},
                 {legends, R"("Step":0)", R"("Step":-3)", "59 4/0"},
                 {legends, R"(\{"Version":1)",
                  R"({"GlobalLegend":{"Title":"","Color Ramp":[0,0,0],"Point Size":1},"ResultLegend":1)",
                  "59Deformation Scale Factor 59Arrow Scale Factor 59ResultLegend 4/2"}};
    for (const auto& [key, pattern, with, outcome] : cases)
        EXPECT_EQ(readWith(key, replaced(text(key), pattern, with)), outcome) << pattern << " -> " << with;
    // Nested 100,000 deep, where a parser that calls itself for each bracket could run out of
    // stack. It has to end as an ordinary fault.
    EXPECT_EQ(readWith(results, std::string(100'000, '[') + std::string(100'000, ']')), "59 0/0");
}

} // namespace
