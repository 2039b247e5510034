/*
 * Checks which triangles each level of detail holds after a part with meshes, precise geometry or
 * both has gone through export and import. A test builds or reads a part, changes it, writes it
 * and reads it back through all(), which loads the geometry and the triangles of all levels at
 * once. The two kinds of mesh are told apart by position alone: the host's grids lie at z = 99,
 * other meshes are looked for near z = 0 around a chosen x. Exporter and importer are shared
 * members, and their options last until asUsual() replaces both.
 */
#include "Models.h"
#include "XTRoad.h"
#include "content/Brep.h"

#include <gmock/gmock.h>

// Whose a mesh is, and what each level of detail shows, in a host's everyday work.

namespace {

// What give() adds beside the units. Trace messages show the value as a number, so 1 there means
// brep.
enum Form { bare, brep, bodies };

using Counts = std::vector<int>;

class MeshesBesideGeometry : public XTRoad {
  protected:
    MeshesBesideGeometry() { asUsual(); }
    // Both are made anew, so that no option of an earlier round, such as setNumLOD(2), reaches the
    // next. Loops that set exporter options call this in each round.
    void asUsual() {
        exporter = VorEntityFactory::createCADExporter();
        exporter->setExportOption(X::VorMONOLITHIC);
        importer = VorEntityFactory::createCADImporter();
    }

    // x moves the geometry aside, so that a part can get some beside a mesh it has: meshOf(part,
    // 0) looks from -10 to 10 and meshOf(part, 100) from 90 to 110.
    static void give(VorPart& part, Form form, double x = 0) {
        part.setUnits(VorMILLIMETERS);
        if (form == brep) part.setBrep(content::DrilledBlock({x, 0, 0}).brep());
        if (form != bodies) return;
        xt::F::setUnits(VorMILLIMETERS, xt::Checked());
        part.addBody(xt::solid({xt::cylinderFaces(1, 2, x + 1)}), xt::Checked());
    }
    /// 2 n^2 triangles of the host's own, high above all precise geometry
    static VorEntityPtr<VorTriStripSet> grid(int n) {
        const VorEntityPtr<VorTriStripSet> set =
            VorEntityFactory::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE);
        // The grid is 20 wide for each n, so levels differ in density and not in extent. A strip
        // of four points gives two triangles: n = 20 makes 800, 8 makes 128 and 3 makes 18.
        const float step = 20.f / float(n);
        for (int i = 0; i < n * n; ++i) {
            const float x = float(i % n) * step, y = float(i / n) * step;
            float points[] = {x, y, 99, x + step, y, 99, x, y + step, 99, x + step, y + step, 99};
            set->addPrim(points, 4);
        }
        return set;
    }

    /// All that a file has, level by level
    VorEntityPtr<VorHierarchy> all(const std::string& file) {
        // read() goes through the importer member, so a fresh one stands in during the call. The
        // test's own, with its options, is back before the return.
        const VorEntityPtr<VorCADImporter> usual =
            std::exchange(importer, VorEntityFactory::createCADImporter());
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        VorEntityPtr<VorHierarchy> root = read(file);
        importer = usual;
        return root;
    }
    /// The triangles of each level of which the first corner lies in the box
    static Counts triangles(VorPart& part, float fromX, float toX, float fromZ, float toZ) {
        Counts counts;
        // A level without a hit still gets its entry, a 0, so the result is as long as the part
        // has levels.
        for (int level = 0; level < part.numPolyLODs(); ++level) {
            counts.push_back(0);
            std::vector<Jt::SharedPtr<JtShape>> shapes;
            _VorPart::cast(&part)->collectLODShapeNodes(level, shapes);
            for (const auto& shape : shapes)
                shape->forEachTriangle([&](const JtVec3f* p, const JtVec3f*) {
                    counts.back() += p[0][0] >= fromX && p[0][0] <= toX && p[0][2] >= fromZ && p[0][2] <= toZ;
                });
        }
        return counts;
    }
    static Counts ownTriangles(VorPart& part) { return triangles(part, -10, 1000, 50, 1000); }
    static Counts meshOf(VorPart& part, float x) { return triangles(part, x - 10, x + 10, -10, 10); }
    /// How many levels have something in a colour
    static int levelsWith(VorPart& part, float red) {
        int count = 0;
        for (int level = 0; level < part.numPolyLODs(); ++level) {
            // A level counts once, however many of its shapes have the colour.
            bool isThere = false;
            for (int i = 0; i < part.numPolyShapes(level); ++i) {
                VorShape* shape = nullptr;
                VorMaterial* material = nullptr;
                float* color = nullptr;
                part.getPolyShape(shape, level, i);
                // The comparison with red is exact, which works for 0.125 because a float holds it
                // without rounding.
                if (shape->getMaterial(material) && material && material->getDiffuseColor(color))
                    isThere |= color[0] == red;
                VorEntityFactory::deleteMemory(color);
            }
            count += isThere;
        }
        return count;
    }
    static VorFace& faceOf(VorPart& part) {
        VorBrep* brep = nullptr;
        VorRegion* region = nullptr;
        VorShell* shell = nullptr;
        VorFace* face = nullptr;
        // The commas run the calls from left to right, and each fills the pointer that the next
        // one uses. The part must have a B-rep.
        part.getBrep(brep), brep->getChild(region, 0), region->getChild(shell, 0), shell->getChild(face, 0);
        return *face;
    }
};

