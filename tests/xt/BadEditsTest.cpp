/*
 * Wrecks small bodies with random edits and then puts each one through what reads a body: the
 * check, the XML dump, a part that takes it, tessellation and the making of kernel bodies. The
 * results of the edits are thrown away; what counts is that the run survives and that a part which
 * refuses the wreck keeps the kernel body it had. The seed fixes the body, the number of edits and
 * the edits themselves, so a failing seed can be run again by itself.
 */
#include "Meshes.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <random>
#include <vector>

using namespace quill;

namespace {

using BadEdits = XTTest;

/// Holds all that a body is made of, so that it may go on editing what was deleted long ago.
class Vandal {
  public:
    // Each list is filled from one filled before it, from faces down to vertices, so the order of
    // these loops matters. An edge is listed once for each fin that names it and is drawn that
    // much more often. Edges without a start spoke give no vertex.
    Vandal(VorXTBody* body, unsigned seed) : _body(body), _random(seed) {
        for (VorXTRegion* region : impl(*body).regions)
            for (VorXTShell* shell : impl(*region).shells) {
                _shells.emplace_back(shell);
                std::ranges::copy(impl(*shell).facades, std::back_inserter(_facades));
            }
        for (_VorXTFace* face : impl(*body).faces()) {
            _faces.emplace_back(face);
            std::ranges::copy(face->loops, std::back_inserter(_loops));
        }
        for (VorXTLoop* loop : _loops) std::ranges::copy(impl(*loop).fins, std::back_inserter(_fins));
        for (VorXTFin* fin : _fins) _edges.push_back(impl(*fin).edge);
        for (VorXTEdge* edge : _edges)
            if (VorXTSpoke* spoke = impl(*edge).start) _vertices.push_back(impl(*spoke).vertex);
    }

    void strike() {
        int e = 0;
        // Drawn before the edit is chosen, whether or not that edit uses it, so strikes take their
        // random numbers in a fixed order.
        const int coin = int(_random() % 2);
        const std::vector<std::function<int()>> edits = {
            [&] { return _body->deleteChild(coin, e); },
            [&] { return any(_shells)->deleteFacade(0, e); },
            [&] { return any(_shells)->addChild(any(_edges), e); },
            [&] { return any(_shells)->addChild(any(_vertices), e); },
            [&] { return any(_facades)->deleteChild(e); },
            [&] { return any(_facades)->addChild(any(_faces), e); },
            [&] { return any(_facades)->setSense(coin, e); },
            [&] { return any(_faces)->deleteSurface(e); },
            [&] { return any(_faces)->deleteChild(0, e); },
            [&] { return any(_faces)->addChild(Ptr<VorXTLoop>(F::createXTLoop(e)), e); },
            [&] { return any(_faces)->setSurface(Ptr<VorXTPlane>(plane(origin, alongX, alongZ)), e); },
            [&] { return any(_loops)->deleteChild(0, e); },
            [&] { return any(_loops)->addChild(any(_vertices), e); },
            [&] { return any(_loops)->addChild(Ptr<VorXTFin>(F::createXTFin(e)), e); },
            [&] { return any(_fins)->deleteEdge(e); },
            [&] { return any(_fins)->setEdge(any(_edges), e); },
            [&] { return any(_fins)->setSense(coin, e); },
            [&] { return any(_edges)->deleteCurve(e); },
            [&] { return any(_edges)->setInterval(3, 5 * coin, e); },
            [&] { return any(_edges)->setEndSpoke(Ptr<VorXTSpoke>(F::createXTSpoke(e)), e); },
            [&] { return any(_vertices)->deletePoint(e); },
        };
        edits[_random() % edits.size()]();
    }

  private:
    // An empty list would make this a division by zero, which is why _vertices starts with a
    // corner of its own.
    template <class T> T* any(const std::vector<Ptr<T>>& all) { return all[_random() % all.size()]; }

    VorXTBody* _body;
    std::mt19937 _random;
    std::vector<Ptr<VorXTShell>> _shells;
    std::vector<Ptr<VorXTFacade>> _facades;
    std::vector<Ptr<VorXTFace>> _faces;
    std::vector<Ptr<VorXTLoop>> _loops;
    std::vector<Ptr<VorXTFin>> _fins;
    std::vector<Ptr<VorXTEdge>> _edges;
    std::vector<Ptr<VorXTVertex>> _vertices = {corner(alongZ).vertex};
};

TEST_F(BadEdits, WhateverAPartTakesCanBeEditedAgainAndARefusalLeavesItAsItWas) {
    const Messages quiet(VorInfo::VorERROR);
    for (unsigned seed = 0; seed < 60; ++seed) {
        const Ptr<VorXTBody> body = seed % 2 ? cylinder() : prism(3);
        const Ptr<VorPart> part = partWith(body);
        int before = 0, after = 0, count = 0;
        part->getBrep(0, before);
        Vandal vandal(body, seed);
        // Seed 5 gives a cylinder and 5 % 3 + 1 = 3 strikes, seed 6 a prism and one strike.
        for (unsigned strikes = 0; strikes <= seed % 3; ++strikes) vandal.strike();

        const Ptr<VorEntityList> held = VorEntityFactory::createEntityList();
        VorEntityList *faults = held, *shapes = nullptr;
        body->checkXTBody(count, faults, error);
        body->printXML(file.c_str(), error);
        // A refusal must have no effect: the part gives the same tag as before the strikes, and
        // that tag is still a live body.
        if (!part->setBody(body, error)) {
            part->getBrep(0, after);
            EXPECT_EQ(after, before) << seed;
            EXPECT_TRUE(isKernelEntityOfClass(before, MB_CLASS_body)) << seed;
        }
        if (part->tessellateXTBrep(tolerances(0.05), shapes)) shapes->unref();
        EXPECT_TRUE(part->generateXTBodiesForEditing()) << seed;
    }
}

} // namespace
