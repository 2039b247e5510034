/*
 * Sends parts with XT bodies through exports and imports and checks what arrives: ids, monikers,
 * looks, meshes, shared data, light geometry and STT data, with the kernel and without it. A test
 * sets options on the shared exporter and importer, makes its trips, and compares describeXT
 * texts, mesh volumes or triangle counts with those from before. Options last until they are set
 * anew or restart() makes new objects, so the order of options and trips matters. Edits run from
 * getBody over a change to a face to setBody, which hands the body back to the part. Tests that
 * restart the library take their reference values first and let go of most models before it ends.
 */
#include "XTRoad.h"

#include "Models.h"
#include "content/Brep.h"

#include <brep/Meshes.h>

#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/XtGate.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/xt/session/XTSession.h>

#include <gmock/gmock.h>

using content::addXT;
using content::describeXT;
using testing::Contains;
using testing::IsEmpty;
using xt::Checked;

namespace {

// The result of each trip is the input of the next, so a loss that only shows when an imported
// part is written again is found too. Here written holds the codes of the export and codes those
// of the import.
TEST_F(XTRoad, idsMonikersAndLooksSurviveEachTrip) {
    const Ptr<VorPart> part = pin();
    const std::string before = describeXT(*part);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        importer->setLateLoadOption(late);
        Ptr<VorHierarchy> model = part.get();
        for (int trip = 0; trip < 3; ++trip) {
            model = through(model);
            EXPECT_THAT(written, IsEmpty());
            EXPECT_THAT(codes, IsEmpty());
            // Asked before describeXT, which needs the bodies and so would end the wait.
            EXPECT_EQ(_VorPart::cast(&partOf(model))->loadState().waitsFor(VorLateLoad::XT_BREP),
                      late == I::VorLATE_LOAD_ON);
            EXPECT_EQ(describeXT(partOf(model)), before);
            EXPECT_EQ(partOf(model).numPolyLODs(), 0);
        }
    }
}

TEST_F(XTRoad, shapesAreMadeOnceInUnitsOfThePartWithTheirTolerances) {
    exporter->setExportOption(X::VorABSOLUTE);
    VorTessParams* finest = nullptr;
    exporter->getLODParams(0, finest);
    const Ptr<VorTessParams> level = finest;
    // The relative limit is set to 0 and the absolute one to 0.02, which is the number that the
    // last check expects back from the file.
    level->setParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL, 0);
    level->setParameter(VorTessParams::VorTESSELLATION_CHORDAL, 0.02);
    exporter->setLODParams(0, level);
    // The first trip brings the bodies back, the second writes those and reads meshes alone. What
    // is measured was therefore made from imported bodies, not from those built in memory.
    const Ptr<VorHierarchy> edited = through(pin());
    importer->setBrepLoadOption(I::VorTESS_ONLY);
    const Ptr<VorHierarchy> model = through(edited);
    EXPECT_EQ(numBodies(partOf(model)), 0);
    EXPECT_EQ(partOf(model).numPolyShapes(0), 3);
    // A mix-up of units would miss this by far: in metres the same pin has a volume of about
    // 9.4e-6, not 9424.8.
    EXPECT_NEAR(meshVolume(partOf(model)), pinVolume, 0.005 * pinVolume);
    VorTessParams* read = nullptr;
    double chord = 0;
    ASSERT_TRUE(partOf(model).getTessParams(0, read));
    Ptr<VorTessParams>(read)->getParameter(VorTessParams::VorTESSELLATION_CHORDAL, chord);
    EXPECT_NEAR(chord, 0.02, 1e-6);
}

TEST_F(XTRoad, meshesStayAsFineAsTheyWereWhateverStandsBesideTheBodies) {
    const Ptr<VorPart> part = pin();
    const Ptr<VorTriStripSet> far = VorEntityFactory::createTriStripSet();
    // The triangle lies at z 3000, while the pin is 30 high. A tolerance taken from the extent of
    // the whole part would be some hundred times too coarse for the pin and would change its
    // triangle count.
    float corners[] = {0, 0, 3000, 1, 0, 3000, 0, 1, 3000};
    far->addPrim(corners, 3);
    part->addPolyShape(far, 0);
    Ptr<VorHierarchy> model = through(part);
    std::set<int> counts;
    // Each round counts the triangles in the latest file, then reads that file with its bodies and
    // writes the next one. Round 0 counts in out1 and writes out2, round 2 counts in out3 and
    // writes out4.
    for (int trip = 0; trip < 3; ++trip) {
        importer->setBrepLoadOption(I::VorTESS_ONLY);
        int triangles = 0;
        meshVolume(partOf(read("out" + std::to_string(trip + 1) + "/pin.jt")), &triangles);
        counts.insert(triangles);
        importer->setBrepLoadOption(I::VorBREP_ELSE_TESS);
        model = through(read("out" + std::to_string(trip + 1) + "/pin.jt"));
    }
    // Equal counts fall together in the set, so a size of 1 means that all three files agree.
    EXPECT_EQ(counts.size(), 1u);
}

TEST_F(XTRoad, anImportedBodyIsEditedAndSetAgain) {
    const Ptr<VorPart> part = pin();
    // The pin is made in millimetres, so an import that left its own units in the factory would
    // not show inches afterwards.
    xt::F::setUnits(VorINCHES, Checked());
    const Ptr<VorHierarchy> model = through(part);
    VorUnits units;
    xt::F::getUnits(units, Checked());
    EXPECT_EQ(units, VorINCHES);

    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
    xt::facesOf(body)[0]->setXTMaterial(xt::color(0, 0, 1), Checked());
    xt::facesOf(body)[1]->setEntityId(999, Checked());
    // The factory goes back to the millimetres of the pin before the body is handed to the part.
    xt::F::setUnits(VorMILLIMETERS, Checked());
    ASSERT_TRUE(partOf(model).setBody(body, Checked()));
    const std::string edited = describeXT(partOf(model));
    EXPECT_THAT(edited, testing::AllOf(testing::HasSubstr("colour 0 0 1 1"), testing::HasSubstr("face 999")));
    // Two trips, since the first writes the body that was edited here and the second writes what
    // was read from that file.
    EXPECT_EQ(describeXT(partOf(through(through(model)))), edited);
}

TEST_F(XTRoad, aPartThatOnlyAChangeReadsHasItsBodiesToo) {
    // The part gets a file of its own beside top.jt, and with VorLOAD_FIRST the import leaves it
    // unread. That is why describeXT gives an empty text at first.
    exporter->setExportOption(X::VorPER_PART);
    const auto original = pin();
    ASSERT_TRUE(write(models::assembly("top", {original})));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const Ptr<VorHierarchy> root = read("out/top.jt");
    VorPart& part = partOf(root);
    int error = 0;
    VorUnits units{};
    // Set after the import, because the read that matters here comes later, inside addProp, and it
    // too must leave the units of the host alone.
    VorXTEntityFactory::setUnits(VorINCHES, error);
    EXPECT_EQ(describeXT(part), "");
    // Any change to the part would do: it makes the part read its file before the property is
    // added, and the bodies come with it.
    part.addProp(VorEntityFactory::createProperty("checked", 1));
    EXPECT_EQ(describeXT(part), describeXT(*original));
    EXPECT_TRUE(VorXTEntityFactory::getUnits(units, error) && units == VorINCHES);
}

TEST_F(XTRoad, anExportTellsOfAnEditedBodyThatWasNotSetAgain) {
    const Ptr<VorHierarchy> model = through(pin());
    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
    xt::facesOf(body)[1]->setXTMaterial(xt::color(0, 0, 1), Checked()); // needs no such call
    EXPECT_TRUE(write(model) && codes.empty());
    // Unlike the colour above, a new id needs setBody. The export still succeeds without it, but
    // reports the body with a code and a message that says what to call.
    xt::facesOf(body)[1]->setEntityId(900, Checked());
    EXPECT_TRUE(write(model));
    EXPECT_THAT(codes, testing::ElementsAre(VorFault::VorXT_FAULT));
    EXPECT_THAT(messages, testing::HasSubstr("After an edit, call VorPart::setBody."));
    ASSERT_TRUE(partOf(model).setBody(body, Checked()));
    EXPECT_TRUE(write(model) && codes.empty());
    // The space after the number keeps a longer id, such as 9001, from matching.
    EXPECT_THAT(describeXT(partOf(read("out/pin.jt"))), testing::HasSubstr("face 900 "));
}

