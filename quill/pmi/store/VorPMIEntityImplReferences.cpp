/*
 * Manages the references of a PMI entity, which are association records owned by the data manager
 * and listed here by plain pointer. A new reference gets its reason and direction, is created by
 * the manager and is then sorted into a list by index path; lookups by path rely on that order.
 * Intersections are kept apart, as pairs of records. A record must leave the lists here before the
 * manager destroys it, and its owner field lets the manager ask for that when it starts the
 * removal.
 */
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/pmi/store/_VorPMIDataManager.h>

#include <algorithm>
#include <compare>
#include <iterator>
#include <ranges>

using namespace quill;
using namespace quill::pmi;
using Impl = _VorPMIEntityImpl;

namespace {

template <class List> bool holds(const List& list, int index) {
    return index >= 0 && std::size_t(index) < std::size_t(list.size());
}

// The path must not be empty.
IndexPath parentOf(const IndexPath& path) { return {path.begin(), path.end() - 1}; }

/// Those whose index paths begin so. Each list is in the order of its index paths.
auto below(const std::vector<VorPMIAttrAssociation*>& list, const IndexPath& start) {
    // Compares no more numbers than `start` has. For {1}, the paths {1} and {1, 4} match, while
    // {0, 2} lies before and {2} behind. An empty start matches the whole list, and a path shorter
    // than `start` never matches.
    const auto compare = [&](const VorPMIAttrAssociation* record) {
        const IndexPath& path = record->indexPath;
        const auto end = path.begin() + std::ptrdiff_t(std::min(path.size(), start.size()));
        return std::lexicographical_compare_three_way(path.begin(), end, start.begin(), start.end());
    };
    const auto first = std::ranges::partition_point(list, [&](auto* each) { return compare(each) < 0; });
    return std::ranges::subrange(
        first, std::partition_point(first, list.end(), [&](auto* each) { return compare(each) == 0; }));
}

} // namespace

int Impl::reasonFor(int dstType, int reason) const {
    // A container overrules the caller's reason; the other kinds keep it and use the defaults
    // below only when it is unset.
    if (_kind == container) {
        if (reason != reasonUnset && reason != reasonContains)
            post(VorInfo::VorWARN, "A reference of a VorPMIContainer always has the reason 20. Ignoring ",
                 reason, ".\n");
        return reasonContains;
    }
    if (reason != reasonUnset) return reason;
    if (_kind == modelView) return dstType == endNote ? reasonShowsNote : reasonShows;
    const bool isGeometry = dstType >= firstGeometryEnd && dstType != endGeneric;
    if (_kind == folder)
        return dstType == endModelView ? reasonGroupsView : isGeometry ? reasonToGeometry : reasonGroupsPMI;
    if (dstType == endContainer) return reasonShows;
    // A wire record counts as PMI here, though a folder treats it as geometry.
    return isGeometry && dstType != endWireRecord ? reasonToGeometry : reasonToPMI;
}

int Impl::addReference(int dstId, int dstType, const VorString& path, int& reason, bool origin,
                       int attachFlag, const IndexPath& indexPath) {
    return addReference(End(dstId, dstType, core(path)), reason, origin, attachFlag, indexPath);
}

int Impl::addReference(End other, int& reason, bool origin, int attachFlag, const IndexPath& indexPath) {
    // Handed back to the caller, even when adding fails afterwards.
    reason = reasonFor(other.type(), reason);
    // A sub-entity refers to things under the id of its holder.
    const End self(holder().id(), referenceType());
    if (_manager) other.resolveIn(_manager->owner(), Reach::below);
    // A model view is what things appear in, so it stands at the far end.
    const End &source = _kind == modelView ? other : self, &destination = _kind == modelView ? self : other;
    if (!_manager || !mayAssociate(source, destination)) {
        post(VorInfo::VorERROR, "Failed to add ", "PMIAttrAssociation", "\n");
        return 0;
    }
    Association& record = _manager->addPMIAssociation(source, destination, reason);
    record.origin = origin;
    record.indexPath = indexPath;
    const int kind = listFor(record, attachFlag);
    record.indexPath = indexPath;
    if (isNumbered() && !indexPath.empty()) {
        // The record isn't in the list yet, so it can't be found as its own sibling. The last
        // sibling is the one that the new path has to follow.
        const auto siblings = below(referenceList(kind), parentOf(record.indexPath));
        if (!siblings.empty()) followUp(record.indexPath, siblings.back()->indexPath);
    }
    // The path decides the place in the list, so it must be final by now.
    attachAssociation(record, attachFlag);
    return 1;
}

