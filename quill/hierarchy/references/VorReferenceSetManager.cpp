/*
 * Registers reference sets in groups: one for each context that has sets, and one under the null
 * context that takes in every set, so a query without a context runs through the same code as one
 * with it. createReferenceSet() enters a set in both groups, and destroy() takes it out of both
 * before deleting it. The manager deletes the sets that remain when it goes. Which sets hold an
 * entity isn't registered here but read from the entity's observers.
 */
#include <quill/core/Indexed.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <vector>

using quill::Call;
using quill::core;
using quill::post;

namespace {

_VorReferenceSetManager* manager = nullptr;

} // namespace

// Null when the entity is no subject or nothing was collected, so callers test the result before
// they walk it.
VorEntityPtr<VorEntityList> quill::setsThatHold(VorEntity& member) {
    const _VorSubjectEntity* subject = _VorSubjectEntity::fromEntity(&member);
    auto found = subject ? subject->collectObserverEntities(VorEntity::VorREFERENCESET) : nullptr;
    if (!found) return found;
    // A set observes a member once for each time that it holds it.
    std::vector<VorEntity*> sets(items(*found).begin(), items(*found).end());
    // Sorting puts repeats side by side, which unique() needs, and makes the order independent of
    // the observer list: observers with allocIndex 9, 4, 9 become 4, 9.
    std::ranges::sort(sets, {}, &VorEntity::allocIndex);
    sets.erase(std::unique(sets.begin(), sets.end()), sets.end());
    found->clear();
    for (VorEntity* set : sets) found->append(set);
    return found;
}

// Each set is called once, however often it holds the member. The loop runs over a separate list,
// so sets may stop observing the member meanwhile.
void quill::leaveSets(VorEntity& member) {
    if (const auto sets = setsThatHold(member))
        for (VorEntity* set : items(*sets)) static_cast<_VorReferenceSet*>(set)->letGo(member);
}

// Hands the part at `next` to the sets that hold the part at `old`. Nothing happens unless both
// nodes lead to a part. Sets of other contexts may hold the same part and are passed over.
void quill::joinSetsOf(const VorAssembly& context, VorHierarchy& old, VorHierarchy& next) {
    VorPart *const before = _VorPart::cast(placedAt(&old)), *const now = _VorPart::cast(placedAt(&next));
    const auto sets = before && now ? setsThatHold(*before) : nullptr;
    if (!sets) return;
    for (VorEntity* entity : items(*sets))
        if (auto& set = static_cast<_VorReferenceSet&>(*entity); set.context() == &context)
            set.takeIn(*now, *before);
}

void quill::initReferenceSetManager() { manager = new _VorReferenceSetManager; }
void quill::finiReferenceSetManager() {
    // The pointer is cleared after the delete, so instance() still answers while the sets are
    // being destroyed.
    delete manager;
    manager = nullptr;
}
_VorReferenceSetManager* _VorReferenceSetManager::instance() { return manager; }

VorReferenceSetManager* VorEntityFactory::getReferenceSetManager() {
    Call call(className, "getReferenceSetManager");
    return call.result<VorReferenceSetManager*>(manager);
}

// Deletes through the null group alone, since the other groups list the same sets again. take()
// removes a set from that list before its destructor runs.
_VorReferenceSetManager::~_VorReferenceSetManager() {
    for (Sets& all = _groups[nullptr].sets; !all.empty();) delete all.take(all.size() - 1);
}

// A context without sets gets a shared empty group, so a query adds no entry. The reference ends
// with the group, which destroy() erases along with its last set.
const _VorReferenceSetManager::Group& _VorReferenceSetManager::groupOf(const VorHierarchy* context) const {
    static const Group none;
    const auto found = _groups.find(context);
    return found == _groups.end() ? none : found->second;
}

// Keys are in capitals, so "Bolts" and "BOLTS" share a list. Within one context that list has at
// most one set, because createReferenceSet() refuses a second; under the null context it may have
// one from each assembly.
const _VorReferenceSetManager::Sets& _VorReferenceSetManager::setsNamed(const VorHierarchy* context,
                                                                        const JtString& name) const {
    static const Sets none;
    const auto& byName = groupOf(context).byName;
    const auto found = byName.find(quill::upperCase(name));
    return found == byName.end() ? none : found->second;
}

// The two differ because createReferenceSet() refuses a null context; otherwise a set would be
// entered twice in one group.
std::array<const VorHierarchy*, 2> _VorReferenceSetManager::groupsOf(const _VorReferenceSet& set) {
    return {set.context(), nullptr};
}

