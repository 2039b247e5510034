#pragma once

#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/core/containers/FindableList.h>

#include <unordered_map>
#include <vector>

namespace quill {

/// The crosshatch patterns of a node, in the order in which they came. Those of one name were alike then, or
/// came from files. Each can be changed, so that its holders tell it from the others by what it looks like.
class NodePatterns {
  public:
    using Pattern = VorCrosshatchPattern;

    void add(Pattern& pattern); ///< unless it is there
    /// The patterns of a file that joins the node. What it calls by name are its own.
    void addTable(const Jt::SharedPtrVec<Jt::CrossHatchPattern>& table);

    std::size_t size() const { return _all.size(); }
    Pattern* find(const JtString& name) const;  ///< the one that a bare name means; null when there is none
    Pattern* findAlike(Pattern& pattern) const; ///< itself, if it is there
    /// Whether a new pattern may have the name. Those that nothing uses any more give way to it.
    bool freeName(const JtString& name);
    /// The one that is alike. When there is none, the node gets this one.
    Pattern& findOrAdd(Pattern& pattern);

    /// Those that differ, without such as have lost their last holder or have been replaced by another of
    /// their name.
    std::vector<const Pattern*> inFile() const;
    /// Whether a bare name doesn't tell in a file which pattern is meant.
    bool isAmbiguous(const JtString& name) const;

  private:
    using Namesakes = std::vector<Pattern*>; // the first is meant by a bare name
    static std::vector<const Pattern*> differing(const Namesakes& all);

    FindableList<VorEntityPtr<Pattern>> _all;
    std::unordered_map<JtString, Namesakes> _byName;
};

} // namespace quill
