#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/store/PathAtom.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>
#include <unordered_set>
#include <utility>

using namespace quill;
using namespace quill::pmi;
using Manager = _VorPMIDataManager;

namespace {

/// The node and all above it, at every place.
std::vector<VorUnitHierarchy*> withAllAbove(VorUnitHierarchy& node) {
    std::vector<VorUnitHierarchy*> units;
    std::unordered_set<const VorHierarchy*> seen{nullptr};
    for (std::vector<VorHierarchy*> open{&node}; !open.empty();) {
        VorHierarchy* const at = open.back();
        open.pop_back();
        if (!seen.insert(at).second) continue;
        open.push_back(_VorHierarchy::cast(at)->parentNode());
        if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(at)) {
            units.push_back(&unit->unitNode());
            for (const _VorInstance* instance : unit->instances()) open.push_back(&instance->node());
        }
    }
    return units;
}

/// By which the entity that made it goes
bool isOwnEnd(const VorPMIAttrAssociation& record, const End& end) {
    return record.owner && &end == (record.owner->kind() == _VorPMIEntityImpl::modelView ? &record.destination
                                                                                         : &record.source);
}

/// Among its values and those of its sub-entities
template <class Generic, class F> void forEachReference(Generic& entity, const F& call) {
    for (const auto& [key, value] : entity.entries())
        if (mayHoldReference(key->text())) call(entity, key->text(), value);
    for (const auto& sub : entity.subEntities()) forEachReference<Generic>(*genericImpl(sub), call);
}

/// -1 for a text that names no PMI
int idNamedBy(const JtString& reference) {
    int id = -1, type = endGeneric, extra = 0;
    VorString path;
    return !reference.empty() && parseReferenceText(reference, id, type, path, extra) && isPMI(type) ? id
                                                                                                     : -1;
}

} // namespace

Referrers::Referrers(const _VorPMIEntityImpl& entity) : _entity(entity) {
    const Manager* manager = entity.manager();
    if (!manager || entity.isSubEntity() || !manager->isMeantById(entity)) return;
    _before = {entity.ownerNode(), entity.referenceType(), entity.id()};
    if (_VorUnitHierarchy::cast(_before.node)->get_VorPMIDataManager() != manager)
        return; // it is yet to join
    _VorHierarchy::cast(_before.node)->loadWhatNames();
    _units = withAllAbove(*_before.node);
    if (entity.kind() != _VorPMIEntityImpl::modelView) return;
    std::ranges::copy_if(_units, std::back_inserter(_startingWithIt), [&](VorUnitHierarchy* unit) {
        const VorPMIReference* view = _VorUnitHierarchy::cast(unit)->defaultModelView();
        return view && _before.isOf(End(*view), *unit);
    });
}

void Referrers::follow() const {
    if (_units.empty()) return;
    const EntityAddress now{_entity.ownerNode(), _entity.referenceType(), _entity.id()};
    std::vector<VorUnitHierarchy*> units = _units;
    if (!std::ranges::count(units, now.node)) units.push_back(now.node); // it may refer to itself
    for (VorUnitHierarchy* unit : units)
        if (Manager* manager = _VorUnitHierarchy::cast(unit)->get_VorPMIDataManager())
            manager->follow(_before, now);
    for (VorUnitHierarchy* unit : _startingWithIt) {
        End end(now.id, now.type);
        now.putInto(end, *unit);
        VorPMIReference view;
        end.copyTo(view);
        unit->setDefaultModelView(view);
    }
}

bool Manager::isMeantById(const Entity& entity) const {
    for (auto at = _byId.lower_bound({entity.id(), 0}); at != _byId.end() && at->first.first == entity.id();
         ++at)
        if (at->second->referenceType() == entity.referenceType()) return at->second == &entity;
    return false;
}

void Manager::findNaming() {
    if (_naming) return;
    _naming = std::make_unique<std::unordered_map<int, Naming>>();
    for (const auto& record : _associations) noteEnds(*record);
    for (const Entity* entity : entities(Entity::generic)) noteValues(*entity);
}

void Manager::noteEnds(const Association& record) {
    if (!_naming) return;
    for (const End* end : {&record.source, &record.destination})
        if (isPMI(end->type()) && !isOwnEnd(record, *end))
            (*_naming)[end->id()].records.push_back(record.serial);
}

void Manager::noteValue(const Entity& entity, const JtString& key, const JtString& text) {
    if (_naming && mayHoldReference(key))
        if (const int id = idNamedBy(text); id >= 0) (*_naming)[id].entities.push_back(entity.getEntity());
}

void Manager::noteValues(const Entity& entity) {
    if (!_naming || entity.kind() != Entity::generic) return;
    forEachReference(
        static_cast<const _VorPMIGenericImpl&>(entity),
        [&](auto&, const JtString& key, const Atom& value) { noteValue(entity, key, value->text()); });
}

void Manager::follow(const EntityAddress& before, const EntityAddress& now) {
    findNaming();
    const auto found = _naming->find(before.id);
    if (found == _naming->end()) return;
    const Naming naming = std::move(found->second);
    _naming->erase(found);
    for (const std::uint64_t serial : naming.records) {
        const auto at = std::ranges::lower_bound(_associations, serial, {},
                                                 [](const auto& each) { return each->serial; });
        if (at == _associations.end() || (*at)->serial != serial) continue;
        Association& record = **at;
        for (End* end : {&record.source, &record.destination})
            if (!isOwnEnd(record, *end) && before.isOf(*end, _owner)) now.putInto(*end, _owner);
        noteEnds(record);
    }
    std::unordered_set<const VorPMIEntity*> seen;
    for (const VorPMIEntity* handle : naming.entities) {
        Entity* const entity = seen.insert(handle).second ? findHandle(*handle) : nullptr;
        if (!entity) continue;
        forEachReference(static_cast<_VorPMIGenericImpl&>(*entity),
                         [&](auto& holder, const JtString& key, const Atom& value) {
                             if (const Atom text = PathAtom::following(value, _owner, before, now))
                                 holder.putAtoms(key, text); // which notes it
                             else if (idNamedBy(value->text()) == before.id)
                                 noteValue(*entity, key, value->text());
                         });
    }
}
