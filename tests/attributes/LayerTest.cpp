/*
 * Exercises layers, layer filters and their effect on a small assembly. The tests create layers
 * and filters through the shared layer manager, hang them on nodes, and ask which of them count
 * for a path of nodes. The same selection then steers matchLayerFilters, the traverser's walk and
 * LayerData, which alters the tree on import; one test holds the three against each other for
 * instances. Further tests write the settings as string properties, read them back onto another
 * node, and print them. Nodes are held by VorEntityPtr, while layers and filters are plain
 * pointers that end with manager.destroy, so a test must not use one after destroying it.
 */
#include <Folder.h>
#include <attributes/AttributesTest.h>

#include <quill/attributes/VorLayerFilter.h>
#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTransform.h>
#include <quill/attributes/layers/LayerData.h>
#include <quill/attributes/layers/LayerProperties.h>
#include <quill/attributes/layers/_VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/VorEntityList.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/hierarchy/VorTraverser.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/VorPMINote.h>
#include <quill/tarn/graph/KivPartNode.h>

#include <algorithm>
#include <random>

namespace {

// The constructor adds wheel, door and spare in this order, so they are children 0, 1 and 2 of the
// root. The walk and import tests compare against these positions. Since members are initialised
// in order of declaration, wheel has to stand before spare, which is made from it.
class LayerTest : public AttributesTest {
  protected:
    // Bound once for each test, before the test body runs. The tests that call fini don't use this
    // reference afterwards, and a new one should keep to that.
    _VorLayerManager& manager = *_VorLayerManager::instance();
    // An assembly with two parts, and one of them placed once more.
    VorEntityPtr<VorAssembly> root = VorEntityFactory::createAssembly("root", 0);
    VorEntityPtr<VorPart> wheel = VorEntityFactory::createPart("wheel", 0);
    VorEntityPtr<VorPart> door = VorEntityFactory::createPart("door", 0);
    // The instance answers with the name of its original, which is why the print test looks for
    // "Name:wheel" below an entity of type VorInstance.
    VorEntityPtr<VorInstance> spare = VorEntityFactory::createInstance(wheel);

    LayerTest() {
        // The element type is spelled out because the three pointers are of different types, so a
        // plain braced list would have none in common.
        for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{wheel, door, spare})
            root->addChild(node);
    }

    // Both create calls return what is already there for a known name or number. Filters given the
    // same number therefore share one layer, and a second call with the same node and name adds to
    // the first filter. The layers keep the order of the list: {3, 1} is later exported as "3,1".
    VorLayerFilter* createFilter(VorHierarchy* node, const char* name, std::initializer_list<int> layers) {
        VorLayerFilter* filter = manager.createLayerFilter(node, name);
        for (int layer : layers) filter->add(manager.createLayer(layer));
        return filter;
    }
    // Nodes go from the top down, and an instance is followed by its original, as in {root, spare,
    // wheel}. A path may start below the root.
    static VorEntityPtr<VorEntityList> path(std::initializer_list<VorHierarchy*> nodes) {
        VorEntityPtr<VorEntityList> list = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : nodes) list->append(node);
        return list;
    }
};

