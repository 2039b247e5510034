#pragma once

#include <quill/core/containers/FindableList.h>
#include <quill/hierarchy/references/SoughtNodes.h>
#include <quill/pmi/VorPMIModelViewList.h>
#include <quill/pmi/store/_VorPMIEntityImpl.h>
#include <quill/tarn/pmi/PMIProperties.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

class _VorPMIGenericImpl;

/// The PMI of one assembly or part. It holds a reference on each entity, and owns the associations.
class _VorPMIDataManager {
  public:
    using Entity = _VorPMIEntityImpl;
    using Entities = quill::FindableList<Entity*>;
    using Association = VorPMIAttrAssociation;
    struct BySerial {
        std::uint64_t operator()(const std::unique_ptr<Association>& record) const {
            return record ? record->serial : 0;
        }
    };
    using Associations = quill::FindableList<std::unique_ptr<Association>, BySerial>;
    struct TextPair {
        VorString key, value;
    };

    explicit _VorPMIDataManager(VorUnitHierarchy& owner) : _owner(owner) {}
    _VorPMIDataManager(const _VorPMIDataManager&) = delete;
    ~_VorPMIDataManager();

    VorUnitHierarchy& owner() const { return _owner; }
    bool hasData() const; ///< model view lists don't count

    const Entities& entities(Entity::Kind kind) const { return _entities[std::size_t(kind) - 1]; }
    void addPMI(VorPMIEntity& entity); ///< one that no node holds, under the id that it has
    bool holds(const Entity& entity) const { return entity._manager == this && !entity._holder; }
    /// Null for the handle of an entity that it doesn't hold, which may be gone by now.
    Entity* findHandle(const VorPMIEntity& handle) const;
    /// Its associations stay behind.
    void removePMI(Entity& entity);
    /// With its associations.
    void deletePMI(Entity& entity);
    /// Of a class and those below it: generic entities, then folders, model views and containers.
    int numPMI(VorEntity::TypeID type);
    Entity* getPMI(int index, VorEntity::TypeID type); ///< null outside
    Entity* findPMI(int id, VorEntity::TypeID exactType) const;

    /// Those that have their id and the code of their kind in common with an earlier one.
    std::vector<const Entity*> namesakes() const;

    int maxPMIId() const;
    bool isIdTaken(int id) const;
    /// Whether its entity has been deleted. Those above are yet to come.
    bool isGone(int id) const { return id > _lastAwaited && id <= _lastId && !isIdTaken(id); }
    /// The next id behind that one that no entity has. Behind the largest number it begins again.
    int freeIdAfter(int id) const;
    /// Of a new entity: one that no entity here has had, and no reference names. Whatever still leads to a
    /// deleted entity would take the new one for it.
    int nextPMIId() { return _lastId = freeIdAfter(_lastId); }
    int lastId() const { return _lastId; }                   ///< the highest of all these
    void noteId(int id) { _lastId = std::max(_lastId, id); } ///< that a reference names
    /// The file of the node isn't there, and nobody knows all who refer into it. New entities get ids far
    /// behind those that it has, as a rule, and behind the highest that somebody names there.
    void awaitFile(int highestNamed) {
        noteId(_lastAwaited = std::clamp(highestNamed, 1'500'000'000, 2'000'000'000));
    }
    /// Whether references may name what is in that file by it.
    bool isAwaited(int id, int referenceType) const;

    // What refers to an entity follows it to another id or node. Few hosts change any, so what refers to whom
    // is found out with the first change.

    /// The first of those that have both in common, or null. References mean it, unless they have followed
    /// another there.
    const Entity* firstAt(int id, int referenceType, const Entity* except = nullptr) const;
    bool follow(const quill::pmi::Redirection& to); ///< answers whether any reference has
    bool mayName(VorUnitHierarchy& node, int id);   ///< whether a reference may lead to that id there
    int highestIdNamed();                           ///< by its references, wherever they lead
    /// The new one of an entity or a sub-entity
    void noteValue(const _VorPMIGenericImpl& entity, const JtString& key, const PMIPropAtomPtr& value);
    void noteReferences();                        ///< again, once their nodes are known
    void noteGone(const VorUnitHierarchy& node);  ///< to which references may have led
    void noteReferencesToGone();                  ///< again, as they lead now
    void noteEnds(const Association& record);     ///< which lead to other nodes than before
    void leadOn(const quill::Arrivals& arrivals); ///< references that ended too early
    bool hasOpenPath() const;                     ///< whether there are any

