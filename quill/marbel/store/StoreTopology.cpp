/*
 * Builds and walks the topology of the store one entity at a time. Entities are created loose, and
 * the attach calls then hang them into a parent's list through insert or into a single slot
 * through attach. Changes made through edit mark the parent as touched, which is how
 * MBL_PART_ask_edited can notice them. The ask calls read a member or step through a list, taking
 * the previous tag and giving the next, with 0 at both ends. The public functions are mostly thin:
 * the member pointer they pass chooses the classes and the template does the checking.
 */
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Session.h>

#include <unordered_set>

using namespace marbel;

namespace {

template <class T> int create(int storeTag, int& tag) {
    return storeCall(storeTag, [&] { tag = store().make<T>().tag; });
}

// A change that refuses leaves by exception, so the entity isn't touched then.
template <class P, class Change> int edit(int tag, Change change) {
    return storeCall([&] {
        P& entity = store().get<P>(tag);
        change(entity);
        store().touch(entity);
    });
}

/// Walking a list and adding behind the last one added take constant time.
template <class T> std::size_t placeOf(const std::vector<T*>& list, int tag) {
    Entity* child = store().find(tag);
    require(child);
    // The noted place is a hint and is checked before use: adding in front moves later children
    // without telling them, and an attribute may stand in several lists. Put C before A, B and A
    // still says 0, where C now is; the search corrects it to 1. A child missing from the list
    // ends at list.size() and is refused below.
    if (child->place >= list.size() || list[child->place] != child)
        child->place = std::ranges::find(list, child) - list.begin();
    require(child->place < list.size());
    return child->place;
}

// The checks come before the first write, so a refused child changes neither list nor holders. An
// owned child can have one holder at a time; another kind may have several, but the same parent
// only once.
template <class P, class T> int insert(int parentTag, std::vector<T*> P::* member, int place, int childTag) {
    return storeCall([&] {
        P& parent = store().get<P>(parentTag);
        T& child = store().get<T>(childTag);
        std::vector<T*>& list = parent.*member;
        require(place != childTag);
        // Any other place is the tag of a sibling, which must already be in this list.
        if (place != MBL_FIRST && place != MBL_LAST) placeOf(list, place);
        // An attribute goes only on the classes that its definition names as owners, and never on
        // another attribute.
        if constexpr (std::is_same_v<T, Attrib>)
            require(std::ranges::count(child.def->record.owners, parent.cls) && !as<Attrib>(&parent),
                    MB_WRONG_CLASS);
        // Its wrapper would go on listing a child that moved away.
        require(isOwned(child.cls) ? child.holders.empty() : !std::ranges::count(child.holders, &parent));
        // The child goes behind the named sibling: in A, B, C, the tag of A gives place 1. The
        // place is noted at once, so naming this child in the next call needs no search.
        child.place = place == MBL_FIRST ? 0 : place == MBL_LAST ? list.size() : placeOf(list, place) + 1;
        list.insert(list.begin() + child.place, &child);
        child.holders.push_back(&parent);
        // Some children don't count as a change to the parent; isEdit decides.
        if (isEdit(child)) store().touch(parent);
    });
}

template <class P, class T>
int following(int parentTag, std::vector<T*> P::* member, int previous, int& next) {
    return storeCall([&] {
        const std::vector<T*>& list = store().get<P>(parentTag).*member;
        const std::size_t place = previous ? placeOf(list, previous) + 1 : 0;
        // Refreshes the hint of the child about to be answered, so that the next call, which
        // passes it as previous, finds it without a search.
        if (place < list.size()) list[place]->place = place;
        next = place < list.size() ? list[place]->tag : 0;
    });
}

template <class P, class T> int attach(int parentTag, T* P::* member, int childTag) {
    return edit<P>(parentTag, [&](P& parent) {
        T& child = store().get<T>(childTag);
        // A face can lie in two facades at most. Attaching it again where it already is passes
        // even when both are taken, since that adds no holder.
        if constexpr (std::is_same_v<T, Face>) require(parent.*member == &child || child.holders.size() < 2);
        // Curves and surfaces go through the overload below, which also takes a sense.
        if constexpr (std::is_same_v<T, Geometry>) require(child.cls == MBL_CLASS_point, MB_WRONG_CLASS);
        link(parent, parent.*member, &child);
    });
}

template <class P> int attach(int parentTag, Use P::* member, int geometryTag, bool sense) {
    return edit<P>(parentTag, [&](P& parent) {
        Geometry& geometry = store().get<Geometry>(geometryTag);
        // A face takes a surface, while fins and edges take curves.
        require(std::is_same_v<P, Face> ? geometry.shape->isSurface() : geometry.shape->isCurve(),
                MB_WRONG_CLASS);
        link(parent, (parent.*member).geometry, &geometry);
        (parent.*member).sense = sense;
    });
}

// Reads a member of whatever kind: a pointer gives the tag of its entity, an array is copied
// element by element, and a bool becomes 0 or 1 in an int.
template <class P, class T, class Out> int ask(int tag, T P::* member, Out& out) {
    return storeCall([&] {
        const T& value = store().get<P>(tag).*member;
        if constexpr (std::is_pointer_v<T>)
            out = tagOf(value);
        else if constexpr (std::is_array_v<T>)
            std::ranges::copy(value, out);
        else
            out = value;
    });
}

template <class P> int ask(int tag, Use P::* member, int& geometry, int& sense) {
    return storeCall([&] {
        const Use& use = store().get<P>(tag).*member;
        geometry = tagOf(use.geometry);
        sense = use.sense;
    });
}

template <class P> int set(int tag, bool P::* member, bool value) {
    return edit<P>(tag, [&](P& entity) { entity.*member = value; });
}
template <class P> int setInterval(int tag, const double (&range)[2]) {
    return edit<P>(tag, [&](P& entity) {
        // Both ends are checked before either is written, so a refused range leaves the old one
        // whole.
        require(isModest(range[0]) && isModest(range[1])), std::ranges::copy(range, entity.range);
    });
}
template <class P> int setPrecision(int tag, double precision) {
    return edit<P>(tag, [&](P& entity) {
        // Zero is accepted, a negative precision is not.
        require(precision >= 0 && isModest(precision)), entity.precision = precision;
    });
}

} // namespace