// Runs the layer side by side with a plain vector that does the same work in the simplest way. The
// seed is fixed, so a failure comes back on the next run.
TEST_F(LayerTest, MembersComeAndGoAnywhere) {
    std::minstd_rand random(7);
    std::vector<VorEntityPtr<VorPart>> parts;
    for (int i = 0; i < 100; ++i) parts.emplace_back(VorEntityFactory::createPart("member", 0));
    VorLayer* layer = manager.createLayer(5);
    std::vector<VorEntity*> expected;
    for (int step = 0; step < 3000; ++step) {
        // Growing and shrinking take turns every 500 steps: step 1234 gives 1234 / 500 = 2, which
        // is even, so the layer grows. While it grows, a missing part goes in each time it is
        // drawn and a present one goes out about one time in four; while it shrinks, the reverse
        // holds.
        const bool grows = step / 500 % 2 == 0;
        VorPart* part = parts[random() % parts.size()];
        const auto at = std::ranges::find(expected, part);
        if (at == expected.end() && (grows || random() % 4 == 0)) {
            EXPECT_TRUE(layer->add(part));
            expected.push_back(part);
        } else if (at != expected.end() && (!grows || random() % 4 == 0)) {
            // Removal by entity and by position have to leave the same order behind. The position
            // comes from the iterator, so this must run before the erase below makes that iterator
            // invalid.
            random() % 2 ? layer->remove(part) : layer->remove(int(at - expected.begin()), 1);
            expected.erase(at);
        }
        ASSERT_EQ(layer->numMembers(), int(expected.size()));
        // The test for empty comes first because the remainder by a size of zero below would be
        // undefined. The lookups are then tried on about one step in eight.
        if (expected.empty() || random() % 8) continue;
        const int any = int(random() % expected.size());
        int index = -1;
        ASSERT_EQ(layer->member(any), expected[std::size_t(any)]);
        // A member is in the layer once at most, so a search from 0 must end at the very position
        // that was asked for.
        ASSERT_TRUE(layer->find(expected[std::size_t(any)], index, 0) && index == any);
    }
}

// Positions count from 0 in the order of adding, and removal closes the gap. Adding answers 1 for
// a new member and 0 for one that is there already or of a kind that a layer doesn't take, such as
// a material.
TEST_F(LayerTest, LayerKeepsItsMembersInOrder) {
    VorLayer* layer = manager.createLayer(5);
    EXPECT_EQ(manager.createLayer(5), layer);
    EXPECT_FALSE(manager.createLayer(-1));
    for (VorEntity* node : std::initializer_list<VorEntity*>{root, wheel, door, spare})
        EXPECT_EQ(layer->add(node), 1);
    EXPECT_EQ(layer->add(door), 0);
    EXPECT_EQ(layer->add(VorEntityPtr<VorMaterial>(VorEntityFactory::createMaterial())), 0);

    int index;
    EXPECT_EQ(layer->find(door, index, 0), 1);
    EXPECT_EQ(index, 2);
    EXPECT_EQ(layer->find(door, index, 3), 0); // a search that goes on behind the last hit comes to an end
    // Of root, wheel, door, spare there remain root, door, spare, so the door moves from position
    // 2 to 1 and position 3 is now out of range.
    layer->remove(wheel);
    EXPECT_EQ(layer->member(1), door);
    EXPECT_EQ(layer->remove(3, 1), 0);
    // A count of 0 means everything from that position on, so only the root is left. A filter's
    // remove reads 0 differently: there it takes nothing away, and -1 stands for the rest.
    EXPECT_EQ(layer->remove(1, 0), 1);
    EXPECT_EQ(layer->numMembers(), 1);
    EXPECT_EQ(layer->member(1), nullptr);
}

TEST_F(LayerTest, KnowsTheLayersOfANodeUntilItIsGone) {
    VorLayer *four = manager.createLayer(4), *two = manager.createLayer(2);
    four->add(spare);
    two->add(spare);
    // The layers come as 4, 2 and not sorted by number; the export of properties relies on such an
    // order too.
    EXPECT_EQ(manager.findLayersContainingEntity(spare), (std::vector<VorLayer*>{four, two}));
    manager.createLayerFilter(spare, "A");
    // The tree and the fixture both hold the node, so it has to leave both before it is gone. Only
    // then do its membership in the layers and its own filter have to vanish.
    root->removeChild(spare);
    spare.reset();
    EXPECT_EQ(four->numMembers(), 0);
    EXPECT_EQ(manager.numLayerFilters(), 0);
}

