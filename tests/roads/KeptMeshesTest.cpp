/*
 * Checks what becomes of the triangles and lines that the exporter makes from a part's Brep when
 * the part is read, edited and written again. The fixture writes one drilled block with tolerances
 * that a later exporter isn't told, so that counts equal to its measures point to meshes or
 * tolerances kept in the file. The tests read that file with back(), change the part or the
 * options, write it over the same file and measure the result through asWritten(). The file and
 * the options of importer and exporter carry over from one pass of a loop to the next, so the
 * order of the passes matters.
 */
#include "Models.h"
#include "Road.h"
#include "content/Brep.h"

#include <brep/Meshes.h>

#include <gmock/gmock.h>

// A mesh of precise geometry derives from it: it goes from file to file while that stays as it is, is made
// anew when it doesn't, and never stands there twice.

namespace {

using content::DrilledBlock;
using meshes::Solid;

class KeptMeshes : public RoadTest {
  protected:
    // Two tolerances give two levels: a chord of 0.001 for level 0 and of 0.1 for level 1. The
    // exporter that wrote them is then replaced, since it would otherwise ask for these levels in
    // every later write and hide whether the file's own were kept.
    KeptMeshes() {
        exporter->setExportOption(X::VorMONOLITHIC);
        content::addBrep(*part);
        // Finer than the exporter's own, and one fewer
        const VorEntityPtr<VorEntityList> levels = VorEntityFactory::createEntityList(0);
        for (const double chord : {0.001, 0.1}) levels->append(meshes::tolerances(chord));
        exporter->setExportOption(X::VorPER_LOD);
        exporter->setLODParams(levels);
        EXPECT_EQ(write(part), 1);
        exporter = VorEntityFactory::createCADExporter();
        exporter->setExportOption(X::VorMONOLITHIC);
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        // Measured from the file and not from the part in memory, so these are the counts after
        // one trip.
        fine = Solid(*back(), 0);
        coarse = Solid(*back(), 1);
    }

    // Reads with whatever options the importer has now, so what a test sees here may be less than
    // what the file holds. It throws when there is no part, because a fatal assertion can't be
    // used in a function that returns a value.
    VorEntityPtr<VorPart> back() {
        VorEntityPtr<VorHierarchy> root = read("out/block.jt");
        if (!root || !root->isOfType(VorEntity::VorPART)) throw std::runtime_error("no part");
        return static_cast<VorPart*>(root.get());
    }
    // Reads the same file through an importer of its own that takes the Brep, the meshes and all
    // levels. A test can thus import with narrow options and still check what was written. The
    // test's importer is put back afterwards with its options.
    VorEntityPtr<VorPart> asWritten() {
        const VorEntityPtr<VorCADImporter> usual =
            std::exchange(importer, VorEntityFactory::createCADImporter());
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        const VorEntityPtr<VorPart> all = back();
        importer = usual;
        return all;
    }
    static VorFace& faceOf(VorPart& of, int index) {
        VorBrep* brep = nullptr;
        of.getBrep(brep);
        return meshes::faceOf(*brep, index);
    }

    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("block", 1);
    Solid fine, coarse;
};

// The 24 combinations of options run on one file, two trips each, so a level lost under one of
// them is also missing from the next. Importing the Brep alone, or just one level, must still
// write both levels back.
TEST_F(KeptMeshes, GoFromFileToFileWhateverAnImportReads) {
    // Without a clear gap between the levels, one of them standing in for the other could go
    // unnoticed.
    ASSERT_GT(fine.triangles, 2 * coarse.triangles);
    for (const auto brep :
         {I::VorBREP_ELSE_TESS, I::VorBREP_ONLY, I::VorBREP_AND_TESS, I::VorBREP_AND_TESS_BY_TYPE})
        for (const auto shapes : {I::VorALL_LODS, I::VorHIGH_LOD, I::VorLOW_LOD})
            for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
                SCOPED_TRACE(testing::Message() << brep << " " << shapes << " " << late);
                importer->setBrepLoadOption(brep);
                importer->setShapeLoadOption(shapes, 0);
                importer->setLateLoadOption(late);
                for (int trip = 0; trip < 2; ++trip) ASSERT_EQ(write(back()), 1);
                const auto got = asWritten();
                EXPECT_EQ(got->numPolyLODs(), 2);
                EXPECT_EQ(Solid(*got, 0).triangles, fine.triangles);
                EXPECT_EQ(Solid(*got, 1).triangles, coarse.triangles);
                EXPECT_EQ(Solid(*got, 0).lines, fine.lines);
                // Areas are looked up by the red of their paint. A paint that was lost gives an
                // area of 0 here, and the comparison fails.
                for (const auto& [red, area] : fine.areas) EXPECT_NEAR(Solid(*got, 0).areas[red], area, 1e-3);
            }
}

