/*
 * Builds bodies by hand in a Marbel store, has them turned into kernel bodies and measures their
 * meshes. The builders stack up from curves and surfaces to edges, faces and a body, handing on
 * plain integer tags; prepared() takes the tag of a store body and returns the kernel's, which the
 * static helpers then question. start() has to come first. Later calls overwrite what the fixture
 * remembers, so the shell and corners belong to the latest body and cube.
 */
#pragma once

#include <quill/marbel/Bridge.h>
#include <quill/marbel/Kernel.h>
#include <quill/marbel/Store.h>
#include <quill/tarn/graph/Shapes.h>

#include <gtest/gtest.h>

#include <map>
#include <numbers>
#include <set>

#define OK(call) EXPECT_EQ(call, MB_OK)

inline constexpr double pi = std::numbers::pi;
inline constexpr MBL_vector origin{}, xAxis{1, 0, 0}, yAxis{0, 1, 0}, zAxis{0, 0, 1};

/// What a mesh encloses, and how many sides of its triangles nothing runs back along.
struct Meshed {
    double volume = 0, area = 0;
    int open = 0;

    // Sums the signed volumes of the tetrahedra from the origin to the triangles. What lies
    // outside the body cancels if the mesh is closed, so trust the volume when open is 0; it is
    // negative if the triangles wind inwards.
    explicit Meshed(const JtShape& shape) {
        using Corner = std::array<float, 3>;
        // Corners are matched by their exact floats, so neighbouring triangles must share them to
        // the last bit. A side run from A to B by one triangle and from B to A by the next gets +1
        // and -1 and ends at 0. A side at a rim ends at 1 or -1.
        std::map<std::pair<Corner, Corner>, int> surplus;
        shape.forEachTriangle([&](const JtVec3f* p, const JtVec3f*) {
            const JtVec3d a(p[0]), b(p[1]), c(p[2]);
            volume += dot(a, cross(b, c)) / 6;
            area += length(cross(b - a, c - a)) / 2;
            for (int i = 0; i < 3; ++i) {
                const JtVec3f &s = p[i], &e = p[(i + 1) % 3];
                const Corner from{s[0], s[1], s[2]}, to{e[0], e[1], e[2]};
                if (from != to) surplus[std::minmax(from, to)] += from < to ? 1 : -1;
            }
        });
        for (const auto& side : surplus) open += side.second != 0;
    }
};

/// A running kernel with a store, and short ways to build in it.
class Solids : public testing::Test {
  protected:
    Solids() { start(); }
    // Pairs with the init() in start(). A test that calls fini() itself has to call start() again.
    ~Solids() override { MarbelSupt::fini(); }

    void start() {
        MarbelSupt::init();
        OK(MBL_SESSION_create({}, session));
        OK(MBL_SESSION_create_store(session, {}, store));
    }
    int make(int (*create)(int, int&)) {
        int tag = 0;
        OK(create(store, tag));
        return tag;
    }
    // R is deduced from the function alone, as type_identity_t keeps the record out of it. This
    // lets callers pass a braced list.
    template <class R> int make(int (*create)(int, const R&, int&), const std::type_identity_t<R>& record) {
        int tag = 0;
        OK(create(store, record, tag));
        return tag;
    }
    int vertex(const MBL_vector& at) {
        const int tag = make(MBL_STORE_create_vertex);
        OK(MBL_VERTEX_attach_point(tag, make(MBL_STORE_create_point, {at})));
        return tag;
    }
    // Tag 0 stands for nothing: without a curve the edge stays bare, and without vertices it is a
    // ring, like the rims of can().
    int edge(int curve, int start = 0, int end = 0) {
        const int tag = make(MBL_STORE_create_edge);
        if (curve) {
            OK(MBL_EDGE_attach_curve(tag, curve, true));
        }
        for (const auto& [place, at] : {std::pair(MBL_FIRST, start), {MBL_LAST, end}}) {
            if (!at) continue;
            const int spoke = make(MBL_STORE_create_spoke);
            OK(MBL_SPOKE_attach_vertex(spoke, at));
            OK(MBL_EDGE_attach_spoke(tag, place, spoke));
        }
        return tag;
    }
    int circle(double z, double radius) {
        return make(MBL_STORE_create_circle, {{0, 0, z}, zAxis, xAxis, radius});
    }
    /// A negative edge is run backwards.
    int face(int surface, bool sense, const std::vector<std::vector<int>>& loops) {
        const int tag = make(MBL_STORE_create_face);
        OK(MBL_FACE_attach_surf(tag, surface, sense));
        for (const auto& edges : loops) {
            const int loop = make(MBL_STORE_create_loop);
            OK(MBL_FACE_attach_loop(tag, MBL_LAST, loop));
            for (int along : edges) {
                const int fin = make(MBL_STORE_create_fin);
                OK(MBL_FIN_attach_edge(fin, std::abs(along)));
                OK(MBL_FIN_set_sense(fin, along > 0));
                OK(MBL_LOOP_attach_fin(loop, MBL_LAST, fin));
            }
        }
        return tag;
    }
    // The rim is a circle about +z. A lid facing up runs along it and one facing down against it,
    // so the loop goes counterclockwise seen from the side the face looks to.
    int lid(double z, int rim, bool up) {
        return face(make(MBL_STORE_create_plane, {{0, 0, z}, zAxis, xAxis}), up, {{up ? rim : -rim}});
    }
    int body(const std::vector<int>& faces, bool solid = true) {
        const int tag = make(MBL_STORE_create_body), region = make(MBL_STORE_create_region);
        shell = make(MBL_STORE_create_shell);
        OK(MBL_REGION_set_solid(region, solid));
        OK(MBL_BODY_attach_region(tag, MBL_LAST, region));
        OK(MBL_REGION_attach_shell(region, MBL_LAST, shell));
        for (int each : faces) {
            const int facade = make(MBL_STORE_create_facade);
            OK(MBL_FACADE_attach_face(facade, each));
            OK(MBL_SHELL_attach_facade(shell, MBL_LAST, facade));
        }
        return tag;
    }