// It would leave its pointer behind when it goes.
TEST_F(LayerTest, RefusesACopiedHandle) {
    // The note itself is a valid member, so the layer tells the handle that was copied from it
    // apart from the one that the factory made.
    VorPMIEntity* note = VorEntityFactory::createPMI(VorEntity::VorPMINOTE, wheel);
    VorEntityPtr<VorPMINote> copy = new VorPMINote(static_cast<VorPMINote&>(*note));
    VorLayer* layer = manager.createLayer(1);
    EXPECT_EQ(layer->add(copy), 0);
    EXPECT_EQ(layer->add(note), 1);
    copy.reset();
    EXPECT_EQ(layer->numMembers(), 1);
}

TEST_F(LayerTest, NodesMayOutliveTheLibrary) {
    manager.createLayer(1)->add(wheel);
    manager.createLayerFilter(wheel, "A");
    // The wheel is still on a layer and still has a filter when the manager goes away. Its later
    // release must not reach for either.
    VorEntityFactory::fini();
    root.reset(); // tells nobody who is gone
    wheel.reset();
    // Started again so that the nodes still held by the fixture and whatever runs afterwards find
    // a working library.
    VorEntityFactory::init();
}

// A name is unique for one node only: the same name on the wheel makes a second filter. Default is
// likewise one for each node, so setting it on b takes it from a with a warning, and a value such
// as 7 reads back as 1.
TEST_F(LayerTest, FiltersAreOneOfEachNameAndOneDefaultANode) {
    VorLayerFilter *a = createFilter(root, "A", {3, 1}), *b = createFilter(root, "B", {1});
    EXPECT_EQ(manager.createLayerFilter(root, "A"), a);
    EXPECT_NE(manager.createLayerFilter(wheel, "A"), a);
    EXPECT_FALSE(manager.createLayerFilter(root, ""));
    a->setDefault(1);
    b->setDefault(7);
    EXPECT_EQ(a->isDefault(), 0);
    EXPECT_EQ(b->isDefault(), 1);
    EXPECT_TRUE(said("replacing the existing default."));

    // The caller takes over the list that comes back, hence the pointer wrapped around it at once.
    // Finding nothing still counts as success and leaves the list null.
    VorEntityList* found = nullptr;
    EXPECT_EQ(manager.findLayerFilters("A", found), 1);
    EXPECT_EQ(VorEntityPtr<VorEntityList>(found)->length(), 2);
    EXPECT_EQ(manager.findLayerFilters("none", found), 1);
    EXPECT_FALSE(found);

    VorLayer* one = manager.createLayer(1);
    int index;
    // Filter a holds layers 3 and 1 at positions 0 and 1, so a search for layer 1 from position 2
    // is already past it.
    EXPECT_EQ(a->find(one, index, 2), 0);
    // Destroying a layer also takes it out of the filters that list it: a goes from {3, 1} to {3},
    // and b from {1} to nothing.
    EXPECT_EQ(manager.destroy(one), 1);
    EXPECT_EQ(manager.destroy(one), 0); // it is gone
    EXPECT_EQ(a->numLayers(), 1);
    EXPECT_EQ(b->numLayers(), 0);
    EXPECT_EQ(a->remove(0, 0), 1);
    EXPECT_EQ(a->numLayers(), 1);
    EXPECT_EQ(a->remove(0, -1), 1);
    EXPECT_EQ(a->numLayers(), 0);

    EXPECT_EQ(manager.destroy(a), 1);
    EXPECT_EQ(manager.destroy(a), 0);
    EXPECT_EQ(manager.findLayerFilters("A", found), 1);
    EXPECT_EQ(VorEntityPtr<VorEntityList>(found)->length(), 1);
    // The layer knows its filters as well, so destroying the filter has to undo the link from that
    // side before the layer itself is destroyed.
    b->add(manager.createLayer(5));
    manager.destroy(b);
    EXPECT_EQ(manager.destroy(manager.createLayer(5)), 1); // which no longer knows the filter
}

