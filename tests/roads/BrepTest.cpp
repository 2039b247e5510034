/*
 * Drives parts with B-reps through export and import and checks what arrives: precise geometry,
 * meshes, wires and harnesses, looks and the light form (ULP). The fixture holds a part named
 * block, whose content a test can replace by a drilled block with known areas and volume. write
 * puts it in a folder, back reads block.jt from there, and describeBrep or a Solid made of the
 * meshes gives something to compare. Options stay on the exporter and importer between calls, so
 * the order in which a test sets them counts. Tests of faults look at codes, messages or the files
 * left behind.
 */
#include "content/Brep.h"
#include "Models.h"
#include "Road.h"

#include <brep/Meshes.h>

#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/StoredGeometry.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/JtLibra.h>
#include <quill/tarn/storage/JtPartition.h>

#include <gmock/gmock.h>

#include <functional>

namespace {

using content::describeBrep;
using content::DrilledBlock;
using meshes::Solid;
using testing::HasSubstr;
using F = VorEntityFactory;

// The block is 4 by 4 and 2 high with a bore of radius 1. The top is 16 - pi = 12.86, the wall of
// the bore 2 * pi * 1 * 2 = 4 * pi = 12.57.
constexpr double topArea = 16 - 3.1416, boreArea = 4 * 3.1416;

class BrepRoad : public RoadTest {
  protected:
    // The part is a member and exists before this body runs. The options are the starting point of
    // the tests; one that makes a new exporter loses them.
    BrepRoad() {
        exporter->setExportOption(X::VorMONOLITHIC);
        exporter->setExportOption(X::VorTESS_AND_BREP);
        exporter->setExportOption(X::VorDOUBLE);
        content::addBrep(*part);
    }

    // A failed import or a root that is no part ends the test by the exception, so callers can use
    // the result at once.
    VorEntityPtr<VorPart> back(const std::string& below = "out") {
        VorEntityPtr<VorHierarchy> root = read(below + "/block.jt");
        if (!root || !root->isOfType(VorEntity::VorPART)) throw std::runtime_error("no part");
        return static_cast<VorPart*>(root.get());
    }
    static VorBrep* brepOf(VorPart& of) {
        VorBrep* brep = nullptr;
        of.getBrep(brep);
        return brep;
    }
    // Also drops the wire harness, which would otherwise remain from the content that the
    // constructor added.
    void useBlock(const DrilledBlock& block) {
        part->setBrep(block.brep().get());
        part->setWrep(nullptr);
    }

    const VorEntityPtr<VorPart> part = F::createPart("block", 1);
};

TEST_F(BrepRoad, BringsBackEveryDigitAndLookTwice) {
    const std::string made = describeBrep(*part);
    // Makes sure that the descriptions compared below do contain paint and reversed normals.
    ASSERT_THAT(made, HasSubstr("face 106 painted 0 1 reversed"));
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON})
        for (const bool looksFirst : {false, true}) {
            SCOPED_TRACE(testing::Message() << late << " " << looksFirst);
            importer->setLateLoadOption(late);
            ASSERT_EQ(write(part), 1);
            EXPECT_EQ(codes, Codes{});
            const auto first = back();
            // Looking makes the data load; without it, the export gets a part of which nothing was
            // asked.
            if (looksFirst) {
                EXPECT_EQ(describeBrep(*first), made);
            }
            ASSERT_EQ(write(first), 1); // over the file that it came from
            EXPECT_EQ(describeBrep(*back()), made);
        }
    EXPECT_EQ(describeBrep(*part), made);
    // The meshes made for the file must not stay on the host's part.
    EXPECT_EQ(part->numPolyLODs(), 0);
}

TEST_F(BrepRoad, WritesTheSameFileAgain) {
    ASSERT_EQ(write(part, "one"), 1);
    exporter->setExportOption(X::VorSINGLE); // which must leave no trace
    ASSERT_EQ(write(part, "single"), 1);
    exporter->setExportOption(X::VorDOUBLE);
    ASSERT_EQ(write(part, "two"), 1);
    // Compares the contents of the files, so output that differed from run to run would fail as
    // well.
    EXPECT_TRUE(files("one") == files("two"));
    // This is 0.1 after a trip through a float, which proves that the single option took effect.
    EXPECT_THAT(describeBrep(*back("single")), HasSubstr(" 0.10000000149011612 "));
}

TEST_F(BrepRoad, TravelsInAnAssemblyOfManyFiles) {
    const VorEntityPtr<VorPart> twin = F::createPart("twin", 1);
    twin->setUnits(VorINCHES);
    // Both parts share one B-rep but not the units, and the assembly has the first part a second
    // time in another place.
    twin->setBrep(brepOf(*part));
    const auto rig = models::assembly("rig", {part, twin, models::placed(part, 9, 0, 0)});
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    for (const X::Options layout : {X::VorPER_PART, X::VorFULL_SHATTER, X::VorMONOLITHIC}) {
        exporter->setExportOption(layout);
        ASSERT_EQ(write(rig), 1);
        // The model that was read late goes over its own files, which may still hold what it
        // hasn't loaded.
        ASSERT_EQ(write(read("out/rig.jt")), 1);
        const VorEntityPtr<VorHierarchy> got = read("out/rig.jt");
        // The files go before got is described, so a part read late has to come out whole without
        // them. It also gives the next layout an empty folder.
        fs::remove_all(directory / "out");
        for (int i = 0; i < 2; ++i)
            EXPECT_EQ(describeBrep(static_cast<VorPart&>(*static_cast<VorAssembly&>(*got).child(i))),
                      describeBrep(i ? *twin : *part));
    }
}

TEST_F(BrepRoad, MeshesEachRegionApartWhenAskedTo) {
    const DrilledBlock first, second({9, 0, 0});
    for (const DrilledBlock* block : {&first, &second})
        for (VorFace* face : block->faces) face->setMaterial(content::paint(1));
    useBlock(first);
    brepOf(*part)->addChild(second.region.get());
    importer->setBrepLoadOption(I::VorTESS_ONLY);
    for (const bool apart : {false, true, false}) {
        exporter->setExportOption(apart ? X::VorTESS_PER_REGION_ON : X::VorTESS_PER_REGION_OFF);
        ASSERT_EQ(write(part), 1);
        EXPECT_EQ(back()->numPolyShapes(0), apart ? 2 : 1);
    }
}

