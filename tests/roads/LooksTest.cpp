/*
 * Sends parts through a .jt file and back and checks that the materials and textures on their
 * faces and wires are still there, whether or not the file has meshes to show them. One fixture
 * does so for VorBrep geometry, the one derived from it for XT bodies. Both turn the looks of a
 * part into one string, in the order of the faces, so one comparison covers them together. Trips
 * are mostly chained: what one has read is what the next one writes. Options stay on the shared
 * exporter and importer until a test sets others.
 */
#include "Models.h"
#include "Road.h"
#include "content/Brep.h"
#include "content/XT.h"

#include <brep/Meshes.h>

// How precise geometry looks, also where no mesh shows it.

namespace {

using F = VorEntityFactory;
using xt::Checked;
using xt::Ptr;

class Looks : public RoadTest {
  protected:
    // With the model in a single file, a trip reads back from one path all that it has just
    // written.
    Looks() { exporter->setExportOption(X::VorMONOLITHIC); }

    // Writes the part and returns what a read of its file gives, as a new object. The path comes
    // from the part's name, so "block" is read from out/block.jt. The content option stays on the
    // exporter after the call, while the late load and brep options must be set on the importer
    // before it.
    Ptr<VorPart> through(VorPart& part, X::Options content) {
        part.setUnits(VorMILLIMETERS);
        exporter->setExportOption(content);
        EXPECT_TRUE(write(&part));
        // An export without meshes may report that it drops them, with this one fault and nothing
        // beside it. With meshes in the file a trip must report nothing.
        const bool losesMeshes = content == X::VorBREP_ONLY && codes == Codes{VorFault::VorLATE_LOAD_FAULT};
        EXPECT_TRUE(codes.empty() || losesMeshes) << messages;
        const Ptr<VorHierarchy> root = read("out/" + describe::text(part.name()) + ".jt");
        // root keeps the model alive until the returned Ptr has been made from its raw pointer.
        return static_cast<VorPart*>(root.get());
    }
    // An entity with neither attribute still gives ";", so it keeps its place in the string, and
    // one with a texture alone gives " textured;". Of a texture only its presence counts here, not
    // its values.
    template <class T> static std::string lookOf(const T& entity) {
        VorMaterial* material = nullptr;
        VorTexImage* texture = nullptr;
        entity.getMaterial(material);
        entity.getTexImage(texture);
        return (material ? describe::attribute(*material) : "") + (texture ? " textured;" : ";");
    }
    // Faces 0 to 6 come first, so the brep must have seven, then each wire on a line of its own
    // until getChild finds no more. A look that slips to a neighbour changes the string just as a
    // lost one does.
    static std::string looksOf(VorPart& part) {
        std::string out;
        VorBrep* brep = nullptr;
        part.getBrep(brep);
        for (int i = 0; i < 7; ++i) out += lookOf(meshes::faceOf(*brep, i));
        VorWire* wire = nullptr;
        for (int i = 0; brep->getChild(wire, i); ++i) out += "\n" + lookOf(*wire);
        return out;
    }
};

TEST_F(Looks, OfFacesAndWiresNeedNoMesh) {
    Ptr<VorPart> part = F::createPart("block", 1);
    const content::DrilledBlock block;
    const Ptr<VorBrep> brep = block.brep();
    content::addWires(*brep);
    // One material object stands on faces 0, 1 and 4, but only face 4 gets a texture as well.
    // Sharing the steel must not spread that texture to the other two.
    const auto steel = models::material(1, VorAttrib::VorSHARED);
    steel->setName("steel");
    models::hatch(*steel);
    for (int i : {0, 1, 4}) block.faces[i]->setMaterial(steel);
    block.faces[4]->setTexImage(models::texture());
    block.faces[6]->setMaterial(models::material(0, VorAttrib::VorSHARED));
    VorWire* wire = nullptr;
    brep->getChild(wire, 2);
    wire->setTexImage(models::texture());
    part->setBrep(brep);
    // It is no part of the block.
    const auto red = models::square(9);
    // This square lies among the shapes of the part with a colour of its own, which must not end
    // up on a face of the block.
    red->setMaterial(models::material(0.5f, VorAttrib::VorSHARED));
    part->addPolyShape(red, 0);

    std::string expected = looksOf(*part);
    // Under each late load option the content goes from precise geometry alone to both kinds and
    // back, so looks have to survive the way into a file without meshes and out of it again. Each
    // of the six trips starts from the part that the one before has read.
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON})
        for (const auto content : {X::VorBREP_ONLY, X::VorTESS_AND_BREP, X::VorBREP_ONLY}) {
            importer->setLateLoadOption(late);
            part = through(*part, content);
            EXPECT_EQ(looksOf(*part), expected);
            VorBrep* read = nullptr;
            part->getBrep(read);
            VorMaterial* material = nullptr;
            meshes::faceOf(*read, 6).getMaterial(material);
            material->setShininess(
                float(int(content) + int(late))); // the next trip has something new to tell
            // Taken again after the edit, so the next trip has to bring the new shininess and
            // can't pass with what stood in the file before.
            expected = looksOf(*part);
        }
}

