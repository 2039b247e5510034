/*
 * Exercises the core objects beneath the public B-rep classes by converting public entities and
 * working on the result directly. The first tests write an object to lists of whole and real
 * numbers, damage those lists and read them back, to show that a bad list is either refused or
 * yields something usable. The later ones edit a harness, look at journal text, close a hole and
 * sew edges. Objects are built through the public side and then converted, so edits to a block
 * have to come before coreOf.
 */
#include "Meshes.h"

#include <Folder.h>
#include <Library.h>
#include <roads/content/Brep.h>

#include <quill/JtBrep/conversion/TrimmedBody.h>
#include <quill/JtBrep/geometry/StoredGeometry.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/brep/wires/Harness.h>
#include <quill/tarn/precise/JtBrepTessellator.h>
#include <quill/tarn/precise/JtWrep.h>
#include <quill/tarn/precise/UlpShape.h>

#include <limits>

// The core objects behind a B-rep, made in the way that is the shortest to write.

namespace {

using content::DrilledBlock;
using CoreBrep = LibraryTest;

// The conversion has to run first, since jtBrep() hands out what it made. The public brep is held
// only within this function, while the returned pointer keeps the core object for the caller.
Jt::SharedPtr<JtBrep> coreOf(const DrilledBlock& block) {
    const VorEntityPtr<VorBrep> brep = block.brep();
    quill::impl(*brep).convertToJtBrep(nullptr);
    return quill::impl(*brep).jtBrep();
}

// A tessellation that fails leaves the corners empty and so counts as 0 triangles. Damaged input
// can therefore be passed in without a check beforehand.
int trianglesOf(const Jt::SharedPtr<JtBrep>& brep) {
    JtBrepTessellator tessellator;
    tessellator.setBrep(brep);
    const auto set = Jt::make<JtTriStripSet>(0x4A);
    Jt::Array<unsigned> corners;
    if (tessellator.tessellate(JtBrepTessParams(1.5f, 0.1f), set.get()))
        set->topoMesh()->appendTriangles(0, set->topoMesh()->numPrims(), corners);
    return int(corners.size() / 3);
}

/// Each whole number in turn is a wrong one, and the lists end early. The reader refuses that as corrupt, or
/// what it made can be used.
template <class T, class Use> void expectSafeWhenDamaged(const T& original, Use&& use) {
    Jt::GeometryWriter writer;
    original.write(writer);
    // Only a StdException counts as a refusal and becomes null; another kind of exception escapes
    // and fails the test. The call to finish() stands inside the try, so an objection it raises
    // counts as a refusal too.
    const auto read = [&](const Jt::StoredNumbers& numbers) -> Jt::SharedPtr<T> {
        try {
            Jt::GeometryReader reader(numbers);
            const auto copy = Jt::make<T>();
            copy->read(reader);
            reader.finish();
            return copy;
        } catch (const Jt::StdException&) {
            return nullptr;
        }
    };
    // The undamaged numbers must come through byte for byte first. Without this, a reader that
    // refused everything would pass all the checks below.
    Jt::GeometryWriter again;
    read(writer.numbers)->write(again);
    EXPECT_EQ(again.numbers.toBytes(), writer.numbers.toBytes());

    for (std::size_t i = 0; i < writer.numbers.ints.size(); ++i) {
        Jt::StoredNumbers numbers = writer.numbers;
        // The position picks the damage: number 0 is raised by one, number 1 lowered by one,
        // number 2 becomes the largest signed value, and so on. The values are unsigned, so
        // lowering 0 gives 0xFFFFFFFF.
        const std::uint32_t wrong[] = {numbers.ints[i] + 1, numbers.ints[i] - 1, 0x7FFFFFFF};
        numbers.ints[i] = wrong[i % 3];
        if (const auto copy = read(numbers)) use(copy);
        // Cutting at i also drops the number just changed, so what remains is correct but too
        // short. That has to be refused at each length, including the empty list at i = 0.
        numbers.ints.resize(i);
        EXPECT_FALSE(read(numbers));
    }
    // A changed whole number may still make sense, but an infinite real must be refused wherever
    // it stands. Every seventh one is tried.
    for (std::size_t i = 0; i < writer.numbers.reals.size(); i += 7) {
        Jt::StoredNumbers numbers = writer.numbers;
        numbers.reals[i] = std::numeric_limits<double>::infinity();
        EXPECT_FALSE(read(numbers));
    }
}

TEST_F(CoreBrep, ReadsDamagedNumbersSafely) {
    const DrilledBlock block;
    // Each deletion moves the later faces down by one, so five deletions at index 1 take faces 1
    // to 5 and leave 0 and 6.
    for (int i = 0; i < 5; ++i) block.shell->deleteChild(1); // the bottom and the bore have one of everything
    const auto brep = coreOf(block);
    const Messages warnings;
    // The results are not compared with anything, as a damaged copy may differ in shape. It only
    // has to get through tessellation and the building of its topology.
    expectSafeWhenDamaged(*brep, [](const Jt::SharedPtr<JtBrep>& copy) {
        trianglesOf(copy);
        const VorEntityPtr<_VorBrep> expanded = new _VorBrep;
        expanded->setJtBrep({copy, {}});
        expanded->_ensureTopology();
    });

    Jt::UlpData light;
    light.brep = Jt::toUlpBrep(brep->trimmedBody());
    light.mesh = Jt::make<Jt::ParamMesh>(Jt::UlpMeshOption());
    expectSafeWhenDamaged(light, [](const Jt::SharedPtr<Jt::UlpData>& copy) {
        _VorULP ulp;
        ulp.setUlpBrep(copy->brep);
        Jt::SharedPtr<JtTriStripSet> set;
        quill::tessellateUlpPart(ulp, JtBrepTessParams(1.5f, 0.1f), set);
    });

    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("p", 1);
    const VorEntityPtr<VorWrep> wrep = content::harnesses();
    expectSafeWhenDamaged(*quill::impl(*wrep).convertToJtWrep(*part, nullptr),
                          [](const Jt::SharedPtr<JtWrep>& copy) { _VorWrep::fromJtWrep(*copy); });
}

// The last face index is one below the claimed count, so the two agree with each other and both
// fit in 32 bits. The reader has to notice that the claim is absurd and throw its own exception;
// running out of memory would be a different type and fail here.
TEST_F(CoreBrep, RefusesALightFormThatClaimsBillionsOfFaces) {
    _VorULP ulp;
    ASSERT_TRUE(ulp.fromJtBrep(coreOf(DrilledBlock()), 1, 0.01, true));
    ulp.ulpBrep()->numSourceFaces = 4'000'000'000;
    ulp.ulpBrep()->sourceFaces.back() = 3'999'999'999;
    Jt::GeometryWriter writer;
    Jt::as<Jt::UlpData>(ulp.ulpShape->ulpData().value())->write(writer);
    Jt::GeometryReader reader(writer.numbers);
    EXPECT_THROW(Jt::make<Jt::UlpData>()->read(reader), Jt::StdException);
}

TEST_F(CoreBrep, KeepsAHarnessSoundWhileItsPartsGo) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("p", 1);
    const VorEntityPtr<VorWrep> given = content::harnesses();
    const auto wrep = quill::impl(*given).convertToJtWrep(*part, nullptr);
    // These pointers are used across the removals that follow, so removing one part must not move
    // the others in memory.
    JtWrepHarness* const harness = &wrep->harnesses.front();
    JtWrepBundle *const first = wrep->bundle(harness, 0), *const second = wrep->bundle(harness, 1);
    JtWrepWire* const wire = &harness->wires.front();
    ASSERT_TRUE(wrep->removeNode(&wrep->nodes.front()));
    // A reference to the removed node becomes -1 and higher indices drop by one. The second bundle
    // ran from node 1 to node 2 and now runs from 0 to 1.
    EXPECT_EQ(std::tuple(first->startNode, second->startNode, second->endNode), std::tuple(-1, 0, 1));
    ASSERT_TRUE(wrep->removeBundleFromHarness(harness, first));
    // Bundle indices close up in the same way: what the wire now calls bundle 0 was bundle 1
    // before the removal.
    EXPECT_EQ(std::pair(wire->segments.front().bundleIndex, wire->segments.back().bundleIndex),
              std::pair(0, 1));
    EXPECT_TRUE(wrep->removeSegmentFromWire(wire, &wire->segments.front()));
    EXPECT_TRUE(wrep->removePoint(wrep->nodes.back().point.get()));
    EXPECT_TRUE(wrep->removeSpineCurve(second->spine.get()));
    expectSafeWhenDamaged(*wrep, [](const Jt::SharedPtr<JtWrep>& copy) { _VorWrep::fromJtWrep(*copy); });

