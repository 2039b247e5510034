#pragma once

#include <quill/core/containers/FindableList.h>
#include <quill/pmi/VorPMIModelViewList.h>
#include <quill/pmi/store/_VorPMIEntityImpl.h>
#include <quill/tarn/pmi/PMIProperties.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <tuple>
#include <unordered_map>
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
    /// To another node, with its associations. What these name is looked for there.
    void moveTo(_VorPMIDataManager& other, Entity& entity);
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
    /// The next id behind that one that no entity has. Behind the largest number it begins again.
    int freeIdAfter(int id) const;
    /// Of a new entity: above all that entities here have had, and that references name.
    int nextPMIId() { return _lastId = freeIdAfter(_lastId); }
    int lastId() const { return _lastId; }
    void noteId(int id) { _lastId = std::max(_lastId, id); }

    const Associations& associations() const { return _associations; }
    int numPMIAssociation() const { return int(_associations.size()); }
    Association& addPMIAssociation(const quill::pmi::End& source, const quill::pmi::End& destination,
                                   int reason);
    void deletePMIAssociation(const Association& record); ///< one that its owner has forgotten
    void removePMIAssociations(int first, int count);     ///< below 0 takes the rest; owners are told

    const std::vector<VorEntityPtr<VorPMIModelViewList>>& modelViewLists() const { return _lists; }
    void addPMIModelViewList(VorPMIModelViewList& list);

    /// Takes all that another one for the same node has read. What goes there by an id that is in use here
    /// gets another one, and the references among them follow.
    void join(_VorPMIDataManager& newcomers);

    std::vector<TextPair> textData;

  private:
    friend class _VorPMIEntityImpl;
    void followId(Entity& entity, int before);
    void removePMI(Entity& entity);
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

    std::uint64_t _serial = 0;
    int _lastId = 0;
};

namespace quill::pmi {
/// Whether a file could hold an association of these two; if not, a message says why.
bool mayAssociate(const End& source, const End& destination);
} // namespace quill::pmi
