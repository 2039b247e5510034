#pragma once

class VorHierarchy;
class _VorAssembly;

namespace quill {

/// The assembly that stands at a node: the node itself, or what an instance places. Null for parts.
const _VorAssembly* assemblyAt(const VorHierarchy* node);

/// Whether a node holds the assembly: is it, places it, or has it somewhere below, through instances too.
bool holds(const VorHierarchy& node, const _VorAssembly& assembly);

} // namespace quill
