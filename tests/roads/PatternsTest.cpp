/*
 * Puts crosshatch patterns on materials of nodes, shapes, solids, faces and wires and on PMI
 * sections, saves the part, reads it back and compares name and angle. Most tests go through
 * through(), which returns a newly read part, so pointers into the old one have to be fetched
 * again. Several tests also check a rule on names: what hangs on one node can't have two patterns
 * of one name with different lines, and a name is free again once its last user has let go of it.
 * Where a test makes two trips, the second one saves what the first one read.
 */
#include "Models.h"
#include "Road.h"
#include "content/AdvPrims.h"
#include "content/Brep.h"
#include "content/XT.h"

// Crosshatch patterns, wherever a material can stand and on sections that move.

namespace {

using F = VorEntityFactory;
using Pattern = VorEntityPtr<VorCrosshatchPattern>;

// One group with one dashed line, so patterns differ only in name and angle. Each call makes a new
// object: two calls with the same arguments give patterns that are alike but not the same.
Pattern pattern(const char* name, float angle) {
    const Pattern made = F::createCrosshatchPattern(name);
    VorCrosshatchGroup* group = nullptr;
    VorCrosshatchLineSegment dash{1, 0.1f};
    made->addGroup(group);
    group->addLine(1, &dash, 0.3f);
    group->setAngle(angle);
    return made;
}

// Name and angle as one text, such as "steel 45". A null pattern, or one without a name, group or
// angle, gives "none".
std::string hatchOf(VorCrosshatchPattern* pattern) {
    VorString name;
    VorCrosshatchGroup* group = nullptr;
    float angle = 0;
    if (!pattern || !pattern->getName(name) || !pattern->getGroup(0, group) || !group->getAngle(angle))
        return "none";
    // The cast cuts off fractions, so the tests use whole degrees.
    return describe::text(name) + " " + std::to_string(int(angle));
}
// A null material and one without a pattern both end up as "none".
std::string hatchOf(VorMaterial* material) {
    VorCrosshatchPattern* pattern = nullptr;
    if (material) material->getPattern(pattern);
    return hatchOf(pattern);
}

class Patterns : public RoadTest {
  protected:
    // One file for each part, which through() then finds under the part's name.
    Patterns() { exporter->setExportOption(X::VorMONOLITHIC); }

    static VorEntityPtr<VorMaterial> hatched(float red, const Pattern& pattern) {
        const auto material = models::material(red, VorAttrib::VorINHERITED);
        EXPECT_TRUE(material->setPattern(pattern));
        return material;
    }
    // Saves the part and reads it back. The export must have nothing to say, so a pattern that is
    // dropped with a message fails here already. The file is looked up by the part's name, and the
    // part read must be the root.
    VorEntityPtr<VorPart> through(VorPart& part) {
        part.setUnits(VorMILLIMETERS);
        EXPECT_TRUE(write(&part));
        EXPECT_EQ(messages, "");
        const VorEntityPtr<VorHierarchy> root = read("out/" + describe::text(part.name()) + ".jt");
        // The returned pointer takes hold of the part before root lets go of it.
        return static_cast<VorPart*>(root.get());
    }
    static VorPMISection& section(VorPart& part) {
        auto* made = static_cast<VorPMISection*>(F::createPMI(VorEntity::VorPMISECTION, &part));
        return *made;
    }
    // Throws when there is no such section, which ends the test with a failure instead of a null
    // dereference. The index counts sections only.
    static VorPMISection& sectionOf(VorPart& part, int index = 0) {
        VorPMIEntity* found = nullptr;
        part.getPMI(index, found, VorEntity::VorPMISECTION);
        if (!found) throw std::runtime_error("no section");
        return static_cast<VorPMISection&>(*found);
    }
    // This name hides the two functions outside the class, so the tests have to write ::hatchOf
    // for patterns and materials.
    static std::string hatchOf(const VorPMISection& section) {
        VorSectionCrosshatchMethod method{};
        VorCrosshatchPattern* pattern = nullptr;
        section.getCrosshatchMethod(method, pattern);
        return ::hatchOf(pattern);
    }
};

TEST_F(Patterns, SharedByAShapeAndASectionStayOne) {
    // Tried with late loading off and on, as shapes and sections may then be read at different
    // moments and still have to meet in one pattern.
    for (const bool late : {false, true}) {
        importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
        VorEntityPtr<VorPart> part = models::part("plate");
        const Pattern steel = pattern("steel", 45);
        VorShape* shape = nullptr;
        part->getPolyShape(shape, 0, 0);
        shape->setMaterial(hatched(1, steel));
        EXPECT_TRUE(section(*part).setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, steel, Visible));
        part = through(*part);
        part->getPolyShape(shape, 0, 0);
        VorMaterial* material = nullptr;
        VorCrosshatchPattern *ofShape = nullptr, *ofSection = nullptr;
        VorSectionCrosshatchMethod method{};
        ASSERT_TRUE(shape->getMaterial(material) && material->getPattern(ofShape));
        EXPECT_TRUE(sectionOf(*part).getCrosshatchMethod(method, ofSection));
        // Compares the objects, not their looks: two patterns that are merely alike would fail.
        EXPECT_TRUE(ofShape && ofShape == ofSection);
    }
}

