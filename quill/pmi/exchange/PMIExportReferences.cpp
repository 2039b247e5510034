/*
 * Writes the keys that tell what each association means to the PMI entity it starts from, and
 * collects references that lead to no PMI. For one entity, its own references, its intersection
 * pairs, those without an owner and those of its sub-entities all pass through Roles, which
 * decides whether a list by order is needed beside the keys. The ownerless ones must be gathered
 * by findOwnerless before the first entity asks for them. Missing targets are noted one at a time
 * while tables are written and reported together in one warning.
 */
#include <quill/core/Faults.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/exchange/FileKeys.h>
#include <quill/pmi/exchange/PMIExport.h>
#include <quill/pmi/exchange/ReferenceRoles.h>
#include <quill/pmi/store/PathAtom.h>
#include <quill/pmi/store/ValueTexts.h>

#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>
#include <utility>

// A file has associations beside the entities that made them. What one means to its entity stands in keys of
// that entity, by the text of its destination; and in a list by order, where two have the same text.

namespace quill::pmi {
namespace {

using E = VorEntity;
using Association = VorPMIAttrAssociation;

/// Empty for a reference that has none.
JtString keyOfReference(E::TypeID type, int kind, const IndexPath& path) {
    // A path of 2 and 0 gives "Area[2].curveRef[0]". A path of any other length gets no key, and
    // the reference then counts as plain.
    if (type == E::VorPMIREGION && kind == 1 && path.size() == 2)
        return formatKey("%s[%d].%s[%d]", "Area", path[0], "curveRef", path[1]);
    if (type == E::VorPMIREGION && kind == 2 && path.size() == 1) return itemKey("Face", path[0]);
    if (type == E::VorPMIDATUMFEATURESYMBOL && kind == 1 && path.size() == 1)
        return itemKey("DatumTargetReference", path[0]);
    if (type == E::VorPMIFEATURECONTROLFRAME && kind == 1 && path.size() == 3) return datumReferenceKey(path);
    return {};
}

/// The part that each association of an entity plays.
class Roles {
  public:
    explicit Roles(_VorPMIGenericImpl::DestinationText textOf) : _textOf(std::move(textOf)) {}

    void add(const Association& record, int sub, int place) {
        _all.push_back({&record, {sub, place, record.origin}});
    }
    /// In the order of the file, where those to containers come last. Empty when the texts alone tell it.
    ReferenceRoles inOrder() {
        if (!areNeeded()) return {};
        // False sorts before true, so containers go to the end; within both parts the serial
        // decides. The roles carry no ids, so their position is all that ties them to
        // associations.
        std::ranges::sort(_all, {}, [](const Own& own) {
            return std::pair(own.record->destination.type() == endContainer, own.record->serial);
        });
        ReferenceRoles roles;
        for (const Own& own : _all) roles.push_back(own.role);
        return roles;
    }

  private:
    struct Own {
        const Association* record;
        ReferenceRole role;
        // Which of several plain or numbered ones comes first makes no difference.
        bool isSpecial() const { return role.place >= ReferenceRole::firstIntersection || role.origin; }
    };

    // A plain or intersecting reference of a sub-entity always needs the list, because keys are
    // written for the entity itself only. Otherwise it takes a text that two references share, at
    // least one of them special.
    bool areNeeded() const {
        const auto isOfSub = [](const Own& own) {
            return own.role.sub > 0 && own.role.place != ReferenceRole::numbered;
        };
        if (std::ranges::any_of(_all, isOfSub)) return true;
        if (std::ranges::none_of(_all, &Own::isSpecial)) return false;
        std::unordered_map<JtString, bool> texts; // whether one that has it is special
        return std::ranges::any_of(_all, [&](const Own& own) {
            // Remembering the first one of each text is enough: a later special one answers true
            // by itself, and a later plain one asks whether the first was special.
            const auto [known, isNew] = texts.emplace(_textOf(*own.record), own.isSpecial());
            return !isNew && (own.isSpecial() || known->second);
        });
    }

