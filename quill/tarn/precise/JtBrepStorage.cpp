/*
 * Stores the tables of a B-rep and reads them back through one template, so both directions share
 * one order of fields. Tags and child lists aren't written: reading derives them from the order of
 * the tables and from the parent indexes. write() makes room for the numbers first and then runs
 * the same transfer as read().
 */
#include <quill/tarn/precise/JtBrep.h>

#include <quill/tarn/precise/StoredFields.h>

/// Each table refers only to those before it, and an entity to its parent.
template <class IO, class Brep> void JtBrep::transfer(IO& io, Brep& brep) {
    using Jt::transferIndex;
    using Jt::transferList;
    const auto entities = [&](auto& all, auto&& fields) {
        transferList(io, all, [&](auto& entity) {
            // Needs the list to end with this entity: the third one read finds a size of 3 and
            // gets tag 2.
            if constexpr (Jt::reads<IO>) entity._tag = int(all.size()) - 1;
            Jt::transfer(io, entity._cadTag);
            fields(entity);
        });
    };
    const auto nested = [&](auto& all, auto& parents, auto&& fields) {
        entities(all, [&](auto& entity) {
            transferIndex(io, entity._parent, parents.size());
            // The parents' table is complete by now. Children come back in the order of their own
            // table, and a negative index leaves the entity without a parent.
            if constexpr (Jt::reads<IO>)
                if (entity._parent >= 0) parents[entity._parent]._children.push_back(entity._tag);
            fields(entity);
        });
    };
    const auto geometry = [&](auto& held) { Jt::transfer(io, held); };
    const auto nothing = [](auto&) {};

    io(brep._hasCADTags);
    io(brep._single);
    transferList(io, brep._surfaces, geometry);
    transferList(io, brep._uvCurves, geometry);
    transferList(io, brep._xyzCurves, geometry);
    transferList(io, brep._points, geometry);
    entities(brep._vertices, [&](auto& vertex) { transferIndex(io, vertex._point, brep._points.size()); });
    entities(brep._edges, [&](auto& edge) {
        transferIndex(io, edge._curve, brep._xyzCurves.size());
        for (auto& vertex : edge._vertices) transferIndex(io, vertex, brep._vertices.size());
    });
    entities(brep._regions, nothing);
    nested(brep._shells, brep._regions, nothing);
    nested(brep._faces, brep._shells, [&](auto& face) {
        transferIndex(io, face._surface, brep._surfaces.size());
        io(face._reversed);
    });
    nested(brep._loops, brep._faces, [&](auto& loop) { io(loop._outer); });
    nested(brep._coedges, brep._loops, [&](auto& coedge) {
        transferIndex(io, coedge._edge, brep._edges.size());
        transferIndex(io, coedge._curve, brep._uvCurves.size());
        io(coedge._reversed);
    });
}

void JtBrep::write(Jt::GeometryWriter& out) const {
    // One surface and two curves give 512 + 320 = 832 bytes, which is room for 104 doubles.
    out.numbers.reals.reserveToFill(plainBytes() / sizeof(double));
    transfer(out, *this);
}
void JtBrep::read(Jt::GeometryReader& in) { transfer(in, *this); }

std::size_t JtBrep::plainBytes() const {
    return 512 * _surfaces.size() + 160 * (_uvCurves.size() + _xyzCurves.size());
}
