#pragma once

// Marks what the shared library offers to hosts; everything else stays hidden in it.
#if defined(_WIN32)
#if defined(QUILL_BUILDING)
#define QUILL_API __declspec(dllexport)
#else
#define QUILL_API __declspec(dllimport)
#endif
#else
#define QUILL_API __attribute__((visibility("default")))
#endif
