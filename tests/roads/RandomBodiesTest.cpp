#include "Road.h"

#include "bodies/Roads.h"

#include <algorithm>

// Some of the bodies that bench_Bodies makes by the thousand. Run that before a change to meshing lands.

namespace {

void expectSoundMeshes(const drawn::Body& body, double chord, const std::string& name, unsigned dialect = 0) {
    for (const drawn::Road& road : drawn::roads)
        EXPECT_EQ(drawn::faultsOf(body, road.mesh(body, dialect, chord), chord, road, dialect), "")
            << name << ", " << road.name;
}

TEST(RandomBodies, KeepTheirVolumeAndAreaOnEveryRoad) {
    const WithKernel kernel;
    const auto check = [](const drawn::Kind& kind, unsigned seed, double part) {
        const drawn::Body body = drawn::randomBody(kind, seed);
        expectSoundMeshes(body, drawn::chordFor(body, seed, part), kind.name + std::to_string(seed), seed);
    };
    for (const drawn::Kind& kind : drawn::kinds) check(kind, 3, 0.1);
    for (const unsigned longAndThin : {4, 5}) check(drawn::kinds[0], longAndThin, 0); // chords of their own
    const auto wedge = std::ranges::find(drawn::kinds, std::string("wedge"), &drawn::Kind::name);
    check(*wedge, 67, 0); // its points are looked for near the pole of a side
}

TEST(RandomBodies, KeepTheEndsOfThinPipesHoweverManyEdgesTheirRimsHave) {
    const WithKernel kernel;
    for (const int pieces : {1, 2, 4}) {
        drawn::Chain bore;
        for (int i = 0; i < pieces; ++i)
            bore.push_back(drawn::arc({}, {0.999, 0, 0}, {0, -0.999, 0}, 2 * drawn::pi * i / pieces,
                                      2 * drawn::pi * (i + 1) / pieces));
        drawn::Body pipe{{}};
        pipe.sweep({{drawn::arc({}, {1, 0, 0}, {0, 1, 0})}, drawn::joinedUp(bore)}, drawn::upright(2));
        expectSoundMeshes(pipe, 2e-4, "rim in " + std::to_string(pieces));
    }
}

} // namespace