TEST_F(LayerTest, ResolvesAlongTheWayToTheRoot) {
    // Two filters share the name A, one at the root and one at the instance. For a path through
    // the instance the lower one hides the higher, while B, with no rival below, still counts.
    VorLayerFilter *high = createFilter(root, "A", {1}), *low = createFilter(spare, "A", {2});
    VorLayerFilter* other = createFilter(root, "B", {3});
    high->setDefault(1);
    manager.createLayer(3)->add(root);
    manager.createLayer(1)->add(spare);

    VorEntityList* list = nullptr;
    VorLayerFilter* nearest = nullptr;
    EXPECT_EQ(manager.resolveLayerFilters(path({spare, wheel}), list), 1); // completed up to the root
    // Takes the list over before the pointer is reused for the next answer.
    VorEntityPtr<VorEntityList> filters = list;
    ASSERT_EQ(filters->length(), 2);
    EXPECT_EQ((*filters)[0], low);
    EXPECT_EQ((*filters)[1], other);
    EXPECT_EQ(manager.resolveDefaultLayerFilter(path({root, spare, wheel}), nearest), 1);
    // The filter at the spare is nearer but isn't set as default, so the search goes on up to the
    // root's.
    EXPECT_EQ(nearest, high);
    EXPECT_EQ(manager.resolveLayers(path({root, spare, wheel}), list), 1);
    // The root's layer 3 comes no sooner than layer 1 of the instance, since the nodes nearer the
    // end of the path go first.
    EXPECT_EQ((*VorEntityPtr<VorEntityList>(list))[0], manager.createLayer(1));

    // The door is not the original of the spare, so these nodes can't follow each other and the
    // call fails with a message. A path without nodes fails too.
    EXPECT_EQ(manager.resolveLayers(path({root, spare, door}), list), 0);
    EXPECT_TRUE(said("Occurrence path does not form a valid chain"));
    EXPECT_EQ(manager.resolveLayers(path({}), list), 0);
}

TEST_F(LayerTest, MatchesFiltersByName) {
    createFilter(root, "A", {1})->setDefault(1);
    createFilter(root, "B", {2});
    manager.createLayer(1)->add(wheel);
    manager.createLayer(2)->add(spare);
    // The names are a list parted by commas, where unknown ones such as x are passed over, and
    // DEFAULT stands for the filter set as default, here A. The spare is on layer 2 itself, so
    // layer 1 of its original doesn't make it match A.
    const struct {
        const char* names;
        VorHierarchy* node;
        int matched;
    } cases[] = {{"A", wheel, 1},       {"B", wheel, 0}, {"DEFAULT", wheel, 1}, {"x,B", spare, 1},
                 {"DEFAULT", spare, 0}, {"B", door, 1},  {"C", door, 0}}; // the door is on no layer
    for (const auto& c : cases) {
        // Starts at a value that is neither answer, so a call that leaves it untouched is noticed.
        int matched = 2;
        EXPECT_EQ(manager.matchLayerFilters(c.names, path({root, c.node}), matched), 1);
        EXPECT_EQ(matched, c.matched) << c.names << ' ' << c.node->name();
    }
}

TEST_F(LayerTest, TraverserShowsAllOnceTheLibraryIsStopped) {
    // The callback is a lambda without captures, so it can reach the counter only because that is
    // static. A static outlives the test, hence the reset in the next line.
    static int shown;
    shown = 0;
    const VorEntityPtr<VorTraverser> traverser = VorEntityFactory::createTraverser("A");
    traverser->setupPreActionCallback([](VorHierarchy*, int, VorClientData*) { return ++shown, 1; });
    VorEntityFactory::fini();
    EXPECT_EQ(traverser->traverseGraph(root, nullptr), 1);
    VorEntityFactory::init();
    // The root and its three children; the walk counts the instance once and doesn't go on to its
    // original below it.
    EXPECT_EQ(shown, 4);
}

