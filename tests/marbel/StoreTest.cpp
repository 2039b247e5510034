/*
 * Checks how the store keeps its entities and what it hands to the kernel: the life of tags, the
 * places of children, shared geometry, attributes, and curves and surfaces turned into NURBS. The
 * tests build with the Solids fixture through the C calls and compare error codes as well as
 * results. The Table test works on a table of its own, and the NURBS tests reach behind the tags
 * to evaluate the original shapes.
 */
#include "Solids.h"

#include <quill/marbel/geometry/Evaluators.h>
#include <quill/marbel/model/Session.h>

using Store = Solids;

TEST_F(Store, tagsNeverComeAgainAndDeadOnesAreErrors) {
    const int first = body(can()), made = prepared(first);
    int cls = 0, type = 7;
    EXPECT_EQ(MBL_FACE_detach_surf(first), MB_WRONG_CLASS);
    MarbelSupt::init(); // nests
    MarbelSupt::fini();
    OK(MB_ENTITY_ask_class(made, cls));
    EXPECT_EQ(cls, MB_CLASS_body);
    // This one pairs with start() and stops the kernel, while the pair above was nested inside it.
    // start() has to follow, since the destructor calls fini() once more.
    MarbelSupt::fini();
    EXPECT_EQ(MB_BODY_ask_type(made, type), MB_NOT_RUNNING);
    start();
    EXPECT_GT(prepared(body(can())), made);
    EXPECT_EQ(MB_BODY_ask_type(made, type), MB_NO_ENTITY);
    EXPECT_EQ(MBL_BODY_find_type(first, {}, type), MB_NO_ENTITY);
    EXPECT_EQ(type, 7);
}

TEST_F(Store, liveEntitiesStayAmongThousandsOfDeadOnes) {
    std::vector<int> loops;
    for (int i = 0; i < 3000; ++i) loops.push_back(make(MBL_STORE_create_loop));
    const auto stays = [](int i) { return i % 700 == 5; };
    for (int i = 0; i < 3000; ++i) {
        if (stays(i)) continue;
        OK(MBL_ENTITY_delete_attached(loops[i], {}));
    }
    EXPECT_GT(make(MBL_STORE_create_loop), loops.back());
    for (int i = 0, cls = 0; i < 3000; ++i)
        EXPECT_EQ(MBL_ITEM_ask_class(loops[i], cls), stays(i) ? MB_OK : MB_NO_ENTITY);
}

TEST(Table, givesTagsAgainOnceAllOthersHadTheirTurn) {
    constexpr int numTags = 4 * 256;
    marbel::Table table(10, 10 + numTags);
    const int stays = table.make<marbel::Loop>().tag;
    std::set<int> given;
    // stays holds one of the 1024 tags, which leaves 1023 to hand out. Until those have had their
    // turn each round must bring a new one, so round i ends with i + 1 of them; from i = 1022 on
    // the set stays at 1023.
    for (int i = 0; i < 5 * numTags; ++i) {
        marbel::Loop& loop = table.make<marbel::Loop>();
        given.insert(loop.tag);
        table.remove(loop);
        EXPECT_EQ(given.size(), std::size_t(std::min(i + 1, numTags - 1)));
    }
    EXPECT_TRUE(table.find(stays) && !given.contains(stays));

    std::vector<marbel::Loop*> loops;
    const int error = marbel::answerOf([&] {
        // Runs until the table is full and make() throws, which answerOf() turns into an error
        // code.
        for (;;) loops.push_back(&table.make<marbel::Loop>());
    });
    EXPECT_EQ(error, MB_BAD_ARGUMENT);
    for (marbel::Loop* loop : loops) table.remove(*loop);
    EXPECT_NE(table.make<marbel::Loop>().tag, stays);
}

TEST_F(Store, childrenKeepTheirPlacesAndOneParent) {
    const int loop = make(MBL_STORE_create_loop), other = make(MBL_STORE_create_loop);
    const int a = make(MBL_STORE_create_fin), b = make(MBL_STORE_create_fin), c = make(MBL_STORE_create_fin);
    OK(MBL_LOOP_attach_fin(loop, MBL_LAST, c));
    // a is not in the loop yet, so it cannot serve as a place. The refused call must leave b free,
    // as b is attached further down.
    EXPECT_EQ(MBL_LOOP_attach_fin(loop, a, b), MB_BAD_ARGUMENT);
    OK(MBL_LOOP_attach_fin(loop, MBL_FIRST, a));
    OK(MBL_LOOP_attach_fin(loop, a, b));
    EXPECT_EQ(MBL_LOOP_attach_fin(other, MBL_LAST, b), MB_BAD_ARGUMENT);
    EXPECT_EQ(MBL_LOOP_attach_fin(loop, MBL_LAST, other), MB_WRONG_CLASS);
    std::vector<int> walked;
    // The same variable is the place asked after and the answer: 0 asks for the first fin, and a 0
    // coming back ends the walk.
    for (int at = 0; MBL_LOOP_ask_fin(loop, at, at) == MB_OK && at;) walked.push_back(at);
    EXPECT_EQ(walked, (std::vector{a, b, c}));
}