// The edits go through pointers that the face gave out, and no setter of the face or the part is
// called. Meshes loaded beside the brep still date from before the edit, so an export that just
// passed them on would show the old look.
TEST_F(Looks, OfKeptMeshesFollowWhatIsChangedInPlace) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        importer->setLateLoadOption(late);
        Ptr<VorPart> part = F::createPart("block", 1);
        const content::DrilledBlock block;
        const auto steel = models::material(1, VorAttrib::VorSHARED);
        models::hatch(*steel);
        block.faces[1]->setMaterial(steel);
        block.faces[1]->setTexImage(models::texture());
        part->setBrep(block.brep());
        part = through(*part, X::VorTESS_AND_BREP);
        VorBrep* brep = nullptr;
        VorMaterial* material = nullptr;
        VorTexImage* texture = nullptr;
        VorCrosshatchPattern* pattern = nullptr;
        VorCrosshatchGroup* group = nullptr;
        part->getBrep(brep);
        const VorFace& face = meshes::faceOf(*brep, 1);
        face.getMaterial(material), face.getTexImage(texture);
        material->getPattern(pattern), pattern->getGroup(0, group);
        // Both passes edit and write the same part, so the second still has the angle 77 from the
        // first, and its expected text covers the angle and the scale.
        for (const bool changesTexture : {false, true}) {
            const float scale[] = {5, 6};
            // Both arms of a conditional must have the same type, hence the cast to void.
            changesTexture ? texture->setScale(scale) : void(group->setAngle(77));
            const std::string expected = describe::attribute(*material) + describe::attribute(*texture);
            const Ptr<VorPart> read = through(*part, X::VorTESS_AND_BREP);
            std::string found;
            // Only face 1 has been given a material, so the meshes of the other faces leave found
            // as it is. If no mesh has one, found stays empty and the comparison fails.
            for (int i = 0; i < read->numPolyShapes(0); ++i) {
                VorShape* mesh = nullptr;
                read->getPolyShape(mesh, 0, i);
                mesh->getMaterial(material), mesh->getTexImage(texture);
                if (material) found = describe::attribute(*material) + describe::attribute(*texture);
            }
            EXPECT_EQ(found, expected);
            // The loop has left both pointers on objects of read, which goes at the end of this
            // pass. The next pass must edit and describe those of the face again.
            face.getMaterial(material), face.getTexImage(texture);
        }
    }
}

// The first export can't put it onto the old mesh, and makes no other.
TEST_F(Looks, ATextureOutlastsAMeshWithoutAPlaceForIt) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        importer->setLateLoadOption(late);
        Ptr<VorPart> part = F::createPart("block", 1);
        const content::DrilledBlock block;
        part->setBrep(block.brep());
        part = through(*part, X::VorTESS_AND_BREP);
        VorBrep* brep = nullptr;
        part->getBrep(brep);
        // The meshes of this part were made before the face had a texture, so for now it stands on
        // the brep alone.
        meshes::faceOf(*brep, 3).setTexImage(models::texture());
        exporter->setExportOption(X::VorBREP_ONLY);
        ASSERT_TRUE(write(part));
        // The first pass reads the file without meshes, the second the one that the first has
        // written with them.
        for (int trip = 0; trip < 2; ++trip) {
            part = static_cast<VorPart*>(read("out/block.jt").get());
            // Three bare faces give ";;;", face 3 gives " textured;", and faces 4 to 6 give the
            // last three semicolons.
            EXPECT_EQ(looksOf(*part), ";;; textured;;;;");
            exporter->setExportOption(X::VorTESS_AND_BREP);
            ASSERT_TRUE(write(part));
        }
    }
}

