#pragma once

#include <quill/core/Message.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/containers/Entities.h>
#include <quill/journal/Call.h>

#include <cstdint>
#include <span>

// The calls that nearly all entities of a B-rep or a harness have: lists of children, held objects, plain
// values. Each is one line where it is defined.

namespace quill {

/// Rises with every change to topology or geometry. An entity doesn't know the B-reps that it stands in; they
/// see by this that what they converted may be out of date.
inline std::uint64_t brepEdits = 0;

template <class T> class Children {
  public:
    int add(T* child) { return ++brepEdits, _list.append(child); }
    int remove(int index) { return ++brepEdits, _list.remove(index, 1); }
    void clear() { ++brepEdits, _list.clear(); }
    bool holds(int index) const { return _list.holds(index); }
    int size() const { return _list.size(); }
    T* at(int index) const { return holds(index) ? static_cast<T*>(_list.begin()[index]) : nullptr; }

    struct Iterator {
        VorEntity* const* place;
        T& operator*() const { return *static_cast<T*>(*place); }
        void operator++() { ++place; }
        bool operator==(const Iterator&) const = default;
    };
    Iterator begin() const { return {_list.begin()}; }
    Iterator end() const { return {_list.end()}; }

  private:
    Entities _list;
};

/// What a call does with null.
enum class Null { clears, refused, ignored };

template <class Self, class List, class T>
int addChildTo(Self* self, List& list, const char* parameter, T* child, Null null = Null::ignored) {
    Call call(self, Self::className, "addChild");
    if (call) call.in(parameter, child);
    return call.status(list.add(child) || null == Null::ignored);
}

template <class Self, class List, class T>
int getChildOf(const Self* self, const List& list, const char* parameter, T*& child, int index) {
    Call call(self, Self::className, "getChild");
    if (call) {
        call.out(parameter, child);
        call.in("index", index);
    }
    child = list.at(index);
    return call.status(child != nullptr);
}

template <class Self, class T> int deleteChildOf(Self* self, Children<T>& list, int index) {
    Call call(self, Self::className, "deleteChild");
    if (call) call.in("index", index);
    return call.status(list.holds(index) && list.remove(index));
}

/// A call without parameters that answers a count or a held object.
template <class Self, class T> T answer(const Self* self, const char* method, T value) {
    return Call(self, Self::className, method).result(value);
}

template <class Self, class T>
int setHeld(Self* self, const char* method, const char* parameter, VorEntityPtr<T>& held, T* object,
            Null null = Null::clears) {
    Call call(self, Self::className, method);
    if (call) call.in(parameter, object);
    if (!object && null == Null::refused) return call.status(0);
    ++brepEdits;
    held = object;
    return call.status(1);
}

template <class Self, class T> int deleteHeld(Self* self, const char* method, VorEntityPtr<T>& held) {
    Call call(self, Self::className, method);
    ++brepEdits;
    held.reset();
    return call.status(1);
}

template <class Self, class T>
int setValue(Self* self, const char* method, const char* parameter, T& member, T value) {
    Call call(self, Self::className, method);
    if (call) call.in(parameter, value);
    ++brepEdits;
    member = value;
    return call.status(1);
}

/// Of a plain value or a held object.
template <class Self, class T>
int getValue(const Self* self, const char* method, const char* parameter, T& out,
             std::type_identity_t<T> value, bool good = true) {
    Call call(self, Self::className, method);
    if (call) call.out(parameter, out);
    out = value;
    return call.status(good);
}

/// The same for a getter without a result.
template <class Self, class T>
void tellValue(const Self* self, const char* method, const char* parameter, T& out,
               std::type_identity_t<T> value) {
    Call call(self, Self::className, method);
    if (call) call.out(parameter, out);
    out = value;
}

template <class Self, class Test>
int compare(const Self* self, const char* parameter, const Self& other, Test&& equal) {
    Call call(self, Self::className, "operator==");
    if (call) call.in(parameter, other);
    return call.result(int(equal()));
}

/// Two held objects by their own comparison; two that are missing are equal.
template <class T> bool alike(const VorEntityPtr<T>& a, const VorEntityPtr<T>& b) {
    return a && b ? bool(*a == *b) : !a && !b;
}

} // namespace quill

/// Lets impl() lead from a public class to the one behind it.
#define QUILL_IMPL(Class)                                                                                    \
    namespace quill {                                                                                        \
    inline _##Class& impl(Class& entity) { return static_cast<_##Class&>(entity); }                          \
    inline const _##Class& impl(const Class& entity) { return static_cast<const _##Class&>(entity); }        \
    }