TEST_F(KeptMeshes, TakeOnTheLooksOfTheirFaces) {
    for (const auto written : {X::VorTESS_AND_BREP, X::VorBREP_ONLY}) {
        const auto got = back();
        // The paint differs between the two passes, 0.75 and then 0.5, so the second can't succeed
        // on what the first left in the file.
        faceOf(*got, 0).setMaterial(content::paint(written == X::VorBREP_ONLY ? 0.5f : 0.75f));
        exporter->setExportOption(written);
        ASSERT_EQ(write(got), 1);
        EXPECT_EQ(codes, Codes{});
        for (int trip = 0; trip < 2; ++trip) {
            const auto next = asWritten();
            const Solid solid(*next, 0);
            EXPECT_EQ(solid.triangles, fine.triangles);
            // The painted face is a 4 by 4 square less a hole of radius 1, 12.8584 in all. The
            // allowance is for the hole's edge, which is a polygon in the mesh.
            EXPECT_NEAR(solid.areas.at(written == X::VorBREP_ONLY ? 0.5f : 0.75f), 16 - 3.1416, 0.1);
            ASSERT_EQ(write(next), 1);
        }
    }
}

// A changed wire makes its old lines wrong, and an export of the Brep alone makes no new ones. The
// lines therefore go and a fault says so, while the triangles of the untouched faces stay.
TEST_F(KeptMeshes, GoWithAFaultWhenWiresWereEditedAndNoneAreMade) {
    const auto got = back();
    VorBrep* brep = nullptr;
    VorWire* wire = nullptr;
    got->getBrep(brep), brep->getChild(wire, 0);
    wire->setCurve(content::line({0, 0, 5}, {4, 4, 6}));
    exporter->setExportOption(X::VorBREP_ONLY);
    ASSERT_EQ(write(got), 1);
    EXPECT_EQ(codes, Codes{VorFault::VorJtBREP_TESSELLATION_FAULT});
    EXPECT_EQ(Solid(*asWritten(), 0).lines, 0);
    EXPECT_EQ(Solid(*asWritten(), 0).triangles, fine.triangles);
    // An export that may tessellate has the wire's new curve to work from, so the lines come back.
    exporter->setExportOption(X::VorTESS_AND_BREP);
    ASSERT_EQ(write(asWritten()), 1);
    EXPECT_EQ(Solid(*asWritten(), 0).lines, fine.lines);
}

// Shifts one mesh of level 0 at a time away from its geometry. The Brep's description must not
// change, so a mesh can't be matched to its face or wire by where it lies.
TEST_F(KeptMeshes, MayBeMovedAndTheirFacesAndWiresKeepTheirLooks) {
    const auto moved = [](VorPart& of, int index) {
        VorShape* mesh = nullptr;
        const VorEntityPtr<VorTransform> away = VorEntityFactory::createTransform();
        away->translate(0., 0., 5.);
        return of.getPolyShape(mesh, 0, index) && mesh->applyTransform(away);
    };
    const std::string before = content::describeBrep(*asWritten());
    const int count = asWritten()->numPolyShapes(0);
    ASSERT_GT(count, 3);
    for (int index = 0; index < count; ++index) {
        SCOPED_TRACE(index);
        const auto edited = back();
        ASSERT_TRUE(moved(*edited, index));
        for (int trip = 0; trip < 2; ++trip) {
            // The first trip writes the edited part, the second what was read back from that, to
            // catch a loss that only shows after another import.
            ASSERT_EQ(write(trip ? back() : edited), 1);
            EXPECT_EQ(content::describeBrep(*asWritten()), before);
        }
        // Puts the block back without the shift, so that the next index starts with one moved mesh
        // and not with several.
        ASSERT_EQ(write(part), 1);
    }
}