// When a numbered reference goes, those behind it would get new index paths: their last numbers only tell the
// order.
Impl::IndexPath Impl::indexPathOf(const Association& record, int kind) const {
    IndexPath path = record.indexPath;
    if (path.empty() || !isNumbered()) return path;
    // The last number is replaced by the place among the siblings. If {0, 0}, {0, 2} and {0, 5}
    // are left, the last one is reported as {0, 2}.
    const auto siblings = below(referenceList(kind), parentOf(path));
    path.back() =
        int(std::ranges::lower_bound(siblings, path, {}, &Association::indexPath) - siblings.begin());
    return path;
}

int Impl::placeOf(const IndexPath& path, int kind) const {
    const auto& list = referenceList(kind);
    // The reverse of indexPathOf: for numbered entities the last number counts siblings. If those
    // under {0} begin at place 3 of the list, {0, 2} gives 5. The path must not be empty in that
    // case.
    const auto found = below(list, isNumbered() ? parentOf(path) : path);
    const int first = int(found.begin() - list.begin());
    if (isNumbered()) return holds(found, path.back()) ? first + path.back() : -1;
    // A path sorts before longer ones that begin with it, so an exact match can only be at the
    // front.
    return !found.empty() && found.front()->indexPath == path ? first : -1;
}

int Impl::listFor(const Association&, int flag) const { return flag == 1 ? -1 : 0; }

void Impl::attachAssociation(Association& record, int flag) {
    const int kind = listFor(record, flag);
    if (kind < 0) return; // in no list, nobody could tell it of its owner's end
    // Lets removePMIAssociations find the entity that has to drop its pointer.
    record.owner = this;
    auto& list = _references[std::size_t(kind)];
    // References with equal paths stay in the order in which they were added.
    list.insert(std::ranges::upper_bound(list, record.indexPath, {}, &Association::indexPath), &record);
}

const std::vector<VorPMIAttrAssociation*>& Impl::referenceList(int kind) const {
    static const std::vector<Association*> none;
    // An unknown kind gives an empty list, so callers need no check of their own.
    return kind >= 0 && kind < int(_references.size()) ? _references[std::size_t(kind)] : none;
}

int Impl::numReferences(int kind, const IndexPath& prefix) const {
    const auto& list = referenceList(kind);
    return int(prefix.empty() ? list.size() : below(list, prefix).size());
}

int Impl::getReference(int index, int& id, int& type, VorString& path, int& reason, int& origin,
                       int kind) const {
    // Set first, so that a bad index leaves defined values behind.
    id = type = reason = -1;
    path.clear();
    origin = 0;
    if (!holds(referenceList(kind), index)) {
        post(VorInfo::VorERROR, "Supplied index out of bounds\n");
        return 0;
    }
    const Association& record = *referenceList(kind)[std::size_t(index)];
    // Seen from a view, the thing it shows is at the source, so that end is reported.
    const bool isInView = _kind == modelView && record.destination.type() == endModelView;
    const End& other = isInView ? record.source : record.destination;
    id = other.id();
    type = other.type();
    path = toVorString(other.path(&_manager->owner())); // only an entity with a node has references
    reason = record.reason;
    origin = record.origin;
    return 1;
}

int Impl::getReferenceByPath(const IndexPath& indexPath, int& id, int& type, VorString& path, int& reason,
                             int& origin, int kind) const {
    const int place = placeOf(indexPath, kind);
    // Without a match the result is 0 and the output arguments keep their old values.
    return place >= 0 && getReference(place, id, type, path, reason, origin, kind);
}

int Impl::unsetReference(int index, int kind) {
    if (!holds(referenceList(kind), index)) {
        post(VorInfo::VorDEBUG, "Supplied index out of bounds\n");
        return 0;
    }
    auto& list = _references[std::size_t(kind)];
    const Association& record = *list[std::size_t(index)];
    // The pointer goes first, because the manager then destroys the record.
    list.erase(list.begin() + index);
    _manager->deletePMIAssociation(record);
    return 1;
}

int Impl::deleteReferencesAt(const IndexPath& indexPath, int kind, int keep) {
    const auto& list = referenceList(kind);
    const auto found = below(list, indexPath);
    const int first = int(found.begin() - list.begin());
    // Runs backwards, so the places still to come don't shift. `keep` spares the last ones: with
    // first 2, three found and keep 1, places 3 and 2 are removed and the one at 4 stays.
    for (int last = first + int(found.size()) - keep; --last >= first;) unsetReference(last, kind);
    return 1;
}

int Impl::unsetReferenceByPath(const IndexPath& indexPath, int kind) {
    const int place = placeOf(indexPath, kind);
    // A path that isn't there counts as success.
    return place < 0 || unsetReference(place, kind);
}

int Impl::unsetReferencesOf(const IndexPath& member, int kind) {
    deleteReferencesAt(member, kind);
    const std::size_t depth = member.size() - 1;
    // Closes the gap that the removed member leaves. After {2} goes, {3, 1} becomes {2, 1}; since
    // the members behind it all move down by one, the list stays sorted. `member` must not be
    // empty.
    for (Association* later : below(referenceList(kind), parentOf(member)))
        if (later->indexPath.size() > depth && later->indexPath[depth] > member.back())
            --later->indexPath[depth];
    return 1;
}