TEST_F(XTRoad, anEditOfOneBodyKeepsTheOthersWhenTheyAreAddedAgain) {
    const Ptr<VorPart> pins = pin();
    ASSERT_TRUE(pins->addBody(xt::solid({xt::cylinderFaces(1, 2, 10)}), Checked()));
    const Ptr<VorHierarchy> model = through(pins);
    VorEntityList* list = nullptr;
    ASSERT_TRUE(partOf(model).getBodies(list));
    // The list is held because setBody below takes both bodies off the part, and the first one is
    // then fetched from the list to be added again.
    const Ptr<VorEntityList> bodies = list;
    ASSERT_EQ(bodies->length(), 2);
    auto* edited = static_cast<VorXTBody*>((*bodies)[1]);
    xt::facesOf(edited)[1]->setEntityId(900, Checked());
    EXPECT_TRUE(write(model));
    EXPECT_THAT(messages, testing::HasSubstr("That takes its other bodies off, so add them again."));
    // After this call the part holds the edited body alone; addBody brings the count back to 2.
    ASSERT_TRUE(partOf(model).setBody(edited, Checked()));
    ASSERT_TRUE(partOf(model).addBody(static_cast<VorXTBody*>((*bodies)[0]), Checked()));
    EXPECT_TRUE(write(model) && codes.empty());
    int count = 0;
    const Ptr<VorHierarchy> written = read("out/pin.jt");
    EXPECT_TRUE(partOf(written).numXtBodies(count));
    EXPECT_EQ(count, 2);
    // The edited body was put in first, so the order may differ from before. The checks therefore
    // ask for the count and the new face id, not for the whole text.
    EXPECT_THAT(describeXT(partOf(written)), testing::HasSubstr("face 900 "));
}

TEST_F(XTRoad, anEditedLookStaysBesideShapesThatShowTheOldOne) {
    // Made before the first trip, so that it also collects the errors of the imports and exports
    // below.
    const Messages errors(VorInfo::VorERROR);
    // The meshes come from the file together with the bodies, so after the edit the part holds
    // shapes in the old look beside a body with the new one.
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    const Ptr<VorHierarchy> model = through(pin());
    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
    xt::facesOf(body)[2]->setMaterial(models::material(0.125f, VorAttrib::VorSHARED), Checked());
    xt::F::setUnits(VorMILLIMETERS, Checked());
    ASSERT_TRUE(partOf(model).setBody(body, Checked()));
    const std::string edited = describeXT(partOf(model));
    EXPECT_THAT(edited, testing::HasSubstr("material 0.125"));
    // The new material must win over the look of the shapes on both trips, and without an error
    // message.
    EXPECT_EQ(describeXT(partOf(through(through(model)))), edited);
    EXPECT_EQ(errors.text(), "");
}

TEST_F(XTRoad, aColourThatIsTakenOffStaysOffAndATextureStaysOnItsFace) {
    const Ptr<VorPart> part = VorEntityFactory::createPart("block", 1);
    part->setUnits(VorMETERS);
    // The part and the factory are set to the same units, so the numbers of the prism mean the
    // same to both.
    xt::F::setUnits(VorMETERS, Checked());
    const Ptr<VorXTBody> body = xt::prism();
    const Ptr<VorTexImage> image = models::texture();
    xt::facesOf(body)[1]->setXTMaterial(xt::color(1, 0, 0), Checked());
    xt::facesOf(body)[4]->setTexImage(image, Checked());
    part->addBody(body, Checked());

    const auto facesIn = [](VorHierarchy* root) {
        VorXTBody* read = nullptr;
        partOf(root).getBody(0, read, Checked());
        return xt::facesOf(read);
    };
    // One digit for each face in order, the number of its attributes of that type: "010000" says
    // that of six faces the second alone has one.
    const auto having = [&](VorHierarchy* root, VorEntity::TypeID type) {
        std::string marks;
        for (VorXTFace* face : facesIn(root)) marks += std::to_string(face->numAttribs(type));
        return marks;
    };
    const Ptr<VorHierarchy> first = through(part);
    EXPECT_EQ(having(first, VorEntity::VorXTMATERIAL), "010000");
    EXPECT_EQ(having(first, VorEntity::VorTEXIMAGE), "000010");
    // Null takes the colour off. No setBody follows, as a change of colour reaches the file
    // without it; the texture on face 4 must not go with it.
    facesIn(first)[1]->setXTMaterial(nullptr, Checked());
    const Ptr<VorHierarchy> second = through(first);
    EXPECT_EQ(having(second, VorEntity::VorXTMATERIAL), "000000");
    EXPECT_EQ(having(second, VorEntity::VorTEXIMAGE), "000010");
}

TEST_F(XTRoad, aKernelBodyIsMeshedInTheLooksOfItsObject) {
    const Ptr<VorPart> part = pin();
    VorXTBody* body = nullptr;
    int tag = 0;
    ASSERT_TRUE(part->getBody(0, body, Checked()) && part->getBrep(0, tag));
    const Ptr<VorTessParams> params = VorEntityFactory::createTessParams(0.2f, 0.1f, 0, 0, 0, 0, 0, 0, "");
    // Meshes the kernel body by its tag and lists the diffuse colour of each strip set, ended by a
    // semicolon. A set without a material leaves nothing before its semicolon.
    const auto looks = [&] {
        VorEntityList* sets = nullptr;
        EXPECT_TRUE(VorXTBody::tessellate(VorMILLIMETERS, tag, params, sets));
        const Ptr<VorEntityList> kept = sets;
        std::ostringstream out;
        // If tessellate gives no list, the loop is skipped and the text stays empty.
        for (int i = 0; sets && i < sets->length(); ++i) {
            VorMaterial* material = nullptr;
            float* diffuse = nullptr;
            static_cast<VorTriStripSet*>((*sets)[i])->getMaterial(material);
            if (material) material->getDiffuseColor(diffuse);
            out << describe::numbers(diffuse, diffuse ? 4 : 0) << ";";
        }
        return out.str();
    };
    // Three sets for three faces: the first in its colour, the second without a look, the third in
    // its material.
    EXPECT_EQ(looks(), "1 0 0 0.5;;0.75 0.5 0.25 1;");
    xt::facesOf(body)[0]->setXTMaterial(nullptr, Checked());
    // Two sets are left: without its colour the first face looks like the second, and faces of the
    // same look share one set. The change shows at once, with no setBody between.
    EXPECT_EQ(looks(), ";0.75 0.5 0.25 1;");
}

TEST_F(XTRoad, aBodyThatFallsIntoASolidAndASheetKeepsAllItsMonikers) {
    const Ptr<VorPart> part = VorEntityFactory::createPart("both", 1);
    part->setUnits(VorMETERS);
    xt::F::setUnits(VorMETERS, Checked());
    const Ptr<VorXTBody> body = xt::cylinder();
    const Ptr<VorXTFace> disc = xt::face(xt::plane({9, 0, 0}), 1, {{{xt::ring({9, 0, 0}, 1), 1}}});
    // A loose face joins the solid as a sheet shell in region 0. It is still one body object here,
    // but it comes back as two bodies, a solid and a sheet.
    xt::child<VorXTRegion>(body.get(), 0)->addChild(xt::shellOf({disc}, 1), Checked());
    // One moniker for each face, which is the number that the last loop looks for in both bodies.
    for (VorXTFace* face : xt::facesOf(body))
        face->addEntityMoniker(xt::F::createXTEntityMoniker(1, xt::guid()));
    VorEnvironment::setOption(VorEnvironment::VorXT_BREP_BODY_FILTER, 63);
    part->addBody(body, Checked());

    // On the second trip the two bodies are written as separate ones, so monikers must survive
    // both the split and the export after it.
    const Ptr<VorHierarchy> root = through(through(part));
    ASSERT_EQ(numBodies(partOf(root)), 2);
    for (const int index : {0, 1}) {
        VorXTBody* read = nullptr;
        partOf(root).getBody(index, read, Checked());
        for (VorXTFace* face : xt::facesOf(read)) EXPECT_EQ(face->numEntityMonikers(), 1);
    }
}

TEST_F(XTRoad, bodiesThatNobodyEditsPassOnWithOrWithoutAKernel) {
    // Taken now, while the kernel runs, since the restarts below end all that exists.
    const std::string before = describeXT(*pin());
    importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_OFF);
    ASSERT_TRUE(write(through(pin()), "with"));
    restart(VorEntityFactory::VorMARBEL_OFF);
    {
        // The model lives in a block of its own, so that it is gone before the next restart ends
        // the library.
        const Ptr<VorHierarchy> model = read("with/pin.jt");
        // Without a kernel this mesh cannot be made from the body, so it must be the one that the
        // first export put into the file.
        EXPECT_NEAR(meshVolume(partOf(model)), pinVolume, 0.03 * pinVolume);
        ASSERT_TRUE(write(model, "without"));
        EXPECT_THAT(codes, IsEmpty());
    }
    restart(VorEntityFactory::VorMARBEL_ON);
    // Only with the kernel back can the bodies be described. They must be as before, though the
    // export in between could not look into them.
    EXPECT_EQ(describeXT(partOf(read("without/pin.jt"))), before);
}

