/*
 * Finds which faces, edges and vertices of a body hang together and takes bodies apart by that.
 * Parts joins them from the lists in Contents, and its caller chooses whether a shared vertex is
 * enough. isDisjoint() and split() let vertices connect and keep cavities with their solids, while
 * splitOff(), wallsOf() and makeManifold() go by edges. The contents are gathered before anything
 * is moved, and read again where a later step needs the new state.
 */
#include <quill/marbel/model/Bodies.h>

#include <quill/marbel/model/Walls.h>

#include <algorithm>
#include <map>
#include <unordered_set>

namespace marbel {
namespace {

/// Which faces, edges and vertices hang together: a union-find.
class Parts {
  public:
    Parts(const Contents& all, bool byVertices) {
        for (const Edge* edge : all.edges) {
            const std::vector<Fin*>& fins = all.fins.at(edge);
            for (const Fin* fin : fins) join(edge, faceOf(fin));
            // An edge without fins has no face to hang on to, so it is joined to its vertices in
            // either mode: two wires that meet at a vertex are one part.
            if (byVertices || fins.empty()) join(edge, edge->vertex(0)), join(edge, edge->vertex(1));
        }
        for (const Face* face : all.faces)
            for (const Loop* loop : face->loops)
                if (byVertices) join(face, loop->vertex);
    }
    // The top has no entry in the map, so an entity that was never joined is its own root. The
    // second loop hangs all that was passed directly below the top, which keeps later searches
    // short.
    const Entity* root(const Entity* entity) {
        const Entity* top = entity;
        for (auto up = _parent.find(top); up != _parent.end(); up = _parent.find(top)) top = up->second;
        while (entity != top) entity = std::exchange(_parent[entity], top);
        return top;
    }
    void join(const Entity* a, const Entity* b) {
        if (b && (a = root(a)) != (b = root(b))) _parent[a] = b;
    }