// The shapes have one colour and patterns of one name, so that only the lines tell them apart.
TEST_F(Patterns, ComeBackWithTheMaterialsOfShapesAndSolids) {
    VorEntityPtr<VorPart> part = models::part("plate");
    part->addPolyShape(models::square(2), 0);
    part->addPolyShape(models::square(3), 0);
    const Pattern steel = pattern("steel", 45), other = pattern("steel", 30);
    const auto both = hatched(1, steel); // on the node too
    part->setMaterial(both);
    // The first shape shares its material with the node, the second has the other pattern, and the
    // third stays without a material.
    for (int i = 0; i < 2; ++i) {
        VorShape* shape = nullptr;
        part->getPolyShape(shape, 0, i);
        shape->setMaterial(i ? hatched(1, other) : both);
    }
    const VorEntityPtr<VorBoxSet> boxes = F::createBoxSet();
    float origin[] = {1, 2, 3}, edges[] = {1, 0, 0, 0, 2, 0, 0, 0, 3};
    boxes->addSet(origin, 3, edges, 9, nullptr, 0);
    boxes->setMaterial(hatched(1, pattern("brass", 60)));
    part->addPrimShape(boxes, 0);

    // The part goes round twice: first made in memory and read at once, then saved from that and
    // read late.
    for (const bool late : {false, true}) {
        importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
        part = through(*part);
        // A multiset, so that the order of the shapes doesn't matter but their number does.
        std::multiset<std::string> found;
        VorMaterial* material = nullptr;
        for (int i = 0; i < part->numPolyShapes(0); ++i) {
            VorShape* shape = nullptr;
            part->getPolyShape(shape, 0, i);
            // Cleared for each shape, or one without a material could show that of the shape
            // before.
            material = nullptr;
            shape->getMaterial(material);
            found.insert(::hatchOf(material));
        }
        EXPECT_EQ(found, (std::multiset<std::string>{"none", "steel 30", "steel 45"}));
        VorPrim* prim = nullptr;
        part->getPrimShape(prim, 0, 0);
        prim->getMaterial(material);
        EXPECT_EQ(::hatchOf(material), "brass 60");
        part->getMaterial(material);
        EXPECT_EQ(::hatchOf(material), "steel 45");
    }
}

TEST_F(Patterns, ComeBackWithTheMaterialsOfFacesAndWires) {
    const content::DrilledBlock block;
    VorEntityPtr<VorPart> part = F::createPart("block", 1);
    const VorEntityPtr<VorBrep> brep = block.brep();
    const Pattern patterns[] = {pattern("steel", 45), pattern("steel", 30)};
    // The two patterns alternate: faces 0, 2, 4 and 6 get 45 degrees, faces 1, 3 and 5 get 30. A
    // shift by one face would be noticed.
    for (int i = 0; i < 7; ++i) block.faces[i]->setMaterial(hatched(1, patterns[i % 2]));
    // Wires hang on the brep itself, beside the region that holds the faces, and so are read back
    // from there.
    for (int i = 0; i < 2; ++i) {
        VorWire* wire = F::createWire(i);
        wire->setCurve(content::line({0, 9.0 + i, 0}, {5, 9.0 + i, 0}));
        wire->setMaterial(hatched(0.5f, patterns[i]));
        brep->addChild(wire);
    }
    part->setBrep(brep);
    // The fixture's options are kept, and this one is added so that the brep is written too.
    exporter->setExportOption(X::VorTESS_AND_BREP);
    for (const bool late : {false, true}) {
        importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
        part = through(*part);
        VorBrep* read = nullptr;
        part->getBrep(read);
        VorRegion* region = nullptr;
        VorShell* shell = nullptr;
        read->getChild(region, 0);
        region->getChild(shell, 0);
        // Faces and wires are compared by index, so their order must survive as well.
        for (int i = 0; i < 7; ++i) {
            VorFace* face = nullptr;
            VorMaterial* material = nullptr;
            shell->getChild(face, i);
            face->getMaterial(material);
            EXPECT_EQ(::hatchOf(material), ::hatchOf(patterns[i % 2])) << i;
        }
        for (int i = 0; i < 2; ++i) {
            VorWire* wire = nullptr;
            VorMaterial* material = nullptr;
            read->getChild(wire, i);
            wire->getMaterial(material);
            EXPECT_EQ(::hatchOf(material), ::hatchOf(patterns[i])) << i;
        }
    }
}

