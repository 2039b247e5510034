/*
 * Questions about the topology and geometry behind a tag are answered here. Many go through ask,
 * which finds the entity as the wanted type, puts one question to it and stores the answer;
 * entities are given back as tags. Calls that fill arrays or several outputs do the same steps in
 * a kernelCall of their own. A few, such as copying and combining bodies or creating a point,
 * change the kernel instead.
 */
#include <quill/marbel/bridge/Tessellation.h>
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Inspection.h>
#include <quill/marbel/model/Session.h>

using namespace marbel;

namespace {

/// Answers what `question` says of the entity.
template <class T, class Out, class Question> int ask(int tag, Out& out, Question question) {
    // std::invoke lets the question be a function, a lambda or a pointer to a data member such as
    // &Edge::precision. The type T is part of the lookup, so the question can rely on it.
    return kernelCall([&] { out = std::invoke(question, kernel().get<T>(tag)); });
}

// Edges and fins both keep their curve as a Use, a geometry with a sense, so one template serves
// the two.
template <class T> int askCurve(int tag, int& curve, bool& sense) {
    return kernelCall([&] {
        const Use& use = kernel().get<T>(tag).curve;
        curve = tagOf(use.geometry);
        sense = use.sense;
    });
}

/// The ends come in the order of the range.
template <class T> int askGeometry(int tag, double (&ends)[2][3], double (&range)[2]) {
    return kernelCall([&] {
        const auto found = stretchOf(kernel().get<T>(tag));
        require(bool(found), MB_BROKEN_BODY);
        // The flag is true if the stretch already rises and false if it must be turned. One from 5
        // to 2 is thus given as the range 2 to 5, with ends[0] belonging to 2.
        const Stretch rising = found->along(found->from < found->to);
        const Point points[] = {rising.end(0), rising.end(1)};
        put(points[0], ends[0]), put(points[1], ends[1]);
        range[0] = rising.from, range[1] = rising.to;
    });
}

} // namespace

int MB_BODY_copy(int tag, int& copy) {
    return kernelCall([&] {
        Body& body = kernel().get<Body>(tag);
        Table::Copies copies;
        Body& twin = static_cast<Body&>(kernel().copy(body, copies));
        // The copy goes into the partition of its source, which need not be the current one.
        twin.partition = body.partition;
        copy = twin.tag;
    });
}

int MB_BODY_ask_type(int body, int& type) { return ask<Body>(body, type, typeOf); }
int MB_BODY_ask_faces(int body, std::vector<int>& faces) {
    return ask<Body>(body, faces, [](Body& b) { return tagsOf(facesOf(b)); });
}
int MB_BODY_ask_edges(int body, std::vector<int>& edges) {
    return ask<Body>(body, edges, [](Body& b) { return tagsOf(Contents(b).edges); });
}
int MB_BODY_ask_regions(int body, std::vector<int>& regions) {
    return ask<Body>(body, regions, [](Body& b) { return tagsOf(b.regions); });
}

int MB_BODY_check(int body, const MB_check_options& options, std::vector<MB_fault>& faults) {
    return ask<Body>(body, faults, [&](Body& b) {
        require(options.maxFaults > 0);
        std::vector<MB_fault> found;
        std::vector<Finding> all = inspect(b, 0);
        // Both inspections run in full, and the limit only cuts the answer. With a limit of 2 and
        // five findings the first two are given, those of inspect ahead of the turned faces.
        std::ranges::copy(findTurnedFaces(b), std::back_inserter(all));
        for (const Finding& f : all)
            if (found.size() < std::size_t(options.maxFaults))
                put(f.point, found.emplace_back(MB_fault{f.state, tagOf(f.first), tagOf(f.second)}).point);
        return found;
    });
}

int MB_REGION_is_solid(int region, bool& solid) { return ask<Region>(region, solid, &Region::solid); }

int MB_REGION_combine_bodies(int region, int body) {
    return kernelCall([&] {
        Region& outside = kernel().get<Region>(region);
        Body &base = *holderOf<Body>(&outside), &other = kernel().get<Body>(body);
        // Only a region that isn't solid can take in another body, and the two bodies must differ
        // and share a partition. This is settled before combine changes anything.
        require(!outside.solid && &base != &other && base.partition == other.partition, MB_BROKEN_BODY);
        combine(kernel(), outside, other);
        ++session().changes.changed;
    });
}

int MB_TOPOL_categorise_geom(int topology, const MB_options&, int& category) {
    return ask<Entity>(topology, category, [](Entity& entity) {
        std::vector<Face*> faces;
        // An edge is asked through its fins, as the faces are found from them and not below the
        // edge. A face that has two fins on the edge is counted twice, in both numbers compared
        // below.
        if (const Edge* edge = as<Edge>(&entity))
            for (const Fin* fin : finsOf(*edge)) faces.push_back(faceOf(fin));
        else
            faces = facesIn(entity);
        const std::size_t meshes = std::ranges::count_if(faces, &Face::mesh);
        // Of three faces, no mesh gives classic, three meshes give facets, and one or two give
        // mixed. An entity without faces counts as classic.
        return !meshes ? MB_GEOM_classic : meshes == faces.size() ? MB_GEOM_facets : MB_GEOM_mixed;
    });
}

int MB_TOPOL_find_box(int topology, double (&box)[6]) {
    return kernelCall([&] {
        const JtBox3d found = boxOf(kernel().get(topology));
        require(found.valid(), MB_BROKEN_BODY);
        // The lower corner fills places 0 to 2 and the upper corner 3 to 5.
        put(found.min, box), put(found.max, box + 3);
    });
}