// A host may add to a derived mesh itself. The one extra triangle, at z = 9, must last through
// three trips, which it wouldn't if the mesh were made again from the Brep.
TEST_F(KeptMeshes, KeepWhatTheHostAddsToThem) {
    const auto edited = back();
    VorShape* mesh = nullptr;
    edited->getPolyShape(mesh, 0, 0);
    const int triangles = fine.triangles + 1;
    float points[] = {0, 0, 9, 1, 0, 9, 0, 1, 9}, normals[] = {0, 0, 1, 0, 0, 1, 0, 0, 1};
    // The cast isn't checked: it relies on the first shape of level 0 being a strip set and not
    // the lines of a wire.
    ASSERT_TRUE(static_cast<VorTriStripSet*>(mesh)->addPrim(points, 3, normals, 3, nullptr, 0,
                                                            static_cast<float*>(nullptr), 0, 77));
    for (int trip = 0; trip < 3; ++trip) {
        ASSERT_EQ(write(trip ? back() : edited), 1);
        EXPECT_EQ(Solid(*asWritten(), 0).triangles, triangles);
    }
}

// Hiding a wire also leaves the mesh without lines, but unlike an edited curve it loses nothing
// that the host wanted, so no fault may be reported.
TEST_F(KeptMeshes, GoWithHiddenWiresWithoutAFault) {
    for (const auto written : {X::VorTESS_AND_BREP, X::VorBREP_ONLY}) {
        ASSERT_EQ(write(part), 1);
        const auto got = back();
        // Counted afresh, as the part was just written by an exporter that doesn't have the
        // fixture's tolerances.
        const int triangles = Solid(*got, 0).triangles;
        VorBrep* brep = nullptr;
        got->getBrep(brep);
        for (int i = 0; i < brep->numChildren(VorEntity::VorWIRE); ++i) {
            VorWire* wire = nullptr;
            brep->getChild(wire, i);
            wire->setVisibility(0);
        }
        exporter->setExportOption(written);
        for (int trip = 0; trip < 2; ++trip) {
            ASSERT_EQ(write(trip ? asWritten() : got), 1);
            EXPECT_EQ(codes, Codes{}) << written << ": " << messages;
            const Solid solid(*asWritten(), 0);
            EXPECT_EQ(solid.triangles, triangles);
            EXPECT_EQ(solid.lines, 0);
        }
    }
}

// The import leaves the derived meshes in the file, and the host's squares are all the shapes the
// part has in memory. Writing the Brep alone over that file drops the last copy of the meshes,
// which must be reported once.
TEST_F(KeptMeshes, AreNotLostWithoutAFaultWhateverTheFileHasGotMeanwhile) {
    for (const auto before : {X::VorBREP_ONLY, X::VorTESS_AND_BREP}) {
        importer->setBrepLoadOption(I::VorBREP_ELSE_TESS);
        const auto got = back();
        for (const int level : {0, 1}) got->addPolyShape(models::square(), level);
        exporter->setExportOption(before);
        ASSERT_EQ(write(got), 1);
        // In this pass the first write puts meshes into the file again. The export to another
        // directory leaves them there, so it is the write after it that loses them and has to
        // report it.
        if (before == X::VorTESS_AND_BREP) {
            exporter->setExportOption(X::VorBREP_ONLY);
            ASSERT_EQ(write(got, "elsewhere"), 1);
            ASSERT_EQ(write(got), 1);
        }
        EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
        ASSERT_EQ(write(got), 1); // there is nothing left to lose
        EXPECT_EQ(codes, Codes{});
        // Makes the meshes again, since the next pass starts by reading this file.
        exporter->setExportOption(X::VorTESS_AND_BREP);
        ASSERT_EQ(write(got), 1);
    }
}