TEST_F(Patterns, ComeBackWithTheMaterialsOfAdvancedPrimitivesAndOfTheLightForm) {
    VorEntityPtr<VorPart> part = F::createPart("part", 1);
    VorAdvPrimSet* set = F::createAdvPrimSet();
    VorAdvPrimHandle handle = 0;
    set->addPrimitive(content::advPrims::everyKind()[0], handle);
    // The handle that addPrimitive gave ties the material to that one primitive.
    set->addAttrib(handle, hatched(1, pattern("steel", 45)));
    part->setAdvPrim(set);
    const VorEntityPtr<VorPart> light = F::createPart("light", 1);
    const content::DrilledBlock block;
    light->setBrep(block.brep());
    // The faces need their materials before generateULP, which makes the light form from the brep.
    for (VorFace* face : block.faces) face->setMaterial(hatched(1, pattern("steel", 30)));
    ASSERT_TRUE(light->generateULP(.001f));
    // With the brep gone, the pattern found at the end can only have come from the light form.
    light->setBrep(nullptr);

    for (int trip = 0; trip < 2; ++trip) {
        part = through(*part);
        ASSERT_TRUE(part->getAdvPrim(set));
        VorEntityPtr<VorAttrib> attrib;
        ASSERT_TRUE(set->getAttrib(0, attrib));
        EXPECT_EQ(::hatchOf(static_cast<VorMaterial*>(attrib.get())), "steel 45");
    }
    // Two trips in a row, so the light form is also saved from a part that was read.
    const VorEntityPtr<VorPart> read = through(*through(*light));
    VorEntityList* made = nullptr;
    const VorEntityPtr<VorTessParams> params = F::createTessParams(20, 0, 0, 0, 0, 0, 0, 0, "");
    ASSERT_TRUE(read->tessellateULP(params, made));
    const VorEntityPtr<VorEntityList> shapes = made;
    // Each face had its own material and pattern, but all alike, and they come back as one shape.
    ASSERT_EQ(shapes->length(), 1);
    VorMaterial* material = nullptr;
    static_cast<VorShape*>((*shapes)[0])->getMaterial(material);
    EXPECT_EQ(::hatchOf(material), "steel 30");
}

TEST_F(Patterns, OfAMaterialFromAFileFitOnTheirNodeOnceMore) {
    VorEntityPtr<VorPart> part = models::part("plate");
    const Pattern steel = pattern("steel", 45);
    VorShape* shape = nullptr;
    part->getPolyShape(shape, 0, 0);
    shape->setMaterial(hatched(1, steel));
    // Shape and section share one pattern here, and so they do after the trip.
    ASSERT_TRUE(section(*part).setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, steel, Visible));
    part = through(*part);
    part->getPolyShape(shape, 0, 0);
    VorMaterial* material = nullptr;
    shape->getMaterial(material);
    EXPECT_TRUE(part->addAttrib(material)); // they were one pattern
    // This one has the same name and the same angle, and yet the node refuses it: it is a new
    // object, while the material above brought the one that the section uses.
    EXPECT_FALSE(part->addAttrib(hatched(1, pattern("steel", 45))));
}