void _VorReferenceSetManager::remove(Sets& sets, const _VorReferenceSet& set) {
    quill::removeAt(sets, sets.find(&set), 1);
}

// Takes 1 to 128 units of JtString without a backslash.
bool _VorReferenceSetManager::isGoodName(const JtString& name) {
    return !name.empty() && name.size() <= 128 && name.find(JtString::Unit('\\')) < 0;
}

bool _VorReferenceSetManager::isNameInUse(const VorHierarchy* context, const JtString& name) const {
    return !setsNamed(context, name).empty();
}

_VorReferenceSet* _VorReferenceSetManager::findModelSet(const VorHierarchy* context) const {
    const auto& models = groupOf(context).models;
    return models.empty() ? nullptr : models.begin()->second;
}

// Must run after anything that may change isModel(). Entries are keyed by allocIndex, so marking a
// set twice leaves one entry, and unmarking one that has no entry does nothing.
void _VorReferenceSetManager::noteModelSet(_VorReferenceSet& set) {
    for (const VorHierarchy* context : groupsOf(set))
        if (auto& models = _groups[context].models; set.isModel())
            models[set.allocIndex()] = &set;
        else
            models.erase(set.allocIndex());
}

bool _VorReferenceSetManager::has(const _VorReferenceSet* set) const { return setsOf(nullptr).contains(set); }

// Asks for the exact spelling, unlike isNameInUse(): with a set "Frame" in the context, "FRAME"
// counts as in use but isn't found. A null context finds nothing, as names are unique only within
// one context.
bool _VorReferenceSetManager::findByName(const VorHierarchy* context, const JtString& name,
                                         VorReferenceSet*& set) const {
    set = nullptr;
    if (!context) return false;
    for (_VorReferenceSet* candidate : setsNamed(context, name))
        if (candidate->nameText() == name) set = candidate;
    return set;
}

VorReferenceSet* _VorReferenceSetManager::createReferenceSet(VorAssembly* context, const VorString& name) {
    Call call(this, className, "createReferenceSet");
    if (call) {
        call.in("context", context);
        call.in("name", name);
    }
    const auto refuse = [&](const auto&... why) {
        post(VorInfo::VorWARN, why...);
        return call.result<VorReferenceSet*>(nullptr);
    };
    const char* const heading = "VorReferenceSetManager::createReferenceSet( ).\n";
    if (!VorEnvironment::testOption(VorEnvironment::VorREFSET_MANAGER_ENABLE, 1))
        return refuse("VorReferenceSetManager::createReferenceSet()\n", "Cannot add reference set unless ",
                      "VorEnvironment::VorREFSET_MANAGER_ENABLE = 1\n");
    if (!context) return refuse(heading, "Cannot create a reference set with a NULL context.\n");
    if (!isGoodName(core(name)))
        return refuse(heading,
                      "Cannot create a reference set with name that does not meet expected criteria.\n");
    VorLateLoad::beforeChange(context); // the name may be taken in its file
    if (isNameInUse(context, core(name)))
        return refuse(
            heading,
            "Cannot create a reference set with supplied name as already exists for this context.\n");
    auto* set = new _VorReferenceSet(*context, core(name));
    const JtString capitals = quill::upperCase(set->nameText());
    // Both groups must get the set, since destroy() looks for it in both under the same capitals.
    // The model entries wait for noteModelSet().
    for (const VorHierarchy* each : groupsOf(*set)) {
        Group& group = _groups[each];
        group.sets.push_back(set);
        group.byName[capitals].push_back(set);
    }
    return call.result<VorReferenceSet*>(set);
}

int _VorReferenceSetManager::destroy(VorReferenceSet* pSet) {
    Call call(this, className, "destroy");
    if (call) call.in("pSet", pSet);
    // The null group decides whether the pointer is a known set before anything is read from it;
    // null and sets already destroyed end here.
    const int place = setsOf(nullptr).find(pSet);
    if (place < 0) {
        post(VorInfo::VorWARN, "VorReferenceSetManager::destroy( ).\n",
             pSet ? "Unable to destroy reference set.\n" : "Unable to destroy a NULL reference set.\n");
        return call.status(0);
    }
    _VorReferenceSet* const set = setsOf(nullptr)[std::size_t(place)];
    const JtString capitals = quill::upperCase(set->nameText());
    // Empty name lists and groups are erased too, so no key remains for a context without sets.
    // The group goes last because the steps before still work through its iterator.
    for (const VorHierarchy* each : groupsOf(*set)) {
        const auto group = _groups.find(each);
        const auto alike = group->second.byName.find(capitals);
        remove(alike->second, *set);
        if (alike->second.empty()) group->second.byName.erase(alike);
        group->second.models.erase(set->allocIndex());
        remove(group->second.sets, *set);
        if (group->second.sets.empty()) _groups.erase(group);
    }
    delete set;
    return call.status(1);
}

