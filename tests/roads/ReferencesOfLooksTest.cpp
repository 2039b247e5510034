/*
 * Checks that overrides of materials and the geometry named by features keep leading to the node
 * they were given for while the tree around them changes. The tests set a path, then move, rename,
 * write or read nodes, and compare the node reached, or its mark, with the one meant at the start.
 * Some nodes share a name or an identifier, so neither alone is enough to find the right one.
 * Three tests read top.jt without the files below it, so that paths have to wait for nodes that
 * don't exist yet.
 */
#include "References.h"

// Overrides of materials, and features, refer to parts further down.

namespace {

using models::assembly;
using models::part;
using models::placed;

TEST_F(References, OfAMaterialNameTheWayOnWhichTheirNodeLiesNow) {
    const auto bolt = part("bolt");
    const auto box = assembly("box", {bolt}), beside = assembly("beside", {});
    const auto top = assembly("top", {box, beside});
    // Without an override or a path the way stays empty, and the comparison below reports it. The
    // list that getPath hands out is released once its nodes are copied; the plain pointers in the
    // way own nothing.
    const auto wayOf = [](VorMaterial& material) {
        VorReference path;
        VorEntityList* nodes = nullptr;
        Way way;
        if (!material.getOverride(path, 1) || !path.getPath(nodes)) return way;
        for (int i = 0; i < nodes->length(); ++i) way.push_back(static_cast<VorHierarchy*>((*nodes)[i]));
        nodes->unref();
        return way;
    };
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    VorReference path;
    path.setPath(pathOf({box, bolt}));
    top->addAttrib(paint);
    ASSERT_TRUE(paint->setOverride(path));
    const auto move = [&](VorAssembly& from, VorAssembly& to) {
        from.removeChild(bolt.get()), to.addChild(bolt);
    };
    move(*box, *top);
    EXPECT_EQ(wayOf(*paint), Way{bolt});
    // Box was part of the path when it was set. Bolt has left it by now, so its removal may not
    // disturb the override.
    top->removeChild(box.get());
    EXPECT_EQ(wayOf(*paint), Way{bolt});
    move(*top, *beside);
    EXPECT_EQ(wayOf(*paint), (Way{beside, bolt}));
}

TEST_F(References, OfAMaterialAtAPlaceLeadBelowWhatStandsThere) {
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("arm", {part("other"), part("pin")})});
    {
        auto* const arm = static_cast<VorAssembly*>(top->child(0));
        const VorEntityPtr<VorInstance> place = placed(arm, 2, 0, 0);
        place->setName("place");
        top->addChild(place);
        VorReference pin;
        // The path names only the pin and begins at what the instance places, which is arm. The
        // pin is the second child, so simply taking the first one would be noticed.
        pin.setPath(pathOf({arm->child(1)}));
        VorMaterial* const material = VorEntityFactory::createMaterial();
        material->setOverride(pin);
        place->setMaterial(material);
    }
    for (int trip = 0; trip < 3; ++trip) {
        // The instance shares the children of arm, so the node expected is the pin below child 0.
        // Trip 0 looks at the tree as built, the others at one that has travelled.
        EXPECT_EQ(overriddenBy(*top->child(1)), static_cast<VorAssembly*>(top->child(0))->child(1)) << trip;
        top = travelled(std::move(top));
    }
}

TEST_F(References, AFeatureFollowsTheNodesOfAllItsFaces) {
    const auto bolt = marked(part("bolt"), "bolt");
    VorEntityPtr<VorAssembly> top = assembly("top", {assembly("sub", {bolt}), marked(part("bolt"), "other")});
    const VorString path = pathOf({top->child(0), bolt});
    const VorEntityPtr<VorHoleFeature> hole =
        static_cast<VorHoleFeature*>(VorEntityFactory::createFeature(VorFeature::Hole));
    auto* group = static_cast<VorFeatureGroup*>(VorEntityFactory::createFeature(VorFeature::Group));
    VorHoleComponent* bore = nullptr;
    VorHolePosition* position = nullptr;
    hole->addHoleComponent(bore), hole->addHolePosition(position);
    // The first face gets its path while the hole is in no assembly, the second and the associated
    // geometry get theirs once it is in top through the group. They have to behave alike
    // afterwards.
    bore->addFace(1, path);
    top->addFeature(group);
    group->addFeature(hole);
    bore->addFace(2, path); // later than the group has been added
    hole->addAssociatedGeometry(3, 49, path);
    // From here on the text in path fits no node: the part gets another name and leaves sub for
    // top. The part marked other is still called bolt, so a search by name would end there.
    bolt->setName("screw");
    static_cast<VorAssembly*>(top->child(0))->removeChild(0);
    top->addChild(bolt);
    for (int trip = 0; trip < 3; ++trip) {
        VorFeature *grouped = nullptr, *child = nullptr;
        ASSERT_TRUE(top->getFeature(0, grouped) &&
                    static_cast<VorFeatureGroup*>(grouped)->getFeature(0, child));
        VorHoleElement* element = nullptr;
        static_cast<VorHoleFeature*>(child)->getHoleElement(0, element);
        int id = 0, type = 0;
        VorString text;
        for (int i : {0, 1})
            EXPECT_EQ(element->getFace(i, id, text) ? markAt(top, text) : "", "bolt") << trip;
        EXPECT_EQ(child->getAssociatedGeometry(0, id, type, text) ? markAt(top, text) : "", "bolt") << trip;
        top = travelled(std::move(top));
    }
    // This pointer still holds the hole after its tree has been replaced. The entry is kept
    // although its path has no tree to lead through, and the count goes from one to two.
    hole->addAssociatedGeometry(4, 49, path); // its assembly is gone
    EXPECT_EQ(hole->numAssociatedGeometry(), 2);
}