TEST_F(Patterns, OfOneNameOnANodeAreOne) {
    VorEntityPtr<VorPart> part = models::part("plate");
    const Pattern steel = pattern("steel", 45);
    // Two materials that differ in colour but share the pattern object.
    for (const float red : {0.f, 1.f}) ASSERT_TRUE(part->addAttrib(hatched(red, steel)));
    part = through(*part);
    VorMaterial* material = nullptr;
    VorCrosshatchPattern* read = nullptr;
    VorCrosshatchGroup* lines = nullptr;
    ASSERT_TRUE(part->getMaterial(material) && material->getPattern(read) && read->getGroup(0, lines));
    // Changes the lines through just one of the materials. If the file had given each its own
    // pattern, the other would still say 45 below.
    lines->setAngle(70);
    for (int trip = 0; trip < 2; ++trip) {
        part = through(*part);
        for (int i : {0, 1}) {
            VorAttrib* attrib = nullptr;
            ASSERT_TRUE(part->getAttrib(i, attrib, VorEntity::VorMATERIAL));
            EXPECT_EQ(::hatchOf(static_cast<VorMaterial*>(attrib)), "steel 70");
        }
    }
}

TEST_F(Patterns, ReachAllNodesOfTheirMaterial) {
    const VorEntityPtr<VorPart> parts[] = {models::part("first"), models::part("second")};
    // The material gets its pattern only after both parts have it, so the change has to reach
    // nodes that are already in use.
    const auto material = models::material(1, VorAttrib::VorSHARED);
    for (VorPart* part : parts) part->setMaterial(material);
    ASSERT_TRUE(material->setPattern(pattern("steel", 45)));
    for (VorPart* part : parts) {
        VorMaterial* read = nullptr;
        const VorEntityPtr<VorPart> back = through(*part);
        back->getMaterial(read);
        EXPECT_EQ(::hatchOf(read), "steel 45");
    }
}

TEST_F(Patterns, OfInstancesAreThoseOfTheirAssembly) {
    // The axle stands in the car twice, once as itself and once through an instance. The one
    // material goes on the axle, the other on the instance.
    const auto axle = models::assembly("axle", {models::part("wheel")});
    const auto car = models::assembly("car", {axle, models::placed(axle, 1, 0, 0)});
    auto* place = static_cast<VorInstance*>(car->child(1));
    const auto first = models::material(1, VorAttrib::VorINSTANCE),
               second = models::material(0, VorAttrib::VorINSTANCE);
    axle->addAttrib(first);
    place->addAttrib(second);
    EXPECT_TRUE(first->setPattern(pattern("steel", 45)));
    EXPECT_FALSE(second->setPattern(pattern("steel", 30))); // a file would give both the first
    // A pattern that is merely alike will do here, since both places then look the same.
    EXPECT_TRUE(second->setPattern(pattern("steel", 45)));
}

TEST_F(Patterns, ThatAreRefusedLeaveTheNodeItsMaterial) {
    const auto part = models::part("part");
    const auto first = hatched(1, pattern("steel", 45));
    ASSERT_TRUE(part->setMaterial(first));
    // Refused although the new material would take the place of the one that holds the name. The
    // node must keep the very same material.
    EXPECT_FALSE(part->setMaterial(hatched(0, pattern("steel", 30))));
    VorMaterial* material = nullptr;
    part->getMaterial(material);
    EXPECT_EQ(material, first);
    // Another name is accepted, and the old material is replaced rather than joined by a second.
    EXPECT_TRUE(part->setMaterial(hatched(0, pattern("brass", 30))));
    EXPECT_EQ(part->numAttribs(VorEntity::VorMATERIAL), 1);
}

TEST_F(Patterns, GiveTheirNameAwayWhenNothingUsesThemAnyMore) {
    // Makes a new pattern at each call, so acceptance rests on name and lines and not on a shared
    // object.
    const auto set = [](VorPMISection& section, VorSectionCrosshatchMethod method, float angle) {
        return section.setCrosshatchMethod(method, pattern("steel", angle), Visible);
    };
    for (const bool late : {false, true})
        for (const auto method : {SectionCrosshatchMethodBYPATTERN, SectionCrosshatchMethodBYMATERIAL}) {
            importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
            VorEntityPtr<VorPart> part = models::part("plate");
            section(*part), section(*part);
            // Only the second section is hatched. The first one tries for the same name below.
            EXPECT_TRUE(set(sectionOf(*part, 1), method, 45));
            part = through(*part);
            EXPECT_FALSE(part->setMaterial(hatched(1, pattern("steel", 30)))); // the section is still unread
            // While the second section has "steel 45", a "steel 30" is refused on its neighbour.
            // Once that one is unset, the same call succeeds.
            EXPECT_FALSE(set(sectionOf(*part), method, 30));
            EXPECT_TRUE(sectionOf(*part, 1).unsetCrosshatchMethod());
            EXPECT_TRUE(set(sectionOf(*part), method, 30));
            // Deleting the section frees the name again. The one behind it moves up to index 0 and
            // can then take "steel 60".
            part->deletePMI(&sectionOf(*part));
            EXPECT_TRUE(set(sectionOf(*part), method, 60));
            part = through(*part);
            EXPECT_EQ(hatchOf(sectionOf(*part)), "steel 60");
        }
}

