/*
 * Lists what a body, a face or an edge consists of, tells the type of a body, and completes or
 * combines bodies. The lists follow one walk over the shells, solid regions before void ones, so
 * the faces that bound solids come first and their number is taken on the way. typeOf() judges by
 * such a list, while complete() and combine() move regions, shells and facades by link(), append()
 * and takeAll(), which keep the holders right.
 */
#include <quill/marbel/model/Bodies.h>

#include <quill/tarn/base/memory/PointerMap.h>

#include <unordered_set>

namespace marbel {
namespace {

template <class F> void forEachShell(const Body& body, F&& f) {
    for (const bool solid : {true, false})
        for (Region* region : body.regions)
            if (region->solid == solid)
                for (Shell* shell : region->shells) f(*region, *shell);
}

std::vector<Face*> facesOf(const Body& body, std::size_t& numSolid) {
    std::vector<Face*> faces;
    Jt::PointerSet seen;
    forEachShell(body, [&](const Region& region, const Shell& shell) {
        for (const Facade* facade : shell.facades)
            if (facade->face && seen.insert(facade->face)) faces.push_back(facade->face);
        // Solid shells come first, so the last assignment leaves the number of faces in front that
        // bound solids. Without a solid shell nothing is assigned, and the caller must have set
        // the count to 0.
        if (region.solid) numSolid = faces.size();
    });
    return faces;
}

} // namespace

std::vector<Face*> facesOf(const Body& body) {
    std::size_t numSolid = 0;
    return facesOf(body, numSolid);
}

std::vector<Face*> facesIn(Entity& entity) {
    return as<Body>(&entity) ? facesOf(*as<Body>(&entity)) : Contents(entity).faces;
}

Contents::Contents(Entity& root) {
    std::unordered_set<const Vertex*> seen;
    const auto addVertex = [&](Vertex* vertex) {
        if (vertex && seen.insert(vertex).second) vertices.push_back(vertex);
    };
    const auto addEdge = [&](Edge* edge) -> std::vector<Fin*>& {
        const auto [entry, isNew] = fins.try_emplace(edge);
        if (isNew) edges.push_back(edge), addVertex(edge->vertex(0)), addVertex(edge->vertex(1));
        return entry->second;
    };
    const Body* body = as<Body>(&root);
    if (body)
        faces = facesOf(*body, numSolidFaces);
    else if (Face* face = as<Face>(&root))
        faces = {face};
    else if (Edge* edge = as<Edge>(&root))
        addEdge(edge) = finsOf(*edge);
    else
        throw Refusal{MB_WRONG_CLASS};
    for (const Face* face : faces)
        for (const Loop* loop : face->loops) {
            // Only fins met in these loops are listed, so for a single face the fin on a
            // neighbour's side is left out.
            for (Fin* fin : loop->fins)
                if (fin->edge) addEdge(fin->edge).push_back(fin);
            addVertex(loop->vertex);
        }
    if (body)
        forEachShell(*body, [&](const Region&, const Shell& shell) {
            for (Edge* edge : shell.edges) addEdge(edge);
            addVertex(shell.vertex);
        });
}

Body* bodyOf(Entity* entity) {
    while (entity && !as<Body>(entity)) entity = entity->holders.empty() ? nullptr : entity->holders[0];
    return as<Body>(entity);
}

std::vector<Fin*> finsOf(const Edge& edge) {
    std::vector<Fin*> fins;
    for (Entity* holder : edge.holders)
        if (Fin* fin = as<Fin>(holder)) fins.push_back(fin);
    return fins;
}

MB_body_type typeOf(Body& body) {
    const Contents all(body);
    if (all.faces.empty())
        return !all.edges.empty() ? MB_BODY_wire : !all.vertices.empty() ? MB_BODY_acorn : MB_BODY_minimum;
    const auto solids =
        std::ranges::count_if(body.regions, [](const Region* r) { return r->solid && !r->shells.empty(); });
    bool closed = all.numSolidFaces > 0;
    // A box has twelve edges with two opposite fins each and stays closed; without one of its
    // faces, four edges have a single fin and it is a sheet. An edge without fins beside faces, or
    // with a third one, makes the body general at once.
    for (const auto& [edge, fins] : all.fins) {
        if (fins.empty() || fins.size() > 2) return MB_BODY_general;
        closed = closed && isPair(fins);
    }
    return solids > 1 ? MB_BODY_general : closed ? MB_BODY_solid : MB_BODY_sheet;
}

void complete(Table& table, Body& body) {
    // Each list is emptied first, and what is worth keeping goes back in its old order. The
    // facades come before the shells and these before the regions, so that what runs empty further
    // down is dropped further up.
    for (Region* region : takeAll(body, body.regions)) {
        for (Shell* shell : takeAll(*region, region->shells)) {
            for (Facade* facade : takeAll(*shell, shell->facades))
                facade->face ? void(append(*shell, shell->facades, *facade)) : table.remove(*facade);
            const bool empty = shell->facades.empty() && shell->edges.empty() && !shell->vertex;
            empty ? table.remove(*shell) : void(append(*region, region->shells, *shell));
        }
        region->shells.empty() ? table.remove(*region) : void(append(body, body.regions, *region));
    }
    // The condition holds for an empty list too, so a body without regions gets a void one here,
    // and the search below is sure to find one to put in front.
    if (std::ranges::all_of(body.regions, &Region::solid)) append(body, body.regions, table.make<Region>());
    const auto first = std::ranges::find(body.regions, false, &Region::solid);
    std::rotate(body.regions.begin(), first, first + 1);

    Region& outside = *body.regions[0];
    forEachShell(body, [&](const Region& region, Shell& shell) {
        Shell* other = region.solid ? nullptr : &shell;
        // A copy, since in a void region the new facade goes into the very list that is walked.
        for (const Facade* facade : std::vector(shell.facades)) {
            // Two holders mean that both sides are there. This also passes over the void shells
            // made here for solid ones, which the walk reaches later.
            if (facade->face->holders.size() > 1) continue;
            if (!other) other = &append(outside, outside.shells, table.make<Shell>());
            Facade& back = append(*other, other->facades, table.make<Facade>());
            back.sense = !facade->sense;
            link(back, back.face, facade->face);
        }
    });
}

/// Several solid regions would make a general body, so all solid shells go into one.
void combine(Table& table, Region& outside, Body& other) {
    Body& body = *holderOf<Body>(&outside);
    const auto first = std::ranges::find(body.regions, true, &Region::solid);
    Region* inside = first == body.regions.end() ? nullptr : *first;
    for (Region* region : other.regions) {
        // The solid region is made only when the other body brings one, so two sheets combined get
        // none.
        if (region->solid && !inside) {
            inside = &append(body, body.regions, table.make<Region>());
            inside->solid = true;
        }
        Region& target = region->solid ? *inside : outside;
        for (Shell* shell : takeAll(*region, region->shells)) append(target, target.shells, *shell);
    }
    table.remove(other);
}

} // namespace marbel