// One call a line
// clang-format off
int MBL_STORE_create_body(int store, int& tag) { return create<Body>(store, tag); }
int MBL_STORE_create_face(int store, int& tag) { return create<Face>(store, tag); }
int MBL_STORE_create_region(int store, int& tag) { return create<Region>(store, tag); }
int MBL_STORE_create_shell(int store, int& tag) { return create<Shell>(store, tag); }
int MBL_STORE_create_facade(int store, int& tag) { return create<Facade>(store, tag); }
int MBL_STORE_create_loop(int store, int& tag) { return create<Loop>(store, tag); }
int MBL_STORE_create_fin(int store, int& tag) { return create<Fin>(store, tag); }
int MBL_STORE_create_edge(int store, int& tag) { return create<Edge>(store, tag); }
int MBL_STORE_create_spoke(int store, int& tag) { return create<Spoke>(store, tag); }
int MBL_STORE_create_vertex(int store, int& tag) { return create<Vertex>(store, tag); }

// The member pointer fixes both classes, so a tag of the wrong class is refused by the get calls
// in insert. Attributes hang on Entity itself and so can go on different classes of parent.
int MBL_BODY_attach_region(int tag, int place, int child) { return insert(tag, &Body::regions, place, child); }
int MBL_REGION_attach_shell(int tag, int place, int child) { return insert(tag, &Region::shells, place, child); }
int MBL_SHELL_attach_facade(int tag, int place, int child) { return insert(tag, &Shell::facades, place, child); }
int MBL_SHELL_attach_edge(int tag, int place, int child) { return insert(tag, &Shell::edges, place, child); }
int MBL_FACE_attach_loop(int tag, int place, int child) { return insert(tag, &Face::loops, place, child); }
int MBL_LOOP_attach_fin(int tag, int place, int child) { return insert(tag, &Loop::fins, place, child); }
int MBL_ENTITY_attach_attrib(int tag, int place, int child) { return insert(tag, &Entity::attribs, place, child); }

