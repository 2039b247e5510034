#pragma once

#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEnvironment.h>

#include <optional>

// Where the options of VorEnvironment are kept, for the code that sets them at the start of the library.

namespace quill {

inline constexpr int optionCount = VorEnvironment::VorHIERARCHY_DUPLICATE_IDS + 1;

extern int options[optionCount]; // what a number option holds; the places of the text options are unused

/// Null for an option that holds a number. A text may be empty and yet be there.
std::optional<VorString>* textOption(VorEnvironment::Options option);

/// Sets the options as that generation of the library did.
void startEnvironment(VorEntityFactory::environmentOption generation);
void resetEnvironment();

} // namespace quill
