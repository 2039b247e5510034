/*
 * Holds harnesses with their bundles, wires and segments in lists, creates and removes them, and
 * stores them through one template for both directions. A list keeps its other entries in place
 * when one comes or goes, so pointers handed out last until their entity is removed. Links are
 * positions instead: bundles name nodes from 0, with -1 for none, and segments name bundles from
 * 1, with 0 for none. Removing a node or bundle therefore renumbers those links. JtWireSet loads
 * such a model on demand and gives its bounds.
 */
#include <quill/tarn/precise/JtWrep.h>

#include <quill/JtBrep/geometry/UlpGeometry.h>
#include <quill/tarn/precise/StoredFields.h>

#include <cmath>
#include <iterator>
#include <limits>

namespace {

template <class IO, class Wrep> void transferWrep(IO& io, Wrep& wrep) {
    using Jt::transferList;
    io(wrep.tag);
    transferList(io, wrep.nodes, [&](auto& node) {
        // NaN as x marks a node without a point, so the fields in the file are the same either
        // way. A point that two nodes share comes back as two points.
        constexpr double none = std::numeric_limits<double>::quiet_NaN();
        JtBrepPoint point = node.point ? *node.point : JtBrepPoint{none, none, none};
        io(node.tag), Jt::transfer(io, point);
        if constexpr (Jt::reads<IO>) {
            node.place = int(wrep.nodes.size()) - 1;
            if (!std::isnan(point.x)) node.point = std::make_shared<JtBrepPoint>(point);
        }
    });
    transferList(io, wrep.harnesses, [&](auto& harness) {
        io(harness.tag);
        transferList(io, harness.bundles, [&](auto& bundle) {
            io(bundle.tag);
            Jt::transfer(io, bundle.spine);
            Jt::transferIndex(io, bundle.startNode, wrep.nodes.size());
            Jt::transferIndex(io, bundle.endNode, wrep.nodes.size());
        });
        transferList(io, harness.wires, [&](auto& wire) {
            io(wire.tag), io(wire.multiplicity);
            transferList(io, wire.segments, [&](auto& segment) {
                // Stored from 0: a bundleIndex of 3 is written as 2, and 0 as -1. The bundles have
                // to come before the wires, because their number bounds the index.
                int position = segment.bundleIndex - 1;
                io(segment.tag);
                Jt::transferIndex(io, position, harness.bundles.size());
                if constexpr (Jt::reads<IO>) segment.bundleIndex = position + 1;
            });
        });
    });
}

/// Answers the position that it had, -1 when it isn't there.
template <class T> int erase(std::list<T>& list, const T* entity) {
    // Compares addresses, not contents, so null or an entity of another list is simply not found.
    int position = 0;
    for (auto at = list.begin(); at != list.end(); ++at, ++position)
        if (&*at == entity) return list.erase(at), position;
    return -1;
}

// With gone 2 and none -1, the indexes 1, 2 and 3 become 1, -1 and 2.
void closeGap(int& index, int gone, int none) { index = index == gone ? none : index - (index > gone); }

} // namespace

bool JtWrep::newHarnessOnWrep(JtWrepHarness*& harness) { return (harness = &harnesses.emplace_back()); }
bool JtWrep::newBundleOnHarness(JtWrepHarness* harness, JtWrepBundle*& bundle) {
    return (bundle = harness ? &harness->bundles.emplace_back() : nullptr);
}
bool JtWrep::newWireOnHarness(JtWrepHarness* harness, JtWrepWire*& wire) {
    return (wire = harness ? &harness->wires.emplace_back() : nullptr);
}
bool JtWrep::newSegmentOnWire(JtWrepWire* wire, JtWrepSegment*& segment) {
    return (segment = wire ? &wire->segments.emplace_back() : nullptr);
}
bool JtWrep::newNodeOnHarness(JtWrepHarness* harness, JtWrepNode*& node) {
    // The node joins the list of the whole wrep; the harness merely has to be there.
    node = harness ? &nodes.emplace_back() : nullptr;
    if (node) node->place = int(nodes.size()) - 1;
    return node;
}
bool JtWrep::newPoint(std::shared_ptr<JtBrepPoint>& point) {
    return bool(point = std::make_shared<JtBrepPoint>());
}
bool JtWrep::newSpineCurve(const JtType& type, Jt::SharedPtr<JtBrepXYZCurve>& spine) {
    // The cast gives null, and the answer is false, when the type makes something other than a
    // curve.
    return bool(spine = Jt::as<JtBrepXYZCurve>(Jt::SharedPtr<JtBase>(type.createInstance())));
}

