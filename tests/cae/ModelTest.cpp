/*
 * Checks the CAE manager in memory, without sending a model through a file: what it refuses and
 * with which message, what it finds again, and how ids, arrays, steps, results and legends let go
 * of each other when one of them is destroyed. The objects are made through the manager, which
 * hands out plain pointers, and a destroyed one must have left every list that named it. Tests on
 * a plate number its corners or triangles first, since values can be added only for ids that
 * exist. The last test looks at the journal of such calls instead.
 */
#include "Cae.h"

namespace {

using CaeModel = CaeTest;

/// A line a fault: code, context and text
std::string textOf(VorEntityList* faults) {
    // Holds the list while its faults are read. A list that nobody else holds may be gone after
    // the call, so the tests ask for the text of a list once, or keep a List of their own.
    const List held = faults;
    std::ostringstream text;
    for (const VorFault* fault : entitiesOf<VorFault>(faults))
        text << fault->getCode() << " [" << fault->getContextString() << "] " << fault->getMessage() << "|";
    return text.str();
}

TEST_F(CaeModel, BadNodesArePassedBy) {
    Plate plate;
    // The third entry repeats node 5, the fourth is the number for no node, and the fifth has no
    // place. That leaves two ids and gives three faults, in the order of the input.
    int nodes[] = {5, 6, 5, none, 7};
    float *at = plate.corners, *locations[] = {at, at + 3, at, at, nullptr};
    VorEntityList *faults = nullptr, *made = nullptr;
    // False says that something was passed by, not that nothing was made: the good nodes are in
    // the list.
    EXPECT_FALSE(manager.createCaeIds(nodes, 5, locations, plate.shape, faults, made));
    EXPECT_THAT(entitiesOf<VorCaeId>(made), ElementsAre(id(none, 5), id(none, 6)));
    EXPECT_EQ(describeCaeId(*id(none, 6)), "n6,1,0,0");
    EXPECT_EQ(
        textOf(faults),
        "57 [5] A VorCaeId matching the provided node id 5 already exists.  Skipping...\n|"
        "61 [NodeIds] Invalid node id: 2147483647 at index: 3 specified for VorCaeId\nSkipping...|"
        "61 [NodeLocations] Invalid node location specified for VorCaeId with node id: 7\nSkipping...|");

    const VorEntityPtr<VorShape> polygons = VorEntityFactory::createPolygonSet();
    // All three inputs are reported, not just the first that is wrong. The operand after || is
    // evaluated when the call is done, so this also checks that the list of the previous call was
    // cleared.
    EXPECT_FALSE(manager.createCaeIds(nullptr, 0, locations, polygons, faults, made) || made);
    EXPECT_EQ(textOf(faults), "61 [Shape] Invalid type (VorPolygonSet) of input parameter: Shape|"
                              "61 [NodeIds] NULL input NodeIds|61 [NumNodeIds] NULL input NumNodeIds|");
    // Node 7, with a place this time: the earlier refusal has not used up its number. Without a
    // fault the list of faults is null, not empty.
    EXPECT_TRUE(manager.createCaeIds(nodes + 4, 1, locations, plate.shape, faults, made));
    EXPECT_EQ(faults, nullptr);
    EXPECT_EQ(entitiesOf<VorCaeId>(made).size(), 1u);
}

TEST_F(CaeModel, BadElementsArePassedBy) {
    Plate lines(VorEntity::VorLINESTRIPSET), strips;
    // Element 7 asks for nodes 9, 9 and none: one id, one duplicate and one invalid number.
    // Element 8 points at strip 2 of two, 9 has a negative count and 11 has no node numbers.
    // Element 10 has a count of zero, which makes no id but is no fault either.
    int elements[] = {7, 8, 9, 10, 11}, indices[] = {0, 2, 0, 0, 0}, counts[] = {3, 1, -1, 0, 1};
    int numbers[] = {9, 9, none}, *nodes[] = {numbers, numbers, numbers, numbers, nullptr};
    float *at = lines.corners, *locations[] = {at, at, at, at, at};
    VorEntityList *faults = nullptr, *made = nullptr;
    EXPECT_FALSE(
        manager.createCaeIds(elements, lines.lines(), indices, 5, nodes, locations, counts, faults, made));
    EXPECT_THAT(entitiesOf<VorCaeId>(made), ElementsAre(id(7, 9)));
    EXPECT_EQ(id(7, 9)->type(), VorCaeId::VorCAE_TYPE_ELEMENT_NODAL);
    EXPECT_EQ(
        textOf(faults),
        "57 [7:9] A VorCaeId matching the provided element id 7 and node id 9 combination already exists.  "
        "Skipping...\n|"
        "61 [NodeIds] Invalid node id: 2147483647 for element id: 7 specified for VorCaeId\nSkipping...|"
        "61 [Indices] Invalid index into VorLineStripSet: 2 specified for VorCaeId element id: 8 node id: "
        "9\nSkipping...|"
        "61 [NumNodeIds] Invalid NumNodeIds value for element id: 9 specified for VorCaeId\nSkipping...|"
        "61 [NodeIds] NULL node id for element id: 11 at index: 4 specified for VorCaeId\nSkipping...|");

    const List groups = strips.groups();
    // The second group has no strip set now, and the third element finds no group at all. Element
    // 7 can still be made, although there is an id for 7 with node 9, because it is the pair that
    // must be unique.
    groups->replace(1, VorEntityFactory::createTessGroup());
    EXPECT_FALSE(manager.createCaeIds(elements, 3, groups, faults, made));
    EXPECT_THAT(entitiesOf<VorCaeId>(made), ElementsAre(id(7, none)));
    EXPECT_THAT(textOf(faults),
                testing::ContainsRegex("No VorTriStripSet associated with VorTessGroup VorEntityList: 1 .*"
                                       "Invalid index into VorEntityList: 2 "));
    // The cast chooses the overload for point sets, which a bare nullptr would leave open.
    EXPECT_FALSE(
        manager.createCaeIds(nullptr, 0, static_cast<VorPointSet*>(nullptr), indices, faults, made) || made);
    EXPECT_THAT(textOf(faults), testing::ContainsRegex("ElementIds.*NumElementIds.*input parameter: PS"));
}

TEST_F(CaeModel, OnlyNodesHaveAListOfShapes) {
    Plate plate, other;
    plate.nodes(1);
    plate.elements(1);
    VorCaeId *node = nullptr, *element = nullptr;
    // The node and the element both have the number 1; the type tells them apart.
    ASSERT_TRUE(manager.caeId(1, VorCaeId::VorCAE_TYPE_NODAL, node) &&
                manager.caeId(1, VorCaeId::VorCAE_TYPE_ELEMENTAL, element));
    EXPECT_FALSE(element->addShape(other.shape));
    // The node got this shape when it was made, and a shape can be in its list once.
    EXPECT_FALSE(node->addShape(plate.shape));
    // The new shape goes in before the old one comes out, so the node has a shape at all times.
    EXPECT_TRUE(node->addShape(other.shape) && node->remove(plate.shape));
    EXPECT_FALSE(node->remove(plate.shape));
    VorEntityList* shapes = nullptr;
    node->shapes(shapes);
    EXPECT_THAT(entitiesOf<VorShape>(shapes), ElementsAre(other.shape.get()));
    // The pointer still held the node from above; a search that finds nothing sets it to null.
    EXPECT_FALSE(manager.caeId(1, VorCaeId::VorCAE_TYPE_ELEMENT_NODAL, node) || node);
}

TEST_F(CaeModel, ValuesStayUntilTheyAreRemoved) {
    // The plate is a temporary that ends with this line. The ids are used without it from here on.
    const List ids = Plate().nodes(1, 3);
    CaeArray* array =
        manager.createCaeResultQuantityScalarArray("heat", "static", atNodes, VorCaeUnits::Kelvin, "T");
    const double first[] = {1, 2, 3}, second[] = {4, 5, 6};
    const List middle = VorEntityFactory::createEntityList();
    middle->append((*ids)[1]);
    const Messages warnings;
    array->addResultQuantityValues(middle, first);
    // Node 2 has the value 1 already and keeps it. The 5 is dropped with a warning, while nodes 1
    // and 3 get 4 and 6.
    array->addResultQuantityValues(ids, second);
    EXPECT_THAT(warnings.text(), HasSubstr(" already exists.  Skipping..."));
    VorEntityList* faults = nullptr;
    double* values = nullptr;
    EXPECT_TRUE(array->getResultQuantityValues(ids, faults, values) && !faults);
    EXPECT_THAT(valuesOf(values, 3), ElementsAre(4, 1, 6));

    EXPECT_TRUE(array->removeResultQuantityValues(middle));
    EXPECT_FALSE(array->removeResultQuantityValues(middle));
    // One missing value makes the call fail, but the others are delivered all the same. The gap is
    // filled with -1, so the return value and the faults have to tell it from a result of -1.
    EXPECT_FALSE(array->getResultQuantityValues(ids, faults, values));
    EXPECT_THAT(valuesOf(values, 3), ElementsAre(4, -1, 6));
    const List kept = faults; // names an id that goes before it
    manager.destroyAll();
    // The fault can still name node 2 although destroyAll has taken the id.
    EXPECT_EQ(textOf(kept), "61 [CaeIds] A result quantity matching the provided VorCaeId nodeId=\"2\" does "
                            "not exist.  Skipping...\n|");
}

TEST_F(CaeModel, WhatIsDestroyedLeavesAllThatNameIt) {
    Plate plate;
    CaeArray* array = addCaeValues(plate.nodes(1), 0, scalar, atNodes);
    VorCaeResultStep *step = caeStep(0), *next = caeStep(1);
    VorCaeResult* other = manager.createCaeResult("other");
    StepLegend* legend = localLegend("x");
    // The step is now in two results and the array in two steps, so each destruction below has to
    // clear more than one list.
    ASSERT_TRUE(other->add(step) && next->addResultQuantityArray(array) &&
                step->addResultQuantityStepLegend(array, legend));
    int count = 0;

    EXPECT_TRUE(manager.destroy(id(none, 1)));
    plate.nodes(1, 1); // perhaps at the same address
    double* values = nullptr;
    // The new node 1 must not inherit the value of the old one. An array that kept the old pointer
    // could find it again under the same address.
    EXPECT_FALSE(array->getResultQuantityValue(id(none, 1), values));
    EXPECT_TRUE(array->numResultQuantityValues(count) && count == 3);
    EXPECT_EQ(describeCaeId(*id(none, 4)), "n4,1,1,0");

    EXPECT_TRUE(manager.destroy(legend));
    // The question itself still succeeds, as the array is in the step; just the number of its
    // legends is zero.
    EXPECT_TRUE(step->numResultQuantityStepLegends(array, count) && count == 0);
    EXPECT_TRUE(manager.destroy(array));
    EXPECT_FALSE(manager.destroy(array));
    EXPECT_EQ(next->resultQuantityArray(0), nullptr);
    EXPECT_TRUE(manager.destroy(step));
    EXPECT_EQ(other->caeResultStep(0), nullptr);
    // The next step has moved up to index 0 of the result that both were in.
    EXPECT_EQ(manager.result(0)->caeResultStep(0), next);
    EXPECT_TRUE(manager.destroy(other));
    EXPECT_FALSE(manager.destroy(static_cast<VorCaeResult*>(nullptr)));

    manager.setSimulationTitle("kept");
    EXPECT_TRUE(manager.destroyAll());
    EXPECT_EQ(describeCaeResults(), "");
    EXPECT_EQ(manager.simulationTitle(), "kept");
    // The plate and its part hold the shape. A higher count would mean that a destroyed id had
    // kept its hold on it.
    EXPECT_EQ(plate.shape->refCount(), 2);
}

TEST_F(CaeModel, AnyOfManyMayBeDestroyedAndTheRestStaysInOrder) {
    constexpr int count = 200;
    VorCaeResultStep* const all = caeStep(count - 1); // holds all arrays
    const VorString x = "x";
    std::vector<int> left;
    for (int i = 0; i < count; ++i) {
        CaeArray* array = manager.createCaeResultQuantityArray(std::to_string(i).c_str(), "static", atNodes,
                                                               VorINCHES, &x, scalar);
        for (VorCaeResultStep* step : {caeStep(i), all}) {
            step->addResultQuantityArray(array);
            // Two legends a round, one for the step and one for the step with all arrays. In the
            // last round both are the same step, but two legends are made there, too.
            step->addResultQuantityStepLegend(array, localLegend(std::to_string(i).c_str()));
        }
        left.push_back(i);
    }
    const auto legendsOf = [&](VorCaeResultStep* step, CaeArray* array) {
        int legends = 0;
        step->numResultQuantityStepLegends(array, legends);
        return legends;
    };
    // From each position up to thirty are destroyed, as long as it lies before the last entry,
    // which is the step that holds all arrays. The sizes run 200, 170, 140, 110, 80: position 197
    // is skipped, as there are 170 left when its turn comes.
    for (const std::size_t gone : {0u, 197u, 100u, 0u, 50u})
        for (int i = 0; i < 30 && gone < left.size() - 1; ++i) {
            // The arrays of the big step, the steps of the result and the numbers in left lose the
            // same position each time. One index therefore serves all three.
            CaeArray* array = all->resultQuantityArray(int(gone));
            VorCaeResultStep* step = manager.result(0)->caeResultStep(int(gone));
            EXPECT_TRUE(manager.destroy(step->resultQuantityStepLegend(array, 0)));
            // The legend of this step is gone, and the one of equal description on the big step
            // must have stayed.
            EXPECT_EQ(std::pair(legendsOf(step, array), legendsOf(all, array)), std::pair(0, 1));
            EXPECT_TRUE(manager.destroy(array) && manager.destroy(step) && !manager.destroy(step));
            left.erase(left.begin() + std::ptrdiff_t(gone));
        }
    ASSERT_LT(left.size(), count - 100u);
    for (int i = 0, at = 0; i < int(left.size()); ++i) {
        const VorString name = std::to_string(left[std::size_t(i)]).c_str();
        VorCaeResultStep* step = manager.result(0)->caeResultStep(i);
        // Each survivor has to be found by its name, by its pointer and at its new position, so no
        // lookup may still use the order from before.
        CaeArray* array = all->find(name, atNodes, "static", &x, scalar);
        VorString label;
        EXPECT_TRUE(step->label(label) && label == name);
        EXPECT_TRUE(manager.result(0)->find(step, at) && at == i);
        EXPECT_TRUE(array && all->find(array, at) && at == i);
        EXPECT_TRUE(all->find(array, name) &&
                    manager.findResultQuantityStepLegend(all->find(array, name), at));
    }
    // 400 legends were made. For each array that went, just the legend on its own step was
    // destroyed, while the one on the big step lost its array but not its life: 400 - 120 = 80 +
    // 200.
    EXPECT_EQ(manager.numResultQuantityStepLegends(), int(left.size() + count));
}

TEST_F(CaeModel, ArraysLoseTheValuesOfDestroyedIds) {
    Plate plate;
    CaeArray* array = addCaeValues(plate.nodes(1), 0, scalar, atNodes);
    const auto numValues = [&] {
        int count = -1;
        array->numResultQuantityValues(count);
        return count;
    };
    const List others = plate.nodes(11);
    // Nodes that the array has no values for; their end must not change its count.
    for (int node = 11; node < 15; ++node) manager.destroy(id(none, node));
    EXPECT_EQ(numValues(), 4);
    manager.destroy(id(none, 2));
    EXPECT_EQ(numValues(), 3);
    for (const int node : {1, 3, 4}) manager.destroy(id(none, node));
    // The array has lost its last value and takes one for a new node 1. The old node of that
    // number must not appear beside it.
    addCaeValues(plate.nodes(1, 1), 0, scalar, atNodes); // of the same number
    VorEntityList* ids = nullptr;
    array->getResultQuantityIds(ids);
    EXPECT_THAT(entitiesOf<VorCaeId>(ids), ElementsAre(id(none, 1)));
}

TEST_F(CaeModel, ResultsAreUniqueByNameAndStepsOnlyWithinAResult) {
    VorCaeResult* result = manager.createCaeResult("load");
    EXPECT_EQ(manager.createCaeResult("load"), result);
    EXPECT_EQ(manager.createCaeResult(""), nullptr);
    // Two steps may have the same name and label, but a result takes just one of them.
    VorCaeResultStep *first = manager.createCaeResultStep("t", "0"),
                     *twin = manager.createCaeResultStep("t", "0"), *found = nullptr;
    EXPECT_TRUE(result->add(first));
    EXPECT_FALSE(result->add(twin));
    const Messages warnings;
    EXPECT_TRUE(manager.findResultStep("t", "0", found) && found == first);
    EXPECT_THAT(warnings.text(), HasSubstr("More than one matching"));
    int index = 0;
    // The last argument is where the search starts. From 1 on, the second step is found at 1 and
    // the first is not found, which sets the index to -1.
    EXPECT_TRUE(manager.findResultStep(twin, index, 1) && index == 1);
    EXPECT_FALSE(manager.findResultStep(first, index, 1) || index != -1);
    VorCaeResultStep* third = manager.createCaeResultStep("t", "0");
    EXPECT_TRUE(manager.destroy(twin) && manager.findResultStep("t", "0", found) && found == first);
    EXPECT_TRUE(manager.destroy(third) && manager.destroy(manager.createCaeResult("gone")));
    // Starts with a living result, so that null afterwards shows that the search cleared it.
    VorCaeResult* gone = result;
    EXPECT_FALSE(manager.findResult("gone", gone) || gone);

    caeStep(2);
    for (const auto type : {scalar, vector, tensor})
        addCaeValues(List(VorEntityFactory::createEntityList()), 0, type, atNodes);
    // Both calls ask for five entries from index 1, more than there are. One entry is left in
    // either case, yet the result answers true and the step false, so the answer of a step doesn't
    // tell what was removed.
    EXPECT_TRUE(result->remove(1, 5) && result->numSteps(index) && index == 1);
    EXPECT_FALSE(first->remove(1, 5));
    EXPECT_TRUE(first->numResultQuantityArrays(index) && index == 1);

    VorEnvironment::setOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 0);
    // The reference from before still works, but the manager makes nothing while it is off.
    EXPECT_FALSE(VorEntityFactory::getCaeManager() || manager.createCaeResult("off") ||
                 manager.createCaeResultStep("off", ""));
}

