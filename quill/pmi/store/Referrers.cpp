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

/// Whether a reference to what they share means the entity. One that has gone leaves it to the first.
bool means(const _VorPMIEntityImpl* meant, const _VorPMIEntityImpl& entity,
           const std::vector<const _VorPMIEntityImpl*>& sharing) {
    return std::ranges::count(sharing, meant) ? meant == &entity : sharing.front() == &entity;
}

const _VorPMIEntityImpl* defaultViewOf(VorUnitHierarchy& unit) {
    const Manager* manager = _VorUnitHierarchy::cast(&unit)->get_VorPMIDataManager();
    return manager ? manager->defaultView : nullptr;
}

std::vector<VorUnitHierarchy*> startingWith(const EntityAddress& address, const _VorPMIEntityImpl& view,
                                            const std::vector<const _VorPMIEntityImpl*>& sharing,
                                            const std::vector<VorUnitHierarchy*>& units) {
    std::vector<VorUnitHierarchy*> found;
    if (view.kind() != _VorPMIEntityImpl::modelView) return found;
    std::ranges::copy_if(units, std::back_inserter(found), [&](VorUnitHierarchy* unit) {
        const VorPMIReference* first = _VorUnitHierarchy::cast(unit)->defaultModelView();
        return first && address.isOf(End(*first), *unit) && means(defaultViewOf(*unit), view, sharing);
    });
    return found;
}

} // namespace

Referrers::Referrers(const _VorPMIEntityImpl& entity) : _entity(entity) {
    const Manager* manager = entity.manager();
    if (!manager || entity.isSubEntity()) return;
    VorUnitHierarchy* const node = entity.ownerNode();
    if (_VorUnitHierarchy::cast(node)->get_VorPMIDataManager() != manager) return; // it is yet to join
    _before = {node, entity.referenceType(), entity.id()};
    if (!entity.isIdTold()) return;
    _sharing = manager->entitiesAt(_before.id, _before.type);
    _VorHierarchy::cast(node)->loadWhatNames();
    _units = withAllAbove(*node);
    _startingWithIt = startingWith(_before, entity, _sharing, _units);
}

void Referrers::follow() const {
    if (!_before.node) return;
    const EntityAddress now{_entity.ownerNode(), _entity.referenceType(), _entity.id()};
    std::vector<const _VorPMIEntityImpl*> others = _entity.manager()->entitiesAt(now.id, now.type);
    std::erase(others, &_entity);
    if (_units.empty() && others.empty()) return;
    std::vector<VorUnitHierarchy*> units = _units.empty() ? withAllAbove(*now.node) : _units;
    if (!std::ranges::count(units, now.node)) units.push_back(now.node); // it may refer to itself
    const _VorPMIEntityImpl* const meant = others.empty() ? nullptr : &_entity;
    // What led to the other one must not take this one for it.
    if (meant)
        for (VorUnitHierarchy* unit : startingWith(now, *others.front(), others, units))
            _VorUnitHierarchy::cast(unit)->ensurePMIDataManager().defaultView = others.front();
    for (VorUnitHierarchy* unit : units)
        if (Manager* manager = _VorUnitHierarchy::cast(unit)->get_VorPMIDataManager()) {
            if (meant) manager->follow(now, now, *others.front(), others, others.front());
            if (!_sharing.empty()) manager->follow(_before, now, _entity, _sharing, meant);
        }
    for (VorUnitHierarchy* unit : _startingWithIt) {
        End end(now.id, now.type);
        now.putInto(end, *unit);
        VorPMIReference view;
        end.copyTo(view);
        unit->setDefaultModelView(view);
        if (meant || defaultViewOf(*unit))
            _VorUnitHierarchy::cast(unit)->ensurePMIDataManager().defaultView = meant;
    }
}

std::vector<const Manager::Entity*> Manager::entitiesAt(int id, int referenceType) const {
    std::vector<const Entity*> found;
    for (auto at = _byId.lower_bound({id, 0}); at != _byId.end() && at->first.first == id; ++at)
        if (at->second->referenceType() == referenceType) found.push_back(at->second);
    return found;
}

void Manager::findNaming() {
    if (_naming) return;
    _naming = std::make_unique<std::unordered_map<int, Naming>>();
    for (const auto& record : _associations) noteEnds(*record);
    for (const Entity* entity : entities(Entity::generic)) noteValues(*entity);
}

void Manager::noteEnd(const Association& record, const End& end) {
    if (isPMI(end.type()) && !isOwnEnd(record, end)) (*_naming)[end.id()].records.push_back(record.serial);
}

void Manager::noteEnds(const Association& record) {
    if (!_naming) return;
    noteEnd(record, record.source);
    noteEnd(record, record.destination);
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

void Manager::follow(const EntityAddress& before, const EntityAddress& now, const Entity& entity,
                     const std::vector<const Entity*>& sharing, const Entity* meant) {
    findNaming();
    const auto found = _naming->find(before.id);
    if (found == _naming->end()) return;
    Naming naming = std::move(found->second);
    _naming->erase(found);
    std::ranges::sort(naming.records);
    naming.records.erase(std::ranges::unique(naming.records).begin(), naming.records.end());
    for (const std::uint64_t serial : naming.records) {
        const auto at = std::ranges::lower_bound(_associations, serial, {},
                                                 [](const auto& each) { return each->serial; });
        if (at == _associations.end() || (*at)->serial != serial) continue;
        Association& record = **at;
        for (End* end : {&record.source, &record.destination}) {
            if (end->id() != before.id || isOwnEnd(record, *end)) continue;
            if (before.isOf(*end, _owner) && means(end->meant, entity, sharing)) {
                now.putInto(*end, _owner);
                end->meant = meant;
            }
            noteEnd(record, *end);
        }
    }
    std::unordered_set<const VorPMIEntity*> seen;
    for (const VorPMIEntity* handle : naming.entities) {
        Entity* const referring = seen.insert(handle).second ? findHandle(*handle) : nullptr;
        if (!referring) continue;
        forEachReference(static_cast<_VorPMIGenericImpl&>(*referring), [&](auto& holder, const JtString& key,
                                                                           const Atom& value) {
            if (idNamedBy(value->text()) != before.id) return;
            const auto noted = _meant.find(value.get());
            const Atom text = means(noted == _meant.end() ? nullptr : noted->second.entity, entity, sharing)
                                  ? PathAtom::following(value, _owner, before, now)
                                  : nullptr;
            if (!text) return noteValue(*referring, key, value->text());
            if (noted != _meant.end()) _meant.erase(noted);
            if (meant) _meant[text.get()] = {text, meant};
            holder.putAtoms(key, text); // which notes it
        });
    }
}
