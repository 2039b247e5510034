/*
 * Builds triangle meshes in the store from batches of facets, answers queries about them and makes
 * a face with boundary loops from one. A mesh starts open and takes facets through add, given as
 * bare corner vectors or as indexed lists. MBL_MESH_complete then joins equal points and normals
 * and ends the adding. Facet queries and trimming go through completeMesh, which refuses an open
 * mesh, so they can count on joined indices. Corners are held three to a facet and count from
 * zero, while the ids handed out count from one.
 */
#include <quill/marbel/geometry/Evaluators.h>
#include <quill/marbel/model/Session.h>

#include <numeric>

using namespace marbel;

namespace {

const Mesh& completeMesh(int tag) {
    const Mesh& mesh = recordIn<Mesh>(store(), tag);
    require(mesh.complete, MB_MESH_OPEN);
    return mesh;
}

// Both calls of shifted can refuse, and the lists grow only after they have passed, so a refused
// batch leaves the mesh as it was.
void add(Mesh& mesh, const MBL_indexed& more) {
    require(!mesh.complete && more.numIndices % 3 == 0 &&
            more.vertexIndices.size() == std::size_t(more.numIndices));
    require(more.normalIndices.empty() || more.normalIndices.size() == more.vertexIndices.size());
    // The first batch with corners settles whether the mesh has normals, and later ones must
    // agree, or cornerNormals would no longer run parallel to corners.
    require(mesh.corners.empty() || more.vertexIndices.empty() ||
            mesh.cornerNormals.empty() == more.normalIndices.empty());
    const auto shifted = [&](const std::vector<double>& held, int count, const std::vector<double>& triples,
                             std::vector<int> indices) {
        require(count >= 0 && triples.size() == std::size_t(count) * 3 &&
                (held.size() + triples.size()) / 3 < MBL_LAST);
        require(std::ranges::all_of(triples, isModest));
        // Relative indices count from the batch's own first point, others from the first point of
        // the mesh. With 4 points held and 3 coming, a relative 2 becomes 6 and a relative 3 is
        // refused, while an absolute index may be 0 to 6.
        const int before = int(held.size() / 3), first = more.relative ? before : 0;
        for (int& index : indices) require(index >= 0 && index < before + count - first), index += first;
        return indices;
    };
    const std::vector<int> corners =
        shifted(mesh.points, more.numVertices, more.vertices, more.vertexIndices);
    const std::vector<int> cornerNormals =
        shifted(mesh.normals, more.numNormals, more.normals, more.normalIndices);
    const auto extend = [](auto& list, const auto& values) {
        list.insert(list.end(), values.begin(), values.end());
    };
    extend(mesh.points, more.vertices), extend(mesh.normals, more.normals);
    extend(mesh.corners, corners), extend(mesh.cornerNormals, cornerNormals);
}

/// Equal triples become one; they keep the order in which they first came.
void joinEqual(std::vector<double>& triples, std::vector<int>& indices) {
    std::map<MBL_vector, int> known;
    std::vector<int> moved;
    std::vector<double> kept;
    for (auto p = triples.begin(); p != triples.end(); p += 3) {
        // The size is read before the entry goes in, so a new triple gets the next free number.
        // Triples A, B, A give moved = 0, 1, 0, and an index of 2 becomes 0.
        const auto [entry, isNew] = known.try_emplace({p[0], p[1], p[2]}, int(known.size()));
        if (isNew) kept.insert(kept.end(), p, p + 3);
        moved.push_back(entry->second);
    }
    for (int& index : indices) index = moved[index];
    triples = std::move(kept);
}

/// The corners that a query asks for: first and past the last.
std::pair<std::size_t, std::size_t> cornersOf(const Mesh& mesh, const MBL_facet_query& query) {
    require(query.first >= 0 && query.maximum >= 0);
    // With 4 facets, first 2 and maximum 3 ask for corners 6 to 15 and get 6 to 12. A first past
    // the end gives an empty stretch.
    const std::size_t first = std::size_t(query.first) * 3, size = mesh.corners.size();
    return {std::min(first, size), std::min(first + std::size_t(query.maximum) * 3, size)};
}

/// Takes the triples that a stretch of corners uses, in their order, and answers where they stood.
std::vector<int> gather(std::span<const int> corners, const std::vector<double>& triples,
                        std::vector<int>& indices, std::vector<double>& values) {
    // Corners 7, 2, 7 give used = 2, 7 and indices 1, 0, 1, which point into the shortened values.
    std::vector<int> used(corners.begin(), corners.end());
    std::ranges::sort(used);
    used.erase(std::unique(used.begin(), used.end()), used.end());
    for (int corner : corners) indices.push_back(int(std::ranges::lower_bound(used, corner) - used.begin()));
    for (std::size_t index : used) values.insert(values.end(), &triples[index * 3], &triples[index * 3] + 3);
    return used;
}

/// The sides of facets that no other facet runs back along, joined into rings.
std::vector<MBL_pline> bordersOf(const Mesh& mesh) {
    // Filed under the lower corner first, a side counts +1 when run upwards and -1 when run
    // downwards, so neighbours that run it in opposite directions cancel. Sides match by index,
    // not by position, hence the need for joined points.
    std::map<std::pair<int, int>, int> surplus;
    for (std::size_t i = 0; i < mesh.corners.size(); ++i) {
        const int from = mesh.corners[i], to = mesh.corners[i % 3 == 2 ? i - 2 : i + 1];
        if (from != to) surplus[std::minmax(from, to)] += from < to ? 1 : -1;
    }
    std::multimap<int, int> sides;
    // What is left becomes directed sides again. A lone facet 0, 1, 2 leaves 0-1 and 1-2 at +1 and
    // 0-2 at -1, which gives 0 to 1, 1 to 2 and 2 to 0: one ring of three points.
    for (const auto& [side, count] : surplus)
        for (int i = 0; i < std::abs(count); ++i)
            sides.insert(count > 0 ? side : std::pair(side.second, side.first));
    std::vector<MBL_pline> rings;
    while (!sides.empty()) {
        MBL_pline& ring = rings.emplace_back(MBL_pline{.closed = true});
        const int start = sides.begin()->first;
        for (int at = start; ring.numPoints == 0 || at != start;
             ++ring.numPoints) { // as many sides leave a corner as reach it
            ring.points.insert(ring.points.end(), &mesh.points[std::size_t(at) * 3],
                               &mesh.points[std::size_t(at) * 3] + 3);
            at = sides.extract(at).mapped();
        }
    }
    return rings;
}

} // namespace