TEST_F(XTRoad, meshesGoFromFileToFileWhileTheBodiesStay) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    // On the second trip the exporter is given a part that already has meshes from a file.
    const Ptr<VorHierarchy> model = through(through(pin()));
    int triangles = 0;
    meshVolume(partOf(model), &triangles);
    VorShape* shape = nullptr;
    ASSERT_TRUE(partOf(model).getPolyShape(shape, 0, 0));
    float corners[] = {0, 0, 0, 1, 0, 0, 0, 1, 0}; // to know the mesh again
    // A mesh made anew from the bodies would lack this triangle, so a count of one more than
    // before proves that the mesh itself was passed on.
    ASSERT_TRUE(shape->addPrim(corners, 3));
    for (const auto written : {X::VorTESS_AND_BREP, X::VorBREP_ONLY}) {
        exporter->setExportOption(written);
        int found = 0;
        meshVolume(partOf(through(model)), &found);
        EXPECT_EQ(found, triangles + 1);
    }

    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
    xt::facesOf(body)[1]->setXTMaterial(xt::color(0, 0, 1), Checked());
    const Ptr<VorHierarchy> painted = through(model);
    // A new colour leaves the shape of the body as it was, so the three meshes stay, even though
    // this export may write no new ones.
    EXPECT_EQ(partOf(painted).numPolyShapes(0), 3);
    EXPECT_THAT(this->written, IsEmpty());

    exporter->setExportOption(X::VorTESS_AND_BREP);
    // The same pin in metres: lengths shrink by 1e-3, so the volume is 9424.8 * 1e-9. The kept
    // meshes have to follow.
    partOf(model).setUnits(VorMETERS);
    EXPECT_NEAR(meshVolume(partOf(through(model))), pinVolume * 1e-9, pinVolume * 1e-10);
    // Back to millimetres, or the cylinder of 10 by 60 below would be in a part measured in
    // metres.
    partOf(model).setUnits(VorMILLIMETERS);

    exporter->setExportOption(X::VorBREP_ONLY);
    // Now the shape differs, so the old meshes no longer fit. With VorBREP_ONLY none are made in
    // their place: the file has no level at all, and the export says so with a code.
    ASSERT_TRUE(partOf(model).setBody(xt::cylinder(10, 60), Checked()));
    EXPECT_EQ(partOf(through(model)).numPolyLODs(), 0);
    EXPECT_THAT(this->written, testing::ElementsAre(VorFault::VorXT_TESSELLATION_FAULT));
    exporter->setExportOption(X::VorTESS_AND_BREP);
    // The new cylinder has the radius of the pin and twice its height, so twice its volume.
    EXPECT_NEAR(meshVolume(partOf(through(model))), 2 * pinVolume, 0.05 * pinVolume);
}

TEST_F(XTRoad, meshesOfBodiesBesideABrepStayWithoutAKernel) {
    const Ptr<VorPart> part = pin();
    content::addBrep(*part);
    ASSERT_TRUE(write(part));
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    // Counts the triangles of the B-rep and of the bodies together, as the kernel made them.
    const int before = meshes::Solid(partOf(read("out/pin.jt")), 0).triangles;
    restart(VorEntityFactory::VorMARBEL_OFF);
    // Each round reads out/pin.jt and writes it over again. The second round thus starts from a
    // file that was written without a kernel.
    for (int trip = 0; trip < 2; ++trip) ASSERT_TRUE(write(read("out/pin.jt")));
    EXPECT_EQ(meshes::Solid(partOf(read("out/pin.jt")), 0).triangles, before);
}

// The numbers of a part are read in its new units, and bodies are as large as before.
TEST_F(XTRoad, meshesFollowTheUnitsOfTheirPartWithoutAKernelToo) {
    // Written while the kernel runs, so that the file has meshes for the rounds below to carry on.
    ASSERT_TRUE(write(pin()));
    // The name read hides the method of the fixture in this loop, hence this->read below.
    for (const auto read : {I::VorBREP_AND_TESS, I::VorBREP_ELSE_TESS})
        for (const auto& [units, metres] : {std::pair(VorMETERS, 1.), std::pair(VorMILLIMETERS, 1e-3)}) {
            // Each round needs a library without the kernel, and new options too. It starts from
            // the file that the round before has left in other units.
            restart(VorEntityFactory::VorMARBEL_OFF);
            importer->setBrepLoadOption(read);
            {
                const Ptr<VorHierarchy> model = this->read("out/pin.jt");
                partOf(model).setUnits(units);
                // Saved twice from one model, since a save that scaled the meshes in place would
                // scale them again the second time.
                for (int time = 0; time < 2; ++time) ASSERT_TRUE(write(model));
            }
            importer->setBrepLoadOption(I::VorBREP_AND_TESS);
            // Here metres is the length of one unit. For millimetres it gives 9424.8e-9 / 1e-9 =
            // 9424.8, for metres 9424.8e-9.
            const double volume = pinVolume * 1e-9 / (metres * metres * metres);
            EXPECT_NEAR(meshVolume(partOf(this->read("out/pin.jt"))), volume, 0.03 * volume);
        }
}

TEST_F(XTRoad, meshesOfABrepAndOfTheBodiesBesideItFollowEachItsOwn) {
    const Ptr<VorPart> first = pin();
    content::addBrep(*first);
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    const Ptr<VorHierarchy> model = through(first);
    VorPart& part = partOf(model);
    VorBrep* brep = nullptr;
    VorXTBody* body = nullptr;
    ASSERT_TRUE(part.getBrep(brep) && part.getBody(0, body, Checked()));
    // The exporter is to make no meshes now, so those found later are the ones that came from the
    // first file, in the new looks.
    exporter->setExportOption(X::VorBREP_ONLY);
    // Red values that serve as keys for the areas. Both are exact in binary, so a lookup by float
    // finds them after the trip.
    const float ofFace = 0.5f, ofBody = 0.125f;
    meshes::faceOf(*brep, 1).setMaterial(content::paint(ofFace));
    xt::facesOf(body)[1]->setXTMaterial(xt::color(ofBody, 0, 1), Checked());
    // Both rounds write the same model, so the first export must leave its meshes fit for a second
    // one.
    for (int trip = 0; trip < 2; ++trip) {
        const Ptr<VorHierarchy> painted = through(model);
        EXPECT_THAT(written, IsEmpty());
        meshes::Solid solid(partOf(painted), 2);
        // A face of 4 by 4 with a round hole of radius 1.
        EXPECT_NEAR(solid.areas[ofFace], 16 - 3.14, 0.5);
        // An end of the pin, 3.14 * 10 * 10. The bound is wide because level 2 is a coarse mesh.
        EXPECT_NEAR(solid.areas[ofBody], 314, 50);
    }
    const content::DrilledBlock another;
    // Another B-rep makes the meshes of the old one worthless, but not those of the body beside
    // it. The code tells of the first, the two areas below show both.
    part.setBrep(another.brep().get());
    const Ptr<VorHierarchy> edited = through(model);
    EXPECT_THAT(written, testing::ElementsAre(VorFault::VorJtBREP_TESSELLATION_FAULT));
    meshes::Solid solid(partOf(edited), 0);
    // Asked with count, as the index operator used elsewhere would put an entry into the map.
    EXPECT_EQ(solid.areas.count(ofFace), 0u);
    EXPECT_NEAR(solid.areas[ofBody], 314, 10);
}

TEST_F(XTRoad, meshesThatNoKernelCanMakeComeFromTheFileWhenAnImportReadsNone) {
    const Ptr<VorPart> part = pin();
    content::addBrep(*part);
    part->addPolyShape(models::square(), 3); // where the exporter has no level
    ASSERT_TRUE(write(part));
    // Area of the pin's end with the 0.75 material, at one level of the file. It sets the import
    // options itself, because the test narrows them in between; VorALL_LODS is needed to see level
    // 3.
    const auto areaOf = [&](int level) {
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        return meshes::Solid(partOf(read("out/pin.jt")), level).areas[0.75f];
    };
    EXPECT_NEAR(areaOf(3), 314, 50);
    restart(VorEntityFactory::VorMARBEL_OFF);
    // The model now holds no meshes at all, and no kernel can make any. The export has to fetch
    // them from the file that the model came from.
    importer->setBrepLoadOption(I::VorBREP_ONLY);
    // That file is also the one being written, so its meshes must be fetched before it is
    // replaced.
    ASSERT_TRUE(write(read("out/pin.jt")));
    EXPECT_THAT(codes, IsEmpty());
    for (const int level : {0, 3}) EXPECT_NEAR(areaOf(level), 314, 50);
}

