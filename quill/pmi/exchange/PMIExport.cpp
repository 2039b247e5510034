/*
 * Writes the PMI of one node into the core manager, item by item. run fixes the order: generic
 * records, wires, folders and model views come first, then the associations that refer to them,
 * and text data last. Ids come from the FileIds shared through the container info, so that records
 * and the links to them agree. An association becomes a Link, where its ids and reason are settled
 * for the file, before write hands it to the core. What the core refuses is reported as a fault
 * and a message, and for many items also ends the run.
 */
#include <quill/pmi/exchange/PMIExport.h>

#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/pmi/store/Keys.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>

namespace quill::pmi {
namespace {

using Entity = _VorPMIEntityImpl;

const std::string noDesignGroup = "PMI data is not a DesignGroup\n";

} // namespace

bool exportPMIData(const _VorPMIDataManager& manager, const std::vector<WireRecord>& wires,
                   PMIDataManager& core, IContainerInfo& containers, VorEntityList* faults) {
    // This is a static of the core manager: it is set before the first record is added and stays
    // set after this export.
    PMIDataManager::s_bPersistCADTags = true;
    return PMIExport(manager, core, containers, faults).run(wires);
}

// _ids refers to an object that the container info keeps, so that must outlive the export. newId
// counts on from _lastId, which is taken from _ids; _ids therefore has to stay declared before it.
PMIExport::PMIExport(const _VorPMIDataManager& manager, PMIDataManager& core, IContainerInfo& containers,
                     VorEntityList* faults)
    : _manager(manager), _owner(manager.owner()), _core(core), _containers(containers), _faults(faults),
      _ids(containers.idsOf(manager)), _lastId(_ids.last()) {
    _nodeId = _VorHierarchy::cast(&_owner)->number();
    _VorHierarchy::cast(&_owner)->getInitialId(_hierarchyId);
}

bool PMIExport::run(const std::vector<WireRecord>& wires) {
    for (const FileIds::Remark& remark : _ids.remarks()) report(remark);
    findOwnerless();
    // writeGeneric returns nothing, so a generic record that is refused does not end the run.
    for (Entity* entity : _manager.entities(Entity::generic))
        writeGeneric(static_cast<_VorPMIGenericImpl&>(*entity));
    tellWhatFoldersLose();
    // From here a failure ends the run, and what was added before it stays in the core manager.
    if (!writeWires(wires) || !writeFolders()) return false;
    // A false from writeModelViewLists only leaves the feature unmarked; the run goes on.
    if (!_manager.modelViewLists().empty() && writeModelViewLists()) markFeatures(pmi100);
    for (Entity* view : _manager.entities(Entity::modelView))
        if (!writeModelView(static_cast<_VorPMIModelViewImpl&>(*view))) return false;
    // The associations have to follow everything that fills _sectionGroups, since they are sorted
    // and broken up by it.
    return writeAssociations() && writeTextData();
}

// The fault carries the id that the host gave, not the new one that idOf may return.
void PMIExport::report(const FileIds::Remark& remark) const {
    const Entity& entity = *remark.entity;
    fault(VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, remark.what, entity.getEntity(),
          entity.id());
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( )\n", remark.what, "\n");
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
    // The tag is made of the id and the record's referenceType, so a link finds the record only if
    // its end has that same type.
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
    // An id that was used twice leads to the first entity that has it. If two entities have 7 and
    // the second was renumbered to 12, the end alone would give 7; the holder of the record gives
    // 12. A model view holds its records by their destination, other owners by their source.
    if (!_ids.areTheirOwn())
        (owner == Entity::modelView ? link.destination : link.source).id = idOf(record.owner->holder());
    if (link.destination.type != endModelView || !link.destination.isHere) return link;
    // A file tells by the reason alone whether a folder has the view, or the view has the member.
    if (owner == Entity::folder) link.reason = reasonGroupsView;
    // With either of these reasons, a member that the view itself has would read as the view's
    // place in a folder.
    if (owner == Entity::modelView && (link.reason == reasonGroupsView || link.reason == reasonContains))
        link.reason = reasonShows;
    return link;
}

bool PMIExport::write(const Link& link) {
    const auto endOf = [this](const Side& side, JtString& path) {
        Jt::PMIAttrAssociation::End end{side.type, side.id};
        end.tag = hasPlainTag(side.type) ? JtCADTag(std::int32_t(side.id)) : tagOf(side.id, side.type);
        // Sides made for the planes of section groups have no place; they go out without a path
        // and with the default node id.
        if (!side.place) return end;
        if (VorHierarchy* node = nullptr; side.place->getLastLinkNode(node))
            end.nodeId = _VorHierarchy::cast(node)->number();
        path = side.place->path(&_owner);
        return end;
    };
    // An end on a body needs a later feature level than the rest, so the mark is set as soon as
    // one is written.
    if (link.destination.type == endBody) markFeatures(pmi102);
    JtString from, to;
    const Jt::PMIAttrAssociation record{endOf(link.source, from), endOf(link.destination, to), link.reason};
    return _core.AddPMIAssociation(record, &from, &to);
}

// For links whose failure ends the export; writeWhole reports a failure and goes on.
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
    // One path to the owner serves both ends of each link. The sides only borrow it, so it has to
    // live until the loop is done.
    End part;
    part.setPath(nodes.get());
    int id = 0;
    for (const WireRecord& wire : wires) {
        // Each record gets a running id, 0, 1, 2 and so on, and the link then ties that id to the
        // wire's own.
        if (!addGeneric(wire.record, id, _hierarchyId, nullptr) ||
            !writeOrStop({{id, endWireRecord, &part}, {wire.wireId, endWire, &part}, reasonOfWire}))
            return false;
        ++id;
    }
    return true;
}

// The tag takes the id for the file, the fault the one the host knows.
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
    // Only tells the host which entry failed, counted from 0 in the order of the model's text
    // data.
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