int MBL_STORE_create_mesh_empty(int storeTag, const MBL_mesh_options&, int& mesh) {
    return storeCall(storeTag, [&] { mesh = store().makeGeometry(Mesh()).tag; });
}

int MBL_MESH_add_facet_vectors(int mesh, int n, const double* corners, const double* normals, int&) {
    return storeCall([&] {
        require(n == 0 || (n > 0 && corners));
        // n counts corners, not facets, and add refuses it unless it is a multiple of 3. Each
        // corner brings a point of its own, which MBL_MESH_complete may join with others later.
        MBL_indexed more{true, n, {corners, corners + std::size_t(n) * 3}, 0, {}, n, std::vector<int>(n)};
        std::iota(more.vertexIndices.begin(), more.vertexIndices.end(), 0);
        if (normals) {
            more.numNormals = n;
            more.normals.assign(normals, normals + std::size_t(n) * 3);
            more.normalIndices = more.vertexIndices;
        }
        add(recordIn<Mesh>(store(), mesh), more);
    });
}

int MBL_MESH_add_facet_indices(int mesh, const MBL_indexed& more, int&) {
    return storeCall([&] { add(recordIn<Mesh>(store(), mesh), more); });
}

int MBL_MESH_complete(int tag, const MB_options&) {
    return storeCall([&] {
        Mesh& mesh = recordIn<Mesh>(store(), tag);
        // Completing twice is allowed and changes nothing; a mesh without facets is refused.
        if (mesh.complete) return;
        require(!mesh.corners.empty());
        joinEqual(mesh.points, mesh.corners);
        joinEqual(mesh.normals, mesh.cornerNormals);
        mesh.complete = true;
    });
}

