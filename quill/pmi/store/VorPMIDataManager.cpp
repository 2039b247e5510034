/*
 * Keeps the PMI entities of one node and the associations between them, and finds them by id,
 * handle, class or position. Entities and records draw their serials from one rising counter and
 * are appended at the end, so lists stay sorted by serial and can be searched by halving. Adding
 * and removing change the lists by kind, the class lists and both maps together; a change of id
 * has to come through followId, or the id map keeps a stale key. Entities hold plain pointers to
 * records and must let go of them before the records are destroyed.
 */
#include <quill/pmi/store/_VorPMIDataManager.h>

#include <quill/core/Indexed.h>
#include <quill/core/entities/TypeRegistry.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/pmi/VorPMIModelViewList.h>
#include <quill/pmi/store/PathAtom.h>
#include <quill/pmi/store/ReferringNodes.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <algorithm>
#include <limits>

using namespace quill;
using namespace quill::pmi;
using Manager = _VorPMIDataManager;

namespace {

int idOf(const auto& place) { return std::get<0>(place); }
// The lowest type and serial 0 sort before whatever else has this id, so the search stops at its
// first entry, or at the next higher id when there is none.
auto firstOf(const auto& byId, int id) { return byId.lower_bound({id, std::numeric_limits<int>::min(), 0}); }

/// Serials rise along all lists. -1 when there is none.
int placeOfSerial(const Manager::Associations& records, std::uint64_t serial) {
    const auto* const found = std::ranges::lower_bound(records, serial, {}, Manager::BySerial());
    return found != records.end() && (*found)->serial == serial ? int(found - records.begin()) : -1;
}

// Generic entities also match by a base type, folders by their exact type alone. Views and
// containers match nothing here; listsOf serves them from their own lists.
bool isOfClass(const _VorPMIEntityImpl& entity, VorEntity::TypeID type) {
    if (entity.kind() == entity.generic) return entity.type() == type || isOfSubTypeById(entity.type(), type);
    return entity.kind() == entity.folder && entity.type() == type;
}

} // namespace

// The last first: whatever observes a node is found fastest in that order.
Manager::~_VorPMIDataManager() {
    for (const auto& list : _lists) list->getImpl()->_ownerNode = nullptr;
    for (const Entities& list : _entities)
        for (Entity* entity : list) {
            // This writes to the records (it resets their owner), so it has to happen before the
            // associations are destroyed below.
            entity->clearReferences();
            entity->setManager(nullptr);
        }
    while (!_associations.empty()) _associations.remove(_associations.size() - 1);
    // Gives back the reference that addPMI took on each handle.
    for (Entities& list : _entities)
        while (!list.empty()) list.take(list.size() - 1)->getEntity()->unref();
}

bool Manager::hasData() const { return !_byId.empty() || !textData.empty() || !_associations.empty(); }

void Manager::addPMI(VorPMIEntity& handle) {
    Entity& entity = *handle.getImpl();
    handle.ref();
    // The serial must be set before the entity enters a list or map: the lists are searched by it,
    // and it is part of the key in _byId.
    entity._serial = ++_serial;
    entity.setManager(this);
    _entities[std::size_t(entity.kind()) - 1].push_back(&entity);
    // Just the class lists that listsOf has already built are kept up to date; the others are
    // filled when first asked for.
    for (auto& [type, list] : _ofClass)
        if (isOfClass(entity, type)) list.push_back(&entity);
    _byId.emplace(placeOf(entity, entity.id()), &entity);
    _byHandle.emplace(&handle, &entity);
    noteId(entity.id());
}

void Manager::removePMI(Entity& entity) {
    // A class list needn't contain the entity, so the one found by serial is compared before it is
    // removed.
    const auto takeOut = [&](Entities& list) {
        const auto* const found = std::ranges::lower_bound(list, entity._serial, {}, &Entity::_serial);
        if (found != list.end() && *found == &entity) list.remove(std::size_t(found - list.begin()));
    };
    takeOut(_entities[std::size_t(entity.kind()) - 1]);
    for (auto& [type, list] : _ofClass) takeOut(list);
    // The key is computed again from the present id, so it must still be the one under which the
    // entity was entered.
    _byId.erase(placeOf(entity, entity.id()));
    _byHandle.erase(entity.getEntity());
    entity.setManager(nullptr);
    leaveSets(*entity.getEntity()); // those of this node
    // This may destroy the handle and the entity with it, so it comes last. Records are not
    // touched: deletePMI deletes them beforehand, while moveTo takes them along.
    entity.getEntity()->unref();
}