TEST_F(Looks, AFaceThatNoMeshShowsKeepsItsOwn) {
    for (const auto meshes : {I::VorBREP_ELSE_TESS, I::VorBREP_AND_TESS}) {
        importer->setBrepLoadOption(meshes);
        Ptr<VorPart> part = F::createPart("block", 1);
        part->setUnits(VorMILLIMETERS);
        const content::DrilledBlock block;
        // The reds go from 0 to 0.75 in steps of 1/8, which a float holds exactly, so no two faces
        // look the same.
        for (int i = 0; i < 7; ++i)
            block.faces[i]->setMaterial(models::material(float(i) / 8, VorAttrib::VorSHARED));
        // Without a surface there is nothing to mesh, so the 0.375 of face 3 can't be recovered
        // from a mesh.
        block.faces[3]->setSurface(nullptr);
        part->setBrep(block.brep());
        const std::string before = looksOf(*part);
        for (int trip = 0; trip < 3; ++trip) {
            ASSERT_TRUE(write(part));
            part = static_cast<VorPart*>(read("out/block.jt").get());
            EXPECT_EQ(looksOf(*part), before);
        }
    }
}

// A mesh joins faces whose colours are nearly the same.
TEST_F(Looks, OfFacesAndWiresKeepWhatTheirMeshesDontTellApart) {
    // Neighbours differ by just 0.001 in red but by 0.125 in reflectivity: face 6 gets 0.506 and
    // 0.75. Were looks taken from a joined mesh, several faces would come back with the same pair.
    const auto made = [](int i) {
        const auto material = models::material(0.5f + float(i) / 1000, VorAttrib::VorSHARED);
        material->setReflectivity(float(i) / 8, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
        return material;
    };
    for (const auto brepsAndMeshes : {I::VorBREP_ELSE_TESS, I::VorBREP_AND_TESS}) {
        importer->setBrepLoadOption(brepsAndMeshes);
        Ptr<VorPart> part = F::createPart("block", 1);
        const content::DrilledBlock block;
        const Ptr<VorBrep> brep = block.brep();
        content::addWires(*brep);
        for (int i = 0; i < 7; ++i) block.faces[i]->setMaterial(made(i));
        VorWire* wire = nullptr;
        for (int i = 0; brep->getChild(wire, i); ++i) wire->setMaterial(made(i));
        part->setBrep(brep);
        const std::string before = looksOf(*part);
        for (int trip = 0; trip < 3; ++trip) {
            part = through(*part, X::VorTESS_AND_BREP);
            EXPECT_EQ(looksOf(*part), before);
            VorBrep* read = nullptr;
            VorMaterial* material = nullptr;
            float reflectivity = 0;
            VorAttrib::VorFieldInheritanceType inheritance{};
            part->getBrep(read);
            meshes::faceOf(*read, 6).getMaterial(material);
            // Read from the material itself, so this doesn't lean on what the description
            // includes. 6 / 8 is exact in a float, which allows the plain ==.
            EXPECT_TRUE(material->getReflectivity(reflectivity, inheritance) && reflectivity == 0.75f);
        }
    }
}

// WithKernel is the first base, so it is constructed before the exporter and importer of Looks and
// destroyed after them.
class XTLooks : WithKernel, public Looks {
  protected:
    XTLooks() { importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON); }

    static std::vector<VorXTFace*> facesOf(VorPart& part) {
        VorXTBody* body = nullptr;
        part.getBody(0, body, Checked());
        return xt::facesOf(body);
    }
    // Hides the function of the same name in Looks. Each face gives its XT colour, a slash and the
    // diffuse colour of its material, and what is absent leaves its side empty. A face with
    // neither is "/;".
    static std::string looksOf(VorPart& part) {
        std::string out;
        for (const VorXTFace* face : facesOf(part)) {
            VorXTMaterial* colour = nullptr;
            VorMaterial* material = nullptr;
            float *own = nullptr, *diffuse = nullptr;
            face->getXTMaterial(colour, Checked());
            face->getMaterial(material, Checked());
            if (colour) colour->getColor(own);
            if (material) material->getDiffuseColor(diffuse);
            out += describe::numbers(own, 4) + "/" + describe::numbers(diffuse, 4) + ";";
        }
        return out;
    }
    /// The reds of the meshes, with their areas
    std::map<float, double> shown(VorPart& part) {
        // The usual importer may load no meshes, or both kinds, so a fresh one reads the file for
        // this call and the usual one is put back with its options. The part lends only its name:
        // what counts is the file last written under it.
        const VorEntityPtr<VorCADImporter> usual = std::exchange(importer, F::createCADImporter());
        importer->setBrepLoadOption(I::VorTESS_ONLY);
        const Ptr<VorHierarchy> meshes = read("out/" + describe::text(part.name()) + ".jt");
        importer = usual;
        // The local variable doesn't get in the way here, since a name before :: is looked up
        // among namespaces and types only. The map is returned by value and outlives the model.
        return meshes::Solid(static_cast<VorPart&>(*meshes), 0).areas;
    }
};