// Setting another Brep over the old one drops the old one's triangles. Setting none first turns
// the meshes into shapes of the part, and they then outlive the Brep that follows.
TEST_F(KeptMeshes, GoWithTheirBrepUnlessTheHostHasTakenThatOff) {
    for (const bool isTakenOff : {false, true}) {
        ASSERT_EQ(write(part), 1);
        const auto got = back();
        if (isTakenOff) got->setBrep(static_cast<VorBrep*>(nullptr));
        const VorEntityPtr<VorBrep> wires = VorEntityFactory::createBrep();
        content::addWires(*wires);
        got->setBrep(wires.get());
        ASSERT_EQ(write(got), 1);
        const Solid solid(*asWritten(), 0);
        EXPECT_EQ(solid.triangles > 0, isTakenOff);
        // Both cases end with a single set of lines: those of the old wires must not be added to
        // those of the new.
        EXPECT_EQ(solid.lines, fine.lines);
    }
}

// A second block makes the old meshes incomplete. An export that may tessellate makes both blocks,
// twice the volume. One of the Brep alone writes no mesh and reports one fault, rather than keep
// the mesh of the first block.
TEST_F(KeptMeshes, GiveWayToThoseOfEditedGeometry) {
    for (const auto written : {X::VorTESS_AND_BREP, X::VorBREP_ONLY}) {
        ASSERT_EQ(write(part), 1);
        const auto got = back();
        const DrilledBlock another({9, 0, 0});
        VorBrep* brep = nullptr;
        got->getBrep(brep);
        brep->addChild(another.region.get());
        exporter->setExportOption(written);
        ASSERT_EQ(write(got), 1);
        // The comparison turns into a number: one fault is expected for the Brep alone, none
        // otherwise.
        EXPECT_EQ(codes.size(), written == X::VorBREP_ONLY) << messages;
        const Solid solid(*asWritten(), 0);
        EXPECT_NEAR(solid.volume, written == X::VorBREP_ONLY ? 0 : 2 * DrilledBlock::volume, 0.5);
    }
}

// Empties the Brep of its regions or of its wires. Meshes whose source is gone must go too, also
// when none of that kind is left to compare with, and the other kind must stay.
TEST_F(KeptMeshes, GoWithTheLastFaceAndTheLastWire) {
    for (const auto written : {X::VorTESS_AND_BREP, X::VorBREP_ONLY})
        for (const auto kind : {VorEntity::VorREGION, VorEntity::VorWIRE}) {
            ASSERT_EQ(write(part), 1);
            const auto got = back();
            const Solid before(*got, 0);
            got->addPolyShape(models::square(), 0);
            VorBrep* brep = nullptr;
            got->getBrep(brep);
            while (brep->numChildren(kind)) brep->deleteChild(kind, 0);
            exporter->setExportOption(written);
            ASSERT_EQ(write(got), 1);
            const Solid solid(*asWritten(), 0);
            // The host's square is 2 triangles. Without regions only these 2 remain, and without
            // wires they come on top of the triangles from before.
            EXPECT_EQ(solid.triangles, kind == VorEntity::VorREGION ? 2 : before.triangles + 2);
            EXPECT_EQ(solid.lines, kind == VorEntity::VorREGION ? before.lines : 0);
        }
}

