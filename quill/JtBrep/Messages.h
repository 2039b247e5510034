#pragma once

#include <cstdio>

/// Writes "[type] text" to the standard error stream.
[[gnu::format(printf, 2, 3)]] void pvMessage(const char* type, const char* format, ...);

/// Formats onto a stream. The debug texts of curves and surfaces go through it.
[[gnu::format(printf, 2, 3)]] void debugPrintf(std::FILE* out, const char* format, ...);