TEST_F(XTRoad, meshesStayThoseOfTheirBodiesWithoutAKernel) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
    const Ptr<VorPart> part = pin();
    part->addPolyShape(models::square(), 0);
    // Triangles of each level in a file. It leaves the importer at VorALL_LODS, and the read of
    // edited below relies on that to see all three levels.
    const auto countIn = [&](const char* file) {
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        const Ptr<VorHierarchy> model = read(file);
        std::vector<int> counts;
        for (int level = 0; level < partOf(model).numPolyLODs(); ++level)
            counts.push_back(meshes::Solid(partOf(model), level).triangles);
        return counts;
    };
    ASSERT_TRUE(write(part));
    const std::vector<int> before = countIn("out/pin.jt");
    ASSERT_EQ(before.size(), 3u);
    restart(VorEntityFactory::VorMARBEL_OFF);
    // The restart made a new exporter, which knows nothing of the option set above.
    exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
    // Goes up by 0.0625 before each save: 0.3125, 0.375, 0.4375, 0.5. A look left over from an
    // earlier save would thus be noticed, and the steps are exact in binary, so the lookup by
    // float works.
    float red = 0.25f;
    for (const auto shapes : {I::VorHIGH_LOD, I::VorALL_LODS}) { // the first is an import's default
        importer->setShapeLoadOption(shapes, 0);
        const Ptr<VorHierarchy> model = read("out/pin.jt");
        // The second save replaces a file that the first one made from the same model.
        for (int save = 0; save < 2; ++save) {
            VorShape* shape = nullptr;
            ASSERT_TRUE(partOf(model).getPolyShape(shape, 0, 1));
            shape->setMaterial(models::material(red += 0.0625f, VorAttrib::VorSHARED));
            ASSERT_TRUE(write(model));
            EXPECT_THAT(codes, IsEmpty());
        }
        EXPECT_EQ(countIn("out/pin.jt"), before);
        const Ptr<VorHierarchy> edited = read("out/pin.jt");
        // With the finest level alone in memory, the host cannot paint the others, so the export
        // must carry the new look to all three. With all levels loaded, an edit of one says
        // nothing about the rest, so this is not asked.
        for (int level = 0; shapes == I::VorHIGH_LOD && level < 3; ++level)
            EXPECT_TRUE(meshes::Solid(partOf(edited), level).areas.contains(red)) << level;
    }
    restart(VorEntityFactory::VorMARBEL_ON);
    ASSERT_TRUE(write(read("out/pin.jt")));
    // With the kernel back, the meshes are made or kept to the same counts as at the start.
    EXPECT_EQ(countIn("out/pin.jt"), before);
}

TEST_F(XTRoad, aBrepBesideBodiesKeepsTheLooksOfItsFaces) {
    Ptr<VorPart> part = pin();
    content::addBrep(*part);
    const auto faceOf = [](VorPart& part, int face) -> VorFace& {
        VorBrep* brep = nullptr;
        part.getBrep(brep);
        return meshes::faceOf(*brep, face);
    };
    // Each face has a red of its own, from 0.125 for face 0 to 0.75 for face 5, so swapped faces
    // would show. Eighths are exact in a float, which allows the plain comparison below.
    for (int face = 0; face < 6; ++face) faceOf(*part, face).setMaterial(content::paint(float(face + 1) / 8));
    const std::string bodies = describeXT(*part);
    for (int trip = 0; trip < 2; ++trip) {
        const Ptr<VorHierarchy> root = through(part);
        // The part outlives its root here: part holds it on for the next trip after root ends with
        // the round.
        part = &partOf(root);
        EXPECT_EQ(describeXT(*part), bodies);
        for (int face = 0; face < 6; ++face) {
            VorMaterial* material = nullptr;
            float* colour = nullptr;
            ASSERT_TRUE(faceOf(*part, face).getMaterial(material) && material);
            material->getDiffuseColor(colour);
            EXPECT_EQ(colour[0], float(face + 1) / 8) << face;
            // The colour is an array that the library hands over, to be freed by the caller.
            VorEntityFactory::deleteMemory(colour);
        }
    }
}

TEST_F(XTRoad, anExportLeavesTheKernelAsItWasAndWritesTheSameAgain) {
    const Ptr<VorPart> part = pin();
    ASSERT_TRUE(write(part, "first"));
    // Counted after the first export, so that what the kernel may set up once on first use is not
    // taken for a leftover.
    const int entities = numKernelEntities();
    ASSERT_TRUE(write(part, "second"));
    EXPECT_EQ(numKernelEntities(), entities);
    EXPECT_TRUE(files("first") == files("second"));
}

TEST_F(XTRoad, importedBodiesEndAfterTheirPartsUnlessAHostKnowsThem) {
    ASSERT_TRUE(write(pin()));
    // Bodies come in without objects for editing, so nothing but their parts holds them in the
    // kernel.
    importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_OFF);
    const auto importOnce = [&] { EXPECT_GT(numBodies(partOf(read("out/pin.jt"))), 0); };
    // Two imports before the count bring the kernel to a steady state; five more must then add
    // nothing to it.
    importOnce(), importOnce();
    const int entities = numKernelEntities();
    for (int i = 0; i < 5; ++i) importOnce();
    EXPECT_EQ(numKernelEntities(), entities);

    int known = 0;
    bool lives = false;
    // The model ends with this check, but getBrep has given the tag of the body to the host. From
    // then on the host may use it, so the body has to live on.
    ASSERT_TRUE(partOf(read("out/pin.jt")).getBrep(0, known));
    // Further imports are where a body without a part would be cleared away, so they come before
    // the question whether it lives.
    importOnce(), importOnce();
    EXPECT_TRUE(MB_ENTITY_is(known, lives) == 0 && lives);
}

TEST_F(XTRoad, partsThatShareTheirDataComeBackAsAGroup) {
    const auto model = models::assembly("kit", {pin("a"), pin("b"), pin("c")});
    VorXTSharingManager& manager = *xt::F::getXTSharingManager();
    exporter->setExportOption(X::VorGEOM_SHARING_ALL);
    // Each round expects exactly one group, so the group of the first round must have gone with
    // its model before the second is read.
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        importer->setLateLoadOption(late);
        const Ptr<VorHierarchy> back = through(model);
        for (int i = 0; i < 3; ++i) EXPECT_EQ(describeXT(partOf(back, i)), describeXT(partOf(model, i)));
        ASSERT_EQ(manager.numGroups(), 1);
        EXPECT_EQ(manager.getGroup(0)->num(), 3);
    }
    // The last model has ended with the loop, and a group does not outlive its parts.
    EXPECT_EQ(manager.numGroups(), 0);
    // Without sharing the bodies arrive just as well, but no group is formed.
    exporter->setExportOption(X::VorGEOM_SHARING_OFF);
    const Ptr<VorHierarchy> apart = through(model);
    EXPECT_EQ(numBodies(partOf(apart)), 1);
    EXPECT_EQ(manager.numGroups(), 0);
}

TEST_F(XTRoad, partsThatSharedABodyHaveLooksAndNamesOfTheirOwn) {
    exporter->setExportOption(X::VorGEOM_SHARING_ALL);
    const Ptr<VorPart> first = pin("a"), second = VorEntityFactory::createPart("b", 2);
    second->setUnits(VorMILLIMETERS);
    VorXTBody* body = nullptr;
    ASSERT_TRUE(first->getBody(0, body, Checked()));
    // One body object stands in both parts, so the export has the same data for both to share.
    ASSERT_TRUE(second->addBody(body, Checked()));
    const std::string before = describeXT(*first);
    const Ptr<VorHierarchy> model = through(models::assembly("kit", {first, second}));

    ASSERT_TRUE(partOf(model, 1).getBody(0, body, Checked()));
    // The edits go to the body of the second part alone. The first must still read as before,
    // although both came from shared data.
    xt::facesOf(body)[0]->setXTMaterial(xt::color(0, 0, 1), Checked());
    xt::facesOf(body)[1]->addEntityMoniker(xt::F::createXTEntityMoniker(5, xt::guid()));
    const std::string after = describeXT(partOf(model, 1));
    EXPECT_THAT(after,
                testing::AllOf(testing::HasSubstr("colour 0 0 1 1"), testing::HasSubstr("moniker 5\n")));
    const Ptr<VorHierarchy> back = through(through(model));
    EXPECT_EQ(describeXT(partOf(back, 0)), before);
    EXPECT_EQ(describeXT(partOf(back, 1)), after);

    importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_OFF); // the same by the tags of the kernel
    const Ptr<VorHierarchy> plain = through(model);
    int tag = 0, faces[2] = {};
    for (const int i : {0, 1}) {
        ASSERT_TRUE(partOf(plain, i).getBrep(0, tag));
        // The second face of the pin has no colour to begin with, so one found on the first part
        // afterwards could only have come from the second.
        faces[i] = quill::kernelFacesOf(tag)[1];
    }
    VorXTFace::setXTMaterial(faces[1], xt::color(0, 1, 0), Checked());
    EXPECT_EQ(VorXTFace::numAttribs(faces[0], Checked(), VorEntity::VorXTMATERIAL), 0);
}

