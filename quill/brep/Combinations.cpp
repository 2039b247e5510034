/*
 * Lists which child type can be attached to which parent type in B-reps and wire harnesses, each
 * pair with the function that does it. brepCombinations hands the table out.
 */
#include <quill/brep/VorBrep.h>
#include <quill/brep/VorWire.h>
#include <quill/brep/topology/Topology.h>
#include <quill/brep/wires/Harness.h>
#include <quill/core/Combinations.h>

namespace {

using E = VorEntity;
using quill::attach;

/// Of a parent that takes children of several classes.
template <class Parent, class Child> int addChild(VorEntity* parent, VorEntity* child) {
    // The casts are unchecked, so the type ids of a row must match its template arguments. The
    // child's class picks the overload.
    return static_cast<Parent*>(parent)->addChild(static_cast<Child*>(child));
}

// addChild<> serves parents whose addChild is overloaded, where a bare member pointer for attach
// would be ambiguous.
constexpr quill::Combination rows[] = {
    {E::VorBREP, E::VorREGION, addChild<VorBrep, VorRegion>},
    {E::VorBREP, E::VorWIRE, addChild<VorBrep, VorWire>},
    {E::VorREGION, E::VorSHELL, attach<&VorRegion::addChild>},
    {E::VorSHELL, E::VorFACE, attach<&VorShell::addChild>},
    {E::VorFACE, E::VorLOOP, attach<&VorFace::addChild>},
    {E::VorFACE, E::VorNURBSSURFACE, attach<&VorFace::setSurface>},
    {E::VorFACE, E::VorMATERIAL, attach<&VorFace::setMaterial>},
    {E::VorLOOP, E::VorCOEDGE, attach<&VorLoop::addChild>},
    {E::VorCOEDGE, E::VorEDGE, attach<&VorCoedge::setEdge>},
    {E::VorCOEDGE, E::VorUVCURVE, attach<&VorCoedge::setCurve>},
    {E::VorEDGE, E::VorXYZCURVE, attach<&VorEdge::setCurve>},
    {E::VorWREP, E::VorHARNESS, attach<&VorWrep::addChild>},
    {E::VorHARNESS, E::VorWREPWIRE, addChild<VorHarness, VorWrepWire>},
    {E::VorHARNESS, E::VorBUNDLE, addChild<VorHarness, VorBundle>},
};

} // namespace

quill::Combinations quill::brepCombinations() { return rows; }
