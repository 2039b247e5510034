/*
 * Writes parts with PMI annotations to a file, reads them back and compares text descriptions of
 * the two sides. The fixture adds to RoadTest a round trip, a generator of annotations and a
 * listing of their types; the tests build or edit a part, send it through and compare. Where data
 * can't be kept, the tests compare codes after a write with the faults expected. A failed read
 * shows as a null part, so tests assert the part before they use it.
 */
#include "content/Annotations.h"
#include "Road.h"

#include <gmock/gmock.h>

using content::describeAnnotations;
using testing::HasSubstr;
using testing::Not;

namespace {

class AnnotatedPart : public RoadTest {
  protected:
    // Reads part.jt in the folder below, so the part has to be named "part". The cast is not
    // checked, and a failed read passes through it as null for the caller to assert.
    VorEntityPtr<VorPart> thereAndBack(VorPart* part, const std::string& below) {
        EXPECT_TRUE(write(part, below));
        const VorEntityPtr<VorHierarchy> root = read(below + "/part.jt");
        return static_cast<VorPart*>(root.get());
    }
    /// One of that class for each type that it takes.
    template <class T> static void addOfEachType(VorPart& part) {
        // One annotation is kept ready: a refused type leaves it for the next try, an accepted one
        // uses it up and brings a new one. So one without an accepted type is left at the end.
        auto* next = &content::newAnnotation<T>(part);
        for (int type = 0; type < 1024; ++type)
            if (next->setPMIType(type, "ours")) next = &content::newAnnotation<T>(part);
    }
    static std::string describeTypes(VorPart& part) {
        std::map<int, std::string> all;
        VorPMIEntity* entity = nullptr;
        for (int i = 0; i < part.numPMI(VorEntity::VorPMIANNOTATION); ++i) {
            part.getPMI(i, entity, VorEntity::VorPMIANNOTATION);
            const auto& annotation = static_cast<const VorPMIAnnotation&>(*entity);
            int type, parent;
            VorString name, parentName;
            annotation.getPMIType(type, name);
            annotation.getParentPMIType(parent, parentName);
            // Keyed by id, so that the text doesn't depend on the order in which a part lists its
            // annotations.
            all[entity->getId()] = (std::ostringstream() << entity->typeIDName() << " " << type << name << " "
                                                         << parent << parentName << "\n")
                                       .str();
        }
        std::string out;
        for (const auto& [id, line] : all) out += line;
        return out;
    }
    template <class T> static T& first(VorPart& part) {
        VorPMIEntity* entity = nullptr;
        // The part needs to have one of the class: a failed expectation is recorded but doesn't
        // leave the method before the pointer is followed.
        EXPECT_TRUE(part.getPMI(0, entity, T::classTypeID()));
        return *static_cast<T*>(entity);
    }
};

TEST_F(AnnotatedPart, ComesBackAlsoAfterEdits) {
    const VorEntityPtr<VorPart> made = VorEntityFactory::createPart("part", 1);
    content::addAnnotations(*made);
    const std::string whole = describeAnnotations(*made);
    const VorEntityPtr<VorPart> part = thereAndBack(made, "first");
    ASSERT_TRUE(part);
    // Writing must leave the host's own part as it was.
    EXPECT_EQ(describeAnnotations(*made), whole);
    EXPECT_EQ(describeAnnotations(*part), whole);

    auto& frame = first<VorPMIFeatureControlFrame>(*part);
    // These edits go to a part that came from a file, so the next export must write the present
    // state and not what was read.
    ASSERT_TRUE(frame.unsetToleranceCompartment(0));
    auto& dimension = first<VorPMIDimension>(*part);
    const double box[] = {0, 0, 1, 0, 0, 1};
    ASSERT_TRUE(dimension.addVisualTextData("more", box, 2, 0, 0));
    VorPMIText* text = nullptr;
    ASSERT_TRUE(dimension.getValueText(text) && text->addItem("max") && text->unsetItem(0));
    ASSERT_TRUE(first<VorPMILineWeld>(*part).unsetSurfaceFinish());
    ASSERT_TRUE(first<VorPMIDatumFeatureSymbol>(*part).unsetDatumTargetReference(0));

    const std::string edited = describeAnnotations(*part);
    EXPECT_THAT(edited, HasSubstr(" datum 0.1.0>1"));
    // Shows that an edit took effect; if it hadn't, the comparison below would hold with the old
    // values on both sides.
    EXPECT_THAT(edited, Not(HasSubstr("Ra 3.2")));
    const VorEntityPtr<VorPart> again = thereAndBack(part, "second");
    ASSERT_TRUE(again);
    EXPECT_EQ(describeAnnotations(*again), edited);
}

// In a file the type is all that tells the class.
TEST_F(AnnotatedPart, KeepsTheClassOfAnnotationsOfEveryType) {
    const VorEntityPtr<VorPart> made = VorEntityFactory::createPart("part", 1);
    addOfEachType<VorPMISpotWeld>(*made);
    addOfEachType<VorPMILineWeld>(*made);
    addOfEachType<VorPMINote>(*made);
    addOfEachType<VorPMIMeasurementPoint>(*made);
    addOfEachType<VorPMILocator>(*made);
    // The five classes accept 5, 8, 4, 6 and 2 types, and the last 5 are the spare annotations,
    // one of each class: 30 together.
    ASSERT_EQ(made->numPMI(VorEntity::VorPMIANNOTATION), 5 + 8 + 4 + 6 + 2 + 5);
    const VorEntityPtr<VorPart> part = thereAndBack(made, "out");
    ASSERT_TRUE(part);
    EXPECT_EQ(describeTypes(*part), describeTypes(*made));
}

TEST_F(AnnotatedPart, TellsWhichPictureNoFileCanHold) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
    auto& composite = content::newAnnotation<VorPMICompositeFeatureControlFrame>(*part);
    VorPMIFeatureControlFrame* frame = nullptr;
    const double box[] = {0, 0, 1, 0, 0, 1};
    // A picture on the composite is no fault; one on a frame inside it, as added below, is.
    ASSERT_TRUE(composite.addFeatureControlFrame(frame) && composite.addVisualTextData("0.1", box, 2, 0, 0) &&
                write(part));
    EXPECT_EQ(codes, Codes{});
    ASSERT_TRUE(frame->addVisualTextData("0.1", box, 2, 0, 0) && write(part));
    EXPECT_EQ(codes, Codes{VorFault::VorPMI_FAULT});
    // frame now points to a second frame, whose flag brings the count to two.
    ASSERT_TRUE(composite.addFeatureControlFrame(frame) && frame->setShowFlatToScreenOnly(1) && write(part));
    EXPECT_EQ(codes, Codes(2, VorFault::VorPMI_FAULT));
}