// Deleting a face forces new meshes, and this exporter has been given no tolerances. They have to
// come from the file: the exporter's own are coarser and would leave level 0 well below 0.7 of its
// triangles.
TEST_F(KeptMeshes, StayAsFineAsInTheFileWhenTheGeometryIsEdited) {
    const auto got = back();
    VorBrep* brep = nullptr;
    VorRegion* region = nullptr;
    VorShell* shell = nullptr;
    got->getBrep(brep), brep->getChild(region, 0), region->getChild(shell, 0);
    ASSERT_EQ(shell->deleteChild(1), 1);
    ASSERT_EQ(write(got), 1);
    EXPECT_GT(Solid(*asWritten(), 0).triangles, 0.7 * fine.triangles);
    // Level 1 has lost a face as well, so it must have fewer triangles than before. An equal count
    // would mean that the old mesh was kept.
    EXPECT_LT(Solid(*asWritten(), 1).triangles, coarse.triangles);
}

TEST_F(KeptMeshes, KeepLevelsThatTheImportLeftOut) {
    exporter->setExportOption(X::VorBREP_ONLY);
    exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
    // Grows by 1/16 for each of the eight saves, from 0.3125 to 0.75. These steps are exact in a
    // float, so the value also works as the key when areas are looked up, and no save can pass on
    // the paint of an earlier one.
    float red = 0.25f;
    for (const auto shapes : {I::VorHIGH_LOD, I::VorLOW_LOD})
        for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
            importer->setShapeLoadOption(shapes, 0);
            importer->setLateLoadOption(late);
            // The part isn't read again between the two saves, so the second needs its missing
            // level from a file that the first has replaced.
            const auto got = back();
            for (int save = 0; save < 2; ++save) { // into the file that the levels are read from
                faceOf(*got, 0).setMaterial(content::paint(red += 0.0625f));
                ASSERT_EQ(write(got), 1);
                EXPECT_EQ(codes, Codes{});
                const auto all = asWritten();
                ASSERT_EQ(all->numPolyLODs(), 2);
                EXPECT_EQ(Solid(*all, 0).triangles, fine.triangles);
                EXPECT_EQ(Solid(*all, 1).triangles, coarse.triangles);
                EXPECT_EQ(Solid(*all, 1).lines, coarse.lines);
                // The new paint must also reach the level that was never imported. The allowance
                // is wide because the hole is rough in the coarse level.
                for (const int level : {0, 1})
                    EXPECT_NEAR(Solid(*all, level).areas[red], 16 - 3.1416, 0.5) << level;
            }
        }
}

TEST_F(KeptMeshes, GiveTheirNewTextureToLevelsThatTheImportLeftOut) {
    // Gathers the distinct textures of a level. Equal ones fall together, so a result of one entry
    // means that no shape there has a different texture.
    const auto texturesOf = [](VorPart& of, int level) {
        std::set<std::string> found;
        VorShape* shape = nullptr;
        for (int i = 0; i < of.numPolyShapes(level) && of.getPolyShape(shape, level, i); ++i)
            if (VorTexImage* texture = nullptr; shape->getTexImage(texture) && texture)
                found.insert(describe::texture(*texture));
        return found;
    };
    for (int face = 0; face < 7; ++face) faceOf(*part, face).setTexImage(models::texture());
    ASSERT_EQ(write(part), 1);
    importer->setShapeLoadOption(I::VorHIGH_LOD, 0);
    const auto got = back();
    const auto other = models::texture();
    const VorEntityPtr<VorTexImageDescription> image = VorEntityFactory::createTexImageDescription();
    unsigned char pixels[2 * 2 * 3] = {7};
    // The order counts: the description is filled from the texture first, then given other pixels,
    // then put back. Only the pixels then set this texture apart from the one in the file.
    other->getImageData(image), image->setImageDataPtr(0, pixels), other->setImageData(image);
    VorShape* shape = nullptr;
    // Only the triangles of the high level get the new texture. The low level isn't in memory, so
    // the export has to carry the change over to it.
    for (int i = 0; i < got->numPolyShapes(0) && got->getPolyShape(shape, 0, i); ++i)
        if (shape->isOfType(VorEntity::VorTRISTRIPSET)) shape->setTexImage(other);
    exporter->setExportOption(X::VorBREP_ONLY);
    ASSERT_EQ(write(got), 1);
    const auto all = asWritten();
    for (const int level : {0, 1})
        EXPECT_EQ(texturesOf(*all, level), std::set{describe::texture(*other)}) << level;
}