// To walk a list, pass 0 first and then each tag received, until 0 comes back. A tag that isn't in
// the list is refused.
int MBL_BODY_ask_region(int tag, int previous, int& next) { return following(tag, &Body::regions, previous, next); }
int MBL_REGION_ask_shell(int tag, int previous, int& next) { return following(tag, &Region::shells, previous, next); }
int MBL_SHELL_ask_facade(int tag, int previous, int& next) { return following(tag, &Shell::facades, previous, next); }
int MBL_SHELL_ask_edge(int tag, int previous, int& next) { return following(tag, &Shell::edges, previous, next); }
int MBL_FACE_ask_loop(int tag, int previous, int& next) { return following(tag, &Face::loops, previous, next); }
int MBL_LOOP_ask_fin(int tag, int previous, int& next) { return following(tag, &Loop::fins, previous, next); }
int MBL_ENTITY_ask_attrib(int tag, int previous, int& next) { return following(tag, &Entity::attribs, previous, next); }

// These fill a single slot, so there is no place to give.
int MBL_SHELL_attach_vertex(int tag, int child) { return attach(tag, &Shell::vertex, child); }
int MBL_FACADE_attach_face(int tag, int child) { return attach(tag, &Facade::face, child); }
int MBL_LOOP_attach_vertex(int tag, int child) { return attach(tag, &Loop::vertex, child); }
int MBL_FIN_attach_edge(int tag, int child) { return attach(tag, &Fin::edge, child); }
int MBL_SPOKE_attach_vertex(int tag, int child) { return attach(tag, &Spoke::vertex, child); }
int MBL_VERTEX_attach_point(int tag, int child) { return attach(tag, &Vertex::point, child); }
int MBL_FACE_attach_surf(int tag, int child, bool sense) { return attach(tag, &Face::surface, child, sense); }
int MBL_FIN_attach_curve(int tag, int child, bool sense) { return attach(tag, &Fin::curve, child, sense); }
int MBL_EDGE_attach_curve(int tag, int child, bool sense) { return attach(tag, &Edge::curve, child, sense); }

int MBL_SHELL_ask_vertex(int tag, int& child) { return ask(tag, &Shell::vertex, child); }
int MBL_FACADE_ask_face(int tag, int& child) { return ask(tag, &Facade::face, child); }
int MBL_LOOP_ask_vertex(int tag, int& child) { return ask(tag, &Loop::vertex, child); }
int MBL_FIN_ask_edge(int tag, int& child) { return ask(tag, &Fin::edge, child); }
int MBL_SPOKE_ask_vertex(int tag, int& child) { return ask(tag, &Spoke::vertex, child); }
int MBL_VERTEX_ask_point(int tag, int& child) { return ask(tag, &Vertex::point, child); }
int MBL_FACE_ask_surf(int tag, int& child, int& sense) { return ask(tag, &Face::surface, child, sense); }
int MBL_FIN_ask_curve(int tag, int& child, int& sense) { return ask(tag, &Fin::curve, child, sense); }
int MBL_EDGE_ask_curve(int tag, int& child, int& sense) { return ask(tag, &Edge::curve, child, sense); }