    /// Its edges have no curves.
    std::vector<int> cube(double low, double high) {
        corners.clear();
        for (int i = 0; i < 8; ++i)
            corners.push_back(vertex({i & 1 ? high : low, i & 2 ? high : low, i & 4 ? high : low}));
        std::map<std::pair<int, int>, int> edges;
        std::vector<int> faces;
        // Bit 0 of a corner's index picks high x, bit 1 high y and bit 2 high z, so corner 5 is
        // (high, low, high). The rings go counterclockwise seen from outside, in the order -x, +x,
        // -y, +y, -z, +z, on which f / 2 and f % 2 rely.
        const int rings[6][4] = {{0, 4, 6, 2}, {1, 3, 7, 5}, {0, 1, 5, 4},
                                 {2, 6, 7, 3}, {0, 2, 3, 1}, {4, 5, 7, 6}};
        const MBL_vector axes[] = {xAxis, yAxis, zAxis, xAxis};
        for (int f = 0; f < 6; ++f) {
            std::vector<int> loop;
            for (int i = 0; i < 4; ++i) {
                const int a = rings[f][i], b = rings[f][(i + 1) % 4];
                // The second face to reach an edge runs it the other way. The first ring makes the
                // edge from 0 to 4; the third closes from 4 to 0, finds that tag and uses it
                // negated. A side not met before reads as 0.
                const int back = edges[{b, a}];
                loop.push_back(back ? -back : edges[{a, b}] = edge(0, corners[a], corners[b]));
            }
            // Corners 0 and 7 have three equal coordinates, so this one point lies on whichever
            // plane is wanted.
            const double at = f % 2 ? high : low;
            faces.push_back(face(make(MBL_STORE_create_plane, {{at, at, at}, axes[f / 2], axes[f / 2 + 1]}),
                                 f % 2, {loop}));
        }
        return faces;
    }
    /// From z = -1 to 1 with radius 1, on whatever surface that is.
    std::vector<int> can(int wall, bool sense = true) {
        // Each rim is used once each way: the wall takes low forwards and high backwards, the lids
        // the reverse. Tests pick faces by the order wall, bottom, top.
        const int low = edge(circle(-1, 1)), high = edge(circle(1, 1));
        return {face(wall, sense, {{low}, {-high}}), lid(-1, low, false), lid(1, high, true)};
    }
    std::vector<int> can() { return can(make(MBL_STORE_create_cyl, {origin, zAxis, xAxis, 1})); }
    int ball(double radius) {
        return face(make(MBL_STORE_create_sphere, {origin, zAxis, xAxis, radius}), true, {});
    }

    int prepared(int storeBody, const MBL_prepare_options& options = {}) {
        int made = 0;
        OK(MBL_PART_prepare_xt(storeBody, options, result));
        OK(MBL_PART_ask_xt(storeBody, made));
        return made;
    }
    static int typeOf(int kernelBody) {
        int type = 0;
        OK(MB_BODY_ask_type(kernelBody, type));
        return type;
    }
    static std::vector<int> facesOf(int kernelBody) {
        std::vector<int> faces;
        OK(MB_BODY_ask_faces(kernelBody, faces));
        return faces;
    }
    static std::set<int> faultsOf(int kernelBody) {
        std::vector<MB_fault> faults;
        std::set<int> states;
        OK(MB_BODY_check(kernelBody, {}, faults));
        for (const MB_fault& fault : faults) states.insert(fault.state);
        return states;
    }
    static Jt::SharedPtr<JtXTBrep> holding(const JtVec<int>& bodies) {
        const auto brep = Jt::make<JtXTBrep>();
        EXPECT_TRUE(brep->appendXtPart(bodies));
        return brep;
    }
    static Meshed meshOf(const JtXTBrep& brep) {
        auto set = Jt::make<JtTriStripSet>();
        JtXTBrep::XtBrepTessError errors;
        EXPECT_TRUE(brep.getSingleShape({.chord = {true, 5e-4}, .angle = {true, 0.3}}, set, errors));
        EXPECT_EQ(errors.size(), 0u);
        return Meshed(*set);
    }

    int session = 0, store = 0;
    int shell = 0;            // of the last body
    std::vector<int> corners; // of the last cube
    MBL_prepare_result result;
};