int MB_FACE_ask_body(int face, int& body) {
    return ask<Face>(face, body, [](Face& f) { return tagOf(bodyOf(&f)); });
}
int MB_FACE_ask_loops(int face, std::vector<int>& loops) {
    return ask<Face>(face, loops, [](Face& f) { return tagsOf(f.loops); });
}
int MB_FACE_ask_vertices(int face, std::vector<int>& vertices) {
    return ask<Face>(face, vertices, [](Face& f) { return tagsOf(Contents(f).vertices); });
}
int MB_FACE_ask_surf(int face, int& surface) {
    return ask<Face>(face, surface, [](Face& f) { return tagOf(f.surface.geometry); });
}
int MB_FACE_find_uvbox(int face, double (&box)[4]) {
    return kernelCall([&] { put(uvBoxOf(kernel().get<Face>(face)), box); });
}
int MB_FACE_find_interior_vec(int face, const MB_options&, double (&point)[3]) {
    return kernelCall([&] { put(innerPoint(kernel().get<Face>(face)), point); });
}
int MB_FACE_find_outer_loop(int face, const MB_options&, int& loop) {
    return ask<Face>(face, loop, [](Face& f) {
        // For a face without a mesh the outer loop comes from its outline. A meshed face has a
        // loop to name only if it has exactly one; with two or more, or none, the answer is that
        // of a null loop.
        return tagOf(!f.mesh() ? outlineOf(f).outer : f.loops.size() == 1 ? f.loops[0] : nullptr);
    });
}
int MB_LOOP_ask_edges(int loop, std::vector<int>& edges) {
    return ask<Loop>(loop, edges, [](Loop& l) {
        std::vector<int> tags;
        // Fins without an edge are left out, so the list can be shorter than the loop. An edge
        // that the loop passes twice is listed twice.
        for (const Fin* fin : l.fins)
            if (fin->edge) tags.push_back(fin->edge->tag);
        return tags;
    });
}

int MB_EDGE_ask_body(int edge, int& body) {
    return ask<Edge>(edge, body, [](Edge& e) { return tagOf(bodyOf(&e)); });
}
int MB_EDGE_ask_vertices(int edge, int (&vertices)[2]) {
    return kernelCall([&] {
        for (int end : {0, 1}) vertices[end] = tagOf(kernel().get<Edge>(edge).vertex(end));
    });
}
int MB_EDGE_ask_precision(int edge, double& precision) {
    return ask<Edge>(edge, precision, &Edge::precision);
}
int MB_EDGE_ask_first_fin(int edge, int& fin) {
    return ask<Edge>(edge, fin, [](Edge& e) { return tagOf(holderOf<Fin>(&e)); });
}
int MB_EDGE_ask_oriented_curve(int edge, int& curve, bool& sense) {
    return askCurve<Edge>(edge, curve, sense);
}
int MB_EDGE_ask_geometry(int edge, bool, double (&ends)[2][3], double (&range)[2]) {
    return askGeometry<Edge>(edge, ends, range);
}

int MB_FIN_ask_next_of_edge(int fin, int& next) {
    return ask<Fin>(fin, next, [](Fin& f) {
        // A fin without an edge has no neighbours to go round, so it is refused.
        require(f.edge, MB_BROKEN_BODY);
        const std::vector<Fin*> fins = finsOf(*f.edge);
        // The step wraps round: with two fins, the one at place 1 leads to (1 + 1) % 2 = 0. A lone
        // fin is its own next, so repeated calls come back to the start.
        return fins[(std::ranges::find(fins, &f) - fins.begin() + 1) % fins.size()]->tag;
    });
}
int MB_FIN_ask_edge(int fin, int& edge) {
    return ask<Fin>(fin, edge, [](Fin& f) { return tagOf(f.edge); });
}
int MB_FIN_ask_face(int fin, int& face) {
    return ask<Fin>(fin, face, [](Fin& f) { return tagOf(faceOf(&f)); });
}
int MB_FIN_ask_oriented_curve(int fin, int& curve, bool& sense) { return askCurve<Fin>(fin, curve, sense); }
int MB_FIN_ask_geometry(int fin, bool, double (&ends)[2][3], double (&range)[2]) {
    return askGeometry<Fin>(fin, ends, range);
}

int MB_VERTEX_ask_point(int vertex, int& point) {
    return ask<Vertex>(vertex, point, [](Vertex& v) { return tagOf(v.point); });
}
int MB_VERTEX_ask_precision(int vertex, double& precision) {
    return ask<Vertex>(vertex, precision, &Vertex::precision);
}

int MB_POINT_ask(int point, double (&xyz)[3]) {
    return kernelCall([&] { put(pointOf(recordIn<MBL_point>(kernel(), point).position), xyz); });
}
int MB_POINT_create(const double (&xyz)[3], int& point) {
    return kernelCall([&] { point = kernel().makeGeometry(MBL_point{{xyz[0], xyz[1], xyz[2]}}).tag; });
}
int MB_GEOM_range(int curve, int point, int& found, double& distance) {
    return kernelCall([&] {
        const Curve& c = kernel().get<Geometry>(curve).shape->curve();
        const Point p = pointOf(recordIn<MBL_point>(kernel(), point).position);
        // nearest gives a parameter on the curve, so it is turned into a point by at() before the
        // distance is measured.
        distance = length(c.at(c.nearest(p)) - p);
        found = MB_RANGE_found;
    });
}
int MB_SURF_eval(int surface, double u, double v, double (&point)[3]) {
    return kernelCall([&] {
        // One test covers both: a NaN or an infinity in either makes the sum not finite, and
        // opposite infinities add up to NaN. Finite values whose sum overflows are refused too.
        require(std::isfinite(u + v));
        put(kernel().get<Geometry>(surface).shape->surface().at({u, v}), point);
    });
}