Manager::Entity* Manager::findHandle(const VorPMIEntity& handle) const {
    const auto found = _byHandle.find(&handle);
    return found == _byHandle.end() ? nullptr : found->second;
}

void Manager::deletePMI(Entity& entity) {
    // Needs the manager, which removePMI takes away from the entity.
    entity.deleteReferences();
    removePMI(entity);
}

namespace {

/// What leads nowhere from the new owner, as into another product, is looked for there by its old path. False
/// when it stays as it is.
bool findAnew(_VorReference& path, VorUnitHierarchy& before, VorUnitHierarchy& now) {
    _VorReference same;
    if (path.numLinks() == 0 || !wayNow(now, path).empty() || !same.setPath(textFrom(&before, path), false) ||
        !find(same, now, Reach::straight))
        return false;
    // Assigns the path part alone, so an End passed in keeps what it holds beyond the path.
    path._VorReference::operator=(same);
    return true;
}

void findValuesAnew(_VorPMIGenericImpl& table, VorUnitHierarchy& before, VorUnitHierarchy& now) {
    for (const auto& [key, value] : table.references()) {
        if (PathAtom::isOpen(*value)) noteOpenPath(now);
        if (const PathAtom* const path = PathAtom::cast(value.get())) {
            _VorReference nodes = path->nodes();
            if (findAnew(nodes, before, now)) table.putAtoms(key, PathAtom::follow(value, nodes));
        }
    }
    for (const auto& sub : table.subEntities()) findValuesAnew(*genericImpl(sub), before, now);
}

} // namespace

void Manager::moveTo(Manager& other, Entity& entity) {
    // Keeps the handle alive between the unref in removePMI and the ref in addPMI.
    const VorEntityPtr<VorPMIEntity> held = entity.getEntity();
    // The serials come in rising order and include those of sub-entities. With the other counter
    // at 20, records 4 and 9 become 21 and 22 and the entity gets 23, so the lists over there stay
    // sorted. The record objects themselves don't move in memory, so the entity's pointers to them
    // remain valid.
    for (const std::uint64_t serial : entity.serialsOfRecords()) {
        auto record = _associations.take(std::size_t(placeOfSerial(_associations, serial)));
        record->serial = ++other._serial;
        for (End* end : {&record->source, &record->destination}) {
            findAnew(*end, _owner, other._owner);
            noteReference(other._owner, *end);
        }
        other._associations.push_back(std::move(record));
    }
    if (entity.kind() == Entity::generic)
        findValuesAnew(static_cast<_VorPMIGenericImpl&>(entity), _owner, other._owner);
    removePMI(entity);
    other.addPMI(*held);
}

std::vector<const Manager::Entities*> Manager::listsOf(VorEntity::TypeID type) {
    const Entities *generic = &entities(Entity::generic), *folders = &entities(Entity::folder),
                   *views = &entities(Entity::modelView), *containers = &entities(Entity::container);
    switch (type) {
    case VorEntity::VorPMIENTITY:
        return {generic, folders, views, containers};
    case VorEntity::VorPMIGENERICENTITY:
        return {generic};
    case VorEntity::VorPMIFOLDER:
        return {folders, containers};
    case VorEntity::VorPMIMODELVIEW:
        return {views};
    case VorEntity::VorPMICONTAINER:
        return {containers};
    default:
        break;
    }
    // Any other type gets a list of its own, filled once by a scan and then maintained by addPMI
    // and removePMI. It is remembered even when nothing matches.
    const auto [known, isNew] = _ofClass.try_emplace(type);
    if (isNew)
        for (const Entities* list : {generic, folders})
            for (Entity* entity : *list)
                if (isOfClass(*entity, type)) known->second.push_back(entity);
    return {&known->second};
}

int Manager::numPMI(VorEntity::TypeID type) {
    std::size_t count = 0;
    for (const Entities* list : listsOf(type)) count += list->size();
    return int(count);
}

Manager::Entity* Manager::getPMI(int index, VorEntity::TypeID type) {
    if (index < 0) return nullptr;
    // The index runs through the lists one after the other. With 3 generic entities and 2 folders,
    // index 4 of VorPMIENTITY becomes 1 after the first list, which is the second folder.
    for (const Entities* list : listsOf(type)) {
        if (std::size_t(index) < list->size()) return (*list)[std::size_t(index)];
        index -= int(list->size());
    }
    return nullptr;
}

// Ids. Nothing keeps a host or a file from using one twice.

Manager::Place Manager::placeOf(const Entity& entity, int id) {
    // The serial keeps keys distinct when several entities share id and type.
    return {id, entity.referenceType(), entity._serial};
}

