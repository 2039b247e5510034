#include <quill/core/VorEnvironment.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/exchange/PMIExport.h>
#include <quill/tarn/base/JtLib.h>

#include <algorithm>
#include <deque>
#include <set>

// A container is its associations. Files before 10.2 know none, so that there whatever is said of a container
// is said of each member instead. A section group is a container of its planes; unless the environment asks
// for compression it is broken up in every version.

namespace quill::pmi {
namespace {

bool isGeometry(int type) { return (type >= firstGeometryEnd && type <= lastGeometryEnd) || type == endBody; }

bool versionHasContainers() {
    unsigned major = 0, minor = 0;
    JtLib::getVersion(major, minor);
    return major > 10 || (major == 10 && minor >= 2);
}

const char* const heading = "VorCADExporter::exportJt( )\n";
const std::string problem = "Problem generating associations to PMI ";

/// The same thing, seen from above the node that knows it by that end.
End seenThrough(const End& way, End end) {
    for (int i = way.numLinks(); --i >= 0;) {
        VorReferenceLink* link = nullptr;
        end.numLinks() ? end.insertLink(0, link) : end.addLink(link);
        end.link(0).setNode(way.link(i).node());
    }
    return end;
}

} // namespace

bool usesContainers(const _VorPMIDataManager& manager) {
    const auto namesOne = [](const auto& record) {
        return record->source.type() == endContainer || record->destination.type() == endContainer;
    };
    return !manager.entities(_VorPMIEntityImpl::container).empty() ||
           std::ranges::any_of(manager.associations(), namesOne);
}

const IContainerInfo::Members* IContainerInfo::membersOf(VorUnitHierarchy& node, int id) {
    const auto [known, isNew] = _nodes.try_emplace(&node);
    auto& containers = known->second;
    if (const _VorPMIDataManager* manager =
            isNew ? _VorUnitHierarchy::cast(&node)->get_VorPMIDataManager() : nullptr) {
        const FileIds& ids = idsOf(*manager);
        for (const auto* container : manager->entities(_VorPMIEntityImpl::container))
            containers[ids.of(*container)];
        for (const auto& record : manager->associations())
            if (record->source.type() == endContainer && record->destination.type() != endModelView)
                containers[record->owner ? ids.of(record->owner->holder()) : record->source.id()].push_back(
                    record.get());
    }
    const auto found = containers.find(id);
    return found == containers.end() ? nullptr : &found->second;
}

const FileIds& IContainerInfo::idsOf(const _VorPMIDataManager& manager) {
    auto& ids = _ids[&manager.owner()];
    if (!ids) ids = std::make_shared<FileIds>(manager);
    return *ids;
}

bool PMIExport::writeAssociations() {
    Deferred ofContainers, brokenUp;
    Deferred& ofSections =
        VorEnvironment::testOption(VorEnvironment::VorPMI_SECTION_GROUP_COMPRESSION_ENABLED, 1) ? ofContainers
                                                                                                : brokenUp;
    const bool hasContainers = versionHasContainers();
    if (hasContainers) writeContainers();
    buildSectionContainers(ofSections);
    for (const auto& record : _manager.associations()) {
        for (const End* end : {&record->source, &record->destination})
            _containers.noteIfMissing(*end, _owner);
        if (const Link link = linkOf(*record); !defer(link, ofContainers, ofSections) && !writeOrStop(link))
            return false;
    }
    writeDeferred(ofContainers, hasContainers);
    writeDeferred(brokenUp, false);
    return true;
}

// Their names, and those that are empty. Readers that don't know such a record take it for the style of a
// view without one, and pass it over.
void PMIExport::writeContainers() {
    for (const _VorPMIEntityImpl* container : _manager.entities(_VorPMIEntityImpl::container))
        addGeneric({.label = container->name(),
                    .typeCode = codeViewStyle,
                    .typeName = containerName,
                    .parentCode = codePMI,
                    .parentName = "PMI",
                    .referenceType = endContainer},
                   idOf(*container), _hierarchyId, container->getEntity());
}

void PMIExport::buildSectionContainers(Deferred& into) {
    for (const auto& [id, planes] : _sectionGroups)
        for (int plane : planes)
            into.members[id].push_back({{id, endContainer}, {plane, endGeneric}, reasonContains});
}

//   from            to            what happens
//   container       model view    waits for the containers
//   container       other         is a member
//   section group   container     waits: from each plane, or with compression from the group's container
//   section group   other         waits for the section groups
//   other           container     waits for the containers
//   other           other         is written at once
bool PMIExport::defer(Link link, Deferred& ofContainers, Deferred& ofSections) {
    Side& source = link.source;
    const bool toContainer = link.destination.type == endContainer;
    const auto group =
        source.type == endGeneric && source.isHere ? _sectionGroups.find(source.id) : _sectionGroups.end();
    if (source.type == endContainer && link.destination.type != endModelView) {
        ofContainers.members[source.id].push_back(link);
    } else if (group == _sectionGroups.end()) {
        if (source.type != endContainer && !toContainer) return false;
        ofContainers.links.push_back(link);
    } else if (toContainer && &ofSections != &ofContainers) {
        for (int plane : group->second) ofContainers.links.emplace_back(link).source.id = plane;
    } else {
        if (toContainer) source.type = endContainer;
        ofSections.links.push_back(link);
    }
    return true;
}

void PMIExport::writeDeferred(const Deferred& deferred, bool asContainers) {
    for (Link link : deferred.links) {
        const bool isOfGroup = link.source.type != endContainer && link.destination.type != endContainer;
        const bool isOfView = link.destination.type == endModelView && link.reason != reasonContains;
        Side& container = isOfGroup || isOfView ? link.source : link.destination;
        if (!(container.isHere && deferred.members.contains(container.id)) && !farMembers(container)) {
            const char* const why = "Invalid reference to VorPMIContainer";
            fault(VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, why, nullptr, link.source.id);
            post(VorInfo::VorWARN, heading, why, "\n");
        }
        if (!asContainers) {
            expand(link, container, deferred);
            continue;
        }
        if (isOfGroup) link.source.type = endContainer;
        writeWhole(link, "VorPMIContainer");
    }
    if (!asContainers) return;
    for (const auto& [id, members] : deferred.members)
        for (const Link& member : members) writeWhole(member, "VorPMIContainer.");
}

/// Of one that isn't among those to be written: it is empty, or in another node.
const IContainerInfo::Members* PMIExport::farMembers(const Side& container) {
    VorUnitHierarchy* node = container.place ? container.place->unitFrom(_owner) : nullptr;
    return node ? _containers.membersOf(*node, container.id) : nullptr;
}

void PMIExport::writeWhole(const Link& link, const char* ending) {
    if (write(link)) return;
    fault(VorFault::VorPMI_CONTAINER_FAULT, VorFault::VorERROR_SEVERITY, problem + "VorPMIContainer.",
          nullptr, link.source.id);
    post(VorInfo::VorERROR, heading, problem, ending, "\n");
}

// `container` is the end of the link that makes way for each member, and for those of the containers in it.
void PMIExport::expand(Link& link, Side& container, const Deferred& deferred) {
    std::deque<End> ways; // that the members borrow
    std::vector<Side> open{container}, members;
    std::set<std::pair<const VorUnitHierarchy*, int>> seen;
    for (std::size_t i = 0; i < open.size(); ++i) {
        const Side next = open[i];
        if (i > 0 && next.type != endContainer) {
            members.push_back(next);
            continue;
        }
        VorUnitHierarchy* node = next.isHere ? &_owner : next.place->unitFrom(_owner);
        if (!seen.emplace(node, next.id).second) continue; // containers may hold each other
        const auto own = next.isHere ? deferred.members.find(next.id) : deferred.members.end();
        if (own != deferred.members.end()) {
            for (const Link& member : own->second) open.push_back(member.destination);
        } else if (const IContainerInfo::Members* held = farMembers(next)) {
            End way = *next.place;
            way.resolveIn(_owner);
            for (const VorPMIAttrAssociation* record : *held) {
                const End& end = ways.emplace_back(seenThrough(way, record->destination));
                open.push_back({idOf(end), end.type(), &end, end.liesIn(_owner)});
            }
        }
    }
    const bool isOfView = link.destination.type == endModelView;
    if (isOfView && std::ranges::any_of(members, isGeometry, &Side::type)) {
        const std::string why = "Invalid VorPMIModelView reference to geometry VorPMIContainer. ";
        fault(VorFault::VorPMI_CONTAINER_FAULT, VorFault::VorWARNING_SEVERITY, why + "Skipping...", nullptr,
              link.source.id);
        post(VorInfo::VorWARN, heading, why, "\n", "Skipping...", "\n");
        return;
    }
    const int id = container.id;
    for (const Side& member : members) {
        container = member;
        if (!write(link))
            refused((problem + "VorPMIContainer").c_str(), nullptr, id, problem + "VorPMIContainer\n");
    }
}

} // namespace quill::pmi
