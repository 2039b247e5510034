/*
 * Checks that features put on parts and assemblies come back from JT files as they were. The tests
 * fill body or car in memory, send the tree through thereAndBack, and compare the texts that
 * describeFeatures gives for the model and for what was read. A second trip starts from an import
 * instead of the model, so what the first trip loses or defers shows up there. The fixture's
 * importer, exporter and list of fault codes are shared by all steps of a test, so options have to
 * be set before the trip that they are meant for.
 */
#include "content/Features.h"
#include "Models.h"
#include "Road.h"
#include "content/PMI.h"

#include <gmock/gmock.h>

#include <climits>
#include <numbers>

using namespace content;
using testing::HasSubstr;

namespace {

class FeatureRoad : public RoadTest {
  protected:
    static VorUnitHierarchy& unit(VorHierarchy* node) { return static_cast<VorUnitHierarchy&>(*node); }
    static VorUnitHierarchy& bodyOf(VorHierarchy* root) {
        return unit(static_cast<VorAssembly*>(root)->child(0));
    }
    // Each trip goes into a directory of its own, named by a counter, so a second trip can't find
    // the files of the first. Beside success it demands that no feature was reported as invalid,
    // which is why the test that expects such faults calls write and read itself.
    VorEntityPtr<VorHierarchy> thereAndBack(VorHierarchy* root) {
        const std::string below = std::to_string(_trips++);
        EXPECT_TRUE(write(root, below));
        EXPECT_THAT(codes, testing::Not(testing::Contains(VorFault::VorFEATURE_INVALID)));
        return read(below + "/car.jt");
    }
    // Gives the path that consists of the body alone, as seen from the car, in the form of text
    // that an association takes.
    VorString pathToBody() const {
        VorReference reference;
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        nodes->append(body);
        reference.setPath(nodes);
        VorString path;
        reference.getPath(path);
        return path;
    }

    // The body has to be declared before the car, since members are initialised in the order of
    // their declaration and the car takes the body as its first child.
    const VorEntityPtr<VorPart> body = models::part("body in white");
    const VorEntityPtr<VorAssembly> car = models::assembly("car", {body, models::part("door")});

  private:
    int _trips = 0;
};

TEST_F(FeatureRoad, EveryValueComesBackTwiceOver) {
    addFeatures(*car, pathToBody());
    addFeatures(*body);
    const std::string ofCar = describeFeatures(*car), ofBody = describeFeatures(*body);
    // The samples must show each known field at the start of a line, so a field that is added to
    // the table without a sample value fails here instead of going untested.
    for (const auto* field : quill::features::allFields)
        ASSERT_THAT(ofCar, HasSubstr(std::string("\n") + field->owner + " " + field->stem + " "));
    ASSERT_THAT(ofCar, testing::ContainsRegex("start 12 48 [^\n]*body in white"));

    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON})
        for (const auto files : {X::VorMONOLITHIC, X::VorPER_PART}) {
            importer->setLateLoadOption(late);
            exporter->setExportOption(files);
            // The declarators are evaluated in order, so once is complete when twice is made from
            // it.
            const auto once = thereAndBack(car),
                       twice = thereAndBack(once); // of features that nobody asked for
            EXPECT_EQ(codes, Codes());
            // The texts are made after both trips. Had once been described before, its features
            // would have been loaded by then, and the second export would not have met the late
            // loading that is tested.
            for (VorHierarchy* root : std::initializer_list<VorHierarchy*>{twice, once, car}) {
                EXPECT_EQ(describeFeatures(unit(root)), ofCar);
                EXPECT_EQ(describeFeatures(bodyOf(root)), ofBody);
            }
        }
}

TEST_F(FeatureRoad, FeaturesAndPMIAreLoadedEachByItsOwnOption) {
    addFeatures(*body);
    addPMI(*body);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON})
        for (const auto& [features, pmi] : {std::pair{true, true}, {true, false}, {false, true}}) {
            importer->setLateLoadOption(late);
            importer->setFeatureLoadOption(features ? I::VorFEATURE_ON : I::VorFEATURE_OFF);
            importer->setPMILoadOption(pmi ? I::VorPART_AND_ASM : I::VorNONE);
            const auto back = thereAndBack(car);
            EXPECT_EQ(describeFeatures(bodyOf(back)), features ? describeFeatures(*body) : "");
            EXPECT_EQ(describePMI(bodyOf(back)), pmi ? describePMI(*body) : "");
        }
}

// Features fresh from the factory have values that nobody has set. An export that asks for one of
// them regardless would leave the name of the getter, with "::get" in it, among the collected
// warnings.
TEST_F(FeatureRoad, WhatWasNeverSetIsNoNewsToAnExport) {
    addFeatures(*body);
    for (const auto type : {VorFeature::Datum, VorFeature::Rivet, VorFeature::ArcWeld})
        body->addFeature(VorEntityFactory::createFeature(type));
    const Messages warnings;
    ASSERT_TRUE(write(car));
    EXPECT_THAT(warnings.text(), testing::Not(HasSubstr("::get")));
}

