/*
 * Records which parts are to share their XT data, in groups that the manager owns for the length
 * of an XT session. Membership is kept in three places that must agree: the group's parts, the
 * flag on the part and the manager's groupOf map. admit() and release() change all three together,
 * and the public add, remove and clear calls, the import and the destructors go through them. A
 * part is in one group at most, and its bodies must lie in the partition of the group when it is
 * added.
 */
#include <quill/xt/sharing/Sharing.h>

#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/base/Vectors.h>
#include <quill/xt/VorXTEntityFactory.h>
#include <quill/xt/session/XTCall.h>

#include <algorithm>

using namespace quill;

namespace {

// Set from start() to stop(). The groups use it without asking, which holds because it owns them.
_VorXTSharingManager* manager = nullptr;

constexpr char addHeading[] = "VorXTSharingGroup::add()\n";
constexpr char outOfRange[] = "Index is out of range\n";
constexpr char inNoGroup[] = "This Part does not belong to any XT share group\n";

/// How many to take from `startAt` on; below 0 for a range that is refused. One that is counted must end
/// before the last item.
int sizeOfRange(int startAt, int count, std::size_t items) {
    // With 5 items and startAt 2, a negative count gives 3, a count of 2 gives 2, and a count of 3
    // is refused since 3 < 3 is false. startAt equal to the size passes with a negative count and
    // gives 0, so clear() succeeds on an empty group.
    const int size = int(items);
    if (startAt < 0 || startAt > size) return -1;
    return count < 0 ? size - startAt : count < size - startAt ? count : -1;
}

} // namespace

bool quill::shareOnePartition(std::span<_VorPart* const> parts) {
    // 0 until the first body is seen. Parts without bodies have no say, so an empty span gives
    // true. A body whose partition the kernel can't tell counts as a mismatch.
    int common = 0;
    for (const _VorPart* part : parts)
        for (const int body : part->xtBodyTags()) {
            int partition = 0;
            if (MB_ENTITY_ask_partition(body, partition) || (common && partition != common)) return false;
            common = partition;
        }
    return true;
}

void quill::leaveXTSharingGroup(VorPart& part) {
    if (!manager || !manager->groupOf.contains(&part)) return;
    _VorXTSharingGroup* group = manager->groupOf.at(&part);
    group->release(std::size_t(group->parts.find(static_cast<_VorPart*>(&part))), 1);
    // The group goes with its last part here, whereas remove() and clear() leave it empty but
    // alive.
    if (group->parts.empty()) manager->deleteGroup(group);
}

bool _VorXTSharingGroup::admit(VorPart* given) {
    _VorPart* part = _VorPart::cast(given);
    if (!part) return fail(VorInfo::VorERROR, addHeading, "NULL input Part\n");
    if (part->inXTSharingGroup())
        return fail(VorInfo::VorWARN, addHeading, "Part has already been added to a group\n");
    // The members agree with each other, so one of them speaks for all. A part without bodies agrees anyway.
    const auto speaker =
        part->xtBodyTags().empty() ? parts.end() : std::ranges::find_if(parts, [](const _VorPart* member) {
            return !member->xtBodyTags().empty();
        });
    // Without a speaker the part is paired with itself, which still checks that its own bodies lie
    // in one partition.
    _VorPart* const both[] = {part, speaker == parts.end() ? part : *speaker};
    if (!shareOnePartition(both))
        return fail(VorInfo::VorWARN, addHeading, "Inconsistent XT partitions detected.\n");
    parts.push_back(part);
    part->setInXTSharingGroup(true);
    manager->groupOf[part] = this;
    return true;
}

void _VorXTSharingGroup::release(std::size_t first, std::size_t count) {
    while (count-- > 0) {
        // Later members move up, so the same position is taken again: release(1, 2) on A, B, C, D
        // takes B, then C.
        _VorPart* const part = parts.take(first);
        part->setInXTSharingGroup(false);
        manager->groupOf.erase(part);
    }
}

int VorXTSharingGroup::num() const { return XTCall(*this, "num").result(int(impl(*this).parts.size())); }