// Intersections

int Impl::addIntersectionReference(const VorPMIReference& origin, const VorPMIReference& intersection,
                                   int reason, bool originFlag) {
    if (!_manager) return 0;
    const auto add = [&](const VorPMIReference& to) -> Association& {
        End destination(to);
        destination.resolveIn(_manager->owner(), Reach::below);
        Association& record =
            _manager->addPMIAssociation(End(holder().id(), referenceType()), destination, reason);
        record.origin = originFlag;
        return record;
    };
    // This reference stays valid while the second record is added, since the manager allocates
    // records singly.
    Association& first = add(origin);
    attachIntersectionPair(first, add(intersection));
    return 1;
}

void Impl::attachIntersectionPair(Association& origin, Association& intersection) {
    // Both halves need the owner, so that removing either of them breaks up the pair.
    origin.owner = intersection.owner = this;
    _pairs.push_back({&origin, &intersection});
}

int Impl::getIntersectionReference(int index, VorPMIReference& origin, VorPMIReference& intersection,
                                   int& reason, int& flag) const {
    origin.clear();
    intersection.clear();
    reason = -1;
    flag = 0;
    if (!holds(_pairs, index)) {
        post(VorInfo::VorERROR, "VorPMIAnnotation::getIntersectionReference( ).\n",
             "Supplied index is out of bounds.\n");
        return 0;
    }
    const IntersectionPair& pair = _pairs[std::size_t(index)];
    pair.origin->destination.copyTo(origin, ownerNode());
    pair.intersection->destination.copyTo(intersection, ownerNode());
    // Reason and flag are read from the first record; addIntersectionReference gives both records
    // the same ones.
    reason = pair.origin->reason;
    flag = pair.origin->origin;
    return 1;
}

int Impl::unsetIntersectionReference(int index) {
    if (!holds(_pairs, index)) {
        post(VorInfo::VorERROR, "VorPMIAnnotation::unsetIntersectionReference( ).\n",
             "Supplied index is out of bounds.\n");
        return 0;
    }
    // A copy, because erasing the pair would leave a reference to it dangling.
    const IntersectionPair pair = _pairs[std::size_t(index)];
    _pairs.erase(_pairs.begin() + index);
    _manager->deletePMIAssociation(*pair.origin);
    _manager->deletePMIAssociation(*pair.intersection);
    return 1;
}

// Parting from records

std::vector<VorPMIAttrAssociation*> Impl::ownRecords() const {
    // Leaves out the records of sub-entities; callers that need those go through the sub-entities
    // themselves.
    std::vector<Association*> records;
    for (const auto& list : _references) records.insert(records.end(), list.begin(), list.end());
    for (const auto& [origin, intersection] : _pairs) records.insert(records.end(), {origin, intersection});
    return records;
}

std::vector<std::uint64_t> Impl::serialsOfRecords() const {
    std::vector<std::uint64_t> serials;
    for (const Association* record : ownRecords()) serials.push_back(record->serial);
    for (const auto& sub : _subEntities)
        std::ranges::copy(sub->getImpl()->serialsOfRecords(), std::back_inserter(serials));
    // Sorted over the entity and its sub-entities together, so that moveTo hands out new serials
    // in the old order.
    std::ranges::sort(serials);
    return serials;
}

bool Impl::isNumbered() const {
    return _type == VorEntity::VorPMIREGION || _type == VorEntity::VorPMIDATUMFEATURESYMBOL;
}

void Impl::disown(Association& record) {
    record.owner = nullptr;
    for (auto& list : _references)
        if (const auto found = std::ranges::find(list, &record); found != list.end()) {
            list.erase(found);
            return;
        }
    // Half a pair is of no use, so the other record loses its owner too, but it remains with the
    // manager.
    const auto pair = std::ranges::find_if(_pairs, [&](const IntersectionPair& each) {
        return each.origin == &record || each.intersection == &record;
    });
    if (pair == _pairs.end()) return;
    pair->origin->owner = pair->intersection->owner = nullptr;
    _pairs.erase(pair);
}

void Impl::clearReferences() {
    // Merely lets go: the records live on in the manager without an owner.
    for (const auto& sub : _subEntities) sub->getImpl()->clearReferences();
    for (Association* record : ownRecords()) record->owner = nullptr;
    _references = {};
    _pairs.clear();
}

void Impl::deleteReferences() {
    for (const auto& sub : _subEntities) sub->getImpl()->deleteReferences();
    // Copied before the lists are emptied. The records are destroyed only when no list points to
    // them any more, and that takes a manager if there are any.
    const std::vector<Association*> records = ownRecords();
    clearReferences();
    for (const Association* record : records) _manager->deletePMIAssociation(*record);
}
