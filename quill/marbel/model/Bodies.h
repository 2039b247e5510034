#pragma once

#include <quill/marbel/model/Table.h>

namespace marbel {

/// What a body, a face or an edge consists of: each thing once, solid regions first. This is the order of all
/// lists that the kernel answers.
struct Contents {
    explicit Contents(Entity& root);

    std::vector<Face*> faces;
    std::vector<Edge*> edges;
    std::vector<Vertex*> vertices;
    /// Of each edge. In the store an edge may have more, in other bodies or in none.
    std::unordered_map<const Edge*, std::vector<Fin*>> fins;
    std::size_t numSolidFaces = 0; ///< the first ones bound a solid region
};

std::vector<Face*> facesOf(const Body& body); ///< the same as in Contents, for less
std::vector<Face*> facesIn(Entity& bodyFaceOrEdge);
inline Face* faceOf(const Fin* fin) { return holderOf<Face>(holderOf<Loop>(fin)); }
Body* bodyOf(Entity* entity);
std::vector<Fin*> finsOf(const Edge& edge); ///< in the kernel
inline bool isPair(const std::vector<Fin*>& fins) {
    return fins.size() == 2 && fins[0]->sense != fins[1]->sense;
}

MB_body_type typeOf(Body& body);
/// Adds what follows from what is there, the outer void region and the second side of each face, and drops
/// facades and shells that hold nothing.
void complete(Table& table, Body& body);

bool isDisjoint(Body& body);
/// The connected parts, the body itself first. A cavity stays with its solid.
std::vector<Body*> split(Table& table, Body& body);
/// A new body of these faces and all that hang together with them at edges; null when no other would stay.
Body* splitOff(Table& table, Body& body, const std::vector<const Face*>& faces);
/// Gives edges with more than two fins one edge for each pair, and what only touches vertices of its own.
void makeManifold(Table& table, Body& body);
void combine(Table& table, Region& outside, Body& other); ///< ends the other

} // namespace marbel
