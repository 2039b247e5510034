/*
 * Merges the PMI of another manager, just read for the same node, into this one. Ids already taken
 * here are replaced first, through one shared mapping, in association ends, the default view,
 * property values and the entities. Only then do entities, records, view lists and text data
 * change over, since the mapping asks which ids are taken here and must not see the newcomers
 * among them. The other manager gives up its contents and is not to be used further.
 */
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/pmi/store/Keys.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <functional>
#include <iterator>

using namespace quill::pmi;
using Manager = _VorPMIDataManager;

namespace {

using NewId = std::function<int(int id, int type)>;

// Some values name an entity of their own node.
void renumber(_VorPMIPropTableUser& table, const NewId& newId) {
    for (const auto& [key, value] : table.entries()) {
        static const JtString blank = " ";
        const bool isBareId = !value->text().contains(blank); // of a coordinate system
        // What the text leaves out keeps these defaults, so a bare "12" is read as coordinate
        // system 12. If newId makes it 40, "40" is written back, again without a type.
        int id = -1, type = endCoordinateSystem, extra = -1;
        VorString path;
        // A value with a path names something in another node, whose ids don't change here.
        if (!mayHoldReference(key->text()) || value->text().empty() ||
            !parseReferenceText(value->text(), id, type, path, extra) || id == -1 || !path.isEmpty())
            continue;
        if (const int now = newId(id, type); now != id)
            table.setProperty(key->text(),
                              isBareId ? formatInt(now) : formatReferenceText(now, type, {}, extra),
                              {value->hidden(), value->flags()});
    }
}

void renumberValues(_VorPMIEntityImpl& entity, const NewId& newId) {
    if (entity.kind() == entity.modelView) renumber(static_cast<_VorPMIModelViewImpl&>(entity), newId);
    // Folders and containers have no values to renumber.
    if (entity.kind() != entity.generic) return;
    auto& generic = static_cast<_VorPMIGenericImpl&>(entity);
    renumber(generic, newId);
    for (const auto& sub : generic.subEntities()) renumberValues(*sub->getImpl(), newId);
}

} // namespace

void Manager::join(Manager& newcomers) {
    std::unordered_map<int, int> ids;
    // Starting above both sides' last ids avoids most clashes; the loop below still checks both
    // managers.
    int last = std::max(_lastId, newcomers._lastId);
    const NewId newId = [&](int id, int type) {
        // Asking twice for an id gives the same answer, whatever the type. With 1 to 3 here and 2
        // and 5 arriving, 2 becomes 6 wherever it is named, and 5 stays.
        if (!isPMI(type) || id == -1 || !isIdTaken(id)) return id;
        const auto [known, isNew] = ids.try_emplace(id);
        if (isNew) {
            do last = freeIdAfter(last);
            while (newcomers.isIdTaken(last));
            known->second = last;
        }
        return known->second;
    };

    for (const auto& record : newcomers._associations)
        for (End* end : {&record->source, &record->destination})
            if (end->liesIn(_owner)) end->setId(newId(end->id(), end->type()));
    _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(&_owner);
    // Changing the view's id below won't update this reference, because followId does so only for
    // the manager that belongs to the node.
    if (const VorPMIReference* const first = unit.defaultModelView(); // the file's, as it has just been read
        first && End(*first).unitFrom(_owner) == &_owner) {
        VorPMIReference same;
        same = *first;
        same.setEntityId(newId(End(*first).id(), endModelView));
        unit.setDefaultView(same);
    }
    std::vector<Entity*> all;
    for (const Entities& list : newcomers._entities) all.insert(all.end(), list.begin(), list.end());
    for (Entity* entity : all) {
        renumberValues(*entity, newId);
        // Also sets the ends of the entity's own records, to the same id that they were given
        // above.
        entity->setId(newId(entity->id(), entity->referenceType()));
    }

    // A file has only lists that cover all views.
    const auto complete = [](const auto& lists, const Entities& views) {
        for (const auto& list : lists)
            for (const Entity* view : views) list->getImpl()->addMember(*view->getEntity());
    };
    // Both calls must precede the merging, while the two sets of views and lists are still apart.
    complete(_lists, newcomers.entities(Entity::modelView));
    complete(newcomers._lists, entities(Entity::modelView));
    const auto isCurrent = [](const auto& list) { return list->getImpl()->getCurrent() != 0; };
    // A current list that was here before takes precedence over one from the file.
    if (std::ranges::any_of(_lists, isCurrent))
        for (const auto& list : newcomers._lists) list->getImpl()->setCurrent(0);

    for (Entity* entity : all) {
        // Takes its own reference before the other manager's is dropped, so the handle survives.
        addPMI(*entity->getEntity());
        entity->getEntity()->unref(); // the other one's
    }
    while (!newcomers._associations.empty()) {
        // Taken from the front, so the records keep their order under the new serials.
        auto record = newcomers._associations.take(0);
        record->serial = ++_serial;
        _associations.push_back(std::move(record));
    }
    std::ranges::move(newcomers._lists, std::back_inserter(_lists));
    std::ranges::move(newcomers.textData, std::back_inserter(textData));
    noteId(last);
    // Otherwise the other manager's destructor would detach and release entities that now belong
    // here.
    newcomers._entities = {};
    newcomers._lists.clear();
}
