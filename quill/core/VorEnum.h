#pragma once

// Enumerations whose values the call journal writes by name. The declaration is the list of names.

namespace quill {

// What an enumeration knows of itself: its class (null at namespace level), its own name, and its
// enumerators as they were declared: "VorFIRST = 1, VorSECOND".
struct EnumText {
    const char* owner;
    const char* name;
    const char* values;
};

} // namespace quill

// In a class that has a `className` (see VorClass.h).
#define VOR_ENUM(Name, ...)                                                                                  \
    enum Name : int { __VA_ARGS__ };                                                                         \
    friend constexpr quill::EnumText enumText(Name) { return {className, #Name, #__VA_ARGS__}; }

// The same with one more enumerator at the end that the journal doesn't name.
#define VOR_ENUM_AND(Unnamed, Name, ...)                                                                     \
    enum Name : int { __VA_ARGS__, Unnamed };                                                                \
    friend constexpr quill::EnumText enumText(Name) { return {className, #Name, #__VA_ARGS__}; }

// At namespace level.
#define VOR_GLOBAL_ENUM(Name, ...)                                                                           \
    enum Name : int { __VA_ARGS__ };                                                                         \
    constexpr quill::EnumText enumText(Name) { return {nullptr, #Name, #__VA_ARGS__}; }
