#include <quill/tarn/precise/JtWrep.h>

#include <quill/JtBrep/geometry/UlpGeometry.h>
#include <quill/tarn/precise/StoredFields.h>

namespace {

template <class IO, class Wrep> void transferWrep(IO& io, Wrep& wrep) {
    using Jt::transferList;
    io(wrep.tag);
    transferList(io, wrep.nodes, [&](auto& node) { io(node.tag), Jt::transfer(io, node.point); });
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
                int position = segment.bundleIndex - 1;
                io(segment.tag);
                Jt::transferIndex(io, position, harness.bundles.size());
                if constexpr (Jt::reads<IO>) segment.bundleIndex = position + 1;
            });
        });
    });
}

} // namespace

void JtWrep::write(Jt::GeometryWriter& out) const { transferWrep(out, *this); }
void JtWrep::read(Jt::GeometryReader& in) { transferWrep(in, *this); }

bool JtWrep::getBBox(JtBox3f& box) const {
    JtBox3d all;
    for (const JtWrepNode& node : nodes) all.extend(node.point.position());
    for (const JtWrepHarness& harness : harnesses)
        for (const JtWrepBundle& bundle : harness.bundles)
            if (JtBox3d own; bundle.spine && bundle.spine->getBBox(own.min, own.max)) all.extend(own);
    box.extend(toFloatBox(all));
    return all.valid();
}

Jt::SharedPtr<JtWrep> JtWireSet::wrep() const {
    return _wrep.ensure() ? Jt::as<JtWrep>(_wrep.value()) : nullptr;
}

void JtWireSet::ownBounds(Bounds& out, bool) const {
    if (_wrep.loaded())
        wrep()->getBBox(out.box);
    else if (_wrep.have())
        out = bounds(); // as it was when the file was written
}
