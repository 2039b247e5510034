/*
 * Turns the stored associations of a node into records of the manager and hands each one to the
 * entity that owns it. readAssociation maps both ends, sets their paths, lets section groups stand
 * in for their planes and adds the record; attach then looks for the owner among the entities read
 * so far, so these must come first. Records with a container at either end wait for
 * attachToContainers, and paths that lead back to the node itself wait for openPathsToPlaces.
 * findNodesOfPMI needs no import: it looks for the nodes behind open paths in what a manager
 * already holds.
 */
#include <quill/core/Faults.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/pmi/exchange/PMIImport.h>
#include <quill/pmi/store/Kinds.h>
#include <quill/pmi/store/ReferringNodes.h>

#include <iterator>

// Ids are unique only within one node and one type: an end is looked up here only when it lies here.

namespace quill::pmi {
namespace {

// The class number is the place in the table: 2 gives 34. Gaps such as 13 and numbers outside the
// table, from 24 on, give -1. Both 10 and 18 give 99, so there is no unique way back.
int entityTypeOfTypedIdClass(int kind) {
    constexpr int types[] = {20, 40, 34, 35, 36, 38, 42, 39, 41, 37, 99,  19,
                             31, -1, 50, 48, 49, 98, 99, 52, -1, 55, 102, 100};
    return kind >= 0 && kind < int(std::size(types)) ? types[kind] : -1;
}

_VorPMIEntityImpl* withId(const std::unordered_map<int, _VorPMIEntityImpl*>& entities, int id) {
    const auto found = entities.find(id);
    return found == entities.end() ? nullptr : found->second;
}

void attachTo(_VorPMIEntityImpl* owner, VorPMIAttrAssociation& record, const char* ifNone) {
    if (owner)
        owner->attachAssociation(record, 0);
    else
        post(VorInfo::VorWARN, ifNone);
}

// A sub-entity goes by the id of its holder. These two have a type of their own, which no record of a file
// has.
_VorPMIGenericImpl* holderOfSubEntity(const _VorPMIDataManager& manager, const End& source) {
    constexpr int surfaceFinish = 41, parameterFit = 0;
    const VorEntity::TypeID type = source.type() == surfaceFinish  ? VorEntity::VorPMILINEWELD
                                   : source.type() == parameterFit ? VorEntity::VorPMICALLOUTFITDESIGNATION
                                                                   : VorEntity::VorNONE;
    return static_cast<_VorPMIGenericImpl*>(manager.findPMI(source.id(), type));
}

} // namespace

_VorPMIGenericImpl* PMIImport::findGeneric(int id, int type) const {
    const auto found = _generics.find({id, type});
    return found == _generics.end() ? nullptr : found->second;
}

// True needs a direct id or a CAD tag. The end is filled in either way; when the result is false
// its id is -1.
bool PMIImport::mapEnd(PMITypedID typedId, End& end) const {
    int id = -1, type = entityTypeOfTypedIdClass(_core.GetTypeFromTypedId(typedId));
    const bool isDirect = _core.isDirectPMITypedID(typedId);
    if (isDirect) id = _core.GetIdFromTypedId(typedId);
    JtCADTag tag;
    const bool hasTag = _core.GetCADTagFromTypedID(typedId, tag);
    // The id in such a tag takes precedence over a direct one. Its type counts only where the
    // class gave endGeneric or none, as class 13 does.
    if (hasTag && _core.hasCADTags() && !hasPlainTag(type)) {
        int tagged = -1;
        decodePMIIdentifier(tag, id, tagged);
        if (type == endGeneric || type < 0) type = tagged; // some geometry has no class in files
    } else if (hasTag && !isDirect) {
        decodeGeometryIdentifier(tag, id, false);
    } else if (const auto* record = dynamic_cast<const PMIDataGeneric*>(_core.pmiEntity(typedId))) {
        if (record->isOfType(codeFeature)) type = endFeature;
    }
    end.setId(id);
    end.entityType = type;
    return isDirect || hasTag;
}

void PMIImport::readAssociation(const PMIAssociation& stored) {
    End source, destination;
    // Both ends are mapped before either result is tested, since both types are read below even
    // after a failure, which is only reported.
    const bool hasSource = mapEnd(stored.source.id, source);
    if (!mapEnd(stored.destination.id, destination) || !hasSource) {
        post(VorInfo::VorWARN, "VorCADImporter::import( )", lineEnd, "Invalid PMI Association for: ", "\"",
             _owner.name(), "\"", lineEnd);
        addFault(_request.faults,
                 {VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorIMPORT_CATEGORY},
                 "Invalid PMI Association.", &_owner, _owner.name());
    }
    // These are the types as the file has them. followSectionGroups may turn a container into a
    // generic end, which is why the last line asks source.type() anew: a group needs no container
    // entity.
    const int from = source.type(), to = destination.type(), reason = stored.reason;
    if (from == endFeature && to != endModelView) {
        if (_request.features)
            _request.features->readAssociation(source, destination, stored.dstOwningEntity());
        return;
    }
    const bool isOfStyle = from == endGeneric && (to == endNode || to == endModelView) &&
                           stored.srcOwningEntity().empty() && _styles.contains(source.id());
    if (!_manager || isOfStyle || (from == endWireRecord && to == endWire && reason == reasonOfWire)) return;

    setPath(source, stored.srcOwningEntity());
    setPath(destination, stored.dstOwningEntity());
    if (!followSectionGroups(source, destination, reason)) return;

    // Later steps keep pointers to the record and to the stored association, so both must stay
    // where they are until those steps have run.
    Association& record = _manager->addPMIAssociation(source, destination, reason);
    if (_request.waits && (namesOwner(source) || namesOwner(destination)))
        _toPlaces.emplace_back(&record, &stored);
    if (from != endContainer && to != endContainer) return attach(record, stored);
    _withContainers.emplace_back(&record, &stored);
    if (source.type() == endContainer && reason == reasonContains) containerOf(source.id());
}

// Without resolvePaths the text is kept as it is. With it the finder looks for the node, and
// unless the import waits the end is resolved at once. An import that waits has a finder for
// children only, so a path straight back to the owner gets a try of its own, on a separate
// reference that replaces the end only if it succeeds.
void PMIImport::setPath(End& end, const JtString& path) {
    if (!_request.resolvePaths) {
        end.setPath(path, false);
    } else if (!path.empty()) {
        static_cast<_VorReference&>(end) = _paths.find(path);
        if (!_request.waits) return end.resolveIn(_owner, Reach::all, _request.faults);
        _VorReference soFar;
        if (!endOf(end) && soFar.setPath(path, false) && quill::find(soFar, _owner, Reach::straight) &&
            endOf(soFar) == &_owner)
            static_cast<_VorReference&>(end) = soFar;
    }
}

bool PMIImport::namesOwner(const End& end) const { return end.numLinks() && endOf(end) == &_owner; }

// Which place of the owner they mean is known once all of its places are there.
void PMIImport::openPathsToPlaces() {
    for (const auto& [record, stored] : _toPlaces) {
        if (namesOwner(record->source)) record->source.setPath(stored->srcOwningEntity(), false);
        if (namesOwner(record->destination)) record->destination.setPath(stored->dstOwningEntity(), false);
    }
}

_VorPMIEntityImpl& PMIImport::containerOf(int id) {
    _VorPMIEntityImpl*& known = _containers[id];
    // The entry in the map is filled through the reference, so an id named twice gets one
    // container. The map keeps a bare pointer and relies on the manager to hold the entity.
    if (!known) {
        const VorEntityPtr<VorPMIEntity> container = newEntity(VorEntity::VorPMICONTAINER);
        known = container->getImpl();
        known->setId(id);
        _manager->addPMI(*container);
    }
    return *known;
}

// What a file says of each plane, or of a container in their place, is said once of the group. False when
// nothing is left to say.
bool PMIImport::followSectionGroups(End& source, End& destination, int reason) {
    // Say group 12 has planes 3, 4 and 5, each associated with the same view for the same reason:
    // plane 3 goes on as 12, while 4 and 5 give an equal tuple and are dropped.
    if (const auto plane = _groupOfPlane.find(source.id());
        plane != _groupOfPlane.end() && source.type() == endGeneric && source.liesIn(_owner)) {
        source.setId(plane->second);
        if (!_groupAssociations
                 .emplace(source.id(), destination.id(), destination.type(), destination.path(), reason)
                 .second)
            return false;
    }
    End& container = source.type() == endContainer ? source : destination;
    if (container.type() != endContainer || !_groupIds.contains(container.id()) || !container.liesIn(_owner))
        return true;
    container.entityType = endGeneric;
    // A container that lists generic PMI of its own node has nothing to add once the group has
    // taken its place.
    return !(&container == &source && reason == reasonContains && destination.type() == endGeneric &&
             destination.numLinks() == 0);
}

void PMIImport::attach(Association& record, const PMIAssociation& stored) {
    const End &source = record.source, &destination = record.destination;
    // Views come before the test of where the source lies, so a view can get members from other
    // nodes. findGeneric may give null here, which is never a key of _deferred.
    if (isMemberOfView(destination, record.reason, _owner)) {
        const auto deferred = _deferred.find(findGeneric(source.id(), source.type()));
        if (deferred != _deferred.end() && deferred->second.addToView(record, stored.dstOwningEntity()))
            return;
        return attachTo(withId(_views, destination.id()), record,
                        "unable to assign association to an owning modelview on the part");
    }
    if (_request.resolvePaths ? !source.liesIn(_owner) : source.liesBelow(_owner))
        return; // the host's own, between things of other nodes
    if (source.type() == endFolder)
        return attachTo(withId(_folders, source.id()), record,
                        "unable to assign association to an owning design group on part");

    // An owner with an entry in _deferred has reference properties; its associations go there
    // instead of being attached at once.
    _VorPMIGenericImpl* owner = findGeneric(source.id(), source.type());
    if (!owner) owner = holderOfSubEntity(*_manager, source);
    if (!owner)
        post(VorInfo::VorWARN, "unable to assign association to an owning pmi on part");
    else if (const auto deferred = _deferred.find(owner); deferred != _deferred.end())
        deferred->second.add(record, stored.dstOwningEntity());
    else
        DeferredReferences::attachPlain(record, *owner);
}

static void findNodesOfValues(_VorPMIGenericImpl& table, VorUnitHierarchy& owner, PathFinder& paths,
                              LostPaths* lost) {
    for (const auto& [key, value] : table.references()) {
        if (!PathAtom::isOpen(*value)) continue;
        const PMIPropAtomPtr now = PathAtom::follow(table.atomAt(key), paths);
        table.putAtoms(key, now);
        // A value that stays open is noted for the node and, if a list is given, added to it: by
        // its nodes when it is a PathAtom, otherwise by its path.
        if (!PathAtom::isOpen(*now)) continue;
        noteOpenPath(owner);
        if (const PathAtom* const known = PathAtom::cast(now.get()); lost && known)
            lost->add(known->nodes());
        else if (lost)
            lost->add(PathAtom::pathIn(*now));
    }
    for (const auto& sub : table.subEntities()) findNodesOfValues(*genericImpl(sub), owner, paths, lost);
}

// With lost, each open end is resolved through it; without, the end is searched for directly. Ends
// that are not open are passed over and not noted.
void findNodesOfPMI(VorUnitHierarchy& owner, LostPaths* lost) {
    _VorPMIDataManager* const manager = _VorUnitHierarchy::cast(&owner)->get_VorPMIDataManager();
    if (!manager) return;
    PathFinder paths(owner);
    for (const auto& record : manager->associations())
        for (End* end : {&record->source, &record->destination}) {
            if (!isOpen(*end)) continue;
            if (lost)
                lost->resolve(*end);
            else
                quill::find(*end, owner);
            noteReference(owner, *end);
        }
    for (_VorPMIEntityImpl* entity : manager->entities(_VorPMIEntityImpl::generic))
        findNodesOfValues(static_cast<_VorPMIGenericImpl&>(*entity), owner, paths, lost);
}

// Containers are only looked up here, since readAssociation has already made one for each
// container that is the source of a containing record. Records with another reason go through
// attach like those that never waited.
void PMIImport::attachToContainers() {
    for (const auto& [record, stored] : _withContainers)
        if (record->reason != reasonContains)
            attach(*record, *stored);
        else
            attachTo(record->source.type() == endContainer ? withId(_containers, record->source.id())
                                                           : nullptr,
                     *record, "unable to assign association to an PMI Container");
}

} // namespace quill::pmi