TEST_F(BrepRoad, GivesWhatBothSidesAskFor) {
    // A row has the option of the export, that of the import and what has to arrive.
    // VorBREP_ELSE_TESS appears twice: with a B-rep in the file it brings that alone, with nothing
    // but meshes it falls back to these.
    const struct {
        X::Options written;
        I::BrepLoadOption read;
        bool brep, triangles, lines;
    } cases[] = {
        {X::VorTESS_AND_BREP, I::VorTESS_ONLY, false, true, true},
        {X::VorTESS_AND_BREP, I::VorBREP_ONLY, true, false, false},
        {X::VorTESS_AND_BREP, I::VorBREP_AND_TESS, true, true, true},
        {X::VorTESS_AND_BREP, I::VorBREP_ELSE_TESS, true, false, false},
        {X::VorTESS_AND_BREP, I::VorBREP_AND_TESS_BY_TYPE, true, false, false},
        {X::VorTESS_AND_BREP, I::VorNO_GEOM, false, false, false},
        {X::VorTESS_ONLY, I::VorBREP_ELSE_TESS, false, true, true},
        {X::VorBREP_ONLY, I::VorBREP_AND_TESS, true, false, false},
    };
    for (const auto& c : cases)
        for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
            SCOPED_TRACE(testing::Message() << c.written << " " << c.read << " " << late);
            exporter->setExportOption(c.written);
            importer->setBrepLoadOption(c.read);
            importer->setLateLoadOption(late);
            ASSERT_EQ(write(part), 1);
            const auto got = back();
            EXPECT_EQ(codes, Codes{});
            EXPECT_EQ(brepOf(*got) != nullptr, c.brep);
            // An export here makes three levels, of which 0 is the finest.
            EXPECT_EQ(got->numPolyLODs(), c.triangles ? 3 : 0);
            if (!c.triangles) continue;
            Solid finest(*got, 0);
            EXPECT_TRUE(finest.isClosed());
            EXPECT_NEAR(finest.volume, DrilledBlock::volume, 0.2);
            // Areas are summed by the red of the material, here for what is painted with red 1.
            EXPECT_NEAR(finest.areas[1], topArea, 0.1);
            EXPECT_EQ(finest.lines, c.lines ? 3 : 0);
            EXPECT_LT(Solid(*got, 2).triangles, finest.triangles);
        }
}

TEST_F(BrepRoad, KeepsAHostsMeshBesideWiresWhenAskedByType) {
    const VorEntityPtr<VorBrep> wires = F::createBrep();
    content::addWires(*wires);
    part->setBrep(wires.get());
    part->addPolyShape(models::square(), 0);
    // By type, the wires come as a B-rep and the host's square stays a mesh, whereas the block
    // with faces in the test above comes without meshes under the same option.
    importer->setBrepLoadOption(I::VorBREP_AND_TESS_BY_TYPE);
    ASSERT_EQ(write(part), 1);
    const auto got = back();
    EXPECT_EQ(describeBrep(*got), describeBrep(*part));
    EXPECT_EQ(Solid(*got, 0).triangles, 2);
    EXPECT_EQ(Solid(*got, 0).lines, 0);
}

TEST_F(BrepRoad, WritesWhatWasEditedAfterAnImportOrAnExport) {
    ASSERT_EQ(write(part), 1);
    const auto got = back();
    VorFace& side = meshes::faceOf(*brepOf(*got), 2);
    for (const float red : {0.5f, 0.75f}) { // the second time through a face that was held all along
        side.setMaterial(content::paint(red));
        side.setReverseNormals(red > 0.6f);
        side.setTexImage(models::texture());
        VorWrep* wrep = nullptr;
        ASSERT_TRUE(got->getWrep(wrep));
        wrep->addChild(F::createHarness(int(100 * red)));
        ASSERT_EQ(write(got), 1);
        EXPECT_EQ(describeBrep(*back()), describeBrep(*got));
    }
    brepOf(*got)->deleteChild(VorEntity::VorREGION, 0);
    ASSERT_EQ(write(got), 1);
    EXPECT_EQ(brepOf(*back())->numChildren(VorEntity::VorREGION), 0);
}

TEST_F(BrepRoad, WritesTheCurveThatReplacedAnImportedOne) {
    ASSERT_EQ(write(part), 1);
    const auto got = back();
    // The first wire is replaced without a look at its old curve, the second after one. Their new
    // curves start at x = 77 and 78, which tells them apart in the text.
    for (const bool looksFirst : {false, true}) {
        VorWire* wire = nullptr;
        VorCurve* old = nullptr;
        ASSERT_TRUE(brepOf(*got)->getChild(wire, looksFirst));
        const Messages warnings;
        if (looksFirst) wire->getCurve(old);
        wire->setCurve(F::createLineCurve(F::createPoint(77 + looksFirst, 0, 0), F::createPoint(0, 0, 1)));
    }
    ASSERT_EQ(write(got), 1);
    EXPECT_THAT(describeBrep(*back()), testing::AllOf(HasSubstr(" 77 0 0"), HasSubstr(" 78 0 0")));
}

TEST_F(BrepRoad, GivesNoWireTheLookOfAnother) {
    const Messages warnings;
    for (const bool hidden : {true, false}) { // each on the green dashed one
        VorWire* wire = F::createWire(20 + hidden);
        // Both wires get the same line and no colour of their own. If looks were matched by
        // geometry, they would take on that of the older wire.
        wire->setCurve(content::line({0, 2, 5}, {4, 2, 5}));
        hidden ? wire->setVisibility(0) : wire->setName("twin");
        brepOf(*part)->addChild(wire);
    }
    for (const X::Options version : {X::VorJT_VERSION_95, X::VorJT_VERSION_105}) {
        exporter->setExportOption(version);
        ASSERT_EQ(write(part), 1);
        EXPECT_EQ(describeBrep(*back()), describeBrep(*part));
    }
}