TEST_F(Store, deletingTakesAlongWhatNothingElseHolds) {
    const int curve = circle(0, 1), rim = edge(curve), top = lid(0, rim, true), bottom = lid(0, rim, false);
    int cls = 0;
    OK(MBL_ENTITY_delete_attached(top, {}));
    // The bottom lid still uses the rim, which holds the curve, so the curve outlives the top lid
    // and goes with the second one.
    OK(MBL_ITEM_ask_class(curve, cls));
    OK(MBL_ENTITY_delete_attached(bottom, {}));
    EXPECT_EQ(MBL_ITEM_ask_class(curve, cls), MB_NO_ENTITY);
}

TEST_F(Store, attributesAreKnownOnBothSidesAndFollowTheirEntity) {
    int def = 0, kernelDef = 0, attrib = 0, mark = 0, partition = 0, made = 0, changed = 0, deleted = 0;
    OK(MBL_SESSION_create_attdef(
        session, {"NAME", 50205, {MBL_CLASS_face}, {MBL_FIELD_integer, MBL_FIELD_text}, {"id", "label"}},
        def));
    const std::vector<int> faces = can();
    // faces[1] is the bottom lid, and the kernel is expected to list its faces in the same order.
    // The label gets no value here.
    OK(MBL_ENTITY_attach_attrib(faces[1], MBL_LAST,
                                make(MBL_STORE_create_attrib, {def, {{MBL_FIELD_integer, {7}}}})));
    const int kernelBody = prepared(body(faces)), kernelFace = facesOf(kernelBody)[1];
    std::vector<int> ids;
    OK(MB_ATTDEF_find("NAME", kernelDef));
    OK(MB_ENTITY_ask_first_attrib(kernelFace, kernelDef, attrib));
    OK(MB_ATTRIB_ask_named_ints(attrib, "id", ids));
    EXPECT_EQ(ids, std::vector{7});
    EXPECT_EQ(MB_ATTRIB_ask_ints(attrib, 1, ids), MB_BAD_ARGUMENT);
    // The definition is for faces, so the body is refused. attrib has to keep its tag through
    // this, as it is used again below.
    EXPECT_EQ(MB_ATTRIB_create_empty(kernelBody, kernelDef, attrib), MB_WRONG_CLASS);

    OK(MB_SESSION_ask_curr_partition(partition));
    OK(MB_PARTITION_make_pmark_2(partition, {}, mark));
    // The scale attribute comes after the mark and is still not to count as a change, whereas the
    // face's label is. made briefly holds the new tag, until the next call overwrites it.
    OK(MB_ATTRIB_create_empty(kernelBody, marbel::ownDefinition(MB_ATT_scale).tag, made));
    OK(MB_PMARK_ask_entities(mark, made, changed, deleted));
    EXPECT_EQ(made + changed + deleted, 0);
    OK(MB_ATTRIB_set_named_string(attrib, "label", "lid"));
    OK(MB_PMARK_ask_entities(mark, made, changed, deleted));
    EXPECT_EQ(changed, 1);

    // A lambda passed as a plain function pointer can capture nothing, hence the static. The face
    // must still exist during the callback for its class to be read.
    static int told;
    OK(MB_ATTDEF_set_callback_flags(kernelDef, {false, false, true}));
    OK(MB_ATTDEF_register_cb(kernelDef,
                             {nullptr, nullptr, [](int entity) { MB_ENTITY_ask_class(entity, told); }}, {}));
    OK(MB_ENTITY_delete(1, &kernelBody));
    EXPECT_EQ(told, MB_CLASS_face);
}

TEST_F(Store, unsoundGeometryIsRefused) {
    // Sound because the multiplicities add up to control points plus degree plus one: 2 + 2 = 2 +
    // 1 + 1. Each damage spoils a fresh copy; a first multiplicity of 1 makes the sum 3, and with
    // 0x7fffffff control points the right-hand side no longer fits an int.
    const MBL_bcurve good{1, 2, 3, false, {0, 0, 0, 1, 0, 0}, 8650, 2, {2, 2}, {0, 1}};
    void (*const damages[])(MBL_bcurve&) = {
        [](MBL_bcurve& c) { c.degree = 17; },     [](MBL_bcurve& c) { c.numCtlPts = 0x7fffffff; },
        [](MBL_bcurve& c) { c.dimension = 0; },   [](MBL_bcurve& c) { c.knots = {1, 0}; },
        [](MBL_bcurve& c) { c.knotMult[0] = 1; }, [](MBL_bcurve& c) { c.ctlPts[1] = NAN; },
        [](MBL_bcurve& c) { c.rational = true; }};
    int tag = make(MBL_STORE_create_bcurve, good);
    EXPECT_EQ(MBL_STORE_create_offset(store, {tag, 1}, tag), MB_WRONG_CLASS);
    EXPECT_EQ(MBL_STORE_create_circle(store, {origin, zAxis, zAxis, 1}, tag), MB_BAD_ARGUMENT);
    for (auto damage : damages) {
        MBL_bcurve bad = good;
        damage(bad);
        EXPECT_EQ(MBL_STORE_create_bcurve(store, bad, tag), MB_BAD_ARGUMENT);
    }
}

