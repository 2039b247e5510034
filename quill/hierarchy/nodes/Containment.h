#pragma once

class VorHierarchy;
class _VorAssembly;

namespace quill {

/// Whether a node holds the assembly: is it, places it, or has it somewhere below, through instances too.
bool holds(const VorHierarchy& node, const _VorAssembly& assembly);

} // namespace quill