TEST_F(References, OfAMaterialWaitForAFileThatWasNotRead) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto bolt = marked(part("bolt"), "inner"), other = marked(part("other"), "outer");
        // Both parts share one identifier, so only the way through box tells inner from outer.
        for (VorHierarchy* node : {bolt.get(), other.get()})
            node->setReferenceId(VorHierarchy::VorINST_CLONE_PDM, "same");
        const auto box = assembly("box", {bolt}), top = assembly("top", {box, other});
        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : Way{box, bolt}) nodes->append(node);
        VorReference way;
        way.setPath(nodes);
        top->addAttrib(paint);
        EXPECT_TRUE(paint->setOverride(way));
        EXPECT_TRUE(write(top));
    }
    // Top is read without the file of box and written in that state. The override passes through
    // this import and export while the node that it names isn't there, and can be resolved only by
    // the last read, which loads everything.
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> now = read("out/top.jt");
    importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
    EXPECT_TRUE(write(now, "elsewhere"));
    now = read("elsewhere/top.jt");
    EXPECT_EQ(markOf(overriddenBy(*now)), "inner");
}

TEST_F(References, OfAMaterialFollowChangesBesideAFileThatWasNotRead) {
    exporter->setExportOption(VorCADExporter::VorFULL_SHATTER);
    {
        const auto bolt = marked(part("bolt"), "bolt");
        const auto from = assembly("from", {bolt}), to = assembly("to", {});
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        nodes->append(bolt);
        VorReference way;
        way.setPath(nodes);
        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        from->addAttrib(paint);
        EXPECT_TRUE(paint->setOverride(way));
        from->removeChild(bolt);
        to->addChild(bolt);
        EXPECT_TRUE(write(assembly("top", {from, to})));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    VorEntityPtr<VorHierarchy> now = read("out/top.jt");
    importer->setFileImportOption(VorCADImporter::VorLOAD_ALL);
    // Child 1 is the assembly to, which bolt was moved into and whose own file is still unread.
    // The way from the paint leads through it, so the override has to cope with the new name.
    EXPECT_TRUE(static_cast<VorAssembly*>(now.get())->child(1)->setName("renamed"));
    EXPECT_TRUE(write(now, "elsewhere"));
    now = read("elsewhere/top.jt");
    EXPECT_EQ(markOf(overriddenBy(*static_cast<VorAssembly*>(now.get())->child(0))), "bolt");
}

// A host changes what refers to the parts of files between the reading of one and the next.
TEST_F(References, OfMaterialsAndFeaturesGoOnIntoFilesThatAreReadOneByOne) {
    constexpr int numFiles = 5;
    std::vector<VorString> paths;
    const auto paintOver = [](const VorString& text) {
        const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
        VorReference way;
        way.setPath(text);
        EXPECT_TRUE(paint->setOverride(way));
        return paint;
    };
    const auto weldTo = [](const VorString& text) {
        VorFeature* weld = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
        weld->addAssociatedGeometry(1, 49, text);
        return weld;
    };
    exporter->setExportOption(VorCADExporter::VorQX_SHATTER);
    {
        const auto top = assembly("top", {});
        // Bolt i has the mark i and the path paths[i]. Only 0 to 2 get a paint and a weld in the
        // file; 3 and 4 are left for changes made between the loads.
        for (int i = 0; i < numFiles; ++i) {
            const auto bolt = marked(part("bolt"), std::to_string(i).c_str());
            const auto sub = assembly(("sub" + std::to_string(i)).c_str(), {bolt});
            top->addChild(sub);
            paths.push_back(pathOf({sub, bolt}));
        }
        auto* welds = static_cast<VorFeatureGroup*>(VorEntityFactory::createFeature(VorFeature::Group));
        top->addFeature(welds);
        for (int i = 0; i < 3; ++i) {
            top->addAttrib(paintOver(paths[i]));
            welds->addFeature(weldTo(paths[i]));
        }
        ASSERT_TRUE(write(top));
    }
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> read = this->read("out/top.jt");
    auto& top = static_cast<VorAssembly&>(*read);
    // Fills one sub from its file and renames its bolt at once. A reference that kept only the
    // text with the old name would fit nothing after that.
    const auto load = [&](int i) {
        auto* sub = static_cast<VorAssembly*>(top.child(i));
        const std::string file = (directory / "out" / ("sub" + std::to_string(i) + ".jt")).string();
        ASSERT_TRUE(sub->loadAssembly(file.c_str()));
        ASSERT_EQ(sub->numChildren(), 1);
        EXPECT_TRUE(sub->child(0)->setName("renamed"));
    };
    load(0);
    // Sub 1 is still unread, and the paint that waits for it goes away. The paints 0, 1, 2 become
    // 0, 2 and then 0, 2, 3, while the welds become 0, 1, 2, 3.
    EXPECT_TRUE(top.deleteAttrib(1, VorEntity::VorMATERIAL));
    top.addAttrib(paintOver(paths[3]));
    VorFeature* welds = nullptr;
    ASSERT_TRUE(top.getFeature(0, welds));
    static_cast<VorFeatureGroup*>(welds)->addFeature(weldTo(paths[3]));
    load(1);
    VorAttrib* paint = nullptr;
    ASSERT_TRUE(top.getAttrib(0, paint, VorEntity::VorMATERIAL));
    VorReference last;
    last.setPath(paths[4]);
    EXPECT_TRUE(static_cast<VorMaterial*>(paint)->setOverride(last));
    VorFeature* weld = nullptr;
    ASSERT_TRUE(static_cast<VorFeatureGroup*>(welds)->getFeature(0, weld));
    weld->addAssociatedGeometry(2, 49, paths[4]);
    for (int i = 2; i < numFiles; ++i) load(i);

    std::string painted, welded;
    for (int i = 0; i < top.numAttribs(VorEntity::VorMATERIAL); ++i) painted += markOf(overriddenBy(top, i));
    // The first paint was led from bolt 0 to bolt 4 and the one for bolt 1 was deleted, hence 4,
    // 2, 3 in the order of the attributes.
    EXPECT_EQ(painted, "423");
    for (int i = 0; static_cast<VorFeatureGroup*>(welds)->getFeature(i, weld); ++i)
        for (int j = 0; j < weld->numAssociatedGeometry(); ++j) {
            int id = 0, type = 0;
            VorString text;
            weld->getAssociatedGeometry(j, id, type, text);
            welded += markAt(&top, text);
        }
    // The first weld has two entries, 0 and the added 4; the others have one each, 1, 2 and 3.
    EXPECT_EQ(welded, "04123");
}

// From a place of a part the name of the part alone leads nowhere.
TEST_F(References, LeadAnOverrideOfOnePlaceToAnotherOfTheSamePart) {
    const auto bolt = part("bolt");
    const auto box = assembly("box", {bolt}), hall = assembly("hall", {placed(bolt, 1, 0, 0)});
    const auto top = assembly("top", {box, hall});
    VorReference path;
    const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
    // The way is given from top downwards, since the material lies in hall and its target in box,
    // and only top is above both.
    for (VorHierarchy* node : Way{top, box, bolt}) way->append(node);
    ASSERT_TRUE(path.setPath(way));
    VorMaterial* const material = VorEntityFactory::createMaterial();
    hall->child(0)->addAttrib(material);
    ASSERT_TRUE(material->setOverride(path));
    ASSERT_TRUE(write(top));
    const VorEntityPtr<VorHierarchy> again = read("out/top.jt");
    EXPECT_EQ(codes, Codes{});
    const auto childOf = [](VorHierarchy* node, int i) { return static_cast<VorAssembly*>(node)->child(i); };
    EXPECT_EQ(overriddenBy(*childOf(childOf(again, 1), 0)), childOf(childOf(again, 0), 0));
}

} // namespace