int _VorReferenceSetManager::numReferenceSets(VorAssembly* context) {
    Call call(this, className, "numReferenceSets");
    if (call) call.in("context", context);
    return call.result(int(setsOf(context).size()));
}

// The index counts within the group of the context, or among all sets for null. With three sets, 0
// to 2 are valid; -1 and 3 give a warning and null.
VorReferenceSet* _VorReferenceSetManager::getReferenceSet(int index, VorAssembly* context) {
    Call call(this, className, "getReferenceSet");
    if (call) {
        call.in("index", index);
        call.in("context", context);
    }
    const Sets& sets = setsOf(context);
    if (index >= 0 && std::size_t(index) < sets.size())
        return call.result<VorReferenceSet*>(sets[std::size_t(index)]);
    post(VorInfo::VorWARN, "VorReferenceSetManager::getReferenceSet( ).\n",
         "Supplied index is out of bounds.\n");
    return call.result<VorReferenceSet*>(nullptr);
}

// A null set is warned of but still searched for, so `index` is written either way: negative, with
// status 0, when the set isn't there.
int _VorReferenceSetManager::findReferenceSet(VorReferenceSet* refSet, int& index, VorAssembly* context) {
    Call call(this, className, "findReferenceSet");
    if (call) {
        call.in("refSet", refSet);
        call.out("index", index);
        call.in("context", context);
    }
    if (!refSet)
        post(VorInfo::VorWARN, "VorReferenceSetManager::findReferenceSet( ).\n",
             "Unable to find a NULL set.\n");
    index = setsOf(context).find(refSet);
    return call.status(index >= 0);
}

// An empty name asks for all sets of the context. Otherwise case is ignored, and a null context
// can yield sets of several assemblies.
int _VorReferenceSetManager::findReferenceSets(const VorString& name, VorEntityList*& locatedSets,
                                               VorAssembly* context) {
    Call call(this, className, "findReferenceSets");
    if (call) {
        call.in("name", name);
        call.out("locatedSets", locatedSets);
        call.in("context", context);
    }
    const char* const heading = "VorReferenceSetManager::findReferenceSets( ).\n";
    locatedSets = nullptr;
    if (!name.isEmpty() && !isGoodName(core(name))) {
        post(VorInfo::VorWARN, heading,
             "Supplied name does not meet expectations for a reference set name.\n");
        return call.status(0);
    }
    locatedSets = quill::handOutList(name.isEmpty() ? setsOf(context) : setsNamed(context, core(name)));
    if (!locatedSets)
        post(VorInfo::VorWARN, heading, "Cannot find reference set(s) for name \"", name, "\".\n");
    return call.status(locatedSets != nullptr);
}

int _VorReferenceSetManager::findModelSets(VorEntityList*& modelSets, VorAssembly* context) {
    Call call(this, className, "findModelSets");
    if (call) {
        call.out("modelSets", modelSets);
        call.in("context", context);
    }
    std::vector<_VorReferenceSet*> models;
    for (const auto& [age, set] : groupOf(context).models) models.push_back(set);
    modelSets = quill::handOutList(models);
    if (!modelSets)
        post(VorInfo::VorWARN, "VorReferenceSetManager::findModelSets( ).\n",
             "Cannot find reference set(s) which are considered the model set.\n");
    return call.status(modelSets != nullptr);
}

// Null is refused silently, an unsupported type with a warning; both leave `locatedSets` null.
int _VorReferenceSetManager::findMember(VorEntity* entity, VorEntityList*& locatedSets) {
    Call call(this, className, "findMember");
    if (call) {
        call.in("entity", entity);
        call.out("locatedSets", locatedSets);
    }
    locatedSets = nullptr;
    if (!entity) return call.status(0);
    const bool fits = entity->isOfType(VorPART) || entity->isOfType(VorWIRE) ||
                      entity->isOfType(VorPMIENTITY) || entity->isOfSubType(VorPMIREFERENCEGEOMETRY);
    if (fits)
        locatedSets = quill::setsThatHold(*entity).handOut();
    else
        post(VorInfo::VorWARN, "VorReferenceSetManager::findMember( ).\n",
             "Supplied entity is not a type supported as a reference set member.\n");
    return call.status(locatedSets != nullptr);
}
