#include <quill/core/VorEnvironment.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/exchange/PMIExport.h>
#include <quill/tarn/base/JtLib.h>

#include <algorithm>

// A container has no record: it is its associations. Files before 10.2 know none, so that there whatever is
// said of a container is said of each member instead. A section group is a container of its planes; unless
// the environment asks for compression it is broken up in every version.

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

} // namespace

bool usesContainers(const _VorPMIDataManager& manager) {
    const auto namesOne = [](const auto& record) {
        return record->source.type() == endContainer || record->destination.type() == endContainer;
    };
    return !manager.entities(_VorPMIEntityImpl::container).empty() ||
           std::ranges::any_of(manager.associations(), namesOne);
}

bool IContainerInfo::getContainerFlag(VorUnitHierarchy& node, int id, bool& holdsGeometry) {
    const auto [known, isNew] = _nodes.try_emplace(&node);
    auto& containers = known->second;
    if (const _VorPMIDataManager* manager =
            isNew ? _VorUnitHierarchy::cast(&node)->get_VorPMIDataManager() : nullptr)
        for (const auto& record : manager->associations())
            if (record->source.type() == endContainer && record->destination.type() != endModelView)
                containers[record->source.id()] |= isGeometry(record->destination.type());
    const auto found = containers.find(id);
    holdsGeometry = found != containers.end() && found->second;
    return found != containers.end();
}

bool PMIExport::writeAssociations() {
    Deferred ofContainers, brokenUp;
    Deferred& ofSections =
        VorEnvironment::testOption(VorEnvironment::VorPMI_SECTION_GROUP_COMPRESSION_ENABLED, 1) ? ofContainers
                                                                                                : brokenUp;
    buildSectionContainers(ofSections);
    for (const auto& record : _manager.associations())
        if (const Link link = linkOf(*record); !defer(link, ofContainers, ofSections) && !writeOrStop(link))
            return false;
    writeDeferred(ofContainers, versionHasContainers());
    writeDeferred(brokenUp, false);
    return true;
}

void PMIExport::buildSectionContainers(Deferred& into) {
    for (auto& [id, group] : _sectionGroups) {
        if (_manager.findPMI(id, VorEntity::VorPMICONTAINER)) group.containerId = newId();
        for (int plane : group.planeIds)
            into.members[group.containerId].push_back(
                {{group.containerId, endContainer}, {plane, endGeneric}, reasonContains});
    }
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
        for (int plane : group->second.planeIds) ofContainers.links.emplace_back(link).source.id = plane;
    } else {
        source.id = group->second.containerId;
        if (toContainer) source.type = endContainer;
        ofSections.links.push_back(link);
    }
    return true;
}

void PMIExport::writeDeferred(const Deferred& deferred, bool asContainers) {
    for (Link link : deferred.links) {
        const bool isOfGroup = link.source.type != endContainer && link.destination.type != endContainer;
        const bool isOfView = link.destination.type == endModelView && link.reason != reasonContains;
        const Side& container = isOfGroup || isOfView ? link.source : link.destination;
        const auto found = container.isHere ? deferred.members.find(container.id) : deferred.members.end();
        const std::vector<Link>* members = found == deferred.members.end() ? nullptr : &found->second;
        if (!mayWrite(link, container, members, asContainers)) continue;
        if (asContainers) {
            if (isOfGroup) link.source.type = endContainer;
            writeWhole(link, "VorPMIContainer");
        } else if (members) {
            expand(link, *members);
        }
    }
    if (!asContainers) return;
    for (const auto& [id, members] : deferred.members)
        for (const Link& member : members) writeWhole(member, "VorPMIContainer.");
}

bool PMIExport::mayWrite(const Link& link, const Side& container, const std::vector<Link>* members,
                         bool asContainers) {
    constexpr auto warning = VorFault::VorWARNING_SEVERITY;
    bool holdsGeometry = false;
    if (members) {
        holdsGeometry = !asContainers && std::ranges::any_of(*members, [](const Link& m) {
            return isGeometry(m.destination.type);
        });
    } else if (VorUnitHierarchy* node = container.place ? container.place->unitFrom(_owner) : nullptr;
               !node || !_containers.getContainerFlag(*node, container.id, holdsGeometry)) {
        const char* const why = "Invalid reference to VorPMIContainer";
        fault(VorFault::VorPMI_FAULT, warning, why, nullptr, link.source.id);
        post(VorInfo::VorWARN, heading, why, "\n");
    }
    if (asContainers || !holdsGeometry || link.destination.type != endModelView ||
        link.reason == reasonContains)
        return true;
    const std::string why = "Invalid VorPMIModelView reference to geometry VorPMIContainer. ";
    fault(VorFault::VorPMI_CONTAINER_FAULT, warning, why + "Skipping...", nullptr, link.source.id);
    post(VorInfo::VorWARN, heading, why, "\n", "Skipping...", "\n");
    return false;
}

void PMIExport::writeWhole(const Link& link, const char* ending) {
    if (write(link)) return;
    fault(VorFault::VorPMI_CONTAINER_FAULT, VorFault::VorERROR_SEVERITY, problem + "VorPMIContainer.",
          nullptr, link.source.id);
    post(VorInfo::VorERROR, heading, problem, ending, "\n");
}

void PMIExport::expand(const Link& link, const std::vector<Link>& members) {
    const bool isSource = link.destination.type == endModelView ||
                          (link.source.type != endContainer && link.destination.type != endContainer);
    for (const Link& member : members) {
        Link single = link;
        (isSource ? single.source : single.destination) = member.destination;
        if (!write(single))
            refused((problem + "VorPMIContainer").c_str(), nullptr, member.source.id,
                    problem + "VorPMIContainer\n");
    }
}

} // namespace quill::pmi