int MBL_REGION_set_solid(int tag, bool value) { return set(tag, &Region::solid, value); }
int MBL_REGION_ask_solid(int tag, int& value) { return ask(tag, &Region::solid, value); }
int MBL_FACADE_set_sense(int tag, bool value) { return set(tag, &Facade::sense, value); }
int MBL_FACADE_ask_sense(int tag, int& value) { return ask(tag, &Facade::sense, value); }
int MBL_FIN_set_sense(int tag, bool value) { return set(tag, &Fin::sense, value); }
int MBL_FIN_ask_sense(int tag, int& value) { return ask(tag, &Fin::sense, value); }
int MBL_SPOKE_set_sense(int tag, bool value) { return set(tag, &Spoke::sense, value); }
int MBL_SPOKE_ask_sense(int tag, int& value) { return ask(tag, &Spoke::sense, value); }
// The setters name their class outright, because they are given no member pointer from which it
// could be deduced.
int MBL_FIN_set_interval(int tag, const double (&range)[2]) { return setInterval<Fin>(tag, range); }
int MBL_FIN_ask_interval(int tag, double (&range)[2]) { return ask(tag, &Fin::range, range); }
int MBL_EDGE_set_interval(int tag, const double (&range)[2]) { return setInterval<Edge>(tag, range); }
int MBL_EDGE_ask_interval(int tag, double (&range)[2]) { return ask(tag, &Edge::range, range); }
int MBL_EDGE_set_precision(int tag, double value) { return setPrecision<Edge>(tag, value); }
int MBL_EDGE_ask_precision(int tag, double& value) { return ask(tag, &Edge::precision, value); }
int MBL_VERTEX_set_precision(int tag, double value) { return setPrecision<Vertex>(tag, value); }
int MBL_VERTEX_ask_precision(int tag, double& value) { return ask(tag, &Vertex::precision, value); }
// Asks through Entity, so it works on a tag of any class in the store.
int MBL_ITEM_ask_class(int tag, int& cls) { return ask(tag, &Entity::cls, cls); }
// clang-format on

int MBL_EDGE_attach_spoke(int tag, int place, int child) {
    return edit<Edge>(tag, [&](Edge& edge) {
        Spoke& spoke = store().get<Spoke>(child);
        // An edge has two ends instead of a list, but takes the same places: first means the
        // start, while last or the tag of the start's spoke means the end.
        require(place == MBL_FIRST || place == MBL_LAST || place == tagOf(edge.ends[0]));
        Spoke*& slot = edge.ends[place != MBL_FIRST];
        // A spoke belongs to one end of one edge. Only attaching it again to the slot it already
        // fills is allowed while it has a holder.
        require(slot == &spoke || spoke.holders.empty());
        link(edge, slot, &spoke);
    });
}

int MBL_EDGE_ask_spoke(int tag, int previous, int& next) {
    return storeCall([&] {
        const Edge& edge = store().get<Edge>(tag);
        const int start = tagOf(edge.ends[0]), end = tagOf(edge.ends[1]);
        require(!previous || previous == start || previous == end);
        // Steps over an empty end. With spokes 5 and 8, 0 gives 5, 5 gives 8 and 8 gives 0. With
        // only an end of 8, 0 gives 8 straight away; with only a start of 5, 5 gives 0; with
        // neither, 0 gives 0.
        next = !previous && start ? start : previous == end ? 0 : end;
    });
}

int MBL_FACE_detach_surf(int tag) {
    return storeCall([&] {
        // A tag that no longer names anything is accepted quietly, but one that names something
        // other than a face is refused.
        if (!store().find(tag)) return;
        Face& face = store().get<Face>(tag);
        link(face, face.surface.geometry, nullptr);
        store().touch(face);
    });
}

int MBL_ITEM_ask_contents(int tag, std::vector<int>& tags) {
    return storeCall([&] {
        std::vector<Entity*> found{&store().get(tag)};
        std::unordered_set<const Entity*> seen{found[0]};
        // Goes by index because the list grows while it is walked: children found now are visited
        // later, level by level, which an iterator wouldn't survive.
        for (std::size_t i = 0; i < found.size(); ++i)
            forEachChild(*found[i], [&](Entity& child) {
                // Shared children, such as an edge used by two fins, are listed once, where they
                // are first met.
                if (seen.insert(&child).second) found.push_back(&child);
            });
        tags = tagsOf(found);
        // The entity itself started the walk and isn't part of its own contents.
        tags.erase(tags.begin());
    });
}

int MBL_BODY_find_type(int body, const MB_options&, int& type) {
    return storeCall([&] { type = typeOf(store().get<Body>(body)); });
}

int MBL_FACE_find_uvbox(int face, const MB_options&, double (&box)[4]) {
    return storeCall([&] { put(uvBoxOf(store().get<Face>(face)), box); });
}

int MBL_ENTITY_delete_attached(int tag, const MB_options&) {
    return storeCall([&] { store().remove(store().get(tag)); });
}
