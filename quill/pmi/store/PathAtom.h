#pragma once

#include <quill/hierarchy/references/PathText.h>
#include <quill/pmi/store/Association.h>
#include <quill/tarn/pmi/PMIProperties.h>

#include <functional>
#include <memory>
#include <optional>

namespace quill::pmi {

/// A value that refers to something in another node, or to one of several entities with an id. Its text
/// spells out the path by the names of nodes; it knows the nodes themselves, and so what it has to say once
/// they go by other names.
class PathAtom final : public PMIPropAtom {
  public:
    // Both answer the value itself when it holds no path, or one that leads nowhere. Where the path ends in a
    // file that was not read, it goes on once somebody asks again.
    static PMIPropAtomPtr follow(const PMIPropAtomPtr& value, PathFinder& paths);
    static PMIPropAtomPtr follow(const PMIPropAtomPtr& value, const _VorReference& nodes);
    static const PathAtom* cast(const PMIPropAtom* value);
    static bool mayGoOn(const PMIPropAtom* value);         ///< which may hold a path
    const _VorReference& nodes() const { return *_nodes; } ///< none for something in its own node
    /// The id in another node of which the text says nothing, as it has no room for a path. It comes back
    /// with what it leads to.
    const std::optional<int>& untoldId() const { return _untoldId; }
    /// Whether it has followed an entity that shares its address, or has none: -1 also stands for no entity.
    bool meansOne() const { return _meant != theFirst && _meant != aDeletedOne; }
    Meant meant() const { return _meant; }
    PMIPropAtomPtr renewed(VorHierarchy* start) const; ///< from that node; null while the text holds
    /// What a value says outside the node in which it was made; nothing, when that is gone. One that has a
    /// path already leads where it did.
    static PMIPropAtomPtr seenFromOutside(const PMIPropAtomPtr& value, VorUnitHierarchy* node, bool isBareId);
    /// The value itself, unless it leads into that node.
    static PMIPropAtomPtr seenFromInside(const PMIPropAtomPtr& value, const VorUnitHierarchy& node);
    /// What a value of the owner's PMI says from now on; null when it speaks of something else.
    static PMIPropAtomPtr following(const PMIPropAtomPtr& value, VorUnitHierarchy& owner,
                                    const Redirection& way);
    /// What a file gets of a value of PMI, which names an entity by the id that this has there. A
    /// reference to deleted PMI keeps its place, as lists and intersections need it, but names no entity.
    static PMIPropAtomPtr toWrite(const PMIPropAtomPtr& value,
                                  const std::function<int(const End&)>& idInFile);

  private:
    PathAtom(const JtString& text, const PMIPropAtom& like, const _VorReference& nodes, const JtString& path,
             Meant meant = theFirst, std::optional<int> untoldId = {});
    PathAtom(const JtString& text, const PathAtom& before, const JtString& path);
    static PMIPropAtomPtr elsewhere(const PMIPropAtom& like, const _VorReference& nodes, int id, Meant meant);

    // Shared by all that have said the same: of a place, it knows every node that a host holds.
    const std::shared_ptr<const _VorReference> _nodes;
    const JtString _path; // what the nodes said as this was made; the text may spell it otherwise
    const Meant _meant;
    const std::optional<int> _untoldId;
};

} // namespace quill::pmi