// A stamp belongs to the part and changes no face. Texture coordinates on a mesh would show that
// it had been made anew on account of the stamp.
TEST_F(KeptMeshes, AreNotMadeAnewForAStampOnThePart) {
    const VorEntityPtr<VorPart> stamped = back();
    stamped->addAttrib(
        VorEntityFactory::createImageStamp("", VorImageStamp::VorSCREENPOSITION_TOP_LEFT, 72, 72));
    for (int trip = 0; trip < 2; ++trip) ASSERT_EQ(write(trip ? back() : stamped), 1);
    const VorEntityPtr<VorPart> got = back();
    VorShape* shape = nullptr;
    VorShape::Binding normals, colors, coordinates;
    for (int i = 0; got->getPolyShape(shape, 0, i); ++i) {
        shape->getBindings(normals, colors, coordinates);
        EXPECT_EQ(coordinates, VorShape::VorNONE);
    }
}

// The host's square sits in level 1, which the later imports don't read. It must be there after
// every save, whether or not the derived meshes beside it are.
TEST_F(KeptMeshes, LoseNoShapeOfTheHostInALevelThatTheImportLeftOut) {
    const VorEntityPtr<VorPart> first = back();
    first->addPolyShape(models::square(), 1);
    ASSERT_EQ(write(first), 1);
    importer->setShapeLoadOption(I::VorHIGH_LOD, 0);
    for (const auto brep : {I::VorBREP_AND_TESS, I::VorBREP_ELSE_TESS})
        for (const auto written : {X::VorBREP_ONLY, X::VorTESS_AND_BREP}) {
            importer->setBrepLoadOption(brep);
            exporter->setExportOption(written);
            const auto got = back();
            for (int save = 0; save < 2; ++save) {
                ASSERT_EQ(write(got), 1);
                // Meshes stay if the import read them or the export may make them. Otherwise the
                // square's 2 triangles are all that is left in level 1. The last combination
                // follows that one, so there the coarse mesh has to come back at its old count.
                const bool keepsMeshes = written == X::VorTESS_AND_BREP || brep == I::VorBREP_AND_TESS;
                EXPECT_EQ(Solid(*asWritten(), 1).triangles, keepsMeshes ? coarse.triangles + 2 : 2);
            }
        }
}

TEST_F(KeptMeshes, AreSeenInEveryLevelThatTheHostAdds) {
    const int square = 2;
    for (const bool isMeshed : {false, true}) {
        // Leaves the file with a single level, so that level 1 exists only because the host adds a
        // shape to it.
        exporter->setNumLOD(1);
        ASSERT_EQ(write(part), 1);
        const auto got = back();
        const int triangles = Solid(*got, 0).triangles;
        got->addPolyShape(models::square(), 1);
        exporter = VorEntityFactory::createCADExporter();
        exporter->setExportOption(X::VorMONOLITHIC);
        if (!isMeshed) exporter->setExportOption(X::VorBREP_ONLY);
        ASSERT_EQ(write(got), 1);
        const int coarser = Solid(*asWritten(), 1).triangles - square;
        EXPECT_GT(coarser, 0);
        // If nothing may be tessellated, the new level shows the meshes of level 0 again, with the
        // same count. Without them the block would vanish at that level and leave the square
        // alone.
        EXPECT_TRUE(isMeshed || coarser == triangles);
    }
}

