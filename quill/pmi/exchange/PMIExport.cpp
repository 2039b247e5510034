#include <quill/pmi/exchange/PMIExport.h>

#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <algorithm>
#include <set>
#include <unordered_set>

namespace quill::pmi {
namespace {

using Entity = _VorPMIEntityImpl;

const std::string noDesignGroup = "PMI data is not a DesignGroup\n";

std::string sharedIdOf(const Entity& entity) {
    return "Another PMI has the id " + std::to_string(entity.id()) + " as well. ";
}

} // namespace

bool exportPMIData(const _VorPMIDataManager& manager, const std::vector<WireRecord>& wires,
                   PMIDataManager& core, IContainerInfo& containers, VorEntityList* faults) {
    PMIDataManager::s_bPersistCADTags = true;
    return PMIExport(manager, core, containers, faults).run(wires);
}

PMIExport::PMIExport(const _VorPMIDataManager& manager, PMIDataManager& core, IContainerInfo& containers,
                     VorEntityList* faults)
    : _manager(manager), _owner(manager.owner()), _core(core), _containers(containers), _faults(faults),
      _lastId(manager.lastId()) {
    _owner.getId(_nodeId);
    _VorHierarchy::cast(&_owner)->getInitialId(_hierarchyId);
}

bool PMIExport::run(const std::vector<WireRecord>& wires) {
    renumberNamesakes();
    for (Entity* entity : _manager.entities(Entity::generic))
        writeGeneric(static_cast<_VorPMIGenericImpl&>(*entity));
    if (!writeWires(wires) || !writeFolders()) return false;
    if (!_manager.modelViewLists().empty() && writeModelViewLists()) markFeatures(pmi100);
    for (Entity* view : _manager.entities(Entity::modelView))
        if (!writeModelView(static_cast<_VorPMIModelViewImpl&>(*view))) return false;
    return writeAssociations() && writeTextData();
}

// What a file names by its id, besides the ends of associations: what sections derive from, and the views and
// sets in lists.
std::unordered_set<const Entity*> PMIExport::derivedFromOrListed() const {
    std::unordered_set<const Entity*> found;
    for (const Entity* section : _manager.entities(Entity::generic))
        if (const VorPMIEntity* symbol = static_cast<const _VorPMIGenericImpl*>(section)->derivesFrom())
            found.insert(symbol->getImpl());
    for (const auto& list : _manager.modelViewLists())
        for (const auto& member : list->getImpl()->members()) found.insert(member->getImpl());
    return found;
}

// Nothing keeps a host from using an id twice. A file tells by it whose a reference or a plane is, so there
// an entity that would lose its own to another gets a new one. So does one with the id -1, which stands for
// none in planes and derived sections.
void PMIExport::renumberNamesakes() {
    auto namesakes = _manager.namesakes();
    const std::size_t firsts = namesakes.size(); // from here on come those that are the first with their id
    if (const Entity* group = _manager.findPMI(-1, VorEntity::VorPMISECTIONGROUP)) namesakes.push_back(group);
    for (const Entity* container : _manager.entities(Entity::container)) // which a group is in files, too
        if (const Entity* group = _manager.findPMI(container->id(), VorEntity::VorPMISECTIONGROUP))
            namesakes.push_back(group);
    const Entity* symbol = _manager.findPMI(-1, VorEntity::VorPMICUTTINGPLANESYMBOL);
    if (namesakes.empty() && !symbol) return;

    std::unordered_set<const Entity*> needed = derivedFromOrListed();
    if (needed.contains(symbol)) namesakes.push_back(symbol);
    std::set<std::pair<int, int>> named; // ids with their types
    std::unordered_set<Meant> meant;
    for (const auto& record : _manager.associations()) {
        if (record->owner) needed.insert(&record->owner->holder());
        const bool isOfView = record->owner && record->owner->kind() == Entity::modelView;
        if (const End& other = isOfView ? record->source : record->destination;
            isPMI(other.type()) && other.liesIn(_owner)) {
            named.emplace(other.id(), other.type());
            meant.insert(other.meant);
        }
    }
    for (std::size_t i = 0; i < namesakes.size(); ++i) {
        const Entity& entity = *namesakes[i];
        if (needed.contains(&entity) || meant.contains(entity.serial()) ||
            entity.type() == VorEntity::VorPMISECTIONGROUP)
            renumber(entity, i >= firsts);
        else if (named.contains({entity.id(), entity.referenceType()}))
            report(entity, sharedIdOf(entity) + "What refers to the id leads to that one.");
    }
}

void PMIExport::renumber(const Entity& entity, bool isFirst) {
    const auto [at, isNew] = _newIds.try_emplace(&entity);
    if (!isNew) return;
    at->second = newId();
    const int before = entity.id(), type = entity.referenceType();
    _newIdsMeant.emplace(std::tuple(before, type, entity.serial()), at->second);
    if (isFirst) _newIdsMeant.emplace(std::tuple(before, type, theFirst), at->second);
    report(entity, (isFirst && before == -1 ? "The id -1 stands for no PMI. " : sharedIdOf(entity)) +
                       "Writing this one with the id " + std::to_string(at->second) + ".");
}

void PMIExport::report(const Entity& entity, const std::string& what) const {
    fault(VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, what, entity.getEntity(), entity.id());
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( )\n", what, "\n");
}

int PMIExport::idOf(const Entity& entity) const {
    const auto found = _newIds.find(&entity);
    return found == _newIds.end() ? entity.id() : found->second;
}

int PMIExport::idOf(const End& end) const {
    if (_newIds.empty() || !isPMI(end.type()) || !end.liesIn(_owner)) return end.id();
    const auto found = _newIdsMeant.find({end.id(), end.type(), end.meant});
    return found == _newIdsMeant.end() ? end.id() : found->second;
}

JtString PMIExport::destinationText(const VorPMIAttrAssociation& record) const {
    return record.destinationText(_owner, idOf(record.destination));
}

JtCADTag PMIExport::tagOf(int id, int type) {
    JtCADTag tag;
    makeCADTag(id, type, tag);
    return tag;
}

void PMIExport::put(PMIPropData& to, const JtString& key, const JtString& value, bool hidden) {
    to.addProperty(sharedKey(key), Jt::make<PMIPropAtom>(value, hidden));
}

void PMIExport::fault(VorFault::FaultCode code, VorFault::FaultSeverity severity, const std::string& message,
                      VorEntity* entity, const FaultContext& context) const {
    addFault(_faults, {code, severity, VorFault::VorEXPORT_CATEGORY}, message.c_str(), &_owner, context,
             entity);
}

// Of an item that the core layer didn't take. Always false.
bool PMIExport::refused(const char* message, VorEntity* entity, const FaultContext& context,
                        const std::string& text) const {
    fault(VorFault::VorPMI_FAULT, VorFault::VorERROR_SEVERITY, message, entity, context);
    post(VorInfo::VorERROR, text);
    return false;
}

PMIPropData* PMIExport::addGeneric(const Jt::PMIAttrGeneric& record, int id, int nodeId, VorEntity* entity) {
    if (_core.AddPMIDataGeneric(record, tagOf(id, record.referenceType), nodeId))
        return &_core.pmiDataGenericArray().back();
    refused("Unable to convert PMI.", entity, id,
            noDesignGroup + "the PMIDataGeneric from the _VorPMIDataManager to the JT PMIDataManager\n");
    return nullptr;
}

PMIExport::Link PMIExport::linkOf(const VorPMIAttrAssociation& record) const {
    const auto sideOf = [this](const End& end) {
        return Side{idOf(end), end.type(), &end, end.liesIn(_owner)};
    };
    Link link{sideOf(record.source), sideOf(record.destination), record.reason};
    if (!record.owner) return link;
    const Entity::Kind owner = record.owner->kind();
    if (!_newIds.empty())
        (owner == Entity::modelView ? link.destination : link.source).id = idOf(record.owner->holder());
    if (link.destination.type != endModelView || !link.destination.isHere) return link;
    // A file tells by the reason alone whether a folder has the view, or the view has the member.
    if (owner == Entity::folder) link.reason = reasonGroupsView;
    if (owner == Entity::modelView && (link.reason == reasonGroupsView || link.reason == reasonContains))
        link.reason = reasonShows;
    return link;
}

bool PMIExport::write(const Link& link) {
    const auto endOf = [this](const Side& side, JtString& path) {
        Jt::PMIAttrAssociation::End end{side.type, side.id};
        end.tag = hasPlainTag(side.type) ? JtCADTag(std::int32_t(side.id)) : tagOf(side.id, side.type);
        if (!side.place) return end;
        if (VorHierarchy* node = nullptr; side.place->getLastLinkNode(node)) node->getId(end.nodeId);
        path = side.place->path(&_owner);
        return end;
    };
    if (link.destination.type == endBody) markFeatures(pmi102);
    JtString from, to;
    const Jt::PMIAttrAssociation record{endOf(link.source, from), endOf(link.destination, to), link.reason};
    return _core.AddPMIAssociation(record, &from, &to);
}

bool PMIExport::writeOrStop(const Link& link) {
    if (write(link)) return true;
    const auto pathOf = [](const Side& side) { return side.place ? side.place->path().utf8() : ""; };
    const std::string ends = "Source: " + pathOf(link.source) + " Destination: " + pathOf(link.destination);
    return refused("Unable to export VorPMIAttrAssociation.", nullptr, toVorString(ends),
                   "Unable to export association\n" + ends + "\n");
}

// Their type keeps their ids apart from those of entities.
bool PMIExport::writeWires(const std::vector<WireRecord>& wires) {
    if (wires.empty()) return true;
    const VorEntityPtr<VorEntityList> nodes = new _VorEntityList;
    nodes->append(&_owner);
    End part;
    part.setPath(nodes.get());
    int id = 0;
    for (const WireRecord& wire : wires) {
        if (!addGeneric(wire.record, id, _hierarchyId, nullptr) ||
            !writeOrStop({{id, endWireRecord, &part}, {wire.wireId, endWire, &part}, reasonOfWire}))
            return false;
        ++id;
    }
    return true;
}

bool PMIExport::writeFolders() {
    for (const Entity* folder : _manager.entities(Entity::folder))
        if (!_core.AddPMIDesignGroup(static_cast<const _VorPMIFolderImpl*>(folder)->designGroup,
                                     tagOf(idOf(*folder), endFolder), _hierarchyId))
            return refused("Unable to convert PMI.", folder->getEntity(), folder->id(),
                           noDesignGroup +
                               "the PMIDesignGroup from the _VorPMIDataManager to the JT PMIDataManager\n");
    return true;
}

bool PMIExport::writeTextData() {
    int index = 0;
    for (const auto& [key, value] : _manager.textData) {
        if (!_core.AddPMITextData(core(key), core(value)))
            return refused("Unable to export PMITextData.", nullptr, index,
                           "Unable to export PMITextData " + std::to_string(index) + "\n");
        ++index;
    }
    return true;
}

} // namespace quill::pmi