TEST_F(BrepRoad, LeavesWiresInTheFileUntilTheyAreAskedFor) {
    brepOf(*part)->deleteChild(VorEntity::VorWIRE, 1); // which has a record
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    ASSERT_EQ(write(part), 1);
    ASSERT_EQ(write(back()), 1); // over the file that they are in
    const auto got = back();
    EXPECT_EQ(describeBrep(*got), describeBrep(*part));

    const auto unread = back();
    // As long as the file, and written with in and out set, which opens it without cutting it off.
    // So the file is overwritten in place beneath a part whose wires are still unread.
    const std::string zeros(files().begin()->second.size(), '\0');
    std::fstream(directory / "out/block.jt", std::ios::binary | std::ios::in | std::ios::out) << zeros;
    const Messages warnings, errors(VorInfo::VorERROR);
    VorWrep* wrep = nullptr;
    EXPECT_EQ(brepOf(*unread)->numChildren(VorEntity::VorWIRE), 0);
    EXPECT_FALSE(unread->getWrep(wrep));
    EXPECT_THAT(errors.text(), testing::AllOf(HasSubstr("Unable to load the wires of 'block'"),
                                              HasSubstr("Unable to load the wire harness of 'block'")));
    // Having lost its wires, the part must not be exported as if it had none.
    EXPECT_NE(write(unread, "again"), 1);
}

TEST_F(BrepRoad, TellsTheBoxOfTheFileUntilOneIsComputed) {
    useBlock(DrilledBlock());
    ASSERT_EQ(write(part), 1);
    const auto got = back();
    const auto reach = [&] {
        VorPoint *lower = nullptr, *upper = nullptr;
        double xyz[3] = {};
        if (brepOf(*got)->getBBox(lower, upper)) upper->get(xyz);
        const VorEntityPtr<VorPoint> corners[] = {lower, upper};
        return xyz[0];
    };
    EXPECT_EQ(reach(), 4);
    const DrilledBlock further({9, 0, 0});
    brepOf(*got)->addChild(further.region.get());
    brepOf(*got)->calcBBox();
    // The further block starts at 9 and is 4 wide: 9 + 4 = 13.
    EXPECT_EQ(reach(), 13);
}

TEST_F(BrepRoad, PassesImportedShapesOnBesideTheBrep) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    ASSERT_EQ(write(part), 1);
    const auto first = back();
    // With this option an export makes no meshes of the B-rep, so those in the second part are the
    // imported ones passed on.
    exporter->setExportOption(X::VorBREP_ONLY);
    ASSERT_EQ(write(first), 1);
    const auto second = back();
    EXPECT_EQ(Solid(*second, 0).triangles, Solid(*first, 0).triangles);
    EXPECT_EQ(describeBrep(*second), describeBrep(*part));
}

TEST_F(BrepRoad, KeepsEditedLooksBesideShapesThatShowTheOldOnes) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    ASSERT_EQ(write(part), 1);
    const auto first = back();
    VorRegion* region = nullptr;
    VorShell* shell = nullptr;
    VorFace* face = nullptr;
    brepOf(*first)->getChild(region, 0), region->getChild(shell, 0), shell->getChild(face, 2);
    // Now the imported meshes still show the old look, while the B-rep has the new one. The B-rep
    // read back must follow the edit.
    face->setMaterial(content::paint(0.25f, 0.5f));
    const std::string edited = describeBrep(*first);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        importer->setLateLoadOption(late);
        ASSERT_EQ(write(first), 1);
        EXPECT_EQ(describeBrep(*back()), edited);
    }
}

TEST_F(BrepRoad, KeepsAFileWhosePartsTheHostSkips) {
    const auto arm = models::assembly("arm", {part, models::part("plate")});
    ASSERT_EQ(write(models::assembly("rig", {arm})), 1);
    const Files before = files();
    exporter->setPartExportPreCallback([](X*, VorPart*, int, int) { return X::VorRESPONSE_SKIP; });
    const Messages errors(VorInfo::VorERROR);
    for (const auto division :
         {X::VorMONOLITHIC, X::VorQX_SHATTER}) { // in the latter, the arm has its own file
        exporter->setExportOption(division);
        // Reads the file and writes over it. The skipped parts make the export fail with 0, and it
        // has to leave the old contents in place, so the next division starts from the same files.
        EXPECT_EQ(write(read("out/rig.jt")), 0);
        EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_CB_FAULT});
        EXPECT_TRUE(files() == before);
    }
}

// Solids go with the lower levels, which the answer to a status message may skip too.
TEST_F(BrepRoad, KeepsAFileWhoseSolidsTheHostSkips) {
    const auto plate = models::part("plate");
    const VorEntityPtr<VorBoxSet> box = VorEntityFactory::createBoxSet();
    float origin[] = {1, 2, 3}, edges[] = {1, 0, 0, 0, 2, 0, 0, 0, 3};
    ASSERT_TRUE(box->addSet(origin, 3, edges, 9, nullptr, 0));
    plate->addPrimShape(box, 0);
    ASSERT_EQ(write(plate), 1);
    const Files before = files();
    exporter->setStatusCallback(
        [](void*, X::statusType, int, int, const VorString&) { return X::VorRESPONSE_SKIP; }, nullptr);
    const Messages errors(VorInfo::VorERROR);
    for (const auto levels : {VorCADImporter::VorALL_LODS, VorCADImporter::VorLOW_LOD}) {
        importer->setShapeLoadOption(levels, 0);
        EXPECT_EQ(write(read("out/plate.jt")), 0);
        EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_CB_FAULT});
        EXPECT_TRUE(files() == before);
    }
    exporter->setStatusCallback(nullptr, nullptr);
}

