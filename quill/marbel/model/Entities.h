#pragma once

#include <quill/marbel/Kernel.h>
#include <quill/marbel/Store.h>
#include <quill/marbel/geometry/Shape.h>

#include <cstdint>
#include <span>
#include <utility>

// One structure for store and kernel. Each kind lists what it holds in links() and its own numbers in
// values(): copying, deleting, saving and reading go by these two alone.

namespace marbel {

struct Attrib;

struct Entity {
    Entity() = default;
    Entity(const Entity& other) : cls(other.cls), attribs(other.attribs) {} ///< held by nobody
    virtual ~Entity() = default;

    int tag = 0, cls = 0;         ///< MBL_class
    std::vector<Entity*> holders; ///< once for each link that leads here
    std::vector<Attrib*> attribs;
    std::uint64_t edited = 0; ///< it, or what it holds, by the clock of its table
    std::size_t place = 0;    ///< where it was last seen among its siblings
    static bool takes(int) { return true; }
    template <class F> void links(F&&) {}
    template <class F> void values(F&&) {}
};

template <int code> struct Kind : Entity {
    Kind() { cls = code; }
    static bool takes(int cls) { return cls == code; }
};

struct AttDef : Kind<MBL_CLASS_attdef> {
    MBL_attdef record;
    int storeTag = 0;
    bool tellsDeletion = false;
    void (*onDeletion)(int entity) = nullptr;
};

struct Attrib : Kind<MBL_CLASS_attrib> {
    const AttDef* def = nullptr;
    std::vector<MBL_field> fields;
};

struct Geometry : Entity {
    std::shared_ptr<Shape> shape;
    Geometry *surface = nullptr, *curve = nullptr; ///< that its record refers to
    static bool takes(int cls) { return cls >= MBL_CLASS_point && cls <= MBL_CLASS_mesh; }
    template <class F> void links(F&& f) { f(surface), f(curve); }
};

inline std::shared_ptr<Shape> shapeOf(Record record, const Geometry* surface, const Geometry* curve) {
    return std::make_shared<Shape>(std::move(record), surface ? surface->shape : nullptr,
                                   curve ? curve->shape : nullptr);
}

struct Use {
    Geometry* geometry = nullptr;
    bool sense = true;
    Shape* shape() const { return geometry ? geometry->shape.get() : nullptr; }
};

struct Vertex : Kind<MBL_CLASS_vertex> {
    Geometry* point = nullptr;
    double precision = MB_PRECISION;
    template <class F> void links(F&& f) { f(point); }
    template <class F> void values(F&& f) { f(precision); }
};

struct Spoke : Kind<MBL_CLASS_spoke> {
    Vertex* vertex = nullptr;
    bool sense = true;
    template <class F> void links(F&& f) { f(vertex); }
    template <class F> void values(F&& f) { f(sense); }
};

struct Edge : Kind<MBL_CLASS_edge> {
    Spoke* ends[2] = {};
    Use curve;
    double range[2] = {}, precision = MB_PRECISION; ///< equal ends: not set
    Vertex* vertex(int end) const { return ends[end] ? ends[end]->vertex : nullptr; }
    template <class F> void links(F&& f) { f(ends[0]), f(ends[1]), f(curve.geometry); }
    template <class F> void values(F&& f) { f(curve.sense), f(range[0]), f(range[1]), f(precision); }
};

struct Fin : Kind<MBL_CLASS_fin> {
    Edge* edge = nullptr;
    bool sense = true;
    Use curve;
    double range[2] = {};
    Vertex* vertex(int end) const { return edge ? edge->vertex(sense ? end : 1 - end) : nullptr; }
    template <class F> void links(F&& f) { f(edge), f(curve.geometry); }
    template <class F> void values(F&& f) { f(sense), f(curve.sense), f(range[0]), f(range[1]); }
};

/// Its face lies on its left, seen from the face's normal.
struct Loop : Kind<MBL_CLASS_loop> {
    std::vector<Fin*> fins;
    Vertex* vertex = nullptr;
    template <class F> void links(F&& f) { f(fins), f(vertex); }
};

struct Face : Kind<MBL_CLASS_face> {
    std::vector<Loop*> loops;
    Use surface;
    const Mesh* mesh() const { return surface.geometry ? surface.shape()->as<Mesh>() : nullptr; }
    template <class F> void links(F&& f) { f(loops), f(surface.geometry); }
    template <class F> void values(F&& f) { f(surface.sense); }
};

/// One side of a face.
struct Facade : Kind<MBL_CLASS_facade> {
    Face* face = nullptr;
    bool sense = true;
    template <class F> void links(F&& f) { f(face); }
    template <class F> void values(F&& f) { f(sense); }
};

struct Shell : Kind<MBL_CLASS_shell> {
    std::vector<Facade*> facades;
    std::vector<Edge*> edges;
    Vertex* vertex = nullptr;
    template <class F> void links(F&& f) { f(facades), f(edges), f(vertex); }
};

struct Region : Kind<MBL_CLASS_region> {
    std::vector<Shell*> shells;
    bool solid = false;
    template <class F> void links(F&& f) { f(shells); }
    template <class F> void values(F&& f) { f(solid); }
};

struct Body : Kind<MBL_CLASS_body> {
    std::vector<Region*> regions; ///< in the kernel the first is void
    int partition = 0;            ///< of a kernel body
    int kernelBody = 0;           ///< of a store body, and when that was made
    std::uint64_t linked = 0;
    template <class F> void links(F&& f) { f(regions); }
};

/// Calls `f` with a null pointer of the type that entities of this class have.
template <class F> void withTypeOf(int cls, F&& f) {
    [&]<class... T>(T*... type) { (void)((T::takes(cls) && (f(type), true)) || ...); }.template
    operator()<Geometry, Fin, Spoke, Edge, Vertex, Loop, Face, Facade, Attrib, Shell, Region, Body>(
        nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
        nullptr);
}

template <class F> void withType(Entity& entity, F&& f) {
    withTypeOf(entity.cls, [&]<class T>(T*) { f(static_cast<T&>(entity)); });
}

/// Calls `f` with each single link and each list of links, those to attributes included.
template <class F> void forEachLink(Entity& entity, F&& f) {
    withType(entity, [&](auto& typed) { typed.links(f); });
    f(entity.attribs);
}

template <class T> std::span<T*> slotsOf(T*& link) { return {&link, 1}; }
template <class T> std::span<T*> slotsOf(std::vector<T*>& links) { return links; }

template <class F> void forEachChild(Entity& entity, F&& f) {
    forEachLink(entity, [&](auto& link) {
        for (Entity* child : slotsOf(link))
            if (child) f(*child);
    });
}

template <class T> T* as(Entity* entity) {
    return entity && T::takes(entity->cls) ? static_cast<T*>(entity) : nullptr;
}
inline int tagOf(const Entity* entity) { return entity ? entity->tag : 0; }

template <class T> std::vector<int> tagsOf(const std::vector<T*>& entities) {
    std::vector<int> tags;
    for (const Entity* entity : entities) tags.push_back(entity->tag);
    return tags;
}

/// The first holder of that kind, or null.
template <class T> T* holderOf(const Entity* entity) {
    if (entity)
        for (Entity* holder : entity->holders)
            if (T* found = as<T>(holder)) return found;
    return nullptr;
}

/// What never has two holders.
inline bool isOwned(int cls) {
    return !Geometry::takes(cls) && cls != MBL_CLASS_face && cls != MBL_CLASS_edge && cls != MBL_CLASS_vertex;
}

/// Whether its coming or going changes the holder. A moniker is a name for an entity, not a part of it:
/// exports write and remove them all the time.
inline bool isEdit(Entity& child) {
    const Attrib* attrib = as<Attrib>(&child);
    return !attrib || !attrib->def->record.name.starts_with("MONIKER/");
}

// Links are made and cut by these, so that holders stay right.

inline void letGo(Entity& holder, Entity* child) {
    if (child)
        child->holders.erase(std::find(child->holders.rbegin(), child->holders.rend(), &holder).base() - 1);
}
template <class T> void link(Entity& holder, T*& slot, std::type_identity_t<T*> child) {
    if (child) child->holders.push_back(&holder);
    letGo(holder, std::exchange(slot, child));
}
template <class T> T& append(Entity& holder, std::vector<T*>& list, T& child) {
    list.push_back(&child);
    child.holders.push_back(&holder);
    return child;
}
/// Empties the list and answers what it held.
template <class T> std::vector<T*> takeAll(Entity& holder, std::vector<T*>& list) {
    for (T* child : list) letGo(holder, child);
    return std::exchange(list, {});
}

} // namespace marbel
