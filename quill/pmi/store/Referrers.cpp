/*
 * Keeps references right when a PMI entity or a feature gets another id, or an entity is deleted.
 * A Referrers is made while the entity still has its old address and remembers which units and
 * default views lead there; follow() after the change, or lose() at the deletion, turns this into
 * a Redirection that each unit's manager applies. For that a manager keeps an index, made when
 * first asked for, from the node and address named to the association ends and property values
 * that name them. The note functions keep it up, and leadOn completes paths once more nodes have
 * come.
 */
#include <quill/core/Indexed.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/SoughtNodes.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/pmi/store/PathAtom.h>
#include <quill/pmi/store/ReferringNodes.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>
#include <optional>
#include <unordered_set>
#include <utility>

using namespace quill;
using namespace quill::pmi;
using Manager = _VorPMIDataManager;

namespace {

/// By which the entity that made it goes
bool isOwnEnd(const VorPMIAttrAssociation& record, const End& end) {
    // Compares addresses, so end must be the record's own source or destination and not a copy. A
    // record made by a model view goes by its destination, one made by another entity by its
    // source.
    return record.owner && &end == (record.owner->kind() == _VorPMIEntityImpl::modelView ? &record.destination
                                                                                         : &record.source);
}

/// The same for one that the host gave to the node: a file that is read again hands it to that entity. Where
/// the other end is a face or the like, nothing would be left that it could say.
bool endsWithIt(const VorPMIAttrAssociation& record, const End& end, const VorUnitHierarchy& node) {
    if (record.owner || !end.liesIn(node)) return false;
    const End& other = &end == &record.source ? record.destination : record.source;
    return !isPMI(other.type()) ||
           &end == (isMemberOfView(record.destination, record.reason, node) ? &record.destination
                                                                            : &record.source);
}

/// Whether its last node was destroyed, and that one or what it stood in was deleted before. No other node
/// can be meant from then on, as none has taken its place.
bool isLostForGood(const _VorReference& path) {
    const auto isLost = [&](int i) { return path.link(i).isDead(); };
    const int last = path.numLinks() - 1;
    // A path without links is not lost, since it stands for the owner's own node. Heirs keep a
    // path alive as well.
    if (last < 0 || !isLost(last) || !path.heirs().empty()) return false;
    for (int i = last; i >= 0; --i)
        if (isLost(i) && path.link(i).diedAlone()) return true;
    return false;
}

/// Whether the value of the owner's PMI leads to that node, or may yet do.
bool mayLeadTo(const VorUnitHierarchy& node, const PMIPropAtom& value, const VorUnitHierarchy& owner) {
    const PathAtom* const reference = PathAtom::cast(&value);
    // A plain value, or one with an empty path, means something in its own node.
    if (!reference || reference->nodes().numLinks() == 0) return &node == &owner;
    const VorHierarchy* const end = endOf(reference->nodes());
    // An unresolved end, or heirs, give a yes that may prove wrong; Manager::follow lets
    // PathAtom::following decide.
    return !end || end == &node || !reference->nodes().heirs().empty();
}

/// Whether what such an end leads to may get another id.
bool mayGetNewId(int type) { return isPMI(type) || type == endFeature; }

/// None for a value that names no such thing
std::optional<int> idNamedBy(const PMIPropAtom& value) {
    const PathAtom* const path = PathAtom::cast(&value);
    if (path && path->untoldId()) return path->untoldId();
    const JtString& reference = value.text();
    // parseReferenceText leaves alone what it can't read, so -1 shows that no id was found. A text
    // of one number, such as 7, keeps the type endGeneric.
    int id = -1, type = endGeneric, extra = 0;
    VorString way;
    // A text that spells a path whose nodes aren't known names nothing here, as the id alone
    // doesn't tell in which node it is meant.
    const bool isNamed = !reference.empty() && parseReferenceText(reference, id, type, way, extra) &&
                         mayGetNewId(type) &&
                         (path ? id != -1 || path->meansOne() : id != -1 && way.isEmpty());
    return isNamed ? std::optional(id) : std::nullopt;
}

bool endsTooEarly(const _VorReference& path) {
    VorHierarchy* last = nullptr;
    // No links means the owner itself, which is no unfinished path.
    return path.numLinks() && !path.getLastLinkNode(last);
}

bool isOpen(const PMIPropAtom& value) {
    return PathAtom::mayGoOn(&value) && value.text().contains(ngidStart);
}

/// That of a value which knows no node of it
_VorReference pathIn(const PMIPropAtom& value) {
    int id = 0, type = 0, extra = 0;
    VorString text;
    _VorReference path;
    parseReferenceText(value.text(), id, type, text, extra);
    path.setPath(core(text), false);
    return path;
}

bool hasPaths(const _VorPMIGenericImpl& entity) {
    return entity.hasPaths() || std::ranges::any_of(entity.subEntities(), [](const auto& sub) {
               return hasPaths(*genericImpl(sub));
           });
}

Meant meantByView(VorUnitHierarchy& unit) {
    const Manager* manager = _VorUnitHierarchy::cast(&unit)->get_VorPMIDataManager();
    return manager ? manager->defaultView : theFirst;
}

void setMeantByView(VorUnitHierarchy& unit, Meant meant) {
    // Makes no manager just to store theFirst, which a unit without one answers anyway.
    if (meant != meantByView(unit))
        _VorUnitHierarchy::cast(&unit)->ensurePMIDataManager().defaultView = meant;
}

/// Of the units, those whose default view leads there
DefaultViews startingWith(const Redirection& way, const std::vector<VorUnitHierarchy*>& units) {
    // Collects the ends as copies, because startWith changes them later on. For a type other than
    // a model view the loop has no units to go through.
    DefaultViews found;
    for (VorUnitHierarchy* unit : way.before.type == endModelView ? units : std::vector<VorUnitHierarchy*>())
        if (const VorPMIReference* first = _VorUnitHierarchy::cast(unit)->defaultModelView();
            first && way.before.isOf(End(*first), *unit) && way.takes(meantByView(*unit)))
            found.emplace_back(unit, *first);
    return found;
}

void startWith(const Redirection& way, const DefaultViews& views) {
    // unit and end are copies, so the list itself stays as it was. What is meant is set last:
    // noteDefaultView puts it back to theFirst, and a call of it after that would lose way.meant.
    for (auto [unit, end] : views) {
        way.now.putInto(end, *unit);
        VorPMIReference view;
        end.copyTo(view);
        unit->setDefaultModelView(view);
        setMeantByView(*unit, way.meant);
    }
}

/// Answers whether anything does.
bool redirect(const Redirection& way, const std::vector<VorUnitHierarchy*>& units) {
    bool isNamed = false;
    // Each manager gets its turn, even after one has answered yes, as |= doesn't end the loop.
    for (VorUnitHierarchy* unit : units)
        if (Manager* manager = _VorUnitHierarchy::cast(unit)->get_VorPMIDataManager())
            isNamed |= manager->follow(way);
    return isNamed;
}

} // namespace