TEST_F(BrepRoad, DropsALightFormInAnOlderColour) {
    const DrilledBlock block;
    const VorEntityPtr<VorMaterial> material = content::paint(1);
    for (VorFace* face : block.faces) face->setMaterial(material);
    useBlock(block);
    // Generated while the faces are red. The shared material then turns blue in place, without a
    // call on the part or the faces, and the export has to notice.
    ASSERT_TRUE(part->generateULP(0.01f));
    const float blue[] = {0, 0, 1, 1};
    material->setDiffuseColor(blue, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE,
                              VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    ASSERT_EQ(write(part), 1);
    const auto got = back();
    EXPECT_FALSE(got->hasULP());
    EXPECT_EQ(describeBrep(*got), describeBrep(*part));
}

TEST_F(BrepRoad, KeepsALightFormWhoseFacesGetTheSameLookAgain) {
    // The second coat has new material objects. With grade 3 they equal the first and the light
    // form stays valid; with 4 a property differs and it must go.
    for (const int grade : {3, 4}) {
        const DrilledBlock block;
        const auto paintAll = [&](int grade) {
            for (VorFace* face : block.faces) {
                VorMaterial* const material = content::paint(1);
                material->addProp(F::createProperty("Grade", grade));
                face->setMaterial(material);
            }
        };
        paintAll(3);
        useBlock(block);
        // Removes the light form of the previous grade before a new one is generated.
        _VorPart::cast(part)->setUlp(nullptr);
        ASSERT_TRUE(part->generateULP(0.01f));
        paintAll(grade);
        ASSERT_EQ(write(part), 1);
        EXPECT_EQ(back()->hasULP(), grade == 3);
    }
}

TEST_F(BrepRoad, MakesTheLightFormOfTheOlderOne) {
    const DrilledBlock block;
    const VorEntityPtr<VorBrep> brep = block.brep();
    // Copies the geometry into a JtLibra by hand: the B-rep is converted, written to numbers and
    // read by the base class's own read.
    quill::impl(*brep).convertToJtBrep(nullptr);
    Jt::GeometryWriter faces;
    quill::impl(*brep).jtBrep()->write(faces);
    const auto libra = Jt::make<JtLibra>();
    Jt::GeometryReader reader(faces.numbers);
    libra->JtBrep::read(reader);
    for (const float red : {0.25f, 1.0f, 0.5f})
        libra->materials.emplace_back(Jt::make<Jt::Material>())
            ->setDiffuseColor(std::array{red, 0.f, 0.f, 1.f}.data());
    // Face by face an index into the materials of red 0.25, 1 and 0.5: face 1 gets red 1, and face
    // 6, the bore, red 0.25. 9 is past the end of the three, so those faces have none, and no face
    // uses the 0.5.
    libra->materialOfFace = {9, 1, 9, 9, 9, 9, 0};
    // Builds a file with a single part node around the data, without the exporter, and reads it.
    // It lies in the directory itself, hence the ".".
    const auto importOld = [&](const Jt::SharedPtr<JtLibra>& data) {
        const auto node = Jt::make<KivPartNode>();
        node->setLibra(data);
        const auto file =
            Jt::make<JtPartition>(Jt::make<JtFSStorageLocation>(JtString((directory / "block.jt").string())));
        file->addProp(Jt::jtPropName, Jt::make<JtStringPropAtom>(JtString("block.part")));
        file->appendChild(node);
        EXPECT_TRUE(file->save());
        return back(".");
    };
    const Messages warnings, errors(VorInfo::VorERROR);
    importer->setULPLoadOption(I::VorULP_LOAD_TESSELLATE);
    const auto got = importOld(libra);
    EXPECT_EQ(codes, Codes{});
    EXPECT_TRUE(Solid(*got, 0).isClosed());
    ASSERT_EQ(write(got), 1);
    Solid solid = meshes::ofULP(*back(), 0.005);
    EXPECT_NEAR(solid.areas[1], topArea, 0.05);
    EXPECT_NEAR(solid.areas[0.25f], boreArea, 0.05);
    EXPECT_THAT(warnings.text(), testing::Not(HasSubstr("does not match")));

    // Empty data gives a fault and no light form; with the option off, even the filled data gives
    // none.
    EXPECT_FALSE(importOld(Jt::make<JtLibra>())->hasULP());
    EXPECT_EQ(codes, Codes{VorFault::VorULP_FAULT});
    importer->setULPLoadOption(I::VorULP_LOAD_OFF);
    EXPECT_FALSE(importOld(libra)->hasULP());
}

TEST_F(BrepRoad, TellsFacesApartThatLieOnEachOther) {
    // The upper block starts at 2, the height of the lower one, so the top of one and the bottom
    // of the other coincide and are told apart by their paint.
    const DrilledBlock below, above({0, 0, 2});
    below.faces[1]->setMaterial(content::paint(1));
    above.faces[0]->setMaterial(content::paint(0.5f));
    useBlock(below);
    brepOf(*part)->addChild(above.region.get());
    for (const X::Options version :
         {X::VorJT_VERSION_95, X::VorJT_VERSION_105}) { // which has one shape a level
        exporter->setExportOption(version);
        ASSERT_EQ(write(part), 1);
        EXPECT_EQ(codes, Codes{});
        EXPECT_EQ(describeBrep(*back()), describeBrep(*part));
    }
}

TEST_F(BrepRoad, MeasuresRelativeChordsOnLargeAndDistantParts) {
    importer->setBrepLoadOption(I::VorTESS_ONLY);
    int triangles = 0;
    // The plain block, one a thousand times larger and one far from the origin. Relative to their
    // size they are the same, so the number of triangles has to be too.
    for (const auto& [at, size] : {std::pair(0., 1.), {0, 1000}, {4000, 1}}) {
        useBlock(DrilledBlock({at, at, 0}, size));
        ASSERT_EQ(write(part), 1);
        const auto got = back();
        VorTessParams* level = nullptr;
        ASSERT_TRUE(got->getTessParams(0, level));
        double chord = 0, relative = 0;
        VorEntityPtr<VorTessParams>(level)->getParameter(VorTessParams::VorTESSELLATION_CHORDAL, chord);
        level = nullptr;
        exporter->getLODParams(0, level);
        VorEntityPtr<VorTessParams>(level)->getParameter(VorTessParams::VorTESSELLATION_CHORDAL, relative);
        // The diagonal of a 4 by 4 by 2 block is sqrt(16 + 16 + 4) = 6. For size 1000 the chord is
        // thus 6000 times the relative value, while the distance of 4000 must not count.
        EXPECT_NEAR(chord / (6 * size), relative, 1e-6);
        const Solid solid(*got, 0);
        EXPECT_TRUE(solid.isClosed());
        EXPECT_EQ(solid.triangles, triangles ? triangles : solid.triangles);
        triangles = solid.triangles;
    }
}

TEST_F(BrepRoad, IsSewnAlongTheNearestEdgesThoughTheToleranceIsWiderThanItIs) {
    const DrilledBlock block; // is 2 high
    for (int f = 0; f < 6; ++f)
        for (int i = 0; i < 4; ++i) {
            // Gives each side of the six flat faces an edge of its own, 24 with ids 100 to 123, on
            // the curve of the shared one. Neighbours then have none of these edges in common, and
            // it takes sewing to close the mesh.
            VorEdge *shared = nullptr, *const own = F::createEdge(100 + 4 * f + i);
            VorXYZCurve* curve = nullptr;
            VorCoedge& coedge = meshes::coedgeOf(*block.faces[std::size_t(f)], 0, i);
            ASSERT_TRUE(coedge.getEdge(shared) && shared->getCurve(curve));
            own->setCurve(curve);
            coedge.setEdge(own);
        }
    useBlock(block);
    exporter->setExportOption(X::VorSEAM_SEWING_ON);
    // At 2.5 the edges of the top are within reach of those of the bottom. Sewn to these, the
    // block would collapse, which the volume would show.
    exporter->setSeamSewingTol(2.5f);
    importer->setBrepLoadOption(I::VorTESS_ONLY);
    ASSERT_EQ(write(part), 1);
    const Solid mesh(*back(), 0);
    EXPECT_TRUE(mesh.isClosed());
    EXPECT_NEAR(mesh.volume, DrilledBlock::volume, 0.5);
}

TEST_F(BrepRoad, NamesABadFaceAndLosesNothingOfIt) {
    const DrilledBlock block;
    VorLoop* open = nullptr;
    // Takes one coedge out of the loop, so that it no longer closes and the face can't be meshed.
    block.faces[3]->getChild(open, 0), open->deleteChild(0);
    useBlock(block);
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    exporter->setExportOption(X::VorINCLUDE_ULP_ON); // which can't stand for this body
    const Messages warnings, errors(VorInfo::VorERROR);
    ASSERT_EQ(write(part), 1);
    EXPECT_THAT(codes,
                testing::IsSupersetOf({VorFault::VorULP_FAULT, VorFault::VorJtBREP_TESSELLATION_FAULT}));
    EXPECT_THAT(warnings.text(), HasSubstr("Face 3 (id 103) could not be tessellated"));
    const auto got = back();
    EXPECT_EQ(describeBrep(*got), describeBrep(*part));
    // -1 collects the faces without a material: top and bottom, the bore and three of the four
    // sides of 4 * 2 = 8. The bad face is missing from the mesh but not from the B-rep.
    EXPECT_NEAR(Solid(*got, 0).areas[-1], 2 * topArea + boreArea + 3 * 8, 0.2);
}

TEST_F(BrepRoad, IsWrittenWithoutItsFacesOnceTheyAreDeletedOneByOne) {
    for (const bool hasWires : {true, false}) {
        // The first round has the wires of the fixture's content, the second a plain block.
        if (!hasWires) useBlock(DrilledBlock());
        ASSERT_EQ(write(part), 1);
        const auto got = back();
        VorRegion* region = nullptr;
        VorShell* shell = nullptr;
        ASSERT_TRUE(brepOf(*got)->getChild(region, 0) && region->getChild(shell, 0));
        while (shell->deleteChild(0)) {
        }
        ASSERT_EQ(write(got), 1);
        EXPECT_EQ(messages.find("tessellation"), std::string::npos) << messages;
        EXPECT_EQ(messages.find("chordal"), std::string::npos) << messages;
        EXPECT_EQ(describeBrep(*back()), describeBrep(*got));
        // Stays set for the second round, where got arrives with meshes of the faces. These must
        // go when the faces do.
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        const auto meshed = back();
        EXPECT_EQ(meshed->numPolyShapes(0) > 0, hasWires);
        VorShape* shape = nullptr;
        for (int i = 0; i < meshed->numPolyShapes(0) && meshed->getPolyShape(shape, 0, i); ++i)
            EXPECT_TRUE(shape->isOfType(VorEntity::VorLINESTRIPSET));
    }
}

TEST_F(BrepRoad, WithoutFacesHasNothingToConvertOrToMesh) {
    importer->setBrepLoadOption(I::VorBREP_ONLY);
    for (const X::Options option :
         {X::VorTESS_AND_BREP, X::VorBREP_ONLY, X::VorINCLUDE_ULP_ON, X::VorAUTO_XTBREP_ON})
        for (const bool keepsRegion : {true, false}) {
            useBlock(DrilledBlock());
            // Options add up on an exporter, so each pass takes a new one and writes got with a
            // single option set.
            exporter = F::createCADExporter();
            ASSERT_EQ(write(part), 1);
            const auto got = back();
            VorRegion* region = nullptr;
            VorShell* shell = nullptr;
            ASSERT_TRUE(brepOf(*got)->getChild(region, 0) && region->getChild(shell, 0));
            if (!keepsRegion) brepOf(*got)->deleteChild(VorEntity::VorREGION, 0);
            // keepsRegion is tested first, so the shell is not touched after its region was
            // deleted.
            while (keepsRegion && shell->deleteChild(0)) {
            }
            exporter->setExportOption(option);
            ASSERT_EQ(write(got), 1);
            EXPECT_EQ(messages, "") << option << keepsRegion;
            EXPECT_EQ(back()->numPolyLODs(), 0);
        }
}

TEST_F(BrepRoad, FacesWithoutAnIdGetOneThatIsFree) {
    const VorEntityPtr<VorBrep> brep = F::createBrep();
    VorRegion* region = F::createRegion();
    VorShell* shell = F::createShell();
    const double knots[] = {0, 0, 1, 1}, corners[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0};
    // -1 is no id. The given 7 and 1 stay, and the other two get 4 and 3, which no other face has.
    for (const int id : {7, -1, 1, -1}) {
        VorNURBSSurface* plane = F::createNURBSSurface(1, 1, 2, 2);
        // A flat patch of degree 1 with 2 points each way, which takes 2 + 1 + 1 = 4 knots a
        // direction.
        plane->setKnots(knots, knots);
        plane->setControlPoints(corners, 3);
        VorFace* face = F::createFace(id);
        face->setSurface(plane);
        shell->addChild(face);
    }
    region->addChild(shell);
    brep->addChild(region);
    part->setBrep(brep.get());
    part->setWrep(nullptr);
    ASSERT_EQ(write(part), 1);

    const auto read = back();
    const Messages warnings;
    ASSERT_TRUE(brepOf(*read)->getChild(region, 0) && region->getChild(shell, 0));
    constexpr int expected[] = {7, 4, 1, 3};
    for (int i = 0, id = 0; i < 4; ++i) {
        VorFace* face = nullptr;
        ASSERT_TRUE(shell->getChild(face, i) && face->getId(id));
        EXPECT_EQ(id, expected[i]);
    }
    EXPECT_EQ(warnings.text(), "");
}

TEST_F(BrepRoad, SaysWhatItAssumesAndLeavesOut) {
    const VorEntityPtr<VorPart> bare = F::createPart("block", 1);
    VorWrep* wrep = content::harnesses();
    VorHarness* harness = nullptr;
    wrep->getChild(harness, 0);
    // A bundle with nothing in it. The filled bundle 11 beside it still has to arrive.
    harness->addChild(F::createBundle());
    bare->setWrep(wrep);
    const Messages warnings;
    ASSERT_EQ(write(bare), 1);
    // The outer parentheses keep the macro from taking the comma between the codes for one between
    // its arguments.
    EXPECT_EQ(codes, (Codes{VorFault::VorUNITS_FAULT, VorFault::VorWIREFRAME_FAULT}));
    EXPECT_THAT(describeBrep(*back()), AllOf(HasSubstr("bundle 11"), HasSubstr("segment 21 in 11")));
}

TEST_F(BrepRoad, StopsBetweenLevelsWhenTheHostSaysSo) {
    // Aborts once one level is reported as done, that is, between the first and the second.
    exporter->setStatusCallback(
        [](void*, X::statusType type, int done, int, const VorString&) {
            return type == X::VorSTATUS_LOD_COUNT && done == 1 ? X::VorRESPONSE_ABORT
                                                               : X::VorRESPONSE_CONTINUE;
        },
        nullptr);
    const Messages warnings, errors(VorInfo::VorERROR);
    write(part);
    EXPECT_THAT(warnings.text() + errors.text(), HasSubstr("abort"));
    // What was finished before the abort must not stay on the part.
    EXPECT_EQ(part->numPolyLODs(), 0);
}

TEST_F(BrepRoad, CarriesTheLightFormAloneAndMeshesItOnImport) {
    // The block is 100 times as large, so below areas are divided by 1e4 and volumes by 1e6 to
    // compare them with those of size 1.
    useBlock([] {
        DrilledBlock block({}, 100);
        block.faces[1]->setMaterial(content::paint(1));
        block.faces[6]->setMaterial(content::paint(0, 1));
        return block;
    }());
    part->addAttrib(content::paint(0.5f));
    exporter->setExportOption(X::VorINCLUDE_ULP_ON);
    const Messages warnings;
    ASSERT_EQ(write(part), 1);
    EXPECT_EQ(codes, Codes{VorFault::VorULP_FAULT});
    EXPECT_THAT(warnings.text(), HasSubstr("in presence of ULP: [Brep]"));
    EXPECT_FALSE(brepOf(*part));

    exporter->setExportOption(X::VorINCLUDE_ULP_PASSTHROUGH);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON})
        for (const auto option : {I::VorULP_LOAD_ON, I::VorULP_LOAD_TESSELLATE}) {
            importer->setLateLoadOption(late);
            importer->setULPLoadOption(option);
            const auto got = back();
            EXPECT_EQ(codes, Codes{});
            ASSERT_EQ(got->numPolyLODs(), option == I::VorULP_LOAD_TESSELLATE);
            EXPECT_EQ(got->numAttribs(VorEntity::VorMATERIAL), 1);
            if (got->numPolyLODs()) { // with a chord far above 1
                EXPECT_NEAR(Solid(*got, 0).volume / 1e6, DrilledBlock::volume, 2.5);
            }
            ASSERT_EQ(write(got), 1);
            Solid solid = meshes::ofULP(*got, 0.5);
            EXPECT_TRUE(solid.isClosed());
            EXPECT_NEAR(solid.areas[1] / 1e4, topArea, 0.05);
            // Face 6 was painted with red 0 and is the bore. The part's own 0.5 must not take its
            // place.
            EXPECT_NEAR(solid.areas[0] / 1e4, boreArea, 0.05);
        }
    importer->setULPLoadOption(I::VorULP_LOAD_OFF);
    EXPECT_FALSE(back()->hasULP());
}