    // The pointers to the wire, its segment and the second bundle are kept beyond the removal of
    // their owners. A request that names a part the wrep no longer holds has to return false.
    const JtWrepSegment* const last = &wire->segments.front();
    EXPECT_TRUE(wrep->removeWireFromHarness(harness, wire));
    EXPECT_FALSE(wrep->removeSegmentFromWire(wire, last));
    EXPECT_TRUE(wrep->removeHarnessFromWrep(harness));
    EXPECT_FALSE(wrep->removeBundleFromHarness(harness, second));
}

TEST(BrepJournal, NamesAnUnknownTypeAsAResultOnly) {
    using F = VorEntityFactory;
    const std::string text = journalOf([] {
        const VorEntityPtr<VorNURBSSurface> surface = F::createNURBSSurface(1, 1, 2, 2);
        const VorEntityPtr<VorUVCurve> curve = F::createUVCurve(1, 2);
        surface->setType(VorSurface::UNKNOWN), surface->type();
        curve->setType(VorCurve::UNKNOWN), curve->type();
    });
    // This shows that each text occurs somewhere in the journal, not which call wrote it.
    for (const char* expected : {"UNKNOWN (12)", "VorSurface::UNKNOWN", "UNKNOWN (9)", "VorCurve::UNKNOWN"})
        EXPECT_NE(text.find(expected), text.npos) << expected;
}

