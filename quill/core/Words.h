#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string_view>

// The words by which files name the values of an enumeration: one table, looked up both ways.
//
//     constexpr Word<Side> sides[] = {{VorLEFT, "left"}, {VorRIGHT, "right"}};
//
// The constants' own names, which the journal writes, come with the enumeration (VorEnum.h). Where a value or
// a word stands twice the first row holds, so a further row is a spelling that is read and never written.

namespace quill {

template <class E> struct Word {
    E value;
    const char* text;
};

template <class E>
constexpr const char* wordOf(std::span<const Word<E>> words, E value, const char* otherwise = nullptr) {
    for (const Word<E>& word : words)
        if (word.value == value) return word.text;
    return otherwise;
}
template <class E, std::size_t N>
constexpr const char* wordOf(const Word<E> (&words)[N], E value, const char* otherwise = nullptr) {
    return wordOf(std::span<const Word<E>>(words), value, otherwise);
}

/// Letter for letter.
template <class E, std::size_t N>
constexpr std::optional<E> valueOf(const Word<E> (&words)[N], std::string_view text) {
    for (const Word<E>& word : words)
        if (word.text == text) return word.value;
    return std::nullopt;
}

} // namespace quill
