#pragma once

#include <quill/hierarchy/references/PathText.h>
#include <quill/tarn/pmi/PMIProperties.h>

#include <memory>

namespace quill::pmi {

/// A value that refers to something in another node. Its text spells out the path by the names of nodes; it
/// knows the nodes themselves, and so what it has to say once they go by other names.
class PathAtom final : public PMIPropAtom {
  public:
    // Both answer the value itself when it holds no path, or one that leads nowhere. Where the path ends in a
    // file that was not read, it goes on once somebody asks again.
    static PMIPropAtomPtr follow(const PMIPropAtomPtr& value, PathFinder& paths);
    static PMIPropAtomPtr follow(const PMIPropAtomPtr& value, const _VorReference& nodes);
    static const PathAtom* cast(const PMIPropAtom* value);
    static JtString pathIn(const PMIPropAtom& value); ///< empty without one
    static bool
    isOpen(const PMIPropAtom& value); ///< whether it holds a path that doesn't lead to its end yet
    const _VorReference& nodes() const { return *_nodes; }
    PMIPropAtomPtr renewed(VorHierarchy* start) const; ///< from that node; null while the text holds

  private:
    using Nodes = std::shared_ptr<const _VorReference>;
    PathAtom(const JtString& text, const PMIPropAtom& like, Nodes nodes)
        : PMIPropAtom(text, like.hidden(), like.flags()), _nodes(std::move(nodes)) {}

    const Nodes _nodes; // shared by all that have said the same
};

} // namespace quill::pmi