Manager::Entity* Manager::findPMI(int id, VorEntity::TypeID exactType) const {
    // Among entities with the same id and type, the one added first wins.
    for (auto at = firstOf(_byId, id); at != _byId.end() && idOf(at->first) == id; ++at)
        if (at->second->type() == exactType) return at->second;
    return nullptr;
}

std::vector<const Manager::Entity*> Manager::namesakes() const {
    std::vector<const Entity*> found;
    const Entity* before = nullptr;
    // Equal ids and types are neighbours in this order. The first of them is not reported: of
    // three entities with id 7 and one type, the last two are returned.
    for (const auto& [place, entity] : _byId) {
        if (before && before->id() == entity->id() && before->referenceType() == entity->referenceType())
            found.push_back(entity);
        before = entity;
    }
    return found;
}

// Negative ids count as 0.
int Manager::maxPMIId() const { return _byId.empty() ? 0 : std::max(0, idOf(_byId.rbegin()->first)); }

bool Manager::isIdTaken(int id) const {
    const auto at = firstOf(_byId, id);
    return at != _byId.end() && idOf(at->first) == id;
}

int Manager::freeIdAfter(int id) const {
    // Goes on at 1 after the largest int instead of overflowing. With 5 and 6 taken, 4 leads to 7.
    do id = id == std::numeric_limits<int>::max() ? 1 : id + 1;
    while (isIdTaken(id));
    return id;
}

void Manager::followId(Entity& entity, int before) {
    // The entity already has its new id, so the old key has to be built from `before`.
    _byId.erase(placeOf(entity, before));
    _byId.emplace(placeOf(entity, entity.id()), &entity);
    noteId(entity.id());

    // So does the default view of the node and of those above it. PMI that is being read has none yet.
    const bool isOfNode = _VorUnitHierarchy::cast(&_owner)->get_VorPMIDataManager() == this;
    // If another view still has the old id, the default view may mean that one and is left alone.
    if (!isOfNode || entity.kind() != Entity::modelView || findPMI(before, VorEntity::VorPMIMODELVIEW))
        return;
    for (VorHierarchy* above : nodesAbove(_owner)) {
        _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(above);
        const VorPMIReference* const view = unit.defaultModelView();
        if (!view || End(*view).id() != before || End(*view).unitFrom(unit.unitNode()) != &_owner) continue;
        VorPMIReference same;
        same = *view;
        same.setEntityId(entity.id());
        unit.setDefaultView(same);
    }
}

// Associations

bool quill::pmi::mayAssociate(const End& source, const End& destination) {
    // A feature may be the source only towards a model view.
    if (source.type() == endFeature && destination.type() != endModelView) {
        post(VorInfo::VorWARN, "VorHierarchy::AddPMIAssociation( )\n",
             "Cannot add PMIAssociation from a feature.\n");
        return false;
    }
    JtString path;
    const char* const why = !source.getPath(path, false) ? "Unable to generate source NGID reference!\n"
                            : !destination.getPath(path, false)
                                ? "Unable to generate destination NGID reference!\n"
                                : nullptr;
    if (why)
        post(VorInfo::VorERROR,
             "VorUnitHierarchy::AddPMIAssociation( VorHierarchy*, int, Reference*, Reference* )\n", why);
    return !why;
}

Manager::Association& Manager::addPMIAssociation(const End& source, const End& destination, int reason) {
    // Ids named by an end in this node are noted even if no entity has them yet.
    for (const End* end : {&source, &destination})
        if (isPMI(end->type()) && end->liesIn(_owner)) noteId(end->id());
    _associations.push_back(std::make_unique<Association>(
        Association{.source = source, .destination = destination, .reason = reason, .serial = ++_serial}));
    for (const End* end : {&source, &destination}) noteReference(_owner, *end);
    // The record has its own allocation, so this reference outlasts changes to the list, until the
    // record itself is deleted.
    return *_associations.back();
}

void Manager::deletePMIAssociation(const Association& record) {
    // The owner isn't told, so callers must have taken the record out of its lists before.
    removeAt(_associations, placeOfSerial(_associations, record.serial), 1);
}

void Manager::removePMIAssociations(int first, int count) {
    // Owners drop their pointers before the records go. A negative count means everything from
    // `first` on. When one half of an intersection pair is disowned, the other half loses its
    // owner too and is skipped here.
    for (int i = first; hasIndex(_associations, i) && (count < 0 || i - first < count); ++i)
        if (Association& record = *entityAt(_associations, i); record.owner) record.owner->disown(record);
    removeAt(_associations, first, count);
}

void Manager::addPMIModelViewList(VorPMIModelViewList& list) { _lists.emplace_back(&list); }
