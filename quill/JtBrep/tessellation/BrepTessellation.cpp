/*
 * Meshes the chosen faces of a body on several threads and copies the triangles into a mesh. The
 * constructor marks faces and edges, run works on them in passes, and fillMesh and badFaces read
 * the result afterwards. A pass makes the grids that are due, samples the dirty edges and rebuilds
 * the loops along them; faces are completed only in a pass where no loop asks for more. Threads
 * pass requests to each other through atomic marks on faces and edges, which the next pass picks
 * up.
 */
#include <quill/JtBrep/tessellation/BrepTessellation.h>

#include <quill/JtBrep/geometry/UlpGeometry.h>
#include <quill/JtBrep/tessellation/ArcSteps.h>
#include <quill/tarn/base/threads/Parallel.h>

#include <algorithm>
#include <numbers>

namespace quill {

BrepTessellation::BrepTessellation(const Brep& brep, const JtBrepTessParams& params, const JtBox3f& modelBox,
                                   const std::vector<Index>& faces, Jt::SharedPtr<JtTopoMesh> mesh,
                                   std::size_t threads)
    : _brep(brep), _params(params), _modelBox(modelBox), _mesh(std::move(mesh)),
      _textured(Jt::Bindings(_mesh->bindings()).channel(0) > 0), _faces(brep.numFaces()),
      _edges(brep.numEdges()), _workers(threads) {
    // An angle of 0 sets no limit of its own; angleOf reads it as a quarter turn.
    const float angle = std::clamp(params.angularTol(), 0.f, std::numbers::pi_v<float>);
    for (Edge& edge : _edges) edge.angularTol = angle;
    for (Index f : faces) {
        _faces[f].selected = _faces[f].needsGrid = true;
        _faces[f].angularTol = _faces[f].edgeAngularTol = angle;
        // Edges without a chosen face stay unmarked, and forEdges passes them by.
        for (Index l = brep.faceLoops[f]; l < brep.faceLoops[f + 1]; ++l)
            for (Index c = brep.loopCoedges[l]; c < brep.loopCoedges[l + 1]; ++c)
                if (const Index e = brep.edgeOfCoedge(c); e != Brep::none) _edges[e].dirty = true;
    }
}

JtBox3f BrepTessellation::modelBox(const Brep& brep, std::size_t threads) {
    struct alignas(64) Boxes {
        JtBox3f faces, edges;
    };
    // Each thread extends boxes of its own, in separate cache lines, so no lock is needed until
    // they are joined below.
    std::vector<Boxes> ofThreads(threads);
    Jt::parallelIfLong(
        brep.numFaces() + brep.numEdges(), threads, [&](std::size_t number, std::size_t thread) {
            const auto i = Index(number);
            try {
                const bool isFace = i < brep.numFaces();
                // Numbers past the faces are edges: with 10 faces, number 12 is edge 2.
                const JtBox3f box = isFace ? boxInsideFace(brep, i) : boxOfEdge(brep, i - brep.numFaces());
                // A box without a finite size would spoil the total for the whole body, so it is
                // left out.
                if (std::isfinite(box.diagonal()))
                    (isFace ? ofThreads[thread].faces : ofThreads[thread].edges).extend(box);
            } catch (const Jt::StdException&) { // it will be a bad one when its turn comes
            }
        });
    Boxes all;
    for (const Boxes& boxes : ofThreads) {
        all.faces.extend(boxes.faces);
        all.edges.extend(boxes.edges);
    }
    return cutToEdges(all.faces, all.edges);
}

/// The storage of the last small body that this thread meshed alone. Most bodies are small, and taking it
/// from the system for each takes longer than the mesh.
thread_local std::unique_ptr<BrepTessellation::Worker> BrepTessellation::_spare;

BrepTessellation::~BrepTessellation() {
    std::size_t vertices = 0;
    for (const Face& face : _faces) vertices += face.counts.vertices;
    // Only the storage of a small body is kept, so that an idle thread doesn't hold on to a large
    // one. A first slot that had no work leaves the old spare in place.
    if (!_workers[0] || std::max(vertices, _workers[0]->surfaces.grid.room()) > 20'000) return;
    // The lists of faces and edges point into this arena, so it may be emptied only now that
    // nobody reads them any more.
    _workers[0]->arena = {};
    _spare = std::move(_workers[0]);
}

BrepTessellation::Worker& BrepTessellation::worker(std::size_t thread) {
    std::unique_ptr<Worker>& own = _workers[thread];
    // Workers are made on first use. Each thread touches only its own slot, and only number 0 may
    // take the spare, so this needs no lock.
    if (!own) own = thread == 0 && _spare ? std::move(_spare) : std::make_unique<Worker>();
    return *own;
}

void BrepTessellation::forFaces(const std::function<void(Index, Worker&)>& work) {
    Jt::parallelIfLong(_faces.size(), _workers.size(), [&](std::size_t number, std::size_t thread) {
        const auto f = Index(number);
        // A face that went bad in an earlier step is skipped from then on.
        if (!_faces[f].selected || _faces[f].bad) return;
        try {
            work(f, worker(thread));
        } catch (const Jt::StdException&) {
            // Only core errors are kept to the one face; other exceptions leave this function.
            _faces[f].bad = true;
        }
    });
}

void BrepTessellation::forEdges(EdgeKind kind, const std::function<void(Index, Worker&)>& work) {
    Jt::parallelIfLong(_edges.size(), _workers.size(), [&](std::size_t number, std::size_t thread) {
        const auto e = Index(number);
        if (!_edges[e].dirty || _edges[e].kind != kind) return;
        try {
            work(e, worker(thread));
        } catch (const Jt::StdException&) {
            // Without this, later passes would try the failed edge again.
            _edges[e].dirty = false;
            for (Index c : _brep.coedgesOfEdge(e))
                if (c != Brep::none) _faces[_brep.faceOfLoop(_brep.loopOfCoedge(c))].bad = true;
        }
    });
}

namespace {

constexpr float leastAngularTol = std::numbers::pi_v<float> / 36;
float angleOf(float tolerance) { return tolerance > 0 ? tolerance : std::numbers::pi_v<float> / 2; }

} // namespace

bool BrepTessellation::isFinest(float tolerance) { return angleOf(tolerance) <= leastAngularTol; }

void BrepTessellation::halve(float& tolerance) {
    // Goes down to 5 degrees and no further: 40 becomes 20, and 8 becomes 5. The outer minimum
    // keeps a tolerance that was finer from the start, so 3 stays 3. An unset one goes from 90 to
    // 45.
    tolerance = std::min(angleOf(tolerance), std::max(angleOf(tolerance) / 2, leastAngularTol));
}

/// Collapsed edges last: they follow the others.
void BrepTessellation::sampleEdges(int pass) {
    const auto sample = [&](EdgeKind kind, void (BrepTessellation::*take)(Index, Worker&)) {
        forEdges(kind, [&](Index e, Worker& worker) {
            // The request is read and cleared in one step. Two faces that both asked for finer
            // samples thus halve the tolerance once, not twice.
            if (_edges[e].finer.exchange(false)) halve(_edges[e].angularTol);
            (this->*take)(e, worker);
            // By this number hasNewSamples finds the faces to rebuild in the same pass.
            _edges[e].sampledIn = pass;
            _edges[e].dirty = false;
        });
    };
    sample(EdgeKind::Regular, &BrepTessellation::sampleEdge);
    sample(EdgeKind::Collapsed, &BrepTessellation::sampleCollapsedEdge);
}

// Also true when the neighbour asked for the new samples: both faces have to follow the same ones,
// or a gap would open between them.
bool BrepTessellation::hasNewSamples(Index f, int pass) const {
    for (Index l = _brep.faceLoops[f]; l < _brep.faceLoops[f + 1]; ++l)
        for (Index c = _brep.loopCoedges[l]; c < _brep.loopCoedges[l + 1]; ++c)
            if (const Index e = _brep.edgeOfCoedge(c); e != Brep::none && _edges[e].sampledIn == pass)
                return true;
    return false;
}

/// Each try makes the whole grid again, and one near its limit can't get much finer. A damaged face never
/// gets sound.
bool BrepTessellation::mayRetry(const Face& face) const {
    // The limit is 250,000 cells: a grid of 400 by 600 lines may be tried again, one of 500 by 500
    // may not.
    return _params.tessLogicType() == JtBrepTessParams::tRefine && double(face.effort) < mostCells / 4 &&
           double(face.lines[0].size()) * double(face.lines[1].size()) < mostCells / 4;
}

/// Halves the angular tolerances of a face and all its edges: in a thin band it may be the edge across that
/// cuts the corner. False when none can get smaller.
bool BrepTessellation::refineAngles(Index f) {
    Face& face = _faces[f];
    if (!mayRetry(face)) return false;
    // Asked before halving, because a step from 8 to 5 degrees is still a gain, although the
    // tolerance counts as finest afterwards.
    bool any = !isFinest(face.angularTol);
    if (any) face.needsGrid = true;
    halve(face.angularTol);
    halve(face.edgeAngularTol);
    // Loops of a face are numbered in a row, and so are their coedges, so one range covers them
    // all.
    for (Index c = _brep.loopCoedges[_brep.faceLoops[f]]; c < _brep.loopCoedges[_brep.faceLoops[f + 1]]; ++c)
        if (const Index e = _brep.edgeOfCoedge(c); e != Brep::none && !isFinest(_edges[e].angularTol))
            any = _edges[e].finer = _edges[e].dirty = true;
    return any;
}

void BrepTessellation::run() {
    // Loops that cross in the parameter plane, or triangles that turn over in space, were sampled too
    // coarsely. Then the edges concerned get more samples, until all is well or they have enough.
    forEdges(EdgeKind::Unknown, [&](Index e, Worker&) { classifyEdge(e); });
    std::atomic<bool> again{true};
    for (int pass = 0; again; ++pass) {
        // Cleared before the threads start; any of them may set it to ask for another pass.
        again = false;
        forFaces([&](Index f, Worker& worker) {
            if (!_faces[f].needsGrid) return;
            sampleFace(f, worker);
            _faces[f].needsGrid = _faces[f].complete = false;
        });
        sampleEdges(pass);
        forFaces([&](Index f, Worker& worker) {
            if (!hasNewSamples(f, pass)) return;
            buildLoops(f, worker);
            _faces[f].complete = false;
            // Only the first pass looks for slim loops; later ones deal with crossings alone.
            if (pass == 0 && refineSlimLoops(f)) again = true;
            if (_params.tessLogicType() == JtBrepTessParams::tRefine && refineCrossings(f, worker))
                again = true;
        });
        // Triangles made now would be lost if a loop still changed, so they wait until no face has
        // asked for more samples.
        if (!again)
            forFaces([&](Index f, Worker& worker) {
                if (_faces[f].complete) return;
                // A new grid or new edge samples clear this mark. Faces that neither has touched
                // keep their triangles through later passes.
                _faces[f].complete = true;
                if (!completeFace(f, worker)) again = true;
            });
    }
}

std::vector<std::uint32_t> BrepTessellation::badFaces() const {
    std::vector<Index> bad;
    for (Index f = 0; f < _faces.size(); ++f)
        if (_faces[f].selected && _faces[f].bad) bad.push_back(f);
    return bad;
}

void BrepTessellation::fillMesh(GuardedVertexInfoList& info, std::span<const Index> groups) const {
    const auto groupOf = [&](Index f) { return groups.empty() ? f : groups[f]; };
    // Every face has its place in common arrays, so all threads can copy at once.
    std::vector<Counts> places(_faces.size() + 1);
    Jt::PrimArrays prims;
    for (Index f = 0; f < _faces.size(); ++f) {
        // Bad faces and those without strips take no room. Faces with 10, 0 and 6 vertices get the
        // places 0, 10 and 10, and the total is 16.
        const bool isThere = !_faces[f].bad && _faces[f].counts.strips > 0;
        if (isThere) prims.groups.push_back({groupOf(f), unsigned(places[f].strips)});
        places[f + 1] = places[f] + (isThere ? _faces[f].counts : Counts());
    }
    const auto [numVertices, numStrips, numIndices] = places.back();

    // Both locks are held to the end, because the first free record and item read below must still
    // be right when the new ones are added.
    const ScopedTopoMeshWrite lock(_mesh);
    const ReadWriteMutexGuard guard(info.mutex);
    const Jt::SharedPtr<JtVertexRecordPool> pool = _mesh->vtxRecPool();
    const Jt::Bindings bindings(pool->bindings());
    const std::size_t firstRecord = pool->numVtxRecs(), firstInfo = info.items.size();
    const int texture = bindings.channel(0);
    Jt::VertexArrays records;
    records.coords.resizeToFill(3 * numVertices);
    if (bindings.normals()) records.normals.resizeToFill(3 * numVertices);
    if (bindings.flags()) records.flags.resize(numVertices);
    // Filled with 0, since the copy below writes two components at most.
    if (texture > 0) records.channels[0].resize(texture * numVertices, 0);
    if (bindings.colors() > 0) records.colors.resize(bindings.colors() * numVertices, 0);
    info.items.resizeToFill(firstInfo + numVertices);
    // One entry more than there are strips: each strip runs from its entry to the next, and the
    // first starts at 0.
    prims.primEnds.resize(numStrips + 1);
    prims.primEnds[0] = 0;
    prims.indices.resizeToFill(numIndices);
    const auto copy = [&](const Strips& from, const Counts& to, const Jt::UVBox<float>& piece) {
        const std::size_t count = from.positions.size(), vertex = to.vertices;
        if (bindings.normals())
            std::memcpy(&records.normals[3 * vertex], from.normals.data(), from.normals.size_bytes());
        if (bindings.flags()) std::ranges::copy(from.flags, &records.flags[vertex]);
        for (std::size_t i = 0; i < count; ++i) {
            for (int c = 0; c < 3; ++c)
                records.coords[3 * (vertex + i) + c] = float(from.positions[i][c] + _brep.origin[c]);
            const PVSourceRef& source = from.sourceRefs[i];
            info.items[firstInfo + vertex + i] = {Index(source.id), source.first, source.second};
            for (int c = 0; c < std::min(texture, 2); ++c)
                records.channels[0][texture * (vertex + i) + c] =
                    std::lerp(piece.min[c], piece.max[c], from.texCoords[i][c]);
        }
        // Entry 0 is skipped, as the strip before has already written that place. Ends of 5 and 9
        // in a list placed at index 30 become 35 and 39.
        for (std::size_t s = 1; s < from.ends.size(); ++s)
            prims.primEnds[to.strips + s] = Index(to.indices) + from.ends[s];
        // Vertex numbers count from the pool's start: with 100 records there before and this list
        // placed at 20, vertex 3 becomes 123.
        for (std::size_t i = 0; i < from.indices.size(); ++i)
            prims.indices[to.indices + i] = Index(firstRecord + vertex) + from.indices[i];
    };
    Jt::parallelIfLong(_faces.size(), _workers.size(), [&](std::size_t f, std::size_t) {
        // Equal places mean that the face was left out above. The others write to ranges that
        // don't overlap, so the threads need no lock among themselves.
        if (places[f + 1].strips == places[f].strips) return;
        Counts place = places[f];
        const Jt::UVBox<float> whole{{0, 0}, {1, 1}};
        for (const Strips& strips : _faces[f].triangles) {
            copy(strips, place, _brep.texturePieces.empty() ? whole : _brep.texturePieces[f]);
            // The lists of one face follow each other within its place.
            place = place + strips.counts();
        }
    });

    bool done = true;
    // An empty mesh can take over the arrays whole, as all numbers in them start from 0. Otherwise
    // the records are appended and the strips added face by face.
    if (firstRecord == 0 && _mesh->numPrims() == 0) {
        done = pool->adopt(std::move(records)) && _mesh->adopt(std::move(prims));
    } else {
        const float* channels[Jt::Bindings::numChannels] = {records.channels[0].data()};
        unsigned first;
        done =
            pool->addVtxRecords(unsigned(numVertices), first, records.coords.data(), records.normals.data(),
                                nullptr, channels, reinterpret_cast<const bool*>(records.flags.data()));
        // The ends are shifted to the face's first strip but the indices are passed whole, because
        // the ends count from the start of the common array.
        for (Index f = 0; f < _faces.size() && done; ++f)
            done = _mesh->addPrimitives(groupOf(f), unsigned(places[f + 1].strips - places[f].strips),
                                        &prims.primEnds[places[f].strips], prims.indices.data());
    }
    if (!done) Jt::throwStdExceptionFromErrorState();
}

} // namespace quill