TEST_F(Patterns, GiveTheirNameAwayWhenTheirSectionIsHatchedAnotherWay) {
    constexpr auto one = SectionCrosshatchMethodBYPATTERN, other = SectionCrosshatchMethodBYMATERIAL;
    for (const bool saved : {false, true})
        for (const auto& [before, now] : {std::pair(one, other), {other, one}}) {
            VorEntityPtr<VorPart> part = models::part("plate");
            section(*part), section(*part);
            EXPECT_TRUE(sectionOf(*part).setCrosshatchMethod(before, pattern("steel", 45), Visible));
            // "brass 30" takes the place of "steel 45", whose name must then be free, also when
            // the part has been through a file.
            EXPECT_TRUE(sectionOf(*part).setCrosshatchMethod(now, pattern("brass", 30), Visible));
            if (saved) part = through(*part);
            // "brass" is in use with 30 degrees and so is refused with 60, while "steel" is
            // accepted with new lines.
            EXPECT_FALSE(sectionOf(*part, 1).setCrosshatchMethod(now, pattern("brass", 60), Visible));
            EXPECT_TRUE(sectionOf(*part, 1).setCrosshatchMethod(now, pattern("steel", 60), Visible));
            part = through(*part);
            EXPECT_EQ(hatchOf(sectionOf(*part)), "brass 30");
            EXPECT_EQ(hatchOf(sectionOf(*part, 1)), "steel 60");
        }
}

// A section hatched by material can also have a default pattern. The test switches to another
// method and back and wants that default still there.
TEST_F(Patterns, ComeBackWhenTheirSectionIsHatchedAsBefore) {
    for (const bool saved : {false, true}) {
        VorEntityPtr<VorPart> part = models::part("plate");
        const auto hatch = [&](VorSectionCrosshatchMethod method, const char* name) {
            EXPECT_TRUE(sectionOf(*part).setCrosshatchMethod(method, pattern(name, 45), Visible));
        };
        section(*part), section(*part);
        hatch(SectionCrosshatchMethodBYMATERIAL, "steel");
        EXPECT_TRUE(sectionOf(*part).setCrosshatchDefaultMaterialPattern(pattern("glass", 30), Visible));
        hatch(SectionCrosshatchMethodBYPATTERN, "brass");
        // Two trips while the section is hatched by pattern, so the default has to last in the
        // file though the method in force is another.
        if (saved) part = through(*through(*part));
        hatch(SectionCrosshatchMethodBYMATERIAL, "zinc");
        // The default holds its name too: "glass" stands for 30 degrees, so the other section
        // can't have it with 60.
        EXPECT_FALSE(sectionOf(*part, 1).setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN,
                                                             pattern("glass", 60), Visible));
        part = through(*part);
        VorCrosshatchPattern* other = nullptr;
        EXPECT_TRUE(sectionOf(*part).getCrosshatchDefaultMaterialPattern(other));
        EXPECT_EQ(::hatchOf(other), "glass 30");
    }
}