TEST_F(LayerTest, TraverserShowsWhatTheFiltersSelect) {
    // Static for the callbacks, which capture nothing. Each walk therefore clears them first, or
    // it would add to the nodes of the walk before.
    static std::vector<VorHierarchy*> before, after;
    const auto walk = [&](const char* names) {
        before.clear();
        after.clear();
        const VorEntityPtr<VorTraverser> traverser = VorEntityFactory::createTraverser(names);
        traverser->setupPreActionCallback(
            [](VorHierarchy* n, int, VorClientData*) { return before.push_back(n), 1; });
        traverser->setupPostActionCallback(
            [](VorHierarchy* n, int, VorClientData*) { return after.push_back(n), 1; });
        return traverser->traverseGraph(root, nullptr);
    };
    EXPECT_FALSE(VorEntityFactory::createTraverser(""));
    EXPECT_EQ(walk("A"), 1);
    EXPECT_EQ(before, (std::vector<VorHierarchy*>{root, wheel, door, spare})); // nothing to filter by
    // Only the wheel is on the selected layer 1. The root is on none but is still visited, and the
    // post-action order puts the child before it.
    createFilter(root, "A", {1});
    manager.createLayer(1)->add(wheel);
    manager.createLayer(2)->add(door);
    manager.createLayer(2)->add(spare);
    EXPECT_EQ(walk("A"), 1);
    EXPECT_EQ(before, (std::vector<VorHierarchy*>{root, wheel}));
    EXPECT_EQ(after, (std::vector<VorHierarchy*>{wheel, root}));
}

TEST_F(LayerTest, PropertiesOfFilesKeepLayersAndFilters) {
    createFilter(wheel, "a=b\\c", {3, 1})->setDefault(1);
    createFilter(wheel, "B", {});
    manager.createLayer(4)->add(wheel);
    manager.createLayer(2)->add(wheel);
    _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(wheel);
    // The exported properties land on this core node. It is held here for the whole test, as the
    // lambda below reads from it.
    const auto core = Jt::make<KivPartNode>();
    unit.setJtmember(core.get());
    EXPECT_EQ(manager.exportLayers(wheel, nullptr), 1);
    // The cast relies on these keys having string values. A missing key reads as empty text and so
    // fails the comparison.
    const auto text = [&](const char* key) {
        const auto value = core->propValue(JtString(key));
        return value ? static_cast<const JtStringPropAtom&>(*value).value().utf8() : "";
    };
    // In a name, '=' and the backslash each get a backslash in front, since '=' parts the name
    // from its layers. The name a=b\c is thus written as a\=b\\c, which the literal doubles once
    // more.
    EXPECT_EQ(text("LAYERFILTER000::"), "a\\=b\\\\c=3,1");
    EXPECT_EQ(text("LAYERFILTER001::"), "B=");
    EXPECT_EQ(text("ACTIVELAYERFILTER::"), "a\\=b\\\\c");
    EXPECT_EQ(text("LAYER::"), "4,2");

    quill::LayerProperties read(*door, true, nullptr);
    // Each property goes in singly, and take answers whether the key is one of its own. The reader
    // is finished by apply, which must come after the last of them.
    for (const auto& prop : core->props())
        EXPECT_TRUE(read.take(static_cast<const JtStringPropAtom&>(*prop.key).value(),
                              static_cast<const JtStringPropAtom&>(*prop.value).value()));
    read.apply();
    // The vectors are compared as a whole, so the layers must come back in the same order, 4
    // before 2.
    EXPECT_EQ(manager.findLayersContainingEntity(door), manager.findLayersContainingEntity(wheel));
    VorLayerFilter* filter = manager.filterNamed(door, "a=b\\c");
    ASSERT_TRUE(filter);
    EXPECT_EQ(filter->isDefault(), 1);
    EXPECT_EQ(filter->layer(0), manager.createLayer(3));
    EXPECT_TRUE(manager.filterNamed(door, "B"));
}

