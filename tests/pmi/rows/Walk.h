/*
 * Gives each table row one object with a uniform interface, whatever types its methods use. The
 * macros at the end let ROW define the row's constant data, then cast the class's methods to
 * pointers into VorEntity and pass them to a template that fits the row's shape, such as a scalar,
 * a point or a list. The object is entered in walk::rows() during static initialisation. From
 * there on the tests see only Row: write() answers as text what read() should show next, so values
 * of different types are all compared as strings.
 */
#pragma once

// Turns the rows of an .inc file into objects that the tests of Walk.cpp go through. A source includes this
// header first, then what the rows need, then the .inc files.

#define PMI_OWN_ROWS
#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/accessors/Rows.h>
#include <quill/quill.h>

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace walk {

using quill::Arg;
using quill::pmi::Property;
using Shown = std::optional<std::string>; // what a getter answers; none when it fails

// Declared ahead of the templates: for built-in types such as double, a template finds only the
// functions declared before it.
std::string show(double number);
std::string show(const VorString& text);
std::string show(const quill::pmi::Numbers& point);

/// The methods of one row. All their leading indices are `at`.
class Row {
  public:
    // What the macros know of a row's class. `cells` points to the constant that ROW defines,
    // which has to outlive the Row, as that keeps a reference to it.
    struct Home {
        const Property* cells;
        VorEntity::TypeID type;
        VorEntity* (*withoutData)(VorEntity&); // null for a class that has no such objects
    };
    explicit Row(Home home) : cells(*home.cells), home(home) {}
    virtual ~Row() = default;

    /// Sets or adds a value that is not the default, and answers what read() is to show then.
    virtual Shown write(VorEntity& object, int at, VorPMIPropertyVisibility visibility) const = 0;
    virtual Shown read(VorEntity& object, int at) const = 0;
    virtual bool unset(VorEntity& object, int at) const = 0;
    // The tests call it only for rows with a `standard`, so a shape that can have one must
    // override this.
    virtual bool writeDefault(VorEntity&, int) const { return false; }
    virtual Shown shownDefault() const { return {}; }
    virtual std::vector<std::string> suffixes() const { return {""}; } ///< behind its key, of what is written
    // False where the setter has no visibility argument; the tests then accept the flag they find
    // in the table.
    virtual bool takesVisibility() const { return true; }

    const Property& cells;
    const Home home;

  protected:
    int otherNumber() const;
};

std::vector<std::unique_ptr<Row>>& rows();
/// What a new object of a class needs before its rows can be set: `preparations()[type] = ...`.
std::map<VorEntity::TypeID, void (*)(VorEntity&)>& preparations();

// Makes an object to test the no-data answers with: a copy of an entity, or a member made by
// itself. Other classes get null, and the test passes over them. The caller destroys the result.
// The cast requires the object to be a Class or derived from it, as a note has to be for the rows
// of VorPMIANNOTATION.
template <class Class> VorEntity* withoutData([[maybe_unused]] VorEntity& object) {
    if constexpr (std::is_base_of_v<VorPMIEntity, Class>)
        return new Class(static_cast<Class&>(object));
    else if constexpr (std::is_base_of_v<VorPMIMember, Class>)
        return new Class;
    else
        return nullptr;
}

// Pointers to methods of derived classes, held as if VorEntity had them. Calling one is defined
// only if the object really has that method, so a row must be given an object of its own class or
// a derived one.
template <class... Parameter> using Method = int (VorEntity::*)(Parameter...);
template <class... Parameter> using Getter = int (VorEntity::*)(Parameter...) const;
using Visibility = VorPMIPropertyVisibility;

/// Its leading parameters are I.
template <class... I> struct At {
    struct Base : Row {
        Base(Home home, Method<I...> unset) : Row(home), _unset(unset) {}
        // I(at)... repeats the one index for each leading parameter: with two ints and at = 1 the
        // call is unset(1, 1), and with none it is unset(), which leaves `at` unused.
        bool unset(VorEntity& o, [[maybe_unused]] int at) const override { return (o.*_unset)(I(at)...); }
        Method<I...> _unset;
    };

    // One value of type T with a getter, a setter and a default. write() and writeDefault() both
    // go through put(), so a derived shape can change how a value is set by overriding that alone.
    template <class T> struct Scalar : Base {
        Scalar(Row::Home home, Getter<I..., T&> get, Method<I..., Arg<T>, Visibility> set, Method<I...> unset)
            : Base(home, unset), _get(get), _set(set) {}
        Shown write(VorEntity& o, int at, Visibility visibility) const override {
            // The "%s" would not survive if the text were used as a printf format on the way.
            // Doubles get an extra 0.25, so 3 becomes 3.25, which is exact in binary and would be
            // lost in a cast to int.
            if constexpr (std::is_same_v<T, VorString>)
                return put(o, at, VorString("%s of ") + this->cells.stem, visibility);
            else
                return put(o, at, T(this->otherNumber() + (std::is_same_v<T, double> ? 0.25 : 0)),
                           visibility);
        }
        Shown read(VorEntity& o, [[maybe_unused]] int at) const override {
            T value{};
            return (o.*_get)(I(at)..., value) ? Shown(show(value)) : std::nullopt;
        }
        bool writeDefault([[maybe_unused]] VorEntity& o, [[maybe_unused]] int at) const override {
            if constexpr (!std::is_same_v<T, VorString>)
                return put(o, at, T(this->cells.standard.x), Visible).has_value();
            return false;
        }
        Shown shownDefault() const override {
            // `standard` comes before `absent`; with neither, the getter is expected to fail on an
            // unset value.
            const auto& value = this->cells.standard ? this->cells.standard : this->cells.absent;
            return value ? Shown(show(value.x)) : std::nullopt;
        }
        virtual Shown put(VorEntity& o, [[maybe_unused]] int at, Arg<T> value, Visibility visibility) const {
            return (o.*_set)(I(at)..., value, visibility) ? Shown(show(value)) : std::nullopt;
        }
        Getter<I..., T&> _get;
        Method<I..., Arg<T>, Visibility> _set;
    };

    struct Point : Base {
        using Get = Getter<I..., double&, double&, double&>;
        using Set = Method<I..., double, double, double, Visibility>;
        Point(Row::Home home, Get get, Set set, Method<I...> unset)
            : Base(home, unset), _get(get), _set(set) {}
        Shown write(VorEntity& o, [[maybe_unused]] int at, Visibility visibility) const override {
            // Three different numbers, one negative and one with a fraction, so that swapped or
            // cut coordinates don't pass.
            return (o.*_set)(I(at)..., 0.5, -2, 3, visibility) ? Shown(show({0.5, -2, 3})) : std::nullopt;
        }
        Shown read(VorEntity& o, [[maybe_unused]] int at) const override {
            double x, y, z;
            return (o.*_get)(I(at)..., x, y, z) ? Shown(show({x, y, z})) : std::nullopt;
        }
        // Only `absent` is looked at. Points don't override writeDefault(), so the tests would
        // fail a point row with a `standard`.
        Shown shownDefault() const override {
            return this->cells.absent ? Shown(show(this->cells.absent)) : std::nullopt;
        }
        Get _get;
        Set _set;
    };

    // A width can be a name, a length in metres and a number of pixels at once, each under a key
    // of its own. The name is handled by the Scalar base, the two measures by one pair of methods
    // that takes the unit.
    struct Width : Scalar<VorString> {
        using Get = Getter<I..., VorWidthMeasurementType, double&>;
        using Set = Method<I..., VorWidthMeasurementType, double, Visibility>;
        Width(Row::Home home, Getter<I..., VorString&> getName,
              Method<I..., const VorString&, Visibility> setName, Get get, Set set, Method<I...> unset)
            : Scalar<VorString>(home, getName, setName, unset), _getMeasure(get), _setMeasure(set) {}
        Shown write(VorEntity& o, int at, Visibility visibility) const override {
            const Shown name = Scalar<VorString>::write(o, at, visibility);
            const bool metres = (o.*_setMeasure)(I(at)..., WidthMeasurementMETERS, 0.5, visibility);
            const bool pixels = (o.*_setMeasure)(I(at)..., WidthMeasurementPIXELS, 3, visibility);
            // Fails only when all three parts fail. A part that fails alone is found by the key
            // comparison, which expects all three suffixes.
            return name || metres || pixels ? Shown(name.value_or("") + show({0.5, 3, 0})) : std::nullopt;
        }
        Shown read(VorEntity& o, int at) const override {
            const Shown name = Scalar<VorString>::read(o, at);
            double metres, pixels;
            // Added rather than joined by ||, so that both getters run and both numbers can be
            // shown.
            const int found = (o.*_getMeasure)(I(at)..., WidthMeasurementMETERS, metres) +
                              (o.*_getMeasure)(I(at)..., WidthMeasurementPIXELS, pixels);
            return name || found ? Shown(name.value_or("") + show({metres, pixels, 0})) : std::nullopt;
        }
        std::vector<std::string> suffixes() const override { return {".meterWidth", ".name", ".pixelWidth"}; }
        Get _getMeasure;
        Set _setMeasure;
    };

    // A row without a value: being there is all it says, so both write() and read() answer "on",
    // and a flag that is unset shows nothing.
    struct Flag : Base {
        Flag(Row::Home home, Method<I..., Visibility> add, Getter<I...> get, Method<I...> unset)
            : Base(home, unset), _add(add), _get(get) {}
        Shown write(VorEntity& o, [[maybe_unused]] int at, Visibility visibility) const override {
            return (o.*_add)(I(at)..., visibility) ? Shown("on") : std::nullopt;
        }
        Shown read(VorEntity& o, [[maybe_unused]] int at) const override {
            return (o.*_get)(I(at)...) ? Shown("on") : std::nullopt;
        }
        Method<I..., Visibility> _add;
        Getter<I...> _get;
    };

    // One object held by another. It shows as its class name, so the comparison finds a getter
    // that answers an object of another class.
    template <class M> struct Member : Base {
        Member(Row::Home home, Method<I..., M*&> add, Getter<I..., M*&> get, Method<I...> unset)
            : Base(home, unset), _add(add), _get(get) {}
        Shown write(VorEntity& o, [[maybe_unused]] int at, Visibility) const override {
            M *member, *second;
            if (!(o.*_add)(I(at)..., member)) return {};
            // The second add has to fail and set its pointer to null. Otherwise the answer is a
            // text that read() can't match.
            return (o.*_add)(I(at)..., second) || second ? "added twice" : M::className;
        }
        Shown read(VorEntity& o, [[maybe_unused]] int at) const override {
            M* member;
            return (o.*_get)(I(at)..., member) ? Shown(show(member->typeIDName())) : std::nullopt;
        }
        bool takesVisibility() const override { return false; }
        Method<I..., M*&> _add;
        Getter<I..., M*&> _get;
    };

    /// Lists get two items, and lose the first one twice.
    template <class Index> struct List : Row {
        List(Home home, Getter<I..., Index&> num, Method<I..., Index> unset)
            : Row(home), _num(num), _unset(unset) {}
        Shown write(VorEntity& o, int at, Visibility visibility) const override {
            const Shown first = add(o, at, 0, visibility), second = add(o, at, 1, visibility);
            return first && second ? Shown(*first + ";" + *second + ";") : std::nullopt;
        }
        Shown read(VorEntity& o, int at) const override {
            // Starts at a number that differs from the two items written, so a getter that
            // succeeds without setting it shows nine items instead of two.
            Index count = 9;
            // An empty list shows the same as a failing getter, since the default of a list is
            // none.
            if (!(o.*_num)(I(at)..., count) || count == 0) return {};
            std::string all;
            for (Index i = 0; i < count; ++i) all += item(o, at, i).value_or("?") + ";";
            return all;
        }
        bool unset(VorEntity& o, [[maybe_unused]] int at) const override {
            // After the first removal one item is left at place 0. So place 1 must be refused, and
            // removing 0 again empties the list.
            return (o.*_unset)(I(at)..., 0) && !(o.*_unset)(I(at)..., 1) && (o.*_unset)(I(at)..., 0);
        }
        std::vector<std::string> suffixes() const override { return {"[0]", "[1]"}; }
        bool takesVisibility() const override { return false; }
        virtual Shown add(VorEntity& o, int at, Index place, Visibility visibility) const = 0;
        virtual Shown item(VorEntity& o, int at, Index place) const = 0;
        Getter<I..., Index&> _num;
        Method<I..., Index> _unset;
    };

    template <class M, class Index> struct Members : List<Index> {
        Members(Row::Home home, Method<I..., M*&> add, Getter<I..., Index&> num, Getter<I..., Index, M*&> get,
                Method<I..., Index> unset)
            : List<Index>(home, num, unset), _add(add), _get(get) {}
        Shown add(VorEntity& o, [[maybe_unused]] int at, Index, Visibility) const override {
            M* member;
            return (o.*_add)(I(at)..., member) ? Shown(M::className) : std::nullopt;
        }
        Shown item(VorEntity& o, [[maybe_unused]] int at, Index place) const override {
            M* member;
            return (o.*_get)(I(at)..., place, member) ? Shown(show(member->typeIDName())) : std::nullopt;
        }
        Method<I..., M*&> _add;
        Getter<I..., Index, M*&> _get;
    };
};
// Declared for decltype alone and has no body: from a pointer to void(int, int) it deduces At<int,
// int>.
template <class... I> At<I...> atFor(void (*)(I...));

// Items have no value of their own, so each shows as an empty text and a list of two as ";;". What
// is tested is their number and their keys.
struct Items : At<>::List<int> {
    Items(Home home, Method<> add, Getter<int&> num, Method<int> unset) : List(home, num, unset), _add(add) {}
    Shown add(VorEntity& o, int, int, Visibility) const override {
        return (o.*_add)() ? Shown("") : std::nullopt;
    }
    Shown item(VorEntity&, int, int) const override { return ""; }
    Method<> _add;
};

template <class T, class Index> struct Values : At<>::List<Index> {
    Values(Row::Home home, Method<Arg<T>, Visibility> add, Getter<Index&> num, Getter<Index, T&> get,
           Method<Index, Arg<T>, Visibility> set, Method<Index> unset)
        : At<>::List<Index>(home, num, unset), _add(add), _get(get), _set(set) {}
    Shown add(VorEntity& o, int, Index place, Visibility visibility) const override {
        T value{};
        if constexpr (std::is_same_v<T, VorString>)
            value = place ? "second" : "first";
        else
            value = T(place + 2);
        // A default value is added first and then replaced, which tests add and set in one go. The
        // set counts on the new item having landed at `place`.
        return (o.*_add)(T(), visibility) && (o.*_set)(place, value, visibility) ? Shown(show(value))
                                                                                 : std::nullopt;
    }
    Shown item(VorEntity& o, int, Index place) const override {
        T value{};
        return (o.*_get)(place, value) ? Shown(show(value)) : std::nullopt;
    }
    bool takesVisibility() const override { return true; }
    Method<Arg<T>, Visibility> _add;
    Getter<Index, T&> _get;
    Method<Index, Arg<T>, Visibility> _set;
};

// For setters without a visibility. The base gets a null setter, which is never called, because
// put() is overridden and the base sets values through it alone.
template <class T> struct AlwaysVisible : At<>::Scalar<T> {
    AlwaysVisible(Row::Home home, Getter<T&> get, Method<Arg<T>> set, Method<> unset)
        : At<>::Scalar<T>(home, get, nullptr, unset), _setVisible(set) {}
    Shown put(VorEntity& o, int, Arg<T> value, Visibility) const override {
        return (o.*_setVisible)(value) ? Shown(show(value)) : std::nullopt;
    }
    bool takesVisibility() const override { return false; }
    Method<Arg<T>> _setVisible;
};

bool enter(Row* row);

} // namespace walk