// The export to "light" asks for one coarse level. That request must not stick to the part: the
// next file still has to lead to the fine mesh, even through an import that reads no meshes.
TEST_F(KeptMeshes, KeepTheirTolerancesThroughAnExportByOthers) {
    importer->setShapeLoadOption(I::VorALL_LODS, 0);
    const auto got = back();
    const VorEntityPtr<VorEntityList> levels = VorEntityFactory::createEntityList(0);
    levels->append(meshes::tolerances(0.1));
    exporter->setExportOption(X::VorPER_LOD);
    exporter->setLODParams(levels);
    ASSERT_EQ(write(got, "light"), 1);
    exporter = VorEntityFactory::createCADExporter();
    exporter->setExportOption(X::VorBREP_ONLY);
    ASSERT_EQ(write(got), 1);
    importer->setBrepLoadOption(I::VorBREP_ELSE_TESS);
    exporter->setExportOption(X::VorTESS_AND_BREP);
    ASSERT_EQ(write(back()), 1);
    EXPECT_EQ(Solid(*asWritten(), 0).triangles, fine.triangles);
}

// The part is read with its light form and written without it. Both levels of real meshes must
// appear in its place, along with a fault. The result goes to another directory, so the second
// pass still finds the light form in the first file.
TEST_F(KeptMeshes, TakeThePlaceOfALightFormThatIsNotWanted) {
    exporter->setExportOption(X::VorINCLUDE_ULP_ON);
    ASSERT_EQ(write(back()), 1);
    exporter->setExportOption(X::VorINCLUDE_ULP_OFF);
    for (const auto loaded : {I::VorULP_LOAD_ON, I::VorULP_LOAD_TESSELLATE}) {
        importer->setULPLoadOption(loaded);
        const auto got = back();
        ASSERT_EQ(got->hasULP(), 1);
        exporter->setExportPath((directory / "without").c_str());
        ASSERT_EQ(write(got, "without"), 1);
        EXPECT_EQ(codes, Codes{VorFault::VorULP_FAULT});
        const VorEntityPtr<VorHierarchy> root = read("without/block.jt");
        VorPart& meshed = static_cast<VorPart&>(*root);
        ASSERT_EQ(meshed.numPolyLODs(), 2);
        EXPECT_NEAR(Solid(meshed, 0).volume, DrilledBlock::volume, 0.5);
        EXPECT_GT(Solid(meshed, 0).triangles, 2 * Solid(meshed, 1).triangles);
    }
}

// Dropping a level because the host asked for it is no loss, so nothing may be reported.
TEST_F(KeptMeshes, AreNoFaultWhenTheHostAsksForFewerLevels) {
    exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
    exporter->setNumLOD(1);
    ASSERT_EQ(write(back()), 1);
    EXPECT_EQ(messages, "");
    EXPECT_EQ(asWritten()->numPolyLODs(), 1);
}

// The same shapes hang under two parts. To the second they are the host's own, and writing that
// part first must not change what they are to the first.
TEST_F(KeptMeshes, StayMeshesThoughAnotherPartHasThemAsShapes) {
    const auto got = back();
    const VorEntityPtr<VorPart> other = VorEntityFactory::createPart("other", 1);
    VorShape* shape = nullptr;
    for (int i = 0; i < got->numPolyShapes(0) && got->getPolyShape(shape, 0, i); ++i)
        other->addPolyShape(shape, 0);
    content::addBrep(*other);
    ASSERT_EQ(write(other), 1);
    ASSERT_EQ(write(got), 1);
    ASSERT_EQ(write(back()), 1);
    importer->setBrepLoadOption(I::VorBREP_ELSE_TESS);
    // This import skips derived meshes but would read a host's own shapes, so 0 triangles shows
    // that all are still known as derived.
    EXPECT_EQ(Solid(*back(), 0).triangles, 0); // none counts as the host's own
}

