/*
 * Turns selected faces of a boundary representation into triangle strips and adds them to a mesh.
 * Faces and edges are worked on in parallel, each crew member with a Worker of its own, while
 * flags on the faces and edges say what is still to be done. The run method repeats sampling, loop
 * building and triangulation until no face asks for finer samples. After that, fillMesh gathers
 * the strips from the workers, and badFaces names the selected faces that failed.
 */
#include <quill/JtBrep/BrepTessellation.h>

#include <quill/JtBrep/UlpGeometry.h>

#include <numbers>

namespace quill {

// The bindings are read from _mesh because the parameter has been moved from by then. There is one
// Worker for each crew member, which forFaces and forEdges rely on when they index by member.
BrepTessellation::BrepTessellation(const Brep& brep, const JtBrepTessParams& params, const JtBox3f& modelBox,
                                   const std::vector<Index>& faces, Jt::SharedPtr<JtTopoMesh> mesh,
                                   WorkCrew& crew)
    : _brep(brep), _params(params), _modelBox(modelBox), _mesh(std::move(mesh)),
      _textured(Jt::Bindings(_mesh->bindings()).channel(0) > 0), _angularTol(params.angularTol()),
      _crew(crew), _faces(brep.numFaces()), _edges(brep.numEdges()), _workers(crew.size()) {
    // Only edges of selected faces become dirty, so the rest are never sampled. An edge that
    // several selected faces share is marked again without harm.
    for (Index f : faces) {
        _faces[f].selected = _faces[f].needsGrid = true;
        for (Index l = brep.faceLoops[f]; l < brep.faceLoops[f + 1]; ++l)
            for (Index c = brep.loopCoedges[l]; c < brep.loopCoedges[l + 1]; ++c)
                if (const Index e = brep.edgeOfCoedge(c); e != Brep::none) _edges[e].dirty = true;
    }
}

JtBox3f BrepTessellation::modelBox(const Brep& brep, WorkCrew& crew) {
    std::vector<JtBox3f> faces(brep.numFaces()), edges(brep.numEdges());
    // One range covers both kinds: with 6 faces and 12 edges, 8 stands for edge 2. Each step
    // writes only its own box, so no lock is needed.
    crew.forEach(brep.numFaces() + brep.numEdges(), [&](Index i, int) {
        try {
            if (i < faces.size()) {
                if (const auto surface = brep.faceSurface(i)) faces[i] = surface->box();
            } else if (const auto curve = brep.edgeXYZCurve(i -= Index(faces.size()))) {
                curve->getBBox(edges[i].min, edges[i].max);
            }
        } catch (const Jt::StdException&) { // it will be a bad one when its turn comes
        }
    });
    // Boxes without a finite diagonal are left out, since a single unbounded surface would
    // otherwise make the whole sum infinite.
    const auto all = [](const std::vector<JtBox3f>& boxes) {
        JtBox3f sum;
        for (const JtBox3f& box : boxes)
            if (std::isfinite(box.diagonal())) sum.extend(box);
        return sum;
    };
    return cutToEdges(all(faces), all(edges));
}

// A face whose work throws is marked bad and skipped by every later call, so one broken face
// doesn't stop the others.
void BrepTessellation::forFaces(const std::function<void(Index, Worker&)>& work) {
    _crew.forEach(Index(_faces.size()), [&](Index f, int member) {
        if (!_faces[f].selected || _faces[f].bad) return;
        try {
            work(f, _workers[member]);
        } catch (const Jt::StdException&) {
            _faces[f].bad = true;
        }
    });
}

void BrepTessellation::forEdges(EdgeKind kind, const std::function<void(Index, Worker&)>& work) {
    _crew.forEach(Index(_edges.size()), [&](Index e, int member) {
        if (!_edges[e].dirty || _edges[e].kind != kind) return;
        try {
            work(e, _workers[member]);
        } catch (const Jt::StdException&) {
            // The edge isn't tried again, and the faces on it become bad, because their loops
            // can't be closed without its samples.
            _edges[e].dirty = false;
            for (Index c : _brep.coedgesOfEdge(e))
                if (c != Brep::none) _faces[_brep.faceOfLoop(_brep.loopOfCoedge(c))].bad = true;
        }
    });
}

/// Collapsed edges last: they follow the others.
void BrepTessellation::sampleEdges(int pass) {
    // Runs only after the sampling has succeeded, since an exception leaves the lambda first. The
    // pass number is what hasNewSamples looks for.
    const auto done = [&](Index e) {
        _edges[e].sampledIn = pass;
        _edges[e].dirty = false;
    };
    forEdges(EdgeKind::Regular, [&](Index e, Worker& worker) {
        sampleEdge(e, worker);
        done(e);
    });
    forEdges(EdgeKind::Collapsed, [&](Index e, Worker&) {
        sampleCollapsedEdge(e);
        done(e);
    });
}

bool BrepTessellation::hasNewSamples(Index f, int pass) const {
    for (Index l = _brep.faceLoops[f]; l < _brep.faceLoops[f + 1]; ++l)
        for (Index c = _brep.loopCoedges[l]; c < _brep.loopCoedges[l + 1]; ++c)
            if (const Index e = _brep.edgeOfCoedge(c); e != Brep::none && _edges[e].sampledIn == pass)
                return true;
    return false;
}

namespace {

// The lower limit is 180 / 36 = 5 degrees. A tolerance of zero or less sets no limit and counts as
// 90 degrees, so that there is something to halve.
constexpr float leastAngularTol = std::numbers::pi_v<float> / 36;
float angleOf(float tolerance) { return tolerance > 0 ? tolerance : std::numbers::pi_v<float> / 2; }

} // namespace

bool BrepTessellation::mayRefine(const Face& face) const {
    return _params.tessLogicType() == JtBrepTessParams::tRefine && angleOf(face.angularTol) > leastAngularTol;
}

void BrepTessellation::run() {
    // Loops that cross in the parameter plane, or triangles that turn over in space, were sampled too
    // coarsely. Then the angular tolerance is halved for the faces and edges concerned, until all is well or
    // it can't get smaller.
    forEdges(EdgeKind::Unknown, [&](Index e, Worker&) { classifyEdge(e); });
    // Atomic because refine sets it from several threads at once.
    std::atomic<bool> again{true};
    for (int pass = 0; again; ++pass) {
        again = false;
        const auto refine = [&](Face& face) { again = face.needsGrid = true; };
        // Grids come first, then the edges, then the loops, which are built from the edge samples.
        // Each call of forFaces or sampleEdges covers all its faces or edges before the next one
        // starts.
        forFaces([&](Index f, Worker& worker) {
            if (!_faces[f].needsGrid) return;
            sampleFace(f, worker);
            _faces[f].needsGrid = _faces[f].complete = false;
        });
        sampleEdges(pass);
        forFaces([&](Index f, Worker& worker) {
            // This also catches a face that wasn't refined itself but shares an edge with one that
            // was. Its loops are built anew, so both sides keep the same points along that edge.
            if (!hasNewSamples(f, pass)) return;
            buildLoops(f);
            _faces[f].complete = false;
            if (mayRefine(_faces[f]) && refineCrossings(f, worker)) refine(_faces[f]);
        });
        // While any face still waits for finer samples, triangulating would be wasted, since
        // shared edges may change once more. Faces that are already complete are passed over.
        if (!again)
            forFaces([&](Index f, Worker& worker) {
                if (_faces[f].complete) return;
                _faces[f].complete = true;
                if (!completeFace(f, worker)) refine(_faces[f]);
            });
        // From 30 degrees the passes go to 15, 7.5 and then 5, where it stays. Faces that aren't
        // marked again keep the samples they have.
        _angularTol = std::max(angleOf(_angularTol) / 2, leastAngularTol);
    }
}

std::vector<std::uint32_t> BrepTessellation::badFaces() const {
    std::vector<Index> bad;
    for (Index f = 0; f < _faces.size(); ++f)
        if (_faces[f].selected && _faces[f].bad) bad.push_back(f);
    return bad;
}

// Strips count from zero, so they are shifted behind what is already here. With 10 vertices and 30
// indices present, index 2 becomes 12 and an end of 4 becomes 34. The first end of the strips is
// skipped because the last one here already stands for it.
void BrepTessellation::Triangles::append(const PVStrips& strips, bool textured) {
    const auto firstVertex = Index(positions.size()), firstIndex = Index(indices.size());
    if (ends.empty()) ends.push_back(0);
    const auto add = [](auto& to, const auto& from) { to.append(from.data(), from.size()); };
    add(positions, strips.positions);
    add(normals, strips.normals);
    add(flags, strips.flags);
    add(sourceRefs, strips.sourceRefs);
    if (textured) add(texCoords, strips.texCoords);
    add(indices, strips.indices);
    for (std::size_t i = firstIndex; i < indices.size(); ++i) indices[i] += firstVertex;
    for (std::size_t i = 1; i < strips.ends.size(); ++i) ends.push_back(firstIndex + strips.ends[i]);
}

void BrepTessellation::fillMesh(GuardedVertexInfoList& info) const {
    // Every face has its place in common arrays, so all threads can copy at once.
    struct Place {
        std::size_t vertex, strip, index;
    };
    // Running sums with one entry more than there are faces: the difference of neighbours is what
    // a face owns. Faces with 4, 0 and 6 vertices give 0, 4, 4, 10. Bad and empty faces keep the
    // sum unchanged and so are skipped when copying.
    std::vector<Place> places(_faces.size() + 1, Place{0, 0, 0});
    Jt::PrimArrays prims;
    for (Index f = 0; f < _faces.size(); ++f) {
        const Face& face = _faces[f];
        Place& next = places[f + 1] = places[f];
        if (face.bad || face.endStrip == face.firstStrip) continue;
        const Jt::Array<Index>& ends = _workers[face.worker].done.ends;
        prims.groups.push_back({f, unsigned(next.strip)});
        next.vertex += face.endVertex - face.firstVertex;
        next.strip += face.endStrip - face.firstStrip;
        next.index += ends[face.endStrip] - ends[face.firstStrip];
    }
    const auto [numVertices, numStrips, numIndices] = places.back();

    // Both locks are held to the end, because the counts of records and infos taken below must
    // still be right when the new ones are added.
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
    // Zeros matter here: at most two texture components are copied per vertex, and colours not at
    // all.
    if (texture > 0) records.channels[0].resize(texture * numVertices, 0);
    if (bindings.colors() > 0) records.colors.resize(bindings.colors() * numVertices, 0);
    info.items.resizeToFill(firstInfo + numVertices);
    prims.primEnds.resize(numStrips + 1);
    prims.primEnds[0] = 0;
    prims.indices.resizeToFill(numIndices);
    _crew.forEach(Index(_faces.size()), [&](Index f, int) {
        const auto [vertex, strip, index] = places[f];
        const std::size_t count = places[f + 1].vertex - vertex, strips = places[f + 1].strip - strip;
        if (count == 0) return;
        const Face& face = _faces[f];
        const Triangles& done = _workers[face.worker].done;
        std::copy_n(done.positions[face.firstVertex].data(), 3 * count, &records.coords[3 * vertex]);
        if (bindings.normals())
            std::copy_n(done.normals[face.firstVertex].data(), 3 * count, &records.normals[3 * vertex]);
        if (bindings.flags()) std::copy_n(&done.flags[face.firstVertex], count, &records.flags[vertex]);
        for (std::size_t i = 0; i < count; ++i) {
            const PVSourceRef& source = done.sourceRefs[face.firstVertex + i];
            // Infos are stored in the order of the vertex records, so the two can be matched by
            // position.
            info.items[firstInfo + vertex + i] = {Index(source.id), source.first, source.second};
            for (int c = 0; c < std::min(texture, 2); ++c)
                records.channels[0][texture * (vertex + i) + c] = done.texCoords[face.firstVertex + i][c];
        }
        // The ends are moved from the worker's index array to the common one: 100, 104, 109 with
        // index = 20 become 24 and 29. The start at 20 is written by the face before, or is the 0
        // set above.
        const Index* ends = &done.ends[face.firstStrip];
        for (std::size_t s = 1; s <= strips; ++s)
            prims.primEnds[strip + s] = Index(index) + ends[s] - ends[0];
        // May wrap below zero, which is harmless in unsigned arithmetic: with no records yet,
        // vertex = 4 and firstVertex = 10, index 12 still becomes 6.
        const Index shift = Index(firstRecord + vertex) - Index(face.firstVertex);
        for (Index i = 0; i < ends[strips] - ends[0]; ++i)
            prims.indices[index + i] = done.indices[ends[0] + i] + shift;
    });

    bool done = true;
    // An empty mesh takes over the arrays as they are. Otherwise they are appended face by face;
    // the indices already include firstRecord, so the number returned in first isn't needed.
    if (firstRecord == 0 && _mesh->numPrims() == 0) {
        done = pool->adopt(std::move(records)) && _mesh->adopt(std::move(prims));
    } else {
        const float* channels[Jt::Bindings::numChannels] = {records.channels[0].data()};
        unsigned first;
        done =
            pool->addVtxRecords(unsigned(numVertices), first, records.coords.data(), records.normals.data(),
                                nullptr, channels, reinterpret_cast<const bool*>(records.flags.data()));
        for (Index f = 0; f < _faces.size() && done; ++f)
            done = _mesh->addPrimitives(f, unsigned(places[f + 1].strip - places[f].strip),
                                        &prims.primEnds[places[f].strip], prims.indices.data());
    }
    if (!done) Jt::throwStdExceptionFromErrorState();
}

} // namespace quill