// Several entities of a node can share an id and a type. A reference then means either theFirst,
// which is the one with the lowest serial, or a certain serial, so both the serial and whether
// this entity is the first are kept. Where the constructor leaves early, _units stays empty and
// lose() does nothing.
Referrers::Referrers(const _VorPMIEntityImpl& entity) : _entity(entity) {
    const Manager* manager = entity.manager();
    if (!manager || entity.isSubEntity()) return;
    VorUnitHierarchy* const node = entity.ownerNode();
    if (_VorUnitHierarchy::cast(node)->get_VorPMIDataManager() != manager) return; // it is yet to join
    _before = {node, entity.referenceType(), entity.id()};
    if (!entity.isIdTold()) return;
    _meant = entity.serial();
    _isFirst = manager->firstAt(_before.id, _before.type) == &entity;
    // Loading comes before the search for referring nodes, so that nodes it brings in can be among
    // them.
    _VorHierarchy::cast(node)->loadWhatNames();
    _units = nodesReferringTo(*node);
    _startingWithIt = startingWith({_before, _before, _meant, _isFirst, theFirst}, _units);
}

// To be called once the entity has its new id. References to a deleted entity with that address
// are moved away first, then those to a namesake that was the first so far are pinned to it, and
// last this entity's own references are brought here.
void Referrers::follow() const {
    Manager* const manager = _entity.manager();
    if (!manager || _entity.isSubEntity()) return;
    VorUnitHierarchy* const node = _entity.ownerNode();
    if (_VorUnitHierarchy::cast(node)->get_VorPMIDataManager() != manager) return;
    const EntityAddress now{node, _entity.referenceType(), _entity.id()};
    // What led to others by its new address must not take this one for them.
    if (manager->deletedButNamed.erase({now.id, now.type})) {
        // Say 7 was deleted while still named, this entity now gets 7, and the next id is 12:
        // references marked aDeletedOne go to 12 and no longer lead here.
        const Redirection toNothing{
            now, {node, now.type, manager->nextPMIId()}, aDeletedOne, false, theFirst};
        const std::vector<VorUnitHierarchy*> units = nodesReferringTo(*node);
        startWith(toNothing, startingWith(toNothing, units));
        redirect(toNothing, units);
    }
    const _VorPMIEntityImpl* const other = manager->firstAt(now.id, now.type, &_entity);
    if (other && _entity.serial() < other->serial()) { // this one is the first from now on
        const Meant first = other->serial();
        // With serial 4 here and 9 for the other, theFirst at this address meant 9 until now and
        // would mean 4 from here on. The references are therefore pinned to serial 9, while their
        // id and type stay.
        const Redirection toFirst{now, now, first, true, first};
        const std::vector<VorUnitHierarchy*> units = nodesReferringTo(*node);
        const DefaultViews starting = startingWith(toFirst, units);
        // The address stays the same, so it is enough to set what is meant, and startWith isn't
        // needed.
        for (const auto& [unit, view] : starting) setMeantByView(*unit, first);
        if (redirect(toFirst, units) || !starting.empty()) manager->meantNamesakes.insert(first);
    }
    // Where the address alone tells the entity apart, references mean theFirst. With a namesake,
    // or with the id -1, they have to carry its serial.
    const bool isNamedAlone = !other && now.id != -1; // by its address
    const Redirection toHere{_before, now, _meant, _isFirst, isNamedAlone ? theFirst : _entity.serial()};
    // redirect stands to the left of the ||, as it would be skipped on the right whenever a
    // default view leads here.
    const bool isNamed = redirect(toHere, _units) || !_startingWithIt.empty();
    if (isNamed && !isNamedAlone) manager->meantNamesakes.insert(_entity.serial());
    startWith(toHere, _startingWithIt);
}