TEST_F(CaeModel, ArraysAreFoundByWhatTheySay) {
    VorString names[] = {"x", "", "z"};
    // A component without a name is refused, and so is an array without names.
    EXPECT_EQ(manager.createCaeResultQuantityVectorArray("u", "static", atNodes, {}, names), nullptr);
    EXPECT_EQ(manager.createCaeResultQuantityVectorArray("u", "static", atNodes, {}, nullptr), nullptr);
    names[1] = "y";
    for (const int place : {-1, 0, 4}) // which no reader would know
        EXPECT_EQ(manager.createCaeResultQuantityVectorArray("u", "static", VorCaeManager::Location(place),
                                                             {}, names),
                  nullptr);
    CaeArray *force = manager.createCaeResultQuantityVectorArray("u", "static", atNodes, VorCaeUnits::Newton,
                                                                 names),
             *length = manager.createCaeResultQuantityArray("u", "static", atNodes, VorMILS, names, vector),
             *found = nullptr;
    // The array was made with VorMILS and is found by VorCaeUnits::Mil: both are one unit. The
    // force has the same names, so the unit has to tell the two apart.
    EXPECT_TRUE(
        manager.findResultQuantityArray("u", "static", atNodes, VorCaeUnits::Mil, names, vector, found) &&
        found == length);
    EXPECT_FALSE(manager.findResultQuantityArray("u", "static", atNodes, VorMILS, names, scalar, found));

    VorString type, analysis, *texts = nullptr;
    VorCaeManager::Location location;
    VorCaeManager::DimType dimType;
    VorUnits units;
    EXPECT_TRUE(length->getHeaderInternals(type, analysis, location, units, texts, dimType) &&
                units == VorMILS);
    EXPECT_THAT(valuesOf(texts, 3), ElementsAre("x", "y", "z"));
    const Messages warnings;
    // A newton has no counterpart in VorUnits. The call succeeds, with VorUNKNOWN and a warning.
    EXPECT_TRUE(force->getHeaderInternals(type, analysis, location, units, texts, dimType) &&
                units == VorUNKNOWN);
    // The texts belong to the caller.
    VorEntityFactory::deleteMemory(texts);
    EXPECT_THAT(warnings.text(), HasSubstr("Unable to convert units to VorUnits"));
}