TEST_F(BrepRoad, TellsOnceWhatTheLightFormDoesToSeveralParts) {
    const auto blocks = models::assembly("blocks", {models::part("first")});
    // These two are bare parts. The first comes with shapes, so its message differs by
    // [PolyShapes], and the other two share one that ends with a count of 1 more.
    for (const char* name : {"second", "third"}) blocks->addChild(F::createPart(name, 1));
    for (int i = 0; i < 3; ++i) {
        auto* const each = static_cast<VorPart*>(blocks->child(i));
        each->setUnits(VorMILLIMETERS);
        each->setBrep(DrilledBlock().brep().get());
    }
    exporter->setExportOption(X::VorINCLUDE_ULP_ON);
    ASSERT_EQ(write(blocks), 1);
    const std::string cleansed = "The following data has been forcibly cleansed in presence of ULP : ";
    EXPECT_EQ(messages,
              cleansed + " [Brep] [PolyShapes]\n" + cleansed + " [Brep]. The same goes for 1 more.\n");
    exporter->setExportOption(X::VorINCLUDE_ULP_OFF);
    // The parts read back have the light form alone, so meshes are what an export without it can
    // give. The three equal messages become one with "2 more".
    ASSERT_EQ(write(read("out/blocks.jt"), "meshes"), 1);
    EXPECT_EQ(messages, "The light form is the part's only precise geometry. The file has its meshes alone. "
                        "The same goes for 2 more.\n");
}