// Uses only what the constructor has copied, not the entity. firstAt leaves nobody out here, so an
// entity that is still listed would pass for its own namesake, and the references would get a new
// id.
void Referrers::lose() const {
    if (_units.empty()) return;
    Manager& manager = _VorUnitHierarchy::cast(_before.node)->ensurePMIDataManager();
    EntityAddress nothing = _before;
    if (manager.firstAt(nothing.id, nothing.type)) nothing.id = manager.nextPMIId(); // or it led to that one
    // Without a namesake the references keep the old id and are only marked aDeletedOne.
    // deletedButNamed remembers that address, and follow() moves them off once an entity takes it.
    const Redirection toNothing{_before, nothing, _meant, _isFirst, aDeletedOne};
    startWith(toNothing, _startingWithIt);
    if (redirect(toNothing, _units) || !_startingWithIt.empty())
        manager.deletedButNamed.emplace(nothing.id, nothing.type);
}

// Features are told apart by id alone here, so their references go by theFirst. Units that can't
// name the old id are dropped before isMeant is asked, and it is asked only if one is left.
void quill::pmi::followFeature(VorUnitHierarchy& node, int before, int now,
                               const std::function<bool()>& isMeant) {
    _VorHierarchy::cast(&node)->loadWhatNames();
    std::vector<VorUnitHierarchy*> units = nodesReferringTo(node);
    std::erase_if(units, [&](VorUnitHierarchy* unit) {
        Manager* const manager = _VorUnitHierarchy::cast(unit)->get_VorPMIDataManager();
        return !manager || !manager->mayName(node, before);
    });
    if (!units.empty() && isMeant())
        redirect({{&node, endFeature, before}, {&node, endFeature, now}, theFirst, true, theFirst}, units);
}

