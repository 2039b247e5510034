/*
 * Converts a wrep with its harnesses to the file's JtWrep and back. On the way out a Conversion
 * builds the nodes, bundles and wires of one harness after another, and gaps are noted in a flag
 * that ends in a single fault, while the rest is still converted. Object references become numbers
 * in the file: segments name bundles by a count from 1, and bundles name nodes. On the way in,
 * points are therefore made first, then the bundles of a harness, then its wires.
 */
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/wires/Harness.h>
#include <quill/core/Faults.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/tarn/precise/JtWrep.h>

#include <unordered_map>

using namespace quill;

// From the host's harnesses to those of a file, and back.

namespace {

const char* const creatingWire = "creating JtWrepWire hierarchy...\n";

/// What is amiss is told and left as it is; the others are not to suffer from it.
class Conversion {
  public:
    const Jt::SharedPtr<JtWrep> core = Jt::make<JtWrep>();

    bool add(const _VorHarness& from) {
        post(VorInfo::VorDEBUG, "_VorHarness::_ensureJtHarness\n", "creating JtWrepHarness hierarchy...\n");
        JtWrepHarness* harness;
        core->newHarnessOnWrep(harness);
        harness->setTag(from.ownTag);
        // Bundle numbers start again with each harness, whereas _nodes is kept, so a point that
        // two harnesses share stays one node.
        _bundles.clear();
        bool isComplete = true;
        // Bundles go before wires, as segments look up the numbers given here. The &= still runs
        // every add after one has failed, where && would skip the rest.
        for (const VorBundle& bundle : from.bundles) isComplete &= add(harness, impl(bundle));
        for (const VorWrepWire& wire : from.wires) isComplete &= add(harness, impl(wire));
        return isComplete;
    }

  private:
    bool add(JtWrepHarness* harness, const _VorBundle& from) {
        const auto say = [](const char* text) {
            return post(VorInfo::VorWARN, "_VorBundle::_ensureJtBundle\n", text), false;
        };
        // The number is taken before the bundle is made: with none on the harness yet, the first
        // gets 0 + 1 = 1. A bundle listed twice is passed by without a new number, which keeps the
        // numbers in step with the file's list. As say() answers false, !say() counts this as
        // complete.
        if (!_bundles.try_emplace(&from, core->numBundlesOnHarness(harness) + 1).second)
            return !say("JtWrepBundle already defined...\n");
        say(creatingWire);
        JtWrepBundle* bundle;
        core->newBundleOnHarness(harness, bundle);
        bundle->setTag(from.ownTag);
        bool isComplete = true;
        if (const auto spine = coreOf(from.curve)) {
            spine->setCurveType(int(VorCurve::STRAIGHT)); // whatever it is
            core->setSpineCurveOnBundle(bundle, spine);
        } else {
            isComplete = say("Error setting JtWrepSpineCurve...\n");
        }
        if (from.start)
            core->setStartNodeOnBundle(bundle, nodeOf(harness, *from.start));
        else
            isComplete = say("Invalid start points...\n");
        if (from.end)
            core->setEndNodeOnBundle(bundle, nodeOf(harness, *from.end));
        else
            isComplete = say("Invalid end points...\n");
        return isComplete;
    }

    const JtWrepNode* nodeOf(JtWrepHarness* harness, const VorPoint& point) {
        const char* const heading = "_VorPoint::_ensureJtWrepNode\n";
        // A point met for the first time gets a null entry, which newNodeOnHarness then fills
        // through the reference. A point met again gives back the same node, and that is how
        // bundles stay joined; the warning below does not make the harness incomplete.
        JtWrepNode*& node = _nodes[&point];
        if (!node) {
            post(VorInfo::VorDEBUG, heading, "creating JtWrepNode...\n");
            core->newNodeOnHarness(harness, node);
            node->setTag(point.tag());
            std::shared_ptr<JtBrepPoint> place;
            core->newPoint(place);
            point.get(place->x, place->y, place->z);
            core->setPointOnNode(node, place);
        } else {
            post(VorInfo::VorWARN, heading, "JtWrepNode already defined...\n");
        }
        return node;
    }