    quill::pmi::Meant defaultView = quill::pmi::theFirst; ///< that the node starts with
    /// Those that references, of whatever node, have followed to an address that an earlier entity has.
    std::unordered_set<quill::pmi::Meant> meantNamesakes;

    /// References go on naming a deleted entity, until another one gets its number.
    std::set<std::pair<int, int>> deletedButNamed; // by id and type
    /// Of what a file says, from that association on, nothing waits for an entity that is yet to come.
    void loseMissing(std::size_t first = 0);

    const Associations& associations() const { return _associations; }
    int numPMIAssociation() const { return int(_associations.size()); }
    Association& addPMIAssociation(const quill::pmi::End& source, const quill::pmi::End& destination,
                                   int reason);
    void deletePMIAssociation(const Association& record); ///< one that its owner has forgotten
    void removePMIAssociations(int first, int count);     ///< below 0 takes the rest; owners are told

    const std::vector<VorEntityPtr<VorPMIModelViewList>>& modelViewLists() const { return _lists; }
    void addPMIModelViewList(VorPMIModelViewList& list);

    /// Takes all that another one for the same node has read. What goes there by an id that is or was in use
    /// here gets another one, and the references among them follow, also those to features with new ids.
    void join(_VorPMIDataManager& newcomers, const std::unordered_map<int, int>& newIdsOfFeatures);
    std::vector<quill::pmi::Redirection> newIds; ///< that they got, until all who know the old ones are there

    std::vector<TextPair> textData;

  private:
    friend class _VorPMIEntityImpl;
    void followId(Entity& entity, int before);
    void findNaming();
    void noteEnd(const Association& record, const quill::pmi::End& end);
    void noteValues(const Entity& entity);
    std::vector<const Entities*> listsOf(VorEntity::TypeID type);

    VorUnitHierarchy& _owner;
    std::array<Entities, 4> _entities;              // by kind
    std::map<VorEntity::TypeID, Entities> _ofClass; // of the classes that were asked for
    // By id, type in references and serial. Hosts may give thousands the same id.
    using Place = std::tuple<int, int, std::uint64_t>;
    static Place placeOf(const Entity& entity, int id);
    std::map<Place, Entity*> _byId;
    std::unordered_map<const VorPMIEntity*, Entity*> _byHandle;
    Associations _associations;
    std::vector<VorEntityPtr<VorPMIModelViewList>> _lists;

    /// What has references. Any of it may be gone.
    struct Naming {
        /// The handle of an entity, that of its sub-entity if it is one's, and a lasting key; without that,
        /// all values of the entity.
        using Value = std::tuple<const VorPMIEntity*, const VorPMIEntity*, JtString>;
        void take(Naming other) {
            records.merge(other.records);
            values.merge(other.values);
        }
        std::set<std::uint64_t> records; // by their serials
        std::set<Value> values;
    };
    struct References {
        /// An id, and which of the entities that have it
        using Address = std::pair<int, quill::pmi::Meant>;
        // New parts number their PMI alike, so each node has its own.
        std::unordered_map<const VorUnitHierarchy*, std::map<Address, Naming>> known;
        // Those that lead nowhere, also by what their nodes go by, once there are any
        std::map<Address, std::unordered_map<JtString, Naming>> open;
        Naming toGone; // to nodes that were there
        quill::SoughtNodes<Naming> tooShort;
    };
    template <class F> void forEachValue(const Naming& naming, F&& call);
    template <class F> void noteNaming(References::Address to, const _VorReference& path, F&& note);
    template <class F> void forEachNaming(VorUnitHierarchy& node, References::Address to, F&& call);
    std::unique_ptr<References> _references; // null until somebody asks
    bool _isEnding = false;
    std::uint64_t _serial = 0;
    static constexpr int none = std::numeric_limits<int>::min();
    int _lastId = 0, _lastAwaited = none;
};

namespace quill::pmi {
/// Nodes with their default views, as these lead there from them
using DefaultViews = std::vector<std::pair<VorUnitHierarchy*, End>>;

/// What refers to an entity that is about to change, wherever that stands.
class Referrers {
  public:
    explicit Referrers(const _VorPMIEntityImpl& entity);
    void follow() const; ///< refers to it as it is now
    void lose() const;   ///< refers to nothing: the entity has been deleted

  private:
    const _VorPMIEntityImpl& _entity;
    EntityAddress _before{};
    Meant _meant = theFirst;
    bool _isFirst = false; // with its address
    std::vector<VorUnitHierarchy*> _units;
    DefaultViews _startingWithIt; // of the nodes that show it first
};
/// Whether a file could hold an association of these two; if not, a message says why.
bool mayAssociate(const End& source, const End& destination);
} // namespace quill::pmi