TEST_F(XTRoad, aPartOfASharedFileTakesNoBodiesOfOthersAlongWithoutAKernel) {
    exporter->setExportOption(X::VorGEOM_SHARING_ALL);
    const Ptr<VorPart> small = pin("small"), large = VorEntityFactory::createPart("large", 1);
    large->setUnits(VorMILLIMETERS);
    // A body with far more data than the pin, so that its presence in a file shows in the size.
    ASSERT_TRUE(large->addBody(xt::prism(200), Checked()));
    ASSERT_TRUE(write(models::assembly("kit", {small, large}), "kit"));
    const std::string before = describeXT(*pin());
    restart(VorEntityFactory::VorMARBEL_OFF);
    {
        const Ptr<VorHierarchy> kit = read("kit/kit.jt");
        // Without a kernel the exporter cannot open up the shared data, yet it must write out the
        // share of this part alone.
        ASSERT_TRUE(write(&partOf(kit, 0), "alone"));
    }
    // Less than a third of the kit's size leaves no room for the data of the large part.
    EXPECT_LT(std::filesystem::file_size(directory / "alone/small.jt"),
              std::filesystem::file_size(directory / "kit/kit.jt") / 3);
    restart(VorEntityFactory::VorMARBEL_ON);
    EXPECT_EQ(describeXT(partOf(read("alone/small.jt"))), before);
}

TEST_F(XTRoad, aFaceWithoutASurfaceIsReportedWhereverItIsLeftOut) {
    const Ptr<VorPart> part = pin();
    VorXTBody* body = nullptr;
    ASSERT_TRUE(part->getBody(0, body, Checked()));
    // The face itself stays in its shell; it only has no geometry any more.
    ASSERT_TRUE(xt::facesOf(body)[1]->deleteSurface(Checked()));
    VorEntityList* faults = nullptr;
    const Messages warnings;
    // The part takes the body in spite of the gap and tells of it twice: in the list of faults and
    // as a message.
    ASSERT_TRUE(part->setBody(body, faults, Checked()));
    const Ptr<VorEntityList> found = faults;
    ASSERT_TRUE(found && found->length() == 1);
    EXPECT_TRUE(static_cast<VorFault*>((*found)[0])->getMessage().contains("A face has no surface."));
    EXPECT_THAT(warnings.text(), testing::HasSubstr("A face has no surface."));
    through(part);
    // Every level would fail on this face again, but the export reports it a single time.
    EXPECT_THAT(written, testing::ElementsAre(VorFault::VorXT_FAULT)); // once, whatever the levels
    EXPECT_THAT(warnings.text(),
                testing::HasSubstr("Face 1 (id 102) could not be tessellated and is left out. "
                                   "Part 'pin': It has no surface."));
}

TEST_F(XTRoad, theLightFormIsMeshedAsFinelyAsTheBodiesThatItCameFrom) {
    // First with bodies straight from memory, then with bodies that have been written and read, as
    // each may bring its tolerances from another place.
    for (const bool wasWritten : {false, true}) {
        exporter->setExportOption(X::VorINCLUDE_ULP_OFF);
        // The light form is off for this trip, so the model has bodies but no light geometry. In
        // the other case the Ptr holds the new part on after pin() has let go of it.
        const Ptr<VorHierarchy> model = wasWritten ? through(pin()) : Ptr<VorHierarchy>(pin().get());
        exporter->setExportOption(X::VorINCLUDE_ULP_ON);
        importer->setULPLoadOption(I::VorULP_LOAD_TESSELLATE);
        const Ptr<VorHierarchy> light = through(model);
        ASSERT_TRUE(partOf(light).hasULP());
        int triangles = 0;
        EXPECT_NEAR(meshVolume(partOf(light), &triangles), pinVolume, 0.05 * pinVolume);
        VorTessParams* params = nullptr;
        float chord = 0;
        ASSERT_TRUE(partOf(light).getTessParams(0, params));
        Ptr<VorTessParams>(params)->getParameter(VorTessParams::VorTESSELLATION_CHORDAL, chord);
        // This and the next bound guard against a mesh that is far too fine: the volume alone
        // would also be right with millions of triangles.
        EXPECT_GT(chord, 0.01);
        EXPECT_LT(triangles, 1000);
        EXPECT_EQ(partOf(through(light)).numPolyShapes(0), 3);
    }
}

TEST_F(XTRoad, bytesThatDoNotDecodeAreReportedAndKept) {
    // Three bytes that are no body, put directly into the part as if a file had held them.
    const auto block = Jt::make<Jt::XtBlock>();
    block->bytes = {1, 2, 3};
    block->slots = {{0}};
    const auto part = models::part("odd");
    part->setUnits(VorMETERS);
    _VorPart::cast(part)->setJtXTBrep(new JtXTBrep(block, 0));
    const Ptr<VorHierarchy> model = through(through(part));
    // After two trips codes belongs to the second import: one report, not one for each trip. The
    // bytes are still there, so they were written again and not dropped on the first failure.
    EXPECT_EQ(codes, Codes{VorFault::VorXT_FAULT});
    EXPECT_TRUE(_VorPart::cast(&partOf(model))->hasXTBrepData());
    EXPECT_EQ(partOf(model).numPolyShapes(0), 1);
}

TEST_F(XTRoad, facetBodiesNeedTheirVersion) {
    const double corners[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    const Ptr<VorXTMesh> mesh = xt::F::createXTMesh(Checked());
    // A single triangle, given as corners and without normals, from which a body of facets is
    // made.
    mesh->addFacets(1, corners, nullptr, Checked());
    VorEntityList *made = nullptr, *faults = nullptr;
    ASSERT_TRUE(xt::F::createXTBodies(mesh, made, faults, Checked()));
    const Ptr<VorEntityList> bodies = made;
    const Ptr<VorPart> part = VorEntityFactory::createPart("scan", 1);
    part->setUnits(VorMETERS);
    xt::F::setUnits(VorMETERS, Checked());
    ASSERT_TRUE(part->addBody(static_cast<VorXTBody*>((*bodies)[0]), Checked()));
    EXPECT_EQ(numBodies(partOf(through(part))), 1);
    // This choice of file format cannot hold bodies of facets. The body is left out with a code,
    // but its one mesh is written, so the part can still be seen.
    exporter->setExportOption(X::VorJT_VERSION_102);
    const Ptr<VorHierarchy> old = through(part);
    EXPECT_THAT(written, Contains(VorFault::VorXT_FAULT));
    EXPECT_EQ(numBodies(partOf(old)), 0);
    EXPECT_EQ(partOf(old).numPolyShapes(0), 1);
}

TEST_F(XTRoad, becomeLightGeometryWithTheirColours) {
    exporter->setExportOption(X::VorINCLUDE_ULP_ON);
    importer->setULPLoadOption(I::VorULP_LOAD_TESSELLATE);
    const Ptr<VorHierarchy> model = through(pin());
    EXPECT_TRUE(partOf(model).hasULP());
    EXPECT_EQ(partOf(model).numPolyShapes(0), 3);
    // The bound is wide, since the mesh is made from the light form and not from the exact bodies.
    EXPECT_NEAR(meshVolume(partOf(model)), pinVolume, 0.3 * pinVolume);
}

TEST_F(XTRoad, bodiesThatAreNewerThanTheLightFormAreWritten) {
    // The first trip leaves out the light form, so that the one made by generateULP below is the
    // only one the part has.
    exporter->setExportOption(X::VorINCLUDE_ULP_OFF);
    const Ptr<VorHierarchy> model = through(pin());
    VorPart& part = partOf(model);
    exporter->setExportOption(X::VorINCLUDE_ULP_PASSTHROUGH);
    VorXTBody* body = nullptr;
    ASSERT_TRUE(part.getBody(0, body, Checked()));
    ASSERT_TRUE(part.generateULP(0.01f));
    xt::F::setUnits(VorMILLIMETERS, Checked());
    // The same body, unchanged, must not make the light form count as outdated: the file then gets
    // the light form and no bodies.
    ASSERT_TRUE(part.setBody(body, Checked())); // as it was
    const Ptr<VorHierarchy> light = through(model);
    EXPECT_TRUE(partOf(light).hasULP());
    EXPECT_EQ(numBodies(partOf(light)), 0);

    addXT(partOf(light)); // to what came with the light form alone
    // The bodies added just now are newer than the light form, so this time they are written and
    // the light form is left out.
    const Ptr<VorHierarchy> second = through(light);
    EXPECT_FALSE(partOf(second).hasULP());
    EXPECT_EQ(numBodies(partOf(second)), 1);

    ASSERT_TRUE(partOf(second).generateULP(0.01f));
    ASSERT_TRUE(partOf(second).getBody(0, body, Checked()));
    auto* shell = xt::child<VorXTShell>(xt::child<VorXTRegion>(body, 1), 0);
    // Takes away the third face, 103, after the light form was made. Passing that on would bring
    // the face back, so the bodies are written instead and a code reports it.
    ASSERT_TRUE(xt::child<VorXTFacade>(shell, 2)->deleteChild(Checked()));
    ASSERT_TRUE(partOf(second).setBody(body, Checked()));
    EXPECT_THAT(describeXT(partOf(through(second))),
                testing::AllOf(testing::HasSubstr("face 102"), testing::Not(testing::HasSubstr("face 103"))));
    EXPECT_EQ(written, Codes{VorFault::VorULP_FAULT});
}

TEST_F(XTRoad, sttDataPassThroughOnlyWhileNothingChanged) {
    const Ptr<VorPart> part = pin();
    giveSTT(*part);
    // The data survive two rounds of export and import, so an import alone does not count as an
    // edit.
    const Ptr<VorHierarchy> second = pass(pass(part, "a"), "b");
    EXPECT_TRUE(partOf(second).hasSTT());

    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(second).getBody(0, body, Checked()));
    // A new id is enough of a change: the data would describe a body that is no longer there.
    xt::facesOf(body)[1]->setEntityId(1, Checked());
    ASSERT_TRUE(partOf(second).setBody(body, Checked()));
    EXPECT_FALSE(partOf(pass(second, "c")).hasSTT());
    // This part was not edited, but through() does not use the plain forms that track edits, so
    // the exporter cannot know that and drops the data with a code.
    EXPECT_FALSE(partOf(through(part)).hasSTT());
    EXPECT_THAT(written, Contains(VorFault::VorSTT_FAULT));
}