  private:
    std::unordered_map<const Entity*, const Entity*> _parent;
};

std::vector<Wall> wallsOf(const Contents& all, Parts& parts) {
    std::unordered_map<const Entity*, std::size_t> places;
    std::vector<Wall> walls;
    for (Face* face : std::span(all.faces.data(), all.numSolidFaces)) {
        const auto [place, isNew] = places.try_emplace(parts.root(face), walls.size());
        if (isNew) walls.emplace_back();
        walls[place->second].faces.push_back(face);
    }
    return nested(std::move(walls));
}

/// What is a cavity stays with its solid; a solid in a cavity, or in a hole, is one by itself.
void joinCavities(const Contents& all, Parts& parts) {
    // The walls are worked out before the first join, as joins change the roots. Of walls at
    // depths 0, 1 and 2 only the one at depth 1 is joined, to the wall that its index names.
    for (const std::vector<Wall> walls = wallsOf(all, parts); const Wall& wall : walls)
        if (wall.depth % 2) parts.join(wall.faces[0], walls[wall.next].faces[0]);
}

/// The number of the part of each face, edge and vertex, in the order of the contents.
std::unordered_map<const Entity*, std::size_t> numberParts(Body& body, std::size_t& count) {
    const Contents all(body);
    Parts parts(all, true);
    joinCavities(all, parts);
    std::unordered_map<const Entity*, std::size_t> ofRoot, numbers;
    const auto number = [&](const auto& entities) {
        // A new root gets the number of roots before it, so parts count 0, 1, 2 as they are met,
        // faces first. Part 0 has the first face, if there is one, and split() leaves it in the
        // old body.
        for (const Entity* entity : entities)
            numbers[entity] = ofRoot.try_emplace(parts.root(entity), ofRoot.size()).first->second;
    };
    number(all.faces), number(all.edges), number(all.vertices);
    count = ofRoot.size();
    return numbers;
}

/// Another edge on the same curve between the same vertices.
Edge& twinOf(Table& table, Edge& edge) {
    Table::Copies shared;
    // What is entered as its own copy is shared with the twin. The spokes are not entered, so that
    // each edge has its own and can later change its vertex alone.
    for (Entity* kept : std::initializer_list<Entity*>{edge.curve.geometry, edge.vertex(0), edge.vertex(1)})
        shared[kept] = kept;
    return static_cast<Edge&>(table.copy(edge, shared));
}

// Each round takes the front fin and one of opposite sense, from the same shell if possible.
// Senses +, +, - in one shell leave the first and third fin on the old edge and put the second on
// a twin by itself.
void cutEdge(Table& table, Edge& edge, std::vector<Fin*> fins) {
    const auto shellOf = [](const Fin* fin) { return holderOf<Shell>(holderOf<Facade>(faceOf(fin))); };
    for (bool first = true; !fins.empty(); first = false) {
        Fin* fin = fins.front();
        auto partner = std::ranges::find_if(
            fins, [&](Fin* f) { return f->sense != fin->sense && shellOf(f) == shellOf(fin); });
        if (partner == fins.end()) partner = std::ranges::find(fins, !fin->sense, &Fin::sense);
        Edge& own = first ? edge : twinOf(table, edge);
        if (partner != fins.end()) link(**partner, (*partner)->edge, &own), fins.erase(partner);
        link(*fin, fin->edge, &own);
        fins.erase(fins.begin());
    }
}

} // namespace

std::vector<Wall> wallsOf(Body& body) {
    const Contents all(body);
    Parts parts(all, false); // lumps that touch at a vertex stay apart
    return wallsOf(all, parts);
}

bool isDisjoint(Body& body) {
    std::size_t count = 0;
    numberParts(body, count);
    return count > 1;
}

std::vector<Body*> split(Table& table, Body& body) {
    std::size_t count = 0;
    const auto numbers = numberParts(body, count);
    std::vector<Body*> bodies{&body};
    while (bodies.size() < count) bodies.emplace_back(&table.make<Body>())->partition = body.partition;
    for (Region* region : body.regions) {
        // Part 0 is entered with the region and shell at hand, so its things stay there. New
        // regions and shells go only to other bodies, and the lists being walked don't grow.
        std::map<std::size_t, Region*> regions{{0, region}};
        for (Shell* shell : region->shells) {
            std::map<std::size_t, Shell*> shells{{0, shell}};
            const auto homeOf = [&](const Entity* entity) -> Shell& {
                const std::size_t part = numbers.at(entity);
                Region*& itsRegion = regions[part];
                if (!itsRegion) {
                    itsRegion = &append(*bodies[part], bodies[part]->regions, table.make<Region>());
                    itsRegion->solid = region->solid;
                }
                Shell*& home = shells[part];
                return *(home ? home : home = &append(*itsRegion, itsRegion->shells, table.make<Shell>()));
            };
            for (Facade* facade : takeAll(*shell, shell->facades)) {
                Shell& home = homeOf(facade->face);
                append(home, home.facades, *facade);
            }
            for (Edge* edge : takeAll(*shell, shell->edges)) {
                Shell& home = homeOf(edge);
                append(home, home.edges, *edge);
            }
            if (Vertex* vertex = shell->vertex) {
                Shell& home = homeOf(vertex);
                link(*shell, shell->vertex, nullptr);
                link(home, home.vertex, vertex);
            }
        }
    }
    // Shells may have been emptied, and a new body may have no void region yet; this settles both.
    for (Body* part : bodies) complete(table, *part);
    return bodies;
}

Body* splitOff(Table& table, Body& body, const std::vector<const Face*>& some) {
    const Contents all(body);
    Parts parts(all, false);
    std::unordered_set<const Entity*> leaving;
    for (const Face* face : some) leaving.insert(parts.root(face));
    const auto leaves = [&](const Face* face) { return leaving.contains(parts.root(face)); };
    if (some.empty() || std::ranges::all_of(all.faces, leaves)) return nullptr;
    Body& other = table.make<Body>();
    other.partition = body.partition;
    for (Region* region : body.regions) {
        Region& itsRegion = append(other, other.regions, table.make<Region>());
        itsRegion.solid = region->solid;
        for (Shell* shell : region->shells) {
            // Each shell gets a counterpart, filled or not. Empty ones stay on both sides until
            // complete() is called.
            Shell& itsShell = append(itsRegion, itsRegion.shells, table.make<Shell>());
            for (Facade* facade : takeAll(*shell, shell->facades)) {
                Shell& home = leaves(facade->face) ? itsShell : *shell;
                append(home, home.facades, *facade);
            }
        }
    }
    return &other;
}

void makeManifold(Table& table, Body& body) {
    for (const Contents before(body); Edge * edge : before.edges)
        if (before.fins.at(edge).size() > 2) cutEdge(table, *edge, before.fins.at(edge));
    // Cutting made new edges and moved fins, so the contents are read anew. Lumps that only shared
    // an edge with four fins can now be separate parts.
    const Contents all(body);
    Parts parts(all, false);
    std::unordered_map<const Vertex*, std::map<const Entity*, Vertex*>> ofPart;
    for (const Edge* edge : all.edges)
        for (Spoke* spoke : edge->ends) {
            if (!spoke || !spoke->vertex) continue;
            auto& twins = ofPart[spoke->vertex];
            // Asking makes the entry, so a size of 1 below means the first part at this vertex,
            // which keeps it. Each later part gets one copy, used by all of its edges there.
            Vertex*& own = twins[parts.root(edge)];
            Table::Copies copies;
            if (!own)
                own = twins.size() == 1 ? spoke->vertex
                                        : &static_cast<Vertex&>(table.copy(*spoke->vertex, copies));
            link(*spoke, spoke->vertex, own);
        }
}

} // namespace marbel