TEST_F(BrepRoad, WritesFacesThatAreNewerThanTheLightForm) {
    exporter->setExportOption(X::VorBREP_ONLY);
    const DrilledBlock wider({}, 2);
    const auto firstFace = [](VorPart& of) {
        VorRegion* region = nullptr;
        VorShell* shell = nullptr;
        VorFace* face = nullptr;
        return brepOf(of)->getChild(region, 0) && region->getChild(shell, 0) && shell->getChild(face, 0)
                   ? face
                   : nullptr;
    };
    // Moves the first face to z = 1 through its control points, without setting a new surface or
    // B-rep.
    const auto lift = [&](VorPart& of) {
        const double corners[] = {0, 0, 1, 4, 0, 1, 0, 4, 1, 4, 4, 1};
        VorSurface* surface = nullptr;
        firstFace(of)->getSurface(surface);
        static_cast<VorNURBSSurface*>(surface)->setControlPoints(corners, 3);
    };
    // isEdit tells whether the B-rep has changed since the light form was made. If so, the B-rep
    // is written and the light form left out, otherwise the other way round.
    const struct {
        const char* what;
        std::function<void(VorPart&)> edit;
        bool isEdit;
    } cases[] = {
        {"looked at", [&](VorPart& of) { describeBrep(of); }, false},
        {"another was made", [](VorPart&) { DrilledBlock().brep(); }, false},
        {"taken off and put back",
         [](VorPart& of) {
             const VorEntityPtr<VorBrep> brep = brepOf(of);
             of.setBrep(nullptr), of.setBrep(brep.get());
         },
         false},
        {"new", [&](VorPart& of) { of.setBrep(wider.brep().get()); }, true},
        {"moved", lift, true},
        {"painted", [&](VorPart& of) { firstFace(of)->setMaterial(content::paint(1)); }, true},
    };
    for (const bool imported : {false, true})
        for (const auto& [what, edit, isEdit] : cases) {
            SCOPED_TRACE(std::string(what) + (imported ? ", of a file" : ""));
            useBlock(DrilledBlock());
            VorEntityPtr<VorPart> owner = part;
            if (imported) {
                ASSERT_EQ(write(part), 1);
                owner = back();
            }
            ASSERT_TRUE(owner->generateULP(0.01f));
            edit(*owner);
            ASSERT_EQ(write(owner), 1);
            EXPECT_EQ(codes, Codes{VorFault::VorULP_FAULT}); // which of the two is left out
            const auto got = back();
            EXPECT_EQ(got->hasULP(), !isEdit);
            EXPECT_EQ(brepOf(*got) != nullptr, isEdit);
            part->setBrep(nullptr);
            // useBlock renews the B-rep for the next case but not the light form, which would
            // still be that of this one.
            _VorPart::cast(part)->setUlp(nullptr);
        }

    // The file may have had the light form alone.
    useBlock(DrilledBlock());
    exporter->setExportOption(X::VorINCLUDE_ULP_ON);
    ASSERT_EQ(write(part), 1);
    exporter->setExportOption(X::VorINCLUDE_ULP_PASSTHROUGH);
    const auto got = back();
    // got came without a B-rep. The new one must win even though the light form is to be passed
    // through.
    got->setBrep(wider.brep().get());
    const std::string edited = describeBrep(*got);
    ASSERT_EQ(write(got), 1);
    EXPECT_EQ(describeBrep(*back()), edited);
}