int MBL_MESH_ask_n_facets(int mesh, const MB_options&, int& count) {
    return storeCall([&] { count = completeMesh(mesh).numFacets(); });
}

int MBL_MESH_ask_normal_type(int mesh, const MB_options&, int& type) {
    return storeCall([&] {
        // Answers for an open mesh too, unlike the other queries here.
        type = recordIn<Mesh>(store(), mesh).cornerNormals.empty() ? MBL_MESH_no_normals : MBL_MESH_normals;
    });
}

int MBL_MESH_ask_facets(int tag, const MBL_facet_query& query, MBL_facets& answer) {
    return storeCall([&] {
        const Mesh& mesh = completeMesh(tag);
        std::vector<MBL_facet> facets;
        for (auto [i, end] = cornersOf(mesh, query); i < end; ++i) {
            // The stretch starts at a multiple of 3, so a facet is open before back() is used.
            // Corner 7 goes to slot 1 of the facet with id 3.
            MBL_facet& facet = i % 3 ? facets.back() : facets.emplace_back(MBL_facet{int(i / 3) + 1});
            facet.vertexIds[i % 3] = mesh.corners[i] + 1;
            put(mesh.point(mesh.corners[i]), facet.positions + i % 3 * 3);
            if (query.normals) put(mesh.normal(i), facet.normals + i % 3 * 3);
        }
        // Braces evaluate from left to right, so the size is read before the list is moved away.
        answer = {int(facets.size()), std::move(facets)};
    });
}

int MBL_MESH_ask_facet_indices(int tag, const MBL_facet_query& query, MBL_indexed_answer& answer) {
    return storeCall([&] {
        const Mesh& mesh = completeMesh(tag);
        const auto [first, end] = cornersOf(mesh, query);
        MBL_indexed_answer a;
        // The indices count from zero within this answer; vertexIds lead back to the mesh and are
        // raised by one to match MBL_MESH_ask_facets.
        a.vertexIds =
            gather({mesh.corners.data() + first, end - first}, mesh.points, a.vertexIndices, a.vertices);
        for (int& id : a.vertexIds) ++id;
        if (query.normals && !mesh.cornerNormals.empty())
            a.numNormals = int(gather({mesh.cornerNormals.data() + first, end - first}, mesh.normals,
                                      a.normalIndices, a.normals)
                                   .size());
        for (std::size_t i = first; i < end; i += 3) a.facetIds.push_back(int(i / 3) + 1);
        a.numVertices = int(a.vertexIds.size());
        a.numFacets = int(a.facetIds.size());
        answer = std::move(a);
    });
}

int MBL_MESH_ask_facet_indices_r_f(MBL_indexed_answer& answer, int) { return answer = {}, MB_OK; }

int MBL_STORE_make_face_trimmed(int storeTag, int mesh, const MBL_trim&, double precision, bool,
                                const MB_options&, MBL_trimmed& answer) {
    return storeCall(storeTag, [&] {
        require(precision > 0);
        // Found first, so that an open mesh is refused before a face exists. A mesh that closes on
        // itself gives no rings, and bodyAround in StoreParts.cpp takes such a face without loops
        // for the skin of a solid.
        std::vector<MBL_pline> borders = bordersOf(completeMesh(mesh));
        Face& face = store().make<Face>();
        link(face, face.surface.geometry, &store().get<Geometry>(mesh));
        for (MBL_pline& border : borders) {
            Loop& loop = append(face, face.loops, store().make<Loop>());
            Fin& fin = append(loop, loop.fins, store().make<Fin>());
            link(fin, fin.edge, &store().make<Edge>());
            link(*fin.edge, fin.edge->curve.geometry, &store().makeGeometry(std::move(border)));
        }
        answer = {face.tag};
    });
}