TEST_F(XTRoad, sttDataThatCannotBeMadeAnewAreReportedAndTheBodiesWritten) {
    const Ptr<VorPart> part = pin();
    // Empty data, and no option to pass them through, so the export would have to make new ones.
    _VorPart::cast(part)->stt() = Jt::make<Jt::Ferit>();
    const Ptr<VorHierarchy> model = through(part);
    // Each is also true of an empty list, so the first matcher makes sure that something was
    // reported at all.
    EXPECT_THAT(written, testing::AllOf(testing::Not(IsEmpty()), testing::Each(VorFault::VorSTT_FAULT)));
    EXPECT_FALSE(partOf(model).hasSTT());
    EXPECT_EQ(describeXT(partOf(model)), describeXT(*part));
}

TEST_F(XTRoad, jtTagsBecomeIdsOnTheWayThatTheFilterNames) {
    // The second edge of the part's kernel body. The index is checked by at(), which throws if
    // there are fewer edges.
    const auto lastEdge = [](VorPart& part) {
        int body = 0;
        std::vector<int> edges;
        EXPECT_TRUE(_VorPart::cast(&part)->getBrep(0, body));
        MB_BODY_ask_edges(body, edges);
        return edges.at(1);
    };
    const auto definition = [](const char* name) {
        int def = 0;
        MB_ATTDEF_find(name, def);
        return def;
    };
    // The number that an attribute of this name holds on the edge, or -1 if the edge has none.
    const auto valueOf = [&](VorPart& part, const char* name) {
        return JtXTBrepUtil::jtEdgeTagFromXtEdge(lastEdge(part), definition(name));
    };
    // The filter is set once for the export and once for the import. While writing, 1 and 3 move
    // the tag into the id and 2 does not; while reading, 1 and 2 move it and 3 does not.
    const struct {
        int whileWriting, whileReading;
        bool moved;
    } cases[] = {{0, 0, false}, {1, 0, true}, {2, 0, false}, {3, 0, true},
                 {0, 1, true},  {0, 2, true}, {0, 3, false}};
    for (const auto& [whileWriting, whileReading, moved] : cases) {
        SCOPED_TRACE(testing::Message() << whileWriting << " " << whileReading);
        const Ptr<VorPart> part = pin();
        const int tag = 55;
        int attrib = 0;
        // The tag is put on the edge in the kernel itself, past the objects of the toolkit.
        ASSERT_EQ(MB_ATTRIB_create_empty(lastEdge(*part), definition(MB_ATT_jtTag), attrib), MB_OK);
        ASSERT_EQ(MB_ATTRIB_set_ints(attrib, 0, 1, &tag), MB_OK);
        VorEnvironment::setOption(VorEnvironment::VorXT_FILTER_ATTRIBUTES, whileWriting);
        ASSERT_TRUE(write(part));
        VorEnvironment::setOption(VorEnvironment::VorXT_FILTER_ATTRIBUTES, whileReading);
        const Ptr<VorHierarchy> model = read("out/pin.jt");
        // The tag is moved, not copied: one of the two attributes holds 55 and the other reads -1.
        EXPECT_EQ(valueOf(partOf(model), MB_ATT_entityId), moved ? tag : -1);
        EXPECT_EQ(valueOf(partOf(model), MB_ATT_jtTag), moved ? -1 : tag);
    }
    // The option belongs to the environment and not to the exporter or importer, so it is put back
    // here.
    VorEnvironment::setOption(VorEnvironment::VorXT_FILTER_ATTRIBUTES, 0);
}

TEST_F(XTRoad, automaticFaceColoursWarnOfThoseThatTheyOverwrite) {
    VorEnvironment::setOption(VorEnvironment::VorXT_AUTO_POPULATE_FACE_COLOR, 1);
    const Ptr<VorHierarchy> model = through(pin());
    EXPECT_THAT(describeXT(partOf(model)), testing::HasSubstr("colour 1 0 0 0.5"));

    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
    xt::facesOf(body)[0]->setXTMaterial(xt::color(0, 0, 1), Checked());
    const Messages warnings;
    // The file has the new blue, and the export still warns, because the body already carried a
    // colour when the automatic one was set on it.
    EXPECT_THAT(describeXT(partOf(through(model))), testing::HasSubstr("colour 0 0 1 1"));
    EXPECT_EQ(written, Codes{VorFault::VorXT_FAULT});
    EXPECT_THAT(warnings.text(), testing::HasSubstr("Overwriting XT color found on VorPart (pin, 0) Body#0"));
    VorEnvironment::setOption(VorEnvironment::VorXT_AUTO_POPULATE_FACE_COLOR, 0);
}

TEST_F(XTRoad, filesNameTheVersionsOfTheKernelThatRan) {
    ASSERT_TRUE(write(pin()));
    const auto file =
        Jt::make<JtPartition>(Jt::make<JtFSStorageLocation>(JtString((directory / "out/pin.jt").c_str())));
    // The file is opened beneath the importer, so that its own properties can be read.
    ASSERT_TRUE(file->ensurePartition());
    for (const char* key : {"JT_PROP_MARBEL_VERSION", "JT_PROP_MENDER_VERSION", "JT_PROP_LOOM_VERSION"}) {
        // The properties are looked up by value: an atom with the same text finds the entry.
        const JtStringPropAtom atom{JtString(key)};
        const auto* value = Jt::as<const JtStringPropAtom>(file->infoSegment().find(&atom));
        ASSERT_TRUE(value) << key;
        // Any number of zeros will do after the leading 1, so 1.0.0 and 1.00.000 both match but
        // 1.1.0 does not.
        EXPECT_THAT(value->value().utf8(), testing::MatchesRegex("1\\.0+\\.0+")) << key;
    }
}

TEST_F(XTRoad, sttDataOutlastALateLoadButNotTheLossOfABody) {
    const Ptr<VorPart> part = pin();
    // A second body, so that the last step has one to lose.
    addXT(*part);
    giveSTT(*part);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const Ptr<VorHierarchy> first = pass(part, "a");
    // Asking for the bodies loads them. That is a read and not an edit, so the data must still
    // pass in the next step.
    ASSERT_EQ(numBodies(partOf(first)), 2);
    const Ptr<VorHierarchy> second = pass(first, "b");
    ASSERT_TRUE(partOf(second).hasSTT());

    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(second).getBody(0, body, Checked()));
    // The body is unchanged, but setBody takes the other one off the part. The data were made for
    // two bodies and must go.
    ASSERT_TRUE(partOf(second).setBody(body, Checked()));
    EXPECT_FALSE(partOf(pass(second, "c")).hasSTT());
}