// The square's 2 triangles must neither vanish nor double over six writes, each starting from the
// file before it, in two file versions and with or without tessellation.
TEST_F(KeptMeshes, LeaveAHostsOwnShapesAlone) {
    VorEntityPtr<VorPart> got = back();
    got->addPolyShape(models::square(), 0);
    for (const X::Options version : {X::VorJT_VERSION_AUTO, X::VorJT_VERSION_105})
        for (const auto written : {X::VorTESS_AND_BREP, X::VorBREP_ONLY, X::VorTESS_AND_BREP}) {
            exporter->setExportOption(version);
            exporter->setExportOption(written);
            ASSERT_EQ(write(got), 1);
            got = asWritten();
            EXPECT_EQ(Solid(*got, 0).triangles, fine.triangles + 2) << version << " " << written;
        }
    // Another Brep makes the derived meshes invalid, and none may be made in this export, so just
    // the host's 2 triangles are left.
    const DrilledBlock another;
    got->setBrep(another.brep().get());
    exporter->setExportOption(X::VorBREP_ONLY);
    ASSERT_EQ(write(got), 1);
    EXPECT_EQ(Solid(*asWritten(), 0).triangles, 2);
}

// Such an import shows the host's 2 triangles but not the derived ones. Writing the part must
// still keep both, and so must an import of the Brep alone.
TEST_F(KeptMeshes, LetAHostsOwnShapesThroughAnImportThatTakesNoMeshes) {
    const VorEntityPtr<VorPart> first = back();
    first->addPolyShape(models::square(), 0);
    ASSERT_EQ(write(first), 1);
    importer->setBrepLoadOption(I::VorBREP_ELSE_TESS);
    const auto got = back();
    EXPECT_EQ(Solid(*got, 0).triangles, 2);
    ASSERT_EQ(write(got), 1);
    EXPECT_EQ(Solid(*asWritten(), 0).triangles, fine.triangles + 2);
    importer->setBrepLoadOption(I::VorBREP_ONLY);
    ASSERT_EQ(write(back()), 1);
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(Solid(*asWritten(), 0).triangles, fine.triangles + 2);
}

// Those that no import has read are taken from the file, also once the geometry beside them has gone.
TEST_F(KeptMeshes, LeaveAHostsOwnShapesThereWhenTheirBrepGoes) {
    const VorEntityPtr<VorPart> first = back();
    // A square in each level, while only the high one is imported below: the one in level 1 has to
    // be fetched from the file.
    for (const int level : {0, 1}) first->addPolyShape(models::square(), level);
    for (const auto brep : {I::VorBREP_ELSE_TESS, I::VorBREP_ONLY, I::VorBREP_AND_TESS})
        for (const int savesBefore : {0, 1}) {
            SCOPED_TRACE(testing::Message() << brep << " " << savesBefore);
            ASSERT_EQ(write(first), 1);
            importer->setShapeLoadOption(I::VorHIGH_LOD, 0);
            importer->setBrepLoadOption(brep);
            const auto got = back();
            for (int save = 0; save < savesBefore; ++save) ASSERT_EQ(write(got), 1);
            got->setBrep(nullptr); // which leaves the part the meshes that were read
            // With meshes imported, both levels are expected to count fine.triangles + 2. Level 1
            // doesn't get its coarse meshes back, as these weren't read and their Brep is gone.
            const int meshed = brep == I::VorBREP_AND_TESS ? fine.triangles : 0;
            for (int save = 0; save < 2; ++save) {
                ASSERT_EQ(write(got), 1);
                for (const int level : {0, 1})
                    EXPECT_EQ(Solid(*asWritten(), level).triangles, meshed + 2) << level;
            }
        }
}

// Levels set by the host win over those in the file: two become one, and its chord of 0.1 gives
// the count that level 1 had.
TEST_F(KeptMeshes, GiveWayToLevelsThatTheHostAsksFor) {
    const VorEntityPtr<VorEntityList> levels = VorEntityFactory::createEntityList(0);
    levels->append(meshes::tolerances(0.1));
    exporter->setExportOption(X::VorPER_LOD);
    exporter->setLODParams(levels);
    ASSERT_EQ(write(back()), 1);
    const auto got = asWritten();
    EXPECT_EQ(got->numPolyLODs(), 1);
    EXPECT_EQ(Solid(*got, 0).triangles, coarse.triangles);
}

} // namespace