// A method of a class as one of VorEntity, so that classes share the code above.
#define WALK_METHOD(Class, name, ...)                                                                        \
    static_cast<int(VorEntity::*) __VA_ARGS__>(static_cast<int(Class::*) __VA_ARGS__>(&Class::name))
// Turns a parenthesised list of types into a family of shapes: (int) becomes At<int>, and ()
// becomes At<>.
#define WALK_AT(At) decltype(walk::atFor(static_cast<void(*) At>(nullptr)))
// Needs the constant row##Class##Stem, so ROW has to come before it in each macro below.
#define WALK_HOME(Class, Stem) {&row##Class##Stem, Class::classTypeID(), walk::withoutData<Class>}
// Takes the object as __VA_ARGS__, because commas between template arguments, as in Members<M,
// Index>, would split it into several. The constant exists to run enter() at start-up; its name
// holds class and stem, so a source can't enter the same row twice.
#define WALK_ROW(Class, Stem, ...)                                                                           \
    [[maybe_unused]] static const bool entered##Class##Stem = walk::enter(new __VA_ARGS__);

// At lists the types of the leading indices, and VOR_FIRST puts them before the other parameters.
// `at` isn't needed here. Method names are built from the stem: Height would give getHeight,
// setHeight and unsetHeight.
#define PROPERTY_AT(At, at, Class, Stem, T, ...)                                                             \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(Class, Stem,                                                                                    \
             WALK_AT(At)::Scalar<T>(                                                                         \
                 WALK_HOME(Class, Stem), WALK_METHOD(Class, get##Stem, (VOR_FIRST At T&) const),             \
                 WALK_METHOD(Class, set##Stem, (VOR_FIRST At quill::Arg<T>, walk::Visibility)),              \
                 WALK_METHOD(Class, unset##Stem, At)))

#define VISIBLE_PROPERTY(Class, Stem, T, ...)                                                                \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(Class, Stem,                                                                                    \
             walk::AlwaysVisible<T>(WALK_HOME(Class, Stem), WALK_METHOD(Class, get##Stem, (T&) const),       \
                                    WALK_METHOD(Class, set##Stem, (quill::Arg<T>)),                          \
                                    WALK_METHOD(Class, unset##Stem, ())))

#define POINT_AT(At, at, Class, Stem, ...)                                                                   \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(Class, Stem,                                                                                    \
             WALK_AT(At)::Point(                                                                             \
                 WALK_HOME(Class, Stem),                                                                     \
                 WALK_METHOD(Class, get##Stem, (VOR_FIRST At double&, double&, double&) const),              \
                 WALK_METHOD(Class, set##Stem, (VOR_FIRST At double, double, double, walk::Visibility)),     \
                 WALK_METHOD(Class, unset##Stem, At)))

// get and set each name two overloads here; the parameter list in WALK_METHOD picks the one for
// the name or the one for a measure.
#define WIDTH_AT(At, at, Class, Stem, ...)                                                                   \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(                                                                                                \
        Class, Stem,                                                                                         \
        WALK_AT(At)::Width(                                                                                  \
            WALK_HOME(Class, Stem), WALK_METHOD(Class, get##Stem, (VOR_FIRST At VorString&) const),          \
            WALK_METHOD(Class, set##Stem, (VOR_FIRST At const VorString&, walk::Visibility)),                \
            WALK_METHOD(Class, get##Stem, (VOR_FIRST At VorWidthMeasurementType, double&) const),            \
            WALK_METHOD(Class, set##Stem, (VOR_FIRST At VorWidthMeasurementType, double, walk::Visibility)), \
            WALK_METHOD(Class, unset##Stem, At)))

// add stands in place of set, and the getter has no out parameter: its return value is the flag
// itself.
#define FLAG_AT(At, at, Class, Stem, ...)                                                                    \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(Class, Stem,                                                                                    \
             WALK_AT(At)::Flag(                                                                              \
                 WALK_HOME(Class, Stem), WALK_METHOD(Class, add##Stem, (VOR_FIRST At walk::Visibility)),     \
                 WALK_METHOD(Class, get##Stem, At const), WALK_METHOD(Class, unset##Stem, At)))

#define MEMBER_AT(At, at, Class, Stem, M, ...)                                                               \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(Class, Stem,                                                                                    \
             WALK_AT(At)::Member<M>(WALK_HOME(Class, Stem),                                                  \
                                    WALK_METHOD(Class, add##Stem, (VOR_FIRST At M*&)),                       \
                                    WALK_METHOD(Class, get##Stem, (VOR_FIRST At M*&) const),                 \
                                    WALK_METHOD(Class, unset##Stem, At)))

// num, get, add and unset share one stem; only get and unset take an item's place after the
// leading indices.
#define MEMBERS_AT(At, at, Class, Stem, M, Index, ...)                                                       \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(Class, Stem,                                                                                    \
             WALK_AT(At)::Members<M, Index>(WALK_HOME(Class, Stem),                                          \
                                            WALK_METHOD(Class, add##Stem, (VOR_FIRST At M*&)),               \
                                            WALK_METHOD(Class, num##Stem, (VOR_FIRST At Index&) const),      \
                                            WALK_METHOD(Class, get##Stem, (VOR_FIRST At Index, M*&) const),  \
                                            WALK_METHOD(Class, unset##Stem, (VOR_FIRST At Index))))

// The count is named by the plural, the other methods by the stem: for Row and Rows, addRow,
// numRows and unsetRow.
#define ITEMS(Class, Stem, Plural, ...)                                                                      \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(Class, Stem,                                                                                    \
             walk::Items(WALK_HOME(Class, Stem), WALK_METHOD(Class, add##Stem, ()),                          \
                         WALK_METHOD(Class, num##Plural, (int&) const),                                      \
                         WALK_METHOD(Class, unset##Stem, (int))))

// Like ITEMS in its names, with Index as the type of places and counts, which needn't be int.
#define VALUES(Class, Stem, Plural, T, Index, ...)                                                           \
    ROW(Class, Stem, __VA_ARGS__)                                                                            \
    WALK_ROW(Class, Stem,                                                                                    \
             walk::Values<T, Index>(WALK_HOME(Class, Stem),                                                  \
                                    WALK_METHOD(Class, add##Stem, (quill::Arg<T>, walk::Visibility)),        \
                                    WALK_METHOD(Class, num##Plural, (Index&) const),                         \
                                    WALK_METHOD(Class, get##Stem, (Index, T&) const),                        \
                                    WALK_METHOD(Class, set##Stem, (Index, quill::Arg<T>, walk::Visibility)), \
                                    WALK_METHOD(Class, unset##Stem, (Index))))