    bool add(JtWrepHarness* harness, const _VorWrepWire& from) {
        post(VorInfo::VorWARN, "_VorWrepWire::_ensureJtWrepWire\n", creatingWire);
        JtWrepWire* wire;
        core->newWireOnHarness(harness, wire);
        wire->setTag(from.ownTag);
        wire->setMultiplicity(from.multiplicity);
        bool isComplete = true;
        for (const VorSegment& segment : from.segments) {
            post(VorInfo::VorWARN, "_VorSegment::_ensureJtSegment\n", creatingWire);
            // A segment with no bundle, or with one from another harness, is not found. It is
            // still written with its tag, but without a bundle index, and the harness counts as
            // incomplete.
            const auto found = _bundles.find(impl(segment).bundle);
            JtWrepSegment* piece;
            core->newSegmentOnWire(wire, piece);
            piece->setTag(impl(segment).ownTag);
            if (found != _bundles.end())
                piece->setBundleIndex(found->second);
            else
                isComplete = false;
        }
        return isComplete;
    }

    // Keyed by the address of the point, not by its coordinates, and kept for the whole wrep.
    std::unordered_map<const VorPoint*, JtWrepNode*> _nodes;
    std::unordered_map<const VorBundle*, int> _bundles; // of the harness in hand, counted from 1
};

} // namespace

Jt::SharedPtr<JtWrep> _VorWrep::convertToJtWrep(VorHierarchy& part, VorEntityList* faults) const {
    post(VorInfo::VorDEBUG, "_VorWrep::_ensureJtWrep\n", "creating JtWrep hierarchy...\n");
    const char* const heading = "_VorWrep::convertToJtWrep\n";
    Conversion conversion;
    conversion.core->setTag(ownTag);
    bool isComplete = true;
    for (const VorHarness& harness : harnesses) isComplete &= conversion.add(impl(harness));
    // However many harnesses have gaps, there is one fault for the part, and the wrep is returned
    // all the same.
    if (!isComplete) {
        const std::string text = "The wire harness of part '" + utf8(part.name()) + "' is incomplete.";
        post(VorInfo::VorWARN, heading, text, "\n");
        addFault(faults,
                 {VorFault::VorWIREFRAME_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                 text.c_str(), &part, part.name());
    }
    post(VorInfo::VorDEBUG, heading, "entering..\n");
    return conversion.core;
}

VorEntityPtr<VorWrep> _VorWrep::fromJtWrep(const JtWrep& core) {
    std::vector<VorEntityPtr<VorPoint>> points;
    for (const JtWrepNode& node : core.nodes) {
        // A node without a point still takes a place as null, because bundles refer to nodes by
        // their position in this list.
        points.emplace_back(node.point ? newPoint(node.point->position()) : nullptr);
        if (node.point) points.back()->setTag(node.tag);
    }
    const VorEntityPtr<_VorWrep> wrep = new _VorWrep(core.tag);
    for (const JtWrepHarness& from : core.harnesses) {
        const VorEntityPtr<_VorHarness> harness = new _VorHarness(from.tag);
        wrep->harnesses.add(harness);
        for (const JtWrepBundle& stored : from.bundles) {
            const VorEntityPtr<_VorBundle> bundle = new _VorBundle(stored.tag);
            harness->bundles.add(bundle);
            bundle->curve = curveFrom(stored.spine.get());
            // A negative index means that the bundle has no such end. Bundles with the same index
            // receive the same point object, which restores their joint.
            if (stored.startNode >= 0) bundle->start = points[stored.startNode];
            if (stored.endNode >= 0) bundle->end = points[stored.endNode];
        }
        for (const JtWrepWire& stored : from.wires) {
            const VorEntityPtr<_VorWrepWire> wire = new _VorWrepWire(stored.tag);
            harness->wires.add(wire);
            wire->multiplicity = stored.multiplicity;
            for (const JtWrepSegment& piece : stored.segments) {
                const VorEntityPtr<_VorSegment> segment = new _VorSegment(piece.tag);
                wire->segments.add(segment);
                // The file counts bundles from 1 and the list from 0, so index 1 is at(0). This
                // needs the harness's bundles to have been read already.
                segment->bundle = harness->bundles.at(piece.bundleIndex - 1);
            }
        }
    }
    // The answer is made from the raw pointer while the local still holds its reference; the local
    // lets go only afterwards.
    return wrep.get();
}