// The ids 2 to 5 are taken when a rivet without an id joins features that were imported but not
// yet loaded.
TEST_F(FeatureRoad, OneMoreFeatureTakesNoAssociationOfAnother) {
    body->addFeature(sampleFeature(VorFeature::Datum, 2));
    body->addFeature(sampleFeature(VorFeature::Group, 3)); // with the children 4 and 5
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto once = thereAndBack(car);
    VorFeature* added = VorEntityFactory::createFeature(VorFeature::Rivet);
    added->addAssociatedGeometry(77, 49, "of no use in a part");
    bodyOf(once).addFeature(added); // third in the list
    const auto twice = thereAndBack(once);

    VorFeature *before, *after;
    ASSERT_EQ(bodyOf(twice).numFeatures(), 3);
    // The rivet comes back between the two others, so the datum stays at 0 while the group moves
    // from 1 to 2.
    for (const auto& [was, is] : {std::pair{0, 0}, {1, 2}}) {
        ASSERT_TRUE(body->getFeature(was, before) && bodyOf(twice).getFeature(is, after));
        EXPECT_EQ(FeatureText(*after).text(), FeatureText(*before).text());
    }
    // The rivet has got the next free id, 5 + 1 = 6. Its association keeps the numbers 77 and 49
    // but loses the path, since it belongs to a part.
    bodyOf(twice).getFeature(1, after);
    EXPECT_THAT(FeatureText(*after).text(), HasSubstr("Id 6 \ngeometry 77 49  \n"));
}

TEST_F(FeatureRoad, ValuesAtTheirLimitsComeBackTwiceOver) {
    auto* hole = static_cast<VorHoleFeature*>(VorEntityFactory::createFeature(VorFeature::Hole));
    VorCounterSink* sink;
    VorHoleComponent* bore;
    VorHolePosition* position;
    // These calls set the three pointers, which hold nothing before, so they have to precede the
    // setters below.
    hole->addCounterSink(sink), hole->addHoleComponent(bore), hole->addHolePosition(position);
    sink->setDiameter(12), sink->setLength(2), bore->addFace(INT_MAX), position->setPosition(1, 2, 3);
    // A right angle is still accepted by both setters.
    ASSERT_TRUE(sink->setAngle(std::numbers::pi / 2) && bore->setTaperAngle(std::numbers::pi / 2));
    hole->setId(INT_MAX);
    hole->addAssociatedGeometry(INT_MAX, 52), hole->addAssociatedGeometry(-5, 48);
    auto* spot = static_cast<VorDiscreteJoinFeature*>(VorEntityFactory::createFeature(VorFeature::Rivet));
    spot->setId(0), spot->setNumberOfJoinsInGroup(UINT_MAX);
    spot->addProperty("empty", "");
    body->addFeature(hole), body->addFeature(spot);
    // The imports are temporaries that live to the end of the whole expression, long enough for
    // the reference from bodyOf.
    EXPECT_EQ(describeFeatures(bodyOf(thereAndBack(thereAndBack(car)))), describeFeatures(*body));
}

// The body is given each feature twice and the car once, so the car's text is the measure: the
// body has to come back with one of each, associations included.
TEST_F(FeatureRoad, AFeatureThatIsAddedTwiceKeepsItsAssociations) {
    for (VorFeature* feature : {sampleFeature(VorFeature::Datum, 2), sampleFeature(VorFeature::Group, 3)})
        body->addFeature(feature), car->addFeature(feature), body->addFeature(feature);
    const auto back = thereAndBack(car);
    EXPECT_EQ(describeFeatures(bodyOf(back)), describeFeatures(*car));
}

