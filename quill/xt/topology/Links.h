/*
 * Templates that carry out the add, insert, get, delete and count calls of topology objects, both
 * on the store and on the lists and pointers that mirror it. A topology class builds a short-lived
 * link from references to its own fields and a store function, then calls one method on it; the
 * macros at the end write those forwarding methods. An XTCall is opened first with the arguments,
 * and the return value goes through it. For children and geometry the store is called first, and
 * the mirror changes only when it returned 0. Monikers involve no store call and may raise an edit
 * flag instead.
 */
#pragma once

#include <quill/xt/geometry/GeometryClasses.h>
#include <quill/xt/session/XTCall.h>
#include <quill/xt/topology/_VorXTTopology.h>

#include <algorithm>

// The calls that tie a topology object to its children, its geometry and its numbers. Each class names only
// its member and its call of the store.

namespace quill {

/// Null outside the list.
template <class T> T* childAt(const XTList<T>& list, int index) {
    // The sign is tested before the cast to size_t, which would turn -1 into a huge index. The
    // pointer is borrowed; the list goes on holding the child.
    return index >= 0 && index < std::ssize(list) ? list[std::size_t(index)].get() : nullptr;
}

/// The calls on one list of children.
template <class Parent, class T> struct ListLink {
    // self is const while list is not: impl() casts the const away, so one link function serves
    // the getters and the changing calls alike. Both are references, so a link must not outlive
    // its object.
    const Parent& self;
    XTList<T>& list;
    const char* name;
    int (*attach)(int parent, int place, int child);

    // A null child never reaches the store and is reported as xtWrongClass. MBL_LAST goes with
    // emplace_back: the new child takes the end in both places, so index and store order agree.
    int add(T* child, int& error) const {
        XTCall call(self, "addChild", given(name, child), reported(error));
        error = child ? attach(tagOf(&self), MBL_LAST, tagOf(child)) : xtWrongClass;
        if (!error) list.emplace_back(child);
        return call.status(!error);
    }

    // Places child right after previous, or in front when previous is null. A previous that is not
    // in this list gives xtBadArgument before the store is asked, so nothing changes.
    int insert(T* child, T* previous, int& error) const {
        XTCall call(self, "insertChild", given(name, child), given("previous", previous), reported(error));
        if (!child) return call.status(0);
        // From the back, since most lists are built in order.
        const auto sibling = previous ? std::find(list.rbegin(), list.rend(), previous) : list.rend();
        if (previous && sibling == list.rend()) return call.outcome(error, xtBadArgument);
        error = attach(tagOf(&self), tagOf(previous), tagOf(child));
        // base() of a reverse iterator points one past the element it stands for, which is where
        // the child belongs. In A, B, C with previous B, base() points at C and the result is A,
        // B, child, C. With no previous, rend().base() is begin().
        if (!error) list.emplace(sibling.base(), child);
        return call.status(!error);
    }

    // Turns the position into the sibling before it and leaves the rest to the other insert. In a
    // list of three, position 0 gives a null sibling and so the front, 2 gives the child at index
    // 1, and 3 appends; -1 and 4 are turned down here.
    int insert(T* child, int position, int& error) const {
        XTCall call(self, "insertChild", given(name, child), given("position", position), reported(error));
        if (position < 0 || position > std::ssize(list)) return call.status(0);
        return call.status(insert(child, childAt(list, position - 1), error));
    }

    int get(T*& child, int index, int& error) const {
        XTCall call(self, "getChild", answered(name, child), given("index", index), reported(error));
        // Assigned on failure too, so a bad index leaves the caller with null and not with an old
        // pointer.
        child = childAt(list, index);
        return call.outcome(error, child ? 0 : xtBadIndex);
    }

    int erase(const char* method, int index, int& error) const {
        XTCall call(self, method, given("index", index), reported(error));
        // The store call needs the child's tag, so the child is looked up before the list lets go
        // of it. If the store fails, the child stays in the list.
        const T* child = childAt(list, index);
        error = child ? MBL_ENTITY_delete_attached(tagOf(child), {}) : xtBadIndex;
        if (!error) list.erase(list.begin() + index);
        return call.status(!error);
    }

    int count(const char* method, int& error) const {
        return XTCall(self, method, reported(error)).result(int(list.size()));
    }
};

/// The calls on a single child.
template <class Parent, class T> struct ChildLink {
    const Parent& self;
    VorEntityPtr<T>& held;
    const char* name;

    // There is one slot, so attach takes no place, and a new child replaces the held one in the
    // mirror. A null child is an error here; emptying the slot is the work of erase.
    int set(const char* method, int (*attach)(int parent, int child), T* child, int& error) const {
        XTCall call(self, method, given(name, child), reported(error));
        error = child ? attach(tagOf(&self), tagOf(child)) : xtWrongClass;
        if (!error) held = child;
        return call.status(!error);
    }

    int get(const char* method, T*& child, int& error) const {
        XTCall call(self, method, answered(name, child), reported(error));
        // An empty slot is no failure: child becomes null and the status is still 1.
        child = held;
        return call.status(1);
    }

    // whenNone is the status for an empty slot, which needs no store call. With 1, a second delete
    // succeeds as well; with 0 it fails.
    int erase(const char* method, int& error, int whenNone = 1) const {
        XTCall call(self, method, reported(error));
        if (!held) return call.status(whenNone);
        error = MBL_ENTITY_delete_attached(tagOf(held), {});
        if (!error) held.reset();
        return call.status(!error);
    }
};

/// The calls on a curve or surface, which is used with a sense.
template <class Parent, class T> struct GeometryLink : ChildLink<Parent, T> {
    int& heldSense;
    XTClasses accepted;
    int (*attach)(int parent, int geometry, bool sense);

    // Hides the set of ChildLink, so a GeometryLink attaches geometry only after the class and
    // mesh tests below. Null is ruled out before typeID() is called, and the cast to _VorXTMesh
    // comes after the type test it depends on.
    int set(const char* method, T* geometry, std::optional<int> sense, int& error) const {
        XTCall call(this->self, method, given(this->name, geometry));
        // The sense is passed on only when the caller gave one. This is why error is not handed to
        // the constructor as elsewhere: it has to follow the sense, as in the method's signature.
        if (call && sense) call.in("sense", *sense);
        reported(error)(call);
        if (!geometry || !accepted.has(geometry->typeID())) return call.outcome(error, xtWrongClass);
        if (geometry->isOfType(VorEntity::VorXTMESH) &&
            !static_cast<_VorXTMesh&>(geometryOf(*geometry)).completed) {
            post(VorInfo::VorWARN, "VorXTMesh::setSurface( VorXTSurface*, int& int& )", lineEnd,
                 "Unable to set VorXTMesh as surface - mesh must be completed.", lineEnd);
            return call.status(0);
        }
        // No sense counts as 1. Any other value than 1 means against the geometry: a sense of -1
        // or 2 goes to the store as false and is kept as 0, which is what get then answers.
        const bool along = sense.value_or(1) == 1;
        if ((error = attach(tagOf(&this->self), tagOf(geometry), along))) return call.status(0);
        this->held = geometry;
        heldSense = along;
        return call.status(1);
    }

    using ChildLink<Parent, T>::get;
    // Answers from the mirror without asking the store. The using line above keeps the form
    // without a sense visible, which this overload would otherwise hide. erase does not touch
    // heldSense, so a null geometry may come with an earlier sense.
    int get(const char* method, T*& geometry, int& sense, int& error) const {
        XTCall call(this->self, method, answered(this->name, geometry), answered("sense", sense),
                    reported(error));
        geometry = this->held;
        sense = heldSense;
        return call.status(1);
    }
};

/// The calls on the id of a body, face or edge, which is an attribute of the store entity.
struct IdLink {
    const VorXTEntity& self;
    // Refers to the id field of the object itself, where -1 stands for an id not yet read or set.
    int& known;
    const char *owner, *definition, *name, *setter, *getter;