// A key counts as its own by its form, even when the value is of no use, so take still answers
// true. The key LAYER without its colons is left to others. Of the numbered filters only "second"
// comes through, although it has no '=' and a number of two digits.
TEST_F(LayerTest, ReadsPropertiesThatAreAmiss) {
    const VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList();
    quill::LayerProperties read(*door, true, faults);
    EXPECT_TRUE(read.take("LAYERFILTER12::", "second"));
    EXPECT_TRUE(read.take("LAYERFILTER::", "ignored"));
    EXPECT_TRUE(read.take("LAYERFILTER002::", "bad=-1,x"));
    EXPECT_TRUE(read.take("ACTIVELAYERFILTER::", "nobody"));
    EXPECT_FALSE(read.take("LAYER", "4"));
    read.apply();
    EXPECT_EQ(manager.numLayerFilters(), 1);
    EXPECT_TRUE(manager.filterNamed(door, "second"));
    EXPECT_EQ(faults->length(), 3);
}

TEST_F(LayerTest, ImportLeavesOutWhatTheFiltersDontSelect) {
    const VorEntityPtr<LayerData> data = new LayerData("A");
    manager.createLayer(1)->add(spare);
    manager.createLayer(2)->add(wheel);
    // Without a filter of that name the import leaves the tree as it is, even though the wheel and
    // the spare are on different layers.
    EXPECT_EQ(data->applyLayerFilters(root), 1);
    EXPECT_EQ(root->child(0), wheel); // there is no filter

    createFilter(root, "A", {1});
    // The identity but for a 5 at index 12, so that this transform can be told from the plain one
    // on the wheel.
    const double here[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 5, 0, 0, 1};
    const VorEntityPtr<VorTransform> old = VorEntityFactory::createTransform(),
                                     place = VorEntityFactory::createTransform(here);
    wheel->setTransform(old);
    spare->setTransform(place);
    // The id ends up in the name of the placeholder, "wheel_Filtered3".
    wheel->setId(3);
    wheel->addProp(VorEntityFactory::createProperty("Mass", 7));
    wheel->addProp(VorEntityFactory::createProperty("Chordal", 1.0f));
    // The wheel is on layer 2 and hidden, while its instance on layer 1 is shown. The part takes
    // the place of the instance as child 2, and its own transform is replaced by the instance's
    // and not added to it. A placeholder stays at child 0, so the number and order of children
    // hold.
    EXPECT_EQ(data->applyLayerFilters(root), 1);

    // The wheel went from where it is hidden to where it is shown.
    ASSERT_EQ(root->numChildren(), 3);
    EXPECT_EQ(root->child(2), wheel);
    VorTransform* transform = nullptr;
    wheel->getTransform(transform);
    EXPECT_EQ(transform, place);
    EXPECT_EQ(wheel->numAttribs(VorEntity::VorTRANSFORM), 1);
    VorHierarchy* left = root->child(0);
    EXPECT_EQ(left->name(), "wheel_Filtered3");
    EXPECT_TRUE(quill::isLayerPlaceholder(left));
    VorProperty* property = nullptr;
    // The placeholder takes over Mass but not Chordal.
    EXPECT_EQ(left->getProp("Mass::", property), 1);
    EXPECT_EQ(left->getProp("Chordal::", property), 0);
    EXPECT_TRUE(quill::isLayerPlaceholder(root->child(1))); // the door is on no layer

    // A second run finds the placeholder from the first and lets it stand.
    EXPECT_EQ(data->applyLayerFilters(root), 1);
    EXPECT_EQ(root->child(0), left);
}

