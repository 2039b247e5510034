#pragma once

#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/core/containers/FindableList.h>

#include <unordered_map>

namespace quill {

/// The crosshatch patterns of a node, in the order in which they came, each with a name of its own.
class NodePatterns {
  public:
    using Pattern = VorCrosshatchPattern;

    void add(Pattern& pattern); ///< unless the node has one of that name
    Pattern* find(const JtString& name) const;
    /// Whether a new pattern may have the name. One that nothing uses any more gives way to it.
    bool freeName(const JtString& name);
    const auto& all() const { return _all; }

  private:
    FindableList<VorEntityPtr<Pattern>> _all;
    std::unordered_map<JtString, Pattern*> _byName;
};

} // namespace quill