TEST_F(BrepRoad, LetsTheLightFormMoveByItsPrecision) {
    constexpr int n = 60; // control points in a row, for waves of 1 mm
    content::Numbers knots(3, 0), points;
    for (int i = 3; i <= n; ++i) knots.push_back(i - 3);
    // Cubic and clamped: four knots of 0, then 1 to 56, then four of 57, together n + 4 = 64.
    knots.resize(n + 4, knots.back());
    // The mean of the three inner knots of a control point. Points placed there make x equal u and
    // y equal v over the whole surface; the last lies at (57 + 57 + 57) / 3 = 57.
    const auto placeOf = [&](int i) { return (knots[i + 1] + knots[i + 2] + knots[i + 3]) / 3; };
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < n; ++i) // so that x is u and y is v
            points.insert(points.end(),
                          {placeOf(i), placeOf(j), std::sin(0.2 * placeOf(i)) * std::cos(0.1 * placeOf(j))});
    Jt::NURBSSurface<double> exact;
    exact.set(3, 3, n, n, knots.data(), knots.data(), points.data(), 3);

    exporter->setExportOption(X::VorINCLUDE_ULP_ON);
    // The greatest value lets the first size pass; for the second, at a precision 100 times
    // coarser, the file must be less than a third as large.
    std::size_t size = std::numeric_limits<std::size_t>::max();
    for (const float precision : {0.001f, 0.1f}) {
        const VorEntityPtr<VorBrep> brep = F::createBrep();
        VorRegion* region = F::createRegion();
        VorShell* shell = F::createShell();
        VorFace* face = F::createFace(1);
        VorNURBSSurface* surface = F::createNURBSSurface(3, 3, n, n);
        surface->setKnots(knots.data(), knots.data());
        surface->setControlPoints(points.data(), 3);
        brep->addChild(region), region->addChild(shell), shell->addChild(face), face->setSurface(surface);
        VorLoop& loop = content::addLoop(*face);
        const double end = knots.back(), u[] = {0, end, end, 0, 0}, v[] = {0, 0, end, end, 0};
        for (int i = 0; i < 4; ++i)
            content::addCoedge(loop, F::createEdge(i), 1, content::uvLine(u[i], v[i], u[i + 1], v[i + 1]));
        const VorEntityPtr<VorPart> sheet = F::createPart("block", 1);
        sheet->setUnits(VorMILLIMETERS);
        sheet->setBrep(brep.get());
        ASSERT_TRUE(exporter->setULPPrecision(precision));
        ASSERT_EQ(write(sheet), 1);
        const std::size_t before = std::exchange(size, files().begin()->second.size());
        EXPECT_LT(size, before / 3);

        VorEntityList* made = nullptr;
        ASSERT_TRUE(back()->tessellateULP(meshes::tolerances(0.001), made));
        const VorEntityPtr<VorEntityList> shapes = made;
        double moved = 0;
        for (int s = 0; s < static_cast<VorShape*>((*shapes)[0])->numOfSets(); ++s) {
            float *mesh = nullptr, *normals = nullptr, *none = nullptr;
            int count = 0, unused = 0;
            static_cast<VorShape*>((*shapes)[0])
                ->getInternal(mesh, count, normals, unused, none, unused, none, unused, s);
            for (int i = 0; i < count; ++i) {
                const JtVec3d p(JtVec3f::from(mesh + 3 * i));
                JtVec3d on;
                // x and y of a mesh point are its parameters on the exact surface, so no search
                // for the nearest point is needed. The clamp catches values that rounding put just
                // outside.
                exact.evaluate(exact.paramRange().clamp({p[0], p[1]}), on);
                moved = std::max(moved, length(on - p));
            }
            F::deleteMemory(mesh);
            F::deleteMemory(normals);
        }
        EXPECT_LT(moved, precision + 1e-5); // a float has no more digits
        // A surface that hardly moves would mean that the precision allowed was not made use of.
        EXPECT_GT(moved, precision / 50);
    }
}