// An instance on no layer goes by the assemblies around it, and then by its original.
TEST_F(LayerTest, ImportAndWalksShowTheSameInstances) {
    static std::vector<VorHierarchy*> walked;
    // No node is on layer 1. The bolt is on 5, and the instance beside it has no assembly with a
    // layer around it, so it follows its original. The one inside goes by the cabin's layer 20
    // before the bolt's 5, so filter 20 shows it alone.
    const struct {
        const char* filter;
        std::vector<int> shown; // of the bolt, the one beside it, and the one in the cabin
    } cases[] = {{"1", {0, 0, 0}}, {"5", {1, 1, 0}}, {"20", {0, 0, 1}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.filter);
        // The tree is built anew for each case, because the import at the end changes it. With the
        // nodes of the last case gone, the shared layers 5 and 20 start without them.
        const VorEntityPtr<VorAssembly> car = VorEntityFactory::createAssembly("car", 0),
                                        cabin = VorEntityFactory::createAssembly("cabin", 0);
        const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", 0);
        const VorEntityPtr<VorInstance> beside = VorEntityFactory::createInstance(bolt),
                                        inside = VorEntityFactory::createInstance(bolt);
        for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{bolt, beside, cabin})
            car->addChild(node);
        cabin->addChild(inside);
        manager.createLayer(5)->add(bolt);
        manager.createLayer(20)->add(cabin);
        createFilter(car, c.filter, {std::stoi(c.filter)});

        walked.clear();
        const VorEntityPtr<VorTraverser> traverser = VorEntityFactory::createTraverser(c.filter);
        traverser->setupPreActionCallback(
            [](VorHierarchy* n, int, VorClientData*) { return walked.push_back(n), 1; });
        EXPECT_EQ(traverser->traverseGraph(car, nullptr), 1);
        std::vector<int> byWalk, byPath, byImport;
        for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{bolt, beside, inside}) {
            byWalk.push_back(int(std::ranges::count(walked, node)));
            // The new element is passed as the place for the answer. The path names the node alone
            // and is completed upwards, which is how the cabin comes into play.
            EXPECT_EQ(manager.matchLayerFilters(c.filter, path({node}), byPath.emplace_back()), 1);
        }
        // This has to come after the walk and the path, as it moves parts and puts in
        // placeholders.
        const VorEntityPtr<LayerData> data = new LayerData(c.filter);
        EXPECT_EQ(data->applyLayerFilters(car), 1);
        // Looks at places and not at the nodes from before: with filter 20 the hidden bolt moves
        // to where the instance inside the cabin was.
        for (VorHierarchy* node : {car->child(0), car->child(1), cabin->child(0)})
            byImport.push_back(!quill::isLayerPlaceholder(node));
        EXPECT_EQ(byWalk, c.shown);
        EXPECT_EQ(byPath, c.shown);
        EXPECT_EQ(byImport, c.shown);
    }
}

// Made in the order B, A and with layers 2, 1, but expected in the order A, B and 1, 2, so the
// output is sorted by name and number.
TEST_F(LayerTest, PrintsFiltersAndLayersInOrder) {
    createFilter(root, "B", {2, 1})->setDefault(1);
    createFilter(root, "A", {});
    manager.createLayer(2)->add(spare);
    manager.createLayer(9)->add(door);
    const Folder folder;
    const std::string file = folder / "layers";
    EXPECT_EQ(manager.print(file.c_str()), 1);
    const std::string text = contents(file);
    std::size_t at = 0;
    for (const char* line :
         {"   Number of Layer Filters = 2\n", "         LayerFilter name = A\n",
          "         ACTIVELAYERFILTER = B\n", "            Layer number: 1\n",
          "            Layer number: 2\n", "            Entity Type: VorInstance\n",
          "               Name:wheel Id:", "         Layer number: 9\n", "} # end VorLayerManager\n"}) {
        // Each search starts at the last hit, so the lines have to appear in this order and not
        // just somewhere in the text.
        at = text.find(line, at);
        ASSERT_NE(at, std::string::npos) << line << text;
    }
    // A file that can't be opened gives 0.
    EXPECT_EQ(manager.print("/no/such/folder/layers"), 0);
}

} // namespace