TEST_F(XTLooks, AFaceKeepsItsMaterialBesideItsColour) {
    // Whichever of the two the meshes are coloured by, the face must keep both.
    for (const int prefersColour : {0, 1})
        for (const auto content : {X::VorTESS_AND_BREP, X::VorBREP_ONLY}) {
            SCOPED_TRACE(testing::Message() << prefersColour << " " << content);
            VorEnvironment::setOption(VorEnvironment::VorXT_BREP_TESS_PREFER_XT_COLOR, prefersColour);
            Ptr<VorPart> part = F::createPart("pin", 1);
            content::addXT(*part);
            facesOf(*part)[0]->setMaterial(models::material(0.125f, VorAttrib::VorSHARED), Checked());
            const std::string before = looksOf(*part);
            // Face 0 has its own red beside the material just set, face 1 has neither, and face 2
            // has a material only.
            EXPECT_EQ(before, "1 0 0 0.5/0.125 0.5 0.25 1;/;/0.75 0.5 0.25 1;");
            for (int trip = 0; trip < 3; ++trip) {
                part = through(*part, content);
                EXPECT_EQ(looksOf(*part), before);
            }
        }
}

// Faces 1 and 2 get reds of 0.501 and 0.502, too close for a mesh to keep apart. The comparison
// stands before the trip, so its first pass checks the part as built and the others what a trip
// has brought.
TEST_F(XTLooks, AFaceKeepsWhatItsMeshDoesntTellApart) {
    Ptr<VorPart> part = F::createPart("pin", 1);
    content::addXT(*part);
    facesOf(*part)[0]->setXTMaterial(nullptr, Checked());
    for (const int i : {1, 2})
        facesOf(*part)[i]->setMaterial(models::material(0.5f + float(i) / 1000, VorAttrib::VorSHARED),
                                       Checked());
    for (int trip = 0; trip < 3; ++trip) {
        EXPECT_EQ(looksOf(*part), "/;/0.501 0.5 0.25 1;/0.502 0.5 0.25 1;");
        part = through(*part, X::VorTESS_AND_BREP);
    }
}

TEST_F(XTLooks, AMeshFollowsTheColourThatAFaceGetsLater) {
    for (const int prefersColour : {0, 1}) {
        VorEnvironment::setOption(VorEnvironment::VorXT_BREP_TESS_PREFER_XT_COLOR, prefersColour);
        // The colour changes in two ways: inside the object that the face already has, or by
        // giving the face another object.
        for (const bool changesObject : {false, true}) {
            Ptr<VorPart> part = F::createPart("pin", 1);
            content::addXT(*part);
            part = through(*part, X::VorTESS_AND_BREP);
            VorXTMaterial* colour = nullptr;
            const float blue[] = {0.25f, 0, 1, 1};
            facesOf(*part)[0]->getXTMaterial(colour, Checked());
            if (changesObject)
                colour->setColor(blue);
            else
                facesOf(*part)[0]->setXTMaterial(xt::color(0.25f, 0, 1), Checked());
            part = through(*part, X::VorTESS_AND_BREP);
            EXPECT_TRUE(shown(*part).contains(0.25f));
            // Face 0 was red, with 1 in its first place, when the first trip made the meshes. A 1
            // found now would come from a mesh that wasn't made or painted again.
            EXPECT_FALSE(shown(*part).contains(1));
        }
    }
}