TEST_F(CoreBrep, ClosesSmallHolesWithTheirWalls) {
    // Three forms of the same block: as built, with a bore wall bounded by two separate rims
    // instead of one loop with a seam, and with edges that have no curve in space.
    const DrilledBlock plain, withoutSeam, drawnInPlanes;
    VorFace& bore = *withoutSeam.faces[6];
    VorEdge* rims[2];
    // Coedges 0 and 2 of the bore's loop are its rims. They go into new loops, in opposite
    // directions, before the old loop is deleted, so the edges are in use throughout.
    for (const int end : {0, 1}) meshes::coedgeOf(bore, 0, 2 * end).getEdge(rims[end]);
    for (const int end : {0, 1}) content::addCoedge(content::addLoop(bore), rims[end], end ? -1 : 1, nullptr);
    bore.deleteChild(0);
    for (VorFace* face : drawnInPlanes.faces)
        for (int l = 0; l < face->numChildren(); ++l)
            for (int c = 0; c < (l == 0 ? 4 : 1); ++c) {
                VorEdge* edge = nullptr;
                meshes::coedgeOf(*face, l, c).getEdge(edge);
                edge->setCurve(nullptr);
            }
    for (const DrilledBlock* block : {&plain, &withoutSeam, &drawnInPlanes})
        for (const auto& [fraction, closed] : {std::pair(0.1, false), {0.6, true}}) {
            const auto brep = coreOf(*block);
            JtBrepSimplifier simplifier;
            simplifier.setSolidHoleFraction(fraction);
            Jt::SharedPtr<JtBrep> simpler;
            ASSERT_TRUE(simplifier.apply(brep.get(), simpler));
            EXPECT_EQ(trianglesOf(simpler), closed ? 12 : trianglesOf(brep));
        }
}

TEST_F(CoreBrep, SewsEdgesThatLieTogether) {
    const DrilledBlock block;
    VorCoedge& rim = meshes::coedgeOf(*block.faces[1], 1, 0);
    VorEdge* own = VorEntityFactory::createEdge();
    // The top face gets a rim of its own at height 2.0005. The offset of 0.0005 lies between the
    // two sewing tolerances, so 0.0001 keeps the edges apart and 0.001 joins them.
    own->setCurve(content::filled(VorEntityFactory::createXYZCurve(2, 9), content::circleKnots,
                                  content::circle({2, 2, 2.0005}, {1, 0, 0}, {0, -1, 0}), 4));
    rim.setEdge(own);
    rim.setEdgeDirection(1);
    const auto brep = coreOf(block);
    const auto *top = brep->coedge(brep->loop(brep->face(1), 1), 0),
               *bore = brep->coedge(brep->loop(brep->face(6), 0), 2);
    // A true result does not mean that these two edges were joined, so the edge indices are
    // compared after each call.
    ASSERT_TRUE(brep->sewEdges(0.0001));
    EXPECT_NE(top->edgeIndex(), bore->edgeIndex());
    ASSERT_TRUE(brep->sewEdges(0.001));
    EXPECT_EQ(top->edgeIndex(), bore->edgeIndex());
    EXPECT_EQ(top->isXYZReversed(), bore->isXYZReversed()); // the bore looks against its surface
}

} // namespace