// Passes changed ids on to those referring units that are neither the node itself nor among the
// others. The list is emptied before the first way is followed, so each is followed once, in the
// order of the list.
void quill::pmi::followNewIds(VorUnitHierarchy& node, const std::vector<VorUnitHierarchy*>& others) {
    Manager* const manager = _VorUnitHierarchy::cast(&node)->get_VorPMIDataManager();
    if (!manager || manager->newIds.empty()) return;
    const std::unordered_set<VorUnitHierarchy*> known(others.begin(), others.end());
    std::vector<VorUnitHierarchy*> units = nodesReferringTo(node);
    std::erase_if(units, [&](VorUnitHierarchy* unit) { return unit == &node || known.contains(unit); });
    for (const Redirection& way : std::exchange(manager->newIds, {})) {
        startWith(way, startingWith(way, units));
        redirect(way, units);
    }
}

// The default view is kept by the unit and not among the associations or values, so it has to be
// noted apart, even for a unit without a manager.
void quill::pmi::noteWayToDefaultView(VorUnitHierarchy& node) {
    if (const VorPMIReference* view = _VorUnitHierarchy::cast(&node)->defaultModelView())
        noteReference(node, End(*view));
}

void quill::pmi::noteDefaultView(VorUnitHierarchy& node) {
    if (Manager* manager = _VorUnitHierarchy::cast(&node)->get_VorPMIDataManager())
        manager->defaultView = theFirst;
    noteWayToDefaultView(node);
}

void Manager::findNaming() {
    if (_references) return;
    // The index has to exist before the loops, since noteEnd and noteValue fill it only if it is
    // there.
    _references = std::make_unique<References>();
    for (const auto& record : _associations) noteEnds(*record);
    for (const Entity* entity : entities(Entity::generic)) noteValues(*entity);
}

/// Notes it wherever somebody looks who changes that id in a node to which the path leads, or may lead.
template <class F> void Manager::noteNaming(References::Address to, const _VorReference& path, F&& note) {
    const auto noteAt = [&](const VorHierarchy* node) {
        if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(placedAt(node)))
            note(_references->known[&unit->unitNode()][to]);
    };
    // An empty path names something in the owner itself. Otherwise each heir gets an entry, and so
    // does the end if it is known; if not, the entry goes under each id that the path still seeks,
    // where a node that goes by that id will find it.
    if (path.numLinks() == 0) return noteAt(&_owner);
    for (const VorHierarchy* heir : path.endsOfHeirs()) noteAt(heir);
    if (const VorHierarchy* end = endOf(path)) return noteAt(end);
    for (const JtString& sought : soughtIds(path)) note(_references->open[to][sought]);
}