int VorXTSharingGroup::get(VorEntityList*& parts) const {
    XTCall call(*this, "get", answered("parts", parts));
    const auto& members = impl(*this).parts;
    // A list that the caller brings is emptied and reused. An empty group makes no new one: parts
    // stays null, the loop has nothing to do and the status is 0.
    if (parts)
        parts->clear();
    else if (!members.empty())
        parts = new _VorEntityList;
    for (VorPart* member : members) parts->append(member);
    return call.status(!members.empty());
}

int VorXTSharingGroup::get(int index, VorPart*& part) const {
    XTCall call(*this, "get", given("index", index), answered("part", part));
    part = index >= 0 && index < num() ? impl(*this).parts[std::size_t(index)] : nullptr;
    return call.status(part || fail(VorInfo::VorERROR, "VorXTSharingGroup::get()\n", outOfRange));
}

int VorXTSharingGroup::find(VorPart* part, int& index, int startAt) const {
    constexpr char heading[] = "VorXTSharingGroup::find()\n";
    XTCall call(*this, "find", given("part", part), answered("index", index), given("startAt", startAt));
    index = -1;
    if (startAt < 0 || startAt >= num())
        return call.status(fail(VorInfo::VorWARN, heading, "StartAt is out of bounds\n"));
    // The map holds only parts that admit() has cast, which the cast below relies on. A part of
    // another group passes this check and ends with -1 and status 0, but no message.
    if (!manager->groupOf.contains(part)) return call.status(fail(VorInfo::VorWARN, heading, inNoGroup));
    index = impl(*this).parts.find(static_cast<_VorPart*>(part), startAt);
    return call.status(index >= 0);
}

int VorXTSharingGroup::add(VorPart* part) {
    XTCall call(*this, "add", given("part", part));
    // Only a warning: admit() takes a part without bodies, as it can't disagree on the partition.
    if (int bodies = 0; part && !manager->groupOf.contains(part) && part->numXtBodies(bodies) && bodies < 1)
        post(VorInfo::VorWARN, addHeading, "Part contains no XT data.\n");
    return call.status(impl(*this).admit(part));
}

int VorXTSharingGroup::add(VorEntityList* Parts) {
    XTCall call(*this, "add", given("Parts", Parts));
    if (!Parts) return call.status(fail(VorInfo::VorWARN, addHeading, "Part List is NULL.\n"));
    // The whole list is looked at before the first part is added, so a wrong entity leaves the
    // group as it was.
    if (!std::ranges::all_of(items(*Parts),
                             [](const VorEntity* entity) { return entity && entity->isOfType(VorPART); }))
        return call.status(fail(VorInfo::VorWARN, "VorXTSharingGroup::add( )\n",
                                "VorEntityList contains entities which are not VorParts\n",
                                "The list will not be added to the shareGroup.\n"));
    // Stops at the first refusal. If index 2 of 4 is refused, parts 0 and 1 stay in the group, 3
    // is not tried and the status is 0.
    for (int index = 0; index < Parts->length(); ++index)
        if (!add(static_cast<VorPart*>((*Parts)[index])))
            return call.status(fail(VorInfo::VorWARN, addHeading, "Skipping VorPart at index: ", index, ".\n",
                                    "This part will not be shared.\n"));
    return call.status(1);
}

int VorXTSharingGroup::remove(VorPart* part) {
    XTCall call(*this, "remove", given("part", part));
    const int place = impl(*this).parts.find(static_cast<_VorPart*>(part));
    if (place < 0)
        return call.status(fail(VorInfo::VorWARN, "VorXTSharingGroup::remove()\n",
                                "Failed to find Part in XT share group\n"));
    impl(*this).release(std::size_t(place), 1);
    return call.status(1);
}

int VorXTSharingGroup::remove(int startAt, int count) {
    XTCall call(*this, "remove", given("startAt", startAt), given("count", count));
    const int size = sizeOfRange(startAt, count, impl(*this).parts.size());
    if (size < 0) return call.status(fail(VorInfo::VorWARN, "VorXTSharingGroup::remove()\n", outOfRange));
    impl(*this).release(std::size_t(startAt), std::size_t(size));
    return call.status(1);
}

int VorXTSharingGroup::clear() {
    XTCall call(*this, "clear");
    return call.status(remove(0, -1));
}

VorXTSharingManager* VorXTEntityFactory::getXTSharingManager() {
    Call call(className, "getXTSharingManager");
    if (!manager)
        post(VorInfo::VorWARN, "VorXTEntityFactory::getXTSharingManager( )", lineEnd,
             "XT support is disabled. VorXTSharingManager is not available.", lineEnd);
    return call.result<VorXTSharingManager*>(manager);
}

