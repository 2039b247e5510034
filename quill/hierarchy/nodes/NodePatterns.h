#pragma once

#include <quill/attributes/materials/_VorCrosshatchPattern.h>

#include <unordered_map>
#include <vector>

namespace quill {

/// The crosshatch patterns of a node, in the order in which they came. Of one name only files have several.
class NodePatterns {
  public:
    void add(VorCrosshatchPattern& pattern) {
        _all.emplace_back(&pattern);
        _byName.try_emplace(pattern.impl()->name, &pattern);
    }
    /// The first of that name; null when there is none.
    VorCrosshatchPattern* find(const JtString& name) const {
        const auto found = _byName.find(name);
        return found == _byName.end() ? nullptr : found->second;
    }
    auto begin() const { return _all.begin(); }
    auto end() const { return _all.end(); }

  private:
    std::vector<VorEntityPtr<VorCrosshatchPattern>> _all;
    std::unordered_map<JtString, VorCrosshatchPattern*> _byName;
};

} // namespace quill