TEST_F(XTLooks, AMeshKeepsThePaintThatItGetsItself) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    Ptr<VorPart> part = F::createPart("pin", 1);
    content::addXT(*part);
    part = through(*part, X::VorTESS_AND_BREP);
    VorShape* mesh = nullptr;
    // Paints the meshes and leaves the faces alone, so face 0 still has its red of 1. The trips
    // must not put that colour back over the paint.
    for (int i = 0; i < part->numPolyShapes(0) && part->getPolyShape(mesh, 0, i); ++i)
        mesh->setMaterial(models::material(0.125f, VorAttrib::VorSHARED));
    for (int trip = 0; trip < 3; ++trip) {
        part = through(*part, X::VorTESS_AND_BREP);
        EXPECT_TRUE(shown(*part).contains(0.125f));
        EXPECT_FALSE(shown(*part).contains(1)) << trip;
    }
}

TEST_F(XTLooks, AreNotThoseOfAHostsOwnShapes) {
    Ptr<VorPart> part = F::createPart("cube", 1);
    part->setUnits(VorMILLIMETERS);
    xt::F::setUnits(VorMILLIMETERS, Checked());
    part->addBody(xt::prism(), Checked());
    // A shape of the host's own beside the body, in a colour that no face of the body has.
    const auto red = models::square(9);
    red->setMaterial(models::material(1, VorAttrib::VorSHARED));
    part->addPolyShape(red, 0);
    for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
        importer->setLateLoadOption(late);
        part = through(*part, X::VorTESS_AND_BREP);
        // Six bare faces: the red of the square has gone to none of them.
        EXPECT_EQ(looksOf(*part), "/;/;/;/;/;/;");
        // The square has sides of 9, so 81 of red. Were there no red at all, the [] would add a 0
        // and the check would fail.
        EXPECT_NEAR(shown(*part)[1], 81, 1e-3);
    }
}

TEST_F(XTLooks, ATextureOutlastsAMeshWithoutAPlaceForIt) {
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    Ptr<VorPart> part = F::createPart("pin", 1);
    content::addXT(*part);
    part = through(*part, X::VorTESS_AND_BREP);
    facesOf(*part)[1]->setTexImage(models::texture(), Checked());
    exporter->setExportOption(X::VorBREP_ONLY);
    ASSERT_TRUE(write(part));
    for (int trip = 0; trip < 2; ++trip) {
        part = static_cast<VorPart*>(read("out/pin.jt").get());
        // Counted and not just looked for, since a trip that added the texture once more would
        // give 2.
        EXPECT_EQ(facesOf(*part)[1]->numAttribs(VorEntity::VorTEXIMAGE), 1);
        exporter->setExportOption(X::VorTESS_AND_BREP);
        ASSERT_TRUE(write(part));
    }
}

TEST_F(XTLooks, PassOnWithBodiesThatNoKernelReads) {
    Ptr<VorPart> part = F::createPart("pin", 1);
    content::addXT(*part);
    part = through(*part, X::VorBREP_ONLY);
    const std::string before = looksOf(*part);
    // Part, exporter and importer have to go before fini takes down the toolkit that they belong
    // to.
    part.reset();
    exporter.reset(), importer.reset();
    // Called twice here and below, to match the two calls of init that follow each time.
    F::fini(), F::fini();
    F::init(F::VorMARBEL_OFF), F::init();
    exporter = F::createCADExporter(), importer = F::createCADImporter();
    // The new exporter knows nothing of the fixture's options, so the file would not surely be a
    // single one without this.
    exporter->setExportOption(X::VorMONOLITHIC);
    // Reads and rewrites the same file with the kernel off. The model is a temporary, which lasts
    // until the end of this statement and so through the whole trip.
    through(static_cast<VorPart&>(*read("out/pin.jt")), X::VorTESS_AND_BREP);
    exporter.reset(), importer.reset();
    F::fini(), F::fini();
    F::init(F::VorMARBEL_ON), F::init();
    exporter = F::createCADExporter(), importer = F::createCADImporter();
    // Needed again on the new importer, as the faces compared next are those of the XT body.
    importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
    EXPECT_EQ(looksOf(static_cast<VorPart&>(*read("out/pin.jt"))), before);
}

} // namespace
