#pragma once

#include <quill/core/VorString.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/store/Codes.h>

#include <cstdint>
#include <unordered_set>
#include <vector>

class VorEntityList;
class VorUnitHierarchy;
class _VorPMIEntityImpl;

namespace quill::pmi {

/// Numbers a reference within its entity: compartment, group and place of a datum; area and curve of a
/// region.
using IndexPath = std::vector<int>;
/// Makes it the next one in its list after `before`, or the first of another list.
void followUp(IndexPath& path, const IndexPath& before);

/// One end of an association: a thing in the node itself, or in the one that the path leads to. It names the
/// id, and leads to whatever has that when somebody asks.
struct End : _VorPMIReference {
    End() = default;
    End(int id, int type, const JtString& path = {});
    explicit End(const VorPMIReference& reference);

    int id() const { return hasEntityId ? entityId : -1; }
    int type() const { return entityType; }
    JtString path(VorUnitHierarchy* start = nullptr) const; ///< as it leads from there, if a start is given
    void setId(int id);
    /// With its nodes, and as it leads from the owner, if one is given.
    void copyTo(VorPMIReference& reference, VorUnitHierarchy* owner = nullptr) const;
    /// The assembly or part that it lies in, seen from that node; null when the path leads nowhere.
    VorUnitHierarchy* unitFrom(VorUnitHierarchy& node) const;
    // With a path that hasn't been resolved neither is known.
    bool liesIn(const VorUnitHierarchy& node) const;
    bool liesBelow(VorUnitHierarchy& node) const;
    /// Finds the nodes of the path, if there is one. A path that leads nowhere is kept, with a warning.
    void resolveIn(VorHierarchy& node, Reach reach = Reach::all, VorEntityList* faults = nullptr);
};

/// The paths of one node that lead nowhere. Each gives one fault, whatever has it.
class LostPaths {
  public:
    LostPaths(VorHierarchy& node, VorEntityList* faults) : _node(node), _faults(faults) {}
    void resolve(End& end);
    void add(const _VorReference& path); ///< unless it leads into a file that was not read
    void add(const JtString& path);

  private:
    VorHierarchy& _node;
    VorEntityList* const _faults;
    std::unordered_set<JtString> _known;
};

/// Whether a file has such an association among the members of a model view of the node, whoever made it.
bool isMemberOfView(const End& destination, int reason, const VorUnitHierarchy& node);

} // namespace quill::pmi

/// Ties two things together. The node's PMI owns it; the entity that made it knows it as a reference.
struct VorPMIAttrAssociation {
    quill::pmi::End source, destination;
    int reason = 0;
    bool origin = false;
    _VorPMIEntityImpl* owner = nullptr;
    quill::pmi::IndexPath indexPath;
    std::uint64_t serial = 0; ///< rises along the node's list

    /// With the reason, as keys and values of that node's PMI name the reference.
    JtString destinationText(VorUnitHierarchy& node) const { return destinationText(node, destination.id()); }
    JtString destinationText(VorUnitHierarchy& node, int id) const; ///< with that id in place of its own
};