TEST_F(AnnotatedPart, TellsThatAFolderLosesItsLayer) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
    VorLayer* const layer = VorEntityFactory::getLayerManager()->createLayer(9);
    ASSERT_TRUE(layer->add(&content::newAnnotation<VorPMINote>(*part)) && write(part));
    EXPECT_EQ(codes, Codes{});
    // The note could be in a layer without a fault. These two kinds bring one each.
    for (const auto type : {VorEntity::VorPMIDESIGNGROUP, VorEntity::VorPMICONTAINER})
        ASSERT_TRUE(layer->add(VorEntityFactory::createPMI(type, part)));
    ASSERT_TRUE(write(part));
    EXPECT_EQ(codes, Codes(2, VorFault::VorPMI_FAULT));
}

TEST_F(AnnotatedPart, KeepsTheMeasuresOfAnIncorporatedFinish) {
    using Annotation = VorPMIAnnotation;
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
    part->setValidationVersion(3, 1);
    VorPMISurfaceFinish* finish = nullptr;
    ASSERT_TRUE(content::newAnnotation<VorPMILineWeld>(*part).addSurfaceFinish(finish));
    ASSERT_TRUE(finish->addValidationArea(Annotation::AttachedArea, 8, VorMILLIMETERS));
    // The first trip leaves the finish unread, so that the second export starts from a part whose
    // finish nobody has asked for.
    for (bool isLookedAt : {false, true, true}) { // else it goes on as keys of the weld
        part = thereAndBack(part, "out");
        ASSERT_TRUE(part && codes.empty());
        if (!isLookedAt) continue;
        // Fetched anew, since finish still points to that of a part that was replaced.
        ASSERT_TRUE(first<VorPMILineWeld>(*part).getSurfaceFinish(finish));
        double area = 0;
        VorUnits unit;
        EXPECT_TRUE(finish->getValidationArea(Annotation::AttachedArea, area, unit));
        EXPECT_EQ(std::pair(area, unit), std::pair(8., VorMILLIMETERS));
    }
}

} // namespace
