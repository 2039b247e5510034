/*
 * Checks that objects which a manager has destroyed are recognised by their address alone when a
 * host passes them in again. The askFor functions each create objects through one manager, destroy
 * some, and repeat the calls with the old pointers, which have to be refused. The last test runs
 * them one by one between an init and a fini of their own, without a journal and with one. The
 * other tests look at the containers: lists, stacks, tables and smart pointers that still hold an
 * object when it goes.
 */
#include "Models.h"
#include "content/Cae.h"

#include <Folder.h>
#include <Library.h>

#include <gmock/gmock.h>

// A host that keeps pointers to what it has destroyed, and goes on asking for it. Under address checks this
// also tells whether anybody looks into what is gone.

namespace {

using F = VorEntityFactory;
using content::CaeArray;
using Legend = VorCaeResultQuantityStepLegend;
using List = VorEntityPtr<VorEntityList>;

// Filled while the entity still exists, such a list later serves as an argument that contains
// something gone.
List listOf(VorEntity* entity) {
    List list = F::createEntityList();
    list->append(entity);
    return list;
}

void askForLayers(VorAssembly& car) {
    VorLayerManager& manager = *F::getLayerManager();
    VorLayer *layer = manager.createLayer(1), *other = manager.createLayer(2);
    VorLayerFilter *filter = manager.createLayerFilter(&car, "a"),
                   *gone = manager.createLayerFilter(&car, "b");
    // Has to be made before the layer is destroyed, so that the list has known it alive.
    const List layers = listOf(layer);
    EXPECT_TRUE(manager.destroy(layer) && manager.destroy(gone) && filter->add(other));

    int index = 0;
    auto* const view = static_cast<VorPMIModelView*>(F::createPMI(VorEntity::VorPMIMODELVIEW, &car));
    // All operands have to be false for the check to pass, so none of the calls is skipped by the
    // short circuit. The same goes for the chains of "&&" in EXPECT_TRUE.
    EXPECT_FALSE(manager.destroy(layer) || manager.findLayer(layer, index, 0) ||
                 manager.addLayers(view, layers));
    EXPECT_FALSE(filter->add(layer) || filter->remove(layer) || filter->find(layer, index, 0));
    EXPECT_FALSE(manager.destroy(gone) || manager.findLayerFilter(gone, index, 0));
    // Only the second layer counts; the refused calls have added nothing.
    EXPECT_EQ(filter->numLayers(), 1);
}

void askForReferenceSets(VorAssembly& car) {
    VorReferenceSetManager& manager = *F::getReferenceSetManager();
    VorReferenceSet* set = manager.createReferenceSet(&car, "set");
    EXPECT_TRUE(manager.destroy(set));
    int index = 0;
    // The car is still there, so the search can fail only because of the set.
    EXPECT_FALSE(manager.destroy(set) || manager.findReferenceSet(set, index, &car));
}

void askForMotions(VorAssembly& car) {
    VorMotionManager& manager = *F::getMotionManager();
    VorMotionGroup* group = manager.createMotionGroup(&car, VorMotionGroup::MTNEXP_ABSOLUTE);
    VorReference path;
    path.setPath(listOf(car.child(0)));
    VorMotion* motion = group->addMotion(path);
    // The motion goes first, while its group can still be asked about it. Then the group goes too,
    // and the manager is asked.
    EXPECT_TRUE(group->destroy(motion));
    EXPECT_FALSE(group->destroy(motion));
    EXPECT_TRUE(manager.destroy(group));
    EXPECT_FALSE(manager.destroy(group) ||
                 manager.exportMotionGroup(group, ".", VorMotionManager::VorMotionFormat1, "motion"));
}

void askForCaeIds(VorAssembly& car) {
    VorCaeManager& manager = *F::getCaeManager();
    VorShape* shape = nullptr;
    static_cast<VorPart*>(car.child(2))->getPolyShape(shape, 0, 0);
    // Two points of three coordinates each; the second begins three floats after the first.
    float corners[] = {0, 0, 0, 1, 0, 0}, *locations[] = {corners, corners + 3};
    int nodes[] = {1, 2};
    VorEntityList *made = nullptr, *faults = nullptr, *none = nullptr;
    manager.createCaeIds(nodes, 2, locations, shape, made);
    const List ids = made;
    CaeArray* array =
        content::addCaeValues(ids, 0, CaeArray::VorCAE_RESULT_TYPE_SCALAR, CaeArray::VorCAE_LOCATION_NODAL);
    // Node 1 already has an id on this shape, so the call fails, and its fault names the existing
    // id. That gives the test a fault whose context can be destroyed.
    EXPECT_FALSE(manager.createCaeIds(nodes, 1, locations, shape, faults, none));
    const List known = faults, wasNone = none;
    // The raw pointers are taken now because the list will have null in the place of an id that is
    // destroyed.
    auto* const id = static_cast<VorCaeId*>((*ids)[0]);
    auto* const last = static_cast<VorCaeId*>((*ids)[1]);
    EXPECT_EQ(static_cast<VorFault*>((*known)[0])->getContextEntity(), id);

    EXPECT_TRUE(manager.destroy(id));
    EXPECT_FALSE(manager.destroy(id));
    EXPECT_EQ(static_cast<VorFault*>((*known)[0])->getContextEntity(), nullptr);
    EXPECT_FALSE(static_cast<VorFault*>((*known)[0])->getContextEntities(faults));
    double* values = nullptr;
    EXPECT_FALSE(array->getResultQuantityValue(id, values) || array->getResultQuantityValues(ids, values));
    // Although the call reports failure, it hands out values, with -1 in the place of the id that
    // is gone.
    EXPECT_EQ(content::valuesOf(values, 2)[0], -1);
    const double more[] = {3, 4};
    // Two values are offered for a list whose first id is gone. Only the one for the second id is
    // kept, which makes the count 1.
    array->addResultQuantityValues(ids, more);
    int count = 0;
    EXPECT_TRUE(array->numResultQuantityValues(count) && count == 1);
    // False because of the id that is gone, yet the value of the other one is removed and the
    // count falls to 0.
    EXPECT_FALSE(array->removeResultQuantityValues(ids));
    EXPECT_TRUE(array->numResultQuantityValues(count) && count == 0);
    // Now the second id is gone as well, this time without having been named in a call.
    manager.destroyAll();
    EXPECT_FALSE(manager.destroy(last));
}

// The car isn't needed, but the parameter gives this function the same type as the others, so that
// they fit into one list.
void askForCaeResults(VorAssembly&) {
    VorCaeManager& manager = *F::getCaeManager();
    const double ramp[] = {0, 0.5, 1};
    VorCaeResult *result = manager.createCaeResult("a"), *other = manager.createCaeResult("b");
    VorCaeResultStep *step = manager.createCaeResultStep("a", ""),
                     *next = manager.createCaeResultStep("b", "");
    const auto makeArray = [&] {
        return manager.createCaeResultQuantityScalarArray("heat", "static", CaeArray::VorCAE_LOCATION_NODAL,
                                                          VorCaeUnits::Kelvin, "T");
    };
    // Two arrays of one kind: the first is destroyed, and the second stays as a valid partner in
    // the calls below.
    CaeArray *array = makeArray(), *kept = makeArray();
    Legend* legend = manager.createCaeResultQuantityStepLocalLegend(Legend::VorCAE_SCALE_LINEAR, ramp, 3, "x",
                                                                    nullptr, 0, 0, 1);
    EXPECT_TRUE(result->add(step) && next->addResultQuantityArray(kept));
    EXPECT_TRUE(manager.destroy(legend) && manager.destroy(array) && manager.destroy(step) &&
                manager.destroy(result));

    int index = 0;
    // The step and the array in the last call still exist, so it can be refused only because of
    // the legend. The calls on next and other below follow the same plan.
    EXPECT_FALSE(manager.destroy(legend) || manager.findResultQuantityStepLegend(legend, index) ||
                 next->addResultQuantityStepLegend(kept, legend));
    EXPECT_FALSE(manager.destroy(array) || manager.findResultQuantityArray(array, index) ||
                 next->addResultQuantityArray(array) || next->remove(array) || next->find(array, index));
    EXPECT_FALSE(manager.destroy(step) || manager.findResultStep(step, index) || other->add(step) ||
                 other->remove(step) || other->find(step, index));
    EXPECT_FALSE(manager.destroy(result) || manager.findResult(result, index));
    manager.destroyAll();
}

TEST(GoneObjects, LeaveNullInListsAndStacks) {
    // The block that follows ends the lists, the stack and the table before fini.
    F::init();
    {
        VorLayerManager& manager = *F::getLayerManager();
        std::vector<VorLayer*> layers;
        const List list = F::createEntityList(), other = F::createEntityList();
        for (int i = 0; i < 1000; ++i) list->append(layers.emplace_back(manager.createLayer(i)));
        const List copy = F::createEntityList(*list);
        {
            // This list also held the layers but ends before they are destroyed, so their end must
            // not reach into it.
            const List ended = F::createEntityList(*list);
        }
        const VorEntityPtr<VorEntityStack> stack = F::createEntityStack();
        EXPECT_TRUE(stack->push(other) && stack->push(layers[500]) && stack->push(layers[500]));
        const VorEntityPtr<VorEntityTable> table = F::createEntityTable();
        EXPECT_TRUE(table->add(1, layers[300]) && table->add(2, layers[301]));
        // Leaves 692 entries. The removals keep layers 300 to 899 and 910 to 999; then the other
        // list goes to 0, layer 500 to 3, and layer 999 replaces layer 300 at 1. From place 4 on,
        // layer n stands at n - 298, as far as 899.
        EXPECT_TRUE(list->remove(0, 300) && list->remove(600, 10) && list->insert(0, other) &&
                    list->insert(3, layers[500]) && list->replace(1, layers[999]));
        for (const int gone : {500, 999, 0, 300, 905})
            EXPECT_TRUE(manager.destroy(layers[std::size_t(gone)]));

        std::vector<int> places, copied;
        for (int i = 0; i < list->length(); ++i)
            if (!(*list)[i]) places.push_back(i);
        for (int i = 0; i < copy->length(); ++i)
            if (!(*copy)[i]) copied.push_back(i);
        // Layer 999 stood at 1 and 691, layer 500 at 3 and at 500 - 298 = 202. Layers 0, 300 and
        // 905 had left the list before. The copy was made earlier and has all five at their
        // original places.
        EXPECT_THAT(places, testing::ElementsAre(1, 3, 202, 691));
        EXPECT_THAT(copied, testing::ElementsAre(0, 300, 500, 905, 999));
        int index = 0;
        EXPECT_TRUE(*list == *list && *list != *copy && !list->find(layers[500], index, 0));

        // The two upper entries were both layer 500 and are null now, but they still count as
        // entries, so two pops give null before the other list appears.
        EXPECT_FALSE(stack->combineEntities());
        EXPECT_EQ(stack->top(), nullptr);
        EXPECT_EQ(stack->pop(), nullptr);
        EXPECT_EQ(stack->pop(), other.get());
        EXPECT_TRUE(stack->isEmpty());
        // The entry of layer 300 is gone from the table, while its neighbour is untouched.
        EXPECT_TRUE(!table->exists(1) && table->exists(2) == layers[301]);
    }
    F::fini();
}

TEST(GoneObjects, AreNotAskedByPointersToAnyEntity) {
    F::init();
    std::vector<VorEntityPtr<VorEntity>> kept;
    VorLayerManager& manager = *F::getLayerManager();
    VorLayer* const layer = manager.createLayer(1);
    for (int i = 0; i < 3; ++i) kept.emplace_back(layer);
    kept.emplace_back(F::createEntityList());
    EXPECT_TRUE(manager.destroy(layer));
    // Copying, overwriting and resetting a pointer would normally change a count in the object,
    // which here no longer exists.
    kept.push_back(kept[0]);
    kept[1] = kept[3];
    kept[2].reset();
    // The list is held by kept[3] and, since the assignment, by kept[1].
    EXPECT_EQ(static_cast<VorRefCounted*>(kept[1].get())->refCount(), 2);
    // The address itself is still handed out unchanged. The vector has no inner block around it,
    // so its pointers end only after fini.
    EXPECT_EQ(kept[0].handOut(), layer);
    F::fini();
}

TEST(GoneObjects, AreNoItemsForCallsThatTakeLists) {
    F::init();
    {
        const Messages warnings, errors(VorInfo::VorERROR);
        const auto car = models::assembly("car", {models::part("a")});
        VorLayerManager& manager = *F::getLayerManager();
        VorLayer* const layer = manager.createLayer(1);
        // The list still has one entry when the layer is gone, so these calls meet null in it and
        // not an empty list.
        const List list = listOf(layer);
        EXPECT_TRUE(manager.destroy(layer));
        const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
        VorString key;
        VorProperty* property = nullptr;
        VorLayerFilter* filter = nullptr;
        VorEntityList* none = nullptr;
        int matched = 0;
        EXPECT_EQ(list->searchByKey("key", VorEntity::VorPROPERTY), nullptr);
        EXPECT_FALSE(list->getByIndex(0, key, property, VorEntity::VorPROPERTY));
        EXPECT_FALSE(VorReference().setPath(list) || exporter->setLODParams(list));
        EXPECT_FALSE(manager.resolveDefaultLayerFilter(list, filter) ||
                     manager.matchLayerFilters("a", list, matched));
        EXPECT_EQ(VorVertexPool::mergeShapeVertexPools(list, none), nullptr);
        // Takes hold of the list that the failed merge has handed out through its second argument.
        const List faults = none;
    }
    F::fini();
}

TEST(GoneObjects, ManagersTellThemFromTheirOwn) {
    const Folder folder;
    const std::string journal = folder / "journal.xml";
    // A null name means no journal. With a journal the calls are recorded as well, which is one
    // more place where a pointer to something gone could be followed.
    for (const char* file : {static_cast<const char*>(nullptr), journal.c_str()})
        for (const auto ask :
             {askForLayers, askForReferenceSets, askForMotions, askForCaeIds, askForCaeResults}) {
            // Each function gets its own session, so nothing that one leaves in a manager is found
            // by the next.
            F::init(F::VorMARBEL_OFF, F::VorENVIRONMENT_CURRENT, file);
            {
                const Messages warnings, errors(VorInfo::VorERROR);
                // Three parts, since askForCaeIds takes its shape from the child at index 2. The
                // car and the message collectors end with this block, before fini.
                const auto car =
                    models::assembly("car", {models::part("a"), models::part("b"), models::part("c")});
                ask(*car);
            }
            F::fini();
        }
}

} // namespace