TEST_F(Store, curvesHaveNurbsFormsWithinTheTolerance) {
    // The last two control points repeat the first two, and the knots give a period from 0 to 4.
    // The range 2.5 to 5.5 used below therefore runs across the seam.
    const int periodic =
        make(MBL_STORE_create_bcurve, {2,
                                       6,
                                       3,
                                       false,
                                       {1, 0, 0, 0, 1, 0, -1, 0, 1, 0, -1, 0, 1, 0, 0, 0, 1, 0},
                                       8650,
                                       9,
                                       std::vector(9, 1),
                                       {-2, -1, 0, 1, 2, 3, 4, 5, 6},
                                       8500,
                                       true,
                                       true});
    const int helix = make(MBL_STORE_create_spcurve, {make(MBL_STORE_create_cyl, {origin, zAxis, xAxis, 1}),
                                                      make(MBL_STORE_create_line, {origin, {0.8, 0.6, 0}})});
    for (int tag :
         {circle(1, 2), make(MBL_STORE_create_ellipse, {origin, yAxis, xAxis, 2, 1}), periodic, helix})
        for (const bool forced : {false, true}) {
            MBL_bcurve form;
            OK(MBL_CURVE_ask_as_bcurve(tag, {1, 1e-6, true, {2.5, 5.5}, forced, forced}, form));
            EXPECT_TRUE(!forced || (form.degree == 3 && !form.rational));
            const marbel::Shape shape(form);
            const marbel::Curve& original = marbel::store().get<marbel::Geometry>(tag).shape->curve();
            // The form may run at another speed, so the point nearest to the original is compared,
            // not the one at the same t.
            for (double t : marbel::evenly(2.5, 5.5, 23))
                EXPECT_LT(length(shape.curve().at(shape.curve().nearest(original.at(t))) - original.at(t)),
                          1e-6)
                    << t;
        }
}

TEST_F(Store, surfacesHaveNurbsFormsWithinTheTolerance) {
    // The ellipse spans x from 2 to 6, so it spins round the z axis without touching it. Its
    // tightest radius is 1 * 1 / 2 = 0.5, well above the offset of 0.1, so the offset does not
    // fold.
    const int ellipse = make(MBL_STORE_create_ellipse, {{4, 0, 0}, yAxis, xAxis, 2, 1}),
              spun = make(MBL_STORE_create_spun, {ellipse, origin, zAxis});
    for (int tag :
         {make(MBL_STORE_create_plane, {xAxis, yAxis, zAxis}),
          make(MBL_STORE_create_cone, {origin, zAxis, xAxis, 1, 0.3}),
          make(MBL_STORE_create_sphere, {xAxis, zAxis, xAxis, 2}),
          make(MBL_STORE_create_torus, {origin, zAxis, xAxis, 3, 1}),
          make(MBL_STORE_create_swept, {ellipse, yAxis}), spun, make(MBL_STORE_create_offset, {spun, 0.1})})
        for (const bool forced : {false, true}) {
            MBL_bsurf form;
            OK(MBL_SURF_ask_as_bsurf(tag, {1, 1e-4, true, {0.5, -1, 3, 1.2}, forced, forced}, form));
            const marbel::Shape shape(form);
            const marbel::Surface& original = marbel::store().get<marbel::Geometry>(tag).shape->surface();
            for (double u : marbel::evenly(0.5, 3, 7))
                for (double v : marbel::evenly(-1, 1.2, 5)) {
                    const marbel::UV place = shape.surface().nearest(original.at({u, v}));
                    EXPECT_LT(length(shape.surface().at(place) - original.at({u, v})), 1e-4);
                    // Above 0.99 the normals are within about 8 degrees. A form with u and v
                    // exchanged would lie in the right place but face the other way.
                    EXPECT_GT(dot(shape.surface().normal(place), original.normal({u, v})), 0.99);
                }
        }
    MBL_bsurf form;
    EXPECT_EQ(MBL_SURF_ask_as_bsurf(spun, {1, 1e-4, true, {0, 0, 3, 3}, false, false, MBL_C3}, form),
              MB_NOT_SUPPORTED);
}
