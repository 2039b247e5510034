#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorString.h>
#include <quill/journal/Journal.h>

#include <type_traits>

// How each type that the interface passes reads in the journal. A class of its own gets an overload of
// `JournalValue describe(const X&)` in namespace quill, in its own folder; it may be declared after this
// header.

namespace quill {

std::string enumName(EnumText text, int value); // "VorTransform::VorRADIANS", else "UNKNOWN (9)"
std::string enumType(EnumText text);

JournalValue describe(const int& v);
JournalValue describe(const unsigned& v);
JournalValue describe(const long& v);
JournalValue describe(const unsigned long& v);
JournalValue describe(const short& v);
JournalValue describe(const char& v);
JournalValue describe(const bool& v);
JournalValue describe(const float& v);
JournalValue describe(const double& v);
JournalValue describe(const char* const& v);
JournalValue describe(const unsigned char* const& v);
JournalValue describe(VorString& v);
JournalValue describe(const VorString& v);
JournalValue describe(const VorEntity::TypeID& v);

JournalValue describeBytes(const unsigned char* bytes, int length); // as a text, which ends with them
JournalValue describePointer(const char* type, const void* v);
JournalValue describeEntity(const VorEntity* v, const char* declared); // declared without or with its "*"

// The class of the entity that a VorEntityPtr holds; null for other types.
template <class T> inline constexpr const char* heldClass = nullptr;
template <class T> inline constexpr const char* heldClass<VorEntityPtr<T>> = T::className;

// Stands for a T when the overloads of describe() are looked up, so that those declared later are found too.
template <class T> struct Described {
    T& value;
    operator T&() const { return value; }
};
template <class T> JournalValue describePlain(T& v) {
    if constexpr (std::is_class_v<T>)
        return describe(Described<T>{v});
    else
        return describe(v);
}

// Any parameter. `T` is const for what goes in, so that "const VorString&" and "VorString&" read as declared.
template <class T> JournalValue describeParam(T& v) {
    using U = std::remove_cv_t<T>;
    if constexpr (std::is_same_v<U, VorEntity::TypeID>) {
        return describe(v);
    } else if constexpr (std::is_enum_v<U>) {
        return {enumType(enumText(v)), enumName(enumText(v), int(v))};
    } else if constexpr (std::is_pointer_v<U>) {
        using P = std::remove_cv_t<std::remove_pointer_t<U>>;
        if constexpr (std::is_same_v<P, char> || std::is_same_v<P, unsigned char>)
            return describe(v);
        else if constexpr (std::is_same_v<P, VorString>)
            return describePointer("VorString*", v);
        else if constexpr (std::is_base_of_v<VorEntity, P>)
            return describeEntity(v, P::className);
        else
            return describePointer("void*", reinterpret_cast<const void*>(v));
    } else if constexpr (std::is_base_of_v<VorEntity, U>) {
        JournalValue value = describeEntity(&v, "");
        value.type = std::string(std::is_const_v<T> ? "const " : "") + U::className + "&amp;";
        return value;
    } else if constexpr (heldClass<U> != nullptr) {
        JournalValue value = describeEntity(v.get(), "");
        value.type = std::string("VorEntityPtr&lt;") + heldClass<U> + "&gt;&amp;";
        return value;
    } else {
        return describePlain(v);
    }
}

JournalValue describeResult(bool v);
JournalValue describeResult(const char* v);
JournalValue describeResult(void* v);
JournalValue describeResult(const VorString& v);
JournalValue describeResult(VorEntity::TypeID v);
JournalValue describeResult(const VorEntity* v, const char* declared); // null: no declared class
JournalValue describeEnumResult(EnumText text, int value);

template <class T> JournalValue describeReturn(const T& v) {
    if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, VorString> || std::is_same_v<T, const char*> ||
                  std::is_same_v<T, VorEntity::TypeID>) {
        return describeResult(v);
    } else if constexpr (std::is_enum_v<T>) {
        return describeEnumResult(enumText(v), int(v));
    } else if constexpr (std::is_pointer_v<T>) {
        using P = std::remove_cv_t<std::remove_pointer_t<T>>;
        if constexpr (std::is_base_of_v<VorEntity, P>)
            return describeResult(v, P::className);
        else
            return describeResult(const_cast<void*>(static_cast<const void*>(v)));
    } else if constexpr (std::is_base_of_v<VorEntity, T>) { // a method that answers its own object
        JournalValue value = describeEntity(&v, "");
        value.type = std::string(T::className) + "&amp;";
        value.endOnSameLine = true;
        return value;
    } else {
        return describeParam(v);
    }
}

// One array parameter: the element texts with blanks between them, or a field for each element that has
// fields.
template <class T> JournalValue describeArray(int count, T* values) {
    using U = std::remove_cv_t<T>;
    JournalValue list;
    if constexpr (std::is_same_v<U, VorString>) {
        list.type = "VorString*";
    } else {
        U none{};
        const JournalValue element = describeParam(none);
        list.type = (std::is_const_v<T> && std::is_arithmetic_v<U> ? "const " : "") + element.type + "*";
        list.hasFields = element.hasFields;
    }
    for (int i = 0; i < count && values; ++i) {
        const U& element = values[i];
        JournalValue value = describeParam(element);
        if (list.hasFields)
            list.fields.push_back({"[" + std::to_string(i) + "]", value});
        else if constexpr (std::is_same_v<U, VorString>)
            list.text += (i ? " &quot;" : "&quot;") + value.text + "&quot;";
        else if constexpr (std::is_enum_v<U>) // one that has no name stands without its number here
            list.text += (i ? " " : "") + value.text.substr(0, value.text.find(" ("));
        else
            list.text += (i ? " " : "") + value.text;
    }
    return list;
}

} // namespace quill