TEST_F(XTRoad, aBodyThatWasAddedTwiceLosesNothingAndCanBeSetOnce) {
    const Ptr<VorPart> part = pin();
    const std::string once = describeXT(*part);
    VorXTBody* body = nullptr;
    ASSERT_TRUE(part->getBody(0, body, Checked()));
    ASSERT_TRUE(part->addBody(body, Checked()));
    // The part now describes the same body twice, so the text is simply doubled, ids and monikers
    // included.
    EXPECT_EQ(describeXT(partOf(through(through(part)))), once + once);
    EXPECT_THAT(written, IsEmpty());

    // Both entries are the same object. setBody takes both off and puts one in, and the body must
    // survive being removed on the way.
    ASSERT_TRUE(part->setBody(body, Checked()));
    EXPECT_EQ(numBodies(*part), 1);
    EXPECT_EQ(describeXT(partOf(through(part))), once);
}

TEST_F(XTRoad, aBodyThatIsRefusedOrMovesOnLeavesThePartWithAllThatItKnew) {
    const Ptr<VorPart> part = pin(), other = VorEntityFactory::createPart("other", 1);
    other->setUnits(VorMILLIMETERS);
    const Ptr<VorHierarchy> model = through(part);
    const std::string before = describeXT(partOf(model));
    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
    VorXTEdge* rim = xt::edgeOf(xt::facesOf(body)[2]);
    // An edge without its curve makes the body one that setBody refuses.
    rim->deleteCurve(Checked());
    // A plain error variable in place of Checked(), as the call is meant to fail.
    int error = 0;
    EXPECT_FALSE(partOf(model).setBody(body, error));
    // The refused call must not have cleared the part: it still writes the body as it was before
    // the edit.
    EXPECT_EQ(describeXT(partOf(through(model))), before);
    EXPECT_THAT(written, testing::ElementsAre(VorFault::VorXT_FAULT)); // the file lacks the edit

    const xt::Vec centre{0, 0, 30};
    // The rim of the top end again, with radius 10 at height 30, so that the body is whole once
    // more.
    rim->setCurve(xt::F::createXTCircle(centre.data(), xt::alongX.data(), xt::alongZ.data(), 10, Checked()),
                  Checked());
    xt::facesOf(body)[1]->setEntityId(999, Checked());
    ASSERT_TRUE(other->addBody(body, Checked()));
    // The edited body now belongs to the other part. The first keeps what it knew, and it has no
    // unsaved edit left to report.
    EXPECT_EQ(describeXT(partOf(through(model))), before);
    EXPECT_THAT(written, IsEmpty());
    EXPECT_THAT(describeXT(partOf(through(other))), testing::HasSubstr("face 999"));
}

TEST_F(XTRoad, whatAModelLeftInItsFileCanStillBeReadAfterARestart) {
    const std::string before = describeXT(*pin());
    // With late loading the bodies stay in the file, so none are in the kernel when the library
    // ends.
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const Ptr<VorHierarchy> model = through(pin());
    restart(VorEntityFactory::VorMARBEL_ON);
    // The model was made before the restart; its bodies are read now, by the new library, from the
    // file of the trip.
    EXPECT_EQ(describeXT(partOf(model)), before);

    // The line above has loaded the bodies, so this time they end with the kernel and have to be
    // fetched a second time.
    restart(VorEntityFactory::VorMARBEL_ON); // now with bodies that were there
    VorXTBody* body = nullptr;
    ASSERT_TRUE(partOf(model).getBody(0, body, Checked()));
    ASSERT_EQ(xt::facesOf(body).size(), 3u);
    VorXTSurface* surface = nullptr;
    double *location = nullptr, *reference = nullptr, *axis = nullptr, radius = 0;
    // The geometry itself is asked for, so that a body with the right faces but without usable
    // surfaces would be noticed.
    ASSERT_TRUE(xt::facesOf(body)[0]->getSurface(surface, Checked()));
    EXPECT_TRUE(static_cast<VorXTCylinder*>(surface)->getInternals(VorMILLIMETERS, location, reference, axis,
                                                                   radius, Checked()));
    EXPECT_NEAR(radius, 10, 1e-9);
    // The three arrays were handed over by getInternals and are freed here; the radius is a plain
    // number.
    for (double* values : {location, reference, axis}) VorEntityFactory::deleteMemory(values);
}

TEST_F(XTRoad, aFaceThatIsDeletedTakesNoMonikersOfOthersAlong) {
    const Ptr<VorPart> part = pin();
    VorXTBody* body = nullptr;
    ASSERT_TRUE(part->getBody(0, body, Checked()));
    // The third face first loses its own moniker, then goes itself. What follows must not take the
    // moniker 1020 of face 102 in its place.
    ASSERT_TRUE(xt::facesOf(body)[2]->deleteEntityMoniker(0));
    auto* shell = xt::child<VorXTShell>(xt::child<VorXTRegion>(body, 1), 0);
    ASSERT_TRUE(xt::child<VorXTFacade>(shell, 2)->deleteChild(Checked()));
    ASSERT_TRUE(part->setBody(body, Checked()));
    EXPECT_THAT(describeXT(partOf(through(part))), testing::HasSubstr("face 102 edge 5 moniker 1020"));
    EXPECT_THAT(written, IsEmpty());
}

TEST_F(XTRoad, bodiesThatWereTakenOffCostTheNextOnesNoMonikers) {
    const Ptr<VorPart> part = VorEntityFactory::createPart("pin", 1);
    part->setUnits(VorMILLIMETERS);
    xt::F::setUnits(VorMILLIMETERS, Checked());
    ASSERT_TRUE(part->addBody(xt::cylinder(), Checked())); // without any
    // Takes the body off. The part has by then known a body without monikers, which must not
    // affect the one added next.
    ASSERT_TRUE(part->setBrep(0));
    const std::string named = describeXT(*pin());
    addXT(*part);
    EXPECT_EQ(describeXT(partOf(through(part))), named);
    EXPECT_THAT(written, IsEmpty());
}

TEST_F(XTRoad, aPartWhoseBodiesGaveWayToABrepIsWrittenWithoutXTData) {
    const Ptr<VorHierarchy> model = through(pin());
    // Takes off the bodies that came from the file; the B-rep then stands alone, and the export
    // must not fetch the old XT data from there.
    ASSERT_TRUE(partOf(model).setBrep(0));
    content::addBrep(partOf(model));
    const Ptr<VorHierarchy> back = through(model);
    EXPECT_THAT(written, IsEmpty());
    EXPECT_THAT(codes, IsEmpty());
    EXPECT_EQ(numBodies(partOf(back)), 0);
}

TEST_F(XTRoad, bodiesBesideAConvertedBrepKeepTheirLooksAndItsFacesGetIds) {
    const Ptr<VorPart> part = VorEntityFactory::createPart("both", 1);
    content::addBrep(*part);
    // The bodies are added after the B-rep, yet in the text below they come first and the
    // converted B-rep follows as one more body.
    addXT(*part);
    exporter->setExportOption(X::VorAUTO_XTBREP_ON);
    // While reading, 2 turns tags into ids, as the table of cases above shows. Without it the
    // faces of the converted B-rep would be without ids, which the text shows as -1.
    VorEnvironment::setOption(VorEnvironment::VorXT_FILTER_ATTRIBUTES, 2); // on import
    const std::string back = describeXT(partOf(through(part)));
    EXPECT_THAT(back, testing::StartsWith(describeXT(*part) + "body "));
    EXPECT_THAT(back, testing::Not(testing::HasSubstr("face -1")));
    VorEnvironment::setOption(VorEnvironment::VorXT_FILTER_ATTRIBUTES, 0);
}

