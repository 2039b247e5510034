/*
 * Turns one line per property into a constexpr Property and the methods that work on it. The
 * methods hold no logic: each builds an Access from the object, its own name, the row and the
 * indices, and returns what the matching Access method answers. The plain and the ITEM_ macros
 * differ only in the leading parameters that they hand to a common _AT macro. Where PMI_OWN_ROWS
 * is defined before the first include, the macros that write methods are left out, and the
 * including file has to supply them before it uses a row.
 */
#pragma once

#include <quill/pmi/accessors/Access.h>

// Each macro here defines the methods that its namesake in VorPMIProperty.h declares. The arguments behind
// the types are the cells of a Property:
//
//     PROPERTY(VorPMIDimension, NarrowOffset, double, .key = "narrowOffset", .standard = 0.01)
//
// The rows of a class stand in its .inc, with the lists and checks that they name. Its source includes that
// file, and so does the test of all rows, which gives the macros that end in _AT a meaning of its own.

#define PROPERTY(...) PROPERTY_AT((), (), __VA_ARGS__)
// The two empty pairs mean no leading parameters and no indices. They are parenthesised so that
// each travels as a single macro argument, and a method without other parameters uses the first
// pair directly as its parameter list: unset##Stem At becomes unsetStem().
#define POINT(...) POINT_AT((), (), __VA_ARGS__)
// Rows for points, widths and flags name no type, as their methods have fixed ones; the cells
// follow the stem at once.
#define WIDTH(...) WIDTH_AT((), (), __VA_ARGS__)
#define FLAG(...) FLAG_AT((), (), __VA_ARGS__)
#define MEMBER(...) MEMBER_AT((), (), __VA_ARGS__)
// Such a row names two types before its cells: the member's class, then the integer type used for
// the count and for the position.
#define MEMBERS(...) MEMBERS_AT((), (), __VA_ARGS__)

#define ITEM_PROPERTY(...) PROPERTY_AT((int index), (index), __VA_ARGS__)
#define ITEM_POINT(...) POINT_AT((int index), (index), __VA_ARGS__)
#define ITEM_WIDTH(...) WIDTH_AT((int index), (index), __VA_ARGS__)
#define ITEM_FLAG(...) FLAG_AT((int index), (index), __VA_ARGS__)
#define ITEM_MEMBER(...) MEMBER_AT((int index), (index), __VA_ARGS__)
// Spells its arguments out, unlike its neighbours, because int must be slipped in as the Index
// type between M and the cells. A row of this kind therefore names no index type of its own.
#define ITEM_MEMBERS(Class, Stem, M, ...) MEMBERS_AT((int index), (index), Class, Stem, M, int, __VA_ARGS__)

/// A row alone, named row<Class><Stem>, for methods that are written by hand.
#define ROW(Class, Stem, ...)                                                                                \
    [[maybe_unused]] static constexpr quill::pmi::Property row##Class##Stem{                                 \
        .owner = #Class, .stem = #Stem, __VA_ARGS__};

/// Opens the call of such a method; the arguments behind the stem are its indices.
#define ACCESS(verb, Class, Stem, ...) quill::pmi::Access(*this, #verb #Stem, row##Class##Stem, {__VA_ARGS__})

// Strips the parentheses from a list of names: PMI_ALL (index) leaves index, and PMI_ALL () leaves
// nothing. ACCESS puts the result between braces, so an entity's own property passes {} and an
// item's property passes {index}.
#define PMI_ALL(...) __VA_ARGS__

#ifndef PMI_OWN_ROWS

// `At` holds the leading parameters and `at` their names, each in parentheses.

