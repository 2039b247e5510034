/*
 * Finds ids for PMI entities that can't keep their own in a file, because another has the same or
 * because it is -1. The entities themselves stay unchanged: the constructor fills two maps, one by
 * entity and one by the id and type that a reference names, and both forms of `of` look there and
 * otherwise return the id as it is. Each clash that is dealt with leaves a remark.
 */
#include <quill/pmi/exchange/FileIds.h>

#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <set>
#include <utility>

namespace quill::pmi {
namespace {

using E = VorEntity;

std::string sharedIdOf(const _VorPMIEntityImpl& entity) {
    return "Another PMI has the id " + std::to_string(entity.id()) + " as well. ";
}

} // namespace

FileIds::FileIds(const _VorPMIDataManager& manager) : _manager(manager), _last(manager.lastId()) {
    auto namesakes = manager.namesakes();
    const std::size_t firsts = namesakes.size(); // from here on come those that are the first with their id
    if (const Entity* group = manager.findPMI(-1, E::VorPMISECTIONGROUP)) namesakes.push_back(group);
    for (const Entity* container : manager.entities(Entity::container)) // which a group is in files, too
        if (const Entity* group = manager.findPMI(container->id(), E::VorPMISECTIONGROUP))
            namesakes.push_back(group);
    const Entity* symbol = manager.findPMI(-1, E::VorPMICUTTINGPLANESYMBOL);
    // With no candidates the maps stay empty, and every id is written as it is.
    if (namesakes.empty() && !symbol) return;

    std::unordered_set<const Entity*> needed = findNamedById();
    // Joins behind `firsts`, so references to its old id will follow it to the new one.
    if (needed.contains(symbol)) namesakes.push_back(symbol);
    std::set<std::pair<int, int>> named; // ids with their types
    for (const auto& record : manager.associations()) {
        if (record->owner) needed.insert(&record->owner->holder());
        const bool isOfView = record->owner && record->owner->kind() == Entity::modelView;
        // For an association owned by a view, the other end is the source; for the rest it is the
        // destination. Only PMI of this node counts, since ids of other nodes can't clash with
        // these.
        if (const End& other = isOfView ? record->source : record->destination;
            isPMI(other.type()) && other.liesIn(manager.owner()))
            named.emplace(other.id(), other.type());
    }
    for (std::size_t i = 0; i < namesakes.size(); ++i) {
        const Entity& entity = *namesakes[i];
        // An entity that owns nothing and isn't listed or derived from keeps its shared id, and
        // gets a remark if a reference names that id and type.
        if (needed.contains(&entity) || entity.type() == E::VorPMISECTIONGROUP ||
            entity.kind() == Entity::container)
            renumber(entity, i >= firsts);
        else if (named.contains({entity.id(), entity.referenceType()}))
            _remarks.push_back({&entity, sharedIdOf(entity) + "What refers to the id leads to that one."});
    }
}

// Besides the ends of references: what sections derive from, and the views and sets in lists.
std::unordered_set<const FileIds::Entity*> FileIds::findNamedById() const {
    std::unordered_set<const Entity*> found;
    for (const Entity* section : _manager.entities(Entity::generic))
        if (const VorPMIEntity* symbol = static_cast<const _VorPMIGenericImpl*>(section)->derivesFrom())
            found.insert(symbol->getImpl());
    for (const auto& list : _manager.modelViewLists())
        for (const auto& member : list->getImpl()->members()) found.insert(member->getImpl());
    return found;
}

void FileIds::renumber(const Entity& entity, bool isFirst) {
    const auto [at, isNew] = _newIds.try_emplace(&entity);
    if (!isNew) return;
    // Searching on from the last id given keeps two renumbered entities from getting the same one.
    at->second = _last = _manager.freeIdAfter(_last);
    const int before = entity.id();
    // A reference by id means the first entity that has it, so only a new id for the first may
    // redirect references.
    if (isFirst) _newIdsMeant.emplace(std::pair(before, entity.referenceType()), at->second);
    _remarks.push_back(
        {&entity, (isFirst && before == -1 ? "The id -1 stands for no PMI. " : sharedIdOf(entity)) +
                      "Writing this one with the id " + std::to_string(at->second) + "."});
}

int FileIds::of(const Entity& entity) const {
    const auto found = _newIds.find(&entity);
    return found == _newIds.end() ? entity.id() : found->second;
}

int FileIds::of(const End& end) const {
    const auto found = _newIdsMeant.find({end.id(), end.type()});
    return found == _newIdsMeant.end() ? end.id() : found->second;
}

} // namespace quill::pmi