TEST_F(Patterns, OfAnAssemblyGoToThePartThatStandsForIt) {
    // With this option the assembly of a single part comes back as a part, which then carries what
    // hung on both.
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    // Takes the place of the single-file format that the fixture has set.
    exporter->setExportOption(X::VorPER_PART);
    const auto wheel = models::part("wheel");
    ASSERT_TRUE(
        section(*wheel).setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN, pattern("brass", 30), Visible));
    const auto axle = models::assembly("axle", {wheel});
    axle->setMaterial(hatched(1, pattern("steel", 45)));
    // An assembly on the first trip, and on the second the part that was read in its stead.
    VorEntityPtr<VorHierarchy> root = axle.get();
    for (int trip = 0; trip < 2; ++trip) {
        ASSERT_TRUE(write(root));
        root = read("out/axle.jt");
        ASSERT_TRUE(root->isOfType(VorEntity::VorPART));
        VorMaterial* material = nullptr;
        root->getMaterial(material);
        EXPECT_EQ(::hatchOf(material), "steel 45");
        // The pattern of the wheel's section has to stay beside the one that came from the
        // assembly.
        EXPECT_EQ(hatchOf(sectionOf(static_cast<VorPart&>(*root))), "brass 30");
    }
}

// Moves a section with two patterns to other parts, with the source part made in memory or read,
// and still there or already released.
TEST_F(Patterns, GoAlongWithASectionThatMoves) {
    for (const bool fromFile : {false, true})
        for (const bool nodeIsGone : {false, true}) {
            SCOPED_TRACE(testing::Message() << fromFile << nodeIsGone);
            VorEntityPtr<VorPart> from = models::part("from"), to = models::part("to");
            // Held by a pointer of its own, so the section outlives the part when that is released
            // below.
            VorEntityPtr<VorPMISection> moving = &section(*from);
            const Pattern steel = pattern("steel", 45), glass = pattern("glass", 30);
            ASSERT_TRUE(moving->setCrosshatchMethod(SectionCrosshatchMethodBYMATERIAL, steel, Visible));
            ASSERT_TRUE(moving->setCrosshatchDefaultMaterialPattern(glass, Visible));
            if (fromFile) {
                from = through(*from);
                moving = &sectionOf(*from);
            }
            // One that is alike will do; a different one of that name would change the look.
            const VorEntityPtr<VorPart> taken = models::part("taken");
            ASSERT_TRUE(section(*taken).setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN,
                                                            pattern("steel", 60), Visible));
            ASSERT_TRUE(section(*to).setCrosshatchMethod(SectionCrosshatchMethodBYPATTERN,
                                                         pattern("steel", 45), Visible));
            // From here on the section must know its patterns without the node it came from.
            if (nodeIsGone) from.reset();
            EXPECT_EQ(hatchOf(*moving), "steel 45");
            // "taken" has "steel" with 60 degrees and refuses the section. "to" has it with 45, as
            // the section does, and accepts it.
            EXPECT_FALSE(taken->addPMI(moving));
            EXPECT_TRUE(to->addPMI(moving));
            // The first round looks at the section in memory, right after the move, and the second
            // at the one read back. Index 1 is the moved one, behind the section that "to" had
            // before.
            for (int trip = 0; trip < 2; ++trip) {
                VorCrosshatchPattern* other = nullptr;
                EXPECT_EQ(hatchOf(sectionOf(*to, 1)), "steel 45");
                EXPECT_TRUE(sectionOf(*to, 1).getCrosshatchDefaultMaterialPattern(other));
                EXPECT_EQ(::hatchOf(other), "glass 30");
                to = through(*to);
            }
        }
}

// Bases are constructed from left to right, so WithKernel is set up before the exporter options of
// Patterns, and it goes last.
struct XTPatterns : WithKernel, Patterns {};

TEST_F(XTPatterns, ComeBackWithTheMaterialsOfFaces) {
    importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
    VorEntityPtr<VorPart> part = F::createPart("pin", 1);
    const Pattern steel = pattern("steel", 45), other = pattern("steel", 30);
    const auto faces = xt::facesOf(content::addXT(*part));
    // Two neighbouring faces get patterns of one name and one colour, so only the angle tells
    // whether each has kept its own.
    for (int i : {1, 2}) faces[i]->setMaterial(hatched(1, i == 1 ? steel : other), xt::Checked());
    for (int trip = 0; trip < 2; ++trip) {
        part = through(*part);
        VorXTBody* body = nullptr;
        int error = 0;
        ASSERT_TRUE(part->getBody(0, body, error));
        for (int i : {1, 2}) {
            VorMaterial* material = nullptr;
            // The faces are fetched anew from the body that was read, and are expected at the same
            // indices.
            xt::facesOf(body)[i]->getMaterial(material, error);
            EXPECT_EQ(::hatchOf(material), i == 1 ? "steel 45" : "steel 30");
        }
    }
}

} // namespace
