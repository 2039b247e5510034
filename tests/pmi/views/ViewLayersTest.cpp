/*
 * Checks the set of layers that the layer manager keeps for a model view. show adds layers to the
 * set, and shown turns it into text that tells a missing set from an empty one. The tests then
 * destroy layers, the view and the manager in different orders.
 */
#include "../Store.h"

#include <quill/attributes/VorLayer.h>
#include <quill/attributes/VorLayerManager.h>
#include <quill/core/VorEntityList.h>
#include <quill/pmi/VorPMIModelView.h>

namespace {

struct ViewLayers : StoreFixture {
    int show(std::initializer_list<VorEntity*> layers) {
        const VorEntityPtr<VorEntityList> list = VorEntityFactory::createEntityList();
        for (VorEntity* layer : layers) list->append(layer);
        return manager->addLayers(view, list);
    }
    std::string shown() {
        VorEntityList* list = nullptr;
        if (!manager->getLayers(view, list)) return "no set";
        const VorEntityPtr<VorEntityList> held = list;
        std::string numbers;
        // The numbers are joined without a separator, which is clear enough for layers of one
        // digit.
        for (int i = 0, id; i < list->length(); ++i)
            if (static_cast<VorLayer*>((*list)[i])->getId(id)) numbers += std::to_string(id);
        return numbers;
    }

    // Must stay above the layers, whose initialisers call it; members are initialised in the order
    // of declaration.
    VorLayerManager* manager = VorEntityFactory::getLayerManager();
    VorEntityPtr<VorPMIModelView> view = static_cast<VorPMIModelView*>(make(E::VorPMIMODELVIEW));
    VorLayer *three = manager->createLayer(3), *seven = manager->createLayer(7);
    Messages errors{VorInfo::VorERROR};
};

TEST_F(ViewLayers, ASetGrowsAndFollowsItsLayers) {
    // One entry that isn't a layer refuses the whole list: layer 3 is not added either.
    EXPECT_FALSE(show({three, part}));
    EXPECT_EQ(shown(), "no set");
    EXPECT_TRUE(show({}));
    EXPECT_EQ(shown(), "");
    // Duplicates are dropped within a list and against the set, and the order of adding is kept:
    // 7, then 3.
    EXPECT_TRUE(show({seven, seven}) && show({three, seven}));
    EXPECT_EQ(shown(), "73");
    // Destroying a layer takes it out of the view's set.
    manager->destroy(seven);
    EXPECT_EQ(shown(), "3");
    EXPECT_TRUE(manager->removeLayers(view) && manager->removeLayers(view));
    EXPECT_EQ(shown(), "no set");
    EXPECT_TRUE(manager->destroy(three));
    EXPECT_EQ(shown(), "no set");
}

TEST_F(ViewLayers, ViewAndManagerGoInEitherOrder) {
    ASSERT_TRUE(show({three}));
    part = VorEntityFactory::createPart("other", 1);
    view = nullptr;
    // If the manager still knew the old view by its address, the new one would inherit its layer
    // 3.
    view = static_cast<VorPMIModelView*>(make(E::VorPMIMODELVIEW)); // most likely where the old one lay
    EXPECT_EQ(shown(), "no set");
    ASSERT_TRUE(show({three}));
    // The view is still held here, so it outlives the manager's set. init makes the factory usable
    // again for whatever follows.
    VorEntityFactory::fini();
    VorEntityFactory::init();
}

} // namespace