    int set(int id, int& error) const;
    int get(int& id, int& error) const;
};

template <class T> IdLink entityIdOf(const T& self) {
    return {self, impl(self).id, T::className, MB_ATT_entityId, "entityId", "setEntityId", "getEntityId"};
}

/// The calls on the monikers of a body or face.
template <class Parent, class T> struct MonikerLink {
    const Parent& self;
    XTList<T>& list;
    const char* name;

    // Turns down null and a moniker already in the list, compared by pointer, so two distinct
    // objects with equal contents can both be added.
    int add(const char* method, T* moniker) const {
        XTCall call(self, method, given(name, moniker));
        if (!moniker || std::ranges::count(list, moniker, &VorEntityPtr<T>::get)) return call.status(0);
        noteEdit();
        list.emplace_back(moniker);
        return call.status(1);
    }

    int count(const char* method) const { return XTCall(self, method).result(int(list.size())); }

    int get(const char* method, T*& moniker, int index) const {
        XTCall call(self, method, answered(name, moniker), given("index", index));
        moniker = childAt(list, index);
        return call.status(moniker != nullptr);
    }

    // childAt serves as the range test. The edit is noted only after it, so a refused index leaves
    // the flag alone.
    int erase(const char* method, int index) const {
        XTCall call(self, method, given("index", index));
        if (!childAt(list, index)) return call.status(0);
        noteEdit();
        list.erase(list.begin() + index);
        return call.status(1);
    }

    // The flag is not tied to a face or body, and it is raised only while an edit mark exists.
    static void noteEdit() {
        if (hasXTEditMark()) setXTMonikersEdited(true);
    }
};

} // namespace quill

/// The six calls of a list; `link` makes its ListLink.
#define XT_LIST_CALLS(Class, Child, link, erasing, counting)                                                 \
    int Class::addChild(Child* child, int& error) { return link(*this).add(child, error); }                  \
    int Class::insertChild(Child* child, Child* previous, int& error) {                                      \
        return link(*this).insert(child, previous, error);                                                   \
    }                                                                                                        \
    int Class::insertChild(Child* child, int position, int& error) {                                         \
        return link(*this).insert(child, position, error);                                                   \
    }                                                                                                        \
    int Class::getChild(Child*& child, int index, int& error) const {                                        \
        return link(*this).get(child, index, error);                                                         \
    }                                                                                                        \
    int Class::erasing(int index, int& error) { return link(*this).erase(#erasing, index, error); }          \
    int Class::counting(int& error) const { return link(*this).count(#counting, error); }

/// The five calls of a curve or surface; `link` makes its GeometryLink.
#define XT_GEOMETRY_CALLS(Class, Name, link, whenNone)                                                       \
    int Class::set##Name(VorXT##Name* geometry, int sense, int& error) {                                     \
        return link(*this).set("set" #Name, geometry, sense, error);                                         \
    }                                                                                                        \
    int Class::set##Name(VorXT##Name* geometry, int& error) {                                                \
        return link(*this).set("set" #Name, geometry, {}, error);                                            \
    }                                                                                                        \
    int Class::get##Name(VorXT##Name*& geometry, int& sense, int& error) const {                             \
        return link(*this).get("get" #Name, geometry, sense, error);                                         \
    }                                                                                                        \
    int Class::get##Name(VorXT##Name*& geometry, int& error) const {                                         \
        return link(*this).get("get" #Name, geometry, error);                                                \
    }                                                                                                        \
    int Class::delete##Name(int& error) { return link(*this).erase("delete" #Name, error, whenNone); }
