#pragma once

#include <quill/core/entities/Observers.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/pmi/VorPMIEntity.h>
#include <quill/pmi/store/Association.h>

#include <array>
#include <cstdint>
#include <vector>

class VorUnitHierarchy;
class _VorPMIDataManager;

/// What every PMI entity has: an id, a name, the node that holds it, and its references. The handle owns it.
/// What answers an int answers 1 or 0, unless it counts.
class _VorPMIEntityImpl : public _VorSubjectEntity {
  public:
    enum Kind { generic = 1, folder = 2, modelView = 3, container = 4 };
    using Association = VorPMIAttrAssociation;
    using IndexPath = quill::pmi::IndexPath;
    struct IntersectionPair {
        Association *origin, *intersection;
    };

    _VorPMIEntityImpl(const _VorPMIEntityImpl&) = delete;
    virtual ~_VorPMIEntityImpl();

    Kind kind() const { return _kind; }
    VorPMIEntity* getEntity() const { return _entity; }
    VorEntity::TypeID type() const { return _type; } ///< of the handle
    void setEntity(VorPMIEntity& handle);
    /// Null for an entity that was deleted from its node, or has outlived it.
    VorUnitHierarchy* ownerNode() const;
    _VorPMIDataManager* manager() const { return _manager; }
    bool isSubEntity() const { return _holder; }
    const _VorPMIEntityImpl& holder() const { return _holder ? *_holder : *this; }

    int id() const { return _id; }
    /// Its sub-entities follow, and its own references, which go by it. Others go on naming the old one.
    int setId(int id);
    virtual int referenceType() const = 0; ///< what it is as the end of an association
    virtual const JtString& name() const = 0;
    virtual void setName(const JtString& name) = 0;
    virtual void initNameAndId(int id) = 0; ///< of a new one, which has its handle

    // References lie in three lists. 0 takes most; 1 and 2 take the curves and faces of a region, the
    // geometry and the components of a section, the datums of a frame and the targets of a datum.

    /// An unset reason becomes the usual one. The flag 1 marks the datum of a frame.
    int addReference(int dstId, int dstType, const VorString& path, int& reason, bool origin = false,
                     int attachFlag = 0, const IndexPath& indexPath = {});
    int addReference(quill::pmi::End other, int& reason, bool origin, int attachFlag = 0,
                     const IndexPath& indexPath = {});
    void attachAssociation(Association& record, int flag);
    const std::vector<Association*>& referenceList(int kind) const;
    /// Whether their index paths are places in a list. Those of a frame name its members, which stay where
    /// they are when one goes.
    bool isNumbered() const;
    int numReferences(int kind = 0, const IndexPath& prefix = {}) const;
    int getReference(int index, int& id, int& type, VorString& path, int& reason, int& origin,
                     int kind = 0) const;
    int getReferenceByPath(const IndexPath& indexPath, int& id, int& type, VorString& path, int& reason,
                           int& origin, int kind) const; ///< silent
    int unsetReference(int index, int kind = 0);
    /// Deletes a numbered one. Later ones of the same parent move down.
    int unsetReferenceByPath(const IndexPath& indexPath, int kind);
    /// Deletes those of an area, a compartment or a datum, which goes. Those of later ones move down.
    int unsetReferencesOf(const IndexPath& member, int kind);
    /// Deletes those whose index path begins so, but for the last `keep` of them. No other moves.
    int deleteReferencesAt(const IndexPath& indexPath, int kind, int keep = 0);
    IndexPath indexPathOf(const Association& record, int kind) const; ///< as it is now

    int addIntersectionReference(const VorPMIReference& origin, const VorPMIReference& intersection,
                                 int reason, bool originFlag);
    void attachIntersectionPair(Association& origin, Association& intersection);
    const std::vector<IntersectionPair>& intersectionPairs() const { return _pairs; }
    int numIntersectionPairs() const { return int(_pairs.size()); }
    int getIntersectionReference(int index, VorPMIReference& origin, VorPMIReference& intersection,
                                 int& reason, int& flag) const;
    int unsetIntersectionReference(int index);

    /// Of a record of its own, which stays with the node. One of an intersection takes the other along.
    void disown(Association& record);
    void clearReferences();  ///< forgets all, those of its sub-entities too
    void deleteReferences(); ///< takes all these from the node

  protected:
    explicit _VorPMIEntityImpl(Kind kind) : _kind(kind) {}
    void adoptSubEntity(VorPMIEntity& sub);
    void dropSubEntity(std::size_t index);

    std::vector<VorEntityPtr<VorPMIEntity>> _subEntities; // they share its id and its node

  private:
    friend class _VorPMIDataManager;
    virtual int listFor(const Association& record, int flag) const; // -1 for none
    int reasonFor(int dstType, int reason) const;
    int placeOf(const IndexPath& indexPath, int kind) const; // in the list; -1 when there is none
    void setManager(_VorPMIDataManager* manager);
    std::vector<Association*> ownRecords() const;
    std::vector<std::uint64_t> serialsOfRecords() const; ///< those of its sub-entities too, rising

    const Kind _kind;
    VorEntity::TypeID _type = VorEntity::VorNONE;
    int _id = -1;
    VorPMIEntity* _entity = nullptr;
    _VorPMIDataManager* _manager = nullptr;
    _VorPMIEntityImpl* _holder = nullptr;
    std::uint64_t _serial = 0;
    std::array<std::vector<Association*>, 3> _references;
    std::vector<IntersectionPair> _pairs;
};

namespace quill::pmi {
bool sameOwnerNode(const VorPMIEntity* a, const VorPMIEntity* b);
} // namespace quill::pmi
