#include "Road.h"

#include "bodies/Roads.h"

// Some of the bodies that bench_Bodies makes by the thousand. Run that before a change to meshing lands.

TEST(RandomBodies, KeepTheirVolumeAndAreaOnEveryRoad) {
    const WithKernel kernel;
    for (const drawn::Kind& kind : drawn::kinds)
        for (const unsigned seed : {1u, 2u}) {
            const drawn::Body body = drawn::randomBody(kind, seed);
            const double chord = drawn::chordFor(body, seed, 0.05);
            for (const drawn::Road& road : drawn::roads)
                EXPECT_EQ(drawn::faultsOf(body, road.mesh(body, seed, chord), chord, road, seed), "")
                    << kind.name << " " << seed << ", " << road.name;
        }
}