/// Calls with each table that may have references to that one there, and with the key.
template <class F> void Manager::forEachNaming(VorUnitHierarchy& node, References::Address to, F&& call) {
    // Known references lie under the node, unfinished ones under the address and then the ids
    // sought, so these are tried with each id the node goes by. call may take entries out: the
    // loop runs over ids and not over the table, and a table left empty is removed at the end.
    findNaming();
    if (const auto known = _references->known.find(&node); known != _references->known.end())
        call(known->second, to);
    const auto open = _references->open.find(to);
    if (open == _references->open.end()) return;
    for (const JtString& each : idsAtAllPlaces(node)) call(open->second, each);
    if (open->second.empty()) _references->open.erase(open);
}

void Manager::noteEnd(const Association& record, const End& end) {
    // A record's own end goes by the entity that made it, so it isn't indexed by its id.
    const bool mayFollow = mayGetNewId(end.type()) && !isOwnEnd(record, end);
    if (mayFollow || isOpen(end)) noteReference(_owner, end);
    // Open paths are noted for the node even without an index; the rest can wait, as findNaming
    // collects it.
    if (!_references) return;
    // Noted by serial and not by pointer, so a record deleted since is just not found.
    const auto note = [&](Naming& naming) { naming.records.insert(record.serial); };
    if (endsTooEarly(end)) _references->tooShort.note(end, note);
    // A path lost for good is left out, as no change of an id can concern it any more.
    if (mayFollow && !isLostForGood(end)) noteNaming({end.id(), end.meant}, end, note);
}

void Manager::noteEnds(const Association& record) {
    noteEnd(record, record.source);
    noteEnd(record, record.destination);
}

void Manager::noteValue(const _VorPMIGenericImpl& entity, const JtString& key, const Atom& value) {
    if (_isEnding || !mayHoldReference(key)) return;
    const PathAtom* const reference = PathAtom::cast(value.get());
    if (reference) noteReference(_owner, reference->nodes());
    if (!_references) return;
    // An entity is noted by its handle, a sub-entity by its holder's handle and its own.
    // forEachValue looks them up again, as they may be gone by then.
    const auto note = [&](Naming& naming) {
        naming.values.emplace(entity.holder().getEntity(),
                              entity.isSubEntity() ? entity.getEntity() : nullptr, entity.lastingKey(key));
    };
    if (isOpen(*value)) _references->tooShort.note(reference ? reference->nodes() : pathIn(*value), note);
    if (reference && isLostForGood(reference->nodes())) return;
    // Without known nodes the value is noted under an empty path, which noteNaming takes for the
    // owner's node.
    if (const std::optional<int> id = idNamedBy(*value))
        noteNaming({*id, reference ? reference->meant() : theFirst},
                   reference ? reference->nodes() : _VorReference(), note);
}

void Manager::noteValues(const Entity& entity) {
    if (entity.kind() != Entity::generic) return;
    const auto& table = static_cast<const _VorPMIGenericImpl&>(entity);
    // Without an index only paths matter, as they may be open. With one, a plain id has to be
    // found too.
    if (!_references && !hasPaths(table)) return;
    for (const auto& [key, value] : table.references()) noteValue(table, key, value);
    for (const auto& sub : table.subEntities()) noteValues(*genericImpl(sub));
}

/// Calls with the entity or sub-entity, the key and the value.
template <class F> void Manager::forEachValue(const Naming& naming, F&& call) {
    for (const auto& [handle, subHandle, lasting] : naming.values) {
        Entity* entity = findHandle(*handle);
        if (!entity || entity->kind() != Entity::generic) continue; // the handle's place is another's
        if (subHandle) {
            const auto& subs = static_cast<_VorPMIGenericImpl*>(entity)->subEntities();
            // The pointer is only compared with the sub-entities there are now, so one removed
            // since is passed over.
            const auto sub = std::ranges::find(subs, subHandle, [](const auto& each) { return each.get(); });
            if (sub == subs.end()) continue;
            entity = (*sub)->getImpl();
        }
        auto& table = static_cast<_VorPMIGenericImpl&>(*entity);
        for (const auto& [key, value] : table.references(lasting)) call(table, key, value);
    }
}