// Three is what these tests expect of an export without setNumLOD().
const auto everyLevel = testing::AllOf(testing::SizeIs(3), testing::Each(testing::Gt(0)));

TEST_F(MeshesBesideGeometry, AreTheHostsWhenTheyCameAlone) {
    for (const Form form : {brep, bodies}) {
        SCOPED_TRACE(form);
        asUsual();
        const auto first = VorEntityFactory::createPart("first", 1),
                   second = VorEntityFactory::createPart("second", 2);
        const auto delivery = models::assembly("delivery", {first, second});
        for (VorPart* part : {first, second}) give(*part, form);
        // The file gets only triangles, so the parts read from it have meshes without the geometry
        // these came from.
        exporter->setExportOption(X::VorTESS_ONLY);
        ASSERT_TRUE(write(delivery));

        // This also takes VorTESS_ONLY back, so that the next file can hold the geometry given to
        // the parts.
        asUsual();
        const auto got = read("out/delivery.jt");
        for (int i : {0, 1}) give(partOf(got, i), form, 100);
        ASSERT_TRUE(write(got));
        // One fault is expected in all, not one for each of the two parts.
        EXPECT_EQ(codes, Codes{VorFault::VorJtBREP_TESSELLATION_FAULT}) << messages;
        const auto back = all("out/delivery.jt");
        // At 0 lies the mesh that the part came with, at 100 that of its new geometry.
        for (int i : {0, 1})
            for (const float x : {0.f, 100.f}) EXPECT_THAT(meshOf(partOf(back, i), x), everyLevel) << x;
        ASSERT_TRUE(write(read("out/delivery.jt")));
        EXPECT_EQ(codes, Codes());
        EXPECT_THAT(meshOf(partOf(all("out/delivery.jt")), 0), everyLevel);
    }
}

TEST_F(MeshesBesideGeometry, StandInAllLevelsOfANewPart) {
    for (const Form form : {brep, bodies}) {
        SCOPED_TRACE(form);
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        give(*part, form);
        part->addPolyShape(grid(1), 0);
        ASSERT_TRUE(write(part));
        // Each round checks the file first and then saves it under its option, so an option's file
        // is looked at one round later. Only the repeated entry lets the file of VorBREP_ONLY be
        // checked.
        for (const auto option : {I::VorBREP_ELSE_TESS, I::VorBREP_ONLY, I::VorBREP_ONLY}) {
            const auto back = all("out/part.jt");
            EXPECT_EQ(ownTriangles(partOf(back)), Counts({2, 2, 2}));
            EXPECT_THAT(meshOf(partOf(back), 0), everyLevel);
            importer->setBrepLoadOption(option);
            ASSERT_TRUE(write(read("out/part.jt")));
        }
    }
}