_VorXTSharingManager* _VorXTSharingManager::instance() { return manager; }
void _VorXTSharingManager::start() { manager = new _VorXTSharingManager; }

// The manager's destructor empties groups explicitly, because groupOf is declared after it and
// would be destroyed first, while release() still erases from it.
void _VorXTSharingManager::stop() {
    delete manager; // its groups still reach it while they die
    manager = nullptr;
}

int _VorXTSharingManager::assignToGroup(VorPart* part, const Jt::RefCounted* key) {
    if (!part || !key)
        return fail(VorInfo::VorERROR, "VorXTSharingManager::assignToGroup()", lineEnd,
                    "Part is not a VorPart or is NULL", lineEnd);
    // Makes an entry on the first sight of a key, with a null group that the next line fills. Keys
    // K, K, L give two groups.
    Imported& imported = _imported[key];
    if (!imported.group) imported = {Jt::SharedPtr<const Jt::RefCounted>(key), &impl(*createGroup())};
    // A refused part stays outside the group after a message; the answer is 1 all the same.
    imported.group->admit(part);
    return 1;
}

void _VorXTSharingManager::clearImportSharing(bool* hadEntries) {
    // Asked before the clear. The groups stay; only the keys are let go, so a later part with an
    // old key starts a new group.
    if (hadEntries) *hadEntries = !_imported.empty();
    _imported.clear();
}

void _VorXTSharingManager::erase(std::size_t first, std::size_t count) {
    while (count-- > 0) {
        const auto gone = groups.take(first);
        // An entry left behind would lead a later part with the same key to a dead group. The
        // group itself dies at the end of the turn and takes its members out of groupOf.
        std::erase_if(_imported, [&](const auto& entry) { return entry.second.group == gone.get(); });
    }
}

VorXTSharingGroup* VorXTSharingManager::createGroup() {
    XTCall call(*this, "createGroup");
    return call.result<VorXTSharingGroup*>(
        manager->groups.push_back(std::make_unique<_VorXTSharingGroup>()).get());
}

int VorXTSharingManager::numGroups() const {
    return XTCall(*this, "numGroups").result(int(manager->groups.size()));
}

VorXTSharingGroup* VorXTSharingManager::getGroup(int index) const {
    XTCall call(*this, "getGroup", given("index", index));
    if (index >= 0 && index < numGroups())
        return call.result<VorXTSharingGroup*>(manager->groups[std::size_t(index)].get());
    post(VorInfo::VorERROR, "VorXTSharingManager::getGroup()\n",
         numGroups() ? outOfRange : "No share Groups have been specified\n");
    return call.result<VorXTSharingGroup*>(nullptr);
}

int VorXTSharingManager::findGroup(VorPart* Part, VorXTSharingGroup*& Group) const {
    XTCall call(*this, "findGroup", given("Part", Part), answered("Group", Group));
    Group = manager->groupOf.contains(Part) ? manager->groupOf.at(Part) : nullptr;
    return call.status(Group || fail(VorInfo::VorWARN, "VorXTSharingManager::findGroup()\n",
                                     Part ? inNoGroup : "NULL input Part.\n"));
}

int VorXTSharingManager::deleteGroup(VorXTSharingGroup* group) {
    XTCall call(*this, "deleteGroup", given("group", group));
    const int place = manager->groups.find(group);
    if (place < 0)
        return call.status(
            fail(VorInfo::VorERROR, "VorXTSharingManager::deleteGroup()\n", "Group cannot be found\n"));
    manager->erase(std::size_t(place), 1);
    return call.status(1);
}

int VorXTSharingManager::deleteGroup(int startAt, int count) {
    XTCall call(*this, "deleteGroup", given("startAt", startAt), given("count", count));
    // The range rule is that of remove(): deleteGroup(0, -1) deletes them all.
    const int size = sizeOfRange(startAt, count, manager->groups.size());
    if (size < 0)
        return call.status(fail(VorInfo::VorERROR, "VorXTSharingManager::deleteGroup()\n", outOfRange));
    manager->erase(std::size_t(startAt), std::size_t(size));
    return call.status(1);
}