void Manager::noteReferences() {
    // Starts over. The index is dropped and not filled here, so the loops note only open paths,
    // and findNaming makes it anew when it is needed.
    forgetOpenReferences(_owner);
    _references.reset();
    for (const auto& record : _associations) noteEnds(*record);
    for (const Entity* entity : entities(Entity::generic)) noteValues(*entity);
    noteWayToDefaultView(_owner);
}

// Looks at the associations from first on. An end without a path whose id and type nobody has is
// marked as meaning a deleted entity. If it names 7 and an entity gets 7 later, Referrers::follow
// moves the reference to another id.
void Manager::loseMissing(std::size_t first) {
    for (; first < _associations.size(); ++first) {
        Association& record = *_associations[first];
        for (End* end : {&record.source, &record.destination}) {
            if (!isPMI(end->type()) || end->numLinks() || isOwnEnd(record, *end) ||
                firstAt(end->id(), end->type()))
                continue;
            // Set before noteEnd, which files the end under its id and what is meant.
            end->meant = aDeletedOne;
            noteEnd(record, *end);
            deletedButNamed.emplace(end->id(), end->type());
        }
    }
}

void Manager::noteGone(const VorUnitHierarchy& node) {
    if (!_references) return;
    // The entries lie under the node's pointer, which is no use once the node is gone. They wait
    // in toGone until noteReferencesToGone files them by what their paths say then.
    if (auto gone = _references->known.extract(&node))
        for (auto& [to, naming] : gone.mapped()) _references->toGone.take(std::move(naming));
}

void Manager::noteReferencesToGone() {
    // A new index reads the paths as they are now, so nothing is left to correct.
    if (!_references) return findNaming();
    const Naming toGone = std::exchange(_references->toGone, {});
    // An entry may now go to an heir or among the open ones, or drop out if its path is lost for
    // good.
    for (const std::uint64_t serial : toGone.records)
        if (const Association* record = quill::entityAt(_associations, _associations.find(serial)))
            noteEnds(*record);
    forEachValue(toGone, [&](const auto& entity, const JtString& key, const Atom& value) {
        noteValue(entity, key, value);
    });
}

void quill::pmi::noteReferencesToGone(VorUnitHierarchy& from) {
    noteWayToDefaultView(from);
    if (Manager* manager = _VorUnitHierarchy::cast(&from)->get_VorPMIDataManager())
        manager->noteReferencesToGone();
}

void Manager::leadOn(const Arrivals& arrivals) {
    findNaming();
    Naming open;
    // Only what waits for these arrivals is taken out. What still ends too early is noted again by
    // noteEnds or putAtoms, and so waits for the next ones.
    _references->tooShort.take(arrivals, [&](Naming&& found) { open.take(std::move(found)); });
    for (const std::uint64_t serial : open.records) {
        Association* const record = quill::entityAt(_associations, _associations.find(serial));
        if (!record) continue;
        for (End* end : {&record->source, &record->destination})
            if (endsTooEarly(*end)) resolveWhole(*end, _owner);
        noteEnds(*record);
    }
    PathFinder paths(_owner);
    forEachValue(open, [&](auto& table, const JtString& key, const Atom& value) {
        if (isOpen(*value)) table.putAtoms(key, PathAtom::follow(table.atomAt(key), paths)); // which notes it
    });
}

bool Manager::hasOpenPath() const {
    // Asks the records and values themselves, so it works without an index and makes none.
    return std::ranges::any_of(_associations,
                               [](const auto& record) {
                                   return endsTooEarly(record->source) || endsTooEarly(record->destination);
                               }) ||
           std::ranges::any_of(entities(Entity::generic), [](const Entity* entity) {
               return std::ranges::any_of(static_cast<const _VorPMIGenericImpl*>(entity)->references(),
                                          [](const auto& entry) { return isOpen(*entry.second); });
           });
}

