#pragma once

#include <vector>

class VorHierarchy;
class _VorReference;

// What `replaceChild` hands on.

namespace quill {

/// The references that lead to the place of a child, or through it; none that begin inside what stands there.
std::vector<_VorReference*> referencesThrough(VorHierarchy& place);

/// Leads them to the node that has taken the place, and on to what has the same names in there. What that
/// lacks may come later.
void lead(const std::vector<_VorReference*>& references, const VorHierarchy& old, VorHierarchy& next);

} // namespace quill