TEST_F(MeshesBesideGeometry, KeepTheLevelsThatAreStillInTheFile) {
    const struct {
        const char* name;
        void (*edit)(VorPart& part);
        // Holds for jobs that name no numbers: 2 * 20 * 20, 2 * 8 * 8 and 2 * 3 * 3 triangles, as
        // first written.
        Counts levels = {800, 128, 18};
    } jobs[] = {
        {"nothing", [](VorPart&) {}},
        {"colour",
         [](VorPart& part) {
             VorShape* shape = nullptr;
             part.getPolyShape(shape, 0, 0);
             shape->setMaterial(content::paint(0.125f));
         }},
        {"two triangles", [](VorPart& part) { part.addPolyShape(grid(1), 0); }, {802, 130, 20}},
        {"B-rep", [](VorPart& part) { give(part, brep); }},
        {"body", [](VorPart& part) { give(part, bodies); }},
        {"another mesh",
         [](VorPart& part) {
             // With its mesh gone from level 0, the 128 and 18 triangles of the coarser levels
             // must go too. The new grid then stands in for all three.
             part.deletePolyShape(0, 0);
             part.addPolyShape(grid(3), 0);
         },
         {18, 18, 18}},
        {"a B-rep in its place",
         [](VorPart& part) {
             part.deletePolyShape(0, 0);
             give(part, brep);
         },
         {0, 0, 0}},
    };
    for (const Form before : {bare, brep, bodies})
        for (const int numLevels : {3, 2})
            for (const auto& [name, edit, levels] : jobs) {
                SCOPED_TRACE(testing::Message() << name << ", " << numLevels << " levels, " << before);
                asUsual();
                const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
                for (const int level : {0, 1, 2})
                    part->addPolyShape(grid(level == 0 ? 20 : level == 1 ? 8 : 3), level);
                give(*part, before);
                ASSERT_TRUE(write(part));

                const auto got = read("out/part.jt");
                edit(partOf(got));
                if (numLevels != 3) exporter->setNumLOD(numLevels);
                // The first save writes over the file that got was read from, so the second has to
                // manage with what the first one left there.
                for (int save = 0; save < 2; ++save) {
                    ASSERT_TRUE(write(got));
                    EXPECT_EQ(messages, "");
                    const auto back = all("out/part.jt");
                    // With two levels only the first two numbers count, such as {802, 130} for the
                    // added triangles.
                    EXPECT_EQ(ownTriangles(partOf(back)), Counts(levels.begin(), levels.begin() + numLevels));
                    if (std::string(name) == "colour") {
                        EXPECT_EQ(levelsWith(partOf(back), 0.125f), numLevels);
                    }
                }
            }
}

TEST_F(MeshesBesideGeometry, OfPreciseGeometryAreAsManyAsTheHostAsksFor) {
    for (const Form form : {brep, bodies}) {
        SCOPED_TRACE(form);
        asUsual();
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        give(*part, form);
        ASSERT_TRUE(write(part));
        const auto got = read("out/part.jt");
        exporter->setNumLOD(2);
        ASSERT_TRUE(write(got));
        EXPECT_EQ(messages, "");
        EXPECT_EQ(partOf(all("out/part.jt")).numPolyLODs(), 2);
    }
}

TEST_F(MeshesBesideGeometry, OfAPaintedFaceHaveItsColourInAllLevels) {
    for (const Form form : {brep, bodies}) {
        SCOPED_TRACE(form);
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        give(*part, form);
        ASSERT_TRUE(write(part));
        // Has to be set before read(), which is what uses it. It stays on in the second round;
        // all() has an importer of its own.
        importer->setXTBrepEditOption(I::VorXTBREP_FOR_EDIT_ON);
        const auto got = read("out/part.jt");
        if (form == brep) {
            faceOf(partOf(got)).setMaterial(content::paint(0.125f));
        } else {
            VorXTBody* body = nullptr;
            partOf(got).getBody(0, body, xt::Checked());
            xt::facesOf(body)[0]->setMaterial(content::paint(0.125f), xt::Checked());
        }
        ASSERT_TRUE(write(got));
        EXPECT_EQ(messages, "");
        EXPECT_EQ(levelsWith(partOf(all("out/part.jt")), 0.125f), 3);
    }
}

} // namespace
