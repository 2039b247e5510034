#include <quill/core/FromEnds.h>
#include <quill/core/Indexed.h>
#include <quill/core/LateLoad.h>
#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <iterator>
#include <vector>

using quill::Call;
using quill::core;
using quill::post;

namespace {

_VorReferenceSetManager* manager = nullptr;

// A new list of those that pass, or null when none does.
template <class Sets, class F> VorEntityList* select(const Sets& sets, F&& passes) {
    VorEntityPtr<VorEntityList> list;
    for (_VorReferenceSet* set : sets) {
        if (!passes(*set)) continue;
        if (!list) list = new _VorEntityList;
        list->append(set);
    }
    return list.handOut();
}

JtString inCapitals(const JtString& text) {
    JtString out;
    for (const JtString::Unit unit : text) out.append(quill::upperCaseUnit(unit));
    return out;
}

} // namespace

VorEntityPtr<VorEntityList> quill::setsThatHold(VorEntity& member) {
    const _VorSubjectEntity* subject = _VorSubjectEntity::fromEntity(&member);
    auto found = subject ? subject->collectObserverEntities(VorEntity::VorREFERENCESET) : nullptr;
    if (!found) return found;
    // A set observes a member once for each time that it holds it.
    std::vector<VorEntity*> sets(items(*found).begin(), items(*found).end());
    std::ranges::sort(sets, {}, &VorEntity::allocIndex);
    sets.erase(std::unique(sets.begin(), sets.end()), sets.end());
    found->clear();
    for (VorEntity* set : sets) found->append(set);
    return found;
}

void quill::initReferenceSetManager() { manager = new _VorReferenceSetManager; }
void quill::finiReferenceSetManager() {
    delete manager;
    manager = nullptr;
}
_VorReferenceSetManager* _VorReferenceSetManager::instance() { return manager; }

VorReferenceSetManager* VorEntityFactory::getReferenceSetManager() {
    Call call(className, "getReferenceSetManager");
    return call.result<VorReferenceSetManager*>(manager);
}

_VorReferenceSetManager::~_VorReferenceSetManager() {
    for (; !_sets.empty(); _sets.pop_back()) delete _sets.back();
}

const _VorReferenceSetManager::Sets& _VorReferenceSetManager::setsOf(const VorHierarchy* context) const {
    static const Sets none;
    if (!context) return _sets;
    const auto found = _byContext.find(context);
    return found == _byContext.end() ? none : found->second.sets;
}

_VorReferenceSetManager::Sets _VorReferenceSetManager::setsNamed(const VorHierarchy* context,
                                                                 const JtString& name) const {
    Sets named;
    if (!context) {
        std::ranges::copy_if(_sets, std::back_inserter(named), [&](const _VorReferenceSet* set) {
            return quill::equalIgnoringCase(set->nameText(), name);
        });
    } else if (const auto own = _byContext.find(context); own != _byContext.end()) {
        const auto found = own->second.byName.find(inCapitals(name));
        if (found != own->second.byName.end()) named.push_back(found->second);
    }
    return named;
}

bool _VorReferenceSetManager::isGoodName(const JtString& name) {
    return !name.empty() && name.size() <= 128 && name.find(JtString::Unit('\\')) < 0;
}

bool _VorReferenceSetManager::isNameInUse(const VorHierarchy* context, const JtString& name) const {
    return !setsNamed(context, name).empty();
}

_VorReferenceSet* _VorReferenceSetManager::findModelSet(const VorHierarchy* context) const {
    const Sets& sets = setsOf(context);
    const auto found =
        std::find_if(sets.begin(), sets.end(), [](const _VorReferenceSet* set) { return set->isModel(); });
    return found == sets.end() ? nullptr : *found;
}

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
    _sets.push_back(set);
    OfContext& own = _byContext[context];
    own.sets.push_back(set);
    own.byName.emplace(inCapitals(set->nameText()), set);
    return call.result<VorReferenceSet*>(set);
}

int _VorReferenceSetManager::destroy(VorReferenceSet* pSet) {
    Call call(this, className, "destroy");
    if (call) call.in("pSet", pSet);
    const auto found = std::find(_sets.begin(), _sets.end(), pSet);
    if (found == _sets.end()) {
        post(VorInfo::VorWARN, "VorReferenceSetManager::destroy( ).\n",
             pSet ? "Unable to destroy reference set.\n" : "Unable to destroy a NULL reference set.\n");
        return call.status(0);
    }
    _VorReferenceSet* set = *found;
    _sets.erase(found);
    const auto ofContext = _byContext.find(set->context());
    quill::removeAt(ofContext->second.sets, quill::anyIndexOf(ofContext->second.sets, set), 1);
    ofContext->second.byName.erase(inCapitals(set->nameText()));
    if (ofContext->second.sets.empty()) _byContext.erase(ofContext);
    delete set;
    return call.status(1);
}

int _VorReferenceSetManager::numReferenceSets(VorAssembly* context) {
    Call call(this, className, "numReferenceSets");
    if (call) call.in("context", context);
    return call.result(int(setsOf(context).size()));
}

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
    const Sets& sets = setsOf(context);
    const auto found = std::find(sets.begin(), sets.end(), refSet);
    index = found == sets.end() ? -1 : int(found - sets.begin());
    return call.status(index >= 0);
}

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
    locatedSets = select(name.isEmpty() ? setsOf(context) : setsNamed(context, core(name)),
                         [](const _VorReferenceSet&) { return true; });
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
    modelSets = select(setsOf(context), [](const _VorReferenceSet& set) { return set.isModel(); });
    if (!modelSets)
        post(VorInfo::VorWARN, "VorReferenceSetManager::findModelSets( ).\n",
             "Cannot find reference set(s) which are considered the model set.\n");
    return call.status(modelSets != nullptr);
}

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