#define PROPERTY_AT(At, at, Class, Stem, T, ...)                                                             \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::get##Stem(VOR_FIRST At T& value) const {                                                      \
        return ACCESS(get, Class, Stem, PMI_ALL at).get(value);                                              \
    }                                                                                                        \
    int Class::set##Stem(VOR_FIRST At quill::Arg<T> value, VorPMIPropertyVisibility visibility) {            \
        return ACCESS(set, Class, Stem, PMI_ALL at).set(value, visibility);                                  \
    }                                                                                                        \
    int Class::unset##Stem At { return ACCESS(unset, Class, Stem, PMI_ALL at).unset(); }

// For properties whose setter offers the caller no visibility; an empty {} goes to Access in its
// place. There are no leading parameters either, so such a row can describe only a property of the
// entity itself, not of an item.
#define VISIBLE_PROPERTY(Class, Stem, T, ...)                                                                \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::get##Stem(T& value) const { return ACCESS(get, Class, Stem).get(value); }                     \
    int Class::set##Stem(quill::Arg<T> value) { return ACCESS(set, Class, Stem).set(value, {}); }            \
    int Class::unset##Stem() { return ACCESS(unset, Class, Stem).unset(); }

// The three coordinates travel together in one Access call, so a point is got or set as a whole.
// Unsetting needs no coordinates and shares the plain unset with PROPERTY_AT.
#define POINT_AT(At, at, Class, Stem, ...)                                                                   \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::get##Stem(VOR_FIRST At double& x, double& y, double& z) const {                               \
        return ACCESS(get, Class, Stem, PMI_ALL at).get(x, y, z);                                            \
    }                                                                                                        \
    int Class::set##Stem(VOR_FIRST At double x, double y, double z, VorPMIPropertyVisibility visibility) {   \
        return ACCESS(set, Class, Stem, PMI_ALL at).set(x, y, z, visibility);                                \
    }                                                                                                        \
    int Class::unset##Stem At { return ACCESS(unset, Class, Stem, PMI_ALL at).unset(); }

// A width is given either by name or as a number with its unit, so getter and setter come as two
// overloads over one row. Both overloads hand Access the same method name, so a message built from
// {name} alone does not tell which was called. Removal goes through unsetWidth, not through the
// plain unset that other rows use.
#define WIDTH_AT(At, at, Class, Stem, ...)                                                                   \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::get##Stem(VOR_FIRST At VorString& name) const {                                               \
        return ACCESS(get, Class, Stem, PMI_ALL at).getWidth(name);                                          \
    }                                                                                                        \
    int Class::get##Stem(VOR_FIRST At VorWidthMeasurementType unit, double& width) const {                   \
        return ACCESS(get, Class, Stem, PMI_ALL at).getWidth(unit, width);                                   \
    }                                                                                                        \
    int Class::set##Stem(VOR_FIRST At const VorString& name, VorPMIPropertyVisibility visibility) {          \
        return ACCESS(set, Class, Stem, PMI_ALL at).setWidth(name, visibility);                              \
    }                                                                                                        \
    int Class::set##Stem(VOR_FIRST At VorWidthMeasurementType unit, double width,                            \
                         VorPMIPropertyVisibility visibility) {                                              \
        return ACCESS(set, Class, Stem, PMI_ALL at).setWidth(unit, width, visibility);                       \
    }                                                                                                        \
    int Class::unset##Stem At { return ACCESS(unset, Class, Stem, PMI_ALL at).unsetWidth(); }

// A flag has no value to pass, so there is an adder in place of a setter, and the getter has no
// output: what it finds reaches the caller only through its return value.
#define FLAG_AT(At, at, Class, Stem, ...)                                                                    \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::add##Stem(VOR_FIRST At VorPMIPropertyVisibility visibility) {                                 \
        return ACCESS(add, Class, Stem, PMI_ALL at).addFlag(visibility);                                     \
    }                                                                                                        \
    int Class::get##Stem At const { return ACCESS(get, Class, Stem, PMI_ALL at).getFlag(); }                 \
    int Class::unset##Stem At { return ACCESS(unset, Class, Stem, PMI_ALL at).unset(); }