// Each face has edges of its own, which miss those of the next one by less than a micrometre.
TEST_F(XTRoad, aTurnedPartWhoseRimsLieBesideEachOtherBecomesASolid) {
    // The gap is 8e-4 mm, that is 0.8 micrometres.
    const double radius = 20, height = 12, off = 8e-4;
    // A coedge with an edge and a curve of its own, so that no two faces share an edge. The number
    // of points follows from their dimension: 36 numbers of 4 each are 9 points.
    const auto side = [](const std::vector<double>& knots, int degree, const std::vector<double>& points,
                         int dimension) {
        VorXYZCurve* const curve = VorEntityFactory::createXYZCurve(degree, int(points.size()) / dimension);
        curve->setKnots(knots.data());
        curve->setControlPoints(points.data(), dimension);
        VorEdge* const edge = VorEntityFactory::createEdge();
        edge->setCurve(curve);
        VorCoedge* const coedge = VorEntityFactory::createCoedge();
        coedge->setEdge(edge);
        coedge->setEdgeDirection(1);
        return coedge;
    };
    // A full circle as nine points around a square, each with its weight. Points at odd places are
    // the corners and weigh sqrt(0.5): place 1 gives 20 * 0.707 = 14.14 for x and y. With isBack
    // the points run the other way round.
    const auto circle = [&](double z, bool isBack) { // with the weights multiplied in
        constexpr int x[] = {1, 1, 0, -1, -1, -1, 0, 1, 1}, y[] = {0, 1, 1, 1, 0, -1, -1, -1, 0};
        std::vector<double> points;
        for (int i = 0; i < 9; ++i) {
            const int at = isBack ? 8 - i : i;
            const double w = at % 2 ? std::sqrt(.5) : 1;
            points.insert(points.end(), {x[at] * radius * w, y[at] * radius * w, z * w, w});
        }
        return points;
    };
    // As many knots as points plus degree plus one: 9 + 2 + 1 = 12 for the circle and 2 + 1 + 1 =
    // 4 for the line.
    const std::vector<double> round{0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4}, straight{0, 0, 1, 1};
    const Ptr<VorBrep> brep = VorEntityFactory::createBrep();
    VorRegion* const region = VorEntityFactory::createRegion();
    VorShell* const shell = VorEntityFactory::createShell();
    brep->addChild(region), region->addChild(shell);
    const auto add = [&](VorNURBSSurface* surface, bool isReversed, const std::vector<VorCoedge*>& sides) {
        VorFace* const face = VorEntityFactory::createFace();
        face->setSurface(surface);
        face->setReverseNormals(isReversed);
        VorLoop* const loop = VorEntityFactory::createLoop();
        face->addChild(loop);
        for (VorCoedge* each : sides) loop->addChild(each);
        shell->addChild(face);
    };
    // The bottom circle, then the top one: 18 points, which the wall takes as a net of 9 by 2.
    std::vector<double> net = circle(0, false);
    std::ranges::copy(circle(height, false), std::back_inserter(net));
    VorNURBSSurface* const wall = VorEntityFactory::createNURBSSurface(2, 1, 9, 2);
    wall->setKnots(round.data(), straight.data());
    wall->setControlPoints(net.data(), 4);
    // The loop runs along the bottom rim, up the seam, back along the top rim and down again. The
    // two seam lines also miss each other by the gap.
    add(wall, false,
        {side(round, 2, circle(0, false), 4), side(straight, 1, {radius, 0, off, radius, 0, height}, 3),
         side(round, 2, circle(height, true), 4),
         side(straight, 1, {radius, off, height, radius, off, off}, 3)});
    // Each cap is a plane that reaches to 30, beyond the radius of 20, and is cut by its rim. The
    // rim lies off the wall's by the gap, and the bottom cap has its normal and its rim turned
    // round.
    for (const bool isTop : {false, true}) {
        const double z = isTop ? height : 0, far = 30;
        const double corners[] = {-far, -far, z, far, -far, z, -far, far, z, far, far, z};
        VorNURBSSurface* const cap = VorEntityFactory::createNURBSSurface(1, 1, 2, 2);
        cap->setKnots(straight.data(), straight.data());
        cap->setControlPoints(corners, 3);
        add(cap, !isTop, {side(round, 2, circle(z + off, !isTop), 4)});
    }
    const Ptr<VorPart> part = VorEntityFactory::createPart("pin", 1);
    part->setUnits(VorMILLIMETERS);
    part->setBrep(brep.get());
    ASSERT_TRUE(part->convertBrep());
    part->generateXTBodiesForEditing();
    VorXTBody* body = nullptr;
    int error = 0;
    part->getBody(0, body, error);
    VorXTBody::VorXTBodyType type{};
    ASSERT_TRUE(body && body->findType(type, error));
    // A solid comes out only if the edges beside each other were joined; left apart, the three
    // faces would enclose nothing.
    EXPECT_EQ(type, VorXTBody::VorBODY_TYPE_SOLID);
}

TEST_F(XTRoad, aBrepThatBecomesBodiesWithoutTheKernelKeepsItsColours) {
    for (const bool besideBodies : {false, true}) {
        Ptr<VorPart> part = pin("block");
        // Takes off the pin's bodies, so that the B-rep stands alone in the first round.
        if (!besideBodies) part->setBrep(0);
        const content::DrilledBlock block;
        block.faces[3]->setMaterial(content::paint(1));
        part->setBrep(block.brep().get());
        // Written with the kernel, into out1 in the first round and out2 in the second, which is
        // where the reads below look.
        through(part);
        part.reset();
        restart(VorEntityFactory::VorMARBEL_OFF);
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        Ptr<VorHierarchy> model = read(besideBodies ? "out2/block.jt" : "out1/block.jt");
        exporter->setExportOption(X::VorAUTO_XTBREP_ON);
        // Conversion is asked for where no kernel runs, and no new meshes are to be made.
        exporter->setExportOption(X::VorBREP_ONLY);
        ASSERT_TRUE(write(model, "auto"));
        // No report in the first round, one in the second, where the B-rep cannot join the pin's
        // body.
        EXPECT_EQ(std::ranges::count(codes, VorFault::VorXT_FAULT), besideBodies); // it stays a B-rep
        model.reset();
        restart(VorEntityFactory::VorMARBEL_ON);
        model = read("auto/block.jt");
        // One body in both rounds, but not the same: first the converted block, then the pin, with
        // the block still a B-rep beside it.
        EXPECT_EQ(numBodies(partOf(model)), 1);
        if (besideBodies)
            EXPECT_THAT(content::describeBrep(partOf(model)), testing::HasSubstr("face 103 painted 1 0"));
        else
            EXPECT_THAT(describeXT(partOf(model)),
                        testing::ContainsRegex("face 103 edge [-0-9]+ [a-z]+ 1 0"));
    }
}

TEST_F(XTRoad, keptMeshesOfABrepGoWhenItsBodiesHaveTheFacesInAnotherOrder) {
    const Ptr<VorPart> part = VorEntityFactory::createPart("mixed", 1);
    part->setUnits(VorMILLIMETERS);
    const content::DrilledBlock block, other({9, 0, 0});
    const Ptr<VorBrep> brep = VorEntityFactory::createBrep();
    VorRegion* const region = VorEntityFactory::createRegion();
    VorShell* const shell = VorEntityFactory::createShell();
    brep->addChild(region), region->addChild(shell);
    shell->addChild(other.faces[2]); // a sheet, which comes behind the solid
    // In the B-rep the sheet is face 0 and the faces of the block follow. The bodies made from it
    // have the solid first, so the faces change their order.
    for (VorFace* face : block.faces) shell->addChild(face);
    part->setBrep(brep.get());
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    const Ptr<VorHierarchy> model = through(part);
    exporter->setExportOption(X::VorAUTO_XTBREP_ON);
    exporter->setExportOption(X::VorBREP_ONLY);
    const Ptr<VorHierarchy> converted = through(model);
    EXPECT_THAT(written, Contains(VorFault::VorJtBREP_TESSELLATION_FAULT));
    EXPECT_EQ(numBodies(partOf(converted)), 2);
    // Kept meshes would end up on the wrong faces, so they are dropped. With VorBREP_ONLY none
    // replace them, and level 0 does not exist.
    EXPECT_EQ(partOf(converted).numPolyShapes(0), -1);
}

TEST_F(XTRoad, theLightFormPushesOutNoBrepThatStandsBesideBodies) {
    const Ptr<VorPart> part = pin();
    part->setBrep(content::DrilledBlock().brep().get());
    // The light form would cover the bodies but not the B-rep, so the call fails, and the export
    // below refuses likewise and writes both in full.
    EXPECT_FALSE(part->generateULP(0.001f));
    exporter->setExportOption(X::VorINCLUDE_ULP_ON);
    const Ptr<VorHierarchy> model = through(part);
    EXPECT_THAT(written, Contains(VorFault::VorULP_FAULT));
    VorBrep* brep = nullptr;
    EXPECT_TRUE(partOf(model).getBrep(brep));
    EXPECT_EQ(numBodies(partOf(model)), 1);
}

TEST_F(XTRoad, aHostIsToldWhenSetBodyTakesOffWhatTheListDoesntHave) {
    // The pin's body is imported without being made ready for editing, so the host has not asked
    // for it before setBody removes it.
    importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_OFF);
    const Ptr<VorHierarchy> model = through(pin());
    const Ptr<VorXTBody> more = xt::cylinder(1, 1);
    ASSERT_TRUE(partOf(model).addBody(more, Checked()));
    const Messages warnings;
    // The part has two bodies and keeps the one given here. The call succeeds, and the loss of the
    // imported one is told by the warning.
    EXPECT_TRUE(partOf(model).setBody(more, Checked()));
    EXPECT_THAT(warnings.text(), testing::HasSubstr("has lost 1 bodies"));
}

} // namespace