bool Manager::mayName(VorUnitHierarchy& node, int id) {
    bool isNamed = false;
    // The key holds an id but no type, so a reference to a view 7 also counts for a feature 7. A
    // yes means no more than that it may be named.
    forEachNaming(node, {id, theFirst},
                  [&](const auto& table, const auto& key) { isNamed |= table.contains(key); });
    return isNamed;
}

int Manager::highestIdNamed() {
    findNaming();
    int highest = 0;
    const auto take = [&](const auto& byAddress) {
        // The keys are sorted by id first, so the last one has the highest: 3, 7 and 12 give 12.
        // Starting at 0 keeps -1 out, and 0 is the answer when nothing is named.
        if (!byAddress.empty()) highest = std::max(highest, byAddress.rbegin()->first.first);
    };
    for (const auto& [node, naming] : _references->known) take(naming);
    take(_references->open);
    return highest;
}

int quill::pmi::highestIdNamed(VorUnitHierarchy& node) {
    _VorHierarchy::cast(&node)->loadWhatNames();
    int highest = 0;
    for (VorUnitHierarchy* referring : nodesReferringTo(node)) {
        const _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(referring);
        if (Manager* const manager = unit.get_VorPMIDataManager())
            highest = std::max(highest, manager->highestIdNamed());
        // Asked apart from the manager, since a unit can have a default view without one.
        if (const VorPMIReference* const view = unit.defaultModelView())
            highest = std::max(highest, End(*view).id());
    }
    return highest;
}

// Say the entity with serial 4 goes from 7 to 12 and was the first at 7. The entries under 7 with
// theFirst and under 7 with serial 4 are taken out, their ends and values rewritten and noted
// again under 12. A reference to a namesake with serial 9 stays, as its key isn't asked for.
bool Manager::follow(const Redirection& way) {
    // Everything is taken out before anything is changed, as noting anew fills the same tables
    // that forEachNaming looks into.
    Naming naming; // what follows is noted anew
    const int before = way.before.id;
    const auto take = [&](auto& table, const auto& key) {
        if (auto found = table.extract(key)) naming.take(std::move(found.mapped()));
    };
    if (way.isFirst) forEachNaming(*way.before.node, {before, theFirst}, take);
    if (way.entity != theFirst) forEachNaming(*way.before.node, {before, way.entity}, take);
    bool hasFollowed = false;
    for (const std::uint64_t serial : naming.records) {
        Association* const known = quill::entityAt(_associations, _associations.find(serial));
        if (!known) continue;
        Association& record = *known;
        bool goesAlong = false;
        for (End* end : {&record.source, &record.destination}) {
            if (end->id() != before || isOwnEnd(record, *end)) continue;
            if (way.takes(end->meant) && way.before.isOf(*end, _owner)) {
                // Asked before putInto, while the end still has its old address.
                goesAlong |= way.meant == aDeletedOne && endsWithIt(record, *end, _owner);
                way.now.putInto(*end, _owner);
                end->meant = way.meant;
                hasFollowed = true;
            }
            // An end that was not redirected is noted again too, because its entry may have been
            // taken out above.
            noteEnd(record, *end);
        }
        // Only after both ends are done, as record must not be touched afterwards.
        if (goesAlong) deletePMIAssociation(record);
    }
    forEachValue(naming, [&](auto& entity, const JtString& key, const Atom& value) {
        // An entry can be older than the value that now stands under its key, so the value is
        // asked again.
        if (!mayLeadTo(*way.before.node, *value, _owner) || idNamedBy(*value) != before) return;
        const Atom now = PathAtom::following(value, _owner, way);
        // This one was not meant after all, so its entry goes back.
        if (!now) return noteValue(entity, key, value);
        entity.putAtoms(key, now); // which notes it
        hasFollowed = true;
    });
    return hasFollowed;
}