// The member comes back through a reference to the caller's pointer, from the adder as well as
// from the getter. The unsetter has no such argument from which M could be deduced, so it names M
// explicitly.
#define MEMBER_AT(At, at, Class, Stem, M, ...)                                                               \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::add##Stem(VOR_FIRST At M*& member) {                                                          \
        return ACCESS(add, Class, Stem, PMI_ALL at).addMember(member);                                       \
    }                                                                                                        \
    int Class::get##Stem(VOR_FIRST At M*& member) const {                                                    \
        return ACCESS(get, Class, Stem, PMI_ALL at).getMember(member);                                       \
    }                                                                                                        \
    int Class::unset##Stem At { return ACCESS(unset, Class, Stem, PMI_ALL at).unsetMember<M>(); }

// Adding and counting concern the whole list and take only the leading indices; getting and
// unsetting also take the position, which goes last. With ITEM_MEMBERS, getStem(2, 0, member)
// passes {2, 0}: member 0 of item 2, and {index} in a message is then 0. VOR_FIRST has to bring
// the comma after the leading names, and nothing at all when there are none.
#define MEMBERS_AT(At, at, Class, Stem, M, Index, ...)                                                       \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::add##Stem(VOR_FIRST At M*& member) {                                                          \
        return ACCESS(add, Class, Stem, PMI_ALL at).appendMember(member);                                    \
    }                                                                                                        \
    int Class::num##Stem(VOR_FIRST At Index& number) const {                                                 \
        return ACCESS(num, Class, Stem, PMI_ALL at).count(number);                                           \
    }                                                                                                        \
    int Class::get##Stem(VOR_FIRST At Index which, M*& member) const {                                       \
        return ACCESS(get, Class, Stem, VOR_FIRST at which).getMember(member);                               \
    }                                                                                                        \
    int Class::unset##Stem(VOR_FIRST At Index which) {                                                       \
        return ACCESS(unset, Class, Stem, VOR_FIRST at which).unsetMember<M>();                              \
    }

// Defines the list itself; the keys of its items have ITEM_ rows of their own. The counter builds
// its Access by hand because ACCESS would join "num" to the stem: with Leader and Leaders as stem
// and plural, the method is numLeaders, but ACCESS would report numLeader.
#define ITEMS(Class, Stem, Plural, ...)                                                                      \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::add##Stem() { return ACCESS(add, Class, Stem).appendItem(); }                                 \
    int Class::num##Plural(int& number) const {                                                              \
        return quill::pmi::Access(*this, "num" #Plural, row##Class##Stem).count(number);                     \
    }                                                                                                        \
    int Class::unset##Stem(int index) { return ACCESS(unset, Class, Stem, index).unset(); }

// A list of plain values. The adder and the setter both end in Access::set, and what differs is
// the method name and the index: the adder passes none, the setter the position to change. The
// counter names its method by hand, as in ITEMS, to get the plural. T and Index stand before the
// cells, and Index types both the count and the positions.
#define VALUES(Class, Stem, Plural, T, Index, ...)                                                           \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    int Class::add##Stem(quill::Arg<T> value, VorPMIPropertyVisibility visibility) {                         \
        return ACCESS(add, Class, Stem).set(value, visibility);                                              \
    }                                                                                                        \
    int Class::num##Plural(Index& number) const {                                                            \
        return quill::pmi::Access(*this, "num" #Plural, row##Class##Stem).count(number);                     \
    }                                                                                                        \
    int Class::get##Stem(Index index, T& value) const { return ACCESS(get, Class, Stem, index).get(value); } \
    int Class::set##Stem(Index index, quill::Arg<T> value, VorPMIPropertyVisibility visibility) {            \
        return ACCESS(set, Class, Stem, index).set(value, visibility);                                       \
    }                                                                                                        \
    int Class::unset##Stem(Index index) { return ACCESS(unset, Class, Stem, index).unset(); }

#endif