bool JtWrep::setSpineCurveOnBundle(JtWrepBundle* bundle, const Jt::SharedPtr<JtBrepXYZCurve>& spine) {
    return bundle && spine && (bundle->spine = spine, true);
}
bool JtWrep::setStartNodeOnBundle(JtWrepBundle* bundle, const JtWrepNode* node) {
    // Keeps the node's position, not the pointer, so the node has to belong to this wrep.
    return bundle && node && (bundle->startNode = node->place, true);
}
bool JtWrep::setEndNodeOnBundle(JtWrepBundle* bundle, const JtWrepNode* node) {
    return bundle && node && (bundle->endNode = node->place, true);
}
bool JtWrep::setPointOnNode(JtWrepNode* node, const std::shared_ptr<JtBrepPoint>& point) {
    return node && point && (node->point = point, true);
}

bool JtWrep::removeHarnessFromWrep(const JtWrepHarness* harness) { return erase(harnesses, harness) >= 0; }

bool JtWrep::removeBundleFromHarness(const JtWrepHarness* harness, const JtWrepBundle* bundle) {
    // The harness comes in as const. Finding it among the wrep's own gives one that may be
    // changed, and refuses one from elsewhere.
    for (JtWrepHarness& each : harnesses)
        if (const int gone = &each == harness ? erase(each.bundles, bundle) : -1; gone >= 0) {
            // Segments count from 1, hence gone + 1: when the bundle at position 1 goes, a
            // segment's 2 becomes 0 and its 3 becomes 2.
            for (JtWrepWire& wire : each.wires)
                for (JtWrepSegment& segment : wire.segments) closeGap(segment.bundleIndex, gone + 1, 0);
            return true;
        }
    return false;
}

bool JtWrep::removeWireFromHarness(const JtWrepHarness* harness, const JtWrepWire* wire) {
    for (JtWrepHarness& each : harnesses)
        if (&each == harness) return erase(each.wires, wire) >= 0;
    return false;
}

bool JtWrep::removeSegmentFromWire(const JtWrepWire* wire, const JtWrepSegment* segment) {
    for (JtWrepHarness& harness : harnesses)
        for (JtWrepWire& each : harness.wires)
            if (&each == wire) return erase(each.segments, segment) >= 0;
    return false;
}

bool JtWrep::removeSpineCurve(const JtBrepXYZCurve* spine) {
    // Goes through all bundles rather than stopping at the first, since several may share one
    // curve.
    bool found = false;
    for (JtWrepHarness& harness : harnesses)
        for (JtWrepBundle& each : harness.bundles)
            if (spine && each.spine.get() == spine) each.spine.reset(), found = true;
    return found;
}

bool JtWrep::removeNode(const JtWrepNode* node) {
    const int gone = erase(nodes, node);
    if (gone < 0) return false;
    // The node is destroyed by now, so the renumbering goes by its old position alone. Places have
    // to shift along with the bundles' indexes, or a later setStartNodeOnBundle() would store a
    // wrong one.
    for (JtWrepNode& each : nodes) each.place -= each.place > gone;
    for (JtWrepHarness& harness : harnesses)
        for (JtWrepBundle& each : harness.bundles)
            closeGap(each.startNode, gone, -1), closeGap(each.endNode, gone, -1);
    return true;
}

bool JtWrep::removePoint(const JtBrepPoint* point) {
    bool found = false;
    for (JtWrepNode& node : nodes)
        if (point && node.point.get() == point) node.point.reset(), found = true;
    return found;
}

int JtWrep::numBundlesOnHarness(const JtWrepHarness* harness) const {
    return harness ? int(harness->bundles.size()) : 0;
}
JtWrepBundle* JtWrep::bundle(JtWrepHarness* harness, int i) const {
    // Walks the list from its first bundle, so the time grows with i.
    return i >= 0 && i < numBundlesOnHarness(harness) ? &*std::next(harness->bundles.begin(), i) : nullptr;
}

void JtWrep::write(Jt::GeometryWriter& out) const { transferWrep(out, *this); }
void JtWrep::read(Jt::GeometryReader& in) { transferWrep(in, *this); }

bool JtWrep::getBBox(JtBox3f& box) const {
    JtBox3d all;
    for (const JtWrepNode& node : nodes)
        if (node.point) all.extend(node.point->position());
    for (const JtWrepHarness& harness : harnesses)
        for (const JtWrepBundle& bundle : harness.bundles)
            if (JtBox3d own; bundle.spine && bundle.spine->getBBox(own.min, own.max)) all.extend(own);
    // The caller's box grows, while the answer speaks of this wrep alone: false when no point or
    // spine gave bounds, whatever the box held before.
    box.extend(toFloatBox(all));
    return all.valid();
}

Jt::SharedPtr<JtWrep> JtWireSet::wrep() const {
    // Null when the wrep can't be had or the value is of another type.
    return _wrep.ensure() ? Jt::as<JtWrep>(_wrep.value()) : nullptr;
}

void JtWireSet::ownBounds(Bounds& out, bool) const {
    // wrep() would load the value, so it is called just when that has already happened.
    if (_wrep.loaded())
        wrep()->getBBox(out.box);
    else if (_wrep.have())
        out = bounds(); // as it was when the file was written
}
