#pragma once

#include <quill/core/VorApi.h>

class VorHierarchy;

/// Writes the assemblies and parts below a node to the stream for messages, a line each. For debugging.
QUILL_API void PrintGraph(VorHierarchy* node);