TEST_F(CaeModel, LegendsAreChecked) {
    const double bright[] = {0, 0, 1.0000001};
    const auto linear = StepLegend::VorCAE_SCALE_LINEAR;
    // Each row is wrong in one point. The second has a custom scale, but the call below passes no
    // custom values; the last has a maximum of -1 below the minimum of 0.
    const struct {
        VorCaeManager::Scale scale;
        const double* ramp;
        int count;
        double max;
        const char* why;
    } bad[] = {{StepLegend::VorCAE_SCALE_NONE, ramp, 6, 1, "Invalid Scale"},
               {StepLegend::VorCAE_SCALE_CUSTOM, ramp, 6, 1, "Invalid NumCustomVals"},
               {linear, nullptr, 3, 1, "Invalid ColorRampArray"},
               {linear, ramp, 5, 1, "multiple of 3"},
               {linear, bright, 3, 1, "out of range"},
               {linear, ramp, 6, -1, "Invalid MinLegendVal"}};
    for (const auto& each : bad) {
        // Made anew for each row, so that a message of an earlier row can't satisfy this one.
        const Messages warnings;
        EXPECT_FALSE(manager.createCaeResultQuantityStepLocalLegend(each.scale, each.ramp, each.count, "",
                                                                    nullptr, 0, 0, each.max));
        EXPECT_THAT(warnings.text(), HasSubstr(each.why));
    }
    StepLegend *local = localLegend("x"), *found = local;
    // Here a failed search leaves the pointer as it was, unlike the search for a result by name.
    EXPECT_FALSE(manager.findResultQuantityStepGlobalLegend(found) || found != local);
    StepLegend* global = manager.createCaeResultQuantityStepLegend({}, nullptr, 0, 5, 1, ramp, 3, "",
                                                                   "unused", atNodes, 1, 2, 3, 4);
    EXPECT_TRUE(manager.findResultQuantityStepGlobalLegend(found) && found == global);
    // There can be one global legend. The same call succeeds at the end, when the first is
    // destroyed.
    EXPECT_FALSE(manager.createCaeResultQuantityStepGlobalLegend(ramp, 3, 1, 1, 1));
    EXPECT_TRUE(
        manager.findResultQuantityStepLegend(StepLegend::VorCAE_SCALE_CUSTOM, "", "x", atNodes, found) &&
        found == local);

    double *colors = nullptr, deformation = 9, arrows = 9;
    int count = 9, size = 9;
    // These are the internals of a global legend, which a local one hasn't got. The nines show
    // that the call resets its outputs although it fails.
    EXPECT_FALSE(local->getInternals(colors, count, deformation, arrows, size) || colors || count ||
                 deformation);
    CaeArray* array = addCaeValues(Plate().nodes(1), 0, scalar, atNodes);
    EXPECT_TRUE(caeStep(0)->addResultQuantityStepLegend(array, local));
    // The array has a legend described as "x" in this step. The refused one stays in the manager
    // and is what the search finds once the first is destroyed.
    EXPECT_FALSE(caeStep(0)->addResultQuantityStepLegend(array, localLegend("x")));
    EXPECT_TRUE(caeStep(0)->removeLegendForResultQuantityArray(array, 0));
    EXPECT_EQ(caeStep(0)->find(array, "x"), nullptr);
    EXPECT_TRUE(manager.destroy(local) &&
                manager.findResultQuantityStepLocalLegend(StepLegend::VorCAE_SCALE_CUSTOM, "x", found) &&
                found != local);
    EXPECT_TRUE(manager.destroy(global) && manager.createCaeResultQuantityStepGlobalLegend(ramp, 3, 1, 1, 1));
}

TEST(CaeJournal, WritesUnitsRowsAndOutputsOfCallsThatFail) {
    const std::string journal = journalOf([] {
        Plate plate;
        plate.nodes(1, 2);
        plate.elementNodes(1);
        plate.manager.createCaeResultQuantityScalarArray("a", "b", atNodes, VorCaeUnits("<&>"), "c");
        // An address that nobody may read. The failed call leaves it untouched, and the journal
        // has to write NULL without following it.
        auto* wild = reinterpret_cast<StepLegend*>(8);
        EXPECT_FALSE(plate.manager.findResultQuantityStepGlobalLegend(wild));
        addCae(*plate.part, 10);
        describeCaeResults();
    });
    for (const char* text :
         {R"(name="nodeLocations" type="float**" dimension="3" value="0 0 0 1 0 0")",
          R"(<Field name="nodeIds[1]" type="int*" value="2 3 4"/>)",
          R"(<Param name="units" type="const VorCaeUnits&amp;">)", R"(value="VorCaeUnits::Unknown")",
          R"(value="&lt;&amp;>")", R"(name="legend" type="VorCaeResultQuantityStepLegend*" value="NULL")"})
        EXPECT_NE(journal.find(text), journal.npos) << text;
}

} // namespace
