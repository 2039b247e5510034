#pragma once

#include <quill/core/VorString.h>
#include <quill/pmi/VorDataType.h>
#include <quill/pmi/VorPMIEnums.h>

#include <type_traits>

// PMI classes declare each property in one line. This header says which calls such a line stands for.
//
// A getter fails while its property isn't set, unless the property has a default. Setting the default removes
// the property. Unsetting what isn't set succeeds. Lists count from 0; when an item is removed, the later
// ones move down. Members belong to their entity and live until they are unset: the host never deletes them.

namespace quill {
/// Numbers are passed by value, texts by reference.
template <class T> using Arg = std::conditional_t<std::is_class_v<T>, const T&, T>;
} // namespace quill

/// A number, an enumerator or a text.
#define VOR_PROPERTY(Stem, T) VOR_PROPERTY_AT((), Stem, T)
/// A position or a direction.
#define VOR_POINT(Stem) VOR_POINT_AT((), Stem)
/// The width of a line: a name, metres and pixels, each of which is set on its own.
#define VOR_WIDTH(Stem) VOR_WIDTH_AT((), Stem)
/// A mark that is there or not; its getter answers which.
#define VOR_FLAG(Stem) VOR_FLAG_AT((), Stem)
/// One member of the class M.
#define VOR_MEMBER(Stem, M) VOR_MEMBER_AT((), Stem, M)
/// A list of members of the class M, counted in the type Index.
#define VOR_MEMBERS(Stem, M, Index) VOR_MEMBERS_AT((), Stem, M, Index)

/// The same for one item of a list, such as a leader: each call takes the item's index first.
#define VOR_ITEM_PROPERTY(Stem, T) VOR_PROPERTY_AT((int index), Stem, T)
#define VOR_ITEM_POINT(Stem) VOR_POINT_AT((int index), Stem)
#define VOR_ITEM_WIDTH(Stem) VOR_WIDTH_AT((int index), Stem)
#define VOR_ITEM_FLAG(Stem) VOR_FLAG_AT((int index), Stem)
#define VOR_ITEM_MEMBER(Stem, M) VOR_MEMBER_AT((int index), Stem, M)
#define VOR_ITEM_MEMBERS(Stem, M) VOR_MEMBERS_AT((int index), Stem, M, int)

/// The list of such items. A new item is the last one, and empty.
#define VOR_ITEMS(Stem, Plural)                                                                              \
    int add##Stem();                                                                                         \
    int num##Plural(int& number) const;                                                                      \
    int unset##Stem(int index);

/// A list of numbers or texts. The setter replaces a value that is there.
#define VOR_VALUES(Stem, Plural, T, Index)                                                                   \
    int add##Stem(quill::Arg<T> value, VorPMIPropertyVisibility visibility);                                 \
    int num##Plural(Index& number) const;                                                                    \
    int get##Stem(Index index, T& value) const;                                                              \
    int set##Stem(Index index, quill::Arg<T> value, VorPMIPropertyVisibility visibility);                    \
    int unset##Stem(Index index);

/// A property that is always visible.
#define VOR_VISIBLE_PROPERTY(Stem, T)                                                                        \
    int get##Stem(T& value) const;                                                                           \
    int set##Stem(quill::Arg<T> value);                                                                      \
    int unset##Stem();

/// Named values of the host's own, each of which may have a list of further values. The value also becomes a
/// property under the attribute's name.
#define VOR_GENERAL_ATTRIBUTES()                                                                             \
    int addGeneralAttribute(const VorString& name, const VorString& value, const VorString& unit,            \
                            const VorString& category, VorMeasureEnum dimensionality, VorDataType type,      \
                            int editable, VorPMIPropertyVisibility visibility);                              \
    int numGeneralAttributes(int& number) const;                                                             \
    int getGeneralAttribute(int index, VorString& name, VorString& value, VorString& unit,                   \
                            VorString& category, VorMeasureEnum& dimensionality, VorDataType& type,          \
                            int& editable) const;                                                            \
    int unsetGeneralAttribute(int index);                                                                    \
    int addGeneralAttributeListValue(int index, const VorString& listValue,                                  \
                                     VorPMIPropertyVisibility visibility);                                   \
    int numGeneralAttributeListValues(int index, int& number) const;                                         \
    int getGeneralAttributeListValue(int index, int listIndex, VorString& listValue) const;                  \
    int unsetGeneralAttributeListValue(int index, int listIndex);

// In the following, `At` holds the parameters that choose the item, in parentheses.
#define VOR_FIRST(...) __VA_ARGS__ __VA_OPT__(, )

#define VOR_PROPERTY_AT(At, Stem, T)                                                                         \
    int get##Stem(VOR_FIRST At T& value) const;                                                              \
    int set##Stem(VOR_FIRST At quill::Arg<T> value, VorPMIPropertyVisibility visibility);                    \
    int unset##Stem At;

#define VOR_POINT_AT(At, Stem)                                                                               \
    int get##Stem(VOR_FIRST At double& x, double& y, double& z) const;                                       \
    int set##Stem(VOR_FIRST At double x, double y, double z, VorPMIPropertyVisibility visibility);           \
    int unset##Stem At;

#define VOR_WIDTH_AT(At, Stem)                                                                               \
    VOR_PROPERTY_AT(At, Stem, VorString)                                                                     \
    int get##Stem(VOR_FIRST At VorWidthMeasurementType unit, double& width) const;                           \
    int set##Stem(VOR_FIRST At VorWidthMeasurementType unit, double width,                                   \
                  VorPMIPropertyVisibility visibility);

#define VOR_FLAG_AT(At, Stem)                                                                                \
    int add##Stem(VOR_FIRST At VorPMIPropertyVisibility visibility);                                         \
    int get##Stem At const;                                                                                  \
    int unset##Stem At;

#define VOR_MEMBER_AT(At, Stem, M)                                                                           \
    int add##Stem(VOR_FIRST At M*& member);                                                                  \
    int get##Stem(VOR_FIRST At M*& member) const;                                                            \
    int unset##Stem At;

#define VOR_MEMBERS_AT(At, Stem, M, Index)                                                                   \
    int add##Stem(VOR_FIRST At M*& member);                                                                  \
    int num##Stem(VOR_FIRST At Index& number) const;                                                         \
    int get##Stem(VOR_FIRST At Index which, M*& member) const;                                               \
    int unset##Stem(VOR_FIRST At Index which);