TEST_F(BrepRoad, MeshesANewLightFormAsFinelyAsItsPart) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    importer->setULPLoadOption(I::VorULP_LOAD_TESSELLATE);
    // Whether the host has made no light form, one beside its B-rep, or one that is then its only
    // geometry.
    enum Form { none, ofHost, ofHostAlone };
    const auto trianglesWith = [&](X::Options light, Form form = none) {
        const VorEntityPtr<VorPart> block = F::createPart("block", 1);
        block->setBrep(DrilledBlock().brep().get());
        if (form != none) block->generateULP(0.01f);
        if (form == ofHostAlone) block->setBrep(static_cast<VorBrep*>(nullptr));
        exporter->setExportOption(light);
        for (const auto chords : {X::VorABSOLUTE, X::VorRELATIVE}) { // the finer one must leave no trace
            exporter->setExportOption(chords);
            EXPECT_EQ(write(block), 1);
        }
        return Solid(*back(), 0).triangles;
    };
    const int triangles = trianglesWith(X::VorINCLUDE_ULP_OFF);
    EXPECT_NEAR(trianglesWith(X::VorINCLUDE_ULP_ON), triangles, triangles / 4);
    for (const Form form : {ofHost, ofHostAlone})
        EXPECT_NEAR(trianglesWith(X::VorINCLUDE_ULP_PASSTHROUGH, form), triangles, triangles / 4);
}

// A picture for the web comes first, say.
TEST_F(BrepRoad, SaysNothingOfMeshesThatAnEarlierExportHasMade) {
    useBlock(DrilledBlock());
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    const auto exportWith = [&](VorPart& block, X::Options content, X::Options chords) {
        exporter->setExportOption(content);
        exporter->setExportOption(chords);
        EXPECT_EQ(write(&block), 1);
        return back();
    };
    const int triangles = Solid(*exportWith(*part, X::VorTESS_AND_BREP, X::VorRELATIVE), 0).triangles;
    // Finer chords must give new meshes, not those that the first export made.
    EXPECT_GT(Solid(*exportWith(*part, X::VorTESS_AND_BREP, X::VorABSOLUTE), 0).triangles, triangles);
    const auto archived = exportWith(*part, X::VorBREP_ONLY, X::VorRELATIVE);
    // archived came from an export that asked for no meshes; one that does has to give the same
    // number as the first.
    EXPECT_EQ(Solid(*exportWith(*archived, X::VorTESS_AND_BREP, X::VorRELATIVE), 0).triangles, triangles);

    part->addPolyShape(models::square(4), 0); // which is no mesh of the B-rep, with or without it
    exportWith(*part, X::VorTESS_AND_BREP, X::VorRELATIVE);
    part->setBrep(static_cast<VorBrep*>(nullptr));
    const auto plain = exportWith(*part, X::VorTESS_AND_BREP, X::VorRELATIVE);
    plain->setBrep(DrilledBlock().brep().get());
    // One shape is the square of the host, the other the mesh of the B-rep added since.
    EXPECT_EQ(exportWith(*plain, X::VorTESS_AND_BREP, X::VorRELATIVE)->numPolyShapes(0), 2);
}

TEST_F(BrepRoad, StaysFineWhereChordsAreShorterThanAFileSays) {
    // In metres this is a block of 4 by 4 by 2 mm, and the chord set below is 4e-7 m = 0.0004 mm.
    useBlock(DrilledBlock({}, 1e-3));
    part->setUnits(VorMETERS);
    exporter->setExportOption(X::VorABSOLUTE);
    exporter->setLODParams(0, VorEntityPtr<VorTessParams>(meshes::tolerances(4e-7)));
    ASSERT_EQ(write(part), 1);
    importer->setBrepLoadOption(I::VorTESS_ONLY);
    const int triangles = Solid(*back(), 0).triangles;
    // A new pair has none of the settings above, so the fineness has to come from the file.
    importer = F::createCADImporter();
    exporter = F::createCADExporter();
    ASSERT_EQ(write(back()), 1);
    importer->setBrepLoadOption(I::VorTESS_ONLY);
    EXPECT_GT(Solid(*back(), 0).triangles, triangles / 2);
}

TEST_F(BrepRoad, MeshesTheLightFormAsThePartsPropertiesSay) {
    useBlock(DrilledBlock());
    ASSERT_TRUE(part->generateULP(0.01f));
    part->setBrep(static_cast<VorBrep*>(nullptr));
    importer->setULPLoadOption(I::VorULP_LOAD_TESSELLATE);
    const auto trianglesWith = [&](const char* key, const char* value) {
        // Properties add up on the part: the third call also has the first two. The order counts,
        // since a count is compared with the one before.
        VorProperty* property = F::createProperty(key, VorString(value));
        part->addProp(property);
        EXPECT_EQ(write(part), 1);
        return Solid(*back(), 0).triangles;
    };
    const int coarse = trianglesWith("SegLength", "no number");
    const int round = trianglesWith("Angular", "10.000000 90.000000");
    EXPECT_GT(round, 2 * coarse);
    // The comma is a decimal one and a unit follows; both have to be understood for the mesh to
    // become finer.
    EXPECT_GT(trianglesWith("Chordal", "0,0001 mm"), 2 * round);
}

// Whichever byte is hit: the part is either whole, or the host hears of it and no export takes it for whole.
TEST_F(BrepRoad, NeverPassesOnADamagedOne) {
    ASSERT_EQ(write(part), 1);
    const std::string good = files().begin()->second, made = describeBrep(*part);
    const Messages warnings, errors(VorInfo::VorERROR);
    int refused = 0;
    // At least 61 places spread over the file, with one bit flipped in each copy.
    for (std::size_t at = 0; at < good.size(); at += good.size() / 61) {
        std::string bad = good;
        bad[at] ^= 0x10;
        std::ofstream(directory / "out/block.jt", std::ios::binary) << bad;
        importer->setLateLoadOption(at % 2 ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
        const VorEntityPtr<VorHierarchy> root = read("out/block.jt");
        if (!root) continue;
        const std::string got = describeBrep(static_cast<VorPart&>(*root));
        // Here the damage made no difference to the part. This is as good as an import that gave
        // nothing, and neither is counted.
        if (got == made) continue;
        EXPECT_NE(write(root, "again"), 1) << at;
        ++refused;
    }
    // Damage that gets through the import and shows in the description has to occur, else the
    // check of the export would not have run.
    EXPECT_GT(refused, 2);
}

} // namespace
