#pragma once

#include <quill/hierarchy/references/_VorReference.h>
#include <quill/tarn/pmi/PMIProperties.h>

class VorHierarchy;

namespace quill::pmi {

/// A value that refers to something in another node. Its text spells out the path by the names of nodes; it
/// knows the nodes themselves, and so what it has to say once they go by other names.
class PathAtom final : public PMIPropAtom {
  public:
    /// The value itself when it holds no path, or one that leads nowhere from that node.
    static PMIPropAtomPtr follow(const PMIPropAtomPtr& value, VorHierarchy& start);
    static const PathAtom* cast(const PMIPropAtom* value);
    PMIPropAtomPtr renewed() const; ///< null while the text holds

  private:
    PathAtom(const JtString& text, const PMIPropAtom& like, const _VorReference& nodes, const JtString& path)
        : PMIPropAtom(text, like.hidden(), like.flags()), _nodes(nodes), _path(path) {}

    const _VorReference _nodes;
    const JtString _path; // of the nodes as this was made; the text may spell it otherwise
};

} // namespace quill::pmi