    const _VorPMIGenericImpl::DestinationText _textOf;
    std::vector<Own> _all;
};

// Goes down through sub-entities at any depth and stops at the first path that passes the test.
bool anyPath(const _VorPMIGenericImpl& entity, VorUnitHierarchy& owner, const PathTest& test) {
    if (entity.hasPaths())
        for (const auto& [key, value] : entity.entries())
            if (const PathAtom* path = PathAtom::cast(value.get()); path && test(path->nodes(), owner))
                return true;
    return std::ranges::any_of(entity.subEntities(),
                               [&](const auto& sub) { return anyPath(*genericImpl(sub), owner, test); });
}

} // namespace

bool anyPath(const _VorPMIDataManager& manager, const PathTest& test) {
    VorUnitHierarchy& owner = manager.owner();
    return std::ranges::any_of(manager.associations(),
                               [&](const auto& record) {
                                   return test(record->source, owner) || test(record->destination, owner);
                               }) ||
           std::ranges::any_of(manager.entities(_VorPMIEntityImpl::generic), [&](const auto* entity) {
               return anyPath(static_cast<const _VorPMIGenericImpl&>(*entity), owner, test);
           });
}

void IContainerInfo::noteIfMissing(const End& end, VorUnitHierarchy& owner) {
    VorUnitHierarchy* const node = isPMI(end.type()) && end.id() != -1 ? end.unitFrom(owner) : nullptr;
    if (!node) return;
    const _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(node);
    const LoadState& state = unit.loadState();
    constexpr unsigned annotations = LoadState::PMI | LoadState::FEATURES;
    // While a unit's PMI is unread, awaited or left out, the id may well exist, so nothing is
    // noted.
    if (state.isUnread() || state.waitsFor(LoadState::Content::PMI) || (state.leftOut().kinds & annotations))
        return;
    const _VorPMIDataManager* const manager = unit.get_VorPMIDataManager();
    if (manager && manager->isIdTaken(end.id())) return;
    // A unit without a manager gets here too. Each id is kept once for its node, however many
    // references lead to it.
    _missing.try_emplace(node->allocIndex(), Missing{node, {}}).first->second.ids.insert(end.id());
}

void IContainerInfo::reportMissing(VorEntityList* faults) const {
    if (_missing.empty()) return;
    std::string why = "References lead to no PMI:";
    const char* before = " ";
    for (const auto& [number, missing] : _missing) {
        why +=
            before + ("'" + _VorHierarchy::cast(missing.node)->nameText().utf8() + "' has none with the id");
        // The separator changes as the text grows: "s " or " " before the first id, ", " before
        // later ones, "; " before the next node. Ids 4 and 7 of a node Bolt read "'Bolt' has none
        // with the ids 4, 7".
        before = missing.ids.size() > 1 ? "s " : " ";
        for (const int id : missing.ids) why += std::exchange(before, ", ") + std::to_string(id);
        before = "; ";
    }
    why += ".";
    addFault(faults, {VorFault::VorPMI_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
             why.c_str(), _missing.begin()->second.node);
    post(VorInfo::VorWARN, "VorCADExporter::exportJt( )\n", why, "\n");
}

void PMIExport::noteIfMissing(const JtString& key, const PMIPropAtomPtr& value) const {
    int id = -1, type = endCoordinateSystem, extra = -1; // of which a value has the id alone
    VorString path;
    if (!mayHoldReference(key) || !parseReferenceText(value->text(), id, type, path, extra)) return;
    End end(id, type);
    // Assigning to the base part sets the nodes and leaves the id and type of the end alone. A
    // path known only as text leads to no node that could be asked, so it is passed over.
    if (const PathAtom* const known = PathAtom::cast(value.get()))
        static_cast<_VorReference&>(end) = known->nodes();
    else if (!path.isEmpty())
        return;
    _containers.noteIfMissing(end, _owner);
}

// Files them under the id and type of their source, which is how writeReferenceKeys looks them up.
// Memberships of views are left out. The pointers are borrowed from the manager's associations.
void PMIExport::findOwnerless() {
    for (const auto& record : _manager.associations())
        if (!record->owner && isPMI(record->source.type()) && record->source.liesIn(_owner) &&
            !isMemberOfView(record->destination, record->reason, _owner))
            _ownerless[{idOf(record->source), record->source.type()}].push_back(record.get());
}

void PMIExport::writeReferenceKeys(const _VorPMIGenericImpl& entity, PMIPropData& to) {
    const auto putKey = [&](const JtString& key, const JtString& text) { put(to, key, text, true); };
    Roles roles([this](const Association& record) { return destinationText(record); });
    std::unordered_set<JtString> named; // an edge may be in several intersections, but has only one key
    // Runs on through the entity and its sub-entities, so each intersection has a number of its
    // own, shared by its two references.
    int place = ReferenceRole::firstIntersection;
    std::map<JtString, int> toViews;
    const auto write = [&](const _VorPMIGenericImpl& own, int sub) {
        const auto add = [&](const Association& record, int as) {
            roles.add(record, sub, as);
            if (isMemberOfView(record.destination, record.reason, _owner)) ++toViews[destinationText(record)];
        };
        for (int kind : {0, 1, 2}) {
            IndexPath before;
            for (const Association* record : own.referenceList(kind)) {
                IndexPath path = own.indexPathOf(*record, kind);
                if (own.isNumbered()) followUp(path, before);
                before = path;
                const JtString key = keyOfReference(own.type(), kind, path);
                add(*record, key.empty() ? ReferenceRole::plain : ReferenceRole::numbered);
                // Sub-entities count towards the roles and the views, but get no keys of their own
                // here.
                if (sub > 0) continue;
                if (!key.empty()) putKey(key, destinationText(*record));
                if (record->origin) putKey(originMarker + destinationText(*record), destinationText(*record));
            }
        }
        for (const auto& [origin, intersection] : own.intersectionPairs()) {
            for (const Association* record : {origin, intersection}) add(*record, place);
            ++place;
            const JtString from = destinationText(*origin), with = destinationText(*intersection);
            // If A meets B and then C, the first pair gets a key in both directions and the second
            // gets none, as A is already named. A then stands twice among the roles as special,
            // which makes the list necessary. The place has moved on before this test, so skipped
            // pairs are still told apart.
            if (sub > 0 || from == with || named.contains(from) || named.contains(with)) continue;
            named.insert({from, with});
            const JtString mark = origin->origin ? originWord + " " : JtString();
            putKey(intersectionMarker + from, mark + with);
            putKey(intersectionMarker + with, mark + from);
        }
    };
    write(entity, 0);
    // Added as plain ones of the entity itself, so that the list by order has an entry for them
    // too.
    if (const auto own = _ownerless.find({idOf(entity), entity.referenceType()}); own != _ownerless.end())
        for (const Association* record : own->second) roles.add(*record, 0, ReferenceRole::plain);
    int sub = 0;
    for (const auto& each : entity.subEntities()) write(*genericImpl(each), ++sub);
    for (const auto& [text, count] : toViews) putKey(toViewMarker + text, formatInt(count));
    if (const ReferenceRoles all = roles.inOrder(); !all.empty()) putKey(rolesKey, formatRoles(all));
}

} // namespace quill::pmi