// An association without a path, or with one that leads to the body, is kept. One that leads to
// another part is dropped with a fault, because its bare number would otherwise mean a face of the
// body.
TEST_F(FeatureRoad, AFeatureOfAPartRefersToNoFaceThatMerelyHasTheSameNumber) {
    const auto pathTo = [](std::initializer_list<VorHierarchy*> way) {
        const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
        for (VorHierarchy* node : way) nodes->append(node);
        VorReference reference;
        VorString path;
        EXPECT_TRUE(reference.setPath(nodes) && reference.getPath(path));
        return path;
    };
    VorHierarchy* const door = car->child(1);
    const VorEntityPtr<VorFeature> seam = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
    seam->addAssociatedGeometry(1, 49);
    for (VorHierarchy* part : std::initializer_list<VorHierarchy*>{body, door}) {
        // Both ways to write a path are tried, from the part and from the root: 2 and 3 lead to
        // the body, 7 and 8 to the door.
        seam->addAssociatedGeometry(part == body ? 2 : 7, 49, pathTo({part}));
        seam->addAssociatedGeometry(part == body ? 3 : 8, 49, pathTo({car, part}));
    }
    body->addFeature(seam);
    auto* hole = static_cast<VorHoleFeature*>(sampleFeature(VorFeature::Hole, 5, pathTo({door})));
    body->addFeature(hole); // the door has face 5, and one that it starts from
    {
        const auto gone = models::part("gone");
        car->addChild(gone);
        const VorEntityPtr<VorFeature> rivet = VorEntityFactory::createFeature(VorFeature::ContinuousJoin);
        rivet->addAssociatedGeometry(9, 49, pathTo({car, gone}));
        body->addFeature(rivet);
        // The path was made while the part was still a child, so from here on it leads to nothing
        // in the car.
        car->removeChild(gone);
    }
    ASSERT_TRUE(write(car));
    // One fault for each dropped association: 7 and 8 of the seam, two of the hole, and 9 of the
    // part that was removed.
    EXPECT_EQ(codes, Codes(5, VorFault::VorFEATURE_INVALID)) << messages;

    const auto back = read("out/car.jt");
    const auto idsOf = [&](int index) {
        VorFeature* feature = nullptr;
        std::vector<int> ids;
        EXPECT_TRUE(bodyOf(back).getFeature(index, feature));
        // emplace_back returns the new element, which the getter then fills in place.
        for (int i = 0, type = 0; i < feature->numAssociatedGeometry(); ++i)
            feature->getAssociatedGeometry(i, ids.emplace_back(), type);
        return ids;
    };
    EXPECT_EQ(idsOf(0), (std::vector{1, 2, 3}));
    EXPECT_EQ(idsOf(1), (std::vector{1005}));
    // The feature itself stays in the list even when its only association is dropped.
    EXPECT_EQ(idsOf(2), std::vector<int>());
    EXPECT_THAT(describeFeatures(bodyOf(back)),
                testing::AllOf(HasSubstr("face 3"), testing::Not(HasSubstr("face 5"))));
}

TEST_F(FeatureRoad, AViewKeepsTheFeatureThatItShows) {
    body->addFeature(sampleFeature(VorFeature::Rivet, 7));
    // The view refers to the rivet by its id 7, so both the id and the reference have to survive
    // two trips.
    refer(newPMI(*body, VorEntity::VorPMIMODELVIEW), 7, quill::pmi::endFeature);
    const auto back = thereAndBack(thereAndBack(car));
    EXPECT_EQ(describePMI(bodyOf(back)), describePMI(*body));
    EXPECT_EQ(describeFeatures(bodyOf(back)), describeFeatures(*body));
}

// Neither the empty assembly nor the part without shapes may be skipped as degenerate. All three
// nodes get the same sample, so the text of one serves for both children.
TEST_F(FeatureRoad, ANodeWithNothingButFeaturesIsNotDegenerate) {
    const VorEntityPtr<VorPart> welds = VorEntityFactory::createPart("welds", 1);
    const auto holes = models::assembly("holes", {}), root = models::assembly("car", {holes, welds});
    for (VorUnitHierarchy* node : std::initializer_list<VorUnitHierarchy*>{root, holes, welds}) {
        node->addFeature(sampleFeature(VorFeature::Rivet, 1));
        node->setJtFilename(node->name() + ".jt");
    }
    exporter->setExportOption(X::VorCUSTOM);
    exporter->setExportOption(X::VorDEGEN_OUTPUT_SKIP_ON);
    const auto back = thereAndBack(root);
    ASSERT_TRUE(back);
    auto& assembly = static_cast<VorAssembly&>(*back);
    ASSERT_EQ(assembly.numChildren(), 2);
    for (int i : {0, 1}) EXPECT_EQ(describeFeatures(unit(assembly.child(i))), describeFeatures(*welds));
    VorProperty* hint = nullptr;
    VorString key, text;
    // Without the property, text stays empty and the check below fails.
    if (assembly.child(1)->getProp("JT_PMI_CONTENT_HINT", hint)) hint->getInternal(key, text);
    EXPECT_EQ(text, "Features");
}

TEST_F(FeatureRoad, AnAssemblyWithFeaturesIsNotReducedToItsPart) {
    // An assembly with a single child is what the option would replace by that child, and the
    // rivet on the assembly would be lost with it.
    const auto root = models::assembly("car", {models::part("only")});
    root->addFeature(sampleFeature(VorFeature::Rivet, 1));
    exporter->setExportOption(X::VorPER_PART);
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    EXPECT_EQ(describeFeatures(unit(thereAndBack(root))), describeFeatures(*root));
}

} // namespace
